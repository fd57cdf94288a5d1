// Presence, news, chat and photos, against peers that say what the test wants.

#include "game/friends/avatars.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/people/stack_carrier.h"
#include "game/profile/reports.h"
#include "game/stations/item.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/hostile_play.h"

#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

PackedByteArray zeros(int size) {
	PackedByteArray bytes;
	bytes.resize(size);
	bytes.fill(0);
	return bytes;
}

PackedByteArray position(int peer, float x) {
	PackedByteArray packet;
	PositionRecord{ peer, { 0, x }, 0 }.append_to(packet);
	return packet;
}

PackedByteArray speech_of(int talker) {
	PackedByteArray packet = zeros(VoicePacket::kBytes);
	packet.encode_u32(VoicePacket::kSender, talker);
	return packet;
}

PackedInt32Array numbers(std::initializer_list<int> all) {
	PackedInt32Array list;
	for (const int number : all)
		list.append(number);
	return list;
}

// A picture file of exactly that size
PackedByteArray photo_file(int size) {
	PackedByteArray bytes = Image::create_empty(64, 64, false, Image::FORMAT_RGB8)->save_png_to_buffer();
	bytes.append_array(zeros(size - int(bytes.size())));
	return bytes;
}

int64_t ticks() {
	return int64_t(Time::get_singleton()->get_ticks_msec());
}

struct LanTalk : HostilePlay {
	LanTalk() { frame_s = 0.05; }

	static Net *net() { return Net::instance; }
	int id(const String &name) { return peer(name).id(); }
	void await_team_bonus() { wait(4); } // it makes news of its own
	void count_signals(std::initializer_list<const char *> names) {
		for (const char *name : names)
			net()->connect(name, fn(net(), [this] { signals++; }));
	}
	static Dictionary line(int number, const String &token = "tokenBob") {
		return dictionary_of({ { "id", vformat("id%d", number) }, { "k", token }, { "t", vformat("LINE %d", number) }, { "at", 1000 + number } });
	}
	static Array lines(int from, int to) {
		Array list;
		for (int i = from; i <= to; i++)
			list.append(line(i));
		return list;
	}
	static std::string said(const String &with = "") {
		std::string lines;
		for (const ChatLine &shown : net()->chat_lines(with))
			lines += text(shown.text) + ", ";
		return lines;
	}
	void break_off(MadeUpPeer &host, const Array &history) { // and he comes back with this history
		host.close();
		ASSERT_TRUE(wait_until([] { return net()->state == NetState::RECONNECTING; }, 1));
		host.forget();
		host.host();
		ASSERT_TRUE(wait_until([&] { return host.got("join_req"); }, 9));
		Dictionary roster;
		roster[kHostPeer] = dictionary_of({ { "n", "Ann" }, { "tok", host.token } });
		host.send("join_ok", { { "roster", roster } });
		host.send("chat_hist", { { "l", history } });
		settle();
	}

	struct Call {
		const char *sender, *method;
		Variant argument;
	};
	void expect_calls_ignored(std::initializer_list<Call> calls) {
		for (const Call &call : calls) {
			SCOPED_TRACE(testing::Message() << "row " << &call - calls.begin() << ": " << call.method);
			peer(call.sender).call(call.method, call.argument);
			deliver(peer(call.sender));
			EXPECT_EQ(net()->voice->stats.recv, 0);
			EXPECT_NEAR(net()->ping_ms(net()->room().front()), 100, 100);
			for (const int member : net()->members.ids())
				EXPECT_TRUE(net()->samples_of(member).empty());
		}
	}

	int signals = 0;
};

} // namespace

// --- Presence

