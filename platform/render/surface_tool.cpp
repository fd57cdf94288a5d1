#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/surface_tool.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/mesh_data.h"

#include <bit>
#include <unordered_map>

namespace godot {

ENGINE_CLASS_IMPL(SurfaceTool)

void SurfaceTool::_bind_methods() {
	ClassDB::bind_method(D_METHOD("begin", "primitive"), &SurfaceTool::begin);
	ClassDB::bind_method(D_METHOD("clear"), &SurfaceTool::clear);
	ClassDB::bind_method(D_METHOD("set_normal", "normal"), &SurfaceTool::set_normal);
	ClassDB::bind_method(D_METHOD("set_color", "color"), &SurfaceTool::set_color);
	ClassDB::bind_method(D_METHOD("add_vertex", "vertex"), &SurfaceTool::add_vertex);
	ClassDB::bind_method(D_METHOD("generate_normals", "flip"), &SurfaceTool::generate_normals, DEFVAL(false));
}

void SurfaceTool::begin(Mesh::PrimitiveType p_primitive) {
	clear();
	primitive = p_primitive;
	begun = true;
}

void SurfaceTool::clear() {
	begun = false;
	given = 0;
	pen = Corner();
	corners.clear();
	indices.clear();
}

void SurfaceTool::_give(Mesh::ArrayType p_array) {
	given |= 1u << p_array;
}

void SurfaceTool::set_normal(const Vector3 &p_normal) {
	_give(Mesh::ARRAY_NORMAL);
	pen.normal = p_normal;
}

void SurfaceTool::set_color(const Color &p_color) {
	_give(Mesh::ARRAY_COLOR);
	pen.color = p_color;
}

void SurfaceTool::add_vertex(const Vector3 &p_vertex) {
	ERR_FAIL_COND_MSG(!begun, "Call begin() first.");
	pen.position = p_vertex;
	corners.push_back(pen);
}

void SurfaceTool::append_from(const Ref<Mesh> &p_existing, int32_t p_surface, const Transform3D &p_transform) {
	ERR_FAIL_COND_MSG(p_existing.is_null(), "There is no mesh to append.");
	ERR_FAIL_INDEX(p_surface, p_existing->get_surface_count());
	const SurfaceData &source = *p_existing->_surfaces()[p_surface];
	if (!begun)
		begin(source.primitive);
	ERR_FAIL_COND_MSG(primitive != source.primitive, "Triangles and lines can't share a surface.");

	const uint32_t first = uint32_t(corners.size());
	// as soon as one part has indices, all need them
	if (!source.indices.empty() && indices.empty())
		for (uint32_t i = 0; i < first; i++)
			indices.push_back(i);
	if (!source.indices.empty())
		for (uint32_t index : source.indices)
			indices.push_back(first + index);
	else if (!indices.empty())
		for (uint32_t i = 0; i < source.vertices.size(); i++)
			indices.push_back(first + i);

	given |= source.given & ~(1u << Mesh::ARRAY_INDEX);
	const Basis turn = p_transform.basis.determinant() == 0 ? Basis() : p_transform.basis.inverse().transposed();
	for (const MeshVertex &vertex : source.vertices) {
		Corner corner;
		corner.position = p_transform.xform(vertex.position);
		corner.normal = turn.xform(unpack_normal(vertex.normal)).normalized();
		corner.color = unpack_color(vertex.color);
		corner.uv = Vector2(vertex.uv[0], vertex.uv[1]);
		corner.uv2 = Vector2(vertex.uv2[0], vertex.uv2[1]);
		corners.push_back(corner);
	}
}

namespace {

struct Place {
	uint32_t bits[3];

	explicit Place(const Vector3 &at) : bits{ std::bit_cast<uint32_t>(at.x + 0.0f), std::bit_cast<uint32_t>(at.y + 0.0f), std::bit_cast<uint32_t>(at.z + 0.0f) } {} // −0 becomes 0
	bool operator==(const Place &) const = default;
};

struct PlaceHash {
	size_t operator()(const Place &place) const {
		uint64_t hash = 0;
		for (uint32_t part : place.bits)
			hash = (hash ^ part) * 0x9E3779B97F4A7C15ull, hash ^= hash >> 32;
		return size_t(hash);
	}
};

} // namespace

void SurfaceTool::generate_normals(bool p_flip) {
	ERR_FAIL_COND_MSG(primitive != Mesh::PRIMITIVE_TRIANGLES, "Only triangles have normals.");
	const size_t count = indices.empty() ? corners.size() : indices.size();
	ERR_FAIL_COND_MSG(count % 3 != 0, "The last triangle isn't whole.");
	auto corner = [this](size_t i) -> Corner & { return corners[indices.empty() ? i : indices[i]]; };
	for (uint32_t index : indices)
		ERR_FAIL_INDEX(index, corners.size());

	std::unordered_map<Place, Vector3, PlaceHash> sums;
	sums.reserve(corners.size());
	for (size_t i = 0; i < count; i += 3) {
		const Vector3 a = corner(i).position, b = corner(i + 1).position, c = corner(i + 2).position;
		const Vector3 face = (c - a).cross(b - a).normalized(); // front faces run clockwise
		for (const Vector3 &at : { a, b, c })
			sums[Place(at)] += face;
	}
	for (Corner &each : corners)
		each.normal = sums[Place(each.position)].normalized() * (p_flip ? -1.0f : 1.0f);
	_give(Mesh::ARRAY_NORMAL);
}

Ref<ArrayMesh> SurfaceTool::commit(const Ref<ArrayMesh> &p_existing, uint64_t p_flags) {
	Ref<ArrayMesh> mesh = p_existing;
	if (mesh.is_null())
		mesh.instantiate();
	if (corners.empty())
		return mesh;
	const uint32_t count = uint32_t(indices.empty() ? corners.size() : indices.size());
	ERR_FAIL_COND_V_MSG(primitive == Mesh::PRIMITIVE_TRIANGLES && count % 3 != 0, mesh, "The last triangle isn't whole.");
	for (uint32_t index : indices)
		ERR_FAIL_INDEX_V(index, corners.size(), mesh);

	auto surface = std::make_unique<SurfaceData>();
	surface->primitive = primitive;
	surface->indices = indices;
	surface->given = given | 1u << Mesh::ARRAY_VERTEX | uint32_t(!indices.empty()) << Mesh::ARRAY_INDEX;
	surface->vertices.reserve(corners.size());
	for (const Corner &corner : corners)
		surface->vertices.push_back({ corner.position, pack_normal(corner.normal), pack_color(corner.color), { corner.uv.x, corner.uv.y }, { corner.uv2.x, corner.uv2.y } });
	mesh->_add_surface(std::move(surface));
	return mesh;
}

} // namespace godot
