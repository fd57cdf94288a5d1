// Meshes: surfaces made from arrays, checked on the way in, and read back.

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/packed_color_array.hpp>
#include <godot_cpp/variant/packed_int32_array.hpp>
#include <godot_cpp/variant/packed_vector2_array.hpp>
#include <godot_cpp/variant/packed_vector3_array.hpp>
#include "render/mesh_data.h"

namespace godot {

ENGINE_CLASS_IMPL(Mesh)
ENGINE_CLASS_IMPL(ArrayMesh)

Mesh::Mesh() = default;
Mesh::~Mesh() = default;

void Mesh::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_aabb"), &Mesh::get_aabb);
	ClassDB::bind_method(D_METHOD("get_surface_count"), &Mesh::get_surface_count);
	ClassDB::bind_method(D_METHOD("surface_get_arrays", "surf_idx"), &Mesh::surface_get_arrays);
	ClassDB::bind_method(D_METHOD("surface_set_material", "surf_idx", "material"), &Mesh::surface_set_material);
	ClassDB::bind_method(D_METHOD("surface_get_material", "surf_idx"), &Mesh::surface_get_material);
}

const std::vector<std::unique_ptr<SurfaceData>> &Mesh::_surfaces() const {
	_build();
	return surfaces;
}

void Mesh::_shape_changed() {
	ShapeUser::tell(users);
	emit_changed();
}

AABB Mesh::get_aabb() const {
	AABB box;
	bool first = true;
	for (const auto &surface : _surfaces()) {
		box = first ? surface->box : box.merge(surface->box);
		first = false;
	}
	return box;
}

int32_t Mesh::get_surface_count() const {
	return int32_t(_surfaces().size());
}

Ref<Material> Mesh::surface_get_material(int32_t p_surf_idx) const {
	ERR_FAIL_INDEX_V(p_surf_idx, get_surface_count(), Ref<Material>());
	return surfaces[p_surf_idx]->material;
}

void Mesh::surface_set_material(int32_t p_surf_idx, const Ref<Material> &p_material) {
	ERR_FAIL_INDEX(p_surf_idx, get_surface_count());
	if (surfaces[p_surf_idx]->material == p_material)
		return;
	surfaces[p_surf_idx]->material = p_material;
	_shape_changed();
}

// Copies one value of every vertex into a packed array.
template <class A, class F>
static A read_vertices(const SurfaceData &surface, F value) {
	A array;
	array.resize(surface.vertices.size());
	auto *out = array.ptrw();
	for (const MeshVertex &vertex : surface.vertices)
		*out++ = value(vertex);
	return array;
}

Array Mesh::surface_get_arrays(int32_t p_surf_idx) const {
	ERR_FAIL_INDEX_V(p_surf_idx, get_surface_count(), Array());
	const SurfaceData &surface = *surfaces[p_surf_idx];
	auto has = [&surface](ArrayType type) { return (surface.given >> type) & 1; };

	Array arrays;
	arrays.resize(ARRAY_MAX);
	arrays[ARRAY_VERTEX] = read_vertices<PackedVector3Array>(surface, [](const MeshVertex &v) { return v.position; });
	if (has(ARRAY_NORMAL))
		arrays[ARRAY_NORMAL] = read_vertices<PackedVector3Array>(surface, [](const MeshVertex &v) { return unpack_normal(v.normal); });
	if (has(ARRAY_COLOR))
		arrays[ARRAY_COLOR] = read_vertices<PackedColorArray>(surface, [](const MeshVertex &v) { return unpack_color(v.color); });
	if (has(ARRAY_TEX_UV))
		arrays[ARRAY_TEX_UV] = read_vertices<PackedVector2Array>(surface, [](const MeshVertex &v) { return Vector2(v.uv[0], v.uv[1]); });
	if (has(ARRAY_TEX_UV2))
		arrays[ARRAY_TEX_UV2] = read_vertices<PackedVector2Array>(surface, [](const MeshVertex &v) { return Vector2(v.uv2[0], v.uv2[1]); });
	if (has(ARRAY_INDEX)) {
		PackedInt32Array indices;
		indices.resize(surface.indices.size());
		std::copy(surface.indices.begin(), surface.indices.end(), indices.ptrw());
		arrays[ARRAY_INDEX] = indices;
	}
	return arrays;
}

// --- ArrayMesh ---

ArrayMesh::ArrayMesh() = default;
ArrayMesh::~ArrayMesh() = default;

void ArrayMesh::_bind_methods() {
	ClassDB::bind_method(D_METHOD("clear_surfaces"), &ArrayMesh::clear_surfaces);
	ClassDB::bind_method(D_METHOD("surface_get_array_len", "surf_idx"), &ArrayMesh::surface_get_array_len);
	ClassDB::bind_method(D_METHOD("surface_get_array_index_len", "surf_idx"), &ArrayMesh::surface_get_array_index_len);
}

// Writes an optional array into the vertices. False when its type or its length doesn't fit.
template <class A, class F>
static bool take_array(SurfaceData &surface, const Array &arrays, Mesh::ArrayType slot, Variant::Type type, F write) {
	const Variant &given = arrays[slot];
	if (given.get_type() == Variant::NIL)
		return true;
	if (given.get_type() != type)
		return false;
	const A array = given;
	if (size_t(array.size()) != surface.vertices.size())
		return false;
	const auto *value = array.ptr();
	for (MeshVertex &vertex : surface.vertices)
		write(vertex, *value++);
	surface.given |= 1u << slot;
	return true;
}

