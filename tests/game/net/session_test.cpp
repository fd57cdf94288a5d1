// The session's rules, with the real game among made-up peers.

#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/hostile_play.h"

#include <godot_cpp/classes/packet_peer_udp.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

#include <algorithm>

namespace godot {

namespace {

Net &net() {
	return *Net::instance;
}

bool in_feed(const String &line) {
	return std::ranges::count(net().feed, line) > 0;
}

Dictionary entry(const char *name, const String &token, int slot = -1) {
	return dictionary_of({ { "n", name }, { "tok", token }, { "slot", slot } });
}

struct LanSession : HostilePlay {
	LanSession() { frame_s = 0.1; }

	// What the host makes of a new connection's request: "in", "asked", or the reason for its refusal
	std::string answer_to(const char *name, Entries request = {}) {
		MadeUpPeer &guest = stranger(name);
		guest.forget();
		guest.ask_to_join(request);
		deliver(guest);
		if (guest.got("join_ok"))
			return "in";
		const std::string answer = guest.got("join_no") ? text(guest.last("join_no")["why"]) : net().pending.size() == 1 ? "asked" : "nothing";
		guest.close();
		settle();
		return answer;
	}
	void expect_sound_members() {
		EXPECT_TRUE(net().members.has(net().my_id()));
		EXPECT_LE(net().members.size(), 65);
		for (const NetMember &one : net().members) {
			EXPECT_TRUE(one.name.length() <= 16 && one.token.length() <= 64 && one.ip.length() <= 64);
			EXPECT_TRUE(one.color >= 0 && one.color < 64 && one.slot >= -1 && one.slot < 4);
		}
	}
	bool printed(const char *part) const { return log().find(part) != std::string::npos; }
};

// --- hosting ---

TEST_F(LanSession, TheDoorOpensOnlyForThoseWhoBelong) {
	host_with({ "Ann", "Bob", "Cat" });
	bring_in("Dan").send("bye");
	settle();
	peer("Dan").close();
	net().kick(peer("Cat").id());
	peer("Tom").token = "";
	net().kick(bring_in("Tom").id());
	wait(1);
	ASSERT_EQ(net().members.size(), 3);

	EXPECT_EQ(answer_to("Eve", { { "sess", net().session_id } }), "asked") << "the id is broadcast";
	EXPECT_EQ(answer_to("Eve", { { "sess", net().session_id }, { "tok", "" } }), "asked") << "an empty token is neither known nor banned";
	EXPECT_EQ(answer_to("Eve", { { "tok", Save::instance->net_token() } }), "DECLINED");
	EXPECT_EQ(answer_to("Dan", { { "proto", 5 } }), "DIFFERENT GAME VERSION");
	EXPECT_EQ(answer_to("Cat", { { "sess", net().session_id } }), "THE HOST REMOVED YOU FROM THIS GAME");
	EXPECT_TRUE(net().pending.empty()) << "who hangs up isn't asked about";
	EXPECT_EQ(answer_to("Dan", { { "n", "A NAME OF TWENTY ONE." } }), "in");
	EXPECT_EQ(text(net().name_of(peer("Dan").id())), "A NAME OF TWENTY");
	EXPECT_EQ(net().member(peer("Dan").id()).color, 3) << "the lowest free one";

	net().leave();
	EXPECT_TRUE(wait_until([&] { return peer("Ann").got("bye"); }, 1));
	host_with();
	EXPECT_EQ(answer_to("Ann"), "asked") << "a new session knows nobody";
	EXPECT_EQ(answer_to("Cat"), "THE HOST REMOVED YOU FROM THIS GAME");
}

TEST_F(LanSession, AfterARestartOneWhoWasRemovedMustAsk) {
	host_with({ "Ann", "Mal" });
	const String id = net().session_id;
	net().kick(peer("Mal").id());
	for (bool is_listed_again : { false, true }) {
		if (is_listed_again) // by a host who never heard of the removal
			Array(Save::instance->net_last["toks"]).append(peer("Mal").token);
		play_again();
		EXPECT_EQ(answer_to("Mal", { { "sess", id } }), "asked");
		EXPECT_EQ(answer_to("Ann", { { "sess", id } }), "in");
	}
}

TEST_F(LanSession, AStrangersNameHasOneLine) {
	host_with();
	stranger("Eve").ask_to_join({ { "n", "E\n\n\nVE" } });
	expect_text("E   VE WANTS TO JOIN");
}

TEST_F(LanSession, SilentStrangersKeepNobodyOut) {
	host_with();
	for (int i = 0; i < 10; i++)
		stranger(vformat("S%d", i));
	stranger("Eve").ask_to_join();
	bring_in("Ann");
	wait(12);
	EXPECT_FALSE(peer("S0").is_connected() || peer("S9").is_connected());
	EXPECT_TRUE(peer("Eve").is_connected() && peer("Ann").is_connected());

	for (const char *name : { "Bob", "Cat", "Dan", "Fay", "Gus", "Hal" })
		bring_in(name);
	EXPECT_EQ(answer_to("Ivy"), "GAME IS FULL");
	peer("Bob").close();
	settle();
	bring_in("Ivy");
	EXPECT_EQ(answer_to("Bob"), "GAME IS FULL") << "his place is kept only on the map";
	EXPECT_EQ(net().present_count(), 8);
}

TEST_F(LanSession, StrangersWhoAllAskLeaveRoomForMembersAndInTimeForFriends) {
	double came_at[31] = {};
	const auto press_on = [&](double seconds) { // a peer that is sent away is back at once
		for (const double end = Net::now_s() + seconds; Net::now_s() < end; frame(frame_s))
			for (int i = 0; i < std::ssize(came_at); i++) {
				MadeUpPeer &one = peer(vformat("S%d", i));
				if (one.got("join_no") || (!one.is_connected() && Net::now_s() - came_at[i] > 1)) {
					one.forget();
					one.connect();
					came_at[i] = Net::now_s();
				}
				one.ask_to_join();
			}
	};
	host_with({ "Ann" });
	press_on(5);
	EXPECT_EQ(net().pending.size(), 8u);
	for (int i = 0; i < 5; i++) {
		peer("Ann").close();
		press_on(0.5);
		EXPECT_EQ(answer_to("Ann"), "in");
	}
	EXPECT_EQ(answer_to("Bob"), "COULD NOT GET IN. TOO MANY ARE ASKING");

	wait(60);
	const String oldest = net().pending.front().name;
	peer(oldest).forget();
	stranger("Bob").ask_to_join();
	settle();
	EXPECT_EQ(text(peer(oldest).last("join_no")["why"]), "COULD NOT GET IN. TOO MANY ARE ASKING");
	EXPECT_EQ(text(net().pending.back().name), "Bob");
	EXPECT_EQ(net().pending.size(), 8u);
}

TEST_F(LanSession, OpenQuestionsAreAskedOnTheNextFarm) {
	host_with({ "Ann" });
	peer("Ann").send("offer", { { "id", "o1" }, { "side", "sell" }, { "kind", "egg" }, { "n", 1 }, { "price", 5 } });
	stranger("Bob").ask_to_join();
	settle();
	scene_root()->_show_menu();
	wait(1);
	stranger("Cat").ask_to_join();
	settle();
	scene_root()->_start();
	wait_for_farm();
	for (const String &key : { String("offer_o1"), vformat("join_%d", peer("Bob").id()), vformat("join_%d", peer("Cat").id()) })
		EXPECT_TRUE(world()->hud->has_prompt(key)) << text(key);
	expect_text("Bob WANTS TO JOIN YOUR GAME");
}

TEST_F(LanSession, RepeatedRequestsMakeOneQuestion) {
	host_with();
	MadeUpPeer &eve = stranger("Eve");
	eve.ask_to_join();
	expect_text("Eve WANTS TO JOIN YOUR GAME");
	wait(0.5);
	const Control *card = Object::cast_to<Control>(world()->hud->prompt_box->get_child(0));
	for (int i = 0; i < 5; i++) {
		eve.ask_to_join({ { "n", vformat("Eve %d", i) } });
		settle();
		EXPECT_TRUE(sees(vformat("Eve %d WANTS TO JOIN YOUR GAME", i)) && !sees("Eve WANTS"));
	}
	EXPECT_EQ(world()->hud->prompt_box->get_child(0), card);
	EXPECT_EQ(card->get_modulate().a, 1);
	EXPECT_EQ(net().pending.size(), 1u);
	tap("ACCEPT");
	EXPECT_TRUE(wait_until([&] { return eve.got("join_ok"); }, 1));
	EXPECT_EQ(text(net().name_of(eve.id())), "Eve 4");
}

TEST_F(LanSession, ARefusalHoldsForAMinuteAgainstAutomaticReconnects) {
	host_with();
	stranger("Cat").ask_to_join({ { "re", true } });
	expect_text("Cat WANTS TO JOIN YOUR GAME");
	wait(1);
	tap("DECLINE");
	EXPECT_EQ(answer_to("Cat", { { "re", true } }), "DECLINED");
	EXPECT_EQ(answer_to("Cat"), "asked") << "she joins by hand";
	wait(60);
	EXPECT_EQ(answer_to("Cat", { { "re", true } }), "asked");
}

TEST_F(LanSession, WhatOthersWriteHasOneLine) {
	host_with();
	MadeUpPeer &mal = bring_in("Mal", { { "n", "M\n\nAL" } });
	mal.send("act", { { "t", "BOUGHT" + String("\n").repeat(40) + "A HEN" } });
	settle();
	EXPECT_EQ(text(net().name_of(mal.id())), "M  AL");
	EXPECT_FALSE(net().member(mal.id()).act.contains("\n"));
	EXPECT_TRUE(net().member(mal.id()).act.begins_with("BOUGHT "));
}

TEST_F(LanSession, RefusedCallsDontFloodTheLog) {
	host_with({ "Mal" });
	expect_error("Remote call of peer");
	for (int i = 0; i < 300; i++)
		peer("Mal").call("_nonsense", i);
	wait(2);
	EXPECT_LE(errors().size(), 10u);
}

TEST_F(LanSession, APlaceOnTheMapIsKeptForAMinute) {
	host_with({ "Ann", "Bob", "Cat" }, "map", "desert");
	const int ann = peer("Ann").id();
	peer("Ann").close();
	peer("Bob").close();
	settle();
	EXPECT_TRUE(net().member(ann).away);
	EXPECT_EQ(answer_to("Eve"), "THIS SHARED MAP IS FULL (4 FARMS)");
	EXPECT_EQ(answer_to("Ann"), "in");
	EXPECT_FALSE(net().members.has(ann));
	EXPECT_EQ(net().slot_of(peer("Ann").id()), 1);
	EXPECT_TRUE(net().is_ready(peer("Ann").id())) << "with the status that she had";

	frame_s = 0.5;
	wait(57);
	EXPECT_EQ(net().members.size(), 4);
	wait(5);
	EXPECT_EQ(net().members.size(), 3);
	EXPECT_TRUE(in_feed("Bob LEFT"));
	EXPECT_EQ(read_dictionary(peer("Cat").last("roster"), "roster").size(), 3);
	EXPECT_EQ(net().slot_of(bring_in("Eve").id()), 2);
}

TEST_F(LanSession, OnAFullMapTheHostIsAskedAboutAMemberWhoCanNotProveWhoHeIs) {
	host_with({}, "map");
	const auto let_in = [&](const char *name) {
		MadeUpPeer &guest = stranger(name);
		guest.ask_to_join({ { "seals", true }, { "tickets", "|" } });
		settle();
		net().accept_join(guest.id());
		return net().slot_of(guest.id());
	};
	for (const char *name : { "Ann", "Bob", "Cat" })
		let_in(name);
	EXPECT_EQ(answer_to("Eve"), "THIS SHARED MAP IS FULL (4 FARMS)");
	EXPECT_EQ(answer_to("Bob's new link", { { "tok", peer("Bob").token } }), "asked") << "the old one hasn't closed yet";
	peer("Bob").close();
	settle();
	EXPECT_EQ(answer_to("Eve"), "THIS SHARED MAP IS FULL (4 FARMS)");
	EXPECT_EQ(answer_to("Bob"), "asked");
	EXPECT_EQ(let_in("Bob"), 2);
	EXPECT_EQ(net().members.size(), 4);
}

TEST_F(LanSession, AHostWhoForgotThePlacesGivesThemBackUnlessTheyAreTaken) {
	host_with({}, "map");
	const auto slot_given = [&](const char *name, int wanted) {
		MadeUpPeer &guest = stranger(name);
		guest.ask_to_join({ { "slot", wanted } });
		settle();
		net().accept_join(guest.id());
		return net().slot_of(guest.id());
	};
	EXPECT_EQ(slot_given("Ann", 2), 2);
	EXPECT_EQ(slot_given("Mal", 2), 1);
	EXPECT_EQ(slot_given("Eve", 0), 3);
}

TEST_F(LanSession, WhoeverTheHostMutedStaysSoWhenHeLeavesAndWhenTheHostIsRestarted) {
	host_with({ "Mal" });
	const auto is_muted_again = [&] {
		peer("Mal").send("bye");
		settle();
		peer("Mal").close();
		settle();
		EXPECT_EQ(net().members.size(), 1);
		return net().is_muted(bring_in("Mal").id());
	};
	net().set_muted(peer("Mal").id(), true);
	EXPECT_TRUE(is_muted_again());
	EXPECT_TRUE(is_muted_again());
	peer("Mal").close();
	play_again();
	ASSERT_TRUE(wait_until([] { return net().is_host(); }, 5));
	EXPECT_TRUE(net().is_muted(bring_in("Mal").id()));
	net().set_muted(peer("Mal").id(), false);
	EXPECT_FALSE(is_muted_again());
}

TEST_F(LanSession, AStrangerGainsNothingByTheIdOfAnAbsentMember) {
	host_with({ "Ann", "Bob" });
	const int ann = peer("Ann").id();
	peer("Ann").close();
	settle();
	MadeUpPeer &eve = peer("Eve");
	eve.connect(ann);
	ASSERT_TRUE(wait_until([&] { return eve.is_connected(); }, 5));
	peer("Bob").send("fwd", { { "to", ann }, { "t", "act" }, { "d", Dictionary() } });
	settle();
	EXPECT_FALSE(eve.got("via"));
	expect_ignored({ { "Eve", "join_req", { { "proto", 6 }, { "tok", eve.token } } } });
	eve.close();
	settle();
	EXPECT_FALSE(peer("Bob").got("roster")) << "Ann's minute doesn't start anew";
}

TEST_F(LanSession, TheSuccessorIsThePresentMemberWithAnAddressAndTheLowestColour) {
	host_with({ "Ann" });
	for (const char *name : { "Bob", "Cat" })
		bring_in(name, { { "ip", String("10.0.0.") + name } });
	wait(2.1);
	EXPECT_EQ(text(peer("Ann").last("roster")["sip"]), "10.0.0.Bob");
	const int bob = peer("Bob").id();
	peer("Bob").close();
	settle();
	EXPECT_EQ(int(peer("Ann").last("roster")["succ"]), peer("Cat").id());

	for (int nobody : { bob, peer("Ann").id(), kHostPeer, 77 })
		EXPECT_EQ(text(net().hand_over(nobody, true)), "THIS PLAYER IS NOT CONNECTED");
	Save::instance->net_await["t"] = Dictionary();
	EXPECT_EQ(text(net().hand_over(peer("Cat").id(), true)), "FINISH YOUR TRADE FIRST");
	Save::instance->net_await.clear();
	wait(1);
	EXPECT_TRUE(net().is_host() && !peer("Cat").got("migrate"));
}

TEST_F(LanSession, MembersWhoLeaveForTheNextHostAreNotReportedLost) {
	host_with({ "Ann" });
	const int bob = bring_in("Bob", { { "ip", "127.0.0.1" } }).id();
	std::vector<std::string> notes;
	net().connect("note", fn_call(&net(), [&](const Variant **note, int) { notes.push_back(text(*note[0])); return Variant(); }));
	peer("Ann").forget();
	EXPECT_EQ(text(net().hand_over(bob, true)), "");
	peer("Bob").close();
	settle();
	EXPECT_TRUE(net().is_host());
	EXPECT_FALSE(peer("Ann").got("roster")) << "it would name another successor";
	wait(0.5);
	EXPECT_EQ(net().state, NetState::RECONNECTING);
	EXPECT_EQ(notes, std::vector<std::string>{ "Bob IS THE NEW HOST" });
}

TEST_F(LanSession, TheHostPassesOnUnderTheTrueSendersId) {
	host_with({ "Ann", "Mal" });
	peer("Mal").send("fwd", { { "to", peer("Ann").id() }, { "f", 1 }, { "t", "act" }, { "d", dictionary_of({ { "t", "HI" } }) } });
	peer("Mal").send("fwd", { { "to", 1 }, { "t", "act" }, { "d", dictionary_of({ { "t", "HO" } }) } });
	settle();
	EXPECT_EQ(int(peer("Ann").last("via")["f"]), peer("Mal").id());
	EXPECT_EQ(text(net().member(peer("Mal").id()).act), "HO");
}

TEST_F(LanSession, AMessageThatTheTableLacksIsReportedNotSent) {
	host_with({ "Ann" });
	expect_error("\"hug\" isn't sent");
	net()._send(peer("Ann").id(), "hug", Dictionary());
	settle();
	EXPECT_FALSE(peer("Ann").got("hug"));
}

TEST_F(LanSession, AHostIgnoresWhatMembersAndStrangersMayNotSay) {
	host_with({ "Ann", "Mal" });
	stranger("Eve");
	const int ann = peer("Ann").id();
	const Dictionary act = dictionary_of({ { "t", "HI" }, { "l", 2 } });
	expect_ignored({
			{ "Mal", "join_req", { { "proto", 6 }, { "tok", peer("Ann").token } } },
			{ "Mal", "join_ok", { { "sess", "mine" } } },
			{ "Mal", "join_no", { { "why", "NO" } } },
			{ "Mal", "roster", { { "sess", "mine" } } },
			{ "Mal", "kicked", {} },
			{ "Mal", "migrate", { { "peer", 1 }, { "ip", "10.0.0.1" } } },
			{ "Mal", "via", { { "f", ann }, { "t", "act" }, { "d", act } } },
			{ "Mal", "fwd", { { "to", ann }, { "t", "kicked" }, { "d", Dictionary() } } },
			{ "Mal", "fwd", { { "to", ann }, { "t", "via" }, { "d", act } } },
			{ "Mal", "fwd", { { "to", 1 }, { "t", "fwd" }, { "d", act } } },
			{ "Mal", "fwd", { { "to", 1 }, { "t", "chat" }, { "d", act } } },
			{ "Mal", "fwd", { { "to", ann }, { "t", "act" }, { "d", "HI" } } },
			{ "Mal", "fwd", { { "to", 0 }, { "t", "act" }, { "d", act } } }, // to the transport, 0 means "all"
			{ "Mal", "fwd", { { "to", -1 }, { "t", "act" }, { "d", act } } },
			{ "Mal", "fwd", { { "to", (int64_t(1) << 32) + 1 }, { "t", "act" }, { "d", act } } },
			{ "Mal", "nonsense", {} },
			{ "Eve", "fwd", { { "to", ann }, { "t", "act" }, { "d", act } } },
			{ "Eve", "st", { { "id", ann }, { "m", 5 } } },
			{ "Eve", "chat", { { "id", "c1" }, { "t", "HI" } } },
			{ "Eve", "bye", {} },
	});
	send_spoiled("Mal", "fwd", { { "to", ann }, { "t", "act" }, { "d", act } }, [&] { EXPECT_TRUE(net().is_ready(ann)); });
	for (const Dictionary &request : spoiled(dictionary_of({ { "n", "Eve" }, { "proto", 6 }, { "tok", "e" }, { "sess", net().session_id }, { "re", true }, { "ip", "" } }))) {
		MadeUpPeer &eve = peer("Eve").is_connected() ? peer("Eve") : stranger("Eve");
		eve.send("join_req", request);
		deliver(eve);
		ASSERT_LE(net().pending.size(), 1u);
		for (const JoinRequest &asking : net().pending)
			ASSERT_TRUE(asking.name.length() <= 16 && asking.token.length() <= 64 && asking.ip.length() <= 64);
	}
	EXPECT_EQ(net().members.size(), 3);
	EXPECT_FALSE(peer("Eve").got("join_ok"));
}

// --- joining ---

TEST_F(LanSession, TwoWhoSwapIdsKeepTheirRecords) {
	MadeUpPeer &host = join_host("Hal", { "Ann", "Bob", "Cat" });
	host.tell_status({ { "id", 2 }, { "n", "Ann" }, { "m", 22 }, { "vp", 3 } });
	int rekeys = 0;
	net().connect("rekeyed", fn(&net(), [&] { rekeys++; }));
	Dictionary roster;
	roster[1] = entry("Hal", host.token);
	roster[2] = entry("Bob", "tokenBob");
	roster[3] = entry("Ann", "tokenAnn");
	host.send("roster", { { "roster", roster }, { "succ", 2 } });
	settle();
	EXPECT_EQ(net().member(3).money, 22);
	EXPECT_EQ(net().member(3).viewed_farm, 2);
	EXPECT_EQ(net().successor, 2) << "the host named him by his new id";
	EXPECT_EQ(rekeys, 1);
	EXPECT_TRUE(in_feed("Cat LEFT"));
	EXPECT_EQ(net().members.size(), 4) << "I stay, though the roster forgot me";
}

TEST_F(LanSession, AGuestIsToldWhoComesAndGoesJustLikeTheHost) {
	MadeUpPeer &host = join_host("Hal", { "Ann" });
	std::vector<std::string> notes;
	net().connect("note", fn_call(&net(), [&](const Variant **note, int) { notes.push_back(text(*note[0])); return Variant(); }));
	const auto roster_with = [&](int ann, bool away) {
		Dictionary roster;
		roster[1] = entry("Hal", host.token);
		roster[net().my_id()] = entry("Me", Save::instance->net_token());
		if (ann != 0)
			roster[ann] = dictionary_of({ { "n", "Ann" }, { "tok", "tokenAnn" }, { "away", away } });
		host.send("roster", { { "roster", roster } });
		settle();
	};
	roster_with(2, true);
	EXPECT_EQ(text(Hud::ping_text(2)), "RECONNECTING...");
	roster_with(5, false);
	roster_with(0, false);
	EXPECT_TRUE(in_feed("Ann LEFT"));
	roster_with(7, false);
	EXPECT_TRUE(in_feed("Ann JOINED"));
	EXPECT_EQ(text(Hud::ping_text(7)), "CONNECTING");
	EXPECT_EQ(notes, (std::vector<std::string>{ "Ann LOST CONNECTION", "Ann IS BACK!", "Ann LEFT", "Ann JOINED!" }));
}

TEST_F(LanSession, AClientSurvivesAHostileHost) {
	MadeUpPeer &host = join_host("Hal", { "Ann" }, "map");
	const int me = net().my_id();
	const Dictionary act = dictionary_of({ { "t", "HI" }, { "l", 2 } });
	expect_ignored({
			{ "Hal", "join_req", { { "proto", 6 }, { "tok", "t" } } },
			{ "Hal", "join_ok", {} },
			{ "Hal", "fwd", { { "to", 2 }, { "t", "act" }, { "d", act } } },
			{ "Hal", "via", { { "f", me }, { "t", "act" }, { "d", act } } },
			{ "Hal", "via", { { "f", 77 }, { "t", "act" }, { "d", act } } },
			{ "Hal", "via", { { "f", 2 }, { "t", "kicked" }, { "d", Dictionary() } } },
			{ "Hal", "via", { { "f", 2 }, { "t", "cw" }, { "d", Dictionary() } } },
			{ "Hal", "via", { { "f", 2 }, { "t", "act" }, { "d", Array() } } },
	});
	// Another client can reach this one past the game's envelopes.
	const std::string before = standing();
	for (const char *type : { "kicked", "bye", "join_no", "roster", "migrate", "act" })
		net()._handle(2, type, act);
	settle();
	EXPECT_EQ(standing(), before);

	const auto check = [&] {
		EXPECT_TRUE(net().state == NetState::JOINED && net().my_id() == me);
		EXPECT_LE(Variant(Save::instance->net_last).stringify().length(), 20000);
		expect_sound_members();
	};
	Dictionary roster, crowd;
	for (const Dictionary &ann : spoiled(dictionary_of({ { "n", "Ann" }, { "tok", "tokenAnn" }, { "col", 1 }, { "ip", "" }, { "away", false }, { "slot", 1 }, { "mu", false } }))) {
		roster[2] = ann;
		host.send("roster", { { "roster", roster } });
		deliver(host);
		check();
	}
	roster[1] = entry("Me too", Save::instance->net_token());
	roster["x"] = roster[0] = roster[Vector2()] = entry("Odd", "odd");
	send_spoiled("Hal", "roster", { { "roster", roster }, { "sess", "s" }, { "succ", 2 }, { "sip", "" }, { "mode", "map" }, { "th", "city" } }, check);
	for (int round = 0; round < 8; round++) {
		for (int id = 2; id < 200; id++)
			crowd[id] = entry("Many", vformat("%d-%d-", round, id).repeat(20), id);
		host.send("roster", { { "roster", crowd } });
		deliver(host);
		check();
	}
}

TEST_F(LanSession, AHostIsIgnoredUntilHeLetsMeIn) {
	play();
	MadeUpPeer &host = peer("Hal");
	host.host();
	net().join(" 127.0.0.1 ");
	ASSERT_TRUE(wait_until([&] { return host.got("join_req"); }, 5));
	Dictionary roster;
	roster[1] = entry("Hal", host.token);
	expect_ignored({ { "Hal", "roster", { { "roster", roster } } }, { "Hal", "migrate", { { "peer", host.game_id } } }, { "Hal", "chat", { { "id", "c" }, { "t", "HI" } } } });
	wait(10);
	EXPECT_EQ(net().state, NetState::ASKING) << "the host may take his time";
	host.send("join_no", { { "why", 7 } });
	settle();
	EXPECT_EQ(net().state, NetState::OFF);
	EXPECT_EQ(text(net().error_text), "DECLINED");
}

TEST_F(LanSession, APlayerWhoCanNotHostTriesLessAndLessOftenForTwoMinutes) {
	join_host("Hal").close();
	Ref<PacketPeerUDP> other_program;
	other_program.instantiate();
	ASSERT_EQ(other_program->bind(47820), OK);
	ASSERT_TRUE(wait_until([] { return net().state == NetState::RECONNECTING; }, 1));
	const double lost_at = Net::now_s();
	int tries = 0;
	for (double due_s : { 0.3, 4.8, 12.0, 19.5, 28.0 }) { // each lasts 3.5 s, and then come 1, 2, 4 and 5 s of rest
		const std::string line = "NET reconnect try " + std::to_string(++tries) + " -> 127.0.0.1";
		ASSERT_TRUE(wait_until([&] { return printed(line.c_str()); }, 10));
		EXPECT_NEAR(Net::now_s() - lost_at, due_s + 0.1 * tries, 0.4);
		EXPECT_EQ(sees("YOU CAN'T HOST THIS GAME"), tries == 3);
	}
	frame_s = 0.5;
	ASSERT_TRUE(wait_until([] { return net().state == NetState::OFF; }, 100));
	EXPECT_NEAR(Net::now_s() - lost_at, 120, 1);
	EXPECT_EQ(text(net().error_text), "LOST THE GAME WITH Hal");
	EXPECT_TRUE(Save::instance->net_last.is_empty());
}

TEST_F(LanSession, ALongFrameIsNoLostConnectionButALongSleepIs) {
	MadeUpPeer &host = join_host("Hal");
	host.is_silent = true;
	settle();
	frame(10);
	EXPECT_FALSE(net().is_shaky());
	wait(4.5);
	EXPECT_TRUE(net().is_shaky() && net().state == NetState::JOINED);
	host.is_silent = false;
	for (double asleep_s : { 2, 4 }) {
		net().notification(Node::NOTIFICATION_APPLICATION_PAUSED);
		wait(asleep_s);
		net().notification(Node::NOTIFICATION_APPLICATION_RESUMED);
		EXPECT_EQ(net().state, asleep_s == 2 ? NetState::JOINED : NetState::RECONNECTING);
	}
}

TEST_F(LanSession, NobodySpeaksAsMeUnderTheIdThatIHadBeforeAReconnect) {
	MadeUpPeer &host = join_host("Hal");
	const int old_id = net().my_id();
	host.forget();
	host.host();
	ASSERT_TRUE(wait_until([&] { return host.got("join_req"); }, 5));
	const Dictionary act = dictionary_of({ { "t", "FORGED" } });
	host.send_bytes(wire::write_about(wire::CAME, old_id));
	host.send_bytes(wire::write_about(wire::RELAYED, old_id, wire::write_call({ "/root/Net", "_m", Array::make("act", act) })));
	settle();
	EXPECT_EQ(text(net().member(old_id).act), "");
}

TEST_F(LanSession, OneWhoWasRemovedWhileHisLinkWasDownIsTold) {
	MadeUpPeer &host = join_host("Hal");
	host.close();
	ASSERT_TRUE(wait_until([] { return net().state == NetState::RECONNECTING; }, 1));
	for (const char *why : { "GAME IS FULL", "THE HOST REMOVED YOU FROM THIS GAME" }) {
		EXPECT_EQ(net().state, NetState::RECONNECTING);
		host.forget();
		host.host();
		ASSERT_TRUE(wait_until([&] { return host.got("join_req"); }, 9));
		host.send("join_no", { { "why", why } });
		settle();
	}
	EXPECT_EQ(net().state, NetState::OFF);
	EXPECT_EQ(text(net().error_text), "THE HOST REMOVED YOU FROM THIS GAME");
	EXPECT_TRUE(Save::instance->net_last.is_empty());
}

TEST_F(LanSession, ARemovalIsBelievedOnlyWithProof) {
	MadeUpPeer &host = join_host("Hal");
	Dictionary roster;
	roster[1] = entry("Hal", host.token);
	roster[net().my_id()] = entry("Me", Save::instance->net_token());
	Ties members;
	members.key = "secret";
	host.send("roster", { { "roster", roster }, { "key", members.key } });
	settle();
	host.close();
	ASSERT_TRUE(wait_until([] { return net().state == NetState::RECONNECTING; }, 1));
	const String token = Save::instance->net_token();
	for (const String &proof : { String(), members.seal("127.0.0.1"), members.seal(token), members.seal(vformat("%s %d", token, 7)) }) { // the last of another link
		host.forget();
		host.host();
		ASSERT_TRUE(wait_until([&] { return host.got("join_req"); }, 9));
		host.send("join_no", { { "why", "THE HOST REMOVED YOU FROM THIS GAME" }, { "seal", proof } });
		settle();
		EXPECT_EQ(net().state, NetState::RECONNECTING) << text(proof);
	}
}

// A host whom I ask to let me in learns my token, and those of everybody else who asks.
TEST_F(LanSession, OnlyAMemberLetsMeBackIn) {
	MadeUpPeer &hal = join_host("Hal", { "Ann" }), &eve = peer("Eve");
	hal.send("migrate", { { "peer", 0 }, { "ip", "localhost" }, { "n", "Eve" } });
	settle();
	hal.close();
	const auto lets_me_in_as = [&](const String &token) {
		eve.forget();
		eve.host();
		EXPECT_TRUE(wait_until([&] { return eve.got("join_req"); }, 30));
		Dictionary roster;
		roster[1] = entry("Eve", token);
		eve.send("join_ok", { { "roster", roster } });
		settle();
		return net().state == NetState::JOINED;
	};
	EXPECT_FALSE(lets_me_in_as("tokenAnn"));
	for (const String &token : { eve.token, Save::instance->net_token(), String() })
		EXPECT_FALSE(lets_me_in_as(token));
	EXPECT_TRUE(lets_me_in_as("tokenAnn")) << "where the old host was";
}

TEST_F(LanSession, AMutedMemberWhoTakesOverCanTalk) {
	MadeUpPeer &host = join_host("Hal");
	Dictionary roster, me = entry("Me", Save::instance->net_token());
	me["mu"] = true;
	roster[1] = entry("Hal", host.token);
	roster[net().my_id()] = me;
	host.send("roster", { { "roster", roster }, { "succ", net().my_id() } });
	settle();
	ASSERT_TRUE(net().is_muted(net().my_id()));
	host.close();
	ASSERT_TRUE(wait_until([] { return net().is_host(); }, 12));
	EXPECT_FALSE(net().is_muted(net().my_id()));
}

// Nothing else arrives in the frame of the new host's yes.
TEST_F(LanSession, ANewHostIsNotTakenForLostAtOnce) {
	MadeUpPeer &old_host = join_host("Hal", { "Ann" });
	old_host.send("migrate", { { "peer", 2 }, { "ip", "127.0.0.1" }, { "n", "Ann" } });
	old_host.send("bye"); // a slow frame finds both
	frame(frame_s);
	ASSERT_EQ(net().state, NetState::RECONNECTING);
	old_host.close();
	MadeUpPeer &ann = peer("Ann");
	ann.is_silent = true;
	ann.host();
	ASSERT_TRUE(wait_until([&] { return ann.got("join_req"); }, 2));
	Dictionary roster;
	roster[1] = entry("Ann", ann.token);
	roster[ann.game_id] = entry("Me", Save::instance->net_token());
	ann.send("join_ok", { { "roster", roster } });
	settle();
	EXPECT_EQ(net().state, NetState::JOINED);
	EXPECT_EQ(text(net().name_of(kHostPeer)), "Ann");
	EXPECT_TRUE(in_feed("Hal LEFT"));
}

// --- the next run ---

TEST_F(LanSession, TheLastSessionIsTakenUpOfferedOrForgottenByItsAge) {
	const auto come_back = [&](double away_s) {
		peer("Hal").close();
		play_again({}, away_s);
	};
	host_with({}, "map", "city");
	const String id = net().session_id;
	come_back(200);
	EXPECT_FALSE(net().is_host()) << "first he listens whether it goes on elsewhere";
	EXPECT_TRUE(wait_until([] { return net().is_host(); }, 3));
	EXPECT_TRUE(net().session_id == id && net().is_shared_map() && net().theme == "city");
	come_back(1000);
	EXPECT_FALSE(net().in_session());
	expect_text("HOST YOUR GAME AGAIN?");
	wait(1);
	tap("HOST AGAIN");
	EXPECT_TRUE(wait_until([] { return net().is_host(); }, 3));
	EXPECT_EQ(text(net().session_id), text(id));
	for (double away_s : { 7300, -100 }) {
		host_with();
		come_back(away_s);
		EXPECT_TRUE(!net().in_session() && Save::instance->net_last.is_empty()) << away_s;
	}

	join_host("Hal");
	come_back(1000);
	expect_text("REJOIN Hal'S GAME?");
	wait(1);
	tap("REJOIN");
	EXPECT_EQ(net().state, NetState::RECONNECTING);
	net().leave();
	EXPECT_FALSE(net().is_finding());
	come_back(5);
	EXPECT_TRUE(!net().in_session() && !sees("REJOIN"));
}

TEST_F(LanSession, TheSessionsFarmIsLoadedBeforeItGoesOn) {
	play_farm({}, { { "money", 111 } });
	Save::instance->write_file();
	Save::instance->farms.append(dictionary_of({ { "name", "TWO" }, { "farm", dictionary_of({ { "money", 222 }, { "lots", 2 } }) } }));
	std::vector<int64_t> found;
	const auto play_slot = [&](int slot) {
		net().play_farm(slot, fn(&net(), [&] { found.push_back(net().world->money); }));
		wait_for_farm();
		settle();
	};
	world()->money = 123;
	for (int slot : { 0, 7, -1, 1, 0 })
		play_slot(slot);
	EXPECT_EQ(found, (std::vector<int64_t>{ 123, 222, 123 }));

	play_slot(1);
	host_with();
	end();
	start(); // to the title, where he picks the other farm
	Save::instance->switch_farm(0);
	play_again();
	ASSERT_TRUE(wait_until([] { return net().is_host(); }, 20));
	EXPECT_EQ(net().world->money, 222);
}

// --- finding ---

TEST_F(LanSession, TheSearchEndsWithItsSheet) {
	play();
	world()->hud->show_friends();
	EXPECT_TRUE(net().is_finding());
	scene_root()->_show_menu();
	settle();
	EXPECT_FALSE(net().is_finding());
}

TEST_F(LanSession, TheFinderListsOnlyWhatAHostWouldSay) {
	play({ "--name=A|B" });
	Ref<PacketPeerUDP> foreign;
	foreign.instantiate();
	const auto send = [&](int port, const PackedByteArray &bytes) {
		foreign->set_dest_address("127.0.0.1", port);
		foreign->put_packet(bytes);
		settle();
	};
	net().set_finding(true);
	PackedByteArray noise;
	noise.resize(60000);
	noise.fill(0xfe);
	for (const PackedByteArray &bytes : { noise, noise.slice(0, 1) })
		send(47822, bytes);
	for (const char *line : { "KV_FIND", "KV_HOST", "KV_HOST|6|Ann", "KV_HOST|5|Ann|2", "KV_HOST|99999999999999999999999|Ann|2", "kv_host|6|Ann|2" })
		send(47822, String(line).to_utf8_buffer());
	EXPECT_TRUE(net().found.empty());

	send(47822, ("KV_HOST|6|W\nERROR: " + String("W").repeat(9000) + "|-4").to_utf8_buffer());
	ASSERT_EQ(net().found.size(), 1u);
	EXPECT_TRUE(net().found[0].name.length() == 16 && net().found[0].members == 0 && net().found[0].mode == "sep" && net().found[0].session_id == "");
	EXPECT_FALSE(printed("\nERROR")) << "error lines are sent to the developers";
	wait(5);
	EXPECT_EQ(net().found.size(), 1u);
	wait(2.2);
	EXPECT_TRUE(net().found.empty());

	net().host("0badcafe", "MAP", "moon");
	send(47821, noise);
	send(47821, String("KV_FIND ").to_utf8_buffer());
	EXPECT_EQ(foreign->get_available_packet_count(), 0);
	send(47821, String("KV_FIND").to_utf8_buffer());
	EXPECT_EQ(text(foreign->get_packet().get_string_from_utf8()), "KV_HOST|6|A B|1|0badcafe|sep|mountains");
	EXPECT_TRUE(net().found.empty()) << "a host doesn't find itself";
}

} // namespace

} // namespace godot
