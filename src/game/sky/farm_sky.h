#pragma once

#include "support/maths.h"

#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class CPUParticles3D;
class DirectionalLight3D;
class NightFx;
class World;

// The farm's clock: time of day, season and weather, and what they look and sound like. It runs on the slow tick.
class FarmSky : public Node3D {
	GDCLASS(FarmSky, Node3D)

public:
	enum Season { SPRING, SUMMER, AUTUMN, WINTER, SEASON_COUNT };
	enum class Weather { CLEAR, RAIN, STORM, SNOW };
	static constexpr float kDay_s = 480, kSeason_s = 960;
	static constexpr float kUsualStart = 60;

	// From the launch switches
	inline static float start_clock = kUsualStart; // any other value also overrides the saved clock
	inline static int season_override = -1;
	static String &forced_weather(); // for the next sky alone
	static const Array &season_names();
	static void reset_statics();

	void _ready() override;
	void setup(World *p_world, const Ref<Environment> &p_env, DirectionalLight3D *p_sun); // once it is in the tree
	void _process(double delta) override;
	void _exit_tree() override;
	void set_weather(const String &w); // by its name; "clear" and other words start nothing

	int season_index() const;
	bool is_night() const;
	bool is_wet() const { return weather == Weather::RAIN || weather == Weather::STORM; }
	bool is_winter() const { return season_index() == WINTER; }
	float crop_mult() const;
	const char *weather_name() const;
	String status_text() const; // translated; the season, and below it everything special, one line each

	Dictionary to_dict() const;
	void from_dict(const Dictionary &d);

	// The gold that lightning drops
	void strike();
	void spawn_gold(const Vector3 &point);
	Vector3 nearest_gold(const Vector3 &point, float radius) const; // nowhere() when there is none
	void take_gold_near(const Vector3 &point, const String &finder);

	// Shaders and ground materials outlive a farm: this resets them to a clear spring day.
	static void show_fair_day();
	// A graphics driver compiles shaders when they are first needed, which would halt the game at the first dusk and in the
	// first rain. So both are drawn in the next frames, behind the loading screen.
	void rehearse(size_t scene = 0);
	inline static bool rehearsed = false; // never reset: the driver keeps its shaders while the process runs

	World *world = nullptr;
	Ref<Environment> env;
	DirectionalLight3D *sun = nullptr;
	Ref<StandardMaterial3D> lamp_glow; // of every lit bulb; none before `setup`

	float t = kUsualStart; // seconds of the day; 0 is six in the morning
	float night_amount = 0; // darkness, 0 to 1

	double season_t = 0; // seconds since the farm's first spring
	float season_w[SEASON_COUNT] = {}; // how much of each season shows, 0 to 1

	Weather weather = Weather::CLEAR;
	float weather_left = 150; // seconds, also of a clear spell
	float bolt_left = 0; // until lightning strikes
	float intensity = 0, flash = 0, wet = 0; // 0 to 1: of the weather, of lightning, of the ground
	CPUParticles3D *rain_fx = nullptr, *snow_fx = nullptr, *leaf_fx = nullptr;

protected:
	static void _bind_methods() {}

private:
	void set_clock(double seconds);
	void set_season_clock(double seconds);
	void step_day(float dt);
	void start_weather(Weather next);
	void step_weather(float dt);
	Weather next_weather() const;
	void step_season(float dt);
	void announce(const String &text, int kind = 0) const;

	// What all that looks and sounds like (farm_sky_looks.cpp). A sky without a world is only a clock.
	void build_looks();
	void build_rain();
	void build_snow_and_leaves();
	void build_lamps();
	void apply_light();
	void set_light_params(const Color &sky);
	void step_looks(float dt);
	void step_ground(float dt);
	void step_particles();
	void pick_ambience(float dt);
	NightFx *night_fx = nullptr;
	Vector3 light_sig = nowhere(); // stands for the tints that the shaders were given
	float ground_left = 0; // until the shaders get wetness and seasons again
	float owl_left = 20, crow_left = 30; // real seconds

	// Lightning gold (farm_sky_gold.cpp)
	struct Coin {
		Node3D *node, *spinner; // a child of the world that only the sky frees, and that node's own child
		float life; // seconds left
	};
	void step_gold(float dt);
	void collect_gold(size_t index, const String &finder);
	void remove_gold(size_t index);
	std::vector<Coin> gold; // in the order in which they fell

	// As last announced
	bool night = false;
	int season = -1;
};

} // namespace godot
