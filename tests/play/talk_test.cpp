// What real copies of the game tell each other.

#include "game/friends/avatars.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/profile/reports.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/copies.h"
#include "support/hearing.h"

namespace godot {

namespace {

struct LanFriends : Copies {
	static String token(Copy &copy) {
		return copy.run([](FarmPlay &) { return Save::instance->net_token(); });
	}
	static std::string say(Copy &copy, const String &line, const String &to = "", const String &preset = "") {
		return text(copy.run([](FarmPlay &, String words, String id, String reader) { return Net::instance->send_chat(words, id, reader); }, line, preset, to));
	}
	// Every line that it keeps, and how many are unread
	static std::string chat_of(Copy &copy) {
		return text(copy.run([](FarmPlay &) {
			String all;
			for (const ChatLine &line : Net::instance->chat.lines)
				all += vformat("%s%s%s%s, ", line.name, line.is_private() ? ">" : ":", line.text, line.preset);
			return all + itos(Net::instance->unread_count());
		}));
	}
	static bool sends(Copy &copy, bool talks) {
		return copy.run([](FarmPlay &, bool on) {
			Net::instance->voice->talk(on);
			return Net::instance->voice->is_sending();
		}, talks);
	}
};

} // namespace

TEST_F(LanFriends, ThreeChatAndOneWhoWasAwayReadsWhatHeMissed) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cy = join("Cy", ann);
	wait(1.2);
	EXPECT_EQ(say(bob, "HELLO"), "");
	wait(1);
	EXPECT_EQ(say(bob, "PSST", token(cy)), "");
	EXPECT_EQ(say(bob, "", token(ann), "like"), "");
	EXPECT_EQ(say(bob, "WHO?", "nobody"), "THIS PLAYER IS NOT CONNECTED");
	wait(1);
	EXPECT_EQ(chat_of(ann), "Bob:HELLO, Bob>like, 2");
	EXPECT_EQ(chat_of(bob), "Bob:HELLO, Bob>PSST, Bob>like, 0");
	EXPECT_EQ(chat_of(cy), "Bob:HELLO, Bob>PSST, 2");
	EXPECT_EQ(cy.run([](FarmPlay &, String with) {
		Net::instance->mark_read(with);
		return int(Net::instance->chat_lines(with).size());
	}, token(bob)), 1);

	cy.cut();
	for (Copy *friend_of_cy : { &ann, &bob })
		EXPECT_EQ(say(*friend_of_cy, "YOU?", token(cy)), "") << "nobody has noticed yet";
	ASSERT_TRUE(wait_until([&] { return cy.state() == NetState::RECONNECTING; }, 12));
	EXPECT_EQ(say(ann, "THERE?", token(cy)), "THIS PLAYER IS NOT CONNECTED");
	for (const char *line : { "1", "2", "3", "4", "5" })
		EXPECT_EQ(say(ann, line), "");
	EXPECT_EQ(say(ann, "6"), "SLOW DOWN");
	wait(1.25);
	EXPECT_EQ(say(ann, "7"), "");
	cy.restore();
	ASSERT_TRUE(wait_until([&] { return cy.state() == NetState::JOINED; }, 20));
	wait(0.5);
	EXPECT_EQ(chat_of(cy), "Bob:HELLO, Bob>PSST, Ann:1, Ann:2, Ann:3, Ann:4, Ann:5, Ann:7, Ann>YOU?, Bob>YOU?, 9");
}

TEST_F(LanFriends, WhatWasMissedIsNewsEvenIfNobodyHadSpokenBefore) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	bob.cut();
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::RECONNECTING; }, 12));
	EXPECT_EQ(say(ann, "HELLO?"), "");
	bob.restore();
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::JOINED; }, 20));
	wait(0.5);
	EXPECT_EQ(chat_of(bob), "Ann:HELLO?, 1");
	bob.kill();
	bob.start();
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::JOINED; }, 20));
	wait(0.5);
	EXPECT_EQ(chat_of(bob), "Ann:HELLO?, 0") << "he may have read it before";
}

