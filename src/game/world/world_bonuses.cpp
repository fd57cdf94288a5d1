// What makes the whole farm faster, richer or more patient: outfit, boosts, tools, charm, clock and weather.

#include "game/world/world_own.h"

#include "cores/farm_fields.h"
#include "cores/farm_shop.h"
#include "game/economy/achievements.h"
#include "game/economy/boosts.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/management/farm_advisor.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/sky/farm_sky.h"
#include "game/stations/cash_tile.h"
#include "game/stations/truck_depot.h"
#include "game/world/launch.h"
#include "game/world/wardrobe.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr float kEarnWindow_s = 60, kAchievementsEvery_s = 3;

float when(bool on, float factor) {
	return on ? factor : 1;
}

} // namespace

void World::apply_bonuses() {
	const Dictionary bonus = read_dictionary(read_dictionary(Wardrobe::outfits(), outfit), "bonus");
	const auto runs = [this](const char *boost) { return boosts->is_active(boost); };
	player->speed_factor = float(1 + read_number(bonus, "speed")) * when(runs("turbo"), 1.5f);
	own->outfit_cash = float(1 + read_number(bonus, "cash"));
	cash_mult = own->outfit_cash * when(runs("cash"), 2);
	animals_mult = when(runs("animals"), 2);
	MachineCore::set_boost(when(runs("machines"), 2));
	WalkerCore::set_boost(when(runs("staff"), 1.5f));
	tips_factor = when(runs("tips"), 1.5f);
	own->running = { .crowd = runs("crowd"), .calm = runs("calm"), .crops = runs("crops"), .magnet = runs("magnet") };

	const int cap = read_int(bonus, "cap") + (runs("bag") ? 12 : 0);
	player->stack->capacity += cap - own->cap_bonus; // upgrades and tools have their share in it too
	own->cap_bonus = cap;
	player->wear_boosts(boosts->active_kinds());
}

void World::add_tool(const String &name) {
	tools[name] = read_int(tools, name) + 1;
	tool_effect(name);
	_save();
}

void World::tool_effect(const String &name) {
	if (name == "stack")
		player->stack->capacity += 6;
	else if (name == "shoes")
		player->speed *= 1.08f;
}

void World::on_achievement() {
	hud->request_refresh();
	save_soon();
}

void World::_tick_globals(float dt) {
	night = sky->is_night();
	price_factor = (1 + 0.004f * decor_charm) * when(night, 1.5f);
	CounterCore::set_spawn_mult(when(night, 2) * when(own->running.crowd, 0.5f)); // factor on the wait for the next customer
	CounterCore::serving = when(own->running.crowd, 2); // or a full stall wouldn't sell more to them
	CustomerBrain::set_patience((1 + decor_charm / 100.0f) * when(own->running.calm, 2));
	FieldCore::set_weather_mult(sky->crop_mult() * when(sky->is_wet(), 2) * when(own->running.crops, 2));

	if ((own->earn_t += dt) >= kEarnWindow_s) {
		own->update_earn_rates();
		if (launch.bot_mode)
			own->print_bot_report();
	}
	if ((own->ach_t -= dt) <= 0 && !visiting) {
		own->ach_t = kAchievementsEvery_s;
		own->post_achievements();
	}
}

// From what the stations took in, whenever the farmer collects it
void World::Own::update_earn_rates() {
	int64_t takings = 0;
	for (int i = 0; i < world->cash_tiles.size(); i++)
		if (CashTile *tile = live_in<CashTile>(world->cash_tiles[i]))
			takings += std::exchange(tile->takings, 0);
	const double rate = std::min(double(takings) * outfit_cash / earn_t, kMostEarnedASecond);
	world->earn_rate = world->earn_rate <= 0 ? rate : world->earn_rate + 0.3 * (rate - world->earn_rate);
	world->earn_slow = world->earn_slow <= 0 ? world->earn_rate : world->earn_slow + 0.05 * (rate - world->earn_slow);
	earn_t = 0;
}

void World::Own::post_achievements() {
	int stars = 0;
	for (const TruckDepot *dock : world->docks)
		stars += dock->stars;
	world->achievements->raise_to(WORD("regions"), world->open_regions.size());
	world->achievements->raise_to(WORD("farm"), world->built_percent);
	world->achievements->raise_to(WORD("stars"), stars);
	world->achievements->raise_to(WORD("outfit"), world->outfits.size());
}

void World::Own::print_bot_report() {
	UtilityFunctions::print("KESTOVA money sales=", world->earned_sales, " missions=", world->earned_missions, " other=", world->earned_other);
	UtilityFunctions::print("KESTOVA rpt money=", world->money, " rate=", world->earn_rate, " lands=", world->open_regions.size(), " built=", world->stations.size(), " staff=", world->entries_by_id.size(),
			" slow50=", perf.hitches, " worst=", perf.worst_gap_ms, " next=", read_text(world->advice_rows(), "text").replace("\n", " "));
	perf.hitches = 0;
	perf.worst_gap_ms = 0;
	for (const Alert &alert : world->advisor->alerts) {
		PackedStringArray texts;
		for (const AlertFix &fix : alert.fixes)
			texts.append(fix.text);
		UtilityFunctions::print("KESTOVA alert ", alert.title, " => ", String(" / ").join(texts));
	}
}

} // namespace godot
