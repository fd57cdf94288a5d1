#pragma once

#include <godot_cpp/core/math.hpp>
#include <godot_cpp/core/object.hpp>
#include <godot_cpp/variant/basis.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string_name.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cmath>

// A name for calls by name, made on first use and kept: `call(INTERNED("give"), front)`.
// It lives on the heap because the engine's values may not be destroyed after the engine.
#define INTERNED(text)                                              \
	([]() -> const StringName & {                                   \
		static const StringName &interned = *new StringName(text); \
		return interned;                                            \
	}())

namespace godot {

// The part of the remaining way that easing at `rate` (per second) covers in `dt`, whatever the frame rate.
inline float eased(float rate, float dt) {
	return 1.0f - std::exp(-rate * dt);
}

// `yaw` turned the short way towards `target` by `part` of the difference.
inline float turned(float yaw, float target, float part) {
	return yaw + Math::angle_difference(yaw, target) * part;
}

// The heading of a basis without lean; much cheaper than all its angles.
inline float yaw_of(const Basis &basis) {
	return std::atan2(basis.rows[0].z, basis.rows[2].z);
}

// Out of view a core gathers its frame times and runs one step for all of them once a period.
struct FarThrottle {
	float gathered_s = 0;

	// False: nothing to do yet. Otherwise `dt` has grown to all the time that the step covers.
	bool due(bool near_view, float period_s, float &dt) {
		dt += gathered_s;
		const bool run = near_view || dt >= period_s;
		gathered_s = run ? 0 : dt;
		return run;
	}
};

// How far a load trails behind the node that carries it.
struct Trail {
	Vector3 velocity; // smoothed, metres a second
	Vector3 sway;

	void step(const Vector3 &pos, float sway_per_speed, float dt) {
		const Vector3 way = pos - _last_pos;
		if (_placed && way.length() < kJump * dt)
			velocity += (way / dt - velocity) * eased(8, dt);
		seen_at(pos);
		sway += (velocity * -sway_per_speed - sway) * eased(6, dt);
	}
	void seen_at(const Vector3 &pos) {
		_last_pos = pos;
		_placed = true;
	}

private:
	static constexpr float kJump = 100; // metres a second that nobody walks: somebody was put elsewhere
	Vector3 _last_pos;
	bool _placed = false; // people are placed after they enter the tree: the first step only notes where
};

// For maps by instance id. Ids are made in even steps, which the standard hash may put into one and the same bucket.
struct IdHash {
	size_t operator()(uint64_t id) const { return size_t((id * 0x9E3779B97F4A7C15ull) >> 32); }
};

// A node that may die while it is remembered.
template <class T>
class WeakNode {
	uint64_t _id = 0;

public:
	void set(const T *node) { _id = node ? node->get_instance_id() : 0; }
	T *get() const { return _id ? Object::cast_to<T>(ObjectDB::get_instance(_id)) : nullptr; }
};

// The water system keeps a tank as a meta entry of each station that needs water.
inline bool is_dry(const Object *station) {
	if (!station->has_meta(INTERNED("water")))
		return false;
	static const Variant &level = *new Variant("level");
	const Dictionary tank = station->get_meta(INTERNED("water"));
	return double(tank.get(level, 1)) <= 0;
}

// A sound of the farm, made by `from` at a point in the world.
inline void play_at(Object *sfx, const StringName &sound, const Vector3 &at, const Object *from) {
	if (sfx)
		sfx->call(INTERNED("play_at"), sound, at, from->get_instance_id());
}

} // namespace godot