TEST_F(LanFriends, WhatWasSaidOverADeadLinkIsSaidAgain) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cy = join("Cy", ann);
	EXPECT_EQ(say(cy, "0"), "");
	wait(7);
	cy.cut();
	EXPECT_EQ(say(cy, "PSST", token(bob)), "");
	std::string said;
	for (int i = 1; i <= 9; i++) {
		EXPECT_EQ(say(cy, itos(i)), "");
		said += "Cy:" + std::to_string(i) + ", ";
		wait(i < 4 ? 0 : 1.25);
	}
	ASSERT_TRUE(wait_until([&] { return cy.state() == NetState::RECONNECTING; }, 12));
	wait(20);
	EXPECT_EQ(say(ann, "HELLO?"), "");
	cy.restore();
	ASSERT_TRUE(wait_until([&] { return cy.state() == NetState::JOINED; }, 20));
	wait(0.5);
	EXPECT_EQ(chat_of(ann), "Cy:0, Ann:HELLO?, " + said + "10");
	EXPECT_EQ(chat_of(bob), "Cy:0, Ann:HELLO?, Cy>PSST, " + said + "12");
	EXPECT_EQ(chat_of(cy), "Cy:0, Cy>PSST, Ann:HELLO?, " + said + "1");
}

// The host is lost while three talk. One of them takes over.
TEST_F(LanFriends, WhatSeveralSaidOverADeadLinkIsReadInThatOrder) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cy = join("Cy", ann), &di = join("Di", ann);
	EXPECT_EQ(say(ann, "BYE"), "");
	wait(1);
	ann.kill();
	wait(0.5);
	std::string said = "Ann:BYE, ";
	for (int round = 0; round < 2; round++)
		for (Copy *speaker : { &cy, &bob, &di }) {
			EXPECT_EQ(say(*speaker, itos(round)), "");
			said += speaker->name + ":" + std::to_string(round) + ", ";
			wait(1.1);
		}
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::HOSTING; }, 30));
	for (Copy *copy : { &cy, &di })
		ASSERT_TRUE(wait_until([&] { return copy->state() == NetState::JOINED; }, 20));
	wait(1);
	for (Copy *copy : { &bob, &cy, &di })
		EXPECT_EQ(chat_of(*copy), said + "5") << copy->name;
}

// The host's network is gone for a moment, too.
TEST_F(LanFriends, ALateLineComesAfterWhatTheHostSaidBeforeHerOwnBreak) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cy = join("Cy", ann);
	cy.cut();
	wait(0.5);
	EXPECT_EQ(say(cy, "LATE"), "");
	wait(1);
	EXPECT_EQ(say(ann, "HEARD"), "");
	wait(1);
	lan.unplug(ann.address);
	wait(2);
	EXPECT_EQ(ann.state(), NetState::RECONNECTING);
	lan.plug_in(ann.address);
	cy.restore();
	ASSERT_TRUE(wait_until([&] { return ann.run([](FarmPlay &) { return Net::instance->is_host() ? Net::instance->present_count() : 0; }) == 3; }, 30));
	wait(1);
	for (Copy *copy : { &ann, &bob, &cy })
		EXPECT_EQ(chat_of(*copy).substr(0, 20), "Ann:HEARD, Cy:LATE, ") << copy->name;
}

TEST_F(LanFriends, ARestartedHostMixesUpNoMessages) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cy = join("Cy", ann);
	for (Copy *speaker : { &bob, &cy, &ann, &bob, &cy }) {
		EXPECT_EQ(say(*speaker, "HI"), "");
		wait(1);
	}
	const std::string talk = "Bob:HI, Cy:HI, Ann:HI, Bob:HI, Cy:HI, ";
	ann.kill();
	ann.start();
	for (Copy *guest : { &bob, &cy })
		ASSERT_TRUE(wait_until([&] { return guest->state() == NetState::RECONNECTING; }, 12));
	for (Copy *guest : { &bob, &cy })
		ASSERT_TRUE(wait_until([&] { return guest->state() == NetState::JOINED; }, 20));
	wait(2);
	EXPECT_EQ(chat_of(bob), talk + "3");
	EXPECT_EQ(chat_of(cy), talk + "3");
	EXPECT_EQ(chat_of(ann), "Cy:HI, 1");
}

