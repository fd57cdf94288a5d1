#pragma once

#include <godot_cpp/classes/node.hpp>

namespace godot {

// Counts down while its node is processed. Signal `timeout`.
class Timer : public Node {
	ENGINE_CLASS(Timer, Node)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	void set_wait_time(double time_sec);
	double get_wait_time() const { return wait_time; }
	void set_one_shot(bool enable) { one_shot = enable; }
	bool is_one_shot() const { return one_shot; }
	void set_autostart(bool enable) { autostart = enable; }
	bool has_autostart() const { return autostart; }
	void start(double time_sec = -1);
	void stop();

	void _engine_process(double delta) override;

private:
	double wait_time = 1;
	double time_left = -1;
	bool one_shot = false;
	bool autostart = false;
};

} // namespace godot
