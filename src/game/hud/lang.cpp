#include "game/hud/lang.h"

#include "support/lasting.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/translation_server.hpp>
#include <godot_cpp/classes/window.hpp>

namespace godot {

bool Lang::trace_misses = false;

String &Lang::code() {
	static String &language = lasting<String>("en");
	return language;
}

Ref<Lang> &Lang::instance() {
	static Ref<Lang> &translation = lasting<Ref<Lang>>();
	return translation;
}

void Lang::reset_statics() {
	code() = "en";
	instance() = Ref<Lang>();
}

void Lang::setup() {
	shutdown();
	instance().instantiate();
	instance()->set_locale("en");
	TranslationServer::get_singleton()->add_translation(instance());
	apply(code());
}

void Lang::shutdown() {
	if (instance().is_null())
		return;
	TranslationServer::get_singleton()->remove_translation(instance());
	instance().unref();
}

void Lang::apply(const String &l) {
	code() = l;
	// Always the same locale: the engine would look for another translation, or turn the whole screen round.
	TranslationServer::get_singleton()->set_locale("en");
	SceneTree *tree = Object::cast_to<SceneTree>(Engine::get_singleton()->get_main_loop());
	if (tree && tree->get_root())
		tree->get_root()->propagate_notification(Node::NOTIFICATION_TRANSLATION_CHANGED);
}

bool Lang::arabic() {
	return code() == "ar";
}

void Lang::_bind_methods() {
	ClassDB::bind_static_method("Lang", D_METHOD("setup"), &Lang::setup);
	ClassDB::bind_static_method("Lang", D_METHOD("shutdown"), &Lang::shutdown);
	ClassDB::bind_static_method("Lang", D_METHOD("apply", "l"), &Lang::apply);
	ClassDB::bind_static_method("Lang", D_METHOD("arabic"), &Lang::arabic);
}

} // namespace godot
