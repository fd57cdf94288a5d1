// Below MENU: the buttons of the panels when it is open, else the gifts, alerts and friends; then the running boosts.

#include "game/economy/boosts.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/models/models.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/lasting.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/scene_tree.hpp>

#include <climits>

namespace godot {

namespace {

struct SidePanel {
	const char *label;
	const char *color;
	void (Hud::*open)();
};
constexpr SidePanel kSidePanels[] = {
	{ "FRIENDS", "3949ab", &Hud::show_friends },
	{ "BOOST", "f4511e", &Hud::_show_boosts },
	{ "STYLE", "d81b60", &Hud::_show_style },
	{ "DECOR", "00897b", &Hud::_show_decor },
	{ "GOALS", "fb8c00", &Hud::_show_goals },
};

constexpr float kColumnLeft = -200, kColumnWidth = 184; // from the right edge
constexpr float kVisitBarRoom = 142;

void put_block(Control *block, bool shown, float y, float height = 0) {
	block->set_visible(shown);
	block->set_offset(SIDE_TOP, y);
	block->set_offset(SIDE_BOTTOM, y + height);
}

// Returns the height that it takes.
float put_bar(Control *bar, bool shown, float y) {
	put_block(bar, shown, y);
	return shown ? bar->get_combined_minimum_size().y + 10 : 0;
}

void show_near_labels(Hud *hud) {
	if (!hud->world->player || !hud->world->camera)
		return;
	SceneTree *tree = hud->get_tree();
	const Vector3 farmer = hud->world->player->get_global_position();
	Models::show_nearest(tree->get_nodes_in_group(INTERNED("lv_label")), farmer, 6, 1, true);
	Models::show_nearest(tree->get_nodes_in_group(INTERNED("pad_label")), farmer, Math_INF, 2, false);

	const auto show_to = [&](const StringName &group, float metres) {
		Models::show_nearest(tree->get_nodes_in_group(group), hud->world->camera->get_global_position(), metres, INT_MAX, false);
	};
	show_to(INTERNED("up_label"), 24);
	show_to(INTERNED("water_label"), 19);
	show_to(INTERNED("no_water_label"), 45);
}

} // namespace

void Hud::Own::build_menu_button(float y) {
	Button *button = UI::button("MENU", col_slate, 26, Vector2(kColumnWidth, 76));
	UI::set_icon(button, "menu", 26);
	UI::place(button, Control::PRESET_TOP_RIGHT, Rect2(kColumnLeft, y, kColumnWidth, 76));
	hud->menu_button = UI::on_press(add_over_field(button, hud->root), [this] { hud->_set_side_open(!side.open); });

	Label *badge = UI::label("!", 30, UI::white, 6);
	badge->add_theme_stylebox_override("normal", UI::padded(UI::style_box(col_red, 20), 0, 0, 0, 0));
	badge->hide();
	hud->menu_badge = UI::add(button, badge, Control::PRESET_TOP_LEFT, Rect2(154, -12, 40, 40));
}

void Hud::Own::build_side_column() {
	side.column = UI::add(hud->root, UI::column(4), Control::PRESET_TOP_RIGHT, Rect2(-296, hud->side_top, 280, 0));
	side.column->set_h_grow_direction(Control::GROW_DIRECTION_BEGIN); // a long line stays on the screen
}

void Hud::add_side_buttons(World *farm) {
	world = farm;
	for (const SidePanel &entry : kSidePanels)
		own->side.buttons.push_back(_side_button(entry.label, Color::html(entry.color), fn(this, [this, &entry] { (this->*entry.open)(); })));
	if (world && world->boosts)
		world->boosts->connect("changed", fn(this, [this] { request_refresh(); }));
	_net_ui();
	_layout_side();
}

Button *Hud::_side_button(const String &text, const Color &color, const Callable &on_press) {
	Button *button = UI::button(text, color, 24, Vector2(kColumnWidth, 66));
	button->hide();
	return UI::on_press(own->add_over_field(button, root), [this, on_press] {
		_set_side_open(false);
		on_press.call();
	});
}

std::vector<Button *> Hud::_side_list() const {
	std::vector<Button *> list = { market_button, bank_button };
	std::erase(list, nullptr);
	list.insert(list.end(), own->side.buttons.begin(), own->side.buttons.end());
	return list;
}

void Hud::set_side_visible(bool on) {
	own->side.visible = on;
	_layout_side();
}

void Hud::_layout_side() {
	auto &side = own->side;
	if (!side.column)
		return;
	menu_button->set_visible(side.visible && !visiting);
	float y = side_top;
	for (Button *button : _side_list()) {
		UI::place(button, Control::PRESET_TOP_RIGHT, Rect2(kColumnLeft, y, kColumnWidth, 66));
		button->set_visible(side.open && side.visible);
		y += 74;
	}
	const float below_folded = own->layout_folded();
	put_block(side.column, true, side.open ? y + 6 : below_folded);

	if (visit_bar)
		visit_bar->set_visible(side.visible);
	if (prompt_box)
		put_block(prompt_box, true, -(stack_base() + (visit_bar ? kVisitBarRoom : 0)));
}

float Hud::Own::layout_folded() {
	const bool folded = side.visible && !side.open;
	float y = hud->side_top;
	if (hud->gift_button) {
		put_block(hud->gift_button, folded && !hud->visiting, y);
		y += 86;
	}
	if (hud->alert_button) {
		const float height = hud->alert_count != 0 ? 76 : 64;
		put_block(hud->alert_button, folded && !hud->visiting, y, height);
		y += height + 10;
	}
	if (!hud->room_box)
		return y;
	if (hud->visiting)
		y = hud->side_top;
	if (hud->team_ui && hud->team_ui->bar)
		y += put_bar(hud->team_ui->bar, folded && hud->team_ui->has_room(), y);
	put_block(hud->room_box, folded && hud->room_box->get_child_count() > 0, y);
	return hud->room_box->is_visible() ? fit_room(y) + 10 : y;
}

void Hud::_set_side_open(bool open) {
	auto &side = own->side;
	if (side.open == open)
		return;
	side.open = open;
	UI::set_icon(menu_button, open ? "close" : "menu", 26);
	if (side.unfolding.is_valid())
		side.unfolding->kill();
	_layout_side();

	const std::vector<Button *> buttons = _side_list();
	if (!open || buttons.empty())
		return;
	side.unfolding = create_tween()->set_parallel();
	double delay = 0;
	for (Button *button : buttons) {
		button->set_modulate(Color(1, 1, 1, 0));
		for (const auto &[edge, x] : { std::pair("offset_left", kColumnLeft), std::pair("offset_right", kColumnLeft + kColumnWidth) }) // from the screen's edge, which may move
			side.unfolding->tween_property(button, edge, x, 0.22)->from(x + 80)->set_delay(delay)->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
		side.unfolding->tween_property(button, "modulate:a", 1.0, 0.15)->set_delay(delay);
		delay += 0.04;
	}
}

void Hud::pulse_buttons(bool on) {
	auto &side = own->side;
	for (const Ref<Tween> &pulse : side.pulses)
		pulse->kill();
	side.pulses.clear();

	std::vector<Button *> buttons = _side_list();
	buttons.push_back(menu_button);
	for (Button *button : buttons) {
		button->set_pivot_offset(button->get_size() / 2);
		button->set_scale(Vector2(1, 1));
		if (!on)
			continue;
		const Ref<Tween> pulse = button->create_tween()->set_loops()->set_trans(Tween::TRANS_SINE);
		pulse->tween_property(button, "scale", Vector2(1.12f, 1.12f), 0.35);
		pulse->tween_property(button, "scale", Vector2(1, 1), 0.35);
		side.pulses.push_back(pulse);
	}
}

void Hud::_tick_status(float delta) {
	auto &side = own->side;
	if (!world)
		return;
	side.status_in -= delta;
	if (side.status_in > 0)
		return;
	side.status_in = 0.25f;
	if (Lang::arabic() != lang_rtl)
		apply_lang();
	show_near_labels(this);
	own->show_boost_lines();
	own->show_sky_status();
}

void Hud::Own::show_boost_lines() {
	const Array lines = hud->world->boosts ? hud->world->boosts->hud_line() : Array();
	while (side.column->get_child_count() < lines.size()) {
		Label *line = UI::add(side.column, UI::label(String(), 24, "ffcc80"_c, 8));
		line->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_RIGHT);
		line->set_custom_minimum_size(Vector2(280, 0));
	}
	for (int i = 0; i < side.column->get_child_count(); i++) {
		Label *line = Object::cast_to<Label>(side.column->get_child(i));
		line->set_visible(i < lines.size());
		if (i < lines.size())
			line->set_text(lines[i]);
	}
}

void Hud::Own::show_sky_status() {
	if (!hud->world->sky)
		return;
	const PackedStringArray lines = hud->world->sky->status_text().split("\n", true, 1);
	const String badge = lines.size() > 1 ? UI::bidi(lines[1]) : String();
	top.status_label->set_text(lines.is_empty() ? String() : lines[0]);
	top.status_badge->set_text(badge);
	top.status_badge->set_visible(!badge.is_empty());
	top.status_chip->show();
}

} // namespace godot
