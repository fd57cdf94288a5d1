#include "support/copies.h"

#include "core/clock.h"
#include "core/log.h"
#include "core/text.h"
#include "game/net/net.h"
#include "net/network.h"
#include "render/gl.h"

#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <gtest/gtest-spi.h>

#include <csignal>
#include <filesystem>

#include <sched.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace godot {

namespace {

constexpr timeval kLongestAnswer = { 300, 0 };

// Functions travel as their distance from this one: both processes are the same program, which may be loaded at different places.
intptr_t landmark() {
	return reinterpret_cast<intptr_t>(&landmark);
}

bool move_all(int line, void *bytes, size_t count, bool sends) {
	for (auto *at = static_cast<char *>(bytes); count > 0;) {
		const ssize_t moved = sends ? send(line, at, count, MSG_NOSIGNAL) : recv(line, at, count, 0);
		if (moved < 0 && errno == EINTR)
			continue;
		if (moved <= 0)
			return false;
		at += moved;
		count -= size_t(moved);
	}
	return true;
}

bool write_list(int line, const Array &list) {
	PackedByteArray bytes = UtilityFunctions::var_to_bytes(list);
	int64_t size = bytes.size();
	return move_all(line, &size, sizeof(size), true) && move_all(line, bytes.ptrw(), size_t(size), true);
}

bool read_list(int line, Array &list) {
	int64_t size = 0;
	PackedByteArray bytes;
	if (!move_all(line, &size, sizeof(size), false))
		return false;
	bytes.resize(size);
	if (!move_all(line, bytes.ptrw(), size_t(size), false))
		return false;
	list = UtilityFunctions::bytes_to_var(bytes);
	return true;
}

template <class Texts>
PackedStringArray packed(const Texts &texts) {
	PackedStringArray list;
	for (const std::string &one : texts)
		list.append(from_std(one));
	return list;
}

struct Puppet : FarmPlay {
	using FarmPlay::SetUp;
	void TestBody() override {}
};

} // namespace

// --- inside a copy ---

int Copy::serve() {
	if (!getenv("KESTOVA_SHOTS")) // drawing its icons would cost a copy more than all its play
		gl::forbid();
	Puppet game;
	game.SetUp();
	std::filesystem::remove_all(game.user_dir); // the test names its own
	std::vector<std::string> errors;
	log_error_list = &errors;
	size_t told = 0;
	for (Array order; read_list(STDIN_FILENO, order);) {
		testing::TestPartResultArray checks;
		const testing::ScopedFakeTestPartResultReporter reporter(&checks);
		const Variant result = reinterpret_cast<Caller>(landmark() + int64_t(order[0]))(landmark() + int64_t(order[1]), game, order[2]);
		Array failures;
		for (int i = 0; i < checks.size(); i++)
			if (const testing::TestPartResult &check = checks.GetTestPartResult(i); check.failed())
				failures.append(Array::make(check.file_name() ? check.file_name() : "", check.line_number(), from_std(check.message())));
		const std::string printed = game.log();
		write_list(STDIN_FILENO, Array::make(result, from_std(printed.substr(told)), packed(errors), failures, Time::get_singleton()->get_unix_time_from_system()));
		told = printed.size();
		errors.clear();
	}
	_exit(0);
}

// --- one copy, seen from the test ---

Copy::Copy(const std::string &p_name, const std::string &p_folder, const PrivateLan::Machine &machine, int p_seed) :
		name(p_name), folder(p_folder), address(machine.address), network(machine.network), seed(p_seed) {
	std::filesystem::create_directories(folder);
}

void Copy::start(const Words &switches) {
	ASSERT_FALSE(is_running()) << name << " runs already";
	int ends[2];
	ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), 0);
	const pid_t test = getpid();
	process = fork();
	if (process == 0) {
		prctl(PR_SET_PDEATHSIG, SIGKILL);
		if (getppid() == test && (network < 0 || setns(network, CLONE_NEWNET) == 0) && dup2(ends[1], STDIN_FILENO) >= 0)
			execl("/proc/self/exe", "kestova_tests", kSwitch, nullptr);
		_exit(127);
	}
	close(ends[1]);
	line = ends[0];
	setsockopt(line, SOL_SOCKET, SO_RCVTIMEO, &kLongestAnswer, sizeof(kLongestAnswer));
	is_frozen = false;
	frozen_s = 0;
	run([](FarmPlay &game, String home, PackedStringArray words, Vector2i size, bool goals, int first_draw, double unix_time) {
		game.user_dir = to_std(home);
		OS::get_singleton()->_set_user_data_dir(home);
		game.window = size;
		game.with_goals = goals;
		game.seed_random(first_draw);
		game.set_clock(unix_time);
		Words given;
		for (const String &word : words)
			given.push_back(to_std(word));
		game.start(given);
		if (words.has("--play"))
			game.wait_for_farm();
	}, from_std(folder), packed(switches), window, with_goals, seed++, now + ahead_s);
}

void Copy::end() {
	run([](FarmPlay &game) { game.end(); });
	kill();
}

void Copy::kill() {
	if (!is_running())
		return;
	::kill(process, SIGKILL);
	waitpid(std::exchange(process, 0), nullptr, 0);
	close(line);
}

Variant Copy::ask(Caller caller, intptr_t function, const Array &arguments) {
	Array answer;
	if (!is_running()) {
		ADD_FAILURE() << name << " doesn't run";
		return Variant();
	}
	if (!write_list(line, Array::make(reinterpret_cast<intptr_t>(caller) - landmark(), function - landmark(), arguments)) || !read_list(line, answer)) {
		ADD_FAILURE() << name << " has crashed or hangs. It had printed:\n" << log;
		kill();
		return Variant();
	}
	log += to_std(answer[1]);
	ahead_s = std::max(ahead_s, double(answer[4]) - now);
	for (const String &error : PackedStringArray(answer[2]))
		log_error_list->push_back(name + ": " + to_std(error));
	for (const Variant &one : Array(answer[3])) {
		const Array failure = one;
		ADD_FAILURE_AT(to_std(failure[0]).c_str(), int(failure[1])) << "In " << name << ": " << to_std(failure[2]);
	}
	return answer[0];
}

