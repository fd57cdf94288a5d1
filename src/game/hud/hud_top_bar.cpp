#include "game/economy/missions.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/profile/farm_inbox.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kBesideCounters = 16 + 8 + 286; // margin, gap, pause and MENU
constexpr float kBarInset = 4;
constexpr int kTasksShown = 3;
constexpr double kTasksOpenS = 12;

PanelContainer *pill(const Color &edge, float left, float right, float min_width) {
	PanelContainer *pill = UI::card(UI::padded(UI::style_box(Hud::col_shade, 30, edge, 2, 6), left, right, 0, 0));
	pill->set_custom_minimum_size(Vector2(min_width, 76));
	return pill;
}

// A counter stands in a holder, so that its pill keeps its height whatever the font's lines need.
void write_counter(Label *counter, const String &text) {
	counter->set_text(text);
	Object::cast_to<Control>(counter->get_parent())->set_custom_minimum_size(Vector2(counter->get_minimum_size().x, 68));
}

Label *add_counter(HBoxContainer *row, Control *picture, int font_size, const Color &color) {
	UI::add(row, picture)->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	Control *holder = UI::add(row, UI::holder());
	holder->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	Label *counter = UI::add(holder, UI::raw_label(String(), font_size, color), Control::PRESET_FULL_RECT);
	counter->set_v_grow_direction(Control::GROW_DIRECTION_BOTH);
	write_counter(counter, "0");
	return counter;
}

PanelContainer *dark_panel() {
	return UI::card(UI::padded(UI::style_box(Hud::col_panel, 22, Color(1, 1, 1, 0x22 / 255.0f), 2), 16, 16, 10, 12));
}

Button *dark_button(const String &text) {
	const auto face = [](const Color &color) { return UI::padded(UI::style_box(color, 22, "ffd54f"_c, 2), 14, 14, 8, 8); };
	auto *button = memnew(Button);
	button->set_text(text);
	button->set_focus_mode(Control::FOCUS_NONE);
	button->add_theme_font_size_override("font_size", 26);
	UI::set_font_color(button, "fff59d"_c);
	UI::set_faces(button, face(Hud::col_panel), face(Hud::col_panel.lightened(0.1f)));
	button->set_button_icon(UI::icon("goals"));
	button->add_theme_constant_override("icon_max_width", 34);
	button->add_theme_constant_override("h_separation", 8);
	button->set_custom_minimum_size(Vector2(0, 58));
	button->set_h_size_flags(Control::SIZE_SHRINK_BEGIN);
	return UI::on_press(button, [] { Sfx::instance->play("ui_tap"); });
}

struct TaskRow {
	String name, count;
	Color color;
};

TaskRow area_row(const String &line) {
	const int gap = line.rfind("  ");
	if (gap < 1)
		return { line, String(), "b9f6ca"_c };
	return { line.substr(0, gap), line.substr(gap + 2), "b9f6ca"_c };
}

HBoxContainer *task_line(const TaskRow &task) {
	HBoxContainer *line = UI::row(8);
	Label *name = UI::add(line, UI::label(task.name, 22, task.color, 7));
	name->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	name->set_horizontal_alignment(UI::reading_side());
	Label *count = UI::add(line, UI::raw_label(task.count, 22, task.color, 7));
	count->set_custom_minimum_size(Vector2(70, 0));
	count->set_horizontal_alignment(Lang::arabic() ? HORIZONTAL_ALIGNMENT_LEFT : HORIZONTAL_ALIGNMENT_RIGHT);
	UI::reverse_in_arabic(line);
	return line;
}

} // namespace

void Hud::Own::build_counters(float y) {
	HBoxContainer *row = UI::add(hud->root, UI::row(10), Control::PRESET_TOP_LEFT, Rect2(16, y, 0, 0));

	top.gold_pill = UI::add(row, pill("ffca28"_c, 12, 16, 0));
	top.gold_label = add_counter(UI::add(top.gold_pill, UI::row(6)), UI::picture(golden_egg_icon(), Vector2(46, 46)), 38, "ffd54f"_c);

	top.money_pill = UI::add(row, pill(Color(1, 1, 1, 0.14f), 14, 20, 214));
	top.money_label = add_counter(UI::add(top.money_pill, UI::row(10)), UI::cash_icon(0.8f), 44, UI::white);

	// A rich farm's sums may be wider than the room that a phone has beside the pause button.
	const Callable fit = fn(row, [this, row] {
		const float scale = std::min(1.0f, (hud->root->get_size().x - kBesideCounters) / row->get_combined_minimum_size().x);
		row->set_scale(Vector2(scale, scale));
	});
	row->set_pivot_offset(Vector2(0, 38));
	row->connect("sort_children", fit);
	hud->root->connect("resized", fit);
}

