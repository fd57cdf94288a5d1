#include "game/hud/hud_own.h"
#include "game/hud/joystick.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/management/farm_services.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr size_t kWaitingNotes = 4;
constexpr float kTipGap = 16, kNoteGap = 12; // to what is below them

struct NoteSize {
	int radius, border;
	float left, right, margin_y;
	int icon, font;
	float text_width;
};
constexpr NoteSize kWideNote = { 26, 5, 14, 20, 10, 104, 30, 440 };
constexpr NoteSize kUprightNote = { 22, 4, 10, 14, 6, 64, 22, 340 };

bool shows(const Control *card) {
	return card && card->is_visible();
}

// A card that takes the taps on it. But a drag that begins there still steers: the card is where the thumb rests.
PanelContainer *solid_card(const Ref<StyleBox> &style) {
	PanelContainer *card = UI::card(style);
	card->set_mouse_filter(Control::MOUSE_FILTER_STOP);
	return card;
}

Ref<Texture2D> note_picture(const Variant &icon) {
	if (icon.get_type() == Variant::DICTIONARY)
		return Hud::gift_icon(icon);
	if (icon.get_type() == Variant::STRING)
		return Hud::pet_icon(icon);
	return live_in<Texture2D>(icon);
}

PanelContainer *note_card(const Hud::Own::Note &note, const NoteSize &size) {
	const auto line = [&](const String &text, const Color &color) {
		Label *label = UI::raw_label(UI::bidi(Lang::t(text)), size.font, color);
		label->set_horizontal_alignment(UI::reading_side());
		return label;
	};

	PanelContainer *card = solid_card(UI::padded(UI::style_box(UI::col_paper, size.radius, Hud::col_amber, size.border, 10), size.left, size.right, size.margin_y, size.margin_y));
	HBoxContainer *row = UI::add(card, UI::row(14));
	row->add_child(Hud::_icon_frame(note_picture(note.icon), size.icon));
	VBoxContainer *lines = UI::add(row, UI::column(2, BoxContainer::ALIGNMENT_CENTER));
	lines->add_child(UI::wrapped(line(note.title, Hud::col_rust), size.text_width));
	lines->add_child(line(note.body, Hud::col_forest));
	UI::reverse_in_arabic(row);
	return card;
}

} // namespace

void Hud::push_note(const String &pet, const String &title, const String &body) {
	own->queue_note({ pet, title, body });
}

void Hud::push_note_texture(const Ref<Texture2D> &icon, const String &title, const String &body) {
	own->queue_note({ icon, title, body });
}

void Hud::push_gift_note(const Dictionary &box, const String &title, const String &body) {
	own->queue_note({ box, title, body });
}

void Hud::Own::queue_note(Note note) {
	if (notes.queue.size() < kWaitingNotes)
		notes.queue.push_back(std::move(note));
	if (!notes.showing)
		hud->_next_note();
}

// Notes wait for an open card to close, for MOVE to go and for the HUD to be shown: else nobody would see them.
void Hud::_next_note() {
	auto &notes = own->notes;
	notes.showing = !notes.queue.empty() && panel_closed() && !shows(move_button) && is_visible();
	if (!notes.showing)
		return;
	PanelContainer *card = UI::add(root, note_card(notes.queue.front(), _portrait() ? kUprightNote : kWideNote));
	notes.queue.pop_front();
	root->move_child(card, joystick->get_index() + 1); // under the vet's card and MOVE, which may come up there before it has left
	card->reset_size();

	const Vector2 size = card->get_size();
	notes.top = own->passing_foot(size.y) - size.y;
	const float below = view_size().y + 20;
	card->set_position(Vector2(bottom_x() - size.x / 2, below));

	const Ref<Tween> visit = card->create_tween();
	visit->tween_property(card, "position:y", notes.top, 0.35)->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
	visit->tween_interval(_portrait() && !notes.queue.empty() ? 2.0 : 2.8);
	visit->tween_property(card, "position:y", below, 0.3)->set_trans(Tween::TRANS_SINE)->set_ease(Tween::EASE_IN);
	visit->tween_callback(fn(card, [this, card] {
		card->queue_free();
		_next_note();
	}));
}

void Hud::Own::place_cards() {
	const float bottom = hud->view_size().y;
	if (shows(med.card))
		set_foot(med.card, free_foot(bottom - hud->map_top()));
	if (!notes.showing)
		lesson.over_note = 0;
	if (lesson.card) {
		const float foot = free_foot(bottom - std::max(hud->stack_base(), lesson.over_note + kTipGap));
		set_foot(lesson.card, shows(med.card) ? std::min(foot, med.card->get_position().y - kTipGap) : foot);
	}
	if (shows(hud->move_button))
		set_foot(hud->move_button, passing_foot(hud->move_button->get_size().y, move_over_note));
}

