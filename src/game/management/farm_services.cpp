#include "game/management/farm_services.h"

#include "cores/quorvel.h"
#include "game/data/entry.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/farm_tips.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/management/road_lights.h"
#include "game/management/service_worker.h"
#include "game/models/home_models.h"
#include "game/models/service_models.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/stations/conveyor.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/countdown.h"
#include "support/joints.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/random.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

// clang-format off
struct Trade { const char *name, *help_is_coming, *no_help; };
constexpr Trade kTrades[] = {
	{ "carpenter", "BROKEN BOARDS! CARPENTER ON THE WAY",           "BROKEN BOARDS! BUILD A CARPENTER IN SERVICES" },
	{ "electric",  "POWER CUT! ELECTRICIAN ON THE WAY",             "POWER CUT! BUILD AN ELECTRICIAN IN SERVICES" },
	{ "vet",       "SICK ANIMALS! VET ON THE WAY",                  "SICK ANIMALS! BUILD A VET CLINIC IN SERVICES" },
	{ "plumber",   "A PIPE IS LEAKING! PLUMBER ON THE WAY",         "A PIPE IS LEAKING! BUILD A PLUMBER IN SERVICES" },
	{ "appliance", "THE TV AND FRIDGE BROKE! REPAIRMAN ON THE WAY", "THE TV AND FRIDGE BROKE! BUILD APPLIANCE REPAIR IN SERVICES" },
};
// clang-format on

constexpr float kBetweenBreakdowns_s = 300, kRetry_s = 60, kWinterWear = 1.6f;
constexpr float kEndsByItself_s = 180;
constexpr float kYoungFarm_s = 1200; // of play; before that, only things whose trade has a shop break
constexpr float kMetresPerShopLevel = 2; // how much farther away a better shop's worker may be, and still be sent
constexpr float kCard_s = 0.2f, kLight_s = 0.25f, kScan_s = 2;
constexpr int64_t kMostRepairs = 1'000'000'000;

bool is_home_trade(const String &trade) {
	return HomeModels::service_trades().has(trade);
}

int64_t first_shop_cost(const String &trade) {
	const Array costs = Entry::of(vformat("svc_%s_1", trade)).costs();
	return costs.is_empty() ? 0 : as_int64(costs[0]);
}

// The middle of a belt, or a road's first post: they have no place of their own.
Vector3 place_of(Node3D *station) {
	if (const Conveyor *belt = Object::cast_to<Conveyor>(station); belt && !belt->points.is_empty())
		return belt->points[belt->points.size() / 2];
	if (Object::cast_to<RoadLights>(station) && station->get_child_count() > 0)
		return Object::cast_to<Node3D>(station->get_child(0))->get_global_position();
	return station->get_global_position();
}

// Relative to a station that doesn't say where they are
struct Offsets {
	Vector3 marker, worker;
	std::optional<Vector3> damage;
};
Offsets offsets_of(Node3D *station) {
	if (Object::cast_to<Producer>(station))
		return { { 0, 4.4f, -1 }, { 1.7f, 0, 2.1f }, Vector3(0, 0, -1.3f) };
	if (Object::cast_to<Machine>(station))
		return { { 0, 4.4f, 0 }, { 1, 0, 1.55f }, Vector3(0, 0, 1.2f) };
	if (Object::cast_to<Conveyor>(station))
		return { { 0, 1.6f, 0 }, { 0.6f, 0, 0.6f }, std::nullopt };
	if (Object::cast_to<RoadLights>(station))
		return { { 0, 3, 0 }, { 0.7f, 0, -0.5f }, std::nullopt };
	return { { 0, 4.4f, 0 }, { 1, 0, 1.55f }, std::nullopt };
}

// The broken boards hang a step in front of the damage point. This moves them back to a small house's wall, or to the eaves of
// a big one or a workshop, which stand further forward.
Vector3 boards_to_wall(Node3D *station) {
	const Producer *house = Object::cast_to<Producer>(station);
	return { 0, 0, house && !Producer::is_big(house->kind) ? 0.85f : 0.65f };
}

// Null for a station on which damage doesn't show
Node3D *add_damage(Node3D *station, const String &trade) {
	const std::optional<Vector3> at = station->has_method("svc_damage_pos") ? Vector3(station->call("svc_damage_pos", trade)) : offsets_of(station).damage;
	if (!at)
		return nullptr;
	Node3D *damage = Models::bake_children(ServiceModels::damage_prop(trade), "damage_" + trade, true, true);
	damage->set_position(trade == "carpenter" ? *at - boards_to_wall(station) : *at);
	station->add_child(damage);
	return damage;
}

void free_signs(const FarmServices::Breakdown &record) {
	for (Node3D *sign : { record.alert.get(), record.damage.get() })
		if (sign)
			sign->queue_free();
}

} // namespace

// --- The node

void FarmServices::_ready() {
	Quorvel::slow_add(this);
}

void FarmServices::_exit_tree() {
	if (_shaders_lit) // the next farm uses their materials too
		_light_shaders({}, 0);
}

