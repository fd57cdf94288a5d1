#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/joystick.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace godot {

namespace {

constexpr int64_t kSlowRefillMs = 41;
constexpr float kLeastTextWidth = 150; // on a sheet, whose width is fixed; a side panel takes its width from its rows
constexpr float kCardMargin = 8; // between every card and the screen's edges
constexpr float kKeyboardEdge = 60; // a finger that slips off the phone's keyboard goes no farther

struct GoalsPage : Hud::Page {};

// Whether a button, a field or a slider takes the tap
bool is_taken(const Node *node, const Vector2 &at) {
	const auto *control = Object::cast_to<Control>(node);
	const bool there = control && control->get_global_rect().has_point(at);
	if (control && (!control->is_visible() || (!there && Object::cast_to<ScrollContainer>(node)))) // rows have a place even when scrolled out of sight
		return false;
	if (there && (Object::cast_to<Button>(node) || Object::cast_to<LineEdit>(node) || Object::cast_to<HSlider>(node)))
		return true;
	for (int i = 0; i < node->get_child_count(); i++)
		if (is_taken(node->get_child(i), at))
			return true;
	return false;
}

// Its one child stands in the middle of the backdrop below `top()`, shrunk if it is too large.
CenterContainer *stage_on(Control *backdrop, std::function<float()> top) {
	auto *stage = memnew(CenterContainer);
	stage->set_h_grow_direction(Control::GROW_DIRECTION_BOTH);
	stage->set_v_grow_direction(Control::GROW_DIRECTION_BOTH);
	const Callable fit = fn(stage, [stage, backdrop, top = std::move(top)] {
		stage->set_offset(SIDE_TOP, top());
		const Vector2 room = backdrop->get_size() - Vector2(0, stage->get_offset(SIDE_TOP)) - Vector2(2, 2) * kCardMargin;
		const Vector2 fits = room / stage->get_combined_minimum_size();
		const float scale = std::min({ 1.0f, fits.x, fits.y });
		stage->set_pivot_offset(stage->get_size() / 2);
		stage->set_scale(Vector2(scale, scale));
	});
	stage->connect("sort_children", fit);
	backdrop->connect("resized", fit);
	return stage;
}

HBoxContainer *tab_row(const Array &tabs, const String &selected, const Callable &on_tab) {
	const float width = tabs.size() < 4 ? 190 : tabs.size() == 4 ? 140 : 112;
	HBoxContainer *row = UI::row(8, BoxContainer::ALIGNMENT_CENTER);
	for (int i = 0; i < tabs.size(); i++) {
		const String tab = tabs[i];
		Button *button = UI::add(row, UI::button(tab, tab == selected ? Hud::col_orange : Hud::col_brown, 24, Vector2(width, 66)));
		if (on_tab.is_valid())
			UI::on_press(button, [=] { on_tab.call(tab); });
	}
	return row;
}

} // namespace

Callable Hud::Own::text_handler(std::function<void(const String &)> choose) const {
	return fn_call(hud, [choose](const Variant **tab, int) {
		choose(*tab[0]);
		return Variant();
	});
}

Control *Hud::Own::backdrop(const Color &shade) {
	hud->close_panel();
	hud->set_side_visible(false);
	hud->joystick->set_enabled(false);
	hud->panel_layer->set_mouse_filter(Control::MOUSE_FILTER_STOP);

	ColorRect *backdrop = UI::add(hud->panel_layer, memnew(ColorRect), Control::PRESET_FULL_RECT);
	backdrop->set_color(shade);
	return backdrop;
}

Control *Hud::Own::modal_stage(const Color &shade) {
	return UI::add(hud->panel_layer, stage_on(backdrop(shade), [this] { return hud->card_top(); }), Control::PRESET_FULL_RECT);
}

VBoxContainer *Hud::_modal_card() {
	Control *stage = own->modal_stage(col_dusk);
	PanelContainer *card = UI::add(stage, UI::card(UI::padded(UI::style_box("fff8e1"_c, 48, col_amber, 8, 18), 48, 48, 44, 48)));

	const Vector2 small(0.6f, 0.6f);
	card->set_pivot_offset(Vector2(300, 300));
	card->set_scale(small);
	card->create_tween()->tween_property(card, "scale", Vector2(1, 1), 0.35)->from(small)->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
	return UI::add(card, UI::column(18, BoxContainer::ALIGNMENT_CENTER));
}

