#include <godot_cpp/classes/mesh_instance2d.hpp>

#include "gui/drawing.h"
#include "render/mesh_data.h"

#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

ENGINE_CLASS_IMPL(MeshInstance2D)

void MeshInstance2D::set_mesh(const Ref<Mesh> &to) {
	if (mesh == to)
		return;
	const Callable redraw = callable_mp(static_cast<CanvasItem *>(this), &CanvasItem::queue_redraw);
	if (mesh.is_valid())
		mesh->disconnect("changed", redraw);
	mesh = to;
	if (mesh.is_valid())
		mesh->connect("changed", redraw);
	queue_redraw();
}

void MeshInstance2D::_notification(int what) {
	if (what != NOTIFICATION_DRAW || mesh.is_null())
		return;
	for (const auto &surface : mesh->_surfaces())
		if (surface->primitive == Mesh::PRIMITIVE_TRIANGLES)
			_draws(__func__)->triangles(*surface);
}

} // namespace godot
