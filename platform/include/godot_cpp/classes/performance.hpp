#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Performance : public Object {
	ENGINE_CLASS(Performance, Object)

protected:
	static void _bind_methods() {}

public:
	enum Monitor {
		TIME_FPS = 0,
		TIME_PROCESS = 1, // seconds
		TIME_PHYSICS_PROCESS = 2, // seconds
		OBJECT_COUNT = 7,
		OBJECT_NODE_COUNT = 9,
		OBJECT_ORPHAN_NODE_COUNT = 10,
		RENDER_TOTAL_OBJECTS_IN_FRAME = 11,
		RENDER_TOTAL_PRIMITIVES_IN_FRAME = 12,
		RENDER_TOTAL_DRAW_CALLS_IN_FRAME = 13,
		MONITOR_MAX = 17,
	};

	static Performance *get_singleton();

	double get_monitor(Monitor monitor) const;

	// Each figure is written here by the part that knows it: the frame writes its times and nodes, the renderer its counts.
	void _set_monitor(Monitor monitor, double value) { values[monitor] = value; }

private:
	double values[MONITOR_MAX] = {};
};

} // namespace godot
