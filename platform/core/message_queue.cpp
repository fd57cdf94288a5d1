#include "core/message_queue.h"

#include <godot_cpp/core/error_macros.hpp>

#include <deque>

namespace godot {

namespace {

struct Message {
	Callable callable;
	Array arguments;
};

std::deque<Message> &queue() {
	static auto *messages = new std::deque<Message>;
	return *messages;
}

constexpr int64_t kMostInOneFlush = 5000000; // a call that defers itself again and again would never end
bool is_flushing = false;

} // namespace

void push_deferred(const Callable &callable, const Array &arguments) {
	queue().push_back({ callable, arguments });
}

void flush_deferred() {
	if (is_flushing)
		return;
	is_flushing = true;
	for (int64_t done = 0; !queue().empty(); done++) {
		if (done == kMostInOneFlush) {
			ERR_PRINT("Deferred calls keep making new ones: the rest is dropped.");
			queue().clear();
			break;
		}
		const Message message = std::move(queue().front());
		queue().pop_front();
		if (message.callable._can_run()) // the target may be gone by now
			message.callable.callv(message.arguments);
	}
	is_flushing = false;
}

void clear_deferred() {
	queue().clear();
}

} // namespace godot
