#pragma once

#include "game/models/addon_models.h"
#include "game/models/service_models.h"

#include <cmath>

// Short names for what buildings, props and goods are made of: a source file of models says `using namespace parts;`
// The arguments stand in the order of the full names.
namespace godot::parts {

inline MeshInstance3D *box(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent, const Vector3 &rotation = Vector3()) {
	return Buildings::rot_box(size, color, position, parent, rotation);
}
inline constexpr auto &sphere = Models::sphere;
inline MeshInstance3D *ball(float radius, const Color &color, const Vector3 &position, Node3D *parent, int segments) {
	return Models::sphere(radius, color, position, parent, Vector3(1, 1, 1), segments);
}
inline constexpr auto &cylinder = Models::cylinder;
inline constexpr auto &torus = AddonModels::torus;
inline constexpr auto &beam = ServiceModels::beam;
inline constexpr auto &lying_cylinder = ServiceModels::lying_cylinder;

// A point on an upright ring round the origin
inline Vector3 on_ring(float angle, float radius, float height) {
	return Vector3(radius * std::cos(angle), height, radius * std::sin(angle));
}
constexpr double kGoldenAngle = 2.39996; // spreads things evenly, however many they are

} // namespace godot::parts
