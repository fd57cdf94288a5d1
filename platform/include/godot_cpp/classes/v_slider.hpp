#pragma once

#include <godot_cpp/classes/slider.hpp>

namespace godot {

class VSlider : public Slider {
	ENGINE_CLASS(VSlider, Slider)

protected:
	static void _bind_methods() {}

public:
	VSlider() : Slider(VERTICAL) {}
};

} // namespace godot
