#include "cores/farm_items.h"

namespace godot {

void PileCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("count"), &PileCore::count);
	ClassDB::bind_method(D_METHOD("is_full"), &PileCore::is_full);
	ClassDB::bind_method(D_METHOD("count_kind", "k"), &PileCore::count_kind);
	ClassDB::bind_method(D_METHOD("recount"), &PileCore::recount);
	ClassDB::bind_method(D_METHOD("slot_global", "i"), &PileCore::slot_global);
	ClassDB::bind_method(D_METHOD("add", "it", "dur"), &PileCore::add, DEFVAL(0.3));
	ClassDB::bind_method(D_METHOD("take", "k"), &PileCore::take, DEFVAL(""));
	ClassDB::bind_method(D_METHOD("drop", "k", "n"), &PileCore::drop);
	ClassDB::bind_method(D_METHOD("_reflow"), &PileCore::_reflow);

	BIND_PROPERTY(ARRAY, items);
	BIND_PROPERTY(INT, cols);
	BIND_PROPERTY(INT, rows);
	BIND_PROPERTY(VECTOR2, spacing);
	BIND_PROPERTY(FLOAT, layer_h);
	BIND_PROPERTY(INT, max_items);
	BIND_PROPERTY(BOOL, flat);
}

// --- Counting

int32_t PileCore::count_kind(const String &k) const {
	for (const KindCount &counted : _counts)
		if (counted.kind == k)
			return counted.n;
	return 0;
}

Dictionary PileCore::counts() const {
	Dictionary counts;
	for (const KindCount &counted : _counts)
		if (counted.n > 0)
			counts[counted.kind] = counted.n;
	return counts;
}

int32_t &PileCore::_count_of(const String &k) {
	for (KindCount &counted : _counts)
		if (counted.kind == k)
			return counted.n;
	return _counts.emplace_back(KindCount{ k, 0 }).n;
}

void PileCore::recount() {
	_counts.clear();
	for (int32_t i = 0; i < count(); i++)
		_count_of(good_at(items, i)->kind)++;
}

// --- Slots

// Column by column, row by row, layer by layer, round the pile's middle.
Vector3 PileCore::_slot(int32_t i) const {
	if (max_shown > 0)
		i = std::min(i, max_shown - 1); // the goods beyond it vanish there
	const int32_t across = std::max(cols, 1), deep = std::max(rows, 1);
	const int32_t layer = flat ? 0 : i / (across * deep);
	const int32_t in_layer = i % (across * deep);
	return Vector3((in_layer % across - (across - 1) / 2.0f) * spacing.x, layer * layer_h, (in_layer / across - (deep - 1) / 2.0f) * spacing.y);
}

Vector3 PileCore::slot_global(int32_t i) const {
	return get_global_transform().xform(_slot(i));
}

void PileCore::_reflow() {
	_lay_from(0);
}

// Sends the goods from number `first` on to their slots.
void PileCore::_lay_from(int32_t first) {
	const int32_t shown = max_shown > 0 ? std::min(count(), max_shown) : count();
	const Transform3D at = get_global_transform();
	for (int32_t i = first; i < shown; i++) {
		ItemCore *it = good_at(items, i);
		it->_hide_on_land = false;
		if (!it->is_visible())
			it->show();
		it->set_target(at.xform(_slot(i)));
	}
	_count_sign();
}

// --- In and out

void PileCore::add(ItemCore *it, float dur) {
	ERR_FAIL_NULL(it);
	const int32_t i = count();
	items.append(it);
	it->held_by(this);
	_count_of(it->kind)++;
	it->set_target_yaw(yaw_of(get_global_basis()));
	it->follow_speed = 25;
	it->_hide_on_land = max_shown > 0 && i >= max_shown;
	it->fly_to(slot_global(i), dur);
	_count_sign();
}

ItemCore *PileCore::take(const String &k) {
	for (int32_t i = count() - 1; i >= 0; i--) {
		ItemCore *it = good_at(items, i);
		if (!k.is_empty() && it->kind != k)
			continue;
		items.remove_at(i);
		it->let_go();
		_count_of(it->kind)--;
		it->_hide_on_land = false;
		if (!it->is_visible())
			it->show(); // on the last shown slot
		_lay_from(i);
		return it;
	}
	return nullptr;
}

void PileCore::forget(ItemCore *it) {
	const int64_t at = items.rfind(it);
	if (at < 0)
		return;
	items.remove_at(at);
	_count_of(it->kind)--;
	if (is_inside_tree()) // else the farm is being taken apart
		_lay_from(at);
}

void PileCore::drop(const String &k, int32_t n) {
	for (int32_t i = count() - 1; i >= 0 && n > 0; i--) {
		ItemCore *it = good_at(items, i);
		if (it->kind != k)
			continue;
		it->queue_free();
		items.remove_at(i);
		it->let_go();
		_count_of(k)--;
		n--;
	}
	_reflow();
}

} // namespace godot
