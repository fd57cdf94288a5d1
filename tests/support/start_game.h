#pragma once

// For programs that run the game inside themselves: the engine, the game's classes and its project.

#include "core/log.h"
#include "core/runtime.h"
#include "core/text.h"
#include "register_classes.h"
#include "render/server.h"
#include "scene/project_tree.h"

#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <cstdlib>

namespace godot {

inline void start_game() { // once per process
	start_runtime();
	ClassDB::_registering_extension = true;
	register_classes();
	ClassDB::_registering_extension = false;
	String fault;
	if (ProjectSettings::get_singleton()->_load(KESTOVA_PROJECT_DIR, fault) != OK) // and with it res://
		log_error("start_game", __FILE__, __LINE__, to_std(fault));
	const char *method = std::getenv("KESTOVA_RENDERING_METHOD");
	render::choose_method(method ? method : "");
}

// Fills a new tree with the project's nodes, as the program does with these switches after its "--".
inline void load_game(SceneTree *tree, const std::vector<std::string> &switches, const Vector2i &window) {
	PackedStringArray words;
	for (const std::string &word : switches)
		words.append(from_std(word));
	OS::get_singleton()->_set_launch_words(words);
	fit_root_to_project(tree);
	tree->get_root()->set_size(window);
	std::string fault;
	if (!fill_tree(tree, fault))
		log_error("load_game", __FILE__, __LINE__, fault);
}

} // namespace godot
