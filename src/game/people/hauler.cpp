#include "game/people/hauler.h"

#include "game/data/farm_data.h"
#include "game/people/player.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/color.h"
#include "support/records.h"

namespace godot {

namespace {

struct Role {
	const char *name;
	const char *shirt, *pants, *overalls, *style;
	const char *headwear, *headwear_color;
};
constexpr Role kFeed    = { "feed",    "7cb342", "5d4037", "33691e", "short", "hat", "f9d77e" };
constexpr Role kMachine = { "machine", "eceff1", "37474f", "546e7a", "cap",   "cap", "8e24aa" };
constexpr Role kLoader  = { "loader",  "1e88e5", "263238", "0d47a1", "cap",   "cap", "e53935" };
constexpr Role kSeller  = { "seller",  "ff9800", "455a64", "ff6f00", "cap",   "cap", "ffd54f" };

const Role &role_for(const String &target) {
	if (target == "@feed")
		return kFeed;
	if (target.begins_with("truck") || target.begins_with("dock_"))
		return kLoader;
	return target.begins_with("stall") ? kSeller : kMachine;
}

} // namespace

String Hauler::role_of(const String &target) {
	return role_for(target).name;
}

Dictionary Hauler::look_for(const String &target) {
	const Role &role = role_for(target);
	return dictionary_of({ { "shirt", Color::html(role.shirt) }, { "pants", Color::html(role.pants) }, { "overalls", Color::html(role.overalls) },
			{ "style", role.style }, { role.headwear, Color::html(role.headwear_color) }, { "hair", "3e2723"_c } });
}

void Hauler::_ready() {
	Dictionary look = look_for(target);
	look["skin"] = any_staff_skin();
	build(look);
	make_staff(3.3f, 5);

	if (world) {
		mind->set_zones(world->zones);
		mind->buildings = &world->player->blockers;
	}
	mind->set_kinds(kinds);
	mind->set_dst_group(target);
	mind->sfx = Sfx::instance;
	mind->trough_half = 20;
	HaulerBrain::set_road_z(FarmData::kRoadZ);
	set_position(mind->take_spot(get_position())); // several may be hired at one place
	set_brain(mind);
}

} // namespace godot
