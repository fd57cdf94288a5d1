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

	// Both answer whether the token is new to the session. An empty one is nobody's, and isn't kept.
	bool see(const String &token);
	bool know(const String &token); // and see it
	bool has_seen(const String &token) const;
	Array seen_list() const;
	bool take_seen_list(const Array &hosts); // answers whether it changed
	void rekey(const Dictionary &map);

	std::set<int> accepted; // from other peers it takes only a join request
	std::vector<int> passers_by; // linked, but neither let in nor asked about: the oldest first
	std::set<int> byes; // they said goodbye: no place is kept
	std::map<int, double> grace; // until when the place of one who dropped out is kept
	std::set<String> known; // tokens that come in without a question
	std::vector<String> seen; // on every copy, who belongs to the session: they come in when they also know its id
	std::map<String, double> declined; // by tokens, until when the player isn't asked again about one who comes back by himself
	std::set<String> banned; // these outlive the session
};

// By what members know their own from a stranger's game that calls itself theirs
struct Ties {
	static constexpr double kFirstRest_s = 20;

	static String new_key();
	void met_at(const String &address);
	bool has_met_at(const String &address) const;
	void shun(const String &who); // by his token and by his address
	void forgive(const String &who);
	bool shuns(const String &who) const;
	String seal(const String &text) const; // proves that whoever says this knows the key

	String key; // only members get it; empty once an older copy is one, which can't prove itself
	std::vector<String> addresses; // that members have had, the latest last
	std::vector<String> shunned; // the tokens and addresses of those whom a host has removed: they still know the key
	double next_move_at = 0, rest_s = kFirstRest_s; // until a host tries again to join another, and after that try
};

// Looking for a lost host
struct Reconnect {
	static constexpr double kTry_s = 3.5; // for the link, and once more for a stranger's answer
	static constexpr double kAloneFor_s = 60; // then a host who has come back knows that nobody comes

	bool planned = false; // the change of host was announced
	bool hosted = false; // I was the host
	double started_at = 0;
	double window_s = 120;
	double host_after_s = 0; // then it's my turn to host
	float retry_s = 0;
	int tries = 0;
	bool trying = false;
	double try_deadline = 0;
	String try_address;

	// Of a host who has come back to a game that may have ended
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
