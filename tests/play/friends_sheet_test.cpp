// The FRIENDS sheet on one copy of the game, among made-up friends.

#include "by_hand.h"
#include "game/friends/farm_coop.h"
#include "game/friends/team_ui.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/screens/menu.h"
#include "game/world/trade_home.h"
#include "support/fn_callable.h"
#include "support/hotspot_phone.h"
#include "support/made_up_peer.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/texture_rect.hpp>

#include <gmock/gmock.h>

namespace godot {
namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

constexpr char kWidestName[] = "WWWWWWWWWWWWWWWW";

struct LanSheet : CompanyPlay {
	LanSheet() { frame_s = 0.1; }

	static Net *net() { return Net::instance; }
	Hud *hud() const { return world()->hud; }
	Control *sheet() const { return find_all<PanelContainer>(hud()->panel_layer).at(0); }
	void press(const String &text) { by_hand::press(*this, text); }
	bool offers(const String &text) const {
		const auto *button = Object::cast_to<Button>(by_hand::find(*this, text));
		return button && !button->is_disabled();
	}

	// It has no cows, so only the test changes its 12 milk.
	void play_dairy(const String &name = "Nadia") {
		play_farm({ { "coop_a", 2 }, { "land_dairy", 1 }, { "stall_milk", 1 } }, { { "money", 25'000 } });
		Save::instance->name = name;
		TradeHome::add_goods("milk", 12);
	}
	void add_farm() {
		const int playing = Save::instance->active;
		world()->close();
		Save::instance->new_farm();
		Save::instance->switch_farm(playing);
		world()->emit_signal("go_reload");
		wait_for_farm();
	}
	void open_sheet() {
		hud()->show_friends();
		wait(0.2);
	}
	void type_into_field(const String &text) {
		LineEdit *field = find<LineEdit>();
		scroll_to(field);
		tap(field);
		key(KEY_A, false, true);
		key(KEY_BACKSPACE);
		type(text);
	}
	WeakNode<Node> page() const { return hud()->panel_body->get_child(0); } // gone when the page is built again
};

struct LanSheetPages : LanSheet, testing::WithParamInterface<bool> {
	LanSheetPages() { window = GetParam() ? kWide : kUpright; }

	// The sheet keeps its size, and nothing in it reaches over its sides.
	void look(const std::string &name, const String &shows) {
		SCOPED_TRACE(name);
		expect_text(shows, 2.5);
		for (int i = 0; i < (getenv("KESTOVA_SHOTS") ? 30 : 1); i++)
			frame(); // its icons are drawn one by one
		shot((GetParam() ? "wide_" : "upright_") + name);
		const Rect2 edges = on_screen(sheet());
		EXPECT_TRUE(root->get_visible_rect().encloses(edges)) << text(edges);
		EXPECT_NEAR(edges.size.x, 684, 1);
		by_hand::expect_whole_words(*this, sheet());
		for (const Control *part : find_all<Control>(sheet())) {
			const Rect2 place = on_screen(part);
			ASSERT_TRUE(!part->is_visible_in_tree() || (place.position.x > edges.position.x - 1 && place.get_end().x < edges.get_end().x + 1)) << text(String(part->get_path()));
		}
	}
};
std::string screen_name(const testing::TestParamInfo<bool> &wide) {
	return wide.param ? "Wide" : "Upright";
}
INSTANTIATE_TEST_SUITE_P(, LanSheetPages, testing::Bool(), screen_name);

TEST_P(LanSheetPages, FitBeforeAGame) {
	play_dairy("");
	add_farm();
	open_sheet();
	look("name", "YOUR NAME (FRIENDS WILL SEE IT)");
	type_into_field("   ");
	press("SAVE");
	expect_text("TYPE YOUR NAME FIRST");
	EXPECT_TRUE(Save::instance->name.is_empty());
	type_into_field(vformat(" %sWWWW ", kWidestName));
	press("SAVE");
	EXPECT_EQ(text(Save::instance->name), kWidestName);
	look("lobby_empty", "NO GAMES YET");

	net()->set_finding(false);
	net()->found = { { "127.168.177.221", "salma", 7, "a", 0, "sep", "" }, { "127.0.0.1", kWidestName, 3, "b", 0, "map", "volcano" }, { "127.168.177.223", "Nour", 4, "c", 0, "map", "city" } };
	look("lobby", U"SHARED MAP · VOLCANO");
	EXPECT_FALSE(offers("FULL"));

	press("HOST A GAME");
	look("host", U"FARM 1 · SEPARATE FARMS");
	press("SHARED MAP");
	press("FARM 2");
	press("DESERT");
	look("host_map", U"FARM 2 · SHARED MAP · DESERT");
	expect_text("YOUR FARM IS SAVED, THEN FARM 2 OPENS", 0);
	press("BACK");

	peer("Host").host();
	tap(find_all<Button>(around<PanelContainer>(find_text("VOLCANO"))).at(0));
	look("join", U"FARM 1 · SHARED MAP");
	press("JOIN");
	look("joining", "WAITING FOR THE HOST TO ACCEPT YOU...");
	EXPECT_FALSE(net()->is_finding());
	peer("Host").send("join_no", { { "why", "DECLINED" } });
	look("refused", "NOT LISTED? JOIN BY ADDRESS");
	EXPECT_TRUE(net()->is_finding()) << "the list would be dead";

	net()->join("127.0.0.1");
	expect_text("WAITING FOR THE HOST TO ACCEPT YOU...");
	press("CANCEL");
	EXPECT_TRUE(net()->state == NetState::OFF && net()->is_finding());
}

TEST_P(LanSheetPages, FitInAGame) {
	play_dairy();
	host_with({}, "map", "city");
	open_sheet();
	look("hosting_alone", "NO FRIENDS YET");
	bring_in("Salma", { { "m", 1'234'567 }, { "ip", "127.0.0.1" } });
	const int willy = bring_in(kWidestName, { { "bd", 1 }, { "v", true }, { "ip", "127.0.0.1" } }).id();
	stranger("MMMMMMMMMMMMMMMM").ask_to_join();
	look("players", "WANTS TO JOIN");
	press("NO");
	press("REWARDS");
	look("rewards", "TEAM BOXES 0 / 3");
	press("ACTIVITY");
	look("activity", "Salma JOINED");
	press("STOP HOSTING");
	look("handover", "BEST CHOICE");
	press("BACK");

	hud()->open_trade(willy);
	look("buy", "YOUR FARM USES IT");
	press("SELL");
	press("MILK");
	look("sell", "SELL MILK TO");
	press("GIFT");
	look("gift_goods", "GIFT FOR");
	Button *back = find_all<Button>(by_hand::find(*this, "SEND")->get_parent()).back(); // not the page's own
	scroll_to(back);
	tap(back);
	EXPECT_TRUE(wait_until([&] { return sees("YOU HAVE 12") && !sees("SEND GIFT"); }, 1));
	press("BUY");
	press("GIFT");
	look("gifts", "YOU HAVE 12");
	press("MONEY");
	look("gift_money", "PER GIFT");
	press("+100");
	press("SEND");
	look("gift_sent", "ON THE WAY: $200");
}

TEST_P(LanSheetPages, FitInTheGameOfAHostWithAWideName) {
	play_dairy();
	MadeUpPeer &host = join_host(kWidestName, { "Omar" });
	open_sheet();
	look("guest", "LEAVE GAME");
	EXPECT_TRUE(offers("VISIT"));
	host.close();
	look("reconnecting", "RECONNECTING");
	EXPECT_FALSE(offers("VISIT"));
	EXPECT_FALSE(offers("TRADE"));
}

struct LanPhonePages : OnAPhone<LanSheetPages> {};
INSTANTIATE_TEST_SUITE_P(, LanPhonePages, testing::Bool(), screen_name);

TEST_P(LanPhonePages, LeadToThePlayersOwnNetworkOrAFriends) {
	play_dairy();
	open_sheet();
	look("tabs", "SAME WI-FI");
	press("NO INTERNET");
	look("no_internet", "I'LL HOST");
	press("MAKE A NETWORK");
	look("host_by_phone", "YOUR PHONE MAKES THE NETWORK");
	press("MAKE NETWORK + HOST");
	look("network_starts", "MAKING YOUR NETWORK...");
	phone->code_rows = "1110111\n1010101\n1110111\n0001000\n1110101\n1010010\n1110101";
	phone->emit_signal("hotspot_started", "DIRECT-a-network-with-a-long-name", "x7k2m9q4p1w8z3r", "WPA", "127.0.0.1");
	look("invite", U"HOSTING · NO INTERNET");
	const size_t pictures = find_all<TextureRect>(sheet()).size();
	press("HIDE CODE");
	EXPECT_EQ(find_all<TextureRect>(sheet()).size(), pictures - 1);
	expect_text("x7k2m9q4p1w8z3r", 0);
	press("STOP HOSTING");
	wait(0.3);
	press("LEAVE");
	EXPECT_FALSE(Hotspot::instance->active());

	open_sheet();
	press("SCAN A CODE");
	look("scanning", "POINT THE CAMERA");
	phone->emit_signal("code_scanned", "a shopping list");
	look("no_code", "THAT ISN'T A KESTOVA CODE");
	press("SCAN A CODE");
	phone->emit_signal("code_scanned", "WIFI:T:WPA;S:Barn;P:secret;;");
	look("joining_network", "JOINING Barn...");
	press("CLOSE");
	peer("Host").host();
	hud()->_show_boosts();
	phone->emit_signal("network_joined", "127.0.0.1");
	wait(1.5);
	EXPECT_TRUE(sees("BOOSTS")) << "he is using it";
	hud()->close_panel();
	wait(1.2);
	look("joining_by_phone", "WAITING FOR THE HOST TO ACCEPT YOU...");
	expect_text("JOIN THE NETWORK", 0);

	peer("Host").send("join_no", { { "why", "DECLINED" } });
	settle();
	Hotspot::instance->emit_signal("changed");
	EXPECT_EQ(net()->state, NetState::OFF) << "a network's game is joined unasked only once";
	look("on_a_network", "CONNECTED TO Barn");
	press("JOIN");
	expect_text("WAITING FOR THE HOST TO ACCEPT YOU...");
	settle();
	peer("Host").send("join_no", { { "why", "DECLINED" } });
	expect_text("CONNECTED TO Barn");
	press("CANCEL");
	expect_text("I'LL HOST", 0);
}

TEST_F(LanSheet, WhatNeedsANameWaitsForOneAndRunsOnce) {
	play_dairy(" ");
	open_sheet();
	int runs = 0;
	hud()->with_name(fn(hud(), [&] { runs++; }));
	wait(0.1);
	EXPECT_EQ(runs, 0);
	type_into_field("Nadia");
	key(KEY_ENTER);
	EXPECT_EQ(runs, 1);

	hud()->_open_panel("ME", Hud::col_indigo, fn(hud(), [this] { hud()->_profile_row(); }));
	wait(0.5);
	press("Nadia");
	wait(0.2);
	press("BACK");
	expect_text("GAMES NEARBY", 0);
}

TEST_F(LanSheet, RewardsAndGiftsTellWhereTheDayStands) {
	play_dairy();
	host_with({ "Salma" }, "map", "city");
	wait(2);
	FarmCoop::state().merge(dictionary_of({ { "boxes", 4 }, { "trades", 12 }, { "gifts", 5 } }), true);
	net()->coop->team = FarmCoop::TeamGoal{ "milk", 40, 300, 2 };
	hud()->show_friends();
	hud()->game_tab = "rewards";
	hud()->refresh_panel();
	for (const char *line : { "TEAM BOXES 3 / 3", "MORE TOMORROW!", "TRADE BONUS +5%: 10 / 10 TODAY", "2 PLAYERS: BOXES x1.1\nHOST BONUS +10%", "SELL 300 MILK TOGETHER", "40 / 300\nYOUR PART: 0" })
		expect_text(line, 0);

	hud()->open_trade(peer("Salma").id());
	wait(0.2);
	press("GIFT");
	expect_text("NO GIFTS LEFT TODAY (5 A DAY)", 0);
	EXPECT_FALSE(sees("PICK"));

	hud()->show_goals_tab("CO-OP");
	wait(getenv("KESTOVA_SHOTS") ? 15 : 0.5); // its icons are drawn one by one
	shot("goals");
	expect_text("DONE!\nREWARD: TEAM PLAYER BADGE", 0);
}

TEST_F(LanSheet, PressingThroughTheTabsLeavesNoNodeBehind) {
	play_dairy();
	host_with({ "Salma" });
	world()->set_process_mode(Node::PROCESS_MODE_DISABLED); // its customers would come and go
	hud()->set_process_mode(Node::PROCESS_MODE_ALWAYS);
	open_sheet();
	const auto nodes_after = [&](int rounds) {
		for (int i = 0; i < rounds; i++)
			for (const char *button : { "REWARDS", "ACTIVITY", "PLAYERS 1", "TRADE", "SELL", "GIFT", "BUY", "BACK" })
				press(button);
		wait(10); // toasts and icons
		return std::pair(find_all<Node>(hud()).size(), Performance::get_singleton()->get_monitor(Performance::OBJECT_ORPHAN_NODE_COUNT));
	};
	frame_s = 0.02;
	const auto before = nodes_after(1);
	EXPECT_EQ(nodes_after(100), before);
}

TEST_F(LanSheet, APageIsBuiltAgainOnlyForNewsAndNeverUnderAFingerOrWhileTyping) {
	play_dairy();
	host_with({ "Salma" });
	frame_s = 0.01; // a ping takes a frame or two
	wait(3);
	open_sheet();
	WeakNode<Node> built = page();
	for (int s = 0; s < 5; s++) {
		peer("Salma").tell_status();
		net()->emit_signal("changed");
		wait(1);
	}
	EXPECT_TRUE(built);

	frame_s = 0.1;
	const Vector2 finger = on_screen(by_hand::find(*this, "Salma")).get_center();
	godot::press(finger);
	peer("Salma").tell_status({ { "m", 4321 } });
	wait(2.5);
	EXPECT_TRUE(built);
	release(finger);
	expect_text("$4321", 0.2);

	press("TRADE");
	press("MILK");
	type_into_field("7");
	built = page();
	bring_in("Omar");
	wait(2.5);
	EXPECT_TRUE(built);
	peer("Salma").send("bye");
	settle();
	peer("Salma").close();
	const Vector2 heading = on_screen(sheet()).position + Vector2(300, 60);
	drag(heading, heading + Vector2(0, 200));
	wait(0.5);
	EXPECT_TRUE(built && hud()->typing());
	tap(heading);
	expect_text("PLAYERS 1", 0.5);
}

TEST_F(LanSheet, GoodsThatComeAndGoMoveNoOther) {
	play_dairy();
	host_with({ "Salma" });
	TradeHome::add_goods("wheat", 5);
	hud()->open_trade(peer("Salma").id(), String(), "SELL");
	wait(0.2);
	const auto refreshed = [&] {
		hud()->refresh_panel();
		frame();
		return on_screen(find_text("MILK")).position;
	};
	const Vector2 milk = refreshed();
	TradeHome::take_goods("wheat", 5);
	EXPECT_EQ(refreshed(), milk);
	TradeHome::add_goods("wheat", 5);
	TradeHome::add_goods("wool", 5);
	EXPECT_EQ(refreshed(), milk);
	EXPECT_TRUE(sees("WOOL"));

	press("MILK");
	TradeHome::add_goods("honey", 5);
	refreshed();
	EXPECT_FALSE(sees("HONEY")) << "the amount is set below it";
	press("OTHER ITEM");
	EXPECT_TRUE(sees("HONEY"));
}

TEST_F(LanSheet, AnOfferKeepsToTheStockAndTakesTheTypedPrice) {
	play_dairy();
	host_with({ "Salma" });
	hud()->open_trade(peer("Salma").id());
	wait(0.2);
	press("SELL");
	press("MILK");
	type_into_field("1");
	const std::pair<const char *, int> steps[] = { { "+10", 11 }, { "+10", 12 }, { "-1", 11 }, { "-10", 1 }, { "-1", 1 }, { "+1", 2 } };
	for (const auto &[button, amount] : steps) {
		press(button);
		EXPECT_EQ(hud()->trade_n, amount) << button;
		EXPECT_EQ(find<LineEdit>()->get_text().to_int(), amount * Hud::fair_price("milk", 1));
	}
	const Vector2 more = on_screen(by_hand::find(*this, "+1")).get_center();
	for (int taps = 0; taps < 5; taps++)
		tap(more);
	EXPECT_EQ(hud()->trade_n, 7) << "however quick";
	TradeHome::take_goods("milk", 11);
	hud()->refresh_panel();
	frame();
	EXPECT_EQ(find<LineEdit>()->get_text().to_int(), Hud::fair_price("milk", 1)) << "for what is left";
	TradeHome::add_goods("milk", 11);
	hud()->refresh_panel();
	frame();
	press("+1");
	wait(15); // until the toasts of joining are gone
	for (const char *price : { "", "12a", "-5", "1.5" }) {
		type_into_field(price);
		press("SEND");
		EXPECT_TRUE(sees("TYPE A PRICE") && net()->my_offers().empty()) << price;
	}
	type_into_field(U"٧٧"); // by an Arabic keyboard
	press("SEND");
	expect_text("WAITING: SELL 2 MILK FOR $77", 0);
	settle();
	EXPECT_EQ(read_int(peer("Salma").last("offer"), "price"), 77);
	EXPECT_EQ(TradeHome::home_count("milk"), 10);
}

TEST_F(LanSheet, ARichFarmCanGiveLittleAndAllThatItMay) {
	play_dairy();
	host_with({ "Salma" });
	world()->money = 1'000'000'000;
	world()->earn_rate = world()->earn_slow = 4'000;
	hud()->open_trade(net()->members.ids().back());
	press("GIFT");
	press("MONEY");
	const struct {
		const char *button;
		int taps;
		int64_t amount;
	} way[] = {
		{ "-1000", 9, 1'000 },
		{ "-100", 10, 100 },
		{ "+100", 9, 1'000 },
		{ "+1000", 9, 10'000 },
		{ "+10K", 3, 40'000 },
		{ "+1M", 1, 1'000'000 },
		{ "-100K", 1, 900'000 },
		{ "+1M", 9, FarmCoop::gift_cap() },
		{ "-100K", 1, 7'100'000 },
		{ "-1M", 8, 100 },
	};
	for (const auto &[button, taps, amount] : way) {
		for (int i = 0; i < taps; i++)
			press(button);
		EXPECT_EQ(hud()->trade_n, amount) << taps << " times " << button;
	}
}

TEST_F(LanSheet, QuestionsGoWithTheirCauseAndAnOfferCantReplaceAnother) {
	play_dairy();
	host_with({ "Salma" });
	stranger("Omar").ask_to_join();
	stranger("Nour").ask_to_join();
	wait(25);
	expect_text("Omar WANTS TO JOIN YOUR GAME", 0);
	peer("Omar").close();
	expect_text("Nour WANTS TO JOIN YOUR GAME", 1);
	press("DECLINE");
	settle();
	EXPECT_TRUE(peer("Nour").got("join_no"));

	hud()->ask_leave();
	peer("Salma").send("offer", { { "id", "leave" }, { "side", "buy" }, { "kind", "milk" }, { "n", 5 }, { "price", 302 } });
	wait(0.5);
	EXPECT_TRUE(hud()->has_prompt("leave") && sees("END THE GAME FOR ALL?"));
	press("NO");
	expect_text("Salma WANTS TO BUY 5 MILK FROM YOU FOR $302", 0.5);
	TradeHome::take_goods("milk", 12);
	press("ACCEPT");
	expect_text("NOT ENOUGH MILK", 8);
	EXPECT_FALSE(sees("WANTS TO BUY"));

	TradeHome::add_goods("milk", 12);
	peer("Salma").send("offer", { { "id", "second" }, { "side", "buy" }, { "kind", "milk" }, { "n", 5 }, { "price", 302 } });
	wait(0.5);
	peer("Salma").forget();
	press("NO");
	settle();
	EXPECT_EQ(text(peer("Salma").last("decline")["id"]), "second");
}

TEST_F(LanSheet, TwoQuickTapsLetInOnlyOneOfTwoWithLikeNames) {
	play_dairy();
	host_with();
	open_sheet();
	for (const auto &[first, second] : { std::pair("Mona", "Maha"), std::pair("GAMER98", "GAMER99"), std::pair("A", "B") }) {
		stranger(first).ask_to_join();
		stranger(second).ask_to_join();
		wait(1);
		const Vector2 accept = on_screen(by_hand::find(*this, "ACCEPT")).get_center();
		tap(accept);
		wait(0.1);
		tap(accept);
		ASSERT_EQ(net()->pending.size(), 1u) << first;
		wait(1);
		tap(accept);
		EXPECT_TRUE(net()->pending.empty()) << second;
	}
}

TEST_F(LanSheet, ATapForAFriendWhoLeavesIsNotForTheNextInTheList) {
	play_dairy();
	host_with();
	for (const char *name : { "GAMER98", "GAMER99" })
		bring_in(name, { { "ip", "127.0.0.1" } });
	open_sheet();
	hud()->handover_open = true;
	hud()->refresh_panel();
	wait(0.5);
	const Vector2 place = on_screen(by_hand::find(*this, "MAKE HOST")).get_center();
	peer("GAMER98").send("bye");
	settle();
	peer("GAMER98").close();
	ASSERT_TRUE(wait_until([&] { return std::ranges::none_of(find_all<Label>(sheet()), [](const Label *label) { return label->get_text() == "GAMER98"; }); }, 5));
	tap(place);
	EXPECT_TRUE(hud()->handover_open);
	wait(0.5);
	tap(place);
	EXPECT_FALSE(hud()->handover_open);
}

TEST_F(LanSheet, AnOpenQuestionTurnsWithTheLanguage) {
	play_dairy();
	host_with();
	stranger("Mona").ask_to_join();
	wait(0.5);
	const auto middle = [](const Control *part) { return on_screen(part).get_center().x; };
	for (const char *language : { "ar", "en" }) {
		Save::instance->set_lang(language);
		wait(0.5);
		Control *question = by_hand::find(*this, "Mona WANTS TO JOIN YOUR GAME");
		ASSERT_TRUE(question) << language;
		const Control *icon = find_all<TextureRect>(around<HBoxContainer>(question)).at(0);
		EXPECT_FALSE(on_screen(question).intersects(on_screen(icon))) << language;
		EXPECT_EQ(middle(icon) > middle(question), Lang::arabic());
		EXPECT_EQ(middle(by_hand::find(*this, "ACCEPT")) > middle(by_hand::find(*this, "DECLINE")), Lang::arabic());
	}
}

TEST_F(LanSheet, AQuestionUnderAPanelIsAnnouncedAndKeepsItsTime) {
	play_dairy();
	host_with({ "Salma" });
	open_sheet();
	stranger("Omar").ask_to_join();
	expect_text("WANTS TO JOIN");
	EXPECT_FALSE(sees("TO ANSWER")) << "this page asks by itself";
	press("NO");

	hud()->team_ui->show_chat(String());
	stranger("Nour").ask_to_join();
	expect_text("Nour WANTS TO JOIN YOUR GAME\nCLOSE THIS PAGE TO ANSWER");
	peer("Nour").close();
	peer("Salma").send("offer", { { "id", "1" }, { "side", "buy" }, { "kind", "milk" }, { "n", 5 }, { "price", 302 } });
	expect_text("Salma WANTS TO BUY 5 MILK FROM YOU FOR $302\nCLOSE THIS PAGE TO ANSWER");
	wait(0.5);
	shot("offer_under_the_chat");
	wait(25);
	hud()->close_panel();
	wait(19);
	EXPECT_TRUE(hud()->has_prompt("offer_1"));
	wait(2);
	EXPECT_FALSE(hud()->has_prompt("offer_1"));
}

TEST_F(LanSheet, TheSheetKeepsItsWidthWhenTheWindowTurns) {
	play_dairy();
	open_sheet();
	for (const Vector2i turned : { kWide, kUpright }) {
		root->set_size(turned);
		wait(0.2);
		EXPECT_NEAR(on_screen(sheet()).size.x, 684, 1);
		EXPECT_NEAR(on_screen(sheet()).get_center().x, root->get_visible_rect().get_center().x, 1);
	}
	hud()->close_panel();
	frame();
	root->set_size(kWide); // nothing is left to follow it
	frame();
}

TEST_F(LanSheet, HostingWithAnotherFarmOutlivesTheDisplay) {
	play_dairy();
	add_farm();
	open_sheet();
	press("HOST A GAME");
	press("FARM 2");
	press("HOST THE GAME");
	wait_for_farm();
	EXPECT_EQ(Save::instance->active, 1);
	EXPECT_TRUE(net()->is_host());
	expect_text("STOP HOSTING");

	press("CLOSE");
	hud()->open_pause();
	wait(0.5);
	press("SAVE & MENU");
	wait(1.5);
	press("MY FARMS");
	wait(0.5);
	shot("farms_in_a_session");
	expect_text("LEAVE THE GAME TO SWITCH FARMS", 0);
	EXPECT_TRUE(offers("PLAYING"));
	for (const char *barred : { "PLAY", "NEW FARM", "X" })
		for (const Button *button : find_all<Button>(around<PanelContainer>(find_text("NEW FARM"))))
			EXPECT_TRUE(button->get_text() != barred || button->is_disabled()) << barred;
}

TEST_F(LanSheet, TheSearchGoesOnWhenHostingFailsAtOnce) {
	play_dairy();
	peer("Other game").host();
	open_sheet();
	press("HOST A GAME");
	press("HOST THE GAME");
	expect_text("GAMES NEARBY");
	EXPECT_FALSE(net()->error_text.is_empty());
	EXPECT_TRUE(net()->is_finding());
}

TEST_F(LanSheet, AFieldStaysAboveThePhonesKeyboard) {
	DisplayServer *phone = DisplayServer::get_singleton();
	phone->_phone_window = kUpright * 2;
	const auto room_below_field = [this] {
		wait(0.3);
		return kUpright.y - on_screen(find<LineEdit>()).get_end().y;
	};
	start();
	wait(1.5);
	const float resting = room_below_field();
	tap(find<LineEdit>());
	EXPECT_GT(room_below_field(), 0.42f * kUpright.y) << "on the title, before the phone has told a height";
	shot("keyboard_title");
	root->gui_release_focus();
	EXPECT_EQ(room_below_field(), resting);

	play_again({ "--name=Nadia" });
	open_sheet();
	const Rect2 whole = on_screen(sheet());
	tap(find<LineEdit>());
	for (const int pixels : { 1400, 1600 }) {
		phone->_keyboard_height = pixels;
		EXPECT_GT(room_below_field(), pixels / 2 + 150) << "above the footer too";
		EXPECT_EQ(on_screen(sheet()).get_end().y, whole.get_end().y - pixels / 2);
	}
	shot("keyboard_sheet");
	tap(Vector2(5, kUpright.y - 820));
	EXPECT_TRUE(hud()->typing()) << "a finger has slipped off the keyboard";
	phone->_keyboard_height = 0;
	wait(0.2);
	EXPECT_EQ(on_screen(sheet()), whole) << "no more guessing";
}

TEST_F(LanSheet, TheLobbyScenariosRunToTheirEnds) {
	play_dairy();
	add_farm();
	const std::pair<const char *, const char *> scenarios[] = { { "ROOMS", "FULL" }, { "PICK", "HOW DO YOU PLAY TOGETHER?" }, { "PICKJOIN", "JOIN Omar'S GAME" } };
	for (const auto &[panel, shows] : scenarios) {
		scene_root()->arg_panel = panel;
		scene_root()->_world_built(world()->get_instance_id());
		wait(8); // longer than the search waits for a silent host
		expect_text(shows, 0);
	}
	EXPECT_THAT(log(), ContainsRegex("PICKTEST farms=2 id=.* act=join"));
	play_again({ "--panel=PICKSWITCH" });
	EXPECT_TRUE(wait_until([&] { return log().find("PICKTEST now on 1 id ") != std::string::npos; }, 30));
	EXPECT_THAT(log(), HasSubstr("PICKTEST switch from 0 money 25000 to 1"));
}

TEST_F(LanSheet, TheTourRunsToItsEnd) {
	play_dairy();
	play_again({ "--uitest", "--chattest", "--hosttools" });
	int step = 0;
	for (const char *shows : { "GAME SAVED!", "HOST YOUR GAME AGAIN?", "CONNECTED AGAIN!", "VISITING SALMA'S FARM", "CHEESE FACTORY IS SHORT OF MILK", "ONLY YOU AND SALMA", "WHAT DO YOU WANT TO SELL TO SALMA?" }) {
		expect_text(shows, 8);
		wait(0.8);
		shot("tour" + std::to_string(++step));
	}
	press("MILK"); // this card has no footer and no header
	expect_text("OTHER ITEM", 0);
	press("BACK");
	press("HOST A GAME");
	expect_text(U"FARM 1 · SEPARATE FARMS", 0);
}

} // namespace
} // namespace godot
