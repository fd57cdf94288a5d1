// Buying without walking there, and the one thing that the farm suggests to do next.

#include "game/world/world_own.h"

#include "game/data/entry.h"
#include "game/data/regions.h"
#include "game/economy/farm_bank.h"
#include "game/economy/trader_market.h"
#include "game/hud/lang.h"
#include "game/management/farm_advisor.h"
#include "game/management/farm_services.h"
#include "game/people/player.h"
#include "game/world/unlock_tile.h"
#include "support/clock.h"
#include "support/maths.h"
#include "support/money_text.h"
#include "support/records.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr const char *kStaffKinds[] = { "hauler", "workers", "crew", "guards", "waterman", "waiter", "carrier" };
constexpr double kFixTakesEffect_s = 120;
constexpr double kPatience_s = 300; // of saving for one purchase
constexpr float kAtTile = 1.5f, kThere = 3; // metres; no advice leads to where the farmer stands already

bool hires_staff(const UnlockTile *tile) {
	const String kind = tile->entry().kind();
	return std::ranges::any_of(kStaffKinds, [&](const char *staff) { return kind == staff; });
}

// The marks round the price keep it reading from left to right in Arabic.
String with_price(String text, int64_t price) {
	return text + "   " + String::chr(0x2066) + "$" + money_text(price) + String::chr(0x2069);
}

String advice_text(const UnlockTile *tile) {
	PackedStringArray lines = tile->title.split("\n");
	for (int i = 0; i < lines.size(); i++)
		lines.set(i, Lang::t(lines[i]));
	return with_price(String(" ").join(lines) + " - " + Lang::t(Region::all()[Region::nearest(tile->get_position().x)].label), tile->remaining());
}

} // namespace

String World::hire_tile_at(const Vector3 &point) {
	for (const UnlockTile *tile : own->all_tiles())
		if (!tile->done && ground_distance(tile->get_position(), point) <= kAtTile && hires_staff(tile))
			return tile->entry().id();
	return String();
}

String World::buy_tile(const String &id) {
	UnlockTile *tile = tile_of(id);
	if (!tile || tile->done)
		return "NOT AVAILABLE";
	if (money < tile->remaining())
		return Own::kTooPoor;
	pay(tile->remaining(), tile->get_position() + Vector3(0, 0.1f, 0));
	tile->paid = tile->price;
	tile->complete();
	return String();
}

// When all posts of the security office are taken there is no tile, but guards can still be hired.
String World::hire_guard() {
	if (tile_of("guards"))
		return buy_tile("guards");
	const Entry entry = Entry::of("guards");
	const int64_t price = next_cost(entry);
	if (price <= 0 || !is_offered(entry))
		return "NOT AVAILABLE";
	if (money < price)
		return Own::kTooPoor;
	pay(price, player->get_global_position());
	apply_level(entry, level_of("guards") + 1, false);
	_tune_stations();
	mission_event("upgrade", "", 1);
	_update_progress();
	_refresh_tiles(); // land may be for sale again
	_save();
	return String();
}

void World::add_helper(const String &role) {
	own->add_extra(dictionary_of({ { "type", "helper" }, { "of", role }, { "n", next_extra_n() } }));
}

bool World::fixed_recently(const String &id) const {
	return recent_fixes.has(id) && clock_s() - read_number(recent_fixes, id) < kFixTakesEffect_s;
}

Dictionary World::advice_rows() {
	if (visiting)
		return Dictionary();
	const Dictionary way_home = own->is_apart(house_pos()) ? dictionary_of({ { "text", Lang::t("BACK HOME") }, { "region", "eggs" } }) : Dictionary(); // where he can't walk home
	if (tutorial)
		return way_home;
	if (const String call = bank->call_to_pay(); !call.is_empty())
		return dictionary_of({ { "text", with_price(Lang::t(call), bank->overdue()) }, { "bank", true } });
	if (const Dictionary urgent = own->advice_of_alerts(); !urgent.is_empty())
		return urgent;

	const UnlockTile *tile = next_buy_tile();
	if (!tile)
		tile = own->next_goal();
	const bool saving = tile && tile->remaining() > own->money_to_spend();
	if (!tile || saving)
		if (const Dictionary advice = own->advice_for_next_land(tile); !advice.is_empty())
			return advice;
	if ((!tile || saving) && !way_home.is_empty()) // money is earned there
		return way_home;
	if (!tile || (saving && bank->has_loan()) || (!own->step_lock && ground_distance(tile->get_position(), player->get_position()) <= kThere))
		return Dictionary();
	return dictionary_of({ { "saving", saving }, { "text", advice_text(tile) }, { "at", tile->get_position() } });
}

