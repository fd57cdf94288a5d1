#pragma once
// What all lights share. They shine along −z; colours are sRGB, light adds up linear.

#include <godot_cpp/classes/visual_instance3d.hpp>
#include <godot_cpp/variant/color.hpp>

namespace godot {

namespace render {
struct World3D;
}

class Light3D : public VisualInstance3D {
	ENGINE_CLASS(Light3D, VisualInstance3D)

protected:
	static void _bind_methods();

public:
	enum Param {
		PARAM_ENERGY,
		PARAM_INDIRECT_ENERGY,
		PARAM_VOLUMETRIC_FOG_ENERGY,
		PARAM_SPECULAR,
		PARAM_RANGE,
		PARAM_SIZE,
		PARAM_ATTENUATION,
		PARAM_SPOT_ANGLE,
		PARAM_SPOT_ATTENUATION,
		PARAM_SHADOW_MAX_DISTANCE,
		PARAM_SHADOW_SPLIT_1_OFFSET,
		PARAM_SHADOW_SPLIT_2_OFFSET,
		PARAM_SHADOW_SPLIT_3_OFFSET,
		PARAM_SHADOW_FADE_START,
		PARAM_SHADOW_NORMAL_BIAS,
		PARAM_SHADOW_BIAS,
		PARAM_SHADOW_PANCAKE_SIZE,
		PARAM_SHADOW_OPACITY,
		PARAM_SHADOW_BLUR,
		PARAM_TRANSMITTANCE_BIAS,
		PARAM_INTENSITY,
		PARAM_MAX,
	};

	Light3D();

	void set_param(Light3D::Param p_param, float p_value);
	float get_param(Light3D::Param p_param) const;
	void set_color(const Color &p_color) { color = p_color; }
	Color get_color() const { return color; }
	void set_shadow(bool p_enabled) { shadow = p_enabled; } // only the directional light's is drawn
	bool has_shadow() const { return shadow; }
	void set_cull_mask(uint32_t p_mask) { cull_mask = p_mask; } // the layers that it lights
	uint32_t get_cull_mask() const { return cull_mask; }

	void _attach() override;
	void _detach() override;
	void _join(render::World3D *p_world); // null: none

protected:
	float params[PARAM_MAX] = {};

private:
	render::World3D *lit_world = nullptr;
	Color color = Color(1, 1, 1, 1);
	uint32_t cull_mask = 0xFFFFFFFF;
	bool shadow = false;
};

} // namespace godot
