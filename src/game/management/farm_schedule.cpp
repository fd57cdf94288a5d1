// The day as a whole: its phases, the teams and their timetables, and the count of who is where.

#include "game/management/farm_schedule.h"

#include "game/hud/hud.h"
#include "game/people/walker.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/stations/ahwa.h"
#include "game/stations/canteen.h"
#include "game/stations/worker_homes.h"
#include "game/world/world.h"
#include "support/countdown.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr ClockSpan kCoffeeWindows[] = { { 25, 140 }, { 195, 320 } };
constexpr float kTeams_s = 2, kCensus_s = 0.5f, kAnnex_s = 6, kLog_s = 30;
constexpr int kOneOnNightDutyIn = 3;
constexpr double kMostBonus = 10, kLongestBonus_s = 3600; // the most that a save may claim
constexpr int kMostStaff = 5000; // the same

template <class T>
std::vector<T *> main_and_annexes(const WeakNode<T> &main, const WeakList<T> &annexes) {
	std::vector<T *> all;
	if (main)
		all.push_back(main.get());
	for (T *annex : annexes)
		all.push_back(annex);
	return all;
}

// The day shift sleeps in turns, as many at a time as there are on night duty to cover for them.
void share_the_night(const std::vector<DayPlan *> &team) {
	constexpr ClockSpan night = FarmSchedule::kSleepWindow;
	if (team.size() == 1) {
		DayPlan &lone = *team.front();
		const float shift = lone.seed % 7;
		lone.night = lone.seed % kOneOnNightDutyIn == 0;
		lone.times[DayPlan::SLEEP] = lone.night ? ClockSpan() : ClockSpan{ night.from + 2 * shift, night.until + shift };
		return;
	}
	const int size = int(team.size()), on_duty = (size + kOneOnNightDutyIn - 1) / kOneOnNightDutyIn;
	const int turns = (size - 1) / on_duty; // sleepers per worker on duty, rounded up
	const float turn_s = (night.until - night.from) / turns;
	int sleeper = 0;
	for (int i = 0; i < size; i++) {
		team[i]->night = i % kOneOnNightDutyIn == 0;
		team[i]->times[DayPlan::SLEEP] = {};
		if (team[i]->night)
			continue;
		const float begins = night.from + sleeper / on_duty * turn_s;
		team[i]->times[DayPlan::SLEEP] = { begins + 3 * (sleeper % on_duty), begins + turn_s };
		sleeper++;
	}
}

// So that neither a team nor the farm leaves all at once
void spread_the_coffee(const String &job, const std::vector<DayPlan *> &team) {
	const int team_offset = uint32_t(job.hash()) % 40;
	for (int i = 0; i < int(team.size()); i++) {
		for (int k = 0; k < 2; k++) {
			const auto [from, until] = kCoffeeWindows[k];
			team[i]->times[DayPlan::MORNING_COFFEE + k] = { from + std::fmod(float(7 * k + 18 * i + team_offset), until - from - 20), until };
		}
	}
}

} // namespace

struct FarmSchedule::Census {
	int asleep = 0, at_home = 0, at_canteen = 0, at_coffee = 0;
	int away = 0, covering = 0, owed = 0, boosted = 0;
};

// --- Coming and going

void FarmSchedule::_ready() {
	Quorvel::slow_add(this);
}

void FarmSchedule::_step_down() {
	if (instance == this) // the next farm's may be there already
		instance = nullptr;
}

void FarmSchedule::load_from(const Dictionary &d) {
	night_peak = read_int(d, "night_peak", 0, 0, kMostStaff);
	lunch_peak = read_int(d, "lunch_peak", 0, 0, kMostStaff);
	const Dictionary saved = read_dictionary(d, "bonus");
	const Array ids = saved.keys();
	_saved_bonuses.clear();
	for (int i = 0; i < ids.size(); i++)
		if (const Array pair = read_array(saved, ids[i]); pair.size() == 2)
			_saved_bonuses[ids[i]] = { float(as_number(pair[0], 0, 0, kMostBonus)), float(as_number(pair[1], 0, 0, kLongestBonus_s)) };
}

