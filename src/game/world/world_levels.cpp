// What a level of each kind of entry does. A saved farm is rebuilt by the same steps, quietly, from level 1 up.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/economy/farm_tips.h"
#include "game/hud/hud.h"
#include "game/management/farm_schedule.h"
#include "game/management/farm_security.h"
#include "game/management/farm_services.h"
#include "game/management/farm_water.h"
#include "game/models/canteen_models.h"
#include "game/models/home_models.h"
#include "game/people/harvester.h"
#include "game/people/hauler.h"
#include "game/people/player.h"
#include "game/people/qahwagi.h"
#include "game/people/stack_carrier.h"
#include "game/people/worker.h"
#include "game/screens/cinematic.h"
#include "game/sound/sfx.h"
#include "game/stations/ahwa.h"
#include "game/stations/canteen.h"
#include "game/stations/crop_field.h"
#include "game/stations/diner_tables.h"
#include "game/stations/diner_waiter.h"
#include "game/stations/item.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/stations/worker_homes.h"
#include "game/world/world_own.h"
#include "support/color.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kAnnexScale = 0.9f;
constexpr int kTopCounterLevel = 5; // of a restaurant's

// One level taking effect, and how it is announced
struct Step {
	World &world;
	const Entry &entry;
	const int level;
	const bool quiet;
	const bool first = level == 1;
	const String id = entry.id();
	String title = entry.title();
	const Vector3 pos = on_ground(entry.pos());

	String news = String();
	Vector3 focus = nowhere();
	String sound = first ? "build_done" : "upgrade_done";

	void show(const String &text, const Vector3 &at) {
		news = text;
		focus = at;
	}
	void tip(const char *key) const {
		if (!quiet)
			world.tips->show(key);
	}
	template <class T>
	T *station(const char *suffix = "") const { return world.station<T>(id + String(suffix)); }
	template <class T>
	T *add_station(T *node) const {
		world.stations[id] = node;
		world.add_child(node);
		return node;
	}

	// The staff id alone ties a walker to its saved jobs, so a rebuilt farm must make the same ids.
	String staff_id(const String &suffix = String()) const { return vformat("%s#%d%s", id, level, suffix); }
	void hire(Walker *walker, const String &staff_id, const Vector3 &at) const {
		walker->staff_id = staff_id;
		walker->set_position(at);
		world.add_child(walker);
	}
	void hire_hauler(const Array &kinds, const String &target, const String &staff_id, const Vector3 &offset = Vector3()) const {
		Hauler *hauler = memnew(Hauler);
		hauler->world = &world;
		hauler->kinds = kinds;
		hauler->target = target;
		hire(hauler, staff_id, pos + offset);
	}

	// Of the field that the entry works on; null when that isn't built
	template <class T>
	T *of_field(const char *part) const { return live_in<T>(read_dictionary(world.stations, entry.field()).get(part, Variant())); }
};

// --- buildings

void producer(Step &s) {
	if (s.first)
		s.world.build_producer(s.entry);
	else
		s.station<Producer>()->set_level(s.level);
	s.show(s.first ? s.title + " BUILT!" : vformat("MORE %s!", read_text(World::animal_titles(), s.entry.product())), s.pos);
}

void stall(Step &s) {
	if (s.first)
		s.world.build_stall(s.entry);
	else
		s.station<SellCounter>()->set_level(s.level);
	s.news = s.first ? "NEW STALL!" : "PRICES UP!";
}

void raise_machine(Step &s, const String &news_if_faster) {
	s.station<Machine>()->set_level(s.level);
	s.news = Machine::speed_steps(s.level) > Machine::speed_steps(s.level - 1) ? news_if_faster : s.title + " HOLDS MORE!";
}

void machine(Step &s) {
	if (!s.first)
		return raise_machine(s, "FASTER " + s.title + "!");
	s.world.build_machine(s.entry);
	if (!s.entry.carry_to().is_empty()) { // a copy brings its own helpers
		s.hire_hauler(s.entry.feed_kinds(), s.entry.alias(), vformat("%s#1", s.id), { -0.4f, 0, 3.4f });
		s.hire_hauler(s.entry.out_kinds(), s.entry.carry_to(), vformat("%s#2", s.id), { 0.4f, 0, 3.4f });
	}
	s.show(s.title + " BUILT!", s.pos);
}

void factory(Step &s) {
	if (s.first) {
		s.world.build_dock(s.entry);
		return s.show(s.title + " FACTORY BUILT!", s.pos);
	}
	raise_machine(s, s.title + " FASTER!");
	s.station<TruckDepot>("_dock")->level = s.level;
}

