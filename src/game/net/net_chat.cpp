// Chat. Every line passes through the host, who says whose it is.

#include "game/friends/avatars.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "support/lasting.h"
#include "support/records.h"
#include "support/timer.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <span>
#include <utility>

namespace godot {

namespace {

constexpr int64_t kLongestTyped = 400;
constexpr int64_t kHistoryLines = 50;
constexpr double kRepeatedFor_s = 180; // no reconnect takes longer
constexpr double kTestReplyAfter_s = 0.3;

// Includes those that change the writing direction of everything after them
bool is_control(char32_t c) {
	return c < 32 || c == 127 || (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
}

// What I said in an earlier run isn't repeated.
double repeated_since() {
	return std::max(0.0, Net::now_s() - kRepeatedFor_s);
}

// A host takes no more at once.
std::span<ChatLine *> newest(std::vector<ChatLine *> &lines) {
	return std::span(lines).last(std::min<size_t>(lines.size(), ChatLog::kLateLines));
}

} // namespace

const Dictionary &Net::chat_presets() {
	static const Dictionary &presets = lasting(dictionary_of({
		{ "like", "" },
		{ "heart", "" },
		{ "laugh", "" },
		{ "hi", "HELLO!" },
		{ "ok", "OK!" },
		{ "help", "HELP!" },
		{ "come", "COME HERE" },
		{ "thanks", "THANKS" },
		{ "trade", "LET'S TRADE" },
		{ "wait", "WAIT" },
	}));
	return presets;
}

String Net::clean_chat(const String &text) {
	String clean;
	for (int64_t i = 0; i < std::min<int64_t>(text.length(), kLongestTyped); i++) {
		const char32_t c = text[i] == '\n' || text[i] == '\r' || text[i] == '\t' ? U' ' : text[i];
		if (!is_control(c))
			clean += String::chr(c);
	}
	return clean.strip_edges().left(ChatLine::kLongestText);
}

// --- Writing

String Net::send_chat(const String &text, const String &preset, const String &to) {
	const int reader = peer_by_token(to);
	if (!online() || (!to.is_empty() && is_away(reader)))
		return "THIS PLAYER IS NOT CONNECTED";
	Save *profile = Save::instance;
	ChatLine line = { String(), profile->net_token(), profile->name, Avatars::my_key(), clean_chat(text), preset, unix_now(), to, now_s() };
	if (line.says_nothing() || (!preset.is_empty() && !chat_presets().has(preset)))
		return String();
	if (!chat.allows(my_id(), now_s()))
		return "SLOW DOWN";
	line.id = vformat("%s_%d_%d", line.token.left(6), int64_t(Time::get_singleton()->get_ticks_msec()), ++chat_count);
	_store_chat(line, false);

	if (!is_host())
		_tell_host(line);
	else if (line.is_private())
		_send(reader, "chat", line.to_dict());
	else
		_pass_on(kHostPeer, "chat", line.to_dict());
	return String();
}

void Net::_tell_host(const ChatLine &line) {
	_send(kHostPeer, "chat", dictionary_of({ { "id", line.id }, { "t", line.text }, { "p", line.preset }, { "to", line.to }, { "ago", line.late ? now_s() - line.said_s : 0 } }));
}

// --- Receiving

void Net::_got_chat(int from, const Dictionary &d) {
	if (is_host()) {
		_host_chat(from, d);
		return;
	}
	const ChatLine line = ChatLine::from_dict(d);
	if (from != kHostPeer)
		return;
	if (line.to == Save::instance->net_token())
		_confirm(peer_by_token(line.token), line.id);
	if (_is_news(line))
		_store_chat(line, true);
}

// Else the writer repeats it when I have been away.
void Net::_confirm(int writer, const String &id) {
	_send(writer, "chat_ok", dictionary_of({ { "id", id } }));
}

void Net::_got_chat_ok(int from, const Dictionary &d) {
	const String id = read_text(d, "id");
	for (ChatLine &line : chat.lines)
		line.heard |= line.id == id && line.to == token_of(from);
}

void Net::_host_chat(int from, const Dictionary &d) {
	if (!members.has(from) || !chat.allows(from, now_s(), ChatLog::kLateLines))
		return;
	ChatLine line = ChatLine::from_dict(d);
	line.token = token_of(from);
	line.name = name_of(from);
	line.avatar = member(from).avatar;
	line.at = unix_now();
	const int reader = peer_by_token(line.to);
	if (reader == kHostPeer)
		_confirm(from, line.id);
	if (line.id.is_empty() || chat.has(line.id) || line.says_nothing())
		return;

	if (line.is_private()) {
		if (reader == kHostPeer)
			_store_chat(line, true);
		else if (reader != 0 && reader != from)
			_send(reader, "chat", line.to_dict());
		return;
	}
	_store_chat(line, true);
	_pass_on(from, "chat", line.to_dict());
	if (switches.auto_accept && line.text.begins_with("NETTEST"))
		after(this, kTestReplyAfter_s, [this, name = line.name] { send_chat("NETTEST REPLY TO " + name, String(), String()); });
}

bool Net::_is_news(const ChatLine &line) const {
	return !line.id.is_empty() && !chat.has(line.id) && !line.says_nothing() && (!line.is_private() || line.to == Save::instance->net_token());
}

void Net::_store_chat(const ChatLine &line, bool incoming) {
	chat.add(line, incoming);
	if (incoming) {
		emit_signal("chat_received", line.to_dict());
		if (switches.auto_accept || !switches.test_role.is_empty())
			UtilityFunctions::print("NETTEST chat from ", line.name, ": '", line.text, "' preset=", line.preset);
	}
	emit_signal("chat_changed");
}

// --- What was said before a member came, or while he was away

void Net::_send_chat_hist(int peer) {
	std::vector<ChatLine> team = chat_lines(String());
	Array newest;
	int64_t latest = 0; // he sorts by these times, which may come from two clocks, mine and an earlier host's
	for (size_t i = team.size() - std::min<size_t>(team.size(), kHistoryLines); i < team.size(); i++) {
		latest = team[i].at = std::max(latest, team[i].at);
		newest.append(team[i].to_dict());
	}
	_send(peer, "chat_hist", dictionary_of({ { "l", newest } }));
}

void Net::_got_chat_hist(int from, const Dictionary &d) {
	if (from != kHostPeer || is_host() || d.get("l", Variant()).get_type() != Variant::ARRAY)
		return;
	chat_histories++;
	const Array entries = d["l"];
	ChatLog history;
	for (int64_t i = std::max<int64_t>(0, entries.size() - kHistoryLines); i < entries.size(); i++)
		history.add(ChatLine::from_dict(as_dictionary(entries[i])), false);
	const bool had_break = std::exchange(chat.had_break, false);
	if (had_break)
		_repeat_unheard(history);

	const bool is_newcomer = chat.lines.empty() && !had_break; // then the past is no news
	// From the first line that I know, not the last: a friend may have repeated that one to the host after the break.
	const auto first_known = std::ranges::find_if(history.lines, [this](const ChatLine &line) { return chat.has(line.id); });
	const int64_t missed_since = first_known == history.lines.end() ? 0 : first_known->at;
	// A line that the host doesn't know has the time of another clock. It stays before the one that followed it.
	int64_t next = INT64_MAX;
	for (auto line = chat.lines.rbegin(); line != chat.lines.rend(); ++line) {
		const auto told = std::ranges::find(history.lines, line->id, &ChatLine::id);
		line->at = told == history.lines.end() ? std::min(line->at, next) : told->at;
		next = std::min(next, line->at);
	}
	int missed = 0;
	for (const ChatLine &line : history.lines)
		if (_is_news(line)) {
			chat.lines.push_back(line);
			missed += line.at >= missed_since && line.token != Save::instance->net_token();
		}
	std::ranges::stable_sort(chat.lines, {}, &ChatLine::at);
	for (const ChatLine &line : std::exchange(chat.lines, {}))
		chat.put(line);
	chat.keep_newest(); // not earlier: a line that was dropped would be added again
	if (!is_newcomer)
		chat.team_unread += missed;
	emit_signal("chat_changed");
	test_log(vformat("chat history %d lines, %d new, kept %d", entries.size(), missed, int64_t(chat.lines.size())));
}

// A dead link is noticed late, so this repeats what I said to the team meanwhile: all since my last line that the host knows.
// A host who knows none of our lines was restarted and has forgotten them. Then others' lines that reached me after mine show
// that he had heard mine, unless he was away.
void Net::_repeat_unheard(const ChatLog &history) {
	const int64_t next = history.lines.empty() ? 0 : history.lines.back().at + 1; // by the host's clock
	std::vector<ChatLine *> unheard;
	bool has_forgotten = true;
	for (ChatLine &line : chat.lines) {
		if (line.is_private())
			continue;
		const bool is_mine = line.token == Save::instance->net_token(), is_known = history.has(line.id);
		has_forgotten &= !is_known;
		if (is_mine && is_known)
			unheard.clear();
		else if (is_mine && line.said_s > repeated_since())
			unheard.push_back(&line);
		else if (!is_mine && has_forgotten)
			std::erase_if(unheard, [this](const ChatLine *mine) { return mine->said_s < chat.host_seen_s; });
	}
	for (ChatLine *line : newest(unheard)) {
		line->at = std::max(line->at, next);
		line->late = true;
		chat.allows(my_id(), now_s()); // he counts them, too
		_tell_host(*line);
	}
}

// When I start to host after a break. What I have said since I last saw anybody is late, too: the others read it in my history.
void Net::_mark_unheard() {
	double seen_s = 0;
	for (const NetMember &member : members)
		seen_s = std::max(seen_s, last_seen(member.id));
	for (ChatLine &line : chat.lines)
		line.late |= line.said_s > seen_s;
}

// A line to a single friend is in no history. Until he confirms it, it may be lost with his link or with mine. If he has it, he
// drops it.
void Net::_repeat_private(int reader) {
	std::vector<ChatLine *> unheard;
	for (ChatLine &line : chat.lines)
		if (line.is_private() && line.to == token_of(reader) && !line.heard && line.said_s > repeated_since())
			unheard.push_back(&line);
	for (ChatLine *line : newest(unheard)) {
		line->late = true;
		if (is_host()) {
			_send(reader, "chat", line->to_dict());
		} else {
			chat.allows(my_id(), now_s());
			_tell_host(*line);
		}
	}
}

// --- Reading

std::vector<ChatLine> Net::chat_lines(const String &with) const {
	const String me = Save::instance->net_token();
	std::vector<ChatLine> lines;
	for (const ChatLine &line : chat.lines)
		if (with.is_empty() ? !line.is_private() : (line.token == with && line.to == me) || (line.token == me && line.to == with))
			lines.push_back(line);
	return lines;
}

int Net::unread_count() const {
	int unread = chat.team_unread;
	for (const auto &[token, count] : chat.private_unread)
		unread += count;
	return unread;
}

void Net::mark_read(const String &with) {
	if (chat.unread_of(with) == 0)
		return;
	if (with.is_empty())
		chat.team_unread = 0;
	else
		chat.private_unread.erase(with);
	emit_signal("chat_changed");
}

} // namespace godot