void Hud::_open_panel(const String &title, const Color &color, const Callable &fill, const Array &tabs, const String &selected, const Callable &on_tab, std::unique_ptr<Page> card) {
	VBoxContainer *box = _modal_card();
	page = std::move(card);
	box->add_child(UI::label(title, 50, color));
	if (!tabs.is_empty())
		box->add_child(tab_row(tabs, selected, on_tab));

	panel_body = scrolling_list(box, Vector2(600, tabs.is_empty() ? 760 : 690), 12);
	panel_fill = fill;
	fill.call();
	own->close_button(box);
}

VBoxContainer *scrolling_list(Node *box, const Vector2 &size, int separation) {
	ScrollContainer *scroller = UI::add(box, memnew(ScrollContainer));
	scroller->set_custom_minimum_size(size);
	scroller->set_horizontal_scroll_mode(ScrollContainer::SCROLL_MODE_DISABLED);
	VBoxContainer *list = UI::add(scroller, UI::column(separation));
	list->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	return list;
}

void Hud::Own::close_button(Node *box) {
	UI::on_press(UI::add(box, UI::button("CLOSE", col_blue, 34, Vector2(300, 84))), [this] { hud->close_panel(); });
}

void Hud::close_panel() {
	if (team_ui)
		team_ui->_close_chat();
	if (friends_open())
		Net::instance->set_finding(false);
	page.reset();
	panel_body = nullptr;

	set_side_visible(true);
	UI::free_children(panel_layer);
	panel_layer->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	joystick->set_enabled(true);
}

bool Hud::panel_closed() const {
	return panel_layer->get_child_count() == 0;
}

// A page within the card goes first: its BACK is one step, while the card's CLOSE leaves everything.
void Hud::go_back() {
	const bool left = (team_ui && team_ui->cancel_photo()) || (panel_body && UI::leave(panel_body)) || UI::leave(panel_layer);
	if (!left && own->side.open && own->side.visible)
		_set_side_open(false);
	else if (!left)
		open_pause();
}

void Hud::refresh_panel() {
	own->panel.refresh_pending = false;
	if (!panel_body)
		return;
	UI::free_children(panel_body);
	const uint64_t began = Time::get_singleton()->get_ticks_msec();
	if (open_page<SheetPage>())
		_close_row();
	else
		panel_fill.call();
	const int64_t took = Time::get_singleton()->get_ticks_msec() - began;
	if (took >= kSlowRefillMs && panel_body)
		UtilityFunctions::print(vformat("SLOW panel %d ms  nodes %d", took, panel_body->get_child_count()));
}

void Hud::request_refresh() {
	own->panel.refresh_pending = true;
}

void Hud::Own::tick_panel() {
	if (!panel.refresh_pending || panel.finger || hud->typing())
		return;
	std::vector<Control *> rows;
	const auto topics = [&] {
		rows.clear();
		for (int i = 0; hud->panel_body && i < hud->panel_body->get_child_count(); i++)
			if (Control *row = Object::cast_to<Control>(hud->panel_body->get_child(i)); row && !row->is_queued_for_deletion())
				rows.push_back(row);
		std::vector<String> found(rows.size());
		std::ranges::transform(rows, found.begin(), UI::topic);
		return found;
	};
	const std::vector<String> before = topics();
	if (std::ranges::any_of(rows, UI::is_held)) // by earlier news, and new rows would forget that
		return;
	hud->refresh_panel();
	const std::vector<String> now = topics();
	if (now == before)
		return;
	for (size_t i = 0; i < rows.size(); i++)
		if (i >= before.size() || now[i] != before[i] || std::ranges::count(before, now[i]) + std::ranges::count(now, now[i]) > 2) // else the only such row hasn't moved
			UI::hold_taps(rows[i]);
}

// Of several fingers only the first presses buttons: the one that also acts as the mouse.
void Hud::_input(const Ref<InputEvent> &event) {
	const auto *button = Object::cast_to<InputEventMouseButton>(event.ptr());
	if (!button || button->get_button_index() != MOUSE_BUTTON_LEFT)
		return;
	const std::optional<Vector2> began = std::exchange(own->panel.finger, button->is_pressed() ? std::optional(button->get_position()) : std::nullopt);
	const bool tapped = !button->is_pressed() && began && began->distance_to(button->get_position()) < UI::kTapTravel;
	if (tapped && typing() && own->ends_typing(*began))
		get_viewport()->gui_release_focus();
}

