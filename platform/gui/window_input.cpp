#include "gui/window_input.h"

#include "render/gl.h"

#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

#include <SDL.h>

namespace godot {

namespace {

struct KeyRow {
	SDL_Scancode place;
	SDL_Keycode sdl;
	Key key;
};
// Letters, digits and signs have the code of their character; these haven't.
constexpr KeyRow kKeys[] = {
	{ SDL_SCANCODE_ESCAPE, SDLK_ESCAPE, KEY_ESCAPE },
	{ SDL_SCANCODE_TAB, SDLK_TAB, KEY_TAB },
	{ SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE, KEY_BACKSPACE },
	{ SDL_SCANCODE_RETURN, SDLK_RETURN, KEY_ENTER },
	{ SDL_SCANCODE_KP_ENTER, SDLK_KP_ENTER, KEY_KP_ENTER },
	{ SDL_SCANCODE_INSERT, SDLK_INSERT, KEY_INSERT },
	{ SDL_SCANCODE_DELETE, SDLK_DELETE, KEY_DELETE },
	{ SDL_SCANCODE_PAUSE, SDLK_PAUSE, KEY_PAUSE },
	{ SDL_SCANCODE_PRINTSCREEN, SDLK_PRINTSCREEN, KEY_PRINT },
	{ SDL_SCANCODE_HOME, SDLK_HOME, KEY_HOME },
	{ SDL_SCANCODE_END, SDLK_END, KEY_END },
	{ SDL_SCANCODE_LEFT, SDLK_LEFT, KEY_LEFT },
	{ SDL_SCANCODE_UP, SDLK_UP, KEY_UP },
	{ SDL_SCANCODE_RIGHT, SDLK_RIGHT, KEY_RIGHT },
	{ SDL_SCANCODE_DOWN, SDLK_DOWN, KEY_DOWN },
	{ SDL_SCANCODE_PAGEUP, SDLK_PAGEUP, KEY_PAGEUP },
	{ SDL_SCANCODE_PAGEDOWN, SDLK_PAGEDOWN, KEY_PAGEDOWN },
	{ SDL_SCANCODE_LSHIFT, SDLK_LSHIFT, KEY_SHIFT },
	{ SDL_SCANCODE_RSHIFT, SDLK_RSHIFT, KEY_SHIFT },
	{ SDL_SCANCODE_LCTRL, SDLK_LCTRL, KEY_CTRL },
	{ SDL_SCANCODE_RCTRL, SDLK_RCTRL, KEY_CTRL },
	{ SDL_SCANCODE_LALT, SDLK_LALT, KEY_ALT },
	{ SDL_SCANCODE_RALT, SDLK_RALT, KEY_ALT },
	{ SDL_SCANCODE_LGUI, SDLK_LGUI, KEY_META },
	{ SDL_SCANCODE_RGUI, SDLK_RGUI, KEY_META },
	{ SDL_SCANCODE_CAPSLOCK, SDLK_CAPSLOCK, KEY_CAPSLOCK },
	{ SDL_SCANCODE_MENU, SDLK_MENU, KEY_MENU },
	{ SDL_SCANCODE_APPLICATION, SDLK_APPLICATION, KEY_MENU },
	{ SDL_SCANCODE_KP_PLUS, SDLK_KP_PLUS, KEY_KP_ADD },
	{ SDL_SCANCODE_KP_MINUS, SDLK_KP_MINUS, KEY_KP_SUBTRACT },
	{ SDL_SCANCODE_KP_MULTIPLY, SDLK_KP_MULTIPLY, KEY_KP_MULTIPLY },
	{ SDL_SCANCODE_KP_DIVIDE, SDLK_KP_DIVIDE, KEY_KP_DIVIDE },
	{ SDL_SCANCODE_KP_PERIOD, SDLK_KP_PERIOD, KEY_KP_PERIOD },
	{ SDL_SCANCODE_KP_0, SDLK_KP_0, KEY_KP_0 },
};

Key key_of(SDL_Keycode code) {
	if (code >= SDLK_a && code <= SDLK_z)
		return Key(code - SDLK_a + KEY_A);
	if (code >= SDLK_SPACE && code < SDLK_DELETE)
		return Key(code);
	if (code >= SDLK_F1 && code <= SDLK_F12)
		return Key(code - SDLK_F1 + KEY_F1);
	if (code >= SDLK_KP_1 && code <= SDLK_KP_9)
		return Key(code - SDLK_KP_1 + KEY_KP_1);
	for (const KeyRow &row : kKeys) {
		if (row.sdl == code)
			return row.key;
	}
	return KEY_UNKNOWN;
}

// By the key's place, named as on an English keyboard: W, A, S and D lie together everywhere.
Key key_at(SDL_Scancode place) {
	constexpr Key kSigns[] = { KEY_MINUS, KEY_EQUAL, KEY_BRACKETLEFT, KEY_BRACKETRIGHT, KEY_BACKSLASH, KEY_BACKSLASH, KEY_SEMICOLON, KEY_APOSTROPHE, KEY_QUOTELEFT, KEY_COMMA, KEY_PERIOD, KEY_SLASH };
	if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z)
		return Key(place - SDL_SCANCODE_A + KEY_A);
	if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_9)
		return Key(place - SDL_SCANCODE_1 + KEY_1);
	if (place == SDL_SCANCODE_0)
		return KEY_0;
	if (place == SDL_SCANCODE_SPACE)
		return KEY_SPACE;
	if (place >= SDL_SCANCODE_MINUS && place <= SDL_SCANCODE_SLASH)
		return kSigns[place - SDL_SCANCODE_MINUS];
	if (place >= SDL_SCANCODE_F1 && place <= SDL_SCANCODE_F12)
		return Key(place - SDL_SCANCODE_F1 + KEY_F1);
	for (const KeyRow &row : kKeys) {
		if (row.place == place)
			return row.key;
	}
	return KEY_UNKNOWN;
}

