#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

class ColorRect : public Control {
	ENGINE_CLASS(ColorRect, Control)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	void set_color(const Color &color);
	Color get_color() const { return color; }

private:
	Color color = Color(1, 1, 1, 1);
};

} // namespace godot
