#include "game/map/map_plot.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/hud/ui.h"
#include "game/management/farm_services.h"
#include "game/map/shared_map.h"
#include "game/models/in_pieces.h"
#include "game/models/parts.h"
#include "game/sky/farm_sky.h"
#include "game/stations/producer.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/countdown.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr const char *kPlotKinds[] = { "producer", "stall", "machine", "factory", "restaurant", "depot", "field", "service" };
constexpr size_t kMostHerds = 8;
constexpr float kRegionSight = 120, kTokenSight = 48, kNameSight = 240;
constexpr float kHandsMoveWithin = 88, kAnimalsMoveWithin = 68; // metres from the camera
constexpr float kDusk = 0.35f;
const Vector3 kSignPos(0, 0, 25.5f);
constexpr const char *kNameSign = "Name";
constexpr int kNameFont = 120;
constexpr float kWidestName = 8.5f; // that an upright screen shows whole from the entrance

Dictionary &entry_cache() {
	static Dictionary &entries = lasting<Dictionary>();
	return entries;
}

struct Sited {
	String what;
	Vector2 at;
};

// "coop@eggs@1,barn@ext2@3": things in building slots
std::vector<Sited> read_sites(const String &text) {
	std::vector<Sited> sites;
	for (const String &item : text.split(",", false)) {
		const PackedStringArray fields = item.split("@");
		if (fields.size() != 3 || Region::named(fields[1]) < 0)
			continue;
		const int slot = int(std::clamp<int64_t>(fields[2].left(12).to_int(), 0, FarmData::ext_slots(fields[1]) - 1));
		sites.push_back({ fields[0], FarmData::slot_middle(fields[1], slot) });
	}
	return sites;
}

} // namespace

void MapPlot::_bind_methods() {
	ADD_SIGNAL(MethodInfo("solids_changed"));
}

void MapPlot::reset_statics() {
	entry_cache().clear();
	const Array kept = _letters().values();
	for (int i = 0; i < kept.size(); i++)
		if (Node *letters = live_in<Node>(kept[i]))
			memdelete(letters);
	_letters().clear();
}

// --- The catalogue and the summary

bool MapPlot::is_plot_kind(const String &kind) {
	return std::ranges::any_of(kPlotKinds, [&](const char *one) { return kind == one; });
}

Dictionary MapPlot::entry_for(const String &id) {
	Dictionary &entries = entry_cache();
	if (entries.is_empty()) {
		for (const Entry &entry : Entry::all())
			if (!entry.extra())
				entries[entry.id()] = Dictionary(entry);
	}
	return read_dictionary(entries, id);
}

// The entry's own "pos" follows the moves on the player's farm.
Vector2 MapPlot::_catalog_place(const Entry &entry) {
	return entry.home_pos();
}

MapPlot::Farm MapPlot::_read(const Dictionary &summary) {
	Farm farm;
	const PackedStringArray open = read_text(summary, "r", String(), 600).split(",", false);
	for (const Region &region : Region::all())
		farm.open.push_back(open.has(region.id));

	const std::vector<Sited> moves = read_sites(read_text(summary, "m", String(), 2000));
	const Dictionary levels = read_dictionary(summary, "b");
	const Array ids = levels.keys();
	for (int i = 0; i < ids.size(); i++) {
		const Entry entry = entry_for(as_text(ids[i]));
		Building building = { entry.id(), read_int(levels, ids[i], 0, 0, 99), _catalog_place(entry) };
		if (entry.is_empty() || building.level == 0)
			continue;
		for (const Sited &move : moves)
			if (move.what == building.id)
				building.at = move.at;
		farm.buildings.push_back(building);
	}

	// One to a slot, as on a real farm: hundreds in one place would stall the merging.
	for (const Sited &extra : read_sites(read_text(summary, "x", String(), 4000)))
		if (FarmData::kinds().has(extra.what) && std::ranges::find(farm.extras, extra.at, &Extra::at) == farm.extras.end())
			farm.extras.push_back({ extra.what, extra.at });
	return farm;
}

// --- The node

Color MapPlot::ground_green() {
	return "5fb043"_c;
}

Vector3 MapPlot::entrance() {
	return kSignPos + Vector3(0, 0, 4.5f);
}

