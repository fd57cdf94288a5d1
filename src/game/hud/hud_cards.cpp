#include "game/data/entry.h"
#include "game/data/regions.h"
#include "game/economy/farm_bank.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/grid_container.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr int64_t kLongestPaidS = 8 * 3600;
constexpr float kLessonWidth = 660;

String time_away(int64_t secs) {
	return secs < 3600 ? vformat("%d MIN", std::max<int64_t>(1, secs / 60)) : vformat("%dH %dM", secs / 3600, secs % 3600 / 60);
}

String move_title(const String &id) {
	return "MOVE " + Entry::of(id).title();
}

Button *region_button(const String &label, bool open, bool current) {
	const Color color = current ? (open ? Hud::col_orange : Hud::col_brown) : (open ? Hud::col_green : "9e9e9e"_c);
	const Color faded = current ? "ffb74d"_c : "90a4ae"_c;
	Button *button = UI::button(label, color, 22, Vector2(184, 70));
	UI::set_disabled_look(button, UI::style_box(faded, 30, dim(faded, 0.8f), 4), UI::white);
	button->set_disabled(!open);
	return button;
}

void fill_move(Hud *hud, World *farm, const String &id) {
	if (farm->is_pledged(id)) {
		hud->_body_text(Lang::t(vformat("%s SECURES YOUR LOAN: ALL THAT STANDS THERE STAYS UNTIL YOU HAVE PAID IT BACK.", farm->bank->region_title())), Hud::col_bark, 28);
		return;
	}
	const String own = farm->home_region_of(id), current = Entry::of(id).region();
	const Dictionary targets = farm->move_targets(id);
	const auto move_to = [&](const String &region, bool back) {
		return fn(hud, [hud, farm, id, region, back] {
			const int slot = back ? -1 : read_int(farm->move_targets(id), region, -1); // the farm may have built there by now
			if (slot < 0 && !back)
				return hud->refresh_panel();
			hud->close_panel();
			farm->move_building(id, region, slot);
		});
	};

	hud->_body_text(Lang::t("TAP A REGION: THE HOUSE GOES ON A BACK LOT THERE, BEHIND THE OTHERS. IT KEEPS ITS LEVEL."), Hud::col_bark, 23);
	GridContainer *grid = UI::add(hud->panel_body, UI::grid(3, 7)); // the whole card shows without scrolling
	for (const Region &region : Region::all()) {
		if (region.is_service())
			continue;
		const String label = String::utf8(own == region.id ? "★ " : "") + Lang::t(region.label);
		Button *button = UI::add(grid, region_button(label, targets.has(region.id), current == region.id));
		if (targets.has(region.id))
			button->connect("pressed", move_to(region.id, false));
	}
	const String legend = Lang::t(String::utf8("★ = ITS OWN REGION   ORANGE = WHERE IT IS NOW   GREY = LOCKED OR FULL"));
	hud->_body_text(String("\n").join(legend.rsplit("   ", true, 1)), Hud::col_bark, 20);
	if (farm->moves.has(id))
		hud->_list_row(Lang::t("BACK TO WHERE IT WAS BUILT"), String(), Hud::col_forest, { { "MOVE", Hud::col_violet, move_to(current, true) } });
}

} // namespace

void Hud::show_offline(int64_t secs, int64_t amount, const Callable &on_collect) {
	VBoxContainer *box = _modal_card();
	UI::hold_taps(box);
	box->add_child(UI::label("WELCOME BACK!", 64, col_amber, 14));
	box->add_child(UI::label("YOU WERE AWAY " + time_away(secs), 32, col_bark));
	box->add_child(UI::label("YOUR WORKERS EARNED", 34, col_bark));
	HBoxContainer *pay = UI::add(box, UI::row(16, BoxContainer::ALIGNMENT_CENTER));
	UI::add(pay, UI::cash_icon(1.1f))->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	pay->add_child(UI::label("$" + money(amount), 80, col_green, 14));
	if (secs == kLongestPaidS) // a longer time is the sum of several absences
		box->add_child(UI::label("(UP TO 8 HOURS)", 22, col_brown));
	UI::on_press(UI::way_out(UI::add(box, UI::button("COLLECT", col_green, 44, Vector2(360, 110)))), [this, on_collect] {
		close_panel();
		if (on_collect.is_valid())
			on_collect.call();
	});
}

