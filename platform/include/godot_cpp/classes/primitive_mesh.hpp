#pragma once
// A mesh worked out from a few values. A changed value rebuilds it for every node that shows it.

#include <godot_cpp/classes/mesh.hpp>

namespace godot {

struct PrimitiveShape;

class PrimitiveMesh : public Mesh {
	ENGINE_CLASS(PrimitiveMesh, Mesh)

public:
	PrimitiveMesh();
	~PrimitiveMesh();

	Array get_mesh_arrays() const;
	void set_material(const Ref<Material> &p_material);
	Ref<Material> get_material() const;
	void surface_set_material(int32_t p_surf_idx, const Ref<Material> &p_material) override;

protected:
	static void _bind_methods();

	virtual void _make(PrimitiveShape &r_shape) const {}
	void _build() const final;
	void _value_changed();

	// Takes a new value; the shape is rebuilt only if it differs.
	template <class T>
	void _change(T &r_member, const T &p_value) {
		if (r_member == p_value)
			return;
		r_member = p_value;
		_value_changed();
	}

private:
	Ref<Material> material;
	mutable bool due = true;
};

} // namespace godot
