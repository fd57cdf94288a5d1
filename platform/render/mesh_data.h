#pragma once
// What the renderer reads of meshes, instances and textures.
//
// Drawing a mesh:
//   for (const std::unique_ptr<SurfaceData> &surface : mesh->_surfaces()) …
// A surface's vertices and indices never change once it exists: a changed mesh drops its surfaces and makes new ones.
// So upload a surface when its `gpu.number` is 0, write your own number there, and forget about versions.
// Only `material` may be swapped on a living surface.
//
// When a resource dies, its number goes to retired_gpu(): empty that list at the start of a frame and free what it names.

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace godot {

enum class GpuKind : uint8_t { SURFACE, TEXTURE, MATERIAL, SHADER };

struct RetiredGpu {
	GpuKind kind;
	uint32_t number;
};

std::vector<RetiredGpu> &retired_gpu();
void retire_gpu(GpuKind kind, uint32_t number); // 0 is ignored

// The renderer's own number for a resource; 0 = not uploaded yet.
struct GpuNumber {
	GpuKind kind;
	mutable uint32_t number = 0;

	explicit GpuNumber(GpuKind k) : kind(k) {}
	~GpuNumber() { retire_gpu(kind, number); }
	GpuNumber(const GpuNumber &) = delete;
	GpuNumber &operator=(const GpuNumber &) = delete;
};

// One layout for all meshes, so that they can share a vertex buffer and a vertex array.
struct MeshVertex {
	Vector3 position;
	uint32_t normal = 0; // GL_INT_2_10_10_10_REV, normalised; straight up where the mesh has none
	uint32_t color = 0xffffffff; // bytes r, g, b, a as the caller gave them (usually sRGB); white where the mesh has none
	float uv[2] = {};
	float uv2[2] = {};
};
static_assert(sizeof(MeshVertex) == 36);

uint32_t pack_normal(const Vector3 &normal);
Vector3 unpack_normal(uint32_t packed);
uint32_t pack_color(const Color &color);
Color unpack_color(uint32_t packed);

struct SurfaceData {
	std::vector<MeshVertex> vertices;
	std::vector<uint32_t> indices; // empty: the vertices in order
	Ref<Material> material; // may be null: draw plain white
	AABB box; // set by measure()
	Mesh::PrimitiveType primitive = Mesh::PRIMITIVE_TRIANGLES;
	uint32_t given = 0; // bit 1 << Mesh::ARRAY_… for every array that the caller gave
	GpuNumber gpu{ GpuKind::SURFACE };

	void measure(); // call it once all vertices are in
	uint32_t element_count() const { return uint32_t(indices.empty() ? vertices.size() : indices.size()); }
};

// One instance of a MultiMesh, as it goes to the GPU. Never written: all zero, which draws nothing.
struct MultiMeshItem {
	float rows[3][4] = {}; // the transform's three rows, origin last
	float color[4] = { 1, 1, 1, 1 };
	float custom[4] = {}; // INSTANCE_CUSTOM
};
static_assert(sizeof(MultiMeshItem) == 80);

void pack_transform(const Transform3D &transform, float r_rows[3][4]);
Transform3D unpack_transform(const float rows[3][4]);

} // namespace godot
