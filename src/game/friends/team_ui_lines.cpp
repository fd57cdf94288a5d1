// How a chat line looks: a bubble in the open chat, or a toast while none is open.

#include "game/friends/avatar_view.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/margin_container.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/v_scroll_bar.hpp>

#include <algorithm>
#include <memory>

namespace godot {

namespace {

constexpr float kWidestLine = 470;
constexpr double kTeamToastGap_s = 4;
constexpr float kToast_s = 2.8f;

const Color kFaint = "90a4ae"_c;

// Who wrote a line. Somebody who has left is shown with the picture that the line was sent with.
struct Writer {
	explicit Writer(const ChatLine &p_line) : line(p_line), peer(Net::instance->peer_by_token(line.token)) {}

	Color color() const { return peer ? Hud::player_color(peer) : Hud::col_indigo; }
	AvatarView *avatar(float size, bool glows) const {
		AvatarView *view = memnew(AvatarView)->setup(peer ? Net::instance->avatar_of(peer) : line.avatar, line.token, color(), glows ? peer : 0);
		view->set_custom_minimum_size(Vector2(size, size));
		view->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
		return view;
	}

	const ChatLine &line;
	const int peer;
};

// What was typed is never translated.
String words_of(const ChatLine &line) {
	return line.preset.is_empty() ? line.text : Lang::t(TeamUI::_reaction_caption(line.preset));
}

bool reads_rtl(const ChatLine &line) {
	return line.preset.is_empty() ? TeamUI::_is_rtl(line.text) : Lang::arabic();
}

void set_direction(Label *label, bool rtl, bool at_right) {
	label->set_text_direction(rtl ? Control::TEXT_DIRECTION_RTL : Control::TEXT_DIRECTION_AUTO);
	label->set_horizontal_alignment(at_right ? HORIZONTAL_ALIGNMENT_RIGHT : HORIZONTAL_ALIGNMENT_LEFT);
}

Control *bubble_content(const ChatLine &line, bool mine) {
	if (const Ref<Texture2D> icon = TeamUI::_reaction_icon(line.preset); icon.is_valid())
		return UI::picture(icon, Vector2(60, 60));
	const String words = words_of(line);
	Label *label = UI::wrapped(UI::raw_label(words, 26, mine ? UI::white : Hud::col_slate), std::min(UI::text_width(words, 26) + 8, kWidestLine));
	set_direction(label, reads_rtl(line), reads_rtl(line) != Lang::arabic()); // in Arabic the panel mirrors it
	return label;
}

PanelContainer *bubble(const ChatLine &line, bool mine) {
	const Color fill = mine ? Hud::col_green : line.is_private() ? "f3e5f5"_c : UI::white;
	const Ref<StyleBoxFlat> look = UI::padded(UI::style_box(fill, 34, Hud::col_sand, mine ? 0 : 4), 22, 22, 10, 12);
	look->set_corner_radius(mine != Lang::arabic() ? CORNER_BOTTOM_RIGHT : CORNER_BOTTOM_LEFT, 10); // towards the writer
	PanelContainer *card = UI::card(look);
	card->set_mouse_filter(Control::MOUSE_FILTER_PASS);
	card->set_h_size_flags(mine ? Control::SIZE_SHRINK_END : Control::SIZE_SHRINK_BEGIN);
	card->add_child(bubble_content(line, mine));
	return card;
}

HBoxContainer *message_row(const ChatLine &line) {
	const bool mine = line.token == Save::instance->net_token();
	HBoxContainer *row = UI::row(14, mine ? BoxContainer::ALIGNMENT_END : BoxContainer::ALIGNMENT_BEGIN);
	VBoxContainer *column = UI::column(4);
	if (!mine) {
		const Writer writer(line);
		UI::add(row, writer.avatar(56, false))->set_v_size_flags(Control::SIZE_SHRINK_END);
		UI::add(column, UI::raw_label(line.name, 21, dim(writer.color(), 0.75f)))->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	}
	row->add_child(column);
	column->add_child(bubble(line, mine));
	UI::add(column, UI::raw_label(TeamUI::_clock(line.at), 17, kFaint))->set_horizontal_alignment(mine ? HORIZONTAL_ALIGNMENT_RIGHT : HORIZONTAL_ALIGNMENT_LEFT);
	return row;
}

// A list that shows its newest line still does when it gets longer or lower.
void stay_at_end(VScrollBar *bar) {
	const auto at_end = std::make_shared<bool>(true);
	bar->connect("value_changed", fn(bar, [bar, at_end] { *at_end = bar->get_value() + bar->get_page() > bar->get_max() - 1; }));
	bar->connect("changed", fn(bar, [bar, at_end] {
		if (*at_end)
			bar->set_value(bar->get_max());
	}));
}

String toast_text(const ChatLine &line) {
	const String name = line.is_private() ? vformat("%s (%s)", line.name, Lang::t("PRIVATE")) : line.name;
	const String words = words_of(line);
	const String text = words.is_empty() ? vformat("%s:", name) : vformat("%s: %s", name, words);
	return reads_rtl(line) ? UI::bidi(text) : text;
}

} // namespace

// By the first letter that has a direction
bool TeamUI::_is_rtl(const String &text) {
	for (int64_t i = 0; i < text.length(); i++) {
		const char32_t c = text[i];
		if ((c >= 0x0590 && c <= 0x08FF) || (c >= 0xFB1D && c <= 0xFEFC))
			return true;
		if ((c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'))
			return false;
	}
	return false;
}

String TeamUI::_clock(int64_t at) {
	const int64_t bias_s = 60 * read_int64(Time::get_singleton()->get_time_zone_from_system(), "bias");
	const int64_t of_day = ((at % kRealDay_s + bias_s) % kRealDay_s + kRealDay_s) % kRealDay_s;
	return vformat("%02d:%02d", of_day / 3600, of_day / 60 % 60);
}

// ---- The list

Control *TeamUI::_message_list() {
	auto *scroller = memnew(ScrollContainer);
	scroller->set_v_size_flags(Control::SIZE_EXPAND_FILL);
	scroller->set_horizontal_scroll_mode(ScrollContainer::SCROLL_MODE_DISABLED);
	VBoxContainer *list = UI::column(14, BoxContainer::ALIGNMENT_END);
	UI::add(scroller, Hud::_margin(list, 24, 24, 16, 16))->set_v_size_flags(Control::SIZE_EXPAND_FILL);
	chat->empty_label = Hud::_text(list, "NO MESSAGES YET. SAY HELLO!", 24, kFaint, HORIZONTAL_ALIGNMENT_CENTER);
	chat->scroller = scroller;
	chat->list = list;
	stay_at_end(scroller->get_v_scroll_bar());
	return scroller;
}

// New lines are appended; any other change builds all rows again.
void TeamUI::_fill_messages() {
	VBoxContainer *list = chat->list;
	const std::vector<ChatLine> lines = Net::instance->chat_lines(chat->key);
	const auto is_row_of = [](const String &id, const ChatLine &line) { return id == line.id; };
	const bool only_grew = !chat->shown.empty() && lines.size() >= chat->shown.size() && std::equal(chat->shown.begin(), chat->shown.end(), lines.begin(), is_row_of);
	for (; !only_grew && !chat->shown.empty(); chat->shown.pop_back()) {
		Node *row = list->get_child(-1);
		list->remove_child(row);
		row->queue_free();
	}
	if (only_grew && lines.size() == chat->shown.size()) // news of another conversation doesn't take the reader away from an old line
		return;
	for (size_t i = chat->shown.size(); i < lines.size(); i++) {
		list->add_child(message_row(lines[i]));
		chat->shown.push_back(lines[i].id);
	}
	chat->empty_label->set_visible(lines.empty());
	_to_bottom();
}

// In the next frame, after this one's layout
void TeamUI::_to_bottom() {
	ScrollContainer *scroller = chat->scroller;
	const Callable scroll = fn(scroller, [scroller] { scroller->set_v_scroll(scroller->get_v_scroll_bar()->get_max()); });
	fn(scroller, [this, scroll] { get_tree()->connect("process_frame", scroll, CONNECT_ONE_SHOT); }).call_deferred();
}

// ---- Toasts

void TeamUI::_on_chat_received(const ChatLine &line) {
	if (!hud->panel_closed() || (!line.is_private() && hud->time - last_toast_at < kTeamToastGap_s))
		return;
	last_toast_at = hud->time;
	_show_toast(line);
	Sfx::instance->play("ui_open");
}

void TeamUI::_show_toast(const ChatLine &line) {
	const Writer writer(line);
	PanelContainer *card = hud->_friend_chip(writer.avatar(55, true), writer.color(), toast_text(line), true);
	Label *words = live_in<Label>(card->get_meta("text"));
	set_direction(words, reads_rtl(line), reads_rtl(line));

	Node *row = words->get_parent();
	if (const Ref<Texture2D> icon = _reaction_icon(line.preset); icon.is_valid())
		row->move_child(UI::add(row, UI::picture(icon, Vector2(40, 40))), words->get_index() + (Lang::arabic() ? 0 : 1));
	row->move_child(UI::add(row, UI::label("REPLY", 20, Hud::col_indigo)), Lang::arabic() ? 0 : -1);

	card->set_mouse_filter(Control::MOUSE_FILTER_STOP);
	const WeakNode<Control> holder = hud->_lane_add(card, kToast_s);
	card->connect("gui_input", fn_call(this, [this, card, holder, key = line.is_private() ? line.token : String()](const Variant **event, int) {
		if (const auto *button = live_in<InputEventMouseButton>(*event[0]); button && button->get_button_index() == MOUSE_BUTTON_LEFT && button->is_pressed() && UI::is_meant(card, button->get_position())) {
			UI::note_tap(card, button->get_position());
			hud->lane_remove(holder.get());
			show_chat(key);
		}
		return Variant();
	}));
}

} // namespace godot
