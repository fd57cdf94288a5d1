// The chat panel: a tab for the team and one for each member, quick reactions, and the field to type into.

#include "game/friends/avatar_view.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/margin_container.hpp>
#include <godot_cpp/classes/scroll_container.hpp>

#include <algorithm>
#include <memory>

namespace godot {

namespace {

struct Reaction {
	const char *id;
	const char *icon; // instead of a caption
};
constexpr Reaction kReactions[] = {
	{ "like", "thumbs" },
	{ "heart", "heart" },
	{ "laugh", "laugh" },
	{ "ok", nullptr },
	{ "hi", nullptr },
	{ "wait", nullptr },
	{ "help", nullptr },
	{ "come", nullptr },
	{ "thanks", nullptr },
	{ "trade", nullptr },
};

constexpr float kTabBadge = 32;

const Color kPine = "00695c"_c;

template <class T>
T *centred(T *control) {
	control->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	return control;
}

// A row that scrolls sideways
ScrollContainer *strip_of(HBoxContainer *row, float height) {
	auto *strip = memnew(ScrollContainer);
	strip->set_custom_minimum_size(Vector2(0, height));
	strip->set_vertical_scroll_mode(ScrollContainer::SCROLL_MODE_DISABLED);
	strip->set_horizontal_scroll_mode(ScrollContainer::SCROLL_MODE_SHOW_NEVER);
	strip->add_child(row);
	return strip;
}

// Waits until it has been laid out
void scroll_to(Control *control) {
	fn(control, [control] { Hud::_kb_show(control); }).call_deferred();
}

String whereabouts(int peer) {
	const int slot = Net::instance->slot_of(peer);
	const String link = Hud::ping_text(peer);
	return slot < 0 ? link : link + String::utf8(" · ") + Lang::t(vformat("PLOT %d OF THE MAP", slot + 1));
}

void add_partner(HBoxContainer *header, int peer) {
	header->add_child(centred(Hud::member_avatar(peer, 76)));
	VBoxContainer *lines = Hud::_lines(header, 0);
	Hud::_name_text(lines, Net::instance->name_of(peer), 32, Hud::col_cocoa);
	Hud::_text(lines, whereabouts(peer), 19, Net::instance->is_ready(peer) ? Hud::col_forest : Hud::col_rust);
}

Label *tab_badge(int unread) {
	Label *badge = UI::label(itos(std::min(unread, 9)), 18);
	badge->add_theme_stylebox_override("normal", UI::padded(UI::style_box(Hud::col_red, 16), 0, 0, 0, 0));
	return badge;
}

} // namespace

Ref<Texture2D> TeamUI::_reaction_icon(const String &id) {
	for (const Reaction &reaction : kReactions)
		if (reaction.icon && id == reaction.id)
			return UI::icon(reaction.icon);
	return Ref<Texture2D>();
}

String TeamUI::_reaction_caption(const String &id) {
	return Net::chat_presets().get(id, String());
}

void TeamUI::show_chat(const String &key) {
	const int peer = Net::instance->peer_by_token(key);
	const String conversation = peer ? key : String(); // the team's, when that member has left
	VBoxContainer *body = hud->_panel_frame();
	Net::instance->mark_read(conversation);
	Net::instance->mark_read(key); // he has no tab any more, and the badge would count his lines for ever
	chat = std::make_unique<ChatPage>();
	chat->key = conversation;
	chat->panel = Object::cast_to<Control>(body->get_parent());

	VBoxContainer *head = UI::column(16);
	head->add_child(_chat_header(peer));
	chat->tabs = UI::row(12);
	head->add_child(strip_of(chat->tabs, 76));
	_fill_tabs();
	body->add_child(Hud::_margin(head, 22, 22, 20, 14));
	body->add_child(Hud::_rule());
	if (peer)
		body->add_child(_private_strip(peer));
	body->add_child(_message_list());
	body->add_child(Hud::_rule());
	body->add_child(Hud::_margin(_writing_block(), 22, 22, 14, 20));

	if (chat->open_tab)
		scroll_to(chat->open_tab.get());
	mic_drawn.reset();
	_refresh_mic();
	_fill_messages();
}

void TeamUI::_close_chat() {
	chat.reset();
}

HBoxContainer *TeamUI::_chat_header(int peer) {
	HBoxContainer *header = UI::row(14);
	if (peer)
		add_partner(header, peer);
	else
		Hud::_text(header, "TEAM CHAT", 42, Hud::col_indigo);

	chat->open_mic_toggle = UI::on_press(UI::add(header, centred(Hud::_flat_btn(String(), kPine, 19, Vector2(0, 70), "e0f2f1"_c))), [voice = Net::instance->voice] {
		voice->set_enabled(!voice->enabled);
		Sfx::instance->play(voice->enabled ? "ui_toggle_on" : "ui_toggle_off");
	});

	Button *close = UI::add(header, centred(UI::button(String(), Hud::col_blue, 26, Vector2(76, 76))));
	UI::set_icon(close, "close", 30);
	close->set_icon_alignment(HORIZONTAL_ALIGNMENT_CENTER);
	UI::on_press(UI::way_out(close), [this] { hud->close_panel(); });
	return header;
}

Control *TeamUI::_private_strip(int peer) {
	PanelContainer *strip = UI::card(UI::padded(UI::style_box("ede7f6"_c, 0), 26, 22, 8, 8));
	HBoxContainer *row = UI::add(strip, UI::row(4));
	Hud::_text(row, vformat("ONLY YOU AND %s SEE THIS CHAT", Net::instance->name_of(peer)), 20, "4527a0"_c);
	chat->trade_button = UI::add(row, Hud::_btn("TRADE", Hud::col_orange, 21, 66));
	chat->trade_button->set_custom_minimum_size(Vector2(150, 66));
	UI::on_press(chat->trade_button, [this, token = chat->key] { hud->open_trade(Net::instance->peer_by_token(token), String(), String(hud->trade_side)); });
	return strip;
}

// ---- Tabs

// The row itself stays, and so does how far it was scrolled.
void TeamUI::_fill_tabs() {
	const Net *net = Net::instance;
	const bool shows_open_tab = chat->open_tab && chat->tabs->get_parent_control()->get_global_rect().grow(1).encloses(chat->open_tab->get_global_rect());
	chat->tabs_stale = false;
	UI::remove_children(chat->tabs);
	chat->tabs->add_child(_tab(String(), "TEAM", 0));
	for (int peer : net->room())
		if (const String token = net->token_of(peer); !token.is_empty())
			chat->tabs->add_child(_tab(token, net->name_of(peer), peer));
	if (shows_open_tab) // in Arabic a longer row would push it out: it begins at the far end
		scroll_to(chat->open_tab.get());
}

Button *TeamUI::_tab(const String &key, const String &title, int peer) {
	const bool open = key == chat->key;
	const Vector2 size(0, 64);
	Button *tab = open ? UI::button(peer ? String() : title, Hud::col_indigo, 23, size) : Hud::_flat_btn(String(), Hud::col_cocoa, 23, size, UI::white);
	if (!open)
		UI::set_faces(tab, UI::style_box(UI::white, 30, Hud::col_sand, 4), tab->get_theme_stylebox("pressed"));

	// Blanks keep room for the avatar and the badge.
	const int unread = Net::instance->chat.unread_of(key);
	tab->set_auto_translate_mode(AUTO_TRANSLATE_MODE_DISABLED);
	tab->set_text_direction(Lang::arabic() ? Control::TEXT_DIRECTION_RTL : Control::TEXT_DIRECTION_LTR); // whatever the name's script
	tab->set_text((peer ? String(" ").repeat(8) + title : Lang::t(title)) + String(" ").repeat(unread > 0 ? 6 : 0));
	if (peer)
		UI::add(tab, Hud::member_avatar(peer, 40), Control::PRESET_TOP_LEFT, Rect2(12, 12, 40, 40))->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	if (unread > 0)
		UI::add(tab, tab_badge(unread), Control::PRESET_CENTER_RIGHT, Rect2(-46, -kTabBadge / 2, kTabBadge, kTabBadge));

	if (open)
		chat->open_tab = tab;
	else
		UI::on_press(tab, [this, key] { show_chat(key); });
	return tab;
}

void TeamUI::_on_chat_changed() {
	_refresh_badge();
	if (!chat)
		return;
	_fill_messages();
	if (Net::instance->chat.unread_of(chat->key) > 0)
		Net::instance->mark_read(chat->key); // this is a change, too, which leads back here
	else
		chat->tabs_stale = true;
}

// ---- Writing

VBoxContainer *TeamUI::_writing_block() {
	VBoxContainer *block = UI::column(14);
	HBoxContainer *status = UI::add(block, UI::row(14));
	status->add_child(Hud::_dot(Hud::col_red, 22));
	chat->status_label = Hud::_text(status, String(), 25, kPine);
	chat->status_row = status;

	HBoxContainer *reactions = UI::row(10);
	for (const Reaction &reaction : kReactions)
		reactions->add_child(_quick(reaction.id));
	block->add_child(strip_of(reactions, 66));
	scroll_to(Object::cast_to<Control>(reactions->get_child(0))); // in Arabic it is at the far end

	HBoxContainer *input = UI::add(block, UI::row(12));
	LineEdit *field = UI::add(input, _chat_field());
	chat->mic_button = UI::add(input, _wired_mic(_icon_button("mic", Hud::col_teal)));
	Button *send = UI::on_press(UI::add(input, _icon_button("resume", Hud::col_green)), [this, field] { _send(field); });
	Object::cast_to<TextureRect>(send->get_child(0))->set_flip_h(Lang::arabic()); // it points away from the field
	return block;
}

LineEdit *TeamUI::_chat_field() {
	LineEdit *field = Hud::_line_edit(draft, "TYPE A MESSAGE", false, Callable());
	field->set_max_length(ChatLine::kLongestText);
	field->set_custom_minimum_size(Vector2(0, 88));
	field->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	field->add_theme_font_size_override("font_size", 27);
	field->add_theme_stylebox_override("normal", UI::padded(UI::style_box(UI::white, 44, "c8b893"_c, 4), 28, 28, 8, 8));
	field->add_theme_stylebox_override("focus", UI::padded(UI::style_box(UI::white, 44, Hud::col_indigo, 5), 28, 28, 8, 8));
	field->connect("text_changed", fn(field, [this, field] { draft = field->get_text(); }));
	field->connect("text_submitted", fn(field, [this, field] {
		_send(field);
		field->call_deferred("edit"); // deferred, since Enter ends the typing and hides a phone's keyboard after this handler
	}));
	return field;
}

Button *TeamUI::_quick(const String &id) {
	const Ref<Texture2D> icon = _reaction_icon(id);
	Button *button = Hud::_outline_button(_reaction_caption(id), UI::white, "c5cae9"_c, Hud::col_indigo, Vector2(icon.is_valid() ? 76 : 0, 62));
	button->add_theme_font_size_override("font_size", 21);
	if (icon.is_valid()) {
		button->set_button_icon(icon);
		button->set_expand_icon(true);
		button->set_icon_alignment(HORIZONTAL_ALIGNMENT_CENTER);
		button->add_theme_constant_override("icon_max_width", 40);
	}
	return UI::on_press(button, [this, id] { _say(String(), id); });
}

void TeamUI::_send(LineEdit *field) {
	if (!_say(field->get_text(), String()))
		return;
	draft = String();
	field->set_text(draft);
}

bool TeamUI::_say(const String &text, const String &reaction) {
	const String refusal = Net::instance->send_chat(text, reaction, chat->key);
	if (!refusal.is_empty())
		hud->toast(refusal, Hud::REFUSAL);
	return refusal.is_empty();
}

void TeamUI::_keep_above_keyboard() {
	const float height = Hud::kb_height(this);
	if (height == chat->keyboard_lift)
		return;
	chat->keyboard_lift = height;
	chat->panel->set_offset(SIDE_BOTTOM, -26 - height);
	_to_bottom();
}

} // namespace godot
