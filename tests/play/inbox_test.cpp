// Gifts, messages and the leaderboard, from a web service that keeps an item until it is acknowledged.

#include "game/data/farm_data.h"
#include "game/economy/farm_gifts.h"
#include "game/people/hauler.h"
#include "game/profile/farm_inbox.h"
#include "game/profile/reports.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "web_play.h"

#include <godot_cpp/classes/time.hpp>

#include <fstream>
#include <sstream>

namespace godot {
namespace {

using Texts = std::vector<std::string>;

std::string contents_of(const std::string &path) {
	std::stringstream all;
	all << std::ifstream(path).rdbuf();
	return all.str();
}

struct Inbox : WebPlay {
	std::mutex guard; // of the three below
	WebServer::Answer items = { 200, "{}" }, board = { 500 };
	std::string on_disk_at_ack;

	WebServer server{ [this](const WebServer::Request &request) {
		std::lock_guard lock(guard);
		if (request.path != "/api/inbox/ack")
			return request.path == "/api/top" ? board : items;
		on_disk_at_ack = contents_of(save_file());
		return WebServer::Answer{ .hang_up = true }; // nobody reads this answer
	} };

	FarmInbox *inbox() const { return world()->inbox; }
	std::string save_file() const { return user_dir + "/save.json"; }
	std::string url_switch() const { return "--inboxurl=" + server.address() + "/api/inbox"; }
	Texts acks() { return bodies_sent(server, "/api/inbox/ack"); }
	size_t polls() { return bodies_sent(server, "/api/inbox").size(); }
	std::string last_acked() {
		const std::string ack = acks().empty() ? "[" : acks().back();
		return ack.substr(ack.find('['), ack.find(']') - ack.find('[') + 1);
	}
	int64_t helpers() const { return world()->extra_count("helper"); }

	void answer(WebServer::Answer &which, const WebServer::Answer &with) {
		std::lock_guard lock(guard);
		which = with;
	}
	void offer(const std::string &list) { answer(items, { 200, R"({"items":[)" + list + "]}" }); }

