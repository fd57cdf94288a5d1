// The launch switches that the scene root reads. Others read their own from the same list.

#include "game/screens/main.h"

#include "game/economy/farm_bank.h"
#include "game/hud/hud.h"
#include "game/management/farm_schedule.h"
#include "game/map/shared_map.h"
#include "game/models/models.h"
#include "game/profile/save.h"
#include "game/screens/bench.h"
#include "game/sky/auto_quality.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/world/launch.h"
#include "support/files.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/class_db_singleton.hpp>
#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

namespace {

constexpr int kTestPeer = 2;

int whole(const String &value) {
	return as_int(value.to_int());
}

// The number of "--walk=2.5", given what follows "--walk"
float number_after_equals(const String &rest, float fallback) {
	const int64_t at = rest.find("=");
	return at < 0 ? fallback : float(rest.substr(at + 1).to_float());
}

String without_case(const String &class_name) {
	return class_name.to_lower().replace("_", "");
}

} // namespace

struct Main::Switch {
	enum Match { EXACT, PREFIX };
	const char *name;
	Match match;
	void (*take)(Main &main, const String &value); // what follows the name
};

#define DOES(...) [](Main &main, const String &value) { __VA_ARGS__; }

// For each word the first row that matches counts.
// clang-format off
const Main::Switch Main::kSwitches[] = {
	{ "--play",       Switch::EXACT,  DOES(main.start_at_once = true) },
	{ "--level=",     Switch::PREFIX, DOES(main.start_at_once = true) },
	{ "--fresh",      Switch::EXACT,  DOES(Save::instance->farm = Dictionary()) },
	{ "--maxfarm",    Switch::EXACT,  DOES(launch.max_farm = true, Save::instance->farm["money"] = int64_t(3000000000)) },
	{ "--hideplayer", Switch::EXACT,  DOES(launch.hide_player = true) },
	{ "--nohud",      Switch::EXACT,  DOES(main.arg_nohud = true) },
	{ "--atz=",       Switch::PREFIX, DOES(launch.at_z = value.to_float()) },
	{ "--at=",        Switch::PREFIX, DOES(launch.at_x = value.to_float()) },
	{ "--allcash",    Switch::PREFIX, DOES(main.arg_allcash = true, main.arg_allcash_at = number_after_equals(value, 14)) },
	{ "--stage=",     Switch::PREFIX, DOES(launch.stage = whole(value)) },
	{ "--zoom=",      Switch::PREFIX, DOES(launch.zoom = value.to_float()) },
	{ "--autoplay",   Switch::EXACT,  DOES(launch.bot_mode = true) },
	{ "--shots=",     Switch::PREFIX, DOES(main.shots.folder = value) },
	{ "--shotsize=",  Switch::PREFIX, DOES(main._set_shot_size(value)) },
	{ "--every=",     Switch::PREFIX, DOES(main.shots.every_s = value.to_float()) },
	{ "--timescale=", Switch::PREFIX, DOES(Engine::get_singleton()->set_time_scale(value.to_float())) },
	{ "--pause",      Switch::EXACT,  DOES(main.arg_pause = true) },
	{ "--night",      Switch::EXACT,  DOES(FarmSky::start_clock = 380) },
	{ "--hour=",      Switch::PREFIX, DOES(FarmSky::start_clock = FarmSchedule::hour_to_clock(value.to_float())) },
	{ "--coffee",     Switch::EXACT,  DOES(launch.coffee = true) },
	{ "--whistle",    Switch::EXACT,  DOES(FarmSky::start_clock = 149) }, // just before lunch
	{ "--season=",    Switch::PREFIX, DOES(FarmSky::season_override = FarmSky::season_names().find(value.to_upper())) },
	{ "--weather=",   Switch::PREFIX, DOES(FarmSky::forced_weather() = value) },
	{ "--away=",      Switch::PREFIX, DOES(launch.away_s = whole(value)) },
	{ "--tut",        Switch::EXACT,  DOES(launch.tutorial = true) },
	{ "--panel=",     Switch::PREFIX, DOES(main.arg_panel = value) },
	{ "--perktest",   Switch::EXACT,  DOES(main.arg_perktest = true) },
	{ "--market",     Switch::EXACT,  DOES(main.arg_market = true) },
	{ "--tab=",       Switch::PREFIX, DOES(Hud::start_tab() = value) },
	{ "--btest=",     Switch::PREFIX, DOES(main.arg_btest = value) },
	{ "--mtest",      Switch::EXACT,  DOES(main.arg_mtest = true) },
	{ "--bankday=",   Switch::PREFIX, DOES(if (value.to_float() > 0) FarmBank::day_len = value.to_float()) },
	{ "--horse=",     Switch::PREFIX, DOES(main._set_horse(value)) },
	{ "--fill=",      Switch::PREFIX, DOES(main.arg_fill = whole(value)) },
	{ "--pet=",       Switch::PREFIX, DOES(main.arg_pets = value) },
	{ "--walk",       Switch::PREFIX, DOES(main.arg_walk = number_after_equals(value, 1)) },
	{ "--money=",     Switch::PREFIX, DOES(launch.money = value.to_int()) },
	{ "--noproc=",    Switch::PREFIX, DOES(main._set_no_process(value)) },
	{ "--sfxlog",     Switch::EXACT,  DOES(Sfx::instance->_stats_on = true) },
	{ "--fakemap=",   Switch::PREFIX, DOES(SharedMap::test_members = CLAMP(whole(value), 0, 3)) },
	{ "--maptheme=",  Switch::PREFIX, DOES(SharedMap::forced_theme() = value) },
	{ "--faketrade",  Switch::EXACT,  DOES(SharedMap::test_truck = true) },
	{ "--visitsave=", Switch::PREFIX, DOES(main._test_visit(value)) },
	{ "--labelscan",  Switch::EXACT,  DOES(after(&main, 25, [&main] { main._labelscan(); })) },
	{ "--moves",      Switch::EXACT,  DOES(after(&main, 25, [&main] { main._moves(); })) },
	{ "--tris",       Switch::EXACT,  DOES(after(&main, 55, [&main] { main._tris(); })) },
	{ "--census",     Switch::EXACT,  DOES(after(&main, 30, [&main] { main._census(); })) },
	{ "--perfx=",     Switch::PREFIX, DOES(after(&main, 45, [&main, value] { main._perfx(value.split(",")); })) },
	{ "--scale3d=",   Switch::PREFIX, DOES(main._set_3d_scale(value.to_float())) },
	{ "--novsync",    Switch::EXACT,  DOES(DisplayServer::get_singleton()->window_set_vsync_mode(DisplayServer::VSYNC_DISABLED)) },
	{ "--dumpprims",  Switch::EXACT,  DOES(after(&main, 40, Models::dump_prims)) },
	{ "--autoq",      Switch::EXACT,  DOES(AutoQuality::forced = true) },
	{ "--quality=",   Switch::PREFIX, DOES(Save::instance->quality = CLAMP(whole(value), 0, 3), AutoQuality::fixed = true) },
	{ "--bench",      Switch::EXACT,  DOES(fn(&main, [&main] { main.get_tree()->get_root()->add_child(memnew(Bench)); }).call_deferred()) },
};
// clang-format on

