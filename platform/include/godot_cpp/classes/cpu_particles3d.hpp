#pragma once
// Small meshes that are thrown out, fall and vanish. A new emitter emits at once.

#include <godot_cpp/classes/geometry_instance3d.hpp>
#include <godot_cpp/variant/color.hpp>

#include <cstdint>
#include <vector>

namespace godot {

class Gradient;
class Mesh;
class MultiMesh;

class CPUParticles3D : public GeometryInstance3D {
	ENGINE_CLASS(CPUParticles3D, GeometryInstance3D)

public:
	enum Parameter {
		PARAM_INITIAL_LINEAR_VELOCITY = 0,
		PARAM_ANGULAR_VELOCITY = 1, // degrees a second; seen with PARTICLE_FLAG_ROTATE_Y, or by the material in INSTANCE_CUSTOM.x
		PARAM_ANGLE = 7, // degrees
		PARAM_SCALE = 8,
		PARAM_MAX = 12,
	};

	enum ParticleFlags {
		PARTICLE_FLAG_ROTATE_Y = 1,
	};

	enum EmissionShape {
		EMISSION_SHAPE_POINT = 0,
		EMISSION_SHAPE_SPHERE = 1,
		EMISSION_SHAPE_BOX = 3,
		EMISSION_SHAPE_MAX = 7,
	};

	CPUParticles3D();

	void set_emitting(bool p_emitting);
	bool is_emitting() const { return emitting; }
	void restart(bool p_keep_seed = false);

	void set_amount(int32_t p_amount);
	int32_t get_amount() const { return amount; }
	void set_lifetime(double p_secs);
	double get_lifetime() const { return lifetime; }
	void set_one_shot(bool p_enable);
	bool get_one_shot() const { return one_shot; }
	void set_pre_process_time(double p_secs); // starts as if it had run for this long
	double get_pre_process_time() const { return pre_process_s; }
	void set_explosiveness_ratio(float p_ratio); // 1 = all at once
	float get_explosiveness_ratio() const { return explosiveness; }
	void set_use_local_coordinates(bool p_enable); // on: the particles move along with the node
	bool get_use_local_coordinates() const { return local; }

	void set_mesh(const Ref<Mesh> &p_mesh);
	Ref<Mesh> get_mesh() const;
	void set_direction(const Vector3 &p_direction);
	Vector3 get_direction() const { return direction; }
	void set_spread(float p_spread); // degrees
	float get_spread() const { return spread; }
	void set_gravity(const Vector3 &p_accel_vec);
	Vector3 get_gravity() const { return gravity; }
	void set_param_min(CPUParticles3D::Parameter p_param, float p_value);
	float get_param_min(CPUParticles3D::Parameter p_param) const;
	void set_param_max(CPUParticles3D::Parameter p_param, float p_value);
	float get_param_max(CPUParticles3D::Parameter p_param) const;
	void set_particle_flag(CPUParticles3D::ParticleFlags p_particle_flag, bool p_enable);
	bool get_particle_flag(CPUParticles3D::ParticleFlags p_particle_flag) const;
	void set_color(const Color &p_color);
	Color get_color() const { return color; }
	void set_color_initial_ramp(const Ref<Gradient> &p_ramp); // each particle gets a random one of its colours
	Ref<Gradient> get_color_initial_ramp() const { return initial_ramp; }
	void set_emission_shape(CPUParticles3D::EmissionShape p_shape);
	CPUParticles3D::EmissionShape get_emission_shape() const { return shape; }
	void set_emission_sphere_radius(float p_radius);
	float get_emission_sphere_radius() const { return sphere_radius; }
	void set_emission_box_extents(const Vector3 &p_extents); // half the box's size
	Vector3 get_emission_box_extents() const { return box_extents; }

	AABB get_aabb() const override;
	void _describe(DrawInstance &r_instance) const override;
	AABB _get_cull_box() const override;
	Transform3D _get_draw_place() const override;
	void _attach() override;
	void _engine_process(double p_delta) override;

protected:
	static void _bind_methods();

private:
	// In the world's space, or in the node's with local coordinates.
	struct Particle {
		Vector3 position;
		Vector3 velocity;
		Basis basis; // without its turn
		Color color;
		float angle = 0; // radians
		float turn = 0; // radians a second
		double age_s = 0;
		bool alive = false;
	};

	void _wake(); // there is something to move
	void _step(double p_delta, bool p_is_watched);
	void _move(Particle &r_particle, double p_delta) const;
	void _launch(Particle &r_particle, double p_age_s);
	void _write_instances();
	bool _is_watched() const; // drawn a moment ago
	float _between(Parameter p_param);
	float _chance();

	std::vector<Particle> particles;
	Ref<MultiMesh> drawn; // the living ones
	ShapeLink link{ this };
	Ref<Gradient> initial_ramp;
	Vector3 direction = { 1, 0, 0 };
	Vector3 gravity = { 0, -9.8f, 0 };
	Vector3 box_extents = { 1, 1, 1 };
	Color color = Color(1, 1, 1, 1);
	double lifetime = 1;
	double pre_process_s = 0;
	double phase_s = 0; // since the present round began; every particle is launched once a round
	float params_min[PARAM_MAX] = {};
	float params_max[PARAM_MAX] = {};
	float spread = 45; // degrees
	float explosiveness = 0;
	float sphere_radius = 1;
	int32_t amount = 8;
	uint32_t dice; // its own: emitters don't touch the game's random numbers
	EmissionShape shape = EMISSION_SHAPE_POINT;
	bool rotate_y = false;
	bool emitting = true;
	bool one_shot = false;
	bool local = false;
	bool fresh = true; // nothing was launched yet: the pre-process time is due
};

} // namespace godot
