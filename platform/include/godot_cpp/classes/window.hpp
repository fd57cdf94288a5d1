#pragma once

#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

// The root of the tree is one. Signal `size_changed` (of the viewport).
class Window : public Viewport {
	ENGINE_CLASS(Window, Viewport)

protected:
	static void _bind_methods();

public:
	Window();
	~Window();

	void set_size(const Vector2i &size); // pixels
	Vector2i get_size() const { return size; }

	// Window notices (1004 to 1007) go down the whole tree, parent before children. Unlike those of
	// propagate_notification they leave the parents free to take and lose children.
	void _send_window_notice(int what);

private:
	Vector2i size = Vector2i(1280, 720);
};

} // namespace godot