void restaurant(Step &s) {
	if (s.first) {
		s.world._build_restaurant(s.entry);
		return s.show(s.title + " OPEN!", s.pos);
	}
	raise_machine(s, s.title + " FASTER!");
	s.station<SellCounter>("_counter")->set_level(std::min(s.level, kTopCounterLevel));
}

void depot(Step &s) {
	if (s.first)
		s.world.build_depot(s.entry);
	else
		s.world._supply_van(s.entry, s.level - 1);
	s.show(s.first ? "INGREDIENT DEPOT!" : s.level == 2 ? "SUPPLY TRUCK!" : "MORE SUPPLIES!", s.pos);
}

void pantry(Step &s) {
	s.world._pantry_vans(s.entry, s.level);
	s.show(s.first ? "PANTRY VAN!" : "MORE SUPPLIES!", s.pos);
}

void belt(Step &s) {
	s.world.build_belts(s.entry, s.level);
	const bool to_truck = s.level == 2 && Entry::of(s.entry.factory()).kind() == "factory";
	s.news = s.first ? "INGREDIENT BELT!" : to_truck ? "TRUCK BELT!" : "FASTER BELTS!";
}

void truck(Step &s) {
	if (s.first)
		s.world.build_truck(s.entry);
	s.news = "TRUCK ORDERS!";
}

void field(Step &s) {
	if (s.first)
		s.world.build_field(s.entry);
}

void tables(Step &s) {
	if (!s.first) {
		s.station<DinerTables>()->set_level(s.level);
		s.news = "MORE TABLES!";
		return;
	}
	DinerTables *tables = memnew(DinerTables);
	tables->world = &s.world;
	tables->kitchen_id = "diner_kitchen";
	s.add_station(tables);
	s.world.clear_lane(s.pos.x + 1, 18); // guests cross all of the lawn in front
	s.show("DINER TABLES!", s.pos);
}

// --- where the staff rest

// The farm's first home or canteen has its fixed place; an annex is smaller and stands on a building site.
template <class T>
void open_for_staff(Step &s, WeakNode<T> &main, WeakList<T> &annexes, const char *tip, const char *news, const char *annex_news) {
	const bool annex = s.entry.annex();
	T *house = memnew(T);
	house->world = &s.world;
	if (annex) {
		house->site = on_ground(s.entry.at());
		house->site_scale = kAnnexScale;
		annexes.add(house);
	} else {
		main.set(house);
		s.tip(tip);
	}
	s.show(annex ? annex_news : news, s.add_station(house)->site);
}

void homes(Step &s) {
	if (s.first)
		return open_for_staff(s, s.world.schedule->homes, s.world.schedule->extra_homes, "homes", "WORKERS' HOMES BUILT!", "ANOTHER WORKERS' HOME BUILT!");
	s.station<WorkerHomes>()->set_level(s.level);
	s.news = HomeModels::bunk_count(s.level) > HomeModels::bunk_count(s.level - 1) ? "MORE BEDS!" : "COMFIER HOMES!";
}

void canteen(Step &s) {
	if (s.first)
		return open_for_staff(s, s.world.schedule->canteen, s.world.schedule->extra_canteens, "canteen", "THE CANTEEN IS OPEN!", "ANOTHER CANTEEN IS OPEN!");
	s.station<Canteen>()->set_level(s.level);
	s.news = CanteenModels::tables(s.level) > CanteenModels::tables(s.level - 1) ? "MORE SEATS!" : "BETTER FOOD!";
}

void ahwa(Step &s) {
	if (!s.first) {
		s.station<Ahwa>()->set_level(s.level);
		s.news = Ahwa::tables(s.level) > Ahwa::tables(s.level - 1) ? "MORE SEATS!" : "BETTER COFFEE!";
		return;
	}
	Ahwa *house = memnew(Ahwa);
	house->world = &s.world;
	s.world.schedule->ahwa.set(s.add_station(house));
	s.tip("ahwa");
	s.show("THE AHWA IS OPEN!", Ahwa::site());
}

// --- staff. If the place of work is missing, nobody is hired, and nothing is announced.

void hauler(Step &s) {
	s.hire_hauler(s.entry.kinds(), s.entry.dst(), s.staff_id());
	s.news = "HELPER HIRED!";
}

