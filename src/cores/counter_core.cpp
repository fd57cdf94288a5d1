#include "cores/farm_shop.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr double kTick_s = 1 / 15.0; // a turn's length at 60 frames a second
constexpr int kMostTicks = 8; // in one turn
constexpr int32_t kPlaces = 5; // customers and ghosts together
constexpr float kOrderSwitch_s = 3; // without the wanted kind
constexpr float kPatience_s = 90; // times CustomerBrain::patience

} // namespace

void CounterCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("slow_join"), &CounterCore::slow_join);
	ClassDB::bind_method(D_METHOD("slot", "i"), &CounterCore::slot);
	ClassDB::bind_method(D_METHOD("stocked"), &CounterCore::stocked);
	ClassDB::bind_method(D_METHOD("waiting"), &CounterCore::waiting);
	ClassDB::bind_method(D_METHOD("ghost_count"), &CounterCore::ghost_count);
	ClassDB::bind_method(D_METHOD("peek_ghost"), &CounterCore::peek_ghost);
	ClassDB::bind_method(D_METHOD("pop_ghost"), &CounterCore::pop_ghost);
	ClassDB::bind_static_method("CounterCore", D_METHOD("set_rush", "v"), &CounterCore::set_rush);
	ClassDB::bind_static_method("CounterCore", D_METHOD("set_spawn_mult", "v"), &CounterCore::set_spawn_mult);
	ClassDB::bind_static_method("CounterCore", D_METHOD("get_spawn_mult"), &CounterCore::get_spawn_mult);

	BIND_PROPERTY(STRING, product);
	BIND_PROPERTY(ARRAY, products);
	BIND_PROPERTY(ARRAY, queue);
	BIND_PROPERTY(FLOAT, spawn_z);
	BIND_PROPERTY(BOOL, settle_pending);
	BIND_PROPERTY(FLOAT, clock);
	BIND_PROPERTY(OBJECT, stock);
	BIND_PROPERTY_VIA(INT, level, set_level_raw, get_level);
}

void CounterCore::slow_join() {
	Quorvel::slow_add_cb(this, [](Node *counter, double elapsed_s) { static_cast<CounterCore *>(counter)->_take_turn(elapsed_s); });
}

// A tick hands over one good at most. A turn that slow frames made longer therefore has several, or less would be sold.
void CounterCore::_take_turn(double elapsed_s) {
	_behind_s += elapsed_s;
	int ticks = 0;
	do {
		const double step = ++ticks < kMostTicks ? std::min(_behind_s, kTick_s) : _behind_s;
		_behind_s -= step;
		_tick(step);
	} while (_behind_s > 0.99 * kTick_s);
}

Vector3 CounterCore::slot(int32_t i) const {
	return get_global_position() + Vector3(0, 0, 1.6f + 1.15f * i);
}

// --- Stock

int32_t CounterCore::stocked() const {
	int32_t n = 0;
	for (int i = 0; i < products.size(); i++)
		n += _in_stock(products[i]);
	return n;
}

// The first product in stock.
String CounterCore::_stocked_kind() const {
	for (int i = 0; i < products.size(); i++)
		if (_in_stock(products[i]) > 0)
			return products[i];
	return String();
}

// 0 up to 24 goods, 1 from 96: a full counter draws more customers, who order more.
float CounterCore::_fill() const {
	return std::clamp((stocked() / 96.0f - 0.25f) / 0.75f, 0.0f, 1.0f);
}

// How long it takes to hand over one good.
float CounterCore::_unit_s() const {
	return 0.16f * std::pow(0.85f, float(level - 1));
}

// --- Ghosts

Dictionary CounterCore::peek_ghost() const {
	Dictionary ghost;
	ERR_FAIL_COND_V(_ghosts.empty(), ghost);
	const CustomerGhost &front = _ghosts.front();
	ghost["kind"] = front.kind;
	ghost["n"] = front.n;
	ghost["vip"] = front.vip;
	ghost["wait"] = front.wait;
	ghost["walk"] = front.walk;
	return ghost;
}

void CounterCore::pop_ghost() {
	ERR_FAIL_INDEX(0, ghost_count());
	_ghosts.erase(_ghosts.begin());
}

void CounterCore::_push_ghost(bool walk) {
	const bool vip = UtilityFunctions::randf() < 0.07;
	const int64_t kinds = products.size();
	const String kind = kinds > 1 ? String(products[UtilityFunctions::randi() % kinds]) : product;
	const int32_t n = int32_t(UtilityFunctions::randi_range(2, 4)) + int32_t(4 * _fill() + 0.5f);
	_ghosts.push_back({ kind, n, vip, 0, walk });
}

// --- The tick

