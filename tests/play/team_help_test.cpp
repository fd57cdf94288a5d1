// Suggestions to help a friend with what he needs.

#include "play/room_play.h"
#include "support/copies.h"

#include "game/world/trade_home.h"

#include <godot_cpp/classes/h_slider.hpp>

#include <fstream>

namespace godot {
namespace {

struct LanHelp : RoomPlay {
	LanHelp() { frame_s = 0.2; }

	void carry(const String &kind, int n) {
		for (int i = 0; i < n; i++)
			world()->player->stack->add(Item::spawn(kind, farmer_at()));
	}
	bool suggests(double within_s = 9) {
		const bool asked = wait_until([&] { return hud()->has_prompt("team_help"); }, within_s);
		wait(0.4);
		return asked;
	}
	void needs(const Variant &kinds) { says(0, "st", { { "nd", kinds } }); }
	void answer(const String &button) {
		tap(button);
		wait(0.4);
	}
	HSlider *slider(int which) const { return find_all<HSlider>(hud()->prompt_box).at(which); }
};

TEST_F(LanHelp, GoodsAreSoldAtTheirWholePriceAndAnimalsGiven) {
	host_game(1);
	carry("flour", 4);
	needs("flour");
	EXPECT_FALSE(suggests());
	carry("flour", 1);
	needs("flour,a:egg");
	ASSERT_TRUE(suggests());
	EXPECT_TRUE(sees("Salma NEEDS FLOUR - CAN YOU HELP?"));
	picture("help");
	answer("GIFT");
	answer("BACK");
	answer("SELL");
	EXPECT_EQ(slider(0)->get_max(), 5);
	slider(0)->set_value(4);
	slider(1)->set_value(12);
	EXPECT_TRUE(sees(String::utf8("PRICE: $12 EACH · $48 IN ALL")));
	picture("help_sell");
	for (const char *news : { "OTHER NEWS", "MORE NEWS" })
		hud()->toast(news);
	answer("SEND");
	EXPECT_TRUE(sees("WAITING FOR Salma...")) << "or her answer would come first";
	ASSERT_EQ(net()->my_offers().size(), 1u);
	EXPECT_EQ(net()->my_offers().front().price, 48);

	ASSERT_TRUE(suggests());
	const int hens = TradeHome::home_count("a:egg");
	answer("GIFT");
	EXPECT_TRUE(sees("GIFT CHICKENS (COOP) TO Salma"));
	answer("SEND");
	EXPECT_EQ(TradeHome::home_count("a:egg"), hens - 1);
	EXPECT_FALSE(suggests(30)) << "both were suggested a moment ago";
}

TEST_F(LanHelp, NeedsThatAreNoGoodsSuggestNothing) {
	host_game(1);
	carry("flour", 5);
	wait(3);
	const Variant kHostile[] = { ",,,$,a:,a:a:egg,%s%d, flour,FLOUR", 7, Array::make("flour"), dictionary_of({ { "flour", 1 } }), String("x,").repeat(100000) };
	for (const Variant &kinds : kHostile) {
		needs(kinds);
		EXPECT_FALSE(suggests(5));
	}
	needs("nonsense,flour,flour,flour");
	ASSERT_TRUE(suggests(5));
	answer("LATER");
	EXPECT_FALSE(suggests(11));
}

TEST_F(LanHelp, OneWhoComesBackIsTheSameFriendAndOffersGoFirst) {
	host_game(1);
	carry("flour", 5);
	needs("flour");
	ASSERT_TRUE(suggests());
	says(0, "offer", { { "id", "o1" }, { "side", "buy" }, { "kind", "flour" }, { "n", 1 }, { "price", 5 } });
	EXPECT_TRUE(sees("WANTS TO BUY") && !sees("CAN YOU HELP?"));
	wait(0.4);
	picture("offer_before_help");
	answer("NO");
	EXPECT_TRUE(sees("CAN YOU HELP?"));
	answer("LATER");

	friends[0]->close();
	settle();
	bring_in("Salma", {}, 77);
	friends[0]->tell_status({ { "nd", "flour" } });
	EXPECT_FALSE(suggests(20));
}

TEST_F(LanHelp, AGiftNeverGoesToSomebodyElseWhoNowHasTheFriendsId) {
	host_game(1);
	carry("flour", 5);
	needs("flour");
	ASSERT_TRUE(suggests());
	answer("GIFT");
	net()->members.find(friends[0]->id())->token = "somebody else";
	answer("SEND");
	expect_text("THIS PLAYER IS NOT CONNECTED", 5);
	EXPECT_EQ(TradeHome::home_count("flour"), 5);
}

TEST_F(LanHelp, TheSwitchShowsBothQuestionsWithASampleFriend) {
	play({ "--helptest" });
	expect_text("SELL FLOUR TO SALMA", 8);
	wait(0.6);
	answer("SEND");
	EXPECT_NE(log().find("NETTEST help suggest SALMA flour have=34"), std::string::npos);
	EXPECT_NE(log().find("NETTEST help send sell=true n=10 price="), std::string::npos);
}

struct LanNeeds : Copies {
	Copy &farmer(const std::string &name, const std::string &farm) {
		Copy &copy = add_copy(name);
		std::ofstream(copy.folder + "/save.json") << R"({"version": 3, "farms": [{"name": "FARM 1", "farm": {"lots": 2, )" << farm << "}}]}";
		copy.start({ "--play", "--name=" + name });
		return copy;
	}
	static int milk_of(Copy &copy) {
		return copy.run([](FarmPlay &) { return TradeHome::home_count("milk"); });
	}
};

TEST_F(LanNeeds, AnEmptyStallBringsAGiftFromAFriendWhoHasItsGood) {
	frame_s = 0.25;
	Copy &ann = farmer("Ann", R"("levels": {"coop_a": 1, "land_dairy": 1, "stall_milk": 1})");
	Copy &bob = farmer("Bob", R"("levels": {"coop_a": 1}, "trade_in": {"milk": 20})");
	ann.run([](FarmPlay &) { Net::instance->host("", "sep", ""); });
	connect(bob, ann);
	ASSERT_TRUE(wait_until([&] { return bob.log.find("help suggest Ann milk have=20") != std::string::npos; }, 180));
	expect_text(bob, "Ann NEEDS MILK - CAN YOU HELP?");
	for (const char *button : { "GIFT", "SEND" }) {
		wait(0.5);
		bob.tap(button);
	}
	EXPECT_TRUE(wait_until([&] { return milk_of(ann) == 10; }, 2));
	EXPECT_EQ(milk_of(bob), 10);
}

} // namespace
} // namespace godot
