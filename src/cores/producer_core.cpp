#include "cores/farm_animals.h"

#include "cores/quorvel.h"

namespace godot {

namespace {

constexpr float kFarmHandIsLate_s = 25;
constexpr float kBuyFeed_s = 3; // between two attempts
constexpr float kFull_s = 0.5f; // until the sign comes: it would blink while somebody takes one good after the other
constexpr float kHungry = 3, kVeryHungry = 12, kSick = 75; // seconds without feed

} // namespace

void ProducerCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_regrows", "v"), &ProducerCore::set_regrows);
	ClassDB::bind_method(D_METHOD("core_join", "tray", "full", "carried", "work"), &ProducerCore::core_join);
	ClassDB::bind_method(D_METHOD("set_hungry_label", "v"), &ProducerCore::set_hungry_label);

	BIND_PROPERTY(OBJECT, trough);
	BIND_PROPERTY(OBJECT, tray);
	BIND_PROPERTY_VIA(INT, _fed, set_fed, get_fed);
	BIND_PROPERTY(INT, catch_pending);
	BIND_PROPERTY_VIA(FLOAT, _catch_wait, set_catch_wait, get_catch_wait);
	BIND_PROPERTY(FLOAT, hunger);
	BIND_PROPERTY_VIA(FLOAT, _work_t, set_work_t, get_work_t);
}

// While it is broken or frozen, feed may come and goods may go. The next step shows the signs that are still true.
void ProducerCore::_notification(int what) {
	if (what != NOTIFICATION_DISABLED)
		return;
	for (Node3D *sign : { full, hungry_label })
		if (sign)
			sign->hide();
}

void ProducerCore::core_join(Object *p_tray, Object *p_full, bool p_carried, float work) {
	tray = Object::cast_to<PileCore>(p_tray);
	full = Object::cast_to<Node3D>(p_full);
	carried = p_carried;
	_work_t = work;
	set_process(true);
}

void ProducerCore::_process(double delta) {
	if (!tray)
		return; // not joined yet
	float dt = delta;
	const Vector3 at = get_global_position();
	if (!_far.due(Quorvel::in_view(at, 8), 0.25f, dt))
		return;

	_anim_dt += dt;
	if (Quorvel::in_view(at, 9)) {
		animate(std::min(_anim_dt, 0.1f));
		_anim_dt = 0;
	}
	if (regrows)
		regrow_tick(dt);

	const int32_t on_tray = tray->count(), made = on_tray + catch_pending;
	const bool has_room = made < tray->max_items;
	_full_s = on_tray >= tray->max_items ? _full_s + dt : 0;
	if (full)
		full->set_visible(_full_s >= kFull_s);
	if (carried && catch_pending > 0) {
		_catch_wait += dt;
		if (_catch_wait > kFarmHandIsLate_s)
			call(INTERNED("deliver_catch"), at + Vector3(1.4f, 0.6f, 2.4f));
	}
	if (trough)
		_feed(dt, has_room);
	if (!has_room || is_dry(this))
		return;

	_interval_t -= dt;
	if (_interval_t <= 0) {
		_interval_t = 1;
		_interval = call(INTERNED("interval"));
	}
	_make_t += dt;
	if (_make_t < _interval)
		return;
	if (call(INTERNED("_eat"))) {
		_make_t -= _interval;
		call(INTERNED("made"));
	} else {
		_make_t = _interval; // asks again in the next step
	}
}

void ProducerCore::_feed(float dt, bool has_room) {
	if (_buys_feed < 0)
		_buys_feed = bool(call(INTERNED("_bought_feed")));
	// Animals whose feed is brought to them buy some only when they are very hungry and nobody has come.
	if (_buys_feed || hunger > kVeryHungry) {
		_feed_t -= dt;
		if (_feed_t <= 0) {
			_feed_t = kBuyFeed_s;
			if (_buys_feed || call(INTERNED("_feed_late")))
				call(INTERNED("_buy_feed"));
		}
	}
	if (!_services_ok)
		_services_ok = call(INTERNED("services_ready"));
	if (_services_ok)
		_hunger_step(dt, has_room && _fed == 0 && trough->count() == 0);
}

void ProducerCore::_hunger_step(float dt, bool starving) {
	hunger = starving ? hunger + dt : std::max(0.0f, hunger - 3 * dt);
	if (hungry_label)
		hungry_label->set_visible(starving && hunger > kHungry);
	if (hunger >= kSick) {
		hunger = call(INTERNED("sicken_hunger")) ? 0 : 55; // asks again in 20 s
		return;
	}
	_work_t -= dt;
	if (_work_t <= 0)
		_work_t = call(INTERNED("overwork"));
}

} // namespace godot
