#include "game/map/map_scenery.h"

#include "game/map/shared_map.h"
#include "game/models/map_models.h"
#include "game/models/parts.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/recent_store.h"

#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/surface_tool.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kCellSide = 60;
constexpr float kHorizon = 280; // of ground beyond the ring road
constexpr int64_t kMostUnshown = 250000; // vertices: those of an empty plot are kept for the next member who takes it

// Two plots without buildings are alike, and so is the landscape before and after a change of host.
RecentStore<ArrayMesh, MapScenery::Props> &merged_meshes() {
	static RecentStore<ArrayMesh, MapScenery::Props> &kept = lasting(RecentStore<ArrayMesh, MapScenery::Props>(kMostUnshown));
	return kept;
}

} // namespace

// --- The landscape and the roads

MapScenery::Lights MapScenery::build(const String &theme, Node3D *parent, const Rect2 &area, float road_width, const std::vector<Rect2> &land) {
	struct Landscape {
		const char *theme;
		Color ground;
		bool bare;
		void (*fill)(Site &);
	};
	const Landscape landscapes[] = {
		{ "mountains", "6d8c4c"_c, false, _mountains },
		{ "desert",    "e0c07c"_c, true,  _desert },
		{ "city",      "44484d"_c, true,  _city },
		{ "volcano",   "3b3433"_c, true,  _volcano },
	};
	const auto named = std::ranges::find_if(landscapes, [&](const Landscape &row) { return theme == row.theme; });
	const Landscape &landscape = named == std::end(landscapes) ? landscapes[0] : *named;

	Site site = { area.grow(road_width), Models::seeded_rng(theme.hash() & INT32_MAX), parent, land };
	lay_ground(parent, site.ring.grow(kHorizon), -0.05f, landscape.ground, landscape.bare);
	landscape.fill(site);
	for (const Rect2 &ground : land) {
		clear(site.props, ground);
		clear(site.glowing, ground);
	}
	flush_batches(site.props, parent, kSight);
	if (!site.glowing.empty()) {
		site.lights.glow.push_back(MapModels::glow_material());
		flush_batches(site.glowing, parent, kSight, site.lights.glow.back());
	}
	return site.lights;
}

void MapScenery::roads(Node3D *parent, const Rect2 &area, float road_width, const Vector2 &split, const std::vector<Rect2> &land) {
	const Ref<Mesh> road = cached_mesh("map_road", [road_width] { return MapModels::road(road_width); });
	const Ref<Mesh> crossing = cached_mesh("map_cross", [road_width] { return MapModels::crossing(road_width); });
	const Ref<Mesh> middle = cached_mesh("map_cross_mid", [road_width] { return MapModels::middle_crossing(road_width); });
	const float half = road_width / 2;
	const float xs[] = { area.position.x - half, split.x + half, area.get_end().x + half };
	const float zs[] = { area.position.y - half, split.y + half, area.get_end().y + half };

	Batch batch;
	for (float x : xs)
		for (float z : zs)
			batch_add(batch, x == xs[1] && z == zs[1] ? middle : crossing, place({ x, 0, z }));
	for (float z : zs)
		for (int i = 0; i < 2; i++)
			road_strip(batch, road, { xs[i] + half, z }, { xs[i + 1] - half, z });
	for (float x : xs)
		for (int i = 0; i < 2; i++) {
			const float east = x + half, end = zs[i + 1] - half;
			float from = zs[i] + half;
			for (const Rect2 &covered : land)
				if (covered.has_point({ x - half, from })) {
					const float to = covered.get_end().y, width = east - covered.get_end().x;
					if (width > 0)
						road_strip(batch, road, { east - width / 2, from }, { east - width / 2, to }, width / road_width);
					from = to;
				}
			road_strip(batch, road, { x, from }, { x, end });
		}
	flush_batches(batch, parent, kSight, Models::farm_material(false)); // cleared of snow: under it nobody would see where they are
}

