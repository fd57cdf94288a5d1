// Particles live in rounds of one lifetime: each is launched once a round, at its own moment, unless the emitter is off.

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/bind_value.h"
#include "render/instance.h"
#include "render/mesh_data.h"

#include <algorithm>
#include <cmath>

namespace godot {

ENGINE_CLASS_IMPL(CPUParticles3D)

CPUParticles3D::CPUParticles3D() {
	particles.resize(amount);
	static uint32_t emitters = 0;
	dice = ++emitters * 2654435761u | 1;
	params_min[PARAM_SCALE] = params_max[PARAM_SCALE] = 1;
	drawn.instantiate();
	drawn->set_transform_format(MultiMesh::TRANSFORM_3D);
	link.watch(drawn->_users());
}

void CPUParticles3D::_bind_methods() {
	BIND_VALUE(CPUParticles3D, BOOL, emitting, set_emitting, is_emitting);
	BIND_VALUE(CPUParticles3D, INT, amount, set_amount, get_amount);
	BIND_VALUE(CPUParticles3D, FLOAT, lifetime, set_lifetime, get_lifetime);
	BIND_VALUE(CPUParticles3D, BOOL, one_shot, set_one_shot, get_one_shot);
	BIND_VALUE(CPUParticles3D, FLOAT, preprocess, set_pre_process_time, get_pre_process_time);
	BIND_VALUE(CPUParticles3D, FLOAT, explosiveness, set_explosiveness_ratio, get_explosiveness_ratio);
	BIND_VALUE(CPUParticles3D, BOOL, local_coords, set_use_local_coordinates, get_use_local_coordinates);
	BIND_VALUE(CPUParticles3D, OBJECT, mesh, set_mesh, get_mesh);
	BIND_VALUE(CPUParticles3D, VECTOR3, direction, set_direction, get_direction);
	BIND_VALUE(CPUParticles3D, FLOAT, spread, set_spread, get_spread);
	BIND_VALUE(CPUParticles3D, VECTOR3, gravity, set_gravity, get_gravity);
	BIND_VALUE(CPUParticles3D, COLOR, color, set_color, get_color);
	BIND_VALUE(CPUParticles3D, OBJECT, color_initial_ramp, set_color_initial_ramp, get_color_initial_ramp);
	BIND_VALUE(CPUParticles3D, INT, emission_shape, set_emission_shape, get_emission_shape);
	BIND_VALUE(CPUParticles3D, FLOAT, emission_sphere_radius, set_emission_sphere_radius, get_emission_sphere_radius);
	BIND_VALUE(CPUParticles3D, VECTOR3, emission_box_extents, set_emission_box_extents, get_emission_box_extents);

	ClassDB::bind_method(D_METHOD("restart", "keep_seed"), &CPUParticles3D::restart, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("set_param_min", "param", "value"), &CPUParticles3D::set_param_min);
	ClassDB::bind_method(D_METHOD("get_param_min", "param"), &CPUParticles3D::get_param_min);
	ClassDB::bind_method(D_METHOD("set_param_max", "param", "value"), &CPUParticles3D::set_param_max);
	ClassDB::bind_method(D_METHOD("get_param_max", "param"), &CPUParticles3D::get_param_max);
	ClassDB::bind_method(D_METHOD("set_particle_flag", "particle_flag", "enable"), &CPUParticles3D::set_particle_flag);
	ClassDB::bind_method(D_METHOD("get_particle_flag", "particle_flag"), &CPUParticles3D::get_particle_flag);
	constexpr struct {
		const char *lowest, *highest;
		Parameter param;
	} kRanges[] = {
		{ "initial_velocity_min", "initial_velocity_max", PARAM_INITIAL_LINEAR_VELOCITY },
		{ "angular_velocity_min", "angular_velocity_max", PARAM_ANGULAR_VELOCITY },
		{ "angle_min", "angle_max", PARAM_ANGLE },
		{ "scale_amount_min", "scale_amount_max", PARAM_SCALE },
	};
	for (const auto &range : kRanges) {
		ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, range.lowest), "set_param_min", "get_param_min", range.param);
		ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, range.highest), "set_param_max", "get_param_max", range.param);
	}
	ADD_PROPERTYI(PropertyInfo(Variant::BOOL, "particle_flag_rotate_y"), "set_particle_flag", "get_particle_flag", PARTICLE_FLAG_ROTATE_Y);
}

