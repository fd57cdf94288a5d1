#include "game/stations/item.h"

#include "game/models/models.h"
#include "game/stations/producer.h"
#include "game/world/farm_now.h"
#include "support/timer.h"

namespace godot {

namespace {

// clang-format off
const Item::Live kLive[] = {
	{ "calf", 0.36f, 2.4f, 11, 0.45f, { 3, 4, { 0.72f, 0.36f }, 6, true }, { 1, 3, { 0, 0.45f },    3, true } },
	{ "hen",  0.58f, 2.2f, 18, 0.7f,  { 4, 4, { 0.5f, 0.36f },  8, true }, { 2, 3, { 0.45f, 0.4f }, 6, true } },
};
// clang-format on

} // namespace

void Item::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_show_rig", "on"), &Item::_show_rig);
}

// --- Kinds

bool Item::is_money(const String &kind) {
	return Models::money_heights().has(kind);
}

const Item::Live *Item::live(const String &kind) {
	for (const Live &good : kLive)
		if (kind == good.kind)
			return &good;
	return nullptr;
}

float Item::height_of(const String &kind) {
	return (is_money(kind) ? Models::money_heights() : Models::item_heights()).get(kind, 0.3);
}

MeshInstance3D *Item::model_of(const String &kind) {
	if (is_money(kind))
		return Models::baked_mesh("money_" + kind, Models::builder([kind] { return Models::money(kind); }), false, false);
	return Models::baked_mesh("item_" + kind, Models::builder([kind] { return Models::item(kind); }), false, false);
}

// --- A good's life

Item *Item::create(const String &kind) {
	Item *item = memnew(Item);
	item->kind = kind;
	item->height = height_of(kind);
	item->mesh_node = model_of(kind);
	item->add_child(item->mesh_node);
	item->set_as_top_level(true);
	if (const Live *good = live(kind)) {
		item->animal = true;
		item->core_gait(good->speed, good->leg_rate, good->leg_swing);
	}
	return item;
}

Item *Item::spawn(const String &kind, const Vector3 &pos) {
	Item *item = create(kind);
	if (!is_money(kind))
		FarmNow::count_flow("made:" + kind, 1);
	ERR_FAIL_NULL_V_MSG(FarmNow::items_root, item, "Item::spawn with no World items root");
	FarmNow::add_loose(item);
	item->place(pos);
	return item;
}

void Item::fill(PileCore *pile, const String &kind, int n, int room) {
	for (; n > 0 && (!pile->is_full() || pile->count() < room); n--)
		pile->add(spawn(kind, pile->slot_global(pile->count())), 0.05f);
}

void Item::vanish_at(const Vector3 &pos, float seconds) {
	fly_to(pos, seconds);
	after(this, seconds, [this] { queue_free(); });
}

// --- Live goods

void Item::_show_rig(bool on) {
	if (on && !rig)
		build_rig();
	if (rig)
		rig->set_visible(on);
	rig_shown(on);
	mesh_node->set_visible(!on && !is_batched());
}

void Item::build_rig() {
	const Live *good = live(kind);
	ERR_FAIL_NULL(good);
	Node3D *figure = Models::animal_crowd("rig_" + kind, Producer::animal_builder(kind));
	rig = Models::pivot(this, Vector3(), Vector3(0, Math_PI / 2, 0)); // a good's front is its -x side
	rig->set_scale(Vector3(1, 1, 1) * good->rig_scale);
	rig->add_child(figure);

	Array legs;
	for (int i = 0; i < figure->get_child_count(); i++)
		if (String(figure->get_child(i)->get_name()).begins_with("Leg"))
			legs.append(figure->get_child(i));
	core_legs(legs);
}

} // namespace godot
