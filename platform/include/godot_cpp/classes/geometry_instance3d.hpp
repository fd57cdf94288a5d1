#pragma once
// Any node that draws a shape: its material, shadow and the distance at which it's seen.

#include <godot_cpp/classes/visual_instance3d.hpp>
#include <godot_cpp/core/shape_user.hpp>

namespace godot {

class Material;

class GeometryInstance3D : public VisualInstance3D {
	ENGINE_CLASS(GeometryInstance3D, VisualInstance3D)

public:
	enum ShadowCastingSetting {
		SHADOW_CASTING_SETTING_OFF = 0,
		SHADOW_CASTING_SETTING_ON = 1,
		SHADOW_CASTING_SETTING_DOUBLE_SIDED = 2,
		SHADOW_CASTING_SETTING_SHADOWS_ONLY = 3,
	};

	void set_material_override(const Ref<Material> &p_material); // wins over all the surfaces' own
	Ref<Material> get_material_override() const { return material_override; }
	void set_cast_shadows_setting(GeometryInstance3D::ShadowCastingSetting p_setting);
	GeometryInstance3D::ShadowCastingSetting get_cast_shadows_setting() const { return shadows; }
	void set_extra_cull_margin(float p_margin);
	float get_extra_cull_margin() const { return cull_margin; }
	void set_custom_aabb(const AABB &p_aabb); // in the node's space; size 0 = the shape's own
	AABB get_custom_aabb() const { return custom_box; }
	void set_visibility_range_end(float p_distance); // 0 = seen from any distance
	float get_visibility_range_end() const { return range_end; }
	void set_visibility_range_end_margin(float p_distance);
	float get_visibility_range_end_margin() const { return range_margin; }

	bool _is_drawn_kind() const override { return true; }
	void _describe(DrawInstance &r_instance) const override;
	float _get_range_end() const override { return range_end; }
	float _get_cull_margin() const override { return cull_margin; }
	AABB _get_cull_box() const override;

protected:
	static void _bind_methods();

	// For the subclasses: link.watch(…) the list of what they show.
	struct ShapeLink final : ShapeUser {
		GeometryInstance3D *owner;

		explicit ShapeLink(GeometryInstance3D *p_owner) : owner(p_owner) {}
		void _shape_changed() override { owner->_touch_instance(); }
	};

private:
	Ref<Material> material_override;
	AABB custom_box;
	ShadowCastingSetting shadows = SHADOW_CASTING_SETTING_ON;
	float cull_margin = 0;
	float range_end = 0;
	float range_margin = 0;
};

} // namespace godot