	// Past the first poll and the first look at the leaderboard. Nothing is sold here, so only gifts change the money.
	void play_online() {
		play({ url_switch(), "--nodaily" });
		play_farm({ { "coop_a", 2 }, { "corn_feeder", 1 } }, { { "money", 100 } });
		pass(3.1);
	}
	void fetch() {
		inbox()->poll();
		await_answers();
	}
	void close_card() {
		hud()->close_panel();
		frame(1e-6);
	}
	void receive(const std::string &list) {
		close_card();
		offer(list);
		fetch();
	}
	void receive_gift(const std::string &keys) { receive(R"({"id":)" + std::to_string(++last_id) + R"(,"type":"gift",)" + keys + "}"); }
	int last_id = 0;
};

TEST_F(Inbox, GivesEachKindOfItem) {
	play_online();
	world()->gifts->waiting.clear();
	EXPECT_EQ(text(json(bodies_sent(server, "/api/inbox").at(0))["device"]), text(Reports::instance->device_id));

	receive(R"({"id":"hello","type":"message","text":"RAIN TOMORROW"})");
	EXPECT_TRUE(sees("A MESSAGE FOR YOU") && sees("RAIN TOMORROW"));
	EXPECT_EQ(last_acked(), R"(["hello"])");

	receive_gift(R"("group":"money","n":25000,"text":"WELL DONE")");
	EXPECT_EQ(world()->money, 25100);
	EXPECT_TRUE(sees("$25.0K") && sees("WELL DONE"));
	EXPECT_EQ(last_acked(), "[1]");
	EXPECT_TRUE(Save::instance->net_done.has("ib:1"));
	offer("");
	wait(1.1);
	tap("COLLECT");
	frame();
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_EQ(world()->money, 25100);

	receive_gift(R"("group":"gold","n":7)");
	EXPECT_TRUE(sees("7 GOLD EGGS"));
	receive_gift(R"("group":"reward","kind":"3","n":2,"meta":{"kind":"daily","t":3,"n":2,"g":4,"m":45})");
	EXPECT_TRUE(sees(String::utf8("2 × SILVER CHEST")) && sees("4 GOLD EGGS"));
	EXPECT_EQ(world()->gold_eggs, 11);
	EXPECT_EQ(world()->gifts->waiting.size(), 2);

	receive_gift(R"("group":"box","kind":"9","n":500)");
	EXPECT_TRUE(sees(String::utf8("100 × ROYAL CHEST")));
	EXPECT_EQ(world()->gifts->waiting.size(), 102);
	receive_gift(R"("group":"box","kind":"0")");
	EXPECT_EQ(FarmGifts::tier_of(world()->gifts->waiting[102]), 1);

	receive_gift(R"("group":"goods","kind":"egg","n":30)");
	EXPECT_TRUE(sees(String::utf8("30 × EGG")));
	receive_gift(R"("group":"goods","kind":"a:egg","n":2)");
	EXPECT_EQ(world()->station<Producer>("coop_a")->level, 4);
	receive_gift(R"("group":"build","kind":"coop_a")");
	EXPECT_EQ(world()->level_of("coop_a"), 5);
	receive_gift(R"("group":"helper","kind":"corn_feeder","n":30)");
	EXPECT_TRUE(sees(String::utf8("20 × FEED HELPER")));
	EXPECT_EQ(find_all<Hauler>().size(), 21u);
	EXPECT_NE(log().find("KESTOVA inbox gift corn_feeder x30"), std::string::npos);

	offer("");
	play_again();
	EXPECT_EQ(world()->money, 25100);
	EXPECT_EQ(world()->gold_eggs, 11);
	EXPECT_EQ(world()->level_of("coop_a"), 5);
	EXPECT_EQ(world()->trade_pile->count_kind("egg"), 30);
	EXPECT_EQ(helpers(), 20);
}

TEST_F(Inbox, GoodsWaitInTheTradeBoxUntilTheyAreFetched) {
	play_online();
	EXPECT_FALSE(world()->net_nodes[0]->is_visible());
	receive_gift(R"("group":"goods","kind":"egg","n":3)");
	offer("");
	close_card();
	const Vector3 box = world()->trade_pile->get_position() * Vector3(1, 0, 1);
	put_farmer(box + Vector3(2.5f, 0, 0));
	pass(1);
	EXPECT_TRUE(world()->net_nodes[0]->is_visible());
	shot("trade_box");
	walk_to(box);
	pass(1.5);
	EXPECT_EQ(stack()->count_kind("egg"), 3);
	EXPECT_FALSE(world()->net_nodes[0]->is_visible());
}

TEST_F(Inbox, TakesOneItemAtATimeAndNoneBehindACard) {
	play_online();
	receive(R"({"id":1,"type":"gift","group":"goods","kind":"milk"}, {"id":2,"type":"gift","group":"money","n":1}, {"id":3,"type":"gift","group":"money","n":10})");
	EXPECT_EQ(world()->money, 101);
	EXPECT_EQ(acks().size(), 1u);
	EXPECT_EQ(last_acked(), "[2]");

	const size_t asked = polls();
	pass(5.8);
	EXPECT_EQ(polls(), asked);
	pass(0.3); // the first gift's card is still open
	EXPECT_EQ(polls(), asked + 1);
	EXPECT_EQ(world()->money, 101);
	EXPECT_EQ(acks().size(), 1u);

	tap("COLLECT");
	pass(14.5);
	EXPECT_EQ(world()->money, 101);
	pass(0.6);
	EXPECT_EQ(world()->money, 111);
	EXPECT_EQ(last_acked(), "[2,3]");
	EXPECT_FALSE(Save::instance->net_done.has("ib:1"));

	close_card();
	offer("");
	Reports::instance->inbox_due = true;
	pass(0.1);
	EXPECT_EQ(polls(), asked + 3);
}

TEST_F(Inbox, GivesOnceWheneverTheGameIsKilled) {
	play_online();
	world()->save_now();
	Texts files = { contents_of(save_file()) }; // all that a kill could have left
	const auto keep = [&](const std::string &file) {
		if (std::find(files.begin(), files.end(), file) == files.end())
			files.push_back(file);
	};
	offer(R"({"id":70000000000,"type":"gift","group":"helper","kind":"corn_feeder"})");
	inbox()->poll();
	await_answers([&] { keep(contents_of(save_file())); });
	keep(contents_of(save_file() + ".bak")); // the hiring's own save
	ASSERT_GE(files.size(), 2u);
	{
		std::lock_guard lock(guard);
		EXPECT_NE(on_disk_at_ack.find(R"("ib:70000000000")"), std::string::npos);
		EXPECT_NE(on_disk_at_ack.find(R"("of":"corn_feeder")"), std::string::npos);
	}

	for (const std::string &file : files) {
		const size_t acked = acks().size();
		end();
		std::ofstream(save_file()) << file;
		play({ url_switch(), "--nodaily" });
		await_answers();
		for (int again = 0; again < 2; again++) {
			close_card();
			fetch();
		}
		EXPECT_EQ(helpers(), 1);
		EXPECT_GE(acks().size(), acked + 2);
		EXPECT_EQ(last_acked(), "[70000000000]");
	}
}

TEST_F(Inbox, AcknowledgesNothingThatIsNotOnDisk) {
	play_online();
	world()->save_now();
	const String path = std::exchange(Save::instance->path, "user://save.json/save.json"); // in a file, not in a folder
	expect_error("cannot write");
	receive_gift(R"("group":"money","n":5)");
	EXPECT_EQ(acks(), Texts());

	Save::instance->path = path;
	close_card();
	fetch();
	EXPECT_EQ(last_acked(), "[1]");
	EXPECT_EQ(world()->money, 105);
}

TEST_F(Inbox, AClosedFarmTakesNothing) {
	play_online();
	offer(R"({"id":1,"type":"gift","group":"money","n":5})");
	inbox()->poll();
	world()->close();
	await_answers();
	EXPECT_TRUE(Save::instance->net_done.is_empty());
	EXPECT_EQ(acks(), Texts());

	world()->emit_signal("go_reload");
	wait_for_farm();
	pass(2.1);
	EXPECT_EQ(world()->money, 105);
}

TEST_F(Inbox, LeavesWhatCannotBeGiven) {
	play_online();
	for (const char *keys : {
				 R"("group":"money","n":0)", R"("group":"money","n":-1e300)", R"("group":"money","n":"much")", R"("group":"gold","n":[5])",
				 R"("group":"goods","kind":"milk")", R"("group":"goods","kind":"moon")", R"("group":"goods","kind":"egg","n":10000)",
				 R"("group":"goods","kind":"egg","n":4294967297)", R"("group":"goods","kind":"a:egg","n":500)", R"("group":"goods","kind":{})",
				 R"("group":"helper","kind":"milk_hauler")", R"("group":"helper","kind":"coop_a")", R"("group":"helper","kind":null)",
				 R"("group":"build","kind":"barn_a")", R"("group":"pony")", R"("group":7)" })
		receive_gift(keys);
	for (const char *reply : { "", "[1]", R"({"items":)", R"({"items":{"id":1}})", R"({"items":[null,3,"gift",[],{}]})" }) {
		answer(items, { 200, reply });
		fetch();
	}
	EXPECT_EQ(acks(), Texts());
	EXPECT_TRUE(Save::instance->net_done.is_empty());
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_EQ(world()->money, 100);
	EXPECT_EQ(world()->trade_pile->count() + helpers() + world()->gold_eggs, 0);
}

TEST_F(Inbox, HugeNumbersTakeNothingAway) {
	play_online();
	for (int twice = 0; twice < 2; twice++) {
		receive_gift(R"("group":"money","n":1e300)");
		receive_gift(R"("group":"gold","n":9223372036854775807)");
		receive_gift(R"("group":"reward","kind":1e300,"n":1e19,"meta":{"g":1e300,"t":-1e300,"n":"x","m":1e300,"s":[],"lucky":"yes"})");
		receive_gift(R"("group":"reward","meta":{"g":-50})");
		receive_gift(R"("group":"reward","meta":4,"text":{})");
	}
	offer("");
	pass(1);
	play_again();
	EXPECT_EQ(world()->money, FarmData::kMostMoney);
	EXPECT_EQ(world()->gold_eggs, FarmData::kMostGoldEggs);
}

TEST_F(Inbox, TellsAnOfflinePlayerEveryThirdDay) {
	play_online();
	answer(items, { 503 });
	const auto fails_after = [&](double days) {
		close_card();
		set_clock(Time::get_singleton()->get_unix_time_from_system() + days * 86400);
		fetch();
		return sees("CONNECTED PLAYERS GET MORE PRIZES");
	};
	EXPECT_FALSE(fails_after(0));
	EXPECT_EQ(Save::instance->net_nudge_at, 0);
	EXPECT_FALSE(fails_after(0));
	EXPECT_FALSE(fails_after(2.9));
	EXPECT_TRUE(fails_after(0.2));
	EXPECT_FALSE(fails_after(2.9));

	receive("");
	answer(items, { 503 });
	EXPECT_FALSE(fails_after(9)) << "one failure isn't being offline";
	EXPECT_TRUE(fails_after(0));
}

TEST_F(Inbox, TheManagerSaysWhatARewardIsFor) {
	play();
	// clang-format off
	struct { const char *note, *shows, *lacks; } cases[] = {
		{ R"({"t":9,"n":1,"m":45})",              "1 × ROYAL CHEST",                         "GOLD EGGS"      },
		{ R"({"t":0,"n":2,"m":45})",              "2 × WOODEN CRATE",                        "LUCKY"          },
		{ R"({"m":59,"s":2})",                    "BECAUSE YOU PLAYED 59 MIN YESTERDAY",     "IN A ROW"       },
		{ R"({"m":120})",                         "BECAUSE YOU PLAYED 2 H YESTERDAY",        "MIN TODAY"      },
		{ R"({"m":135})",                         "BECAUSE YOU PLAYED 2 H 15 MIN YESTERDAY", "WE MISSED YOU!" },
		{ R"({"s":3})",                           "3 DAYS IN A ROW!",                        "CONNECT"        },
		{ R"({"kind":"back7","days":8,"m":135})", "YOU HAVE BEEN AWAY FOR 8 DAYS",           "YESTERDAY"      },
		{ R"({"kind":"offline"})",                "CLOSE",                                   "CHEST"          },
	};
	// clang-format on
	for (const auto &c : cases) {
		close_card();
		hud()->show_manager(json(c.note));
		EXPECT_TRUE(sees(String::utf8(c.shows))) << c.note;
		EXPECT_FALSE(sees(c.lacks)) << c.note;
	}
	hud()->show_manager(json(R"({"s":3})"));
	hud()->show_inbox("NEWS", "", "RAIN TOMORROW");
	EXPECT_TRUE(sees("CONNECTED PLAYERS"));
	EXPECT_FALSE(sees("IN A ROW") || sees("RAIN TOMORROW"));
}

// --- The leaderboard

constexpr char kBoard[] = R"({"today":[{"name":"MONA","money":12500},{"money":9},{"name":"ME","money":5,"me":true}],"rank_today":3,
	"rich":[{"name":"ALI","farm":"OASIS","money":2500000},7],"rank_rich":57})";

