// The four landscapes. Each random draw is a statement of its own: the compiler chooses the order of arguments.

#include "game/map/map_scenery.h"

#include "game/map/shared_map.h"
#include "game/models/map_models.h"
#include "game/models/particles.h"
#include "game/models/parts.h"
#include "support/maths.h"

#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>

namespace godot {

using namespace parts;

namespace {

constexpr const char *kFallingWater = R"(shader_type spatial;
render_mode unshaded, cull_disabled;
#include "res://shaders/colors.gdshaderinc"
void fragment() {
	float s = fract(UV.y * 5.0 - TIME * 1.6 + sin(UV.x * 17.0) * 0.08);
	float foam = smoothstep(0.65, 1.0, s) * 0.55 + smoothstep(0.85, 1.0, UV.y) * 0.5;
	ALBEDO = mix(vec3(0.42, 0.72, 0.93), vec3(0.95, 0.98, 1.0), clamp(foam, 0.0, 1.0));
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
	}
}
)";

Vector3 heading(float yaw) {
	return Vector3(std::sin(yaw), 0, std::cos(yaw));
}

Ref<Mesh> rock(const String &key, int variant, const Color &color) {
	return MapScenery::cached_mesh(key, [=] { return MapModels::rock(variant, color); });
}

Ref<Mesh> puff() {
	const Ref<SphereMesh> mesh = Particles::ball(0.5f, 8);
	mesh->set_rings(4);
	return mesh;
}

} // namespace

// --- Places round the map

Vector3 MapScenery::ring_point(Site &site, float nearest, float farthest) {
	const Vector2 start = site.ring.position, end = site.ring.get_end();
	const float length = site.ring.size.x + 2 * farthest, depth = site.ring.size.y;
	float along = site.rng->randf() * (2 * length + 2 * depth);
	const float out = site.rng->randf_range(nearest, farthest);
	if (along < length)
		return Vector3(start.x - farthest + along, 0, start.y - out);
	along -= length;
	if (along < length)
		return Vector3(start.x - farthest + along, 0, end.y + out);
	along -= length;
	if (along < depth)
		return Vector3(start.x - out, 0, start.y + along);
	return Vector3(end.x + out, 0, start.y + (along - depth));
}

void MapScenery::clear(Batch &batch, const Rect2 &ground) {
	for (Cell &cell : batch)
		std::erase_if(cell.props, [&](const Prop &prop) {
			const AABB body = prop.place.xform(prop.mesh->get_aabb());
			return ground.intersects(Rect2(from_above(body.position), from_above(body.size)));
		});
	std::erase_if(batch, [](const Cell &cell) { return cell.props.empty(); });
}

void MapScenery::scatter(Site &site, const Ref<Mesh> &mesh, int count, const Vector2 &band, const Vector2 &scales) {
	for (int i = 0; i < count; i++) {
		const Vector3 at = ring_point(site, band.x, band.y);
		const float scale = site.rng->randf_range(scales.x, scales.y);
		const float yaw = site.rng->randf() * kFullTurn;
		batch_add(site.props, mesh, place(at, yaw, { scale, scale, scale }));
	}
}

// --- Mountains

void MapScenery::_mountains(Site &site) {
	for (int variant = 0; variant < MapModels::kRockVariants; variant++)
		scatter(site, rock(vformat("map_rock%d", variant), variant, "8d9093"_c), 130, { 3, 70 }, { 1, 3.2f });
	const Ref<Mesh> pine = cached_mesh("tree_pine", Models::pine_tree);
	scatter(site, pine, 650, { 4, 75 }, { 1, 2 });
	scatter(site, pine, 150, { 75, 120 }, { 1.4f, 2.2f });
	scatter(site, cached_mesh("map_cliff", MapModels::cliff), 90, { 10, 120 }, { 0.9f, 2 });
	scatter(site, cached_mesh("map_peak", MapModels::peak), 34, { 45, 140 }, { 0.9f, 1.5f });
	_waterfall(site);
}

void MapScenery::_waterfall(Site &site) {
	const Vector3 foot(site.ring.get_center().x - 120, 0, site.ring.position.y - 34);
	clear(site.props, Rect2(foot.x - 16, foot.z, 32, 34)); // up to the road, which it is seen from
	batch_add(site.props, cached_mesh("map_fall_wall", MapModels::waterfall_wall), place(foot));

	Ref<QuadMesh> sheet;
	sheet.instantiate();
	sheet->set_size({ 7, 17 });
	Ref<Shader> shader;
	shader.instantiate();
	shader->set_code(kFallingWater);
	Ref<ShaderMaterial> flowing;
	flowing.instantiate();
	flowing->set_shader(shader);
	MeshInstance3D *water = Models::part(sheet, Color(1, 1, 1), foot + Vector3(0, 8.6f, 3.05f), site.parent, false);
	water->set_material_override(flowing);
	water->add_to_group("never_culled"); // it shows wherever its wall does
	water->set_visibility_range_end(kSight * SharedMap::zoom_floor());

	CPUParticles3D *splash = Particles{
		.amount = 14, .lifetime_s = 2.2f, .direction = { 0, 1, 0.4f }, .spread = 30, .speed = { 0.6f, 1.4f }, .scale = { 1.2f, 2.4f },
		.gravity = {}, .box = { 3.5f, 0.3f, 1 }, .mesh = puff(), .material = Models::material(Color(1, 1, 1, 0.35f), 1, true),
	}.emitter(foot + Vector3(0, 0.6f, 5), site.parent);
	splash->set_visibility_range_end(kSight * SharedMap::zoom_floor());
	splash->set_emitting(true);
}

