// At the foot of the screen: the mini-map, the button that collects all cash, and the one that says what to do next.

#include "game/economy/trader_market.h"
#include "game/hud/hud_own.h"
#include "game/hud/joystick.h"
#include "game/hud/ui.h"
#include "game/management/farm_services.h"
#include "game/map/mini_map.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/records.h"

#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

namespace godot {

namespace {

constexpr float kAdviceEvery_s = 1;
constexpr float kMapWidth = 570;
constexpr int kLargestFont = 23, kSmallestFont = 14;
const Vector2 kAdviceSize(600, 62);

void nudge_now_and_then(Control *control) {
	const Ref<Tween> nudge = control->create_tween()->set_loops();
	nudge->tween_interval(2.5);
	nudge->tween_property(control, "scale", Vector2(1.08f, 1.08f), 0.18)->set_trans(Tween::TRANS_SINE);
	nudge->tween_property(control, "scale", Vector2(1, 1), 0.25)->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
}

// Above the stick, and below everything else
void add_to_bottom(Hud *hud, Control *control, const Rect2 &offsets) {
	UI::add(hud->root, control, Control::PRESET_CENTER_BOTTOM, offsets);
	hud->root->move_child(control, hud->joystick->get_index() + 1);
	hud->_keep_at_bottom_x(control);
	hud->joystick->blockers.push_back(control);
}

Button *build_advice_button() {
	Button *button = UI::button(String(), Hud::col_blue, kLargestFont, kAdviceSize);
	button->set_focus_mode(Control::FOCUS_NONE);
	button->set_auto_translate_mode(Node::AUTO_TRANSLATE_MODE_DISABLED);
	button->set_clip_text(true);
	button->add_theme_constant_override("outline_size", 3);
	button->add_theme_color_override("font_hover_pressed_color", UI::white);
	button->hide();
	return button;
}

} // namespace

void Hud::add_minimap(World *farm) {
	auto *map = memnew(MiniMap);
	map->world = farm;
	add_to_bottom(this, map, Rect2(-bottom_reach(), -map_top(), kMapWidth, map_top() - bottom_band()));
	if (!farm->visiting)
		_collect_all_button(farm);
}

void Hud::_collect_all_button(World *farm) {
	const Vector2 size(108, 93);
	const Color edge = "8d5a00"_c;
	auto *button = memnew(Button);
	button->set_focus_mode(Control::FOCUS_NONE);
	UI::set_faces(button, UI::lipped(UI::style_box(col_amber, 22, edge, 4, 6), 4, 9), UI::lipped(UI::style_box(dim(col_amber, 0.9f), 22, edge, 4, 2), 7, 4));
	add_to_bottom(this, button, Rect2(Vector2(bottom_reach() - size.x, -(bottom_band() + size.y)), size));
	UI::add(button, UI::picture(UI::icon("collect")), Control::PRESET_TOP_LEFT, Rect2(32, 6, 44, 44));
	UI::add(button, UI::label("ALL $", 22, UI::white, 6), Control::PRESET_TOP_LEFT, Rect2(0, 50, size.x, 32));
	button->set_pivot_offset(size / 2);
	nudge_now_and_then(button);

	UI::on_press(button, [this, farm] {
		if (farm->collect_all() > 0)
			Sfx::instance->play("coin_all");
		else
			toast("NO MONEY TO COLLECT", REFUSAL);
	});
}

// --- What to do next

void Hud::_update_next(float delta) {
	if (!world || world->building)
		return;
	if (!next_button) {
		next_button = UI::on_press(build_advice_button(), [this] { own->follow_advice(); });
		add_to_bottom(this, next_button, Rect2(Vector2(-kAdviceSize.x / 2, -(map_top() + 74)), kAdviceSize));
	}
	const bool taken = drag_hint->is_visible() || own->notes.showing || (own->med.card && own->med.card->is_visible()) || (move_button && move_button->is_visible()) || (stop_follow_btn && stop_follow_btn->is_visible());
	const bool has_place = own->side.visible && !own->side.open && !taken;
	if (!has_place)
		next_button->hide();
	next_timer -= delta;
	if (next_timer > 0)
		return;
	next_timer = kAdviceEvery_s;
	if (has_place)
		own->show_advice(world->advice_rows());
}

void Hud::Own::show_advice(const Dictionary &advice) {
	next_advice = advice;
	if (advice.is_empty())
		return hud->next_button->hide();
	const String text = read_text(advice, "text");
	const bool says_so_already = text == hud->next_button->get_text();
	if (!says_so_already || !hud->next_button->is_visible())
		UI::hold_taps(hud->next_button);
	hud->next_button->show();
	hud->next_button->set_modulate(Color(1, 1, 1, read_flag(advice, "saving") ? 0.6f : 1));
	if (says_so_already)
		return;
	hud->next_button->set_text(text);
	hud->next_button->add_theme_font_size_override("font_size", UI::fitting_size(text, 560, kLargestFont, kSmallestFont));
}

void Hud::Own::follow_advice() {
	if (read_flag(next_advice, "saving"))
		return;
	hud->next_button->hide();
	hud->next_timer = kAdviceEvery_s;

	const Vector3 at = read_vector3(next_advice, "at");
	if (read_flag(next_advice, "bank")) {
		hud->_show_bank();
	} else if (const String tab = read_text(next_advice, "market"); !tab.is_empty()) {
		hud->market_tab = tab;
		hud->_show_market();
	} else if (const String region = read_text(next_advice, "region"); !region.is_empty()) {
		hud->world->travel(region);
	} else if (read_flag(next_advice, "med")) {
		hud->close_panel();
		hud->world->services->med_alert_due();
	} else if (const String post = read_text(next_advice, "hire"); !post.is_empty()) {
		if (!hud->world->market->hire(post, read_int64(next_advice, "price")))
			hud->toast("NOT ENOUGH MONEY", REFUSAL);
	} else if (const String building = read_text(next_advice, "move"); !building.is_empty()) {
		hud->world->teleport(at, hud->next_button->get_text());
		hud->world->offer_move(building);
	} else if (const String tile = hud->world->hire_tile_at(at); !tile.is_empty()) {
		accepted(hud->world->buy_tile(tile));
	} else {
		hud->world->go_and_buy(at, hud->next_button->get_text());
	}
}

} // namespace godot