TEST_F(LanTalk, PositionsGoOutWhenTheFarmerMovesAndTwiceASecondWhenHeStands) {
	host_with({ "Ann", "Bob" });
	frame_s = 0.051;
	peer("Ann").forget();
	wait(20 * frame_s);
	EXPECT_EQ(peer("Ann").calls_of("_pos").size(), 2u);
	peer("Ann").forget();
	for (int i = 0; i < 10; i++, frame(frame_s))
		put_farmer(farmer_at() + Vector3(0.03f, 0, 0));
	frame(frame_s);
	EXPECT_NEAR(peer("Ann").calls_of("_pos").size(), 10, 1);

	peer("Bob").forget();
	for (int x = 1; x <= 11; x++)
		peer("Ann").call("_pos", position(id("Bob"), float(x)) + position(id("Ann"), 99)); // the first record counts, as hers
	settle();
	ASSERT_EQ(net()->samples_of(id("Ann")).size(), 10u);
	EXPECT_EQ(net()->samples_of(id("Ann")).front().x, 2);
	EXPECT_TRUE(net()->samples_of(id("Bob")).empty());
	const auto places_of_ann = [&](const String &listener) {
		std::vector<float> places;
		for (const Array &arguments : peer(listener).calls_of("_pos"))
			for (int offset = 0; offset < PackedByteArray(arguments[0]).size(); offset += PositionRecord::kBytes)
				if (const PositionRecord record = PositionRecord::read(arguments[0], offset); record.peer == id("Ann"))
					places.push_back(record.sample.x);
		return places;
	};
	EXPECT_EQ(places_of_ann("Bob"), std::vector({ 11.0f }));
	EXPECT_TRUE(places_of_ann("Ann").empty());
}

TEST_F(LanTalk, AStatusGoesOutWhenItChangesAndElseEveryThreeSeconds) {
	MadeUpPeer &host = join_host("Ann");
	wait(1);
	host.forget();
	wait(6);
	EXPECT_EQ(host.messages("st").size(), 2u);
	world()->money = 777;
	for (const char *kind : { "milk", "egg", "milk" })
		world()->player->stack->add(Item::spawn(kind, farmer_at()));
	wait(0.7);
	const Dictionary status = host.last("st");
	EXPECT_EQ(status.size(), 16);
	EXPECT_EQ(text(vformat("%s %s %s %s %s", status["n"], status["m"], status["c"], status["o"], status["v"])), "Me 777 egg:1,milk:2 farmer false");
}

TEST_F(LanTalk, FourSecondsOfSilenceMakeAMemberAwayUnlessHeAskedForTime) {
	host_with({ "Ann", "Bob", "Cy" });
	peer("Bob").send("hold");
	peer("Cy").send("hold", { { "s", 1e9 } });
	frame_s = 0.25;
	for (const char *name : { "Ann", "Bob", "Cy" })
		peer(name).is_silent = true;
	const double began = Net::now_s();
	for (const auto &[name, seconds] : { std::pair("Ann", 4), std::pair("Bob", 10), std::pair("Cy", 40) }) {
		const int silent = id(name);
		EXPECT_TRUE(wait_until([&] { return net()->is_away(silent); }, 45));
		EXPECT_NEAR(Net::now_s() - began, seconds, 1) << name;
		EXPECT_FALSE(net()->is_ready(silent));
		EXPECT_EQ(net()->ping_ms(silent), -1);
	}
}

TEST_F(LanTalk, AClientKnowsOfTheOthersWhatTheHostTells) {
	MadeUpPeer &host = join_host("Ann", { "Bob", "Cy", "Di" });
	host.is_silent = true;
	wait(2);
	host.call("_lat", numbers({ 2, 30, 0, 3, -1, 0, 4, 30, 3000, 7 }));
	host.call("_pos", position(2, 5) + position(3, 6) + zeros(21));
	for (int i = 0; i < 40; i++)
		host.call("_po", ticks() - 150);
	frame(frame_s);
	EXPECT_NEAR(net()->ping_ms(kHostPeer), 200, 1);
	EXPECT_EQ(net()->ping_ms(2), net()->ping_ms(kHostPeer) + 30);
	EXPECT_EQ(net()->ping_ms(3), -1);
	EXPECT_EQ(net()->samples_of(3).size(), 1u);
	EXPECT_TRUE(net()->is_ready(4));
	wait(1.1);
	EXPECT_TRUE(net()->is_away(4) && net()->is_ready(2));
	wait(3);
	EXPECT_TRUE(net()->is_away(kHostPeer) && net()->is_away(2));
}

// --- News

