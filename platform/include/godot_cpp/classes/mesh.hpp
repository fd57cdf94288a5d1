#pragma once
// A shape made of surfaces, each with its own material.

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/aabb.hpp>
#include <godot_cpp/variant/array.hpp>

#include <memory>
#include <vector>

namespace godot {

class Material;
class ShapeUser;
struct SurfaceData;

class Mesh : public Resource {
	ENGINE_CLASS(Mesh, Resource)

public:
	Mesh();
	~Mesh();

	enum PrimitiveType {
		PRIMITIVE_LINES = 1,
		PRIMITIVE_TRIANGLES = 3,
	};

	enum ArrayType {
		ARRAY_VERTEX = 0,
		ARRAY_NORMAL = 1,
		ARRAY_TANGENT = 2,
		ARRAY_COLOR = 3,
		ARRAY_TEX_UV = 4,
		ARRAY_TEX_UV2 = 5,
		ARRAY_INDEX = 12,
		ARRAY_MAX = 13,
	};

	AABB get_aabb() const;
	int32_t get_surface_count() const;
	Array surface_get_arrays(int32_t p_surf_idx) const;
	virtual void surface_set_material(int32_t p_surf_idx, const Ref<Material> &p_material);
	Ref<Material> surface_get_material(int32_t p_surf_idx) const;

	// For the runtime.
	const std::vector<std::unique_ptr<SurfaceData>> &_surfaces() const; // builds a primitive's shape if it's due
	ShapeUser **_users() const { return &users; }

protected:
	static void _bind_methods();

	virtual void _build() const {} // called before the surfaces are read
	void _shape_changed(); // tells everybody who shows the mesh

	mutable std::vector<std::unique_ptr<SurfaceData>> surfaces;

private:
	mutable ShapeUser *users = nullptr;
};

} // namespace godot
