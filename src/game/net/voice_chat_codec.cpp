// From captured frames to packets and back: 16 kHz, G.711 µ-law by tables.

#include "game/net/net.h"
#include "game/net/voice_chat.h"

#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/time.hpp>

#include <algorithm>
#include <bit>
#include <cmath>

namespace godot {

namespace {

constexpr int kBias = 132, kLoudest = 32635; // µ-law's own
constexpr float kGain = 13105.6f; // microphones are quiet: 0.625 is full scale
constexpr float kGateOpensAt = 0.012f; // of full scale, on average
constexpr double kGateStays_s = 0.5;
constexpr float kLevelScale = 1020; // a quarter of full scale fills the level's byte
constexpr float kPacket_s = 0.04f;

uint64_t now_us() {
	return Time::get_singleton()->get_ticks_usec();
}

} // namespace

// --- Samples

uint8_t VoiceChat::mulaw_encode(int sample) {
	const unsigned magnitude = unsigned(std::min(std::abs(sample), kLoudest) + kBias);
	const int segment = int(std::bit_width(magnitude)) - 8;
	const int mantissa = int(magnitude >> (segment + 3)) & 15;
	return uint8_t(~((sample < 0 ? 0x80 : 0) | segment << 4 | mantissa));
}

int VoiceChat::mulaw_decode(uint8_t code) {
	const int bits = uint8_t(~code);
	const int magnitude = (((bits & 15) << 3) + kBias) << (bits >> 4 & 7);
	return bits & 0x80 ? kBias - magnitude : magnitude - kBias;
}

void VoiceChat::_build_tables() {
	for (int i = 0; i < int(encode_table.size()); i++)
		encode_table[i] = mulaw_encode(4 * (i - kFullScale));
	for (int code = 0; code < int(decode_table.size()); code++)
		decode_table[code] = float(mulaw_decode(uint8_t(code))) / 32768;
}

// --- Packets

void VoiceChat::_start_encoder(float mix_rate) {
	encoder = Encoder();
	encoder.ratio = mix_rate / VoicePacket::kRate;
}

void VoiceChat::_encode(const PackedVector2Array &frames, bool send) {
	const Vector2 *frame = frames.ptr();
	const float count = float(frames.size());
	for (; encoder.phase < count; encoder.phase += encoder.ratio) {
		const float scaled = float(frame[int(encoder.phase)].x) * kGain;
		const int sample = std::isnan(scaled) ? 0 : int(std::clamp(scaled, float(-kFullScale), float(kFullScale - 1)));
		encoder.speech[encoder.fill++] = encode_table[sample + kFullScale];
		encoder.acc += std::abs(sample);
		if (encoder.fill < VoicePacket::kSamples)
			continue;
		if (send)
			_send_packet(encoder.acc);
		stats.enc_n++;
		encoder.acc = encoder.fill = 0;
	}
	encoder.phase -= count;
}

PackedByteArray VoiceChat::_packet(int level) const {
	PackedByteArray packet;
	packet.resize(VoicePacket::kBytes);
	packet.fill(0);
	packet.encode_u16(VoicePacket::kSeq, seq);
	packet.set(VoicePacket::kLevel, std::min(level, 255));
	std::copy(encoder.speech.begin(), encoder.speech.end(), packet.ptrw() + VoicePacket::kSpeech);
	return packet;
}

void VoiceChat::_send_packet(int acc) {
	const float loudness = float(acc) / VoicePacket::kSamples / kFullScale;
	const double now = Net::now_s();
	if (loudness >= kGateOpensAt)
		gate_until = now + kGateStays_s;
	if (!ptt && now >= gate_until)
		return;
	const int level = int(loudness * kLevelScale);
	if (level >= VoicePacket::kTalkLevel)
		my_talk_until = now + VoicePacket::kTalkShows_s;
	Net::instance->send_voice(_packet(level));
	seq++;
	stats.sent++;
}

PackedVector2Array VoiceChat::_decode(const PackedByteArray &packet) const {
	PackedVector2Array frames;
	frames.resize(VoicePacket::kSamples);
	const uint8_t *speech = packet.ptr() + VoicePacket::kSpeech;
	std::transform(speech, speech + VoicePacket::kSamples, frames.ptrw(), [this](uint8_t code) { return Vector2(decode_table[code], decode_table[code]); });
	return frames;
}

// --- For the developer

String VoiceChat::stats_text() const {
	const float enc_ms = float(stats.enc_us) / 1000, dec_ms = float(stats.dec_us) / 1000;
	const float audio_s = float(stats.enc_n) * kPacket_s;
	return vformat("sent=%d recv=%d played=%d late=%d lost=%d", stats.sent, stats.recv, stats.played, stats.late, stats.lost) +
			vformat(" enc=%.1fms for %.1fs audio (%.2f%% cpu)", enc_ms, audio_s, enc_ms / 10 / std::max(audio_s, 0.001f)) +
			vformat(" dec=%.1fms for %d frames (%.3fms/frame)", dec_ms, stats.dec_n, dec_ms / float(std::max<int64_t>(1, stats.dec_n))) +
			vformat(" mic=%s rate=%d", mic_on(), int(AudioServer::get_singleton()->get_mix_rate()));
}

void VoiceChat::test_start() {
	stats = VoiceStats();
	talk(true);
}

String VoiceChat::test_stop() {
	talk(false);
	return stats_text();
}

String VoiceChat::bench() {
	constexpr int kMixRate = 48000;
	PackedVector2Array second;
	second.resize(kMixRate);
	for (int i = 0; i < kMixRate; i++)
		second.set(i, Vector2(0.3f, 0.3f) * float(std::sin(i * 0.05)));
	_start_encoder(kMixRate);

	const uint64_t began_us = now_us();
	_encode(second, false);
	const uint64_t encoded_us = now_us();
	const PackedByteArray packet = _packet(0);
	float first_sample = 0;
	for (int i = 0; i < VoicePacket::kRate / VoicePacket::kSamples; i++)
		first_sample = _decode(packet)[0].x;
	return vformat("encode 1 s (48k -> 16k mu-law) %d us, decode 1 s (25 frames) %d us, 0.3 -> %.3f, %s", int64_t(encoded_us - began_us),
			int64_t(now_us() - encoded_us), decode_table[encode_table[kFullScale + int(0.3 * kFullScale)]], first_sample);
}

} // namespace godot
