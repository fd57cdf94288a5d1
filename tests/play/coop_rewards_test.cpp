// The rewards of playing together over days and weeks, with the made-up friend of "--cooptest".

#include "play/farm_play.h"

#include "game/economy/farm_gifts.h"
#include "game/friends/farm_coop.h"
#include "game/net/net.h"
#include "game/world/launch.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"

#include <godot_cpp/classes/engine.hpp>

namespace godot {

namespace {

constexpr double kDay = 86400;

struct CoopRewards : FarmPlay {
	void SetUp() override {
		FarmPlay::SetUp();
		frame_s = 0.25;
	}
	static FarmCoop *coop() { return Net::instance->coop; }

	// The rewards so far, by the game's own log
	int times(const std::string &line) const {
		const std::string all = log();
		int count = 0;
		for (size_t at = all.find("KESTOVA coop " + line); at != std::string::npos; at = all.find("KESTOVA coop " + line, at + 1))
			count++;
		return count;
	}
	int team_boxes() const {
		int count = 0;
		for (int i = 0; i < world()->gifts->waiting.size(); i++)
			count += read_text(world()->gifts->waiting[i], "why") == "team";
		return count;
	}
};

TEST_F(CoopRewards, DaysAndWeeksPayEachRewardOnceWhateverIsRestarted) {
	struct Evening {
		int day; // 0 is a Saturday
		double played_s;
		int sold; // after the weekly goal has formed
		int streak, boxes_today, milestones, weekly_goals; // expected afterwards; the last two add up over the days
		bool closed = false; // else the program is killed
	};
	// clang-format off
	constexpr Evening kEvenings[] = {
		{ 0,  17, 40, 1,  1, 1, 1 },
		{ 0,  50, 40, 1,  3, 1, 1 }, // the same day: no second bonus, no fourth box
		{ 1,  3,  40, 2,  0, 1, 1 }, // Sunday
		{ 2,  17, 33, 3,  1, 1, 1, true }, // a new week; with the friend's share one short of the goal
		{ 3,  3,  1,  4,  0, 1, 2 },
		{ 7,  2,  0,  3,  0, 1, 2 }, // three days missed cost one
		{ 8,  2,  0,  4,  0, 1, 2 },
		{ 9,  32, 0,  5,  2, 1, 2 },
		{ 10, 2,  0,  6,  0, 1, 2 },
		{ 11, 2,  0,  7,  0, 2, 2 },
		{ 12, 2,  0,  8,  0, 2, 2 },
		{ 13, 2,  0,  9,  0, 2, 2 },
		{ 14, 2,  0,  10, 0, 2, 2 },
		{ 15, 2,  0,  10, 0, 2, 2 },
		{ 5,  2,  0,  9,  0, 2, 2 }, // the clock was set back
	};
	// clang-format on
	int days = 0, last_day = -1;
	for (const Evening &evening : kEvenings) {
		SCOPED_TRACE(evening.day);
		set_clock(kFirstDay + evening.day * kDay);
		play({ "--cooptest" });
		FarmCoop::state()["t"] = 0;
		wait(evening.played_s);
		if (evening.sold > 0) {
			ASSERT_TRUE(wait_until([] { return coop()->team.has_value(); }, 15));
			EXPECT_EQ(coop()->team->target, 60);
			world()->mission_event("sell", coop()->team->good, evening.sold);
			wait(6);
		}
		days += std::exchange(last_day, evening.day) != evening.day;
		EXPECT_EQ(FarmCoop::get_int("streak"), evening.streak);
		EXPECT_EQ(FarmCoop::get_int("boxes"), evening.boxes_today);
		EXPECT_EQ(times("daily"), days);
		EXPECT_EQ(times("milestone"), evening.milestones);
		EXPECT_EQ(times("weekly"), evening.weekly_goals);
		EXPECT_EQ(team_boxes(), times("team box"));
		EXPECT_EQ(world()->gold_eggs, days + 3 * evening.milestones + 5 * evening.weekly_goals);
		EXPECT_EQ(world()->outfits.has("captain"), evening.milestones == 2);
		if (evening.closed)
			end();
		else
			Save::instance->path = ""; // the farm saves itself when it is freed
	}
}

TEST_F(CoopRewards, GoalsReachedTogetherPayInOrderAndUnlockOnEveryFarm) {
	play();
	FarmCoop::state().merge(dictionary_of({ { "n_trades", 10.0 }, { "n_host", 5 }, { "full_map", 1 }, { "best", 6 }, { "ms", "damaged" },
			{ "met", dictionary_of({ { "a", "A" }, { "b", "B" }, { "c", "C" } }) } }), true);
	wait(3);
	size_t at = 0;
	for (const char *goal : { "first", "friends", "trades", "plots", "host" }) {
		at = log().find(std::string("milestone ") + goal, at);
		EXPECT_NE(at, std::string::npos) << goal;
	}
	EXPECT_EQ(world()->gold_eggs, 15);
	EXPECT_TRUE(FarmCoop::has_badge() && FarmCoop::is_unlocked("statue"));
	EXPECT_FALSE(FarmCoop::is_unlocked("captain"));

	play_farm({ { "coop_a", 1 } });
	play_again();
	wait(3);
	EXPECT_TRUE(world()->outfits.has("bestie"));
	EXPECT_EQ(times("milestone"), 5);
	EXPECT_EQ(times("daily"), 0) << "nobody was there";
}

TEST_F(CoopRewards, TimeTogetherIsRealTimeAtHome) {
	play({ "--cooptest=9" });
	EXPECT_EQ(text(FarmCoop::mult_text(coop()->box_mult())), "1.5");
	wait(2);
	const auto counted_in_4_s = [&] {
		const int before = coop()->box_seconds_left();
		wait(4);
		return before - coop()->box_seconds_left();
	};
	Engine::get_singleton()->set_time_scale(2);
	EXPECT_EQ(counted_in_4_s(), 4);
	Engine::get_singleton()->set_time_scale(1);
	tree->set_pause(true);
	EXPECT_EQ(counted_in_4_s(), 0);
	tree->set_pause(false);
	const int left = coop()->box_seconds_left();
	set_clock(kFirstDay + kDay);
	wait(1);
	EXPECT_EQ(coop()->box_seconds_left(), left - 1) << "a box that was begun lasts through midnight";
	launch.test_visit = true;
	scene_root()->_visit(2, dictionary_of({ { "money", 5 } }));
	wait_for_farm();
	EXPECT_EQ(counted_in_4_s(), 0);
}

TEST_F(CoopRewards, ATradesBonusIsATwentiethOfItsFairValueTenTimesADay) {
	struct Trade {
		const char *kind;
		int n;
		int64_t price, bonus;
	};
	constexpr Trade kTrades[] = {
		{ "egg", 30, 200, 6 }, { "egg", 30, 10, 1 }, { "egg", 30, 9, 0 }, { "egg", 30, 0, 0 }, { "a:milk", 3, 1000, 23 }, { "moon", 40, 1000, 10 },
	};
	play({ "--money=0" });
	const auto bonus_of = [&](const Trade &trade) {
		const int64_t before = world()->money;
		coop()->trade_bonus(trade.kind, trade.n, trade.price);
		return world()->money - before;
	};
	for (const Trade &trade : kTrades)
		EXPECT_EQ(bonus_of(trade), trade.bonus) << trade.kind << " for " << trade.price;
	for (int paid = 4; paid < 10; paid++)
		EXPECT_EQ(bonus_of(kTrades[0]), 6);
	play_again();
	EXPECT_EQ(bonus_of(kTrades[0]), 0);
	EXPECT_EQ(FarmCoop::get_int("n_trades"), 13);
	set_clock(kFirstDay + kDay);
	EXPECT_EQ(bonus_of(kTrades[0]), 6);
}

} // namespace

} // namespace godot