// --- values ---

void CPUParticles3D::set_amount(int32_t p_amount) {
	ERR_FAIL_COND_MSG(p_amount < 1, "An emitter needs at least one particle.");
	amount = p_amount;
	particles.assign(amount, Particle());
	drawn->set_instance_count(0);
}

void CPUParticles3D::set_lifetime(double p_secs) {
	ERR_FAIL_COND_MSG(!(p_secs > 0), "Particles need a lifetime.");
	lifetime = p_secs;
}

void CPUParticles3D::set_one_shot(bool p_enable) {
	one_shot = p_enable;
}

void CPUParticles3D::set_pre_process_time(double p_secs) {
	pre_process_s = p_secs;
}

void CPUParticles3D::set_explosiveness_ratio(float p_ratio) {
	explosiveness = std::clamp(p_ratio, 0.0f, 1.0f);
}

void CPUParticles3D::set_use_local_coordinates(bool p_enable) {
	local = p_enable;
	_touch_instance();
}

void CPUParticles3D::set_mesh(const Ref<Mesh> &p_mesh) {
	drawn->set_mesh(p_mesh);
	_touch_instance();
}

Ref<Mesh> CPUParticles3D::get_mesh() const {
	return drawn->get_mesh();
}

void CPUParticles3D::set_direction(const Vector3 &p_direction) {
	direction = p_direction;
}

void CPUParticles3D::set_spread(float p_spread) {
	spread = p_spread;
}

void CPUParticles3D::set_gravity(const Vector3 &p_accel_vec) {
	gravity = p_accel_vec;
}

void CPUParticles3D::set_param_min(CPUParticles3D::Parameter p_param, float p_value) {
	ERR_FAIL_INDEX(p_param, PARAM_MAX);
	params_min[p_param] = p_value;
	params_max[p_param] = std::max(params_max[p_param], p_value);
}

float CPUParticles3D::get_param_min(CPUParticles3D::Parameter p_param) const {
	ERR_FAIL_INDEX_V(p_param, PARAM_MAX, 0);
	return params_min[p_param];
}

void CPUParticles3D::set_param_max(CPUParticles3D::Parameter p_param, float p_value) {
	ERR_FAIL_INDEX(p_param, PARAM_MAX);
	params_max[p_param] = p_value;
	params_min[p_param] = std::min(params_min[p_param], p_value);
}

float CPUParticles3D::get_param_max(CPUParticles3D::Parameter p_param) const {
	ERR_FAIL_INDEX_V(p_param, PARAM_MAX, 0);
	return params_max[p_param];
}

void CPUParticles3D::set_particle_flag(CPUParticles3D::ParticleFlags p_particle_flag, bool p_enable) {
	ERR_FAIL_COND_MSG(p_particle_flag != PARTICLE_FLAG_ROTATE_Y, "Particles don't know this flag.");
	rotate_y = p_enable;
}

bool CPUParticles3D::get_particle_flag(CPUParticles3D::ParticleFlags p_particle_flag) const {
	return p_particle_flag == PARTICLE_FLAG_ROTATE_Y && rotate_y;
}

void CPUParticles3D::set_color(const Color &p_color) {
	color = p_color;
}

void CPUParticles3D::set_color_initial_ramp(const Ref<Gradient> &p_ramp) {
	initial_ramp = p_ramp;
}

void CPUParticles3D::set_emission_shape(CPUParticles3D::EmissionShape p_shape) {
	ERR_FAIL_COND_MSG(p_shape != EMISSION_SHAPE_POINT && p_shape != EMISSION_SHAPE_SPHERE && p_shape != EMISSION_SHAPE_BOX, "Particles don't know this emission shape.");
	shape = p_shape;
}

