#include "game/net/net_session.h"

#include "game/net/net_records.h"
#include "support/records.h"

#include <godot_cpp/classes/crypto.hpp>
#include <godot_cpp/classes/hashing_context.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr size_t kMostSeen = 256, kMostAddresses = 16; // they go into the profile
constexpr int kKeyBytes = 16, kSealLength = 32;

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

String Ties::new_key() {
	Ref<Crypto> crypto;
	crypto.instantiate();
	return crypto->generate_random_bytes(kKeyBytes).hex_encode();
}

void Ties::met_at(const String &address) {
	if (address.is_empty())
		return;
	std::erase(addresses, address);
	if (addresses.size() == kMostAddresses)
		addresses.erase(addresses.begin());
	addresses.push_back(address);
}

bool Ties::has_met_at(const String &address) const {
	return std::ranges::find(addresses, address) != addresses.end();
}

String Ties::seal(const String &address) const {
	Ref<HashingContext> sha;
	sha.instantiate();
	sha->start(HashingContext::HASH_SHA256);
	sha->update((key + String(" ") + address).to_utf8_buffer());
	return sha->finish().hex_encode().left(kSealLength);
}

void Door::rekey(const Dictionary &map) {
	rekey_table(grace, map);
	std::set<int> moved;
	for (int peer : accepted)
		moved.insert(rekeyed(peer, map));
	accepted = moved;
}

} // namespace godot