void Hud::set_gold_eggs(int count, bool pop) {
	auto &top = own->top;
	if (!top.gold_pill)
		return;
	write_counter(top.gold_label, money(count));
	if (pop)
		UI::pop(top.gold_pill, 1.25f);
}

void Hud::set_home_money(int64_t amount) {
	auto &top = own->top;
	if (amount == top.money_shown)
		return;
	const bool grew = top.money_shown >= 0 && amount > top.money_shown;
	top.money_shown = amount;
	write_counter(top.money_label, money(amount));
	if (grew)
		UI::pop(top.money_pill, 1.08f);
}

void Hud::fly_money(int64_t amount, const Vector3 &from) {
	if (!world || !world->camera || !own->top.money_pill)
		return;
	const Vector2 view = view_size(), margin(60, 200);
	const Vector2 seen = world->camera->is_position_behind(from) ? view / 2 : world->camera->unproject_position(from);

	Label *sum = UI::add(root, UI::raw_label(UI::bidi("+$" + money(amount)), 34, "76ff03"_c, 8));
	root->move_child(sum, panel_layer->get_index()); // trucks also pay while a card is open
	sum->reset_size();
	const Vector2 half = sum->get_size() / 2;
	sum->set_pivot_offset(half);
	sum->set_position(seen.clamp(margin, view - margin) - half);
	sum->set_scale(Vector2(0.6f, 0.6f));

	const Ref<Tween> flight = sum->create_tween();
	flight->tween_property(sum, "scale", Vector2(1.25f, 1.25f), 0.12)->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
	flight->tween_property(sum, "position", own->top.money_pill->get_global_rect().get_center() - half, 0.6)->set_trans(Tween::TRANS_CUBIC)->set_ease(Tween::EASE_IN);
	flight->parallel()->tween_property(sum, "scale", Vector2(0.8f, 0.8f), 0.6);
	flight->tween_callback(fn(sum, [this, sum] {
		sum->queue_free();
		UI::pop(own->top.money_pill, 1.12f);
	}));
}

void Hud::Own::build_info_panel() {
	top.left_column = UI::add(hud->root, UI::column(8), Control::PRESET_TOP_LEFT, Rect2(16, hud->side_top, 0, 0));
	PanelContainer *panel = UI::add(top.left_column, dark_panel());
	panel->set_h_size_flags(Control::SIZE_SHRINK_BEGIN); // or its lines would wrap differently when the tasks below are opened
	VBoxContainer *lines = UI::add(panel, UI::column(6));

	top.status_chip = UI::add(lines, memnew(HFlowContainer));
	top.status_chip->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	top.status_chip->add_theme_constant_override("h_separation", 8);
	top.status_chip->add_theme_constant_override("v_separation", 4);
	top.status_chip->hide();
	top.status_label = UI::add(top.status_chip, UI::raw_label(String(), 20, "b0bec5"_c));
	top.status_badge = UI::add(top.status_chip, UI::raw_label(String(), 20, col_espresso));
	top.status_badge->set_draw_behind_parent(true); // before the label, so that the letters of both share a draw call
	top.status_badge->add_theme_stylebox_override("normal", UI::padded(UI::style_box("ffa000"_c, 12), 10, 10, 0, 0));

	top.level_label = UI::add(lines, UI::label(String(), 30, UI::white));
	Panel *bar = UI::add(lines, UI::plate(UI::style_box(Color(0.1f, 0.12f, 0.16f, 0.7f), 13, UI::white, 3)));
	bar->set_custom_minimum_size(Vector2(250, 26));
	top.progress_fill = UI::add(bar, UI::plate(UI::style_box("ffca28"_c, 10), Rect2(kBarInset, kBarInset, 0, 18)));
	bar->connect("resized", fn(bar, [this] { hud->_tween_progress(0.2f); })); // it is as wide as the column's longest line
	top.next_level_label = UI::add(lines, UI::label(String(), 22, "ffd54f"_c));
	top.happy_label = UI::add(lines, UI::label("HAPPY 100%", 28, "3ddc84"_c));
}