void CPUParticles3D::set_emission_sphere_radius(float p_radius) {
	sphere_radius = p_radius;
}

void CPUParticles3D::set_emission_box_extents(const Vector3 &p_extents) {
	box_extents = p_extents;
}

// --- on and off ---

void CPUParticles3D::set_emitting(bool p_emitting) {
	if (emitting == p_emitting)
		return;
	emitting = p_emitting;
	if (emitting && one_shot)
		phase_s = 0;
	if (emitting)
		_wake();
}

void CPUParticles3D::restart(bool p_keep_seed) {
	for (Particle &particle : particles)
		particle.alive = false;
	phase_s = 0;
	fresh = true;
	emitting = true;
	_wake();
}

void CPUParticles3D::_wake() {
	_set_engine_process(true);
}

void CPUParticles3D::_attach() {
	GeometryInstance3D::_attach();
	if (emitting)
		_wake();
}

// --- the frame ---

bool CPUParticles3D::_is_watched() const {
	const DrawWorld *world = _get_world();
	return world && get_mesh().is_valid() && world->frame - world->instances[_slot].seen <= 2;
}

void CPUParticles3D::_engine_process(double p_delta) {
	if (!is_visible_in_tree())
		return; // stands still, and stays switched on or off as it is
	if (fresh && emitting) {
		fresh = false;
		constexpr double kStep = 1.0 / 30;
		for (double left = pre_process_s; left > 0; left -= kStep)
			_step(std::min(left, kStep), true);
	}
	_step(p_delta, _is_watched());
	_write_instances();
	if (!emitting && drawn->get_visible_instance_count() == 0)
		_set_engine_process(false);
}

// Out of view only the clock runs on.
void CPUParticles3D::_step(double p_delta, bool p_is_watched) {
	if (p_is_watched)
		for (Particle &particle : particles)
			if (particle.alive)
				_move(particle, p_delta);
	if (!p_is_watched && !emitting)
		for (Particle &particle : particles)
			particle.alive = false;
	if (!emitting)
		return;

	const double until = phase_s + std::min(p_delta, lifetime);
	for (int32_t i = 0; p_is_watched && i < amount; i++) {
		const double due = lifetime * (1 - explosiveness) * i / amount;
		if (due >= phase_s && due < until)
			_launch(particles[i], until - due);
		else if (!one_shot && due + lifetime < until)
			_launch(particles[i], until - due - lifetime);
	}
	phase_s = until;
	if (phase_s < lifetime)
		return;
	phase_s -= lifetime;
	if (one_shot)
		emitting = false;
}

void CPUParticles3D::_move(Particle &r_particle, double p_delta) const {
	r_particle.age_s += p_delta;
	if (r_particle.age_s >= lifetime) {
		r_particle.alive = false;
		return;
	}
	const float delta = float(p_delta);
	r_particle.velocity += gravity * delta;
	r_particle.position += r_particle.velocity * delta;
	r_particle.angle += r_particle.turn * delta;
}

float CPUParticles3D::_chance() {
	dice ^= dice << 13;
	dice ^= dice >> 17;
	dice ^= dice << 5;
	return float(dice >> 8) / (1 << 24);
}

float CPUParticles3D::_between(Parameter p_param) {
	return Math::lerp(params_min[p_param], params_max[p_param], _chance());
}

// A random direction, at most `widest` radians off the axis.
static Vector3 in_cone(const Vector3 &axis, float widest, float chance_off, float chance_round) {
	const float along = Math::lerp(1.0f, std::cos(widest), chance_off);
	const float aside = std::sqrt(std::max(0.0f, 1 - along * along));
	const Vector3 side = axis.cross(std::abs(axis.y) < 0.9f ? Vector3(0, 1, 0) : Vector3(1, 0, 0)).normalized();
	const float round = chance_round * float(Math_TAU);
	return axis * along + (side * std::cos(round) + axis.cross(side) * std::sin(round)) * aside;
}

