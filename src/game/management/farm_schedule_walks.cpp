// Where a worker takes its break, and its way there and back.

#include "game/management/farm_schedule.h"

#include "game/data/farm_data.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/people/walker.h"
#include "game/stations/ahwa.h"
#include "game/stations/canteen.h"
#include "game/stations/worker_homes.h"
#include "game/world/world.h"
#include "support/lanes.h"
#include "support/maths.h"
#include "support/random.h"

#include <godot_cpp/classes/label3d.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

using State = DayPlan::State;
using Place = DayPlan::Place;

constexpr int kAbreast = 7; // on the road, which is 2.2 m wide
constexpr float kApart = 0.28f;
constexpr float kPasses_s = 0.05f; // per worker of a crowd on its way in
constexpr float kBeforeHouse = 2, kBetweenRows = -12.8f;
constexpr float kSeen = 4, kBody = 1; // metres outside the view
constexpr float kLongestWalk = 28; // metres of road; a longer walk becomes a hop
constexpr float kHopPace = 6, kShortestHop_s = 1.5f, kLongestHop_s = 6;
constexpr int kLabelledLevel = 2;

// Everybody keeps to his own line, so that a crowd fills the road.
float off_middle(const DayPlan &plan) {
	return kApart * (int(plan.seed % kAbreast) - kAbreast / 2);
}

// Everything that staff on a break walk around
std::vector<Rect2> buildings_of(const World &world) {
	std::vector<Rect2> buildings = world.player->blockers;
	buildings.push_back(rect_around(World::house_pos() + Vector3(-4, 0, 0), { 1.8f, 2.4f })); // the dog's, which the farmer may cross
	return buildings;
}

// From the road to where somebody works, on the side of `from_x`
Array way_to_work(const Vector3 &place, float from_x, const DayPlan &plan, const World &world) {
	const Vector3 corner = corner_behind(place, FarmData::kRoadZ, from_x, buildings_of(world));
	return Array::make(Vector3(corner.x, 0, FarmData::kRoadZ + off_middle(plan)), corner, Vector3(place.x, 0, corner.z));
}

// From the road up to a house, past the front row of buildings and then past the back row
Array way_in(const Vector3 &door, const DayPlan &plan, const World &world) {
	const std::vector<Rect2> buildings = buildings_of(world);
	const float before_z = door.z + kBeforeHouse, between_z = std::max(kBetweenRows, before_z), aside = off_middle(plan);
	const float back_x = lane_to(door.x, before_z, between_z, buildings), front_x = lane_to(back_x, between_z, FarmData::kRoadZ, buildings);
	const Vector3 own(kHalfLane * aside, 0, 0);
	return Array::make(Vector3(front_x, 0, FarmData::kRoadZ + aside) + own, Vector3(front_x, 0, between_z) + own, Vector3(back_x, 0, between_z) + own, Vector3(back_x, 0, before_z) + own, door);
}

void put_at(Walker *w, const Vector3 &place) {
	w->set_position(place);
	w->path.clear();
}

void walk_in(Walker *w, const DayPlan &plan, Array way = Array()) {
	way.append_array(plan.entry);
	way.append(plan.dest);
	w->walk_to(way);
}

// Where the road leaves the view, on the side of `x`
float edge_towards(float x) {
	const Rect2 &view = Quorvel::view_rect();
	return x < view.get_center().x ? view.position.x - kSeen : view.get_end().x + kSeen;
}

// Out by `exit`, along the road, in by `entry`. A walk that nobody would see is over at once.
void route_to(Walker *w, DayPlan &plan, const Vector3 &dest, const Array &exit, const Array &entry) {
	plan.dest = dest;
	plan.entry = entry;
	plan.hop = false;
	plan.hidden_s = 0;
	if (!World::in_view(w->get_position(), kSeen) && !World::in_view(dest, kSeen))
		return put_at(w, dest);
	const Vector3 out = exit.back(), in = entry.front();
	const bool seen_off = World::in_view(out, kSeen);
	plan.hop = out.distance_to(in) > kLongestWalk && !(seen_off && World::in_view(in, kSeen));
	if (!plan.hop)
		return walk_in(w, plan, exit);
	Array way = exit.duplicate();
	if (seen_off)
		way.append(Vector3(edge_towards(in.x), 0, out.z));
	w->walk_to(way);
}

void end_hop(Walker *w, const DayPlan &plan) {
	w->show();
	if (!World::in_view(plan.dest, kSeen))
		return put_at(w, plan.dest);
	Vector3 start = plan.entry.front();
	if (World::in_view(start, kSeen))
		start.x = edge_towards(w->get_position().x);
	else
		start.x += random_between(-3, 3); // so that a team doesn't come out of one spot
	w->set_position(start);
	walk_in(w, plan);
}

// His load and his level label are hidden during the break.
void show_gear(Walker *w, bool on) {
	w->stack->set_visible(on);
	if (w->level_label)
		w->level_label->set_visible(on && w->staff_level >= kLabelledLevel);
}

} // namespace

// --- Leaving

