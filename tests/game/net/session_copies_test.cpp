// Sessions of real copies of the game, through all that can happen to them.

#include "game/net/net.h"
#include "support/copies.h"

#include <godot_cpp/classes/packet_peer_udp.hpp>
#include <godot_cpp/classes/time.hpp>

#include <algorithm>

namespace godot {

namespace {

struct LanTogether : Copies {
	using Group = std::vector<Copy *>;
	LanTogether() { frame_s = 0.1; }

	// "Ann Bob(away)"; on a shared map "Ann@0 Bob@1"
	static std::string roster_of(Copy &copy) {
		return text(copy.run([](FarmPlay &) {
			const Net &net = *Net::instance;
			std::vector<NetMember> all(net.members.begin(), net.members.end());
			std::ranges::sort(all, {}, &NetMember::name);
			PackedStringArray names;
			for (const NetMember &one : all)
				names.append(one.name + String(net.is_shared_map() ? vformat("@%d", one.slot) : "") + String(net.is_ready(one.id) ? "" : "(away)"));
			return String(" ").join(names);
		}));
	}
	void expect_roster(const Group &group, const std::string &roster, double within_s) {
		if (wait_until([&] { return std::ranges::all_of(group, [&](Copy *copy) { return roster_of(*copy) == roster; }); }, within_s))
			return;
		for (Copy *copy : group)
			EXPECT_EQ(roster_of(*copy), roster) << copy->name << " printed:\n" << copy->log;
	}
	static std::string error_of(Copy &copy) {
		return text(copy.run([](FarmPlay &) { return Net::instance->error_text; }));
	}
	static void ask(Copy &guest, const Copy &host) {
		guest.run([](FarmPlay &, String address) { Net::instance->join(address); }, String(host.address.c_str()));
	}
	static bool printed(const Copy &copy, const char *part) { return copy.log.find(part) != std::string::npos; }
	void answer(Copy &host, const char *button) {
		expect_text(host, "WANTS TO JOIN YOUR GAME", 5);
		wait(1); // the card slides in
		host.tap(button);
	}
	// As if an older copy of the game had played along: members can't prove themselves then
	static void forget_key(Copy &host) {
		host.run([](FarmPlay &) {
			Save::instance->net_last["key"] = "";
			Save::instance->net_last["tickets"] = false;
			Save::instance->write_file();
		});
		host.kill();
		host.start();
	}
	void meet_with_a_third(bool has_key);
	void hand_over(Copy &from, Copy &to, bool stay) {
		from.run([](FarmPlay &, int peer, bool stays) { EXPECT_EQ(text(Net::instance->hand_over(peer, stays)), ""); }, to.id(), stay);
	}
};

TEST_F(LanTogether, AGuestFindsTheHostIsDeclinedAcceptedAndRemoved) {
	own_addresses = true;
	Copy &ann = play("Ann", { "--net=host" }), &bob = play("Bob", { "--net=find" });
	answer(ann, "DECLINE");
	EXPECT_TRUE(printed(bob, ("NET found Ann at " + ann.address).c_str()));
	wait(1);
	EXPECT_EQ(bob.state(), NetState::OFF);
	EXPECT_EQ(error_of(bob), "DECLINED");
	EXPECT_TRUE(printed(bob, "NET not let in: DECLINED"));

	ask(bob, ann);
	answer(ann, "ACCEPT");
	expect_roster({ &ann, &bob }, "Ann Bob", 2);

	ann.run([](FarmPlay &, int peer) { Net::instance->kick(peer); }, bob.id());
	expect_roster({ &ann }, "Ann", 0);
	wait(0.5);
	EXPECT_EQ(error_of(bob), "THE HOST REMOVED YOU FROM THIS GAME");
	bob.kill();
	bob.start();
	EXPECT_EQ(bob.state(), NetState::OFF) << "he has no session to go back to";
	ask(bob, ann);
	wait(1);
	EXPECT_EQ(error_of(bob), "THE HOST REMOVED YOU FROM THIS GAME");
}

TEST_F(LanTogether, AStoppedClientIsAwayAndOneWhoseLinkIsCutComesBackAsItself) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cat = join("Cat", ann);
	const int first_id = bob.id();
	bob.is_frozen = true;
	wait(6);
	expect_roster({ &ann, &cat }, "Ann Bob(away) Cat", 0);
	bob.is_frozen = false;
	expect_roster({ &ann, &bob, &cat }, "Ann Bob Cat", 2);
	EXPECT_EQ(bob.id(), first_id);
	EXPECT_FALSE(printed(bob, "reconnecting"));

