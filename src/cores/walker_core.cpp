#include "cores/core_util.h"
#include "cores/farm_items.h"
#include "cores/quorvel.h"
#include "cores/vehicle.h"

#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

constexpr float kNearView = 8; // metres outside the view within which people are still updated every frame
constexpr float kSeen = 4; // and within which they are turned and animated
constexpr float kReached = 0.15f; // a path point this near is dropped
constexpr float kFarStep_s = 0.1f;
constexpr double kFarVisit_s = 0.3; // between two visits of a far walker
constexpr uint64_t kFarBudget_us = 2500; // per frame, for all of them

struct FarWalker {
	uint64_t id; // to check that the walker still lives
	WalkerCore *walker;
};

std::vector<FarWalker> far_walkers; // in the order in which they were parked
uint32_t far_cursor = 0;
double far_clock_s = 0;
Rect2 looked_at; // the view when parked walkers were last looked for

Vector3 ground_offset(const Vector3 &from, const Vector3 &to) {
	return Vector3(to.x - from.x, 0, to.z - from.z);
}

Vector3 flattened(const Vector3 &p) {
	return Vector3(p.x, 0, p.z);
}

} // namespace

void WalkerCore::reset_statics() {
	boost = 1;
	far_walkers.clear();
	far_cursor = 0;
	far_clock_s = 0;
	looked_at = Rect2();
}

void WalkerCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("core_bind", "model", "stack", "parts"), &WalkerCore::core_bind);
	ClassDB::bind_method(D_METHOD("set_far_skip", "v"), &WalkerCore::set_far_skip);
	ClassDB::bind_method(D_METHOD("set_brain", "b"), &WalkerCore::set_brain);
	ClassDB::bind_method(D_METHOD("get_brain"), &WalkerCore::get_brain);
	ClassDB::bind_method(D_METHOD("walk_to", "points"), &WalkerCore::walk_to);
	ClassDB::bind_method(D_METHOD("arrived"), &WalkerCore::arrived);
	ClassDB::bind_method(D_METHOD("face", "dir", "dt"), &WalkerCore::face);
	ClassDB::bind_method(D_METHOD("core_step", "dt"), &WalkerCore::core_step);
	ClassDB::bind_method(D_METHOD("lod", "dt"), &WalkerCore::lod);
	ClassDB::bind_method(D_METHOD("rest_step", "dt"), &WalkerCore::rest_step);
	ClassDB::bind_method(D_METHOD("core_animate", "dt", "carrying"), &WalkerCore::core_animate);
	ClassDB::bind_static_method("WalkerCore", D_METHOD("tick_far", "dt"), &WalkerCore::tick_far);
	ClassDB::bind_static_method("WalkerCore", D_METHOD("set_boost", "v"), &WalkerCore::set_boost);

	ClassDB::bind_method(D_METHOD("set_path", "v"), &WalkerCore::set_path);
	ClassDB::bind_method(D_METHOD("get_path"), &WalkerCore::get_path);

	BIND_PROPERTY(FLOAT, speed);
	BIND_PROPERTY(FLOAT, rest_mult);
	BIND_PROPERTY(FLOAT, cover_speed);
	BIND_PROPERTY_VIA(FLOAT, _phase, set_phase, get_phase);
	BIND_PROPERTY(VECTOR3, velocity);
	ADD_PROPERTY(PropertyInfo(Variant::ARRAY, "path", PROPERTY_HINT_ARRAY_TYPE, "Vector3"), "set_path", "get_path");
	BIND_PROPERTY_VIA(BOOL, _idle, set_idle, get_idle);
	BIND_PROPERTY_VIA(INT, _idle_count, set_idle_count, get_idle_count);
	BIND_PROPERTY(FLOAT, rest_wait);
}

WalkerCore::~WalkerCore() {
	if (brain.is_valid() && brain->walker == this)
		brain->walker = nullptr; // others may still hold the brain
}

