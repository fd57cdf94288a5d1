// Starting and ending a session, and the farm that it is played on.

#include "game/friends/avatars.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/net/net_harness.h"
#include "game/net/voice_chat.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <utility>

namespace godot {

namespace {

constexpr int kGamePort = 47820;
constexpr int kMostAtTheDoor = 24; // linked, but not in the game: some of them are members whose old link hasn't been dropped yet
constexpr int kChannels = 4;
constexpr float kConnectWait_s = 8;
constexpr double kParting_s = 0.5;
constexpr int kLastParting_ms = 100;

struct RemoteMethod {
	const char *name;
	MultiplayerAPI::RPCMode callers;
	MultiplayerPeer::TransferMode transfer;
	int channel;
};
// clang-format off
constexpr RemoteMethod kRemoteMethods[] = {
	{ "_m",   MultiplayerAPI::RPC_MODE_ANY_PEER,  MultiplayerPeer::TRANSFER_MODE_RELIABLE,           0 },
	{ "_pos", MultiplayerAPI::RPC_MODE_ANY_PEER,  MultiplayerPeer::TRANSFER_MODE_UNRELIABLE_ORDERED, 1 },
	{ "_pi",  MultiplayerAPI::RPC_MODE_ANY_PEER,  MultiplayerPeer::TRANSFER_MODE_UNRELIABLE,         2 },
	{ "_po",  MultiplayerAPI::RPC_MODE_ANY_PEER,  MultiplayerPeer::TRANSFER_MODE_UNRELIABLE,         2 },
	{ "_lat", MultiplayerAPI::RPC_MODE_AUTHORITY, MultiplayerPeer::TRANSFER_MODE_UNRELIABLE,         2 },
	{ "_vo",  MultiplayerAPI::RPC_MODE_ANY_PEER,  MultiplayerPeer::TRANSFER_MODE_UNRELIABLE,         3 },
};
// clang-format on

template <class T>
T *new_child(Node *parent, const char *name) {
	T *child = memnew(T);
	child->set_name(name);
	parent->add_child(child);
	return child;
}

} // namespace

// ---- The launch

void Net::_ready() {
	set_process_mode(PROCESS_MODE_ALWAYS);
	for (const RemoteMethod &method : kRemoteMethods)
		rpc_config(method.name, dictionary_of({ { "rpc_mode", int(method.callers) }, { "transfer_mode", int(method.transfer) }, { "call_local", false }, { "channel", method.channel } }));

	const Ref<MultiplayerAPI> api = get_multiplayer();
	api->connect("peer_connected", callable_mp(this, &Net::_on_peer_connected));
	api->connect("peer_disconnected", callable_mp(this, &Net::_on_peer_disconnected));
	api->connect("connected_to_server", callable_mp(this, &Net::_on_connected));
	api->connect("connection_failed", callable_mp(this, &Net::_on_connect_failed));
	api->connect("server_disconnected", callable_mp(this, &Net::_on_server_disconnected));

	voice = new_child<VoiceChat>(this, "Voice");
	coop = new_child<FarmCoop>(this, "Coop");
	_read_switches();
}

void Net::_read_switches() {
	const Switches words = Save::switches();
	if (const auto name = words.last("--name="))
		Save::instance->name = *name;
	switches.net = words.last("--net=").value_or("");
	switches.test_role = words.last("--nettest=").value_or("");
	switches.auto_accept = words.has("--autoaccept");
	switches.auto_trade = words.has("--autotrade");
	switches.voice_test = words.has("--voicetest");

	if (words.has("--avtest"))
		Avatars::make_test_photo();
	if (words.has("--voicebench"))
		UtilityFunctions::print("VOICE bench ", voice->bench());
	if (switches.test_role == "client" && Avatars::override_key().is_empty())
		Avatars::make_test_photo();
	if (switches.voice_test || !switches.test_role.is_empty())
		harness = std::make_unique<NetHarness>(*this);
}

// ---- The farm

void Net::set_world(World *w) {
	world.set(w);
	TradeHome::remember(w);
	coop->apply_unlocks(w);
	for (const JoinRequest &request : std::vector(pending)) // the questions went with the last farm's HUD, or there was none to ask them
		emit_signal("join_requested", request.peer, request.name);
	for (const IncomingOffer &offer : std::vector(trades.received))
		_tell_offer(offer);
	if (!w->visiting) {
		_land_lost_ships();
		if (!after_reload.is_null()) {
			std::exchange(after_reload, Callable()).call_deferred();
			return;
		}
		if (!std::exchange(rejoin_offered, true))
			_launch_rejoin();
	}
	if (!std::exchange(net_switch_done, true))
		_run_net_switch();
}

void Net::_run_net_switch() {
	const String word = switches.net;
	if (word == "host")
		host("", mode_sep(), "");
	else if (const auto map = Switches::value_in(word, "hostmap"))
		host("", mode_map(), map->trim_prefix(":"));
	else if (const auto address = Switches::value_in(word, "join:"))
		join(*address);
	else if (word == "find")
		set_finding(true);
}

// `then` runs when that farm has been built.
void Net::play_farm(int slot, const Callable &then) {
	Save *save = Save::instance;
	if (slot < 0 || slot >= save->farms.size() || save->visiting)
		return;
	if (slot == save->active) {
		then.call();
		return;
	}
	World *shown = world.get();
	if (shown) {
		shown->save_now();
		shown->close(); // or it would save itself into the other slot
	}
	save->switch_farm(slot);
	UtilityFunctions::print("NET playing farm ", save->farm_id(slot), " (", read_text(as_dictionary(save->farms[slot]), "name"), ")");
	if (!shown) {
		then.call();
		return;
	}
	after_reload = then;
	shown->emit_signal("go_reload");
}

// ---- Starting

void Net::begin(const String &kind, const String &address, const String &p_mode, const String &p_theme) {
	const String error = kind == "host" ? host("", p_mode, p_theme) : join(address);
	if (!error.is_empty())
		_note(error);
	const World *shown = world.get();
	if (!shown || !shown->hud)
		return;
	if (shown->hud->friends_open())
		shown->hud->refresh_panel();
	else
		shown->hud->show_friends();
}

String Net::host(const String &p_session_id, const String &p_mode, const String &p_theme) {
	// Copies: a caller may have passed what leaving clears.
	const String id = p_session_id, wanted_mode = p_mode, wanted_theme = p_theme;
	leave();
	if (!_start_server())
		return error_text;

	_set_game(wanted_mode, wanted_theme);
	session_id = id.is_empty() ? vformat("%08x", UtilityFunctions::randi()) : id;
	ties.key = Ties::new_key();
	ties.tickets = true;
	own_id = kHostPeer;
	const String token = Save::instance->net_token();
	members.add(kHostPeer, token, 0).slot = mode == mode_map() ? 0 : -1;
	_update_self();
	door.know(token);
	UtilityFunctions::print("NET hosting ", host_address, " session ", session_id, " mode ", mode, " theme ", theme);
	_write_last();
	_publish_slots();
	_changed();
	return "";
}

bool Net::_start_server() {
	if (parting.is_valid())
		OS::get_singleton()->delay_msec(kLastParting_ms); // that link may still hold the port, and have messages to deliver
	_end_parting();
	Ref<ENetMultiplayerPeer> server;
	server.instantiate();
	if (server->create_server(kGamePort, kMostPlayers - 1 + kMostAtTheDoor, kChannels, 0, 0) != OK) {
		UtilityFunctions::print("NET can't open port ", kGamePort, ": another copy of the game may host here");
		error_text = "COULD NOT START THE GAME";
		_changed();
		return false;
	}
	get_multiplayer()->set_multiplayer_peer(server);
	state = NetState::HOSTING;
	error_text = "";
	pending.clear();
	door.accepted.clear();
	door.passers_by.clear();
	door.grace.clear();
	door.byes.clear();
	host_address = local_ip();
	host_name = Save::instance->name;
	_open_beacon();
	return true;
}

String Net::join(const String &address) {
	const String target = address.strip_edges();
	leave();
	if (!_connect(target)) {
		_fail("COULD NOT CONNECT");
		return error_text;
	}
	state = NetState::CONNECTING;
	error_text = "";
	clock.connect_s = kConnectWait_s;
	host_address = target;
	UtilityFunctions::print("NET joining ", target);
	_changed();
	return "";
}

bool Net::_connect(const String &address) {
	Ref<ENetMultiplayerPeer> client;
	client.instantiate();
	if (client->create_client(address, kGamePort, kChannels, 0, 0, 0) != OK)
		return false;
	get_multiplayer()->set_multiplayer_peer(client);
	return true;
}

// ---- Ending

void Net::leave() {
	if (state == NetState::JOINED)
		_send(kHostPeer, "bye", Dictionary());
	else if (is_host())
		send_all("bye", Dictionary());
	const bool ran = state != NetState::OFF, sought_host = state == NetState::RECONNECTING;
	_reset();
	if (sought_host)
		set_finding(false);
	if (ran)
		Save::instance->write_file();
}

void Net::_fail(const String &why) {
	UtilityFunctions::print("NET failed: ", why);
	error_text = why;
	leave();
}

// The found hosts, the finder, the feed, the error text and the bans stay.
void Net::_reset() {
	_reset_trades(); // while the link is up: the others must hear that my offers are off
	_close_peer(true);
	const bool ran = std::exchange(state, NetState::OFF) != NetState::OFF;
	own_id = 0;
	members.clear();
	pending.clear();
	last_heard.clear();
	holds.clear();
	door.accepted.clear();
	door.grace.clear();
	door.known.clear();
	door.seen.clear();
	door.declined.clear();
	door.muted.clear();
	ties = {};
	successor = 0;
	successor_address = "";
	reconnect = {};
	session_id = "";
	_reset_talk();
	voice->reset();
	coop->leave_team();
	_set_game(mode_sep(), "");
	_publish_slots();
	if (ran)
		_forget_last();
	emit_signal("chat_changed");
	_changed();
}

// A copy that reads the end of a link in the same frame as the last messages never handles those. So after them the link
// stays open for a moment.
void Net::_close_peer(bool flush) {
	const Ref<ENetMultiplayerPeer> enet = _enet();
	if (enet.is_valid() && flush) {
		_flush();
		_end_parting();
		parting = enet;
		after(this, kParting_s, [this, enet] {
			if (parting == enet)
				_end_parting();
		});
	} else if (enet.is_valid()) {
		enet->close();
	}
	get_multiplayer()->set_multiplayer_peer(Ref<MultiplayerPeer>());
	_close_beacon();
}

void Net::_poll_parting() {
	if (parting.is_valid() && parting->get_connection_status() != MultiplayerPeer::CONNECTION_DISCONNECTED)
		parting->poll();
}

void Net::_end_parting() {
	if (parting.is_valid())
		parting->close();
	parting.unref();
}

// The program ends, and no frame follows. A host says no farewell: his friends go on without him.
void Net::_end_run() {
	if (state == NetState::JOINED)
		_send(kHostPeer, "bye", Dictionary());
	_flush();
	if (state == NetState::JOINED || parting.is_valid())
		OS::get_singleton()->delay_msec(kLastParting_ms);
	_end_parting();
	_close_peer(false);
}

} // namespace godot
