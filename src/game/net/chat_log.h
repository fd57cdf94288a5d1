#pragma once

#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <cstdint>
#include <map>
#include <vector>

namespace godot {

// One line of the chat. It is sent, and passed on by `Net`'s signal chat_received, as { id, k, n, t, p, at, av, to, ago }.
struct ChatLine {
	static constexpr int kLongestText = 200;

	static ChatLine from_dict(const Dictionary &d); // cut and cleaned
	Dictionary to_dict() const;
	bool is_private() const { return !to.is_empty(); }
	bool is_of_one_talk_with(const ChatLine &other) const;
	bool says_nothing() const { return text.is_empty() && preset.is_empty(); }

	String id;
	String token, name, avatar; // the writer's
	String text;
	String preset; // a key of `Net::chat_presets`, or empty
	int64_t at = 0; // Unix time
	String to; // the reader's token; empty for the whole team
	double said_s = 0; // by `Net::now_s`; 0 for others' lines, unless they are late, and for mine from an earlier run
	bool late = false; // said over a dead link, so that nobody heard it before the break was over
	bool heard = false; // its only reader has confirmed it
};

// The newest lines of all conversations of a session, and how many of them are unread.
struct ChatLog {
	static constexpr int kLinesAtOnce = 5;
	static constexpr int kLateLines = 12; // lines at once from a link that hung for 9 s; no working link is silent for longer

	bool has(const String &id) const;
	void add(const ChatLine &line, bool unread);
	void put(const ChatLine &line); // last; but late lines stay in the order in which they were said
	void keep_newest(); // call it after put()
	int unread_of(const String &token) const; // empty: the team's
	bool allows(int peer, double now, int at_once = kLinesAtOnce); // and counts the line: `at_once` of them, then one every 1.2 s

	struct Allowance {
		double lines, at;
	};
	std::vector<ChatLine> lines; // oldest first
	int team_unread = 0;
	std::map<String, int> private_unread; // by the writer's token
	std::map<int, Allowance> allowances; // by peer
	bool had_break = false; // since the host last sent a history
	double host_seen_s = 0; // when I last saw him before the break
};

} // namespace godot
