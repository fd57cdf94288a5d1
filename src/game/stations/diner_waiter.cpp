#include "game/stations/diner_waiter.h"

#include "game/people/stack_carrier.h"
#include "game/sound/sfx.h"
#include "game/stations/customer.h"
#include "game/stations/item.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"
#include "support/color.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kAisleZ = 1.2f; // between the rows of tables
constexpr int kMostPlates = 3; // whatever his stack's capacity

int breakfasts_on(const Pile *pile) {
	return pile ? pile->count_kind(WORD("breakfast")) : 0;
}

} // namespace

void DinerWaiter::_bind_methods() {
	ClassDB::bind_method(D_METHOD("can_break"), &DinerWaiter::can_break);
	ClassDB::bind_method(D_METHOD("quiet"), &DinerWaiter::quiet);
}

void DinerWaiter::_ready() {
	build(dictionary_of({ { "skin", any_staff_skin() }, { "shirt", "fafafa"_c }, { "pants", "212121"_c },
			{ "overalls", "263238"_c }, { "hair", "3e2723"_c }, { "style", "short" } }));
	no_carry_pose = false;
	stack->base = Vector3(0, 0.95f, -0.5f); // in front of his chest
	make_staff(3.6f, 1);
}

void DinerWaiter::_process(double delta) {
	const float dt = lod(delta);
	if (dt == 0 || rest_tick(dt))
		return;
	switch (state) {
		case State::IDLE:
			if ((_look_s -= dt) <= 0)
				_take_order();
			break;
		case State::TO_KITCHEN:
			if (arrived())
				_load_plates();
			break;
		case State::TO_GUEST:
			if (!_order_stands())
				release_claims(); // the plates stay on his arm for the next guest
			else if (arrived())
				_serve();
			break;
	}
	step_path(dt);
}

// --- An order

void DinerWaiter::_take_order() {
	_look_s = 0.4f;
	if (!tables->can_process()) // the bank has frozen the diner
		return;
	const bool has_plate = stack->has_kind(WORD("breakfast"));
	if (!has_plate && breakfasts_on(tables->kitchen_pile()) == 0)
		return;
	const std::vector<DinerTables::Place> waiting = tables->waiting_places();
	if (waiting.empty())
		return;
	_order = waiting.front();
	_guest = tables->seat_at(_order).guest;
	tables->seat_at(_order).claimed = true;

	state = has_plate ? State::TO_GUEST : State::TO_KITCHEN;
	if (has_plate)
		walk_by({ tables->beside_seat(_order) });
	else
		_walk_by_aisle(tables->kitchen()->out_zone->pos);
}

// Takes plates for his guest, and for the next ones who wait.
void DinerWaiter::_load_plates() {
	Pile *ready = tables->kitchen_pile();
	const int plates = std::min({ breakfasts_on(ready), int(tables->waiting_places().size()) + 1, kMostPlates });
	if (plates == 0 || !_order_stands())
		return release_claims();
	for (int i = 0; i < plates; i++)
		stack->add(ready->take(WORD("breakfast")));
	Sfx::instance->play_at("worker_pick", get_global_position(), get_instance_id());
	state = State::TO_GUEST;
	_walk_by_aisle(tables->beside_seat(_order));
}

void DinerWaiter::_serve() {
	if (Item *plate = Object::cast_to<Item>(stack->take(WORD("breakfast")))) {
		tables->serve(_order.table, _order.seat, plate);
		work_done(1);
	}
	release_claims();
	_look_s = 0.3f;
}

bool DinerWaiter::_order_stands() const {
	if (!_guest)
		return false;
	const DinerTables::Seat &seat = tables->seat_at(_order);
	return seat.guest == _guest && seat.is_hungry();
}

void DinerWaiter::_walk_by_aisle(const Vector3 &to) {
	walk_by({ { get_position().x, 0, kAisleZ }, { to.x, 0, kAisleZ }, to });
}

// --- Breaks

void DinerWaiter::release_claims() {
	if (_order_stands())
		tables->seat_at(_order).claimed = false;
	_guest = {};
	state = State::IDLE;
}

bool DinerWaiter::can_break() {
	return state == State::IDLE && stack->count() == 0;
}

bool DinerWaiter::quiet() {
	return can_break() && tables->waiting_places().empty();
}

} // namespace godot
