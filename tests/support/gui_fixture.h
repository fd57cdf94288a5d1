#pragma once

#include "support/fixture.h"

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/theme.hpp>

#include <ostream>

namespace godot {

// A canvas of 720 × 1560 with a control that fills it, in the game's font.
struct GuiTest : KestovaTest {
	Control *hud = nullptr;

	void SetUp() override;

	// Something of this size.
	static Control *block(float width, float height, Control::SizeFlags across = Control::SIZE_FILL, Control::SizeFlags down = Control::SIZE_FILL);

	template <class T>
	T *put(T *control, const Rect2 &rect) {
		hud->add_child(control);
		control->set_position(rect.position);
		control->set_size(rect.size);
		return control;
	}
};

inline void PrintTo(const Rect2 &r, std::ostream *out) {
	*out << "(" << r.position.x << ", " << r.position.y << ") " << r.size.x << " x " << r.size.y;
}
inline void PrintTo(const Vector2 &v, std::ostream *out) {
	*out << "(" << v.x << ", " << v.y << ")";
}

} // namespace godot
