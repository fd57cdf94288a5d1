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

namespace godot {

namespace {

constexpr int64_t kLongestTyped = 400, kLongestLine = 200;
constexpr int64_t kHistoryLines = 50;
constexpr double kTestReplyAfter_s = 0.3;

// Also those that would turn the writing direction of all that follows
bool is_control(char32_t c) {
	return c < 32 || c == 127 || (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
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
	return clean.strip_edges().left(kLongestLine);
}

// --- Writing

String Net::send_chat(const String &text, const String &preset, const String &to) {
	const int reader = peer_by_token(to);
	if (!online() || (!to.is_empty() && is_away(reader)))
		return "THIS PLAYER IS NOT CONNECTED";
	Save *profile = Save::instance;
	ChatLine line = { String(), profile->net_token(), profile->name, Avatars::my_key(), clean_chat(text), preset, unix_now(), to };
	if (line.says_nothing() || (!preset.is_empty() && !chat_presets().has(preset)))
		return String();
	if (!chat.allows(my_id(), now_s()))
		return "SLOW DOWN";
	line.id = vformat("%s_%d_%d", line.token.left(6), int64_t(Time::get_singleton()->get_ticks_msec()), ++chat_count);
	_store_chat(line, false);

	if (!is_host())
		_send(kHostPeer, "chat", dictionary_of({ { "id", line.id }, { "t", line.text }, { "p", preset }, { "to", to } }));
	else if (line.is_private())
		_send(reader, "chat", line.to_dict());
	else
		_pass_on(kHostPeer, "chat", line.to_dict());
	return String();
}

// --- Receiving

void Net::_got_chat(int from, const Dictionary &d) {
	if (is_host())
		_host_chat(from, d);
	else if (from == kHostPeer)
		_accept_chat(ChatLine::from_dict(d), true);
}

void Net::_host_chat(int from, const Dictionary &d) {
	if (!members.has(from) || !chat.allows(from, now_s()))
		return;
	ChatLine line = ChatLine::from_dict(d);
	line.token = token_of(from);
	line.name = name_of(from);
	line.avatar = member(from).avatar;
	line.at = unix_now();
	if (line.id.is_empty() || chat.has(line.id) || line.says_nothing())
		return;

	if (line.is_private()) {
		const int reader = peer_by_token(line.to);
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

bool Net::_accept_chat(const ChatLine &line, bool incoming) {
	if (line.id.is_empty() || chat.has(line.id) || line.says_nothing() || (line.is_private() && line.to != Save::instance->net_token()))
		return false;
	_store_chat(line, incoming);
	return true;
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

// --- What was said before one came, or while one was away

void Net::_send_chat_hist(int peer) {
	const std::vector<ChatLine> team = chat_lines(String());
	Array newest;
	for (size_t i = team.size() - std::min<size_t>(team.size(), kHistoryLines); i < team.size(); i++)
		newest.append(team[i].to_dict());
	_send(peer, "chat_hist", dictionary_of({ { "l", newest } }));
}

void Net::_got_chat_hist(int from, const Dictionary &d) {
	if (from != kHostPeer || is_host() || d.get("l", Variant()).get_type() != Variant::ARRAY)
		return;
	chat_histories++;
	const Array entries = d["l"];
	const int64_t last_seen = chat.lines.empty() ? 0 : chat.lines.back().at;
	int missed = 0;
	for (int64_t i = std::max<int64_t>(0, entries.size() - kHistoryLines); i < entries.size(); i++) {
		const ChatLine line = ChatLine::from_dict(as_dictionary(entries[i]));
		if (_accept_chat(line, false) && line.at > last_seen && line.token != Save::instance->net_token())
			missed++;
	}
	std::stable_sort(chat.lines.begin(), chat.lines.end(), [](const ChatLine &a, const ChatLine &b) { return a.at < b.at; });
	if (last_seen > 0) // to a newcomer the past is no news
		chat.team_unread += missed;
	emit_signal("chat_changed");
	test_log(vformat("chat history %d lines, %d new, kept %d", entries.size(), missed, int64_t(chat.lines.size())));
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
