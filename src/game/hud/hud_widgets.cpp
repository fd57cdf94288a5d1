// The cards, rows, tiles and buttons of which the friends' screens are made.

#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/margin_container.hpp>
#include <godot_cpp/classes/style_box_empty.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kUprightWidth = 720;

template <class T>
T *wide(T *control) {
	control->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	return control;
}

template <class T>
T *centred(T *control) {
	control->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	return control;
}

PanelContainer *passing_card(const Ref<StyleBox> &style) {
	PanelContainer *card = UI::card(style);
	card->set_mouse_filter(Control::MOUSE_FILTER_PASS);
	return card;
}

PanelContainer *patch(const Color &color, int radius, const Vector2 &size) {
	PanelContainer *card = UI::card(UI::padded(UI::style_box(color, radius), 0, 0, 0, 0));
	card->set_custom_minimum_size(size);
	return card;
}

Label *add_wrapped(Node *parent, Label *label, HorizontalAlignment alignment) {
	label->set_autowrap_mode(TextServer::AUTOWRAP_WORD_SMART);
	label->set_horizontal_alignment(alignment);
	return UI::add(parent, wide(label));
}

Button *tapping(Button *button) {
	return UI::on_press(button, [] { Sfx::instance->play("ui_tap"); });
}

} // namespace

Button *Hud::_btn(const String &text, const Color &color, int font_size, float height) {
	Button *button = UI::button(text, color, font_size, Vector2(0, height));
	UI::set_disabled_look(button, UI::style_box("bcaaa4"_c, 30, col_taupe, 6), "f5f5f5"_c);
	return button;
}

Button *Hud::_btn(const RowAction &action, int font_size, float height) {
	Button *button = wide(_btn(action.text, action.color, font_size, height));
	button->set_disabled(action.disabled);
	if (action.on_press.is_valid())
		button->connect("pressed", action.on_press);
	return button;
}

Button *Hud::_flat_btn(const String &text, const Color &font, int font_size, const Vector2 &min_size, const Color &bg) {
	auto *button = memnew(Button);
	button->set_text(text);
	button->set_custom_minimum_size(min_size);
	button->add_theme_font_override("font", UI::theme()->get_default_font());
	button->add_theme_font_size_override("font_size", font_size);
	UI::set_font_color(button, font);
	UI::set_faces(button, UI::style_box(bg, 28), UI::style_box(bg.a > 0 ? dim(bg, 0.9f) : Color(0, 0, 0, 0.06f), 28));
	return tapping(button);
}

Panel *Hud::_dot(const Color &color, float size) {
	Panel *dot = UI::plate(UI::style_box(color, int(size * 0.5f)));
	dot->set_custom_minimum_size(Vector2(size, size));
	return centred(dot);
}

MarginContainer *Hud::_margin(Control *child, int left, int right, int top, int bottom) {
	auto *margin = wide(memnew(MarginContainer));
	margin->add_theme_constant_override("margin_left", left);
	margin->add_theme_constant_override("margin_right", right);
	margin->add_theme_constant_override("margin_top", top);
	margin->add_theme_constant_override("margin_bottom", bottom);
	margin->add_child(child);
	return margin;
}

Label *Hud::_text(Node *parent, const String &text, int font_size, const Color &color, HorizontalAlignment alignment) {
	return add_wrapped(parent, UI::label(text, font_size, color), alignment);
}

Label *Hud::_name_text(Node *parent, const String &name, int font_size, const Color &color) {
	Label *label = UI::raw_label(name, font_size, color);
	label->set_meta("is_name", true); // for UI::topic
	return add_wrapped(parent, label, HORIZONTAL_ALIGNMENT_LEFT);
}

void Hud::_cut_at(Label *label, int font_size, float widest) {
	label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	label->set_text_overrun_behavior(TextServer::OVERRUN_TRIM_ELLIPSIS);
	label->set_custom_minimum_size(Vector2(std::min(widest, Math::floor(UI::text_width(label->atr(label->get_text()), font_size) + 4)), 0));
}

VBoxContainer *Hud::_lines(Node *row, int separation) {
	return UI::add(row, wide(UI::column(separation)));
}

HBoxContainer *Hud::_item_row(Node *parent, const String &title, const String &sub, const Color &sub_color, const std::vector<RowAction> &actions, Control *lead, bool raw_title) {
	HBoxContainer *row = UI::row(16);
	if (lead)
		row->add_child(centred(lead));
	VBoxContainer *lines = centred(_lines(row, 2));
	lines->set_custom_minimum_size(Vector2(150, 0));
	raw_title ? _name_text(lines, title, 29, col_cocoa) : _text(lines, title, 29, col_cocoa);
	if (!sub.is_empty())
		_text(lines, sub, 21, sub_color);
	for (const RowAction &action : actions) {
		Button *button = UI::add(row, centred(_btn(action, 24, 78)));
		button->set_h_size_flags(Control::SIZE_FILL);
		button->set_custom_minimum_size(Vector2(126, 78));
	}
	return UI::add(parent, row);
}

PanelContainer *Hud::_initial(const String &name, const Color &bg, const Color &font, float size, bool round) {
	PanelContainer *badge = patch(bg, round ? int(size * 0.5f) : 26, Vector2(size, size));
	badge->add_child(UI::raw_label(name.left(1).to_upper(), int(size * 0.42f), font));
	return badge;
}

