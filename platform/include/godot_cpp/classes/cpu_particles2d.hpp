#pragma once

#include <godot_cpp/classes/node2d.hpp>

namespace godot {

class Gradient;

// Small squares (or pictures) that fly and fade: confetti, coins. A new one emits at once.
class CPUParticles2D : public Node2D {
	ENGINE_CLASS(CPUParticles2D, Node2D)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	enum Parameter {
		PARAM_INITIAL_LINEAR_VELOCITY, PARAM_ANGULAR_VELOCITY, PARAM_ORBIT_VELOCITY, PARAM_LINEAR_ACCEL, PARAM_RADIAL_ACCEL,
		PARAM_TANGENTIAL_ACCEL, PARAM_DAMPING, PARAM_ANGLE, PARAM_SCALE, PARAM_HUE_VARIATION, PARAM_ANIM_SPEED, PARAM_ANIM_OFFSET, PARAM_MAX,
	};
	enum EmissionShape {
		EMISSION_SHAPE_POINT, EMISSION_SHAPE_SPHERE, EMISSION_SHAPE_SPHERE_SURFACE, EMISSION_SHAPE_RECTANGLE, EMISSION_SHAPE_POINTS,
		EMISSION_SHAPE_DIRECTED_POINTS, EMISSION_SHAPE_MAX,
	};

	CPUParticles2D();
	~CPUParticles2D();

	void set_emitting(bool emitting);
	bool is_emitting() const { return emitting; }
	void set_amount(int32_t amount);
	void set_lifetime(double seconds);
	void set_one_shot(bool enable) { one_shot = enable; }
	void set_pre_process_time(double seconds) { pre_process_time = seconds; }
	void set_explosiveness_ratio(float ratio) { explosiveness = ratio; }
	void set_use_local_coordinates(bool enable) { local_coordinates = enable; }
	void set_texture(const Ref<Texture2D> &texture);
	Ref<Texture2D> get_texture() const;
	void set_direction(const Vector2 &direction) { this->direction = direction; }
	void set_spread(float degrees) { spread = degrees; }
	void set_gravity(const Vector2 &acceleration) { gravity = acceleration; }
	void set_param_min(Parameter param, float value);
	void set_param_max(Parameter param, float value);
	void set_color(const Color &color) { this->color = color; }
	void set_color_initial_ramp(const Ref<Gradient> &ramp); // each particle takes one colour of it
	void set_emission_shape(EmissionShape shape) { emission_shape = shape; }
	void set_emission_sphere_radius(float radius) { sphere_radius = radius; }
	void restart();

	// ---- the runtime's side
	void _engine_process(double delta) override;

private:
	struct Particle {
		Vector2 position, velocity;
		float angle = 0, turn = 0; // radians, and by the second
		float scale = 1;
		double age = 0;
		Color color;
		bool alive = false;
	};
	std::vector<Particle> particles;
	double clock = 0; // seconds into the present round, in which every particle starts once
	bool emitting = true;
	bool one_shot = false;
	bool local_coordinates = false;
	int32_t amount = 8;
	double lifetime = 1, pre_process_time = 0;
	float explosiveness = 0;
	Ref<Texture2D> texture;
	Vector2 direction = Vector2(1, 0);
	float spread = 45;
	Vector2 gravity = Vector2(0, 980);
	float lowest[PARAM_MAX] = {}, highest[PARAM_MAX] = {};
	Color color = Color(1, 1, 1, 1);
	Ref<Gradient> color_initial_ramp;
	EmissionShape emission_shape = EMISSION_SHAPE_POINT;
	float sphere_radius = 1;

	void _step(double delta);
	void _emit(Particle &particle, double age);
};

} // namespace godot
