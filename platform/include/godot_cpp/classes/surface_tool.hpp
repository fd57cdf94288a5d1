#pragma once
// Builds a mesh vertex by vertex.

#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/transform3d.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>
#include <vector>

namespace godot {

class ArrayMesh;
class Material;
struct MeshVertex;

class SurfaceTool : public RefCounted {
	ENGINE_CLASS(SurfaceTool, RefCounted)

public:
	SurfaceTool();
	~SurfaceTool();

	void begin(Mesh::PrimitiveType p_primitive);
	void clear();

	// These hold for all the vertices that follow.
	void set_normal(const Vector3 &p_normal);
	void set_color(const Color &p_color);
	void add_vertex(const Vector3 &p_vertex);

	void append_from(const Ref<Mesh> &p_existing, int32_t p_surface, const Transform3D &p_transform);
	void generate_normals(bool p_flip = false);
	Ref<ArrayMesh> commit(const Ref<ArrayMesh> &p_existing = Ref<ArrayMesh>(), uint64_t p_flags = 0);

protected:
	static void _bind_methods();

private:
	void _give(Mesh::ArrayType p_array);

	bool begun = false;
	Mesh::PrimitiveType primitive = Mesh::PRIMITIVE_TRIANGLES;
	uint32_t given = 0; // bit 1 << Mesh::ARRAY_… for what the vertices carry
	Vector3 normal; // of the next vertex
	Color color;
	std::vector<MeshVertex> vertices;
	std::vector<uint32_t> indices;
};

} // namespace godot
