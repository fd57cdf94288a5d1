// What the HUD makes of the session's news: questions, toasts, and a FRIENDS sheet that keeps up.

#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/ui.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr float kCheckEvery_s = 2;
constexpr int kPingStepMs = 20; // a smaller change is no reason to rebuild the page
constexpr char kJoinKey[] = "join_";
constexpr char kOfferKey[] = "offer_"; // the sender chooses what follows, and must not hit another question's key

// True if a question no longer makes sense: the player whom it is about has left, the session is over, or another one has
// begun.
bool is_void(const String &key) {
	const Net *net = Net::instance;
	if (key.begins_with(kJoinKey))
		return std::ranges::count(net->pending, int(key.trim_prefix(kJoinKey).to_int()), &JoinRequest::peer) == 0;
	for (const char *about_member : { "fol_", "kick_" })
		if (key.begins_with(about_member))
			return net->peer_by_token(key.trim_prefix(about_member)) == 0;
	if (key == "rejoin")
		return net->state != NetState::OFF;
	return key == "leave" && !net->in_session();
}

} // namespace

void Hud::_net_ui() {
	own->build_prompt_box();
	Net *net = Net::instance;
	net->connect("note", callable_mp(this, &Hud::_on_note));
	net->connect("urgent", callable_mp(this, &Hud::toast_now).bind(int(GOOD)));
	net->connect("changed", callable_mp(this, &Hud::_on_net_changed));
	Hotspot::instance->connect("changed", callable_mp(this, &Hud::_on_hotspot));
	net->connect("join_requested", callable_mp(this, &Hud::_ask_join));
	net->connect("offer_received", callable_mp(this, &Hud::_ask_offer));
	net->connect("offer_closed", own->text_handler([this](const String &id) { _close_prompt(kOfferKey + id); }));
	net->connect("rekeyed", callable_mp(this, &Hud::_on_rekeyed));

	_build_room();
	team_ui = memnew(TeamUI);
	team_ui->hud = this;
	add_child(team_ui);
	_layout_side();
}

void Hud::_ask_join(int peer, const String &who) {
	const String key = kJoinKey + itos(peer), question = vformat("%s WANTS TO JOIN YOUR GAME", who);
	if (has_prompt(key)) { // a card that is rebuilt with each request could hardly be read, or tapped
		own->reword_prompt(key, question);
		return;
	}
	const bool sheet_asks_too = friends_open() && trade_peer == 0;
	_prompt(key, question, "ACCEPT", "DECLINE",
			fn(this, [peer] { Net::instance->accept_join(peer); }),
			fn(this, [peer] { Net::instance->decline_join(peer, "DECLINED"); }),
			{ .icon = UI::icon("friends"), .automatic = false, .announced = !sheet_asks_too });
}

void Hud::_ask_offer(const Dictionary &offer) {
	const Deal deal = Deal::from_record(offer);
	const String question = vformat(deal.buys() ? "%s WANTS TO BUY %s FROM YOU FOR $%d" : "%s OFFERS YOU %s FOR $%d", read_text(offer, "who"), Net::gift_text(deal.kind, deal.n), deal.price);
	const auto accept = [this, id = deal.id] {
		if (const String refusal = Net::instance->answer_offer(id, true); !refusal.is_empty())
			toast(refusal, REFUSAL);
	};
	_prompt(kOfferKey + deal.id, question, "ACCEPT", "NO", fn(this, accept), fn(this, [id = deal.id] { Net::instance->answer_offer(id, false); }),
			{ .icon = animal_icon(deal.kind), .sub = vformat("FAIR PRICE ABOUT $%d", fair_price(deal.kind, deal.n)), .announced = true });
}

void Hud::_on_rekeyed(const Dictionary &map) {
	if (auto *sheet = open_page<Own::MemberPage>())
		sheet->peer = rekeyed(sheet->peer, map);
	trade_peer = rekeyed(trade_peer, map);
	room_sig = String();
}

void Hud::_on_net_changed() {
	if (friends_open() && _friends_changed())
		request_refresh();
	_fill_room();
	for (size_t i = prompts.size(); i-- > 0;)
		if (const String key = prompts[i].key; is_void(key))
			_close_prompt(key);
}

// On a friend's network his game is joined automatically, once.
void Hud::_on_hotspot() {
	const Hotspot *link = Hotspot::instance;
	if (link->state == HotspotState::IDLE)
		last_gateway = String();
	const bool arrived = link->state == HotspotState::JOINED && !link->gateway.is_empty() && link->gateway != last_gateway && Net::instance->state == NetState::OFF && pick.is_empty();
	const bool busy = typing() || !(panel_closed() || friends_open());
	if (arrived && busy)
		after(this, 1, [this] { _on_hotspot(); });
	if (arrived && !busy) {
		last_gateway = link->gateway;
		if (!friends_open()) {
			UI::hold_taps(panel_layer);
			show_friends();
		}
		_net_act("join", last_gateway);
	} else if (friends_open()) {
		request_refresh();
	}
}

void Hud::_tick_friends(float delta) {
	auto *sheet = open_page<Own::FriendsPage>();
	if (!sheet)
		return;
	const bool alone = Net::instance->state == NetState::OFF;
	if (std::exchange(sheet->finder_rests, !alone) && alone) // the attempt failed, or the game is over
		Net::instance->set_finding(true);

	sheet->checked_s += delta;
	if (sheet->checked_s < kCheckEvery_s)
		return;
	sheet->checked_s = 0;
	if (_friends_changed())
		request_refresh();
}

bool Hud::_friends_changed() {
	if (trade_peer != 0 || handover_open || game_tab == "rewards")
		return true;
	const String now = own->friends_signature();
	return std::exchange(open_page<Own::FriendsPage>()->sig, now) != now;
}

// Everything on the other pages that may change without a press
String Hud::Own::friends_signature() const {
	const Net *net = Net::instance;
	const Hotspot *link = Hotspot::instance;
	String text = vformat("%d|%d|%s|%s|%s|%s|%d|%d|%s", int(net->state), int(link->state), link->error_text, net->error_text, link->gateway, hud->game_tab,
			followed_peer(), int(net->feed.size()), net->feed.empty() ? String() : net->feed.front()); // a full feed can't grow
	for (const JoinRequest &request : net->pending)
		text += vformat("|%d", request.peer);
	for (const FoundHost &game : net->found)
		text += vformat("|%s:%d:%s", game.address, game.members, game.name);
	for (const int peer : net->room()) {
		const NetMember &member = net->member(peer);
		const int ping = net->ping_ms(peer);
		text += vformat("|%d:%s:%d:%d:%s:%s:%s:%d:%s:%s", peer, member.name, member.money, member.progress, member.act, member.visiting,
				net->is_ready(peer), ping < 0 ? -1 : ping / kPingStepMs, member.avatar, hud->world && hud->world->has_ghost(peer));
	}
	return text;
}

int Hud::Own::followed_peer() const {
	return hud->world && hud->world->following ? hud->world->follow_peer : 0;
}

} // namespace godot
