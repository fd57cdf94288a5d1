#pragma once

#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <limits>
#include <vector>

namespace godot {

// A crop field: a grid of plants, all drawn by one MultiMesh, that are harvested and grow back.
// It runs on the slow tick alone. Its node stands at the world's origin.
class FieldCore : public Node3D {
	GDCLASS(FieldCore, Node3D)

protected:
	static void _bind_methods();

public:
	static constexpr float kAnywhere = std::numeric_limits<float>::infinity();
	static constexpr float kPitch = 0.42f; // metres between two plants

	// Plants the ground rectangle `r` (x, z) and starts the field. `tilt`: the plants lean a little.
	void core_build(const Ref<MultiMesh> &mm, const Rect2 &r, bool tilt, float y_off);
	bool regrowing() const { return _alive_count < cells(); }
	float alive_ratio() const { return _alive_count / std::max(1.0f, float(cells())); }
	bool contains(const Vector3 &p, float margin = 0) const;
	// The tractor, if there is one, drives in the back part and people pick in the front part, so that it runs over nobody.
	Rect2 tractor_part() const { return rect.grow_individual(0, 0, 0, -front); }
	Rect2 hands_part() const;
	// Harvests the plants round a point; returns how many.
	int32_t collect_at(const Vector3 &p, float radius, int32_t max_cells = 9999);
	// Where people find a plant, near a point or anywhere. If none is found, some point of the field.
	Vector3 random_alive(const Vector3 &near = Vector3(kAnywhere, kAnywhere, kAnywhere), float within = 3) const;

	static void set_weather_mult(float v) { weather_mult = v; }
	static float get_weather_mult() { return weather_mult; }
	Rect2 get_rect() const { return rect; }
	int32_t get_nx() const { return nx; }
	int32_t get_nz() const { return nz; }
	void set_grow_mult(float v) { grow_mult = v; }
	float get_grow_mult() const { return grow_mult; }
	int32_t cells() const { return nx * nz; }

	inline static float weather_mult = 1; // growth everywhere: season, weather, boost

	Rect2 rect;
	int32_t nx = 0, nz = 0; // columns along x, rows along z
	float grow_mult = 1; // growth here
	float front = 0; // metres along the open side that the tractor leaves to the hands; 0: it has none beside it
	int32_t _alive_count = 0; // plants that stand

private:
	struct Plant {
		Transform3D grown;
		bool stands = true;
		float regrow_s = 0; // seconds of growth still to come, before the factors
		float pop = 1; // grows from 0 to 1 as it pops up
	};
	void _tick(float dt);
	void _grow(float growth_s);
	void _pop_up(float dt);

	std::vector<Plant> _plants; // row by row
	std::vector<int32_t> _popping; // the plants that are just coming back
	Ref<MultiMesh> _mm;
	int32_t _phase = 0; // quarter of the field that grows in this tick
};

} // namespace godot
