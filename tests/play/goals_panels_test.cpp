#include "game/economy/goals_fixture.h"

#include <godot_cpp/classes/panel_container.hpp>

namespace godot {

namespace {

struct GoalsPanels : GoalsTest {
	std::string setting;

	// Once it has popped in, it is wholly on the screen.
	void look_at(const std::string &card) {
		SCOPED_TRACE(setting + " " + card);
		wait(getenv("KESTOVA_SHOTS") ? 5 : 0.5); // the pictures take their time
		const Control *frame = find_all<PanelContainer>(hud()->panel_layer).at(0);
		EXPECT_TRUE(root->get_visible_rect().encloses(frame->get_global_transform().xform(Rect2(Vector2(), frame->get_size()))));
		shot(setting + "_" + card);
	}

	void look_at_all(const std::string &name) {
		setting = name;
		open_goals("STARS");
		for (const char *tab : { "STARS", "DAILY", "AREA", "ALBUM" }) {
			tap(tab);
			look_at(tab);
		}
		for (int page = 2; page <= 5; page++) {
			tap(String::num_int64(page));
			look_at("ALBUM" + std::to_string(page));
			EXPECT_TRUE(sees(FarmAlbum::pages()[page - 1].title));
		}
		tap("CLOSE");

		wait(0.5);
		gifts()->waiting.clear(); // only now: a busy farm may earn one at any moment
		tap(hud()->gift_button);
		look_at("no_box");
		tap("CLOSE");
		gifts()->waiting.clear();
		gifts()->add_sent(world()->counters.size() > 2 ? 5 : 1, 1);
		wait(0.5);
		shot(setting + "_farm");
		tap(hud()->gift_button);
		look_at("box");
		tap("OPEN!");
		expect_text("YOU GOT:");
		look_at("got");
		tap(sees("NEXT BOX") ? "NEXT BOX" : "GREAT!"); // a busy farm may have earned another
	}
};

TEST_F(GoalsPanels, OnANewFarm) {
	for (const Vector2i &size : { kUpright, kWide }) {
		window = size;
		play({ "--fresh", "--nodaily" });
		expect_text("SKIP", 30);
		tap("SKIP");
		look_at_all(size == kWide ? "new_wide" : "new_upright");
	}
}

TEST_F(GoalsPanels, OnAFinishedFarm) {
	for (const Vector2i &size : { kUpright, kWide }) {
		window = size;
		play({ "--fresh", "--maxfarm" });
		expect_text("CLAIM!", 30);
		wait(0.5);
		tap("CLOSE");
		look_at_all(size == kWide ? "finished_wide" : "finished_upright");
	}
}

} // namespace

} // namespace godot
