#include <godot_cpp/classes/cpu_particles2d.hpp>

#include "gui/canvas.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

ENGINE_CLASS_IMPL(CPUParticles2D)

CPUParticles2D::CPUParticles2D() {
	lowest[PARAM_SCALE] = highest[PARAM_SCALE] = 1;
	_set_engine_process(true);
}

CPUParticles2D::~CPUParticles2D() = default;

void CPUParticles2D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("restart"), &CPUParticles2D::restart);
	BIND_VALUE(CPUParticles2D, BOOL, emitting, set_emitting, is_emitting);
	ADD_SIGNAL(MethodInfo("finished"));
}

void CPUParticles2D::set_emitting(bool to) {
	if (emitting == to)
		return;
	emitting = to;
	if (emitting)
		clock = 0;
}

void CPUParticles2D::set_amount(int32_t to) {
	ERR_FAIL_COND_MSG(to < 1, "Amount of particles must be greater than 0.");
	amount = to;
	particles.clear();
}

void CPUParticles2D::set_lifetime(double seconds) {
	ERR_FAIL_COND_MSG(seconds <= 0, "Particles lifetime must be greater than 0.");
	lifetime = seconds;
}

void CPUParticles2D::set_texture(const Ref<Texture2D> &to) {
	texture = to;
	canvas::watch(texture);
	queue_redraw();
}

Ref<Texture2D> CPUParticles2D::get_texture() const {
	return texture;
}

void CPUParticles2D::set_param_min(Parameter param, float value) {
	ERR_FAIL_INDEX(int(param), int(PARAM_MAX));
	lowest[param] = value;
	highest[param] = std::max(highest[param], value);
}

void CPUParticles2D::set_param_max(Parameter param, float value) {
	ERR_FAIL_INDEX(int(param), int(PARAM_MAX));
	highest[param] = value;
	lowest[param] = std::min(lowest[param], value);
}

void CPUParticles2D::set_color_initial_ramp(const Ref<Gradient> &ramp) {
	color_initial_ramp = ramp;
}

void CPUParticles2D::restart() {
	particles.clear();
	clock = 0;
	emitting = true;
}

void CPUParticles2D::_engine_process(double delta) {
	bool is_new = particles.size() != size_t(amount);
	if (is_new)
		particles.assign(size_t(amount), Particle());
	if (is_new && emitting) {
		constexpr double kStep = 1.0 / 30;
		for (double ahead = pre_process_time; ahead > 0; ahead -= kStep)
			_step(std::min(ahead, kStep));
	}
	_step(delta);
}

// In each round of one lifetime every particle starts once: spread over the round, or all at its beginning.
void CPUParticles2D::_step(double delta) {
	double before = clock;
	clock += delta;
	bool shows = false;
	for (size_t i = 0; i < particles.size(); i++) {
		Particle &particle = particles[i];
		if (particle.alive) {
			shows = true;
			particle.age += delta;
			particle.velocity += gravity * float(delta);
			particle.position += particle.velocity * float(delta);
			particle.angle += particle.turn * float(delta);
			particle.alive = particle.age < lifetime;
		}
		double start = double(i) / double(particles.size()) * lifetime * (1 - explosiveness);
		if (start < before)
			start += lifetime * std::ceil((before - start) / lifetime);
		bool is_due = emitting && start >= before && start < clock && (!one_shot || start < lifetime);
		if (is_due)
			_emit(particle, clock - start);
		shows = shows || particle.alive;
	}
	if (one_shot && emitting && clock >= lifetime) {
		emitting = false;
		emit_signal("finished");
	}
	if (shows)
		queue_redraw();
}

void CPUParticles2D::_emit(Particle &particle, double age) {
	auto random = [this](Parameter param) { return float(UtilityFunctions::randf_range(lowest[param], highest[param])); };
	particle = Particle();
	if (emission_shape == EMISSION_SHAPE_SPHERE || emission_shape == EMISSION_SHAPE_SPHERE_SURFACE) {
		auto angle = float(UtilityFunctions::randf_range(0, Math_TAU));
		float away = emission_shape == EMISSION_SHAPE_SPHERE ? float(std::sqrt(UtilityFunctions::randf())) : 1;
		particle.position = Vector2::from_angle(angle) * (sphere_radius * away);
	}
	auto aside = float(Math::deg_to_rad(UtilityFunctions::randf_range(-spread, spread)));
	particle.velocity = direction.normalized().rotated(aside) * random(PARAM_INITIAL_LINEAR_VELOCITY);
	particle.angle = float(Math::deg_to_rad(random(PARAM_ANGLE)));
	particle.turn = float(Math::deg_to_rad(random(PARAM_ANGULAR_VELOCITY)));
	particle.scale = random(PARAM_SCALE);
	particle.color = color;
	if (color_initial_ramp.is_valid())
		particle.color = color * color_initial_ramp->sample(float(UtilityFunctions::randf()));
	if (!local_coordinates) { // particles stay behind when the emitter moves
		Transform2D place = get_global_transform();
		particle.position = place.xform(particle.position);
		particle.velocity = place.basis_xform(particle.velocity);
	}
	particle.age = age;
	particle.position += particle.velocity * float(age);
	particle.alive = true;
}

void CPUParticles2D::_notification(int what) {
	if (what != NOTIFICATION_DRAW)
		return;
	Transform2D back = local_coordinates ? Transform2D() : get_global_transform().affine_inverse();
	Vector2 size = texture.is_valid() ? texture->get_size() : Vector2(1, 1);
	for (const Particle &particle : particles) {
		if (!particle.alive)
			continue;
		draw_set_transform_matrix(back * Transform2D(particle.angle, Vector2(particle.scale, particle.scale), 0, particle.position));
		if (texture.is_valid())
			draw_texture(texture, -size / 2, particle.color);
		else
			draw_rect(Rect2(-size / 2, size), particle.color);
	}
}

} // namespace godot
