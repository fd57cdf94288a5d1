#pragma once

#include "game/models/models.h"

#include <initializer_list>

namespace godot {

// What came to the farm later: honey, fruit, wool and all that is made of them, as goods, plants and premises.
class AddonModels : public RefCounted {
	GDCLASS(AddonModels, RefCounted)

public:
	// --- Parts (addon_models.cpp) ---
	static MeshInstance3D *torus(float inner_radius, float outer_radius, const Color &color, const Vector3 &position, Node3D *parent, int rings, int ring_segments);
	static Node3D *pivot(Node3D *parent, const Vector3 &position, float yaw);
	static MeshInstance3D *triangle(const Vector3 &a, const Vector3 &b, const Vector3 &c, const Color &color, Node3D *parent); // seen from both sides
	static void yard_fence(Node3D *parent, float back_z, float back_length, float half_width); // open at the front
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

	// Fruit made while it is up is a ball with a stem: for trees and shelves full of them.
	inline static bool simple_fruit = false;
	struct SimpleFruit { // up for a scope
		SimpleFruit() { simple_fruit = true; }
		~SimpleFruit() { simple_fruit = before; }
		const bool before = simple_fruit;
	};

	// --- Goods (addon_goods.cpp) ---
	static bool item(const String &kind, Node3D *root); // false, and nothing added, for a kind that isn't built here
	static void corn_sack(Node3D *parent);
	static void hay_bale(Node3D *parent);
	static void medicine_kit(Node3D *parent);
	static void honey_jar(Node3D *parent, const Vector3 &base, float radius, float height);
	static void twine_bands(Node3D *parent, const Vector3 &centre, const Vector2 &radii, std::initializer_list<float> offsets); // round a bundle that lies along x
	static void folded_blanket(Node3D *parent, const Vector3 &position, float yaw, float width, float thickness, float depth, const Color &body, const Color &stripe);
	static void fried_egg(Node3D *parent, const Vector3 &position, float size, float yaw);
	static void toast(Node3D *parent, const Vector3 &position, const Vector3 &rotation, float size);
	static void corn_cob(Node3D *parent, const Vector3 &position, const Vector3 &rotation, float size);

	// --- Field plants (addon_crops.cpp) ---
	static bool crop_plant(const String &kind, Node3D *node); // as item
	static void corn_plant(Node3D *node);
	static void hay_plant(Node3D *node);

protected:
	static void _bind_methods() {}
};

} // namespace godot
