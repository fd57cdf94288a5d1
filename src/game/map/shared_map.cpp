#include "game/map/shared_map.h"

#include "game/data/farm_data.h"
#include "game/world/world.h"
#include "support/not_built.h"
#include "support/lasting.h"
#include "support/records.h"

namespace godot {

namespace {

struct MapTheme {
	const char *id, *title, *blurb;
	float night_tint[3]; // of what glows
};
constexpr MapTheme kThemes[] = {
	{ "mountains", "MOUNTAINS",    "ROCKS, CLIFFS AND A WATERFALL",                            { 1, 1, 1 } },
	{ "desert",    "DESERT",       "SAND DUNES, PALMS AND CAMELS",                             { 1, 1, 1 } },
	{ "city",      "CITY STREETS", "STREETS, BUILDINGS AND STREET LAMPS",                      { 1.25f, 1.27f, 1.4f } },
	{ "volcano",   "VOLCANO",      "BLACK ROCK, A SMOKING VOLCANO, LAVA THAT GLOWS AT NIGHT",  { 1.2f, 2.1f, 2.7f } },
};

Dictionary by_theme(const char *MapTheme::*column) {
	Dictionary texts;
	for (const MapTheme &row : kThemes)
		texts[row.id] = row.*column;
	return texts;
}

} // namespace

float SharedMap::zoom_floor() {
	return MAX(1.0f, World::launch.zoom);
}

NOT_BUILT bool SharedMap::is_on() { return false; }
NOT_BUILT Dictionary SharedMap::slots() { return Dictionary(); }
NOT_BUILT int SharedMap::slot_of(int member) { return -1; }
NOT_BUILT int SharedMap::my_slot() { return 0; }
NOT_BUILT Vector3 SharedMap::plot_offset(int member) { return Vector3(); }
NOT_BUILT Dictionary SharedMap::plot_summary(const World *farm) { return dictionary_of({ { "r", "" }, { "b", Dictionary() }, { "x", "" }, { "m", "" } }); }
NOT_BUILT float SharedMap::ship_duration(int from_slot, int to_slot) { return 12; }
NOT_BUILT void SharedMap::_ready() {}
NOT_BUILT void SharedMap::_process(double delta) {}

const Array &SharedMap::themes() {
	static const Array &ids = lasting(theme_titles().keys());
	return ids;
}

const Dictionary &SharedMap::theme_titles() {
	static const Dictionary &titles = lasting(by_theme(&MapTheme::title));
	return titles;
}

const Dictionary &SharedMap::theme_blurbs() {
	static const Dictionary &blurbs = lasting(by_theme(&MapTheme::blurb));
	return blurbs;
}

String &SharedMap::forced_theme() {
	static String &theme = lasting<String>();
	return theme;
}

void SharedMap::reset_statics() {
	test_members = 0;
	test_truck = false;
	forced_theme() = String();
}

} // namespace godot
