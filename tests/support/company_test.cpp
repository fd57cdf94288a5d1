// The fixtures for playing together do what the tests that build on them take for granted.

#include "game/net/net.h"
#include "support/copies.h"
#include "support/made_up_peer.h"

#include <gtest/gtest-spi.h>

namespace godot {

struct LanMadeUpPeers : CompanyPlay {};

TEST_F(LanMadeUpPeers, StayPresentAsGuestsAndAsTheHost) {
	frame_s = 0.1;
	host_with({ "Ann", "Bob" });
	peer("Bob").is_silent = true;
	wait(8);
	EXPECT_TRUE(Net::instance->is_ready(peer("Ann").id()));
	EXPECT_TRUE(Net::instance->is_away(peer("Bob").id()));

	Net::instance->leave();
	settle();
	EXPECT_TRUE(peer("Ann").got("bye") || peer("Ann").got("migrate"));
	wait(0.6); // the left session's link still has the port
	join_host("Cem", { "Dina" });
	EXPECT_TRUE(Net::instance->is_ready(2));
	wait(12);
	EXPECT_EQ(Net::instance->state, NetState::JOINED);
	EXPECT_TRUE(Net::instance->is_ready(kHostPeer));
}

struct LanCopies : Copies {};

TEST_F(LanCopies, WhatGoesWrongInsideOneReachesTheTest) {
	Copy &ann = add_copy("Ann");
	ann.start({});
	EXPECT_NONFATAL_FAILURE(ann.tap("NO SUCH BUTTON"), "In Ann");
	expect_error("Ann: on purpose");
	ann.run([](FarmPlay &) { ERR_PRINT("on purpose"); });
	EXPECT_NONFATAL_FAILURE(ann.run([](FarmPlay &) { _exit(1); }), "Ann has crashed");
}

TEST_F(LanCopies, StopAfterEachMessageAndAreCutOnMachinesOfTheirOwn) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	EXPECT_EQ(text(bob.run([](FarmPlay &) { return Net::local_ip(); })), bob.address);
	const auto say = [](FarmPlay &, String line) { EXPECT_EQ(text(Net::instance->send_chat(line, "", "")), ""); };
	const auto unread = [](FarmPlay &) { return Net::instance->unread_count(); };

	bob.run(say, "ONE");
	ann.is_frozen = true;
	wait(1.2);
	bob.run(say, "TWO");
	ann.is_frozen = false;
	for (const int count : { 1, 2 }) {
		EXPECT_EQ(next_message({ "chat" }).receiver, &ann);
		EXPECT_EQ(ann.run(unread), count);
	}

	wait(1.2);
	bob.cut();
	bob.run(say, "THREE");
	wait(2);
	EXPECT_EQ(ann.run(unread), 2);
	bob.restore();
	EXPECT_TRUE(wait_until([&] { return ann.run(unread) == 3; }, 5));

	const auto token = [](FarmPlay &) { return Save::instance->net_token(); };
	const String before = bob.run(token);
	bob.kill();
	bob.start();
	EXPECT_EQ(bob.run(token), before);
	EXPECT_NE(ann.run(token), before);
}

} // namespace godot
