#include "game/screens/bot_actions.h"

#include "game/economy/boosts.h"
#include "game/economy/farm_bank.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/trader_market.h"
#include "game/hud/hud.h"
#include "game/management/farm_advisor.h"
#include "game/management/farm_services.h"
#include "game/people/player.h"
#include "game/world/decor.h"
#include "game/world/unlock_tile.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/countdown.h"
#include "support/random.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/performance.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr int kEggsWorthSelling = 30;
constexpr int kMostMoves = 6;

String or_ok(const String &refusal) {
	return refusal.is_empty() ? String("OK") : refusal;
}

Vector3 in_tenths(const Vector3 &point) {
	return point.snapped(Vector3(0.1f, 0.1f, 0.1f));
}

int64_t monitor(Performance::Monitor which) {
	return int64_t(Performance::get_singleton()->get_monitor(which));
}

} // namespace

// In the order of their turns
// clang-format off
const BotActions::Command BotActions::kCommands[] = {
	{ "pets",         &BotActions::_buy_pet },
	{ "bank",         &BotActions::_take_loan },
	{ "market_build", &BotActions::_buy_building },
	{ "medicine",     &BotActions::_check_medicine },
	{ "gifts",        &BotActions::_open_gift },
	{ "boost",        &BotActions::_use_boost },
	{ "market_sell",  &BotActions::_sell_goods },
	{ "alerts",       &BotActions::_read_alerts },
	{ "helper",       &BotActions::_hire_helper },
	{ "horse",        &BotActions::_improve_horse },
	{ "move",         &BotActions::_move_building },
	{ "outfit",       &BotActions::_buy_outfit },
	{ "decor",        &BotActions::_buy_decor },
	{ "market_order", &BotActions::_buy_deal },
	{ "pet_home",     &BotActions::_toggle_pet },
	{ "pause",        &BotActions::_pause },
	{ "bank_pay",     &BotActions::_pay_bank },
};
// clang-format on

void BotActions::reset_statics() {
	commands_run = buildings_moved = hours_logged = 0;
}

void BotActions::_process(double delta) {
	if (!world || world->visiting)
		return;
	_buy_medicine();
	if (runs_out(chores_s, delta, 10))
		_do_chores();
	if (runs_out(place_s, delta, 15)) {
		_log_place();
		_log_hour();
	}
	if (runs_out(command_s, delta, 60))
		_run_next_command();
}

// --- between the commands ---

void BotActions::_do_chores() {
	_open_gift();
	_sell_golden_eggs();
	if (const String pet = _affordable_pet({ "dog", "pig", "horse" }); !pet.is_empty())
		UtilityFunctions::print("KESTOVA BOT bought pet ", pet, ": ", or_ok(world->buy_pet(pet)));
}

// Only while there is land to spend the money on
void BotActions::_sell_golden_eggs() {
	const int eggs = world->gold_eggs;
	if (eggs < kEggsWorthSelling)
		return;
	std::optional<int64_t> needed;
	const Array ids = world->tiles.keys();
	for (int i = 0; i < ids.size(); i++)
		if (const UnlockTile *tile = world->tile_of(ids[i]); tile && !tile->done && tile->sells_land())
			needed = std::min(needed.value_or(INT64_MAX), tile->remaining());
	if (!needed)
		return;
	const int64_t value = world->gold_egg_value(eggs);
	world->gain(value, world->player->get_global_position() + Vector3(0, 2.5f, 0));
	world->add_gold(-eggs); // it saves, so the money comes first
	UtilityFunctions::print(vformat("KESTOVA BOT sold %d golden eggs for $%d (needed $%d)", eggs, value, *needed));
}

void BotActions::_log_place() const {
	const Vector3 target = world->guide_at();
	String tile_there;
	const Array ids = world->tiles.keys();
	for (int i = 0; i < ids.size(); i++)
		if (const UnlockTile *tile = world->tile_of(ids[i]); tile && tile->get_position().distance_to(target) < 0.5f)
			tile_there = vformat("%s ($%d)", ids[i], tile->remaining());
	UtilityFunctions::print("KESTOVA BOT where player=", in_tenths(world->player->get_position()), " target=", in_tenths(target), " ", tile_there);
}