TEST_F(LanFriends, TwoGuestsKnowEachOtherThroughTheHost) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann, { "--avtest", "--pingurl=http://127.0.0.1:9/api/ping" }), &cy = join("Cy", ann);
	wait(4); // for the team's bonus of the day
	bob.run([](FarmPlay &game) {
		game.put_farmer(Vector3(3, 0, 2));
		game.world()->money = 4321;
	});
	wait(1);
	const auto of_bob = [&](auto question) { return cy.run(question, bob.id()); };
	EXPECT_EQ(of_bob([](FarmPlay &, int id) { return Vector2(Net::instance->samples_of(id).back().x, Net::instance->samples_of(id).back().z); }), Vector2(3, 2));
	EXPECT_EQ(of_bob([](FarmPlay &, int id) { return Net::instance->member(id).money; }), 4321);
	const int ping = of_bob([](FarmPlay &, int id) { return Net::instance->ping_ms(id); });
	EXPECT_TRUE(ping > 0 && ping <= 300) << ping << " ms, in frames of 50";
	EXPECT_TRUE(wait_until([&] { return of_bob([](FarmPlay &, int id) { return Avatars::has_photo(Avatars::hash_of(Net::instance->avatar_of(id))); }); }, 12));

	// Bob doesn't reach the web service, so Ann speaks for him.
	const String device = bob.run([](FarmPlay &) {
		Reports::instance->send_ping();
		return Reports::instance->device_id;
	});
	const auto guest_name = [](FarmPlay &, String id) { return read_text(read_dictionary(Reports::instance->guests, id), "name"); };
	EXPECT_TRUE(wait_until([&] { return ann.run(guest_name, device) == "Bob"; }, 30));

	of_bob([](FarmPlay &, int id) { Net::instance->visit(id); });
	ASSERT_TRUE(wait_until([&] { return cy.run([](FarmPlay &) { return World::visited_peer; }) == bob.id(); }, 5));
	EXPECT_EQ(cy.run([](FarmPlay &) { return read_int(Save::instance->farm, "money"); }), 4321);
	EXPECT_TRUE(wait_until([&] { return bob.run([](FarmPlay &, int id) { return Net::instance->member(id).viewed_farm; }, cy.id()) == bob.id(); }, 15));
}

TEST_F(LanFriends, SevenSecondsOfAToneArriveAtTheSamePitchUntilTheHostStepsIn) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cy = join("Cy", ann, { "--sound" });
	static std::vector<Vector2> tape;
	cy.run([](FarmPlay &) {
		Save::instance->vol_music = Save::instance->vol_ambience = Save::instance->vol_effects = 0;
		Sfx::instance->apply_volumes();
		record_mix(&tape);
	});
	bob.run([](FarmPlay &) { script_microphone(make_tone(440, 10, 0.3f)); });
	EXPECT_TRUE(sends(bob, true));
	wait(7);
	EXPECT_TRUE(cy.run([](FarmPlay &, int id) { return Net::instance->voice->is_talking(id); }, bob.id()));
	const Vector3 db = cy.run([](FarmPlay &) {
		Tape heard([] {});
		heard.frames.assign(tape.begin() + kMixRate, tape.end());
		return Vector3(heard.db(), heard.db_at(440), std::max(heard.db_at(439), heard.db_at(441)));
	});
	EXPECT_GT(db.x, -12);
	EXPECT_NEAR(db.y, db.x, 0.3) << "all that sounds is the tone";
	EXPECT_LT(db.z, db.x - 30);

	ann.run([](FarmPlay &, int id) { Net::instance->set_muted(id, true); }, bob.id());
	expect_text(bob, "THE HOST MUTED YOU");
	EXPECT_FALSE(sends(bob, true));
	wait(0.5);
	const Vector3i counted = cy.run([](FarmPlay &) {
		const VoiceChat::VoiceStats &stats = Net::instance->voice->stats;
		return Vector3i(int(stats.recv), int(stats.played), int(stats.lost + stats.late));
	});
	EXPECT_NEAR(counted.x, 175, 5) << "but for the last, which were on their way";
	EXPECT_EQ(counted, Vector3i(counted.x, counted.x, 0));

	ann.run([](FarmPlay &, int id) { Net::instance->kick(id); }, bob.id());
	const auto error = [&] { return text(bob.run([](FarmPlay &) { return Net::instance->error_text; })); };
	wait(1);
	EXPECT_EQ(error(), "THE HOST REMOVED YOU FROM THIS GAME");
	EXPECT_EQ(cy.run([](FarmPlay &) { return Net::instance->members.size(); }), 2);
	ann.run([](FarmPlay &) { Net::instance->host("", "sep", ""); });
	bob.run([](FarmPlay &) { Net::instance->join("127.0.0.1"); });
	EXPECT_EQ(error(), "");
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::OFF; }, 5));
	EXPECT_EQ(error(), "THE HOST REMOVED YOU FROM THIS GAME") << "also from her next game";
}

} // namespace godot