TEST_F(LanTalk, NewsEntersTheFeedsAndFollowsItsMemberToANewId) {
	host_with({ "Ann" });
	await_team_bonus();
	for (int i = 1; i <= 21; i++)
		peer("Ann").send("act", { { "t", vformat("NEWS %d", i) }, { "l", 1 } });
	peer("Ann").send("act", { { "t", String("X").repeat(200) }, { "l", 7 } });
	peer("Ann").send("act", { { "t", "SMALL" }, { "l", -3 } });
	peer("Ann").send("act", { { "t", "ABOUT ME" }, { "l", 2 }, { "w", Save::instance->net_token() } });
	settle();
	bring_in("Ann");
	const MemberFeed feed = net()->feed_of(id("Ann"));
	ASSERT_EQ(feed.lines.size(), 20u);
	EXPECT_EQ(feed.unseen, 22);
	EXPECT_EQ(feed.lines.front().text.length(), 80);
	EXPECT_EQ(feed.lines.front().level, 2);
	EXPECT_EQ(text(feed.lines.back().text), "NEWS 3");
	EXPECT_EQ(text(net()->member(id("Ann")).act), "ABOUT ME");
	EXPECT_EQ(text(net()->feed.back()), "Ann: NEWS 15");
	net()->mark_feed_seen(id("Ann"));
	EXPECT_EQ(net()->feed_of(id("Ann")).unseen, 0);

	net()->post_act("BUILT A BARN", 1, "");
	world()->mission_event("sell", "egg", 2);
	world()->mission_event("sell", "egg", 3);
	wait(10.5);
	EXPECT_EQ(peer("Ann").messages("act").size(), 2u);
	EXPECT_EQ(text(JSON::stringify(peer("Ann").last("act"))), R"({"l":0,"t":"SOLD 5 EGGS","w":""})");
	EXPECT_EQ(text(net()->feed.front()), "YOU: BUILT A BARN");
}

// --- Chat

TEST_F(LanTalk, ALineIsCleanedAndCut) {
	const String many = String("a").repeat(450);
	const std::pair<String, String> cases[] = {
		{ " one\ttwo\r\nthree ", "one two  three" },
		{ String(U"a\u202Eb\u2066c\x7F\x01 أهلاً"), String(U"abc أهلاً") },
		{ many, many.left(200) },
		{ String(" ").repeat(399) + many, "a" },
	};
	for (const auto &[typed, sent] : cases)
		EXPECT_EQ(text(Net::clean_chat(typed)), text(sent));
}

TEST_F(LanTalk, TheHostSaysWhoseALineIsAndLetsNobodyFlood) {
	host_with({ "Ann", "Bob" });
	for (int i = 0; i < 20; i++)
		peer("Ann").send("chat", { { "id", vformat("a%d", i) }, { "t", String("X").repeat(500) }, { "p", "nonsense" }, { "k", "tokenBob" }, { "n", "Bob" }, { "at", 5 } });
	settle();
	EXPECT_EQ(peer("Bob").messages("chat").size(), 12u);
	EXPECT_FALSE(peer("Ann").got("chat"));
	const Dictionary got = peer("Bob").last("chat");
	EXPECT_EQ(text(vformat("%s %s '%s' %d", got["k"], got["n"], got["p"], String(got["t"]).length())), "tokenAnn Ann '' 200");
	EXPECT_NEAR(double(got["at"]), kFirstDay, 100);

	frame_s = 0.3;
	for (int i = 0; i < 55; i++, wait(1.3))
		net()->send_chat(vformat("LINE %d", i), "", i == 54 ? "tokenAnn" : "");
	const Array history = bring_in("Cy").last("chat_hist")["l"];
	ASSERT_EQ(history.size(), 50);
	EXPECT_EQ(text(Dictionary(history.back())["t"]), "LINE 53");
}