Dictionary FarmSchedule::to_save() const {
	std::map<String, RestBonus> running = _saved_bonuses;
	for (const auto &[id, plan] : _staff)
		if (plan.worker && plan.bonus.left_s > 1)
			running[plan.worker->staff_id] = plan.bonus;
	Dictionary bonuses;
	for (const auto &[staff_id, bonus] : running)
		bonuses[staff_id] = Array::make(std::round(bonus.extra * 100.0) / 100, int(bonus.left_s));
	return dictionary_of({ { "bonus", bonuses }, { "cups", ahwa ? ahwa->cups : 0 }, { "night_peak", bed_demand() }, { "lunch_peak", seat_demand() } });
}

// --- The clock

float FarmSchedule::_clock() const {
	return world->sky->t;
}

FarmSchedule::Phase FarmSchedule::phase() const {
	if (!homes)
		return Phase::WORK;
	return kSleepWindow.holds(_clock()) ? Phase::SLEEP : (kLunch.holds(_clock()) ? Phase::LUNCH : Phase::WORK);
}

String FarmSchedule::phase_text() const {
	switch (phase()) {
		case Phase::SLEEP:
			return "WORKERS SLEEPING";
		case Phase::LUNCH:
			return "LUNCH BREAK";
		default:
			return homes && _coffee_now > 0 ? "COFFEE BREAK" : "";
	}
}

void FarmSchedule::_process(double delta) {
	if (!world)
		return;
	if (_last_t < 0) // just loaded: the phase in which the player left is no news
		_phase = phase();
	if (_clock() < _last_t - 100)
		day++;
	_last_t = _clock();
	if (phase() != _phase)
		_begin_phase(phase());
	if (runs_out(_team_t, delta, kTeams_s))
		_rebuild_teams();
	if (runs_out(_census_t, delta, kCensus_s))
		_take_census();
}

void FarmSchedule::_begin_phase(Phase next) {
	const char *news = nullptr;
	if (next == Phase::SLEEP) {
		news = "WORKERS GO HOME TO SLEEP - THE NIGHT SHIFT WORKS ON";
		last_night_peak = std::exchange(night_peak, 0);
	} else if (next == Phase::LUNCH) {
		news = "LUNCH WHISTLE!";
		last_lunch_peak = std::exchange(lunch_peak, 0);
		Sfx::instance->play("lunch_whistle");
	} else if (_phase == Phase::SLEEP) {
		news = "RESTED WORKERS ARE FASTER!";
	}
	if (news && !world->visiting)
		world->hud->toast(news, Hud::INFO);

	for (auto &[id, plan] : _staff)
		if (next == Phase::LUNCH || (next == Phase::SLEEP && DayPlan::is_coffee(plan.owed)))
			plan.owed = DayPlan::NONE;
	_phase = next;
}

// --- Teams

// "bakery#2" and "bakery#3_1" do the same job; "bakery#2c" and "bakery#4l" do two others.
String FarmSchedule::job_of(const String &staff_id) {
	const int64_t mark = staff_id.find("#");
	if (mark < 0)
		return staff_id;
	const bool own_crew = staff_id.ends_with("c") || staff_id.ends_with("l");
	return staff_id.substr(0, mark) + (own_crew ? staff_id.right(1) : String());
}

void FarmSchedule::_rebuild_teams() {
	const bool some_left = std::erase_if(_staff, [](const auto &entry) { return !entry.second.worker; }) > 0;
	if (!some_left && !_teams_dirty)
		return;
	_teams_dirty = false;

	_teams.clear();
	for (auto &[id, plan] : _staff)
		_teams[plan.job].push_back(&plan);
	for (auto &[job, team] : _teams) {
		std::ranges::sort(team, [](const DayPlan *a, const DayPlan *b) { return a->worker->staff_id < b->worker->staff_id; });
		share_the_night(team);
		spread_the_coffee(job, team);
	}
}

