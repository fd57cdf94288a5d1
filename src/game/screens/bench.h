#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// A profiler that splits every frame into its phases, and prints their averages every five real seconds. It works as a
// pair: the node that is added runs before all others, and adds a partner that runs after them.
class Bench : public Node {
	GDCLASS(Bench, Node)

public:
	static void reset_statics();
	// For timing a section of any code while the profiler runs: prints it when it took more than 2 ms.
	static void section(const String &label, uint64_t since_us);

	void _ready() override;
	void _process(double delta) override;

protected:
	static void _bind_methods();

private:
	void _begin_frame();
	void _end_processing(double delta);
	void _report();

	// What the engine does after all nodes have run, in its order
	void _deferred_stamp();
	void _deferred_stamp2();
	void _timer_stamp();
	void _tween_stamp();
	void _late_stamp();
	void _pre();
	void _post();

	bool first = true;
	double window_t = 0; // real seconds since the last report
};

} // namespace godot
