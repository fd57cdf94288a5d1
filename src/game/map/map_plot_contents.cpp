// What stands where on a plot, with the ground that it takes and the lamps that it carries.

#include "game/map/map_plot.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/management/farm_services.h"
#include "game/map/shared_map.h"
#include "game/models/farmhouse_model.h"
#include "game/models/fittings.h"
#include "game/models/parts.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "support/lasting.h"
#include "support/maths.h"

#include <algorithm>

namespace godot {

using namespace parts;

namespace {

constexpr float kTreesZ = -35, kRoadLampsZ = 2.95f, kCountersZ = 5.85f, kDocksZ = 7.75f, kCustomersRoadZ = 21;
constexpr int kTopLevel = 20;
constexpr float kBoardSight = 100; // metres; less than a region's, or its texts and ponds would hang in the air

Color crop_color(const String &crop) {
	const std::pair<const char *, Color> colors[] = {
		{ "wheat", "e0c050"_c },  { "sunflower", "f6c90e"_c }, { "tomato", "d84a3a"_c }, { "lettuce", "8bc34a"_c },
		{ "potato", "7e9b48"_c }, { "corn", "d8c14a"_c },      { "hay", "c8b560"_c },
	};
	for (const auto &[name, color] : colors)
		if (crop == name)
			return color;
	return "7cb342"_c;
}

} // namespace

// --- Models

Node3D *MapPlot::signpost() {
	Node3D *root = memnew(Node3D);
	for (float x : { -2.2f, 2.2f })
		box({ 0.3f, 3.4f, 0.3f }, "6d4c41"_c, { x, 1.7f, 0 }, root);
	box({ 5.4f, 1.4f, 0.25f }, "a1673a"_c, { 0, 2.8f, 0 }, root);
	box({ 5, 1, 0.27f }, "ffe0a3"_c, { 0, 2.8f, 0 }, root);
	return root;
}

Node3D *MapPlot::road_model() {
	Node3D *root = memnew(Node3D);
	box({ 24.05f, 0.04f, 2.6f }, "9e9e9e"_c, { 0, 0.02f, 0 }, root);
	return root;
}

Node3D *MapPlot::path_model() {
	Node3D *root = memnew(Node3D);
	box({ 24.05f, 0.04f, 2.2f }, Models::dirt_color(), { 0, 0.02f, FarmData::kRoadZ }, root);
	box({ 24.05f, 0.04f, 1.4f }, Models::dirt_color().lightened(0.05f), { 0, 0.018f, 4.6f }, root);
	return root;
}

Node3D *MapPlot::dock_model() {
	Node3D *root = memnew(Node3D);
	placed(Models::truck("ef6c00"_c), {}, root, 1, kHalfTurn); // its back to the farm, as at home
	return root;
}

Node3D *MapPlot::star_model(bool max) {
	Node3D *root = memnew(Node3D);
	placed(Models::star(max ? "ff7043"_c : "ffd54f"_c), {}, root, 1.25f);
	return root;
}

Node3D *MapPlot::field_model(const String &crop, const Color &bed, const Vector2 &size) {
	const float width = size.x, depth = size.y;
	Node3D *root = memnew(Node3D);
	box({ width + 0.6f, 0.05f, depth + 0.6f }, bed, { 0, 0.025f, 0 }, root);
	const int rows = std::max(2, int(width / 1.1));
	for (int i = 0; i < rows; i++) {
		const float x = (i + 0.5f) * width / rows - width / 2;
		box({ 0.55f, 0.45f, depth - 0.6f }, "5d8f3a"_c, { x, 0.25f, 0 }, root);
		box({ 0.45f, 0.18f, depth - 0.8f }, crop_color(crop), { x, 0.52f, 0 }, root);
	}
	for (float side : { -1.0f, 1.0f })
		box({ 0.1f, 0.5f, depth + 1 }, "9c7a55"_c, { side * (width / 2 + 0.6f), 0.4f, 0 }, root); // rails
	box({ width + 1.2f, 0.5f, 0.1f }, "9c7a55"_c, { 0, 0.4f, -0.6f - depth / 2 }, root);
	return root;
}

// --- The plot

int MapPlot::region_at(float x) {
	return Region::nearest(x);
}

void MapPlot::_parts(const Farm &farm) {
	patches.resize(farm.open.size());
	for (Patch &patch : patches)
		patch.wanted.clear();
	solids.clear();
	lamps.clear();
	_trees();
	if (std::ranges::count(farm.open, true) == 0)
		return;
	_roads(farm.open);
	if (!_is_kept_off(FarmData::house_pos()))
		_farmhouse();
	for (const Building &building : farm.buildings)
		if (!_is_kept_off(on_ground(building.at)))
			_building(building);
	for (const Extra &extra : farm.extras)
		if (!_is_kept_off(on_ground(extra.at)))
			_extra(extra);
}

void MapPlot::_add(const Ref<Mesh> &mesh, const Vector3 &at, float yaw, float scale) {
	if (!_is_kept_off(at))
		patches[region_at(at.x)].wanted.push_back({ mesh, MapScenery::place(at, yaw, { scale, scale, scale }) });
}

// Keep the order of the random draws: it makes the trees the same on every plot and every screen.
void MapPlot::_trees() {
	const Ref<Mesh> broad = MapScenery::cached_mesh("tree", [] { return Models::tree(1); });
	const Ref<Mesh> slim[] = { MapScenery::cached_mesh("tree_pine", Models::pine_tree), MapScenery::cached_mesh("tree_birch", Models::birch_tree) };
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(11);
	const auto plant = [&](const Ref<Mesh> &tree, const Vector3 &at, float smallest, float largest) {
		const float yaw = rng->randf() * kFullTurn;
		const float scale = rng->randf_range(smallest, largest);
		if (at.x < SharedMap::gate().x)
			_add(tree, at, yaw, scale);
	};
	const float west = FarmData::farm_min_x() - 2, east = FarmData::farm_max_x() + 2;
	for (double x = west; x <= east; x += 3.1) {
		const Ref<Mesh> &tree = rng->randf() < 0.6f ? broad : slim[rng->randi() % 2];
		const float dx = rng->randf_range(-0.6f, 0.6f);
		const float dz = rng->randf_range(-0.8f, 0.8f);
		plant(tree, { float(x) + dx, 0, kTreesZ + dz }, 0.95f, 1.4f);
	}
	for (float x : { west - 1.5f, east + 1.5f })
		for (float z = -34; z <= 14; z += 3)
			plant(broad, { x + rng->randf_range(-1, 1), 0, z }, 1, 1.35f);
}

// The roads end with the plot. Fences stand where the open land ends.
void MapPlot::_roads(const std::vector<bool> &open) {
	const auto lay = [this](const Ref<Mesh> &piece, float x, float z) {
		const float from = x - FarmData::kHalfRegion, length = std::min(2 * FarmData::kHalfRegion, SharedMap::gate().x - from);
		if (length > 0 && !_is_kept_off({ x, 0, z }))
			patches[region_at(x)].wanted.push_back({ piece, MapScenery::place({ from + length / 2, 0, z }, 0, { length / (2 * FarmData::kHalfRegion), 1, 1 }) });
	};
	const Ref<Mesh> road = MapScenery::cached_mesh("map_farm_road", road_model), path = MapScenery::cached_mesh("map_farm_path", path_model);
	const Ref<Mesh> fence = MapScenery::cached_mesh("map_farm_fence", Models::land_fence);
	const int count = int(open.size());
	for (int i = 0; i < count; i++) {
		const float x = Region::all()[i].x;
		lay(road, x, kCustomersRoadZ);
		if (!open[i])
			continue;
		lay(path, x, 0);
		if (x == FarmData::region_x("service") && !_is_kept_off({ x, 0, 0 }))
			_road_lights(x);
		for (int side : { -1, 1 })
			if (const int beside = i + side; beside < 0 || beside == count || !open[beside])
				_add(fence, { x + side * (FarmData::kHalfRegion - 0.01f), 0, 0 });
	}
}

void MapPlot::_road_lights(float x) {
	for (float post_x : { x - 11.3f, x + 11.3f }) {
		_add(MapScenery::cached_mesh("road_post", FarmServices::road_post_model), { post_x, 0, kRoadLampsZ });
		for (float arm : { -0.55f, 0.55f })
			lamps.push_back({ { post_x + arm, 2.85f, kRoadLampsZ }, 0.9f, 7, 5.1f });
	}
}

void MapPlot::_farmhouse() {
	const Vector3 at = FarmData::house_pos();
	_add(MapScenery::cached_mesh("house_farmer", FarmhouseModel::build), at);
	solids.emplace_back(from_above(at) + FarmhouseModel::footprint().position, FarmhouseModel::footprint().size);
	solids.emplace_back(at.x - 2.75f, at.z + 1.4f, 5.5f, 2.4f); // the porch
}

// --- Buildings

void MapPlot::_building(const Building &building) {
	const Entry entry = entry_for(building.id);
	const String kind = entry.kind();
	const Vector3 at = on_ground(building.at);
	if (kind == "producer") {
		const String product = entry.product();
		_level(at, _house(product, at), building.level, Producer::kind_row(product).title);
		_wall_lamp(at + Vector3(1.05f, 1.25f, -1.22f));
	} else if (kind == "machine" || kind == "factory" || kind == "restaurant") {
		_level(at, _machine(entry, at), building.level, entry.title());
		_wall_lamp(at + Vector3(0.95f, 1.25f, 1.26f));
		if (kind == "restaurant")
			_counter(entry.roof(), at.x);
		else if (kind == "factory")
			_add(MapScenery::cached_mesh("map_dock", dock_model), { at.x, 0, kDocksZ });
	} else if (kind == "stall") {
		_counter(entry.color(), at.x);
		solids.push_back(rect_around({ at.x, 0, kCountersZ }, { 3.2f, 1.2f }));
	} else if (kind == "depot") {
		_add(MapScenery::cached_mesh("depot", Models::depot), at);
		solids.emplace_back(from_above(at) + Models::under_depots_awning().position, Models::under_depots_awning().size);
	} else if (kind == "field") {
		_field(entry.crop(), entry.bed(), entry.rect());
	} else if (kind == "service") {
		_shop(entry.trade(), at);
		solids.push_back(FarmServices::solid_for(at));
	}
}

void MapPlot::_extra(const Extra &extra) {
	const String category = FarmData::about_kind(extra.type, FarmData::ENTRY_KIND), product = FarmData::about_kind(extra.type, FarmData::PRODUCT);
	const Vector3 at = on_ground(extra.at);
	if (category == "producer")
		_house(product, at);
	else if (category == "machine")
		_machine(entry_for(FarmData::about_kind(extra.type, FarmData::ORIGINAL)), at);
	else
		_field(product, FarmData::crop_colors().get(product, Color()), rect_around(at - Vector3(0, 0, 1), { 6.6f, 7.6f }));
}

// By key and title: a Node3D that holds all labels of such a building and never enters the tree.
Dictionary &MapPlot::_letters() {
	static Dictionary &kept = lasting<Dictionary>();
	return kept;
}

// The very mesh that such a building has on the player's farm, with what is written on its boards. Two bakeries share a
// mesh, but not a title.
Ref<Mesh> MapPlot::_lettered(const String &key, const std::function<Node3D *()> &build, const Vector3 &at, const String &title) {
	Node3D *letters = live_in<Node3D>(_letters().get(key + title, Variant()));
	if (!letters) {
		_letters()[key + title] = letters = memnew(Node3D);
		Node3D *model = build();
		const Array labels = model->find_children("*", "Label3D", true, false);
		for (int i = 0; i < labels.size(); i++) {
			Label3D *label = live_in<Label3D>(labels[i]);
			const Transform3D place = Models::place_in(model, label);
			label->get_parent()->remove_child(label);
			letters->add_child(label);
			label->set_transform(place);
			label->set_visibility_range_end(kBoardSight * SharedMap::zoom_floor());
		}
		memdelete(Models::bake_children(model, key, true, false));
	}
	placed(Object::cast_to<Node3D>(letters->duplicate()), at, labels_root);
	const Ref<Mesh> mesh = Models::baked_cache()[key];
	_add(mesh, at);
	return mesh;
}

Ref<Mesh> MapPlot::_house(const String &product, const Vector3 &at) {
	const Ref<Mesh> house = MapScenery::cached_mesh("house_" + product, Producer::house_builder(product));
	_add(house, at);
	if (product == "fish") {
		MeshInstance3D *water = Producer::pond_water();
		water->set_visibility_range_end(kBoardSight * SharedMap::zoom_floor());
		Models::pivot(labels_root, at, {})->add_child(water);
	}
	const Array walls = Producer::solids_for(product, at);
	for (int i = 0; i < walls.size(); i++)
		solids.push_back(walls[i]);
	return house;
}

Ref<Mesh> MapPlot::_machine(const Entry &entry, const Vector3 &at) {
	const String product = entry.product();
	const Ref<Mesh> workshop = _lettered("machine_" + product, [&] { return Models::building(entry.roof(), entry.title(), product); }, at, entry.title());
	if (Node3D *sails = Buildings::anim(product)) { // they stand still here
		_add(Object::cast_to<MeshInstance3D>(sails->get_child(0))->get_mesh(), at + sails->get_position(), 0, sails->get_scale().x);
		memdelete(sails);
	}
	for (const Rect2 &solid : Machine::solids_for(product, at))
		solids.push_back(solid);
	return workshop;
}

void MapPlot::_counter(const Color &color, float x) {
	_add(MapScenery::cached_mesh("counter_" + color.to_html(true), [&] { return Models::counter(color); }), { x, 0, kCountersZ });
}

void MapPlot::_field(const String &crop, const Color &bed, const Rect2 &area) {
	const String key = vformat("map_field_%s_%dx%d", crop, int(std::round(area.size.x * 10)), int(std::round(area.size.y * 10)));
	_add(MapScenery::cached_mesh(key, [&] { return field_model(crop, bed, area.size); }), on_ground(area.get_center()));
	_field_solids(area);
}

// Railed on three sides, open to the front
void MapPlot::_field_solids(const Rect2 &area) {
	const Rect2 rails = area.grow(0.6f);
	for (float x : { rails.position.x, rails.get_end().x })
		solids.emplace_back(x - 0.1f, rails.position.y, 0.2f, rails.size.y);
	solids.emplace_back(rails.position.x, rails.position.y - 0.1f, rails.size.x, 0.2f);
}

// Without its night lights, which would shine all day
void MapPlot::_shop(const String &trade, const Vector3 &at) {
	if (trade == "pharmacy")
		_lettered("pharmacy", [] { return ServiceModels::without_lights(AddonModels::pharmacy()); }, at);
	else if (!trade.is_empty())
		_lettered("service_" + trade, [&] { return ServiceModels::without_lights(ServiceModels::building(trade)); }, at);
}

void MapPlot::_wall_lamp(const Vector3 &at) {
	_add(MapScenery::cached_mesh("wall_lamp", FarmServices::wall_lamp_model), at);
	lamps.push_back({ at + Vector3(0, 0, 0.16f), 0.6f, 4, 2.85f });
}

void MapPlot::_level(const Vector3 &at, const Ref<Mesh> &mesh, int level, const String &title) {
	const AABB body = mesh->get_aabb();
	const Vector3 top(0, body.get_end().y, body.get_center().z);
	const bool max = level >= kTopLevel;
	const Ref<Mesh> star = MapScenery::cached_mesh(max ? "map_star_max" : "map_star", [max] { return star_model(max); });
	const int stars = std::clamp((level + 3) / 4, 1, 5);
	for (int i = 0; i < stars; i++)
		_add(star, at + top + Vector3((i - (stars - 1) / 2.0f) * 0.62f, 0.95f, 0));
	add_level_sign(46, 12, top + Vector3(0, 1.9f, 0), Models::pivot(labels_root, at, {}))->set_text(vformat("%s LV%d", title, level));
}

} // namespace godot