void CounterCore::_tick(float dt) {
	const Vector3 at = get_global_position();
	if (!_far.due(Quorvel::in_view(at, 8), 0.3f, dt))
		return;
	clock += dt;
	const bool shown = Quorvel::in_view(at, 12) || Quorvel::in_view(Vector3(at.x, 0, spawn_z), 4);

	// Customers count up their own wait. It stands still while their kind is in stock.
	for (int i = 0; i < queue.size(); i++)
		if (CustomerBrain *mind = _mind_of(_customer(i)))
			if (_in_stock(mind->kind) > 0)
				mind->wait = std::max(0.0f, mind->wait - dt);

	_arrivals(dt, shown);
	if (shown) {
		_serve_t = 0;
		if (!_ghosts.empty())
			show_ghosts();
		if (settle_pending)
			settle_cash();
	} else if (queue.is_empty()) {
		_serve_ghosts(dt);
	}

	if (queue.is_empty())
		return;
	WalkerCore *front = _customer(0);
	if (CustomerBrain *mind = _mind_of(front))
		_serve_front(front, mind, dt);
}

WalkerCore *CounterCore::_customer(int32_t i) const {
	return Object::cast_to<WalkerCore>(queue[i]);
}

CustomerBrain *CounterCore::_mind_of(WalkerCore *customer) {
	return customer ? Object::cast_to<CustomerBrain>(customer->brain.ptr()) : nullptr;
}

void CounterCore::_arrivals(float step, bool shown) {
	_spawn_t -= step;
	if (waiting() >= kPlaces || _spawn_t > 0)
		return;
	float next_s = (rush ? 0.45f : 1.4f) * spawn_mult * (1 - 0.6f * _fill());
	if (stocked() == 0)
		next_s *= 3;
	if (!shown)
		next_s += std::max(_spawn_t, -0.3f); // keeps what is overdue: otherwise the long steps out of view would lose customers
	_spawn_t = next_s;
	_push_ghost(shown);
}

// Counts how long the front order has waited for a kind that ran out, though others are in stock. Returns whether it does.
bool CounterCore::_count_stuck(const String &k, float step) {
	const bool stuck = products.size() > 1 && _in_stock(k) == 0 && stocked() > 0;
	_switch_t = stuck ? _switch_t + step : 0;
	return stuck;
}

// --- Out of view

void CounterCore::_serve_ghosts(float step) {
	if (_ghosts.empty())
		return;
	for (CustomerGhost &ghost : _ghosts)
		if (_in_stock(ghost.kind) < ghost.units())
			ghost.wait += step;

	CustomerGhost &front = _ghosts.front();
	if (_count_stuck(front.kind, step)) {
		if (_switch_t > kOrderSwitch_s) {
			_switch_t = 0;
			front.wait += 6;
			front.kind = _stocked_kind();
		}
		return;
	}
	_serve_t += serving * step;
	int32_t units = front.units();
	const float service_s = 0.45f + _unit_s() * units;
	if (_serve_t < service_s)
		return;
	const int32_t have = _in_stock(front.kind);
	if (have < units) {
		if (front.wait <= kPatience_s * CustomerBrain::patience)
			return;
		units = have; // takes what is in stock
	}
	_serve_t -= service_s;
	const CustomerGhost served = front;
	if (units > 0)
		stock->drop(served.kind, units);
	call(INTERNED("_pay"), served.kind, units, served.vip, CustomerBrain::mood_for(served.wait), true);
	pop_ghost();
}

// --- At the counter

void CounterCore::_serve_front(WalkerCore *front, CustomerBrain *mind, float step) {
	const bool here = front->arrived();
	mind->show_bubble(here);
	if (!here)
		return;
	front->face(Vector3(0, 0, -1), step);
	if (mind->wait > kPatience_s * CustomerBrain::patience) {
		_give_up(front, mind);
		return;
	}

	if (mind->got > 0) {
		_switch_t = 0; // an order that has been begun keeps its kind
	} else if (_count_stuck(mind->kind, step) && _switch_t > kOrderSwitch_s) {
		_switch_t = 0;
		front->call(INTERNED("change_order"), _stocked_kind());
	}

	if (mind->got >= mind->want) {
		_give_t = 0;
		call(INTERNED("serve"), front);
		return;
	}
	_give_t += serving * step; // goes on while the kind is missing: the first good of a new load is handed over at once
	if (_give_t >= _unit_s() && _in_stock(mind->kind) > 0) {
		_give_t = 0;
		call(INTERNED("give"), front);
	}
}

void CounterCore::_give_up(WalkerCore *front, CustomerBrain *mind) {
	mind->want = mind->got;
	if (mind->got > 0) {
		call(INTERNED("serve"), front);
		return;
	}
	call(INTERNED("_pay"), mind->kind, 0, mind->vip, mind->mood_mult(), false);
	send_off_front(front, mind);
}

void CounterCore::send_off_front(WalkerCore *front, CustomerBrain *mind) {
	mind->leaving = true;
	mind->show_bubble(false);
	const float aside = get_global_position().x + kLeaversLane;
	front->walk_by({ Vector3(aside, 0, front->get_position().z + 0.6f), Vector3(aside, 0, spawn_z + 2) });
	queue.pop_front();
	for (int i = 0; i < queue.size(); i++)
		if (WalkerCore *next = _customer(i))
			next->walk_by({ slot(i) });
}

} // namespace godot
