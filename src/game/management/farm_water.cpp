#include "game/management/farm_water.h"

#include "cores/core_util.h"
#include "game/data/entry.h"
#include "game/data/goods.h"
#include "game/hud/hud.h"
#include "game/management/water_worker.h"
#include "game/models/models.h"
#include "game/models/signs.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/stations/ahwa.h"
#include "game/stations/crop_field.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/color.h"
#include "support/countdown.h"
#include "support/lanes.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

struct Thirst {
	double cap; // units
	double rate; // units a second of work
};
constexpr Thirst kThirsts[] = { // in the order of WaterTank::Kind
	{ 6, 0.022 },
	{ 6, 0.016 },
	{ 6, 0.012 },
	{ 6, 0.02 },
	{ 8, 0.026 },
	{ 8, 0 }, // the coffee house draws by the cup
};
constexpr double kRatePerAnimal = 0.002;
constexpr int kMostAnimalsDrinking = 12;

constexpr float kScan_s = 3, kUse_s = 0.5f, kLog_s = 30;
constexpr float kDrought_s = 20; // a tank that is empty for this long gets an alert
constexpr float kBetweenAlerts_s = 120, kShortageHolds_s = 180;
constexpr double kLow = 0.3, kShort = 0.5, kFullEnough = 0.8; // of a tank

struct Place {
	Node3D *node;
	WaterTank::Kind kind;
};

std::vector<Place> thirsty_places(const World &world) {
	std::vector<Place> places;
	for (Producer *producer : world.producers)
		if (producer->is_livestock())
			places.push_back({ producer, WaterTank::ANIMALS });
		else if (!Producer::kind_row(producer->kind).animal)
			places.push_back({ producer, WaterTank::TREES });

	const Array fields = world.crop_fields.values(), stations = world.stations.values();
	for (int i = 0; i < fields.size(); i++)
		if (CropField *field = live_in<CropField>(fields[i]))
			places.push_back({ field, WaterTank::FIELD });

	for (int i = 0; i < stations.size(); i++) {
		Node3D *station = live_in<Node3D>(stations[i]);
		if (const Machine *machine = Object::cast_to<Machine>(station)) {
			if (Machine::kind_of(machine->product).drinks)
				places.push_back({ station, Good::is_dish(machine->product) ? WaterTank::KITCHEN : WaterTank::MACHINE });
		} else if (Object::cast_to<Ahwa>(station)) {
			places.push_back({ station, WaterTank::AHWA });
		}
	}
	return places;
}

Vector3 tank_spot(const Node3D *place) {
	if (const CropField *field = Object::cast_to<CropField>(place))
		return on_ground({ field->rect.get_end().x - 1.25f, field->rect.position.y - 1 }); // behind it: another may lie beside it
	const Vector3 at = place->get_global_position();
	if (const Producer *producer = Object::cast_to<Producer>(place))
		return producer->zone.is_valid() ? producer->zone->pos + Vector3(1.9f, 0, -0.4f) : at + Vector3(2.75f, 0, 1.2f);
	if (Object::cast_to<Ahwa>(place))
		return at + Vector3(5.6f, 0, -1.6f);
	const Machine *machine = Object::cast_to<Machine>(place);
	return at + (machine && machine->crew ? Vector3(2.45f, 0, 1.4f) : Vector3(0, 0, 1.95f)); // a crew works in front
}

// By a breakdown or by the bank
bool is_stopped(const Node *place) {
	return place->get_process_mode() == Node::PROCESS_MODE_DISABLED;
}

bool is_working(const Node3D *place) {
	if (is_stopped(place))
		return false;
	if (const CropField *field = Object::cast_to<CropField>(place))
		return field->regrowing();
	if (const Producer *producer = Object::cast_to<Producer>(place))
		return producer->tray->count() + producer->catch_pending < producer->tray->max_items;
	const Machine *machine = Object::cast_to<Machine>(place);
	return machine && machine->smoke->is_emitting();
}

double use_rate(const WaterTank &tank) {
	const int animals = tank.kind == WaterTank::ANIMALS ? Object::cast_to<Producer>(tank.node.get())->animal_count() : 0;
	return kThirsts[tank.kind].rate + kRatePerAnimal * std::min(animals, kMostAnimalsDrinking);
}

} // namespace

// --- A tank

double WaterTank::level() const {
	return gauge[KEY("level")];
}

void WaterTank::set_level(double units) {
	gauge[KEY("level")] = std::clamp(units, 0.0, cap);
}

