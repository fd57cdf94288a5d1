#include <godot_cpp/classes/class_db_singleton.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/scene_tree.hpp>

#include "core/clock.h"

#include <godot_cpp/core/error_macros.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Engine)
ENGINE_CLASS_IMPL(Performance)
ENGINE_CLASS_IMPL(ClassDBSingleton)

// ---- Engine ----

namespace {

// Plug-ins by name, in the order in which they came. Only their ids are kept: a freed one is absent.
Dictionary &singletons() {
	static Dictionary *all = new Dictionary;
	return *all;
}

} // namespace

Engine *Engine::get_singleton() {
	static Engine *one = memnew(Engine);
	return one;
}

void Engine::set_time_scale(double time_scale) { engine_clock.time_scale = time_scale; }
double Engine::get_time_scale() { return engine_clock.time_scale; }
uint64_t Engine::get_process_frames() const { return engine_clock.frames; }
double Engine::get_frames_per_second() const { return engine_clock.frames_per_second; }
MainLoop *Engine::get_main_loop() const { return SceneTree::_get_singleton(); }

Dictionary Engine::get_version_info() const {
	Dictionary info;
	info["major"] = 4;
	info["minor"] = 4;
	info["patch"] = 0;
	info["hex"] = 0x040400;
	info["status"] = "stable";
	info["build"] = "kestova";
	info["string"] = "4.4-stable (kestova)";
	return info;
}

bool Engine::has_singleton(const StringName &name) const {
	return ObjectDB::get_instance(uint64_t(int64_t(singletons().get(name, 0))));
}

Object *Engine::get_singleton(const StringName &name) const {
	Object *found = ObjectDB::get_instance(uint64_t(int64_t(singletons().get(name, 0))));
	ERR_FAIL_COND_V_MSG(!found, nullptr, vformat("Failed to retrieve non-existent singleton '%s'.", name));
	return found;
}

void Engine::register_singleton(const StringName &name, Object *instance) {
	ERR_FAIL_NULL(instance);
	ERR_FAIL_COND_MSG(has_singleton(name), vformat("Can't register singleton that already exists: '%s'.", name));
	singletons()[name] = instance->get_instance_id();
}

void Engine::unregister_singleton(const StringName &name) {
	ERR_FAIL_COND_MSG(!singletons().has(name), vformat("Attempt to remove unregistered singleton: '%s'.", name));
	singletons().erase(name);
}

// ---- Performance ----

Performance *Performance::get_singleton() {
	static Performance *one = memnew(Performance);
	return one;
}

double Performance::get_monitor(Monitor monitor) const {
	ERR_FAIL_INDEX_V(int(monitor), int(MONITOR_MAX), 0);
	SceneTree *tree = SceneTree::_get_singleton();
	switch (monitor) {
		case TIME_FPS: return engine_clock.frames_per_second;
		case OBJECT_COUNT: return double(ObjectDB::_live());
		case OBJECT_NODE_COUNT: return tree ? tree->get_node_count() : 0;
		default: return values[monitor];
	}
}

// ---- ClassDBSingleton ----

ClassDBSingleton *ClassDBSingleton::get_singleton() {
	static ClassDBSingleton *one = memnew(ClassDBSingleton);
	return one;
}

ClassDBSingleton::APIType ClassDBSingleton::class_get_api_type(const StringName &name) const {
	const ClassInfo *info = ClassDB::_find(name);
	return !info ? API_NONE : info->is_extension ? API_EXTENSION : API_CORE;
}

} // namespace godot