// `seat`: the one claimed for a coffee
void FarmSchedule::_send_on_break(Walker *w, DayPlan &plan, DayPlan::Break tag, int seat) {
	w->release_claims();
	plan.job_spot = w->get_position();
	plan.job_path = w->path.duplicate();
	plan.tag = tag;
	plan.wait_s = 0;
	if (!plan.late)
		plan.done[tag] = day;
	if (plan.owed == tag || (DayPlan::is_coffee(plan.owed) && DayPlan::is_coffee(tag)))
		plan.owed = DayPlan::NONE;

	// Lunch is at a canteen, else at the coffee house, else at home.
	plan.canteen = tag == DayPlan::LUNCH ? _pick_canteen(w) : nullptr;
	plan.home = {};
	plan.seat = tag == DayPlan::LUNCH && !plan.canteen && has_ahwa() ? ahwa->claim_seat(w) : seat;
	Vector3 dest, doorstep;
	if (Canteen *house = plan.canteen.get()) {
		plan.place = Place::CANTEEN;
		plan.seat = house->claim_seat(w);
		dest = plan.seat >= 0 ? house->seat_pos(plan.seat) : house->door();
		doorstep = house->doorstep();
	} else if (plan.seat >= 0) {
		plan.place = Place::AHWA;
		dest = doorstep = ahwa->seat_pos(plan.seat); // it has no walls
	} else {
		plan.place = Place::HOME;
		plan.home = _pick_home();
		dest = doorstep = plan.home->entry_point() + Vector3(random_between(-0.5f, 0.5f), 0, 0);
	}
	Array entry = way_in(doorstep, plan, *world);
	if (plan.canteen)
		entry.append(plan.canteen->door());
	plan.state = State::LEAVING;
	show_gear(w, false);
	Array exit = way_to_work(plan.job_spot, dest.x, plan, *world);
	exit.reverse();
	route_to(w, plan, dest, exit, entry);
}

// The nearest with a free seat, else the least crowded
Canteen *FarmSchedule::_pick_canteen(const Walker *w) const {
	const std::vector<Canteen *> houses = all_canteens();
	const auto drawback = [&](const Canteen *house) {
		return house->free_seats() > 0 ? house->door().distance_to(w->get_position()) : 1000.0f + _assigned_to(house) - int(house->seats.size());
	};
	return houses.empty() ? nullptr : *std::ranges::min_element(houses, {}, drawback);
}

WorkerHomes *FarmSchedule::_pick_home() const {
	const std::vector<WorkerHomes *> houses = all_homes();
	return *std::ranges::min_element(houses, {}, [this](const WorkerHomes *house) { return float(_assigned_to(house)) / std::max(1, house->beds()); });
}

int FarmSchedule::_assigned_to(const Node *building) const {
	const uint64_t id = building->get_instance_id();
	return int(std::ranges::count_if(_staff, [id](const auto &entry) {
		const DayPlan &plan = entry.second;
		return plan.is_guest() && (plan.home.id() == id || plan.canteen.id() == id) && plan.worker;
	}));
}

// --- On the way

// True when it is there.
bool FarmSchedule::_travel_step(Walker *w, DayPlan &plan, float dt) {
	if (plan.hidden_s > 0) {
		if ((plan.hidden_s -= dt) <= 0)
			end_hop(w, plan);
		return false;
	}
	w->step_path(dt);
	if (!w->arrived() || !plan.hop)
		return w->arrived();
	if (World::in_view(w->get_position(), kBody)) { // the farmer has come along
		route_to(w, plan, plan.dest, Array::make(w->get_position()), plan.entry);
		return false;
	}
	w->hide();
	plan.hop = false;
	plan.hidden_s = std::clamp(w->get_position().distance_to(plan.dest) / (w->speed * kHopPace), kShortestHop_s, kLongestHop_s);
	if (plan.state == State::LEAVING)
		plan.hidden_s += random_between(0, kPasses_s * staff_count()); // or the whole farm would arrive at once
	return false;
}

void FarmSchedule::_arrive(Walker *w, DayPlan &plan) {
	if ((plan.place == Place::CANTEEN && !plan.canteen) || (plan.place == Place::AHWA && !has_ahwa()))
		return _head_back(w, plan);
	plan.state = State::STAYING;
	plan.stay_s = 0;
	w->velocity = Vector3();
	if (plan.seat < 0)
		w->hide();
	else if (plan.place == Place::CANTEEN)
		plan.canteen->sit(w, plan.seat);
	else
		ahwa->sit(w, plan.seat);
}

// --- Coming back

void FarmSchedule::_release_place(Walker *w, DayPlan &plan) {
	w->show();
	const int seat = std::exchange(plan.seat, -1);
	if (seat < 0)
		return;
	if (plan.canteen)
		plan.canteen->leave_seat(seat);
	else if (plan.place == Place::AHWA && ahwa)
		ahwa->leave_seat(seat);
	else
		w->get_up(); // the house is gone
}

void FarmSchedule::_head_back(Walker *w, DayPlan &plan) {
	_release_place(w, plan);
	const Vector3 at = w->get_position();
	const Array way_back = way_to_work(plan.job_spot, at.x, plan, *world);
	Array exit = plan.state == State::STAYING ? plan.entry.duplicate() : way_to_work(at, plan.job_spot.x, plan, *world);
	exit.reverse();
	plan.state = State::RETURNING;
	if (plan.hidden_s > 0) { // called back in the middle of a hop: he comes out of it at the other end
		w->hide();
		plan.dest = plan.job_spot;
		plan.entry = way_back;
	} else {
		route_to(w, plan, plan.job_spot, exit, way_back);
	}
}

void FarmSchedule::_resume_work(Walker *w, DayPlan &plan) {
	_release_place(w, plan);
	show_gear(w, true);
	w->set_position(plan.job_spot);
	w->walk_to(plan.job_path);
	if (DayPlan *cover = _find_plan(plan.covered_by.get()))
		_end_cover(*cover);
	plan.covered_by = {};
	_end_cover(plan);
	plan.state = State::WORKING;
	plan.wait_s = 0;
}

} // namespace godot
