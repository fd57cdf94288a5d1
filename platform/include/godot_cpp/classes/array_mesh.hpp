#pragma once
// A mesh made from arrays of vertices.

#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/typed_array.hpp>

namespace godot {

class ArrayMesh : public Mesh {
	ENGINE_CLASS(ArrayMesh, Mesh)

public:
	ArrayMesh();
	~ArrayMesh();

	void add_surface_from_arrays(Mesh::PrimitiveType p_primitive, const Array &p_arrays, const TypedArray<Array> &p_blend_shapes = {}, const Dictionary &p_lods = {}, uint64_t p_flags = 0);
	void clear_surfaces();
	int32_t surface_get_array_len(int32_t p_surf_idx) const;
	int32_t surface_get_array_index_len(int32_t p_surf_idx) const;

	// For the runtime: a surface that needs no arrays (texts, particles).
	void _add_surface(std::unique_ptr<SurfaceData> p_surface);

	void _copy_from(const Resource &p_other, bool p_subresources) override;

protected:
	static void _bind_methods();
};

} // namespace godot
