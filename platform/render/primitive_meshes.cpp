// The shapes that are worked out from a few values.

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/capsule_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/primitive_mesh.hpp>
#include <godot_cpp/classes/prism_mesh.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/bind_value.h"
#include "render/mesh_data.h"
#include "render/primitive_shape.h"

#include <algorithm>
#include <cmath>

namespace godot {

ENGINE_CLASS_IMPL(PrimitiveMesh)
ENGINE_CLASS_IMPL(BoxMesh)
ENGINE_CLASS_IMPL(SphereMesh)
ENGINE_CLASS_IMPL(CylinderMesh)
ENGINE_CLASS_IMPL(CapsuleMesh)
ENGINE_CLASS_IMPL(TorusMesh)
ENGINE_CLASS_IMPL(PlaneMesh)
ENGINE_CLASS_IMPL(QuadMesh)
ENGINE_CLASS_IMPL(PrismMesh)

// --- building ---

void PrimitiveShape::triangle(int32_t a, int32_t b, int32_t c) {
	const Vector3 &from = corners[a].position;
	if (from == corners[b].position || from == corners[c].position || corners[b].position == corners[c].position)
		return; // at the poles and at a cone's tip
	indices.insert(indices.end(), { a, b, c });
}

void PrimitiveShape::rectangle(const Vector3 &middle, const Vector3 &right, const Vector3 &down, int columns, int rows) {
	const Vector3 normal = down.cross(right).normalized();
	sheet(columns, rows, [&](float u, float v) {
		return Corner{ middle + right * (u - 0.5f) + down * (v - 0.5f), normal, Vector2(u, v) };
	});
}

// The direction from the y axis to a point on the rim, for `turn` from 0 to 1. The first is at +z, and the last is exactly the
// first again, so that the body closes.
static Vector3 rim(float turn) {
	const float angle = turn >= 1 ? 0 : turn * float(Math_TAU);
	return Vector3(std::sin(angle), 0, std::cos(angle));
}

// A disc that closes a body at height y.
static void lid(PrimitiveShape &r_shape, float y, float radius, int segments, bool is_top) {
	if (radius <= 0)
		return;
	const Vector3 normal(0, is_top ? 1 : -1, 0);
	const int32_t middle = int32_t(r_shape.corners.size());
	r_shape.corners.push_back({ Vector3(0, y, 0), normal, Vector2(0.5f, 0.5f) });
	for (int i = 0; i <= segments; i++) {
		const Vector3 out = rim(float(i) / segments);
		r_shape.corners.push_back({ out * radius + Vector3(0, y, 0), normal, Vector2(0.5f + out.x * 0.5f, 0.5f + out.z * 0.5f) });
	}
	for (int32_t i = middle + 1; i <= middle + segments; i++)
		is_top ? r_shape.triangle(middle, i + 1, i) : r_shape.triangle(middle, i, i + 1);
}

// --- PrimitiveMesh ---

// Models are made of thousands of these: their corners all go into the same memory.
static PrimitiveShape &empty_shape() {
	static PrimitiveShape &kept = *new PrimitiveShape;
	kept.corners.clear();
	kept.indices.clear();
	return kept;
}

PrimitiveMesh::PrimitiveMesh() = default;
PrimitiveMesh::~PrimitiveMesh() = default;

void PrimitiveMesh::_bind_methods() {
	BIND_VALUE(PrimitiveMesh, OBJECT, material, set_material, get_material);
	ClassDB::bind_method(D_METHOD("get_mesh_arrays"), &PrimitiveMesh::get_mesh_arrays);
}

void PrimitiveMesh::_value_changed() {
	due = true;
	_shape_changed();
}

void PrimitiveMesh::_build() const {
	if (!due)
		return;
	due = false;
	surfaces.clear();
	PrimitiveShape &shape = empty_shape();
	_make(shape);
	if (shape.indices.empty()) // a size of 0
		return;

	auto surface = std::make_unique<SurfaceData>();
	surface->given = 1u << ARRAY_VERTEX | 1u << ARRAY_NORMAL | 1u << ARRAY_TEX_UV | 1u << ARRAY_INDEX;
	surface->material = material;
	surface->indices.assign(shape.indices.begin(), shape.indices.end());
	surface->vertices.resize(shape.corners.size());
	for (size_t i = 0; i < shape.corners.size(); i++) {
		const PrimitiveShape::Corner &corner = shape.corners[i];
		MeshVertex &vertex = surface->vertices[i];
		vertex.position = corner.position;
		vertex.normal = pack_normal(corner.normal);
		vertex.uv[0] = corner.uv.x;
		vertex.uv[1] = corner.uv.y;
	}
	surface->measure();
	surfaces.push_back(std::move(surface));
}

Array PrimitiveMesh::get_mesh_arrays() const {
	PrimitiveShape &shape = empty_shape();
	_make(shape);
	PackedVector3Array points, normals;
	PackedVector2Array uvs;
	PackedInt32Array indices;
	points.resize(shape.corners.size());
	normals.resize(shape.corners.size());
	uvs.resize(shape.corners.size());
	indices.resize(shape.indices.size());
	Vector3 *point = points.ptrw(), *normal = normals.ptrw();
	Vector2 *uv = uvs.ptrw();
	for (const PrimitiveShape::Corner &corner : shape.corners) {
		*point++ = corner.position;
		*normal++ = corner.normal;
		*uv++ = corner.uv;
	}
	std::copy(shape.indices.begin(), shape.indices.end(), indices.ptrw());

	Array arrays;
	arrays.resize(ARRAY_MAX);
	arrays[ARRAY_VERTEX] = points;
	arrays[ARRAY_NORMAL] = normals;
	arrays[ARRAY_TEX_UV] = uvs;
	arrays[ARRAY_INDEX] = indices;
	return arrays;
}

void PrimitiveMesh::set_material(const Ref<Material> &p_material) {
	if (material == p_material)
		return;
	material = p_material;
	if (!due && !surfaces.empty())
		surfaces[0]->material = material;
	_shape_changed();
}

Ref<Material> PrimitiveMesh::get_material() const {
	return material;
}

void PrimitiveMesh::surface_set_material(int32_t p_surf_idx, const Ref<Material> &p_material) {
	ERR_FAIL_INDEX(p_surf_idx, get_surface_count());
	set_material(p_material); // outlives a rebuilt surface
}

// --- BoxMesh ---

void BoxMesh::_bind_methods() {
	BIND_VALUE(BoxMesh, VECTOR3, size, set_size, get_size);
	BIND_VALUE(BoxMesh, INT, subdivide_width, set_subdivide_width, get_subdivide_width);
	BIND_VALUE(BoxMesh, INT, subdivide_height, set_subdivide_height, get_subdivide_height);
	BIND_VALUE(BoxMesh, INT, subdivide_depth, set_subdivide_depth, get_subdivide_depth);
}

void BoxMesh::_make(PrimitiveShape &r_shape) const {
	const Vector3 x(size.x, 0, 0), y(0, size.y, 0), z(0, 0, size.z);
	const int width = subdivide_width + 1, height = subdivide_height + 1, depth = subdivide_depth + 1;
	r_shape.rectangle(z * 0.5f, x, -y, width, height); // front
	r_shape.rectangle(z * -0.5f, -x, -y, width, height); // back
	r_shape.rectangle(x * 0.5f, -z, -y, depth, height); // right
	r_shape.rectangle(x * -0.5f, z, -y, depth, height); // left
	r_shape.rectangle(y * 0.5f, x, z, width, depth); // top
	r_shape.rectangle(y * -0.5f, x, -z, width, depth); // bottom
}

// --- SphereMesh ---

void SphereMesh::_bind_methods() {
	BIND_VALUE(SphereMesh, FLOAT, radius, set_radius, get_radius);
	BIND_VALUE(SphereMesh, FLOAT, height, set_height, get_height);
	BIND_VALUE(SphereMesh, INT, radial_segments, set_radial_segments, get_radial_segments);
	BIND_VALUE(SphereMesh, INT, rings, set_rings, get_rings);
	BIND_VALUE(SphereMesh, BOOL, is_hemisphere, set_is_hemisphere, get_is_hemisphere);
}

// Part of a ball squeezed to `half_height`: from the angle `from` (0 = top pole) to `to` (π = bottom pole).
static void ball(PrimitiveShape &r_shape, float radius, float half_height, float y, int segments, int bands, float from, float to) {
	r_shape.sheet(segments, bands, [=](float u, float v) {
		const float angle = from + (to - from) * v;
		// exact at the poles, where all the points must meet
		const float out = angle <= 0 || angle >= float(Math_PI) ? 0 : std::sin(angle);
		const float up = std::abs(angle - float(Math_PI) / 2) < 1e-6f ? 0 : std::cos(angle); // and at the equator
		const Vector3 around = rim(u);
		const Vector3 normal = around * (out * half_height) + Vector3(0, up * radius, 0);
		return PrimitiveShape::Corner{ around * (out * radius) + Vector3(0, y + up * half_height, 0), normal.normalized(), Vector2(u, angle / float(Math_PI)) };
	});
}

void SphereMesh::_make(PrimitiveShape &r_shape) const {
	if (!hemisphere)
		return ball(r_shape, radius, height * 0.5f, 0, radial_segments, rings + 1, 0, float(Math_PI));
	// a dome that stands on the origin, `height` over all
	ball(r_shape, radius, height, 0, radial_segments, (rings + 2) / 2, 0, float(Math_PI) / 2);
	lid(r_shape, 0, radius, radial_segments, false);
}

// --- CylinderMesh ---

void CylinderMesh::_bind_methods() {
	BIND_VALUE(CylinderMesh, FLOAT, top_radius, set_top_radius, get_top_radius);
	BIND_VALUE(CylinderMesh, FLOAT, bottom_radius, set_bottom_radius, get_bottom_radius);
	BIND_VALUE(CylinderMesh, FLOAT, height, set_height, get_height);
	BIND_VALUE(CylinderMesh, INT, radial_segments, set_radial_segments, get_radial_segments);
	BIND_VALUE(CylinderMesh, INT, rings, set_rings, get_rings);
	BIND_VALUE(CylinderMesh, BOOL, cap_top, set_cap_top, is_cap_top);
	BIND_VALUE(CylinderMesh, BOOL, cap_bottom, set_cap_bottom, is_cap_bottom);
}

void CylinderMesh::_make(PrimitiveShape &r_shape) const {
	r_shape.sheet(radial_segments, rings + 1, [this](float u, float v) {
		const Vector3 around = rim(u);
		const Vector3 normal = around * height + Vector3(0, bottom_radius - top_radius, 0);
		return PrimitiveShape::Corner{ around * Math::lerp(top_radius, bottom_radius, v) + Vector3(0, height * (0.5f - v), 0), normal.normalized(), Vector2(u, v) };
	});
	if (cap_top)
		lid(r_shape, height * 0.5f, top_radius, radial_segments, true);
	if (cap_bottom)
		lid(r_shape, height * -0.5f, bottom_radius, radial_segments, false);
}

// --- CapsuleMesh ---

void CapsuleMesh::_bind_methods() {
	BIND_VALUE(CapsuleMesh, FLOAT, radius, set_radius, get_radius);
	BIND_VALUE(CapsuleMesh, FLOAT, height, set_height, get_height);
	BIND_VALUE(CapsuleMesh, INT, radial_segments, set_radial_segments, get_radial_segments);
	BIND_VALUE(CapsuleMesh, INT, rings, set_rings, get_rings);
}

void CapsuleMesh::set_radius(float p_radius) {
	height = std::max(height, p_radius * 2);
	_change(radius, p_radius);
}

void CapsuleMesh::set_height(float p_height) {
	radius = std::min(radius, p_height * 0.5f);
	_change(height, p_height);
}

void CapsuleMesh::_make(PrimitiveShape &r_shape) const {
	const float neck = height * 0.5f - radius; // where the straight part ends
	const float quarter = float(Math_PI) / 2;
	ball(r_shape, radius, radius, neck, radial_segments, rings + 1, 0, quarter);
	if (neck > 0)
		r_shape.sheet(radial_segments, 1, [=, this](float u, float v) {
			const Vector3 around = rim(u);
			return PrimitiveShape::Corner{ around * radius + Vector3(0, v == 0 ? neck : -neck, 0), around, Vector2(u, 0.5f) };
		});
	ball(r_shape, radius, radius, -neck, radial_segments, rings + 1, quarter, float(Math_PI));
}

// --- TorusMesh ---

void TorusMesh::_bind_methods() {
	BIND_VALUE(TorusMesh, FLOAT, inner_radius, set_inner_radius, get_inner_radius);
	BIND_VALUE(TorusMesh, FLOAT, outer_radius, set_outer_radius, get_outer_radius);
	BIND_VALUE(TorusMesh, INT, rings, set_rings, get_rings);
	BIND_VALUE(TorusMesh, INT, ring_segments, set_ring_segments, get_ring_segments);
}

void TorusMesh::set_rings(int32_t p_rings) {
	ERR_FAIL_COND(p_rings < 3);
	_change(rings, p_rings);
}

void TorusMesh::set_ring_segments(int32_t p_ring_segments) {
	ERR_FAIL_COND(p_ring_segments < 3);
	_change(ring_segments, p_ring_segments);
}

void TorusMesh::_make(PrimitiveShape &r_shape) const {
	const float tube = std::abs(outer_radius - inner_radius) * 0.5f;
	const float middle = (outer_radius + inner_radius) * 0.5f;
	if (tube == 0)
		return;
	r_shape.sheet(rings, ring_segments, [=](float u, float v) {
		const Vector3 around = rim(u);
		const Vector3 round_tube = rim(v); // the first at the inside, then over the top
		const Vector3 normal = around * -round_tube.z + Vector3(0, round_tube.x, 0);
		return PrimitiveShape::Corner{ around * middle + normal * tube, normal, Vector2(u, v) };
	});
}

// --- PlaneMesh, QuadMesh ---

void PlaneMesh::_bind_methods() {
	BIND_VALUE(PlaneMesh, VECTOR2, size, set_size, get_size);
	BIND_VALUE(PlaneMesh, INT, subdivide_width, set_subdivide_width, get_subdivide_width);
	BIND_VALUE(PlaneMesh, INT, subdivide_depth, set_subdivide_depth, get_subdivide_depth);
	BIND_VALUE(PlaneMesh, VECTOR3, center_offset, set_center_offset, get_center_offset);
	BIND_VALUE(PlaneMesh, INT, orientation, set_orientation, get_orientation);
}

void PlaneMesh::_make(PrimitiveShape &r_shape) const {
	const Vector3 right = orientation == FACE_X ? Vector3(0, 0, -size.x) : Vector3(size.x, 0, 0);
	const Vector3 down = orientation == FACE_Y ? Vector3(0, 0, size.y) : Vector3(0, -size.y, 0);
	r_shape.rectangle(center_offset, right, down, subdivide_width + 1, subdivide_depth + 1);
}

QuadMesh::QuadMesh() {
	size = Vector2(1, 1);
	orientation = FACE_Z;
}

// --- PrismMesh ---

void PrismMesh::_bind_methods() {
	BIND_VALUE(PrismMesh, FLOAT, left_to_right, set_left_to_right, get_left_to_right);
	BIND_VALUE(PrismMesh, VECTOR3, size, set_size, get_size);
}

void PrismMesh::_make(PrimitiveShape &r_shape) const {
	const Vector3 half = size * 0.5f;
	const Vector3 left(-half.x, -half.y, 0), right(half.x, -half.y, 0), tip(size.x * (left_to_right - 0.5f), half.y, 0);
	const Vector3 depth(0, 0, size.z);

	r_shape.rectangle((left + tip) * 0.5f, depth, left - tip); // left slope
	r_shape.rectangle((right + tip) * 0.5f, -depth, right - tip); // right slope
	r_shape.rectangle(Vector3(0, -half.y, 0), right - left, -depth); // bottom
	for (float side : { 1.0f, -1.0f }) { // front and back
		const int32_t first = int32_t(r_shape.corners.size());
		for (const Vector3 &corner : { tip, right, left }) {
			const Vector2 uv(0.5f + side * corner.x / size.x, 0.5f - corner.y / size.y);
			r_shape.corners.push_back({ corner + depth * (side * 0.5f), Vector3(0, 0, side), uv });
		}
		side > 0 ? r_shape.triangle(first, first + 1, first + 2) : r_shape.triangle(first, first + 2, first + 1);
	}
}

} // namespace godot