// --- Desert

void MapScenery::_desert(Site &site) {
	const Color sands[] = { "d8ad62"_c, "cf9f55"_c };
	for (int variant = 0; variant < 2; variant++)
		scatter(site, cached_mesh(vformat("map_dune%d", variant), [&] { return MapModels::dune(sands[variant]); }), 90, { 8, 150 }, { 0.8f, 1.8f });
	clear(site.props, site.ring); // dunes are wide, and would bury the road and the players on it
	scatter(site, cached_mesh("map_palm", MapModels::palm), 240, { 3, 80 }, { 0.8f, 1.4f });
	scatter(site, cached_mesh("map_cactus", MapModels::cactus), 170, { 3, 80 }, { 0.8f, 1.5f });
	scatter(site, rock("map_rock1s", 1, "c9955c"_c), 110, { 3, 120 }, { 1, 3 });

	const Ref<Mesh> camel = cached_mesh("map_camel", MapModels::camel);
	for (int caravan = 0; caravan < 16; caravan++) {
		const Vector3 leader = ring_point(site, 8, 40);
		const float yaw = site.rng->randf() * kFullTurn;
		for (float behind : { 0.0f, 3.4f, 6.8f })
			batch_add(site.props, camel, place(leader - heading(yaw) * behind, yaw));
	}
	batch_add(site.props, cached_mesh("map_oasis", MapModels::oasis), place({ site.ring.get_end().x + 40, 0, site.ring.get_center().y }));
}

// --- City

void MapScenery::_city(Site &site) {
	const Rect2 pavement = site.ring.grow(6);
	const Vector2 start = pavement.position, end = pavement.get_end();
	const Ref<Mesh> walk = cached_mesh("map_walk", MapModels::pavement);
	for (float z : { start.y, end.y })
		road_strip(site.props, walk, { start.x, z }, { end.x, z });
	for (float x : { start.x, end.x })
		road_strip(site.props, walk, { x, start.y }, { x, end.y });
	_street_lamps(site, pavement);
	_city_blocks(site);

	const Color paints[] = { "e53935"_c, "1e88e5"_c, "fdd835"_c };
	for (int i = 0; i < 40; i++) {
		const Ref<Mesh> car = cached_mesh(vformat("map_car%d", i % 3), [&] { return MapModels::car(paints[i % 3]); });
		const Vector3 at = ring_point(site, 7.5f, 9);
		const bool on_long_side = std::abs(at.z - site.ring.get_center().y) > site.ring.size.y / 2;
		batch_add(site.props, car, place(at, on_long_side ? 0 : kRightAngle));
	}
}

void MapScenery::_street_lamps(Site &site, const Rect2 &pavement) {
	constexpr float kGap = 24, kPoolSight = 60;
	const Ref<Mesh> post = cached_mesh("map_lamp", MapModels::lamp_post);
	const Ref<Mesh> glass = cached_mesh("map_lamp_head", MapModels::lamp_glass);
	const Ref<Mesh> pool = cached_mesh("map_lamp_pool", MapModels::light_pool);
	Batch pools;
	const auto put_up = [&](float x, float z) { // its arm points to the middle of the map
		const Vector3 at(x, 0, z);
		const float yaw = std::atan2(x - site.ring.get_center().x, z - site.ring.get_center().y);
		batch_add(site.props, post, place(at, yaw));
		batch_add(site.glowing, glass, place(at, yaw));
		batch_add(pools, pool, place(at - heading(yaw) * 1.6f));
	};
	const Vector2 start = pavement.position, end = pavement.get_end();
	for (float x = start.x; x < end.x; x += kGap) {
		put_up(x, start.y + 1);
		put_up(x, end.y - 1);
	}
	for (float z = start.y; z < end.y; z += kGap) {
		put_up(start.x + 1, z);
		put_up(end.x - 1, z);
	}

	for (const Rect2 &ground : site.land)
		clear(pools, ground);
	const Ref<StandardMaterial3D> light = MapModels::glow_material();
	light->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
	light->set_albedo(Color(1, 1, 1, 0));
	flush_batches(pools, site.parent, kPoolSight, light);
	site.lights.halo.push_back(light);
}