void MapScenery::lay_ground(Node3D *parent, const Rect2 &area, float height, const Color &color, bool bare) {
	Ref<PlaneMesh> plane;
	plane.instantiate();
	plane->set_size(area.size);
	MeshInstance3D *ground = Models::part(plane, color, on_ground(area.get_center(), height), parent, false);
	ground->set_material_override(Models::ground_material(color, bare));
	ground->set_layer_mask(2); // lamps light the ground through its shader
}

void MapScenery::reset_statics() {
	merged_meshes().clear();
}

// --- Props in bulk

Ref<Mesh> MapScenery::cached_mesh(const String &key, const Callable &build) {
	if (!Models::baked_cache().has(key))
		memdelete(Models::baked_mesh(key, build, true, false));
	return Models::baked_cache().get(key, Variant());
}

Ref<Mesh> MapScenery::cached_mesh(const String &key, std::function<Node3D *()> build) {
	return cached_mesh(key, Models::builder(std::move(build)));
}

Transform3D MapScenery::place(const Vector3 &position, float yaw, const Vector3 &scale) {
	return Transform3D(Basis(Vector3(0, 1, 0), yaw).scaled(scale), position);
}

Ref<ArrayMesh> MapScenery::merged_mesh(const Props &props) {
	const Ref<ArrayMesh> kept = merged_meshes().get(props);
	if (kept.is_valid())
		return kept;
	static const Ref<SurfaceTool> &surface = lasting(Ref<SurfaceTool>(memnew(SurfaceTool))); // keeps its memory for the next time
	surface->begin(Mesh::PRIMITIVE_TRIANGLES);
	for (const Prop &prop : props)
		surface->append_from(prop.mesh, 0, prop.place);
	const Ref<ArrayMesh> merged = surface->commit();
	merged_meshes().add(props, merged, merged->surface_get_array_len(0));
	return merged;
}

MeshInstance3D *MapScenery::batch_node(const Props &props, float range, bool shadows) {
	MeshInstance3D *node = memnew(MeshInstance3D);
	node->set_mesh(merged_mesh(props));
	node->set_material_override(Models::farm_material(true));
	node->set_visibility_range_end(range * SharedMap::zoom_floor());
	node->set_visibility_range_end_margin(6);
	if (!shadows)
		node->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	return node;
}

void MapScenery::batch_add(Batch &batch, const Ref<Mesh> &mesh, const Transform3D &place) {
	const Vector2i at(int(std::floor(place.origin.x / kCellSide)), int(std::floor(place.origin.z / kCellSide)));
	const auto cell = std::ranges::find(batch, at, &Cell::at);
	Props &props = cell == batch.end() ? batch.emplace_back(Cell{ at, {} }).props : cell->props;
	props.push_back({ mesh, place });
}

void MapScenery::flush_batches(const Batch &batch, Node3D *parent, float range, const Ref<Material> &material) {
	for (const Cell &cell : batch) {
		MeshInstance3D *node = batch_node(cell.props, range, false);
		if (material.is_valid())
			node->set_material_override(material);
		parent->add_child(node);
	}
}

// Its pieces are cut to fit.
void MapScenery::road_strip(Batch &batch, const Ref<Mesh> &mesh, const Vector2 &from, const Vector2 &to, float width) {
	const int count = std::max(1, int(std::ceil(from.distance_to(to) / MapModels::kPieceLength)));
	const Vector2 step = (to - from) / float(count);
	const float length = step.length() / MapModels::kPieceLength;
	const bool along_x = std::abs(step.y) < std::abs(step.x);
	for (int i = 0; i < count; i++)
		batch_add(batch, mesh, place(on_ground(from + step * (i + 0.5f)), along_x ? 0 : parts::kRightAngle, along_x ? Vector3(length, 1, width) : Vector3(width, 1, length)));
}

} // namespace godot