void WaterTank::refresh_label() {
	Label3D *sign = label.get();
	const int percent = int(std::ceil(20 * fullness())) * 5;
	if (!sign || percent == shown)
		return;
	shown = percent;
	const bool empty = percent == 0;
	sign->set_position(barrel_pos() + Vector3(0, 1.05f, 0));
	write_sign(sign, empty ? String("NO WATER") : vformat("WATER %d%%", percent));
	sign->set_modulate(empty ? "ff5252"_c : (fullness() < kLow ? "ffb74d"_c : "b3e5fc"_c));
	sign->set_font_size(empty ? 60 : 48);
	sign->remove_from_group(empty ? "water_label" : "no_water_label");
	sign->add_to_group(empty ? "no_water_label" : "water_label");
}

bool FarmWater::is_dry(const Node *place) {
	return godot::is_dry(place);
}

void FarmWater::use_water(Node *place, float amount) {
	if (!place->has_meta(INTERNED("water")))
		return;
	Dictionary gauge = place->get_meta(INTERNED("water"));
	// A double minus a float: 80 times 0.1f is a little more than 8, and leaves no last drop.
	gauge[KEY("level")] = std::max(0.0, read_number(gauge, KEY("level")) - amount);
}

FarmWater::Tank FarmWater::tank_of(const Node *place) const {
	const auto found = std::ranges::find_if(tanks, [id = uint64_t(place->get_instance_id())](const Tank &tank) { return tank->node.id() == id; });
	return found == tanks.end() ? nullptr : *found;
}

// Nobody fills the tank of a place that stands still, but nothing is missing there either.
bool FarmWater::_is_tended(const WaterTank &tank) const {
	const Node *place = tank.node.get();
	return place && !is_stopped(place) && !world->mortgaged_near(tank.at.x);
}

FarmWater::Status FarmWater::status() const {
	Status now;
	now.total = int(tanks.size());
	for (const Tank &tank : tanks) {
		if (!_is_tended(*tank))
			continue;
		now.low += tank->fullness() < kLow;
		if (tank->dry_t > kDrought_s)
			now.dry.push_back(tank);
	}
	return now;
}

// --- The tick

void FarmWater::_ready() {
	Quorvel::slow_add(this);
}

void FarmWater::_process(double delta) {
	if (!world)
		return;
	if (runs_out(_scan_t, delta, kScan_s)) {
		build_lake();
		if (_sync_tanks())
			_show_tanks();
		_watch_shortage();
	}
	if (world->visiting) // a friend's tanks stay full
		return;
	if (runs_out(_use_t, delta, kUse_s))
		_drain();
	if ((_log_t -= delta) <= 0 && !tanks.empty()) {
		_log_t = kLog_s;
		if (OS::get_singleton()->is_debug_build())
			_log();
	}
}

bool FarmWater::_sync_tanks() {
	const std::vector<Place> places = thirsty_places(*world);
	bool changed = std::erase_if(tanks, [&](const Tank &tank) {
		const bool gone = std::ranges::find(places, tank->node.get(), &Place::node) == places.end();
		if (gone && tank->label)
			tank->label->queue_free();
		return gone;
	}) > 0;
	for (const Place &place : places) {
		const Vector3 spot = tank_spot(place.node);
		if (const Tank tank = tank_of(place.node)) {
			changed |= tank->at != spot;
			tank->at = spot;
		} else {
			_add_tank(place.node, place.kind);
			changed = true;
		}
	}
	return changed;
}

void FarmWater::_add_tank(Node3D *place, WaterTank::Kind kind) {
	WaterTank &tank = *tanks.emplace_back(std::make_shared<WaterTank>());
	tank.node = place;
	tank.kind = kind;
	tank.title = _place_title(place);
	tank.at = tank_spot(place);
	tank.cap = kThirsts[kind].cap;
	tank.set_level(tank.cap);
	Label3D *sign = Models::label("", 48, "b3e5fc"_c, Vector3(), world, true, 12);
	Models::show_when_near(sign, "water_label");
	tank.label = sign;
	tank.refresh_label();
	place->set_meta(INTERNED("water"), tank.gauge);
}

String FarmWater::_place_title(const Node *place) const {
	const Array ids = world->stations.keys(), stations = world->stations.values();
	for (int i = 0; i < ids.size(); i++) {
		const Variant station = stations[i].get_type() == Variant::DICTIONARY ? Dictionary(stations[i]).get(KEY("field"), Variant()) : stations[i];
		if (live_in(station) == place)
			return Entry::of(ids[i]).title(String(ids[i]));
	}
	return String();
}

// Water workers are for hire while a shortage lasts.
void FarmWater::_watch_shortage() {
	const bool any_short = std::ranges::any_of(tanks, [this](const Tank &tank) { return _is_tended(*tank) && tank->fullness() < kShort; });
	_short_hold = any_short ? kShortageHolds_s : _short_hold - kScan_s;
	if (_short_on == (_short_hold > 0))
		return;
	_short_on = !_short_on;
	world->_refresh_tiles();
}

