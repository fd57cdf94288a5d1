#include "game/net/voice_chat.h"

#include "game/net/net.h"
#include "support/hearing.h"
#include "support/made_up_peer.h"

#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>

namespace godot {

namespace {

struct LanVoice : CompanyPlay {
	LanVoice() { frame_s = 0.04; } // one packet per frame

	static VoiceChat *voice() { return Net::instance->voice; }
	static PackedByteArray packet(int seq, int sender = 0, int level = 100) {
		PackedByteArray bytes;
		bytes.resize(VoicePacket::kBytes);
		bytes.fill(0x9C);
		bytes.encode_u32(VoicePacket::kSender, sender);
		bytes.encode_u16(VoicePacket::kSeq, seq);
		bytes.set(VoicePacket::kLevel, level);
		return bytes;
	}
	std::vector<PackedByteArray> packets_of(const String &name) {
		std::vector<PackedByteArray> packets;
		for (const Array &arguments : peer(name).calls_of("_vo"))
			packets.push_back(arguments[0]);
		return packets;
	}
	void speak(const String &name, int packets) {
		for (int i = 0; i < packets; i++, frame(frame_s))
			peer(name).call("_vo", packet(next_seq++));
	}
	// The game's own, as if captured at 48 kHz
	static void hum(float sample, int frames) {
		PackedVector2Array batch;
		batch.resize(frames);
		batch.fill(Vector2(sample, 0.5f));
		voice()->_encode(batch, true);
	}

