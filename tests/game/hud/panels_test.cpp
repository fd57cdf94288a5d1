#include "game/economy/farm_tips.h"
#include "game/hud/lang.h"
#include "gui/text_shaping.h"
#include "hud_fixture.h"
#include "support/records.h"

#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/scroll_container.hpp>

namespace godot {
namespace {

Dictionary vet_need(const char *cause, bool afford, int left) {
	return dictionary_of({ { "name", "VITAMINS" }, { "animals", "HENS" }, { "cause", cause }, { "price", 12500 }, { "pharmacy", true }, { "afford", afford }, { "left", left }, { "more", 2 } });
}

struct Display : HudTest {
	void SetUp() override {
		HudTest::SetUp();
		show();
	}
	void tap_pause() {
		tap(Vector2(root->get_visible_rect().size.x - 248, 78));
		wait(0.5);
	}
};

TEST_F(Display, WritesSumsShort) {
	const std::pair<int64_t, const char *> cases[] = { { -500, "-500" }, { 9999, "9999" }, { 10'000, "10.0K" }, { 999'999, "1000.0K" }, { 1'000'000, "1.00M" }, { 1'500'000'000, "1.50B" }, { 7'250'000'000'000, "7250.00B" } };
	for (const auto &[amount, written] : cases)
		EXPECT_EQ(text(Hud::money_text(amount)), written);
	EXPECT_EQ(text(Hud::short_money(1'234'567)), "1.2M");
}

TEST_F(Display, PlantsHaveTheIconOfWhatTheyBear) {
	const std::pair<const char *, const char *> cases[] = { { "appletrees", "apple" }, { "orangetrees", "orange" }, { "beanfarm", "bean" } };
	for (const auto &[building, good] : cases)
		EXPECT_EQ(Hud::kind_icon(building), Hud::item_icon(good)) << building;
	EXPECT_NE(Hud::kind_icon("coop"), Hud::item_icon("egg"));
}

TEST_F(Display, TheTopBarRoundsAsPlayersExpect) {
	EXPECT_TRUE(sees("LV 1  MY FARM 37%"));
	hud->set_progress(53, 100); // 52.99… as a float
	EXPECT_TRUE(sees("MY FARM 53%"));
	hud->set_progress(0, 0);
	EXPECT_TRUE(sees("MY FARM 0%"));
	hud->set_happy(0.849f);
	EXPECT_EQ(find_text("HAPPY 85%")->get_theme_color("font_color"), "f2b73a"_c);
	hud->set_happy(0.85f);
	EXPECT_EQ(find_text("HAPPY 85%")->get_theme_color("font_color"), "3ddc84"_c);
}

TEST_F(Display, AWholeFarmFillsItsBar) {
	hud->set_progress(8, 8);
	wait(1);
	const std::vector<Panel *> bar = find_all<Panel>(find_text("MY FARM 100%")->get_parent());
	EXPECT_TRUE(on_screen(bar[1]).is_equal_approx(on_screen(bar[0]).grow(-4)));
}

TEST_F(Display, TheTasksFoldAwayTwelveSecondsAfterTheLastOpening) {
	Array tasks;
	for (int have : { 3, 30, 1, 4 })
		tasks.push_back(dictionary_of({ { "type", "sell" }, { "kind", "egg" }, { "have", have }, { "goal", 20 } }));
	hud->set_region_line("EGG FARM  GOALS  2/5");
	hud->set_tasks(tasks);
	tap("TASKS  100%");
	EXPECT_TRUE(sees("30/20") && sees("EGG FARM  GOALS") && sees("2/5"));
	EXPECT_FALSE(sees("4/20"));
	wait(8);
	tap("TASKS");
	tap("TASKS");
	wait(11.5);
	EXPECT_TRUE(sees("30/20"));
	wait(1);
	EXPECT_FALSE(sees("30/20"));
}

struct LanDisplay : Display {}; // FRIENDS looks for games nearby

TEST_F(LanDisplay, SideButtonsOpenTheirPanelsAndTabsAreRemembered) {
	for (const char *button : { "FRIENDS", "BOOST", "STYLE", "DECOR", "GOALS" }) {
		hud->close_panel();
		frame();
		EXPECT_FALSE(sees(button));
		tap("MENU");
		wait(0.5);
		tap(button);
		wait(0.5);
	}
	EXPECT_FALSE(sees("MENU"));
	tap("ALBUM");
	wait(0.5);
	tap("CLOSE");
	EXPECT_TRUE(hud->panel_closed() && sees("MENU"));
	EXPECT_EQ(text(hud->goals_tab), "ALBUM");
}

TEST_F(Display, NewsDoesNotTakeTheButtonFromUnderTheFinger) {
	int bought = 0;
	open_rows(30, counts(bought));
	ScrollContainer *list = find<ScrollContainer>();
	list->set_v_scroll(300);
	frame();
	const WeakNode<Control> button = find_text("GET 5");
	const Vector2 at = on_screen(button.get()).get_center();
	press(at);
	hud->request_refresh();
	hud->request_refresh();
	wait(0.2);
	release(at);
	wait(0.1);
	EXPECT_EQ(bought, 1);
	EXPECT_FALSE(button);
	EXPECT_EQ(hud->panel_body->get_child_count(), 30);
	EXPECT_EQ(list->get_v_scroll(), 300);
	tap("GET 6"); // grey
	EXPECT_EQ(bought, 1);
}

TEST_F(Display, NewsWaitsWhileThePlayerTypes) {
	int builds = 0;
	hud->_open_panel("JOIN", Hud::col_indigo, fn(hud, [&] {
		builds++;
		hud->_button_row(Hud::_line_edit("", "ADDRESS", false, Callable()), "JOIN", Hud::col_blue, fn(hud, [] {}));
	}));
	wait(0.5);
	tap("ADDRESS");
	type("192.168");
	hud->request_refresh();
	wait(0.2);
	type(".1.5");
	EXPECT_TRUE(sees("192.168.1.5"));
	EXPECT_EQ(builds, 1);
	root->gui_release_focus();
	frame();
	EXPECT_EQ(builds, 2);
}

TEST_F(Display, WhatIsClosedOrReplacedTakesNoSecondTapInTheSameFrame) {
	int bought = 0;
	open_rows(3, counts(bought));
	const Vector2 row = on_screen(find_text("GET 1")).get_center();
	hud->refresh_panel();
	godot::tap(row);
	EXPECT_EQ(bought, 0);
	wait(0.1);
	godot::tap(on_screen(find_text("CLOSE")).get_center());
	godot::tap(row);
	EXPECT_EQ(bought, 0);
}

TEST_F(Display, ARowThatComesUnderTheFingerByItselfTakesNoTapAtOnce) {
	int rows = 3, bought = 0;
	hud->_open_panel("BOOSTS", Hud::col_red, fn(hud, [&] {
		for (int i = rows; i > 0; i--)
			hud->_list_row(vformat("ROW %d", i), String(), Hud::col_red, { { "GET", Hud::col_green, counts(bought) } });
	}));
	wait(0.5);
	const Vector2 place = on_screen(find_text("GET")).get_center();
	for (const int more : { 0, 1 }) {
		rows += more;
		hud->request_refresh();
		frame();
		godot::tap(place);
		EXPECT_EQ(bought, 1) << more << " new rows";
		wait(0.5);
	}
	godot::tap(place);
	EXPECT_EQ(bought, 2);
}

TEST_F(Display, ARowThatStaysTakesATapAlsoWhenAnotherOneHasJustGone) {
	int rows = 3, bought = 0;
	hud->_open_panel("BOOSTS", Hud::col_red, fn(hud, [&] {
		for (int i = 0; i < rows; i++)
			hud->_list_row(String::chr('A' + i), String(), Hud::col_red, { { "GET", Hud::col_green, counts(bought) } });
	}));
	wait(0.5);
	const Vector2 last = on_screen(find_text("GET")).get_center();
	rows--;
	hud->request_refresh();
	frame();
	godot::tap(last);
	EXPECT_EQ(bought, 0);
	godot::tap(on_screen(find_text("GET")).get_center());
	EXPECT_EQ(bought, 1);
}

TEST_F(Display, ThePauseEndsHoweverItsCardCloses) {
	const std::function<void()> ways[] = {
		[&] { tap("RESUME"); },
		[&] { tap("HOW TO PLAY"); },
		[&] { tap("MY PROFILE"); },
		[&] { tap("SAVE & MENU"); },
		[&] { hud->show_victory(); },
		[&] { hud->show_offline(60, 5, Callable()); },
		[&] { hud->queue_free(); },
	};
	for (const auto &way : ways) {
		hud->close_panel();
		frame();
		tap_pause();
		ASSERT_TRUE(tree->is_paused());
		way();
		frame();
		EXPECT_FALSE(tree->is_paused()) << "way " << &way - ways;
	}
}

TEST_F(Display, GoingBackAnswersNoQuestion) {
	int answers = 0;
	hud->_prompt("join", "ANNA WANTS TO JOIN", "ACCEPT", "NO", counts(answers), counts(answers));
	hud->tutorial("GO TO THE FEED", 1, 8, counts(answers));
	hud->go_back();
	frame();
	EXPECT_TRUE(tree->is_paused());
	hud->go_back();
	hud->go_back(); // before the card has gone
	frame();
	EXPECT_FALSE(tree->is_paused());
	EXPECT_TRUE(hud->has_prompt("join") && sees("GO TO THE FEED"));
	EXPECT_EQ(answers, 0);
}

TEST_F(Display, GoingBackFoldsTheMenuBeforeItPauses) {
	tap("MENU");
	wait(0.5);
	hud->_show_boosts();
	hud->go_back();
	frame();
	EXPECT_TRUE(hud->panel_closed() && can_tap(find_text("DECOR")));
	hud->go_back();
	EXPECT_FALSE(sees("DECOR") || tree->is_paused());
	hud->go_back();
	EXPECT_TRUE(tree->is_paused());
}

TEST_F(Display, ThePauseCardReplacesAnotherAndToastsGoOn) {
	int saves = 0;
	hud->connect("save_pressed", counts(saves));
	hud->show_victory();
	hud->open_pause();
	EXPECT_FALSE(tree->is_paused());
	hud->_show_pause();
	hud->toast("HELLO");
	wait(3);
	tap("SAVE GAME");
	EXPECT_TRUE(tree->is_paused() && sees("SAVED!") && !sees("HELLO"));
	EXPECT_EQ(saves, 1);
}

TEST_F(Display, SettingsAreKeptAtOnce) {
	tap_pause();
	for (const char *setting : { "SOUND", "NOTIFICATIONS", "VIBRATION", "VIBRATION", "العربية" }) {
		tap(String::utf8(setting));
		wait(0.3);
	}
	for (HSlider *volume : find_all<HSlider>())
		tap(volume); // in its middle
	shot("pause_changed");
	start(); // without a proper exit before
	const Save *save = Save::instance;
	EXPECT_TRUE(!save->sound_on && save->music_on && !save->notify_on && save->vibrate_on && Lang::arabic());
	for (double volume : { save->vol_music, save->vol_ambience, save->vol_effects, save->vol_voice })
		EXPECT_NEAR(volume, 0.5, 0.03);
}

TEST_F(Display, TheVetsCardFollowsItsNeedAndHidesBehindACard) {
	hud->show_vet_need(vet_need("DIRTY WATER", false, 61));
	EXPECT_TRUE(sees("NOT ENOUGH MONEY  $12.5K") && sees("1:01 (+2)") && sees("THE VET NEEDS VITAMINS FOR THE HENS"));
	hud->show_vet_need(vet_need("MY FARMS", false, 60));
	EXPECT_TRUE(sees("MY FARMS"));
	Lang::apply("ar");
	hud->show_vet_need(vet_need("MY FARMS", false, 60));
	EXPECT_TRUE(sees(String::utf8("مزارعي")));
	Lang::apply("en");

	hud->show_vet_need(vet_need("COLD", true, 60));
	frame();
	int taps = 0;
	hud->joystick->connect("tapped", counts(taps));
	tap("BUY  $12.5K"); // for a house that is gone
	EXPECT_EQ(taps, 0);

	hud->show_victory();
	hud->show_vet_need(vet_need("COLD", true, 59));
	EXPECT_FALSE(sees("PHARMACY"));
}

TEST_F(Display, WelcomeBackTellsTheTimeAndCollectsOnce) {
	const std::pair<int, const char *> cases[] = { { 59, "AWAY 1 MIN" }, { 3725, "AWAY 1H 2M" }, { 28799, "AWAY 7H 59M" }, { 28800, "AWAY 8H 0M" }, { 36000, "AWAY 10H 0M" } };
	int collected = 0;
	for (const auto &[secs, words] : cases) {
		hud->show_offline(secs, 5'000'000'000, counts(collected));
		wait(0.5);
		EXPECT_TRUE(sees(words) && sees("$5.00B")) << words;
		EXPECT_EQ(sees("(UP TO 8 HOURS)"), secs == 28800);
	}
	tap("COLLECT");
	EXPECT_EQ(collected, 1);
	EXPECT_TRUE(hud->panel_closed());
}

TEST_F(Display, ATipTakesTheTutorialsCardAndButton) {
	int skipped = 0;
	hud->tutorial("WALK THROUGH THE FEED", 2, 6, counts(skipped));
	EXPECT_TRUE(sees("HOW TO PLAY  3/6") && sees("SKIP"));
	hud->tutorial("A FOX!", 0, -1, fn(hud, [this] { hud->tutorial(""); }));
	wait(0.4);
	EXPECT_TRUE(sees("WARNING") && !sees("FEED"));
	tap("OK");
	EXPECT_FALSE(sees("A FOX!"));
	EXPECT_EQ(skipped, 0);
}

TEST_F(Display, ATipBreaksOnlyWhereItIsMeantTo) {
	const Array tips = FarmTips::tips().values();
	for (const char *language : { "en", "ar" }) {
		Save::instance->set_lang(language);
		for (int i = 0; i < tips.size(); i++) {
			hud->tutorial(tips[i]);
			frame();
			const Label *label = Object::cast_to<Label>(find_text(Lang::t(tips[i])));
			ASSERT_TRUE(label);
			EXPECT_EQ(label->get_line_count(), Lang::t(tips[i]).split("\n").size()) << text(tips[i]);
		}
	}
}

TEST_F(Display, APromptHasTwentySecondsOnTheScreen) {
	struct Question { double at_s; const char *key; bool modest = false, automatic = true; };
	const struct { const char *name; std::vector<Question> asked; std::vector<int> no_at_s; } cases[] = { // 0: never
		{ "alone", { { 0, "a" } }, { 20 } },
		{ "in turn", { { 0, "a" }, { 0, "b" }, { 5, "c" } }, { 20, 40, 60 } },
		{ "asked again", { { 0, "a" }, { 15, "a" } }, { 0, 35 } },
		{ "overtaken", { { 0, "a", true }, { 15, "b" } }, { 40, 35 } },
		{ "patient", { { 0, "a", true, false }, { 1, "b", true }, { 30, "c" }, { 31, "d" } }, { 0, 0, 50, 70 } },
	};
	frame_s = 0.05;
	for (const auto &c : cases) {
		show();
		const double began = hud->time;
		std::vector<int> no_at_s(c.asked.size());
		for (size_t i = 0; i < c.asked.size(); i++) {
			const Question &q = c.asked[i];
			wait(began + q.at_s - hud->time);
			hud->_prompt(q.key, "WELL?", "YES", "NO", Callable(), fn(hud, [&, i] { no_at_s[i] += std::lround(hud->time - began); }), { .automatic = q.automatic, .modest = q.modest });
		}
		wait(70);
		EXPECT_EQ(no_at_s, c.no_at_s) << c.name;
	}
}

TEST_F(Display, EachAnswerCallsItsOwnAndBringsTheNextQuestion) {
	int yes = 0, no = 0, third = 0;
	for (const char *key : { "a", "b", "c" })
		hud->_prompt(key, "WELL?", "YES", "NO", counts(yes), counts(no), { .alt = RowAction{ "LATER", Hud::col_steel, counts(third) } });
	frame(0.5); // a slow one
	for (const auto &[answer, calls] : { std::pair("YES", &yes), std::pair("LATER", &third), std::pair("NO", &no) }) {
		tap(answer);
		EXPECT_EQ(*calls, 0) << answer << " takes no tap at once";
		wait(0.4);
		tap(answer);
		EXPECT_EQ(*calls, 1) << answer;
	}
	wait(21);
	EXPECT_EQ(yes + no + third, 3);
	EXPECT_FALSE(sees("WELL?"));
}

TEST_F(Display, ATipTheVetsCardAndANoteLeaveEachOtherTheirPlace) {
	Save::instance->moved = true;
	hud->tutorial("A TIP");
	for (const Vector2i &size : { kUpright, kWide }) {
		root->set_size(size);
		hud->show_vet_need(vet_need("COLD", true, 60));
		wait(0.5);
		hud->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+1 GOLDEN EGG");
		wait(0.5);
		const auto card = [this](const String &words) { return on_screen(around<PanelContainer>(find_text(words))); };
		EXPECT_FALSE(card("A TIP").intersects(card("THE VET NEEDS")));
		EXPECT_FALSE(card("A TIP").intersects(card("+1 GOLDEN EGG")));
		EXPECT_FALSE(card("THE VET NEEDS").intersects(card("+1 GOLDEN EGG")));
		wait(4);

		hud->show_vet_need(Dictionary());
		hud->tutorial(String());
		hud->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+1 GOLDEN EGG");
		hud->tutorial("A TIP");
		wait(0.5);
		EXPECT_FALSE(card("A TIP").intersects(card("+1 GOLDEN EGG"))) << "the first one brings a tip";
		wait(4);
	}
}

TEST_F(Display, ATipAndMoveLeaveTheVetsCardAndAQuestionTheirPlace) {
	hud->tutorial("A TIP");
	const auto expect_free = [this](const Words &buttons) {
		wait(0.6);
		for (const std::string &button : buttons)
			EXPECT_TRUE(can_tap(find_text(button.c_str()))) << button;
	};
	for (const Vector2i &size : { kUpright, kWide }) {
		root->set_size(size);
		hud->show_move("", nullptr);
		hud->push_note("dog", "A NOTE", "IT LEAVES SOON");
		hud->show_move("coop_b", nullptr);
		expect_free({ "OK", "MOVE COOP" });
		EXPECT_FALSE(on_screen(find_text("MOVE COOP")).intersects(on_screen(find_text("IT LEAVES SOON"))));
		hud->show_vet_need(vet_need("COLD", true, 60));
		expect_free({ "OK", "BUY  $12.5K", "MOVE COOP" });
		hud->show_vet_need(Dictionary());
		hud->ask_friends("well", "WELL?", "YES", Callable(), Callable());
		expect_free({ "OK", "YES", "MOVE COOP" });
		tap("YES");
	}
}

TEST_F(Display, ATipComesDownAgainWhenWhatItStoodOnHasGone) {
	const auto foot = [this] { return on_screen(around<PanelContainer>(find_text("A TIP"))).get_end().y; };
	hud->tutorial("A TIP");
	wait(0.5);
	const float alone = foot();
	hud->tutorial(String());

	hud->push_note("dog", "A NOTE", "IT LEAVES SOON");
	hud->tutorial("A TIP");
	hud->ask_friends("well", "WELL?", "YES", Callable(), Callable());
	wait(5);
	EXPECT_LT(foot(), on_screen(hud->prompt_box).position.y);
	EXPECT_TRUE(can_tap(find_text("OK")));
	hud->_close_prompt("well");
	frame();
	EXPECT_EQ(foot(), alone);
	EXPECT_FALSE(can_tap(find_text("OK"))) << "the finger was meant for what lay there";
}

TEST_F(Display, WhatKeepsItsPlaceTakesEveryTap) {
	const auto expect_steady = [this](const char *button) {
		EXPECT_FALSE(wait_until([&] { return !can_tap(find_text(button)); }, 0.5)) << button;
	};
	hud->show_move("coop_b", nullptr);
	wait(0.5);
	hud->tutorial("A TIP"); // which swells as it pops up
	expect_steady("MOVE COOP");
	for (const char *key : { "first", "second" })
		hud->ask_friends(key, "WELL?", "YES", Callable(), Callable());
	wait(0.5);
	hud->_close_prompt("first");
	expect_steady("OK");
	expect_steady("MOVE COOP");
}

TEST_F(Display, WhileNothingChangesNothingIsSortedOrShaped) {
	Save::instance->moved = true;
	hud->tutorial("A TIP");
	hud->_lane_add(UI::chip(Hud::INFO, Variant(), "STAYS", 560), 0);
	const auto as_a_farm_does = [&] {
		hud->set_home_money(12'480);
		hud->set_happy(0.9f);
		hud->set_tasks(Array());
		hud->show_vet_need(vet_need("COLD", true, 60));
		return false;
	};
	EXPECT_FALSE(wait_until(as_a_farm_does, 1));

	int sorts = 0;
	for (Container *container : find_all<Container>(hud))
		container->connect("sort_children", counts(sorts));
	const uint64_t shaped = shaped_line_count;
	EXPECT_FALSE(wait_until(as_a_farm_does, 3));
	EXPECT_EQ(sorts, 0);
	EXPECT_EQ(shaped_line_count, shaped);
}

TEST_F(Display, AHundredPanelsAndPromptsLeaveNothingBehind) {
	const auto round = [&] {
		open_rows(3);
		hud->close_panel();
		hud->ask_friends("rejoin", "REJOIN?", "YES", Callable(), Callable());
		wait(0.6);
		tap("NO");
	};
	const auto objects = [&] {
		wait(1);
		tap(Vector2(360, 700));
		return Performance::get_singleton()->get_monitor(Performance::OBJECT_COUNT);
	};
	frame_s = 0.1;
	const int blockers = hud->joystick->blockers.size();
	round();
	wait(3); // the icons are drawn
	const double before = objects();
	for (int i = 0; i < 100; i++)
		round();
	EXPECT_EQ(objects(), before);
	EXPECT_EQ(hud->joystick->blockers.size(), blockers);
}

// ---- Every screen, upright and wide

struct Screens : HudTest {
	// No label or button reaches over the edge, and none with a single line is narrower than its text.
	void look(const std::string &name) {
		wait(0.7);
		shot(name + (window == kWide ? "_wide" : ""));
		const Rect2 screen = root->get_visible_rect().grow(0.5f);
		const ScrollContainer *list = find<ScrollContainer>();
		for (Control *control : find_all<Control>(hud)) {
			if (!control->is_visible_in_tree() || !(control->is_class("Label") || control->is_class("Button")))
				continue;
			Rect2 rect = on_screen(control);
			if (list && list->is_ancestor_of(control))
				rect.position.y = rect.size.y = 0;
			EXPECT_TRUE(screen.encloses(rect)) << name << ": " << text(control->get("text")) << " at " << testing::PrintToString(rect);
		}
	}
	void afresh() {
		show(window);
		Save::instance->moved = true;
	}

	void look_at_all() {
		show(window);
		look("top_bar");

		afresh();
		hud->set_gold_eggs(128);
		hud->set_home_money(123'450'000);
		hud->set_region_line("EGG FARM GOALS  2/5");
		hud->set_tasks(Array());
		hud->menu_badge->show();
		tap("TASKS");
		tap("MENU");
		look("unfolded");
		EXPECT_LT(on_screen(find_text("123.45M")).get_end().x, root->get_visible_rect().size.x - 286) << "under the pause button";

		afresh();
		const char *const toasts[] = { "A TRUCK IS ON ITS WAY", "MISSION DONE! +$240", "THE HENS ARE HUNGRY: BRING THEM FEED FROM THE FIELD", "NOT ENOUGH MONEY" };
		for (int kind = 0; kind < 3; kind++)
			hud->_lane_add(UI::chip(kind, Variant(), toasts[kind], hud->lane->get_size().x), 0);
		for (const char *words : { toasts[3], toasts[3], "ONE MORE", "AND ANOTHER" })
			hud->toast(words);
		hud->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+1 GOLDEN EGG");
		hud->tutorial("WALK THROUGH THE FEED FIELD TO PICK SOME FEED", 0, 6);
		look("toasts");

		afresh();
		hud->_prompt("join", "Omar WANTS TO JOIN YOUR GAME AND TRADE", "ACCEPT", "DECLINE", Callable(), Callable(), { .icon = UI::icon("friends"), .sub = "2 OF 4 PLAYERS", .alt = RowAction{ "LATER", Hud::col_steel, Callable() } });
		hud->ask_friends("rejoin", "REJOIN?", "YES", Callable(), Callable());
		hud->push_note("dog", "YOUR DOG CHASED THE FOX AWAY!", "+$120  EGGS SAVED");
		look("prompt");
		wait(3);
		hud->show_vet_need(vet_need("DIRTY WATER", false, 61));
		look("vet");
		EXPECT_LT(on_screen(find_text("NOT ENOUGH MONEY")).get_end().y, on_screen(hud->prompt_box).position.y);

		afresh();
		hud->_open_panel("FRIENDS", Hud::col_indigo, fn(hud, [this] {
			hud->_body_text("TYPE THE ADDRESS THAT YOUR FRIEND'S SCREEN SHOWS", Hud::col_cocoa, 24);
			hud->_button_row(Hud::_line_edit("", "YOUR NAME", false, Callable()), "JOIN", "1e88e5"_c, fn(hud, [] {}));
			HBoxContainer *glyphs = UI::add(hud->panel_body, UI::row(8));
			for (const char *name : { "check", "cross", "info", "bang", "refresh", "arrow", "pin", "wave" })
				glyphs->add_child(UI::icon_tile(Hud::col_indigo, {}, name, 66));
			GridContainer *pictures = UI::add(hud->panel_body, UI::grid(6, 4));
			for (const char *boost : { "turbo", "cash", "animals", "crowd", "calm", "crops", "machines", "staff", "magnet", "tips", "bag" })
				pictures->add_child(Hud::_icon_frame(Hud::_boost_icon(boost), 94));
			for (const Ref<Texture2D> &icon : { Hud::animal_icon("a:milk"), Hud::pet_icon("horse"), Hud::outfit_icon("farmer"), Hud::decor_icon("fountain"), Hud::helper_icon(""), Hud::region_icon("eggs"), Hud::region_icon("service"), Hud::reward_icon("gold", ""), Hud::reward_icon("goods", "hen"), Hud::reward_icon("build", "coop_a") })
				pictures->add_child(Hud::_icon_frame(icon, 94));
		}));
		wait(2);
		tap("YOUR NAME");
		type("Omar");
		EXPECT_TRUE(hud->typing());
		look("text_entry");

		open_rows(30);
		look("rows");
		hud->_show_goals();
		look("goals");
		hud->_show_pause();
		look("pause");
		hud->show_offline(28800, 48'200, Callable());
		look("welcome");
		hud->show_victory();
		look("victory");
	}
};

TEST_F(Screens, FitAPhone) {
	look_at_all();
}

TEST_F(Screens, FitAWideWindow) {
	window = kWide;
	look_at_all();
}

} // namespace
} // namespace godot