void FarmWater::_drain() {
	for (const Tank &tank : tanks) {
		const Node3D *place = tank->node.get();
		if (!place)
			continue;
		if (is_working(place))
			tank->set_level(tank->level() - use_rate(*tank) * kUse_s);
		if (_is_tended(*tank))
			_time_drought(*tank);
		tank->refresh_label();
	}
	_alert_cd -= kUse_s;
}

void FarmWater::_time_drought(WaterTank &tank) {
	const float before_s = tank.dry_t;
	tank.dry_t = tank.level() <= 0 ? before_s + kUse_s : 0;
	if (before_s > 0 && tank.dry_t == 0)
		UtilityFunctions::print("WATER back: ", tank.title);
	if (before_s >= kDrought_s || tank.dry_t < kDrought_s)
		return;
	UtilityFunctions::print("WATER dry: ", tank.title);
	if (_alert_cd > 0)
		return;
	_alert_cd = kBetweenAlerts_s;
	world->hud->toast(vformat("WATER SHORTAGE! %s STOPPED - NO WATER", tank.title.is_empty() ? String("A PLACE") : tank.title), Hud::WARNING);
}

void FarmWater::_log() const {
	double fullness = 0, reserved = 0;
	for (const Tank &tank : tanks) {
		fullness += tank->fullness();
		reserved += tank->reserved;
	}
	Dictionary states;
	for (const WaterWorker *worker : workers) {
		const String state = worker->is_visible() ? itos(int(worker->state)) : String("rest");
		states[state] = read_int(states, state) + 1;
	}
	const Status now = status();
	UtilityFunctions::print(vformat("WATER tanks %d avg %d%% low %d dry %d workers %d states %s reserved %.1f",
			now.total, int(fullness / now.total * 100), now.low, int(now.dry.size()), worker_count(), states, reserved));
}

// --- Water workers

Dictionary FarmWater::worker_look() {
	return dictionary_of({
			{ "skin", "d8a47f"_c }, { "shirt", "4fc3f7"_c }, { "pants", "37474f"_c }, { "overalls", "0277bd"_c },
			{ "hair", "3e2723"_c }, { "style", "cap" }, { "cap", "01579b"_c },
	});
}

void FarmWater::set_watermen(const String &staff_id, const Vector3 &at) {
	const Switches switches = Save::switches();
	for (int i = 0; i < switches.words.size(); i++)
		if (const auto most = Switches::value_in(switches.words[i], "--watermen="); most && most->to_int() <= worker_count())
			return;
	WaterWorker *worker = memnew(WaterWorker);
	worker->farm = this;
	worker->index = worker_count();
	worker->staff_id = staff_id;
	worker->set_position(at);
	world->add_child(worker);
	workers.add(worker);
}

void FarmWater::line_up() {
	build_lake();
	for (WaterWorker *worker : workers)
		worker->set_position(idle_spot(worker->index));
}

FarmWater::Tank FarmWater::best_tank(const Vector3 &from) const {
	Tank best;
	double best_score = -Math_INF;
	for (const Tank &tank : tanks) {
		const double fullness = tank->fullness();
		if (!_is_tended(*tank) || tank->free_space() < 1 || fullness > kFullEnough)
			continue;
		const double urgency = fullness <= 0 ? 1000 : (fullness < kLow ? 250 : 0);
		const double score = urgency + (1 - fullness) * 100 - from.distance_to(tank->at);
		if (score > best_score) {
			best = tank;
			best_score = score;
		}
	}
	return best;
}

Vector3 FarmWater::fill_spot(float x) const {
	const std::vector<float> jetties = jetties_between(lake_lo, lake_hi);
	const auto nearest = std::ranges::min_element(jetties, {}, [x](float jetty) { return std::abs(jetty - x); });
	return Vector3((jetties.empty() ? 0 : *nearest) + 0.3f, 0, -38);
}

// One at every jetty first, then four to a row.
Vector3 FarmWater::idle_spot(int worker) const {
	const std::vector<float> jetties = jetties_between(lake_lo, lake_hi);
	if (jetties.empty())
		return Vector3(0, 0, -32);
	const int place = worker / int(jetties.size());
	return Vector3(jetties[worker % jetties.size()] - 1.6f + 1.1f * (place % 4), 0, -32.2f - 0.9f * (place / 4));
}

Array FarmWater::corners_between(const Vector3 &from, const Vector3 &to) {
	const std::vector<Rect2> &buildings = world->player->blockers;
	if (std::exchange(_buildings, buildings.size()) != buildings.size())
		_corners.clear();
	const auto [found, is_new] = _corners.try_emplace({ int(from.x), int(from.z), int(to.x), int(to.z) });
	if (is_new) {
		found->second = way_round(from, to, buildings);
		found->second.pop_back(); // the end itself
	}
	return found->second;
}

} // namespace godot
