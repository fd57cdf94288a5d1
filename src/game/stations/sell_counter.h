#pragma once

#include "cores/farm_shop.h"
#include "support/color.h"

#include <vector>

namespace godot {

class CashTile;
class Customer;
class Label3D;
class World;

// A market stall: shows its customers, prices their purchases and throws the money onto its cash tile.
// Its builder sets product, products and the fields below before it enters the tree; its pile is the core's `stock`.
class SellCounter : public CounterCore {
	GDCLASS(SellCounter, CounterCore)

public:
	static Dictionary &price_mults(); // good: factor on its price at every stall; 1 for those not in it
	static void report_sale(World &farm, const String &place, const String &kind, int n, float mood); // also called by the diner
	static void reset_statics();

	void _ready() override;
	void _exit_tree() override;
	void set_level(int p_level);
	int64_t unit_price() const;

	// The core calls these.
	void show_ghosts() override;
	void give(Customer *front);
	void serve(Customer *front);
	int64_t _pay(const String &kind, int n, bool vip, float mood, bool quiet = false);
	void settle_cash() override;

	void _lost();

	World *world = nullptr; // null: it sells, but reports nothing
	int base_price = 4;
	CashTile *cash_tile = nullptr;
	Color color = "d32f2f"_c;

	Label3D *price_label = nullptr;
	Array pool; // customers between two visits, outside the tree

protected:
	static void _bind_methods();

private:
	Customer *customer_for(const String &kind, int n, bool vip);

	std::vector<float> losses; // when the last unhappy customers left, by the core's clock
};

} // namespace godot