	const int cats_id = cat.id();
	cat.cut();
	EXPECT_TRUE(wait_until([&] { return cat.state() == NetState::RECONNECTING; }, 10));
	wait(2);
	cat.restore();
	expect_roster({ &ann, &bob, &cat }, "Ann Bob Cat", 10);
	EXPECT_NE(cat.id(), cats_id);
	EXPECT_EQ(bob.run([](FarmPlay &, int peer) { return Net::instance->member(peer).color; }, cat.id()), 2);

	cat.run([](FarmPlay &) { Net::instance->leave(); });
	expect_roster({ &ann, &bob }, "Ann Bob", 1);
	ann.run([](FarmPlay &) { Net::instance->leave(); });
	wait(0.5);
	EXPECT_EQ(error_of(bob), "THE HOST LEFT THE GAME");
}

TEST_F(LanTogether, ARestThatTheHostHasAnnouncedIsWaitedFor) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	frame_s = 0.25;
	for (double rest_s : { 10, 18 }) {
		ann.run([](FarmPlay &) { Net::instance->send_hold(); });
		ann.is_frozen = true;
		wait(rest_s);
		ann.is_frozen = false;
		wait(2);
		expect_roster({ &ann, &bob }, "Ann Bob", 0);
		EXPECT_FALSE(printed(ann, "reconnect") || printed(bob, "reconnect")) << rest_s;
	}
}

TEST_F(LanTogether, TheGameGoesOnWhenTheHostIsKilledAndWhenAllAre) {
	own_addresses = true;
	Copy &ann = host("Ann", {}, "map", "desert"), &bob = join("Bob", ann), &cat = join("Cat", ann), &dan = join("Dan", ann);
	// Dan has no place when the host changes: only the session's tokens know him.
	dan.run([](FarmPlay &) { Net::instance->_send(kHostPeer, "bye", Dictionary()); });
	wait(0.3);
	dan.end();
	expect_roster({ &ann, &bob, &cat }, "Ann@0 Bob@1 Cat@2", 2);
	frame_s = 0.25;
	ann.kill();
	expect_roster({ &bob, &cat }, "Ann@1(away) Bob@0 Cat@2", 45);
	EXPECT_EQ(bob.state(), NetState::HOSTING);
	dan.start();
	expect_roster({ &bob, &cat, &dan }, "Ann@1(away) Bob@0 Cat@2 Dan@3", 20);

	for (Copy *copy : { &bob, &cat, &dan })
		copy->kill();
	for (Copy *copy : { &cat, &bob, &dan }) {
		copy->start();
		EXPECT_NE(copy->state(), NetState::OFF) << copy->name << " has forgotten the session";
		wait(5);
	}
	expect_roster({ &bob, &cat, &dan }, "Bob@0 Cat@2 Dan@3", 20);
}

TEST_F(LanTogether, APlayerRemovedByTheLostHostHasToAskTheNextOne) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &mal = join("Mal", ann);
	frame_s = 0.25;
	const int mals_id = mal.id();
	mal.kill(); // so he isn't told, and will look for the session
	ann.run([](FarmPlay &, int peer) { Net::instance->kick(peer); }, mals_id);
	wait(0.5);
	ann.kill();
	EXPECT_TRUE(wait_until([&] { return bob.state() == NetState::HOSTING; }, 45));
	for (Copy *copy : { &bob, &mal }) { // Bob knows it from his save, too
		copy->kill();
		copy->start();
	}
	expect_text(bob, "Mal WANTS TO JOIN YOUR GAME", 20);
	ann.start();
	expect_roster({ &ann, &bob }, "Ann Bob", 20);
}

