#include "by_hand.h"
#include "game/economy/goals_fixture.h"
#include "game/map/mini_map.h"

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
		shot((window == kWide ? "wide_tutorial_" : "tutorial_") + std::to_string(step));
	}
	// The farmer, and the ground on which he and the pointer take their next steps
	void expect_clear_ground(const String &words) {
		const Rect2 card = on_screen(around<PanelContainer>(find_text(words)));
		for (const Vector3 &near : { Vector3(0, 1.8f, 0), Vector3(-2.2f, 0, 0), Vector3(2.2f, 0, 0), Vector3(0, 0, -2.2f), Vector3(0, 0, 2.2f) })
			EXPECT_FALSE(card.has_point(world()->camera->unproject_position(farmer_at() + near))) << text(near) << " of " << text(words);
		const bool beside = !on_screen(find<MiniMap>()).has_point(world()->camera->unproject_position(farmer_at() + Vector3(0, 0, 5)));
		EXPECT_TRUE(beside || window == kUpright) << "the map hides what comes next";
	}
	bool stands_in(const String &group) const {
		for (int i = 0; i < world()->zones.size(); i++)
			if (const Zone *zone = live_in<Zone>(world()->zones[i]); zone->group == group && zone->has_point(farmer_at()))
				return true;
		return false;
	}
	void ask_again() {
		hud()->open_pause();
		wait(0.5);
		tap("HOW TO PLAY");
	}
	// Plays with a finger. After every step the purse holds all that sales and rewards brought in, less the coop's price.
	void play_it_through() {
		const auto expect_paid = [this](int spent, int step, const String &words, double within_s = 1) {
			expect_step(step, words, within_s);
			EXPECT_EQ(world()->money, world()->earned_sales + world()->earned_missions + world()->earned_other - spent) << step;
			expect_clear_ground(words);
		};
		play();
		expect_paid(0, 1, "DRAG ANYWHERE TO WALK", 30);
		walk_along({ { -3.5f, -1.5f }, { -3.5f, -12 } });
		expect_paid(0, 2, "FEED FIELD");
		EXPECT_LT(world()->guide_target().z, -15);
		walk_along({ { -5, -17 }, { -11, -17 }, { -4.5f, -18.5f }, { -3.5f, -12 }, { -3.5f, -1.5f } });
		expect_paid(0, 3, "TO THE FEED STALL");
		walk_along({ { -6.5f, 3.4f }, from_above(world()->guide_target()) });
		expect_paid(0, 4, "GRAB THE CASH");
		ASSERT_TRUE(wait_until([&] { return till("stall_corn")->total() > 0; }, 60));
		walk_to(world()->guide_target());
		expect_paid(0, 5, "BUY A COOP");
		EXPECT_EQ(world()->guide_target(), world()->tile_of("coop_a")->get_position());
		walk_along({ { -6.5f, 3.4f }, { -6.5f, -3 }, from_above(world()->guide_target()) });
		expect_paid(25, 6, "HENS ONLY LAY", 5);
		EXPECT_EQ(world()->level_of("coop_a"), 1);

		hud()->open_pause();
		wait(10);
		hud()->close_panel();
		EXPECT_TRUE(sees("HENS ONLY LAY")) << "a pause doesn't count";
		expect_paid(25, 7, "THE BLUE ARROW", 5);
		expect_paid(25, 8, "ON YOUR BACK", 5);
		expect_text("YOU'RE READY!", 5);
		EXPECT_FALSE(sees("SKIP"));
		expect_text("CLAIM!", 3); // it has waited for the tutorial
	}
};

TEST_F(HowToPlay, AFingerTakesItFromItsFirstCardToItsLast) {
	frame_s = 1.0 / 30;
	play_it_through();
	play_again();
	EXPECT_FALSE(wait_until([&] { return world()->tutorial; }, 10));
	EXPECT_FALSE(sees("DRAG TO MOVE"));
}

TEST_F(HowToPlay, ItGoesTheSameWayOnAWideScreen) {
	frame_s = 1.0 / 30;
	window = kWide;
	play_it_through();
}

