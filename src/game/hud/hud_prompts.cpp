// Yes-or-no questions, one at a time, and the fields that the player types into.

#include "game/hud/hud_own.h"
#include "game/hud/joystick.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr double kAnswerS = 20;
constexpr char kQuestion[] = "Question"; // the label's name
constexpr float kPromptWidth = 640, kTextWidth = 580, kIconRoom = 70;

const Color kGrey = "90a4ae"_c;

Control *prompt_icon(const Variant &icon) {
	Texture2D *texture = live_in<Texture2D>(icon);
	Control *sign = texture ? UI::picture(texture) : live_in<Control>(icon);
	if (!sign)
		return nullptr;
	sign->set_custom_minimum_size(Vector2(56, 56));
	sign->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	sign->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	return sign;
}

HBoxContainer *question_row(const PromptOptions &options) {
	HBoxContainer *row = UI::row(14);
	Control *sign = prompt_icon(options.icon);
	if (sign)
		row->add_child(sign);
	VBoxContainer *lines = UI::add(row, UI::column(2, BoxContainer::ALIGNMENT_CENTER));
	lines->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	const auto add_line = [&](Label *line) {
		UI::add(lines, UI::wrapped(line, kTextWidth - (sign ? kIconRoom : 0)))->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
		return line;
	};
	add_line(UI::raw_label(String(), 30, Hud::col_indigo))->set_name(kQuestion);
	if (!options.sub.is_empty())
		add_line(UI::label(options.sub, 22, Hud::col_steel));
	return row;
}

// A bar at the end of `box`, which the returned tween drains towards the side where lines begin.
Ref<Tween> add_time_bar(VBoxContainer *box) {
	ColorRect *bar = UI::add(UI::add(box, UI::holder(Vector2(0, 4))), memnew(ColorRect), Control::PRESET_FULL_RECT);
	bar->set_color(Hud::col_indigo);
	bar->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	const Ref<Tween> timer = bar->create_tween();
	timer->tween_property(bar, "anchor_right", 0.0, kAnswerS);
	return timer;
}

void fade_in(Control *card) {
	card->set_pivot_offset(Vector2(kPromptWidth / 2, 120));
	card->set_modulate(Color(1, 1, 1, 0));
	const Ref<Tween> entry = card->create_tween()->set_parallel();
	entry->tween_property(card, "modulate:a", 1.0, 0.2);
	entry->tween_property(card, "scale", Vector2(1, 1), 0.25)->from(Vector2(0.85f, 0.85f))->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
}

} // namespace

void Hud::Own::build_prompt_box() {
	if (hud->prompt_box)
		return;
	hud->prompt_box = UI::add(hud->root, UI::column(10, BoxContainer::ALIGNMENT_END), Control::PRESET_CENTER_BOTTOM, Rect2(-kPromptWidth / 2, -hud->stack_base(), kPromptWidth, 0));
	hud->prompt_box->set_h_grow_direction(Control::GROW_DIRECTION_BOTH);
	hud->_keep_at_bottom_x(hud->prompt_box);
	hud->prompt_box->set_v_grow_direction(Control::GROW_DIRECTION_BEGIN);
	hud->root->move_child(hud->prompt_box, hud->panel_layer->get_index());
	hud->_make_deck(prompt_deck, hud->prompt_box);
}

void Hud::_prompt(const String &key, const String &text, const String &yes_text, const String &no_text, const Callable &on_yes, const Callable &on_no, const PromptOptions &options) {
	own->build_prompt_box(); // for a question that comes while the farm is still being built
	_close_prompt(key);

	PanelContainer *card = UI::add(prompt_box, UI::card(UI::padded(UI::style_box(UI::col_paper, 28, col_indigo, 5, 10), 22, 22, 16, 12)));
	card->set_custom_minimum_size(Vector2(kPromptWidth, 0));
	card->set_mouse_filter(Control::MOUSE_FILTER_STOP);
	joystick->blockers.push_back(card);
	VBoxContainer *box = UI::add(card, UI::column(12));
	box->add_child(question_row(options));
	if (options.body)
		box->add_child(options.body);

	HBoxContainer *answers = UI::add(box, UI::row(16, BoxContainer::ALIGNMENT_CENTER));
	const auto offer = [&](Button *button, const Callable &then) { UI::add(answers, button)->connect("pressed", own->answer(key, card, then)); };
	offer(UI::button(yes_text, UI::kind_colors[GOOD], 30, Vector2(options.alt ? 200 : 260, 76)), on_yes);
	if (options.alt)
		offer(UI::button(options.alt->text, options.alt->color, 30, Vector2(200, 76)), options.alt->on_press);
	Button *no = _outline_button(no_text, UI::col_paper, kGrey, col_steel, Vector2(options.alt ? 150 : 160, 76));
	no->add_theme_font_size_override("font_size", 28);
	offer(no, on_no);

	const Ref<Tween> timer = add_time_bar(box);
	if (options.automatic)
		timer->tween_callback(own->answer(key, card, on_no));
	timer->pause();
	prompts.insert(options.modest ? prompts.end() : std::ranges::find(prompts, true, &Prompt::modest), { key, text, card, timer, options.modest });
	own->word_questions();
	_stack_prompts();
	fade_in(card);
	Sfx::instance->play("ui_open");
	if (options.announced && !panel_closed())
		toast_now(text + String("\nCLOSE THIS PAGE TO ANSWER"), WARNING);
}

