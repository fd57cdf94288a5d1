// A whole farm takes far longer to build than a frame, so the loading screen asks for it piece by piece.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/economy/farm_bank.h"
#include "game/economy/farm_daily.h"
#include "game/economy/missions.h"
#include "game/economy/region_goals.h"
#include "game/economy/rewards.h"
#include "game/economy/trader_market.h"
#include "game/hud/hud.h"
#include "game/management/farm_security.h"
#include "game/management/farm_water.h"
#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/people/pet.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/screens/cinematic.h"
#include "game/sky/farm_sky.h"
#include "game/stations/item.h"
#include "game/stations/money_stack.h"
#include "game/stations/producer.h"
#include "game/world/launch.h"
#include "game/world/world_own.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/time.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr uint64_t kStepBudget_us = 12000;
constexpr int kStarterFeed = 40;

constexpr const char *kCoffeeStarterIds[] = {
	"land_mill", "land_coffee", "bean_farm_a", "stall_bean", "bean_hauler", "bean_farm_b", "coffee_grinder", "grinder_feeder", "stall_coffee",
	"coffee_hauler", "ahwa", "ahwa_helper", "qahwagi", "worker_homes", "canteen", "svc_plumber_1", "svc_appliance_1",
};

// kind: how many lie in a stored farm's piles, or are carried
Dictionary goods_of(const Dictionary &farm) {
	const Dictionary state = read_dictionary(farm, "state");
	Dictionary goods;
	const Array piles = read_dictionary(state, "piles").values(), carried = read_array(state, "carry");
	for (int i = 0; i < piles.size(); i++) {
		const Dictionary pile = as_dictionary(piles[i]);
		const Array kinds = pile.keys();
		for (int k = 0; k < kinds.size(); k++)
			goods[kinds[k]] = read_int64(goods, kinds[k]) + read_int(pile, kinds[k], 0, 0);
	}
	for (int i = 0; i < carried.size(); i++)
		goods[carried[i]] = read_int64(goods, carried[i]) + 1;
	return goods;
}

} // namespace

bool World::build_step() {
	const uint64_t start_us = Time::get_singleton()->get_ticks_usec();
	switch (own->build.stage) {
		case Own::Stage::BEGIN:
			_begin_build();
			[[fallthrough]];
		case Own::Stage::LEVELS:
			own->build.stage = own->replay_levels(start_us) ? Own::Stage::STATE : Own::Stage::LEVELS;
			return false;
		case Own::Stage::STATE:
			load_state();
			own->build.stage = Own::Stage::SYSTEMS;
			return false;
		case Own::Stage::SYSTEMS:
			load_systems(Save::instance->farm);
			own->build.stage = Own::Stage::GOODS; // a frame later, when the horse has its cart
			return false;
		case Own::Stage::GOODS:
			restore_state(read_dictionary(Save::instance->farm, "state"));
			own->build.goods_read = goods_of(Save::instance->farm);
			own->build.stage = Own::Stage::FINISH;
			return false;
		case Own::Stage::FINISH:
			break;
	}
	_finish_ready();
	building_world = nullptr;
	hud->set_process_mode(PROCESS_MODE_ALWAYS);
	set_process_mode(PROCESS_MODE_PAUSABLE); // its parent runs on in a pause
	emit_signal("built");
	return true;
}

float World::build_progress() const {
	return own->build.queue.is_empty() ? 0 : 0.92f * own->build.entry / own->build.queue.size();
}

void World::_begin_build() {
	const Dictionary farm = Save::instance->farm;
	earn_rate = read_number(farm, "earn_rate", 0, 0, kMostEarnedASecond);
	earn_slow = read_number(farm, "earn_slow", earn_rate, 0, kMostEarnedASecond);
	open_region("eggs", true);
	open_region("service", true);
	staff_jobs() = read_counts(farm, "staff", INT32_MAX);
	own->build.saved_levels = read_counts(farm, "levels", INT32_MAX);
	own->build.saved_levels.merge(read_counts(farm, "other_levels", INT32_MAX)); // which a version without these entries has kept
	own->build.queue = FarmData::catalog().duplicate();
}

// Every level from the first, as they were bought. True when all are applied, false when the time is up.
bool World::Own::replay_levels(uint64_t since_us) {
	for (; build.entry < build.queue.size(); build.entry++, build.level = 0) {
		const Entry entry = build.queue[build.entry];
		const int target = read_int(build.saved_levels, entry.id(), 0, 0, int(entry.costs().size()));
		while (build.level < target) {
			world->apply_level(entry, ++build.level, true);
			if (Time::get_singleton()->get_ticks_usec() - since_us > kStepBudget_us)
				return false;
		}
	}
	return true;
}

void World::load_state() {
	_auto_build_free();
	if (std::exchange(launch.coffee, false)) {
		for (const char *id : kCoffeeStarterIds)
			if (entries_by_id.has(id) && level_of(id) == 0)
				apply_level(entries_by_id[id], 1, true);
		_auto_build_free();
	}
	own->load_own_keys(Save::instance->farm);
	own->grant_cheapest(std::exchange(launch.stage, 0));
	if (launch.money >= 0 && !visiting)
		money = std::exchange(launch.money, -1);
}

