#include "game/sky/farm_sky.h"

#include "cores/quorvel.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/management/farm_schedule.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

// Seconds of the day
constexpr float kDayBegins = 30, kDuskBegins = 330, kNightBegins = 345, kDarkBegins = 360, kDawnBegins = 450, kNightEnds = 465;

struct SeasonRow {
	const char *name;
	float crop_mult;
	const char *news;
};
constexpr SeasonRow kSeasons[] = {
	{ "SPRING", 1.3f, "SPRING IS HERE! CROPS GROW FASTER" },
	{ "SUMMER", 1.1f, "SUMMER IS HERE! SUNNY DAYS" },
	{ "AUTUMN", 0.9f, "AUTUMN IS HERE! CROPS GROW A BIT SLOWER" },
	{ "WINTER", 0.6f, "WINTER IS HERE! CROPS GROW SLOWLY, KEEP THE ANIMALS WARM" },
};
constexpr float kSeasonFade_s = 40;

struct WeatherRow {
	const char *name;
	float least_s, most_s;
	const char *chip, *news;
};
// clang-format off
constexpr WeatherRow kWeathers[] = { // in the order of FarmSky::Weather
	{ "clear", 160, 280, "",                      "THE SKY IS CLEAR" },
	{ "rain",  60,  85,  "RAIN: CROPS GROW 2X",   "RAIN! CROPS GROW 2X FASTER" },
	{ "storm", 45,  60,  "STORM: GRAB THE GOLD!", "STORM! LIGHTNING DROPS GOLD!" },
	{ "snow",  60,  85,  "SNOW",                  "IT'S SNOWING!" },
};
// clang-format on

float darkness_at(float t) {
	if (t < kDayBegins)
		return 0.5f - 0.5f * t / kDayBegins;
	if (t < kDawnBegins)
		return std::clamp((t - kDuskBegins) / (kDarkBegins - kDuskBegins), 0.0f, 1.0f);
	return 1 - 0.5f * (t - kDawnBegins) / (FarmSky::kDay_s - kDawnBegins);
}

const char *day_chip(float t) {
	if (t < kDayBegins || t >= kNightEnds)
		return "SUNRISE";
	if (t >= kNightBegins)
		return "NIGHT: +50% PRICES";
	return t >= kDuskBegins ? "SUNSET" : "";
}

// For a clock that came from a file or a switch
double valid_seconds(double seconds) {
	return std::isfinite(seconds) ? std::max(seconds, 0.0) : 0;
}

} // namespace

String &FarmSky::forced_weather() {
	static String &word = lasting<String>();
	return word;
}

const Array &FarmSky::season_names() {
	static const Array &names = lasting(Array::make(kSeasons[SPRING].name, kSeasons[SUMMER].name, kSeasons[AUTUMN].name, kSeasons[WINTER].name));
	return names;
}

void FarmSky::reset_statics() {
	start_clock = kUsualStart;
	season_override = -1;
	forced_weather() = String();
}

// --- Starting

void FarmSky::_ready() {
	Quorvel::slow_add(this);
}

void FarmSky::setup(World *p_world, const Ref<Environment> &p_env, DirectionalLight3D *p_sun) {
	world = p_world;
	env = p_env;
	sun = p_sun;
	lamp_glow.instantiate();
	lamp_glow->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	build_looks();

	set_clock(start_clock);
	night = is_night();
	set_season_clock(season_override >= 0 ? season_override * kSeason_s + 20 : season_t);
	set_weather(forced_weather());
	forced_weather() = String();
	apply_light();
}

Dictionary FarmSky::to_dict() const {
	return dictionary_of({ { "t", t }, { "season_t", season_t } });
}

void FarmSky::from_dict(const Dictionary &d) {
	if (d.has("t") && start_clock == kUsualStart) {
		set_clock(d["t"]);
		night = is_night();
		apply_light();
	}
	if (d.has("season_t") && season_override < 0)
		set_season_clock(d["season_t"]);
}

void FarmSky::set_clock(double seconds) {
	t = float(std::fmod(valid_seconds(seconds), double(kDay_s)));
	if (t >= kDay_s) // rounded up
		t = 0;
	night_amount = darkness_at(t);
}

