#include "cores/farm_belts.h"

#include "cores/quorvel.h"

#include <algorithm>

namespace godot {

void ConveyorCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("core_join", "points", "sfx"), &ConveyorCore::core_join);

	BIND_PROPERTY(OBJECT, src);
	BIND_PROPERTY(OBJECT, dst);
	BIND_PROPERTY(ARRAY, kinds);
	BIND_PROPERTY(FLOAT, speed);
	BIND_PROPERTY(FLOAT, spacing);
	BIND_PROPERTY(FLOAT, height);
	BIND_PROPERTY(FLOAT, force_after);
}

void ConveyorCore::core_join(const Array &p_points, Object *p_sfx) {
	sfx = p_sfx;
	_points.clear();
	_segments.clear();
	_length = 0;
	for (int i = 0; i < p_points.size(); i++) {
		_points.push_back(p_points[i]);
		if (i > 0)
			_segments.push_back(_points[i].distance_to(_points[i - 1]));
	}
	for (float segment : _segments)
		_length += segment;
	set_process(true);
}

Array ConveyorCore::goods() const {
	Array all;
	for (const Load &load : _loads)
		all.push_back(load.it);
	return all;
}

bool ConveyorCore::_seen(float margin) const {
	return Quorvel::in_view(_points.front(), margin) || Quorvel::in_view(_points.back(), margin);
}

Vector3 ConveyorCore::point_at(float distance) const {
	size_t i = 0;
	while (i + 1 < _segments.size() && _segments[i] < distance)
		distance -= _segments[i++];
	const float part = std::clamp(distance / std::max(0.001f, _segments[i]), 0.0f, 1.0f);
	return _points[i].lerp(_points[i + 1], part) + Vector3(0, height + 0.05f, 0);
}

void ConveyorCore::_process(double delta) {
	float dt = delta;
	if (_points.size() < 2 || dst.is_null() || !_far.due(_seen(8), 0.25f, dt))
		return;
	if (!_loads.empty()) {
		_advance(dt);
		_deliver(dt);
		if (!_loads.empty() && _loads.back().distance < spacing)
			return; // no place at the start
	}
	_take_in();
}

void ConveyorCore::_advance(float dt) {
	const bool shown = _seen(12);
	float end = _length;
	for (Load &load : _loads) {
		load.distance = std::min(load.distance + speed * dt, std::max(0.0f, end));
		end = load.distance - spacing;
		if (!shown)
			continue; // they catch up when somebody looks
		load.it->set_target(point_at(load.distance));
		load.it->set_target_yaw(0);
		load.it->follow_speed = 40;
	}
}

void ConveyorCore::_deliver(float dt) {
	ItemCore *it = _loads.front().it;
	if (_loads.front().distance < _length - 0.01f || !_may_deliver(it->kind, dt))
		return;
	_force_t = 0;
	_loads.erase(_loads.begin());
	dst->pile->add(it, 0.3f);
	play_at(sfx, INTERNED("worker_drop"), dst->pos, this);
}

bool ConveyorCore::_may_deliver(const String &kind, float dt) {
	if (dst->room(kind) > 0)
		return true;
	if (force_after < 0 || !dst->active || !dst->pile || !dst->accepts.has(kind))
		return false;
	_force_t += dt;
	return _force_t >= force_after;
}

void ConveyorCore::_take_in() {
	if (!src)
		return;
	String wanted;
	int32_t most = 0;
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		if (src->count_kind(kind) == 0)
			continue;
		const auto on_belt = std::count_if(_loads.begin(), _loads.end(), [&kind](const Load &load) { return load.it->kind == kind; });
		const int32_t lacks = dst->room(kind) - int32_t(on_belt);
		if (lacks > most) {
			most = lacks;
			wanted = kind;
		}
	}
	if (most == 0)
		return;
	ItemCore *it = src->take(wanted);
	it->fly_to(point_at(0), 0.25f);
	_loads.push_back({ it, 0 });
}

} // namespace godot
