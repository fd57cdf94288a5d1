// The lake behind the farm, its jetties, and the tanks beside the working places.

#include "game/management/farm_water.h"

#include "game/data/regions.h"
#include "game/models/in_pieces.h"
#include "game/models/parts.h"
#include "game/world/world.h"

#include <godot_cpp/classes/plane_mesh.hpp>

#include <algorithm>
#include <vector>

namespace godot {

using namespace parts;

namespace {

constexpr float kLakeZ = -43.2f, kLakeDepth = 10, kJettyZ = -37.8f;
constexpr float kDeckTop = 0.27f, kStepUp = 0.35f; // metres: the deck's height, and how far before it one steps up
constexpr float kLakeOverhang = 12; // beyond the middle of the outermost owned regions
constexpr uint64_t kShoreSeed = 7;

void add_water(Node3D *root, float middle, float width) {
	Ref<PlaneMesh> plane;
	plane.instantiate();
	plane->set_size({ width, kLakeDepth });
	const Ref<ShaderMaterial> waves = Models::shader_material("res://shaders/lake.gdshader");
	waves->set_shader_parameter("half_size", plane->get_size() / 2);
	Models::part(plane, Color(1, 1, 1), { middle, 0.06f, kLakeZ }, root, false)->set_material_override(waves);
}

void add_reeds(Node3D *props, float x, const Ref<RandomNumberGenerator> &rng) {
	const float z = rng->randf_range(-0.2f, 0.15f) - 38.15f;
	for (int i = 0; i < 3; i++) {
		const float height = rng->randf_range(0.55f, 0.9f), lean = rng->randf_range(-0.2f, 0.2f);
		Models::set_roll(cylinder(0.025f, 0.03f, height, "6b8e3a"_c, { x + 0.12f * i, 0.3f, z + 0.05f * i }, props, 4), lean);
		if (i == 1) { // the middle stalk carries the cattail
			const Vector3 tip = Vector3(x + 0.12f, 0.3f, z + 0.05f) + Vector3(-std::sin(lean), std::cos(lean), 0) * (height / 2 + 0.06f);
			Models::set_roll(Models::capsule(0.04f, 0.18f, "7b4a26"_c, tip, props), lean);
		}
	}
}

// Keep the order of these draws: from its west end on, the shore stays the same however long the lake grows.
void add_shore(Node3D *props, float west, float east) {
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(kShoreSeed);
	for (float x = west + 0.8f; x < east - 0.8f; x += rng->randf_range(1.6f, 3.2f)) {
		if (rng->randf() < 0.55f)
			add_reeds(props, x, rng);
		else if (rng->randf() < 0.3f)
			sphere(rng->randf_range(0.15f, 0.3f), "9e9e9e"_c, { x, 0.05f, -37.95f }, props, { 1.3f, 0.6f, 1 }, 12); // rock
		if (rng->randf() < 0.35f)
			cylinder(0.22f, 0.22f, 0.02f, "4caf50"_c, { x + 0.6f, 0.08f, kLakeZ + rng->randf_range(-3.5f, 3.5f) }, props, 8)->set_scale({ 1, 1, 0.8f }); // lily pad
	}
}

} // namespace

// --- The lake ---

Node3D *FarmWater::jetty_model() {
	const Color wood = "8d6e4a"_c;
	Node3D *root = memnew(Node3D);
	box({ 1.6f, 0.1f, 2.4f }, wood, { 0, 0.22f, -1.1f }, root); // deck
	for (int i = 0; i < 6; i++)
		box({ 1.6f, 0.02f, 0.05f }, dim(wood, 0.75f), { 0, 0.28f, -0.05f - 0.4f * i }, root); // planks
	for (float z : { 0.0f, -1.1f, -2.2f })
		for (float x : { -0.72f, 0.72f })
			cylinder(0.06f, 0.06f, 0.6f, dim(wood, 0.7f), { x, 0.1f, z }, root, 6); // posts
	cylinder(0.08f, 0.08f, 0.7f, "455a64"_c, { 0.5f, 0.6f, 0 }, root, 8); // pump
	box({ 0.4f, 0.05f, 0.06f }, "37474f"_c, { 0.62f, 0.95f, 0 }, root); // handle
	box({ 0.18f, 0.05f, 0.05f }, "37474f"_c, { 0.5f, 0.82f, 0.1f }, root); // spout
	for (float x : { -0.45f, -0.13f })
		AddonModels::water(scaled_pivot(root, { x, kDeckTop, 0.05f }, {}, 0.8f));
	return root;
}

float FarmWater::footing(float z) {
	const float edge = kJettyZ + 0.1f;
	return kDeckTop * std::clamp((edge + kStepUp - z) / kStepUp, 0.0f, 1.0f);
}

// One behind every region, owned or not
std::vector<float> FarmWater::jetties_between(float west, float east) {
	std::vector<float> jetties;
	for (const Region &region : Region::all())
		if (region.x >= west && region.x <= east)
			jetties.push_back(region.x);
	return jetties;
}

Node3D *FarmWater::lake_model(float west, float east) {
	const float width = east - west, middle = (west + east) / 2;
	Node3D *root = memnew(Node3D);
	shadowless_box({ width + 3, 0.04f, 12.6f }, "d8c79a"_c, { middle, 0.02f, kLakeZ }, root); // sand
	add_water(root, middle, width);

	Node3D *props = memnew(Node3D);
	for (const float x : jetties_between(west, east))
		placed(jetty_model(), { x, 0, kJettyZ }, props);
	add_shore(props, west, east);

	std::vector<Node3D *> parts;
	for (int i = 0; i < props->get_child_count(); i++)
		parts.push_back(Object::cast_to<Node3D>(props->get_child(i)));
	in_pieces(parts, [](const Node3D *part) { return part->get_position().x; }, [&](const std::vector<Node3D *> &here) {
		Node3D *piece = memnew(Node3D);
		for (Node3D *part : here) {
			props->remove_child(part);
			piece->add_child(part);
		}
		MeshInstance3D *shown = Models::merge_node(piece);
		shown->add_to_group("never_culled"); // the shadow culling measures from a node's origin
		root->add_child(shown);
	});
	memdelete(props);
	return root;
}

void FarmWater::build_lake() {
	std::vector<float> owned;
	for (const Region &region : Region::all())
		if (world->open_regions.has(region.id))
			owned.push_back(region.x);
	if (owned.empty())
		return;
	const float west = *std::min_element(owned.begin(), owned.end()) - kLakeOverhang;
	const float east = *std::max_element(owned.begin(), owned.end()) + kLakeOverhang;
	if (lake && west == lake_lo && east == lake_hi)
		return;

	lake_lo = west;
	lake_hi = east;
	if (lake)
		lake->queue_free();
	lake = lake_model(west, east);
	world->add_child(lake.get());
}

// --- The tanks ---

Node3D *FarmWater::tank_model() {
	const Color blue = "1e88e5"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.3f, 0.3f, 0.8f, blue, { 0, 0.4f, 0 }, root, 12);
	for (float y : { 0.15f, 0.65f })
		cylinder(0.315f, 0.315f, 0.05f, dim(blue, 0.7f), { 0, y, 0 }, root, 12); // hoops
	cylinder(0.08f, 0.08f, 0.06f, "eceff1"_c, { 0.1f, 0.82f, 0.05f }, root, 8); // lid
	box({ 0.06f, 0.06f, 0.14f }, "b0bec5"_c, { 0, 0.18f, 0.33f }, root); // tap
	return root;
}

void FarmWater::_show_tanks() {
	if (tank_mesh.is_null()) {
		Node3D *tank = tank_model();
		tank_mesh = Models::merge_all(tank);
		memdelete(tank);
	}
	std::vector<Transform3D> places;
	for (const Tank &tank : tanks)
		places.emplace_back(Basis(), tank->barrel_pos());
	if (tank_view)
		tank_view->queue_free();
	tank_view = memnew(Node3D);
	in_pieces(places, [this](const std::vector<Transform3D> &piece) {
		MultiMeshInstance3D *row = copies(tank_mesh, Models::farm_material(false), piece);
		row->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_ON);
		row->add_to_group("never_culled"); // the shadow culling measures from a node's origin
		tank_view->add_child(row);
	});
	add_child(tank_view);
}

} // namespace godot
