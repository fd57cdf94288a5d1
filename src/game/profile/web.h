#pragma once

// How the game talks to its web service: JSON objects both ways, and one request at a time for each purpose.

#include <godot_cpp/classes/http_request.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>

namespace godot {

constexpr int kMostAnswerBytes = 1 << 20;

HTTPRequest *add_web_request(Node *owner, double timeout_s, const Callable &on_done = Callable());
bool is_busy(const HTTPRequest *request);
bool post_json(HTTPRequest *request, const String &url, const Dictionary &body); // false: it is busy, or there is no such address

bool is_answered(int result, int response_code);
Dictionary object_in(const PackedByteArray &answer); // empty when it holds anything else

} // namespace godot