TEST_F(Inbox, TheBoardOpensByItselfOnce) {
	answer(board, { 200, kBoard });
	play({ url_switch() });
	hud()->show_victory();
	pass(3.1);
	pass(0.2);
	EXPECT_FALSE(sees("LEADERBOARD"));
	close_card();
	expect_text("1. MONA");
	EXPECT_FALSE(can_tap(find_text("CLOSE"))) << "the finger was meant for the farm";
	EXPECT_TRUE(sees("2. FARMER") && sees("$12.5K"));
	EXPECT_FALSE(sees("YOUR RANK"));
	EXPECT_EQ(find_all<Label>(find_text("3. ME")->get_parent()).back()->get_theme_color("font_color"), "ef6c00"_c) << "not bronze";

	wait(0.5);
	choose_tab("RICHEST");
	EXPECT_TRUE(sees("OASIS") && sees("$2.50M") && sees("YOUR RANK 57"));
	tap("CLOSE");
	inbox()->request_top();
	await_answers();
	pass(0.5);
	EXPECT_TRUE(hud()->panel_closed());

	world()->emit_signal("go_reload");
	wait_for_farm();
	pass(3.1);
	pass(0.5);
	EXPECT_FALSE(inbox()->top.is_empty());
	EXPECT_TRUE(hud()->panel_closed()) << "once per start, not with every farm";
}

