// What the first level of an entry puts on the farm. Haulers, belts, saves and trades find it by the keys in `stations`
// and by the groups of the zones.
#include "game/stations/item.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/models/parts.h"
#include "game/people/player.h"
#include "game/people/supply_van.h"
#include "game/stations/cash_tile.h"
#include "game/stations/conveyor.h"
#include "game/stations/crop_field.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/world_own.h"
#include "game/world/zone.h"
#include "support/color.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>

namespace godot {

namespace {

constexpr float kRoadSideZ = 5.85f; // stalls and docks stand in one row, wherever their entry is
constexpr float kSellZ = 4.6f; // a stall's zone and its cash tile
constexpr float kTruckRoad = 2.4f;
constexpr int kStallHolds = 96, kDepotHoldsOfEach = 24;
constexpr float kRaisedBelt = 0.16f, kFastBelt = 3.6f;

Vector3 place_of(const Entry &entry) {
	return on_ground(entry.pos());
}

// On the right of a stall's or a trader's zone, unless its neighbour is too near
Vector3 cash_place(const Entry &entry) {
	return on_ground(entry.cash(Vector2(entry.pos().x + 2.6f, kSellZ)));
}

template <class T>
T *stand(World *world, T *node, const Vector3 &at) {
	node->set_position(at);
	world->add_child(node);
	return node;
}

// One layer and a count: a full depot would be a tower of twenty metres.
Pile *add_pile(World *world, int cols, int rows, const Vector2 &spacing, float layer_h, int max_items, const Vector3 &at) {
	Pile *pile = Pile::make({ cols, rows, spacing, cols * rows }, layer_h, at, world);
	pile->max_items = max_items;
	return pile;
}

Ref<Zone> add_zone(World *world, const char *mode, PileCore *pile, const String &group, const Vector3 &at, const Vector2 &size) {
	const Ref<Zone> zone = Zone::over(pile, mode, group, at, size);
	world->zones.push_back(zone);
	return zone;
}

void accept_each(const Ref<Zone> &zone, const Array &kinds, int count) {
	for (int i = 0; i < kinds.size(); i++)
		zone->accepts[kinds[i]] = count;
}

// A factory's or a trader's
void open_dock(World *world, TruckDepot *dock, float x, const String &sign) {
	dock->world = world;
	stand(world, dock, { x, 0, kRoadSideZ });
	world->zones.push_back(dock->zone);
	world->cash_tiles.push_back(dock->cash_tile);
	world->_zone_plate(dock->zone->pos, { 2.8f, 1.4f }, sign);
}

// The belt isn't added yet: its height is read when it is.
Conveyor *new_belt(std::initializer_list<Vector2> corners, PileCore *from, const Ref<ZoneCore> &to, const Array &kinds) {
	Conveyor *belt = memnew(Conveyor);
	for (const Vector2 &corner : corners)
		belt->points.push_back(on_ground(corner));
	belt->src = from;
	belt->dst = to;
	belt->kinds = kinds;
	return belt;
}

// Upgrades the van that `vans` has under the key, or sends a new one.
void level_van(World *world, Dictionary vans, const Variant &key, const Ref<ZoneCore> &zone, const Array &kinds, int level) {
	SupplyVan *van = live_in<SupplyVan>(vans.get(key, Variant()));
	const bool is_new = !van;
	if (is_new) {
		vans[key] = van = memnew(SupplyVan);
		van->pile = zone->pile;
		van->zone = zone;
		van->kinds = kinds;
	}
	van->level = level;
	van->apply_capacity();
	if (is_new)
		world->add_child(van);
}

Ref<Zone> zone_of_depot(const World *world, const Variant &id) {
	return Ref<Zone>(live_in<Zone>(read_dictionary(world->stations, id).get("zone", Variant())));
}

// Its soil, and a fence on three sides; the front stays open.
void lay_out_field(World *world, const Rect2 &field, const Color &soil) {
	const Rect2 line = field.grow(0.6f);
	const float back = -line.size.y / 2, side = line.size.x / 2;
	Node3D *ground = memnew(Node3D);
	Models::box({ field.size.x + 0.6f, 0.05f, field.size.y + 0.6f }, soil, { 0, 0.025f, 0 }, ground, false);
	parts::placed(Models::fence(line.size.x, true), { 0, 0, back }, ground);
	for (float x : { -side, side })
		parts::placed(Models::fence(line.size.y, false), { x, 0, 0 }, ground);
	stand(world, Models::merge_node(ground), on_ground(field.get_center()));

	for (float x : { line.position.x, line.get_end().x })
		world->player->blockers.push_back(Rect2(x - 0.1f, line.position.y, 0.2f, line.size.y));
	world->player->blockers.push_back(Rect2(line.position.x, line.position.y - 0.1f, line.size.x, 0.2f));
}

} // namespace

void World::build_producer(const Entry &entry) {
	Producer *producer = memnew(Producer);
	producer->id = entry.id();
	producer->kind = entry.product();
	producer->world = this;
	stations[producer->id] = stand(this, producer, place_of(entry));
	producers.push_back(producer);
	zones.push_back(producer->zone);
	if (producer->feed_zone.is_valid())
		zones.push_back(producer->feed_zone);
	if (!building) // else its saved feed comes first
		give_starter_feed(producer);
	const Array solids = producer->solids();
	for (int i = 0; i < solids.size(); i++)
		player->blockers.push_back(solids[i]);
}

void World::build_stall(const Entry &entry) {
	const String id = entry.id(), product = entry.product();
	const float x = place_of(entry).x;

	SellCounter *counter = memnew(SellCounter);
	counter->product = product;
	counter->products = entry.products();
	counter->base_price = read_int(FarmData::prices(), product);
	counter->color = entry.color();
	counter->cash_tile = stand(this, memnew(CashTile), cash_place(entry));
	counter->world = this;
	stations[id] = stand(this, counter, { x, 0, kRoadSideZ });
	cash_tiles.push_back(counter->cash_tile);
	counters.push_back(counter);

	const Ref<Zone> zone = add_zone(this, "give", counter->stock, counter->products.size() > 1 ? id : "stall_" + product, { x, 0, kSellZ }, { 3, 1.8f });
	accept_each(zone, counter->products, kStallHolds / counter->products.size());
	counter->set_meta("zone", zone);
	_zone_plate(zone->pos, { 2.8f, 1.4f }, "SELL", { 0, 0, -0.4f }); // clear of the counter
	own->lay_road(x, 1.8f, dirt_color());
	clear_lane(x + CounterCore::kLeaversLane, 0.8f);
	player->blockers.push_back(Rect2(x - 1.6f, 5.25f, 3.2f, 1.2f));
}

void World::build_machine(const Entry &entry) {
	const Vector3 at = place_of(entry);
	Machine *machine = memnew(Machine);
	machine->id = entry.id();
	machine->alias = entry.alias();
	machine->recipe = entry.recipe();
	machine->product = entry.product();
	machine->title = entry.title();
	machine->roof = entry.roof();
	machine->yield = entry.yield();
	machine->flavors = entry.flavors();
	stations[machine->id] = stand(this, machine, at);
	zones.push_back(machine->in_zone);
	zones.push_back(machine->out_zone);
	for (const Ref<Zone> &zone : machine->flavor_zones)
		zones.push_back(zone);

	for (const Entry &pantry : Entry::all()) { // for a pantry that was built first
		if (pantry.machines().has(machine->id) && level_of(pantry.id()) > 0)
			_pantry_vans(pantry, level_of(pantry.id()));
	}

	_zone_plate(machine->in_zone->pos, { 1.8f, 1.3f }, "IN");
	_zone_plate(machine->out_zone->pos, { 1.8f, 1.3f }, "OUT");
	for (const Rect2 &solid : Machine::solids_for(machine->product, at))
		player->blockers.push_back(solid);
}

void World::build_dock(const Entry &entry) {
	build_machine(entry);
	const String id = entry.id();
	const float x = place_of(entry).x;

	TruckDepot *dock = memnew(TruckDepot);
	dock->kinds = Array::make(entry.product());
	dock->color = entry.roof();
	dock->id = "dock_" + id;
	open_dock(this, dock, x, "DOCK");
	stations[id + String("_dock")] = dock;
	docks.push_back(dock);
	own->lay_road(x, kTruckRoad, dim(dirt_color(), 0.9f));

	Array stars;
	for (float dx : { -0.6f, 0.0f, 0.6f }) {
		MeshInstance3D *star = stand(this, Models::star("455a64"_c), { x + dx, 2.6f, -7.15f });
		star->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF); // on the roof behind they would look like more stars
		stars.push_back(star);
	}
	dock->set_meta("stars", stars);
}

