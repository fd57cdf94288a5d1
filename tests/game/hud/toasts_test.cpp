#include "hud_fixture.h"

namespace godot {
namespace {

struct Lane : HudTest {
	static Label *part(const Node *holder, const char *name) { return live_in<Label>(holder->get_child(0)->get_meta(name)); }

	// The texts in the order in which they come, until the lane is empty
	std::string play_out() {
		std::string order;
		uint64_t last = 0;
		EXPECT_TRUE(wait_until([&] {
			const Node *newest = hud->lane->get_child_count() ? hud->lane->get_child(0) : nullptr;
			if (newest && std::exchange(last, newest->get_instance_id()) != newest->get_instance_id())
				order += text(part(newest, "text")->get_text());
			return !newest;
		}, 30));
		return order;
	}

	double seconds_shown() {
		const WeakNode<Control> holder = Object::cast_to<Control>(hud->lane->get_child(0));
		const double since = hud->time;
		EXPECT_TRUE(wait_until([&] { return !hud->lane_shows(holder.get()); }, 10));
		return hud->time - since;
	}

	Control *own_card(const String &words, float ttl) { return hud->_lane_add(UI::chip(Hud::INFO, Variant(), words, 560), ttl); }
};

TEST_F(Lane, WhatWaitsAndWhatGivesWay) {
	// A small letter is plain news, a capital good news; after "!" it is urgent, after "#" a card of the caller's own.
	const struct { Vector2i window; const char *sent, *shown; } cases[] = {
		{ kUpright, "ABC", "ABC" },
		{ kUpright, "AABBA", "AB" },
		{ kUpright, "ABCDEF", "ACDEF" },
		{ kWide, "ABCDEFGH", "ACDEFGH" },
		{ kUpright, "ABcdEF", "ABdEF" },
		{ kUpright, "ABCDEf", "ABCDE" },
		{ kUpright, "ABcDEf", "ABDEf" },
		{ kUpright, "ABC!C", "CB" },
		{ kUpright, "A#B#C#D#E#F#G#H#I#J", "ACDEFGHIJ" },
		{ kUpright, "A#B#C#D#E#FG", "ACDEFG" },
	};
	for (const auto &c : cases) {
		show(c.window);
		for (const char *letter = c.sent; *letter; letter++) {
			if (*letter == '!')
				hud->toast_now(String::chr(*++letter), Hud::GOOD);
			else if (*letter == '#')
				own_card(String::chr(*++letter), 2);
			else
				hud->toast(String::chr(*letter), islower(*letter) ? Hud::INFO : Hud::GOOD);
		}
		EXPECT_EQ(play_out(), c.shown) << c.sent;
	}
}

TEST_F(Lane, HowLongAToastStays) {
	show();
	const struct { String words; int kind; bool another_waits; double seconds; } cases[] = {
		{ "TEN LETTER", Hud::INFO, false, 2.4 },
		{ "TEN LETTER", Hud::BAD, false, 3.4 },
		{ String("LONG ").repeat(20), Hud::GOOD, false, 4 },
		{ "TEN LETTER", Hud::REFUSAL, false, 3.4 },
		{ "TEN LETTER", Hud::WARNING, true, 1.2 },
		{ String("LONG ").repeat(20), Hud::WARNING, true, 2 },
		{ "TEN LETTER", Hud::BAD, true, 3.4 },
	};
	for (const auto &c : cases) {
		hud->toast(c.words, c.kind);
		if (c.another_waits)
			hud->toast("NEXT");
		EXPECT_NEAR(seconds_shown(), c.seconds, 0.05) << text(c.words);
		play_out();
	}
}

TEST_F(Lane, DangerWaitsForNothingNotEvenForAnotherDanger) {
	show();
	for (const char *news : { "MORE CHICKENS!", "GOLD BARS!" })
		hud->toast(news, Hud::GOOD);
	wait(0.3);
	hud->toast("WOLVES ATTACK", Hud::BAD);
	expect_text("WOLVES ATTACK", 0.1);
	wait(1);
	EXPECT_TRUE(sees("MORE CHICKENS!")) << "it had only just come";
	hud->toast("A WOLF TOOK AN ANIMAL", Hud::BAD);
	wait(2);
	shot("two_dangers");
	EXPECT_TRUE(sees("WOLVES ATTACK") && sees("A WOLF TOOK AN ANIMAL"));
	EXPECT_FALSE(sees("CHICKENS") || sees("GOLD"));
	expect_text("GOLD BARS!", 2.5);
}

TEST_F(Lane, ARefusalAnswersTheTapAtOnceInPlaceOfTheLastOne) {
	show(Vector2i(720, 1250));
	open_rows(9);
	hud->toast("A TRUCK WITH A LONG ORDER HAS ARRIVED AT THE DEPOT");
	hud->toast("GOLD BARS!", Hud::GOOD);
	wait(0.3);
	for (const char *refusal : { "NEEDS HENS", "NOT ENOUGH MONEY" })
		for (int taps = 1; taps <= 10; taps++) {
			hud->toast(refusal, Hud::REFUSAL);
			expect_text(refusal, 0.1);
		}
	hud->toast("WOLVES ATTACK", Hud::BAD);
	wait(0.4);
	shot("refusal");
	EXPECT_TRUE(sees("A TRUCK") && sees("NOT ENOUGH MONEY") && sees(String::utf8("×10")) && !sees("NEEDS HENS"));
	EXPECT_TRUE(root->get_visible_rect().encloses(on_screen(hud->lane))) << text(on_screen(hud->lane));
	expect_text("GOLD BARS!", 5);
}

TEST_F(Lane, ACardThatHasWaitedTakesNoTapAtOnce) {
	show();
	hud->toast("GOLD BARS!", Hud::GOOD);
	Control *card = UI::chip(Hud::INFO, Variant(), "REPLY", 560);
	card->set_mouse_filter(Control::MOUSE_FILTER_STOP);
	hud->_lane_add(card, 2);
	ASSERT_TRUE(wait_until([&] { return card->is_inside_tree(); }, 5));
	EXPECT_TRUE(UI::is_held(card));
	wait(0.4);
	EXPECT_FALSE(UI::is_held(card));
}

TEST_F(Lane, ARepeatCountsUpAndStartsTheTimeAgain) {
	show();
	for (int i = 0; i < 3; i++) {
		wait(1.5);
		hud->toast("TEN LETTER");
	}
	EXPECT_EQ(hud->lane->get_child_count(), 1);
	EXPECT_TRUE(sees(String::utf8("×3")));
	EXPECT_NEAR(seconds_shown(), 2.4, 0.05);
}

TEST_F(Lane, ACardWithoutATimeStaysUntilItIsSwappedOrRemoved) {
	show();
	hud->toast("FIRST");
	Control *staying = own_card("RECONNECTING", 0);
	hud->toast("SECOND");
	expect_text("+1", 0.1);
	expect_text("SECOND", 1.3);
	Control *waiting = own_card("NEVER", 2);
	hud->lane_remove(waiting);
	wait(10);
	EXPECT_TRUE(hud->lane_shows(staying));
	EXPECT_EQ(hud->lane->get_child_count(), 1);

	hud->lane_swap(staying, UI::chip(Hud::GOOD, Variant(), "BACK", 560), 1);
	EXPECT_EQ(play_out(), "BACK");
}

TEST_F(Lane, ACardThatGrowsWhileItComesInGetsItsRoom) {
	show();
	const Control *holder = own_card("SHORT", 0);
	wait(0.05);
	part(holder, "text")->set_text("NOW IT NEEDS SEVERAL LINES");
	wait(0.5);
	const Control *card = Object::cast_to<Control>(holder->get_child(0));
	EXPECT_GT(card->get_size().y, 100);
	EXPECT_EQ(holder->get_size(), card->get_size());
}

TEST_F(Lane, KeepsClearOfBothColumns) {
	for (const Vector2i &size : { kUpright, kWide }) {
		show(size);
		tap("MENU");
		wait(0.6);
		hud->toast("A TRUCK WITH A LONG ORDER HAS ARRIVED AT THE DEPOT");
		wait(0.6);
		const Rect2 card = on_screen(Object::cast_to<Control>(hud->lane->get_child(0)));
		for (const char *neighbour : { "MY FARM", "TOP 10", "FRIENDS", "DECOR", "GOALS" })
			EXPECT_FALSE(card.intersects(on_screen(find_text(neighbour)))) << neighbour;
		EXPECT_EQ(card.position.y > on_screen(find_text("TOP 10")).position.y, size == kUpright);
	}
}

TEST_F(Lane, CoversNoOpenCard) {
	for (const Vector2i &size : { kUpright, kWide, Vector2i(800, 800) }) {
		show(size);
		own_card("RECONNECTING", 0);
		const std::function<void()> cards[] = {
			[&] { open_rows(9); },
			[&] { hud->_show_pause(); },
			[&] { hud->_sheet("FRIENDS", Hud::col_indigo, fn(hud, [] {})); },
		};
		for (const auto &open : cards) {
			open();
			hud->toast("A TRUCK WITH A LONG ORDER HAS ARRIVED AT THE DEPOT");
			wait(0.9);
			shot("toasts_" + std::to_string(size.x) + "_" + std::to_string(&open - cards));
			const Rect2 card = on_screen(find_all<PanelContainer>(hud->panel_layer).front()), news = on_screen(hud->lane);
			EXPECT_EQ(hud->lane->get_child_count(), 2);
			EXPECT_TRUE(!card.intersects(news) && root->get_visible_rect().encloses(card.merge(news))) << text(card) << " and " << text(news);
		}
	}
}

TEST_F(Lane, NotesComeInTurnAndTheSixthIsDropped) {
	show();
	for (int i = 1; i <= 6; i++)
		hud->push_note_texture(UI::icon("gift"), vformat("NOTE %d", i), "+1 GOLDEN EGG");
	int number = 1;
	for (double rest_s : { 2.8, 2.0, 2.0, 2.0, 2.8 }) {
		const String title = vformat("NOTE %d", number++);
		const double since = hud->time;
		ASSERT_TRUE(sees(title));
		wait(0.5);
		EXPECT_NEAR(on_screen(find_text("+1 GOLDEN EGG")).get_end().y, 1560 - 30 - 196 - 16, 10);
		EXPECT_TRUE(wait_until([&] { return !sees(title); }, 4));
		EXPECT_NEAR(hud->time - since, rest_s + 0.65, 0.05);
	}
	EXPECT_FALSE(sees("NOTE 6"));
}

} // namespace
} // namespace godot