// The cheapest that there isn't enough money for yet. Land for more buildings is held back while there are free sites, but
// not for something dearer that takes long to save for.
const UnlockTile *World::Own::next_goal() {
	const UnlockTile *goal = nullptr, *held_land = nullptr;
	for (const UnlockTile *tile : all_tiles()) {
		if (tile->done || waits_for_helper(tile))
			continue;
		const bool held = world->hold_ext_land(tile);
		const UnlockTile *&cheapest = held ? held_land : goal;
		if ((held || tile->remaining() > money_to_spend()) && (!cheapest || tile->remaining() < cheapest->remaining()))
			cheapest = tile;
	}
	return held_land && (!goal || (is_far_off(goal) && held_land->remaining() < goal->remaining())) ? held_land : goal;
}

// Everything that the farm builds or hires at the market brings it nearer to the level that its next land waits for. That is the
// way on when no tile is left, or when the next one takes long to save for and there is a site to build on at once.
Dictionary World::Own::advice_for_next_land(const UnlockTile *goal) {
	const std::optional<LandToCome> land = world->land_to_come();
	const bool builds = world->has_free_site();
	if (!land || (goal && !(builds && is_far_off(goal) && can_build_at_market())))
		return Dictionary();
	const String text = Lang::t(vformat("%s AT LEVEL %d - BUILD OR HIRE MORE", land->title, land->level));
	return dictionary_of({ { "text", text }, { "at", world->player->get_position() }, { "market", builds ? "BUILD" : "MORE" } });
}

bool World::Own::is_far_off(const UnlockTile *goal) const {
	return double(goal->remaining() - money_to_spend()) > world->earn_slow * kPatience_s;
}

bool World::Own::can_build_at_market() const {
	const Array kinds = world->market->extra_kinds();
	for (int i = 0; i < kinds.size(); i++)
		if (world->market->extra_price(kinds[i]) <= money_to_spend())
			return true;
	return false;
}

// The first that can be done at once, with what the bank leaves of the money
Dictionary World::Own::advice_of_alerts() {
	const Vector3 here = world->player->get_position();
	const int64_t budget = money_to_spend();
	const auto affordable_at = [&](const Vector3 &place) -> const UnlockTile * {
		for (const UnlockTile *tile : all_tiles())
			if (!tile->done && tile->remaining() <= budget && ground_distance(tile->get_position(), place) <= kAtTile)
				return tile;
		return nullptr;
	};
	for (const Alert &alert : world->advisor->alerts) {
		if (alert.fixes.empty() || world->advisor->is_outdated(alert))
			continue;
		const AlertFix &fix = alert.fixes.front();
		const String text = Lang::t(fix.in_short.is_empty() ? fix.text : fix.in_short);
		if (fix.action == AlertFix::HIRE && !world->fixed_recently(fix.what) && fix.price <= budget)
			return dictionary_of({ { "text", with_price(text, fix.price) }, { "at", here }, { "hire", fix.what }, { "price", fix.price } });
		if (fix.action == AlertFix::MEDICINE && world->services->any_needs_med()) // its alert stays for a while
			return dictionary_of({ { "text", text }, { "at", here }, { "med", true } });
		if (!fix.at.is_finite() || (!step_lock && ground_distance(fix.at, here) <= kThere))
			continue;
		if (fix.action == AlertFix::MOVE)
			return dictionary_of({ { "text", text }, { "at", fix.at }, { "move", fix.what } });
		if (const UnlockTile *tile = fix.action == AlertFix::GO ? affordable_at(fix.at) : nullptr)
			return dictionary_of({ { "text", with_price(text, tile->remaining()) }, { "at", fix.at } });
	}
	return Dictionary();
}

} // namespace godot
