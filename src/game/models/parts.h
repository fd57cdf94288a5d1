#pragma once

#include "game/models/addon_models.h"
#include "game/models/service_models.h"

#include <cmath>

// Short names for the parts of buildings, props and goods: a source file of models says `using namespace parts;`
// The arguments are in the order of the full names.
namespace godot::parts {

inline MeshInstance3D *box(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent, const Vector3 &rotation = Vector3()) {
	return Buildings::rot_box(size, color, position, parent, rotation);
}
inline MeshInstance3D *shadowless_box(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent) {
	return Models::box(size, color, position, parent, false);
}
inline constexpr auto &sphere = Models::sphere;
inline MeshInstance3D *ball(float radius, const Color &color, const Vector3 &position, Node3D *parent, int segments) {
	return Models::sphere(radius, color, position, parent, Vector3(1, 1, 1), segments);
}
inline constexpr auto &cylinder = Models::cylinder;
inline constexpr auto &torus = AddonModels::torus;
inline constexpr auto &beam = ServiceModels::beam;
inline constexpr auto &lying_cylinder = ServiceModels::lying_cylinder;

// Adds a whole model to another
inline Node3D *placed(Node3D *model, const Vector3 &position, Node3D *parent, float scale = 1, float yaw = 0) {
	model->set_position(position);
	model->set_rotation({ 0, yaw, 0 });
	model->set_scale(Vector3(scale, scale, scale));
	parent->add_child(model);
	return model;
}

constexpr float kRightAngle = float(Math_PI / 2), kHalfTurn = 2 * kRightAngle, kFullTurn = 4 * kRightAngle;
// A cylinder that lies along x
inline MeshInstance3D *roller(float radius, float length, const Color &color, const Vector3 &position, Node3D *parent, int segments) {
	MeshInstance3D *part = cylinder(radius, radius, length, color, position, parent, segments);
	part->set_rotation({ 0, 0, kRightAngle });
	return part;
}
// Holds a model that is shown at another size
inline Node3D *scaled_pivot(Node3D *parent, const Vector3 &position, const Vector3 &rotation, float scale) {
	Node3D *holder = Models::pivot(parent, position, rotation);
	holder->set_scale({ scale, scale, scale });
	return holder;
}

// A point on an upright ring round the origin
inline Vector3 on_ring(float angle, float radius, float height) {
	return Vector3(radius * std::cos(angle), height, radius * std::sin(angle));
}
constexpr double kGoldenAngle = 2.39996; // spreads things evenly, however many they are

} // namespace godot::parts
