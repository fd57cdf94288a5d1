#include "game/net/net_harness.h"

#include "game/friends/avatars.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/stations/pile.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <iterator>

namespace godot {

namespace {

constexpr float kTalkFrom_s = 58, kTalkUntil_s = 65, kHandOverAt_s = 60;

template <class... Parts>
void say(const Parts &...parts) {
	UtilityFunctions::print("NETTEST ", parts...);
}

double in_tenths(double metres) {
	return Math::snapped(metres, 0.1);
}

int home_eggs() {
	return TradeHome::home_count("egg");
}

} // namespace

void Net::test_log(const String &text) const {
	if (!switches.test_role.is_empty())
		say(text);
}

int Net::test_replies() const {
	return int(std::ranges::count_if(chat.lines, [](const ChatLine &line) { return line.text.begins_with("NETTEST REPLY"); }));
}

void NetHarness::tick(float dt) {
	const String &role = net.switches.test_role;
	if (net.switches.voice_test && role != "client")
		_voice_test(dt);
	if (role == "handover")
		_handover_test(dt);
	else if (role == "client")
		_client_test(dt);
}

int NetHarness::_first_ready_member() const {
	for (int peer : net.room())
		if (net.is_ready(peer))
			return peer;
	return 0;
}

int NetHarness::_lines() const {
	return int(net.chat.lines.size());
}

// ---- The others

void NetHarness::_voice_test(float dt) {
	if (!net.online() || voice == Voice::DONE || !_first_ready_member())
		return;
	voice_timer_s += dt;
	if (voice == Voice::WAITING && voice_timer_s >= kTalkFrom_s) {
		voice = Voice::TALKING;
		_start_talking();
	} else if (voice == Voice::TALKING && voice_timer_s >= kTalkUntil_s) {
		voice = Voice::DONE;
		_stop_talking();
	}
}

void NetHarness::_start_talking() {
	net.voice->test_start();
	say("voice talking capturing=", net.voice->mic_on());
}

void NetHarness::_stop_talking() {
	say("voice ", net.voice->test_stop());
}

void NetHarness::_handover_test(float dt) {
	const int heir = net.is_host() && step == 0 ? _first_ready_member() : 0;
	if (!heir)
		return;
	timer_s += dt;
	if (timer_s < kHandOverAt_s)
		return;
	step = 1;
	say("handover -> ", net.name_of(heir), " '", net.hand_over(heir, true), "'");
}

// ---- The client

void NetHarness::_client_test(float dt) {
	static constexpr struct {
		float at_s; // after the first join
		void (NetHarness::*run)(World &);
	} kSteps[] = {
		// clang-format off
		{  2, &NetHarness::_greet },
		{  4, &NetHarness::_open_card },
		{  6, &NetHarness::_buy_at_home },
		{ 10, &NetHarness::_visit_host },
		{ 18, &NetHarness::_walk },
		{ 21, &NetHarness::_follow },
		{ 25, &NetHarness::_stop_following },
		{ 26, &NetHarness::_buy_on_the_visit },
		{ 32, &NetHarness::_go_home },
		{ 40, &NetHarness::_count_at_home },
		{ 42, &NetHarness::_drop_link },
		{ 52, &NetHarness::_look_after_drop },
		{ 56, &NetHarness::_chat_again },
		{ kTalkFrom_s, &NetHarness::_count_replies },
		{ kTalkUntil_s, &NetHarness::_end_voice },
		{ 67, &NetHarness::_finish },
		// clang-format on
	};
	World *farm = net.world.get();
	if (!farm || (step == 0 && net.state != NetState::JOINED))
		return;
	timer_s += dt;
	if (step < std::size(kSteps) && timer_s >= kSteps[step].at_s)
		(this->*kSteps[step++].run)(*farm);
}

void NetHarness::_greet(World &farm) {
	Hud &hud = *farm.hud;
	hud._tick_room(1);
	say("strip members=", int(net.room().size()), " chips=", hud.room_box->get_child_count(), " visible=", hud.room_box->is_visible(),
			" host_live=", net.is_ready(kHostPeer), " ping=", net.ping_ms(kHostPeer));
	const String said = net.send_chat("NETTEST HELLO", "", "");
	const String preset = net.send_chat("", "help", "");
	say("chat button visible=", hud.team_ui->bar->is_visible(), " say -> '", said, "' preset -> '", preset, "' lines=", _lines());
}

void NetHarness::_open_card(World &farm) {
	farm.hud->_show_feed(kHostPeer);
	say("card open peer=1 trade_block='", net.reach_error(kHostPeer), "'");
	say("chat reply ok=", net.test_replies() > 0, " lines=", _lines(), " unread=", net.chat.team_unread);
}

void NetHarness::_buy_at_home(World &farm) {
	farm.hud->close_panel();
	const String key = net.avatar_of(kHostPeer), hash = Avatars::hash_of(key);
	say("avatar mine=", Avatars::my_key(), " host=", key, " host_pic=", Avatars::texture(key).is_valid(), " host_photo_here=", hash.is_empty() || Avatars::has_photo(hash));
	say("home money=", TradeHome::home_money(), " egg=", home_eggs());
	const String refusal = net.send_offer(kHostPeer, "buy", "egg", 4, 40);
	say("buy egg at home -> '", refusal, "' money=", TradeHome::home_money());
}

void NetHarness::_visit_host(World &) {
	say("visit host");
	net.visit(kHostPeer);
}

void NetHarness::_walk(World &farm) {
	say("visiting=", World::visited_peer, " ghost=", farm.has_ghost(World::visited_peer), " follow=", farm.following);
	walked_from = farm.player->get_global_position();
	World::forced_move = Vector2(1, 0);
}

void NetHarness::_follow(World &farm) {
	World::forced_move.reset();
	say("free walk moved=", in_tenths(farm.player->get_global_position().distance_to(walked_from)));
	farm.set_following(true);
}

void NetHarness::_stop_following(World &farm) {
	say("follow on cam_to_friend=", in_tenths(farm.follow_distance()));
	farm.set_following(false);
	say("follow off follow=", farm.following);
}

void NetHarness::_buy_on_the_visit(World &farm) {
	farm.hud->open_trade(kHostPeer);
	say("trade while visiting block='", net.reach_error(kHostPeer), "' money=", TradeHome::home_money());
	const String refusal = net.send_offer(kHostPeer, "buy", "egg", 3, 30);
	say("buy egg while visiting -> '", refusal, "' money=", TradeHome::home_money());
}

void NetHarness::_go_home(World &farm) {
	farm.hud->close_panel();
	say("after visit trade money=", TradeHome::home_money(), " egg=", home_eggs(), " trade_in=", read_dictionary(Save::instance->farm_state(), "trade_in"));
	if (World::visited_peer != 0)
		farm.leave_visit();
}

void NetHarness::_count_at_home(World &farm) {
	say("back home visiting=", World::visited_peer, " money=", TradeHome::home_money(), " egg=", home_eggs(), " box=", farm.trade_pile ? farm.trade_pile->count() : 0);
}

void NetHarness::_drop_link(World &) {
	say("drop link");
	net._close_peer(false);
	net.state = NetState::JOINED;
	net._lost_host(false);
}

void NetHarness::_look_after_drop(World &) {
	say("after drop state=", int(net.state), " (4=JOINED) members=", net.members.size(), " me=", net.my_id(), " ping=", net.ping_ms(kHostPeer));
	say("chat after reconnect lines=", _lines(), " history_from_host=", net.chat_histories);
}

void NetHarness::_chat_again(World &farm) {
	say("say after reconnect -> '", net.send_chat("NETTEST AFTER RECONNECT", "", ""), "'");
	farm.hud->team_ui->show_chat("");
	say("chat panel lines=", farm.hud->team_ui->shown_lines(), " unread=", net.chat.team_unread);
}

void NetHarness::_count_replies(World &farm) {
	farm.hud->close_panel();
	say("chat replies=", net.test_replies(), " lines=", _lines());
	if (net.switches.voice_test)
		_start_talking();
}

void NetHarness::_end_voice(World &) {
	if (net.switches.voice_test)
		_stop_talking();
}

void NetHarness::_finish(World &) {
	say("done");
}

} // namespace godot
