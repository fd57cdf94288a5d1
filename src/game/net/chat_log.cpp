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
constexpr double kLongestAgo_s = 86'400;

} // namespace

ChatLine ChatLine::from_dict(const Dictionary &d) {
	const String preset = read_text(d, "p");
	const double ago_s = read_number(d, "ago", 0, 0, kLongestAgo_s); // clocks differ
	return {
		.id = read_text(d, "id", String(), kLongestId),
		.token = read_text(d, "k", String(), kLongestKey),
		.name = Net::clean_chat(read_text(d, "n", "?", kLongestPeerName)),
		.avatar = read_text(d, "av", String(), kLongestAvatar),
		.text = Net::clean_chat(read_text(d, "t")),
		.preset = Net::chat_presets().has(preset) ? preset : String(),
		.at = read_int64(d, "at", 0, 0, kEndOfCalendar),
		.to = read_text(d, "to", String(), kLongestKey),
		.said_s = ago_s > 0 ? Net::now_s() - ago_s : 0,
		.late = ago_s > 0,
	};
}

Dictionary ChatLine::to_dict() const {
	return dictionary_of({ { "id", id }, { "k", token }, { "n", name }, { "t", text }, { "p", preset }, { "at", at }, { "av", avatar }, { "to", to },
			{ "ago", late ? Net::now_s() - said_s : 0 } });
}

bool ChatLine::is_of_one_talk_with(const ChatLine &other) const {
	if (!is_private() || !other.is_private())
		return is_private() == other.is_private();
	return (token == other.token && to == other.to) || (token == other.to && to == other.token);
}

bool ChatLog::has(const String &id) const {
	return std::any_of(lines.begin(), lines.end(), [&](const ChatLine &line) { return line.id == id; });
}

void ChatLog::add(const ChatLine &line, bool unread) {
	put(line);
	if (unread)
		(line.is_private() ? private_unread[line.token] : team_unread)++;
	keep_newest();
}

void ChatLog::put(const ChatLine &line) {
	auto place = lines.end();
	for (auto other = lines.end(); line.late && other != lines.begin();) {
		--other;
		if (!other->late || !other->is_of_one_talk_with(line))
			continue;
		if (other->said_s <= line.said_s)
			break;
		place = other;
	}
	lines.insert(place, line);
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
