#include "play/farm_play.h"

#include "game/data/farm_data.h"
#include "game/map/mini_map.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"
#include "support/fn_callable.h"

namespace godot {

struct MiniMapPlay : FarmPlay {
	static constexpr int kEggs = 3, kMill = 4, kFish = 7; // cards

	MiniMapPlay() { frame_s = 0.05; }
	MiniMap *map() const { return find<MiniMap>(); }
	Vector2 on_screen(const Rect2 &part) const { return map()->get_global_position() + part.get_center(); }
	Vector2 on_card(int region) const { return on_screen(map()->card_rect(region)) + Vector2(0, 34); } // below its trucks
};

TEST_F(MiniMapPlay, ATapTravelsAndADragOnlyScrolls) {
	play_farm({ { "coop_a", 1 }, { "land_mill", 1 } });
	wait(2);
	EXPECT_NEAR(map()->card_rect(kEggs).get_center().x, map()->get_size().x / 2, 1) << "it follows the farmer";
	EXPECT_EQ(map()->max_scroll(), 998);

	const Vector3 start = farmer_at();
	const float scroll = map()->scroll;
	drag(on_card(kMill), on_card(kMill) - Vector2(100, 0));
	wait(2.5);
	EXPECT_NEAR(map()->scroll, scroll + 100, 0.01);
	EXPECT_EQ(farmer_at(), start);
	wait(2);
	EXPECT_NEAR(map()->scroll, scroll, 1);

	drag(on_card(kMill), on_card(kMill) - Vector2(14, 0)); // an unsteady finger
	EXPECT_EQ(farmer_at().x, FarmData::region_x("mill"));

	wait(2);
	const float before_page = map()->scroll;
	tap(on_screen(map()->arrow_rect(SIDE_RIGHT)));
	EXPECT_FLOAT_EQ(map()->scroll, before_page + 360);
	tap(on_card(kFish));
	expect_text("LOCKED: BUY THE LAND FIRST", 0.1);
	EXPECT_EQ(farmer_at().x, FarmData::region_x("mill"));

	wheel(on_card(kFish), -20);
	EXPECT_EQ(map()->scroll, 0);
	wheel(on_card(kEggs), 10, 0.1f); // a touchpad
	EXPECT_NEAR(map()->scroll, 60, 0.1);

	wait(4);
	const Vector3 here = farmer_at();
	finger_down(0, on_card(kEggs));
	finger_up(0, on_card(kEggs), true);
	EXPECT_EQ(farmer_at(), here);

	const Vector2 field(360, 1000);
	finger_down(0, on_card(kEggs));
	finger_down(1, field); // a pinch that begins on the map
	finger_move(1, field - Vector2(0, 400));
	finger_up(0, on_card(kEggs));
	finger_up(1, field - Vector2(0, 400));
	EXPECT_EQ(farmer_at(), here);
}

TEST_F(MiniMapPlay, ATapOnATruckGoesToItsDock) {
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "truck", 1 }, { "land_food", 1 }, { "bread_factory", 1 } });
	ASSERT_TRUE(world()->first_depot && !world()->docks.empty());
	for (const TruckDepot *truck : { world()->first_depot, world()->docks[0] }) {
		const Vector3 dock = truck->zone->pos;
		put_farmer(dock + Vector3(5, 0, 0));
		wait(2);
		const int region = kEggs + int(std::round(dock.x / 24));
		const Rect2 card = map()->card_rect(region);
		tap(on_screen(card) + Vector2((dock.x - 24 * (region - kEggs)) / 24 * card.size.x, 0));
		EXPECT_LT(ground_distance(farmer_at(), dock), 0.1f);
	}
	expect_text("TRADER TRUCK", 5);
}

TEST_F(MiniMapPlay, IsDrawnAgainOnlyWhenItWouldLookDifferent) {
	play_farm({ { "coop_a", 1 }, { "land_mill", 1 } });
	wait(3);
	int draws = 0;
	map()->connect("draw", fn(map(), [&] { draws++; }));
	wait(2);
	EXPECT_EQ(draws, 0);
	world()->mark_mortgaged("mill", true);
	wait(2);
	EXPECT_EQ(draws, 1);
}

} // namespace godot
