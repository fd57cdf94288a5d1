#pragma once

#include "cores/farm_shop.h"
#include "game/people/walker.h"

namespace godot {

class Item;
class Pile;

// A hired hand who harvests one field onto its pallet. The fields below are set before it enters the tree.
class Worker : public Walker {
	GDCLASS(Worker, Walker)

public:
	void _ready() override;
	Item *new_item();
	bool can_break() override { return mind->can_break(); }
	bool quiet() override;

	FieldCore *field = nullptr;
	Pile *pallet = nullptr;
	Vector3 drop_point; // where it stands to unload
	String product = "egg";
	int cells_per_pick = 3; // plants that make one good

	Ref<WorkerBrain> mind = Ref<WorkerBrain>(memnew(WorkerBrain)); // the core's `brain`

protected:
	static void _bind_methods();
};

} // namespace godot
