#include "game/net/chat_log.h"

#include "game/net/net.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr size_t kMostLines = 100;
constexpr int kLongestId = 40, kLongestKey = 32, kLongestAvatar = 24;
constexpr int64_t kEndOfCalendar = 253'402'300'799; // of the year 9999
constexpr double kLineEvery_s = 1.2;

} // namespace

ChatLine ChatLine::from_dict(const Dictionary &d) {
	const String preset = read_text(d, "p");
	return {
		.id = read_text(d, "id", String(), kLongestId),
		.token = read_text(d, "k", String(), kLongestKey),
		.name = Net::clean_chat(read_text(d, "n", "?", kLongestPeerName)),
		.avatar = read_text(d, "av", String(), kLongestAvatar),
		.text = Net::clean_chat(read_text(d, "t")),
		.preset = Net::chat_presets().has(preset) ? preset : String(),
		.at = read_int64(d, "at", 0, 0, kEndOfCalendar),
		.to = read_text(d, "to", String(), kLongestKey),
	};
}

Dictionary ChatLine::to_dict() const {
	return dictionary_of({ { "id", id }, { "k", token }, { "n", name }, { "t", text }, { "p", preset }, { "at", at }, { "av", avatar }, { "to", to } });
}

bool ChatLog::has(const String &id) const {
	return std::any_of(lines.begin(), lines.end(), [&](const ChatLine &line) { return line.id == id; });
}

void ChatLog::add(const ChatLine &line, bool unread) {
	lines.push_back(line);
	if (unread)
		(line.is_private() ? private_unread[line.token] : team_unread)++;
	keep_newest();
}

// Lines that are gone don't count as unread.
void ChatLog::keep_newest() {
	if (lines.size() <= kMostLines)
		return;
	lines.erase(lines.begin(), lines.end() - kMostLines);
	for (auto &talk : private_unread)
		talk.second = std::min(talk.second, int(std::ranges::count_if(lines, [&](const ChatLine &line) { return line.is_private() && line.token == talk.first; })));
	std::erase_if(private_unread, [](const auto &talk) { return talk.second == 0; });
}

int ChatLog::unread_of(const String &token) const {
	if (token.is_empty())
		return team_unread;
	const auto count = private_unread.find(token);
	return count == private_unread.end() ? 0 : count->second;
}

bool ChatLog::allows(int peer, double now, int at_once) {
	Allowance &left = allowances.try_emplace(peer, Allowance{ double(at_once), now }).first->second;
	left = { std::min<double>(at_once, left.lines + (now - left.at) / kLineEvery_s), now };
	if (left.lines < 1)
		return false;
	left.lines--;
	return true;
}

} // namespace godot
