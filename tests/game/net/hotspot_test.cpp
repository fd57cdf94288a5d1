#include "game/net/hotspot.h"

#include "game/net/net.h"
#include "support/hotspot_phone.h"
#include "support/records.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/image.hpp>

#include <gmock/gmock.h>

namespace godot {

namespace {

using State = HotspotState;

struct LanHotspot : OnAPhone<Play> {
	// One word of a story: a tap of the player's, or a signal of the phone's with its argument behind "=".
	void happen(const String &word) {
		if (word == "start")
			Hotspot::instance->start();
		else if (word == "scan")
			Hotspot::instance->scan();
		else if (word == "stop")
			Hotspot::instance->stop();
		else if (word == "leave")
			Hotspot::instance->leave();
		else if (word == "hotspot_started")
			phone->emit_signal(word, "Barn;1", "secret", "WPA", "192.168.43.1");
		else if (word.contains("="))
			phone->emit_signal(word.get_slice("=", 0), word.get_slice("=", 1));
		else
			phone->emit_signal(word);
	}
};

} // namespace

TEST_F(LanHotspot, FollowsThePlayerAndThePhone) {
	const std::string hosts = "start hotspot_started ", opened = "open qr(WIFI:T:WPA;S:Barn\\;1;P:secret;;) ";
	const std::string joins = "scan code_scanned=WIFI:S:Barn;P:secret;; ", tried = "scan join(Barn,secret,WPA) ";
	const std::string joined = joins + "network_joined=192.168.43.1 ";
	const struct {
		std::string story;
		State state;
		std::string asked, error;
	} cases[] = {
		{ "stop start start", State::STARTING, "open ", "" },
		{ hosts + "start network_lost scan_cancelled", State::HOSTING, opened, "" },
		{ hosts + "stop hotspot_stopped", State::IDLE, opened + "shut ", "" },
		{ hosts + "hotspot_failed=BUSY", State::HOSTING, opened + "shut ", "ANOTHER APP IS USING THE PHONE HOTSPOT" },
		{ hosts + "hotspot_failed=BUSY hotspot_stopped", State::IDLE, opened + "shut ", "YOUR NETWORK STOPPED" },
		{ "start hotspot_failed=NEW_REASON hotspot_stopped", State::IDLE, "open shut ", "SOMETHING WENT WRONG. TRY AGAIN" },
		{ "start hotspot_failed=PERMISSION scan scan_cancelled", State::IDLE, "open shut scan ", "" },
		{ "scan code_scanned=a_menu", State::IDLE, "scan ", "THAT ISN'T A KESTOVA CODE" },
		{ joins + "scan_cancelled network_lost", State::JOINING, tried, "" },
		{ joins + "network_failed=NOT_FOUND", State::IDLE, tried, "COULDN'T JOIN THE NETWORK. SCAN AGAIN NEAR YOUR FRIEND" },
		{ joined + "leave", State::JOINED, tried + "leave ", "" },
		{ joined + "network_lost", State::JOINING, tried, "LOST YOUR FRIEND'S NETWORK" },
		{ joined + "start", State::STARTING, tried + "leave open ", "" },
		{ joined + "stop", State::IDLE, tried + "leave ", "" },
	};
	start();
	Hotspot *hotspot = Hotspot::instance;
	for (const auto &row : cases) {
		SCOPED_TRACE(row.story);
		hotspot->stop();
		hotspot->error_text = String();
		phone->asked.clear();
		for (const String &word : String(row.story.c_str()).split(" ", false))
			happen(word);
		EXPECT_EQ(hotspot->state, row.state);
		EXPECT_EQ(phone->asked, row.asked);
		EXPECT_EQ(text(hotspot->error_text), row.error);
		EXPECT_EQ(hotspot->qr.is_valid(), row.state == State::HOSTING);
	}
	EXPECT_TRUE(Net::instance->is_finding()) << "on the friend's network his game is looked for";
	EXPECT_THAT(log(), testing::HasSubstr("HOTSPOT joined gateway=192.168.43.1"));
	EXPECT_THAT(log(), testing::Not(testing::HasSubstr("secret")));
}

TEST_F(LanHotspot, TheSwitchJoinsByItselfUnlessThePhoneIsTooOld) {
	frame_s = 0.5;
	for (const bool is_new : { true, false }) {
		phone->is_new = is_new;
		start({ "--hotspottest=join", "--hotspotcode=WIFI:T:nopass;S:Barn;P:x;;" });
		wait(5);
		EXPECT_EQ(phone->asked, "join(Barn,,nopass) ");
		EXPECT_EQ(text(Hotspot::instance->error_text), is_new ? "" : "THIS PHONE IS TOO OLD FOR THIS");
	}
}

TEST_F(LanHotspot, CodesAreReadAndDrawn) {
	const String odd = "a\\;b:c,\"d";
	const std::pair<String, Dictionary> cases[] = {
		{ "  wifi:t:SAE;s:Barn;H:true;;junk;\n", dictionary_of({ { "T", "SAE" }, { "S", "Barn" }, { "H", "true" } }) },
		{ "WIFI:S:" + Hotspot::escape(odd) + ";P:cut\\", dictionary_of({ { "S", odd }, { "P", "cut\\" } }) },
		{ "WIFI:T:WPA;S:;P:x;;", Dictionary() },
		{ "S:Barn;;", Dictionary() },
	};
	for (const auto &[code, fields] : cases)
		EXPECT_EQ(text(Variant(Hotspot::parse_code(code))), text(Variant(fields)));

	EXPECT_TRUE(Hotspot::qr_texture("\n\n").is_null());
	const Ref<Image> picture = Hotspot::qr_texture("10.\n\n0011\n1\n")->get_image();
	EXPECT_EQ(picture->get_size(), Vector2i(3, 3));
	EXPECT_EQ(text(picture->get_data().hex_encode()), "00ffffffff0000ffff");
}

} // namespace godot