TEST_F(LanTalk, AHistoryIsMergedAndOnlyWhatWasMissedIsUnread) {
	MadeUpPeer &host = join_host("Ann");
	host.send("chat_hist", { { "l", lines(1, 60) } });
	settle();
	EXPECT_EQ(net()->chat.lines.size(), 50u);
	EXPECT_EQ(net()->unread_count(), 0);

	Array again = lines(58, 62);
	again.append_array(Array::make(line(5), line(63, Save::instance->net_token()), 7, Dictionary()));
	host.send("chat_hist", { { "l", again } });
	host.send("chat", line(62));
	settle();
	EXPECT_EQ(net()->chat.lines.size(), 54u);
	EXPECT_EQ(text(net()->chat.lines.front().text), "LINE 5");
	EXPECT_EQ(net()->unread_count(), 2);

	host.send("chat_hist", { { "l", lines(100, 146) } });
	host.send("chat", line(5)); // it has just been pushed out
	settle();
	EXPECT_EQ(net()->chat.lines.size(), 100u);
	EXPECT_EQ(text(net()->chat.lines.back().text), "LINE 5");
}

TEST_F(LanTalk, AfterABreakTheHostsOrderHoldsAndHeIsToldWhatHeNeverHeard) {
	MadeUpPeer &host = join_host("Ann");
	net()->send_chat("OLD", "", "");
	host.send("chat", line(1)); // by his clock, which is far behind
	settle();
	net()->send_chat("HEARD", "", "");
	net()->send_chat("PRIVATE", "", host.token);
	settle();
	host.send("chat_ok", { { "id", host.last("chat")["id"] } }); // or it might have been lost on its way
	Dictionary reply = line(2, host.token);
	reply["to"] = Save::instance->net_token();
	host.send("chat", reply);
	settle();
	net()->send_chat("LOST", "", "");
	settle();
	Dictionary heard = line(2, Save::instance->net_token());
	heard["id"] = host.messages("chat")[1]["id"];
	const Array history = Array::make(line(1), heard, line(3)); // he leaves it out on purpose
	break_off(host, history);
	for (int i = 0; i < 2; i++)
		host.send("chat_hist", { { "l", history } });
	settle();
	EXPECT_EQ(said(), "OLD, LINE 1, HEARD, LINE 3, LOST, ");
	EXPECT_EQ(said(host.token), "PRIVATE, LINE 2, ");
	EXPECT_EQ(net()->unread_count(), 3);
	ASSERT_EQ(host.messages("chat").size(), 1u);
	EXPECT_EQ(text(host.last("chat")["t"]), "LOST");
}

TEST_F(LanTalk, WhatAFriendRepeatsToTheHostHidesNoNewsAndStaysBehindItsQuestion) {
	MadeUpPeer &host = join_host("Ann");
	host.send("chat", line(1));
	settle();
	net()->send_chat("QUESTION", "", ""); // while somebody else hosted
	Dictionary answer = line(2);
	host.send("chat", answer);
	settle();
	answer["at"] = 1010;
	break_off(host, Array::make(line(1), line(3), answer));
	EXPECT_EQ(said(), "LINE 1, LINE 3, QUESTION, LINE 2, ");
	EXPECT_EQ(net()->unread_count(), 3);
	EXPECT_EQ(text(host.last("chat")["t"]), "QUESTION");
}

TEST_F(LanTalk, AHostWhoWasCutOffIsToldWhatWasSaidMeanwhile) {
	MadeUpPeer &host = join_host("Ann");
	int said = 0;
	for (const Array &known : { Array::make(line(1)), Array() }) {
		host.send("chat", line(++said));
		host.stand_at(0, 0);
		settle();
		net()->send_chat(vformat("QUESTION %d", said), "", ""); // while another hosted
		host.send("chat", line(++said));
		settle();
		break_off(host, known);
		ASSERT_EQ(host.messages("chat").size(), 1u);
		EXPECT_EQ(text(host.last("chat")["t"]), text(vformat("QUESTION %d", said - 1)));
	}
}

TEST_F(LanTalk, APrivateLineIsRepeatedUntilItsReaderConfirmsIt) {
	host_with({ "Ann" });
	net()->send_chat("PSST", "", "tokenAnn");
	for (const bool is_confirmed : { false, false, true }) {
		wait(4);
		peer("Ann").stand_at(0, 0); // after a short break positions come through again, before her link is given up
		if (is_confirmed)
			peer("Ann").send("chat_ok", { { "id", peer("Ann").last("chat")["id"] } });
		settle();
		peer("Ann").close();
		settle();
		EXPECT_EQ(bring_in("Ann").got("chat"), !is_confirmed);
	}
}

