// The farm behind a card leaves its reader alone.

#include "panel_play.h"

#include "game/economy/boosts.h"
#include "game/friends/team_ui.h"

namespace godot {
namespace {

struct Reading : PanelPlay {
	// How far the farmer gets in a second
	float walked() {
		wait(0.5); // he needs some steps to stop
		const Vector3 from = farmer_at();
		wait(1);
		return from.distance_to(farmer_at());
	}
};

TEST_F(Reading, StopsTheFarmer) {
	play_dairy(1750);
	const Vector2 thumb = root->get_visible_rect().size * Vector2(0.5f, 0.6f);

	key_down(KEY_A);
	EXPECT_GT(walked(), 1);
	hud()->_show_goals();
	EXPECT_NEAR(walked(), 0, 0.01) << "by a key that is held as the card opens";
	key_up(KEY_A);
	key_down(KEY_RIGHT);
	EXPECT_NEAR(walked(), 0, 0.01) << "by a key that is pressed under the card";
	hud()->close_panel();
	EXPECT_GT(walked(), 1);
	key_up(KEY_RIGHT);

	finger_down(0, thumb);
	finger_move(0, thumb + Vector2(-100, 0));
	EXPECT_GT(walked(), 1);
	hud()->show_offline(60, 5, Callable());
	EXPECT_NEAR(walked(), 0, 0.01) << "by the stick that is held as the card opens";
	hud()->close_panel();
	finger_move(0, thumb + Vector2(-120, 0));
	EXPECT_NEAR(walked(), 0, 0.01) << "by the same hold, after the card";
	finger_up(0, thumb);
}

TEST_F(Reading, ANoteWaitsForTheCardToCloseAndIsNotInTheThumbsWay) {
	play_dairy(1750);
	hud()->_show_goals();
	hud()->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+1 GOLDEN EGG");
	wait(1);
	EXPECT_FALSE(sees("+1 GOLDEN EGG"));
	hud()->close_panel();
	wait(0.6);
	const Vector2 note = on_screen(find_text("+1 GOLDEN EGG")).get_center();
	finger_down(0, note);
	finger_move(0, note + Vector2(-100, 0));
	EXPECT_GT(walked(), 1);
	finger_up(0, note);
}

TEST_F(Reading, AStarTakesNoHalfTypedNameAway) {
	play_dairy(1750);
	hud()->team_ui->show_profile(Callable());
	wait(0.3);
	tap("NAME");
	type("Mo");
	world()->on_achievement();
	world()->boosts->add("cash", 1);
	wait(0.2);
	type("na");
	EXPECT_TRUE(sees("Mona"));
}

} // namespace
} // namespace godot
