#pragma once

// Reading and tapping in whichever language the game speaks. Texts are given in English.

#include "farm_play.h"
#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/world/world.h"
#include "support/fn_callable.h"

namespace godot::by_hand {

inline String shown_on(const Control *control) {
	if (auto *label = Object::cast_to<Label>(control))
		return label->atr(label->get_text());
	if (auto *button = Object::cast_to<Button>(control))
		return button->atr(button->get_text());
	return String();
}

// Looks on the open card if there is one, as it covers the rest. A button goes before a label, and an earlier one before a later.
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

// Presses the button with that text, or else the one nearest to it: in its tile, or in its row.
inline void press(FarmPlay &game, const String &english) {
	game.wait(0.4); // nobody is quicker
	WeakNode<Button> button;
	while (!button) { // again if its page was rebuilt while it was scrolled to
		Node *node = find(game, english);
		if (!node)
			return game.expect_text("the whole text " + Lang::t(english), 0); // fails, and says what shows instead
		while (game.find_all<Button>(node).empty())
			node = node->get_parent();
		button = game.find_all<Button>(node).front();
		EXPECT_FALSE(button->is_disabled()) << text(english);
		game.scroll_to(button.get());
	}
	game.tap(button.get());
}

// No line breaks within a word, except in the longest names.
inline void expect_whole_words(const FarmPlay &game, Control *card) {
	for (const Label *label : game.find_all<Label>(card)) {
		if (!label->is_visible_in_tree() || label->get_autowrap_mode() == TextServer::AUTOWRAP_OFF)
			continue;
		const int font_size = label->get_theme_font_size("font_size");
		for (const String &word : shown_on(label).replace("\n", " ").split(" "))
			EXPECT_TRUE(word.length() >= 16 || UI::text_width(word, font_size) <= label->get_size().x + 1) << text(word) << " in " << label->get_size().x;
	}
}

// No tap on a card's corners opens, buys or moves anything behind it. `before_each` keeps it on the screen.
inline void tap_corners(FarmPlay &game, Control *card, const std::function<void()> &before_each = nullptr) {
	Hud *hud = game.world()->hud;
	int taps_on_the_farm = 0;
	const Callable count = fn(hud, [&] { taps_on_the_farm++; });
	hud->joystick->connect("tapped", count);
	const auto farm = [&] { return std::tuple(text(game.farmer_at()), taps_on_the_farm, hud->panel_closed() ? nullptr : hud->panel_layer->get_child(0)); };
	const auto before = farm();
	const int64_t money = game.world()->money; // it may grow meanwhile
	for (const Vector2 &corner : { Vector2(0, 0), Vector2(1, 0), Vector2(0, 1), Vector2(1, 1) }) {
		if (before_each)
			before_each();
		const Rect2 rect = FarmPlay::on_screen(card).grow(-8);
		game.tap(rect.position + rect.size * corner);
		EXPECT_TRUE(farm() == before && game.world()->money >= money) << "a tap at " << text(rect.position + rect.size * corner);
	}
	hud->joystick->disconnect("tapped", count);
}

} // namespace godot::by_hand