// A card that this moves takes no taps for a moment: the finger was aimed at its old place.
void Hud::Own::set_foot(Control *card, float y) {
	const float offset = y - hud->view_size().y;
	if (card->get_offset(SIDE_BOTTOM) == offset)
		return;
	card->set_offset(SIDE_TOP, offset);
	card->set_offset(SIDE_BOTTOM, offset);
	UI::hold_taps(card);
}

float Hud::Own::note_top() const {
	return notes.showing ? hud->view_size().y - notes.top : 0;
}

float Hud::Own::passing_foot(float height, float over_note) const {
	float foot = free_foot(hud->view_size().y - std::max(hud->map_top() + 16, over_note + kNoteGap));
	for (const Control *other : { med.card, lesson.card }) // bottom up; a note of one line fits under a tip, and so does MOVE
		if (shows(other) && foot - height < other->get_position().y + other->get_size().y) // not get_rect(), which swells as it pops up
			foot = std::min(foot, other->get_position().y - kNoteGap);
	return foot;
}

void Hud::show_vet_need(const Dictionary &need) {
	auto &med = own->med;
	const uint64_t house = WeakNode<Producer>(need.get("b", Variant())).id(), before = std::exchange(med.target, house);
	if (need.is_empty()) {
		if (med.card)
			med.card->hide();
		return;
	}
	if (!med.card)
		_build_med_card();
	if (house != before || !med.card->is_visible())
		UI::hold_taps(med.card);
	med.card->set_visible(panel_closed());
	own->write_med_card(need);

	const int left = read_int(need, "left", 0, 0), more = read_int(need, "more");
	med.timer->set_text(vformat("%d:%02d%s", left / 60, left % 60, more >= 1 ? vformat(" (+%d)", more) : String()));
	UI::recolor(med.timer, left <= 60 ? "ff5252"_c : "ffd54f"_c);
	own->place_cards();
}

void Hud::_build_med_card() {
	auto &med = own->med;
	med.card = UI::add(root, solid_card(UI::padded(UI::style_box(UI::col_paper, 26, col_green, 6, 10), 20, 20, 12, 14)));
	UI::place(med.card, Control::PRESET_CENTER_BOTTOM, Rect2());
	med.card->set_h_grow_direction(Control::GROW_DIRECTION_BOTH);
	med.card->set_v_grow_direction(Control::GROW_DIRECTION_BEGIN);
	_keep_at_bottom_x(med.card);
	_put_under_prompts(med.card);
	VBoxContainer *box = UI::add(med.card, UI::column(6));

	HBoxContainer *head = UI::add(box, UI::row(12));
	head->add_child(UI::label("+", 34, col_green));
	med.header = UI::add(head, UI::raw_label(String(), 20, col_forest));
	med.header->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	med.header->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	med.timer = UI::add(head, UI::label("4:00", 28, "ffd54f"_c, 8));
	med.text = UI::add(box, UI::wrapped(UI::raw_label(String(), 21, col_slate), 440));

	med.button = own->add_over_field(UI::button("BUY", col_green, 24, Vector2(420, 56)), box);
	med.button->set_auto_translate_mode(AUTO_TRANSLATE_MODE_DISABLED);
	med.button->add_theme_constant_override("outline_size", 0);
	UI::set_disabled_look(med.button, UI::style_box("78909c"_c, 30), "eceff1"_c);
	UI::on_press(med.button, [this] {
		Producer *house = live<Producer>(own->med.target);
		if (house && world && world->services)
			world->services->buy_medicine(house);
	});
}

void Hud::Own::write_med_card(const Dictionary &need) {
	const String name = read_text(need, "name"), animals = read_text(need, "animals", "ANIMALS"), cause = read_text(need, "cause");
	const String price = "  $" + short_money(read_int64(need, "price"));
	const bool pharmacy = read_flag(need, "pharmacy"), afford = read_flag(need, "afford");
	const String sig = vformat("%s|%s|%s|%s|%s|%s|%s", name, animals, price, pharmacy, afford, cause, Lang::code());
	if (sig == med.sig)
		return;
	med.sig = sig;
	UI::mirror_in_arabic(med.header->get_parent_control());
	med.header->set_text(Lang::t("PHARMACY") + String::utf8("  ·  ") + Lang::t(cause));
	med.text->set_text(Lang::t(vformat("THE VET NEEDS %s FOR THE %s", name, animals)));
	med.button->set_text(pharmacy ? UI::bidi(Lang::t(afford ? "BUY" : "NOT ENOUGH MONEY") + price) : Lang::t("BUILD A PHARMACY IN SERVICES"));
	med.button->set_disabled(!pharmacy || !afford);
}

} // namespace godot
