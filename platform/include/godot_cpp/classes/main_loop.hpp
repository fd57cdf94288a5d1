#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// Signal `on_request_permissions_result(permission, granted)`.
class MainLoop : public Object {
	ENGINE_CLASS(MainLoop, Object)

protected:
	static void _bind_methods();
};

} // namespace godot
