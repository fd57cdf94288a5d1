#include "game/economy/goals_fixture.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

struct Daily : GoalsTest {
	FarmDaily *daily() const { return world()->daily; }

	// Neither missions nor achievements add money of their own.
	void play_grown_farm() {
		play_saved(R"({ "levels": { "coop_a": 4 }, "ach": { "t": { "regions": 3, "sell": 3, "happy": 3, "earn": 3, "gold": 3, "upgrade": 3 } } })");
		world()->missions->missions.clear();
	}
	void come_back() { // from the title, a visit or a moved building
		world()->save_now();
		world()->emit_signal("go_reload");
		wait_for_farm();
	}
	void pass_days(int days) { set_clock(Time::get_singleton()->get_unix_time_from_system() + days * kDay_s); }
	void work_on(const Dictionary &task, int64_t n) { world()->mission_event(task["type"], task["kind"], n); }
};

TEST_F(Daily, ItBeginsWithTheFourthLevelAndOpensByItselfOnceADay) {
	play_saved(R"({ "levels": {} })");
	world()->levels = dictionary_of({ { "coop_a", 3 } });
	wait(7);
	EXPECT_TRUE(daily()->tasks.is_empty());
	EXPECT_EQ(text(daily()->claim()), "");

	world()->levels["coop_a"] = 4;
	expect_text("CLAIM!", 2.5);
	tap("CLOSE");
	EXPECT_TRUE(sees("CLAIM!")) << "that tap was meant for the farm";
	wait(0.5);
	tap("CLOSE");
	wait(5);
	EXPECT_TRUE(hud()->panel_closed());
	come_back();
	wait(7);
	EXPECT_TRUE(hud()->panel_closed());
	pass_days(1);
	expect_text("CLAIM!", 2.5);

	play_again({ "--nodaily" }, kDay_s);
	wait(2);
	hud()->close_panel(); // the welcome
	wait(5);
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_EQ(times_logged("KESTOVA daily tasks"), 2);
}

TEST_F(Daily, TheLadderGivesOneStepADateAndAMissedDayOnlyPausesIt) {
	play_grown_farm();
	const int64_t cash = 60 * world()->level_sum() + 100;
	const int stars_before = stars();
	expect_text("CLAIM!", 5);
	wait(0.5);
	tap("CLAIM!");
	expect_text(vformat("DAILY REWARD! +$%d", cash));
	EXPECT_TRUE(sees("TOMORROW") && !sees("CLAIM!"));
	expect_kept_and_not_paid_again();
	EXPECT_EQ(text(daily()->claim()), "");

	// Over the turn of the year, with a gap, and with a clock that was set back
	const struct { int days_later, streak; } visits[] = { { 1, 2 }, { 4, 1 }, { 1, 2 }, { 1, 3 }, { -3, 1 }, { 1, 2 } };
	for (const auto &[days_later, streak] : visits) {
		pass_days(days_later);
		daily()->claim();
		EXPECT_EQ(daily()->streak, streak);
	}
	EXPECT_EQ(world()->money, 4 * cash);
	EXPECT_EQ(world()->gold_eggs, 1);
	EXPECT_EQ(stars(), stars_before + 1);
	EXPECT_EQ(boxes(), (Words{ "SILVER CHEST for DAILY REWARD DAY 4", "ROYAL CHEST for DAILY REWARD DAY 7" }));
	EXPECT_EQ(boosts_owned(), 3);
	expect_kept_and_not_paid_again();
	EXPECT_EQ(daily()->i, 0);
	EXPECT_EQ(daily()->weeks, 1);
}

TEST_F(Daily, ADaysTasksPayOnceAndEndAtMidnight) {
	play_grown_farm();
	expect_text("TODAY'S TASKS", 5);
	const Array tasks = daily()->tasks;
	ASSERT_EQ(tasks.size(), 3);
	const int64_t reward = 30 * world()->level_sum() + 60;
	work_on(tasks[0], 100000);
	work_on(tasks[0], 100000);
	work_on(tasks[1], 1);
	EXPECT_EQ(world()->money, reward);
	expect_text("1 / 3");
	expect_kept_and_not_paid_again();
	world()->missions->missions.clear();
	hud()->show_goals_tab("DAILY"); // it has opened by itself today
	expect_text(vformat("1 / %d   +$%d", read_int(tasks[1], "goal"), reward));

	for (int i = 0; i < 3; i++)
		work_on(tasks[i], 100000);
	EXPECT_EQ(world()->money, 3 * reward);
	EXPECT_EQ(boxes(), Words{ "SILVER CHEST for ALL DAILY TASKS DONE" });
	expect_text("ALL DAILY TASKS DONE!", 10);
	expect_kept_and_not_paid_again();
	world()->missions->missions.clear();

	pass_days(1);
	expect_text("0 / 3", 2.5); // in the panel that is open
	EXPECT_FALSE(daily()->chest);
	pass_days(1);
	work_on(daily()->tasks[0], 100000);
	EXPECT_EQ(world()->money, 3 * reward) << "yesterday's task is over, also before today's are made";
}

