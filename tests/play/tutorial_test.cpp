#include "game/economy/goals_fixture.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/panel_container.hpp>

namespace godot {

namespace {

struct HowToPlay : GoalsTest {
	void walk_along(std::initializer_list<Vector2> way) {
		for (const Vector2 &place : way)
			walk_to(on_ground(place));
	}
	void expect_step(int step, const String &words, double within_s = 1) {
		expect_text(vformat("HOW TO PLAY  %d/8", step), within_s);
		EXPECT_TRUE(sees(words)) << step;
		wait(0.4);
		shot("tutorial_" + std::to_string(step));
	}
	void ask_again() {
		hud()->open_pause();
		wait(0.5);
		tap("HOW TO PLAY");
	}
};

TEST_F(HowToPlay, AFingerTakesItFromItsFirstCardToItsLast) {
	frame_s = 1.0 / 30;
	play();
	expect_step(1, "DRAG ANYWHERE TO WALK", 30);
	walk_along({ { -3.5f, -1.5f }, { -3.5f, -12 } });
	expect_step(2, "FEED FIELD");
	EXPECT_LT(world()->guide_target().z, -15);
	walk_along({ { -5, -17 }, { -11, -17 }, { -4.5f, -18.5f }, { -3.5f, -12 }, { -3.5f, -1.5f } });
	expect_step(3, "TO THE FEED STALL");
	walk_along({ { -6.5f, 3.4f }, from_above(world()->guide_target()) });
	expect_step(4, "GRAB THE CASH");
	ASSERT_TRUE(wait_until([&] { return till("stall_corn")->total() > 0; }, 60));
	walk_to(world()->guide_target());
	expect_step(5, "BUY A COOP");
	walk_along({ { -6.5f, 3.4f }, { -6.5f, -3 }, from_above(world()->guide_target()) });
	expect_step(6, "HENS ONLY LAY", 5);
	EXPECT_EQ(world()->level_of("coop_a"), 1);

	hud()->open_pause();
	wait(10);
	hud()->close_panel();
	EXPECT_TRUE(sees("HENS ONLY LAY")) << "a pause doesn't count";
	expect_step(7, "THE BLUE ARROW", 5);
	expect_step(8, "ON YOUR BACK", 5);
	expect_text("YOU'RE READY!", 5);
	EXPECT_FALSE(sees("SKIP"));
	expect_text("CLAIM!", 3); // it has waited for the tutorial

	play_again();
	EXPECT_FALSE(wait_until([&] { return world()->tutorial; }, 10));
	EXPECT_FALSE(sees("DRAG TO MOVE"));
}

TEST_F(HowToPlay, OnAWideScreenItsCardLeavesTheFarmerInSightAndKeysCountAsSteering) {
	window = kWide;
	play();
	expect_step(1, "DRAG ANYWHERE", 30);
	hold(KEY_W, 1);
	expect_step(2, "FEED FIELD");
	const Control *card = around<PanelContainer>(find_text("FEED FIELD"));
	EXPECT_GT(on_screen(card).position.y, world()->camera->unproject_position(farmer_at()).y + 30);
	EXPECT_TRUE(Save::instance->moved);
}

TEST_F(HowToPlay, ItBeginsAgainUntilItIsSkippedAndThenComesWithTheTips) {
	play();
	expect_step(1, "DRAG ANYWHERE", 30);
	put_farmer(farmer_at() + Vector3(0, 0, -3));
	expect_step(2, "FEED FIELD");
	play_again();
	expect_step(1, "DRAG ANYWHERE", 30);
	put_farmer(farmer_at() + Vector3(0, 0, 3));
	expect_step(2, "FEED FIELD");
	ask_again();
	expect_step(1, "DRAG ANYWHERE");
	tap("SKIP");
	EXPECT_EQ(text(saved()["tut"]), "done");

	ask_again();
	expect_text("HOW TO PLAY  1/22");
	for (const char *deed : { "upgrade", "cash", "give" }) // done early, they count when their step comes
		world()->tutorial->note(deed);
	put_farmer(farmer_at() + Vector3(0, 0, -3));
	expect_text("HOW TO PLAY  6/22");
	expect_text("TAP MENU", 16);
	expect_text("A LEAKING PIPE", 70);
	EXPECT_TRUE(wait_until([&] { return !world()->tutorial; }, 6));
}

} // namespace

} // namespace godot
