// The FRIENDS sheet's pages on the way into a game: over a shared Wi-Fi, or over a network that one phone makes.

#include "game/friends/coop_ui.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud_own.h"
#include "game/hud/ui.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "support/counted.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/viewport.hpp>

namespace godot {

namespace {

constexpr HorizontalAlignment kCentred = HORIZONTAL_ALIGNMENT_CENTER;
constexpr const char *kJoinSteps[] = { "JOIN THE NETWORK", "FIND THE GAME", "CONNECT", "THE HOST LETS YOU IN", "PLAY TOGETHER" };

const Color kMoss = "4e6b4f"_c, kPaleIndigo = "e8eaf6"_c, kLightIndigo = "c5cae9"_c, kPaleTeal = "e0f2f1"_c, kLightTeal = "80cbc4"_c;

void join_step(Node *box, int index, int current, const String &text, const String &note) {
	constexpr float kLead = 56;
	HBoxContainer *row = UI::add(box, UI::row(18));
	PanelContainer *lead = index < current ? UI::icon_tile(Hud::col_green, Ref<Texture2D>(), "check", kLead)
			: index == current			   ? Hud::_initial(itos(index + 1), Hud::col_indigo, UI::white, kLead, true)
										   : Hud::_initial(itos(index + 1), Hud::col_wheat, Hud::col_brown, kLead, true);
	UI::add(row, lead)->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	VBoxContainer *lines = Hud::_lines(row, 0);
	lines->set_alignment(BoxContainer::ALIGNMENT_CENTER);
	Hud::_text(lines, text, 27, index > current ? Hud::col_taupe : Hud::col_cocoa);
	if (index == current)
		Hud::_text(lines, note, 21, Hud::col_indigo);
}

Control *code_picture(const Ref<Texture2D> &code) {
	auto *middle = memnew(CenterContainer);
	PanelContainer *frame = UI::add(middle, UI::card(UI::padded(UI::style_box(UI::white, 26, "263238"_c, 4), 18, 18, 18, 18)));
	UI::add(frame, UI::picture(code, Vector2(330, 330)))->set_texture_filter(CanvasItem::TEXTURE_FILTER_NEAREST);
	return middle;
}

RowAction join_action(Hud *hud, const String &address) {
	return { "JOIN", Hud::col_blue, fn(hud, [hud, address] { hud->_net_act("join", address); }) };
}

void found_game_card(Hud *hud, const FoundHost &game) {
	const bool map = game.mode == Net::mode_map();
	const String who = counted(U"%d PLAYER(S) · %s\n", game.members, game.address);
	if (map && game.members >= kMapFarms) {
		Hud::_item_row(hud->_card("fbe9e7"_c, "ffccbc"_c), game.name, who + String(U"SHARED MAP · FULL"), Hud::col_crimson, { { "FULL", Hud::col_blue, Callable(), true } },
				Hud::_initial(game.name, "ffccbc"_c, "bf360c"_c, 80, false), true);
		return;
	}
	Hud::_item_row(hud->_card(), game.name, who + Hud::Own::mode_and_theme(game.mode, game.theme), Hud::col_bark, { join_action(hud, game.address) }, Hud::_initial(game.name, kLightIndigo, "283593"_c, 80, false), true);
}

// Joining by hand, when the game at the gateway wasn't joined automatically
void fill_friends_network(Hud *hud) {
	const Hotspot *link = Hotspot::instance;
	VBoxContainer *card = hud->_card(kPaleTeal, kLightTeal, 26);
	Hud::_text(card, vformat("CONNECTED TO %s", link->ssid), 30, Hud::col_forest);
	if (!link->gateway.is_empty())
		Hud::_item_row(card, "JOIN THE GAME", link->gateway, Hud::col_bark, { { "JOIN", Hud::col_blue, fn(hud, [hud] { hud->_net_act("join", Hotspot::instance->gateway); }) } });
	for (const FoundHost &game : Net::instance->found)
		if (game.address != link->gateway)
			Hud::_item_row(card, game.name, game.address, Hud::col_bark, { join_action(hud, game.address) }, nullptr, true);
}

void fill_network_choice(Hud *hud) {
	Hud::_text(hud->panel_body, "NO WI-FI? ONE PHONE MAKES A NETWORK, FRIENDS SCAN ITS CODE", 23, Hud::col_bark);
	hud->_me_card();

	VBoxContainer *host = hud->_card(kPaleTeal, kLightTeal, 26);
	Hud::_text(host, "I'LL HOST", 30, "00695c"_c);
	Hud::_text(host, "YOUR PHONE BECOMES THE WI-FI AND SHOWS A CODE", 22, kMoss);
	host->add_child(Hud::_btn({ "MAKE A NETWORK", Hud::col_green, hud->_refreshing([hud] {
		hud->_net_act("host");
		hud->pick["phone"] = true;
	}) }, 28, 88));
	hud->_or_line();

	const bool scans = Hotspot::instance->can_join();
	VBoxContainer *guest = hud->_card("e3f2fd"_c, "90caf9"_c, 26);
	Hud::_text(guest, "A FRIEND IS HOSTING", 30, "1565c0"_c);
	Hud::_text(guest, "SCAN THE CODE ON THEIR SCREEN WITH YOUR CAMERA", 22, "455a64"_c);
	guest->add_child(Hud::_btn({ "SCAN A CODE", Hud::col_blue, hud->_refreshing([] { Hotspot::instance->scan(); }), !scans }, 28, 88));
	if (!scans)
		Hud::_text(guest, "SCANNING NEEDS ANDROID 10 OR NEWER", 21, Hud::col_rust);
	Hud::_text(hud->_card("fffdf6"_c), "NO CAMERA? JOIN THE NETWORK FROM THE PHONE'S WI-FI SETTINGS, THEN USE SAME WI-FI", 21, Hud::col_brown);
}

} // namespace

void Hud::_fill_lobby() {
	const Net *net = Net::instance;
	_me_card();
	if (net->coop->test)
		CoopUI::rewards(this);
	VBoxContainer *card = _card("e8f5e9"_c, "a5d6a7"_c, 26);
	_text(card, "HOST A GAME", 30, col_forest);
	_text(card, "FRIENDS ON THIS WI-FI FIND YOU AND ASK TO JOIN", 22, kMoss);
	card->add_child(_btn({ "HOST A GAME", col_green, fn(this, [this] { _net_act("host"); }) }, 28, 88));

	_status_row("GAMES NEARBY", "SEARCHING...", col_green);
	if (net->found.empty())
		_text(panel_body, "NO GAMES YET. ASK A FRIEND TO HOST ON THIS WI-FI", 21, col_taupe, kCentred);
	for (const FoundHost &game : net->found)
		found_game_card(this, game);

	_status_row("NOT LISTED? JOIN BY ADDRESS");
	LineEdit *field = own->field_for(typed_address, "192.168.1.23", true);
	_button_row(field, "JOIN", col_blue, fn(field, [this, field] {
		const String address = Own::number_in(field->get_text());
		if (address.is_empty()) {
			field->call_deferred("edit"); // deferred, since Enter ends the typing after this handler
			return;
		}
		get_viewport()->gui_release_focus();
		_net_act("join", address);
	}));
}

void Hud::_fill_joining() {
	const Net *net = Net::instance;
	const FoundHost *game = Own::found_game(net->host_address);
	VBoxContainer *card = _card(kPaleIndigo, kLightIndigo, 26);
	_text(card, "JOINING", 21, col_indigo);
	_name_text(card, game ? game->name : net->host_address, 34, col_cocoa);
	if (game)
		_text(card, counted(U"%d PLAYER(S) · %s", game->members, _mode_title(game->mode)), 22, col_brown);

	const auto steps = std::span(kJoinSteps).subspan(Hotspot::instance->active() ? 0 : 1);
	const bool connecting = net->state == NetState::CONNECTING;
	const int count = int(steps.size()), current = count - (connecting ? 3 : 2);
	VBoxContainer *list = _card();
	for (int i = 0; i < count; i++)
		join_step(list, i, current, steps[i], connecting ? "CONNECTING..." : "WAITING FOR THE HOST TO ACCEPT YOU...");
	_action_row({ { "CANCEL", col_red, _refreshing([this] { own->back_to_lobby(); }) }, _close_action() });
}

void Hud::Own::back_to_lobby() {
	hud->handover_open = false;
	Net::instance->leave();
	Hotspot::instance->stop();
	Net::instance->set_finding(true);
}

void Hud::_fill_no_internet() {
	const Hotspot *link = Hotspot::instance;
	if (!link->error_text.is_empty())
		_error_box(link->error_text);
	if (link->state == HotspotState::SCANNING) {
		VBoxContainer *card = _card(kPaleIndigo, kLightIndigo, 26);
		_text(card, "SCANNING...", 30, col_indigo, kCentred);
		_text(card, "POINT THE CAMERA AT THE CODE ON YOUR FRIEND'S SCREEN", 22, col_brown, kCentred);
	} else if (link->state == HotspotState::JOINING) {
		VBoxContainer *card = _card(kPaleTeal, kLightTeal, 26);
		_text(card, vformat("JOINING %s...", link->ssid), 30, col_indigo);
		_text(card, "ANDROID ASKS TO CONNECT ONCE: TAP CONNECT", 22, col_brown);
	} else if (link->state == HotspotState::JOINED) {
		fill_friends_network(this);
	} else {
		return fill_network_choice(this);
	}
	_action_row({ { "CANCEL", col_red, _refreshing([] { Hotspot::instance->stop(); }) }, _close_action() });
}

// For a host: how friends get onto his phone's network
void Hud::_invite_card() {
	const Hotspot *link = Hotspot::instance;
	if (link->state == HotspotState::STARTING) {
		_text(_card(), "MAKING YOUR NETWORK...", 26, col_indigo, kCentred);
		return;
	}
	if (link->state != HotspotState::HOSTING) {
		if (!link->error_text.is_empty())
			_error_box(link->error_text);
		return;
	}
	VBoxContainer *card = _card(UI::white, col_sand, 26);
	HBoxContainer *header = UI::add(card, UI::row(4));
	_text(header, "INVITE FRIENDS", 28, col_teal);
	Button *toggle = UI::add(header, _flat_btn(code_hidden ? "SHOW CODE" : "HIDE CODE", col_bark, 21, Vector2(0, 62), col_wheat));
	toggle->connect("pressed", _refreshing([this] { code_hidden = !code_hidden; }));
	if (link->qr.is_valid() && !code_hidden)
		card->add_child(code_picture(link->qr));
	_text(card, "FRIENDS: FRIENDS > NO INTERNET > SCAN THIS CODE", 22, col_brown, kCentred);
	// One below the other: a friend who can't scan has to read all of them.
	_mini_card(card, link->ssid, "NETWORK", col_slate, true);
	_mini_card(card, link->password, "PASSWORD", col_slate, true);
}

} // namespace godot
