#pragma once

// Play-throughs in the cards that open over the farm.

#include "game/hud/hud.h"
#include "game/world/world_fixture.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/h_box_container.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/scroll_container.hpp>

namespace godot {

class PanelPlay : public WorldTest {
public:
	PanelPlay() { frame_s = 0.05; }

	Hud *hud() const { return world()->hud; }

	// A farm with a dairy that is worth $1750. Nobody works there, so only the test changes its money.
	void play_dairy(int64_t money) {
		play_farm({ { "coop_a", 2 }, { "coop_b", 1 }, { "stall_egg2", 1 }, { "land_dairy", 1 }, { "barn_a", 2 }, { "stall_milk", 1 } }, { { "money", money } });
	}

	// By its button under MENU, until it has popped in
	void open(Button *side_button) {
		ASSERT_TRUE(side_button);
		if (!side_button->is_visible())
			tap(hud()->menu_button);
		wait(0.5);
		tap(side_button);
		wait(0.45);
	}
	void open(const String &side_button) {
		if (!hud()->market_button->is_visible())
			tap(hud()->menu_button);
		open(Object::cast_to<Button>(find_text(side_button)));
	}
	void choose_tab(const String &tab) {
		tap(tab);
		wait(0.45);
	}

	static Rect2 on_screen(const Control *control) { return control->get_global_transform_with_canvas().xform(Rect2(Vector2(), control->get_size())); }

	template <class T>
	static T *around(Node *node) {
		while (node && !Object::cast_to<T>(node))
			node = node->get_parent();
		return Object::cast_to<T>(node);
	}

	// By the wheel, until all of it shows
	void scroll_to(Control *control) {
		const ScrollContainer *scroller = around<ScrollContainer>(control);
		for (int turns = 0; scroller && turns < 300; turns++) {
			const Rect2 window = on_screen(scroller).grow(1), wanted = on_screen(control);
			if (wanted.position.y >= window.position.y && wanted.get_end().y <= window.get_end().y)
				return;
			const int notches = MAX(1, int(std::abs(wanted.get_center().y - window.get_center().y) / window.size.y * 6));
			move(window.position + Vector2(4, 4));
			wheel(window.position + Vector2(4, 4), wanted.position.y < window.position.y ? -notches : notches);
			frame();
		}
	}

	// Of the list row that shows this text
	Button *row_button(const String &text, size_t which = 0) const {
		for (Label *label : find_all<Label>(hud()->panel_layer))
			if (HBoxContainer *row = around<HBoxContainer>(label); row && label->get_text().contains(text) && !row->is_queued_for_deletion())
				if (const std::vector<Button *> buttons = find_all<Button>(row); which < buttons.size())
					return buttons[which];
		return nullptr;
	}
	// "$250", or "(LOCKED)" for one that can't be pressed
	std::string row_offers(const String &text, size_t which = 0) const {
		const Button *button = row_button(text, which);
		return !button ? "no such row" : button->is_disabled() ? "(" + godot::text(button->get_text()) + ")" : godot::text(button->get_text());
	}
	void tap_in_list(Control *control) {
		ASSERT_TRUE(control);
		scroll_to(control);
		tap(control);
		frame(frame_s);
	}
	void tap_row(const String &text, size_t which = 0) {
		SCOPED_TRACE(godot::text(text));
		tap_in_list(row_button(text, which));
	}
};

} // namespace godot
