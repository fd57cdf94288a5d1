#include "cores/farm_items.h"

#include <numbers>

namespace godot {

namespace {

constexpr float kAcross = 0.34f, kDeep = 0.54f; // metres between neighbouring bills, whose short sides lie across

} // namespace

void MoneyCore::_bind_methods() {
	BIND_PROPERTY(ARRAY, items);
	BIND_PROPERTY(VECTOR3, base);
	BIND_PROPERTY(FLOAT, tier_h);
}

Vector3 MoneyCore::bill_place(int i) const {
	const int in_layer = i % (across * deep);
	return base + Vector3((in_layer % across - (across - 1) / 2.0f) * kAcross, tier_h * _layer_of(i), in_layer / across * kDeep);
}

void MoneyCore::add(ItemCore *bill) {
	items.append(bill);
	bill->held_by(this);
}

void MoneyCore::_process(double delta) {
	const Transform3D at = get_global_transform();
	_trail.step(at.origin, 0.03f, delta);
	if (items.is_empty())
		return;
	const bool is_seen = is_visible_in_tree();
	const float heading = yaw_of(at.basis) + std::numbers::pi_v<float> / 2;
	for (int i = 0; i < items.size(); i++) {
		const float up = _layer_of(i) / 20.0f; // 1 on the 20th tier
		const float part = up * up * 0.6f;
		ItemCore *bill = good_at(items, i);
		bill->set_visible(is_seen); // it isn't a child, and would hang in the air
		bill->set_target(at.xform(bill_place(i)) + Vector3(_trail.sway.x * part, 0, _trail.sway.z * part));
		// without the setter: a turn alone needn't wake a bill
		bill->target_yaw = heading;
		bill->follow_speed = 30 - std::min(18.0f, 0.5f * i); // the top follows loosely
	}
}

} // namespace godot
