// Loans, from the first tap to the last payment or the loss of the land

#include "game/economy/farm_bank.h"
#include "game/stations/producer.h"
#include "panel_play.h"

#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

namespace godot {
namespace {

constexpr double kDay = 86400;

// The dairy gets $1000 at 7.8 % a day: $1234 to pay back, $412 a day, and $41 for every day of lateness.
struct BankPlay : PanelPlay {
	FarmBank *bank() const { return world()->bank; }
	bool dairy_works() const { return world()->station<Producer>("barn_a")->can_process() && !world()->is_mortgaged("dairy"); }

	void borrow() {
		play_dairy(0);
		open("BANK");
		tap_row("DAIRY FARM");
		ASSERT_TRUE(bank()->has_loan());
	}
	void expect_button_as_wide_as_the_others() {
		for (const char *language : { "ar", "en" }) {
			Save::instance->set_lang(language);
			wait(0.6);
			shot(std::string("bank_button_") + language);
			EXPECT_EQ(hud()->bank_button->get_size().x, hud()->market_button->get_size().x) << language << " " << text(hud()->bank_button->get_text());
		}
	}
	void pass(double seconds) { // of play
		for (; seconds > 0; seconds -= 1000) {
			set_clock(FarmBank::now() + std::min(seconds, 1000.0));
			bank()->_process(0.5);
		}
		wait(1.1);
	}
	void come_back(double away_s, Words switches = {}) {
		switches.push_back("--calm"); // no earnings from the time away
		play_again(switches, away_s);
		wait(1.1);
	}
};

TEST_F(BankPlay, ALoanIsTakenAndPaidBackDayByDayEvenAcrossRestarts) {
	play_dairy(300);
	open("BANK");
	EXPECT_TRUE(sees("7.8%/DAY  PAY BACK $1234"));
	tap("GET $1000");
	expect_text("LOAN $1000! PAY $412 A DAY", 10);
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_FALSE(bank()->take("dairy")) << "one at a time";

	come_back(60);
	EXPECT_EQ(world()->money, 1300);
	EXPECT_TRUE(hud()->bank_button->get_text().begins_with("PAY IN 23 H"));
	tap("MENU");
	expect_button_as_wide_as_the_others();
	open(hud()->bank_button);
	EXPECT_TRUE(sees("NEXT PAYMENT IN 23:58:"));
	shot("bank_loan");
	pass(kDay - 3000);
	EXPECT_TRUE(sees("NEXT PAYMENT IN 48:"));
	tap("CLOSE");
	tap("MENU");
	expect_button_as_wide_as_the_others();
	open(hud()->bank_button);
	pass(3000);
	expect_text("BANK TOOK TODAY'S $412");
	EXPECT_TRUE(sees("PAID 1 / 3 DAYS  ($412 A DAY)"));

	come_back(0);
	EXPECT_EQ(world()->money, 888);
	come_back(5 * kDay);
	expect_text("LOAN PAID OFF!", 15);
	EXPECT_EQ(world()->money, 64);
	EXPECT_TRUE(dairy_works());
	come_back(kDay);
	EXPECT_EQ(world()->money, 64);
	EXPECT_EQ(text(hud()->bank_button->get_text()), "BANK");
}

TEST_F(BankPlay, AnAmountThatChangesUnderTheFingerIsShownBeforeItIsPaid) {
	borrow();
	world()->money = 5000;
	open(hud()->bank_button);
	const Vector2 place = on_screen(find_text("PAY ALL $1236")).get_center();
	press(place);
	pass(kDay);
	release(place);
	EXPECT_EQ(world()->money, 5000 - 412) << "the bank took today's";
	frame();
	EXPECT_TRUE(sees("PAY ALL $824"));
}

TEST_F(BankPlay, AllIsPaidAtOnceWhenTheMoneyIsThere) {
	borrow();
	open(hud()->bank_button);
	tap("PAY ALL $1236");
	expect_text("NOT ENOUGH MONEY", 10);
	EXPECT_EQ(world()->money, 1000);
	world()->money = 1236;
	tap("PAY ALL $1236");
	EXPECT_EQ(world()->money, 0);
	EXPECT_TRUE(sees("GET $1000"));
	EXPECT_TRUE(read_dictionary(read_dictionary(saved(), "bank"), "loan").is_empty());
}

TEST_F(BankPlay, MissedDaysFreezeTheRegionAndCostFeesUntilTheyArePaid) {
	borrow();
	world()->money = 0;
	pass(kDay);
	expect_text("MISSED BANK PAYMENT! DAIRY FARM FROZEN", 10);
	EXPECT_FALSE(dairy_works());
	EXPECT_TRUE(hud()->menu_badge->is_visible());
	open("OVERDUE!");
	EXPECT_TRUE(sees("OVERDUE $453 (LATE FEES $41)"));
	EXPECT_FALSE(sees("PAY ONE DAY"));
	pass(kDay);
	EXPECT_TRUE(sees("PAY OVERDUE $906"));
	shot("bank_overdue");

	world()->money = 453;
	tap_in_list(find_text("PAY ONE DAY $453"));
	wait(1.1);
	EXPECT_EQ(world()->money, 0);
	come_back(0);
	EXPECT_EQ(bank()->overdue(), 453) << "the fee that was paid isn't asked for again";
	EXPECT_FALSE(dairy_works());

	world()->money = 460; // the bank helps itself
	expect_text("BANK PAID! FARM WORKS AGAIN", 10);
	wait(0.6);
	EXPECT_EQ(world()->money, 7);
	EXPECT_EQ(bank()->remaining(), 412);
	EXPECT_TRUE(dairy_works());
	EXPECT_FALSE(hud()->menu_badge->is_visible());

	pass(3 * kDay);
	EXPECT_EQ(bank()->overdue(), 412 + 3 * 41);
	open("OVERDUE!");
	EXPECT_FALSE(sees("PAY OVERDUE") || sees("NEXT PAYMENT")) << "all that is left is overdue";
}

TEST_F(BankPlay, TheOverdueDaysArePaidByOneTap) {
	borrow();
	world()->money = 0;
	pass(2 * kDay);
	open("OVERDUE!");
	Control *pay = find_text("PAY OVERDUE $906");
	scroll_to(pay);
	world()->money = 906;
	tap(pay);
	EXPECT_EQ(world()->money, 0);
	EXPECT_EQ(bank()->remaining(), 412);
	EXPECT_TRUE(dairy_works());
}

TEST_F(BankPlay, AfterTimeAwayComeGraceTheLastChanceAndForeclosure) {
	borrow();
	world()->money = 5;
	come_back(7 * 40, { "--bankday=40" }); // 10 s of grace, 20 s of last chance
	frame_s = 0.25;
	EXPECT_EQ(bank()->overdue(), 3 * 412 + 41) << "time away isn't lateness";
	expect_text("WELCOME BACK! THE BANK WANTS $1277\nPAY WITHIN 1 MIN OR DAIRY FARM FREEZES", 6);
	shot("bank_welcome");
	EXPECT_TRUE(dairy_works());
	tap("OK");
	open("OVERDUE!");
	EXPECT_TRUE(sees("PAY IN 0:0") && sees(" OR DAIRY FARM FREEZES"));
	EXPECT_FALSE(sees("IS FROZEN"));
	shot("bank_grace");
	tap("CLOSE");

	ASSERT_TRUE(wait_until([&] { return !dairy_works(); }, 10));
	expect_text("LAST CHANCE! THE BANK WANTS $1277\nPAY WITHIN 1 MIN OR IT TAKES DAIRY FARM", 10);
	wait(5);
	const double used = bank()->loan->take_play;
	come_back(0, { "--bankday=40" });
	EXPECT_FALSE(dairy_works());
	EXPECT_GT(bank()->loan->take_play, used) << "a restart wins no time";

	wait_for_reload();
	wait_for_farm();
	expect_text("THE BANK TOOK DAIRY FARM!");
	shot("bank_foreclosed");
	come_back(0);
	EXPECT_FALSE(bank()->has_loan() || world()->open_regions.has("dairy") || sees("THE BANK TOOK"));
	EXPECT_EQ(world()->level_of("barn_a"), 0);
	EXPECT_EQ(world()->level_of("coop_a"), 2);
	EXPECT_EQ(world()->money, 5);
}

TEST_F(BankPlay, ADayThatFallsDueWhileTheGameStandsStillBringsGraceOnce) {
	const auto put_away = [this](double seconds) { set_clock(FarmBank::now() + seconds); }; // a phone, or a laptop that sleeps
	const auto pause = [&](double seconds) {
		hud()->open_pause();
		wait(1);
		put_away(seconds);
		tap("RESUME");
	};
	const auto quit_in_a_pause = [&](double seconds) {
		hud()->open_pause();
		wait(1);
		put_away(seconds);
		come_back(0);
	};
	const std::pair<const char *, std::function<void(double)>> ways[] = { { "put away", put_away }, { "paused", pause }, { "closed from the pause card", quit_in_a_pause } };
	for (const auto &[name, stand_still] : ways) {
		SCOPED_TRACE(name);
		borrow();
		world()->money = 5;
		stand_still(1.5 * kDay);
		expect_text("WELCOME BACK! THE BANK WANTS $453\nPAY WITHIN 10 MIN OR DAIRY FARM FREEZES", 6);
		EXPECT_TRUE(dairy_works());
		tap("OK");
		bank()->loan->grace = 1;
		put_away(3600);
		wait(2);
		EXPECT_FALSE(dairy_works());
	}
}

TEST_F(BankPlay, AWarningThatWasBehindACardTellsWhatIsTrueByThen) {
	borrow();
	world()->money = 5;
	come_back(1.5 * kDay);
	for (const char *left : { "PAY WITHIN 9 MIN", "PAY WITHIN 8 MIN" }) { // one that waited, and one that showed
		open(hud()->bank_button);
		wait(65);
		tap("CLOSE");
		expect_text(left, 3);
	}
	bank()->loan->grace = 400;
	wait(0.4);
	const auto gone = [this] { return !can_tap(find_text("OK")); };
	EXPECT_FALSE(wait_until(gone, 4)) << "only its words change";
	EXPECT_TRUE(sees("PAY WITHIN 7 MIN"));
	open(hud()->bank_button);
	world()->money = 453;
	expect_text("BANK PAID!", 2);
	tap("CLOSE");
	frame();
	EXPECT_FALSE(sees("THE BANK WANTS"));
}

TEST_F(BankPlay, TheLastChanceIsAnnouncedEvenWhileACardIsOpen) {
	borrow();
	world()->money = 0;
	open(hud()->bank_button);
	pass(6 * kDay);
	const auto told = [this] { return find_text("LAST CHANCE! THE BANK WANTS $1359\nPAY WITHIN 30 MIN"); };
	ASSERT_TRUE(wait_until(told, 10));
	EXPECT_TRUE(hud()->lane->is_ancestor_of(told())) << "the card hides the banner";
	shot("bank_last_chance");
}

TEST_F(BankPlay, ADebtorSavesHisDairyThenLosesItAndRebuildsIt) {
	play_farm({ { "coop_a", 20 }, { "coop_b", 20 }, { "stall_egg2", 1 }, { "land_dairy", 1 }, { "barn_a", 2 }, { "stall_milk", 1 } });
	open("BANK");
	tap_row("DAIRY FARM");
	ASSERT_TRUE(bank()->has_loan());

	// The pledge stays where it is.
	const auto try_to_move_the_barn = [this] {
		world()->offer_move("barn_a");
		wait(0.4);
		tap("MOVE BARN");
		wait(0.5);
	};
	try_to_move_the_barn();
	EXPECT_TRUE(sees("DAIRY FARM SECURES YOUR LOAN"));
	shot("bank_pledge");
	tap("CLOSE");
	world()->move_building("barn_a", "eggs", 0);
	EXPECT_TRUE(!world()->closed && world()->moves.is_empty());

	// He can't pay, and every place that he looks at says so.
	world()->money = 0;
	pass(kDay);
	EXPECT_FALSE(dairy_works() || world()->tile_of("barn_a"));
	hud()->set_drag_hint(false);
	put_farmer({ -20, 0, -2 });
	wait(8);
	shot("bank_frozen");
	const int64_t owed = bank()->overdue();
	tap("PAY THE BANK: DAIRY FARM IS FROZEN");
	wait(0.5);
	EXPECT_TRUE(sees(vformat("OVERDUE $%d", owed)) && sees("DAIRY FARM IS FROZEN!"));
	tap("CLOSE");
	tap(hud()->alert_button);
	wait(0.5);
	shot("bank_problem");
	tap_row("PAY THE BANK");
	wait(0.5);
	EXPECT_TRUE(sees(vformat("OVERDUE $%d", owed)));
	tap("CLOSE");

	world()->money = owed;
	wait(1.1);
	EXPECT_TRUE(dairy_works() && world()->tile_of("barn_a"));
	wait(1);
	EXPECT_FALSE(sees("PAY THE BANK"));

	// The rest is never paid.
	pass(5 * kDay);
	open("OVERDUE!");
	EXPECT_TRUE(sees("PAY IN 29:5")) << "of the last chance";
	bank()->loan->take_play = FarmBank::last_chance_window() - 1;
	wait_for_reload();
	wait_for_farm();
	EXPECT_EQ(world()->level_of("barn_a"), 0);

	world()->money = 700 + 450;
	for (const char *id : { "land_dairy", "barn_a" }) {
		ASSERT_EQ(text(world()->buy_tile(id)), "");
		wait(1);
	}
	EXPECT_TRUE(dairy_works());
	EXPECT_GT(world()->station<Producer>("barn_a")->trough->count(), 0) << "with its first feed, like every new barn";
	try_to_move_the_barn();
	EXPECT_FALSE(sees("SECURES YOUR LOAN"));
}

TEST_F(BankPlay, AFriendsLoanStandsStillDuringAVisit) {
	borrow();
	world()->money = 0;
	pass(7 * kDay);
	bank()->loan->take_play = FarmBank::last_chance_window() - 1;
	world()->money = 600; // enough for a day
	world()->_save();
	const Dictionary friends = saved().duplicate(true);
	play_farm({});

	visit_stored(friends);
	const WeakNode<World> visited = world();
	wait(3);
	ASSERT_TRUE(visited && visited->visiting);
	EXPECT_EQ(bank()->loan->missed_n, 3);
	EXPECT_TRUE(world()->is_mortgaged("dairy"));
	EXPECT_FALSE(sees("ALL $") || sees("BANK"));
}

TEST_F(BankPlay, ABankDayOfNoLengthIsIgnored) {
	borrow();
	for (const char *length : { "--bankday=0", "--bankday=-5" }) {
		come_back(0, { length });
		EXPECT_EQ(bank()->loan_day(), 1);
		EXPECT_EQ(world()->money, 1000);
	}
}

TEST_F(BankPlay, OldAndDamagedLoansAreMadeSoundOrDropped) {
	play_dairy(0);
	const auto load = [&](const char *loan) {
		bank()->load_from(dictionary_of({ { "loan", JSON::parse_string(loan) } }));
		wait(0.6);
		return bank()->remaining();
	};
	EXPECT_EQ(load(R"({ "region": "dairy", "installment": 100, "paid_n": 1, "missed_n": 2, "fees": 30, "frozen": true, "start": 12 })"), 200);
	EXPECT_NEAR(bank()->next_due_in(), kDay, 2) << "its days of play count as days from now";
	EXPECT_TRUE(dairy_works());
	for (const char *endless : { R"({ "region": "moon", "installment": 100 })", R"({ "region": "dairy", "real": true, "missed_n": 1 })", R"({ "region": "dairy", "installment": 9, "paid_n": 7 })", "[ 1 ]" }) {
		load(endless);
		EXPECT_FALSE(bank()->has_loan()) << endless;
	}
	EXPECT_GT(load(R"({ "region": "dairy", "real": true, "installment": 1e300, "missed_n": 99, "fees": 1e300, "start": -1e300 })"), 0);
}

TEST_F(BankPlay, OnlyARegionThatIsWorthEnoughGetsAnOffer) {
	play_farm({ { "coop_a", 5 }, { "coop_b", 5 }, { "land_dairy", 1 } });
	open("BANK");
	EXPECT_TRUE(sees("NO FREE LAND: "));
	EXPECT_FALSE(sees("GET $") || bank()->take("eggs") || bank()->take("dairy"));
	world()->money = 1'000'000;
	for (int level = 0; level < 3; level++) {
		EXPECT_EQ(text(world()->buy_tile("barn_a")), "");
		wait(2);
	}
	EXPECT_TRUE(sees("GET $")) << "the card follows what is built";
	EXPECT_FLOAT_EQ(FarmBank::rate_for(-5, 20000), 0.04f);
	EXPECT_FLOAT_EQ(FarmBank::rate_for(1'000'000, 20000), 0.12f);
	EXPECT_EQ(FarmBank::total_for(6000, 0.064f), 7152);
	EXPECT_EQ(FarmBank::total_for(500, 0.041f), 562);
	EXPECT_EQ(FarmBank::total_for(900'000'000, 0.057f), 1'053'900'000);
}

} // namespace
} // namespace godot
