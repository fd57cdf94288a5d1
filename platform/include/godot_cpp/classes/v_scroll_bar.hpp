#pragma once

#include <godot_cpp/classes/scroll_bar.hpp>

namespace godot {

class VScrollBar : public ScrollBar {
	ENGINE_CLASS(VScrollBar, ScrollBar)

protected:
	static void _bind_methods() {}

public:
	VScrollBar() : ScrollBar(VERTICAL) {}
};

} // namespace godot
