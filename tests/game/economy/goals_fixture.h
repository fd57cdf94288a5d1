#pragma once

// A farm whose goals are active.

#include "game/world/world_fixture.h"

#include "game/data/farm_data.h"
#include "game/economy/boosts.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/farm_tips.h"
#include "game/hud/hud.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/json.hpp>

namespace godot {

class GoalsTest : public WorldTest {
public:
	static constexpr double kDay_s = 86400;

	GoalsTest() {
		with_goals = true;
		frame_s = 0.05;
	}

	// A farm with these keys of a save, given as JSON. It has one coop, and no staff that would earn money.
	void play_saved(const char *keys = "{}") {
		Dictionary farm = JSON::parse_string(keys);
		farm.merge(JSON::parse_string(R"({ "lots": 2, "levels": { "coop_a": 1 }, "ach": { "t": { "regions": 3 } } })"));
		play_stored(farm);
	}

	Hud *hud() const { return world()->hud; }
	FarmGifts *gifts() const { return world()->gifts; }
	int stars() const { return world()->achievements->total_stars(); }
	int boosts_owned() const {
		int owned = 0;
		for (const Boost &boost : Boosts::table())
			owned += world()->boosts->owned(boost.kind);
		return owned;
	}

	// Each box that waits, as "ROYAL CHEST for DAILY REWARD DAY 7"
	Words boxes() const {
		Words all;
		for (int i = 0; i < gifts()->waiting.size(); i++)
			all.push_back(text(FarmGifts::box_name(gifts()->waiting[i])) + " for " + text(FarmGifts::reason_text(gifts()->waiting[i])));
		return all;
	}

	int times_logged(const std::string &line) const {
		const std::string all = log();
		int times = 0;
		for (size_t at = all.find(line); at != std::string::npos; at = all.find(line, at + 1))
			times++;
		return times;
	}

	void open_goals(const String &tab) {
		tap("MENU");
		wait(0.6);
		tap("GOALS");
		wait(0.5);
		tap(tab);
		wait(0.5);
	}

	// Closes the game, starts it again and lets every clock tick: nothing may be gone, and nothing paid again.
	void expect_kept_and_not_paid_again() {
		const auto belongings = [this] {
			const Dictionary farm = dictionary_of({ { "money", world()->money }, { "gold", world()->gold_eggs }, { "stars", stars() }, { "boosts", boosts_owned() }, { "boxes", gifts()->waiting } });
			return text(JSON::stringify(JSON::parse_string(JSON::stringify(farm))));
		};
		const std::string before = belongings();
		play_again();
		wait(7);
		EXPECT_EQ(belongings(), before);
	}
};

} // namespace godot
