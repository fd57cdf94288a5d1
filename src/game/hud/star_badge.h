#pragma once

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// The star of an achievement: gold when it is earned, else grey.
class StarBadge : public Control {
	GDCLASS(StarBadge, Control)

public:
	static StarBadge *make(bool lit, float size);
	void _draw() override;

	bool lit = false;

protected:
	static void _bind_methods() {}
};

} // namespace godot
