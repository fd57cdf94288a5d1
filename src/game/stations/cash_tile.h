#pragma once

#include "cores/farm_items.h"

namespace godot {

class Item;
class Label3D;
class Pile;

// Where a station's takings wait for the farmer: a few bills, the last of which is worth all the rest.
class CashTile : public CashCore {
	GDCLASS(CashTile, CashCore)

public:
	static constexpr int kMaxBills = 6;

	void _ready() override;

	int64_t total() const;
	void add_money(int64_t amount, const Vector3 &from, int64_t unit); // thrown from a point in the world; `unit` per bill
	void add_quiet(int64_t amount, int64_t unit); // for sales that nobody sees
	void lay_bills(int64_t amount, const Vector3 &from, int64_t unit); // the same for money that was taken earlier
	void settle(); // splits a bill off the quiet money
	Item *take_bill(); // the newest, which the caller then owns; null when there is none

	Pile *pile = nullptr;
	Label3D *sign = nullptr; // the total, over a full tile
	int64_t takings = 0; // since the farm's income was last worked out
	int64_t settle_unit = 0; // 0: nothing waits to be split

protected:
	static void _bind_methods();

private:
	ItemCore *last_bill() const { return good_at(bills, bills.size() - 1); }
	void update_sign();
};

} // namespace godot
