// Players' photos travel in chunks, from their owner to the host and from him to everybody who asks.

#include "game/friends/avatars.h"
#include "game/net/net.h"
#include "support/records.h"

#include <utility>

namespace godot {

namespace {

constexpr int kChunkBytes = 8192, kMostChunks = 8;
constexpr double kAskAgainAfter_s = 8;

} // namespace

String Net::avatar_of(int peer) const {
	return peer == my_id() ? Avatars::my_key() : member(peer).avatar;
}

int Net::_avatar_owner(const String &hash) const {
	for (const NetMember &who : members)
		if (who.avatar == Avatars::photo_key(hash))
			return who.id;
	return 0;
}

// --- Asking

void Net::_want_avatars() {
	for (const int peer : room()) {
		const String hash = Avatars::hash_of(member(peer).avatar);
		if (!hash.is_empty() && !Avatars::has_photo(hash))
			_ask_avatar(hash);
	}
}

// Only a request that is really sent is noted: the note is what lets chunks in.
void Net::_ask_avatar(const String &hash) {
	const int source = is_host() ? _avatar_owner(hash) : kHostPeer;
	if (!online() || source == my_id() || (is_host() && is_away(source)))
		return;
	const auto [entry, is_new] = photo_requests.try_emplace(hash);
	PhotoRequest &request = entry->second;
	if (!is_new && now_s() - request.asked_at < kAskAgainAfter_s)
		return;
	request.asked_at = now_s();
	request.asked = source;
	_send(source, "av_req", dictionary_of({ { "h", hash } }));
}

// --- Answering

void Net::_got_av_req(int from, const Dictionary &d) {
	const String hash = read_text(d, "h");
	if (!Avatars::valid_hash(hash))
		return;
	if (Avatars::has_photo(hash))
		_send_avatar(from, hash);
	else if (is_host())
		_ask_avatar(hash); // he will ask again
}

void Net::_send_avatar(int peer, const String &hash) {
	const PackedByteArray bytes = Avatars::photo_bytes(hash);
	const int64_t chunks = (bytes.size() + kChunkBytes - 1) / kChunkBytes;
	if (chunks < 1 || chunks > kMostChunks)
		return;
	for (int64_t i = 0; i < chunks; i++)
		_send(peer, "av_data", dictionary_of({ { "h", hash }, { "i", i }, { "n", chunks }, { "b", bytes.slice(i * kChunkBytes, (i + 1) * kChunkBytes) } }));
	test_log(vformat("sent avatar %s (%d bytes) to %s", hash, bytes.size(), name_of(peer)));
}

// --- Receiving

void Net::_got_av_data(int from, const Dictionary &d) {
	const String hash = read_text(d, "h");
	const auto entry = photo_requests.find(hash);
	if (entry == photo_requests.end() || entry->second.asked != from || Avatars::has_photo(hash))
		return;
	const int index = read_int(d, "i", -1), count = read_int(d, "n");
	const Variant chunk = d.get("b", Variant());
	if (index < 0 || index >= count || count > kMostChunks || chunk.get_type() != Variant::PACKED_BYTE_ARRAY || PackedByteArray(chunk).size() > kChunkBytes)
		return;
	PhotoRequest &request = entry->second;
	request.chunks[index] = chunk;
	if (int(request.chunks.size()) < count)
		return;

	request.asked = 0;
	const std::map<int, PackedByteArray> chunks = std::exchange(request.chunks, {});
	PackedByteArray bytes;
	for (int i = 0; i < count; i++) {
		if (!chunks.contains(i))
			return;
		bytes.append_array(chunks.at(i));
	}
	if (!Avatars::store_photo(hash, bytes)) {
		test_log("bad avatar " + hash);
		return;
	}
	test_log(vformat("got avatar %s (%d bytes)", hash, bytes.size()));
	emit_signal("avatar_ready", hash);
}

} // namespace godot
