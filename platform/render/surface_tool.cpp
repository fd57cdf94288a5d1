#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/surface_tool.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/mesh_data.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <span>
#include <unordered_map>

namespace godot {

ENGINE_CLASS_IMPL(SurfaceTool)

SurfaceTool::SurfaceTool() {
	clear();
}

SurfaceTool::~SurfaceTool() = default;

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
	normal = Vector3(0, 1, 0);
	color = Color(1, 1, 1, 1);
	vertices.clear();
	indices.clear();
}

void SurfaceTool::_give(Mesh::ArrayType p_array) {
	given |= 1u << p_array;
}

void SurfaceTool::set_normal(const Vector3 &p_normal) {
	_give(Mesh::ARRAY_NORMAL);
	normal = p_normal;
}

void SurfaceTool::set_color(const Color &p_color) {
	_give(Mesh::ARRAY_COLOR);
	color = p_color;
}

void SurfaceTool::add_vertex(const Vector3 &p_vertex) {
	ERR_FAIL_COND_MSG(!begun, "Call begin() first.");
	vertices.push_back({ p_vertex, pack_normal(normal), pack_color(color) });
}

void SurfaceTool::append_from(const Ref<Mesh> &p_existing, int32_t p_surface, const Transform3D &p_transform) {
	ERR_FAIL_COND_MSG(p_existing.is_null(), "There is no mesh to append.");
	ERR_FAIL_INDEX(p_surface, p_existing->get_surface_count());
	const SurfaceData &source = *p_existing->_surfaces()[p_surface];
	if (!begun)
		begin(source.primitive);
	ERR_FAIL_COND_MSG(primitive != source.primitive, "Triangles and lines can't share a surface.");

	const uint32_t first = uint32_t(vertices.size());
	// as soon as one part has indices, all need them
	if (!source.indices.empty() && indices.empty()) {
		indices.resize(first);
		std::iota(indices.begin(), indices.end(), 0);
	}
	const size_t first_index = indices.size();
	if (!source.indices.empty()) {
		indices.resize(first_index + source.indices.size());
		std::ranges::transform(source.indices, indices.begin() + first_index, [first](uint32_t index) { return first + index; });
	} else if (!indices.empty()) {
		indices.resize(first_index + source.vertices.size());
		std::iota(indices.begin() + first_index, indices.end(), first);
	}

	given |= source.given & ~(1u << Mesh::ARRAY_INDEX);
	const Basis turn = p_transform.basis.determinant() == 0 ? Basis() : p_transform.basis.inverse().transposed();
	vertices.insert(vertices.end(), source.vertices.begin(), source.vertices.end());
	for (MeshVertex &vertex : std::span(vertices).subspan(first)) {
		vertex.position = p_transform.xform(vertex.position);
		vertex.normal = pack_normal(turn.xform(unpack_normal(vertex.normal)).normalized());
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
	const size_t count = indices.empty() ? vertices.size() : indices.size();
	ERR_FAIL_COND_MSG(count % 3 != 0, "The last triangle isn't whole.");
	const auto corner = [this](size_t i) { return vertices[indices.empty() ? i : indices[i]].position; };
	for (uint32_t index : indices)
		ERR_FAIL_INDEX(index, vertices.size());

	std::unordered_map<Place, Vector3, PlaceHash> sums;
	sums.reserve(vertices.size());
	for (size_t i = 0; i < count; i += 3) {
		const Vector3 a = corner(i), b = corner(i + 1), c = corner(i + 2);
		const Vector3 face = (c - a).cross(b - a).normalized(); // front faces run clockwise
		for (const Vector3 &at : { a, b, c })
			sums[Place(at)] += face;
	}
	for (MeshVertex &vertex : vertices)
		vertex.normal = pack_normal(sums[Place(vertex.position)].normalized() * (p_flip ? -1.0f : 1.0f));
	_give(Mesh::ARRAY_NORMAL);
}

Ref<ArrayMesh> SurfaceTool::commit(const Ref<ArrayMesh> &p_existing, uint64_t p_flags) {
	Ref<ArrayMesh> mesh = p_existing;
	if (mesh.is_null())
		mesh.instantiate();
	if (vertices.empty())
		return mesh;
	const uint32_t count = uint32_t(indices.empty() ? vertices.size() : indices.size());
	ERR_FAIL_COND_V_MSG(primitive == Mesh::PRIMITIVE_TRIANGLES && count % 3 != 0, mesh, "The last triangle isn't whole.");
	for (uint32_t index : indices)
		ERR_FAIL_INDEX_V(index, vertices.size(), mesh);

	auto surface = std::make_unique<SurfaceData>();
	surface->primitive = primitive;
	surface->indices = indices;
	surface->given = given | 1u << Mesh::ARRAY_VERTEX | uint32_t(!indices.empty()) << Mesh::ARRAY_INDEX;
	surface->vertices = vertices;
	mesh->_add_surface(std::move(surface));
	return mesh;
}

} // namespace godot
