#include "render/mesh_data.h"

#include <algorithm>
#include <cmath>

namespace godot {

std::vector<RetiredGpu> &retired_gpu() {
	static auto *retired = new std::vector<RetiredGpu>; // resources may die after the program's statics
	return *retired;
}

void retire_gpu(GpuKind kind, uint32_t number) {
	if (number)
		retired_gpu().push_back({ kind, number });
}

// Ten signed bits per axis, x lowest.
uint32_t pack_normal(const Vector3 &normal) {
	auto axis = [](float value) {
		return uint32_t(int(std::clamp(value, -1.0f, 1.0f) * 511.0f + std::copysign(0.5f, value))) & 0x3ff;
	};
	return axis(normal.x) | axis(normal.y) << 10 | axis(normal.z) << 20;
}

Vector3 unpack_normal(uint32_t packed) {
	auto axis = [packed](int shift) {
		int value = (packed >> shift) & 0x3ff;
		return float(value < 512 ? value : value - 1024) / 511.0f;
	};
	return Vector3(axis(0), axis(10), axis(20)).normalized();
}

uint32_t pack_color(const Color &color) {
	auto byte = [](float value) {
		return uint32_t(std::clamp(value, 0.0f, 1.0f) * 255.0f + 0.5f);
	};
	return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

Color unpack_color(uint32_t packed) {
	auto part = [packed](int shift) { return float((packed >> shift) & 0xff) / 255.0f; };
	return Color(part(0), part(8), part(16), part(24));
}

void SurfaceData::measure() {
	box = AABB(vertices[0].position, Vector3());
	for (const MeshVertex &vertex : vertices)
		box.expand_to(vertex.position);
}

void pack_transform(const Transform3D &transform, float r_rows[3][4]) {
	for (int i = 0; i < 3; i++) {
		for (int j = 0; j < 3; j++)
			r_rows[i][j] = transform.basis.rows[i][j];
		r_rows[i][3] = transform.origin[i];
	}
}

Transform3D unpack_transform(const float rows[3][4]) {
	Transform3D transform;
	for (int i = 0; i < 3; i++) {
		for (int j = 0; j < 3; j++)
			transform.basis.rows[i][j] = rows[i][j];
		transform.origin[i] = rows[i][3];
	}
	return transform;
}

void ShapeUser::watch(ShapeUser **p_list) {
	if (list) {
		(previous ? previous->next : *list) = next;
		if (next)
			next->previous = previous;
	}
	list = p_list;
	previous = nullptr;
	next = list ? *list : nullptr;
	if (next)
		next->previous = this;
	if (list)
		*list = this;
}

void ShapeUser::tell(ShapeUser *p_first) {
	for (ShapeUser *user = p_first; user; user = user->next)
		user->_shape_changed();
}

} // namespace godot
