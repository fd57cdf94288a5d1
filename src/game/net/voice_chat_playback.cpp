// Listening: each friend's packets go through a queue of his own into a player of his own.

#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"

#include <godot_cpp/classes/audio_stream_generator.hpp>
#include <godot_cpp/classes/audio_stream_player.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

constexpr float kPlayerHolds_s = 0.1f;
constexpr double kSilentPlayerStays_s = 3;
constexpr float kUnderMyVoice_db = -10; // or the open microphone would send friends their own words back
constexpr float kDuck_db = -7, kDuckHolds_s = 0.4f;

} // namespace

VoiceChat::VoicePeer &VoiceChat::_peer(int peer) {
	VoicePeer &record = peers[peer];
	if (record.player)
		return record;
	const Ref<AudioStreamGenerator> stream = memnew(AudioStreamGenerator);
	stream->set_mix_rate(VoicePacket::kRate);
	stream->set_buffer_length(kPlayerHolds_s);
	record.player = memnew(AudioStreamPlayer);
	record.player->set_stream(stream);
	record.player->set_bus("Voice");
	add_child(record.player);
	return record;
}

void VoiceChat::on_voice(int from, const PackedByteArray &packet) {
	if (packet.size() != VoicePacket::kBytes || from == Net::instance->my_id())
		return;
	stats.recv++;
	VoicePeer &peer = _peer(from);
	const double now = Net::now_s();
	if (packet[VoicePacket::kLevel] >= VoicePacket::kTalkLevel)
		peer.talk_until = now + VoicePacket::kTalkShows_s;
	peer.queue.note_packet(now);
	if (is_muted_locally(from) || !Save::instance->sound_on)
		return;

	const uint16_t number = uint16_t(packet.decode_u16(VoicePacket::kSeq));
	if (peer.queue.is_late(number)) {
		stats.late++;
		return;
	}
	if (peer.queue.has(number))
		return;
	const uint64_t began_us = Time::get_singleton()->get_ticks_usec();
	peer.queue.add(number, _decode(packet), now);
	stats.dec_us += int64_t(Time::get_singleton()->get_ticks_usec() - began_us);
	stats.dec_n++;
}

void VoiceChat::_pump() {
	const double now = Net::now_s();
	const float volume_db = live && is_sending() ? kUnderMyVoice_db : 0;
	bool somebody_talks = false;
	for (auto entry = peers.begin(); entry != peers.end();) {
		VoicePeer &peer = entry->second;
		if (now - peer.queue.last_at > kSilentPlayerStays_s && !Net::instance->members.has(entry->first)) {
			peer.player->queue_free();
			entry = peers.erase(entry);
			continue;
		}
		_feed(peer, now);
		peer.player->set_volume_db(volume_db);
		somebody_talks |= peer.talk_until > now;
		++entry;
	}
	if (somebody_talks && Sfx::instance)
		Sfx::instance->duck(kDuck_db, kDuckHolds_s);
}

void VoiceChat::_feed(VoicePeer &peer, double now) {
	JitterQueue &queue = peer.queue;
	if (queue.start_when_due(now) && !peer.player->is_playing()) {
		peer.player->play(0);
		peer.playback = peer.player->get_stream_playback(); // a new one for each play
	}
	if (!queue.on) {
		if (peer.player->is_playing() && now - queue.last_at > kSilentPlayerStays_s)
			peer.player->stop();
		return;
	}
	while (peer.playback.is_valid() && peer.playback->get_frames_available() >= VoicePacket::kSamples) {
		const std::optional<PackedVector2Array> frames = queue.take(now, stats.lost);
		if (!frames)
			break;
		peer.playback->push_buffer(*frames);
		stats.played++;
	}
	queue.stop_when_dry(now);
}

bool VoiceChat::is_talking(int peer) const {
	if (peer == Net::instance->my_id())
		return is_sending() && Net::now_s() < my_talk_until;
	const auto entry = peers.find(peer);
	return entry != peers.end() && entry->second.talk_until > Net::now_s();
}

bool VoiceChat::is_muted_locally(int peer) const {
	return muted_tokens.contains(Net::instance->token_of(peer));
}

void VoiceChat::set_muted_locally(int peer, bool on) {
	const String token = Net::instance->token_of(peer);
	if (!on) {
		muted_tokens.erase(token);
		return;
	}
	muted_tokens.insert(token);
	if (const auto entry = peers.find(peer); entry != peers.end())
		entry->second.queue.clear();
}

} // namespace godot
