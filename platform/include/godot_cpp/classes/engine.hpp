#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string_name.hpp>

namespace godot {

class MainLoop;

class Engine : public Object {
	ENGINE_CLASS(Engine, Object)

protected:
	static void _bind_methods() {}

public:
	static Engine *get_singleton();

	void set_time_scale(double time_scale);
	double get_time_scale();
	uint64_t get_process_frames() const;
	double get_frames_per_second() const;
	MainLoop *get_main_loop() const;
	Dictionary get_version_info() const; // "major", "minor", "patch", "string", …

	// Objects that are reached by name; phone plug-ins among them.
	bool has_singleton(const StringName &name) const;
	Object *get_singleton(const StringName &name) const; // error line and null when absent
	void register_singleton(const StringName &name, Object *instance);
	void unregister_singleton(const StringName &name);
};

} // namespace godot
