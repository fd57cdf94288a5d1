#pragma once

#include "game/models/models.h"

#include <array>

namespace godot {

// The workers' home, a room that is open to the front (+z) and above, and the two trades that repair it.
class HomeModels : public RefCounted {
	GDCLASS(HomeModels, RefCounted)

public:
	// --- The home (home_models.cpp) ---
	static Node3D *house(int level); // the same from level 8 on
	static Node3D *sleeper(); // its origin is on the mattress, its head towards -z
	static void bunk_bed(Node3D *parent, const Vector3 &position, const Color &blanket);
	static void fridge(Node3D *parent, const Vector3 &position);
	static MeshInstance3D *tv(Node3D *parent); // returns its "Screen"

	static constexpr std::array<float, 5> bunk_xs() { return { -3, -2, -1, 0, 1 }; } // in the order in which they are filled
	static constexpr std::array<float, 2> bunk_levels() { return { 0.48f, 1.3f }; }
	static std::array<Color, 5> blanket_colors() { return { "c0392b"_c, "2a8a95"_c, "e0a526"_c, "6a4c93"_c, "3f8f4f"_c }; }
	static int bunk_count(int level) { return MIN(int(bunk_xs().size()), level + 1); } // of two beds each
	static Vector3 bed_pos(int column, int bunk); // where the sleeper lies; bunk 0 is the lower one
	static Vector3 tv_pos() { return { 3.05f, 0.6f, -0.2f }; }
	static float tv_yaw() { return float(0.5 - Math_PI / 2); }
	static Vector3 lamp_pos() { return { -1.2f, 2.12f, 0.9f }; }

	// --- Plumber and appliance repairman (home_services.cpp) ---
	// Any other trade gets an empty model and an empty look.
	static const Array &service_trades(); // "plumber", "appliance"
	static Node3D *service_shop(const String &trade); // with a hidden child "NightGlow"
	static Dictionary service_look(const String &trade);
	static Node3D *service_tool(const String &trade);
	static Node3D *service_kit(const String &trade);
	static Node3D *trouble_marker(const String &trade);
	static Node3D *damage_prop(const String &trade);
	static Color water_color() { return "4fa3e0"_c; }

protected:
	static void _bind_methods() {}
};

} // namespace godot
