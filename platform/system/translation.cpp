#include <godot_cpp/classes/translation.hpp>
#include <godot_cpp/classes/translation_server.hpp>

#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(Translation)
ENGINE_CLASS_IMPL(TranslationServer)

// ---- one language ----

namespace {

std::u32string key_of(const StringName &message, const StringName &context) {
	String text = message, place = context;
	std::u32string key(place.ptr(), size_t(place.length()));
	key += U'\n';
	return key.append(text.ptr(), size_t(text.length()));
}

} // namespace

void Translation::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_locale", "locale"), &Translation::set_locale);
	ClassDB::bind_method(D_METHOD("get_locale"), &Translation::get_locale);
	ADD_PROPERTY(PropertyInfo(Variant::STRING, "locale"), "set_locale", "get_locale");
}

StringName Translation::get_message(const StringName &src_message, const StringName &context) const {
	return _get_message(src_message, context);
}

StringName Translation::_get_message(const StringName &src_message, const StringName &context) const {
	auto found = messages.empty() ? messages.end() : messages.find(key_of(src_message, context));
	return found == messages.end() ? StringName() : found->second;
}

// ---- all of them ----

TranslationServer *TranslationServer::get_singleton() {
	static TranslationServer *one = memnew(TranslationServer);
	return one;
}

void TranslationServer::set_locale(const String &to) {
	if (locale == to)
		return;
	locale = to;
	if (SceneTree *tree = SceneTree::_get_singleton(); tree && tree->get_root())
		tree->get_root()->propagate_notification(Node::NOTIFICATION_TRANSLATION_CHANGED);
}

void TranslationServer::add_translation(const Ref<Translation> &translation) {
	ERR_FAIL_COND(translation.is_null());
	if (std::find(translations.begin(), translations.end(), translation) == translations.end())
		translations.push_back(translation);
}

void TranslationServer::remove_translation(const Ref<Translation> &translation) {
	translations.erase(std::remove(translations.begin(), translations.end(), translation), translations.end());
}

StringName TranslationServer::translate(const StringName &message, const StringName &context) const {
	if (translations.empty())
		return message;
	String language = locale.get_slice("_", 0);
	for (const Ref<Translation> &translation : translations) {
		if (translation->get_locale().get_slice("_", 0) != language)
			continue;
		StringName found = translation->get_message(message, context);
		if (!found.is_empty())
			return found;
	}
	return message;
}

} // namespace godot
