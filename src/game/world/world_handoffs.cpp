// The farmer works by standing somewhere: in a field, in a zone, on a price tile.

#include "game/world/world_own.h"

#include "game/economy/tutorial.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/sound/sfx.h"
#include "game/stations/cash_tile.h"
#include "game/stations/crop_field.h"
#include "game/stations/item.h"
#include "game/world/unlock_tile.h"
#include "game/world/zone.h"
#include "support/lasting.h"
#include "support/maths.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kSickleAhead = 0.35f, kSickleReach = 0.8f;
constexpr float kCashTile = 2; // metres a side

// A farmer who stands at one came for it, even where the frame of a price tile reaches under it.
bool has_tray_or_cash(const World &farm, const Vector3 &p) {
	for (int i = 0; i < farm.zones.size(); i++)
		if (const Zone *zone = Object::cast_to<Zone>(farm.zones[i]); zone->active && zone->has_point(p))
			return true;
	for (int i = 0; i < farm.cash_tiles.size(); i++)
		if (const CashTile *cash = live_in<CashTile>(farm.cash_tiles[i]); cash && rect_around(cash->get_global_position(), { kCashTile, kCashTile }).has_point(from_above(p)))
			return true;
	return false;
}

} // namespace

// Fields are only ever added.
std::vector<World::Own::Field> &World::Own::all_fields() {
	if (int64_t(field_cache.size()) < world->crop_fields.size()) {
		const Array all = world->crop_fields.values();
		for (int i = int(field_cache.size()); i < all.size(); i++)
			field_cache.push_back({ live_in<CropField>(all[i]), 0 });
	}
	return field_cache;
}

void World::Own::harvest(const Vector3 &p) {
	StackCore *stack = world->player->stack;
	for (Field &field : all_fields()) {
		if (!field.crop->contains(p) || stack->is_full())
			continue;
		const Vector3 ahead = -world->player->model->get_global_transform().basis.get_column(2).normalized();
		field.picks += field.crop->collect_at(p + ahead * kSickleAhead, kSickleReach);
		for (; field.picks >= CropField::kPlantsAGood && !stack->is_full(); field.picks -= CropField::kPlantsAGood) {
			stack->add(Item::spawn(field.crop->kind, p + Vector3(0, 0.4f, 0)));
			Sfx::instance->play(WORD("item_pick"));
		}
	}
}

// --- Zones: one good each per pass

void World::_hand_off(const Vector3 &p) {
	if (!player->stack->is_full())
		own->stack_warned = false;
	for (int i = 0; i < zones.size(); i++) {
		Zone *zone = Object::cast_to<Zone>(zones[i]);
		if (!zone->active || !zone->pile || !zone->has_point(p))
			continue;
		if (zone->mode == WORD("take"))
			own->pick_from(zone);
		else
			own->drop_into(zone);
	}
}

void World::Own::pick_from(Zone *zone) {
	if (zone->pile->count() == 0)
		return;
	if (!world->player->stack->is_full()) {
		world->player->stack->add(zone->pile->take());
		Sfx::instance->play(WORD("item_pick"));
	} else if (!stack_warned) {
		stack_warned = true;
		Sfx::instance->play(WORD("stack_full"));
	}
}

void World::Own::drop_into(Zone *zone) {
	if (world->player->stack->count() == 0)
		return;
	const Array kinds = zone->accepts.keys();
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		if (zone->room(kind) <= 0 || !world->player->stack->has_kind(kind))
			continue;
		zone->pile->add(world->player->stack->take(kind), 0.25f);
		Sfx::instance->play(WORD("item_drop"));
		if (world->tutorial)
			world->tutorial->note(WORD("give"));
		return;
	}
}

// --- Price tiles

const std::vector<UnlockTile *> &World::Own::all_tiles() {
	if (int64_t(tile_cache.size()) != world->tiles.size() || tile_squares.size() != world->tiles.size()) {
		const Array all = world->tiles.values();
		tile_cache.clear();
		tile_squares.clear();
		for (int i = 0; i < all.size(); i++) {
			UnlockTile *tile = live_in<UnlockTile>(all[i]);
			tile_cache.push_back(tile);
			tile_squares.append(Vector3(tile->get_position().x, tile->half(), tile->get_position().z));
		}
	}
	return tile_cache;
}

UnlockTile *World::Own::tile_at(const Vector3 &p) {
	const std::vector<UnlockTile *> &all = all_tiles();
	const int index = Quorvel::square_at(tile_squares, p);
	return index < 0 || has_tray_or_cash(*world, p) ? nullptr : all[index];
}

// For a farmer who didn't choose to stand on a tile: he was put there, or it appeared under him. It takes nothing until he
// has stepped off it.
void World::Own::hold_off_tiles(const Vector3 &at) {
	step_lock = at;
}

// For a tile that appears, or that goes and may uncover another
void World::Own::hold_off_under_foot(const UnlockTile *tile) {
	if (const Vector3 p = world->player->get_position(); tile_at(p) == tile)
		hold_off_tiles(p);
}

// The words of the tile on which the farmer stands, or else of the nearest, are drawn over all others.
void World::Own::point_out_tile(const Vector3 &p) {
	UnlockTile *nearest = cur_tile.get();
	if (const std::vector<UnlockTile *> &all = all_tiles(); !nearest && !all.empty()) {
		const Vector3 *squares = tile_squares.ptr();
		const auto distance = [&](const Vector3 &square) { return Vector2(square.x - p.x, square.z - p.z).length_squared(); };
		nearest = all[std::ranges::min_element(squares, squares + all.size(), {}, distance) - squares];
	}
	UnlockTile *before = near_tile.get();
	if (nearest == before)
		return;
	if (before)
		before->set_near(false);
	if (nearest)
		nearest->set_near(true);
	near_tile = nearest;
}

void World::_tile_step(const Vector3 &p, float dt) {
	UnlockTile *tile = own->tile_at(p);
	if (UnlockTile *before = own->cur_tile.get(); before && before != tile)
		before->on_leave();
	own->cur_tile = tile;
	own->point_out_tile(p);

	if (own->step_lock && (!tile || tile != own->tile_at(*own->step_lock)))
		own->step_lock.reset();
	if (!tile)
		return;
	tile->set_held(own->step_lock.has_value());
	if (!tile->is_held())
		tile->on_stand(this, dt);
}

} // namespace godot
