#pragma once

#include "game/people/walker.h"
#include "support/weak_node.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Ahwa;

// A waiter of the coffee house: brews at the kiosk and carries the drink to whoever has waited longest. He isn't staff:
// he takes no breaks, and his level is bought.
class Qahwagi : public Walker {
	GDCLASS(Qahwagi, Walker)

public:
	enum class State { IDLE, BREWING, CARRYING };

	void _ready() override;
	void _process(double delta) override;
	void set_level(int p_level);
	Vector3 home() const; // in front of the kiosk, in the world

	// Set before he is added
	WeakNode<Ahwa> ahwa;
	int index = 0; // among its waiters

	int level = 1;
	State state = State::IDLE;

protected:
	static void _bind_methods();

private:
	void _take_order(Ahwa &house);
	void _brew(Ahwa &house);
	void _bring(Ahwa &house);
	void _end_order(Ahwa &house, float pause_s);
	void _hold_arms(float pitch);

	int _seat = -1; // being served
	String _drink;
	float _timer_s = 0; // until he looks for work again, or until the drink is brewed
	Node3D *_coffee_tray = nullptr, *_tea_tray = nullptr;
};

} // namespace godot