void Hud::_mini_card(Node *parent, const String &title, const String &sub, const Color &color, bool raw_title) {
	PanelContainer *card = UI::add(parent, wide(passing_card(UI::padded(UI::style_box(col_linen, 22), 12, 12, 8, 8))));
	VBoxContainer *lines = UI::add(card, UI::column(0));
	Label *line = UI::add(lines, raw_title ? UI::raw_label(title, 25, color) : UI::label(title, 25, color));
	if (raw_title) // but a figure must be seen whole
		line->set_text_overrun_behavior(TextServer::OVERRUN_TRIM_ELLIPSIS);
	lines->add_child(UI::label(sub, 17, col_brown));
}

PanelContainer *Hud::_pill(const String &text, const Color &bg, const Color &font) {
	PanelContainer *pill = UI::card(UI::padded(UI::style_box(bg, 12), 12, 12, 2, 2));
	pill->add_child(UI::label(text, 18, font));
	return centred(pill);
}

GridContainer *Hud::_swatch_grid(int columns, const std::vector<Swatch> &swatches, float width, float height) {
	constexpr int kGap = 6;
	GridContainer *grid = UI::grid(columns, kGap);
	for (const Swatch &swatch : swatches) {
		PanelContainer *cell = UI::add(grid, patch(swatch.color, 10, Vector2((width - kGap * (columns - 1)) / columns, height)));
		if (!swatch.caption.is_empty())
			cell->add_child(UI::label(swatch.caption, 17));
	}
	return grid;
}

VBoxContainer *Hud::_tile(Node *grid, bool selected, const Callable &on_press, const Color &accent, const Color &fill) {
	const Ref<StyleBoxFlat> face = selected ? UI::style_box(fill, 34, accent, 6) : UI::style_box(UI::white, 34, col_sand, 4);
	PanelContainer *tile = UI::add(grid, wide(passing_card(UI::padded(face, 20, 20, 16, 18))));
	VBoxContainer *content = UI::add(tile, UI::column(6));

	Button *cover = UI::add(tile, tapping(memnew(Button)));
	cover->set_focus_mode(Control::FOCUS_NONE);
	const Ref<StyleBox> nothing(memnew(StyleBoxEmpty));
	UI::set_faces(cover, nothing, nothing);
	cover->add_theme_stylebox_override("disabled", nothing);
	cover->connect("pressed", on_press);
	return content;
}

void Hud::_cap_width(Control *control, float inset) const {
	const Callable fit = fn(control, [this, control, inset] {
		const bool capped = view_size().x > view_size().y;
		const float offset = capped ? inset - kUprightWidth / 2 : inset;
		control->set_anchor(SIDE_LEFT, capped ? 0.5f : 0, true);
		control->set_anchor(SIDE_RIGHT, capped ? 0.5f : 1, true);
		control->set_offset(SIDE_LEFT, offset);
		control->set_offset(SIDE_RIGHT, -offset);
	});
	fit.call();
	panel_layer->connect("resized", fit);
}

VBoxContainer *Hud::_card(const Color &bg, const Color &border, int inset, Node *parent) {
	PanelContainer *card = passing_card(UI::padded(UI::style_box(bg, 34, border, 4), inset, inset, inset - 4, inset - 4));
	return UI::add(UI::add(parent ? parent : panel_body, card), UI::column(14));
}

void Hud::_seg(const std::vector<Choice> &options, const String &current, const std::function<void(const String &)> &on_pick, const Color &accent) {
	const Vector2 size(0, 74);
	HBoxContainer *row = UI::add(UI::add(panel_body, passing_card(UI::padded(UI::style_box(col_wheat, 30), 7, 7, 7, 7))), UI::row(7));
	for (const Choice &option : options) {
		if (option.key == current)
			row->add_child(wide(UI::button(option.label, accent, 24, size)));
		else
			row->add_child(UI::on_press(wide(_flat_btn(option.label, col_bark, 24, size, UI::clear)), [on_pick, key = option.key] { on_pick(key); }));
	}
}

void Hud::_status_row(const String &text, const String &right, const Color &dot) {
	HBoxContainer *row = UI::add(panel_body, UI::row(10));
	_text(row, text, 21, col_brown)->set_v_size_flags(Control::SIZE_SHRINK_END);
	if (right.is_empty())
		return;
	if (dot.a > 0)
		row->add_child(_dot(dot, 14));
	row->add_child(UI::label(right, 20, col_brown));
}

GridContainer *Hud::_grid2() {
	return UI::add(panel_body, UI::grid(2, 14));
}

void Hud::_or_line() {
	HBoxContainer *row = UI::add(panel_body, UI::row(16));
	row->add_child(wide(centred(_rule())));
	row->add_child(UI::label("OR", 21, col_taupe));
	row->add_child(wide(centred(_rule())));
}

Control *Hud::_rule() {
	auto *rule = memnew(ColorRect);
	rule->set_color(col_parchment);
	rule->set_custom_minimum_size(Vector2(0, 4));
	rule->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	return rule;
}

void Hud::_error_box(const String &text) {
	_text(_card("ffebee"_c, "ef9a9a"_c), text, 23, col_crimson);
}

HBoxContainer *Hud::_name_row(const String &name, const String &sub, const Color &sub_color, const RowAction &action) {
	HBoxContainer *row = _list_row(name, sub, sub_color, { action });
	Node *title = row->get_child(0)->get_child(0);
	title->set_auto_translate_mode(AUTO_TRANSLATE_MODE_DISABLED);
	return row;
}

void Hud::_row_lead(HBoxContainer *list_row, Control *lead) {
	lead->set_custom_minimum_size(Vector2(72, 72));
	Control *first = Object::cast_to<Control>(list_row->get_child(0));
	const Vector2 size = first->get_custom_minimum_size();
	first->set_custom_minimum_size(Vector2(std::max(0.0f, size.x - 80), size.y));
	list_row->move_child(UI::add(list_row, centred(lead)), 0);
}

} // namespace godot
