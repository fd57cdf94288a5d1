#pragma once

// For programs that hold the game themselves: the engine, the game's classes and its project.

#include "core/log.h"
#include "core/runtime.h"
#include "core/text.h"
#include "register_classes.h"

#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

inline void start_game() { // once a process
	start_runtime();
	ClassDB::_registering_extension = true;
	register_classes();
	ClassDB::_registering_extension = false;
	String fault;
	if (ProjectSettings::get_singleton()->_load(KESTOVA_PROJECT_DIR, fault) != OK) // and with it res://
		log_error("start_game", __FILE__, __LINE__, to_std(fault));
}

} // namespace godot
