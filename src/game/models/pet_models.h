#pragma once

#include "game/models/models.h"

#include <array>

namespace godot {

// The pets, and what the horse pulls and wears.
class PetModels : public RefCounted {
	GDCLASS(PetModels, RefCounted)

public:
	// --- Animals (pet_models.cpp) ---
	// Joints: "Body"; under it "FL", "FR", "HL" and "HR" with a "Low" each, "Neck/Head" and "Tail". Only the dog has "Neck/Head/Jaw".
	static Node3D *dog();
	static Node3D *horse();
	static Node3D *rigged(const String &key, const Callable &build); // a copy of its own, with one mesh per joint
	static Node3D *plain(const String &kind); // without joints: "dog", "cat", else the pig

	static Node3D *joint(const String &name, const Vector3 &position, Node3D *parent) { return Models::pivot(name, position, parent); }
	static MeshInstance3D *limb(const Vector3 &from, const Vector3 &to, float from_radius, float to_radius, const Color &color, Node3D *parent, int segments);

	// --- Cart and harness (pet_cart.cpp) ---
	struct CartRow {
		Vector2 size; // width and length
		float wheel_radius;
		Vector2i grid; // columns and rows of goods
	};
	static const std::array<CartRow, 4> &cart_rows(); // by level; carts begin at 1
	static const CartRow &cart_row(int level); // that of the nearest level that exists
	static float hitch(int level); // from the horse's origin back to the cart's
	static Node3D *cart(int level); // "Body", "WheelL", "WheelR", and "Bed", where the goods lie
	static Node3D *collar(); // hangs under the horse's "Neck"

	static void reset_statics();

protected:
	static void _bind_methods() {}
};

} // namespace godot