void MapPlot::name_sign(Node3D *parent, const String &text, const Color &color) {
	parts::placed(Models::baked_mesh("map_signpost", Models::fn_node(signpost), true, false), kSignPos, parent);
	Label3D *name = memnew(Label3D);
	name->set_name(kNameSign);
	name->set_auto_translate_mode(AUTO_TRANSLATE_MODE_DISABLED);
	name->set_font(Models::font());
	name->set_font_size(kNameFont);
	name->set_outline_size(28);
	name->set_outline_modulate(Color(0.08f, 0.1f, 0.16f));
	name->set_billboard_mode(BaseMaterial3D::BILLBOARD_ENABLED);
	name->set_position(kSignPos + Vector3(0, 4.6f, 0));
	name->set_visibility_range_end(kNameSight * SharedMap::zoom_floor());
	name->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	parent->add_child(name);
	write_name(parent, text, color);
}

void MapPlot::write_name(const Node *plot, const String &text, const Color &color) {
	Label3D *name = Object::cast_to<Label3D>(plot->get_node_or_null(kNameSign));
	if (!name)
		return;
	name->set_modulate(color.lightened(0.35f));
	if (name->get_text() == text)
		return;
	name->set_text(text);
	name->set_pixel_size(std::min(0.02f, kWidestName / UI::text_width(text, kNameFont)));
}

void MapPlot::_ready() {
	MapScenery::lay_ground(this, SharedMap::home_rect(), 0, ground_green(), false);
	tokens_root = Models::pivot("Tokens", {}, this);
	labels_root = Models::pivot("Labels", {}, this);
	if (owner != 0)
		name_sign(this, owner_name, colour);
	else
		refresh(Dictionary()); // for its trees
}

void MapPlot::_exit_tree() {
	_unregister_lamps();
}

void MapPlot::refresh(const Dictionary &summary) {
	Farm farm = _read(summary);
	if (drawn == farm)
		return;
	drawn = std::move(farm);
	_build();
}

void MapPlot::keep_off(const Rect2 &ground) {
	if (std::exchange(players_ground, ground) != ground && drawn)
		_build();
}

bool MapPlot::_is_kept_off(const Vector3 &at) const {
	return players_ground.has_point(from_above(at));
}

void MapPlot::_build() {
	UI::free_children(labels_root);
	_parts(*drawn);
	next_job = 0;
	_build_tokens(*drawn);
	_build_lamps();
	emit_signal("solids_changed");
}

void MapPlot::_process(double delta) {
	if (next_job < patches.size())
		_merge(patches[next_job++]);
	if (runs_out(halo_timer, float(delta), 0.5f))
		_show_halos();
	clock += delta;
	if (_is_watched())
		_move_tokens();
}

void MapPlot::_merge(Patch &patch) {
	if (patch.wanted == patch.shown) // a purchase changes one region
		return;
	patch.shown = patch.wanted;
	if (patch.node)
		patch.node->queue_free();
	patch.node = patch.shown.empty() ? nullptr : MapScenery::batch_node(patch.shown, kRegionSight, true);
	if (patch.node)
		parts::placed(patch.node, { 0, 0.005f, 0 }, this); // or its paths would flicker against those of the farm to the west
}

// --- Animals and farm hands

void MapPlot::_build_tokens(const Farm &farm) {
	UI::free_children(tokens_root);
	animals.clear();
	hands.clear();
	if (std::ranges::count(farm.open, true) == 0)
		return;
	_add_animals(farm);
	_add_hands(farm);
}

// At the houses nearest to the middle of the plot. They don't follow a house that was moved.
void MapPlot::_add_animals(const Farm &farm) {
	struct Herd {
		String product;
		Vector2 at;
		int count;
	};
	std::vector<Herd> herds;
	for (const Building &building : farm.buildings) {
		const Entry entry = entry_for(building.id);
		const String product = entry.product();
		if (entry.kind() == "producer" && Producer::is_livestock(product) && !_is_kept_off(on_ground(_catalog_place(entry))))
			herds.push_back({ product, _catalog_place(entry), std::min(building.level / 3 + 1, 3) });
	}
	std::ranges::stable_sort(herds, {}, [](const Herd &herd) { return std::abs(herd.at.x); });
	for (size_t k = 0; k < std::min(herds.size(), kMostHerds); k++)
		for (int i = 0; i < herds[k].count; i++) {
			const Vector3 home = on_ground(herds[k].at + Vector2(-1.6f + 1.6f * i, 3.6f + 0.5f * (i % 2)));
			animals.push_back({ _add_token("animal_" + herds[k].product, Producer::animal_builder(herds[k].product), home), home, k * 1.7f + i * 2.9f });
		}
}

