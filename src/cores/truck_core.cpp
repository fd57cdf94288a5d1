#include "cores/farm_belts.h"

#include "cores/quorvel.h"

namespace godot {

namespace {

constexpr float kSlow = 1.6f, kLate = 4; // times the good time
constexpr float kBoard_s = 0.1f;

} // namespace

void TruckCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("core_join", "bed"), &TruckCore::core_join);
	ClassDB::bind_method(D_METHOD("order_changed"), &TruckCore::order_changed);
	ClassDB::bind_method(D_METHOD("speed_mult"), &TruckCore::speed_mult);
	BIND_CONSTANT(AWAY);
	BIND_CONSTANT(ARRIVE);
	BIND_CONSTANT(WAIT);
	BIND_CONSTANT(LEAVE);

	BIND_PROPERTY(INT, state);
	BIND_PROPERTY(DICTIONARY, order);
	BIND_PROPERTY_VIA(FLOAT, _t, set_t, get_t);
	BIND_PROPERTY_VIA(FLOAT, _elapsed, set_elapsed, get_elapsed);
	BIND_PROPERTY_VIA(FLOAT, _good_time, set_good_time, get_good_time);
	BIND_PROPERTY_VIA(BOOL, _hurried, set_hurried, get_hurried);
}

void TruckCore::core_join(Object *p_bed) {
	bed = Object::cast_to<PileCore>(p_bed);
	set_process(true);
}

void TruckCore::order_changed() {
	_lines.clear();
	const Array kinds = order.keys();
	for (int i = 0; i < kinds.size(); i++)
		_lines.push_back({ kinds[i], order[kinds[i]] });
}

float TruckCore::speed_mult() const {
	if (_elapsed <= _good_time)
		return 1;
	return _elapsed <= kSlow * _good_time ? 0.75f : 0.5f;
}

void TruckCore::_process(double delta) {
	if (!bed)
		return; // not joined yet
	float dt = delta;
	const bool near_view = Quorvel::in_view(get_global_position(), 8);
	if (!_far.due(near_view, 0.25f, dt))
		return;
	switch (state) {
		case AWAY:
			_t -= dt;
			if (_t <= 0)
				call(INTERNED("arrive"));
			break;
		case WAIT:
			_wait(dt, near_view);
			break;
		case LEAVE:
			bed->_reflow(); // the goods ride along
			break;
	}
}

void TruckCore::_wait(float dt, bool near_view) {
	_elapsed += dt;
	_board_t += dt;
	if (near_view && _board_t >= kBoard_s) {
		_board_t = 0;
		call(INTERNED("_update_board"));
	}
	if (!_hurried && _elapsed > kSlow * _good_time) {
		_hurried = true;
		call(INTERNED("hurry"));
	}
	for (const Line &line : _lines) {
		if (bed->count_kind(line.kind) >= line.n)
			continue;
		if (_elapsed >= kLate * _good_time)
			call(INTERNED("on_late"));
		return;
	}
	call(INTERNED("on_full"));
}

} // namespace godot
