// The FRIENDS sheet during a game: who asks to join, who is here, and who hosts next.

#include "game/friends/avatar_view.h"
#include "game/friends/coop_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/ui.h"
#include "game/map/shared_map.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>

namespace godot {

namespace {

constexpr float kWidestName = 440; // beside the picture
constexpr int kSlowPingMs = 120, kBadPingMs = 300;

const Color kPaleOrange = "fff3e0"_c, kLightOrange = "ffb74d"_c;

std::vector<Hud::Swatch> plot_swatches() {
	const Net *net = Net::instance;
	const Hud::Swatch mine = { Hud::col_green, "YOU" };
	if (!net->is_shared_map())
		return { mine, { "a5d6a7"_c } };
	std::vector<Hud::Swatch> plots;
	const Dictionary owners = net->map_slots();
	for (int slot = 0; slot < kMapFarms; slot++) {
		const int owner = read_int(owners, slot, -1);
		plots.push_back(owner == net->my_id() ? mine : Hud::Swatch{ owner < 0 ? "c8e6c9"_c : Hud::player_color(owner).lightened(0.15f) });
	}
	return plots;
}

std::vector<String> session_lines() {
	const Net *net = Net::instance;
	if (!net->is_shared_map())
		return { Hud::_mode_title(net->mode) };
	std::vector<String> lines = { vformat(U"SHARED MAP · %d/%d FARMS", net->map_slots().size(), kMapFarms), read_text(SharedMap::theme_titles(), net->theme) };
	if (const int slot = net->slot_of(net->my_id()); slot >= 0)
		lines.push_back(vformat("YOU: PLOT %d", slot + 1));
	return lines;
}

Control *friend_heading(int peer) {
	const Net *net = Net::instance;
	const NetMember &member = net->member(peer);
	HBoxContainer *row = UI::row(18);
	UI::add(row, Hud::member_avatar(peer, 92))->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	VBoxContainer *lines = Hud::_lines(row, 4);
	lines->set_v_size_flags(Control::SIZE_SHRINK_CENTER);

	HFlowContainer *titles = UI::add(lines, memnew(HFlowContainer));
	titles->add_theme_constant_override("h_separation", 10);
	Hud::_cut_at(UI::add(titles, UI::raw_label(member.name, 31, Hud::col_cocoa)), 31, kWidestName);
	if (peer == kHostPeer)
		titles->add_child(Hud::_pill("HOST", Hud::col_gold, UI::white));
	if (member.badge > 0)
		titles->add_child(Hud::_pill("TEAM PLAYER", "e8f5e9"_c, Hud::col_forest));

	if (!net->is_ready(peer))
		Hud::_text(lines, Hud::ping_text(peer), 21, Hud::col_rust);
	else if (const String doing = member.visiting ? String("VISITING") : member.act; !doing.is_empty())
		Hud::_text(lines, doing, 21, Hud::col_bark);
	return row;
}

Control *friend_figures(int peer) {
	const Net *net = Net::instance;
	HBoxContainer *row = UI::row(10);
	Hud::_mini_card(row, "$" + Hud::money(net->member(peer).money), "MONEY", Hud::col_forest);
	Hud::_mini_card(row, vformat("%d%%", net->member(peer).progress), "FARM", Hud::col_cocoa);
	const int ping = net->ping_ms(peer);
	Hud::_mini_card(row, ping < 0 ? String("-") : itos(ping), "PING MS", ping < kSlowPingMs ? Hud::col_forest : ping < kBadPingMs ? Hud::col_orange : Hud::col_crimson);
	if (const int slot = net->slot_of(peer); slot >= 0)
		Hud::_mini_card(row, itos(slot + 1), "PLOT", Hud::col_indigo);
	return row;
}

void request_cards(Hud *hud) {
	for (const JoinRequest &request : Net::instance->pending) {
		const int peer = request.peer;
		const RowAction decline = { "NO", Hud::col_red, hud->_refreshing([peer] { Net::instance->decline_join(peer, "DECLINED"); }) };
		const RowAction accept = { "ACCEPT", Hud::col_green, hud->_refreshing([peer] { Net::instance->accept_join(peer); }) };
		Hud::_item_row(hud->_card(kPaleOrange, kLightOrange), request.name, "WANTS TO JOIN", Hud::col_rust, { decline, accept }, Hud::_initial(request.name, "f8bbd0"_c, "ad1457"_c, 72, true), true);
	}
}

void activity_page(Hud *hud) {
	if (Net::instance->feed.empty()) {
		Hud::_text(hud->panel_body, "NOTHING HAPPENED YET", 22, Hud::col_taupe, HORIZONTAL_ALIGNMENT_CENTER);
		return;
	}
	VBoxContainer *card = hud->_card();
	for (const String &line : Net::instance->feed)
		Hud::_text(card, line, 22, Hud::col_steel)->set_text_direction(Control::TEXT_DIRECTION_INHERITED); // not that of the name in front
}

RowAction meet_action(Hud *hud, int peer) {
	const auto outside = [hud](std::function<void()> action) {
		return fn(hud, [hud, action] {
			hud->close_panel();
			action();
		});
	};
	const bool ready = Net::instance->is_ready(peer);
	if (!Net::instance->is_shared_map())
		return { "VISIT", Hud::col_teal, outside([peer] { Net::instance->visit(peer); }), !ready || hud->visiting };
	if (hud->own->followed_peer() == peer)
		return { "STOP FOLLOWING", Hud::col_red, outside([hud] { hud->world->set_following(false); }) };
	return { "FOLLOW", Hud::col_teal, outside([hud, peer] { hud->world->follow_friend(peer); }), !ready || !hud->world || !hud->world->has_ghost(peer) };
}

} // namespace

void Hud::_fill_in_game() {
	const Net *net = Net::instance;
	const bool hosting = net->is_host();
	if (hosting)
		request_cards(this);
	handover_open &= hosting; // another may have taken over since
	if (handover_open)
		return _fill_handover();
	if (hosting)
		_invite_card();
	else if (net->state == NetState::RECONNECTING)
		_text(_card(kPaleOrange, kLightOrange), "RECONNECTING...", 30, col_rust, HORIZONTAL_ALIGNMENT_CENTER);
	_session_card(hosting);

	_seg({ { vformat("PLAYERS %d", int(net->room().size())), "players" }, { "REWARDS", "rewards" }, { "ACTIVITY", "activity" } }, game_tab, [this](const String &tab) {
		game_tab = tab;
		refresh_panel();
	}, col_indigo);
	if (game_tab == "rewards")
		own->fill_in_card([this] { CoopUI::rewards(this); });
	else if (game_tab == "activity")
		activity_page(this);
	else
		_players_page();
	_action_row({ { hosting ? "STOP HOSTING" : "LEAVE GAME", col_red, fn(this, [this] { ask_leave(); }) }, _close_action() });
}

void Hud::_session_card(bool hosting) {
	HBoxContainer *row = UI::add(_card(), UI::row(20));
	UI::add(row, _swatch_grid(2, plot_swatches(), 104, 48))->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	VBoxContainer *lines = _lines(row, 2);
	lines->set_alignment(BoxContainer::ALIGNMENT_CENTER);
	for (const String &line : session_lines()) {
		const bool first = lines->get_child_count() == 0;
		_text(lines, line, first ? 28 : 22, first ? col_cocoa : col_bark);
	}
	if (hosting)
		_text(lines, vformat(U"YOU ARE HOSTING · ADDRESS: %s", Net::local_ip()), 20, col_taupe);
}

void Hud::_players_page() {
	const std::vector<int> room = Net::instance->room();
	for (const int peer : room)
		_friend_card(peer);
	if (room.empty()) {
		const char *hint = Hotspot::instance->active() ? "NO FRIENDS YET. THEY SCAN YOUR CODE TO JOIN" : "NO FRIENDS YET. THEY CAN FIND YOU IN FRIENDS > GAMES NEARBY";
		_text(panel_body, hint, 21, col_taupe, HORIZONTAL_ALIGNMENT_CENTER);
	}
	_me_card();
}

void Hud::_friend_card(int peer) {
	VBoxContainer *card = _card();
	card->add_child(friend_heading(peer));
	if (Net::instance->is_ready(peer))
		card->add_child(friend_figures(peer));

	const Callable trade = _refreshing([this, peer] {
		trade_peer = peer;
		trade_kind = String();
	});
	HBoxContainer *buttons = UI::add(card, UI::row(14));
	buttons->add_child(_btn(meet_action(this, peer), 26, 80));
	buttons->add_child(_btn({ "TRADE", col_orange, trade, !Net::instance->can_reach(peer) }, 26, 80));
}

std::vector<int> Hud::_handover_peers() {
	const Net *net = Net::instance;
	std::vector<int> peers = net->room();
	std::erase_if(peers, [net](int peer) { return !net->is_ready(peer) || net->member(peer).ip.is_empty(); });
	return peers;
}

void Hud::_fill_handover() {
	_body_text("CHOOSE THE NEW HOST", col_indigo, 30);
	_body_text("EVERYONE MOVES TO THEIR GAME, NOTHING IS LOST", col_steel, 21);
	const std::vector<int> peers = _handover_peers();
	for (const int peer : peers) {
		const bool best = peer == peers.front();
		const Callable make_host = _refreshing([this, peer] {
			handover_open = false;
			if (const String refusal = Net::instance->hand_over(peer, false); !refusal.is_empty())
				toast(refusal, REFUSAL);
		});
		_name_row(Net::instance->name_of(peer), best ? vformat(U"BEST CHOICE · %s", ping_text(peer)) : ping_text(peer), best ? col_forest : col_bark,
				{ "MAKE HOST", best ? col_green : col_blue, make_host });
	}
	_list_row("END THE GAME FOR ALL", String(), col_bark, { { "END", col_red, fn(this, [this] { own->confirm_leaving(); }) } });
	_list_row("BACK", String(), col_bark, { { "BACK", col_brown, _refreshing([this] { handover_open = false; }) } });
}

} // namespace godot
