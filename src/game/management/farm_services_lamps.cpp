// Lamps on the stations, along the belts and by the road; the light that they give at night; the barns' heaters.

#include "game/data/regions.h"
#include "game/management/farm_services.h"
#include "game/management/road_lights.h"
#include "game/models/fittings.h"
#include "game/models/parts.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/stations/conveyor.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/maths.h"

#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/gradient_texture2d.hpp>
#include <godot_cpp/classes/omni_light3d.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>

#include <algorithm>

namespace godot {

using namespace parts;

struct FarmServices::LampKind {
	float bulb_z, bulb_radius, halo_size, range, glow_radius;
};

namespace {

constexpr float kDusk = 0.35f, kFullNight = 0.75f; // of the night's darkness: the lamps come up between the two
constexpr float kGlowReach = 30, kLightReach = 16; // from the farmer
constexpr size_t kShaderLamps = 16;
constexpr float kFirstBeltLamp = 2, kBeltLampGap = 4, kBesideBelt = 0.42f; // metres
constexpr float kPostArm = 0.55f;

Color iron() { return "37474f"_c; }
Color dark_iron() { return "263238"_c; }

Ref<Material> switched_off(const Color &color) {
	return Models::material(color, 0.85f, false);
}

Ref<Texture2D> halo_texture() {
	Ref<Gradient> fade;
	fade.instantiate();
	fade->set_color(0, Color(1, 1, 1, 1));
	fade->set_color(1, Color(1, 1, 1, 0));
	Ref<GradientTexture2D> texture;
	texture.instantiate();
	texture->set_gradient(fade);
	texture->set_width(64);
	texture->set_height(64);
	texture->set_fill(GradientTexture2D::FILL_RADIAL);
	texture->set_fill_from({ 0.5f, 0.5f });
	texture->set_fill_to({ 1, 0.5f });
	return texture;
}

OmniLight3D *add_lamp_light(Node *parent) {
	OmniLight3D *light = memnew(OmniLight3D);
	light->set_color(Color(1, 0.8f, 0.5f));
	light->set_shadow(false);
	light->set_param(Light3D::PARAM_ATTENUATION, 1.6f);
	light->set_cull_mask(0xFFFFD); // all but layer 2
	parent->add_child(light);
	return light;
}

struct NearLamp {
	float distance;
	Vector3 at;
	const FarmServices::LightSpot *spot;
};

void note_if_near(std::vector<NearLamp> &near, const FarmServices::LightSpot &spot, const Vector3 &farmer) {
	const Node3D *node = spot.node.get();
	if (!node || !node->is_inside_tree())
		return;
	const Vector3 at = node->to_global(spot.position);
	if (const float distance = ground_distance(at, farmer); distance < kGlowReach)
		near.push_back({ distance, at, &spot });
}

} // namespace

// --- Models

Node3D *FarmServices::wall_lamp_model() {
	Node3D *root = memnew(Node3D);
	shadowless_box({ 0.05f, 0.05f, 0.16f }, iron(), { 0, 0, 0.08f }, root); // bracket
	shadowless_box({ 0.14f, 0.03f, 0.14f }, dark_iron(), { 0, 0.08f, 0.16f }, root); // shade
	return root;
}

Node3D *FarmServices::road_post_model() {
	Node3D *root = memnew(Node3D);
	cylinder(0.07f, 0.1f, 3, iron(), { 0, 1.5f, 0 }, root, 8);
	cylinder(0.14f, 0.16f, 0.12f, dark_iron(), { 0, 0.06f, 0 }, root, 8);
	for (float side : { -1.0f, 1.0f }) {
		shadowless_box({ 0.6f, 0.07f, 0.07f }, iron(), { 0.28f * side, 2.92f, 0 }, root); // arm
		shadowless_box({ 0.28f, 0.06f, 0.2f }, dark_iron(), { kPostArm * side, 2.9f, 0 }, root); // housing
	}
	return root;
}

Node3D *FarmServices::heater_model() {
	Node3D *root = memnew(Node3D);
	shadowless_box({ 0.62f, 0.62f, 0.26f }, "eceff1"_c, { 0, 0.36f, 0 }, root);
	shadowless_box({ 0.66f, 0.06f, 0.3f }, "90a4ae"_c, { 0, 0.05f, 0 }, root); // foot
	for (float y : { 0.25f, 0.335f, 0.42f, 0.505f })
		shadowless_box({ 0.48f, 0.025f, 0.04f }, iron(), { 0, y, 0.15f }, root); // bars
	shadowless_box({ 0.05f, 0.05f, 0.05f }, "e53935"_c, { 0.22f, 0.6f, 0.14f }, root); // pilot light
	return root;
}

Ref<StandardMaterial3D> FarmServices::halo_mesh() {
	if (_halo.is_null()) {
		_halo.instantiate();
		_halo->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
		_halo->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
		_halo->set_blend_mode(BaseMaterial3D::BLEND_MODE_ADD);
		_halo->set_billboard_mode(BaseMaterial3D::BILLBOARD_ENABLED);
		_halo->set_texture(BaseMaterial3D::TEXTURE_ALBEDO, halo_texture());
		_halo->set_albedo(Color(1, 0.85f, 0.55f, 0.55f));
	}
	return _halo;
}

// --- Putting them up

// What was built since the last scan gets its lamps, and the halos follow the night.
void FarmServices::_lamp_scan() {
	std::erase_if(_lit, [](const Lit &lit) { return !lit.owner; });
	const auto is_new = [this](const Node3D *node) { return std::ranges::find(_lit, WeakNode<Node3D>(node), &Lit::owner) == _lit.end(); };
	for (int i = 0; i < world->get_child_count(); i++) {
		Node *child = world->get_child(i);
		if (Producer *house = Object::cast_to<Producer>(child); house && is_new(house)) {
			_add_wall_lamp(_lit.emplace_back(Lit{ house }), { 1.05f, 1.25f, -1.22f });
			if (house->is_livestock())
				_add_heater(_lit.back());
		} else if (Machine *machine = Object::cast_to<Machine>(child); machine && is_new(machine)) {
			_add_wall_lamp(_lit.emplace_back(Lit{ machine }), { 0.95f, 1.25f, 1.26f });
		} else if (Conveyor *belt = Object::cast_to<Conveyor>(child); belt && is_new(belt)) {
			_add_belt_lamps(_lit.emplace_back(Lit{ belt }), belt);
		}
	}

	for (const Region &region : Region::all())
		if (const String id = region.id; world->open_regions.has(id) && std::ranges::find(_lit_regions, id) == _lit_regions.end())
			_add_road_posts(region);

	for (const Lit &lit : _lit) {
		const bool shines = world->sky->night_amount > kDusk && _has_power(lit.owner.get());
		for (const Lamp &lamp : lit.lamps)
			lamp.halo->set_visible(shines);
	}
}

void FarmServices::_add_wall_lamp(Lit &lit, const Vector3 &at) {
	constexpr LampKind kWallLamp = { .bulb_z = 0.16f, .bulb_radius = 0.07f, .halo_size = 0.6f, .range = 4, .glow_radius = 2.85f };
	Node3D *lamp = Models::pivot(lit.owner.get(), at, Vector3());
	lamp->add_child(Models::baked_mesh("wall_lamp", Models::fn_node(wall_lamp_model), false, true));
	_add_bulb(lit, lamp, kWallLamp);
}

void FarmServices::_add_belt_lamps(Lit &lit, Conveyor *belt) {
	constexpr LampKind kBeltLamp = { .bulb_z = 0, .bulb_radius = 0.055f, .halo_size = 0.4f, .range = 2.4f, .glow_radius = 1.5f };
	Node3D *posts = memnew(Node3D);
	float along = kFirstBeltLamp; // along the stretch, to the next lamp
	for (int i = 0; i + 1 < belt->points.size(); i++) {
		const Vector3 from = belt->points[i], stretch = Vector3(belt->points[i + 1]) - from;
		const Vector3 aside = std::abs(stretch.x) <= std::abs(stretch.z) ? Vector3(kBesideBelt, 0, 0) : Vector3(0, 0, kBesideBelt);
		const float length = stretch.length();
		for (; along < length; along += kBeltLampGap) {
			const Vector3 foot = belt->to_local(from + stretch * (along / length) + aside);
			cylinder(0.025f, 0.035f, 0.62f, iron(), foot + Vector3(0, 0.31f, 0), posts, 6);
			_add_bulb(lit, Models::pivot(belt, foot + Vector3(0, 0.66f, 0), Vector3()), kBeltLamp);
		}
		along -= length;
	}
	if (posts->get_child_count() == 0) // the belt ends before its first lamp
		return memdelete(posts);
	MeshInstance3D *shown = Models::merge_node(posts);
	shown->set_material_override(Models::plain_material());
	shown->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	belt->add_child(shown);
}

void FarmServices::_add_road_posts(const Region &region) {
	constexpr LampKind kRoadLamp = { .bulb_z = 0, .bulb_radius = 0.09f, .halo_size = 0.9f, .range = 7, .glow_radius = 5.1f };
	_lit_regions.push_back(region.id);
	std::vector<float> places;
	for (float side : { -1.0f, 1.0f })
		if (const float x = region.x + 11.3f * side; std::ranges::none_of(_road_posts, [x](float other) { return std::abs(other - x) < 2; }))
			places.push_back(x); // where two regions meet, one post is enough
	if (places.empty())
		return;
	_road_posts.insert(_road_posts.end(), places.begin(), places.end());

	RoadLights *group = memnew(RoadLights);
	group->region_id = region.id;
	world->add_child(group);
	Lit &lit = _lit.emplace_back(Lit{ group });
	for (float post_x : places) {
		Node3D *post = Models::pivot(group, { post_x, 0, 2.95f }, Vector3());
		post->add_child(Models::baked_mesh("road_post", Models::fn_node(road_post_model), true, true));
		for (float x : { -kPostArm, kPostArm })
			_add_bulb(lit, Models::pivot(post, { x, 2.85f, 0 }, Vector3()), kRoadLamp);
	}
}

void FarmServices::_add_bulb(Lit &lit, Node3D *lamp, const LampKind &kind) {
	const Vector3 at(0, 0, kind.bulb_z);
	MeshInstance3D *bulb = sphere(kind.bulb_radius, Color(1, 1, 1), at, lamp, { 1, 1.15f, 1 }, 8);
	bulb->set_name("Bulb");
	bulb->set_mesh(shared_shape(bulb->get_mesh()));
	bulb->set_material_override(world->sky->lamp_glow);
	bulb->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);

