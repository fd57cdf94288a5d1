#pragma once

#include "game/models/models.h"

#include <initializer_list>

namespace godot {

// Honey, fruit, wool and all that is made of them: the goods, the plants and the buildings.
class AddonModels : public RefCounted {
	GDCLASS(AddonModels, RefCounted)

public:
	// --- Parts (addon_models.cpp) ---
	static MeshInstance3D *torus(float inner_radius, float outer_radius, const Color &color, const Vector3 &position, Node3D *parent, int rings, int ring_segments);
	static Node3D *pivot(Node3D *parent, const Vector3 &position, float yaw);
	static MeshInstance3D *triangle(const Vector3 &a, const Vector3 &b, const Vector3 &c, const Color &color, Node3D *parent); // seen from both sides
	static void wicker_basket(Node3D *parent, const Vector3 &position, float top_radius, float bottom_radius, float height, int bands); // empty; stands 0.12 below its position
	static Node3D *lawn(float width, const Color &color); // a new yard with its hedge
	static void yard_fence(Node3D *parent, float back_z, float back_length, float half_width); // open at the front
	static Array points_before(const Array &spots, float distance); // each Vector3 moved towards the open front
	static Color hex_color(const String &text) { return Models::hex_color(text); }
	static void set_roll(Node3D *node, float radians) { Models::set_roll(node, radians); }

	// --- Fruit and wool (addon_models.cpp) ---
	static void fruit(Node3D *parent, const Vector3 &position, float size, const Color &color, bool with_leaf, int segments); // an apple
	static void orange_fruit(Node3D *parent, const Vector3 &centre, float radius, const Color &color, bool with_leaf, int segments);
	static void fruit_by_kind(const String &kind, Node3D *parent, const Vector3 &centre, float radius, int index, bool with_leaf, int segments); // "orange", else an apple
	static void fleece(Node3D *parent, const Vector3 &centre, const Vector3 &half_size, int puffs, int seed);
	static const Array &apple_reds(); // three Colors; fruit number i takes i mod 3
	static const Array &orange_tones();
	static Color wool_white() { return "f6f1e6"_c; }
	static Color wool_cream() { return "ebe3d2"_c; }
	static Color wool_bright() { return "fbf8f1"_c; }

	// While this is set, fruit is made as a ball with a stem: for trees and shelves full of it.
	inline static bool simple_fruit = false;
	struct SimpleFruit { // sets it for a scope
		SimpleFruit() { simple_fruit = true; }
		~SimpleFruit() { simple_fruit = before; }
		const bool before = simple_fruit;
	};

	// --- Goods (addon_goods.cpp) ---
	static void water(Node3D *parent);
	static void honey(Node3D *parent);
	static void apples(Node3D *parent);
	static void oranges(Node3D *parent);
	static void apple_juice(Node3D *parent);
	static void orange_juice(Node3D *parent);
	static void mixed_juice(Node3D *parent);
	static void wool(Node3D *parent);
	static void blanket(Node3D *parent);
	static void breakfast(Node3D *parent);
	static void corn_sack(Node3D *parent);
	static void hay_bale(Node3D *parent);
	static void medicine_kit(Node3D *parent);

	// What they are made of
	static void honey_jar(Node3D *parent, const Vector3 &base, float radius, float height);
	static void twine_bands(Node3D *parent, const Vector3 &centre, const Vector2 &radii, std::initializer_list<float> offsets); // round a bundle that lies along x
	static void folded_blanket(Node3D *parent, const Vector3 &position, float yaw, float width, float thickness, float depth, const Color &body, const Color &stripe);
	static void fried_egg(Node3D *parent, const Vector3 &position, float size, float yaw);
	static void toast(Node3D *parent, const Vector3 &position, const Vector3 &rotation, float size);
	static void corn_cob(Node3D *parent, const Vector3 &position, const Vector3 &rotation, float size);

	// --- Field plants (addon_crops.cpp) ---
	static bool crop_plant(const String &kind, Node3D *node); // false, and nothing added, for a kind that isn't built here
	static void corn_plant(Node3D *node);
	static void hay_plant(Node3D *node);

	// --- Troughs (feed_troughs.cpp) ---
	static Node3D *feed_trough(const String &feed); // empty, 1.6 long along x: a feeder for "corn", else a manger

	// --- Bees (apiary.cpp) ---
	static const Array &hive_spots(); // six Vector3, in the yard
	static const Array &hive_colors();
	static Array hive_points() { return points_before(hive_spots(), 0.5f); } // where the beekeeper stands
	static Node3D *honey_house();
	static void hive(Node3D *parent, const Vector3 &position, const Color &color, int supers, float yaw);
	static void lavender(Node3D *parent, const Vector3 &position, float scale);
	static void flower_patch(Node3D *parent, const Vector3 &position, int seed);
	static void skep(Node3D *parent, const Vector3 &position);

	// --- Orchards (orchard.cpp); the product is "apple" or "orange" ---
	static const Array &tree_spots(); // four Vector3, in the yard
	static Array tree_points() { return points_before(tree_spots(), 0.5f); } // where the picker stands
	static Node3D *orchard_house(const String &product);
	static void fruit_tree(Node3D *parent, const Vector3 &position, const String &product, int seed, float height);
	static void ladder(Node3D *parent, const Vector3 &foot, const Vector3 &top);
	static void bushel_basket(Node3D *parent, const Vector3 &position, float top_radius, float bottom_radius, float height, const String &product); // a wicker_basket, heaped
	static void place_good(Node3D *parent, const Vector3 &position, float yaw, const String &kind, float scale); // with simple fruit

	// --- Sheep (sheep_shed.cpp) ---
	static Node3D *wool_house();
	static void wool_sack(Node3D *parent, const Vector3 &position);

	// --- Animals (addon_animals.cpp); they look along -z ---
	static Node3D *bee(); // "WingL", "WingR"
	static void bee_body(Node3D *parent);
	static Node3D *sheep(bool shorn); // "Leg0" to "Leg3", "Tail", "Head"

	// --- Farm hands (addon_hands.cpp); a prop's origin is where it is held or worn ---
	static Dictionary beekeeper_look();
	static Dictionary orchard_hand_look();
	static Dictionary shepherd_look();
	static Node3D *honey_frame();
	static Node3D *fruit_basket(const String &product);
	static Node3D *wool_bundle();
	static Node3D *smoker();
	static Node3D *shears();
	static Node3D *veil_hat();

	// --- Workshops (addon_workshops.cpp): what stands in front of them, and their emblems ---
	static void juice_workshop(Node3D *parent, const Color &trim);
	static void blanket_workshop(Node3D *parent, const Color &trim);
	static void breakfast_workshop(Node3D *parent, const Color &trim);
	static void juice_press(Node3D *parent, const Vector3 &position);
	static void spinning_wheel(Node3D *parent, const Vector3 &position);
	static void menu_board(Node3D *parent, const Vector3 &position);

	// --- The diner (diner_models.cpp) ---
	static Node3D *diner_table(); // its top is at 0.74
	static Node3D *diner_tip();

	// --- The pharmacy (pharmacy.cpp) ---
	static Node3D *pharmacy(); // has a "NightGlow": see ServiceModels::bake_shop
	static Dictionary pharmacist_look();

protected:
	static void _bind_methods() {}
};

} // namespace godot
