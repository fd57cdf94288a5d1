#include "game/profile/web.h"

#include "support/records.h"

#include <godot_cpp/classes/json.hpp>

namespace godot {

HTTPRequest *add_web_request(Node *owner, double timeout_s, const Callable &on_done) {
	HTTPRequest *request = memnew(HTTPRequest);
	request->set_timeout(timeout_s);
	request->set_use_threads(true);
	request->set_body_size_limit(kMostAnswerBytes);
	if (on_done.is_valid())
		request->connect("request_completed", on_done);
	owner->add_child(request);
	return request;
}

bool is_busy(const HTTPRequest *request) {
	return request->get_http_client_status() != HTTPClient::STATUS_DISCONNECTED;
}

bool post_json(HTTPRequest *request, const String &url, const Dictionary &body) {
	if (url.is_empty() || is_busy(request))
		return false;
	const PackedStringArray headers = { "Content-Type: application/json" };
	return request->request(url, headers, HTTPClient::METHOD_POST, JSON::stringify(body)) == OK;
}

bool is_answered(int result, int response_code) {
	return result == HTTPRequest::RESULT_SUCCESS && response_code == 200;
}

Dictionary object_in(const PackedByteArray &answer) {
	Ref<JSON> json; // JSON::parse_string would log an error for a bad one
	json.instantiate();
	return json->parse(answer.get_string_from_utf8()) == OK ? as_dictionary(json->get_data()) : Dictionary();
}

} // namespace godot