void CPUParticles3D::_launch(Particle &r_particle, double p_age_s) {
	r_particle = Particle();
	r_particle.alive = true;
	if (shape == EMISSION_SHAPE_BOX)
		r_particle.position = box_extents * Vector3(_chance() * 2 - 1, _chance() * 2 - 1, _chance() * 2 - 1);
	else if (shape == EMISSION_SHAPE_SPHERE)
		r_particle.position = in_cone(Vector3(0, 1, 0), float(Math_PI), _chance(), _chance()) * sphere_radius * std::cbrt(_chance());
	if (direction != Vector3())
		r_particle.velocity = in_cone(direction.normalized(), Math::deg_to_rad(std::min(spread, 180.0f)), _chance(), _chance()) * _between(PARAM_INITIAL_LINEAR_VELOCITY);
	r_particle.angle = Math::deg_to_rad(_between(PARAM_ANGLE));
	r_particle.turn = Math::deg_to_rad(_between(PARAM_ANGULAR_VELOCITY));
	r_particle.color = initial_ramp.is_valid() ? color * initial_ramp->sample(_chance()) : color;
	const float scale = std::max(0.0f, _between(PARAM_SCALE));
	if (!local) {
		const Transform3D &place = _global();
		r_particle.position = place.xform(r_particle.position);
		r_particle.velocity = place.basis.xform(r_particle.velocity);
		if (!rotate_y)
			r_particle.basis = place.basis;
	}
	r_particle.basis = r_particle.basis.scaled_local(Vector3(scale, scale, scale));
	_move(r_particle, p_age_s);
}

void CPUParticles3D::_write_instances() {
	if (drawn->get_instance_count() != amount)
		drawn->set_instance_count(amount);
	std::vector<MultiMeshItem> &items = drawn->_write_items();
	int32_t living = 0;
	for (const Particle &particle : particles) {
		if (!particle.alive)
			continue;
		MultiMeshItem &item = items[living++];
		const Basis basis = rotate_y ? Basis(Vector3(0, 1, 0), particle.angle) * particle.basis : particle.basis;
		pack_transform(Transform3D(basis, particle.position), item.rows);
		std::copy_n(particle.color.components, 4, item.color);
		item.custom[0] = particle.angle;
	}
	if (living == 0 && drawn->get_visible_instance_count() == 0)
		return;
	drawn->set_visible_instance_count(living);
	drawn->_items_changed();
}

// --- drawing ---

Transform3D CPUParticles3D::_get_draw_place() const {
	const Transform3D &place = _global();
	return local ? place : Transform3D();
}

AABB CPUParticles3D::get_aabb() const {
	const AABB box = drawn->get_aabb();
	return local || !box.has_surface() || !is_inside_tree() ? box : _global().affine_inverse().xform(box);
}

// Covers all that particles can reach, so that an emitter wakes before they would come into view, and those that a
// moving emitter left behind.
AABB CPUParticles3D::_get_cull_box() const {
	AABB box = get_custom_aabb();
	if (!box.has_surface()) {
		const float life = float(lifetime);
		const float reach = std::max(std::abs(params_min[PARAM_INITIAL_LINEAR_VELOCITY]), std::abs(params_max[PARAM_INITIAL_LINEAR_VELOCITY])) * life + gravity.length() * life * life * 0.5f;
		if (shape == EMISSION_SHAPE_BOX)
			box = AABB(-box_extents, box_extents * 2);
		else if (shape == EMISSION_SHAPE_SPHERE)
			box = AABB().grow(sphere_radius);
		box.grow_by(reach + 0.5f);
	}
	if (!local)
		box = _global().xform(box);
	const AABB living = drawn->get_aabb();
	return living.has_surface() ? box.merge(living) : box;
}

void CPUParticles3D::_describe(DrawInstance &r_instance) const {
	GeometryInstance3D::_describe(r_instance);
	r_instance.mesh = drawn->get_mesh().ptr();
	r_instance.multimesh = drawn.ptr();
}

} // namespace godot