void World::_build_restaurant(const Entry &entry) {
	const String id = entry.id(), counter_id = id + String("_counter");
	const float x = place_of(entry).x;
	const Color roof = entry.roof();
	build_machine(entry);
	build_stall(dictionary_of({ { "id", counter_id }, { "pos", Vector2(x, kSellZ) }, { "product", entry.product() }, { "color", roof } }));

	const Machine *kitchen = station<Machine>(id);
	const float out_x = kitchen->out_zone->pos.x;
	const Ref<Zone> sell_zone = station<SellCounter>(counter_id)->get_meta("zone");
	Conveyor *belt = new_belt({ { out_x, -6 }, { out_x, 3.4f }, { x + 0.4f, 3.4f } }, kitchen->output, sell_zone, Array::make(kitchen->product));
	belt->height = kRaisedBelt;
	add_child(belt);
	stations[id + String("_kitchen_belt")] = belt;

	MeshInstance3D *tables = Models::baked_mesh("table_" + roof.to_html(), Models::builder([roof] { return Models::patio_table(roof); }), true, false);
	tables->set_material_override(Models::farm_material(false)); // without snow, in which the parasol would vanish
	tables->set_meta("lawn", true);
	stand(this, tables, { x - 3.2f, 0, 7.2f });
}

void World::build_depot(const Entry &entry) {
	const Vector3 at = place_of(entry);
	MeshInstance3D *shelter = stand(this, Models::baked_mesh("depot", Models::fn_node(Models::depot), true, false), at);
	shelter->set_material_override(Models::farm_material(false)); // without snow, in which the word on its awning would vanish
	Pile *pile = add_pile(this, 5, 3, { 0.48f, 0.5f }, 0.38f, 120, at + Vector3(0, 0.14f, 0.1f));
	const Ref<Zone> zone = add_zone(this, "give", pile, entry.id(), at, { 2.6f, 1.6f });
	accept_each(zone, entry.kinds(), kDepotHoldsOfEach);
	stations[entry.id()] = dictionary_of({ { "pile", pile }, { "zone", zone } });
	player->blockers.emplace_back(from_above(at) + Models::under_depots_awning().position, Models::under_depots_awning().size);
	Models::set_pitch_deg(Models::label("DEPOT", 56, "ffffff"_c, at + Vector3(0, 2.54f, -0.43f), this, false, 12), -102); // flat on the awning, which hides all under it
}

