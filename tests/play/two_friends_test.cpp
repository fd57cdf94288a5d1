// Two people who know no launch switch find each other and play, by taps and typing alone.
// KESTOVA_LANG=ar in the environment plays it in Arabic.

#include "by_hand.h"
#include "game/friends/team_ui.h"
#include "game/net/net.h"
#include "game/world/trade_home.h"
#include "support/copies.h"

#include <godot_cpp/classes/line_edit.hpp>

namespace godot {
namespace {

// One of them holds the phone upright, the other one wide.
struct LanTwoFriends : Copies, testing::WithParamInterface<bool> {
	Copy *nadia = nullptr, *omar = nullptr;
	int pictures = 0;

	LanTwoFriends() {
		own_addresses = true;
		frame_s = 0.1;
	}

	// Both have played alone before. Omar has a milk stall and no cows.
	Copy *at_the_title(const std::string &name, bool wide, bool sells_milk) {
		const char *language = getenv("KESTOVA_LANG");
		Copy &copy = add_copy(name);
		copy.window = wide ? Play::kWide : Play::kUpright;
		copy.start({ std::string("--lang=") + (language ? language : "en") });
		copy.run([](FarmPlay &, bool stall) {
			const Dictionary levels = dictionary_of({ { "coop_a", 2 }, { "land_dairy", 1 }, { "stall_milk", int(stall) } });
			Save::instance->farm.merge(dictionary_of({ { "levels", levels }, { "lots", 2 }, { "money", 5000 } }), true);
			Save::instance->moved = true;
		}, sells_milk);
		return &copy;
	}

	bool sees(Copy *who, const String &english) {
		return who->run([](FarmPlay &game, String text) { return by_hand::sees(game, text); }, english);
	}
	void reads(Copy *who, const String &english, double within_s = 5) {
		if (!wait_until([&] { return sees(who, english); }, within_s))
			expect_text(*who, english, 0);
	}
	// Questions come one after the other, and the farms have needs of their own.
	void is_asked(Copy *who, const String &english, double within_s = 5) {
		const bool asked = wait_until([&] {
			if (!sees(who, english) && sees(who, "LATER"))
				presses(who, { "LATER" });
			return sees(who, english);
		}, within_s);
		if (!asked)
			expect_text(*who, english, 0);
	}
	void presses(Copy *who, std::initializer_list<String> texts) {
		for (const String &english : texts) {
			SCOPED_TRACE(who->name + " presses " + text(english));
			reads(who, english);
			wait(0.5); // until it has slid in
			who->run([](FarmPlay &game, String text) { by_hand::press(game, text); }, english);
		}
	}
	void types(Copy *who, const String &words) {
		wait(0.3);
		who->run([](FarmPlay &game, String typed) {
			LineEdit *field = game.find_all<LineEdit>().back();
			game.scroll_to(field);
			game.tap(field);
			key(KEY_A, false, true);
			type(typed);
		}, words);
	}
	void opens_friends(Copy *who) {
		wait(0.3);
		who->run([](FarmPlay &game) { game.tap(game.world()->hud->menu_button); });
		presses(who, { "FRIENDS" });
	}
	void waits_for_farm(Copy *who, bool visited = false) {
		EXPECT_TRUE(wait_until([&] {
			return who->run([](FarmPlay &game, bool friends) {
				const World *farm = game.world();
				return farm && !game.scene_root()->is_loading() && farm->visiting == friends && !farm->cinematic->playing;
			}, visited);
		}, 60)) << who->name;
	}
	static int64_t money(Copy *who) {
		return who->run([](FarmPlay &) { return TradeHome::home_money(); });
	}
	static int milk(Copy *who) {
		return who->run([](FarmPlay &) { return TradeHome::home_count("milk"); });
	}
	void look(const std::string &step) {
		wait(0.6);
		for (Copy *who : { nadia, omar })
			who->shot(text(vformat("%s_%02d_", GetParam() ? "b" : "a", pictures)) + step);
		pictures++;
	}

	void name_themselves() {
		wait(1.5);
		types(nadia, "Nadia");
		look("name");
		presses(nadia, { "SAVE", "CONTINUE" });
		presses(omar, { "LATER", "CONTINUE" });
		waits_for_farm(nadia);
		waits_for_farm(omar);
		opens_friends(omar);
		types(omar, "Omar");
		opens_friends(nadia);
		presses(nadia, { "EDIT", "GIRLS" });
		wait(0.2);
		nadia->run([](FarmPlay &game) { game.tap(game.find_all<Button>(game.world()->hud->panel_body).back()); });
		look("profile");
		presses(nadia, { "BACK" });
		presses(omar, { "SAVE" });
	}

	void meet() {
		presses(nadia, { "HOST A GAME" });
		look("choose");
		presses(nadia, { "HOST THE GAME" });
		reads(omar, "Nadia");
		look("find");
		presses(omar, { "Nadia" });
		reads(omar, "WAITING FOR THE HOST TO ACCEPT YOU...");
		reads(nadia, "WANTS TO JOIN");
		look("ask");
		presses(nadia, { "ACCEPT" });
		reads(omar, "IN Nadia'S GAME");
		reads(omar, "PING MS");
		reads(nadia, "PING MS");
		look("together");
		const auto hosts_picture = [](FarmPlay &) { return Net::instance->avatar_of(kHostPeer); };
		EXPECT_EQ(text(omar->run(hosts_picture)), text(nadia->run([](FarmPlay &) { return Save::instance->avatar; })));
		presses(nadia, { "CLOSE" });
		presses(omar, { "CLOSE" });
	}

