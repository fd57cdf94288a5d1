#include "game/sky/night_fx.h"

#include "game/sky/farm_sky.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/random.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/viewport.hpp>

namespace godot {

namespace {

constexpr int kStars = 230, kFlies = 30;
constexpr float kDomeRadius = 110;
constexpr float kLeastAmount = 0.01f; // less can't be seen, and isn't worth sending

constexpr const char *kShaderHead = R"(shader_type spatial;
render_mode unshaded, blend_add, depth_draw_never, cull_disabled, skip_vertex_transform, fog_disabled, shadows_disabled;
#include "res://shaders/colors.gdshaderinc"
uniform float amount = 0.0;
varying float glow;
)";

// Custom data: size, speed and phase of the twinkle, warmth
constexpr const char *kStarShader = R"(
varying vec3 tint;

void vertex() {
	VERTEX = (MODELVIEW_MATRIX * vec4(0.0, 0.0, 0.0, 1.0)).xyz + vec3(VERTEX.xy * INSTANCE_CUSTOM.x, 0.0);
	glow = 0.6 + 0.4 * sin(TIME * (0.8 + 2.2 * INSTANCE_CUSTOM.y) + TAU * INSTANCE_CUSTOM.z);
	tint = mix(vec3(0.75, 0.85, 1.0), vec3(1.0, 0.93, 0.75), INSTANCE_CUSTOM.w);
}

void fragment() {
	ALBEDO = OUTPUT_IS_SRGB ? to_srgb(tint) : tint;
	ALPHA = smoothstep(0.5, 0.05, distance(UV, vec2(0.5))) * glow * amount;
}
)";

// Custom data: phase and speed of the flight, speed of the blinking. The swarm is a tile that repeats round `center`.
constexpr const char *kFireflyShader = R"(
uniform vec3 center = vec3(0.0);
uniform vec2 zone = vec2(-30.0, 0.0); // from z to z: the fields and ponds

void vertex() {
	vec3 p = MODEL_MATRIX[3].xyz;
	p.x = center.x + mod(p.x - center.x + 13.0, 26.0) - 13.0;
	p.z = center.z + mod(p.z - center.z + 12.0, 24.0) - 12.0;
	float phase = TAU * INSTANCE_CUSTOM.x;
	float flown = TIME * (0.35 + 0.45 * INSTANCE_CUSTOM.y);
	p += vec3(1.1 * sin(flown + phase), 0.35 * sin(1.7 * flown + 2.0 * phase), 1.1 * cos(0.8 * flown + phase));
	float inside = smoothstep(zone.x, zone.x + 2.0, p.z) * (1.0 - smoothstep(zone.y - 2.0, zone.y, p.z));
	float blink = 0.5 + 0.5 * sin(TIME * (1.1 + 1.4 * INSTANCE_CUSTOM.z) + 3.0 * phase);
	glow = blink * blink * blink * inside;
	VERTEX = (VIEW_MATRIX * vec4(p, 1.0)).xyz + vec3(VERTEX.xy * 0.42, 0.0);
}

void fragment() {
	float d = distance(UV, vec2(0.5));
	float halo = smoothstep(0.5, 0.0, d);
	float core = smoothstep(0.14, 0.0, d);
	vec3 color = mix(vec3(0.75, 1.0, 0.35), vec3(1.0, 1.0, 0.85), core);
	ALBEDO = OUTPUT_IS_SRGB ? to_srgb(color) : color;
	ALPHA = (0.8 * halo * halo + core) * (0.2 + 1.3 * glow) * amount;
}
)";

float any_share() {
	return random_between(0, 1);
}

Ref<MultiMesh> make_multimesh(const Ref<Mesh> &quad, int count) {
	Ref<MultiMesh> lights;
	lights.instantiate();
	lights->set_transform_format(MultiMesh::TRANSFORM_3D);
	lights->set_use_custom_data(true);
	lights->set_mesh(quad);
	lights->set_instance_count(count);
	return lights;
}

} // namespace

void NightFx::_ready() {
	sky = Object::cast_to<FarmSky>(get_parent());
	Ref<QuadMesh> quad;
	quad.instantiate();
	quad->set_size(Vector2(1, 1));
	build_stars(quad);
	build_flies(quad);
}

NightFx::Layer NightFx::make_layer(const Ref<Mesh> &quad, int count, const char *shader_code) {
	Ref<Shader> shader;
	shader.instantiate();
	shader->set_code(String(kShaderHead) + shader_code);

	Layer layer;
	layer.material.instantiate();
	layer.material->set_shader(shader);
	layer.node = memnew(MultiMeshInstance3D);
	layer.node->set_multimesh(make_multimesh(quad, count));
	layer.node->set_material_override(layer.material);
	layer.node->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	layer.node->hide();
	add_child(layer.node);
	return layer;
}

void NightFx::build_stars(const Ref<Mesh> &quad) {
	stars = make_layer(quad, kStars, kStarShader);
	stars.node->set_extra_cull_margin(120);
	const Ref<MultiMesh> dome = stars.node->get_multimesh();
	for (int i = 0; i < kStars; i++) {
		const float round = random_between(-1.3f, 1.3f), up = Math::deg_to_rad(random_between(-14, 42));
		const Vector3 direction(std::cos(up) * std::sin(round), std::sin(up), -std::cos(up) * std::cos(round));
		const float size = chance(0.12) ? random_between(2.4f, 3.2f) : random_between(1.1f, 1.9f);
		dome->set_instance_transform(i, Transform3D(Basis(), direction * kDomeRadius));
		dome->set_instance_custom_data(i, Color{ size, any_share(), any_share(), any_share() });
	}
}

void NightFx::build_flies(const Ref<Mesh> &quad) {
	flies = make_layer(quad, kFlies, kFireflyShader);
	flies.material->set_shader_parameter("zone", Vector2(-30, 0.2f));
	flies.node->set_custom_aabb(AABB(Vector3(-10000, -10, -10000), Vector3(20000, 30, 20000))); // they may be anywhere
	const Ref<MultiMesh> swarm = flies.node->get_multimesh();
	for (int i = 0; i < kFlies; i++) {
		swarm->set_instance_transform(i, Transform3D(Basis(), Vector3{ 26 * any_share(), random_between(0.45f, 1.7f), 24 * any_share() }));
		swarm->set_instance_custom_data(i, Color{ any_share(), any_share(), any_share(), 0 });
	}
}

void NightFx::_process(double delta) {
	if (!sky || !sky->world)
		return;
	const float clear = 1 - sky->intensity;
	stars.set_amount(Math::smoothstep(0.45f, 0.95f, sky->night_amount) * clear);
	flies.set_amount(Math::smoothstep(0.6f, 1.0f, sky->night_amount) * clear * (1 - sky->season_w[FarmSky::WINTER]));
	const Camera3D *camera = stars.node->is_visible() ? get_viewport()->get_camera_3d() : nullptr;
	if (camera)
		stars.node->set_global_position(camera->get_global_position());
	if (flies.node->is_visible())
		flies.material->set_shader_parameter(INTERNED("center"), sky->world->cam_at);
}

void NightFx::Layer::set_amount(float target) {
	node->set_visible(target > kLeastAmount);
	if (std::abs(target - amount) < kLeastAmount)
		return;
	amount = target;
	material->set_shader_parameter(INTERNED("amount"), amount);
}

} // namespace godot