Dictionary FarmServices::to_save() const {
	return dictionary_of({ { "t_next", t_next }, { "xp", xp.duplicate() } });
}

void FarmServices::load_from(const Dictionary &d) {
	t_next = float(read_number(d, "t_next", kFirstBreakdown_s, 0, kBetweenBreakdowns_s));
	xp = read_counts(d, "xp", kMostRepairs);
	for (ServiceWorker *worker : workers) // the shops stand already
		worker->refresh_badge();
}

void FarmServices::_process(double delta) {
	if (!world)
		return;
	const float dt = float(delta);
	if (!world->visiting) // nothing breaks on a friend's farm
		_tend_all(dt, float(real_seconds(delta)));
	if (runs_out(_light_s, dt, kLight_s))
		_place_lights();
	if (runs_out(_scan_s, dt, kScan_s)) {
		_lamp_scan();
		_update_glow();
	}
}

void FarmServices::_tend_all(float dt, float real_dt) {
	sick_cooldown = std::max(0.0f, sick_cooldown - dt);
	_tick_clock(real_dt);

	for (size_t i = 0; i < broken.size();) {
		const size_t before = broken.size();
		_tend(broken[i], dt, real_dt);
		i += broken.size() == before; // else that one has ended
	}

	if (runs_out(_card_s, real_dt, kCard_s))
		refresh_vet_card();
}

void FarmServices::_tick_clock(float real_dt) {
	const float wear = world->sky->is_winter() ? kWinterWear : 1;
	if (runs_out(t_next, real_dt * wear, kBetweenBreakdowns_s) && !breakdown(String(), nowhere()))
		t_next = kRetry_s;
}

// --- What breaks

bool FarmServices::trade_open(const String &trade) const {
	if (trade == "vet" && !has_pharmacy())
		return false;
	if (is_home_trade(trade) && !world->stations.has("worker_homes"))
		return false;
	if (has_shop(trade))
		return true;
	// Without a shop of that trade, only once the player could build one.
	const Dictionary &open = world->open_regions;
	const int64_t lands_bought = open.size() - open.has("eggs") - open.has("service");
	return world->gifts->clock >= kYoungFarm_s && lands_bought > 1 && first_shop_cost(trade) <= world->money;
}

std::vector<Node3D *> FarmServices::break_candidates(const String &trade) const {
	const bool carpenter = trade == "carpenter", electric = trade == "electric", vet = trade == "vet";
	const auto can_break = [&](Node3D *node) {
		if (node->has_method("svc_trades"))
			return as_array(node->call("svc_trades")).has(trade);
		if (const Producer *house = Object::cast_to<Producer>(node))
			return carpenter || (vet && _can_fall_sick(house)) || (electric && world->sky->is_winter() && house->is_livestock());
		if (Object::cast_to<Machine>(node))
			return carpenter || electric;
		return electric && (Object::cast_to<Conveyor>(node) || Object::cast_to<RoadLights>(node));
	};
	std::vector<Node3D *> candidates;
	for (int i = 0; i < world->get_child_count(); i++) {
		Node3D *node = Object::cast_to<Node3D>(world->get_child(i));
		if (node && node->get_process_mode() != PROCESS_MODE_DISABLED && can_break(node) && !breakdown_of(node) && !world->mortgaged_near(place_of(node).x))
			candidates.push_back(node);
	}
	return candidates;
}

bool FarmServices::breakdown(const String &trade, const Vector3 &pos) {
	Array trades;
	for (const Trade &row : kTrades)
		if (trade.is_empty() ? trade_open(row.name) : trade == row.name)
			trades.append(row.name);
	trades.shuffle();

	const auto distance = [&pos](Node3D *station) { return anchor_of(station).distance_to(pos); };
	for (int i = 0; i < trades.size(); i++) {
		const std::vector<Node3D *> candidates = break_candidates(trades[i]);
		if (candidates.empty())
			continue;
		_break(pos.is_finite() ? std::ranges::min(candidates, {}, distance) : candidates[random_index(candidates.size())], trades[i], "work");
		return true;
	}
	return false;
}

Vector3 FarmServices::anchor_of(Node3D *station) {
	return station->has_method(INTERNED("svc_anchor")) ? Vector3(station->call(INTERNED("svc_anchor"))) : place_of(station) + offsets_of(station).marker;
}

Vector3 FarmServices::work_spot(Node3D *station) {
	return station->has_method("svc_spot") ? Vector3(station->call("svc_spot")) : place_of(station) + offsets_of(station).worker;
}

// --- A breakdown, from its start to its end

const FarmServices::Breakdown *FarmServices::breakdown_of(const Node *station) const {
	const auto found = std::ranges::find(broken, WeakNode<Node>(station).id(), [](const Breakdown &record) { return record.station.id(); });
	return found == broken.end() ? nullptr : &*found;
}

bool FarmServices::stands_still(const Breakdown &record) const {
	return record.station && world->mortgaged_near(place_of(record.station.get()).x);
}

