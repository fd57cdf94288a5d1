#include "game/net/net_session.h"

#include "game/net/net_records.h"
#include "support/digest.h"
#include "support/records.h"

#include <godot_cpp/classes/crypto.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr size_t kMostSeen = 256, kMostAddresses = 16, kMostShunned = 32; // they are saved in the profile
constexpr int kKeyBytes = 16, kSealLength = 32;

String sealed(const String &key, const String &text) {
	return digest_of(vformat("%s %s", key, text), kSealLength);
}

// Adds it as the latest
void keep(std::vector<String> &list, const String &text, size_t most) {
	if (text.is_empty())
		return;
	std::erase(list, text);
	if (list.size() == most)
		list.erase(list.begin());
	list.push_back(text);
}

} // namespace

bool Door::know(const String &token, const String &own_ticket) {
	if (!token.is_empty())
		known[token] = own_ticket;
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

// The host's list leaves out those whom he has removed. Older copies send none.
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

String Ties::new_key() {
	Ref<Crypto> crypto;
	crypto.instantiate();
	return crypto->generate_random_bytes(kKeyBytes).hex_encode();
}

void Ties::met_at(const String &address) {
	keep(addresses, address, kMostAddresses);
}

bool Ties::has_met_at(const String &address) const {
	return std::ranges::find(addresses, address) != addresses.end();
}

void Ties::shun(const String &who) {
	keep(shunned, who, kMostShunned);
}

void Ties::forgive(const String &who) {
	std::erase(shunned, who);
}

bool Ties::shuns(const String &who) const {
	return std::ranges::find(shunned, who) != shunned.end();
}

String Ties::seal(const String &text) const {
	return sealed(key, text);
}

String Ties::ticket(const String &key, const String &token, const String &host) {
	return sealed(key, vformat("%s at %s", token, host));
}

void Door::rekey(const Dictionary &map) {
	rekey_table(grace, map);
	std::set<int> moved;
	for (int peer : accepted)
		moved.insert(rekeyed(peer, map));
	accepted = moved;
}

} // namespace godot
