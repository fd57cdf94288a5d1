#include "game/economy/goals_fixture.h"

#include <godot_cpp/classes/engine.hpp>

namespace godot {

namespace {

struct Tips : GoalsTest {
	FarmTips *tips() const { return world()->tips; }
};

TEST_F(Tips, WarningsComeFirstAndEachTipOnceAFarm) {
	play_saved(R"({ "tips": ["bank"], "daily": { "last": "2026-12-26" } })");
	for (const char *key : { "vip", "nonsense", "vip", "gold" })
		tips()->show(key);
	for (const char *warning : { "THE EARLIER", "THE LATER", "THE LATER" })
		tips()->alert(warning);
	for (const char *warning : { "THE LATER", "THE EARLIER" }) {
		expect_text(warning, 2.1);
		EXPECT_TRUE(sees("WARNING"));
		wait(0.5);
		tap("OK");
		wait(1.2);
		EXPECT_FALSE(sees("WARNING"));
	}
	expect_text("A VIP TRUCK");
	Engine::get_singleton()->set_time_scale(4);
	wait(8.5);
	EXPECT_TRUE(sees("A VIP TRUCK")) << "real seconds";
	wait(1);
	EXPECT_FALSE(sees("A VIP TRUCK"));

	play_again();
	for (const char *key : { "vip", "gold" })
		tips()->show(key);
	EXPECT_EQ(text(JSON::stringify(tips()->queue)), R"(["gold"])") << "it had only waited";
}

TEST_F(Tips, AFarmFromBeforeTheTipsHasSeenThemAll) {
	play_saved();
	EXPECT_EQ(tips()->to_save().size(), FarmTips::tips().size());
	play_saved(R"({ "tut": "pending" })");
	EXPECT_EQ(tips()->to_save().size(), 0);
}

TEST_F(Tips, TheTutorialTakesTheCardAndKeepsIt) {
	play_saved(R"({ "tips": ["bank"], "levels": { "land_dairy": 1 }, "daily": { "last": "2026-12-26" } })");
	expect_text("TAP MENU", 4);
	EXPECT_TRUE(wait_until([&] { return hud()->menu_button->get_scale().x > 1.05f; }, 1));
	world()->start_tutorial();
	tips()->show("gold");
	wait(15);
	EXPECT_TRUE(sees("DRAG ANYWHERE TO WALK"));
	EXPECT_EQ(hud()->menu_button->get_scale().x, 1);
	tap("SKIP");
	EXPECT_FALSE(world()->tutorial);
	expect_text("KEEP UP TO 30 GOLDEN EGGS");
}

TEST_F(Tips, AWarningWaitsForAnOpenCardAndComesAgainAfterTheTutorial) {
	play_saved(R"({ "tips": ["bank"], "daily": { "last": "2026-12-26" } })");
	hud()->_show_boosts();
	tips()->alert("RAIN");
	wait(20);
	hud()->close_panel();
	expect_text("RAIN", 3);
	world()->start_tutorial();
	wait(0.5);
	tap("SKIP");
	expect_text("RAIN", 3);
}

} // namespace

} // namespace godot
