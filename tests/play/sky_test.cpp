#include "play/farm_play.h"

#include "game/sky/farm_sky.h"

namespace godot {

using SkyPlay = FarmPlay;

TEST_F(SkyPlay, NightAndMorningAreAnnouncedButNotOnArrival) {
	play({ "--night", "--weather=clear" });
	EXPECT_FALSE(wait_until([&] { return sees("NIGHT MARKET!") || sees("STORM") || sees("THE SKY IS CLEAR"); }, 5));
	EXPECT_TRUE(World::night);

	world()->sky->t = 464;
	expect_text("GOOD MORNING!", 6);
	EXPECT_FALSE(World::night);
	world()->sky->t = 344;
	world()->sky->season_t = FarmSky::kSeason_s - 8;
	expect_text("NIGHT MARKET!", 6);
	expect_text("SUMMER IS HERE!", 12);

	play_again();
	EXPECT_TRUE(world()->sky->is_night());
	EXPECT_EQ(world()->sky->season_index(), FarmSky::SUMMER);
}

} // namespace godot