// Whoever has ever played with Bob knows his token, and a host whom he asks gets his tickets.
TEST_F(LanTogether, NobodyComesInAsAnotherMember) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cat = join("Cat", ann), &eve = host("Eve");
	ann.run([](FarmPlay &, int peer) { Net::instance->kick(peer); }, cat.id());
	bob.run([](FarmPlay &) { Net::instance->leave(); });
	expect_roster({ &ann }, "Ann", 2);
	ask(bob, eve);
	expect_text(eve, "WANTS TO JOIN YOUR GAME", 5);
	const String token = eve.run([](FarmPlay &) { return Net::instance->pending[0].token; });
	const String tickets = eve.run([](FarmPlay &) { return Net::instance->pending[0].tickets; });
	bob.kill();
	for (Copy *thief : { &cat, &eve }) {
		thief->run([](FarmPlay &, String others) { Save::instance->net_tok = others; }, token);
		ask(*thief, ann);
		wait(1);
		thief->run([](FarmPlay &, String token, String tickets) {
			Net::instance->_send(kHostPeer, "join_req", dictionary_of({ { "proto", kProtocol }, { "tok", token }, { "seals", true }, { "tickets", tickets } }));
		}, token, tickets);
		answer(ann, "DECLINE");
		expect_roster({ &ann }, "Ann", 0);
		wait(1);
	}
	bob.start();
	ask(bob, ann);
	expect_roster({ &ann, &bob }, "Ann Bob", 3);
}

// Every phone with a hotspot has the same address.
TEST_F(LanTogether, WhatBobHasShownAtThisAddressOpensNoOtherGameHere) {
	Copy &eve = play("Eve"), &bob = play("Bob");
	eve.run([](FarmPlay &) { Net::instance->host("", "", ""); });
	ask(bob, eve);
	expect_text(eve, "WANTS TO JOIN YOUR GAME", 5);
	const String token = eve.run([](FarmPlay &) { return Net::instance->pending[0].token; });
	const String own_ticket = eve.run([](FarmPlay &) { return Net::instance->pending[0].own_ticket; });
	for (Copy *copy : { &bob, &eve })
		copy->run([](FarmPlay &) { Net::instance->leave(); });
	wait(1);

	Copy &ann = host("Ann");
	connect(bob, ann);
	bob.run([](FarmPlay &) { Net::instance->leave(); });
	eve.run([](FarmPlay &, String others) { Save::instance->net_tok = others; }, token);
	ask(eve, ann);
	wait(1);
	eve.run([](FarmPlay &, String token, String own_ticket) {
		Net::instance->_send(kHostPeer, "join_req", dictionary_of({ { "proto", kProtocol }, { "tok", token }, { "seals", true }, { "own", own_ticket }, { "tickets", "|" } }));
	}, token, own_ticket);
	answer(ann, "DECLINE");
	expect_roster({ &ann }, "Ann", 0);
}

TEST_F(LanTogether, AGuestWhoNeverHeardTheAnswerIsLetInAgainUnasked) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = play("Bob");
	ask(bob, ann);
	expect_text(ann, "WANTS TO JOIN YOUR GAME", 5);
	wait(1);
	bob.kill();
	ann.tap("ACCEPT");
	bob.start();
	bob.run([](FarmPlay &) { Net::instance->host("", "", ""); });
	ask(bob, ann);
	expect_roster({ &ann, &bob }, "Ann Bob", 3);
}

