// The host's powers over the members, and their voices, which all pass through him.

#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "support/lasting.h"

namespace godot {

// --- Muting and removing

void Net::set_muted(int peer, bool on) {
	NetMember *who = members.find(peer);
	if (!is_host() || !who || peer == my_id())
		return;
	who->muted = on;
	if (on)
		door.muted.insert(who->token);
	else
		door.muted.erase(who->token);
	_write_last();
	_push_feed(vformat(on ? "%s WAS MUTED BY THE HOST" : "%s CAN TALK AGAIN", who->name));
	_send_roster();
	_changed();
}

void Net::_muted_changed(bool on) {
	if (on) {
		voice->talk(false);
		voice->set_live(false);
	}
	_note(on ? "THE HOST MUTED YOU" : "THE HOST LET YOU TALK AGAIN");
	voice->emit_signal("mic_changed");
}

void Net::kick(int peer) {
	if (!is_host() || !members.has(peer) || peer == my_id())
		return;
	const String name = name_of(peer), token = token_of(peer);
	if (!token.is_empty()) // or everybody without one would be banned
		door.banned.insert(token);
	for (const String &who : { token, _address_of(peer) }) // or he could lure us all into a game of his own
		ties.shun(who);
	if (std::erase(door.seen, token) > 0) // the ban ends with this run: in the next he must at least ask
		_write_last();
	_send(peer, "kicked", Dictionary());
	_disconnect_soon(peer);
	door.accepted.erase(peer);
	_note(vformat("%s WAS REMOVED FROM THE GAME", name));
	_drop_member(peer); // now, not when his link has closed: whoever hosts next lets all members in
}

// --- Voices

void Net::_relay_voice(int talker, PackedByteArray pk) {
	pk.encode_u32(VoicePacket::kSender, talker); // whatever he wrote there
	for (const int guest : _guests())
		if (guest != talker)
			rpc_id(guest, INTERNED("_vo"), pk);
}

void Net::send_voice(const PackedByteArray &pk) {
	if (is_host())
		_relay_voice(kHostPeer, pk);
	else if (online())
		rpc_id(kHostPeer, INTERNED("_vo"), pk);
}

void Net::_vo(const PackedByteArray &pk) {
	const int sender = _hear_sender();
	if (!online() || pk.size() != VoicePacket::kBytes || !(is_host() ? door.accepted.contains(sender) : sender == kHostPeer))
		return;
	const int talker = is_host() ? sender : int(pk.decode_s32(VoicePacket::kSender));
	if (!members.has(talker) || is_muted(talker))
		return;
	voice->on_voice(talker, pk);
	if (is_host())
		_relay_voice(talker, pk);
}

} // namespace godot