void WalkerCore::core_bind(Node3D *p_model, Object *stack, const Array &p_parts) {
	ERR_FAIL_COND_MSG(p_parts.size() < 5, "A walker has five parts.");
	model = p_model;
	stack_core = Object::cast_to<StackCore>(stack);
	for (int i = 0; i < 5; i++)
		parts[i] = Object::cast_to<Node3D>(p_parts[i]);
}

void WalkerCore::set_brain(const Ref<WalkerBrain> &b) {
	ERR_FAIL_COND(b.is_null());
	if (brain.is_valid() && brain != b && brain->walker == this)
		brain->walker = nullptr;
	brain = b;
	brain->walker = this;
	set_process(true);
}

void WalkerCore::_process(double delta) {
	if (brain.is_null()) {
		set_process(false);
		return;
	}
	const Ref<WalkerBrain> thinking = brain; // it may be replaced while it thinks
	thinking->think(delta);
}

void WalkerCore::_notification(int what) {
	if (what == NOTIFICATION_ENTER_TREE && _parked)
		_wake(); // its entry in the far list is dropped at the next visit
}

void WalkerCore::_wake() {
	_parked = false;
	set_process(true);
	if (stack_core)
		stack_core->park(false);
}

// --- Walking

void WalkerCore::walk_to(const Array &points) {
	const Array copy = points.duplicate(); // `points` may be the path itself
	path.clear();
	for (int i = 0; i < copy.size(); i++)
		path.append(flattened(copy[i]));
}

void WalkerCore::walk_by(std::initializer_list<Vector3> points) {
	path.clear();
	for (const Vector3 &p : points)
		path.append(flattened(p));
}

int WalkerCore::carried_count() const {
	return stack_core ? stack_core->count() : 0;
}

bool WalkerCore::is_seen() const {
	return is_inside_tree() && Quorvel::in_view(get_global_position(), kSeen);
}

bool WalkerCore::core_step(float dt) {
	// Crews are children of their station: their place in the world decides whether they are in view,
	// but their path is in the station's frame.
	if (!Quorvel::in_view(get_global_position(), kNearView)) {
		_far_step_s += dt;
		if (_far_step_s >= kFarStep_s) {
			_far_step(_far_step_s);
			_far_step_s = 0;
		}
		return false;
	}
	_far_step_s = 0;

	const Vector3 at = get_position();
	Vector3 wanted;
	if (!path.is_empty()) {
		const Vector3 offset = ground_offset(at, path[0]);
		if (offset.length() < kReached) {
			path.pop_front(); // slows down for this frame
			if (path.is_empty())
				velocity = velocity.limit_length(speed); // somebody in a hurry stops where others do, not inside the stall
		} else {
			wanted = offset.normalized() * _pace();
		}
	}
	if (!Vehicle::all.empty() && Vehicle::comes_by(get_global_position(), wanted))
		wanted = Vector3();
	velocity += (wanted - velocity) * eased(10, dt);

	const bool still = path.is_empty() && velocity.length_squared() < 0.0004f;
	const int carried = carried_count();
	if (still && _idle && carried == _idle_count)
		return false;
	_idle = still;
	_idle_count = carried;

	Vector3 step = velocity * dt;
	if (!path.is_empty()) {
		const Vector3 offset = ground_offset(at, path[0]);
		if (step.length_squared() >= offset.length_squared())
			step = offset;
	}
	set_position(at + step);
	if (!is_seen()) {
		_idle = false;
		return false;
	}
	face(velocity, dt);
	return true;
}

// For a walker that nobody sees: it follows the path point by point, without easing, turning or animation.
void WalkerCore::_far_step(float t) {
	velocity = Vector3();
	float left = _pace() * t;
	if (!(left > 0) || path.is_empty())
		return; // somebody who sits there keeps the pose
	_idle = false;
	Vector3 at = get_position();
	while (left > 0 && !path.is_empty()) {
		const Vector3 next = path[0];
		const Vector3 offset = ground_offset(at, next);
		const float length = offset.length();
		if (left < length) {
			at += offset * (left / length);
			break;
		}
		at = Vector3(next.x, at.y, next.z);
		left -= length;
		path.pop_front();
	}
	set_position(at);
}

