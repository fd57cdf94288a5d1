// The tall sheet of the friends' screens, and how a text field stays above the phone's keyboard.

#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/ui.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/margin_container.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <algorithm>
#include <memory>
#include <utility>

namespace godot {

namespace {

constexpr float kSideInset = 18;
constexpr float kWidestChip = 330;
constexpr float kGuessedKeyboard = 0.42f; // of the screen's height

// The child of `layer` in which `control` lies
Control *outermost_in(const Control *layer, Control *control) {
	while (control && control->get_parent() != layer)
		control = Object::cast_to<Control>(control->get_parent());
	return control;
}

} // namespace

VBoxContainer *Hud::_panel_frame() {
	own->backdrop(col_dusk);
	PanelContainer *frame = UI::card(UI::padded(UI::style_box(col_cream, 52, col_gold, 8, 18), 8, 8, 8, 8));
	UI::add(panel_layer, frame, Control::PRESET_FULL_RECT, Rect2(kSideInset, 0, -2 * kSideInset, -26));
	_cap_width(frame, kSideInset);
	const Callable keep_top = fn(frame, [this, frame] { frame->set_offset(SIDE_TOP, std::max(side_top, card_top()) + 8); });
	keep_top.call();
	panel_layer->connect("resized", keep_top);
	frame->set_modulate(Color(1, 1, 1, 0));
	frame->create_tween()->tween_property(frame, "modulate:a", 1.0, 0.18);
	return UI::add(frame, UI::column(0));
}

void Hud::_sheet(const String &title, const Color &color, const Callable &fill, std::unique_ptr<SheetPage> sheet) {
	VBoxContainer *column = _panel_frame();
	HBoxContainer *header = UI::row(12);
	column->add_child(_margin(header, 26, 26, 22, 14));
	Label *heading = UI::add(header, UI::label(title, 46, color));
	heading->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	heading->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	sheet->tools = UI::add(header, UI::row(0, BoxContainer::ALIGNMENT_END));

	ScrollContainer *scroller = UI::add(column, memnew(ScrollContainer));
	scroller->set_v_size_flags(Control::SIZE_EXPAND_FILL);
	scroller->set_horizontal_scroll_mode(ScrollContainer::SCROLL_MODE_DISABLED);
	panel_body = UI::column(18);
	panel_body->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	scroller->add_child(_margin(panel_body, 26, 26, 4, 24));

	column->add_child(_rule());
	sheet->footer = UI::column(10);
	column->add_child(_margin(sheet->footer, 26, 26, 18, 22));
	page = std::move(sheet);
	panel_fill = fill;
	_close_row();
}

void Hud::_close_row() {
	auto *sheet = open_page<SheetPage>();
	UI::remove_children(sheet->tools);
	UI::remove_children(sheet->footer);
	sheet->footer_used = false;
	panel_fill.call();
	if (!sheet->footer_used)
		_action_row({ _close_action() });
}

void Hud::_action_row(const std::vector<RowAction> &actions) {
	auto *sheet = open_page<SheetPage>();
	if (sheet)
		sheet->footer_used = true;
	HBoxContainer *row = UI::add(sheet ? sheet->footer : panel_body, UI::row(14)); // a side panel has no footer
	for (const RowAction &action : actions)
		row->add_child(_btn(action, 30, 96));
}

void Hud::_head_chip(const String &text, const Color &bg, const Color &font, const Color &dot) {
	const auto *sheet = open_page<SheetPage>();
	if (!sheet || sheet->tools->get_child_count() > 0)
		return;
	PanelContainer *chip = UI::add(sheet->tools, UI::card(UI::padded(UI::style_box(bg, 40), 20, 20, 8, 8)));
	chip->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	HBoxContainer *row = UI::add(chip, UI::row(10));
	if (dot.a > 0)
		row->add_child(_dot(dot, 14));
	_cut_at(UI::add(row, UI::label(text, 20, font)), 20, kWidestChip);
}

void Hud::_foot_note(const String &text) {
	const auto *sheet = open_page<SheetPage>();
	_text(sheet ? sheet->footer : panel_body, text, 21, col_bark, HORIZONTAL_ALIGNMENT_CENTER);
}

RowAction Hud::_close_action() {
	return { "CLOSE", col_blue, fn(this, [this] { close_panel(); }) };
}

Callable Hud::_refreshing(std::function<void()> change) {
	return fn(this, [this, change = std::move(change)] {
		change();
		refresh_panel();
	});
}

float Hud::kb_height(const Node *node) {
	const DisplayServer *display = DisplayServer::get_singleton();
	const Viewport *view = node->get_viewport();
	if (!view || !Object::cast_to<LineEdit>(view->gui_get_focus_owner()) || !display->has_feature(DisplayServer::FEATURE_VIRTUAL_KEYBOARD))
		return 0;
	const float height = view->get_visible_rect().size.y;
	const int pixels = display->virtual_keyboard_get_height();
	if (pixels < 1)
		return kb_seen ? 0 : height * kGuessedKeyboard; // some phones never report it
	kb_seen = true;
	return height * pixels / std::max(1, display->window_get_size().y);
}

void Hud::_kb_follow() {
	const float height = kb_height(this);
	const bool lifts = height > 0 && !(team_ui && team_ui->chat_open()); // the chat lifts itself
	Control *focus = lifts ? get_viewport()->gui_get_focus_owner() : nullptr;
	Control *target = outermost_in(panel_layer, focus);
	const float lift = target ? height : 0;
	Control *lifted = kb_panel.get();
	if (target == lifted && lift == kb_lift)
		return;

	if (target != lifted) {
		if (lifted)
			lifted->set_offset(SIDE_BOTTOM, kb_saved);
		kb_panel = target;
		kb_saved = target ? target->get_offset(SIDE_BOTTOM) : 0;
	}
	kb_lift = lift;
	if (!target)
		return;
	target->set_offset(SIDE_BOTTOM, kb_saved - lift);
	_kb_show(focus);
}

void Hud::_kb_show(Control *control) {
	if (!control->is_inside_tree())
		return;
	const Callable scroll = fn(control, [control] {
		for (Node *above = control->get_parent(); above; above = above->get_parent())
			if (auto *scroller = Object::cast_to<ScrollContainer>(above))
				return scroller->ensure_control_visible(control);
	});
	control->get_tree()->connect("process_frame", scroll, CONNECT_ONE_SHOT);
}

} // namespace godot
