#pragma once

// Play-throughs that talk to the test's own web server.

#include "panel_play.h"
#include "support/web_server.h"

#include "game/profile/web.h"

#include <godot_cpp/classes/json.hpp>

#include <algorithm>
#include <chrono>

namespace godot {

class WebPlay : public PanelPlay {
public:
	static Dictionary json(const std::string &record) { return JSON::parse_string(String::utf8(record.c_str())); }
	static std::string as_json(const Variant &value) { return text(JSON::stringify(JSON::parse_string(JSON::stringify(value)))); }

	static std::vector<std::string> bodies_sent(WebServer &server, const std::string &path) {
		std::vector<std::string> bodies;
		for (const WebServer::Request &request : server.requests())
			if (request.path == path)
				bodies.push_back(request.body);
		return bodies;
	}

	// Until every request has had its answer. The game's time all but stands still, however long the machine takes.
	void await_answers(const std::function<void()> &after_each_frame = [] {}) {
		const std::vector<HTTPRequest *> requests = find_all<HTTPRequest>();
		for (HTTPRequest *request : requests)
			request->set_timeout(300);
		while (std::any_of(requests.begin(), requests.end(), is_busy)) {
			std::this_thread::sleep_for(std::chrono::milliseconds(2));
			frame(1e-6);
			after_each_frame();
		}
	}
	void pass(double seconds) {
		wait(seconds);
		await_answers();
	}
};

} // namespace godot
