#include "game/stations/cash_tile.h"

#include "game/models/parts.h"
#include "game/models/signs.h"
#include "game/stations/item.h"
#include "game/stations/pile.h"
#include "support/money_text.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

void CashTile::_bind_methods() {
	ClassDB::bind_method(D_METHOD("total"), &CashTile::total);
	ClassDB::bind_method(D_METHOD("add_money", "amount", "from", "unit"), &CashTile::add_money);
	ClassDB::bind_method(D_METHOD("add_quiet", "amount", "unit"), &CashTile::add_quiet);
	ClassDB::bind_method(D_METHOD("settle"), &CashTile::settle);
	ClassDB::bind_method(D_METHOD("take_bill"), &CashTile::take_bill);
}

void CashTile::_ready() {
	const Color rim = "40e0d0"_c;
	Models::box({ 2.0f, 0.06f, 2.0f }, rim, { 0, 0.03f, 0 }, this, false)->set_material_override(Models::material(rim, 0.6f, true));
	Node3D *plate = Models::pivot(this, Vector3(), Vector3());
	Models::box({ 1.75f, 0.08f, 1.75f }, "5f6670"_c, { 0, 0.04f, 0 }, plate, false);
	parts::placed(Models::bill(), { 0, 0.08f, 0 }, plate)->set_scale({ 1.6f, 1, 1.6f });
	Models::bake_children(plate, "cash_plate", false, true);
	pile = Pile::make({ 2, 3, { 0.55f, 0.36f }, 0 }, 0.07f, { 0, 0.1f, 0 }, this);
}

int64_t CashTile::total() const {
	int64_t sum = 0;
	for (int i = 0; i < bills.size(); i++)
		sum += good_at(bills, i)->value;
	return sum;
}

void CashTile::add_money(int64_t amount, const Vector3 &from, int64_t unit) {
	takings += std::max<int64_t>(amount, 0);
	lay_bills(amount, from, unit);
}

void CashTile::lay_bills(int64_t amount, const Vector3 &from, int64_t unit) {
	while (amount > 0 && bills.size() < kMaxBills) {
		const Vector3 aside = { random_between(-0.2f, 0.2f), 1.2f, random_between(-0.2f, 0.2f) };
		Item *bill = Item::spawn(WORD("bill"), from + aside);
		bill->value = std::clamp<int64_t>(unit, 1, amount);
		amount -= bill->value;
		pile->add(bill, random_between(0.3f, 0.55f));
		bills.append(bill);
	}
	if (amount > 0)
		last_bill()->value += amount;
	update_sign();
}

void CashTile::add_quiet(int64_t amount, int64_t unit) {
	settle_unit = std::max<int64_t>(unit, 1);
	if (bills.is_empty()) {
		add_money(amount, get_global_position(), amount);
		return;
	}
	takings += std::max<int64_t>(amount, 0);
	last_bill()->value += std::max<int64_t>(amount, 0);
	update_sign();
}

void CashTile::settle() {
	if (settle_unit == 0)
		return;
	if (bills.is_empty() || bills.size() >= kMaxBills || last_bill()->value <= settle_unit) {
		settle_unit = 0;
		return;
	}
	last_bill()->value -= settle_unit;
	lay_bills(settle_unit, get_global_position() + Vector3(0, 0.4f, 0), settle_unit);
}

Item *CashTile::take_bill() {
	if (bills.is_empty())
		return nullptr;
	Item *bill = Object::cast_to<Item>(bills.pop_back());
	pile->items.erase(bill);
	pile->recount();
	update_sign();
	return bill;
}

void CashTile::update_sign() {
	if (bills.size() < kMaxBills) {
		if (sign)
			sign->hide();
		return;
	}
	if (!sign)
		sign = Models::label("", 44, "c5f542"_c, { 0, 0.95f, 0 }, this, true, 10);
	write_sign(sign, "$" + money_text(total()));
	sign->show();
}

} // namespace godot
