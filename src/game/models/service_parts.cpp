// Parts that the service shops share with other buildings.

#include "game/models/service_models.h"

#include "game/models/flat_mesh.h"
#include "game/models/parts.h"
#include "support/lasting.h"

#include <godot_cpp/classes/geometry2d.hpp>

namespace godot {

using namespace parts;

MeshInstance3D *ServiceModels::beam(Node3D *parent, const Vector3 &a, const Vector3 &b, float radius, const Color &color, int segments) {
	const Vector3 middle = (a + b) / 2;
	MeshInstance3D *rod = cylinder(radius, radius, a.distance_to(b), color, middle, parent, segments);
	if (a != b)
		rod->set_transform(Transform3D(Basis(Quaternion(Vector3(0, 1, 0), (b - a).normalized())), middle));
	return rod;
}

MeshInstance3D *ServiceModels::lying_cylinder(float radius, float length, const Color &color, const Vector3 &position, Node3D *parent, int segments) {
	MeshInstance3D *disc = cylinder(radius, radius, length, color, position, parent, segments);
	Models::set_pitch(disc, float(Math_PI / 2));
	return disc;
}

MeshInstance3D *ServiceModels::extrude_outline(const Array &outline, float depth, const Color &color, const Vector3 &position, Node3D *parent, float scale) {
	PackedVector2Array points;
	for (int i = 0; i < int(outline.size()); i++)
		points.push_back(Vector2(outline[i]) * scale);
	const int count = int(points.size());
	const Vector3 front(0, 0, depth / 2);
	const auto at = [&](int i) { return Vector3(points[i].x, points[i].y, 0); };

	FlatMesh faces;
	const PackedInt32Array caps = Geometry2D::get_singleton()->triangulate_polygon(points); // none for a crossed outline
	for (int i = 0; i + 2 < int(caps.size()); i += 3) {
		const Vector3 a = at(caps[i]), b = at(caps[i + 1]), c = at(caps[i + 2]);
		faces.add(a + front, b + front, c + front, { 0, 0, 1 });
		faces.add(a - front, b - front, c - front, { 0, 0, -1 });
	}

	float area = 0;
	for (int i = 0; i < count; i++)
		area += points[i].cross(points[(i + 1) % count]);
	const float outward = area > 0 ? 1 : -1;
	for (int i = 0; i < count; i++) {
		const Vector3 a = at(i), b = at((i + 1) % count), normal = Vector3(b.y - a.y, a.x - b.x, 0).normalized() * outward;
		faces.add(a + front, b + front, b - front, normal);
		faces.add(a + front, b - front, a - front, normal);
	}
	return faces.part(color, position, parent);
}

void ServiceModels::sag_cable(Node3D *parent, const Vector3 &a, const Vector3 &b, float sag, const Color &color, float radius) {
	Vector3 from = a;
	for (int i = 1; i <= 5; i++) {
		const double t = i / 5.0;
		const Vector3 to = a + (b - a) * float(t) - Vector3(0, float(sag * 4 * t * (1 - t)), 0);
		beam(parent, from, to, radius, color, 4);
		from = to;
	}
}

void ServiceModels::cable_drum(Node3D *parent, const Vector3 &base, float radius, const Color &cable) {
	const Color wood = "b5874f"_c;
	const Vector3 axis = base + Vector3(0, radius, 0);
	for (float side : { -1.0f, 1.0f })
		roller(radius, 0.05f, wood, axis + Vector3(side * 0.6f * radius, 0, 0), parent, 14); // flanges
	roller(0.72f * radius, 1.15f * radius, cable, axis, parent, 14);
	for (float side : { -1.0f, 1.0f })
		roller(0.18f * radius, 0.02f, dim(wood, 0.6f), axis + Vector3(side * (0.6f * radius + 0.03f), 0, 0), parent, 8); // hubs
}

// --- Pictures and signs ---

void ServiceModels::cross_mark(Node3D *parent, const Vector3 &position, float size, const Color &color, float depth) {
	box({ size, 0.34f * size, depth }, color, position, parent);
	box({ 0.34f * size, size, depth }, color, position, parent);
}

void ServiceModels::paw_print(Node3D *parent, const Vector3 &centre, float size, const Color &color, float thickness) {
	lying_cylinder(size, thickness, color, centre - Vector3(0, 0.25f * size, 0), parent, 12)->set_scale({ 1.15f, 1, 0.9f });
	const struct { float x, y, reach; } toes[] = {
		{ -0.8829476f, 0.4694716f, 1.45f },
		{ -0.3534749f, 0.9354441f, 1.6f },
		{ 0.3518417f, 0.9360595f, 1.6f },
		{ 0.8821269f, 0.4710118f, 1.45f },
	};
	for (const auto &toe : toes)
		lying_cylinder(0.42f * size, thickness, color, centre + Vector3(toe.reach * toe.x, toe.reach * toe.y * 0.9f - 0.05f, 0) * size, parent, 10);
}

const Array &ServiceModels::bolt_outline() {
	static const Array &points = lasting(Array::make(Vector2(0.08f, 0.5f), Vector2(-0.18f, -0.02f), Vector2(-0.02f, -0.02f),
			Vector2(-0.1f, -0.5f), Vector2(0.2f, 0.06f), Vector2(0.04f, 0.06f), Vector2(0.18f, 0.5f)));
	return points;
}

Array ServiceModels::arc_points(float radius, float centre_y, float tip_y) {
	Array points = Array::make(Vector2(0, tip_y));
	for (int i = 0; i <= 22; i++) {
		const float angle = i * 5.061455f / 22 - 0.9599311f; // from -55 to 235 degrees
		points.push_back(Vector2(radius * std::cos(angle), centre_y + radius * std::sin(angle)));
	}
	return points;
}

void ServiceModels::map_pin(Node3D *parent, const Color &rim) {
	extrude_outline(arc_points(0.4f, 0.56f, -0.08f), 0.08f, rim, {}, parent, 1);
	extrude_outline(arc_points(0.34f, 0.56f, 0), 0.1f, "ffffff"_c, {}, parent, 1);
}

Label3D *ServiceModels::sign_text(const String &text, float letter_height, const Color &color, const Vector3 &position, Node3D *parent) {
	constexpr int kFontSize = 96;
	Label3D *label = Models::label(text, kFontSize, color, position, parent, false, 10);
	label->set_pixel_size(letter_height / kFontSize);
	label->set_rotation({});
	label->set_visibility_range_end(0); // as far as its board
	return label;
}

Node3D *ServiceModels::sign_board(Node3D *parent, const Vector3 &position, float width, const Color &face, const Color &frame, const String &text, const Color &text_color, float letter_height) {
	const Vector3 tilt(-0.5235988f, 0, 0), out(0, 0.5f, 0.8660254f); // leans back by 30 degrees
	for (float side : { -0.38f, 0.38f })
		box({ 0.06f, 0.42f, 0.06f }, frame, position + Vector3(side * width, -0.16f, -0.12f), parent); // posts
	box({ width + 0.1f, 0.5f, 0.05f }, frame, position - 0.03f * out, parent, tilt);
	box({ width, 0.42f, 0.06f }, face, position, parent, tilt);
	sign_text(text, letter_height, text_color, position + 0.045f * out, parent)->set_rotation(tilt);
	return pivot(parent, position + 0.04f * out, tilt);
}

// --- What is lit at night ---

Node3D *ServiceModels::night_glow_group(Node3D *parent) {
	Node3D *lights = Models::pivot("NightGlow", {}, parent);
	lights->hide();
	return lights;
}

static Node *take_lights(Node3D *shop) {
	Node *lights = shop->get_node_or_null(NodePath("NightGlow"));
	if (lights)
		shop->remove_child(lights);
	return lights;
}

Node3D *ServiceModels::bake_shop(Node3D *shop, const String &key) {
	Node *lights = take_lights(shop);
	Models::bake_children(shop, key, true, false);
	if (lights)
		shop->add_child(lights);
	return shop;
}

Node3D *ServiceModels::without_lights(Node3D *shop) {
	if (Node *lights = take_lights(shop))
		memdelete(lights);
	return shop;
}

static MeshInstance3D *glowing(MeshInstance3D *part) {
	part->set_material_override(Models::material(ServiceModels::glow_color(), 0.5f, true));
	part->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	return part;
}

MeshInstance3D *ServiceModels::glow_box(Node3D *parent, const Vector3 &size, const Vector3 &position) {
	return glowing(box(size, glow_color(), position, parent));
}

MeshInstance3D *ServiceModels::glow_ball(Node3D *parent, float radius, const Vector3 &position) {
	return glowing(ball(radius, glow_color(), position, parent, 8));
}

void ServiceModels::window(Node3D *parent, Node3D *glow_parent, const Color &frame, const Vector3 &centre, float width, float height) {
	const auto at = [&](float x, float y, float z) { return centre + Vector3(x, y, z); };
	box({ width + 0.12f, height + 0.12f, 0.05f }, frame, at(0, 0, 0.025f), parent);
	box({ width, height, 0.04f }, glass_color(), at(0, 0, 0.04f), parent);
	box({ 0.12f * width, 0.5f * height, 0.01f }, glass_color().lightened(0.45f), at(-0.18f * width, 0.12f * height, 0.062f), parent, { 0, 0, -0.5f }); // glint
	glow_box(glow_parent, { width - 0.02f, height - 0.02f, 0.004f }, at(0, 0, 0.064f));
	box({ 0.04f, height, 0.03f }, frame, at(0, 0, 0.075f), parent);
	box({ width, 0.04f, 0.03f }, frame, at(0, 0, 0.075f), parent);
	box({ width + 0.2f, 0.06f, 0.12f }, dim(frame, 0.92f), at(0, -0.5f * height - 0.07f, 0.06f), parent); // sill
}

} // namespace godot
