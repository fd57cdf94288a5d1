#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// Names for HTTPRequest, which does the work.
class HTTPClient : public RefCounted {
	ENGINE_CLASS(HTTPClient, RefCounted)

protected:
	static void _bind_methods() {}

public:
	enum Method {
		METHOD_GET = 0,
		METHOD_POST = 2,
	};
	enum Status {
		STATUS_DISCONNECTED = 0,
		STATUS_REQUESTING = 6,
	};
};

} // namespace godot
