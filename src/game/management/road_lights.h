#pragma once

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// The lamp posts along one region's road. Together they are a station whose power can fail.
class RoadLights : public Node3D {
	GDCLASS(RoadLights, Node3D)

public:
	String region_id;

protected:
	static void _bind_methods() {}
};

} // namespace godot
