#include "game/data/entry.h"
#include "game/world/rebuild_fixture.h"

#include "game/hud/hud.h"
#include "game/management/farm_advisor.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <algorithm>
#include <set>

namespace godot {

namespace {

constexpr const char *kKinds[] = { "producer", "stall", "machine", "factory", "restaurant", "depot", "truck", "tables", "homes", "canteen", "ahwa", "security", "service" };

bool is_building(const Dictionary &entry) {
	return std::ranges::any_of(kKinds, [kind = read_text(entry, "kind")](const char *one) { return kind == one; });
}

struct Arrival {
	const char *name;
	Key key; // that leads onto the tile; none: the blue button does
	Vector3 way;
};

struct NewBuildings : RebuildTest, ::testing::WithParamInterface<Arrival> {
	NewBuildings() {
		window = Vector2i(180, 390); // quickly drawn
		frame_s = 0.1;
	}

	// Builds what the entry needs; false if that takes another building.
	bool has_its_needs(const Dictionary &entry) {
		const Array needs = read_array(entry, "req");
		for (int i = 0; i < needs.size(); i++) {
			const PackedStringArray need = String(needs[i]).split("@");
			const Dictionary needed = FarmData::entry_by_id(need[0]);
			if (world()->level_of(need[0]) == 0 && (is_building(needed) || !has_its_needs(needed)))
				return false;
			raise(need[0], need.size() > 1 ? int(need[1].to_int()) : 1);
		}
		return true;
	}

	void go_onto(const UnlockTile *tile) {
		if (const Arrival &side = GetParam(); side.key != KEY_NONE) {
			const Vector3 beside = tile->get_position() - side.way * (tile->half() + 0.5f);
			const bool is_open = world()->player->open_place(beside) == beside; // the farmhouse stands on the canteen's left
			put_farmer(is_open ? beside : tile->get_position() + Vector3(0, 0, tile->half() + 0.5f));
			return hold(is_open ? side.key : KEY_W, 0.4); // to its middle
		}
		put_farmer({ -2.5f, 0, 2.9f });
		Button *next = world()->hud->next_button;
		ASSERT_TRUE(wait_until([&] { return can_tap(next) && next->get_text().contains("$1"); }, 8)) << "a note doesn't go away, or it says " << text(next->get_text());
		tap(next);
	}

	void expect_buys_and_leaves(const Dictionary &entry) {
		const String id = entry["id"];
		SCOPED_TRACE(text(id));
		world()->_refresh_tiles();
		UnlockTile *tile = world()->tile_of(id);
		ASSERT_TRUE(tile);
		tile->paid = tile->price - 1;
		world()->money = 1;
		go_onto(tile);
		ASSERT_TRUE(wait_until([&] { return world()->level_of(id) == 1; }, 2)) << "he stands at " << text(farmer_at());
		wait(0.1);
		if (drawn.insert(text(read_text(entry, "kind"))).second) {
			wait(world()->focus_t + 1); // the camera looks at the building first
			shot(text(id) + GetParam().name);
			EXPECT_GT(pixels_of_farmer(), 100);
		}
		const Vector3 start = farmer_at();
		hold(start.z > 2 ? KEY_W : KEY_S, 0.5); // the land ends before the stalls
		EXPECT_GT(ground_distance(start, farmer_at()), 2) << "held at " << text(start);
	}

	// The pixels round him that change without him
	int pixels_of_farmer() {
		const Ref<Image> with = root->get_texture()->get_image();
		world()->player->hide();
		frame(0.0001);
		const Ref<Image> without = root->get_texture()->get_image();
		world()->player->show();
		const Vector2 chest = world()->camera->unproject_position(farmer_at() + Vector3(0, 0.9f, 0)) / root->get_visible_rect().size * Vector2(with->get_size());
		int changed = 0;
		for (int y = -15; y < 15; y++)
			for (int x = -7; x < 8; x++) {
				const Color difference = with->get_pixel(chest.x + x, chest.y + y) - without->get_pixel(chest.x + x, chest.y + y);
				changed += std::abs(difference.r) + std::abs(difference.g) + std::abs(difference.b) > 0.2f;
			}
		return changed;
	}

	std::set<std::string> drawn; // kinds
};

} // namespace

TEST_P(NewBuildings, LeaveTheFarmerInViewAndFreeToGo) {
	play_farm({}, { { "money", 1 } });
	world()->levels["experience"] = 20000; // the later lands wait for it
	world()->advisor->set_process_mode(Node::PROCESS_MODE_DISABLED); // the button would show its advice first
	hold(KEY_W, 0.1); // or the hint on how to move would cover the button
	std::vector<Dictionary> wanted;
	const Array catalog = FarmData::catalog();
	for (int i = 0; i < catalog.size(); i++)
		if (is_building(catalog[i]) && world()->next_cost(catalog[i]) > 0)
			wanted.push_back(catalog[i]);
	EXPECT_GT(wanted.size(), 80u);
	while (!wanted.empty()) {
		const size_t bought = std::erase_if(wanted, [&](const Dictionary &entry) {
			const bool ready = has_its_needs(entry);
			if (ready)
				expect_buys_and_leaves(entry);
			return ready;
		});
		ASSERT_GT(bought, 0u) << text(read_text(wanted.front(), "id"));
	}
}

INSTANTIATE_TEST_SUITE_P(Reached, NewBuildings, ::testing::Values(
		Arrival{ "FromTheFront", KEY_W, { 0, 0, -1 } },
		Arrival{ "FromBehind", KEY_S, { 0, 0, 1 } },
		Arrival{ "FromTheRight", KEY_A, { -1, 0, 0 } },
		Arrival{ "FromTheLeft", KEY_D, { 1, 0, 0 } },
		Arrival{ "ByTheBlueButton", KEY_NONE, {} }),
		[](const auto &test) { return test.param.name; });

} // namespace godot
