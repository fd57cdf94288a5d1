#pragma once
// The newer drivers. The game only asks whether they are there.

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class RenderingDevice : public Object {
	ENGINE_CLASS(RenderingDevice, Object)

protected:
	static void _bind_methods() {}
};

} // namespace godot
