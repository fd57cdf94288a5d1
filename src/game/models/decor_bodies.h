#pragma once

#include "game/models/parts.h"
#include "game/world/decor.h"

// What the decorations are baked from. Only `Decor::build` and the gallery use them.
namespace godot::decor_bodies {

// decor_models_garden.cpp
Node3D *flower_bed();
Node3D *bench();
Node3D *lamp_post(); // without its bulb
Node3D *pedestal();

// decor_models_large.cpp
Node3D *fountain();
Node3D *fountain_water();
Node3D *fountain_jet();
Node3D *windmill();
Node3D *windmill_sails(); // round their hub
Node3D *gazebo();

inline constexpr auto &strut = Decor::strut;

// A point on a ring round the upright axis. Angles are yaws: 0 is the front, and a part turned by the same angle faces outwards.
inline Vector3 around(float yaw, float radius, float height) {
	return Vector3(radius * std::sin(yaw), height, radius * std::cos(yaw));
}
inline Vector3 up(float height) {
	return Vector3(0, height, 0);
}
inline void ring_of_boxes(int count, float first_yaw, float radius, float height, const Vector3 &size, const Color &color, Node3D *parent) {
	for (int k = 0; k < count; k++) {
		const float yaw = first_yaw + k * parts::kFullTurn / count;
		parts::box(size, color, around(yaw, radius, height), parent, { 0, yaw, 0 });
	}
}
// Eight flat sides, one of them to the front
inline void octagon(float top_radius, float bottom_radius, float height, const Color &color, float y, Node3D *parent) {
	Models::set_yaw(parts::cylinder(top_radius, bottom_radius, height, color, up(y), parent, 8), parts::kHalfTurn / 8);
}

} // namespace godot::decor_bodies
