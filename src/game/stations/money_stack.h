#pragma once

#include "cores/farm_items.h"

namespace godot {

class Item;

// Shows the farm's balance on the farmer's back, as bills, gold bars or cases. The world keeps the money itself.
class MoneyStack : public MoneyCore {
	GDCLASS(MoneyStack, MoneyCore)

public:
	enum Tier { BILLS, GOLD, CASES };
	struct Pieces {
		int count;
		Tier tier;
	};
	static Pieces pieces_for(int64_t amount);

	void _ready() override;

	// `incoming` flies onto the stack, which keeps or frees it. Surplus pieces fly `to` a point in the world, or shrink
	// away; returns how many.
	int set_amount(int64_t amount, Item *incoming = nullptr, const Vector3 &to = nowhere());
	Vector3 slot_pos(int i) const; // in the world
	Vector3 top_pos() const; // where the next piece lands

protected:
	static void _bind_methods() {}

private:
	void change_tier(Tier to);
	void spread(int pieces);
	void add_piece(Item *piece);
	static void shrink_away(Item *piece);
};

} // namespace godot