#undef DOES

void Main::_read_switches() {
	const Switches given = Save::switches();
	if (!given.is_empty() && !given.has("--sound")) // a run with switches is a developer's, who wants quiet
		Sfx::instance->mute_all();
	for (const String &word : given.words)
		for (const Switch &row : kSwitches) {
			const std::optional<String> value = Switches::value_in(word, row.name);
			if (!value || (row.match == Switch::EXACT && !value->is_empty()))
				continue;
			row.take(*this, *value);
			break;
		}
}

void Main::_set_shot_size(const String &size) {
	const PackedStringArray sides = size.split("x");
	if (sides.size() >= 2 && whole(sides[0]) > 0 && whole(sides[1]) > 0)
		shots.size = Vector2i(whole(sides[0]), whole(sides[1]));
}

void Main::_set_horse(const String &levels) {
	const PackedStringArray parts = levels.split(",");
	arg_horse_lv = parts.is_empty() ? 0 : whole(parts[0]);
	arg_cart_lv = parts.size() > 1 ? whole(parts[1]) : 0;
}

void Main::_set_3d_scale(float scale) {
	get_tree()->get_root()->set_scaling_3d_scale(scale);
	fn(this, [this, scale] {
		if (shots.viewport) // made after the switches are read
			shots.viewport->set_scaling_3d_scale(scale);
	}).call_deferred();
}

void Main::_set_no_process(const String &classes) {
	no_process = without_case(classes).split(",");
	const Callable filter = callable_mp(this, &Main::_noproc_node);
	if (!get_tree()->is_connected("node_added", filter))
		get_tree()->connect("node_added", filter);
}

void Main::_noproc_node(Node *n) {
	const String name = n->get_class();
	if (!no_process.has(without_case(name)) || ClassDBSingleton::get_singleton()->class_get_api_type(name) != ClassDBSingleton::API_EXTENSION)
		return;
	n->call_deferred("set_process", false);
	n->call_deferred("set_physics_process", false);
}

// A farm from another save file is visited as if it were a friend's.
void Main::_test_visit(const String &save_name) {
	launch.test_visit = true;
	Dictionary file;
	if (!("save_" + save_name).is_valid_filename() || !read_json_file(vformat("user://save_%s.json", save_name), file))
		return;
	const Array farms = read_array(file, "farms");
	if (farms.is_empty())
		return;
	const Dictionary farm = read_dictionary(as_dictionary(farms[read_int(file, "active", 0, 0, int(farms.size()) - 1)]), "farm");
	after(this, 3, [this, farm] { _visit(kTestPeer, farm); });
}

} // namespace godot
