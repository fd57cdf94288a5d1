#pragma once

// What a session knows of its players and of other games. All that is read from a Dictionary here came from a peer.

#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <cstdint>
#include <map>
#include <vector>

namespace godot {

constexpr int kHostPeer = 1;
constexpr int kProtocol = 6;
constexpr int kMapFarms = 4; // on a shared map
constexpr int kLongestPeerName = 16;
constexpr int kLongestToken = 64; // also of a session id and of an address

// The numbers show in the test harness's lines.
enum class NetState : int32_t {
	OFF,
	HOSTING,
	CONNECTING,
	ASKING, // connected; the host hasn't said yes or no
	JOINED,
	RECONNECTING,
};

// What a player shows the others. It is sent as "st", with the keys noted here; one that is left out keeps its value.
struct PeerStatus {
	void take_status(const Dictionary &d); // each value is brought to its type and its limits
	Dictionary status_dict() const; // "n", "ip" and whichever of the others ever came
	bool has_status() const; // "m" came: the player has a farm loaded
	bool has_key(const char *key) const;

	String name = "?"; // n
	int64_t money = 0; // m
	int progress = 0; // p: percent
	bool visiting = false; // v
	int viewed_farm = 0; // vp: its owner's id; 0 for his own
	String outfit; // o
	String carried; // c: "egg:2,milk:1"
	int capacity = 0; // cap
	PackedStringArray pets; // pets
	int horse_level = 0; // hl
	int cart_level = 0; // cl
	String ip; // ip: empty when unknown
	String avatar; // av
	bool active = false; // ac: in co-op play
	int badge = 0; // bd
	String needs; // nd: kinds, joined by ","

private:
	uint32_t keys_seen = 0; // one bit each
};

struct NetMember : PeerStatus {
	int id = 0;
	String token; // the same in every session
	int color = 0; // 0 to 63
	bool away = false; // the link dropped, and the host keeps the place; `Net::is_away` also counts silence
	int slot = -1; // on the shared map
	bool muted = false; // by the host
	int rev = 0; // grows with each status received
	String act; // the last activity line
};

// The members in the order in which they came. Adding, erasing and re-keying move them: keep ids, never pointers, and
// loop over `ids()` where the body sends or emits.
class MemberTable {
public:
	NetMember *find(int id);
	const NetMember *find(int id) const;
	bool has(int id) const { return find(id); }
	int size() const { return int(rows.size()); }
	std::vector<int> ids() const;

	NetMember &add(int id, const String &token, int color); // or returns the existing one unchanged
	void erase(int id);
	void clear() { rows.clear(); }
	void rekey(const Dictionary &map); // those that move go to the end; every `viewed_farm` follows

	auto begin() { return rows.begin(); }
	auto end() { return rows.end(); }
	auto begin() const { return rows.begin(); }
	auto end() const { return rows.end(); }

private:
	std::vector<NetMember> rows;
};

struct JoinRequest {
	int peer = 0;
	String name, token, ip;
	bool seals = false; // as a host he can prove who he is; older copies can't
	String own_ticket, tickets; // empty from older copies
	int slot = -1; // the one that he had on this map
	double asked_at = 0; // `Net::now_s`
};

// A game heard on the local network
struct FoundHost {
	String address;
	String name;
	int members = 0;
	String session_id;
	double heard_at = 0; // `Net::now_s`
	String mode, theme;
	double since = 0; // when it was first heard with this session
	bool sealed = false; // it has proved that it knows my session's key
	double rests_until = 0; // I don't take my guests there before that
};

// A player who comes back has a new id. `map` is old id -> new id, as the signal `rekeyed` carries it.
inline int rekeyed(int peer, const Dictionary &map) {
	return map.get(peer, peer);
}

inline Dictionary one_move(int old_id, int new_id) {
	Dictionary map;
	map[old_id] = new_id;
	return map;
}

// All entries are taken out before any is put back, so that two may swap.
template <class T>
void rekey_table(std::map<int, T> &table, const Dictionary &map) {
	std::map<int, T> moved;
	for (auto entry = table.begin(); entry != table.end();) {
		if (!map.has(entry->first)) {
			++entry;
			continue;
		}
		moved.insert_or_assign(rekeyed(entry->first, map), std::move(entry->second));
		entry = table.erase(entry);
	}
	for (auto &[peer, value] : moved)
		table.insert_or_assign(peer, std::move(value));
}

} // namespace godot
