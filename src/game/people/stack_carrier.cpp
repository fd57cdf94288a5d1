#include "game/people/stack_carrier.h"

#include "game/models/fittings.h"
#include "game/models/models.h"
#include "game/models/signs.h"

#include <algorithm>

namespace godot {

namespace {

Label3D *number_over(Node3D *carrier) {
	return Models::label("", 40, Color(1, 1, 1), Vector3(), carrier, true, 10);
}

MeshInstance3D *new_rope(Node3D *carrier) {
	MeshInstance3D *rope = add_cord(0.012f, 4, Models::material("b08850"_c, 0.85f, false), carrier);
	rope->set_as_top_level(true);
	return rope;
}

} // namespace

void StackCarrier::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_rope", "i", "b", "a"), &StackCarrier::_rope);
	ClassDB::bind_method(D_METHOD("_ropes", "n"), &StackCarrier::_ropes);
}

void StackCarrier::changed() {
	const int goods = max_shown > 0 && !no_sign ? goods_count() : 0;
	if (lines)
		lines->set_visible(goods <= max_shown);
	if (goods <= max_shown) {
		if (count_label)
			count_label->hide();
		return;
	}
	if (!count_label)
		count_label = number_over(this);
	count_label->set_position(base + Vector3(0, top_height() + 0.35f, 0));
	write_sign(count_label, itos(goods));
	count_label->show();
}

void StackCarrier::cart_changed(int32_t n) {
	const bool some_hidden = n > max_animals;
	if (some_hidden) {
		if (!cart_label)
			cart_label = number_over(this);
		cart_label->set_global_position(row_slot_global(1, no_calf()) + Vector3(0, 1.3f, 0));
		if (n != on_cart_label)
			write_sign(cart_label, itos(n));
	}
	if (!cart_label)
		return;
	on_cart_label = n;
	if (cart_label->is_visible() != some_hidden)
		cart_label->set_visible(some_hidden);
}

void StackCarrier::_rope(int i, const Vector3 &b, const Vector3 &a) {
	ERR_FAIL_COND(i < 0);
	while (int(ropes.size()) <= i)
		ropes.push_back(new_rope(this));
	const bool taut = a.distance_to(b) >= 0.01f;
	ropes[i]->set_visible(taut);
	if (taut)
		ropes[i]->set_global_transform(spanning(b, a));
}

void StackCarrier::_ropes(int n) {
	for (size_t i = std::max(n, 0); i < ropes.size(); i++)
		if (ropes[i]->is_visible())
			ropes[i]->hide();
}

} // namespace godot
