#include "game/stations/conveyor.h"

#include "game/models/models.h"
#include "game/sound/sfx.h"

namespace godot {

namespace {

constexpr float kWidth = 0.5f;

// Straight along the axis that it follows most, and long enough to close the corners.
void add_stretch(const Vector3 &a, const Vector3 &b, float height, Node3D *belt) {
	const bool along_x = std::abs(a.x - b.x) > std::abs(a.z - b.z);
	const auto laid = [along_x](float along, float up, float across) { return along_x ? Vector3(along, up, across) : Vector3(across, up, along); };
	const float length = ground_distance(a, b) + kWidth;
	const Vector3 middle = (a + b) / 2;
	Models::box(laid(length, height, kWidth), "37474f"_c, middle + laid(0, height / 2, 0), belt, false);
	for (const float side : { -0.27f, 0.27f })
		Models::box(laid(length, 0.05f, 0.06f), "fbc02d"_c, middle + laid(0, height + 0.02f, side), belt, false);
}

} // namespace

void Conveyor::_ready() {
	set_as_top_level(true);
	set_global_position(Vector3());
	core_join(points, Sfx::instance);
	if (points.size() < 2)
		return;

	Node3D *stretches = memnew(Node3D);
	for (int i = 1; i < points.size(); i++)
		add_stretch(points[i - 1], points[i], height, stretches);
	MeshInstance3D *belt = Models::merge_node(stretches);
	belt->set_material_override(Models::plain_material());
	belt->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	add_child(belt);
}

} // namespace godot
