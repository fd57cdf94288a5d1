#pragma once

#include "game/models/models.h"

#include <array>

namespace godot {

// The workshops, and the parts of every building: boards, roofs, slats, awnings.
// A building stands on the ground at its origin and opens towards +z.
class Buildings : public RefCounted {
	GDCLASS(Buildings, RefCounted)

public:
	// --- Parts (buildings.cpp) ---
	static MeshInstance3D *rot_box(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent, const Vector3 &rotation = Vector3());
	static MeshInstance3D *prism(float width, float depth, float height, const Color &color, const Vector3 &position, Node3D *parent); // its ridge runs along x
	static void slat_row(Node3D *parent, const Vector3 &centre, const Vector3 &size, const Color &color, int count);
	static void striped_awning(Node3D *parent, const Color &color, float z);
	static void small_table(Node3D *parent, const Vector3 &position, const Color &top);
	static void oil_jar(Node3D *parent, const Color &color);
	static void plucked_bird(Node3D *parent, float scale);
	static Node3D *emblem_anchor(Node3D *parent); // on the front, for a picture of what is made inside
	static Node3D *anim(const String &product); // the moving part of that workshop: the flour mill's sails, null on the others

	static void set_yaw(Node3D *node, float radians) { Models::set_yaw(node, radians); }
	static void set_roll(Node3D *node, float radians) { Models::set_roll(node, radians); }
	static void set_pitch_degrees(Node3D *node, float degrees) { Models::set_pitch_deg(node, degrees); }

	// --- Roofs (roofs.cpp) ---
	// `position` is the middle of the wall tops. Roofs of one colour look the same, whichever is built first.
	static void gable_roof(Node3D *parent, const Vector3 &position, float width, float depth, float pitch, const Color &roof, const Color &wall, int rows, float overhang); // its ridge runs along x
	static float barn_roof(Node3D *parent, const Vector3 &position, float length, float span, const Color &roof, const Color &body, const Color &trim, float overhang); // along z; returns the ridge's height
	using Profile = std::array<Vector2, 5>; // a gambrel roof from eave to eave
	static float profile_height(const Profile &profile, float x); // 0 outside it
	static Color roof_tint(const Color &color);

	// --- Workshops ---
	static Vector3 meat_table_pos() { return { 0.95f, 0, 1.6f }; } // where the butcher cuts
	static Vector3 poultry_table_pos() { return { -0.35f, 0, 2.1f }; }
	static Vector3 grill_spot() { return { 0, 0, 2.2f }; }
	static Vector3 left_spot() { return { -0.85f, 0, 1.65f }; } // in front of the shop
	static Vector3 right_spot() { return { 0.85f, 0, 1.65f }; }
	static const Array &rack_post_xs(); // in the meat workshop

	// The shell that all workshops share (workshop_shell.cpp). `color` tints the roof and the sign.
	static Node3D *machine_building(const Color &color, const String &sign_text, const String &product); // without the moving part
	static void floor_slab(Node3D *parent);
	static void walls(Node3D *parent, const String &material, const Color &wall);
	static void tiled_roof(Node3D *parent, const Color &color, const Color &wall);
	static void chimney(Node3D *parent, bool stone);
	static void shop_front(Node3D *parent, const Color &trim, const Color &color, const String &sign_text);
	static void side_conveyors(Node3D *parent);

	// What tells them apart (workshop_props.cpp), and where people work on it (workshop_stations.cpp)
	static const Dictionary &styles(); // product: [wall material, wall colour, trim colour]
	static void production_props(Node3D *parent, const String &product, const Color &trim);
	static void butcher_yard(Node3D *parent);
	static void poultry_station(Node3D *parent);
	static void grill_station(Node3D *parent, const String &product);

protected:
	static void _bind_methods() {}
};

} // namespace godot
