#pragma once

#include <godot_cpp/classes/http_request.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// Asks the web service once whether there is a newer version. Signal `found(info)`: its manifest.
class Updater : public Node {
	GDCLASS(Updater, Node)

public:
	void _ready() override;
	void _on_done(int result, int code, const PackedStringArray &_headers, const PackedByteArray &body);

	static String my_version();
	static bool is_newer(const String &a, const String &b); // whether a is newer than b
	static String download_url(const Dictionary &manifest); // for this machine; "" when there is none

protected:
	static void _bind_methods();

private:
	HTTPRequest *request = nullptr;
};

} // namespace godot