static bool fits_primitive(Mesh::PrimitiveType primitive, uint32_t count) {
	switch (primitive) {
		case Mesh::PRIMITIVE_TRIANGLES: return count % 3 == 0;
		case Mesh::PRIMITIVE_LINES: return count % 2 == 0;
		default: return true;
	}
}

void ArrayMesh::add_surface_from_arrays(Mesh::PrimitiveType p_primitive, const Array &p_arrays, const TypedArray<Array> &p_blend_shapes, const Dictionary &p_lods, uint64_t p_flags) {
	ERR_FAIL_COND_MSG(p_arrays.size() != ARRAY_MAX, "A surface needs all 13 arrays, unused ones as nil.");
	ERR_FAIL_COND_MSG(p_arrays[ARRAY_VERTEX].get_type() != Variant::PACKED_VECTOR3_ARRAY, "A surface needs vertices.");
	const PackedVector3Array points = p_arrays[ARRAY_VERTEX];
	ERR_FAIL_COND_MSG(points.is_empty(), "A surface needs vertices.");

	auto surface = std::make_unique<SurfaceData>();
	surface->primitive = p_primitive;
	surface->given = 1u << ARRAY_VERTEX;
	surface->vertices.resize(points.size());
	for (int64_t i = 0; i < points.size(); i++) {
		surface->vertices[i].position = points[i];
		surface->vertices[i].normal = pack_normal(Vector3(0, 1, 0));
	}

	ERR_FAIL_COND_MSG(!take_array<PackedVector3Array>(*surface, p_arrays, ARRAY_NORMAL, Variant::PACKED_VECTOR3_ARRAY, [](MeshVertex &v, const Vector3 &n) { v.normal = pack_normal(n); }), "The normals don't fit the vertices.");
	ERR_FAIL_COND_MSG(!take_array<PackedColorArray>(*surface, p_arrays, ARRAY_COLOR, Variant::PACKED_COLOR_ARRAY, [](MeshVertex &v, const Color &c) { v.color = pack_color(c); }), "The colours don't fit the vertices.");
	ERR_FAIL_COND_MSG(!take_array<PackedVector2Array>(*surface, p_arrays, ARRAY_TEX_UV, Variant::PACKED_VECTOR2_ARRAY, [](MeshVertex &v, const Vector2 &t) { v.uv[0] = t.x, v.uv[1] = t.y; }), "The UVs don't fit the vertices.");
	ERR_FAIL_COND_MSG(!take_array<PackedVector2Array>(*surface, p_arrays, ARRAY_TEX_UV2, Variant::PACKED_VECTOR2_ARRAY, [](MeshVertex &v, const Vector2 &t) { v.uv2[0] = t.x, v.uv2[1] = t.y; }), "The second UVs don't fit the vertices.");

	if (p_arrays[ARRAY_INDEX].get_type() != Variant::NIL) {
		ERR_FAIL_COND_MSG(p_arrays[ARRAY_INDEX].get_type() != Variant::PACKED_INT32_ARRAY, "The indices must be a PackedInt32Array.");
		const PackedInt32Array indices = p_arrays[ARRAY_INDEX];
		// drawn without its index, such a surface would be a heap of wild triangles
		ERR_FAIL_COND_MSG(indices.is_empty(), "An empty index array leaves nothing to draw.");
		surface->indices.assign(indices.ptr(), indices.ptr() + indices.size());
		for (uint32_t index : surface->indices)
			ERR_FAIL_COND_MSG(index >= surface->vertices.size(), "An index points past the last vertex.");
		surface->given |= 1u << ARRAY_INDEX;
	}
	ERR_FAIL_COND_MSG(!fits_primitive(p_primitive, surface->element_count()), "The last triangle or line isn't whole.");
	_add_surface(std::move(surface));
}

void ArrayMesh::_add_surface(std::unique_ptr<SurfaceData> p_surface) {
	p_surface->measure();
	surfaces.push_back(std::move(p_surface));
	_shape_changed();
}

void ArrayMesh::clear_surfaces() {
	if (surfaces.empty())
		return;
	surfaces.clear();
	_shape_changed();
}

int32_t ArrayMesh::surface_get_array_len(int32_t p_surf_idx) const {
	ERR_FAIL_INDEX_V(p_surf_idx, get_surface_count(), -1);
	return int32_t(surfaces[p_surf_idx]->vertices.size());
}

int32_t ArrayMesh::surface_get_array_index_len(int32_t p_surf_idx) const {
	ERR_FAIL_INDEX_V(p_surf_idx, get_surface_count(), -1);
	return int32_t(surfaces[p_surf_idx]->indices.size());
}

void ArrayMesh::_copy_from(const Resource &p_other, bool p_subresources) {
	Mesh::_copy_from(p_other, p_subresources);
	clear_surfaces();
	for (const auto &from : static_cast<const ArrayMesh &>(p_other)._surfaces()) {
		auto copy = std::make_unique<SurfaceData>();
		copy->vertices = from->vertices;
		copy->indices = from->indices;
		copy->material = from->material;
		copy->primitive = from->primitive;
		copy->given = from->given;
		_add_surface(std::move(copy));
	}
}

} // namespace godot
