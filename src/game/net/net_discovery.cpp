// Finding games on the local network. A finder broadcasts "KV_FIND". A host answers, and also announces his game unasked:
//
//   KV_HOST|protocol|name|members|session id|mode|theme
//
// Anybody can repeat a session's id. So after his answer a host sends "KV_SEAL|seal|seal…", one for each of his
// addresses: only members have the key to make and check them.

#include "game/net/lan_sockets.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "support/countdown.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/ip.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <string_view>

namespace godot {

namespace {

constexpr int kBeaconPort = 47821;
constexpr int kFirstFinderPort = 47822, kLastAnnouncedPort = 47824, kLastFinderPort = 47832;
constexpr int kBufferBytes = 65536;
constexpr float kAnnouncePeriod_s = 2, kProbePeriod_s = 1;
constexpr double kHeardFor_s = 6;
constexpr size_t kMostHosts = 32;
constexpr const char *kProbe = "KV_FIND", *kAnswerStart = "KV_HOST|", *kSealStart = "KV_SEAL|", *kLoopback = "127.0.0.1";

enum AnswerField { PROTOCOL = 1, NAME, MEMBERS, SESSION, MODE, THEME };

// Anybody may send anything to these ports: look at the bytes before taking them for text.
std::string_view bytes_of(const PackedByteArray &datagram) {
	return { reinterpret_cast<const char *>(datagram.ptr()), size_t(datagram.size()) };
}

Ref<PacketPeerUDP> new_socket() {
	Ref<PacketPeerUDP> socket;
	socket.instantiate();
	socket->set_broadcast_enabled(true);
	return socket;
}

void close_socket(Ref<PacketPeerUDP> &socket) {
	if (socket.is_valid())
		socket->close();
	socket.unref();
}

void send_text(const Ref<PacketPeerUDP> &socket, const String &address, int port, const String &text) {
	if (socket->set_dest_address(address, port) == OK)
		socket->put_packet(text.to_utf8_buffer());
}

// A member's address is what he claims. It may be a name to look up, or lead out of the local network.
bool is_near(const String &address) {
	const PackedStringArray parts = address.split(".");
	const auto is_byte = [](const String &part) { return part == String::num_int64(part.to_int() & 255); };
	const PackedStringArray own = Net::local_ips();
	return parts.size() == 4 && std::all_of(parts.ptr(), parts.ptr() + parts.size(), is_byte) &&
			std::any_of(own.ptr(), own.ptr() + own.size(), [&](const String &mine) { return mine.begins_with(vformat("%s.%s.", parts[0], parts[1])); });
}

PackedStringArray broadcast_targets() {
	PackedStringArray targets;
	targets.push_back("255.255.255.255");
	targets.push_back(kLoopback);
	for (const String &address : Net::local_ips()) // without DHCP a cable is one wide network, often without a route to 255.255.255.255
		targets.push_back(address.begins_with("169.254.") ? String("169.254.255.255") : address.left(address.rfind(".")) + ".255");
	return targets;
}

} // namespace

// The addresses that are most likely on a home network come first.
PackedStringArray Net::local_ips() {
	const PackedStringArray all = IP::get_singleton()->get_local_addresses();
	PackedStringArray local;
	for (const char *prefix : { "192.168.", "10.", "172.", "" })
		for (const String &address : all)
			if (address.count(".") == 3 && address.begins_with(prefix) && !address.begins_with("127.") && !local.has(address))
				local.push_back(address);
	return local;
}

String Net::local_ip() {
	const PackedStringArray local = local_ips();
	return local.is_empty() ? String(kLoopback) : local[0];
}

// Not every Wi-Fi passes broadcasts: members of my session are also looked for at their last addresses.
PackedStringArray Net::_probe_targets() const {
	PackedStringArray targets = broadcast_targets();
	for (const String &address : ties.addresses)
		if (is_near(address))
			targets.push_back(address);
	return targets;
}

void Net::_lan_tick(float dt) {
	if (lan->beacon.is_valid())
		_beacon_tick(dt);
	if (is_finding())
		_finder_tick(dt);
}

// ---- The host

// If the port is taken, those who know the address can still join.
void Net::_open_beacon() {
	lan->beacon = new_socket();
	lan->announce_s = 0;
	if (lan->beacon->bind(kBeaconPort, "*", kBufferBytes) != OK)
		lan->beacon.unref();
}

void Net::_close_beacon() {
	close_socket(lan->beacon);
}

// The host also asks who else hosts: it may be his own session.
void Net::_beacon_tick(float dt) {
	const Ref<PacketPeerUDP> socket = lan->beacon;
	for (int waiting = socket->get_available_packet_count(); waiting > 0 && socket == lan->beacon; waiting--) {
		const PackedByteArray datagram = socket->get_packet();
		const String from = socket->get_packet_ip();
		if (bytes_of(datagram) != kProbe) {
			_got_call(from, datagram);
		} else if (!from.is_empty()) {
			send_text(socket, from, socket->get_packet_port(), _host_answer());
			if (!ties.key.is_empty())
				send_text(socket, from, socket->get_packet_port(), _seals());
		}
	}
	if (!runs_out(lan->announce_s, dt, kAnnouncePeriod_s))
		return;
	_forget_silent_hosts();
	const String answer = _host_answer();
	for (const String &target : broadcast_targets())
		for (int port = kFirstFinderPort; port <= kLastAnnouncedPort; port++)
			send_text(socket, target, port, answer);
	for (const String &target : _probe_targets())
		send_text(socket, target, kBeaconPort, kProbe);
}

String Net::_host_answer() const {
	return vformat("KV_HOST|%d|%s|%d|%s|%s|%s", kProtocol, Save::instance->name.replace("|", " "), present_count(), session_id, mode, theme);
}

String Net::_seals() const {
	String text = kSealStart + ties.seal(kLoopback);
	for (const String &address : local_ips())
		text += "|" + ties.seal(address);
	return text;
}

// ---- The finder

bool Net::is_finding() const {
	return lan->finder.is_valid();
}

// A socket that finds no free port still hears the answers to its probes.
void Net::set_finding(bool on) {
	if (!on && state != NetState::RECONNECTING) // a lost host is looked for whatever the HUD shows
		close_socket(lan->finder);
	if (!on || is_finding())
		return;
	lan->finder = new_socket();
	lan->probe_s = 0;
	for (int port = kFirstFinderPort; port <= kLastFinderPort; port++)
		if (lan->finder->bind(port, "*", kBufferBytes) == OK)
			break;
}

void Net::_finder_tick(float dt) {
	const Ref<PacketPeerUDP> socket = lan->finder; // a listener may switch the finder off
	if (runs_out(lan->probe_s, dt, kProbePeriod_s)) {
		for (const String &target : _probe_targets())
			send_text(socket, target, kBeaconPort, kProbe);
		_forget_silent_hosts();
	}
	for (int waiting = socket->get_available_packet_count(); waiting > 0 && socket == lan->finder; waiting--)
		if (const PackedByteArray datagram = socket->get_packet(); !datagram.is_empty())
			_got_call(socket->get_packet_ip(), datagram);
}

void Net::_got_call(const String &address, const PackedByteArray &datagram) {
	if (is_host() && (address == kLoopback || local_ips().has(address))) // my own call
		return;
	if (bytes_of(datagram).starts_with(kAnswerStart))
		_got_answer(address, datagram.get_string_from_utf8());
	else if (bytes_of(datagram).starts_with(kSealStart))
		_got_seals(address, datagram.get_string_from_utf8());
}

void Net::_forget_silent_hosts() {
	for (size_t silent = std::erase_if(found, [](const FoundHost &heard) { return now_s() - heard.heard_at > kHeardFor_s; }); silent > 0; silent--)
		_changed();
}

void Net::_got_answer(const String &address, const String &text) {
	const PackedStringArray fields = text.split("|");
	const auto field = [&](AnswerField i, const String &fallback = String()) { return i < fields.size() ? fields[i].left(kLongestToken) : fallback; };
	const auto number = [&](AnswerField i) { return int(field(i).left(9).to_int()); };
	if (fields.size() <= MEMBERS || number(PROTOCOL) != kProtocol)
		return;
	const String name = clean_chat(field(NAME).left(kLongestPeerName)); // with line breaks it could forge errors in the log
	FoundHost heard = { address, name, CLAMP(number(MEMBERS), 0, kMostPlayers), field(SESSION), now_s(), field(MODE, mode_sep()), field(THEME), now_s() };
	const auto listed = std::ranges::find(found, address, &FoundHost::address);
	const bool is_new = listed == found.end();
	if (is_new && found.size() >= kMostHosts && _kin(heard) != Kin::SURE)
		return;
	if (is_new) {
		UtilityFunctions::print("NET found ", heard.name, " at ", address);
		found.push_back(heard);
	} else {
		if (listed->session_id == heard.session_id) {
			heard.since = listed->since;
			heard.sealed = listed->sealed;
			heard.rests_until = listed->rests_until;
		}
		*listed = heard;
	}
	if (switches.net == "find" && state == NetState::OFF) {
		switches.net = "";
		fn(this, [this, address] {
			set_finding(false);
			join(address);
		}).call_deferred();
	}
	if (is_new)
		_changed();
}

void Net::_got_seals(const String &address, const String &text) {
	if (ties.key.is_empty() || !text.contains(ties.seal(address)))
		return;
	auto listed = std::ranges::find(found, address, &FoundHost::address);
	if (listed == found.end()) { // invented games have filled the list
		FoundHost ours;
		ours.address = address;
		ours.session_id = session_id;
		ours.heard_at = ours.since = now_s();
		listed = found.insert(found.end(), ours);
	}
	listed->sealed = true;
}

} // namespace godot
