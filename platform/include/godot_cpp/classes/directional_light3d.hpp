#pragma once
// The sun: shines everywhere from one direction.

#include <godot_cpp/classes/light3d.hpp>

namespace godot {

class DirectionalLight3D : public Light3D {
	ENGINE_CLASS(DirectionalLight3D, Light3D)

protected:
	static void _bind_methods();

public:
	enum ShadowMode {
		SHADOW_ORTHOGONAL, // the only one that is drawn
		SHADOW_PARALLEL_2_SPLITS,
		SHADOW_PARALLEL_4_SPLITS,
	};
	enum SkyMode {
		SKY_MODE_LIGHT_AND_SKY,
		SKY_MODE_LIGHT_ONLY,
	};

	DirectionalLight3D();

	void set_shadow_mode(DirectionalLight3D::ShadowMode p_mode) { shadow_mode = p_mode; }
	DirectionalLight3D::ShadowMode get_shadow_mode() const { return shadow_mode; }
	void set_sky_mode(DirectionalLight3D::SkyMode p_mode) { sky_mode = p_mode; }
	DirectionalLight3D::SkyMode get_sky_mode() const { return sky_mode; }

private:
	ShadowMode shadow_mode = SHADOW_PARALLEL_4_SPLITS;
	SkyMode sky_mode = SKY_MODE_LIGHT_AND_SKY;
};

} // namespace godot