// He still has the members' key, and goes on as the host of his own half.
TEST_F(LanTogether, APlayerRemovedWhileHisWifiWasOffDrawsNobodyIntoHisGame) {
	own_addresses = true;
	Copy &mal = play("Mal"), &ann = host("Ann"), &bob = join("Bob", ann), &cat = join("Cat", ann); // his is the lowest address
	connect(mal, ann);
	const int mals_id = mal.id();
	frame_s = 0.25;
	mal.cut();
	wait(45);
	EXPECT_EQ(mal.state(), NetState::HOSTING);
	ann.run([](FarmPlay &, int peer) { Net::instance->kick(peer); }, mals_id);
	hand_over(ann, bob, false);
	wait(3);
	mal.restore();
	for (int i = 0; i < 70; i++) {
		wait(1);
		ASSERT_TRUE(bob.state() == NetState::HOSTING && cat.state() == NetState::JOINED) << "after " << i << " s";
	}
	expect_text(bob, "Mal WANTS TO JOIN YOUR GAME", 60);
	wait(19);
	expect_text(bob, "Mal WANTS TO JOIN YOUR GAME", 0);
	bob.run([](FarmPlay &) { Net::instance->accept_join(Net::instance->pending[0].peer); });
	expect_roster({ &bob, &cat, &mal }, "Bob Cat Mal", 2);
	wait(8);
	EXPECT_EQ(bob.state(), NetState::HOSTING) << "he doesn't follow the game that Mal has left";
	hand_over(bob, mal, true);
	wait(3);
	expect_roster({ &bob, &cat, &mal }, "Bob Cat Mal", 5);
	mal.cut();
	wait(40);
	mal.restore();
	expect_roster({ &bob, &cat, &mal }, "Bob Cat Mal", 30);
}

// Ann and Bob follow Dan, a host who has never heard of the removal and joins Mal's game.
TEST_F(LanTogether, MembersWhoKnowOfARemovalDoNotFollowTheirHostToTheRemovedPlayer) {
	own_addresses = true;
	Copy &mal = play("Mal"), &dan = play("Dan"), &ann = host("Ann"), &bob = join("Bob", ann);
	connect(mal, ann);
	connect(dan, ann);
	const int mals_id = mal.id();
	frame_s = 0.25;
	mal.cut();
	dan.cut();
	wait(45);
	ann.run([](FarmPlay &, int peer) { Net::instance->kick(peer); }, mals_id);
	dan.restore();
	expect_roster({ &ann, &bob, &dan }, "Ann Bob Dan Mal(away)", 30);
	EXPECT_EQ(dan.state(), NetState::HOSTING);
	mal.restore();
	for (int i = 0; i < 90; i++) {
		wait(1);
		for (Copy *copy : { &ann, &bob })
			ASSERT_FALSE(copy->run([](FarmPlay &) { return Net::instance->state == NetState::JOINED && Net::instance->host_name == "Mal"; })) << copy->name << " after " << i << " s";
	}
	expect_roster({ &ann, &bob, &dan }, "Ann Bob Dan", 30);
	EXPECT_EQ(error_of(mal), "THE HOST REMOVED YOU FROM THIS GAME");
}

TEST_F(LanTogether, TheNextHostKeepsAGameThatHeHasJustJoined) {
	own_addresses = true;
	Copy &ann = play("Ann"), &bob = play("Bob");
	ann.run([](FarmPlay &) { Net::instance->host("", "", ""); });
	bob.run([](FarmPlay &) { Net::instance->set_finding(true); });
	wait(4);
	connect(bob, ann);
	hand_over(ann, bob, false);
	wait(8);
	EXPECT_EQ(bob.state(), NetState::HOSTING);
	EXPECT_FALSE(printed(bob, "reconnect")) << bob.log;
}

TEST_F(LanTogether, TheHostHandsOverAndStaysAndTheNextHandsOverAndGoes) {
	own_addresses = true;
	Copy &ann = host("Ann", {}, "map"), &bob = join("Bob", ann), &cat = join("Cat", ann);
	hand_over(ann, cat, true);
	wait(1);
	expect_roster({ &ann, &bob, &cat }, "Ann@2 Bob@1 Cat@0", 5);
	EXPECT_EQ(cat.state(), NetState::HOSTING);
	EXPECT_EQ(ann.state(), NetState::JOINED);

	hand_over(cat, ann, false);
	wait(1);
	expect_roster({ &ann, &bob }, "Ann@0 Bob@1 Cat@2(away)", 5);
	EXPECT_EQ(cat.state(), NetState::OFF);
	EXPECT_FALSE(printed(ann, "planned=false") || printed(bob, "planned=false"));
}

TEST_F(LanTogether, AHostWhoseNetworkWasGoneForAMomentGathersHisFriendsAgain) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cat = join("Cat", ann);
	lan.unplug(ann.address);
	wait(2);
	EXPECT_EQ(ann.state(), NetState::RECONNECTING);
	lan.plug_in(ann.address);
	expect_roster({ &ann, &bob, &cat }, "Ann Bob Cat", 20);
	EXPECT_EQ(ann.state(), NetState::HOSTING);
}

