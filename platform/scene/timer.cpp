#include <godot_cpp/classes/timer.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Timer)

void Timer::_notification(int what) {
	if (what == NOTIFICATION_READY && autostart)
		start();
}

void Timer::set_wait_time(double time_sec) {
	ERR_FAIL_COND_MSG(time_sec <= 0, "Time should be greater than zero.");
	wait_time = time_sec;
}

void Timer::start(double time_sec) {
	ERR_FAIL_COND_MSG(!is_inside_tree(), "Timer was not added to the scene tree.");
	if (time_sec > 0)
		set_wait_time(time_sec);
	time_left = wait_time;
	_set_engine_process(true);
}

void Timer::stop() {
	time_left = -1;
	_set_engine_process(false);
}

void Timer::_engine_process(double delta) {
	static const StringName timeout("timeout");
	time_left -= delta;
	if (time_left > 0)
		return;
	if (one_shot)
		stop();
	else
		time_left = MAX(time_left + wait_time, 1e-9); // at most one timeout a frame
	emit_signal(timeout);
}

void Timer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("start", "time_sec"), &Timer::start, DEFVAL(-1.0));
	ClassDB::bind_method(D_METHOD("stop"), &Timer::stop);
	ClassDB::bind_method(D_METHOD("set_wait_time", "time_sec"), &Timer::set_wait_time);
	ClassDB::bind_method(D_METHOD("get_wait_time"), &Timer::get_wait_time);
	ClassDB::bind_method(D_METHOD("set_one_shot", "enable"), &Timer::set_one_shot);
	ClassDB::bind_method(D_METHOD("is_one_shot"), &Timer::is_one_shot);
	ClassDB::bind_method(D_METHOD("set_autostart", "enable"), &Timer::set_autostart);
	ClassDB::bind_method(D_METHOD("has_autostart"), &Timer::has_autostart);
	ADD_PROPERTY(PropertyInfo(Variant::FLOAT, "wait_time"), "set_wait_time", "get_wait_time");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "one_shot"), "set_one_shot", "is_one_shot");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "autostart"), "set_autostart", "has_autostart");
	ADD_SIGNAL(MethodInfo("timeout"));
}

} // namespace godot
