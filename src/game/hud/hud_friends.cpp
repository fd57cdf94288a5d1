// The FRIENDS sheet: which page it shows, and what several pages share.

#include "game/friends/avatar_view.h"
#include "game/friends/avatars.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/ui.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <memory>
#include <utility>

namespace godot {

namespace {

AvatarView *own_avatar() {
	AvatarView *view = memnew(AvatarView);
	view->set_custom_minimum_size(Vector2(72, 72));
	return view->setup(Avatars::my_key(), Save::instance->net_token(), UI::white, 0);
}

RowAction edit_profile_action(Hud *hud) {
	const Callable edit = fn(hud, [hud] {
		if (hud->team_ui)
			hud->team_ui->show_profile(fn(hud, [hud] { hud->show_friends(); }));
	});
	return { "EDIT", Hud::col_brown, edit };
}

} // namespace

void Hud::show_friends() {
	trade_peer = 0;
	handover_open = false;
	pick = Dictionary();
	game_tab = "players";
	_sheet("FRIENDS", col_indigo, fn(this, [this] { _fill_friends(); }), std::make_unique<Own::FriendsPage>());
	open_page<Own::FriendsPage>()->finder_rests = Net::instance->online();
	Net::instance->set_finding(!Net::instance->online());
}

bool Hud::friends_open() const {
	return open_page<Own::FriendsPage>();
}

void Hud::_fill_friends() {
	const Net *net = Net::instance;
	if (auto *sheet = open_page<Own::FriendsPage>()) // not when a side panel shows the same
		sheet->sig = own->friends_signature();
	_friends_chip();
	if (trade_peer != 0)
		return _fill_trade();
	trade_kinds.clear(); // the next trade page makes a new list
	if (!net->error_text.is_empty())
		_error_box(net->error_text);

	if (name_edit || (net->state == NetState::OFF && Save::instance->name.is_empty()))
		own->fill_name_entry();
	else if (net->in_session())
		_fill_in_game();
	else if (net->state != NetState::OFF)
		_fill_joining();
	else if (!pick.is_empty())
		_fill_pick();
	else if (Hotspot::instance->can_host())
		_link_tabs();
	else
		_fill_lobby();
}

void Hud::_friends_chip() {
	const Hotspot *link = Hotspot::instance;
	const auto playing = [this](const String &text) { _head_chip(text, col_forest, UI::white, "b9f6ca"_c); };
	const auto on_the_way = [this](const String &text) { _head_chip(text, col_indigo, UI::white, "c5cae9"_c); };
	switch (Net::instance->state) {
		case NetState::HOSTING:
			return playing(link->active() ? U"HOSTING · NO INTERNET" : U"HOSTING");
		case NetState::JOINED:
			return playing(vformat("IN %s'S GAME", Net::instance->name_of(kHostPeer)));
		case NetState::CONNECTING:
		case NetState::ASKING:
			return on_the_way("JOINING");
		case NetState::RECONNECTING:
			return _head_chip("RECONNECTING", col_orange, UI::white, "ffe0b2"_c);
		case NetState::OFF:
			if (link->state == HotspotState::JOINING || link->state == HotspotState::JOINED)
				return _head_chip("NO INTERNET", col_teal, UI::white, "b2dfdb"_c);
			if (link->state == HotspotState::SCANNING)
				return on_the_way("SCANNING");
			return _head_chip("PLAYING ALONE", "f3e6c8"_c, col_bark, UI::clear);
	}
}

// The tabs for the two kinds of network, and the chosen one's page
void Hud::_link_tabs() {
	if (Hotspot::instance->active())
		friends_tab = "phone";
	_seg({ { "SAME WI-FI", "wifi" }, { "NO INTERNET", "phone" } }, friends_tab, [this](const String &tab) {
		friends_tab = tab;
		refresh_panel();
	}, col_indigo);
	friends_tab == "phone" ? _fill_no_internet() : _fill_lobby();
}

void Hud::with_name(const Callable &then) {
	if (!Save::instance->name.strip_edges().is_empty()) {
		then.call();
		return;
	}
	name_edit = true;
	after_name = then;
	toast("TYPE YOUR NAME FIRST", REFUSAL);
	refresh_panel();
}

void Hud::Own::fill_name_entry() {
	if (hud->typed_name.is_empty())
		hud->typed_name = Save::instance->name;
	hud->_status_row("YOUR NAME (FRIENDS WILL SEE IT)");
	LineEdit *field = field_for(hud->typed_name, "NAME", false);
	hud->_button_row(field, "SAVE", col_green, fn(field, [this, field] { save_name(field); }));
}

void Hud::Own::save_name(LineEdit *field) {
	const String name = field->get_text().strip_edges().left(kLongestPeerName);
	if (name.is_empty()) {
		field->call_deferred("edit"); // deferred, since Enter ends the typing after this handler
		return hud->toast("TYPE YOUR NAME FIRST", REFUSAL);
	}
	Save::instance->name = name;
	Save::instance->write_file();
	hud->name_edit = false;
	hud->get_viewport()->gui_release_focus();
	hud->refresh_panel();
	if (const Callable then = std::exchange(hud->after_name, Callable()); then.is_valid())
		then.call();
}

LineEdit *Hud::Own::field_for(String &kept, const String &placeholder, bool numeric) {
	LineEdit *field = _line_edit(kept, placeholder, numeric, text_handler([&kept, numeric](const String &text) { kept = numeric ? number_in(text) : text; }));
	field->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	return field;
}

String Hud::Own::number_in(const String &typed) {
	String number = typed.strip_edges().replace(U"٫", ".").replace(",", "."); // an address's points, on some number pads
	for (int digit = 0; digit < 10; digit++)
		for (char32_t zero : { U'٠', U'۰' })
			number = number.replace(String::chr(zero + digit), itos(digit));
	return number;
}

void Hud::_me_card() {
	_item_row(_card(), Save::instance->name, "YOUR PICTURE AND NAME", col_brown, { edit_profile_action(this) }, own_avatar(), true);
}

void Hud::_profile_row() {
	_row_lead(_name_row(Save::instance->name, "YOUR PICTURE AND NAME", col_bark, edit_profile_action(this)), own_avatar());
}

// The head of a page within another page; the caller adds its title.
HBoxContainer *Hud::Own::back_row(std::function<void()> leave) {
	HBoxContainer *row = UI::add(hud->panel_body, UI::row(16));
	Button *back = UI::add(row, _btn("BACK", col_brown, 22, 76));
	back->set_custom_minimum_size(Vector2(140, 76));
	back->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	back->connect("pressed", hud->_refreshing(std::move(leave)));
	return row;
}

// For functions that draw into the panel's body
void Hud::Own::fill_in_card(const std::function<void()> &fill) {
	VBoxContainer *body = std::exchange(hud->panel_body, hud->_card());
	fill();
	hud->panel_body = body;
}

} // namespace godot
