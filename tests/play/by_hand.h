#pragma once

// Reading and tapping in whichever language the game speaks. Texts are given in English.

#include "farm_play.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"

namespace godot::by_hand {

inline String shown_on(const Control *control) {
	if (auto *label = Object::cast_to<Label>(control))
		return label->atr(label->get_text());
	if (auto *button = Object::cast_to<Button>(control))
		return button->atr(button->get_text());
	return String();
}

// Of the open card when there is one, as it covers the rest. A button goes before a label, and an earlier one before a later.
inline Control *find(const FarmPlay &game, const String &english) {
	const Hud *hud = game.world() ? game.world()->hud : nullptr;
	const Array forms = Array::make(Lang::t(english), UI::bidi(Lang::t(english)), english); // names and bare numbers stay as they are
	Control *label = nullptr;
	for (Control *control : game.find_all<Control>(hud && !hud->panel_closed() ? hud->panel_layer : nullptr)) {
		if (!control->is_visible_in_tree() || !forms.has(shown_on(control)))
			continue;
		if (Object::cast_to<Button>(control))
			return control;
		label = label ? label : control;
	}
	return label;
}

// Anywhere, also in a toast
inline bool sees(const FarmPlay &game, const String &english) {
	return game.sees(Lang::t(english)) || game.sees(UI::bidi(Lang::t(english))) || game.sees(english);
}

// A button, or else the nearest one to that text: of its tile, or of its row.
inline void press(FarmPlay &game, const String &english) {
	Node *node = find(game, english);
	if (!node)
		return game.expect_text("the whole text " + Lang::t(english), 0); // fails, and tells what shows instead
	while (game.find_all<Button>(node).empty())
		node = node->get_parent();
	Button *button = game.find_all<Button>(node).front();
	EXPECT_FALSE(button->is_disabled()) << text(english);
	game.scroll_to(button);
	game.tap(button);
}

} // namespace godot::by_hand