void WalkerCore::face(const Vector3 &dir, float dt) {
	if (!model || dir.length_squared() <= 0.0004f)
		return;
	Vector3 rotation = model->get_rotation();
	if (turn_towards(rotation.y, yaw_along(dir), 14, dt))
		model->set_rotation(rotation);
}

void WalkerCore::core_animate(float dt, bool carrying) {
	const float pace = velocity.length() / std::max(speed, 0.1f), moving = std::min(pace, 1.0f);
	if (moving > 0.05f)
		_phase = std::fmod(_phase + dt * (7 * pace + 4), float(Math_TAU)); // or somebody in a hurry would glide
	Quorvel::swing_limbs(parts, _phase, moving, carrying);
}

bool WalkerCore::rest_step(float dt) {
	_rest_s += dt;
	if (_rest_s < rest_wait)
		return false;
	const float since_s = _rest_s;
	_rest_s = 0;
	return rest_due(since_s);
}

// --- Out of view

float WalkerCore::lod(float dt) {
	if (_far_ticking || Quorvel::in_view(get_global_position(), kNearView))
		return dt;
	_parked = true;
	_far_last = far_clock_s;
	set_process(false);
	if (stack_core)
		stack_core->park(true);
	if (!_listed) {
		_listed = true;
		far_walkers.push_back({ get_instance_id(), this });
	}
	return dt;
}

// When the view glides or jumps, their next visit comes too late: they would stand there without their loads.
void WalkerCore::look_for_parked() {
	if (Quorvel::view_moved(looked_at) < 2)
		return;
	looked_at = Quorvel::view_rect();
	for (const auto &[id, walker] : far_walkers) {
		if (!live(id) || !walker->is_inside_tree() || !Quorvel::in_view(walker->get_global_position(), kNearView))
			continue;
		if (walker->_parked)
			walker->_wake();
		else if (walker->stack_core) // he woke in this very frame, before the view jumped to him
			walker->stack_core->park(false);
	}
}

int WalkerCore::far_count() {
	return int(far_walkers.size());
}

void WalkerCore::tick_far(double dt) {
	far_clock_s += dt;
	if (far_walkers.empty())
		return;
	const size_t n = far_walkers.size();
	const size_t visits = std::min(n, size_t(std::max(std::ceil(dt * n / kFarVisit_s), 0.0)) + 1);
	const Time *clock = Time::get_singleton();
	const uint64_t start_us = clock->get_ticks_usec();
	for (size_t i = 0; i < visits && !far_walkers.empty() && clock->get_ticks_usec() - start_us <= kFarBudget_us; i++) {
		if (far_cursor >= far_walkers.size())
			far_cursor = 0;
		fetch_early(far_walkers[(far_cursor + 1) % far_walkers.size()].walker);
		const auto entry = far_walkers.begin() + far_cursor;
		const uint64_t id = entry->id;
		WalkerCore *walker = entry->walker;
		if (!live(id)) {
			far_walkers.erase(entry);
			continue;
		}
		if (!walker->_parked || !walker->is_inside_tree()) {
			walker->_listed = false;
			far_walkers.erase(entry);
			continue;
		}
		const double elapsed_s = far_clock_s - walker->_far_last;
		walker->_far_last = far_clock_s;
		if (!walker->can_process()) { // time in pause is dropped
			far_cursor++;
			continue;
		}
		if (Quorvel::in_view(walker->get_global_position(), kNearView))
			walker->_wake(); // the next visit drops the entry
		far_cursor++;
		if (elapsed_s <= 0 || walker->far_skip)
			continue;
		walker->_far_ticking = true;
		if (walker->brain.is_valid())
			walker->WalkerCore::_process(elapsed_s);
		else
			walker->_process(elapsed_s);
		if (live(id)) // it may have been freed
			walker->_far_ticking = false;
	}
}

} // namespace godot
