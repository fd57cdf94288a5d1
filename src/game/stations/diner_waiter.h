#pragma once

#include "game/people/walker.h"
#include "game/stations/diner_tables.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

// The diner's hired waiter: fetches breakfasts from the kitchen and serves whoever has waited longest.
class DinerWaiter : public Walker {
	GDCLASS(DinerWaiter, Walker)

public:
	enum class State { IDLE, TO_KITCHEN, TO_GUEST };

	void _ready() override;
	void _process(double delta) override;

	bool can_break() override;
	bool quiet() override;
	void release_claims() override;

	DinerTables *tables = nullptr; // set before it is added; outlives the waiter
	State state = State::IDLE;

protected:
	static void _bind_methods();

private:
	void _take_order();
	void _load_plates();
	void _serve();
	bool _order_stands() const;
	void _walk_by_aisle(const Vector3 &to);

	DinerTables::Place _order = {};
	WeakNode<Customer> _guest; // whose order it is
	float _look_s = 0; // until it looks for work again
};

} // namespace godot