TEST_F(LanTogether, TwoHostsOfOneSessionFindTogether) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	frame_s = 0.25;
	for (Copy *lonely : { &ann, &bob }) {
		lonely->cut();
		wait(40);
		EXPECT_TRUE(ann.state() == NetState::HOSTING && bob.state() == NetState::HOSTING);
		lonely->restore();
		expect_roster({ &ann, &bob }, "Ann Bob", 30);
	}
}

// Ann, who has both a cable and Wi-Fi, compares Bob's address with one of hers, and he his with the other: both leave to
// join each other.
TEST_F(LanTogether, TwoHostsWhoLeaveForEachOtherAtTheSameMomentFindTogether) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	ann.run([](FarmPlay &) { EXPECT_EQ(system("PATH=$PATH:/usr/sbin:/sbin; ip address add 192.168.77.13/24 dev eth0"), 0); });
	frame_s = 0.25;
	bob.cut();
	wait(40);
	for (double slow_frame_s : { 2.0, 0.25 }) { // after it, both look for other hosts in the same frames
		frame_s = slow_frame_s;
		wait(frame_s);
	}
	bob.restore();
	EXPECT_TRUE(wait_until([&] { return ann.state() == NetState::RECONNECTING && bob.state() == NetState::RECONNECTING; }, 10));
	expect_roster({ &ann, &bob }, "Ann Bob", 180); // mostly at once, or else when they next try
}

// Nothing marks their addresses as those of a home network.
TEST_F(LanTogether, TwoOnACableWithoutDhcpFindEachOtherAndStayTogether) {
	own_addresses = true;
	lan.network = "169.254.77";
	frame_s = 0.25;
	Copy &ann = play("Ann", { "--net=host", "--autoaccept" }), &bob = play("Bob", { "--net=find" });
	expect_roster({ &ann, &bob }, "Ann Bob", 10);
	EXPECT_EQ(text(ann.run([](FarmPlay &) { return Net::instance->host_address; })), ann.address);
	wait(60);
	expect_roster({ &ann, &bob }, "Ann Bob", 0);
	EXPECT_FALSE(printed(ann, "reconnect")) << ann.log;
}

TEST_F(LanTogether, LostMembersFindEachOtherWithoutBroadcasts) {
	own_addresses = true;
	lan.passes_broadcasts = false;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cat = join("Cat", ann);
	frame_s = 0.25;
	for (Copy *lonely : { &ann, &cat }) {
		lonely->cut();
		wait(40);
		EXPECT_EQ(lonely->state(), NetState::HOSTING);
		lonely->restore();
		expect_roster({ &ann, &bob, &cat }, "Ann Bob Cat", 30);
	}
}

// When it is back, each of the others hosts. Those whom Bob asks first have just gone over to Ann; or he, too, hosts by then,
// and is about to give up.
TEST_F(LanTogether, AGameRestartedWhileTheRouterWasOffFindsTheOthers) {
	own_addresses = true;
	frame_s = 0.25;
	Copy &ann = play("Ann"), &bob = play("Bob"), &cat = host("Cat"), &dan = join("Dan", cat);
	connect(ann, cat);
	connect(bob, cat);
	for (double off_s : { 38.5, 103.0 }) {
		bob.kill();
		for (Copy *copy : { &ann, &cat, &dan })
			copy->cut();
		wait(1);
		bob.start();
		bob.cut();
		wait(off_s);
		for (Copy *copy : { &ann, &bob, &cat, &dan })
			copy->restore();
		expect_roster({ &ann, &bob, &cat, &dan }, "Ann Bob Cat Dan", 45);
	}
}

