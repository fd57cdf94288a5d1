#pragma once

#include "game/map/map_scenery.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <functional>
#include <optional>
#include <vector>

namespace godot {

class Entry;
class FarmServices;
class World;

// A friend's farm on the shared map, drawn from the summary that its owner publishes: one mesh per region, some lamps, and
// a few animals and farm hands that potter about. Nothing on it works. Set the first five fields before it enters the tree.
//
// Signal: solids_changed.
class MapPlot : public Node3D {
	GDCLASS(MapPlot, Node3D)

public:
	static bool is_plot_kind(const String &kind); // whether a plot shows entries of this kind
	static Dictionary entry_for(const String &id); // empty for what isn't in every farm's catalogue
	static Vector3 entrance(); // of every plot, from its origin: in front of the name sign
	static Color ground_green();
	static void name_sign(Node3D *parent, const String &text, const Color &color);
	static void write_name(const Node *plot, const String &text, const Color &color); // onto that sign, if it has one
	static void reset_statics();

	void _ready() override;
	void _process(double delta) override;
	void _exit_tree() override;
	void refresh(const Dictionary &summary); // `summary` may hold anything
	bool owns(int region) const { return drawn && drawn->open[region]; }
	void keep_off(const Rect2 &ground); // `ground`: another farm's, in this plot's frame; nothing of this plot stands there

	// Models (map_plot_contents.cpp)
	static Node3D *signpost();
	static Node3D *road_model();
	static Node3D *path_model();
	static Node3D *dock_model();
	static Node3D *star_model(bool max);
	static Node3D *field_model(const String &crop, const Color &bed, const Vector2 &size);

	World *world = nullptr; // the player's own
	int owner = 0; // a member; 0 for an empty slot
	String owner_name;
	Color colour = Color(1, 1, 1);

	std::vector<Rect2> solids; // where nobody walks

protected:
	static void _bind_methods();

private:
	// What a summary says, as far as it makes sense
	struct Building {
		String id;
		int level;
		Vector2 at;
		bool operator==(const Building &) const = default;
	};
	struct Extra {
		String type;
		Vector2 at;
		bool operator==(const Extra &) const = default;
	};
	struct Farm {
		std::vector<bool> open; // by region
		std::vector<Building> buildings;
		std::vector<Extra> extras;
		bool operator==(const Farm &) const = default;
	};
	static Farm _read(const Dictionary &summary);
	static Vector2 _catalog_place(const Entry &entry);

	struct Patch { // what stands in one region
		MapScenery::Props wanted, shown;
		MeshInstance3D *node = nullptr;
	};
	struct Lamp {
		Vector3 at;
		float halo_size, range, glow_radius;
	};
	struct Animal {
		Node3D *node;
		Vector3 home;
		float phase;
	};
	struct Hand {
		Node3D *node;
		float from_x, to_x, offset, speed;
	};

	// map_plot.cpp
	void _build();
	bool _is_kept_off(const Vector3 &at) const;
	void _merge(Patch &patch);
	void _build_tokens(const Farm &farm);
	void _add_animals(const Farm &farm);
	void _add_hands(const Farm &farm);
	Node3D *_add_token(const String &key, const Callable &build, const Vector3 &at);
	bool _is_watched() const;
	void _move_tokens();
	void _build_lamps();
	void _unregister_lamps();
	void _show_halos();

	// What stands where (map_plot_contents.cpp)
	static int region_at(float x);
	void _parts(const Farm &farm);
	void _add(const Ref<Mesh> &mesh, const Vector3 &at, float yaw = 0, float scale = 1);
	void _trees();
	void _roads(const std::vector<bool> &open);
	void _road_lights(float x);
	void _farmhouse();
	void _building(const Building &building);
	void _extra(const Extra &extra);
	static Dictionary &_letters();
	Ref<Mesh> _lettered(const String &key, const std::function<Node3D *()> &build, const Vector3 &at, const String &title = String());
	Ref<Mesh> _house(const String &product, const Vector3 &at);
	Ref<Mesh> _machine(const Entry &entry, const Vector3 &at);
	void _counter(const Color &color, float x);
	void _field(const String &crop, const Color &bed, const Rect2 &area);
	void _field_solids(const Rect2 &area);
	void _shop(const String &trade, const Vector3 &at);
	void _wall_lamp(const Vector3 &at);
	void _level(const Vector3 &at, const Ref<Mesh> &mesh, int level, const String &title);

	std::optional<Farm> drawn;
	Rect2 players_ground;
	std::vector<Patch> patches; // by region
	size_t next_job = 0; // the region to merge in the next frame
	Node3D *tokens_root = nullptr, *labels_root = nullptr; // the latter has everything that no merged mesh can hold
	std::vector<Animal> animals;
	std::vector<Hand> hands;
	double clock = 0;
	std::vector<Lamp> lamps;
	Node3D *bulbs = nullptr, *halos = nullptr;
	float halo_timer = 0;
	WeakNode<FarmServices> lit_by; // the services that have the lamps on their list
};

} // namespace godot