// The farm's curve, for tools/long_run.py
void BotActions::_log_hour() {
	if (clock_s() < 3600.0 * (hours_logged + 1))
		return;
	UtilityFunctions::print("KESTOVA BOT hour=", ++hours_logged, " level=", world->farm_level(), " upgrades=", world->level_sum(), " percent=", world->farm_percent(), " money=", world->money,
			" regions=", world->open_regions.size(), " nodes=", monitor(Performance::OBJECT_NODE_COUNT), " objects=", monitor(Performance::OBJECT_COUNT), " won=", int(world->won));
}

// --- the commands ---

void BotActions::_run_next_command() {
	const String command = kCommands[commands_run++ % std::size(kCommands)].name;
	const String result = _do(command);
	UtilityFunctions::print("KESTOVA BOT ", command, " -> ", result, " money=", world->money);
}

String BotActions::_do(const String &command) {
	for (const Command &row : kCommands)
		if (command == row.name)
			return (this->*row.run)();
	return "?";
}

bool BotActions::_can_spare(int64_t price) const {
	return world->money / 3 >= price;
}

String BotActions::_affordable_pet(std::initializer_list<const char *> kinds) const {
	for (const char *kind : kinds)
		if (!world->pets.has(kind) && read_int64(Wardrobe::pets()[kind], "price") <= world->money)
			return kind;
	return String();
}

void BotActions::_close_panel_in(double seconds) {
	after(this, seconds, [this] { world->hud->close_panel(); }, Waits::REAL_TIME);
}

String BotActions::_buy_pet() {
	const String pet = _affordable_pet({ "dog", "pig", "horse", "cat" });
	if (pet.is_empty())
		return vformat("nothing affordable (%s owned)", Variant(world->pets).stringify());
	return vformat("buy %s: %s", pet, or_ok(world->buy_pet(pet)));
}

String BotActions::_take_loan() {
	FarmBank *bank = world->bank;
	if (bank->has_loan())
		return vformat("loan running, left $%d", bank->remaining());
	const std::vector<LoanOffer> offers = bank->offers();
	if (offers.empty())
		return "no loan offers yet";
	return vformat("take $%d on %s: %s", offers[0].amount, offers[0].region, bank->take(offers[0].region));
}

String BotActions::_buy_building() {
	const Array kinds = world->market->extra_kinds();
	for (int i = 0; i < kinds.size(); i++)
		if (_can_spare(world->market->extra_price(kinds[i])))
			return vformat("build %s: %s", kinds[i], world->market->buy_extra(kinds[i]));
	return "no building affordable";
}

String BotActions::_buy_medicine() {
	FarmServices *services = world->services;
	const auto sick = std::ranges::find_if(services->broken, [](const FarmServices::Breakdown &record) { return record.waits_for_medicine() && record.med->shown && record.station; });
	if (sick == services->broken.end())
		return String();
	const FarmServices::Medicine medicine = *sick->med;
	if (!services->has_pharmacy())
		return vformat("sick animal, no pharmacy yet (%ds left)", int(medicine.left));
	if (world->money < medicine.price)
		return vformat("sick animal, can't afford $%d", medicine.price);
	services->buy_medicine(sick->station.get());
	UtilityFunctions::print("KESTOVA BOT medicine bought $", medicine.price, " for ", medicine.product);
	return "bought";
}

String BotActions::_check_medicine() {
	const String result = _buy_medicine();
	return result.is_empty() ? String("no sick animal") : result;
}

String BotActions::_open_gift() {
	if (world->gifts->waiting.is_empty() || !world->hud->panel_closed())
		return "no box waiting";
	world->hud->_show_gifts();
	const Dictionary contents = world->gifts->open();
	UtilityFunctions::print("KESTOVA BOT gift opened ", contents);
	after(this, 1.5, [this, contents] {
		world->hud->_gift_opened(contents);
		_close_panel_in(4);
	}, Waits::REAL_TIME);
	return "opened " + Variant(contents).stringify();
}

