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

	// Opens a card by its button under MENU, and waits until it has popped in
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

	// The button of the list row that shows this text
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
		wait(0.4); // a quicker second tap would be meant for the same thing
	}
	void tap_row(const String &text, size_t which = 0) {
		SCOPED_TRACE(godot::text(text));
		tap_in_list(row_button(text, which));
	}
};

} // namespace godot
