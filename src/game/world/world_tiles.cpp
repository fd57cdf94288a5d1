// How offers show on the ground: price tiles, signs on land that opens later, and the outlines of free building sites.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/economy/rewards.h"
#include "game/management/farm_security.h"
#include "game/models/canteen_models.h"
#include "game/models/home_models.h"
#include "game/models/models.h"
#include "game/people/player.h"
#include "game/stations/ahwa.h"
#include "game/stations/machine.h"
#include "game/world/unlock_tile.h"
#include "game/world/world_own.h"
#include "support/color.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>

namespace godot {

namespace {

// clang-format off
// Upgrades that are called the same at every level
struct Wording { const char *kind, *text; };
constexpr Wording kFixedTexts[] = {
	{ "waterman", "WATER WORKER +1" },
	{ "workers",  "MORE WORKERS" },
	{ "tables",   "MORE TABLES" },
	{ "qahwagi",  "FASTER QAHWAGI" },
};
// clang-format on

constexpr char kHelperIsTheLimit[] = "\nHELPER IS THE LIMIT";

Node3D *new_lock_sign(const String &title, int opens_at) {
	Node3D *sign = memnew(Node3D);
	Models::box({ 5, 0.12f, 5 }, "8d9a86"_c, { 0, 0.06f, 0 }, sign, false);
	Models::box({ 4.4f, 0.13f, 4.4f }, "b7c2ae"_c, { 0, 0.07f, 0 }, sign, false);
	Label3D *name = Models::label(title, 40, "ffffff"_c, { 0, 1.75f, 0 }, sign, true, 12);
	Label3D *level = Models::label(vformat("OPENS AT LEVEL %d", opens_at), 44, "ffd54f"_c, { 0, 1.75f, 0 }, sign, true, 12);
	name->set_vertical_alignment(VERTICAL_ALIGNMENT_BOTTOM); // so that they never overlap, however steeply they are seen
	level->set_vertical_alignment(VERTICAL_ALIGNMENT_TOP);
	for (Label3D *line : { name, level })
		line->set_visibility_range_end(0);
	return sign;
}

// Round the origin. All sites are of one size, so one mesh serves them all.
Node3D *site_outline(const Vector2 &size) {
	const Color strip = dim(World::dirt_color(), 0.9f);
	const Vector2 half = size / 2;
	Node3D *outline = memnew(Node3D);
	for (float side : { -1.0f, 1.0f }) {
		Models::box({ size.x, 0.03f, 0.22f }, strip, { 0, 0.02f, side * half.y }, outline, false);
		Models::box({ 0.22f, 0.03f, size.y }, strip, { side * half.x, 0.02f, 0 }, outline, false);
		for (float z : { -half.y, half.y })
			Models::box({ 0.16f, 0.5f, 0.16f }, "8d6e4a"_c, { side * half.x, 0.25f, z }, outline, false);
	}
	return outline;
}

} // namespace

UnlockTile *World::tile_of(const String &id) const {
	return live_in<UnlockTile>(tiles.get(id, Variant()));
}

// The first one is where the building will be. But a depot is so near to a kitchen that a farmer feeding the kitchen would pay.
Vector3 World::tile_place(const Entry &entry) const {
	const bool in_front = level_of(entry.id()) > 0 || entry.kind() == WORD("depot");
	return on_ground(in_front ? entry.pad() : entry.pos());
}

bool World::Own::waits_for_helper(const UnlockTile *tile) {
	return tile->title.ends_with(kHelperIsTheLimit);
}

void World::_make_tile(const Entry &entry, int64_t price) {
	const String id = entry.id();
	const int level = level_of(id);
	UnlockTile *tile = memnew(UnlockTile);
	tile->setup(entry, level, price, tile_text(entry, level), read_int64(paid, id));
	tile->set_position(tile_place(entry));
	add_child(tile);
	tile->connect("completed", Callable(this, "_on_tile_done"));
	tiles[id] = tile;
	own->tile_cache.clear();
	own->hold_off_under_foot(tile);
}

void World::drop_tile(const String &id) {
	if (UnlockTile *tile = tile_of(id)) {
		own->hold_off_under_foot(tile);
		if (tile->paid > 0)
			paid[id] = tile->paid;
		tile->queue_free();
	}
	if (tiles.erase(id))
		own->tile_cache.clear();
}

// Gives back what was paid into a tile that has been dropped, as far as it is more than `keep`.
void World::Own::refund(const String &id, int64_t keep) {
	if (const int64_t surplus = read_int64(world->paid, id) - keep; surplus > 0) {
		world->paid[id] = keep;
		world->gain(surplus, above_farmer(world, 3));
	}
}

// What the level after `level` gives
String World::tile_text(const Entry &entry, int level) const {
	const String kind = entry.kind(), title = entry.title();
	if (level == 0)
		return title;
	for (const Wording &row : kFixedTexts)
		if (kind == row.kind)
			return row.text;

	const int next = level + 1;
	const bool faster = Machine::next_perk(level) == "SPEED";
	if (kind == "producer")
		return vformat("%s LV%d", read_text(animal_titles(), entry.product()), next);
	if (kind == "stall")
		return vformat("PRICES LV%d", next);
	if (kind == "machine" && faster)
		return vformat("SPEED LV%d", next);
	if (kind == "machine")
		return vformat("BIGGER INPUT LV%d%s", next, _hauler_for_sale(entry.id()) ? kHelperIsTheLimit : "");
	if (kind == "factory" || kind == "restaurant")
		return vformat("%s LV%d\n%s", title, next, faster ? "SPEED UP" : "BIGGER INPUT");
	if (kind == "crew" || kind == "hauler" || kind == "waiter")
		return vformat("%s +1", title);
	if (kind == "guards")
		return vformat("GUARD %d/%d", security->guards_hired, security->guard_capacity());
	if (kind == "belt") {
		const bool has_dock = Entry::of(entry.factory()).kind() == "factory";
		return has_dock && level == 1 ? "TRUCK BELT" : "FAST BELTS";
	}
	if (kind == "depot")
		return level == 1 ? String("SUPPLY TRUCK") : vformat("SUPPLY LV%d", level); // the van came one level later
	if (kind == "pantry")
		return vformat("SUPPLY LV%d", next);
	if (kind == "homes")
		return HomeModels::bunk_count(next) > HomeModels::bunk_count(level) ? "MORE BEDS" : "COMFIER HOMES";
	if (kind == "canteen")
		return CanteenModels::tables(next) > CanteenModels::tables(level) ? "MORE SEATS" : "BETTER FOOD";
	if (kind == "ahwa")
		return Ahwa::tables(next) > Ahwa::tables(level) ? "MORE SEATS" : "BETTER COFFEE";
	return vformat("%s LV%d", title, next);
}

bool World::_hauler_for_sale(const String &machine) const {
	for (const Entry &entry : Entry::all()) {
		if (entry.dst() == machine && entry.kind() == WORD("hauler") && next_cost(entry) > 0)
			return true;
	}
	return false;
}

void World::_lock_sign(const Entry &entry, bool show) {
	const Variant id = entry.id();
	Node3D *sign = live_in<Node3D>(own->lock_signs.get(id, Variant()));
	if (show && !sign) {
		sign = new_lock_sign(entry.title(), FarmData::land_level(id));
		sign->set_position(on_ground(entry.pos()));
		add_child(sign);
		own->lock_signs[id] = sign;
	} else if (!show && sign) {
		sign->queue_free();
		own->lock_signs.erase(id);
	}
}

void World::_mark_free_sites() {
	const Array free = own->free_site_rects();
	if (own->site_marks && free == own->marked_sites)
		return;
	own->marked_sites = free;
	if (own->site_marks)
		own->site_marks->queue_free();
	own->site_marks = memnew(Node3D);
	for (int i = 0; i < free.size(); i++) {
		const Rect2 site = free[i];
		MeshInstance3D *outline = Models::baked_mesh("site_outline", Models::builder([site] { return site_outline(site.size); }), false, false);
		outline->set_position(on_ground(site.get_center()));
		own->site_marks->add_child(outline);
	}
	add_child(own->site_marks);
}

} // namespace godot