TEST_F(LanTogether, AMemberWhoReturnsToAnEndedGamePlaysOnAlone) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cat = join("Cat", ann);
	frame_s = 0.5;
	const auto stop = [&](const Group &group) {
		for (Copy *copy : group)
			copy->kill();
	};
	stop({ &bob, &cat });
	ann.run([](FarmPlay &) { Net::instance->leave(); });
	bob.start();
	EXPECT_TRUE(wait_until([&] { return bob.state() == NetState::HOSTING; }, 50));
	wait(30);
	cat.start();
	expect_roster({ &bob, &cat }, "Bob Cat", 10);
	wait(70);
	expect_roster({ &bob, &cat }, "Bob Cat", 0);

	stop({ &bob, &cat });
	cat.start();
	EXPECT_TRUE(wait_until([&] { return cat.state() == NetState::HOSTING; }, 50));
	wait(58);
	EXPECT_EQ(cat.state(), NetState::HOSTING);
	expect_text(cat, "LOST THE GAME WITH Bob", 6);
	EXPECT_EQ(cat.state(), NetState::OFF);

	Copy &dan = play("Dan");
	cat.run([](FarmPlay &) { Net::instance->host("", "", ""); });
	connect(dan, cat);
	dan.kill();
	cat.run([](FarmPlay &) { Net::instance->leave(); });
	dan.start();
	EXPECT_TRUE(wait_until([&] { return dan.state() == NetState::HOSTING; }, 50));
	wait(50);
	ask(cat, dan);
	wait(30);
	answer(dan, "ACCEPT");
	expect_roster({ &cat, &dan }, "Cat Dan", 2);
}

void LanTogether::meet_with_a_third(bool has_key) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	frame_s = 0.25;
	if (!has_key) {
		forget_key(ann);
		expect_roster({ &ann, &bob }, "Ann Bob", 15);
	}
	ann.cut();
	wait(90); // Bob has dropped her
	Copy &cat = join("Cat", bob);
	ann.restore();
	int asked_s = 0;
	for (int i = 0; i < 70; i++) {
		wait(1);
		EXPECT_NE(cat.state(), NetState::HOSTING) << "after " << i << " s";
		asked_s += ann.sees("Cat WANTS TO JOIN YOUR GAME");
	}
	EXPECT_GT(asked_s, 35) << "each of her questions stands for a while";
	expect_roster({ &ann, &bob }, "Ann Bob", 0);
	expect_text(ann, "Cat WANTS TO JOIN YOUR GAME", 25); // between her tries the question is gone
	EXPECT_EQ(cat.state(), NetState::RECONNECTING);
	ann.run([](FarmPlay &, int peer) { Net::instance->accept_join(peer); }, ann.run([](FarmPlay &) { return Net::instance->pending[0].peer; }));
	expect_roster({ &ann, &bob, &cat }, "Ann Bob Cat", 2);
	wait(5);
	expect_roster({ &ann, &bob, &cat }, "Ann Bob Cat", 0);
}

TEST_F(LanTogether, AGuestOfTheOtherHostMustAskAndDrawsNobodyAway) {
	meet_with_a_third(true);
}

TEST_F(LanTogether, AGuestOfTheOtherHostMustAskEvenIfAnOlderCopyHasPlayed) {
	meet_with_a_third(false);
}

TEST_F(LanTogether, TheNextOneHostsWhenTheSuccessorCanNot) {
	own_addresses = true;
	Copy &ann = host("Ann"), &bob = join("Bob", ann), &cat = join("Cat", ann), &dan = join("Dan", ann);
	frame_s = 0.25;
	const auto take_port = [](FarmPlay &) {
		static Ref<PacketPeerUDP> &other_program = *new Ref<PacketPeerUDP>(memnew(PacketPeerUDP));
		EXPECT_EQ(other_program->bind(47820), OK);
	};
	bob.run(take_port);
	ann.kill();
	expect_text(bob, "YOU CAN'T HOST THIS GAME, LOOKING FOR ANOTHER HOST...", 25);
	expect_roster({ &bob, &cat, &dan }, "Ann(away) Bob Cat Dan", 25);
	EXPECT_EQ(cat.state(), NetState::HOSTING);

	hand_over(cat, bob, true);
	wait(2);
	EXPECT_EQ(cat.state(), NetState::RECONNECTING);
	expect_roster({ &bob, &cat, &dan }, "Ann(away) Bob Cat Dan", 45);
	EXPECT_EQ(cat.state(), NetState::HOSTING) << "the old host has it back";
}

