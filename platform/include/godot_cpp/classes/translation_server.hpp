#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/classes/ref.hpp>

#include <vector>

namespace godot {

class Translation;

class TranslationServer : public Object {
	ENGINE_CLASS(TranslationServer, Object)

protected:
	static void _bind_methods() {}

public:
	static TranslationServer *get_singleton();

	void set_locale(const String &to);
	void add_translation(const Ref<Translation> &translation);
	void remove_translation(const Ref<Translation> &translation);
	StringName translate(const StringName &message, const StringName &context = StringName()) const; // the text itself when nobody knows better

	// A shortcut for code that runs for every label: false while nothing could be translated.
	bool _has_translations() const { return !translations.empty(); }

private:
	String locale = "en";
	std::vector<Ref<Translation>> translations;
};

} // namespace godot