TEST_F(LanTalk, AFullChatStaysAsItIsWhenItsHistoryComesAgain) {
	MadeUpPeer &host = join_host("Ann");
	for (int i = 1; i <= 100; i++) {
		Dictionary said = line(i);
		if (i > 30)
			said["to"] = Save::instance->net_token();
		host.send("chat", said);
	}
	settle();
	for (const char *talk : { "", "tokenBob" })
		net()->mark_read(talk);
	Array history = lines(1, 30);
	history.append(line(101));
	for (int times = 0; times < 3; times++) {
		host.send("chat_hist", { { "l", history } });
		settle();
		EXPECT_EQ(net()->unread_count(), 1);
		EXPECT_EQ(net()->chat_lines("").size(), 30u);
		EXPECT_EQ(net()->chat_lines("tokenBob").size(), 70u);
	}
}

TEST(ChatLog, WhatIsDroppedIsNoLongerUnread) {
	ChatLog log;
	const auto say = [&log](const char *writer, const char *to = "") {
		ChatLine line;
		line.token = writer;
		line.to = to;
		log.add(line, true);
	};
	say("Ann", "me");
	log.private_unread.clear(); // read
	say("Ann", "me");
	say("Bob", "me");
	for (int i = 0; i < 98; i++)
		say("Ann");
	EXPECT_EQ(log.unread_of("Ann"), 1);
	say("Ann");
	EXPECT_EQ(log.unread_of("Ann"), 0);
	EXPECT_EQ(log.unread_of("Bob"), 1);
	say("Ann");
	EXPECT_TRUE(log.private_unread.empty());
}

TEST(ChatLog, LateLinesComeLastInTheOrderInWhichTheyWereSaid) {
	ChatLog log;
	const auto say = [&log](const char *words, double said_s, const char *writer = "Ann", const char *to = "") {
		ChatLine line;
		line.text = words;
		line.token = writer;
		line.to = to;
		line.said_s = said_s;
		line.late = said_s > 0;
		log.add(line, true);
	};
	say("live", 0);
	say("3", 3);
	say("5", 5);
	say("to me: 4", 4, "Ann", "me");
	say("4", 4);
	say("to Ann: 2", 2, "me", "Ann");
	say("live again", 0);
	say("2", 2);
	say("6", 6);
	std::string order;
	for (const ChatLine &line : log.lines)
		order += text(line.text) + ", ";
	EXPECT_EQ(order, "live, 2, 3, 4, 5, to Ann: 2, to me: 4, live again, 6, ");
}

// Its lines have two clocks' times: mine, and those of the host before me.
TEST_F(LanTalk, AHistoryKeepsItsOrderUnderTheNextHost) {
	MadeUpPeer &hal = join_host("Hal");
	hal.send("chat", line(1));
	settle();
	net()->send_chat("MINE", "", "");
	hal.send("chat", line(2));
	settle();
	hal.close();
	ASSERT_TRUE(wait_until([] { return net()->is_host(); }, 20));
	const Array history = bring_in("Ann").last("chat_hist")["l"];
	ASSERT_EQ(history.size(), 3);
	for (int i = 1; i < 3; i++)
		EXPECT_GE(int64_t(Dictionary(history[i])["at"]), int64_t(Dictionary(history[i - 1])["at"])) << i;
}

// --- Photos