TEST_F(Daily, ATaskThatMovesOnUnderTheFingerDoesNotSwallowTheClaim) {
	play_grown_farm();
	expect_text("CLAIM!", 5);
	wait(0.5);
	const Vector2 button = find_text("CLAIM!")->get_global_rect().get_center();
	finger_down(0, button);
	frame();
	work_on(daily()->tasks[0], 1);
	wait(0.1);
	finger_up(0, button);
	frame();
	EXPECT_FALSE(daily()->can_claim());
}

struct Gifts : GoalsTest {
	int stock(const String &good) const { return world()->station<SellCounter>("stall_" + good)->stock->count(); }
};

TEST_F(Gifts, ABoxComesAfterTwentyRealMinutesAndIsOpenedByTaps) {
	play_saved(R"({ "gifts": { "play_t": 1190 }, "daily": { "last": "2026-12-26" } })");
	Engine::get_singleton()->set_time_scale(4);
	wait(5);
	EXPECT_NEAR(gifts()->seconds_to_next(), 5, 1);
	tap(hud()->gift_button);
	expect_text("NEXT BOX IN 0:0");
	wait(0.5);
	tap("CLOSE");
	expect_text("OPEN!", 6);
	Engine::get_singleton()->set_time_scale(1);
	expect_text("20 MINUTES OF PLAY");
	gifts()->add_sent(9, 1);
	expect_text(String::utf8("×2"));
	expect_kept_and_not_paid_again();

	tap(hud()->gift_button);
	wait(0.5);
	tap("OPEN!");
	hud()->close_panel();
	wait(1);
	EXPECT_EQ(gifts()->waiting.size(), 2) << "closed while it rattled";

	tap(hud()->gift_button);
	for (const char *then : { "NEXT BOX", "GREAT!" }) {
		wait(0.5);
		tap("OPEN!");
		tap("OPEN!");
		expect_text("YOU GOT:");
		wait(0.5);
		tap(then);
	}
	frame();
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_GE(world()->gold_eggs, 3);
	EXPECT_GT(stock("egg"), 0);
	EXPECT_TRUE(gifts()->open().is_empty());
	for (const SellCounter *stall : world()->counters)
		stall->stock->drop(stall->product, stall->stock->count()); // or happy customers might finish a mission
	expect_kept_and_not_paid_again();
}

TEST_F(Gifts, WhatDoesNotFitIntoTheStallsIsPaidOut) {
	const struct { const char *box; double times; int gold; } cases[] = {
		{ R"({ "n": 1, "theme": "egg" })", 1, 1 },
		{ R"({ "n": 3, "theme": "gold_egg" })", 1.9, 5 },
		{ R"({ "n": 5, "theme": "corn" })", 2.8, 2 },
		{ R"({ "n": 2, "theme": "egg", "mul": 3.5 })", 2, 1 },
	};
	play_saved();
	for (const auto &[box, times, gold] : cases) {
		SCOPED_TRACE(box);
		const auto worth = [this] { return world()->money + stock("egg") * read_int(FarmData::prices(), "egg") + stock("corn") * read_int(FarmData::prices(), "corn"); };
		const int64_t before = worth();
		gifts()->waiting.append(JSON::parse_string(box));
		const Dictionary got = gifts()->open();
		EXPECT_NEAR(worth() - before, times * (45 * world()->level_sum() + 300), 20) << "rounded to tens, and to whole goods";
		EXPECT_EQ(read_int(got, "gold"), gold);
		EXPECT_LE(read_int(got["items"], "egg"), 40);
		EXPECT_EQ(read_int64(saved(), "money"), world()->money) << "saved at once";
	}
	EXPECT_GT(gifts()->deliver("egg", 1), 0) << "the stall is full by now";
	gifts()->waiting.append(JSON::parse_string(cases[0].box));
	hud()->_gift_opened(gifts()->open());
	EXPECT_TRUE(sees("YOU GOT:") && !sees("GOODS WENT TO YOUR COUNTERS"));
}

TEST_F(Gifts, ABoxThatComesTooSoonIsLostAndItsStepUsedUp) {
	play_saved(R"({ "gifts": { "farm_dec": 3 } })");
	gifts()->on_farm_progress(52);
	gifts()->on_mood(96);
	gifts()->play_t = 1000;
	EXPECT_EQ(gifts()->seconds_to_next(), 200 + 1200);
	gifts()->clock += 600;
	gifts()->on_farm_progress(59);
	gifts()->on_mood(90);
	gifts()->on_mood(96);
	EXPECT_EQ(boxes(), Words{ "GIFT BOX for FARM 40% BUILT" });

	gifts()->on_mood(89);
	gifts()->on_mood(96);
	gifts()->team_box(1.25f, 7, 3);
	play_again();
	gifts()->on_farm_progress(60);
	EXPECT_EQ(boxes(), (Words{ "GIFT BOX for FARM 40% BUILT", "GIFT BOX for CUSTOMERS 95% HAPPY", "GOLDEN CHEST for 10 MINUTES WITH FRIENDS" }));
	EXPECT_EQ(gifts()->given, 2);
}

} // namespace

} // namespace godot
