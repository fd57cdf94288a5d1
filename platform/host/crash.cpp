#include "host/crash.h"

#include "core/log.h"

#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

namespace godot {

namespace {

constexpr size_t kLongestName = 120; // a template's would leave no room for others in an error report

// The game's library hides the names of its functions from `dladdr`, but its file has them. Null if they were stripped.
const char *hidden_name(const char *path, size_t place) {
	int fd = open(path, O_RDONLY | O_CLOEXEC);
	void *mapped = mmap(nullptr, size_t(lseek(fd, 0, SEEK_END)), PROT_READ, MAP_PRIVATE, fd, 0);
	close(fd);
	if (mapped == MAP_FAILED)
		return nullptr;
	const char *file = static_cast<const char *>(mapped);
	const auto *header = reinterpret_cast<const ElfW(Ehdr) *>(file);
	const auto *sections = reinterpret_cast<const ElfW(Shdr) *>(file + header->e_shoff);
	for (int i = 0; i < header->e_shnum; i++) {
		const auto *symbols = reinterpret_cast<const ElfW(Sym) *>(file + sections[i].sh_offset);
		for (size_t k = 0; sections[i].sh_type == SHT_SYMTAB && k < sections[i].sh_size / sizeof(*symbols); k++) {
			if (place - symbols[k].st_value < symbols[k].st_size)
				return file + sections[sections[i].sh_link].sh_offset + symbols[k].st_name;
		}
	}
	return nullptr;
}

// The function, its file, and where in that it is: "godot::World::_save() (libgame.so+0x1f0)"
std::string describe(void *call) {
	Dl_info shown;
	link_map *library;
	if (!dladdr1(call, &shown, reinterpret_cast<void **>(&library), RTLD_DL_LINKMAP))
		return "?";
	size_t place = size_t(call) - library->l_addr;
	const char *name = hidden_name(*library->l_name ? library->l_name : "/proc/self/exe", place);
	if (!name)
		name = shown.dli_sname ? shown.dli_sname : "?";
	const char *readable = abi::__cxa_demangle(name, nullptr, nullptr, nullptr);
	std::string path = shown.dli_fname;
	char offset[32];
	snprintf(offset, sizeof(offset), "+%#zx)", place);
	return std::string(readable ? readable : name).substr(0, kLongestName) + " (" + path.substr(path.rfind('/') + 1) + offset;
}

// A signal handler shouldn't do all this, but the process is lost anyway; the alarm ends it if this hangs.
[[maybe_unused]] void tell(int number) {
	alarm(10);
	log_print_error("\n================================================================\nhandle_crash: Program crashed with signal " + std::to_string(number));
	void *calls[64];
	int count = backtrace(calls, 64);
	for (int i = 1; i < count; i++) {
		bool is_caller = i > 2; // then this is where it goes on after its call, which may already be the next function
		log_print_error("[" + std::to_string(i) + "] " + describe(static_cast<char *>(calls[i]) - is_caller));
	}
	log_print_error("-- END OF BACKTRACE --");
	if (SceneTree *tree = SceneTree::_get_singleton(); tree && tree->get_root())
		tree->get_root()->propagate_notification(Node::NOTIFICATION_CRASH);
	raise(number); // the second time there is no handler
}

} // namespace

void watch_for_crashes() {
#ifndef __SANITIZE_ADDRESS__ // whose own report says more
	static char room[1 << 18]; // for the handler, when the stack itself is full
	stack_t own = {};
	own.ss_sp = room;
	own.ss_size = sizeof(room);
	sigaltstack(&own, nullptr);
	for (int number : { SIGSEGV, SIGFPE, SIGILL, SIGBUS, SIGABRT }) {
		struct sigaction action = {};
		action.sa_handler = tell;
		action.sa_flags = int(SA_RESETHAND | SA_NODEFER | SA_ONSTACK);
		sigaction(number, &action, nullptr);
	}
#endif
}

} // namespace godot
