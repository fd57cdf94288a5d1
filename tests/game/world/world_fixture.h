#pragma once

// A real farm, for tests that call the world directly.

#include "play/farm_play.h"

#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/stations/item.h"
#include "game/stations/sell_counter.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "game/world/zone.h"

namespace godot {

class WorldTest : public FarmPlay {
public:
	StackCore *stack() const { return world()->player->stack; }
	CashTile *till(const String &stall) const { return world()->station<SellCounter>(stall)->cash_tile; }
	Dictionary saved() const { return Save::instance->farm; }

	void carry(const String &kind, int n) {
		for (int i = 0; i < n; i++)
			stack()->add(Item::spawn(kind, farmer_at()));
	}
	static void lay_cash(CashTile *tile, int64_t amount, int64_t a_bill) { tile->add_money(amount, tile->get_global_position(), a_bill); }

	// Up to the first frame of the next world, in which nothing has been made or sold yet
	void wait_for_reload() {
		const WeakNode<World> old = world();
		ASSERT_TRUE(wait_until([&] { return world() && world() != old.get() && !world()->building; }, 30));
	}
};

} // namespace godot