void World::build_field(const Entry &entry) {
	const String id = entry.id(), crop = entry.crop();
	const Rect2 rect = entry.rect();
	lay_out_field(this, rect, entry.bed());
	CropField *field = stand(this, memnew(CropField), {});
	field->setup(crop, rect);
	crop_fields[id] = field;

	const Vector2 place = entry.pallet();
	stand(this, Models::baked_mesh("pallet", Models::fn_node(Models::pallet), true, false), on_ground(place));
	Pile *pallet = add_pile(this, 3, 3, { 0.7f, 0.62f }, Item::height_of(crop), 45, on_ground(place, 0.18f));
	add_zone(this, "take", pallet, id, on_ground(place), { 3.2f, 2.8f })->makes = crop;
	stations[id] = dictionary_of({ { "field", field }, { "pallet", pallet } });
}

void World::build_truck(const Entry &entry) {
	TruckDepot *depot = memnew(TruckDepot);
	depot->id = entry.id();
	open_dock(this, depot, place_of(entry).x, "TRUCK");
	depot->cash_tile->set_global_position(cash_place(entry));
	stations[depot->id] = depot;
	depots.push_back(depot);
	if (!first_depot)
		first_depot = depot;
	own->lay_road(place_of(entry).x, kTruckRoad, dim(dirt_color(), 0.9f));
}

// First from the depot to the factory, then from there to its dock if it has one; the levels after that make them fast.
void World::build_belts(const Entry &entry, int level) {
	const String factory_id = entry.factory();
	const Machine *factory = station<Machine>(factory_id);
	const TruckDepot *dock = station<TruckDepot>(factory_id + String("_dock"));
	const Ref<Zone> depot = zone_of_depot(this, entry.depot());
	if (!factory || depot.is_null()) // only in a damaged save
		return;
	Array belts = read_array(stations, entry.id());
	stations[entry.id()] = belts;

	if (level == 1) {
		const float x = factory->in_zone->pos.x;
		Conveyor *belt = new_belt({ { depot->pos.x + 1.4f, -4.4f }, { x, -4.4f }, { x, -5.9f } }, depot->pile, factory->in_zone, factory->recipe.keys());
		belt->force_after = 1;
		belts.push_back(stand(this, belt, {}));
	} else if (level == 2 && dock) {
		const float x = factory->out_zone->pos.x;
		Conveyor *belt = new_belt({ { x, -6 }, { x, 3.1f } }, factory->output, dock->zone, Array::make(factory->product));
		belt->height = kRaisedBelt;
		belts.push_back(stand(this, belt, {}));
	} else {
		for (int i = 0; i < belts.size(); i++)
			live_in<Conveyor>(belts[i])->speed = kFastBelt;
		if (Conveyor *kitchen_belt = station<Conveyor>(factory_id + String("_kitchen_belt")))
			kitchen_belt->speed = kFastBelt;
	}
}

void World::_supply_van(const Entry &entry, int van_level) {
	level_van(this, stations[entry.id()], "van", zone_of_depot(this, entry.id()), entry.kinds(), van_level);
}

void World::_pantry_vans(const Entry &entry, int level) {
	const Dictionary vans = read_dictionary(stations, entry.id()), kinds_for = entry.machines();
	stations[entry.id()] = vans;
	const Array ids = kinds_for.keys();
	for (int i = 0; i < ids.size(); i++)
		if (Machine *machine = station<Machine>(ids[i])) {
			machine->make_room(kinds_for[ids[i]], SupplyVan::room(level));
			level_van(this, vans, ids[i], machine->in_zone, kinds_for[ids[i]], level);
		}
}

} // namespace godot
