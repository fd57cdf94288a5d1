#include "play/farm_play.h"

#include "game/hud/hud.h"
#include "game/models/models.h"
#include "game/sky/farm_sky.h"
#include "game/sky/night_fx.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/color.h"
#include "support/fn_callable.h"
#include "support/hearing.h"
#include "support/picture.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <set>

namespace godot {

struct SkyPlay : FarmPlay {
	static constexpr float kNoon = 150, kDusk = 345, kMidnight = 400;

	SkyPlay() { frame_s = 0.05; }
	FarmSky *sky() const { return world()->sky; }
	void go_to(float t, int season = FarmSky::SPRING) {
		sky()->from_dict(dictionary_of({ { "t", t }, { "season_t", season * FarmSky::kSeason_s } }));
		wait(0.4);
	}
	// The mean colour of the whole picture
	Color seen(const std::string &name) {
		shot(name);
		const Ref<Image> picture = root->get_texture()->get_image();
		Color sum(0, 0, 0, 0);
		for (int y = 0; y < picture->get_height(); y += 4)
			for (int x = 0; x < picture->get_width(); x += 4)
				sum += picture->get_pixel(x, y);
		return sum / sum.a;
	}
	Vector3 coin() const { return sky()->nearest_gold(farmer_at(), 70); }
};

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

TEST_F(SkyPlay, ANightAndARainAreDrawnBeforeTheyCome) {
	play();
	struct Look {
		bool lamps, wet;
		auto operator<=>(const Look &) const = default;
	};
	const auto look = [] {
		const Ref<ShaderMaterial> ground = Models::ground_materials().values()[0];
		return Look{ float(Models::farm_material(true)->get_shader_parameter("lamp_on")) > 0, ground->get_shader()->get_path().contains("wet") };
	};
	std::set<Look> drawn;
	const Callable note = fn(sky(), [&] { drawn.insert(look()); });
	RenderingServer::get_singleton()->connect("frame_post_draw", note);
	const int things = sky()->get_child_count();
	sky()->rehearse();
	wait(0.5);
	RenderingServer::get_singleton()->disconnect("frame_post_draw", note);
	EXPECT_EQ(drawn, (std::set<Look>{ { false, false }, { false, true }, { true, false }, { true, true } }));
	EXPECT_EQ(look(), (Look{ false, false })) << "of it nothing stays";
	EXPECT_EQ(sky()->get_child_count(), things);
	EXPECT_EQ(sky()->night_amount, 0);
}

TEST_F(SkyPlay, TheLightFollowsTheHourAndTheWeather) {
	play();
	const struct {
		float t, storm, flash;
		Color sky, sun;
		float energy, shadow;
	// clang-format off
	} lights[] = {
		{ kNoon,     0, 0, "9fd8f5"_c, "ffe9c8"_c, 0.92f,  0.62f },
		{ kDusk,     0, 0, "577997"_c, "e5c2b3"_c, 0.525f, 0.435f },
		{ kMidnight, 0, 0, "101a3a"_c, "a9c1ff"_c, 0.13f,  0.25f },
		{ kNoon,     1, 0, "89a3ba"_c, "ffe9c8"_c, 0.552f, 0.25f },
		{ kNoon,     1, 1, "89a3ba"_c, "ffe9c8"_c, 1.952f, 0.25f },
	};
	// clang-format on
	const auto apart = [](const Color &a, const Color &b) { return Vector3(a.r - b.r, a.g - b.g, a.b - b.b).length(); };
	for (const auto &light : lights) {
		SCOPED_TRACE(light.energy);
		sky()->intensity = light.storm;
		sky()->flash = light.flash;
		sky()->from_dict(dictionary_of({ { "t", light.t } }));
		EXPECT_LT(apart(world()->env->get_bg_color(), light.sky), 0.01f);
		EXPECT_LT(apart(world()->sun->get_color(), light.sun), 0.01f);
		EXPECT_NEAR(world()->sun->get_param(Light3D::PARAM_ENERGY), light.energy, 0.001);
		EXPECT_NEAR(world()->sun->get_param(Light3D::PARAM_SHADOW_OPACITY), light.shadow, 0.001);
	}
}

TEST_F(SkyPlay, HoursAndSeasonsAreToldApartAtAGlance) {
	window = Vector2i(240, 150);
	play();
	expect_text("SPRING");
	world()->hud->hide();
	go_to(kNoon);
	const Color spring = seen("sky_spring");
	go_to(kDusk);
	const Color dusk = seen("sky_dusk");
	go_to(kMidnight);
	const Color night = seen("sky_night");
	go_to(kNoon, FarmSky::AUTUMN);
	const Color autumn = seen("sky_autumn");
	go_to(kNoon, FarmSky::WINTER);
	const Color winter = seen("sky_winter");

	EXPECT_GT(dusk.r / dusk.g, spring.r / spring.g + 0.1f);
	EXPECT_LT(night.g, 0.65f * spring.g);
	EXPECT_GT(night.g, 0.2f) << "one can still play";
	EXPECT_GT(autumn.r, spring.r + 0.08f);
	EXPECT_GT(winter.b, spring.b + 0.25f);
}

TEST_F(SkyPlay, TheFarmLooksTheSameWithOlderDriversButForShadows) {
	window = Vector2i(240, 400);
	play({ "--quality=3", "--maxfarm", "--nohud" });
	const struct {
		const char *name;
		float t;
		int season;
		const char *weather;
	// clang-format off
	} views[] = {
		{ "noon",   kNoon,     FarmSky::SPRING, "clear" },
		{ "dusk",   kDusk,     FarmSky::SUMMER, "clear" },
		{ "night",  kMidnight, FarmSky::SPRING, "clear" },
		{ "rain",   kNoon,     FarmSky::AUTUMN, "rain" },
		{ "winter", kNoon,     FarmSky::WINTER, "snow" },
	};
	// clang-format on
	for (const auto &view : views) {
		sky()->set_weather(view.weather);
		go_to(view.t, view.season);
		wait(3);
		for (int quarter = 0; quarter < 4; quarter++)
			frame(0); // or the rest of the slow tick would come between the two pictures
		const auto seen = [&](WithDrivers::Age age) {
			const WithDrivers drivers(age);
			frame(0);
			shot(std::string(view.name) + (age == WithDrivers::OLDER ? "_older_drivers" : "_newer_drivers"));
			return root->get_texture()->get_image();
		};
		EXPECT_LT(differing_pixels(seen(WithDrivers::NEWER), seen(WithDrivers::OLDER)), 100) << view.name;
	}
}

TEST_F(SkyPlay, RainFallsOverTheFarmerAndWetsAllGround) {
	play({ "--weather=rain" });
	const auto is_wet = [](const Color &earth) { return World::ground_material(earth, true)->get_shader()->get_path().ends_with("ground_wet.gdshader"); };
	put_farmer({ 5, 0, -3 });
	wait(4);
	EXPECT_TRUE(sky()->rain_fx->is_emitting() && sky()->rain_fx->is_visible());
	EXPECT_EQ(sky()->rain_fx->get_position(), Vector3(5, 9, -6));
	EXPECT_TRUE(is_wet(World::dirt_color()));
	World::ground_material("123456"_c, true);
	wait(0.5);
	EXPECT_TRUE(is_wet("123456"_c)) << "also what was laid in the rain";
	const auto is_held = [](const char *shader) { return ResourceLoader::get_singleton()->has_cached(shader); };
	EXPECT_TRUE(is_held("res://shaders/ground.gdshader")) << "it would be built again when the ground dries";

	sky()->weather_left = 0;
	wait(3);
	EXPECT_TRUE(sky()->rain_fx->is_emitting()) << "it thins out with the clouds";
	wait(2);
	EXPECT_FALSE(sky()->rain_fx->is_emitting());
	EXPECT_TRUE(wait_until([&] { return !is_wet(World::dirt_color()); }, 25));
	EXPECT_TRUE(is_held("res://shaders/ground_wet.gdshader"));

	go_to(kNoon, FarmSky::AUTUMN);
	EXPECT_TRUE(sky()->leaf_fx->is_emitting());
	sky()->set_weather("snow");
	go_to(kNoon, FarmSky::WINTER);
	EXPECT_TRUE(sky()->snow_fx->is_emitting());
	EXPECT_FALSE(sky()->leaf_fx->is_emitting() || sky()->rain_fx->is_emitting());
	EXPECT_TRUE(is_wet(World::dirt_color()));
}

TEST_F(SkyPlay, EachHourAndWeatherHasItsSoundAndTheTitleNone) {
	play({ "--sound" });
	const auto hears = [](const char *file) { return !sounding_under(Sfx::instance, file).empty(); };
	go_to(kNoon, FarmSky::AUTUMN);
	EXPECT_TRUE(wait_until([&] { return hears("crow_far"); }, 31));
	EXPECT_TRUE(hears("amb_autumn_day") && !hears("amb_spring_day"));
	go_to(kMidnight);
	EXPECT_TRUE(wait_until([&] { return hears("owl"); }, 21));
	EXPECT_TRUE(hears("amb_night") && !hears("amb_autumn_day"));
	sky()->set_weather("storm");
	EXPECT_TRUE(wait_until([&] { return hears("thunder"); }, 4));
	wait(4);
	EXPECT_TRUE(hears("rain") && hears("storm_layer") && !hears("amb_night"));

	scene_root()->_show_menu();
	wait(4);
	EXPECT_FALSE(hears("rain") || hears("storm_layer"));
}

TEST_F(SkyPlay, StarsAndFirefliesNeedAClearNight) {
	play();
	const NightFx *lights = find<NightFx>();
	const struct {
		float t;
		int season;
		bool stars, flies;
	} nights[] = { { kNoon, FarmSky::SUMMER, false, false }, { kDusk, FarmSky::SUMMER, true, false }, { kMidnight, FarmSky::WINTER, true, false }, { kMidnight, FarmSky::SUMMER, true, true } };
	for (const auto &night : nights) {
		go_to(night.t, night.season);
		EXPECT_EQ(lights->stars.node->is_visible(), night.stars) << night.t;
		EXPECT_EQ(lights->flies.node->is_visible(), night.flies) << night.t;
	}
	sky()->set_weather("rain");
	wait(4.5);
	EXPECT_FALSE(lights->stars.node->is_visible() || lights->flies.node->is_visible());
}

TEST_F(SkyPlay, LightningFlashesOnASlowDeviceToo) {
	frame_s = 0.2;
	play({ "--weather=storm" });
	const auto flashes = [&] { return world()->sun->get_param(Light3D::PARAM_ENERGY) > 1.5; };
	EXPECT_TRUE(wait_until(flashes, 4));
	shot("lightning");
	EXPECT_TRUE(wait_until([&] { return !flashes(); }, 1));
}

TEST_F(SkyPlay, LightningGoldIsPickedUpFoundByThePigOrLost) {
	play({ "--weather=storm" });
	ASSERT_TRUE(wait_until([&] { return coin().is_finite(); }, 4));
	sky()->weather_left = 0;
	const int64_t worth = 20 * world()->level_sum() + 60;
	put_farmer(coin() + Vector3(1.2f, 0, 0));
	expect_text(vformat("LIGHTNING GOLD! +$%d", worth), 10);
	EXPECT_EQ(world()->money, worth);

	const Vector3 place = farmer_at() + Vector3(0, 0, -5);
	sky()->spawn_gold(place);
	EXPECT_FALSE(sky()->nearest_gold(place + Vector3(4, 0, 0), 3.9f).is_finite());
	sky()->take_gold_near(place + Vector3(0.4f, 0, 0), "pig");
	EXPECT_EQ(sky()->nearest_gold(place + Vector3(0, 100, 0), 1), place);
	sky()->take_gold_near(place, "pig");
	expect_text("YOUR PIG FOUND LIGHTNING GOLD!", 5);

	sky()->spawn_gold(place);
	wait(29.5);
	EXPECT_TRUE(coin().is_finite());
	wait(1);
	EXPECT_FALSE(coin().is_finite());
	EXPECT_EQ(world()->money, 2 * worth);
}

TEST_F(SkyPlay, LightningGoldFallsOnlyWhereItCanBeFetched) {
	play();
	Player *farmer = world()->player;
	put_farmer({ farmer->home_area.get_end().x - 1, 0, 4 });
	const Rect2 shed = rect_around(farmer_at() + Vector3(-4, 0, -3), Vector2(2, 2));
	farmer->blockers.push_back(shed);
	for (int i = 0; i < 100; i++) {
		sky()->strike();
		const Vector3 at = coin();
		ASSERT_TRUE(at.is_finite());
		ASSERT_LE(at.x, farmer->home_area.get_end().x - 0.5f);
		ASSERT_LE(at.z, 4.6f);
		ASSERT_GT(ground_distance(at, farmer_at()), 2);
		ASSERT_FALSE(shed.grow(0.4f).has_point(from_above(at)));
		sky()->take_gold_near(at, "pig");
	}
	farmer->blockers.push_back(farmer->home_area);
	sky()->strike();
	EXPECT_FALSE(coin().is_finite());

	const Rect2 services = farmer->second_home_area;
	farmer->set_position(on_ground(services.get_end())); // their corner
	sky()->strike();
	EXPECT_TRUE(services.has_point(from_above(coin()))) << text(coin());
	sky()->take_gold_near(coin(), "pig");
	farmer->set_position({ 480, 0, 0 }); // as at a friend's
	sky()->strike();
	EXPECT_FALSE(sky()->nearest_gold(farmer_at(), 1000).is_finite());
}

TEST_F(SkyPlay, NoStormPromisesGoldToAGuest) {
	play();
	visit_stored(Dictionary());
	sky()->set_weather("storm");
	EXPECT_STREQ(sky()->weather_name(), "rain");
}

} // namespace godot
