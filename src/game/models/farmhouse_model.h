#pragma once

#include "game/models/models.h"

#include <array>

namespace godot {

// The farmer's own house with its porch and yard. The origin is on the ground under the middle of the walls; the door looks along +z.
class FarmhouseModel : public RefCounted {
	GDCLASS(FarmhouseModel, RefCounted)

public:
	static Node3D *build(); // about a hundred parts: bake it
	static Node3D *chair(); // the rocking chair

	static Rect2 footprint() { return { -2.8f, -3.25f, 6.05f, 4.85f }; } // walls, chimney and what the roof hides behind them, without porch and yard
	static Vector3 chair_pos() { return { -1.75f, 0.4f, 2.1f }; } // on the porch's floor
	static std::array<Vector3, 4> pet_spots() { // in front of the dog house
		return { { { -4.05f, 0, 0.75f }, { -3.35f, 0, 1.55f }, { -4.35f, 0, 1.95f }, { -3.45f, 0, 2.85f } } };
	}

protected:
	static void _bind_methods() {}

private:
	static Color wall_color() { return "f4dd9a"_c; }
	static Color trim_color() { return "fbf8ef"_c; }
	static Color roof_color() { return "35626a"_c; }
	static Color shutter_color() { return "4f8a74"_c; }
	static Color door_color() { return "b5523b"_c; }
	static Color stone_color() { return "a49c90"_c; }
	static Color deck_color() { return "c69c6d"_c; }
	static Color glass_color() { return "9fd0e6"_c; }

	static Node3D *_pivot(Node3D *parent, const Vector3 &position, float yaw) { return Models::pivot(parent, position, { 0, yaw, 0 }); }
	static void _window(Node3D *parent, float width, float height, bool shutters, bool dressed, int first_blossom);
	static void _dormer(Node3D *parent, float x);
	static void _railing(Node3D *parent, const Vector3 &centre, float length, bool along_z, const Color &color);

	static void _walls(Node3D *house);
	static void _roof(Node3D *house);
	static void _chimney(Node3D *house);
	static void _porch_deck(Node3D *house);
	static void _porch_roof(Node3D *house);
	static void _porch_things(Node3D *house);
	static void _front_door(Node3D *house);
	static void _windows(Node3D *house);
	static void _front_garden(Node3D *house);
	static void _dog_house(Node3D *house);
	static void _vegetable_patch(Node3D *house);
};

} // namespace godot
