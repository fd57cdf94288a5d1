// The farmer works by standing somewhere: in a field, in a zone, on a price tile.

#include "game/world/world_own.h"

#include "game/economy/tutorial.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/sound/sfx.h"
#include "game/stations/crop_field.h"
#include "game/stations/item.h"
#include "game/world/unlock_tile.h"
#include "game/world/zone.h"
#include "support/lasting.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kSickleAhead = 0.35f, kSickleReach = 0.8f;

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

// --- Zones: one good each, a pass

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
		if (world->tutorial && zone->group.begins_with(WORD("stall_")))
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

// For a farmer who didn't choose to stand on a tile: he was put there, or it came to be under him. It asks for nothing
// until he has left its square.
void World::Own::hold_off_tiles(const Vector3 &at) {
	step_lock = at;
}

void World::_tile_step(const Vector3 &p, float dt) {
	const std::vector<UnlockTile *> &all = own->all_tiles();
	const int index = Quorvel::square_at(own->tile_squares, p);
	UnlockTile *tile = index >= 0 ? all[index] : nullptr;
	if (UnlockTile *before = own->cur_tile.get(); before && before != tile)
		before->on_leave();
	own->cur_tile = tile;

	if (own->step_lock && std::ranges::none_of(all, [&](const UnlockTile *one) { return one->covers(p) && one->covers(*own->step_lock); }))
		own->step_lock.reset();
	if (!tile)
		return;
	tile->set_held(own->step_lock && tile->covers(*own->step_lock));
	if (!tile->held)
		tile->on_stand(this, dt);
}

} // namespace godot
