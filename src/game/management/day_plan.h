#pragma once

#include "support/weak_node.h"

#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <array>

namespace godot {

class Canteen;
class Walker;
class WorkerHomes;

// Seconds of the farm's clock
struct ClockSpan {
	float from = 0, until = 0;
	bool holds(float t) const { return t >= from && t < until; }
};

// A rested worker walks faster for a while.
struct RestBonus {
	float extra = 0; // as a fraction of the speed
	float left_s = 0;
};

// One worker's day, as the schedule keeps it.
struct DayPlan {
	enum class State { WORKING, LEAVING, STAYING, RETURNING };
	enum Break { LUNCH, SLEEP, MORNING_COFFEE, AFTERNOON_COFFEE, NONE }; // of two that are due, the earlier goes first
	enum class Place { HOME, CANTEEN, AHWA };

	static bool is_coffee(Break tag) { return tag == MORNING_COFFEE || tag == AFTERNOON_COFFEE; }
	bool is_away() const { return state != State::WORKING; }
	bool is_guest() const { return state == State::LEAVING || state == State::STAYING; } // of `place`, or about to be
	bool is_indoors() const { return state == State::STAYING && seat < 0; }

	WeakNode<Walker> worker;
	String job; // its team
	uint32_t seed = 0;
	State state = State::WORKING;
	RestBonus bonus;

	// The timetable, which follows from its place in the team
	bool night = false; // on night duty: it never sleeps
	std::array<ClockSpan, NONE> times; // in which each break may begin
	std::array<int, NONE> done = { -1, -1, -1, -1 }; // the day on which each was last taken
	Break owed = NONE; // was due and couldn't be taken

	// At work
	float check_s = 0; // until it is asked again whether a break is due
	float wait_s = 0; // seconds that it has waited for the job to allow the break
	float solo_s = 0; // the same for a quiet moment for coffee, if it has no team mates
	WeakNode<Walker> covers, covered_by;

	// The break
	Break tag = NONE;
	bool late = false; // it is one that was owed
	Place place = Place::HOME;
	WeakNode<WorkerHomes> home;
	WeakNode<Canteen> canteen;
	int seat = -1;
	float stay_s = 0;
	Vector3 job_spot; // where it left off
	Array job_path; // where it was going then

	// The walk there or back
	Vector3 dest;
	Array entry; // the last stretch before `dest`
	bool hop = false; // the way to `entry` is too long to walk
	float hidden_s = 0; // left of the hop
};

} // namespace godot
