#include "game/people/qahwagi.h"

#include "game/models/coffee_models.h"
#include "game/models/parts.h"
#include "game/stations/ahwa.h"

namespace godot {

namespace {

Node3D *add_tray(bool coffee, Node3D *model) {
	Node3D *tray = Models::baked_mesh(vformat("qahwagi_tray_%d", int(coffee)), Models::builder([coffee] { return CoffeeModels::tray(coffee); }), false, false);
	tray->hide();
	return parts::placed(tray, { 0, 0.98f, -0.42f }, model);
}

} // namespace

void Qahwagi::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_level", "l"), &Qahwagi::set_level);
	ClassDB::bind_method(D_METHOD("home"), &Qahwagi::home);
}

void Qahwagi::_ready() {
	build(CoffeeModels::qahwagi_look());
	no_carry_pose = false;
	_coffee_tray = add_tray(true, model);
	_tea_tray = add_tray(false, model);
	set_level(level);
}

void Qahwagi::set_level(int p_level) {
	level = p_level;
	speed = (1 + 0.2f * (level - 1)) * 3.4f;
}

Vector3 Qahwagi::home() const {
	return Ahwa::site() + Vector3(index * 1.2f - 0.6f, 0, -1.2f);
}

void Qahwagi::_process(double delta) {
	const float dt = lod(delta);
	Ahwa *house = ahwa.get();
	if (dt == 0 || !house)
		return;
	switch (state) {
		case State::IDLE:
			if ((_timer_s -= dt) <= 0)
				_take_order(*house);
			break;
		case State::BREWING:
			face({ 0, 0, -1 }, dt);
			if ((_timer_s -= dt) <= 0)
				_brew(*house);
			break;
		case State::CARRYING:
			_bring(*house);
			break;
	}
	step_path(dt);
	if (state == State::CARRYING)
		_hold_arms(1.3f);
}

// --- An order

void Qahwagi::_take_order(Ahwa &house) {
	_timer_s = 0.4f;
	const Array waiting = house.waiting();
	if (waiting.is_empty() || is_dry(&house)) {
		if (arrived() && ground_distance(get_position(), home()) > 0.5f)
			walk_by({ home() });
		return;
	}
	_seat = waiting[0];
	house.seats[_seat].claimed = true;
	state = State::BREWING;
	_timer_s = 1.4f / (1 + 0.25f * (level - 1));
	walk_by({ home() });
}

void Qahwagi::_brew(Ahwa &house) {
	if (!house.seats[_seat].is_thirsty())
		return _end_order(house, 0.3f);
	_drink = house.brew();
	(_drink == "coffee" ? _coffee_tray : _tea_tray)->show();
	state = State::CARRYING;
	walk_by({ house.seat_pos(_seat) + Vector3(0, 0, 0.55f) });
}

void Qahwagi::_bring(Ahwa &house) {
	if (!house.seats[_seat].is_thirsty())
		return _end_order(house, 0.3f); // the drink is lost
	if (!arrived())
		return;
	house.serve(_seat, _drink);
	_end_order(house, 0.2f);
}

void Qahwagi::_end_order(Ahwa &house, float pause_s) {
	house.seats[_seat].claimed = false;
	_seat = -1;
	_coffee_tray->hide();
	_tea_tray->hide();
	_hold_arms(0);
	state = State::IDLE;
	_timer_s = pause_s;
	walk_by({ home() });
}

void Qahwagi::_hold_arms(float pitch) {
	pitch_limb(ARM_L, pitch);
	pitch_limb(ARM_R, pitch);
}

} // namespace godot