TEST_F(Inbox, TheBoardStaysClosedOnceThePlayerHasOpenedIt) {
	answer(board, { 200, kBoard });
	play({ url_switch() });
	tap("TOP 10");
	await_answers();
	expect_text("1. ALI");
	tap("CLOSE");
	pass(3.1);
	pass(0.5);
	EXPECT_TRUE(hud()->panel_closed());
}

TEST_F(Inbox, TheBoardFollowsItsAnswers) {
	answer(board, { 200, kBoard });
	play_online();
	pass(0.2);
	EXPECT_FALSE(inbox()->top.is_empty());
	EXPECT_TRUE(hud()->panel_closed()) << "--nodaily";

	answer(board, { 500 });
	tap("TOP 10");
	await_answers();
	EXPECT_TRUE(sees("THIS OPTION NEEDS AN INTERNET CONNECTION"));

	answer(board, { 200, R"({"today":[],"rich":"none"})" });
	inbox()->request_top();
	inbox()->request_top(); // while the first is on its way
	hud()->show_board("TODAY");
	EXPECT_TRUE(sees("LOADING..."));
	await_answers();
	EXPECT_TRUE(sees("NO ONE HAS EARNED TODAY YET"));

	visit_stored(Dictionary());
	tap("TOP 10");
	EXPECT_TRUE(sees("GO BACK HOME TO SEE THE TOP 10"));
}

TEST_F(Inbox, WithoutAServiceNothingIsAsked) {
	play();
	frame_s = 0.25;
	const auto asks = [this] {
		const std::vector<HTTPRequest *> requests = find_all<HTTPRequest>();
		return std::any_of(requests.begin(), requests.end(), is_busy);
	};
	EXPECT_FALSE(wait_until(asks, 10));
	tap("TOP 10");
	wait(0.5);
	shot("no_board");
	EXPECT_TRUE(sees("THE TOP 10 ISN'T SET UP IN THIS GAME"));
	EXPECT_EQ(log().find("inbox"), std::string::npos);
}

} // namespace
} // namespace godot
