#include "game/management/raiders.h"

#include "game/models/models.h"
#include "game/people/player.h"
#include "game/stations/item.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/color.h"
#include "support/joints.h"
#include "support/maths.h"

#include <algorithm>

namespace godot::raiders {

Label3D *mark(Node *parent) {
	return Models::label("!", 110, "ff5252"_c, {}, parent, true, 20);
}

void bob_mark(Label3D *mark, const Node3D *raider, float height, double angle, bool shown) {
	mark->set_position(raider->get_position() + Vector3(0, height + 0.1f * wave(angle), 0));
	mark->set_visible(shown);
}

bool meets_farmer(const World *world, const Vector3 &at) {
	return world->player && ground_distance(world->player->get_position(), at) < 1.7f;
}

void trot(Node3D *animal, const Vector3 &way, float speed, float hop, float dt) {
	animal->set_position(animal->get_position() + way.limit_length(speed * dt));
	animal->set_rotation({ 0, turned(animal->get_rotation().y, yaw_along(way), eased(10, dt)), 0 });
	lift(Object::cast_to<Node3D>(animal->get_child(0)), hop);
}

Producer *fullest_house(const World *world, const std::function<bool(const Producer *)> &suits) {
	Producer *fullest = nullptr;
	for (Producer *house : world->producers)
		if (house->zone->active && suits(house) && (!fullest || house->tray->count() > fullest->tray->count()))
			fullest = house;
	return fullest;
}

bool snatch(Producer *house, const Vector3 &to) {
	Item *good = house && house->zone->active ? Object::cast_to<Item>(house->tray->take()) : nullptr;
	if (good)
		good->vanish_at(to, 0.25f);
	return good;
}

void give_back(Producer *house, int goods, const Vector3 &from) {
	for (; house && goods > 0 && !house->tray->is_full(); goods--)
		house->tray->add(Item::spawn(house->kind, from), 0.4f);
}

} // namespace godot::raiders
