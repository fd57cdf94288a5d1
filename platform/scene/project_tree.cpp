#include "scene/project_tree.h"

#include "core/log.h"
#include "core/text.h"
#include "sound/sound.h"
#include "system/files.h"

#include <godot_cpp/classes/packed_scene.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

#include <filesystem>
#include <fstream>
#include <utility>

namespace godot {

namespace {

// The engine's editor names a scene by the uid in the scene's first line.
String path_of_scene(const String &name) {
	if (!name.begins_with("uid://"))
		return name;
	const std::filesystem::path project = files::real_path("res://");
	std::error_code unreadable;
	for (const auto &entry : std::filesystem::recursive_directory_iterator(project, unreadable)) {
		std::string first;
		if (entry.path().extension() == ".tscn" && std::getline(std::ifstream(entry.path()), first) && first.find("uid=\"" + to_std(name) + "\"") != std::string::npos)
			return "res://" + from_std(entry.path().lexically_relative(project).generic_string());
	}
	return name;
}

// Null on a fault, with the reason in one line.
Node *make_scene(const String &path, std::string &fault) {
	std::vector<std::string> errors;
	std::vector<std::string> *const list_before = std::exchange(log_error_list, &errors);
	const bool quiet_before = std::exchange(log_quiet, true);
	Ref<PackedScene> scene = ResourceLoader::get_singleton()->load(path_of_scene(path));
	Node *node = scene.is_valid() ? scene->instantiate() : nullptr;
	log_error_list = list_before;
	log_quiet = quiet_before;
	if (!node)
		fault = errors.empty() ? to_std(path) + " is no scene." : errors.front();
	else
		for (const std::string &error : errors)
			log_error("make_scene", __FILE__, __LINE__, error);
	return node;
}

} // namespace

bool fill_tree(SceneTree *tree, std::string &fault) {
	load_bus_layout();
	ProjectSettings *settings = ProjectSettings::get_singleton();
	PackedStringArray names = settings->_names_in("autoload");
	for (int64_t i = 0; i < names.size(); i++) {
		// a star before the path makes the node known by its name to scripts
		Node *node = make_scene(String(settings->get_setting("autoload/" + names[i])).trim_prefix("*"), fault);
		if (!node)
			return false;
		node->set_name(names[i]);
		tree->get_root()->add_child(node);
	}
	String main = settings->get_setting("application/run/main_scene", "");
	if (main.is_empty()) {
		fault = "The project has no main scene: set run/main_scene in its project.godot.";
		return false;
	}
	Node *node = make_scene(main, fault);
	if (!node)
		return false;
	tree->get_root()->add_child(node);
	tree->set_current_scene(node);
	return true;
}

Vector2i fit_root_to_project(SceneTree *tree) {
	ProjectSettings *settings = ProjectSettings::get_singleton();
	const Vector2i size(int(settings->get_setting("display/window/size/viewport_width", 1152)), int(settings->get_setting("display/window/size/viewport_height", 648)));
	if (String(settings->get_setting("display/window/stretch/mode", "disabled")) == "canvas_items")
		tree->get_root()->set_content_scale_size(size);
	tree->get_root()->set_msaa_3d(Viewport::MSAA(int(settings->get_setting("rendering/anti_aliasing/quality/msaa_3d", 0))));
	tree->get_root()->set_default_canvas_item_texture_filter(Viewport::DefaultCanvasItemTextureFilter(int(settings->get_setting("rendering/textures/canvas_textures/default_texture_filter", 1))));
	return size;
}

} // namespace godot
