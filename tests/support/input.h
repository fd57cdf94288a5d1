#pragma once

// The player's hands: events that go the whole way through the game, at once. Positions are canvas units of the root.

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector2.hpp>

namespace godot {

void tap(const Vector2 &position);
void drag(const Vector2 &from, const Vector2 &to, int steps = 8); // pressed, moved, let go
void press(const Vector2 &position);
void move(const Vector2 &position); // with the button held, if press() came before
void release(const Vector2 &position);
void wheel(const Vector2 &position, int notches = 1, float factor = 1); // downwards; negative: up. A touchpad's are small parts of one

void finger_down(int index, const Vector2 &position);
void finger_move(int index, const Vector2 &position);
void finger_up(int index, const Vector2 &position, bool canceled = false); // by the system, which makes something else of the touch

void key(Key keycode, bool shift = false, bool ctrl = false); // down and up
void key_down(Key keycode, Key place = KEY_NONE); // `place`: the key's name on an English keyboard, if that's another
void key_up(Key keycode, Key place = KEY_NONE);
void type(const String &text);

} // namespace godot