void MapScenery::_city_blocks(Site &site) {
	constexpr float kBlock = 30, kPitch = 34, kEmptyParcels = 0.18f;
	Ref<Mesh> buildings[MapModels::kCityBuildings];
	for (int variant = 0; variant < MapModels::kCityBuildings; variant++)
		buildings[variant] = cached_mesh(vformat("map_bldg%d", variant), [variant] { return MapModels::city_building(variant); });
	const auto build_on = [&](const Vector3 &parcel) {
		if (site.rng->randf() < kEmptyParcels)
			return;
		const float height = site.rng->randf_range(0.7f, 2.4f);
		const uint32_t variant = site.rng->randi() % MapModels::kCityBuildings;
		const uint32_t quarter_turns = site.rng->randi() & 3;
		batch_add(site.props, buildings[variant], place(parcel, quarter_turns * kRightAngle, { 1, height, 1 }));
	};

	const Ref<Mesh> street = cached_mesh("map_street", MapModels::street);
	const Rect2 town = site.ring.grow(120), kept_free = site.ring.grow(10);
	for (float x = town.position.x; x < town.get_end().x; x += kPitch)
		for (float z = town.position.y; z < town.get_end().y; z += kPitch) {
			if (kept_free.intersects(Rect2(x, z, kBlock, kBlock)))
				continue;
			batch_add(site.props, street, place({ x + 15, 0, z + 32 }));
			batch_add(site.props, street, place({ x + 32, 0, z + 15 }, kRightAngle));
			for (float across : { 7.5f, 22.5f })
				for (float down : { 7.5f, 22.5f })
					build_on({ x + across, 0, z + down });
		}
}

// --- Volcano

void MapScenery::_volcano(Site &site) {
	for (int variant = 0; variant < MapModels::kRockVariants; variant++)
		scatter(site, rock(vformat("map_basalt%d", variant), variant, "2a2626"_c), 170, { 3, 80 }, { 1, 3.4f });
	scatter(site, cached_mesh("map_deadtree", MapModels::dead_tree), 160, { 4, 80 }, { 0.9f, 1.6f });
	scatter(site, cached_mesh("map_cliff_b", MapModels::dark_cliff), 80, { 9, 120 }, { 0.9f, 2 });

	const Ref<Mesh> pool = cached_mesh("map_lava_pool", MapModels::lava_pool);
	for (int i = 0; i < 260; i++) { // draws the yaw before the scale, unlike a scatter
		const Vector3 at = ring_point(site, 4, 75);
		const float yaw = site.rng->randf() * kFullTurn;
		const float scale = site.rng->randf_range(0.7f, 1.6f);
		batch_add(site.glowing, pool, place(at, yaw, { scale, scale, scale }));
	}

	const Vector3 volcano(site.ring.get_center().x - 200, 0, site.ring.position.y - 62);
	for (int i = 0; i < 4; i++)
		_lava_river(site, volcano);
	batch_add(site.props, cached_mesh("map_volcano", MapModels::volcano), place(volcano));
	batch_add(site.glowing, cached_mesh("map_crater", MapModels::crater), place(volcano));

	CPUParticles3D *smoke = Particles{
		.amount = 22, .lifetime_s = 9, .direction = { 0.3f, 1, 0 }, .spread = 18, .speed = { 2, 3.5f }, .scale = { 5, 9 },
		.gravity = { 0.4f, 0.2f, 0 }, .mesh = puff(), .material = Models::material(Color(0.32f, 0.3f, 0.3f, 0.55f), 1, true),
	}.emitter(volcano + Vector3(0, 40, 0), site.parent);
	smoke->set_emission_shape(CPUParticles3D::EMISSION_SHAPE_SPHERE);
	smoke->set_emission_sphere_radius(4);
	smoke->set_pre_process_time(9);
	smoke->set_emitting(true);
}

// It winds towards the map, and ends in a pool short of the ring road.
void MapScenery::_lava_river(Site &site, const Vector3 &volcano) {
	constexpr float kStep = 5, kLeastAhead = 0.2f;
	const Ref<Mesh> segment = cached_mesh("map_lava_seg", MapModels::lava_segment);
	Vector2 at(volcano.x + site.rng->randf_range(-20, 20), volcano.z + 20);
	Vector2 direction = Vector2(site.rng->randf_range(-0.8f, 0.8f), 1).normalized();
	for (int i = 0; i < 30; i++) {
		direction = direction.rotated(site.rng->randf_range(-0.35f, 0.35f));
		if (direction.y < kLeastAhead)
			direction = Vector2(direction.x, kLeastAhead).normalized();
		const Vector2 next = at + direction * kStep;
		if (next.y > site.ring.position.y - 6)
			break;
		batch_add(site.glowing, segment, place(on_ground((at + next) / 2), std::atan2(direction.x, direction.y)));
		at = next;
	}
	batch_add(site.glowing, cached_mesh("map_lava_pool", MapModels::lava_pool), place(on_ground(at)));
}

} // namespace godot
