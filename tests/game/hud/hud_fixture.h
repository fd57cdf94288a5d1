#pragma once

// The HUD alone, over a green field, on the canvas that the game sets for the window.

#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/hud/ui.h"
#include "game/profile/save.h"
#include "game/screens/menu.h"
#include "support/fn_callable.h"
#include "support/gui_fixture.h"
#include "support/play.h"

#include <godot_cpp/classes/color_rect.hpp>

namespace godot {

struct HudTest : Play {
	Hud *hud = nullptr;

	void show(const Vector2i &size = kUpright) {
		window = size;
		start();
		find<Menu>()->queue_free();
		ColorRect *field = UI::add(root, memnew(ColorRect), Control::PRESET_FULL_RECT);
		field->set_color("5fb043"_c);
		field->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);

		hud = add(memnew(Hud));
		hud->set_process_mode(Node::PROCESS_MODE_ALWAYS);
		hud->add_side_buttons(nullptr);
		hud->set_home_money(12'480);
		hud->set_gold_eggs(7);
		hud->set_progress(3, 8);
		frame();
	}

	Callable counts(int &calls) const {
		return fn(hud, [&calls] { calls++; });
	}

	void open_rows(int rows, const Callable &on_buy = Callable()) {
		hud->_open_panel("BOOSTS", "f4511e"_c, fn(hud, [=, this] {
			for (int i = 1; i <= rows; i++)
				hud->_list_row(vformat("ROW %d", i), "TWICE THE SPEED FOR 5 MIN", "2e7d32"_c, { { vformat("GET %d", i), "43a047"_c, on_buy, i % 3 == 0 } }, Hud::item_icon(i % 2 ? "egg" : "milk"));
		}));
		wait(0.5);
	}

	static Rect2 on_screen(const Control *control) { return control->get_global_transform().xform(Rect2(Vector2(), control->get_size())); }
};

} // namespace godot
