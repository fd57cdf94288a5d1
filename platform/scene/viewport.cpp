#include <godot_cpp/classes/window.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Viewport)
ENGINE_CLASS_IMPL(Window)

Viewport::Viewport() {}

Viewport::~Viewport() {}

void Viewport::_bind_methods() {
	ADD_SIGNAL(MethodInfo("size_changed"));
	_bind_drawing();
}

Window::Window() {}

Window::~Window() {}

void Window::set_size(const Vector2i &to) {
	ERR_FAIL_COND_MSG(to.x <= 0 || to.y <= 0, "A window can't have an empty size.");
	if (to == size)
		return;
	size = to;
	emit_signal("size_changed");
}

namespace {

void send_down(Node *node, int what) {
	const uint64_t id = node->get_instance_id();
	node->notification(what);
	// the handler may have changed the children, or freed the node
	for (size_t i = 0; ObjectDB::get_instance(id) && i < node->_get_children().size(); i++)
		send_down(node->_get_children()[i], what);
}

} // namespace

void Window::_send_window_notice(int what) {
	send_down(this, what);
}

void Window::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_size", "size"), &Window::set_size);
	ClassDB::bind_method(D_METHOD("get_size"), &Window::get_size);
	ADD_PROPERTY(PropertyInfo(Variant::VECTOR2I, "size"), "set_size", "get_size");
}

} // namespace godot