TEST_F(LanTalk, APhotoIsAskedForUntilItCameWholeAndThenHandedOn) {
	host_with({ "Bob" });
	const PackedByteArray photo = photo_file(2 * 8192 + 1);
	const String hash = Avatars::photo_hash(photo);
	MadeUpPeer &ann = bring_in("Ann", { { "av", Avatars::photo_key(hash) } });
	const auto send = [&](MadeUpPeer &sender, std::initializer_list<int> order, const PackedByteArray &bytes) {
		for (const int i : order)
			sender.send("av_data", { { "h", hash }, { "i", i }, { "n", 3 }, { "b", bytes.slice(i * 8192, (i + 1) * 8192) } });
		settle();
	};
	frame_s = 0.25;
	wait(2);
	send(peer("Bob"), { 0, 1, 2 }, photo);
	send(ann, { 0, 1, 2 }, zeros(int(photo.size())));
	send(ann, { 0, 1, 2 }, photo);
	EXPECT_FALSE(Avatars::has_photo(hash)) << "Bob wasn't asked, and Ann has had her turn";
	EXPECT_EQ(ann.messages("av_req").size(), 1u);

	ASSERT_TRUE(wait_until([&] { return ann.messages("av_req").size() == 2; }, 9));
	count_signals({ "avatar_ready" });
	send(ann, { 2, 0 }, photo);
	const Entries bad_chunks[] = { // each would spoil the photo
		{ { "i", 1 }, { "n", 3 }, { "b", "text" } },
		{ { "i", 1 }, { "n", 3 }, { "b", zeros(8193) } },
		{ { "i", 3 }, { "n", 3 }, { "b", zeros(1) } },
		{ { "i", -1 }, { "n", 3 }, { "b", zeros(1) } },
		{ { "i", 0 }, { "n", 9 }, { "b", zeros(1) } },
		{ { "b", zeros(1) } },
	};
	for (const Entries &entries : bad_chunks) {
		Dictionary chunk = dictionary_of(entries);
		chunk["h"] = hash;
		ann.send("av_data", chunk);
	}
	send(ann, { 1 }, photo);
	EXPECT_EQ(Avatars::photo_bytes(hash), photo);
	EXPECT_EQ(signals, 1);

	peer("Bob").send("av_req", { { "h", hash } });
	settle();
	EXPECT_EQ(peer("Bob").messages("av_data").size(), 3u);
	EXPECT_EQ(PackedByteArray(peer("Bob").last("av_data")["b"]).size(), 1);
}

// --- Visits

TEST_F(LanTalk, AFarmIsAcceptedOnceAndOnlyFromTheFriendWhoWasAsked) {
	host_with({ "Ann", "Bob" });
	count_signals({ "visit_ready" });
	const auto answer = [&](const String &name, const Variant &farm) {
		peer(name).send("farm", { { "f", farm } });
		frame(frame_s);
	};
	for (const Variant &nonsense : { Variant("{"), Variant("[1]"), Variant(7), Variant(String("[").repeat(100000)) }) {
		net()->visit(id("Ann"));
		answer("Ann", nonsense);
	}
	net()->visit(id("Ann"));
	peer("Ann").send("fol_no", { { "why", "home" } });
	answer("Ann", "{}");
	net()->visit(id("Ann"));
	answer("Bob", "{}");
	EXPECT_EQ(signals, 0);

	bring_in("Ann"); // under a new id
	answer("Ann", R"({"money":4321})");
	answer("Ann", "{}");
	wait_for_farm();
	EXPECT_EQ(signals, 1);
	EXPECT_EQ(World::visited_peer, id("Ann"));
	EXPECT_EQ(double(peer("Bob").last("hold")["s"]), 20);
	EXPECT_EQ(text(peer("Bob").last("act")["t"]), "VISITED Ann'S FARM");

	TradeHome::add_money(55 - TradeHome::home_money());
	peer("Bob").send("farm_req");
	wait(0.7);
	EXPECT_EQ(read_int(JSON::parse_string(peer("Bob").last("farm")["f"]), "money"), 55) << "my own, not the one that I look at";
	EXPECT_EQ(int(peer("Bob").last("st")["vp"]), id("Ann"));
}

// --- Hostile peers

