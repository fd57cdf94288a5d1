// All that the advisor looks for, and its words for it.

#include "game/management/farm_advisor.h"

#include "game/data/entry.h"
#include "game/data/goods.h"
#include "game/economy/farm_bank.h"
#include "game/management/farm_schedule.h"
#include "game/management/farm_security.h"
#include "game/management/farm_services.h"
#include "game/management/farm_water.h"
#include "game/management/service_worker.h"
#include "game/models/home_models.h"
#include "game/stations/ahwa.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/lasting.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int kEnoughOutput = 2; // a machine with this many goods ready may wait for its inputs
constexpr int kLongQueue = 3;
constexpr float kHungry_s = 12;
constexpr int64_t kMoneyForPharmacy = 1500;
constexpr double kNearlyAfforded = 0.7; // of a price
constexpr float kUnhappy = 0.7f;

constexpr char kPharmacy[] = "svc_pharmacy_1", kWaterWorkers[] = "water_workers";
constexpr int kMostShops = 3; // of one trade

struct Room {
	const char *key, *type, *title, *upgrade, *another;
};
constexpr Room kBeds = { "beds", "homes", "NOT ENOUGH BEDS - THE WORKERS SLEEP BADLY", "UPGRADE THE WORKERS' HOMES (MORE BEDS)", "BUILD ANOTHER WORKERS' HOME BEHIND THE FARM" };
constexpr Room kSeats = { "seats", "canteen", "THE CANTEEN IS FULL - WORKERS EAT STANDING", "UPGRADE THE CANTEEN (MORE SEATS)", "BUILD ANOTHER CANTEEN BEHIND THE FARM" };

bool has_worker(const FarmServices *services, const String &trade) {
	for (const ServiceWorker *worker : services->workers)
		if (worker->trade == trade)
			return true;
	return false;
}

// For a breakdown to which nobody is on the way. `shop`: where the next one of the trade is for sale, if there is any.
Alert breakdown_alert(const FarmServices *services, const String &trade, const Vector3 &shop) {
	const auto build = [&shop](const String &text) { return shop.is_finite() ? AlertFix{ text, shop } : AlertFix{ "THE NEXT FREE REPAIRMAN WILL COME" }; };
	if (!HomeModels::service_trades().has(trade))
		return { "A BUILDING IS BROKEN - IT STOPPED WORKING", { build(vformat("BUILD MORE %s SHOPS IN SERVICES SO HELP COMES FASTER", trade.to_upper())) } };
	if (has_worker(services, trade))
		return { "ALL THE REPAIRMEN ARE BUSY - A JOB IS WAITING", { build("BUILD ONE MORE SHOP OF THIS TRADE IN SERVICES") } };
	const bool leak = trade == "plumber";
	return { vformat("%s - WORKERS REST WORSE", leak ? "A PIPE IS LEAKING" : "AN APPLIANCE IS BROKEN"),
		{ build(vformat("BUILD %s IN SERVICES SO HELP COMES FASTER", leak ? "A PLUMBER" : "APPLIANCE REPAIR")) } };
}

Alert drought_alert(const std::vector<FarmWater::Tank> &dry, const AlertFix &hire) {
	const WaterTank &first = *dry.front();
	const String name = first.title.is_empty() ? String("A PLACE") : first.title;
	const int others = int(dry.size()) - 1;
	return { others > 0 ? vformat("%s +%d STOPPED - NO WATER", name, others) : vformat("%s STOPPED - NO WATER", name), { hire, { "GO TO " + name, first.at } } };
}

} // namespace

FarmAdvisor::Problems FarmAdvisor::_find_problems() {
	Problems found;
	const Array ids = world->stations.keys(), stations = world->stations.values();
	for (int i = 0; i < ids.size(); i++) {
		Node3D *station = live_in<Node3D>(stations[i]);
		if (!station || world->mortgaged_near(station->get_position().x))
			continue; // the bank has stopped it
		if (const auto *machine = Object::cast_to<Machine>(station))
			_scan_machine(ids[i], machine, found);
		else if (const auto *stall = Object::cast_to<SellCounter>(station))
			_scan_stall(ids[i], stall, found);
		else if (auto *house = Object::cast_to<Producer>(station))
			_scan_animals(ids[i], house, found);
	}
	if (world->services) {
		_scan_breakdowns(found);
		_scan_sickness(found);
	}
	if (world->schedule)
		_scan_day(found);
	_scan_mood(found);
	_scan_bank(found);
	return found;
}

// --- Stations

