#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/classes/translation.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// The language of the game's texts: "en", as they stand in the code, or "ar".
class Lang : public Translation {
	GDCLASS(Lang, Translation)

public:
	static String &code(); // `Save` chooses it before setup()
	static bool trace_misses; // log texts that have no translation

	static void setup();
	static void shutdown();
	static void apply(const String &l); // switches the language while the game runs
	static bool arabic();

	static void reset_statics();

protected:
	static void _bind_methods();

private:
	static Ref<Lang> &instance();
};

} // namespace godot
