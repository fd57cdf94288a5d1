// The camera's flights: down to the farmer, and over new land.

#include "play/farm_play.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/engine.hpp>

namespace godot {

namespace {

struct Flight : FarmPlay {
	using Ends = std::vector<std::string>;
	Ends ends; // kinds and regions, as they were announced

	Flight() { frame_s = 1.0 / 30; }
	Cinematic *film() const { return world()->cinematic; }
	Transform3D pose() const { return world()->camera->get_transform(); }

	void listen() {
		const Callable note = fn_call(world(), [this](const Variant **what, int) {
			ends.push_back(text(*what[0]));
			return Variant();
		});
		film()->connect("finished", note);
		world()->connect("land_cinematic_done", note);
	}
	void before_the_dairy() {
		play_farm({ { "coop_a", 2 }, { "coop_b", 2 }, { "stall_egg2", 1 } }, { { "money", 100000 } });
		put_farmer({ -8, 0, 1 });
		wait(1);
		listen();
	}
	void buy_the_dairy() {
		const Dictionary land = FarmData::entry_by_id("land_dairy");
		world()->drop_tile("land_dairy");
		world()->apply_level(land, 1, false);
		wait(0.45);
		world()->_refresh_tiles();
	}
	std::vector<UnlockTile *> new_tiles() const {
		std::vector<UnlockTile *> tiles = find_all<UnlockTile>();
		std::erase_if(tiles, [](const UnlockTile *tile) { return String(tile->d["region"]) != "dairy" || tile->get_position().x < -35; });
		return tiles;
	}
	Node3D *add_to_the_dairy(float z, bool visible = true) {
		Node3D *node = memnew(Node3D);
		node->set_position({ FarmData::region_x("dairy"), 0, z });
		node->set_visible(visible);
		world()->add_child(node);
		return node;
	}
	// The longest step that the camera makes in a frame, until the flight is over
	float longest_step() {
		float longest = 0;
		Vector3 last = pose().origin;
		EXPECT_TRUE(wait_until([&] {
			longest = MAX(longest, pose().origin.distance_to(std::exchange(last, pose().origin)));
			return !film()->playing;
		}, 5));
		return longest;
	}
};

TEST_F(Flight, TheIntroSeesTheWholeFarmAndLandsWhereTheCameraRests) {
	play();
	wait(0.1);
	const Transform3D rest = pose();
	const Vector3 far_trees(-10, 0, -35);
	listen();
	film()->intro(true);
	wait(0.3);
	EXPECT_NEAR(pose().origin.y, 24, 0.01);
	EXPECT_NEAR(pose().origin.x - farmer_at().x, 30 * std::sin(Math::deg_to_rad(38.0)), 0.01);
	EXPECT_TRUE(World::in_view(far_trees, 0)) << "or they would be left out of the picture";
	EXPECT_LT(longest_step(), 0.6f);
	EXPECT_TRUE(pose().is_equal_approx(rest));
	EXPECT_EQ(ends, Ends{ "intro" });
}

TEST_F(Flight, ATapCutsItShortButNotTheOneThatBeganIt) {
	play();
	listen();
	const Vector2 menu = on_screen(world()->hud->menu_button).get_center();
	film()->intro(true);
	wait(0.1);
	tap(menu);
	wait(0.6);
	EXPECT_FALSE(world()->hud->is_visible());
	tap(menu);
	EXPECT_TRUE(world()->hud->is_visible());
	EXPECT_FALSE(sees("DECOR")) << "the button has only just come up";
	wait(0.3);
	EXPECT_TRUE(ends.empty());
	wait(0.15);
	EXPECT_EQ(ends, Ends{ "intro" });
}

TEST_F(Flight, NewsThatComesDuringTheIntroIsReadAfterIt) {
	play();
	film()->intro(true);
	world()->hud->toast("YOUR FIRST NEWS");
	world()->hud->push_note("dog", "YOUR FIRST NOTE", "");
	ASSERT_TRUE(wait_until([&] { return !film()->playing; }, 5));
	wait(2);
	EXPECT_TRUE(sees("YOUR FIRST NEWS") && sees("YOUR FIRST NOTE"));
}

TEST_F(Flight, APauseInTheIntroCanBeEnded) {
	watches_intro = true;
	play();
	root->propagate_notification(Node::NOTIFICATION_WM_GO_BACK_REQUEST);
	wait(0.5);
	ASSERT_TRUE(tree->is_paused());
	tap("RESUME");
	EXPECT_TRUE(wait_until([&] { return !film()->playing; }, 5));
}

TEST_F(Flight, NewLandIsShownWhileItsBuildingsPopUpFromTheBack) {
	before_the_dairy();
	buy_the_dairy();
	Node3D *back = add_to_the_dairy(-33), *beside_it = add_to_the_dairy(-32), *front = add_to_the_dairy(18), *hidden = add_to_the_dairy(-5, false);
	const WeakNode<Node3D> doomed = add_to_the_dairy(-20);
	wait(0.4);
	ASSERT_FALSE(new_tiles().empty());
	for (const UnlockTile *tile : new_tiles())
		EXPECT_FALSE(tile->is_visible());
	memdelete(doomed.get());
	shot("land_bare");

	ASSERT_TRUE(wait_until([&] { return back->is_visible(); }, 0.25));
	EXPECT_TRUE(beside_it->is_visible());
	EXPECT_FALSE(front->is_visible());
	EXPECT_NEAR(pose().origin.x, FarmData::region_x("dairy"), 0.01);
	ASSERT_TRUE(wait_until([&] { return front->is_visible(); }, 1.3));
	EXPECT_LT(front->get_scale().x, 0.5f);
	shot("land_built");

	EXPECT_LT(longest_step(), 1.5f);
	EXPECT_EQ(ends, (Ends{ "dairy", "land" }));
	EXPECT_FALSE(hidden->is_visible());
	for (const UnlockTile *tile : new_tiles())
		EXPECT_NEAR(tile->get_scale().x, tile->tile_scale, 0.01) << "it was found while it grew";
}

TEST_F(Flight, ATapShowsAllThatWaitsAtOnce) {
	before_the_dairy();
	buy_the_dairy();
	const Node3D *shed = add_to_the_dairy(-5);
	wait(0.3);
	ASSERT_FALSE(shed->is_visible());
	tap(root->get_visible_rect().get_center());
	EXPECT_TRUE(shed->is_visible());
	EXPECT_EQ(shed->get_scale(), Vector3(1, 1, 1));
	wait(0.5);
	EXPECT_EQ(ends, (Ends{ "dairy", "land" }));
}

TEST_F(Flight, LandTakesOverFromTheIntroWithoutAJump) {
	before_the_dairy();
	const Basis rest = pose().basis;
	film()->intro(true);
	wait(1);
	const Vector3 from = pose().origin;
	film()->land("dairy");
	EXPECT_TRUE(world()->hud->is_visible());
	frame(frame_s);
	EXPECT_LT(pose().origin.distance_to(from), 0.3f);
	wait(3.3);
	EXPECT_EQ(ends, (Ends{ "intro", "dairy", "land" }));
	EXPECT_TRUE(pose().basis.is_equal_approx(rest));
}

TEST_F(Flight, InAHurryThereIsNoneButNewLandIsStillAnnounced) {
	play();
	listen();
	Engine::get_singleton()->set_time_scale(3);
	film()->intro(true);
	film()->land("dairy");
	EXPECT_FALSE(film()->playing);
	EXPECT_TRUE(ends.empty());
	frame();
	EXPECT_EQ(ends, Ends{ "dairy" });
}

} // namespace

} // namespace godot
