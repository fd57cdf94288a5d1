// One worker's breaks: when one is due, whether the job allows it, who covers, and how long it lasts.

#include "game/management/farm_schedule.h"

#include "game/economy/farm_tips.h"
#include "game/people/walker.h"
#include "game/stations/ahwa.h"
#include "game/stations/canteen.h"
#include "game/stations/worker_homes.h"
#include "game/world/world.h"
#include "support/lasting.h"

namespace godot {

namespace {

using State = DayPlan::State;
using Place = DayPlan::Place;

constexpr float kCheck_s = 0.25f;
// A busy worker gets this long to finish, and is then sent off anyway.
constexpr float kFinishForLunch_s = 5, kFinishForRest_s = 15, kLoneCoffeeWaits_s = 40;
constexpr float kLongestAtAhwa_s = 25, kLateAtAhwa_s = 6, kLateSleep_s = 20, kLunchAtHome_s = 9;
constexpr float kAfterCoffee_s = 110, kAfterLunch_s = 150, kAfterSleep_s = 260; // how long the bonus lasts
constexpr float kSleepBonus = 0.45f, kHomeLunchBonus = 0.12f; // times the home's rest quality
constexpr float kSecondBest = 0.6f; // part of the bonus, for a meal without a seat or sleep that is made up for

void spend_bonus(Walker *w, RestBonus &bonus, float dt) {
	bonus.left_s = MAX(0.0f, bonus.left_s - dt);
	w->rest_mult = bonus.left_s > 0 ? 1 + bonus.extra : 1;
}

// A greater bonus that still runs is kept.
void grant_bonus(RestBonus &bonus, float extra, float seconds) {
	if (extra > 0 && (bonus.left_s <= 0 || extra >= bonus.extra))
		bonus = { extra, seconds };
}

} // namespace

// --- The staff

const DayPlan *FarmSchedule::plan_of(const Walker *w) const {
	const auto found = _staff.find(w->get_instance_id());
	return found == _staff.end() ? nullptr : &found->second;
}

DayPlan *FarmSchedule::_find_plan(const Walker *w) {
	return w ? const_cast<DayPlan *>(plan_of(w)) : nullptr;
}

// Until the teams are rebuilt, lunch is the only break in its timetable.
DayPlan &FarmSchedule::_register(Walker *w) {
	DayPlan &plan = _staff[w->get_instance_id()];
	plan.worker = w;
	plan.job = job_of(w->staff_id);
	plan.seed = uint32_t(w->staff_id.hash());
	plan.times[DayPlan::LUNCH] = kLunch;
	if (const auto saved = _saved_bonuses.extract(w->staff_id))
		plan.bonus = saved.mapped();
	_teams_dirty = true;
	_team_t = 0;
	return plan;
}

const FarmSchedule::Team &FarmSchedule::_team_of(const DayPlan &plan) const {
	static const Team nobody;
	const auto found = _teams.find(plan.job);
	return found == _teams.end() ? nobody : found->second;
}

// --- The gate

bool FarmSchedule::tick_worker(Walker *w, float dt) {
	DayPlan *known = _find_plan(w);
	DayPlan &plan = known ? *known : _register(w);
	spend_bonus(w, plan.bonus, dt);

	if (!plan.is_away())
		return _tick_at_work(w, plan, dt);
	if (!homes) {
		_resume_work(w, plan);
	} else if (plan.is_guest() && w->urgent()) {
		if (_team_of(plan).size() > 1)
			plan.owed = plan.tag;
		_head_back(w, plan);
	} else if (plan.state == State::STAYING) {
		if (_stay_is_over(plan, dt))
			_head_back(w, plan);
	} else if (_travel_step(w, plan, dt)) {
		if (plan.state == State::LEAVING)
			_arrive(w, plan);
		else
			_resume_work(w, plan);
	}
	return plan.is_away();
}

// True when it leaves for a break.
bool FarmSchedule::_tick_at_work(Walker *w, DayPlan &plan, float dt) {
	if (w->covering) {
		const DayPlan *covered = _find_plan(plan.covers.get());
		if (!covered || !covered->is_away() || !homes)
			_end_cover(plan);
	}
	if ((plan.check_s -= dt) > 0)
		return false;
	plan.check_s = kCheck_s;
	if (!homes || world->mortgaged_near(w->get_position().x))
		return false;

	DayPlan::Break tag = _pick_break(plan);
	plan.late = tag == DayPlan::NONE;
	if (plan.late && (plan.owed == DayPlan::SLEEP || has_ahwa()))
		tag = plan.owed;
	if (tag == DayPlan::NONE || w->urgent()) {
		plan.wait_s = 0;
		return false;
	}
	plan.check_s = 0;
	return _start_break(w, plan, tag, dt);
}

DayPlan::Break FarmSchedule::_pick_break(const DayPlan &plan) const {
	for (const DayPlan::Break tag : { DayPlan::LUNCH, DayPlan::SLEEP, DayPlan::MORNING_COFFEE, DayPlan::AFTERNOON_COFFEE })
		if (plan.times[tag].holds(_clock()) && plan.done[tag] != day && (!DayPlan::is_coffee(tag) || has_ahwa()))
			return tag;
	return DayPlan::NONE;
}

bool FarmSchedule::_start_break(Walker *w, DayPlan &plan, DayPlan::Break tag, float dt) {
	if (tag == DayPlan::LUNCH) { // everybody goes: nobody covers
		if (!w->can_break() && (plan.wait_s += dt) < kFinishForLunch_s)
			return false;
		_end_cover(plan);
		_send_on_break(w, plan, tag, -1);
		return true;
	}
	if (!w->covering && !w->can_break() && (plan.wait_s += dt) < kFinishForRest_s)
		return false;

	const bool coffee = DayPlan::is_coffee(tag), alone = _team_of(plan).size() < 2;
	if (alone && coffee && !w->quiet() && (plan.solo_s += dt) < kLoneCoffeeWaits_s)
		return false;
	DayPlan *cover = _find_cover(plan);
	const bool job_is_safe = alone || cover;
	const int seat = job_is_safe && coffee ? ahwa->claim_seat(w) : -1;
	if (!job_is_safe || (coffee && seat < 0)) {
		plan.owed = tag;
		return false;
	}
	plan.solo_s = 0;
	_send_on_break(w, plan, tag, seat);
	if (cover)
		_begin_cover(*cover, plan);
	return true;
}

// --- Cover

// The first team mate who is free, preferably one on night duty
DayPlan *FarmSchedule::_find_cover(const DayPlan &plan) const {
	DayPlan *cover = nullptr;
	for (DayPlan *mate : _team_of(plan)) {
		const Walker *w = mate->worker.get();
		if (mate == &plan || !w || mate->is_away() || w->covering || world->mortgaged_near(w->get_position().x))
			continue;
		if (mate->night)
			return mate;
		if (!cover)
			cover = mate;
	}
	return cover;
}

void FarmSchedule::_begin_cover(DayPlan &cover, DayPlan &plan) {
	cover.covers = plan.worker;
	plan.covered_by = cover.worker;
	cover.worker->set_cover(true);
	if (world->tips)
		world->tips->show(WORD("cover"));
}

void FarmSchedule::_end_cover(DayPlan &cover) {
	if (DayPlan *covered = _find_plan(cover.covers.get()))
		covered->covered_by = {};
	cover.covers = {};
	cover.worker->set_cover(false);
}

// --- The stay

// A stay that has lasted its time earns its bonus. If the house is gone, it ends without one.
bool FarmSchedule::_stay_is_over(DayPlan &plan, float dt) {
	plan.stay_s += dt;
	if (plan.place == Place::CANTEEN) {
		const Canteen *house = plan.canteen.get();
		if (house && plan.stay_s < house->meal_time())
			return false;
		if (house)
			grant_bonus(plan.bonus, house->bonus() * (plan.seat >= 0 ? 1 : kSecondBest), kAfterLunch_s);
	} else if (plan.place == Place::AHWA) {
		const Ahwa *house = ahwa.get();
		if (house && !house->seat_done(plan.seat) && plan.stay_s < (plan.late ? kLateAtAhwa_s : kLongestAtAhwa_s))
			return false;
		if (house)
			grant_bonus(plan.bonus, house->bonus_for(plan.seat), plan.tag == DayPlan::LUNCH ? kAfterLunch_s : kAfterCoffee_s);
	} else if (plan.tag == DayPlan::SLEEP) {
		if (plan.late ? plan.stay_s < kLateSleep_s : plan.times[DayPlan::SLEEP].holds(_clock()))
			return false;
		grant_bonus(plan.bonus, _rest_quality(plan) * kSleepBonus * (plan.late ? kSecondBest : 1), kAfterSleep_s);
	} else {
		if (plan.stay_s < kLunchAtHome_s)
			return false;
		grant_bonus(plan.bonus, _rest_quality(plan) * kHomeLunchBonus, kAfterLunch_s);
	}
	return true;
}

float FarmSchedule::_rest_quality(const DayPlan &plan) const {
	return (plan.home ? plan.home : homes)->rest_quality();
}

} // namespace godot