void FarmAdvisor::_scan_machine(const String &id, const Machine *machine, Problems &found) {
	if (machine->output->count() >= kEnoughOutput)
		return;
	const Array missing = machine->missing();
	if (missing.is_empty())
		return;
	found.push_back({ "m:" + id, [this, id, kind = String(missing[0])] {
		return _shortage(vformat("%s IS SHORT OF %s", _title_of(id), Good::name_of(kind)), kind, id);
	} });
}

void FarmAdvisor::_scan_stall(const String &id, const SellCounter *stall, Problems &found) {
	if (stall->waiting() < kLongQueue || stall->stocked() > 0)
		return;
	const String kind = stall->product;
	if (Producer::is_feed(kind) && world->level_of(kind + String("_seller")) > 0)
		return; // the animals eat first
	found.push_back({ "s:" + id, [this, id, kind] {
		return _shortage(vformat("CUSTOMERS WAITING: NO %s ON THE STALL", Good::name_of(kind)), kind, id);
	} });
}

// The first house stands for all that get the same feed in the same way.
void FarmAdvisor::_scan_animals(const String &id, Producer *house, Problems &found) {
	if (!house->trough || house->hunger <= kHungry_s || !house->can_process())
		return; // while it is broken or the animals are sick, their hunger stays as it was, whatever they are fed
	const String key = vformat("h:%s:%d", house->feed_kind(), int(house->_bought_feed()));
	if (std::ranges::find(found, key, &Problem::key) != found.end())
		return;
	found.push_back({ key, [this, id, house] {
		return Alert{ vformat("%s: THE ANIMALS ARE HUNGRY", _title_of(id)), _hunger_fixes(house), house->feed_kind() };
	} });
}

Alert FarmAdvisor::_shortage(const String &title, const String &kind, const String &dst) {
	Cause cause = trace_cause(kind, dst);
	return { title, std::move(cause.fixes), kind, std::move(cause.why) };
}

// --- Repairs and medicine

void FarmAdvisor::_scan_breakdowns(Problems &found) const {
	for (const FarmServices::Breakdown &record : world->services->broken)
		if (record.station && !record.med && !record.worker && !world->services->stands_still(record))
			found.push_back({ vformat("b:%d", int64_t(record.station.id())), [this, &record] {
				return breakdown_alert(world->services, record.trade, _next_shop(record.trade));
			} });
}

Vector3 FarmAdvisor::_next_shop(const String &trade) const {
	for (int n = 1; n <= kMostShops; n++)
		if (const Vector3 at = pad_pos(vformat("svc_%s_%d", trade, n)); at.is_finite())
			return at;
	return nowhere();
}

void FarmAdvisor::_scan_sickness(Problems &found) const {
	std::vector<const Node3D *> sick;
	for (const FarmServices::Breakdown &record : world->services->broken)
		if (record.station && record.waits_for_medicine() && !world->services->stands_still(record))
			sick.push_back(record.station.get());
	const bool has_pharmacy = world->services->has_pharmacy();

	if (!sick.empty())
		found.push_back({ "v", [this, sick, has_pharmacy] {
			const AlertFix buy = { "BUY THE MEDICINE NOW", sick.front()->get_global_position(), AlertFix::MEDICINE };
			const AlertFix build = { "BUILD A PHARMACY IN SERVICES", pad_pos(kPharmacy) };
			return Alert{ vformat("SICK ANIMALS (%d) - THEY DIE WITHOUT MEDICINE", int(sick.size())), { has_pharmacy ? buy : build }, "medicine" };
		} });
	if (!has_pharmacy && world->money >= kMoneyForPharmacy && world->level_of(WORD("coop_b")) > 0)
		found.push_back(_cured_at_pad("tip", "ANIMALS CAN GET SICK - THERE IS NO PHARMACY YET", { .text = "BUILD THE PHARMACY IN SERVICES ($500)", .in_short = "BUILD THE PHARMACY IN SERVICES" }, kPharmacy, "medicine"));
}

// --- The staff, and what only concerns a farm with a workers' home

