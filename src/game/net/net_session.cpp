#include "game/net/net_session.h"

#include "game/net/net_records.h"
#include "support/records.h"

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr size_t kMostSeen = 256; // they go into the profile

} // namespace

bool Door::know(const String &token) {
	if (!token.is_empty())
		known.insert(token);
	return see(token);
}

bool Door::see(const String &token) {
	if (token.is_empty() || has_seen(token))
		return false;
	if (seen.size() == kMostSeen)
		seen.erase(seen.begin());
	seen.push_back(token);
	return true;
}

Array Door::seen_list() const {
	Array list;
	for (const String &token : seen)
		list.append(token);
	return list;
}

// He leaves out whom he has removed. Older copies send no list.
bool Door::take_seen_list(const Array &hosts) {
	if (hosts.is_empty())
		return false;
	const std::vector<String> before = std::exchange(seen, {});
	for (int i = 0; i < hosts.size(); i++)
		see(as_text(hosts[i], String(), kLongestToken));
	return seen != before;
}

bool Door::has_seen(const String &token) const {
	return std::ranges::find(seen, token) != seen.end();
}

void Door::rekey(const Dictionary &map) {
	rekey_table(grace, map);
	std::set<int> moved;
	for (int peer : accepted)
		moved.insert(rekeyed(peer, map));
	accepted = moved;
}

} // namespace godot
