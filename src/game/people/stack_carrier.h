#pragma once

#include "cores/farm_items.h"

#include <vector>

namespace godot {

class Label3D;

// What a person carries, with the number of what isn't drawn and the ropes of led calves.
class StackCarrier : public StackCore {
	GDCLASS(StackCarrier, StackCore)

public:
	static constexpr int kShownOnAFarmer = 8; // above this, a number shows how many there are

	void changed() override;
	void cart_changed(int32_t n) override;
	void _rope(int i, const Vector3 &b, const Vector3 &a); // between two points of the world
	void _ropes(int n); // hides those from number n on

	// Made when first needed
	Label3D *count_label = nullptr;
	Label3D *cart_label = nullptr;
	std::vector<MeshInstance3D *> ropes;

	Node3D *lines = nullptr; // holds what else is written over the carrier's head; hidden while the number shows

protected:
	static void _bind_methods();

private:
	int on_cart_label = -1;
};

} // namespace godot
