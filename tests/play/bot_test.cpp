// The farm that plays itself. Any error line fails these; tools/long_run.py plays for hours.

#include "play/farm_play.h"

#include "game/economy/farm_gifts.h"
#include "game/hud/hud.h"
#include "game/management/farm_services.h"
#include "game/screens/bot_actions.h"
#include "game/stations/producer.h"
#include "game/world/world.h"

#include <gmock/gmock.h>

#include <regex>

namespace godot {

namespace {

using testing::HasSubstr;

struct Bot : FarmPlay {
	Bot() { frame_s = 0.125; }

	std::vector<std::string> commands_logged() const {
		const std::string all = log();
		const std::regex command("KESTOVA BOT (\\w+) -> ");
		return { std::sregex_token_iterator(all.begin(), all.end(), command, 1), std::sregex_token_iterator() };
	}

	// A bot that does its chores and leaves the farmer where he is
	BotActions *add_bot() {
		BotActions *bot = memnew(BotActions);
		bot->world = world();
		world()->add_child(bot);
		return bot;
	}
};

TEST_F(Bot, PlaysANewFarmThroughARoundOfCommandsAndGoesOnAfterThePause) {
	with_goals = true;
	play({ "--autoplay" });
	wait(20 * 60);
	std::vector<std::string> commands = commands_logged();
	commands.resize(20); // a move lets one more in
	EXPECT_THAT(commands, testing::ElementsAre("pets", "bank", "market_build", "medicine", "gifts", "boost", "market_sell", "alerts", "helper", "horse", "move", "outfit", "decor",
			"market_order", "pet_home", "pause", "bank_pay", "pets", "bank", "market_build"));
	EXPECT_GE(world()->open_regions.size(), 2);
	EXPECT_GE(world()->level_sum(), 30);
}

TEST_F(Bot, PlaysAFinishedFarm) {
	with_goals = true;
	play({ "--autoplay", "--maxfarm" });
	wait(5 * 60);
	EXPECT_EQ(commands_logged().size(), 5u);
	EXPECT_EQ(world()->pets, Array::make("dog", "pig", "horse")) << "the chores buy no cat";
	EXPECT_GT(world()->earned_sales, 0);
}

TEST_F(Bot, MovesSixBuildingsInARunThoughEachMoveMakesANewBot) {
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "land_mill", 1 }, { "land_food", 1 }, { "land_oil", 1 } });
	int moves = 0;
	for (int tries = 0; tries < 8; tries++) {
		moves += add_bot()->_do("move").begins_with("moved ");
		wait_for_farm();
	}
	EXPECT_EQ(moves, 6);
	EXPECT_EQ(text(add_bot()->_do("move")), "enough moves");
}

TEST_F(Bot, SellsThirtyGoldenEggsForLandAndOpensItsGifts) {
	play({ "--stage=40" });
	ASSERT_TRUE(world()->tile_of("land_dairy"));
	add_bot();
	world()->add_gold(29);
	wait(9);
	EXPECT_EQ(world()->gold_eggs, 29);
	world()->add_gold(1);
	const int64_t worth = world()->gold_egg_value(30);
	wait(10);
	EXPECT_EQ(world()->gold_eggs, 0);
	EXPECT_THAT(log(), HasSubstr("KESTOVA BOT sold 30 golden eggs for $" + std::to_string(worth) + " (needed $"));

	world()->gifts->grant("time", 0, true);
	ASSERT_TRUE(wait_until([&] { return world()->gifts->waiting.is_empty(); }, 10));
	wait(5);
	EXPECT_FALSE(world()->hud->panel_closed());
	wait(1);
	EXPECT_TRUE(world()->hud->panel_closed());
}

TEST_F(Bot, BuysOnlyMedicineThatWasOfferedAndThatItCanPayFor) {
	play_farm({ { "coop_a", 2 }, { "svc_vet_1", 1 }, { "svc_pharmacy_1", 1 } });
	BotActions *bot = add_bot();
	Producer *coop = world()->station<Producer>("coop_a");
	ASSERT_TRUE(world()->services->has_pharmacy());
	ASSERT_TRUE(world()->services->breakdown("vet", coop->get_position()));
	EXPECT_EQ(text(bot->_do("medicine")), "no sick animal");
	world()->services->med_notice(coop);
	EXPECT_THAT(text(bot->_do("medicine")), HasSubstr("sick animal, can't afford $"));
	world()->money = world()->services->breakdown_of(coop)->med->price;
	frame();
	EXPECT_FALSE(world()->services->needs_med(coop));
	EXPECT_THAT(log(), HasSubstr("KESTOVA BOT medicine bought $"));
}

} // namespace

} // namespace godot
