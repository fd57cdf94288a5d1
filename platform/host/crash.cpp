#include "host/crash.h"

#include "core/log.h"

#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

#include <csignal>
#include <cstdlib>

#include <execinfo.h>
#include <unistd.h>

namespace godot {

namespace {

// A signal handler shouldn't do all this, but the process is lost anyway; the alarm ends it if this hangs.
[[maybe_unused]] void tell(int number) {
	alarm(10);
	void *calls[64];
	int count = backtrace(calls, 64);
	std::string text = "\n================================================================\nhandle_crash: Program crashed with signal " + std::to_string(number) + "\n";
	if (char **names = backtrace_symbols(calls, count)) {
		for (int i = 1; i < count; i++)
			text += "[" + std::to_string(i) + "] " + names[i] + "\n";
	}
	log_print_error(text + "-- END OF BACKTRACE --");
	if (SceneTree *tree = SceneTree::_get_singleton(); tree && tree->get_root())
		tree->get_root()->propagate_notification(Node::NOTIFICATION_CRASH);
	raise(number); // the second time there is no handler
}

} // namespace

void watch_for_crashes() {
#ifndef __SANITIZE_ADDRESS__ // whose own report says more
	for (int number : { SIGSEGV, SIGFPE, SIGILL, SIGBUS, SIGABRT }) {
		struct sigaction action = {};
		action.sa_handler = tell;
		action.sa_flags = int(SA_RESETHAND | SA_NODEFER);
		sigaction(number, &action, nullptr);
	}
#endif
}

} // namespace godot
