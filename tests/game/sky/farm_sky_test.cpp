#include "game/stations/stations_fixture.h"

#include "game/sky/farm_sky.h"
#include "support/records.h"

#include <map>

namespace godot {

namespace {

struct FarmClock : StationsTest {
	FarmSky *new_sky() {
		FarmSky *sky = put(memnew(FarmSky));
		sky->setup(nullptr, Ref<Environment>(), nullptr);
		return sky;
	}
	FarmSky *sky_at(const Variant &t, const Variant &season_t = 0) {
		FarmSky *sky = new_sky();
		sky->from_dict(dictionary_of({ { "t", t }, { "season_t", season_t } }));
		return sky;
	}
};

} // namespace

TEST_F(FarmClock, TellsTheTimeOfDay) {
	const struct {
		float t, darkness;
		bool night;
		const char *status;
	} hours[] = {
		{ 0, 0.5f, false, "SPRING\nSUNRISE" },
		{ 30, 0, false, "SPRING" },
		{ 330, 0, false, "SPRING\nSUNSET" },
		{ 345, 0.5f, true, "SPRING\nNIGHT: +50% PRICES" },
		{ 400, 1, true, "SPRING\nNIGHT: +50% PRICES" },
		{ 465, 0.75f, false, "SPRING\nSUNRISE" },
	};
	for (const auto &hour : hours) {
		const FarmSky *sky = sky_at(hour.t);
		EXPECT_FLOAT_EQ(sky->night_amount, hour.darkness) << hour.t;
		EXPECT_EQ(sky->is_night(), hour.night) << hour.t;
		EXPECT_EQ(text(sky->status_text()), hour.status);
	}
	FarmSky *sky = sky_at(479.5, 960);
	sky->set_weather("storm");
	step(1);
	EXPECT_NEAR(sky->t, 0.5, 0.05);
	EXPECT_EQ(text(sky->status_text()), "SUMMER\nSUNRISE\nSTORM: GRAB THE GOLD!");
}

TEST_F(FarmClock, IsSoundWhateverWasSaved) {
	const struct {
		Variant saved;
		float t;
		int season;
	} files[] = {
		{ 2900.0, 20, 3 }, { -1000.0, 0, 0 }, { Math_NAN, 0, 0 }, { Math_INF, 0, 0 }, { Array(), 0, 0 },
		{ 479.99999999, 0, 0 }, { 960 * (4e12 + 2), 0, 2 },
	};
	for (const auto &file : files) {
		const FarmSky *sky = sky_at(file.saved, file.saved);
		EXPECT_EQ(sky->t, file.t);
		ASSERT_EQ(sky->season_index(), file.season);
		EXPECT_EQ(sky->season_w[file.season], 1);
	}
	EXPECT_LT(sky_at(1e300, 1e300)->season_index(), 4);
	EXPECT_EQ(sky_at(123.5, 4000.25)->to_dict(), dictionary_of({ { "t", 123.5 }, { "season_t", 4000.25 } }));
}

TEST_F(FarmClock, LetsLaunchSwitchesGoBeforeTheSave) {
	FarmSky::start_clock = 380;
	FarmSky::season_override = FarmSky::WINTER;
	FarmSky::forced_weather() = "rain";
	const FarmSky *sky = sky_at(100, 100);
	EXPECT_EQ(sky->to_dict(), dictionary_of({ { "t", 380.0 }, { "season_t", 2900.0 } }));
	EXPECT_TRUE(sky->is_wet());
	EXPECT_FALSE(new_sky()->is_wet()) << "a forced weather is for one farm";

	for (const char *word : { "clear", "hail" }) {
		FarmSky::forced_weather() = word;
		sky = new_sky();
		EXPECT_STREQ(sky->weather_name(), "clear");
		EXPECT_EQ(sky->weather_left, 150);
	}
}

TEST_F(FarmClock, EndsTheRainWhenWinterComes) {
	FarmSky *sky = sky_at(60, 3 * 960 - 10);
	sky->set_weather("rain");
	step(9.5);
	EXPECT_EQ(sky->intensity, 1);
	EXPECT_GT(sky->wet, 0.9f);
	EXPECT_EQ(sky->crop_mult(), 0.9f);
	step(10.5);
	EXPECT_STREQ(sky->weather_name(), "clear");
	EXPECT_EQ(sky->crop_mult(), 0.6f);
	EXPECT_NEAR(sky->season_w[FarmSky::WINTER], 0.25, 0.01);
	EXPECT_NEAR(sky->season_w[FarmSky::AUTUMN], 0.75, 0.01);
	EXPECT_NEAR(sky->wet, 0.8, 0.01);
}

TEST_F(FarmClock, BringsEachWeatherInItsSeasonForItsTime) {
	using Weather = FarmSky::Weather;
	const std::map<Weather, Vector2i> lasts = { { Weather::CLEAR, { 150, 280 } }, { Weather::RAIN, { 60, 85 } }, { Weather::STORM, { 45, 60 } }, { Weather::SNOW, { 60, 85 } } };
	std::map<Weather, int> spells;
	FarmSky *sky = new_sky();
	for (int second = 0, began = 0; second < 200'000; second++) {
		const Weather before = sky->weather;
		const bool was_winter = sky->is_winter(), was_wet = sky->is_wet();
		sky->_process(1);
		if (sky->weather == before)
			continue;
		spells[sky->weather]++;
		ASSERT_NE(before == Weather::CLEAR, sky->weather == Weather::CLEAR);
		ASSERT_EQ(sky->weather == Weather::SNOW, was_winter && before == Weather::CLEAR);
		const int seconds = second + 1 - std::exchange(began, second + 1);
		ASSERT_LE(seconds, lasts.at(before).y);
		ASSERT_TRUE(seconds >= lasts.at(before).x || (was_wet && was_winter)) << seconds;
	}
	EXPECT_NEAR(spells[Weather::STORM] / double(spells[Weather::STORM] + spells[Weather::RAIN]), 0.35, 0.06);
}

} // namespace godot