// The session's id is no secret: every host broadcasts it.
struct LanStranger : LanTogether {
	Copy *eve = nullptr, *ann = nullptr, *bob = nullptr;
	double apart_s = 0;

	void meet() {
		own_addresses = true;
		eve = &play("Eve"); // the lowest address, to which the others would give way
		ann = &host("Ann");
		bob = &join("Bob", *ann);
		eve->run([](FarmPlay &) {
			EXPECT_EQ(system("PATH=$PATH:/usr/sbin:/sbin; for i in $(seq 40); do ip address add 192.168.77.$((100 + i))/24 dev eth0 || exit 1; done"), 0);
		});
		frame_s = 0.5;
	}
	String session() {
		return ann->run([](FarmPlay &) { return Net::instance->session_id; });
	}
	void call_by_seals(bool lets_them_in);
	static PacketPeerUDP &ear() { // Eve's
		static const Ref<PacketPeerUDP> &socket = *new Ref<PacketPeerUDP>(memnew(PacketPeerUDP));
		return **socket;
	}
	// As if a game were hosted at each of those 40 addresses, which repeats Ann's answers to everybody who asks
	void call_for(double seconds) {
		eve->run([](FarmPlay &) {
			ear().set_dest_address("192.168.77.12", 47821);
			ear().put_packet(String("KV_FIND").to_utf8_buffer());
		});
		wait(1);
		const Array calls = eve->run([](FarmPlay &) {
			Array heard;
			while (ear().get_available_packet_count() > 0)
				heard.append(ear().get_packet());
			return heard;
		});
		EXPECT_FALSE(calls.is_empty());
		call_for(seconds, calls);
	}
	void call_for(double seconds, const Array &calls) {
		for (double called_s = 0; called_s < seconds; called_s += 2) {
			eve->run([](FarmPlay &, Array answers) {
				for (int i = 1; i <= 40; i++) {
					Ref<PacketPeerUDP> socket(memnew(PacketPeerUDP));
					EXPECT_EQ(socket->bind(30000, vformat("192.168.77.%d", 100 + i)), OK);
					for (const char *address : { "192.168.77.12", "192.168.77.13" })
						for (int port : { 47821, 47822 }) {
							socket->set_dest_address(address, port);
							for (int answer = 0; answer < answers.size(); answer++)
								socket->put_packet(answers[answer]);
						}
				}
			}, calls);
			wait(2);
			apart_s += roster_of(*ann) == "Ann Bob" && bob->state() == NetState::JOINED ? 0 : 2;
		}
	}
};

TEST_F(LanStranger, HidesNoMemberBehindInventedGames) {
	meet();
	ann->cut();
	wait(40);
	EXPECT_EQ(bob->state(), NetState::HOSTING);
	const Array games = Array::make(String("KV_HOST|6|X|2|invented|sep|city").to_utf8_buffer());
	call_for(4, games);
	EXPECT_EQ(bob->run([](FarmPlay &) { return int(Net::instance->found.size()); }), 32);
	ann->restore();
	call_for(30, games);
	expect_roster({ ann, bob }, "Ann Bob", 0);
}

TEST_F(LanStranger, DisturbsNobodyByHostingTheirSession) {
	meet();
	eve->run([](FarmPlay &, String id) {
		Save::instance->net_last = dictionary_of({ { "sess", id }, { "at", Time::get_singleton()->get_unix_time_from_system() }, { "host", true } });
		Save::instance->write_file();
	}, session());
	eve->kill();
	eve->start();
	wait(60);
	EXPECT_EQ(eve->state(), NetState::HOSTING);
	EXPECT_EQ(text(eve->run([](FarmPlay &) { return Net::instance->session_id; })), text(session()));
	expect_roster({ ann, bob }, "Ann Bob", 0);
	EXPECT_FALSE(printed(*ann, "reconnect") || printed(*bob, "reconnect"));

	call_for(30);
	EXPECT_EQ(apart_s, 0);
	bob->cut();
	call_for(24);
	EXPECT_EQ(bob->state(), NetState::HOSTING);
	bob->restore();
	call_for(20);
	expect_roster({ ann, bob }, "Ann Bob", 0);
}