void crew(Step &s) {
	const String factory = s.entry.factory();
	const bool cooks = s.entry.feed_only();
	const Vector3 beside(0.8f, 0, 0);
	s.hire_hauler(s.entry.kinds(), factory, s.staff_id());
	if (cooks)
		s.hire_hauler(s.entry.kinds(), factory, s.staff_id("c"), beside);
	else
		s.hire_hauler(Array::make(s.entry.product()), "dock_" + factory, s.staff_id("l"), beside);
	s.news = cooks ? "COOKS HIRED!" : "CREW HIRED!";
}

void workers(Step &s) {
	CropField *field = s.of_field<CropField>("field");
	if (!field) {
		UtilityFunctions::print("KESTOVA workers for ", s.id, ": field not built");
		s.focus = s.pos;
		return;
	}
	for (int i = 0; i < 2; i++) {
		const int place = 2 * s.level + i - 2; // 0 to 5, side by side behind the pallet
		Worker *worker = memnew(Worker);
		worker->field = field;
		worker->pallet = s.of_field<Pile>("pallet");
		worker->product = field->kind;
		worker->cells_per_pick = CropField::kPlantsAGood;
		worker->drop_point = worker->pallet->get_global_position() + Vector3(0.6f * (place - 2.5f), 0, -1.6f);
		s.hire(worker, s.staff_id(vformat("_%d", i)), s.pos + Vector3(0.8f * i, 0, 0));
	}
	s.show("WORKERS HIRED!", field->get_global_position() + on_ground(field->rect.get_center()));
}

void harvester(Step &s) {
	if (Harvester *standing = s.station<Harvester>()) {
		standing->set_level(s.level);
		s.news = "FASTER " + s.title + "!";
		return;
	}
	CropField *field = s.of_field<CropField>("field");
	if (!field)
		return UtilityFunctions::print("KESTOVA harvester ", s.id, ": field not built");
	Harvester *tractor = memnew(Harvester);
	tractor->field = field;
	tractor->pallet = s.of_field<Pile>("pallet");
	tractor->crop = field->kind;
	tractor->per = CropField::kPlantsAGood;
	tractor->color = s.entry.color();
	tractor->farmer = s.world.player;
	s.add_station(tractor);
	s.news = s.title + "!";
}

void waiter(Step &s) {
	DinerTables *tables = s.world.station<DinerTables>("diner_tables");
	if (!tables)
		return;
	DinerWaiter *waiter = memnew(DinerWaiter);
	waiter->tables = tables;
	s.hire(waiter, s.staff_id(), s.pos + Vector3(0.6f * (s.level - 1), 0, 0)); // side by side, until the first guest comes
	s.news = "WAITER HIRED!";
}

void qahwagi(Step &s) {
	Ahwa *house = s.world.station<Ahwa>("ahwa");
	if (!house)
		return;
	if (s.level == 1 || s.level == 3) {
		Qahwagi *waiter = memnew(Qahwagi);
		waiter->ahwa.set(house);
		waiter->index = house->waiters.count();
		s.hire(waiter, String(), Ahwa::site() + Vector3(0, 0, -1.05f));
		house->waiters.add(waiter);
	}
	for (Qahwagi *waiter : house->waiters)
		waiter->set_level(s.level);
	s.news = s.first ? "QAHWAGI HIRED!" : "FASTER QAHWAGI!";
}

void waterman(Step &s) {
	s.world.water->set_watermen(s.staff_id(), s.pos + Vector3(0, 0, 1.5f));
	s.news = "WATER WORKER HIRED!";
}

void service(Step &s) {
	s.world.services->build_service(s.entry);
	s.show(s.title + " HIRED!", s.pos);
}

void security(Step &s) {
	s.world.security->place_office(s.entry);
	if (!s.quiet)
		s.world.hud->toast("HIRE GUARDS: A DAY AND A NIGHT GUARD FOR EVERY TWO AREAS", Hud::INFO);
	s.show("SECURITY OFFICE OPEN!", s.pos);
}

void guards(Step &s) {
	s.world.security->set_guards(s.level);
	s.news = "GUARD HIRED!";
}

// --- the farmer and the farm

void improve(Step &s, const char *news) {
	s.news = news;
	s.sound = "upgrade_done";
}

void land(Step &s) {
	const String region = s.entry.target();
	if (!s.quiet)
		s.world.cinematic->land(region);
	s.world.open_region(region, s.quiet);
	s.sound = "land_open";
	s.show("NEW LAND: " + s.title + "!", s.world.cinematic->playing ? nowhere() : Vector3(FarmData::region_x(region), 0, -6));
}