void FarmAdvisor::_scan_day(Problems &found) {
	const FarmSchedule *schedule = world->schedule;
	const auto can_build = [this](const String &id) { return _within_reach(id) && world->is_offered(world->entries_by_id[id]); };
	if (!schedule->has_homes()) {
		if (can_build("worker_homes"))
			found.push_back(_cured_at_pad("homes", "WORKERS ARE TIRED - THEY HAVE NOWHERE TO SLEEP", { .text = "BUILD THE WORKERS' HOMES BY THE FARMHOUSE (RESTED WORKERS ARE FASTER)", .in_short = "BUILD THE WORKERS' HOMES BY THE FARMHOUSE" }, "worker_homes"));
		return;
	}
	if (!schedule->canteen && can_build("canteen"))
		found.push_back(_cured_at_pad("canteen", "THE WORKERS HAVE NOWHERE TO EAT LUNCH TOGETHER", { .text = "BUILD THE WORKERS' CANTEEN NEXT TO THE HOMES (FED WORKERS ARE FASTER)", .in_short = "BUILD THE WORKERS' CANTEEN NEXT TO THE HOMES" }, "canteen"));
	_scan_room(found);
	_scan_guards(found);
	_scan_water(found);
	if (schedule->has_ahwa() && !schedule->ahwa->has_coffee() && world->stations.has(KEY("coffee_grinder")))
		found.push_back({ "coffee", [this] { return _shortage("THE AHWA IS OUT OF COFFEE - ONLY TEA, SLOWER BREAKS", "coffee", "ahwa"); } });
}

void FarmAdvisor::_scan_room(Problems &found) const {
	const auto scan = [&](const Room &room) {
		if (!world->schedule->needs_more(room.type))
			return;
		if (const String house = world->cheapest_upgrade(room.type); !house.is_empty())
			found.push_back(_cured_at_pad(room.key, room.title, { room.upgrade }, house));
		else if (const String annex = world->unbuilt_annex(room.type); !annex.is_empty())
			found.push_back(_cured_at_pad(room.key, room.title, { room.another }, annex));
	};
	scan(kBeds);
	if (!world->schedule->all_canteens().empty())
		scan(kSeats);
}

void FarmAdvisor::_scan_guards(Problems &found) const {
	const FarmSecurity *security = world->security;
	if (!security || !security->thieves_active())
		return;
	if (!security->office) {
		if (_within_reach("security"))
			found.push_back(_cured_at_pad("guards", "NO GUARDS - THIEVES GET IN", { "BUILD THE SECURITY OFFICE IN SERVICES" }, "security"));
	} else if (security->has_guard_room() && world->next_cost(read_dictionary(world->entries_by_id, KEY("guards"))) > 0) {
		found.push_back({ "guards", [this, security, hired = security->guards_hired, asked = security->guard_capacity()] {
			const String hire = counted("HIRE %d MORE GUARD(S) AT THE SECURITY OFFICE", asked - hired);
			return Alert{ vformat("NOT ENOUGH GUARDS %d/%d - THIEVES GET IN", hired, asked), { { hire, pad_pos("guards"), AlertFix::HIRE, "guards", security->price_of_missing() } } };
		} });
	}
}

void FarmAdvisor::_scan_water(Problems &found) const {
	if (!world->water)
		return;
	const FarmWater::Status status = world->water->status();
	const Vector3 pad = pad_pos(kWaterWorkers);
	const AlertFix hire = pad.is_finite() ? AlertFix{ "HIRE A WATER WORKER", pad } : AlertFix{ "THE WATER WORKERS ARE ON IT" };
	if (!status.dry.empty())
		found.push_back({ "dry", [dry = status.dry, hire] { return drought_alert(dry, hire); } });
	if (status.low >= std::max(2, status.total / 4))
		found.push_back({ "water", [hire] { return Alert{ "WATER SHORTAGE", { hire } }; } });
}

void FarmAdvisor::_scan_mood(Problems &found) const {
	if (const float mood = world->mood_average(); mood >= 0 && mood < kUnhappy)
		found.push_back({ "mood", [mood] {
			return Alert{ vformat("CUSTOMERS ARE UNHAPPY (%d%%)", int(mood * 100)), { { "THEY WAIT TOO LONG: KEEP THE STALLS FULL AND HIRE MORE SELLERS" } } };
		} });
}

// Nothing else on that land counts as a problem until the bank is paid.
void FarmAdvisor::_scan_bank(Problems &found) const {
	if (!world->bank->call_to_pay().is_empty())
		found.push_back({ "bank", [this] {
			return Alert{ vformat("%s IS FROZEN!", world->bank->region_title()), { { "PAY THE BANK", nowhere(), AlertFix::PAY } } };
		} });
}

FarmAdvisor::Problem FarmAdvisor::_cured_at_pad(const String &key, const String &title, const AlertFix &fix, const String &id, const String &icon) const {
	return { key, [this, title, fix, id, icon] {
		AlertFix there = fix;
		there.at = pad_pos(id);
		return Alert{ title, { there }, icon };
	} };
}

bool FarmAdvisor::_within_reach(const String &id) const {
	const Entry entry = read_dictionary(world->entries_by_id, id);
	return !entry.is_empty() && world->money >= int64_t(double(world->next_cost(entry)) * kNearlyAfforded);
}

} // namespace godot
