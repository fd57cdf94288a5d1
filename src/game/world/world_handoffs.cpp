// The farmer works by standing somewhere: in a field, in a zone, on a price tile.

#include "game/world/world.h"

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
std::vector<World::Field> &World::_fields() {
	if (int64_t(field_cache.size()) < crop_fields.size()) {
		const Array all = crop_fields.values();
		for (int i = int(field_cache.size()); i < all.size(); i++)
			field_cache.push_back({ live_in<CropField>(all[i]), 0 });
	}
	return field_cache;
}

void World::_harvest(const Vector3 &p) {
	StackCore *stack = player->stack;
	for (Field &field : _fields()) {
		if (!field.crop->contains(p) || stack->is_full())
			continue;
		const Vector3 ahead = -player->model->get_global_transform().basis.get_column(2).normalized();
		field.picks += field.crop->collect_at(p + ahead * kSickleAhead, kSickleReach);
		for (; field.picks >= kPlantsAGood && !stack->is_full(); field.picks -= kPlantsAGood) {
			stack->add(Item::spawn(field.crop->kind, p + Vector3(0, 0.4f, 0)));
			Sfx::instance->play(WORD("item_pick"));
		}
	}
}

// --- Zones: one good each, a pass

void World::_hand_off(const Vector3 &p) {
	if (!player->stack->is_full())
		stack_warned = false;
	for (int i = 0; i < zones.size(); i++) {
		Zone *zone = Object::cast_to<Zone>(zones[i]);
		if (!zone->active || !zone->pile || !zone->has_point(p))
			continue;
		if (zone->mode == WORD("take"))
			_pick_from(zone);
		else
			_drop_into(zone);
	}
}

void World::_pick_from(Zone *zone) {
	if (zone->pile->count() == 0)
		return;
	if (!player->stack->is_full()) {
		player->stack->add(zone->pile->take());
		Sfx::instance->play(WORD("item_pick"));
	} else if (!stack_warned) {
		stack_warned = true;
		Sfx::instance->play(WORD("stack_full"));
	}
}

void World::_drop_into(Zone *zone) {
	if (player->stack->count() == 0)
		return;
	const Array kinds = zone->accepts.keys();
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		if (zone->room(kind) <= 0 || !player->stack->has_kind(kind))
			continue;
		zone->pile->add(player->stack->take(kind), 0.25f);
		Sfx::instance->play(WORD("item_drop"));
		if (tutorial && zone->group.begins_with(WORD("stall_")))
			tutorial->note(WORD("give"));
		return;
	}
}

// --- Price tiles

const std::vector<UnlockTile *> &World::_tiles() {
	if (int64_t(tile_cache.size()) != tiles.size() || tile_squares.size() != tiles.size()) {
		const Array all = tiles.values();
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
void World::_hold_off_tiles(const Vector3 &at) {
	step_lock = at;
}

void World::_tile_step(const Vector3 &p, float dt) {
	const std::vector<UnlockTile *> &all = _tiles();
	const int index = Quorvel::square_at(tile_squares, p);
	UnlockTile *tile = index >= 0 ? all[index] : nullptr;
	if (UnlockTile *before = cur_tile.get(); before && before != tile)
		before->on_leave();
	cur_tile = tile;

	if (step_lock && std::ranges::none_of(all, [&](const UnlockTile *one) { return one->covers(p) && one->covers(*step_lock); }))
		step_lock.reset();
	if (!tile)
		return;
	tile->set_held(step_lock && tile->covers(*step_lock));
	if (!tile->held)
		tile->on_stand(this, dt);
}

} // namespace godot