// The answer only counts while this very card is open.
Callable Hud::Own::answer(const String &key, const Control *card, const Callable &then) {
	return fn(card, [this, key, card, then] {
		if (std::ranges::count(hud->prompts, card, &Prompt::card) == 0)
			return;
		hud->_close_prompt(key);
		if (then.is_valid())
			then.call();
	});
}

void Hud::_close_prompt(const String &key) {
	const auto open = std::ranges::find(prompts, key, &Prompt::key);
	if (open == prompts.end())
		return;
	Control *card = open->card;
	prompts.erase(open);
	card->hide();
	card->queue_free();
}

bool Hud::has_prompt(const String &key) const {
	return std::ranges::count(prompts, key, &Prompt::key) > 0;
}

void Hud::Own::reword_prompt(const String &key, const String &text) {
	const auto open = std::ranges::find(hud->prompts, key, &Prompt::key);
	if (open == hud->prompts.end())
		return;
	open->question = text;
	word_questions();
}

void Hud::Own::word_questions() {
	for (const Prompt &prompt : hud->prompts) {
		Object::cast_to<Label>(prompt.card->find_child(kQuestion, true, false))->set_text(UI::bidi(Lang::t(prompt.question)));
		UI::mirror_in_arabic(prompt.card);
	}
}

// Waiting questions are hidden. Time runs only for a question that can be seen: not for those, nor under a panel.
void Hud::_stack_prompts() {
	if (!prompt_box)
		return;
	for (Prompt &prompt : prompts) {
		const bool first = &prompt == &prompts.front();
		const bool seen = first && panel_closed();
		prompt.card->set_visible(first);
		if (std::exchange(prompt.seen, seen) == seen)
			continue;
		if (prompt.timer->is_valid())
			seen ? prompt.timer->play() : prompt.timer->pause();
		if (seen)
			UI::hold_taps(prompt.card);
	}
	_deck_follow(own->prompt_deck, prompts.empty() ? nullptr : prompts.front().card, int(prompts.size()) - 1);
}

float Hud::Own::free_foot(float y) const {
	if (hud->stop_follow_btn && hud->stop_follow_btn->is_visible())
		y = std::min(y, hud->view_size().y - hud->stack_base());
	if (hud->prompts.empty())
		return y;
	// not by its position: the column may not have grown yet
	return std::min(y, hud->view_size().y + hud->prompt_box->get_offset(SIDE_BOTTOM) - hud->prompt_box->get_combined_minimum_size().y - 12);
}

void Hud::_put_under_prompts(Control *control) {
	root->move_child(control, (prompt_box ? own->prompt_deck.node : panel_layer)->get_index());
}

void Hud::ask_friends(const String &key, const String &text, const String &yes_text, const Callable &on_yes, const Callable &on_no) {
	_prompt(key, text, yes_text, "NO", on_yes, on_no, { .icon = UI::icon("friends") });
}

bool Hud::typing() const {
	return is_inside_tree() && Object::cast_to<LineEdit>(get_viewport()->gui_get_focus_owner());
}

LineEdit *Hud::_line_edit(const String &text, const String &placeholder, bool numeric, const Callable &on_changed) {
	auto *field = memnew(LineEdit);
	field->set_text(text);
	field->set_placeholder(placeholder);
	field->set_custom_minimum_size(Vector2(330, 74));
	field->add_theme_font_size_override("font_size", 30);
	field->add_theme_color_override("font_color", "263238"_c);
	field->add_theme_color_override("caret_color", "263238"_c); // the engine's is white
	field->add_theme_color_override("font_placeholder_color", kGrey);
	field->add_theme_stylebox_override("normal", UI::style_box(UI::white, 18, kGrey, 3));
	field->add_theme_stylebox_override("focus", UI::style_box(UI::white, 18, col_indigo, 4));
	field->set_virtual_keyboard_type(numeric ? LineEdit::KEYBOARD_TYPE_NUMBER_DECIMAL : LineEdit::KEYBOARD_TYPE_DEFAULT);
	field->set_context_menu_enabled(false); // the engine's is in English
	if (on_changed.is_valid())
		field->connect("text_changed", on_changed); // emitted later in the frame: Enter may come first
	// Enter and Escape end the typing, but the engine would leave the focus here
	field->connect("editing_toggled", fn(field, [field] {
		if (!field->is_editing())
			field->release_focus();
	}));
	return field;
}

} // namespace godot
