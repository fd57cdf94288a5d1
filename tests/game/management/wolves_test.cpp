#include "game/management/raids_fixture.h"

#include <map>

namespace godot {

namespace {

struct Wolves : RaidsTest {
	void own_regions(int count) { // as far as the wolves can tell
		for (int i = 0; world()->open_regions.size() < count; i++)
			world()->open_regions[read_text(FarmData::regions()[i], "id")] = true;
	}
	void sit_out_a_raid() {
		wolves()->_attack();
		ASSERT_TRUE(wolves()->raid_on());
		ASSERT_TRUE(wait_until([&] { return !wolves()->raid_on(); }, 40));
	}
	bool logged(const char *line) const { return log().find(line) != std::string::npos; }
};

TEST_F(Wolves, PacksGrowWithTheFarm) {
	quiet_farm({});
	const struct { int regions, wolves, animals; } rows[] = {
		{ 3, 2, 1 }, { 4, 3, 1 }, { 5, 3, 1 }, { 6, 3, 2 }, { 7, 4, 2 }, { 10, 4, 2 }, { 11, 5, 2 }, { 12, 5, 3 }, { 14, 5, 3 }, { 15, 6, 3 }, { 20, 6, 3 },
	};
	for (const auto &row : rows) {
		own_regions(row.regions);
		EXPECT_EQ(wolves()->wolf_count(), row.wolves) << row.regions;
		EXPECT_EQ(wolves()->max_taken(), row.animals) << row.regions;
	}
}

TEST_F(Wolves, TheirClockRunsFromTheDairyOnAndIsSaved) {
	play_farm({ { "coop_a", 1 } }, { { "wolves", json(R"({"t_next": "soon"})") } });
	wait(1);
	EXPECT_EQ(wolves()->t_next, 720);

	play_farm({ { "land_dairy", 1 } }, { { "wolves", json(R"({"t_next": 0.5})") } });
	wait(1);
	EXPECT_FALSE(wolves()->raid_on()) << "there is no prey";
	const float next = wolves()->t_next;
	EXPECT_TRUE(next > 358 && next <= 600) << next;
	play_again();
	EXPECT_NEAR(wolves()->t_next, next, 2);
	play_again({ "--wolves=50", "--wolves=5" });
	EXPECT_NEAR(wolves()->t_next, 5, 2);
}

TEST_F(Wolves, TwoGoToAHouseAndThePackTakesNoMoreThanItsShare) {
	quiet_farm({ { "coop_a", 4 }, { "coop_b", 4 }, { "coop_c", 4 }, { "land_dairy", 1 }, { "pond_a", 4 } });
	own_regions(12);
	wolves()->_attack();
	std::map<const Producer *, int> visitors;
	for (const FarmWolves::Wolf &wolf : wolves()->wolves)
		visitors[wolf.target.get()]++;
	EXPECT_EQ(visitors.size(), 3u);
	EXPECT_EQ(visitors[house("coop_b")], 2) << "it is the first or next to it";
	EXPECT_EQ(visitors[house("pond_a")], 0);
	wait(8);
	look_at({ 0, 0, -7 }, "raid");
	expect_text("WOLVES TOOK 3 ANIMALS", 30);
	EXPECT_EQ(world()->level_of("coop_a") + world()->level_of("coop_b") + world()->level_of("coop_c"), 9);
	EXPECT_TRUE(logged("WOLVES over: lost 3, chased 0"));
}

TEST_F(Wolves, OneWhoseHouseIsGoneTurnsToAnother) {
	quiet_farm({ { "coop_a", 2 }, { "land_dairy", 1 } });
	wolves()->_attack();
	for (FarmWolves::Wolf &wolf : wolves()->wolves)
		wolf.target = {};
	expect_text("WOLVES TOOK", 40);
	EXPECT_EQ(house("coop_a")->level, 1);
}

TEST_F(Wolves, NobodyIsPraisedWhenTheyLeaveByThemselves) {
	quiet_farm({ { "coop_a", 2 }, { "land_dairy", 1 } });
	wolves()->_attack();
	world()->producers.clear(); // the bank took them
	for (FarmWolves::Wolf &wolf : wolves()->wolves)
		wolf.target = {};
	expect_text("THE FARM IS SAFE! THE WOLVES LEFT", 20);
}

TEST_F(Wolves, ALostLevelIsForSaleAgainAndTheLastIsNeverTaken) {
	quiet_farm({ { "coop_a", 2 }, { "land_dairy", 1 } }, { { "paid", json(R"({"coop_a": 12})") } });
	ASSERT_EQ(world()->tile_of("coop_a")->remaining(), 70 - 12);
	sit_out_a_raid();
	EXPECT_EQ(house("coop_a")->level, 1);
	const UnlockTile *tile = world()->tile_of("coop_a");
	ASSERT_TRUE(tile);
	EXPECT_EQ(tile->price, 30);
	EXPECT_EQ(tile->remaining(), 30 - 12);
	EXPECT_FALSE(world()->tile_of("coop_b")) << "it needs the second level";

	sit_out_a_raid();
	EXPECT_TRUE(logged("WOLVES over: lost 0, chased 0"));
	play_again();
	EXPECT_EQ(house("coop_a")->level, 1);
}

TEST_F(Wolves, SleepingGuardsGetUpForThemAndGoBackToBed) {
	quiet_farm({ { "coop_a", 2 }, { "land_dairy", 1 }, { "security", 1 }, { "guards", 6 } });
	const auto sleepers = [&] { return std::ranges::count_if(find_all<Guard>(), [](const Guard *guard) { return guard->asleep && !guard->is_visible(); }); };
	ASSERT_TRUE(wait_until([&] { return sleepers() == 5; }, 30));
	wolves()->_attack();
	wait(0.4);
	EXPECT_TRUE(sleepers() == 1 || sleepers() == 2) << "two for each wolf, the day's guard among them or not: " << sleepers();
	expect_text("THE FARM IS SAFE!", 20);
	EXPECT_TRUE(logged("WOLVES attack: 2 wolves near x -7, guards 6"));
	EXPECT_TRUE(logged("WOLVES over: lost 0, chased 2"));
	EXPECT_TRUE(wait_until([&] { return sleepers() == 5; }, 20));
}

} // namespace

} // namespace godot