	Ref<QuadMesh> square;
	square.instantiate();
	square->set_size({ kind.halo_size, kind.halo_size });
	MeshInstance3D *halo = Models::part(shared_shape(square), Color(1, 1, 1), at, lamp, false);
	halo->set_material_override(halo_mesh());
	halo->hide();
	lit.lamps.push_back({ { lamp, at, kind.range, kind.glow_radius }, bulb, halo });
}

// --- Power

bool FarmServices::_has_power(const Node *owner) const {
	const Breakdown *record = breakdown_of(owner);
	return !record || record->trade != WORD("electric");
}

void FarmServices::_set_bulbs(const Node3D *owner, bool on) {
	const auto lit = std::ranges::find(_lit, WeakNode<Node3D>(owner), &Lit::owner);
	if (lit == _lit.end())
		return;
	for (const Lamp &lamp : lit->lamps)
		lamp.bulb->set_material_override(on ? Ref<Material>(world->sky->lamp_glow) : switched_off("424242"_c));
}

// --- Heaters

void FarmServices::_add_heater(Lit &lit) {
	lit.heater = Models::pivot(lit.owner.get(), { -1.25f, 0, -1.08f }, Vector3());
	lit.heater->add_child(Models::baked_mesh("heater", Models::fn_node(heater_model), false, true));
	lit.grill = shadowless_box({ 0.48f, 0.34f, 0.03f }, Color(1, 1, 1), { 0, 0.38f, 0.13f }, lit.heater);
	lit.grill->set_name("Grill");
}