// Without an announcement or a fade
void FarmSky::set_season_clock(double seconds) {
	season_t = valid_seconds(seconds);
	season = season_index();
	for (int i = 0; i < SEASON_COUNT; i++)
		season_w[i] = i == season;
}

// --- Questions

int FarmSky::season_index() const {
	return int(std::fmod(std::trunc(season_t / kSeason_s), double(SEASON_COUNT)));
}

bool FarmSky::is_night() const {
	return t >= kNightBegins && t < kNightEnds;
}

float FarmSky::crop_mult() const {
	return kSeasons[season_index()].crop_mult;
}

const char *FarmSky::weather_name() const {
	return kWeathers[int(weather)].name;
}

String FarmSky::status_text() const {
	const String phase = world && world->schedule ? world->schedule->phase_text() : String();
	PackedStringArray chips;
	for (const String &chip : { String(day_chip(t)), String(kWeathers[int(weather)].chip), phase })
		if (!chip.is_empty())
			chips.append(Lang::t(chip));
	String season_name = Lang::t(kSeasons[season_index()].name);
	return chips.is_empty() ? season_name : season_name + "\n" + String("\n").join(chips);
}

// --- Time passes

void FarmSky::_process(double delta) {
	const float dt = delta;
	step_day(dt);
	step_weather(dt);
	step_gold(dt);
	step_season(dt);
	apply_light();
	step_looks(dt);
}

void FarmSky::step_day(float dt) {
	set_clock(double(t) + dt);
	if (is_night() == night)
		return;
	night = !night;
	if (night) {
		announce("NIGHT MARKET! FEWER CUSTOMERS AND TRUCKS, +50% PRICES");
		Sfx::instance->play("dusk");
		return;
	}
	announce("GOOD MORNING!");
	if (!is_winter())
		Sfx::instance->play("rooster");
	if (world)
		world->mission_event("night", String(), 1);
}

void FarmSky::set_weather(const String &w) {
	for (const WeatherRow &row : kWeathers)
		if (const Weather next = Weather(&row - kWeathers); next != Weather::CLEAR && w == row.name)
			start_weather(next);
}

void FarmSky::start_weather(Weather next) {
	if (next == Weather::STORM && world && world->visiting) // a guest couldn't keep the gold
		next = Weather::RAIN;
	const WeatherRow &row = kWeathers[int(next)];
	weather = next;
	weather_left = UtilityFunctions::randf_range(row.least_s, row.most_s);
	bolt_left = 3;
	announce(row.news, next == Weather::STORM ? Hud::WARNING : Hud::INFO);
}

void FarmSky::step_weather(float dt) {
	flash = std::max(0.0f, flash - 5 * dt); // before lightning strikes again: a slow device's step is longer than a flash
	intensity = Math::move_toward(intensity, weather == Weather::CLEAR ? 0.0f : 1.0f, 0.25f * dt);
	if (weather == Weather::STORM && (bolt_left -= dt) <= 0) {
		bolt_left = UtilityFunctions::randf_range(6, 11);
		strike();
	}
	weather_left -= dt;
	if (weather_left <= 0)
		start_weather(next_weather());
}

FarmSky::Weather FarmSky::next_weather() const {
	if (weather != Weather::CLEAR)
		return Weather::CLEAR;
	if (is_winter())
		return Weather::SNOW;
	return UtilityFunctions::randf() < 0.35 ? Weather::STORM : Weather::RAIN;
}

void FarmSky::step_season(float dt) {
	season_t += dt;
	if (season_index() != season) {
		season = season_index();
		announce(kSeasons[season].news);
		Sfx::instance->play("season_" + String(kSeasons[season].name).to_lower());
		if (season == WINTER && is_wet())
			weather_left = 0; // winter has only snow
	}
	for (int i = 0; i < SEASON_COUNT; i++)
		season_w[i] = Math::move_toward(season_w[i], i == season ? 1.0f : 0.0f, dt / kSeasonFade_s);
	wet = std::clamp(wet + (is_wet() ? 0.125f * intensity * dt : -dt / 50), 0.0f, 1.0f);
}

void FarmSky::announce(const String &text, int kind) const {
	if (world && world->hud)
		world->hud->toast(text, kind);
}

} // namespace godot
