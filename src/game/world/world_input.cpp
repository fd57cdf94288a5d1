#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/world/world.h"
#include "support/lasting.h"

#include <godot_cpp/classes/input.hpp>

namespace godot {

Vector2 World::_input_dir() const {
	if (!hud->joystick->is_enabled()) // a player who reads a card stands still
		return Vector2();
	if (hud->joystick->move != Vector2())
		return hud->joystick->move;
	if (hud->typing())
		return Vector2();
	const Input *input = Input::get_singleton();
	const auto held = [input](Key key) { return input->is_physical_key_pressed(key) ? 1.0f : 0.0f; };
	const Vector2 arrows = input->get_vector(INTERNED("ui_left"), INTERNED("ui_right"), INTERNED("ui_up"), INTERNED("ui_down"));
	return (arrows + Vector2(held(KEY_D) - held(KEY_A), held(KEY_S) - held(KEY_W))).limit_length(1);
}

} // namespace godot