	void chat() {
		wait(0.6);
		omar->run([](FarmPlay &game) { game.tap(game.world()->hud->team_ui->chat_button); });
		types(omar, "Good morning");
		omar->run([](FarmPlay &) { key(KEY_ENTER); });
		reads(nadia, "Good morning", 10);
		look("chat");
		omar->run([](FarmPlay &game) {
			const std::vector<Button *> buttons = game.find_all<Button>(game.world()->hud->panel_layer);
			game.tap(*std::ranges::find(buttons, UI::icon("close"), &Button::get_button_icon));
		});
	}

	void trade_and_give() {
		nadia->run([](FarmPlay &) { TradeHome::add_goods("milk", 4); }); // too little to be asked for help
		const int64_t before = money(omar);
		opens_friends(nadia);
		presses(nadia, { "TRADE", "SELL", "MILK", "+1" });
		types(nadia, "30");
		look("offer");
		presses(nadia, { "SEND" });
		is_asked(omar, "Nadia OFFERS YOU 2 MILK FOR $30");
		look("offered");
		presses(omar, { "ACCEPT" });
		wait(1);
		EXPECT_EQ(milk(omar), 2);
		EXPECT_EQ(milk(nadia), 2);
		EXPECT_LT(money(omar), before);

		const int64_t after = money(omar);
		presses(nadia, { "GIFT", "MONEY" });
		look("gift");
		presses(nadia, { "SEND" });
		EXPECT_TRUE(wait_until([&] { return money(omar) == after + 100; }, 3));
		look("given");
		presses(nadia, { "CLOSE" });
	}

	void visit() {
		opens_friends(omar);
		presses(omar, { "VISIT" });
		waits_for_farm(omar, true);
		reads(omar, "VISITING Nadia'S FARM");
		EXPECT_TRUE(wait_until([&] { return nadia->run([](FarmPlay &game) { return game.world()->ghosts.size() == 1; }); }, 3));
		look("visit");
		presses(omar, { "BACK HOME" });
		waits_for_farm(omar);
	}

	void move_to_a_shared_map() {
		opens_friends(nadia);
		presses(nadia, { "STOP HOSTING", "END", "LEAVE" });
		opens_friends(nadia);
		presses(nadia, { "HOST A GAME", "SHARED MAP", "DESERT" });
		look("choose_map");
		presses(nadia, { "HOST THE GAME", "CLOSE" });
		opens_friends(omar);
		types(omar, nadia->address.c_str());
		look("address");
		omar->run([](FarmPlay &game) { game.tap(game.find_all<Button>(game.find<LineEdit>()->get_parent()).at(0)); });
		is_asked(nadia, "Omar WANTS TO JOIN YOUR GAME");
		look("asked_on_the_farm");
		presses(nadia, { "ACCEPT" });
		reads(omar, "YOU: PLOT 2");
		wait(3);
		look("map");
	}

	void follow() {
		presses(omar, { "FOLLOW" });
		reads(omar, "STOP FOLLOWING");
		nadia->run([](FarmPlay &) { key_down(KEY_S); });
		wait(1);
		nadia->run([](FarmPlay &) { key_up(KEY_S); });
		EXPECT_TRUE(wait_until([&] { return omar->run([](FarmPlay &game) { return game.world()->follow_distance() >= 0 && game.world()->follow_distance() < 5; }); }, 10));
		look("follow");
		presses(omar, { "STOP FOLLOWING" });
	}

	void help() {
		nadia->run([](FarmPlay &) { TradeHome::add_goods("milk", 20); });
		is_asked(nadia, "Omar NEEDS MILK - CAN YOU HELP?", 120);
		look("help");
		presses(nadia, { "GIFT" });
		look("help_amount");
		const int before = milk(omar);
		presses(nadia, { "SEND" });
		EXPECT_TRUE(wait_until([&] { return milk(omar) == before + 10; }, 60)) << "a truck brings it";
		look("helped");
	}

	void hand_over_and_leave() {
		presses(nadia, { "LEAVE" });
		reads(nadia, "CHOOSE THE NEW HOST");
		look("hand_over");
		presses(nadia, { "MAKE HOST" });
		EXPECT_TRUE(wait_until([&] { return omar->state() == NetState::HOSTING && nadia->state() == NetState::OFF; }, 10));
		reads(nadia, "Omar", 10); // his game, among those nearby
		look("handed_over");
		presses(nadia, { "JOIN", "LEAVE GAME" }); // the game knows her, so nobody is asked
		is_asked(nadia, "LEAVE THE GAME AND PLAY ALONE?");
		look("leave");
		presses(nadia, { "LEAVE" });
		EXPECT_TRUE(wait_until([&] { return omar->run([](FarmPlay &) { return Net::instance->room().empty(); }); }, 3));
		EXPECT_EQ(nadia->state(), NetState::OFF);
		look("left");
	}
};
// They swap phones only for the pictures.
INSTANTIATE_TEST_SUITE_P(, LanTwoFriends, testing::ValuesIn(getenv("KESTOVA_SHOTS") ? std::vector{ false, true } : std::vector{ false }),
		[](const auto &wide) { return wide.param ? "WideHost" : "UprightHost"; });

TEST_P(LanTwoFriends, FindEachOtherAndPlayByTapsAlone) {
	nadia = at_the_title("Nadia", GetParam(), false);
	omar = at_the_title("Omar", !GetParam(), true);
	using Self = LanTwoFriends;
	for (const auto step : { &Self::name_themselves, &Self::meet, &Self::chat, &Self::trade_and_give, &Self::visit, &Self::move_to_a_shared_map, &Self::follow, &Self::help, &Self::hand_over_and_leave }) {
		(this->*step)();
		if (HasFailure())
			return look("failed"); // each step builds on the last
	}
}

} // namespace
} // namespace godot