// A tap outside the field ends the typing, because nothing is refreshed until then. The chat doesn't wait for that, so
// there the player can go on typing.
bool Hud::Own::ends_typing(const Vector2 &tap) const {
	const float keyboard = kb_height(hud);
	const bool slipped = keyboard > 0 && tap.y > hud->view_size().y - keyboard - kKeyboardEdge;
	return !slipped && !(hud->team_ui && hud->team_ui->chat_open()) && !is_taken(hud->panel_closed() ? hud->root : hud->panel_layer, tap);
}

bool Hud::finger_in(const Rect2 &area) const {
	return own->panel.finger && area.has_point(*own->panel.finger);
}

void Hud::refresh_goals() {
	if (open_page<GoalsPage>())
		request_refresh();
}

void Hud::_show_boosts() {
	_open_panel("BOOSTS", "f4511e"_c, fn(this, [this] { _fill_boosts(); }));
}

void Hud::_show_style() {
	_open_panel("STYLE", "d81b60"_c, fn(this, [this] { _fill_style(); }), Array::make("OUTFITS", "PETS"), style_tab, own->text_handler([this](const String &tab) {
		style_tab = tab;
		_show_style();
	}));
}

void Hud::_show_decor() {
	_open_panel("DECORATIONS", col_teal, fn(this, [this] { _fill_decor(); }));
}

void Hud::_show_goals() {
	_open_panel("GOALS", "fb8c00"_c, fn(this, [this] { _fill_goals(); }), Array::make("STARS", "DAILY", "AREA", "ALBUM", "CO-OP"), goals_tab, own->text_handler([this](const String &tab) {
		Sfx::instance->play("ui_tap");
		show_goals_tab(tab);
	}), std::make_unique<GoalsPage>());
}

void Hud::show_goals_tab(const String &tab) {
	goals_tab = tab;
	_show_goals();
}

HBoxContainer *Hud::_list_row(const String &title, const String &detail, const Color &detail_color, const std::vector<RowAction> &actions, const Ref<Texture2D> &icon) {
	const bool crowded = actions.size() >= 2;
	const float text_width = open_page<SheetPage>() ? kLeastTextWidth : (crowded ? 250 : 350) - (icon.is_valid() ? 50 : 0);
	const float button_width = !crowded ? 200 : icon.is_valid() ? 130 : 160;

	HBoxContainer *row = UI::row(8);
	if (icon.is_valid())
		row->add_child(_icon_frame(icon, 100));
	row->add_child(row_lines(UI::label(title, 27, col_slate), UI::label(detail, 20, detail_color), text_width));
	for (const RowAction &action : actions)
		row->add_child(row_button(action, 24, Vector2(button_width, 74)));
	return UI::add(panel_body, row);
}

VBoxContainer *row_lines(Label *title, Label *detail, float width) {
	if (detail->get_text().is_empty())
		detail->set_text(" "); // keeps the row's height
	VBoxContainer *lines = UI::column(0);
	lines->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	for (Label *line : { title, detail })
		UI::add(lines, UI::wrapped(line, width))->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	return lines;
}

Button *row_button(const RowAction &action, int font_size, const Vector2 &size) {
	Button *button = UI::button(action.text, action.color, font_size, size);
	button->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	UI::set_disabled_look(button, UI::style_box("bdbdbd"_c, 30, "9e9e9e"_c, 6), "f5f5f5"_c);
	button->set_disabled(action.disabled);
	if (action.on_press.is_valid())
		UI::on_press(button, [act = action.on_press] { act.call(); });
	return button;
}

void Hud::_body_text(const String &text, const Color &color, int size) {
	panel_body->add_child(UI::wrapped(UI::label(text, size, color), open_page<SheetPage>() ? kLeastTextWidth : 570));
}

void Hud::_button_row(LineEdit *field, const String &text, const Color &color, const Callable &on_press) {
	HBoxContainer *row = UI::add(panel_body, UI::row(10));
	UI::add(row, field)->connect("text_submitted", on_press);
	UI::add(row, UI::button(text, color, 26, Vector2(200, 74)))->connect("pressed", on_press);
}

} // namespace godot
