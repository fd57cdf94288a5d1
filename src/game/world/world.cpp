#include "game/world/world.h"

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/achievements.h"
#include "game/economy/boosts.h"
#include "game/economy/farm_album.h"
#include "game/economy/farm_bank.h"
#include "game/economy/farm_daily.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/farm_tips.h"
#include "game/economy/missions.h"
#include "game/economy/region_goals.h"
#include "game/friends/team_help.h"
#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/management/farm_advisor.h"
#include "game/management/farm_events.h"
#include "game/management/farm_schedule.h"
#include "game/management/farm_security.h"
#include "game/management/farm_services.h"
#include "game/management/farm_water.h"
#include "game/management/farm_wolves.h"
#include "game/models/models.h"
#include "game/people/player.h"
#include "game/profile/farm_inbox.h"
#include "game/profile/save.h"
#include "game/screens/bot_actions.h"
#include "game/screens/cinematic.h"
#include "game/sky/farm_sky.h"
#include "game/sky/fx_lod.h"
#include "game/stations/item.h"
#include "game/stations/item_batch.h"
#include "game/stations/truck_depot.h"
#include "game/world/launch.h"
#include "game/world/unlock_tile.h"
#include "game/world/world_own.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <cmath>

namespace godot {

void World::reset_statics() {
	launch = {};
	visited_peer = 0;
	staff_jobs().clear();
	flow().clear();
	forced_move.reset();
	price_factor = tips_factor = 1;
	night = false;
	Own::highest_tier = 0;
}

Vector3 World::house_pos() {
	return FarmData::house_pos();
}

Vector3 World::seat_offset() {
	return Vector3(0, 0, 4.15f);
}

const Dictionary &World::animal_titles() {
	return Good::animal_titles();
}

String World::good_title(const String &trade_key) {
	return Good::title(trade_key);
}

float World::farm_min_x() {
	return FarmData::farm_min_x();
}

float World::farm_max_x() {
	return FarmData::farm_max_x();
}

Array World::region_borders() {
	return FarmData::region_borders();
}

Color World::dirt_color() {
	return Models::dirt_color();
}

Ref<ShaderMaterial> World::ground_material(const Color &color, bool dirt) {
	return Models::ground_material(color, dirt);
}

Ref<ImageTexture> World::ground_noise() {
	return Models::ground_noise();
}

Ref<Mesh> World::tuft_mesh(const Color &color) {
	return Models::tuft_mesh(color);
}

World::World() : visiting(visited_peer != 0), own(std::make_unique<Own>(this)) {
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

// Only the frame of the farm: what stands on it comes with build_step().
void World::_ready() {
	const Dictionary farm = Save::instance->farm;
	own->fresh_farm = farm.is_empty();
	if (own->fresh_farm)
		Own::highest_tier = 0;
	set_process_mode(PROCESS_MODE_DISABLED);
	connect("go_reload", fn(this, [this] { close(); }));

	items_root = items_node = memnew(Node3D);
	items_node->set_name("Items");
	add_child(items_node);
	add_child(memnew(ItemBatch));

	FarmData::drop_extras();
	own->load_sites(farm);
	if (launch.max_farm && !visiting)
		_max_farm();
	const Array catalog = FarmData::catalog();
	for (int i = 0; i < catalog.size(); i++)
		entries_by_id[read_text(catalog[i], KEY("id"))] = catalog[i];

	_build_env();
	player = memnew(Player);
	player->set_position(Vector3(-2.5f, 0, 2.9f));
	add_child(player);
	_build_covers();
	build_house();
	_build_guide();
	own->add_camera();
	own->add_parts();
	_build_trade_box();
	building_world = this;
}

void World::Own::add_camera() {
	const Vector3 offset = camera_offset();
	world->camera = memnew(Camera3D);
	world->camera->set_near(0.5f);
	world->camera->set_far(140);
	world->add_child(world->camera);
	world->camera->set_position(offset);
	world->camera->set_rotation(Vector3(-std::atan2(offset.y, offset.z), 0, 0));
	world->camera->make_current();
	world->_fit_cam();
	world->get_viewport()->connect("size_changed", Callable(world, "_fit_cam"));
}

// A part knows the world, and some their saved record, before their own `_ready`.
template <class T>
T *World::Own::add_part(const char *record_key) {
	T *part = memnew(T);
	part->world = world;
	if constexpr (requires { part->load_from(Dictionary()); })
		if (record_key)
			part->load_from(read_dictionary(Save::instance->farm, record_key));
	world->add_child(part);
	return part;
}

void World::Own::add_parts() {
	world->hud = add_part<Hud>();
	world->hud->joystick->connect("tapped", Callable(world, "_on_tap"));
	world->hud->connect("home_pressed", fn(world, [this] {
		world->_save();
		world->emit_signal("go_menu");
	}));
	world->hud->connect("save_pressed", fn(world, [this] {
		world->_save();
		Save *profile = Save::instance;
		profile->unsaved_told = profile->unsaved;
		if (profile->unsaved)
			world->hud->toast_now(Save::kUnsavedText, Hud::BAD);
		else
			world->hud->toast("GAME SAVED!", Hud::GOOD);
	}));
	world->cinematic = add_part<Cinematic>();
	world->sky = memnew(FarmSky);
	world->add_child(world->sky);
	world->sky->setup(world, world->env, world->sun);

	world->boosts = add_part<Boosts>();
	world->achievements.instantiate();
	world->achievements->world = world;
	world->events = add_part<FarmEvents>();
	world->bank = add_part<FarmBank>();
	world->gifts = add_part<FarmGifts>();
	world->tips = add_part<FarmTips>();
	world->daily = add_part<FarmDaily>("daily");
	world->region_goals = add_part<RegionGoals>("rgoals");
	world->album = add_part<FarmAlbum>("album");
	world->services = add_part<FarmServices>();
	world->security = add_part<FarmSecurity>();
	world->add_child(memnew(FxLod));
	world->water = add_part<FarmWater>();
	world->wolves = add_part<FarmWolves>();
	if (!world->visiting)
		world->inbox = add_part<FarmInbox>();
	world->advisor = add_part<FarmAdvisor>();
	add_part<TeamHelp>();
	world->schedule = add_part<FarmSchedule>("sched");
	if (launch.bot_mode)
		add_part<BotActions>();
}

void World::_notification(int what) {
	switch (what) {
		case NOTIFICATION_EXIT_TREE:
		case NOTIFICATION_WM_CLOSE_REQUEST:
		case NOTIFICATION_APPLICATION_PAUSED:
		case NOTIFICATION_APPLICATION_FOCUS_OUT:
			_save();
			break;
		case NOTIFICATION_APPLICATION_RESUMED: // a phone may have kept the game in memory for hours
			if (!building && !closed && !visiting)
				_offline_check(Save::instance->farm);
			break;
		case NOTIFICATION_WM_GO_BACK_REQUEST:
			if (!building && !closed) // a card that can't be answered would leave the tree paused
				hud->go_back();
			break;
	}
}

void World::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_refresh_tiles"), &World::_refresh_tiles);
	ClassDB::bind_method(D_METHOD("_save"), &World::_save);
	ClassDB::bind_method(D_METHOD("save_now"), &World::save_now);
	ClassDB::bind_method(D_METHOD("_fit_cam"), &World::_fit_cam);
	ClassDB::bind_method(D_METHOD("_on_tap", "sp"), &World::_on_tap);
	ClassDB::bind_method(D_METHOD("_on_tile_done", "t"), &World::_on_tile_done);
	ClassDB::bind_method(D_METHOD("_on_rekeyed", "map"), &World::_on_rekeyed);
	ClassDB::bind_method(D_METHOD("start_tutorial"), &World::start_tutorial);
	ClassDB::bind_method(D_METHOD("leave_visit"), &World::leave_visit);
	ClassDB::bind_method(D_METHOD("_trade_friend"), &World::_trade_friend);
	ClassDB::bind_method(D_METHOD("pay", "amount", "to"), &World::pay);
	ClassDB::bind_method(D_METHOD("gain", "amount", "from"), &World::gain);
	ClassDB::bind_method(D_METHOD("mission_event", "type", "kind", "amount"), &World::mission_event);
	ClassDB::bind_method(D_METHOD("order_done", "dock", "mult", "reward"), &World::order_done);
	ClassDB::bind_method(D_METHOD("_collect", "b"), &World::_collect);
	ClassDB::bind_method(D_METHOD("collect_bill", "b"), &World::collect_bill);
	ClassDB::bind_method(D_METHOD("note_mood", "m", "src"), &World::note_mood);
	ClassDB::bind_method(D_METHOD("spend_quiet", "amount"), &World::spend_quiet);
	ClassDB::bind_method(D_METHOD("_burst", "pos", "c"), &World::_burst);
	ClassDB::bind_method(D_METHOD("_focus", "pos", "dur"), &World::_focus);

	for (const char *name : { "go_menu", "go_reload", "built", "go_home" })
		ADD_SIGNAL(MethodInfo(name));
	ADD_SIGNAL(MethodInfo("land_cinematic_done", PropertyInfo(Variant::STRING, "region")));
}

} // namespace godot