void World::Own::grant_cheapest(int count) {
	const Array catalog = FarmData::catalog();
	for (; count > 0; count--) {
		const int level = world->farm_level();
		Dictionary cheapest;
		int64_t lowest = INT64_MAX;
		for (int i = 0; i < catalog.size(); i++) {
			const int64_t cost = world->next_cost(catalog[i]);
			if (cost > 0 && cost < lowest && is_offered_at(catalog[i], level)) {
				cheapest = catalog[i];
				lowest = cost;
			}
		}
		if (cheapest.is_empty())
			return;
		world->apply_level(cheapest, world->level_of(cheapest["id"]) + 1, true);
		world->_auto_build_free();
	}
}

void World::give_starter_feed(Producer *producer) {
	PileCore *trough = producer->trough;
	if (!trough || own->feed_given.has(producer->id))
		return;
	own->feed_given[producer->id] = true;
	Item::fill(trough, producer->feed_kind(), kStarterFeed);
}

void World::_finish_ready() {
	// The first save replaces this farm with one that lacks the friends' deliveries and has the current time.
	const Dictionary stored = Save::instance->farm;
	own->catch_up(stored);

	own->feed_given = read_dictionary(read_dictionary(stored, "state"), "feed_given").duplicate();
	for (Producer *producer : producers)
		give_starter_feed(producer);
	bank->load_from(read_dictionary(stored, "bank"));
	market = memnew(TraderMarket);
	market->world = this;
	add_child(market);
	hud->show_market(market);
	hud->show_bank(bank);
	hud->add_minimap(this);
	hud->add_side_buttons(this);
	hud->set_gold_eggs(visiting ? read_int(Save::instance->farm_state(), "gold_eggs") : gold_eggs, false); // the player's own, like the money

	building = false;
	_tune_stations();
	_refresh_tiles();
	_update_progress();
	missions->ensure();
	daily->replace_lost_tasks();
	region_goals->attach(stored.has("rgoals"));
	hud->set_tasks(missions->missions);
	player->money_stack->set_amount(money);
	water->line_up();
	own->place_farmer();
	if (!FarmSky::rehearsed)
		sky->rehearse();

	Net::instance->connect("rekeyed", Callable(this, "_on_rekeyed"));
	if (visiting)
		own->greet_visitor();
	else
		own->come_home(stored);
	Net::instance->set_world(this);
}

// The session goes on while a farm is built, and books its trades on the stored one, maybe after that part was read.
void World::Own::catch_up(const Dictionary &stored) {
	world->money += money_of(stored) - build.money_read;

	const Dictionary stored_levels = read_dictionary(stored, "levels"), stored_paid = read_dictionary(stored, "paid");
	for (Producer *house : world->producers) {
		if (!stored_paid.has(house->id))
			world->paid.erase(house->id); // it was paid back, with the money above
		if (const int level = read_int(stored_levels, house->id, 0, 0); level >= 1 && level != read_int(build.saved_levels, house->id)) {
			world->levels[house->id] = std::min(level, world->max_level(house->id));
			house->set_level(world->level_of(house->id));
		}
	}

	const Dictionary goods = goods_of(stored);
	const Array kinds = build.goods_read.keys();
	for (int i = 0; i < kinds.size(); i++)
		if (const int sold = as_int(read_int64(build.goods_read, kinds[i]) - read_int64(goods, kinds[i])); sold > 0)
			world->trade_take(kinds[i], sold);
}

// Also places the camera and the pets
void World::Own::place_farmer() {
	Vector3 at = world->player->get_position();
	at.x = launch.at_x.value_or(at.x);
	at.z = launch.at_z.value_or(at.z);
	if (launch.hide_player) {
		world->fixed_cam_at = at;
		at.z = 40;
		world->player->hide(); // his land ends before that, in sight
	}
	world->player->stand_at(at);

	world->cam_at = world->player->get_position();
	world->zoom = zoom_presets[zoom_preset()];
	world->apply_zoom();
	place_camera();
	Pet::place_all(*world);
}

void World::Own::greet_visitor() {
	world->visit_setup();
	const Callable follow = fn_call(world, [this](const Variant **arguments, int count) {
		const bool on = count > 0 && as_flag(*arguments[0]);
		if (on && !launch.test_visit)
			world->security->ask_follow(visited_peer);
		else
			world->set_following(on);
		return Variant();
	});
	world->hud->show_visit(Net::instance->name_of(visited_peer), Callable(world, "leave_visit"), follow, Callable(world, "_trade_friend"));
}

void World::Own::come_home(const Dictionary &stored) {
	const bool refunded = world->_refund_escrow(stored.get("escrow", Variant()));
	if (world->apply_trade_in(stored.get("trade_in", Variant())) || refunded)
		world->_save();
	if (fresh_farm)
		tut = "pending";
	world->cinematic->intro(fresh_farm);
	if (std::exchange(launch.tutorial, false) || (tut == "pending" && !launch.bot_mode))
		world->_after_cine(0.6f, Callable(world, "start_tutorial"));
	world->_offline_check(stored);
	world->shared_map = memnew(SharedMap);
	world->shared_map->world = world;
	world->add_child(world->shared_map);
	step_beside_guests();
}

} // namespace godot
