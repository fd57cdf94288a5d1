#pragma once

#include "support/bind.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/math.hpp>
#include <godot_cpp/core/object.hpp>
#include <godot_cpp/variant/basis.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string_name.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

// For loops over nodes scattered in memory: prefetches one that is needed a few turns later. It may be dead.
inline void fetch_early([[maybe_unused]] const Node *node) {
#ifdef __GNUC__
	constexpr uintptr_t kLine = 64;
	for (uintptr_t at = 0; at < sizeof(Node3D) + kLine; at += kLine)
		__builtin_prefetch(reinterpret_cast<const void *>(reinterpret_cast<uintptr_t>(node) + at));
#endif
}

// Out of view, a core adds up its frame times and runs one step for all of them once per period.
struct FarThrottle {
	float gathered_s = 0;
	float late_s = 0; // how much earlier the next step comes; without this, slow frames would mean fewer steps

	// False: nothing to do yet. Otherwise `dt` becomes all the time that the step covers.
	bool due(bool near_view, float period_s, float &dt) {
		dt += gathered_s;
		const float over_s = dt + late_s - period_s;
		const bool run = near_view || over_s >= 0;
		if (run)
			late_s = std::clamp(over_s, 0.0f, period_s);
		gathered_s = run ? 0 : dt;
		return run;
	}
};

// How far a load trails behind the node that carries it.
struct Trail {
	Vector3 velocity; // smoothed, metres a second
	Vector3 sway;

	void step(const Vector3 &pos, float sway_per_speed, float dt) {
		const Vector3 moved = pos - _last_pos;
		if (_placed && moved.length() < kJump * dt)
			velocity += (moved / dt - velocity) * eased(8, dt);
		_last_pos = pos;
		_placed = true;
		sway += (velocity * -sway_per_speed - sway) * eased(6, dt);
	}

private:
	static constexpr float kJump = 100; // metres a second that nobody walks: the node was put elsewhere
	Vector3 _last_pos;
	bool _placed = false; // people are placed after they enter the tree: the first step only notes where
};

// The water system keeps a tank as a meta entry of each station that needs water.
inline bool is_dry(const Object *station) {
	if (!station->has_meta(INTERNED("water")))
		return false;
	const Dictionary tank = station->get_meta(INTERNED("water"));
	return double(tank.get(KEY("level"), 1)) <= 0;
}

// Plays a sound of the farm, made by `from`, at a point in the world.
inline void play_at(Object *sfx, const StringName &sound, const Vector3 &at, const Object *from) {
	if (sfx)
		sfx->call(INTERNED("play_at"), sound, at, from->get_instance_id());
}

} // namespace godot
