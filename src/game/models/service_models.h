#pragma once

#include "game/models/buildings.h"

namespace godot {

// The repair shops and the vet, and the parts that they share with other buildings: rods, signs, windows, lights.
class ServiceModels : public RefCounted {
	GDCLASS(ServiceModels, RefCounted)

public:
	// --- By trade ---
	// "carpenter", "electric" and "vet" are built here. Any other trade gets what HomeModels has for it, which may be nothing.
	static Node3D *building(const String &trade); // the shop (service_models.cpp)
	static Dictionary look(const String &trade); // its worker (service_gear.cpp)
	static Node3D *tool(const String &trade); // hangs down from the hand at its origin
	static Node3D *kit(const String &trade); // rests on the back at its origin
	static Node3D *trouble_marker(const String &trade); // floats above a breakdown (service_troubles.cpp)
	static Node3D *damage_prop(const String &trade); // lies in front of it, to the right

	// The shops, each in a file of its name. Their first child is their "NightGlow".
	static Node3D *carpenter_shop();
	static Node3D *electrician_shop();
	static Node3D *vet_clinic();

	// --- Parts (service_parts.cpp) ---
	static MeshInstance3D *rot_box(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent, const Vector3 &rotation) { return Buildings::rot_box(size, color, position, parent, rotation); }
	static Node3D *pivot(Node3D *parent, const Vector3 &position, const Vector3 &rotation) { return Models::pivot(parent, position, rotation); }
	static MeshInstance3D *beam(Node3D *parent, const Vector3 &a, const Vector3 &b, float radius, const Color &color, int segments); // a rod from a to b
	static MeshInstance3D *lying_cylinder(float radius, float length, const Color &color, const Vector3 &position, Node3D *parent, int segments); // along z: a disc that faces the front
	static MeshInstance3D *extrude_outline(const Array &outline, float depth, const Color &color, const Vector3 &position, Node3D *parent, float scale); // of Vector2, either way round
	static void sag_cable(Node3D *parent, const Vector3 &a, const Vector3 &b, float sag, const Color &color, float radius);
	static void cable_drum(Node3D *parent, const Vector3 &base, float radius, const Color &cable); // its axis runs along x

	// Pictures and signs, seen from the front
	static void cross_mark(Node3D *parent, const Vector3 &position, float size, const Color &color, float depth);
	static void paw_print(Node3D *parent, const Vector3 &centre, float size, const Color &color, float thickness);
	static const Array &bolt_outline(); // one unit tall
	static Array arc_points(float radius, float centre_y, float tip_y); // the outline of a map pin, from its tip on
	static void map_pin(Node3D *parent, const Color &rim); // with a white face for a picture
	static Label3D *sign_text(const String &text, float letter_height, const Color &color, const Vector3 &position, Node3D *parent);
	static Node3D *sign_board(Node3D *parent, const Vector3 &position, float width, const Color &face, const Color &frame, const String &text, const Color &text_color, float letter_height); // returns a place on its face for more

	// What is lit at night is under one hidden child of the building, which others find by its name, "NightGlow".
	static Node3D *night_glow_group(Node3D *parent);
	static MeshInstance3D *glow_box(Node3D *parent, const Vector3 &size, const Vector3 &position);
	static MeshInstance3D *glow_ball(Node3D *parent, float radius, const Vector3 &position);
	static void window(Node3D *parent, Node3D *glow_parent, const Color &frame, const Vector3 &centre, float width, float height); // centre.z is the wall's face
	static Color glow_color() { return "ffe08a"_c; }
	static Color glass_color() { return "9fd0e6"_c; }

	// Baking takes hidden parts too, so a shop's lights have to stay out of it. Both return the shop.
	static Node3D *bake_shop(Node3D *shop, const String &key); // in place; its lights and lettering stay its children
	static Node3D *without_lights(Node3D *shop); // for the shared map, which doesn't turn them on

protected:
	static void _bind_methods() {}

private:
	using Fill = void (*)(Node3D *root);
	static Node3D *by_trade(const String &trade, Fill carpenter, Fill electric, Fill vet, Node3D *(*others)(const String &trade));
};

} // namespace godot
