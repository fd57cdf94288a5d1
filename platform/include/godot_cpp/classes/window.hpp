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
	// The canvas has at least this size and fills the window; the rest makes it wider or higher. (0, 0): one unit a pixel.
	void set_content_scale_size(const Vector2i &size);
	Vector2i get_content_scale_size() const { return content_scale_size; }

	// Window notices (1004 to 1007) go down the whole tree, parent before children. Unlike those of
	// propagate_notification they leave the parents free to take and lose children.
	void _send_window_notice(int what);

	Vector2i _get_pixels() const override { return size; }
	Vector2 _get_canvas_size() const override { return Vector2(size) / _get_canvas_scale(); }
	float _get_canvas_scale() const override;

private:
	Vector2i size = Vector2i(1280, 720);
	Vector2i content_scale_size;
};

} // namespace godot