void FarmServices::_update_heaters() {
	const Ref<Material> hot = Models::material("ff7a1a"_c, 1, true), cold = switched_off("5a5a5a"_c);
	for (const Lit &lit : _lit) {
		if (!lit.heater || !lit.owner)
			continue;
		lit.heater->set_visible(world->sky->is_winter());
		lit.grill->set_material_override(_has_power(lit.owner.get()) ? hot : cold);
	}
}

// --- Their light

void FarmServices::light_up() {
	_lamp_scan();
	_place_lights();
}

// The lamps round the farmer glow through the farm's shaders; only the nearest is a real light.
void FarmServices::_place_lights() {
	const float strength = std::clamp((world->sky->night_amount - kDusk) / (kFullNight - kDusk), 0.0f, 1.0f);
	if (strength <= 0 && _light && !_shaders_lit)
		return; // nothing has changed since dawn
	halo_mesh()->set_albedo(Color(halo_mesh()->get_albedo(), 0.45f * strength));

	std::vector<NearLamp> near;
	if (strength > 0) {
		const Vector3 farmer = world->player->get_global_position();
		for (const Lit &lit : _lit)
			if (_has_power(lit.owner.get()))
				for (const Lamp &lamp : lit.lamps)
					note_if_near(near, lamp.spot, farmer);
		for (const LightSpot &spot : plot_lights)
			note_if_near(near, spot, farmer);
		std::ranges::stable_sort(near, {}, &NearLamp::distance);
	}

	Vector3 glows[kShaderLamps];
	for (size_t i = 0; i < std::min(near.size(), kShaderLamps); i++)
		glows[i] = Vector3(near[i].at.x, near[i].at.z, near[i].spot->glow_radius);
	_light_shaders(glows, strength);

	if (!_light)
		_light = add_lamp_light(world);
	_light->set_visible(!near.empty() && near[0].distance < kLightReach);
	if (_light->is_visible()) {
		_light->set_global_position(near[0].at + Vector3(0, -0.12f, 0));
		_light->set_param(Light3D::PARAM_RANGE, near[0].spot->range);
		_light->set_param(Light3D::PARAM_ENERGY, 1.3f * strength);
	}
}

// `glows`: x, z and radius of each lamp
void FarmServices::_light_shaders(std::span<const Vector3> glows, float strength) {
	PackedVector3Array lamps;
	for (size_t i = 0; i < kShaderLamps; i++)
		lamps.push_back(i < glows.size() ? glows[i] : Vector3());
	for (const Array &materials : { Models::ground_materials().values(), world->tuft_materials, Models::shared_materials() })
		for (int i = 0; i < materials.size(); i++)
			if (ShaderMaterial *material = live_in<ShaderMaterial>(materials[i])) {
				material->set_shader_parameter(INTERNED("lamp_pos"), lamps);
				material->set_shader_parameter(INTERNED("lamp_on"), strength);
			}
	_shaders_lit = strength > 0;
}

} // namespace godot
