#pragma once

// A single-threaded web server on this machine, for everything that talks to the game's web service.

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace godot {

class WebServer {
public:
	struct Request {
		std::string method, path, headers, body;
	};
	struct Answer {
		int status = 200;
		std::string body = {};
		std::string headers = {}; // whole lines: "Location: /there\r\n"
		double wait_s = 0; // before it answers
		bool hang_up = false; // no answer at all
	};
	using Handler = std::function<Answer(const Request &)>; // runs on the server's thread

	explicit WebServer(Handler answer);
	~WebServer();

	std::string address() const { return "http://127.0.0.1:" + std::to_string(port); }
	std::vector<Request> requests(); // all so far

private:
	void serve();
	void talk(int client);

	Handler answer;
	int listener = -1;
	int port = 0;
	std::atomic<bool> closing = false;
	std::mutex guard;
	std::vector<Request> seen;
	std::thread thread;
};

} // namespace godot