TEST_F(LanTalk, AHostIgnoresWhatAGuestMayNotSay) {
	host_with({ "Ann", "Bob" });
	stranger("Eve");
	Avatars::make_test_photo();
	const PackedByteArray photo = photo_file(1000);
	const String mine = Avatars::hash_of(Avatars::my_key()), unasked = Avatars::photo_hash(photo), huge = String("x").repeat(200000);
	await_team_bonus();
	expect_ignored({
		// She is connected, but was never let in.
		{ "Eve", "act", { { "t", "HI" }, { "l", 2 } } },
		{ "Eve", "st", { { "id", id("Ann") }, { "m", 5 } } },
		{ "Eve", "chat", { { "id", "e" }, { "t", "HI" } } },
		{ "Eve", "av_req", { { "h", mine } } },
		{ "Eve", "farm_req", {} },
		{ "Eve", "fol_ask", {} },
		{ "Eve", "fol_ok", {} },
		{ "Eve", "fol_no", {} },
		{ "Eve", "pres", { { "device", "0123456789abcdef" } } },
		// Only a host says these.
		{ "Ann", "chat_hist", { { "l", lines(1, 3) } } },
		{ "Ann", "kicked", {} },
		{ "Ann", "st", { { "id", id("Bob") }, { "n", "Ann" } } },
		{ "Ann", "fwd", { { "to", id("Bob") }, { "t", "chat" }, { "d", line(1) } } },
		// Nobody asked for these.
		{ "Ann", "farm", { { "f", "{}" } } },
		{ "Ann", "av_req", { { "h", unasked } } },
		{ "Ann", "av_data", { { "h", unasked }, { "i", 0 }, { "n", 1 }, { "b", photo } } },
		// These say nothing, or to nobody. (At most five lines, or the rate limit would refuse them.)
		{ "Ann", "act", { { "t", 5 }, { "l", 2 } } },
		{ "Ann", "st", { { "n", 5 }, { "m", "rich" }, { "act", "X" }, { "tok", "tokenBob" }, { "mu", true } } },
		{ "Ann", "chat", { { "t", "NO ID" } } },
		{ "Ann", "chat", { { "id", huge }, { "t", " \n " }, { "p", huge } } },
		{ "Ann", "chat", { { "id", "a" }, { "t", "TO NOBODY" }, { "to", huge } } },
		{ "Ann", "chat", { { "id", "a" }, { "t", "TO MYSELF" }, { "to", "tokenAnn" } } },
		{ "Ann", "av_req", { { "h", "../avatars/" + mine } } },
		{ "Ann", "av_req", { { "h", mine + huge } } },
	});
	EXPECT_TRUE(Reports::instance->guests.is_empty());

	expect_calls_ignored({
		{ "Eve", "_pos", position(id("Ann"), 1) },
		{ "Eve", "_vo", speech_of(id("Ann")) },
		{ "Ann", "_pos", zeros(21) },
		{ "Ann", "_pos", position(0, NAN) },
		{ "Ann", "_pos", position(0, 200000) },
		{ "Ann", "_pi", INT64_MIN },
		{ "Ann", "_po", INT64_MIN },
		{ "Ann", "_po", ticks() - 10000 },
		{ "Ann", "_po", ticks() + 60000 },
		{ "Ann", "_vo", zeros(647) },
		{ "Ann", "_vo", zeros(649) },
		{ "Ann", "_vo", zeros(200000) },
	});
	expect_error("Remote call of peer"); // the engine refuses these
	expect_calls_ignored({
		{ "Ann", "_lat", numbers({ id("Bob"), 5000, 0 }) },
		{ "Ann", "_pos", "here" },
		{ "Ann", "_pi", Dictionary() },
		{ "Ann", "_po", zeros(8) },
		{ "Ann", "_vo", 648 },
	});
	EXPECT_EQ(errors().size(), 5u);
	EXPECT_TRUE(peer("Bob").calls_of("_vo").empty());
}

