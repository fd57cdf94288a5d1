// A decoration is one baked body, and beside it the few things that glow, move or have a material of their own.

#include "game/models/decor_bodies.h"
#include "support/lasting.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/tween.hpp>

namespace godot {

using namespace parts;

namespace {

constexpr double kJetSwell = 0.55, kSailTurn = 6; // seconds

Ref<StandardMaterial3D> &kept_water() {
	static Ref<StandardMaterial3D> &kept = lasting<Ref<StandardMaterial3D>>();
	return kept;
}

MeshInstance3D *add_body(Node3D *parent, const char *key, Node3D *(*build)(), bool cast_shadows = true) {
	MeshInstance3D *body = Models::baked_mesh(key, Models::fn_node(build), cast_shadows, false);
	parent->add_child(body);
	return body;
}

MeshInstance3D *add_water(Node3D *parent, const char *key, Node3D *(*build)()) {
	MeshInstance3D *water = add_body(parent, key, build, false);
	water->set_material_override(Decor::water_material());
	return water;
}

// The farm's own hen, cast in another material
void add_statue(Node3D *parent, const Color &color, float x, float scale, float yaw) {
	MeshInstance3D *hen = Models::baked_mesh("animal_egg", Models::builder([] { return Models::hen(false); }), true, false);
	hen->set_material_override(Models::material(color, 0.25f, false));
	placed(hen, { x, 0.93f, -0.04f }, parent, scale, yaw);
}

Node3D *moving_part(const Node3D *decoration, const StringName &name) {
	return decoration->has_meta(name) ? live_in<Node3D>(decoration->get_meta(name)) : nullptr;
}

} // namespace

void Decor::reset_statics() {
	kept_water().unref();
}

Ref<Material> Decor::water_material() {
	Ref<StandardMaterial3D> &water = kept_water();
	if (water.is_null()) {
		water.instantiate();
		water->set_flag(BaseMaterial3D::FLAG_ALBEDO_FROM_VERTEX_COLOR, true);
		water->set_flag(BaseMaterial3D::FLAG_SRGB_VERTEX_COLOR, true);
		water->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
		water->set_cull_mode(BaseMaterial3D::CULL_DISABLED);
		water->set_roughness(0.1f);
		water->set_specular(0.8f);
	}
	return water;
}

Node3D *Decor::build(const String &id, const Ref<Material> &lamp_material) {
	Node3D *root = memnew(Node3D);
	if (id == "flowers") {
		add_body(root, "decor_flowers", decor_bodies::flower_bed);
	} else if (id == "bench") {
		add_body(root, "decor_bench", decor_bodies::bench);
	} else if (id == "gazebo") {
		add_body(root, "decor_gazebo", decor_bodies::gazebo);
	} else if (id == "tree") {
		placed(Models::any_tree(0), {}, root, 1.15f);
	} else if (id == "lamp") {
		add_body(root, "decor_lamp", decor_bodies::lamp_post);
		MeshInstance3D *bulb = sphere(0.125f, Color(1, 1, 1), { 0, 2.26f, 0 }, root, { 1, 1.35f, 1 }, 10);
		bulb->set_material_override(lamp_material);
		bulb->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	} else if (id == "fountain") {
		add_body(root, "decor_fountain", decor_bodies::fountain);
		add_water(root, "decor_fountain_water", decor_bodies::fountain_water);
		MeshInstance3D *jet = add_water(root, "decor_fountain_jet", decor_bodies::fountain_jet);
		jet->set_position({ 0, 1.885f, 0 });
		root->set_meta("jet", jet);
	} else if (id == "windmill") {
		add_body(root, "decor_windmill", decor_bodies::windmill);
		Node3D *hub = Models::pivot(root, hub_offset(), {});
		add_body(hub, "decor_blades", decor_bodies::windmill_sails);
		root->set_meta("hub", hub);
	} else if (id == "statue") {
		add_body(root, "decor_pedestal", decor_bodies::pedestal);
		add_statue(root, "ffc107"_c, 0, 1.6f, kHalfTurn);
	} else if (id == "friends") {
		add_body(root, "decor_pedestal", decor_bodies::pedestal);
		for (float side : { -1, 1 })
			add_statue(root, side < 0 ? "ffc107"_c : "f48fb1"_c, 0.17f * side, 1.05f, kHalfTurn + 0.9f * side); // turned apart, or their heads would merge
	}
	return root;
}

void Decor::animate(Node3D *node) {
	if (Node3D *jet = moving_part(node, "jet")) {
		const Vector3 low(1, 0.85f, 1), high(1.12f, 1.15f, 1.12f);
		jet->set_scale(low);
		const Ref<Tween> swell = jet->create_tween()->set_loops();
		for (const Vector3 &scale : { high, low })
			swell->tween_property(jet, "scale", scale, kJetSwell)->set_trans(Tween::TRANS_SINE);
	}
	if (Node3D *hub = moving_part(node, "hub"))
		hub->create_tween()->set_loops()->tween_property(hub, "rotation:z", -Math_TAU, kSailTurn)->as_relative();
}

MeshInstance3D *Decor::strut(Node3D *parent, const Vector3 &a, const Vector3 &b, float width, float height, const Color &color) {
	const Vector3 run = b - a, middle = (a + b) / 2;
	const float length = run.length();
	MeshInstance3D *bar = box({ width, height, length }, color, middle, parent);
	if (length > 0) {
		const bool upright = std::abs(run.y) / length >= 0.97f;
		bar->set_transform(Transform3D(Basis::looking_at(run, upright ? Vector3(1, 0, 0) : Vector3(0, 1, 0)), middle));
	}
	return bar;
}

void Decor::window(Node3D *parent, float yaw, float y, float distance, float tilt, float width, const Color &shutter) {
	const Color white = "fbf8f0"_c;
	const float height = 1.3f * width;
	Node3D *wall = Models::pivot(Models::pivot(parent, {}, { 0, yaw, 0 }), { 0, y, distance }, { -tilt, 0, 0 });
	box({ width + 0.06f, height + 0.06f, 0.03f }, white, { 0, 0, 0.01f }, wall);
	box({ width, height, 0.03f }, "3f6377"_c, { 0, 0, 0.02f }, wall);
	box({ width, 0.02f, 0.03f }, white, { 0, 0, 0.03f }, wall);
	box({ 0.02f, height, 0.03f }, white, { 0, 0, 0.03f }, wall);
	for (float side : { -1, 1 }) {
		const float x = side * (0.78f * width + 0.03f);
		box({ width / 2, height, 0.025f }, shutter, { x, 0, 0.02f }, wall);
		box({ 0.4f * width, 0.015f, 0.01f }, dim(shutter, 0.7f), { x, 0, 0.035f }, wall);
	}
	box({ width + 0.12f, 0.04f, 0.08f }, white, { 0, -height / 2 - 0.05f, 0.04f }, wall); // sill
}

} // namespace godot