// --- Beds and seats

std::vector<WorkerHomes *> FarmSchedule::all_homes() const {
	return main_and_annexes(homes, extra_homes);
}

std::vector<Canteen *> FarmSchedule::all_canteens() const {
	return main_and_annexes(canteen, extra_canteens);
}

bool FarmSchedule::has_ahwa() const {
	return ahwa && !world->mortgaged_near(ahwa->get_position().x);
}

int FarmSchedule::bed_count() const {
	int beds = 0;
	for (const WorkerHomes *house : all_homes())
		beds += house->beds();
	return beds;
}

int FarmSchedule::seat_count() const {
	int seats = 0;
	for (const Canteen *house : all_canteens())
		seats += int(house->seats.size());
	return seats;
}

bool FarmSchedule::needs_more(const String &kind) const {
	const bool beds = kind == "homes";
	const int room = beds ? bed_count() : seat_count();
	return (beds ? bed_demand() : seat_demand()) > room + std::max(1, room / 10);
}

// --- Who is where

void FarmSchedule::_take_census() {
	const Census census = _count_heads();
	_coffee_now = census.at_coffee;
	night_peak = std::max(night_peak, census.asleep);
	if (_phase == Phase::LUNCH)
		lunch_peak = std::max(lunch_peak, census.at_canteen);

	if (runs_out(_annex_t, kCensus_s, kAnnex_s))
		world->check_annexes();
	if ((_log_t -= kCensus_s) <= 0 && homes) {
		_log_t = kLog_s;
		_log(census);
	}
}

// Also tells every building how many are inside.
FarmSchedule::Census FarmSchedule::_count_heads() {
	Census census;
	for (WorkerHomes *house : all_homes())
		house->sleepers = house->at_home = 0;
	for (Canteen *house : all_canteens()) {
		house->inside = 0;
		census.at_canteen += house->guests();
	}
	for (const auto &[id, plan] : _staff) {
		const Walker *w = plan.worker.get();
		if (!w)
			continue;
		census.away += plan.is_away();
		census.at_coffee += plan.is_away() && DayPlan::is_coffee(plan.tag);
		census.covering += w->covering;
		census.owed += plan.owed != DayPlan::NONE;
		census.boosted += w->rest_mult > 1;
		if (!plan.is_indoors())
			continue;
		if (Canteen *house = plan.canteen.get()) {
			census.at_canteen++;
			house->inside++;
		} else if (WorkerHomes *home = plan.home.get()) {
			const bool asleep = plan.tag == DayPlan::SLEEP;
			census.at_home++;
			census.asleep += asleep;
			home->at_home++;
			home->sleepers += asleep;
		}
	}
	return census;
}

void FarmSchedule::_log(const Census &census) const {
	constexpr const char *phase_names[] = { "", "lunch", "sleep" };
	Array per_home, per_canteen;
	for (const WorkerHomes *house : all_homes())
		per_home.append(house->sleepers);
	for (const Canteen *house : all_canteens())
		per_canteen.append(house->inside + house->guests());
	UtilityFunctions::print("KESTOVA sched t=", int(_clock()), " day=", day, " phase=", phase_names[int(_phase)], " staff=", staff_count(),
			" teams=", int(_teams.size()), " away=", census.away, " asleep=", census.asleep, " home=", census.at_home, " canteen=", census.at_canteen,
			" beds=", bed_count(), " seats=", seat_count(), " per_home=", per_home, " per_canteen=", per_canteen, " ahwa=", ahwa ? ahwa->guests() : 0,
			" coffee=", census.at_coffee, " covering=", census.covering, " owed=", census.owed, " boosted=", census.boosted);
}

} // namespace godot