String BotActions::_use_boost() {
	Boosts *boosts = world->boosts;
	const String kind = Boosts::random_kind();
	if (boosts->owned(kind) == 0 && _can_spare(boosts->price(kind)))
		boosts->buy(kind);
	return vformat("use %s: %s", kind, boosts->fire(kind));
}

String BotActions::_sell_goods() {
	const Array held = world->market->held_goods();
	if (held.is_empty())
		return "nothing to sell";
	const String good = one_of(held);
	return vformat("sell %s: %d", good, world->market->sell(good, 5));
}

String BotActions::_read_alerts() {
	world->hud->show_alerts();
	_close_panel_in(3);
	PackedStringArray lines;
	for (const Alert &alert : world->advisor->alerts)
		lines.append(vformat("%s => %s", alert.title, alert.fixes.empty() ? String() : alert.fixes.front().text));
	return vformat("%d alerts: %s", lines.size(), String(" | ").join(lines));
}

String BotActions::_hire_helper() {
	const std::vector<HelperOffer> offers = world->market->helper_offers();
	if (offers.empty())
		return "no helpers";
	const HelperOffer &offer = one_of(offers);
	if (!_can_spare(offer.price))
		return vformat("helper %s too dear", offer.title);
	return vformat("hire %s: %s", offer.title, world->market->hire(offer.id, offer.price));
}

String BotActions::_improve_horse() {
	if (!world->pets.has("horse"))
		return "no horse yet";
	if (world->upgrade_horse().is_empty())
		return vformat("horse upgrade OK lv=%d", world->horse_lv);
	return "cart: " + or_ok(world->buy_cart());
}

String BotActions::_move_building() {
	if (buildings_moved >= kMostMoves)
		return "enough moves";
	Array movable;
	const Array ids = world->stations.keys();
	for (int i = 0; i < ids.size(); i++)
		if (!world->home_region_of(ids[i]).is_empty())
			movable.append(ids[i]);
	if (movable.is_empty())
		return "nothing movable";
	const String id = one_of(movable), home = world->home_region_of(id);
	const Dictionary targets = world->move_targets(id);
	if (targets.is_empty())
		return "no free lot for " + id;
	const String region = targets.has(home) && chance(0.5) ? home : String(one_of(targets.keys()));
	buildings_moved++;
	world->move_building(id, region, targets[region]);
	return vformat("moved %s to %s", id, region);
}

String BotActions::_buy_outfit() {
	const Array ids = Wardrobe::outfits().keys();
	for (int i = 0; i < ids.size(); i++)
		if (!world->outfits.has(ids[i]) && !read_dictionary(Wardrobe::outfits(), ids[i]).has("coop"))
			return vformat("outfit %s: %s", ids[i], or_ok(world->buy_outfit(ids[i])));
	return "all outfits owned";
}

String BotActions::_buy_decor() {
	const String id = one_of(Decor::catalog().keys());
	return vformat("decor %s: %s", id, or_ok(world->buy_decor(id)));
}

String BotActions::_buy_deal() {
	TraderMarket *market = world->market;
	for (size_t i = 0; i < market->offers.size(); i++) {
		if (market->offers[i].sold || !_can_spare(market->offers[i].price))
			continue;
		const String title = TraderMarket::offer_text(market->offers[i]);
		return vformat("order %s: %s", title, market->buy(int(i)));
	}
	return "no order affordable";
}

String BotActions::_toggle_pet() {
	if (world->pets.is_empty())
		return "no pets";
	const String pet = one_of(world->pets);
	return vformat("toggle %s: %s", pet, world->toggle_pet(pet));
}

String BotActions::_pause() {
	world->hud->open_pause();
	_close_panel_in(2);
	return "pause menu opened";
}

String BotActions::_pay_bank() {
	FarmBank *bank = world->bank;
	if (!bank->has_loan())
		return "no loan";
	if (bank->overdue() > 0)
		return vformat("pay overdue: %s", bank->pay_overdue());
	if (world->money <= 2 * bank->remaining())
		return vformat("pay one: %s", bank->pay_late_day());
	return vformat("pay all: %s", bank->pay_off());
}

} // namespace godot
