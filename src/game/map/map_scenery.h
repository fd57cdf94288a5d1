#pragma once

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/random_number_generator.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <functional>
#include <vector>

namespace godot {

// The roads and the landscape round the plots of the shared map: thousands of props, merged into one mesh for each cell
// of the ground. None of it is sent. Every member draws the same numbers from a generator that the theme seeds, so
// the order of the draws must stay as it is.
class MapScenery : public RefCounted {
	GDCLASS(MapScenery, RefCounted)

public:
	struct Lights { // for the map to turn up at night
		std::vector<Ref<StandardMaterial3D>> glow, halo;
	};
	// `land`: the farms' ground beyond the ends of their plots. It covers the roads from the west, and no landscape stands
	// on it.
	static Lights build(const String &theme, Node3D *parent, const Rect2 &area, float road_width, const std::vector<Rect2> &land);
	static void roads(Node3D *parent, const Rect2 &area, float road_width, const Vector2 &split, const std::vector<Rect2> &land); // `split`: the middle crossing's near corner
	static void reset_statics();
	static void lay_ground(Node3D *parent, const Rect2 &area, float height, const Color &color, bool bare);

	// ---- Props in bulk

	struct Prop {
		Ref<Mesh> mesh;
		Transform3D place;

		bool operator==(const Prop &other) const { return mesh == other.mesh && place == other.place; }
	};
	using Props = std::vector<Prop>;
	struct Cell {
		Vector2i at;
		Props props;
	};
	using Batch = std::vector<Cell>;

	static Ref<Mesh> cached_mesh(const String &key, const Callable &build);
	static Ref<Mesh> cached_mesh(const String &key, std::function<Node3D *()> build);
	static Transform3D place(const Vector3 &position, float yaw = 0, const Vector3 &scale = Vector3(1, 1, 1)); // scales along the map's axes
	static Ref<ArrayMesh> merged_mesh(const Props &props);
	static MeshInstance3D *batch_node(const Props &props, float range, bool shadows);
	static void batch_add(Batch &batch, const Ref<Mesh> &mesh, const Transform3D &place);
	static void flush_batches(const Batch &batch, Node3D *parent, float range, const Ref<Material> &material = Ref<Material>());
	static void road_strip(Batch &batch, const Ref<Mesh> &mesh, const Vector2 &from, const Vector2 &to, float width = 1); // as a share of the mesh's

protected:
	static void _bind_methods() {}

private:
	static constexpr float kSight = 170; // metres

	// ---- The landscapes (map_scenery_themes.cpp)

	struct Site {
		Rect2 ring; // the outer edge of the ring road: the landscape lies beyond it
		Ref<RandomNumberGenerator> rng;
		Node3D *parent; // of what can't be merged
		const std::vector<Rect2> &land;
		Batch props = {}, glowing = {};
		Lights lights = {};
	};
	static Vector3 ring_point(Site &site, float nearest, float farthest);
	static void clear(Batch &batch, const Rect2 &ground);
	static void scatter(Site &site, const Ref<Mesh> &mesh, int count, const Vector2 &band, const Vector2 &scales);

	static void _mountains(Site &site);
	static void _waterfall(Site &site);
	static void _desert(Site &site);
	static void _city(Site &site);
	static void _street_lamps(Site &site, const Rect2 &pavement);
	static void _city_blocks(Site &site);
	static void _volcano(Site &site);
	static void _lava_river(Site &site, const Vector3 &volcano);
};

} // namespace godot