void add_modifiers(InputEventWithModifiers &event, int held) {
	event.set_shift_pressed(held & KMOD_SHIFT);
	event.set_ctrl_pressed(held & KMOD_CTRL);
	event.set_alt_pressed(held & KMOD_ALT);
	event.set_meta_pressed(held & KMOD_GUI);
}

// Mouse positions come in the window's own units, which are more than a pixel on some screens.
Vector2 pixels_a_unit(SDL_Window *window) {
	int width, height, pixels_wide, pixels_high;
	SDL_GetWindowSize(window, &width, &height);
	SDL_GL_GetDrawableSize(window, &pixels_wide, &pixels_high);
	return Vector2(float(pixels_wide) / float(std::max(width, 1)), float(pixels_high) / float(std::max(height, 1)));
}

template <class T>
Ref<T> mouse_event(const Vector2 &at) {
	Ref<T> event;
	event.instantiate();
	add_modifiers(*event.ptr(), SDL_GetModState());
	event->set_position(at);
	event->set_global_position(at);
	event->set_button_mask(Input::get_singleton()->get_mouse_button_mask());
	return event;
}

void mouse_button(const SDL_MouseButtonEvent &e, const Vector2 &unit) {
	constexpr MouseButton kButtons[] = { MOUSE_BUTTON_NONE, MOUSE_BUTTON_LEFT, MOUSE_BUTTON_MIDDLE, MOUSE_BUTTON_RIGHT, MOUSE_BUTTON_XBUTTON1, MOUSE_BUTTON_XBUTTON2 };
	if (e.button >= std::size(kButtons))
		return;
	auto event = mouse_event<InputEventMouseButton>(Vector2(float(e.x), float(e.y)) * unit);
	event->set_button_index(kButtons[e.button]);
	event->set_pressed(e.state == SDL_PRESSED);
	event->set_double_click(e.state == SDL_PRESSED && e.clicks == 2);
	int64_t bit = 1ll << (kButtons[e.button] - 1), mask = event->get_button_mask();
	event->set_button_mask(e.state == SDL_PRESSED ? mask | bit : mask & ~bit);
	Input::get_singleton()->parse_input_event(event);
}

// A notch is pressed and released at once.
void wheel(const SDL_MouseWheelEvent &e, const Vector2 &unit) {
	int turned = e.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
	const std::pair<float, MouseButton> ways[] = {
		{ e.preciseY * float(turned), e.preciseY * float(turned) > 0 ? MOUSE_BUTTON_WHEEL_UP : MOUSE_BUTTON_WHEEL_DOWN },
		{ e.preciseX * float(turned), e.preciseX * float(turned) > 0 ? MOUSE_BUTTON_WHEEL_RIGHT : MOUSE_BUTTON_WHEEL_LEFT },
	};
	for (auto &[amount, button] : ways) {
		if (amount == 0)
			continue;
		for (bool pressed : { true, false }) {
			auto event = mouse_event<InputEventMouseButton>(Vector2(float(e.mouseX), float(e.mouseY)) * unit);
			event->set_button_index(button);
			event->set_factor(std::abs(amount));
			event->set_pressed(pressed);
			Input::get_singleton()->parse_input_event(event);
		}
	}
}

int finger_number(SDL_FingerID id, bool pressed) {
	static auto &fingers = *new std::vector<SDL_FingerID>; // their places are the numbers; 0 free
	auto it = std::find(fingers.begin(), fingers.end(), id + 1);
	if (it == fingers.end()) {
		it = std::find(fingers.begin(), fingers.end(), 0);
		if (it == fingers.end())
			it = fingers.insert(it, 0);
		*it = id + 1;
	}
	int number = int(it - fingers.begin());
	if (!pressed)
		*it = 0;
	return number;
}

void finger(const SDL_TouchFingerEvent &e, const Vector2 &pixels) {
	Vector2 at = Vector2(e.x, e.y) * pixels;
	int number = finger_number(e.fingerId, e.type != SDL_FINGERUP);
	if (e.type == SDL_FINGERMOTION) {
		Ref<InputEventScreenDrag> drag;
		drag.instantiate();
		drag->set_index(number);
		drag->set_position(at);
		drag->set_relative(Vector2(e.dx, e.dy) * pixels);
		Input::get_singleton()->parse_input_event(drag);
		return;
	}
	Ref<InputEventScreenTouch> touch;
	touch.instantiate();
	touch->set_index(number);
	touch->set_position(at);
	touch->set_pressed(e.type == SDL_FINGERDOWN);
	Input::get_singleton()->parse_input_event(touch);
}