void Hud::set_progress(int built, int total) {
	total = std::max(1, total);
	own->top.progress = float(built) / total;
	const bool is_friends = world && world->visiting;
	own->top.level_label->set_text(vformat(is_friends ? "LV %d  FARM %d%%" : "LV %d  MY FARM %d%%", world ? world->farm_level() : 1, built * 100 / total));
	const std::optional<World::LandToCome> land = world ? world->land_to_come() : std::nullopt;
	own->top.next_level_label->set_visible(land.has_value());
	if (land)
		own->top.next_level_label->set_text(vformat("%d MORE TO LEVEL %d", land->missing, land->level));
	_tween_progress(0.4f);
}

void Hud::_tween_progress(float duration) {
	auto &top = own->top;
	if (top.progress_tween.is_valid())
		top.progress_tween->kill();
	const float track = top.progress_fill->get_parent_control()->get_size().x - 2 * kBarInset;
	const float width = top.progress * track;
	top.progress_tween = create_tween()->set_parallel()->set_trans(Tween::TRANS_CUBIC);
	top.progress_tween->tween_property(top.progress_fill, "size:x", width, duration);
	top.progress_tween->tween_property(top.progress_fill, "position:x", kBarInset + (Lang::arabic() ? track - width : 0), duration);
}

void Hud::set_happy(float fraction) {
	own->top.happy_label->set_text(vformat("HAPPY %d%%", int(std::lround(fraction * 100))));
	UI::recolor(own->top.happy_label, fraction >= 0.85f ? "3ddc84"_c : fraction >= 0.6f ? "f2b73a"_c : "f26f6f"_c);
}

void Hud::Own::build_tasks() {
	task_list.button = UI::on_press(add_over_field(dark_button("TASKS"), top.left_column), [this] { hud->_show_tasks(!task_list.panel->is_visible()); });
	UI::on_press(add_over_field(dark_button("TOP 10"), top.left_column), [this] {
		if (hud->world && hud->world->inbox)
			hud->world->inbox->request_top();
		hud->show_board("RICHEST");
	});
	task_list.panel = UI::add(top.left_column, dark_panel());
	task_list.panel->hide();
	task_list.box = UI::add(task_list.panel, UI::column(2));
}

void Hud::set_tasks(const Array &tasks) {
	auto &task_list = own->task_list;
	std::vector<TaskRow> rows;
	for (int i = 0; i < std::min<int>(tasks.size(), kTasksShown); i++) {
		const Dictionary task = tasks[i];
		rows.push_back({ Missions::text(task), vformat("%s/%s", money(read_int64(task, "have")), money(read_int64(task, "goal"))), "fff59d"_c });
	}
	if (!task_list.region_line.is_empty())
		rows.push_back(area_row(task_list.region_line));
	_tasks_title(tasks);

	String sig = "rows";
	for (const TaskRow &row : rows)
		sig += vformat("\n%s\t%s", row.name, row.count);
	if (sig == task_list.sig)
		return;
	task_list.sig = sig;
	UI::free_children(task_list.box);
	for (const TaskRow &row : rows)
		task_list.box->add_child(task_line(row));
}

void Hud::_tasks_title(const Array &tasks) {
	int64_t best = 0;
	for (int i = 0; i < std::min<int>(tasks.size(), kTasksShown); i++) {
		const Dictionary task = tasks[i];
		best = std::max(best, read_int64(task, "have", 0, 0, INT64_MAX / 100) * 100 / read_int64(task, "goal", 1, 1));
	}
	const String title = Lang::t("TASKS");
	own->task_list.button->set_auto_translate_mode(AUTO_TRANSLATE_MODE_DISABLED);
	own->task_list.button->set_text(tasks.is_empty() ? title : UI::bidi(vformat("%s  %d%%", title, std::min<int64_t>(best, 100))));
}

void Hud::set_region_line(const String &line) {
	own->task_list.region_line = line;
	own->refresh_tasks();
}

void Hud::Own::refresh_tasks() {
	if (hud->world && hud->world->missions.is_valid())
		hud->set_tasks(hud->world->missions->missions);
}

void Hud::_show_tasks(bool show) {
	own->task_list.panel->set_visible(show);
	if (!show)
		return;
	after(this, kTasksOpenS, [this, opening = ++own->task_list.openings] {
		if (opening == own->task_list.openings)
			own->task_list.panel->hide();
	});
}

} // namespace godot