void Hud::show_victory() {
	VBoxContainer *box = _modal_card();
	UI::hold_taps(box);
	box->add_child(UI::label("VAZI RIDIZA!", 76, col_amber, 16));
	box->add_child(UI::label("* * *", 96, "ffd54f"_c, 14));
	box->add_child(UI::label("YOU BUILT THE\nWHOLE FARM!", 44, col_bark));
	UI::on_press(UI::way_out(UI::add(box, UI::button("KEEP PLAYING", col_green, 44, Vector2(360, 110)))), [this] { close_panel(); });
	UI::on_press(UI::add(box, UI::button("MENU", col_blue, 38, Vector2(360, 90))), [this] { emit_signal("home_pressed"); });
}

// ---- The banner of the tutorial and the tips

void Hud::tutorial(const String &text, int step, int steps, const Callable &on_next) {
	auto &lesson = own->lesson;
	if (text.is_empty()) {
		if (lesson.card)
			UI::dismiss(lesson.card);
		lesson.card = nullptr;
		return;
	}
	lesson.next = on_next;
	const bool reworded = lesson.card && steps < 0; // a warning that is already shown
	if (!lesson.card)
		own->build_lesson();
	if (!reworded)
		UI::hold_taps(lesson.card);
	lesson.header->set_text(steps >= 1 ? vformat("HOW TO PLAY  %d/%d", step + 1, steps) : String(steps == 0 ? "NEW!" : "WARNING"));
	lesson.button->set_text(steps >= 1 ? "SKIP" : "OK");
	UI::mirror_in_arabic(lesson.header->get_parent_control());
	lesson.text->set_text(text);
	own->size_lesson_text();
	if (!reworded)
		UI::pop(lesson.card, 1.06f);
}

// A little smaller, so that a long line doesn't wrap its last word onto a line of its own
void Hud::Own::size_lesson_text() {
	int font_size = 32;
	for (const String &line : Lang::t(lesson.text->get_text()).split("\n"))
		font_size = UI::fitting_size(line, lesson.text->get_custom_minimum_size().x, font_size, 24);
	lesson.text->add_theme_font_size_override("font_size", font_size);
}

void Hud::Own::build_lesson() {
	lesson.card = UI::add(hud->root, UI::card(UI::padded(UI::style_box(Color(0.06f, 0.09f, 0.16f, 0.86f), 30, "4fc3f7"_c, 5, 10), 18, 18, 8, 18)));
	lesson.card->set_mouse_filter(Control::MOUSE_FILTER_STOP); // a tap on its text would buy what lies behind it; a drag from there steers
	hud->_put_under_prompts(lesson.card);
	VBoxContainer *box = UI::add(lesson.card, UI::column(6));

	HBoxContainer *head = UI::add(box, UI::row(4));
	lesson.header = UI::add(head, UI::label(String(), 22, "81d4fa"_c, 6));
	lesson.header->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	lesson.header->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	lesson.button = UI::on_press(add_over_field(UI::button(String(), "78909c"_c, 20, Vector2(110, 50)), head), [this] {
		if (const Callable next = lesson.next; next.is_valid()) // a copy: the call may replace it
			next.call();
	});
	lesson.text = UI::add(box, UI::wrapped(UI::label(String(), 32, UI::white, 8), kLessonWidth - 60));

	UI::place(lesson.card, Control::PRESET_CENTER_BOTTOM, Rect2(-kLessonWidth / 2, 0, kLessonWidth, 0));
	lesson.card->set_v_grow_direction(Control::GROW_DIRECTION_BEGIN);
	hud->_keep_at_bottom_x(lesson.card);
	lesson.over_note = note_top();
	place_cards();
}

// ---- Moving a building

void Hud::show_move(const String &id, World *farm) {
	move_target = id;
	if (!move_button) {
		move_button = UI::button("MOVE", col_violet, 28, Vector2(420, 84));
		move_button->set_focus_mode(Control::FOCUS_NONE);
		move_button->set_h_grow_direction(Control::GROW_DIRECTION_BOTH);
		move_button->set_v_grow_direction(Control::GROW_DIRECTION_BEGIN);
		UI::place(move_button, Control::PRESET_CENTER_BOTTOM, Rect2(-210, 0, 420, 0));
		UI::on_press(own->add_over_field(move_button, root), [this, farm] { _show_move(farm); });
		_put_under_prompts(move_button);
		_keep_at_bottom_x(move_button);
	}
	move_button->set_visible(!id.is_empty());
	if (id.is_empty())
		return;
	UI::hold_taps(move_button); // it may lie where the farm was tapped
	own->move_over_note = own->note_top();
	own->place_cards();
	move_button->set_text(move_title(id));
	UI::pop(move_button, 1.15f);
}

void Hud::_show_move(World *farm) {
	if (move_target.is_empty())
		return;
	move_button->hide();
	_open_panel(move_title(move_target), col_violet, fn(this, [this, farm, id = move_target] { fill_move(this, farm, id); }));
}

} // namespace godot
