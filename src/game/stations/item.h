#pragma once

#include "game/stations/pile.h"

namespace godot {

// A good or a piece of money, with its model. Whatever uses it up frees it.
class Item : public ItemCore {
	GDCLASS(Item, ItemCore)

public:
	static Item *spawn(const String &kind, const Vector3 &pos); // into the farm, at a point of the world
	static void fill(PileCore *pile, const String &kind, int n, int room = 0); // up to `n` new ones, until it is full and holds `room`
	static Item *create(const String &kind); // outside the tree

	static bool is_money(const String &kind);
	struct Live { // a good on its own legs
		const char *kind;
		float rig_scale;
		float speed, leg_rate, leg_swing; // its gait
		Pile::Layout tray, pen; // how it stands in front of its house, and of a machine
	};
	static const Live *live(const String &kind); // null for a good that only lies there
	static bool is_live(const String &kind) { return live(kind); }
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
