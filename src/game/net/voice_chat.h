#pragma once

#include "game/net/jitter_queue.h"

#include <godot_cpp/classes/audio_effect_capture.hpp>
#include <godot_cpp/classes/audio_stream_generator_playback.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>

#include <array>
#include <map>
#include <set>

namespace godot {

class AudioStreamPlayer;

// 40 ms of speech as it is sent: mono, µ-law, behind a header. The numbers are byte offsets.
struct VoicePacket {
	static constexpr int kSender = 0; // 32 bits; the host writes them
	static constexpr int kSeq = 4; // 16 bits
	static constexpr int kLevel = 6;
	static constexpr int kSpeech = 8;

	static constexpr int kRate = 16000, kSamples = 640, kBytes = kSpeech + kSamples;
	static constexpr int kTalkLevel = 8; // from which its sender shows as talking
	static constexpr double kTalkShows_s = 0.3; // how long he does after such a packet
};

// Talking with friends: the microphone, and a player for each of them. It is `Net::voice`.
//
// Signal: mic_changed, when anything that the microphone's controls show has changed.
class VoiceChat : public Node {
	GDCLASS(VoiceChat, Node)

public:
	void _process(double delta) override;
	void _ready() override;
	void reset(); // at the end of a game; players muted here stay muted

	// ---- Talking (voice_chat.cpp)

	void talk(bool on); // push-to-talk
	void set_live(bool on); // the open microphone; on a phone it may go on later, when that has been allowed
	void set_enabled(bool on);
	bool mic_on() const;
	bool is_sending() const;
	bool is_asking() const { return pending != Use::NONE; } // for the phone's permission to use the microphone
	void _on_permission(const String &permission, bool granted);

	bool enabled = false; // the button switches the open microphone, instead of being held to talk
	bool live = false;
	bool ptt = false;

	// ---- Listening (voice_chat_playback.cpp)

	void on_voice(int from, const PackedByteArray &packet);
	bool is_talking(int peer) const; // also for my own id
	bool is_muted_locally(int peer) const;
	void set_muted_locally(int peer, bool on);

	// ---- The codec, its counters and its self-test (voice_chat_codec.cpp)

	static uint8_t mulaw_encode(int sample); // of 16 bits
	static int mulaw_decode(uint8_t code);
	void _encode(const PackedVector2Array &frames, bool send); // as captured, at the mix rate
	PackedVector2Array _decode(const PackedByteArray &packet) const;
	String stats_text() const;
	void test_start();
	String test_stop();
	String bench();

	struct VoiceStats {
		int64_t sent = 0, recv = 0, played = 0, late = 0, lost = 0; // packets, but `lost` counts gaps
		int64_t enc_us = 0, enc_n = 0, dec_us = 0, dec_n = 0;
	};
	VoiceStats stats;

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	// Talking
	enum class Use { NONE, PUSH_TO_TALK, OPEN_MIC };
	void _ask_mic(Use use);
	void _use_mic(Use use);
	void _mic_bus();
	void _start_mic();
	void _stop_mic();
	void _capture();
	void _fall_silent();
	AudioStreamPlayer *mic = nullptr; // a child once it has started
	Ref<AudioEffectCapture> capture;
	Use pending = Use::NONE; // waits for the phone's permission

	// Listening
	struct VoicePeer {
		AudioStreamPlayer *player = nullptr; // a child
		Ref<AudioStreamGeneratorPlayback> playback;
		JitterQueue queue;
		double talk_until = 0;
	};
	VoicePeer &_peer(int peer);
	void _pump();
	void _feed(VoicePeer &peer, double now);
	std::map<int, VoicePeer> peers;
	std::set<String> muted_tokens; // an id wouldn't outlast a reconnect

	// The codec
	struct Encoder {
		float ratio = 3; // captured frames per sample
		float phase = 0; // where reading the next batch begins
		std::array<uint8_t, VoicePacket::kSamples> speech = {};
		int fill = 0;
		int acc = 0; // the sum of the sizes of those samples
	};
	static constexpr int kFullScale = 8192; // samples have 14 bits
	void _build_tables();
	void _start_encoder(float mix_rate);
	PackedByteArray _packet(int level) const;
	void _send_packet(int acc);
	std::array<uint8_t, 2 * kFullScale> encode_table = {};
	std::array<float, 256> decode_table = {};
	Encoder encoder;
	uint16_t seq = 0;
	double gate_until = 0; // the open microphone sends until then
	double my_talk_until = 0;
};

} // namespace godot
