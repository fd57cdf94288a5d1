#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_vector3_array.hpp>

#include <array>
#include <functional>
#include <vector>

namespace godot {

class MapPlot;
class World;

// Up to four farms, two by two, with roads between them and a landscape round them. The player's own plot is the real
// farm; the others are drawn from what their owners send. None of this is saved: it follows the session.
class SharedMap : public Node3D {
	GDCLASS(SharedMap, Node3D)

public:
	// ---- Places on the map, in x and z. The map's origin is that of slot 0.

	static constexpr int kSlots = 4;
	static constexpr float kRoadWidth = 14;
	static Rect2 home_rect() { return Rect2(-101, -55, 466, 90); } // one plot, round its own origin
	static Rect2 map_rect() { return home_rect().grow_individual(0, 0, slot_origin(3).x, slot_origin(3).z); }
	static Vector2 gate() { return home_rect().get_end(); } // slot 0's corner at the middle crossing
	static Vector2 truck_stop() { return Vector2(0, 21); } // from a plot's origin
	static Vector3 slot_origin(int slot) { return Vector3((home_rect().size.x + kRoadWidth) * (slot % 2), 0, (home_rect().size.y + kRoadWidth) * (slot / 2)); }
	static float zoom_floor(); // factor on every visibility range

	// A farm is longer than its plot. For things built from end to end of it: `build` makes the part on the plot and
	// the part beyond it, which the map hides.
	static void in_two_at_plots_end(float west, float east, const std::function<Node *(float from, float to)> &build);
	static void hide_beyond_plots_end(Node *thing, float x); // for what stands in one place

	// ---- Who lives where. Member 0 is nobody.

	static bool is_on();
	static Dictionary slots(); // slot: member
	static int slot_of(int member); // -1: none
	static int my_slot(); // 0 while I have none
	static Vector3 plot_offset(int member); // from that member's farm to mine; zero without a slot
	static String member_name(int member);
	static Color member_color(int member);
	static Dictionary plot_summary(const World *farm); // what the others draw its plot from: { r, b, x, m }

	// ---- Themes

	static String theme();
	static const Array &themes(); // their ids; the first is the default
	static const Array &theme_list() { return themes(); }
	static const Dictionary &theme_titles(); // by id
	static const Dictionary &theme_blurbs();

	// ---- Trucks between the plots (shared_map_trucks.cpp)

	struct Truck {
		String id;
		WeakNode<Node3D> node; // in the map's frame
		PackedVector3Array route;
		float length;
		double t0, dur; // on the session's clock

		float progress() const; // 0 to 1, of its time
	};
	static PackedVector3Array ship_path(int from_slot, int to_slot);
	static float ship_duration(int from_slot, int to_slot); // seconds
	static Node3D *truck_model();

	// ---- From the launch switches: a map without a session

	inline static int test_members = 0;
	inline static bool test_truck = false;
	static String &forced_theme();
	static void reset_statics();

	// ---- The node

	void _ready() override;
	void _process(double delta) override;
	Node3D *plot_node(int slot) const { return plots[slot].node.get(); } // a MapPlot, except in the player's own slot

	World *world = nullptr;
	bool on = false; // built and shown
	std::vector<Truck> trucks;

protected:
	static void _bind_methods() {}

private:
	struct Plot {
		WeakNode<Node3D> node;
		int member = 0;
		String token = {}; // a new host takes over both the id and the slot of the old one
		bool mine = false;

		bool stands_for(int p_member, bool p_mine) const;
	};

	void _rebuild();
	void _switch_on();
	void _switch_off();
	void _build_surroundings();
	void _lay_paths(float length);
	static MapPlot *_take_plot_of(const String &token, std::vector<Plot> &former);
	void _build_plot(int slot, int member, bool mine, std::vector<Plot> &former);
	void _on_plot(int member);
	static int _slot_at(const Vector3 &place);
	void _fit_player(const Vector3 &shift);
	void _show_outskirts(bool shown);
	bool _owns(int slot, int region) const;
	std::array<float, kSlots> _find_land_ends() const;
	Rect2 _ground_beside(int slot) const;
	void _keep_plots_off();
	void _keep_names();
	void _push_solids();
	void _glow();

	void _on_ship(const Dictionary &ship);
	void _on_ship_end(const String &id);
	void _add_trucks_under_way();
	void _move_trucks();
	static void _move_truck(const Truck &truck);

	Node3D *root = nullptr, *scenery = nullptr;
	String built_theme; // of the scenery
	std::array<float, kSlots> land_ends = {}; // how far each farm reached when the scenery was built, from its own origin
	std::array<Plot, kSlots> plots;
	std::vector<Ref<StandardMaterial3D>> glow_materials, halo_materials; // of the scenery
	float glow_timer = 0;
	Dictionary fake_summary; // of the player's own farm, for the test members' plots
};

} // namespace godot