FarmServices::Breakdown *FarmServices::_record_of(const Node *station) {
	return const_cast<Breakdown *>(breakdown_of(station));
}

// `cause` is why animals fall sick, if that is the trouble.
void FarmServices::_break(Node3D *station, const String &trade, const String &cause) {
	if (station->has_method("set_broken"))
		station->call("set_broken", trade, true);
	else
		station->set_process_mode(PROCESS_MODE_DISABLED);

	Node3D *marker = Models::bake_children(ServiceModels::trouble_marker(trade), "trouble_" + trade, true, true);
	world->add_child(marker);
	marker->set_global_position(anchor_of(station));
	Node3D *damage = add_damage(station, trade);
	UtilityFunctions::print("KESTOVA svc break ", trade, " ", station->get_name(), " t=", int64_t(clock_s()));

	Breakdown &record = broken.emplace_back(Breakdown{ station, trade, {}, kEndsByItself_s, marker, damage, marker->get_position().y, std::nullopt });
	if (const Producer *house = Object::cast_to<Producer>(station); house && trade == "vet")
		record.med = _make_offer(house, cause);
	if (trade == "electric")
		_set_bulbs(station, false);
	if (!_send_worker(record))
		med_notice(station);
	_announce(record);
}

void FarmServices::_announce(const Breakdown &record) const {
	const bool helped = bool(record.worker);
	if (record.trade == "electric" && Object::cast_to<Producer>(record.station.get()))
		world->hud->toast("THE HEATER BROKE! THE ANIMALS ARE COLD", Hud::BAD);
	else if (record.med)
		world->hud->toast_now(record.med->cause + String("!"), Hud::WARNING);
	else
		for (const Trade &row : kTrades)
			if (record.trade == row.name)
				world->hud->toast(helped ? row.help_is_coming : row.no_help, Hud::WARNING);

	if (is_home_trade(record.trade)) {
		world->tips->show("homes_fix");
	} else if (record.trade != "vet") {
		world->tips->show("breakdown");
		if (!helped)
			world->tips->show("services");
	}
	Sfx::instance->play("alert_soft");
}

bool FarmServices::_send_worker(Breakdown &record) {
	Node3D *station = record.station.get();
	ServiceWorker *worker = _pick_worker(record.trade, anchor_of(station));
	if (!worker)
		return false;
	record.worker = worker;
	worker->go_fix(station, repair_time(worker));
	return true;
}

ServiceWorker *FarmServices::_pick_worker(const String &trade, const Vector3 &at) const {
	ServiceWorker *best = nullptr;
	float best_score = Math_INF;
	for (ServiceWorker *worker : workers) {
		if (worker->busy() || worker->trade != trade)
			continue;
		const float score = worker->get_global_position().distance_to(at) - kMetresPerShopLevel * shop_level(worker->shop_id);
		if (score < best_score) {
			best = worker;
			best_score = score;
		}
	}
	return best;
}

// The record may be gone afterwards.
void FarmServices::_tend(Breakdown &record, float dt, float real_dt) {
	Node3D *station = record.station.get();
	if (!station) {
		free_signs(record);
		broken.erase(broken.begin() + (&record - broken.data()));
		return;
	}
	if (Node3D *marker = record.alert.get())
		lift(marker, record.alert_y + 0.15f * wave(clock_s() / 0.3));
	if (stands_still(record)) {
		if (ServiceWorker *worker = record.worker.get()) {
			worker->cancel();
			record.worker = {};
			if (record.med)
				record.med->shown = true; // by the card, as soon as the land is free
		}
		return;
	}

	if (record.waits_for_medicine()) {
		if (record.med->shown)
			record.med->left -= real_dt;
		if (record.med->left <= 0)
			_medicine_missed(Object::cast_to<Producer>(station));
	} else if (!record.worker && !_send_worker(record)) {
		record.left -= dt;
		if (record.left <= 0)
			job_done(station);
	}
}

void FarmServices::job_done(Node3D *station) {
	if (!breakdown_of(station))
		return;
	const Breakdown record = _close(station);
	ServiceWorker *worker = record.worker.get();
	UtilityFunctions::print("KESTOVA svc fixed ", record.trade, " ", station->get_name(), " t=", int64_t(clock_s()), " by=", worker ? worker->shop_id : String("-"));
	if (worker) {
		xp[worker->shop_id] = read_int(xp, worker->shop_id) + 1;
		worker->refresh_badge();
	}
	world->hud->toast("FIXED!", Hud::GOOD);
	Sfx::instance->play("jingle_tut");
}

// Removes a broken station's record, and lets the station work again.
FarmServices::Breakdown FarmServices::_close(Node3D *station) {
	const auto place = broken.begin() + (breakdown_of(station) - broken.data());
	const Breakdown record = *place;
	broken.erase(place);
	free_signs(record);
	if (station->has_method("set_broken"))
		station->call("set_broken", record.trade, false);
	else
		world->restart_station(station, anchor_of(station).x);
	_set_bulbs(station, true);
	return record;
}

} // namespace godot