String Copy::frame(double seconds, const PackedStringArray &awaited) {
	now += seconds;
	if (is_frozen)
		frozen_s += seconds;
	if (is_frozen || !is_running())
		return String();
	return run([](FarmPlay &game, double delta, double missed_s, PackedStringArray types) {
		String handled;
		godot::network().after_call = [&](const String &method, const Array &arguments) {
			if (method == "_m" && types.has(arguments[0])) {
				handled = arguments[0];
				godot::network().is_held = true;
			}
		};
		engine_clock.stepped_s += missed_s;
		game.frame(delta);
		godot::network().after_call = nullptr;
		return handled;
	}, seconds, std::exchange(frozen_s, 0), awaited);
}

void Copy::tap(const String &text) {
	run([](FarmPlay &game, String shown) { game.tap(shown); }, text);
}

void Copy::type(const String &text) {
	run([](FarmPlay &, String typed) { godot::type(typed); }, text);
}

bool Copy::sees(const String &text) {
	return run([](FarmPlay &game, String shown) { return game.sees(shown); }, text);
}

void Copy::shot(const std::string &picture) {
	run([](FarmPlay &game, String file) { game.shot(to_std(file)); }, from_std(name + "_" + picture));
}

NetState Copy::state() {
	return run([](FarmPlay &) { return Net::instance->state; });
}

int Copy::id() {
	return run([](FarmPlay &) { return Net::instance->my_id(); });
}

void Copy::cut() {
	run([](FarmPlay &) { godot::network().is_cut = true; });
}

void Copy::restore() {
	run([](FarmPlay &) { godot::network().is_cut = false; });
}

void Copy::lose(double share) {
	run([](FarmPlay &, double lost) { godot::network().loss = lost; }, share);
}

// --- all of them ---

void Copies::TearDown() {
	copies.clear();
	KestovaTest::TearDown();
}

Copy &Copies::add_copy(const std::string &name) {
	const int number = int(copies.size()) + 1;
	const double now = copies.empty() ? Play::kFirstDay : copies.back().now;
	Copy &copy = copies.emplace_back(name, user_dir + "/" + std::to_string(number), own_addresses ? lan.add_machine() : PrivateLan::Machine(), 1000 * number);
	copy.now = now;
	return copy;
}

Copy &Copies::play(const std::string &name, Words switches) {
	switches.insert(switches.begin(), { "--play", "--name=" + name });
	Copy &copy = add_copy(name);
	copy.start(switches);
	return copy;
}

Copy &Copies::host(const std::string &name, Words switches, const String &mode, const String &theme) {
	Copy &copy = play(name, switches);
	copy.run([](FarmPlay &, String how, String where) { EXPECT_EQ(text(Net::instance->host("", how, where)), ""); }, mode, theme);
	return copy;
}

Copy &Copies::join(const std::string &name, Copy &host, Words switches) {
	Copy &guest = play(name, switches);
	connect(guest, host);
	return guest;
}

void Copies::connect(Copy &guest, Copy &host) {
	guest.run([](FarmPlay &, String address) { EXPECT_EQ(text(Net::instance->join(address)), ""); }, from_std(host.address));
	const auto is_ready = [](FarmPlay &, int peer) { return Net::instance->is_ready(peer); };
	EXPECT_TRUE(wait_until([&] {
		host.run([](FarmPlay &, int peer) { Net::instance->accept_join(peer); }, guest.id());
		return guest.state() == NetState::JOINED && guest.run(is_ready, kHostPeer) && host.run(is_ready, guest.id());
	}, 10)) << guest.name << " doesn't get into the game of " << host.name << ":\n" << guest.log;
}

Copies::Message Copies::finish_round(const PackedStringArray &awaited) {
	while (turn < copies.size()) {
		Copy &copy = *std::next(copies.begin(), ptrdiff_t(turn++));
		if (const String type = copy.frame(frame_s, awaited); !type.is_empty())
			return { &copy, type };
	}
	turn = 0;
	return {};
}

void Copies::wait(double seconds) {
	for (long rounds = std::max(1L, std::lround(seconds / frame_s)); rounds > 0; rounds--)
		finish_round();
}

bool Copies::wait_until(const std::function<bool()> &condition, double seconds) {
	for (double waited = 0; !condition(); waited += frame_s) {
		if (waited >= seconds)
			return false;
		finish_round();
	}
	return true;
}

void Copies::expect_text(Copy &copy, const String &text, double within_s) {
	if (!wait_until([&] { return copy.sees(text); }, within_s))
		copy.run([](FarmPlay &game, String missed) { game.expect_text(missed, 0); }, text); // which says what shows instead
}

void Copies::expect_log(Copy &copy, const std::string &part, double within_s) {
	EXPECT_TRUE(wait_until([&] { return copy.log.find(part) != std::string::npos; }, within_s)) << copy.name << " never printed \"" << part << "\":\n" << copy.log;
}

Copies::Message Copies::next_message(const std::vector<String> &types, double within_s) {
	PackedStringArray awaited;
	for (const String &type : types)
		awaited.append(type);
	for (double waited = 0; waited <= within_s; waited += frame_s)
		if (const Message message = finish_round(awaited); message.receiver)
			return message;
	return {};
}

} // namespace godot
