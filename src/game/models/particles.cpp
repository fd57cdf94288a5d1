#include "game/models/particles.h"

#include "support/timer.h"

#include <godot_cpp/classes/sphere_mesh.hpp>

namespace godot {

Ref<Mesh> Particles::ball(float radius, int segments) {
	Ref<SphereMesh> sphere;
	sphere.instantiate();
	sphere->set_radius(radius);
	sphere->set_height(2 * radius);
	sphere->set_radial_segments(segments);
	sphere->set_rings(3);
	return sphere;
}

CPUParticles3D *Particles::emitter(const Vector3 &position, Node *parent) const {
	CPUParticles3D *node = memnew(CPUParticles3D);
	const auto set_range = [node](CPUParticles3D::Parameter parameter, const Vector2 &range) {
		node->set_param_min(parameter, range.x);
		node->set_param_max(parameter, range.y);
	};
	node->set_emitting(false);
	node->set_amount(amount);
	node->set_lifetime(lifetime_s);
	node->set_explosiveness_ratio(explosiveness);
	node->set_direction(direction);
	node->set_spread(spread);
	set_range(CPUParticles3D::PARAM_INITIAL_LINEAR_VELOCITY, speed);
	set_range(CPUParticles3D::PARAM_SCALE, scale);
	set_range(CPUParticles3D::PARAM_ANGULAR_VELOCITY, spin);
	node->set_gravity(gravity);
	if (box != Vector3()) {
		node->set_emission_shape(CPUParticles3D::EMISSION_SHAPE_BOX);
		node->set_emission_box_extents(box);
	}
	node->set_mesh(mesh);
	node->set_material_override(material);
	node->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	node->set_position(position);
	parent->add_child(node);
	return node;
}

CPUParticles3D *Particles::burst(const Vector3 &position, Node *parent, float free_after_s) const {
	CPUParticles3D *node = emitter(position, parent);
	node->set_one_shot(true);
	node->set_emitting(true);
	after(node, free_after_s, [node] { node->queue_free(); });
	return node;
}

} // namespace godot
