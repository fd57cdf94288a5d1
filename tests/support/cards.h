#pragma once

// A busy screen, to measure what it costs.

#include <godot_cpp/classes/h_box_container.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

namespace godot {

// 20 rows of 5 cards. `fill(VBoxContainer *card, int number)` adds what is on them.
template <class F>
void add_cards(VBoxContainer *column, F &&fill) {
	for (int row = 0; row < 20; row++) {
		auto *line = memnew(HBoxContainer);
		column->add_child(line);
		for (int i = 0; i < 5; i++) {
			auto *card = memnew(PanelContainer);
			line->add_child(card);
			auto *inside = memnew(VBoxContainer);
			card->add_child(inside);
			fill(inside, row * 5 + i);
		}
	}
}

} // namespace godot