	int next_seq = 0;
};

} // namespace

TEST_F(LanVoice, SamplesTravelAsMuLaw) {
	const struct {
		float sample;
		int code, level, decoded;
	} cases[] = {
		{ 0, 0xFF, 0, 0 },
		{ 0.001f, 0xF8, 1, 56 },
		{ 0.1875f, 0x9C, 255, 9852 },
		{ -0.1f, 0x2B, 163, -5116 },
		{ 0.625f, 0x80, 255, 32124 },
		{ 1e30f, 0x80, 255, 32124 },
		{ -0.7f, 0x00, 255, -32124 },
		{ NAN, 0xFF, 0, 0 },
	};
	host_with({ "Ann" });
	for (const auto &one : cases) {
		voice()->ptt = true;
		for (int i = 0; i < 960; i++) // batches shorter than a sample
			hum(one.sample, 2);
	}
	settle();
	const std::vector<PackedByteArray> packets = packets_of("Ann");
	ASSERT_EQ(packets.size(), std::size(cases));
	for (size_t i = 0; i < packets.size(); i++) {
		PackedByteArray expected = packet(int(i), kHostPeer, cases[i].level);
		expected.set(VoicePacket::kLevel + 1, 0);
		std::fill_n(expected.ptrw() + VoicePacket::kSpeech, VoicePacket::kSamples, cases[i].code);
		EXPECT_EQ(text(packets[i].hex_encode()), text(expected.hex_encode())) << cases[i].sample;
		EXPECT_EQ(voice()->_decode(packets[i])[639], Vector2(1, 1) * float(cases[i].decoded) / 32768) << cases[i].sample;
	}
	EXPECT_TRUE(voice()->bench().contains(" us, 0.3 -> 0.301, "));
	EXPECT_EQ(voice()->stats.enc_n, 8 + 25);
	EXPECT_EQ(voice()->stats.sent, 8);
}

TEST_F(LanVoice, TheOpenMicrophoneSendsOnlyWordsAndHalfASecondMore) {
	host_with({ "Ann" });
	script_microphone(make_tone(440, 1, 0.3f));
	voice()->set_live(true);
	speak("Ann", 12);
	EXPECT_TRUE(voice()->is_talking(kHostPeer));
	const AudioStreamPlayer *anns = find_all<AudioStreamPlayer>(voice()).back();
	EXPECT_EQ(anns->get_volume_db(), -10);
	wait(2);
	EXPECT_NEAR(voice()->stats.sent, 25 + 12, 2);
	EXPECT_TRUE(voice()->mic_on() && !voice()->is_sending() && !voice()->is_talking(kHostPeer));
	EXPECT_EQ(anns->get_volume_db(), 0);

	voice()->talk(true); // held, silence goes out too
	wait(0.4);
	voice()->talk(false);
	settle();
	EXPECT_TRUE(voice()->mic_on());
	const std::vector<PackedByteArray> packets = packets_of("Ann");
	EXPECT_NEAR(packets.size(), 25 + 12 + 10, 3);
	EXPECT_EQ(packets.back().decode_u16(VoicePacket::kSeq) + 1, int64_t(packets.size())) << "what the gate dropped has no number";

	root->propagate_notification(Node::NOTIFICATION_APPLICATION_FOCUS_OUT);
	EXPECT_TRUE(voice()->live) << "this is no phone";
	root->propagate_notification(Node::NOTIFICATION_APPLICATION_PAUSED);
	EXPECT_FALSE(voice()->live || voice()->mic_on());
	voice()->set_live(true);
	AudioServer *server = AudioServer::get_singleton();
	EXPECT_EQ(server->get_bus_effect_count(server->get_bus_index("Mic")), 2);
	Net::instance->leave();
	EXPECT_FALSE(voice()->live || voice()->mic_on());
}

TEST_F(LanVoice, TheOpenMicrophoneClosesWhenTheLastFriendHasLeft) {
	host_with({ "Ann", "Bob" });
	voice()->set_live(true);
	const auto leaves = [&](const String &name) {
		peer(name).send("bye");
		settle();
		peer(name).close();
		settle();
	};
	leaves("Ann");
	peer("Bob").close();
	wait(5);
	bring_in("Bob");
	EXPECT_TRUE(voice()->live && voice()->mic_on()) << "a lost link changes nothing";
	leaves("Bob");
	EXPECT_FALSE(voice()->live || voice()->mic_on());
}

TEST_F(LanVoice, NobodyIsHeardAtTheTitle) {
	host_with({ "Ann" });
	voice()->set_live(true);
	ASSERT_TRUE(voice()->mic_on());
	scene_root()->_show_menu();
	settle();
	EXPECT_TRUE(Net::instance->is_host());
	EXPECT_FALSE(voice()->live || voice()->mic_on());
}

TEST_F(LanVoice, TheMicrophoneIsLiveOnlyWhenItReallyStarted) {
	host_with();
	ProjectSettings::get_singleton()->set_setting("audio/driver/enable_input", false);
	voice()->set_live(true);
	ProjectSettings::get_singleton()->set_setting("audio/driver/enable_input", true);
	EXPECT_FALSE(voice()->live);
	expect_text("THE MICROPHONE IS NOT ALLOWED");
	Net::instance->leave();

	const struct {
		const char *meanwhile;
		void (*happens)();
		bool granted, live;
	} cases[] = {
		{ "nothing", [] {}, true, true },
		{ "a no", [] {}, false, false },
		{ "the question paused the game", [] { voice()->notification(Node::NOTIFICATION_APPLICATION_PAUSED); }, true, true },
		{ "switched off again", [] { voice()->set_enabled(false); }, true, false },
		{ "muted", [] { Net::instance->members.find(kHostPeer)->muted = true; }, true, false },
		{ "another game", [] { Net::instance->host("", "sep", ""); }, true, false },
	};
	for (const auto &one : cases) {
		OS::get_singleton()->_set_name("Android");
		host_with();
		voice()->set_live(true);
		ASSERT_FALSE(voice()->mic_on()) << one.meanwhile;
		one.happens();
		OS::get_singleton()->_answer_permission("RECORD_AUDIO", one.granted);
		EXPECT_EQ(voice()->live, one.live) << one.meanwhile;
		EXPECT_EQ(voice()->mic_on(), one.live) << one.meanwhile;
	}
}

TEST_F(LanVoice, TheMusicMakesWayWhileAFriendTalks) {
	host_with({ "Ann" });
	AudioServer *server = AudioServer::get_singleton();
	const auto music_db = [&] { return server->get_bus_volume_db(server->get_bus_index("Music")); };
	wait(15); // the jingles of a first game together
	ASSERT_EQ(music_db(), 0);
	speak("Ann", 50);
	EXPECT_FLOAT_EQ(music_db(), -7);
	EXPECT_TRUE(wait_until([&] { return music_db() == 0; }, 3));
}

TEST_F(LanVoice, TheOpenMicrophoneRestsDuringAReconnectAndThenGoesOn) {
	MadeUpPeer &host = join_host("Hal");
	voice()->set_live(true);
	host.forget();
	host.host(); // again, which drops the link
	ASSERT_TRUE(wait_until([&] { return host.got("join_req"); }, 5));
	EXPECT_FALSE(voice()->mic_on());
	Dictionary roster;
	roster[1] = dictionary_of({ { "n", "Hal" }, { "tok", host.token } });
	host.send("join_ok", { { "roster", roster } });
	settle();
	EXPECT_TRUE(voice()->live && voice()->mic_on());
}

TEST_F(LanVoice, TheHostSaysWhoTalksAndMayMuteHim) {
	host_with({ "Ann", "Bob" });
	stranger("Eve");
	const int ann = peer("Ann").id();
	peer("Ann").call("_vo", packet(next_seq++, peer("Bob").id()));
	speak("Ann", 3);
	settle();
	ASSERT_EQ(packets_of("Bob").size(), 4u);
	EXPECT_EQ(packets_of("Bob")[0], packet(0, ann));
	EXPECT_TRUE(packets_of("Ann").empty() && packets_of("Eve").empty());
	EXPECT_EQ(voice()->stats.played, 4);

	voice()->set_muted_locally(ann, true);
	bring_in("Ann"); // under a new id
	speak("Ann", 3);
	EXPECT_TRUE(voice()->is_talking(peer("Ann").id()));
	settle();
	EXPECT_EQ(voice()->stats.played, 4);
	EXPECT_EQ(packets_of("Bob").size(), 7u) << "only I have muted her";

	Net::instance->set_muted(peer("Ann").id(), true);
	EXPECT_EQ(text(Net::instance->feed.front()), "Ann WAS MUTED BY THE HOST");
	speak("Ann", 3);
	wait(3.2);
	EXPECT_EQ(packets_of("Bob").size(), 7u);
	EXPECT_EQ(find_all<AudioStreamPlayer>(voice()).size(), 1u) << "that of her old id is gone";
}

} // namespace godot
