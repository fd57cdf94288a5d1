#include "support/made_up_peer.h"

#include "game/net/net.h"
#include "game/net/position_record.h"
#include "scene/frame.h"

#include <godot_cpp/classes/e_net_connection.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

constexpr int kPort = 47820, kChannels = 4;

std::vector<MadeUpPeer *> everybody;

Dictionary with(Dictionary usual, FarmPlay::Entries other) {
	usual.merge(dictionary_of(other), true);
	return usual;
}

} // namespace

MadeUpPeer::MadeUpPeer(const String &p_name) : name(p_name), token("token" + p_name) {
	static bool is_hooked = false;
	if (!std::exchange(is_hooked, true))
		frame_hooks().input.push_back(read_all);
	everybody.push_back(this);
	link.instantiate();
}

MadeUpPeer::~MadeUpPeer() {
	std::erase(everybody, this);
}

void MadeUpPeer::connect(int wanted_id) {
	close();
	link->_wanted_id = wanted_id;
	EXPECT_EQ(link->create_client("127.0.0.1", kPort, kChannels), OK);
}

void MadeUpPeer::host() {
	close();
	EXPECT_EQ(link->create_server(kPort, 1, kChannels), OK);
}

// --- sending ---

void MadeUpPeer::callv(const String &method, const Array &arguments) {
	send_bytes(wire::write_call({ "/root/Net", method, arguments }));
}

void MadeUpPeer::send_bytes(const PackedByteArray &packet) {
	if (link->_send(game_id, MultiplayerPeer::TRANSFER_MODE_RELIABLE, 0, packet) == OK)
		link->get_host()->flush();
}

void MadeUpPeer::ask_to_join(Entries other) {
	send("join_req", with(dictionary_of({ { "n", name }, { "proto", kProtocol }, { "tok", token }, { "sess", "" }, { "re", false }, { "ip", "" } }), other));
}

void MadeUpPeer::tell_status(Entries other) {
	const Dictionary usual = dictionary_of({ { "id", id() }, { "n", name }, { "m", 1000 }, { "p", 10 }, { "v", false }, { "vp", 0 }, { "o", "farmer" },
			{ "c", "" }, { "cap", 6 }, { "av", "" }, { "ac", true } });
	send("st", with(usual, other));
}

void MadeUpPeer::stand_at(float x, float z, int viewed_farm) {
	PositionRecord record;
	record.peer = id();
	record.sample.x = x;
	record.sample.z = z;
	record.viewed_farm = viewed_farm;
	PackedByteArray packet;
	record.append_to(packet);
	call("_pos", packet);
}

// --- receiving ---

void MadeUpPeer::read_all(SceneTree *) {
	for (MadeUpPeer *peer : everybody)
		peer->read();
}

void MadeUpPeer::read() {
	link->_exchange();
	for (MultiplayerPeer::Event event; link->_next(event);) {
		if (event.kind == MultiplayerPeer::Event::CAME)
			game_id = event.peer;
		const std::optional<wire::Call> got = wire::read_call(event.bytes);
		if (!got)
			continue;
		calls.push_back(*got);
		if (got->method == "_pi" && !is_silent)
			callv("_po", got->arguments);
	}
	const uint64_t now_ms = Time::get_singleton()->get_ticks_msec();
	if (is_silent || now_ms < ping_at_ms)
		return;
	ping_at_ms = now_ms + 1000;
	call("_pi", int64_t(now_ms));
}

std::vector<Array> MadeUpPeer::calls_of(const String &method) const {
	std::vector<Array> found;
	for (const wire::Call &one : calls)
		if (one.method == method)
			found.push_back(one.arguments);
	return found;
}

std::vector<Dictionary> MadeUpPeer::messages(const String &type) const {
	std::vector<Dictionary> found;
	for (const Array &arguments : calls_of("_m"))
		if (String(arguments[0]) == type)
			found.push_back(arguments[1]);
	return found;
}

Dictionary MadeUpPeer::last(const String &type) const {
	const std::vector<Dictionary> found = messages(type);
	EXPECT_FALSE(found.empty()) << text(name) << " got no \"" << text(type) << "\"";
	return found.empty() ? Dictionary() : found.back();
}

// --- the game among them ---

void CompanyPlay::TearDown() {
	peers.clear();
	FarmPlay::TearDown();
}

MadeUpPeer &CompanyPlay::peer(const String &name) {
	for (MadeUpPeer &one : peers)
		if (one.name == name)
			return one;
	return peers.emplace_back(name);
}

void CompanyPlay::host_with(const std::vector<String> &names, const String &mode, const String &theme) {
	if (!Net::instance)
		play({ "--name=Me" });
	ASSERT_EQ(text(Net::instance->host("", mode, theme)), "");
	for (const String &name : names)
		bring_in(name);
}

MadeUpPeer &CompanyPlay::stranger(const String &name, int wanted_id) {
	MadeUpPeer &guest = peer(name);
	guest.connect(wanted_id);
	EXPECT_TRUE(wait_until([&] { return guest.is_connected(); }, 5)) << text(name) << " finds no host";
	frame(frame_s);
	return guest;
}

MadeUpPeer &CompanyPlay::bring_in(const String &name, Entries status, int wanted_id) {
	MadeUpPeer &guest = stranger(name, wanted_id);
	guest.forget();
	guest.ask_to_join();
	frame(frame_s);
	Net::instance->accept_join(guest.id());
	EXPECT_TRUE(wait_until([&] { return guest.got("join_ok"); }, 5)) << text(name) << " isn't let in";
	guest.tell_status(status);
	settle();
	return guest;
}

MadeUpPeer &CompanyPlay::join_host(const String &name, const std::vector<String> &others, const String &mode, const String &theme) {
	if (!Net::instance)
		play({ "--name=Me" });
	MadeUpPeer &host = peer(name);
	host.forget();
	host.host();
	EXPECT_EQ(text(Net::instance->join("127.0.0.1")), "");
	EXPECT_TRUE(wait_until([&] { return host.got("join_req"); }, 5)) << "the game doesn't ask to join";

	Dictionary roster;
	PackedInt32Array latencies; // peer, round trip, silence
	const auto enter = [&](int id, const String &who, const String &token) {
		const int place = int(roster.size());
		roster[id] = dictionary_of({ { "n", who }, { "tok", token }, { "col", place }, { "slot", mode == "map" ? place : -1 } });
		for (const int number : { id, 20, 0 })
			latencies.append(number);
	};
	enter(kHostPeer, name, host.token);
	enter(host.game_id, Save::instance->name, Save::instance->net_token());
	for (size_t i = 0; i < others.size(); i++)
		enter(int(i) + 2, others[i], "token" + others[i]);
	host.send("join_ok", { { "roster", roster }, { "sess", "made-up" }, { "succ", 0 }, { "sip", "" }, { "host", name }, { "mode", mode }, { "th", theme } });
	host.tell_status();
	for (size_t i = 0; i < others.size(); i++)
		host.tell_status({ { "id", int(i) + 2 }, { "n", others[i] } });
	host.call("_lat", latencies);
	settle();
	return host;
}

} // namespace godot
