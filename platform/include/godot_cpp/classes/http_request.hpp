#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/http_client.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>

#include <memory>

namespace godot {

struct HttpJob;

// One web request at a time. Signal `request_completed(result, response_code, headers, body)`, always on the main
// thread and in a later frame; exactly once for each request that was accepted, unless it is cancelled or the node dies.
class HTTPRequest : public Node {
	ENGINE_CLASS(HTTPRequest, Node)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	enum Result {
		RESULT_SUCCESS = 0, // an answer came, whatever its status code
		RESULT_CHUNKED_BODY_SIZE_MISMATCH = 1,
		RESULT_CANT_CONNECT = 2,
		RESULT_CANT_RESOLVE = 3,
		RESULT_CONNECTION_ERROR = 4,
		RESULT_TLS_HANDSHAKE_ERROR = 5,
		RESULT_NO_RESPONSE = 6,
		RESULT_BODY_SIZE_LIMIT_EXCEEDED = 7,
		RESULT_BODY_DECOMPRESS_FAILED = 8,
		RESULT_REQUEST_FAILED = 9,
		RESULT_DOWNLOAD_FILE_CANT_OPEN = 10,
		RESULT_DOWNLOAD_FILE_WRITE_ERROR = 11,
		RESULT_REDIRECT_LIMIT_REACHED = 12,
		RESULT_TIMEOUT = 13,
	};

	~HTTPRequest();

	Error request(const String &url, const PackedStringArray &custom_headers = PackedStringArray(), HTTPClient::Method method = HTTPClient::METHOD_GET, const String &request_data = String());
	void cancel_request();
	HTTPClient::Status get_http_client_status() const; // STATUS_DISCONNECTED: idle

	void set_timeout(double seconds) { timeout_s = seconds; } // 0: none
	void set_use_threads(bool on) { use_threads = on; } // the work is always done in the background
	void set_body_size_limit(int32_t bytes) { body_limit = bytes; } // -1: none

	void _deliver(); // each frame while a request runs

private:
	std::shared_ptr<HttpJob> job; // shared with its thread, which may outlive this node
	double timeout_s = 0;
	bool use_threads = false;
	int32_t max_redirects = 8;
	int32_t body_limit = -1;
};

} // namespace godot
