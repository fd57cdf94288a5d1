#include "farm_play.h"

#include "game/world/launch.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/maths.h"

namespace godot {

namespace {

void silence_goals(World *farm) {
	Dictionary all_reached;
	for (const Achievements::Track &track : Achievements::tracks())
		all_reached[track.id] = Achievements::kStarsATrack;
	farm->achievements->from_dict(dictionary_of({ { "t", all_reached } }));
	farm->achievements->banked = -Achievements::max_stars(); // so that they unlock nothing
	farm->missions->missions.clear();
	farm->daily->world = farm->album->world = farm->region_goals->world = nullptr;
}

} // namespace

void FarmPlay::play_stored(const Dictionary &farm) {
	if (!Save::instance) {
		first_farm = farm;
		return play();
	}
	world()->close();
	Save::instance->farm = farm;
	world()->emit_signal("go_reload");
	wait_for_farm();
}

void FarmPlay::visit_stored(const Dictionary &farm) {
	launch.test_visit = true;
	scene_root()->_visit(2, farm);
	wait_for_farm();
}

void FarmPlay::wait_for_farm() {
	frame();
	const auto loads = [this] { return scene_root()->is_loading() || !world(); };
	for (int frames = 0; loads(); frames++) {
		ASSERT_LT(frames, 600) << "the farm doesn't load";
		frame(0.1);
	}
	if (!watches_intro)
		world()->cinematic->finish();
}

Vector3 FarmPlay::farmer_at() const {
	return world()->player->get_position();
}

void FarmPlay::put_farmer(const Vector3 &place) {
	world()->player->set_position(place);
	world()->snap_camera();
}

void FarmPlay::walk_to(const Vector3 &place, double within_s) {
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

void FarmPlay::on_start() {
	if (!first_farm.is_empty())
		Save::instance->connect("ready", fn(tree, [farm = std::exchange(first_farm, Dictionary())] { Save::instance->farm = farm; }));
	tree->connect("process_frame", fn(tree, [this] {
		if (World *next = World::building_world; next && !with_goals && std::exchange(watched, next) != next)
			next->connect("built", fn(next, [next] { silence_goals(next); }));
		if (!with_goals && scene_root() && world() && world()->tutorial)
			world()->tutorial->finish();
	}));
}

} // namespace godot