void MapPlot::_add_hands(const Farm &farm) {
	float west = Math_INF, east = -Math_INF;
	for (size_t i = 0; i < farm.open.size(); i++)
		if (const Region &region = Region::all()[i]; farm.open[i] && !region.is_service() && !_is_kept_off({ region.x, 0, 0 })) {
			west = std::min(west, region.x - 11);
			east = std::max(east, region.x + 11);
		}
	if (west > east)
		return;
	const Callable farmer = Models::builder([] { return Models::person(Wardrobe::look("farmer")); });
	for (int i = 0; i < 3; i++)
		hands.push_back({ _add_token("map_hand", farmer, { west, 0, 1.6f - 0.5f * i }), west, east, 37.0f * i, 1.4f + 0.25f * i });
}

Node3D *MapPlot::_add_token(const String &key, const Callable &build, const Vector3 &at) {
	MeshInstance3D *token = Models::baked_mesh(key, build, false, false);
	token->set_visibility_range_end(kTokenSight * SharedMap::zoom_floor());
	return parts::placed(token, at, tokens_root);
}

bool MapPlot::_is_watched() const {
	const Camera3D *camera = hands.empty() && animals.empty() ? nullptr : get_viewport()->get_camera_3d();
	if (!camera)
		return false;
	const Vector3 eye = camera->get_global_position() - get_global_position();
	return std::ranges::any_of(hands, [&](const Hand &hand) { return hand.node->get_position().distance_to(eye) <= kHandsMoveWithin; }) ||
			std::ranges::any_of(animals, [&](const Animal &animal) { return animal.node->get_position().distance_to(eye) <= kAnimalsMoveWithin; });
}

void MapPlot::_move_tokens() {
	for (const Animal &animal : animals) {
		const double round = clock * 0.35 + animal.phase;
		const Vector3 stroll(std::cos(round) * 0.9, std::abs(std::sin(clock * 5 + animal.phase)) * 0.05, std::sin(round * 1.3) * 0.6);
		animal.node->set_transform(MapScenery::place(animal.home + stroll, float(Math_PI - round)));
	}
	for (const Hand &hand : hands) { // to and fro
		const double span = std::max(1.0f, hand.to_x - hand.from_x);
		const double walked = std::fmod(hand.offset + hand.speed * clock, 2 * span);
		const bool eastward = walked <= span;
		const Vector3 at(hand.from_x + (eastward ? walked : 2 * span - walked), std::abs(std::sin(clock * 9 + hand.offset)) * 0.06, hand.node->get_position().z);
		hand.node->set_transform(MapScenery::place(at, yaw_along({ eastward ? 1.0f : -1.0f, 0, 0 })));
	}
}

// --- Lamps

void MapPlot::_build_lamps() {
	for (Node3D **node : { &bulbs, &halos })
		if (*node)
			std::exchange(*node, nullptr)->queue_free();
	_unregister_lamps();
	if (!world || !world->sky || !world->services || lamps.empty())
		return;

	const auto at_every_lamp = [this](const Ref<Mesh> &mesh, const Ref<Material> &material, bool halo) {
		std::vector<Transform3D> places;
		for (const auto &lamp : lamps)
			places.push_back(MapScenery::place(lamp.at, 0, Vector3(1, 1, 1) * (halo ? lamp.halo_size : 1)));
		MultiMeshInstance3D *node = copies(mesh, material, places);
		add_child(node);
		return node;
	};
	Ref<SphereMesh> bulb;
	bulb.instantiate();
	bulb->set_radius(0.08f);
	bulb->set_height(0.18f);
	bulb->set_radial_segments(8);
	bulb->set_rings(4);
	bulbs = at_every_lamp(bulb, world->sky->lamp_glow, false);
	Ref<QuadMesh> square;
	square.instantiate();
	square->set_size({ 1, 1 });
	halos = at_every_lamp(square, world->services->halo_mesh(), true);
	_show_halos();

	lit_by = world->services;
	for (const Lamp &lamp : lamps)
		world->services->plot_lights.push_back({ this, lamp.at, lamp.range, lamp.glow_radius });
}

void MapPlot::_unregister_lamps() {
	if (FarmServices *services = lit_by.get())
		std::erase_if(services->plot_lights, [this](const FarmServices::LightSpot &spot) { return spot.node == WeakNode<Node3D>(this); });
}

void MapPlot::_show_halos() {
	if (halos)
		halos->set_visible(world->sky->night_amount > kDusk);
}

} // namespace godot
