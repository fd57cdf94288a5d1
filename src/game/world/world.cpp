#include "game/world/world.h"

#include "game/data/farm_data.h"
#include "game/economy/achievements.h"
#include "game/economy/missions.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/environment.hpp>

namespace godot {

World::Launch World::launch;

Dictionary &World::staff_jobs() {
	static Dictionary &jobs = lasting<Dictionary>();
	return jobs;
}

Dictionary &World::flow() {
	static Dictionary &counts = lasting<Dictionary>();
	return counts;
}

void World::count_flow(const String &key, int n) {
	Variant &count = flow()[key];
	count = as_int64(count) + n;
}

void World::reset_statics() {
	launch = {};
	visited_peer = 0;
	staff_jobs().clear();
	flow().clear();
	forced_move.reset();
	price_factor = tips_factor = 1;
	night = false;
	_forget_ground();
	_forget_unseen();
}

Vector3 World::camera_offset() {
	return Vector3(0, 11.5f, 9.6f);
}

Vector3 World::house_pos() {
	return Vector3(10, 0, -17);
}

Vector3 World::seat_offset() {
	return Vector3(0, 0, 4.15f);
}

const Dictionary &World::animal_titles() {
	static const Dictionary &titles = lasting(dictionary_of({
			{ "egg", "CHICKENS" }, { "milk", "COWS" }, { "fish", "FISH" }, { "calf", "CALVES" }, { "hen", "HENS" },
			{ "honey", "BEEHIVES" }, { "apple", "APPLE TREES" }, { "orange", "ORANGE TREES" }, { "wool", "SHEEP" },
			{ "bean", "COFFEE SHRUBS" },
	}));
	return titles;
}

float World::farm_min_x() {
	return read_number(FarmData::regions().front(), KEY("x")) - 12;
}

float World::farm_max_x() {
	return read_number(FarmData::regions().back(), KEY("x")) + 12;
}

Array World::region_borders() {
	const Array &regions = FarmData::regions();
	Array borders;
	for (int i = 1; i < regions.size(); i++) {
		const Dictionary left = regions[i - 1], right = regions[i];
		borders.push_back(Array::make((read_number(left, "x") + read_number(right, "x")) / 2, left["id"], right["id"]));
	}
	return borders;
}

World::World() : visiting(visited_peer != 0) {
	tools = dictionary_of({ { "stack", 0 }, { "shoes", 0 } });
	outfits.push_back("farmer");
}

// The next world may be there already.
World::~World() {
	if (items_root == items_node)
		items_root = nullptr;
	if (building_world == this)
		building_world = nullptr;
}

void World::_ready() {
}

void World::_notification(int what) {
}

void World::_bind_methods() {
	for (const char *name : { "go_menu", "go_reload", "built", "go_home" })
		ADD_SIGNAL(MethodInfo(name));
	ADD_SIGNAL(MethodInfo("land_cinematic_done", PropertyInfo(Variant::STRING, "region")));
}

} // namespace godot
