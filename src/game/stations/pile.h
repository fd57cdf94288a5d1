#pragma once

#include "cores/farm_items.h"

namespace godot {

class Label3D;

// A heap of goods that shows their number when it holds more than it draws.
class Pile : public PileCore {
	GDCLASS(Pile, PileCore)

public:
	struct Layout {
		int cols, rows; // along x and z
		Vector2 spacing;
		int shown; // goods that are drawn; 0: all
		bool flat = false; // for live goods: nothing stacks
	};
	static Pile *make(const Layout &layout, float layer_h, const Vector3 &position, Node *parent);

	void _count_sign() override;

	Label3D *sign = nullptr; // from the first overflow on

protected:
	static void _bind_methods();

private:
	int on_sign = -1; // the number that it shows
};

} // namespace godot
