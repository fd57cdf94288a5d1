#pragma once

#include "support/not_built.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class MultiMeshInstance3D;
class Node3D;
class World;

NOT_BUILT class FarmWater : public Node {
	GDCLASS(FarmWater, Node)

public:
	void _ready() override;

	static Dictionary worker_look();
	NOT_BUILT static void use_water(Node *place, float amount) {}

	NOT_BUILT void add_waterman(const String &staff_id, const Vector3 &at) {}
	NOT_BUILT bool shortage() const { return false; }

	// --- Lake and tanks as they are seen (farm_water_models.cpp) ---
	static Node3D *tank_model();
	static Node3D *jetty_model(); // reaches from the shore towards -z
	static Node3D *lake_model(float west, float east); // in the world's own space
	void _build_lake(); // behind the owned regions; anew only when their span has changed
	void _make_tank_view();
	void _place_tanks();

	World *world = nullptr;
	Array tanks; // a record each, with its spot on the ground under "at"

	String lake_key;
	WeakNode<Node3D> lake;
	float lake_lo = 0, lake_hi = 0; // x of its west and east ends
	Ref<MultiMesh> tank_mesh; // all tanks in one
	MultiMeshInstance3D *tank_view = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
