#include "support/picture.h"

#include "game/models/models.h"
#include "render/server.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/classes/world_environment.hpp>

namespace godot {

namespace {

struct Light {
	const char *sky, *lawn, *ambient, *sun;
	float sun_energy, shadow;
	Vector3 key, shade, rim;
	float spring, summer, autumn, snow, lamps;
};

constexpr Light kLights[] = {
	{ "9fd8f5", "6fb54a", "a3a6e6", "ffe9c8", 0.92f, 0.62f, { 1, 0.97f, 0.9f }, { 0.62f, 0.6f, 0.95f }, { 0.62f, 0.85f, 0.96f }, 1, 0, 0, 0, 0 },
	{ "9fd8f5", "9aa548", "a3a6e6", "ffe9c8", 0.92f, 0.62f, { 1.06f, 0.92f, 0.76f }, { 0.72f, 0.52f, 0.85f }, { 0.62f, 0.85f, 0.96f }, 0, 0, 1, 0, 0 },
	{ "9fd8f5", "e4ecf6", "a3a6e6", "ffe9c8", 0.92f, 0.62f, { 0.93f, 0.97f, 1.05f }, { 0.5f, 0.6f, 1 }, { 0.62f, 0.85f, 0.96f }, 0, 0, 0, 1, 0 },
	{ "101a3a", "6fb54a", "5a64b0", "a9c1ff", 0.13f, 0.25f, { 0.8f, 0.88f, 1.1f }, { 0.4f, 0.45f, 0.9f }, { 0.03f, 0.05f, 0.11f }, 1, 0, 0, 0, 1 },
};

void tell_shaders(const Light &light) {
	RenderingServer *server = RenderingServer::get_singleton();
	server->global_shader_parameter_set("farm_key", light.key);
	server->global_shader_parameter_set("farm_shade", light.shade);
	server->global_shader_parameter_set("farm_rim", light.rim);
	server->global_shader_parameter_set("farm_spring", light.spring);
	server->global_shader_parameter_set("farm_summer", light.summer);
	server->global_shader_parameter_set("farm_autumn", light.autumn);
	server->global_shader_parameter_set("farm_snow", light.snow);
	PackedVector3Array lamps;
	lamps.resize(16);
	lamps.set(0, Vector3(1.4f, 1.2f, 4));
	const Array materials = Models::shared_materials();
	for (int i = 0; i < int(materials.size()); i++) {
		const Ref<ShaderMaterial> material = materials[i];
		material->set_shader_parameter("lamp_pos", lamps);
		material->set_shader_parameter("lamp_on", light.lamps);
	}
}

void collect(Node *node, const Transform3D &place, AABB &box, bool &found) {
	Transform3D here = place;
	if (Node3D *spatial = Object::cast_to<Node3D>(node)) {
		if (!spatial->is_visible())
			return;
		here = spatial->is_set_as_top_level() ? spatial->get_transform() : place * spatial->get_transform();
		const VisualInstance3D *shown = Object::cast_to<VisualInstance3D>(node);
		if (shown && !Object::cast_to<Light3D>(node) && shown->get_aabb().size != Vector3()) {
			const AABB own = here.xform(shown->get_aabb());
			box = found ? box.merge(own) : own;
			found = true;
		}
	}
	for (int32_t i = 0; i < node->get_child_count(true); i++)
		collect(node->get_child(i, true), here, box, found);
}

Ref<Environment> surroundings(const Light &light, bool transparent) {
	Ref<Environment> e;
	e.instantiate();
	e->set_background(transparent ? Environment::BG_CLEAR_COLOR : Environment::BG_COLOR);
	e->set_bg_color(Color::html(light.sky));
	e->set_ambient_source(Environment::AMBIENT_SOURCE_COLOR);
	e->set_ambient_light_color(Color::html(light.ambient));
	e->set_ambient_light_energy(0.4f);
	return e;
}

void add_stage(Node *viewport, const AABB &box, const Shot &shot) {
	const Light &light = kLights[int(shot.season)];
	WorldEnvironment *around = memnew(WorldEnvironment);
	around->set_environment(surroundings(light, shot.transparent));
	viewport->add_child(around);
	DirectionalLight3D *sun = memnew(DirectionalLight3D);
	sun->set_param(Light3D::PARAM_ENERGY, light.sun_energy);
	sun->set_param(Light3D::PARAM_SHADOW_OPACITY, light.shadow);
	sun->set_color(Color::html(light.sun));
	sun->set_shadow(shot.shadows && RenderingServer::get_singleton()->get_rendering_device());
	viewport->add_child(sun);
	sun->set_rotation_degrees(Vector3(-46, -32, 0));
	if (!shot.ground || shot.transparent)
		return;
	Ref<StandardMaterial3D> grass;
	grass.instantiate();
	grass->set_albedo(Color::html(light.lawn));
	Ref<PlaneMesh> plane;
	plane.instantiate();
	const float wide = box.size.length() * 12 + 1;
	plane->set_size(Vector2(wide, wide));
	MeshInstance3D *lawn = memnew(MeshInstance3D);
	lawn->set_mesh(plane);
	lawn->set_material_override(grass);
	lawn->set_position(box.get_center() * Vector3(1, 0, 1) + Vector3(0, MIN(box.position.y, 0.0f) - 0.002f, 0));
	viewport->add_child(lawn);
}

// The camera stands just far enough away for all corners of the box.
void frame(Camera3D *camera, const AABB &box, const Vector3 &from, float aspect) {
	const Vector3 back = from.normalized(), middle = box.get_center();
	const Vector3 up = std::abs(back.y) > 0.99f ? Vector3(0, 0, -1) : Vector3(0, 1, 0);
	const Basis look = Basis::looking_at(-back, up);
	camera->set_fov(24);
	const float y = std::tan(Math::deg_to_rad(12.0f)) * 0.9f, x = y * aspect;
	float far = 0.1f;
	for (int i = 0; i < 8; i++) {
		const Vector3 corner = look.xform_inv(box.get_endpoint(i) - middle);
		far = MAX(far, MAX(std::abs(corner.x) / x, std::abs(corner.y) / y) + corner.z);
	}
	const float radius = box.size.length();
	camera->set_near(MAX(far - radius, far * 0.02f));
	camera->set_far(far + radius * 8 + 1);
	camera->set_transform(Transform3D(look, middle + back * far));
}

} // namespace

int differing_pixels(const Ref<Image> &a, const Ref<Image> &b) {
	const PackedByteArray x = a->get_data(), y = b->get_data();
	int count = 0;
	for (int64_t i = 0; i < x.size(); i += 4)
		count += std::abs(x[i] - y[i]) + std::abs(x[i + 1] - y[i + 1]) + std::abs(x[i + 2] - y[i + 2]) > 9;
	return count;
}

WithDrivers::WithDrivers(Age age) :
		before(render::is_compatibility) {
	render::is_compatibility = age == OLDER;
}

WithDrivers::~WithDrivers() {
	render::is_compatibility = before;
}

void add_daylight(Node *parent) {
	add_stage(parent, AABB(Vector3(-40, 0, -40), Vector3(80, 0, 80)), Shot());
	tell_shaders(kLights[0]);
}

AABB shown_box(Node3D *node) {
	AABB box;
	bool found = false;
	const Node3D *parent = node->is_inside_tree() ? Object::cast_to<Node3D>(node->get_parent()) : nullptr;
	collect(node, parent ? parent->get_global_transform() : Transform3D(), box, found);
	return box;
}

Ref<Image> picture(Node3D *node, const Vector2i &size, const Shot &shot) {
	SceneTree *tree = SceneTree::_get_singleton();
	SubViewport *viewport = memnew(SubViewport);
	const bool is_guest = !node->is_inside_tree();
	viewport->set_size(size);
	viewport->set_msaa_3d(Viewport::MSAA_4X);
	viewport->set_use_own_world_3d(is_guest);
	viewport->set_transparent_background(shot.transparent);
	(is_guest ? tree->get_root() : node->get_viewport())->add_child(viewport);
	if (is_guest)
		viewport->add_child(node);
	const AABB box = shown_box(node);
	if (is_guest)
		add_stage(viewport, box, shot);
	Camera3D *camera = memnew(Camera3D);
	viewport->add_child(camera);
	frame(camera, box, shot.from, float(size.x) / float(size.y));
	if (is_guest)
		tell_shaders(kLights[int(shot.season)]);
	const Ref<Image> image = viewport->get_texture()->get_image();
	if (is_guest) {
		tell_shaders(kLights[0]);
		viewport->remove_child(node);
	}
	memdelete(viewport);
	return image;
}

} // namespace godot
