#pragma once

#include "game/models/models.h"

namespace godot {

// The symbols of boosts, tools and rewards, made to be seen as small icons from -z. The farmer wears some of them.
class IconModels : public RefCounted {
	GDCLASS(IconModels, RefCounted)

public:
	// --- Symbols (icon_models.cpp) ---
	static Node3D *shoe(int side); // -1 is the left one, 1 the right
	static Node3D *turbo_shoes();
	static Node3D *cash_bag();
	static Node3D *heart(const Color &color, float size);
	static Node3D *happy_hen();
	static Node3D *backpack(); // as it is worn, its straps towards -z
	static Node3D *backpack_icon();
	static Node3D *goods_stack();
	static Node3D *trophy();
	static Node3D *bank();
	static MeshInstance3D *star(float outer, float inner, float thickness, const Color &color);
	static void coin(Node3D *parent, const Vector3 &position, float tilt);
	static Color gold_color() { return "ffc63a"_c; }

	// --- Gifts (icon_gifts.cpp) ---
	static Node3D *gift(int tier, const String &item); // tiers 1 to 5: a crate, a box and three chests
	static float wooden_crate(Node3D *parent, const Color &tint); // these three return the height of their top
	static float gift_box(Node3D *parent, const Color &tint);
	static float chest(Node3D *parent, int tier, const Color &tint);
	static const Dictionary &item_tints(); // good: Color
	static AABB bounds(const Node *node, const Transform3D &above); // of all its meshes; works outside the tree too

protected:
	static void _bind_methods() {}
};

} // namespace godot
