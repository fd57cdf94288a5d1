#pragma once

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/variant.hpp>

namespace godot {

// JSON text from values and back. After a load every number is a float and every key a String.
class JSON : public Resource {
	ENGINE_CLASS(JSON, Resource)

protected:
	static void _bind_methods();

public:
	static String stringify(const Variant &data, const String &indent = String(), bool sort_keys = true, bool full_precision = false);
	static Variant parse_string(const String &json_string); // nil and an error line on bad text

	Error parse(const String &json_text, bool keep_text = false);
	Variant get_data() const { return data; }
	int32_t get_error_line() const { return error_line; }
	String get_error_message() const { return error_message; }

private:
	Variant data;
	String text;
	String error_message;
	int32_t error_line = 0;
};

} // namespace godot
