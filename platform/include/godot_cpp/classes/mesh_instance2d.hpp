#pragma once

#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/node2d.hpp>

namespace godot {

// A mesh lying in a canvas, in the colours of its vertices. However many triangles it has: one draw call.
class MeshInstance2D : public Node2D {
	ENGINE_CLASS(MeshInstance2D, Node2D)

protected:
	static void _bind_methods() {}
	void _notification(int what);

public:
	void set_mesh(const Ref<Mesh> &mesh);
	Ref<Mesh> get_mesh() const { return mesh; }

private:
	Ref<Mesh> mesh;
};

} // namespace godot
