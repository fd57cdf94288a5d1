#include "support/web_server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>

namespace godot {

WebServer::WebServer(Handler answer) : answer(std::move(answer)) {
	listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
	sockaddr_in place = {};
	place.sin_family = AF_INET;
	place.sin_addr.s_addr = htonl(INADDR_LOOPBACK); // any free port
	socklen_t size = sizeof(place);
	if (bind(listener, reinterpret_cast<sockaddr *>(&place), size) != 0 || listen(listener, 8) != 0 || getsockname(listener, reinterpret_cast<sockaddr *>(&place), &size) != 0)
		abort();
	port = ntohs(place.sin_port);
	thread = std::thread([this] { serve(); });
}

WebServer::~WebServer() {
	closing = true;
	thread.join();
	close(listener);
}

std::vector<WebServer::Request> WebServer::requests() {
	std::lock_guard lock(guard);
	return seen;
}

void WebServer::serve() {
	while (!closing) {
		pollfd waiting = { listener, POLLIN, 0 };
		if (poll(&waiting, 1, 10) <= 0)
			continue;
		const int client = accept(listener, nullptr, nullptr);
		if (client >= 0)
			talk(client);
	}
}

void WebServer::talk(int client) {
	const auto read_more = [&](std::string &text) {
		char part[4096];
		pollfd waiting = { client, POLLIN, 0 };
		while (!closing && poll(&waiting, 1, 10) == 0)
			;
		const ssize_t count = closing ? 0 : recv(client, part, sizeof(part), 0);
		if (count > 0)
			text.append(part, size_t(count));
		return count > 0;
	};
	std::string text;
	size_t head = std::string::npos;
	while ((head = text.find("\r\n\r\n")) == std::string::npos)
		if (!read_more(text)) {
			close(client);
			return;
		}
	Request request;
	request.method = text.substr(0, text.find(' '));
	const size_t path = request.method.size() + 1;
	request.path = text.substr(path, text.find(' ', path) - path);
	request.headers = text.substr(0, head);
	size_t length = 0;
	for (size_t line = 0; line < head; line = text.find("\r\n", line) + 2)
		if (strncasecmp(text.c_str() + line, "content-length:", 15) == 0)
			length = strtoul(text.c_str() + line + 15, nullptr, 10);
	while (text.size() < head + 4 + length && read_more(text))
		;
	request.body = text.substr(head + 4);
	{
		std::lock_guard lock(guard);
		seen.push_back(request);
	}

	const Answer reply = answer(request);
	const auto until = std::chrono::steady_clock::now() + std::chrono::duration<double>(reply.wait_s);
	while (!closing && std::chrono::steady_clock::now() < until)
		std::this_thread::sleep_for(std::chrono::milliseconds(5));
	if (!reply.hang_up) {
		const std::string sent = "HTTP/1.1 " + std::to_string(reply.status) + " Answer\r\nContent-Length: " + std::to_string(reply.body.size()) + "\r\nConnection: close\r\n" + reply.headers + "\r\n" + reply.body;
		for (size_t done = 0; done < sent.size();) {
			const ssize_t count = send(client, sent.data() + done, sent.size() - done, MSG_NOSIGNAL);
			if (count <= 0)
				break;
			done += size_t(count);
		}
	}
	close(client);
}

} // namespace godot
