// A player who does only what the screen says sees his farm keep growing, up to the last land.

#include "play/panel_play.h"

#include "game/data/farm_data.h"

#include <godot_cpp/classes/v_box_container.hpp>

#include <algorithm>

namespace godot {
namespace {

struct Growth : PanelPlay {
	Growth() { frame_s = 0.25; }

	int lands() const { return world()->open_regions.size(); }

	// Does what comes next: a card first, then the blue button, then the arrow. Returns false while he saves money.
	bool obey() {
		Button *next = hud()->next_button;
		for (const char *asked : { "KEEP PLAYING", "BUY  $" })
			if (Button *answer = around<Button>(find_text(asked)); answer && can_tap(answer)) {
				tap(answer);
				return true;
			}
		if (wait_until([&] { return next->is_visible() && can_tap(next); }, 1.5)) {
			wait(0.75); // a new one takes no tap at once
			if (next->get_modulate().a < 1)
				return earn();
			if (next->is_visible())
				tap(next);
			wait(0.5);
			if (!hud()->panel_closed() && !take_first_offer())
				return earn();
		} else if (world()->guide_at().is_finite()) {
			put_farmer(world()->guide_at() + Vector3(0, 0, 4));
			frame(frame_s);
			put_farmer(world()->guide_at());
		}
		wait(1.5);
		return true;
	}
	bool earn() { // how long it takes doesn't matter here
		world()->money += world()->money + 1000;
		return false;
	}
	bool take_first_offer() { // false: it is too expensive
		const int before = world()->level_sum();
		const std::vector<Button *> offers = find_all<Button>(hud()->panel_body);
		const auto offer = std::ranges::find_if(offers, [](const Button *one) { return !one->is_disabled() && one->get_text().contains("$"); });
		tap_in_list(offer == offers.end() ? nullptr : *offer);
		wait(0.5);
		if (!hud()->panel_closed())
			tap("CLOSE");
		return world()->level_sum() > before;
	}
};

// From a farm that has bought all that was for sale, to its next land. With KESTOVA_WHOLE_FARM in the environment from
// level 18 to the last one.
TEST_F(Growth, GoesOnForAPlayerWhoOnlyFollowsTheScreen) {
	const bool whole = getenv("KESTOVA_WHOLE_FARM");
	play({ whole ? "--stage=741" : "--stage=2000", "--money=100000" });
	hud()->set_drag_hint(false);
	const int goal = whole ? FarmData::regions().size() : lands() + 1;
	for (int idle = 0; lands() < goal;) {
		const int before = world()->level_sum();
		const bool saves = !obey();
		idle = saves || world()->level_sum() > before ? 0 : idle + 1;
		ASSERT_LT(idle, 20) << "at level " << world()->farm_level() << " with $" << world()->money << " the button says " << text(hud()->next_button->get_text());
	}
}

} // namespace
} // namespace godot
