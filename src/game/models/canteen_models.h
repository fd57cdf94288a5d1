#pragma once

#include "game/models/models.h"

#include <algorithm>
#include <array>

namespace godot {

// The staff canteen: its hall at each level, and where people sit and cook in it. The hall is open towards +z.
class CanteenModels : public RefCounted {
	GDCLASS(CanteenModels, RefCounted)

public:
	// --- Places, in the hall's space ---
	static constexpr int kMostTables = 4, kSeatsPerTable = 6;
	static int tables(int level) { return std::min(kMostTables, level + 1); }
	static std::array<Vector2, kMostTables> table_spots() { return { { { -1.75f, -0.1f }, { 1.75f, -0.1f }, { -1.75f, 1.55f }, { 1.75f, 1.55f } } }; } // x and z
	static std::array<double, 3> seat_offsets() { return { -0.85, 0, 0.85 }; } // along a table
	static Vector3 seat_pos(int table, int seat); // seats 0 to 2 are on the back bench, 3 to 5 on the front one
	static Vector3 cook_pos() { return { -1.5f, 0, -1.95f }; }
	static std::array<Vector3, 3> pot_spots() { return { { { -2.55f, 0.98f, -1.4f }, { -1.5f, 0.98f, -1.4f }, { -0.45f, 0.98f, -1.4f } } }; }

	// --- Models ---
	static Node3D *building(int level); // grows up to level 6
	static void kitchen(Node3D *parent, int level);
	static void table(Node3D *parent, const Vector2 &spot); // with its two benches; its top is at 0.72
	static Node3D *meal_tray();
	static Node3D *table_set(); // the picture on the unlock tile
	static Dictionary cook_look();

	static Color wood_color() { return "9c6b3c"_c; }
	static Color steel_color() { return "b0bec5"_c; }

protected:
	static void _bind_methods() {}
};

} // namespace godot
