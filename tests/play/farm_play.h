#pragma once

// Play-throughs on a farm.

#include "game/economy/achievements.h"
#include "game/economy/farm_album.h"
#include "game/economy/farm_daily.h"
#include "game/economy/missions.h"
#include "game/economy/region_goals.h"
#include "game/economy/tutorial.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/screens/cinematic.h"
#include "game/screens/main.h"
#include "support/play.h"
#include "support/records.h"
#include "support/weak_node.h"

#include <utility>

namespace godot {

class FarmPlay : public Play {
public:
	// Most tests count their money and want the screen to themselves. So unless this is set, every farm skips its tutorial,
	// and no mission, achievement, sticker, checklist, opening or daily reward pays or shows. Tips and gift boxes do come.
	bool with_goals = false;
	bool watches_intro = false; // else the flight down to the farmer ends with the loading screen

	// Starts the game with "--play" and these, and waits until the farm is loaded.
	void play(Words switches = {}) {
		switches.insert(switches.begin(), "--play");
		start(switches);
		wait_for_farm();
	}
	void play_again(Words switches = {}, double away_s = 0) { // after closing the window
		switches.insert(switches.begin(), "--play");
		restart(switches, away_s);
		wait_for_farm();
	}
	// The same with a farm made up for the test: play_farm({ { "coop_a", 2 } }, { { "money", 500 } })
	using Entries = std::initializer_list<std::pair<const char *, Variant>>;
	void play_farm(Entries levels, Entries more = {}) {
		Dictionary farm = dictionary_of({ { "levels", dictionary_of(levels) }, { "lots", 2 } });
		farm.merge(dictionary_of(more), true);
		play_stored(farm);
	}
	void play_stored(const Dictionary &farm);
	// Opens a friend's farm without a session. Nothing looks for its owner, whose absence would end the visit.
	void visit_stored(const Dictionary &farm);
	// Waits until the loading screen has come, if one was asked for, and gone.
	void wait_for_farm();

	Main *scene_root() const { return Object::cast_to<Main>(tree->get_current_scene()); }
	World *world() const { return scene_root()->world(); }
	Vector3 farmer_at() const;

	void put_farmer(const Vector3 &place); // for tests that aren't about walking there

	// Walks straight there, by a finger on the stick. Fails the test when something is in the way.
	void walk_to(const Vector3 &place, double within_s = 30);

protected:
	void on_start() override;

private:
	WeakNode<World> watched;
	Dictionary first_farm; // in place of a new one, at the next start
};

} // namespace godot
