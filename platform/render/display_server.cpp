#include "render/gl_tables.h"

#include <godot_cpp/classes/display_server.hpp>

#include <SDL2/SDL.h>

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(DisplayServer)

void DisplayServer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_name"), &DisplayServer::get_name);
	ClassDB::bind_method(D_METHOD("window_can_draw", "window_id"), &DisplayServer::window_can_draw, DEFVAL(0));
	ClassDB::bind_method(D_METHOD("window_get_mode", "window_id"), &DisplayServer::window_get_mode, DEFVAL(0));
	ClassDB::bind_method(D_METHOD("window_set_mode", "mode", "window_id"), &DisplayServer::window_set_mode, DEFVAL(0));
}

DisplayServer *DisplayServer::get_singleton() {
	static DisplayServer *server = memnew(DisplayServer);
	return server;
}

// The visible window; null when there is none, and every answer is then a plain default.
static SDL_Window *shown() {
	return gl::is_shown() ? gl::window() : nullptr;
}

String DisplayServer::get_name() const {
	return shown() ? String::utf8(SDL_GetCurrentVideoDriver()) : String("headless");
}

bool DisplayServer::has_feature(DisplayServer::Feature p_feature) const {
	if (p_feature == FEATURE_VIRTUAL_KEYBOARD)
		return _phone_window != Vector2i();
	return shown() && (p_feature == FEATURE_MOUSE || p_feature == FEATURE_CLIPBOARD);
}

bool DisplayServer::window_can_draw(int32_t p_window_id) const {
	return _draws && !gl::is_minimized();
}

DisplayServer::WindowMode DisplayServer::window_get_mode(int32_t p_window_id) const {
	const uint32_t flags = shown() ? SDL_GetWindowFlags(shown()) : 0;
	return flags & SDL_WINDOW_FULLSCREEN ? WINDOW_MODE_FULLSCREEN : flags & SDL_WINDOW_MINIMIZED ? WINDOW_MODE_MINIMIZED : flags & SDL_WINDOW_MAXIMIZED ? WINDOW_MODE_MAXIMIZED : WINDOW_MODE_WINDOWED;
}

void DisplayServer::window_set_mode(DisplayServer::WindowMode p_mode, int32_t p_window_id) {
	if (!shown())
		return;
	const bool is_full = p_mode == WINDOW_MODE_FULLSCREEN || p_mode == WINDOW_MODE_EXCLUSIVE_FULLSCREEN;
	SDL_SetWindowFullscreen(shown(), is_full ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
	if (p_mode == WINDOW_MODE_MAXIMIZED)
		SDL_MaximizeWindow(shown());
	else if (p_mode == WINDOW_MODE_MINIMIZED)
		SDL_MinimizeWindow(shown());
	else if (p_mode == WINDOW_MODE_WINDOWED)
		SDL_RestoreWindow(shown());
}

void DisplayServer::window_set_vsync_mode(DisplayServer::VSyncMode p_vsync_mode, int32_t p_window_id) {
	if (shown())
		SDL_GL_SetSwapInterval(p_vsync_mode == VSYNC_DISABLED ? 0 : 1);
}

Vector2i DisplayServer::window_get_size(int32_t p_window_id) const {
	Vector2i size = _phone_window;
	if (shown())
		SDL_GL_GetDrawableSize(shown(), &size.x, &size.y);
	return size;
}

void DisplayServer::window_set_size(const Vector2i &p_size, int32_t p_window_id) {
	if (shown())
		SDL_SetWindowSize(shown(), p_size.x, p_size.y);
}

Vector2i DisplayServer::window_get_position(int32_t p_window_id) const {
	Vector2i at;
	if (shown())
		SDL_GetWindowPosition(shown(), &at.x, &at.y);
	return at;
}

void DisplayServer::window_set_position(const Vector2i &p_position, int32_t p_window_id) {
	if (shown())
		SDL_SetWindowPosition(shown(), p_position.x, p_position.y);
}

Vector2i DisplayServer::window_get_size_with_decorations(int32_t p_window_id) const {
	int top = 0, left = 0, bottom = 0, right = 0;
	if (shown())
		SDL_GetWindowBordersSize(shown(), &top, &left, &bottom, &right);
	return window_get_size() + Vector2i(left + right, top + bottom);
}

Vector2i DisplayServer::window_get_position_with_decorations(int32_t p_window_id) const {
	int top = 0, left = 0;
	if (shown())
		SDL_GetWindowBordersSize(shown(), &top, &left, nullptr, nullptr);
	return window_get_position() - Vector2i(left, top);
}

// --- screens ---

int32_t DisplayServer::window_get_current_screen(int32_t p_window_id) const {
	return shown() ? std::max(SDL_GetWindowDisplayIndex(shown()), 0) : 0;
}

Vector2i DisplayServer::screen_get_size(int32_t p_screen) const {
	SDL_Rect r = {};
	if (shown())
		SDL_GetDisplayBounds(p_screen < 0 ? window_get_current_screen() : p_screen, &r);
	return Vector2i(r.w, r.h);
}

Rect2i DisplayServer::screen_get_usable_rect(int32_t p_screen) const {
	SDL_Rect r = {};
	if (shown())
		SDL_GetDisplayUsableBounds(p_screen < 0 ? window_get_current_screen() : p_screen, &r);
	return Rect2i(r.x, r.y, r.w, r.h);
}

float DisplayServer::screen_get_refresh_rate(int32_t p_screen) const {
	SDL_DisplayMode mode = {};
	if (!shown() || SDL_GetCurrentDisplayMode(p_screen < 0 ? window_get_current_screen() : p_screen, &mode) != 0 || mode.refresh_rate <= 0)
		return -1; // unknown
	return float(mode.refresh_rate);
}

float DisplayServer::screen_get_scale(int32_t p_screen) const {
	if (!shown())
		return 1;
	int width, height;
	SDL_GetWindowSize(shown(), &width, &height);
	return width > 0 ? float(window_get_size().x) / float(width) : 1;
}

Rect2i DisplayServer::get_display_safe_area() const {
	return Rect2i(Vector2i(), screen_get_size());
}

// --- clipboard ---

void DisplayServer::clipboard_set(const String &p_clipboard) {
	if (shown())
		SDL_SetClipboardText(p_clipboard.utf8().get_data());
}

String DisplayServer::clipboard_get() const {
	if (!shown())
		return String();
	char *text = SDL_GetClipboardText();
	const String copy = String::utf8(text);
	SDL_free(text);
	return copy;
}

} // namespace godot
