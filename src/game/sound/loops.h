#pragma once

#include "game/sound/sound_desk.h"

#include <godot_cpp/variant/array.hpp>

namespace godot {

// Sounds that go on and fade: ambience beds, loops without a position, and the slots for loops with one.
// Their levels go from 0 to 1.
class Loops {
public:
	explicit Loops(SoundDesk &p_desk) : desk(p_desk) {}

	void start();
	void ambient(const String &id, double level);
	void loop(const String &id, bool on, float pitch);
	void loop_at(const String &slot_name, const String &id, const Vector3 &pos, bool on, float pitch, double hold);
	void empty_slots() { slots = {}; } // when the farm changes
	void ambient_tick(double dt, bool paused); // beds and loops without a position
	void slots_tick(double dt, bool paused);

	Array beds_playing() const;
	Array slots_sounding() const;

private:
	struct Bed {
		const char *name;
		AudioStreamPlayer *player;
		double target = 0, level = 0;

		double strength() const { return MAX(target, level); }
	};
	struct Held { // sounds until its time is up
		const Sound *sound = nullptr;
		double level = 0, until = 0;
		float pitch = 1;
	};
	struct Loop : Held {
		AudioStreamPlayer *player = nullptr;
	};
	struct Slot : Held {
		Vector3 pos;
	};

	void beds_tick(double dt, bool paused);
	void loop_tick(Loop &loop, double dt, bool may_sound);
	void slot_tick(Slot &slot, AudioStreamPlayer3D *player, double dt, bool paused);

	SoundDesk &desk;
	std::vector<Bed> beds;
	const Bed *snow = nullptr;
	std::vector<Loop> loops;
	std::array<Slot, std::size(loop_slots)> slots;
};

} // namespace godot
