// The balance, and the bills that show it coming and going.

#include "game/world/world_own.h"

#include "game/economy/tutorial.h"
#include "game/hud/hud.h"
#include "game/people/player.h"
#include "game/sound/sfx.h"
#include "game/stations/cash_tile.h"
#include "game/stations/item.h"
#include "game/stations/money_stack.h"
#include "support/clock.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/timer.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kMagnetReach = 3.4f;
constexpr float kBillsPerSecond = 50;
constexpr size_t kMostFlying = 14; // from one tile
constexpr int64_t kQuietCollecting_ms = 3500;

// The first tile in reach that holds a bill
CashTile *cash_near(const Array &tiles, const Vector3 &p, float reach) {
	for (int i = 0; i < tiles.size(); i++) {
		CashTile *tile = live_in<CashTile>(tiles[i]);
		if (tile && !tile->bills.is_empty() && ground_distance(tile->get_global_position(), p) <= reach)
			return tile;
	}
	return nullptr;
}

// All bills on a tile. If there are more than may fly, the last one is worth the rest.
std::vector<Item *> take_all_bills(CashTile *tile) {
	std::vector<Item *> bills;
	while (Item *bill = tile ? tile->take_bill() : nullptr) {
		if (bills.size() < kMostFlying) {
			bills.push_back(bill);
		} else {
			bills.back()->value += bill->value;
			bill->queue_free();
		}
	}
	return bills;
}

} // namespace

void World::pay(int64_t amount, const Vector3 &to) {
	money -= amount;
	MoneyStack *stack = player->money_stack;
	if (stack->set_amount(money, nullptr, to) == 0) // too little to miss on the stack: a bill leaves all the same
		Item::spawn(WORD("bill"), stack->top_pos())->vanish_at(to, 0.22f);
}

bool World::spend_quiet(int64_t amount) {
	if (money < amount || visiting)
		return false;
	money -= amount;
	player->money_stack->set_amount(money);
	return true;
}

void World::gain(int64_t amount, const Vector3 &from) {
	money += amount;
	earned_other += amount;
	const int old_tier = player->money_stack->tier;
	player->money_stack->set_amount(money, Item::spawn(WORD("bill"), from));
	_tier_toast(old_tier);
}

void World::_tier_toast(int old_tier) {
	const int tier = player->money_stack->tier, before = std::max(Own::highest_tier, old_tier);
	Own::highest_tier = std::max(before, tier);
	if (old_tier < 0 || tier <= before)
		return;
	hud->toast(tier == MoneyStack::GOLD ? "GOLD BARS!" : "CASH CASES!", Hud::GOOD);
	Sfx::instance->buzz(120);
}

// --- Takings

int64_t World::Own::worth_of(const Item *bill) const {
	return bill->value + std::llround((double(world->cash_mult) - 1) * double(bill->value));
}

void World::_collect(Item *b) {
	ERR_FAIL_NULL(b);
	const int64_t worth = own->worth_of(b);
	money += worth;
	earned_sales += worth;
	mission_event(WORD("earn"), String(), worth);
	if (tutorial)
		tutorial->note(WORD("cash"));
	const int old_tier = player->money_stack->tier;
	player->money_stack->set_amount(money, b);
	if (clock_ms() < own->coin_quiet_until_ms)
		return;
	_tier_toast(old_tier);
	Sfx::instance->play(WORD("coin_pick"));
}

void World::collect_bill(Item *b) {
	_collect(b);
}

void World::_magnet(const Vector3 &p, float dt) {
	const int magnets = int(money_magnet) + int(own->running.magnet);
	const float reach = magnets > 0 ? kMagnetReach * magnets : Own::kCashReach;
	own->magnet_acc += kBillsPerSecond * dt;
	while (own->magnet_acc >= 1) {
		CashTile *tile = cash_near(cash_tiles, p, reach);
		if (!tile) {
			own->magnet_acc = 0;
			return;
		}
		own->magnet_acc -= 1;
		_collect(tile->take_bill());
	}
}

int World::collect_all() {
	own->coin_quiet_until_ms = clock_ms() + kQuietCollecting_ms;
	int flying = 0;
	for (int i = 0; i < cash_tiles.size(); i++)
		for (Item *bill : take_all_bills(live_in<CashTile>(cash_tiles[i])))
			own->send_home(bill, std::min(0.025f * flying++, 1.4f));
	return flying;
}

void World::Own::send_home(Item *bill, float delay) {
	const float flight_s = std::min(0.55f + 0.012f * bill->get_global_position().distance_to(world->player->money_stack->top_pos()), 1.5f);
	const int64_t worth = worth_of(bill);
	const WeakNode<Item> flyer = bill;
	world->money_in_the_air += worth;
	after(world, delay, [=, this] {
		if (flyer)
			flyer->fly_to(world->player->money_stack->top_pos(), flight_s);
		after(world, flight_s, [=, this] {
			world->money_in_the_air -= worth;
			if (flyer)
				world->_collect(flyer.get());
		});
	});
}

} // namespace godot
