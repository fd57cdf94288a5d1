#pragma once

// The state of the session's own topics. Times are `Net::now_s`.

#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <map>
#include <set>
#include <vector>

namespace godot {

// Whom the host lets in
struct Door {
	static constexpr double kGrace_s = 60;

	// Both return whether the token is new to the session. An empty one is nobody's, and isn't kept.
	bool see(const String &token);
	bool know(const String &token, const String &own_ticket = String()); // and marks it as seen
	bool has_seen(const String &token) const;
	Array seen_list() const;
	bool take_seen_list(const Array &hosts); // returns whether it changed
	void rekey(const Dictionary &map);

	std::set<int> accepted; // other peers may only send a join request
	std::vector<int> passers_by; // linked, but neither let in nor asked about: the oldest first
	std::set<int> byes; // they said goodbye: no place is kept
	std::map<int, double> grace; // until when the place of a player who dropped out is kept
	std::map<String, String> known; // tokens that come in without a question; with their players' own tickets until these have said something
	std::vector<String> seen; // who belongs to the session, on every copy: they are let in if they also know its id
	std::map<String, double> declined; // by token: until when a copy that reconnects by itself isn't asked about again
	std::set<String> muted; // by the host. They stay so when they leave and come back, or when another takes over.
	std::set<String> banned; // these outlive the session
};

// How members tell their own session from a stranger's that claims its id
struct Ties {
	static constexpr double kFirstRest_s = 20;

	static String new_key();
	static String ticket(const String &key, const String &token, const String &host); // for the host at that address alone, or he could use it at another
	void met_at(const String &address);
	bool has_met_at(const String &address) const;
	void shun(const String &who); // by his token and by his address
	void forgive(const String &who);
	bool shuns(const String &who) const;
	String seal(const String &text) const; // proves that the sender knows the key

	String key; // only members get it; empty once an older copy is a member, since that can't prove itself
	bool tickets = false; // members need one to come back without a question; false once an older copy is a member, since that has none
	std::vector<String> addresses; // that members have had, the latest last
	std::vector<String> shunned; // the tokens and addresses of those whom a host has removed: they still know the key
	double next_move_at = 0, rest_s = kFirstRest_s; // when a host next tries to join another, and how long he rests after that
};

// Looking for a lost host
struct Reconnect {
	static constexpr double kTry_s = 3.5; // for the link, and once more for a stranger's answer
	static constexpr double kAloneFor_s = 60; // after that a host who has come back knows that nobody will come

	bool planned = false; // the change of host was announced
	bool hosted = false; // I was the host
	double started_at = 0;
	double window_s = 120;
	double host_after_s = 0; // after that it's my turn to host
	float retry_s = 0;
	int tries = 0;
	bool trying = false;
	double try_deadline = 0;
	String try_address;

	// For a host who has come back to a game that may have ended
	double alone_until = 0; // 0: somebody has joined him, or he hosts for another reason
	String whose;
};

struct NetClock {
	double last_frame_at = 0;
	double paused_at = 0; // 0 while the application runs
	float connect_s = 0, ping_s = 0, slow_s = 0, digest_s = 0;
};

// The launch switches
struct NetSwitches {
	String net; // "--net="
	String test_role; // "--nettest="
	bool auto_accept = false, auto_trade = false, voice_test = false;
};

} // namespace godot