TEST_F(LanStranger, RemovesNobodyFromTheirSession) {
	meet();
	forget_key(*ann);
	expect_roster({ ann, bob }, "Ann Bob", 15);
	eve->run([](FarmPlay &, String id) {
		Save::instance->net_last = dictionary_of({ { "sess", id }, { "at", Time::get_singleton()->get_unix_time_from_system() }, { "host", true } });
		Save::instance->write_file();
	}, session());
	eve->kill();
	eve->start({ "--play", "--autoaccept" });
	for (int i = 0; i < 240; i++) {
		wait(0.5);
		eve->run([](FarmPlay &) {
			for (int peer : Net::instance->members.ids())
				Net::instance->kick(peer); // but not herself
		});
		ASSERT_TRUE(ann->state() != NetState::OFF && bob->state() != NetState::OFF) << error_of(*bob);
	}
	expect_roster({ ann, bob }, "Ann Bob", 20);
}

// A member had her address before, and she repeats what he said there.
void LanStranger::call_by_seals(bool lets_them_in) {
	meet();
	const String seals = ann->run([](FarmPlay &) {
		Ties ties;
		ties.key = Save::instance->net_last["key"];
		return "KV_SEAL|" + ties.seal("192.168.77.11");
	});
	eve->run([](FarmPlay &, String id, String said, bool accepts) {
		Net::instance->switches.auto_accept = accepts;
		Net::instance->host(id, "", "");
		ear().set_dest_address("192.168.77.12", 47821);
		ear().put_packet(said.to_utf8_buffer());
	}, session(), seals, lets_them_in);
	call_for(200, Array());
	EXPECT_GT(apart_s, 0);
	EXPECT_LT(apart_s, 45);
	expect_roster({ ann, bob }, "Ann Bob", 0);
}

TEST_F(LanStranger, CallsThemAwayOnlyOnceWithAMembersSeals) {
	call_by_seals(true);
}

TEST_F(LanStranger, CallsThemAwayOnlyOnceEvenIfSheLetsNobodyIn) {
	call_by_seals(false);
}

TEST_F(LanStranger, IsTriedLessAndLessOftenIfAnOlderCopyHasPlayed) {
	meet();
	forget_key(*ann);
	expect_roster({ ann, bob }, "Ann Bob", 15);
	call_for(18);
	EXPECT_EQ(apart_s, 0);
	call_for(300);
	EXPECT_GT(apart_s, 0) << "it could be an older copy whom they have lost";
	EXPECT_LT(apart_s, 70);
	expect_roster({ ann, bob }, "Ann Bob", 20);
}

TEST_F(LanTogether, ANinthPlayerIsToldThatTheGameIsFull) {
	frame_s = 0.25;
	Copy &ann = host("A");
	for (const char *name : { "B", "C", "D", "E", "F", "G", "H" })
		join(name, ann);
	Copy &ninth = play("I");
	ninth.run([](FarmPlay &) { Net::instance->begin("join", "127.0.0.1", "", ""); });
	expect_text(ninth, "GAME IS FULL", 9);
	EXPECT_EQ(roster_of(ann), "A B C D E F G H");
}

TEST_F(LanTogether, TheScriptedClientPlaysToItsEnd) {
	frame_s = 0.125;
	Copy &ann = play("Ann", { "--stage=3", "--net=host", "--autoaccept", "--autotrade", "--nettest=host" });
	Copy &bob = play("Bob", { "--stage=3", "--net=join:127.0.0.1", "--nettest=client" });
	expect_log(bob, "NETTEST done", 70);
	for (const char *line : { "strip members=1", "chat reply ok=true", "host_pic=true", "buy egg at home -> ''", "visiting=1 ghost=true", "buy egg while visiting -> ''",
				 "back home visiting=0", "after drop state=4 (4=JOINED) members=2", "history_from_host=2", "chat replies=2" })
		expect_log(bob, line, 0);
	expect_log(ann, "NETTEST accepted Bob back=true", 0);
}

} // namespace

} // namespace godot
