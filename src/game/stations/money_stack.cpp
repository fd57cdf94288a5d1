#include "game/stations/money_stack.h"

#include "game/stations/item.h"
#include "support/fn_callable.h"
#include "support/motion.h"

#include <godot_cpp/classes/callback_tweener.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

// An amount of at least `from` shows as `scale` times the root of amount / `per` pieces.
struct TierRow {
	const char *kind;
	int64_t from;
	double scale, per;
	int most;
};
// clang-format off
constexpr TierRow kTiers[] = {
	{ "bill", 1,     1.9, 1,      60 },
	{ "gold", 1000,  48,  20000,  48 },
	{ "case", 20000, 30,  200000, 30 },
};
// clang-format on

// The first grid that ends below the farmer's hat is used.
struct Grid {
	int across, deep;
};
constexpr Grid kGrids[] = { { 2, 1 }, { 2, 2 }, { 3, 2 } };
constexpr float kUnderHat = 0.87f; // metres from the lowest piece

// Lets a piece grow from nothing. If it came to rest meanwhile it is woken, or its batch would go on drawing it small.
Item *popping_in(Item *piece) {
	const Vector3 whole(1, 1, 1);
	rescale(piece, whole * 0.2f, whole, 0.2, Tween::TRANS_BACK)->tween_callback(fn(piece, [piece] { piece->wake(); }));
	return piece;
}

} // namespace

MoneyStack::Pieces MoneyStack::pieces_for(int64_t amount) {
	for (const Tier tier : { CASES, GOLD, BILLS }) {
		const TierRow &row = kTiers[tier];
		if (amount >= row.from)
			return { int(std::min<double>(std::ceil(row.scale * std::sqrt(amount / row.per)), row.most)), tier };
	}
	return { 0, BILLS };
}

void MoneyStack::_ready() {
	tier_h = Item::height_of(kTiers[tier].kind);
	set_process(true);
}

Vector3 MoneyStack::slot_pos(int i) const {
	return get_global_transform().xform(bill_place(i));
}

Vector3 MoneyStack::top_pos() const {
	return slot_pos(items.size()) + Vector3(0, 0.1f, 0);
}

int MoneyStack::set_amount(int64_t amount, Item *incoming, const Vector3 &to) {
	const Pieces wanted = pieces_for(amount);
	if (wanted.count > 0 && wanted.tier != tier)
		change_tier(wanted.tier);

	spread(wanted.count);

	int removed = 0;
	for (; items.size() > wanted.count; removed++) {
		Item *piece = Object::cast_to<Item>(items.pop_back());
		if (to.is_finite())
			piece->vanish_at(to, 0.25f);
		else
			shrink_away(piece);
	}

	const char *kind = kTiers[tier].kind;
	while (items.size() < wanted.count) {
		if (!incoming)
			add_piece(popping_in(Item::spawn(kind, slot_pos(items.size()))));
		else if (incoming->kind == kind)
			add_piece(std::exchange(incoming, nullptr));
		else
			add_piece(Item::spawn(kind, incoming->get_global_position()));
	}
	if (incoming)
		incoming->vanish_at(top_pos(), 0.18f);
	return removed;
}

void MoneyStack::change_tier(Tier to) {
	for (int i = 0; i < items.size(); i++)
		shrink_away(Object::cast_to<Item>(items[i]));
	items.clear();
	tier = to;
	tier_h = Item::height_of(kTiers[tier].kind);
}

void MoneyStack::spread(int pieces) {
	for (const Grid &grid : kGrids) {
		across = grid.across;
		deep = grid.deep;
		const int a_layer = across * deep;
		if ((pieces + a_layer - 1) / a_layer * tier_h <= kUnderHat)
			return;
	}
}

void MoneyStack::add_piece(Item *piece) {
	piece->fly_to(slot_pos(items.size()), 0.2f);
	add(piece);
}

void MoneyStack::shrink_away(Item *piece) {
	piece->wake();
	piece->set_process(false); // or it would come to rest at once, and its batch keep drawing it at this size
	free_after(rescale(piece, piece->get_scale(), Vector3(0.01f, 0.01f, 0.01f), 0.15), piece);
}

} // namespace godot
