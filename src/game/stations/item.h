#pragma once

#include "cores/farm_items.h"

namespace godot {

// A good or a piece of money, with its model. Whoever uses it up frees it.
class Item : public ItemCore {
	GDCLASS(Item, ItemCore)

public:
	static Item *spawn(const String &kind, const Vector3 &pos); // into the farm, at a point of the world
	static void fill(PileCore *pile, const String &kind, int n, int room = 0); // new ones, until it is full and holds `room` at least
	static Item *create(const String &kind); // outside the tree

	static bool is_money(const String &kind);
	static bool is_live(const String &kind); // walks on its own legs
	static float height_of(const String &kind); // in a stack
	static MeshInstance3D *model_of(const String &kind); // a new node that shows the baked mesh

	void vanish_at(const Vector3 &pos, float seconds); // flies there and is freed
	void _show_rig(bool on);

protected:
	static void _bind_methods();

private:
	void build_rig();

	Node3D *rig = nullptr; // of a live good, from its first step on
};

} // namespace godot
