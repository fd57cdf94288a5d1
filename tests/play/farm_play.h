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
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/maths.h"
#include "support/play.h"
#include "support/records.h"

#include <utility>

namespace godot {

class FarmPlay : public Play {
public:
	// Most tests count their money and want the screen to themselves. So unless this is set, every farm skips its tutorial,
	// and no mission, achievement, sticker, checklist, opening or daily reward pays or shows. Tips and gift boxes do come.
	bool with_goals = false;
	bool watches_intro = false; // else the flight down to the farmer ends with the loading screen

	// Starts the game with "--play" and these, and waits until the farm stands.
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
	void play_stored(const Dictionary &farm) {
		if (!Save::instance)
			play();
		world()->close();
		Save::instance->farm = farm;
		world()->emit_signal("go_reload");
		wait_for_farm();
	}
	// A friend's farm without a session. Nobody misses its owner, which would end the visit.
	void visit_stored(const Dictionary &farm) {
		World::launch.test_visit = true;
		scene_root()->_visit(2, farm);
		wait_for_farm();
	}
	// Until the loading screen has come, if one was asked for, and gone.
	void wait_for_farm() {
		frame();
		const auto loads = [this] { return scene_root()->is_loading() || !world(); };
		for (int frames = 0; loads(); frames++) {
			ASSERT_LT(frames, 600) << "the farm doesn't load";
			frame(0.1);
		}
		if (!watches_intro)
			world()->cinematic->finish();
	}

	Main *scene_root() const { return Object::cast_to<Main>(tree->get_current_scene()); }
	World *world() const { return scene_root()->world(); }
	Vector3 farmer_at() const { return world()->player->get_position(); }

	void put_farmer(const Vector3 &place) { // for tests that aren't about the way
		world()->player->set_position(place);
		world()->snap_camera();
	}

	// Straight there, by a finger on the stick. Fails the test when something stays in the way.
	void walk_to(const Vector3 &place, double within_s = 30) {
		const Vector2 thumb = root->get_visible_rect().size * Vector2(0.5f, 0.6f);
		finger_down(0, thumb);
		const bool arrived = wait_until([&] {
			const Vector2 way = from_above(place - farmer_at());
			finger_move(0, thumb + way.normalized() * CLAMP(way.length() * 120, 45.0f, 120.0f));
			return way.length() < 0.25f;
		}, within_s);
		finger_up(0, thumb + Vector2(0, 120));
		frame(frame_s);
		EXPECT_TRUE(arrived) << "the farmer stands at " << text(farmer_at()) << ", not at " << text(place);
	}

protected:
	void on_start() override {
		tree->connect("process_frame", fn(tree, [this] {
			if (World *next = World::building_world; next && !with_goals && std::exchange(watched, next) != next)
				next->connect("built", fn(next, [next] { silence_goals(next); }));
			if (!with_goals && scene_root() && world() && world()->tutorial)
				world()->tutorial->finish();
		}));
	}

private:
	static void silence_goals(World *farm) {
		Dictionary all_reached;
		for (const Achievements::Track &track : Achievements::tracks())
			all_reached[track.id] = Achievements::kStarsATrack;
		farm->achievements->from_dict(dictionary_of({ { "t", all_reached } }));
		farm->achievements->banked = -Achievements::max_stars(); // so that they unlock nothing
		farm->missions->missions.clear();
		farm->daily->world = farm->album->world = farm->region_goals->world = nullptr;
	}

	WeakNode<World> watched;
};

} // namespace godot
