#pragma once

#include "game/management/day_plan.h"
#include "support/text_hash.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <map>
#include <unordered_map>
#include <vector>

namespace godot {

class Ahwa;
class World;

// The staff's day: lunch, two coffees and the night's sleep, and who covers for whom meanwhile.
// It begins when the farm has a workers' home.
class FarmSchedule : public Node {
	GDCLASS(FarmSchedule, Node)

public:
	enum class Phase { WORK, LUNCH, SLEEP };
	static constexpr ClockSpan kLunch = { 152, 178 }, kSleepWindow = { 345, 452 };

	// The day's 13 hours take 330 seconds of the farm's clock, the night's 11 the other 150.
	static float hour_to_clock(float h) { return h >= 6 && h < 19 ? (h - 6) / 13 * 330 : ((h < 6 ? h + 24 : h) - 19) / 11 * 150 + 330; }
	static String job_of(const String &staff_id); // the key of its team

	inline static FarmSchedule *instance = nullptr; // of the farm that is shown; staff ask it through `Walker::rest_due`

	FarmSchedule() { instance = this; }
	~FarmSchedule() { _step_down(); }
	void _ready() override;
	void _process(double delta) override; // called by the slow tick
	void _exit_tree() override { _step_down(); }
	void load_from(const Dictionary &d);
	Dictionary to_save() const;

	Phase phase() const;
	String phase_text() const;
	bool tick_worker(Walker *w, float dt); // true while the schedule has control of the worker
	const DayPlan *plan_of(const Walker *w) const; // null before its first tick
	int staff_count() const { return int(_staff.size()); }

	// --- Beds and seats ---
	bool has_homes() const { return bool(homes); }
	bool has_ahwa() const; // one that the bank hasn't frozen
	std::vector<WorkerHomes *> all_homes() const;
	std::vector<Canteen *> all_canteens() const;
	int bed_count() const;
	int seat_count() const;
	int bed_demand() const { return MAX(night_peak, last_night_peak); }
	int seat_demand() const { return MAX(lunch_peak, last_lunch_peak); }
	bool needs_more(const String &kind) const; // "homes" or "canteen"

	World *world = nullptr;
	// Set by the world when it builds them.
	WeakNode<WorkerHomes> homes;
	WeakNode<Ahwa> ahwa;
	WeakNode<Canteen> canteen;
	WeakList<WorkerHomes> extra_homes;
	WeakList<Canteen> extra_canteens;

	int night_peak = 0, last_night_peak = 0; // most who slept at the same time
	int lunch_peak = 0, last_lunch_peak = 0; // the same for lunch at the canteens
	int day = 0; // since the farm was loaded

protected:
	static void _bind_methods() {}

private:
	using Team = std::vector<DayPlan *>; // by staff id
	struct Census;

	// --- The day (farm_schedule.cpp) ---
	void _step_down();
	float _clock() const;
	void _begin_phase(Phase next);
	void _rebuild_teams();
	Census _count_heads();
	void _take_census();
	void _log(const Census &census) const;

	// --- When a worker rests, and for how long (farm_schedule_breaks.cpp) ---
	DayPlan *_find_plan(const Walker *w);
	DayPlan &_register(Walker *w);
	const Team &_team_of(const DayPlan &plan) const;
	bool _tick_at_work(Walker *w, DayPlan &plan, float dt);
	DayPlan::Break _pick_break(const DayPlan &plan) const;
	bool _start_break(Walker *w, DayPlan &plan, DayPlan::Break tag, float dt);
	DayPlan *_find_cover(const DayPlan &plan) const;
	void _begin_cover(DayPlan &cover, DayPlan &plan);
	void _end_cover(DayPlan &cover);
	bool _stay_is_over(DayPlan &plan, float dt);
	float _rest_quality(const DayPlan &plan) const;

	// --- Where, and the way there and back (farm_schedule_walks.cpp) ---
	void _send_on_break(Walker *w, DayPlan &plan, DayPlan::Break tag, int seat);
	Canteen *_pick_canteen(const Walker *w) const;
	WorkerHomes *_pick_home() const;
	int _assigned_to(const Node *building) const;
	bool _travel_step(Walker *w, DayPlan &plan, float dt);
	void _arrive(Walker *w, DayPlan &plan);
	void _release_place(Walker *w, DayPlan &plan);
	void _head_back(Walker *w, DayPlan &plan);
	void _resume_work(Walker *w, DayPlan &plan);

	std::unordered_map<uint64_t, DayPlan, IdHash> _staff; // by instance id; freed workers are dropped when the teams are rebuilt
	std::unordered_map<String, Team, TextHash> _teams; // by job
	bool _teams_dirty = false; // somebody is in no team yet
	std::map<String, RestBonus> _saved_bonuses; // by staff id, until that worker turns up

	Phase _phase = Phase::WORK;
	float _last_t = -1; // of the farm's clock
	int _coffee_now = 0;
	float _team_t = 0, _census_t = 0, _annex_t = 6, _log_t = 5; // until each is due
};

} // namespace godot
