#pragma once
// The window and the screen it's on. All sizes are pixels.

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/rect2i.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

class DisplayServer : public Object {
	ENGINE_CLASS(DisplayServer, Object)

protected:
	static void _bind_methods();

public:
	enum Feature {
		FEATURE_GLOBAL_MENU,
		FEATURE_SUBWINDOWS,
		FEATURE_TOUCHSCREEN,
		FEATURE_MOUSE,
		FEATURE_MOUSE_WARP,
		FEATURE_CLIPBOARD,
		FEATURE_VIRTUAL_KEYBOARD,
	};
	enum WindowMode {
		WINDOW_MODE_WINDOWED,
		WINDOW_MODE_MINIMIZED,
		WINDOW_MODE_MAXIMIZED,
		WINDOW_MODE_FULLSCREEN,
		WINDOW_MODE_EXCLUSIVE_FULLSCREEN,
	};
	enum VSyncMode {
		VSYNC_DISABLED,
		VSYNC_ENABLED,
		VSYNC_ADAPTIVE,
		VSYNC_MAILBOX,
	};

	static DisplayServer *get_singleton();

	String get_name() const; // "headless" without a window
	bool has_feature(DisplayServer::Feature p_feature) const;

	DisplayServer::WindowMode window_get_mode(int32_t p_window_id = 0) const;
	void window_set_mode(DisplayServer::WindowMode p_mode, int32_t p_window_id = 0);
	void window_set_vsync_mode(DisplayServer::VSyncMode p_vsync_mode, int32_t p_window_id = 0);
	Vector2i window_get_size(int32_t p_window_id = 0) const;
	void window_set_size(const Vector2i &p_size, int32_t p_window_id = 0);
	Vector2i window_get_position(int32_t p_window_id = 0) const;
	void window_set_position(const Vector2i &p_position, int32_t p_window_id = 0);
	Vector2i window_get_size_with_decorations(int32_t p_window_id = 0) const; // with the title bar and the borders
	Vector2i window_get_position_with_decorations(int32_t p_window_id = 0) const;
	bool window_can_draw(int32_t p_window_id = 0) const; // not with --headless, nor while it is minimized
	int32_t window_get_current_screen(int32_t p_window_id = 0) const;

	Vector2i screen_get_size(int32_t p_screen = -1) const;
	Rect2i screen_get_usable_rect(int32_t p_screen = -1) const; // without the desktop's own bars
	float screen_get_refresh_rate(int32_t p_screen = -1) const;
	float screen_get_scale(int32_t p_screen = -1) const;
	Rect2i get_display_safe_area() const; // the part that no notch or bar covers

	int32_t virtual_keyboard_get_height() const { return _keyboard_height; }
	void clipboard_set(const String &p_clipboard);
	String clipboard_get() const;

	bool _draws = true; // tests look at pictures without a window
	int32_t _keyboard_height = 0; // tests: a phone's keyboard is up
	Vector2i _phone_window; // tests: with a size this is a phone's window, which has such a keyboard
};

} // namespace godot