void key(const SDL_KeyboardEvent &e) {
	Ref<InputEventKey> event;
	event.instantiate();
	add_modifiers(*event.ptr(), e.keysym.mod); // as they were then: in a slow frame they may have been released since
	const Key place = key_at(e.keysym.scancode), named = key_of(e.keysym.sym);
	event->set_keycode(named == KEY_UNKNOWN ? place : named); // an Arabic letter has none, but its key still pastes with Ctrl
	event->set_physical_keycode(place);
	event->set_pressed(e.state == SDL_PRESSED);
	event->set_echo(e.repeat != 0);
	Input::get_singleton()->parse_input_event(event);
}

// Typed text comes separately from the keys: an input method may make one letter of several keys.
void typed(const char *utf8) {
	String text = String::utf8(utf8);
	for (int64_t i = 0; i < text.length(); i++) {
		for (bool pressed : { true, false }) {
			Ref<InputEventKey> event;
			event.instantiate();
			event->set_unicode(text[i]);
			event->set_pressed(pressed);
			Input::get_singleton()->parse_input_event(event);
		}
	}
}

void window_event(SceneTree *tree, const SDL_WindowEvent &e) {
	Window *root = tree->get_root();
	switch (e.event) {
		case SDL_WINDOWEVENT_SIZE_CHANGED: {
			int width, height;
			SDL_GL_GetDrawableSize(gl::window(), &width, &height);
			if (width > 0 && height > 0)
				root->set_size(Vector2i(width, height));
			break;
		}
		case SDL_WINDOWEVENT_FOCUS_GAINED:
			root->_send_window_notice(Node::NOTIFICATION_WM_WINDOW_FOCUS_IN);
			root->_send_window_notice(Node::NOTIFICATION_APPLICATION_FOCUS_IN);
			break;
		case SDL_WINDOWEVENT_FOCUS_LOST:
			Input::get_singleton()->_release_all();
			root->_send_window_notice(Node::NOTIFICATION_WM_WINDOW_FOCUS_OUT);
			root->_send_window_notice(Node::NOTIFICATION_APPLICATION_FOCUS_OUT);
			break;
		default:
			break;
	}
}

} // namespace

void read_window_events(SceneTree *tree) {
	SDL_Window *window = gl::window();
	if (!window)
		return;
	Vector2 unit = pixels_a_unit(window);
	SDL_Event event;
	while (SDL_PollEvent(&event)) {
		switch (event.type) {
			case SDL_QUIT:
				tree->_close_request();
				break;
			case SDL_WINDOWEVENT:
				window_event(tree, event.window);
				break;
			case SDL_MOUSEBUTTONDOWN:
			case SDL_MOUSEBUTTONUP:
				if (event.button.which != SDL_TOUCH_MOUSEID) // made from a finger, whose own events come too
					mouse_button(event.button, unit);
				break;
			case SDL_MOUSEMOTION:
				if (event.motion.which != SDL_TOUCH_MOUSEID) {
					auto motion = mouse_event<InputEventMouseMotion>(Vector2(float(event.motion.x), float(event.motion.y)) * unit);
					motion->set_relative(Vector2(float(event.motion.xrel), float(event.motion.yrel)) * unit);
					Input::get_singleton()->parse_input_event(motion);
				}
				break;
			case SDL_MOUSEWHEEL:
				wheel(event.wheel, unit);
				break;
			case SDL_FINGERDOWN:
			case SDL_FINGERUP:
			case SDL_FINGERMOTION:
				finger(event.tfinger, Vector2(tree->get_root()->get_size()));
				break;
			case SDL_KEYDOWN:
			case SDL_KEYUP:
				if (event.key.keysym.sym != SDLK_AC_BACK)
					key(event.key);
				else if (event.type == SDL_KEYUP)
					tree->_go_back_request();
				break;
			case SDL_TEXTINPUT:
				typed(event.text.text);
				break;
			case SDL_TEXTEDITING:
				if (auto *field = Object::cast_to<LineEdit>(tree->get_root()->gui_get_focus_owner()))
					field->_show_composition(String::utf8(event.edit.text));
				break;
			default:
				break;
		}
	}
}

void take_text_for(const LineEdit *field) {
	if (!gl::window())
		return;
	if (!field || !field->is_editable()) {
		SDL_StopTextInput();
		return;
	}
	Vector2 scale = pixels_a_unit(gl::window()), place = field->get_global_transform_with_canvas().get_origin() * field->get_viewport()->_get_canvas_scale() / scale;
	Vector2 size = field->get_size() * field->get_viewport()->_get_canvas_scale() / scale;
	const SDL_Rect rect = { int(place.x), int(place.y), int(size.x), int(size.y) };
	SDL_SetTextInputRect(&rect); // where the input method shows its choices
	SDL_StartTextInput();
}

} // namespace godot