void finale(Step &s) {
	if (!s.quiet)
		s.world._victory();
	s.sound = String();
}

struct Kind {
	const char *name;
	void (*apply)(Step &);
};
// clang-format off
constexpr Kind kKinds[] = {
	{ "producer", producer }, { "stall", stall }, { "machine", machine }, { "factory", factory }, { "restaurant", restaurant },
	{ "depot", depot }, { "pantry", pantry }, { "belt", belt }, { "truck", truck }, { "field", field }, { "tables", tables },
	{ "homes", homes }, { "canteen", canteen }, { "ahwa", ahwa },
	{ "hauler", hauler }, { "crew", crew }, { "workers", workers }, { "harvester", harvester }, { "waiter", waiter },
	{ "qahwagi", qahwagi }, { "waterman", waterman }, { "service", service }, { "security", security }, { "guards", guards },
	{ "stack",  [](Step &s) { s.world.player->stack->capacity += 6; improve(s, "BIGGER STACK!"); } },
	{ "shoes",  [](Step &s) { s.world.player->speed *= 1.15f;       improve(s, "FASTER!"); } },
	{ "feed",   [](Step &s) { s.world.feed_level = s.level;         improve(s, "BETTER FEED!"); } },
	{ "magnet", [](Step &s) { s.world.money_magnet = true;          improve(s, "MONEY MAGNET!"); } },
	{ "land", land }, { "final", finale },
};
// clang-format on

// Those who carry feed or lead animals take many at once; for the others it grows with the room in their machine.
int carry_bonus(const World &world, const String &target) {
	if (target == "@feed" || Item::is_live(target.trim_prefix("stall_")))
		return 20;
	const int level = world.level_of(target);
	return level >= 1 && world.stations.has(target) ? 4 * Machine::cap_steps(level) : 0;
}

// What each level above the eighth adds to the price of an entry's goods; 0 for entries that make none
double price_step(const String &kind) {
	if (kind == "producer")
		return 0.015;
	return kind == "machine" || kind == "factory" || kind == "restaurant" ? 0.02 : 0;
}

} // namespace

void World::apply_level(const Entry &entry, int level, bool quiet) {
	Step step{ .world = *this, .entry = entry, .level = level, .quiet = quiet };
	levels[step.id] = level;
	const String kind = entry.kind();
	for (const Kind &row : kKinds)
		if (kind == row.name)
			row.apply(step);
	_announce(step.news, step.focus, quiet, step.sound);
}

void World::_announce(const String &news, const Vector3 &focus, bool quiet, const String &sound) {
	if (quiet)
		return;
	if (!news.is_empty())
		hud->toast(news, Hud::GOOD);
	if (!sound.is_empty())
		Sfx::instance->play(sound);
	if (focus.is_finite())
		_focus(focus, 1.8f);
}

void World::_victory() {
	won = true;
	Sfx::instance->play("jingle_victory");
	const Color colors[] = { "ffd54f"_c, "f06292"_c, "4fc3f7"_c, "81c784"_c };
	for (int i = 0; i < 8; i++) {
		const float x = UtilityFunctions::randf_range(-3, 3), z = UtilityFunctions::randf_range(-3, 3);
		_burst(player->get_global_position() + Vector3(x, 2, z), colors[i % 4]);
	}
	own->show_in_turn([this] { hud->show_victory(); });
}

bool World::lose_animals(Producer *house) {
	if (house->level < 2)
		return false;
	house->lose_level();
	levels[house->id] = house->level;
	drop_tile(house->id);
	own->refund(house->id, next_cost(entries_by_id[house->id]) - 1); // the cheaper tile can't hold more
	_refresh_tiles();
	_tune_stations();
	_update_progress();
	return true;
}

void World::_tune_stations() {
	for (int i = 0; i < get_child_count(); i++)
		if (Hauler *hauler = Object::cast_to<Hauler>(get_child(i)))
			hauler->set_cap_bonus(carry_bonus(*this, hauler->target));

	Dictionary factors;
	for (const Entry &entry : Entry::all()) {
		const double step = price_step(entry.kind());
		if (step == 0 || entry.product().is_empty())
			continue;
		const double factor = 1 + std::max(0, level_of(entry.id()) - 8) * step;
		Array goods = entry.flavors().keys();
		goods.push_back(entry.product());
		for (int g = 0; g < goods.size(); g++)
			factors[goods[g]] = std::max(read_number(factors, goods[g], 1), factor);
	}
	SellCounter::price_mults() = factors;
}

} // namespace godot