TEST_F(HowToPlay, ItsCardTakesTapsAndLetsDragsSteer) {
	play();
	expect_step(1, "DRAG ANYWHERE", 30);
	const Vector3 home = farmer_at();
	Control *words = find_text("DRAG ANYWHERE");
	by_hand::tap_corners(*this, around<PanelContainer>(words));
	const Vector2 thumb = on_screen(words).get_center();
	finger_down(0, thumb);
	finger_move(0, thumb + Vector2(0, 100));
	wait(0.5);
	finger_up(0, thumb + Vector2(0, 100));
	EXPECT_GT(farmer_at().z, home.z + 1);
	expect_step(2, "FEED FIELD");
}

TEST_F(HowToPlay, KeysCountAsSteering) {
	play();
	expect_step(1, "DRAG ANYWHERE", 30);
	hold(KEY_W, 1);
	expect_step(2, "FEED FIELD");
	EXPECT_TRUE(Save::instance->moved);
}

TEST_F(HowToPlay, OnlyACoopEndsTheStepThatAsksForOne) {
	play();
	expect_step(1, "DRAG ANYWHERE", 30);
	for (const char *deed : { "cash", "give" })
		world()->tutorial->note(deed);
	put_farmer(farmer_at() + Vector3(0, 0, -3));
	expect_step(5, "BUY A COOP");
	const Vector3 coop = world()->tile_of("coop_a")->get_position();
	world()->money = 15;
	world()->tile_of("stack")->price = 15;
	EXPECT_EQ(world()->guide_target(), coop) << "though another tile is cheaper";
	put_farmer(world()->tile_of("stack")->get_position());
	ASSERT_TRUE(wait_until([&] { return world()->level_of("stack") == 1; }, 5));
	expect_step(5, "BUY A COOP");
	EXPECT_LT(world()->guide_target().z, -15) << "an empty purse is filled in the field";
	lay_cash(till("stall_corn"), 25, 25);
	EXPECT_EQ(world()->guide_target(), till("stall_corn")->get_position());
	world()->money = 25;
	put_farmer(coop);
	expect_step(6, "HENS ONLY LAY", 5);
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
	world()->levels["coop_a"] = 1;
	for (const char *deed : { "cash", "give" }) // done early, they count when their step comes
		world()->tutorial->note(deed);
	put_farmer(farmer_at() + Vector3(0, 0, -3));
	expect_text("HOW TO PLAY  6/22");
	expect_text("TAP MENU", 16);
	expect_text("A LEAKING PIPE", 70);
	EXPECT_TRUE(wait_until([&] { return !world()->tutorial; }, 6));
}

// He plays it again with his arms full: he puts down what he carries, wherever that is, and goes on from there.
TEST_F(HowToPlay, ItLeadsTheFarmerToWhereHisFullLoadIsTaken) {
	const struct {
		const char *load;
		Entries farm;
		const char *taker; // a zone's group; none for what nobody takes, and no customer waits for
	} cases[] = {
		{ "corn", { { "coop_a", 1 } }, "stall_corn" },
		{ "egg", { { "coop_a", 2 }, { "stall_egg", 1 } }, "stall_egg" },
		{ "milk", { { "coop_a", 2 }, { "land_dairy", 1 }, { "barn_a", 1 }, { "stall_milk", 1 } }, "stall_milk" },
		{ "wheat", { { "coop_a", 2 }, { "land_mill", 1 }, { "flour_mill", 1 } }, "flour_mill" },
		{ "milk", { { "coop_a", 2 }, { "land_dairy", 1 }, { "barn_a", 1 } }, "" },
	};
	for (const auto &[load, farm, taker] : cases) {
		play_farm(farm);
		with_goals = true;
		carry(load, stack()->space());
		ask_again();
		expect_text("HOW TO PLAY  1/22");
		put_farmer(farmer_at() + Vector3(0, 0, -3));
		if (!*taker) {
			expect_text("HOW TO PLAY  6/22");
			continue;
		}
		expect_text("HOW TO PLAY  3/22");
		EXPECT_TRUE(sees(String(load) == "corn" ? "TO THE FEED STALL" : "WHERE THE ARROW POINTS")) << load;
		shot(std::string("tutorial_with_") + load);
		put_farmer(world()->guide_target());
		EXPECT_TRUE(stands_in(taker)) << load << " to " << text(farmer_at());
		expect_text("HOW TO PLAY  4/22", 2);
		EXPECT_TRUE(world()->guide_target().is_finite()) << load;
	}
}

} // namespace

} // namespace godot