TEST_F(LanTalk, AClientIgnoresWhatItsHostMayNotSay) {
	join_host("Ann", { "Bob", "Cy" });
	net()->members.find(3)->muted = true;
	const int me = net()->my_id();
	await_team_bonus();
	expect_ignored({
		{ "Ann", "st", { { "id", me }, { "n", "FOOL" } } },
		{ "Ann", "st", { { "id", 99 }, { "m", 1 } } },
		{ "Ann", "via", { { "f", 99 }, { "t", "act" }, { "d", dictionary_of({ { "t", "HI" } }) } } },
		{ "Ann", "via", { { "f", 2 }, { "t", "farm" }, { "d", dictionary_of({ { "f", "{}" } }) } } },
		{ "Ann", "pres", { { "device", "0123456789abcdef" } } },
		{ "Ann", "chat", { { "id", "a" }, { "t", "NOT FOR ME" }, { "to", "tokenBob" } } },
		{ "Ann", "chat_hist", { { "l", line(1) } } },
		{ "Ann", "av_req", { { "h", "0123456789abcdef" } } },
	});
	EXPECT_TRUE(Reports::instance->guests.is_empty());

	expect_calls_ignored({
		{ "Ann", "_pos", position(me, 1) + position(99, 1) + position(2, INFINITY) },
		{ "Ann", "_pos", zeros(200000) },
		{ "Ann", "_lat", numbers({ 99, INT32_MAX, INT32_MIN, kHostPeer, INT32_MAX }) },
		{ "Ann", "_vo", speech_of(me) },
		{ "Ann", "_vo", speech_of(3) },
		{ "Ann", "_vo", speech_of(99) },
	});

	send_spoiled("Ann", "chat_hist", { { "l", lines(1, 1) } }, [] { EXPECT_LE(net()->chat.lines.size(), 1u); });
	send_spoiled("Ann", "chat", { { "id", "a" }, { "k", "b" }, { "n", "c" }, { "t", "d" }, { "p", "ok" }, { "at", 1 }, { "av", "p:g1" }, { "to", "" } }, [] {
		for (const ChatLine &line : std::exchange(net()->chat.lines, {}))
			EXPECT_TRUE(JSON::stringify(line.to_dict()).length() < 330 && line.at >= 0);
	});
}

TEST_F(LanTalk, NoValueFromAGuestGetsFurtherThanItsLimits) {
	const String hash = "0123456789abcdef";
	host_with({ "Bob" });
	const int ann = bring_in("Ann", { { "av", Avatars::photo_key(hash) } }).id();
	await_team_bonus();
	send_spoiled("Ann", "av_req", { { "h", hash } }, [&] { EXPECT_FALSE(peer("Ann").got("av_data")); });
	send_spoiled("Ann", "av_data", { { "h", hash }, { "i", 0 }, { "n", 2 }, { "b", zeros(5) } }, [&] { EXPECT_FALSE(Avatars::has_photo(hash)); });
	send_spoiled("Ann", "act", { { "t", "HI" }, { "l", 1 }, { "w", "" } }, [&] {
		for (const FeedLine &line : net()->feed_of(ann).lines)
			EXPECT_TRUE(line.text.length() <= 80 && (line.level == 1 || line.level == 2));
	});
	send_spoiled("Ann", "chat", { { "id", "a" }, { "t", "HI" }, { "p", "ok" }, { "to", "" } }, [&] {
		for (const Dictionary &line : peer("Bob").messages("chat"))
			EXPECT_TRUE(JSON::stringify(line).length() < 330 && String(line["k"]) == "tokenAnn");
		peer("Bob").forget();
		net()->chat = ChatLog();
	});
	send_spoiled("Ann", "st", { { "id", 1 }, { "n", "Ann" }, { "m", 1 }, { "vp", 0 }, { "pets", Array() }, { "av", "" } }, [&] {
		EXPECT_LE(net()->name_of(ann).length(), 16);
		for (const Dictionary &status : peer("Bob").messages("st"))
			EXPECT_TRUE(status["m"].get_type() == Variant::INT && JSON::stringify(status).length() < 400);
		peer("Bob").forget();
	});
	net()->connect("follow_answer", fn_call(net(), [](const Variant **arguments, int) {
		EXPECT_LE(String(*arguments[2]).length(), 16);
		return Variant();
	}));
	for (const char *type : { "fol_ok", "fol_no" })
		send_spoiled("Ann", type, { { "why", "home" } }, [&] { EXPECT_FALSE(world()->following); });
	net()->visit(ann);
	send_spoiled("Ann", "farm", { { "f", "{}" } }, [&] {
		EXPECT_EQ(World::visited_peer, 0);
		net()->visit(ann);
	});
	send_spoiled("Ann", "hold", { { "s", 1 } }, [&] { EXPECT_LT(net()->silence(ann), 1); });
}

} // namespace godot
