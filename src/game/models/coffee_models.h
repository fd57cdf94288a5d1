#pragma once

#include "game/models/models.h"

namespace godot {

// Everything about coffee: the yard where it grows, its goods, and the coffee house.
class CoffeeModels : public RefCounted {
	GDCLASS(CoffeeModels, RefCounted)

public:
	// --- Goods (coffee_goods.cpp) ---
	static void bean_sack(Node3D *parent);
	static void coffee_crate(Node3D *parent);
	static void bean(Node3D *parent, const Vector3 &position, float size, float yaw, const Color &color);

	// --- Where the beans grow (coffee_yard.cpp) ---
	static Node3D *bean_house();
	static void bush(Node3D *parent, const Vector3 &position, int seed, float height);
	static void drying_rack(Node3D *parent, const Vector3 &position, float width, float depth, bool dried);
	static void basket(Node3D *parent, const Vector3 &grip, float top_radius, float bottom_radius, float height); // stands 0.12 below its grip
	static const Array &bush_spots(); // of Vector3, in the yard
	static Array bush_points(); // where the picker stands, one in front of each bush
	static Node3D *bean_basket(); // on the picker's back
	static Dictionary picker_look();

	// --- The roastery (addon_workshops.cpp) ---
	static void roastery(Node3D *parent, const Color &trim);

	// --- The coffee house (coffee_house.cpp) ---
	static Node3D *floor(float width, float depth); // the terrace with its pergola
	static Node3D *kiosk();
	static Node3D *table(bool with_hookah, bool with_backgammon);
	static Vector3 smoke_spot() { return { 0.45f, 0.78f, 0.42f }; } // over the hookah of a table
	static void hookah(Node3D *parent, const Vector3 &position, const Color &vase);
	static void backgammon(Node3D *parent, const Vector3 &position, float yaw);
	static void add_glass(Node3D *parent, const Vector3 &point); // tea; its saucer stands on the point
	static void add_coffee_cup(Node3D *parent, const Vector3 &point);
	static Node3D *tray(bool coffee); // the waiter's, with tea otherwise
	static Node3D *stock_stand();
	static Dictionary qahwagi_look();

	// --- Colours ---
	static const Array &leaf_colors(); // three
	static const Array &cherry_colors(); // four, the last one unripe
	static Color bean_color() { return "4e2c17"_c; }
	static Color kraft_color() { return "b48a5a"_c; }
	static Color brass_color() { return "d4a640"_c; }

protected:
	static void _bind_methods() {}
};

} // namespace godot
