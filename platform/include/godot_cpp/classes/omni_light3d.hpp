#pragma once
// A lamp that shines all round, as far as PARAM_RANGE. Casts no shadow.

#include <godot_cpp/classes/light3d.hpp>

namespace godot {

class OmniLight3D : public Light3D {
	ENGINE_CLASS(OmniLight3D, Light3D)

protected:
	static void _bind_methods();

public:
	enum ShadowMode {
		SHADOW_DUAL_PARABOLOID,
		SHADOW_CUBE,
	};

	void set_shadow_mode(OmniLight3D::ShadowMode p_mode) { shadow_mode = p_mode; }
	OmniLight3D::ShadowMode get_shadow_mode() const { return shadow_mode; }

	AABB get_aabb() const override;

private:
	ShadowMode shadow_mode = SHADOW_CUBE;
};

} // namespace godot
