#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// The machine, the program's launch words, and the folders of its user.
class OS : public Object {
	ENGINE_CLASS(OS, Object)

protected:
	static void _bind_methods() {}

public:
	enum SystemDir {
		SYSTEM_DIR_PICTURES = 6,
	};

	static OS *get_singleton();

	PackedStringArray get_cmdline_args(); // the words before a lone "--" that the program hasn't handled: none, since it refuses those
	PackedStringArray get_cmdline_user_args(); // the words after it
	bool is_debug_build() const;
	bool has_feature(const String &tag_name) const;

	String get_name() const;
	String get_version() const;
	String get_model_name() const;
	String get_unique_id() const; // of the device; empty when it has none
	String get_locale() const;
	String get_locale_language() const;
	String get_executable_path() const;
	String get_user_data_dir() const;
	String get_system_dir(SystemDir dir, bool shared_storage = true) const;
	int32_t get_process_id() const;
	void delay_msec(int32_t msec) const; // real ones, for the whole thread

	String get_processor_name() const;
	int32_t get_processor_count() const;
	Dictionary get_memory_info() const; // bytes: "physical", "free", "available", "stack"
	uint64_t get_static_memory_usage() const; // 0 in release builds

	Error shell_open(const String &uri); // the caller sees to it that the address is harmless
	PackedStringArray get_granted_permissions() const;
	bool request_permission(const String &name); // true: granted already

	// The host and tests set these.
	void _set_launch_words(const PackedStringArray &user);
	void _set_user_data_dir(const String &folder); // "": the engine's own place
	void _set_feature(const String &tag_name, bool on);
	void _set_name(const String &system); // "Android": phone code on a desktop
	void _set_version(const String &version); // "": the machine's own
	void _set_unique_id(const String &id); // the same
	// While the name is "Android", permissions are granted only by this, which also sends the tree's signal.
	void _answer_permission(const String &name, bool granted);
	PackedStringArray _get_asked_permissions() const; // since the last _set_name
	void _set_shell(void (*opener)(const String &uri)); // null: the desktop's own
};

} // namespace godot
