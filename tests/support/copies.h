#pragma once

// Real copies of the game, each a process with its own save, which take their frames in turn on a stepped clock.
// Suites that use them are named Lan….
//
//   struct LanTalk : Copies {};
//   TEST_F(LanTalk, ALineArrives) {
//       Copy &ann = host("Ann"), &bob = join("Bob", ann);
//       bob.run([](FarmPlay &, String line) { Net::instance->send_chat(line, "", ""); }, "HELLO");
//       EXPECT_TRUE(wait_until([&] { return ann.run([](FarmPlay &) { return Net::instance->unread_count(); }) == 1; }, 2));
//
// A failed expectation, an error line or a crash inside a copy fails the test; `expect_error` holds for all of them.

#include "game/net/net_records.h"
#include "play/farm_play.h"
#include "support/private_lan.h"

#include <list>

namespace godot {

class Copy {
public:
	using Words = Play::Words;

	Copy(const std::string &name, const std::string &folder, const PrivateLan::Machine &machine, int seed);
	Copy(const Copy &) = delete;
	~Copy() { kill(); }

	// Each start is a new process on the same save. With "--play" it returns when the farm stands.
	void start(const Words &switches = { "--play" });
	void end(); // by the window's close button
	void kill(); // without a warning
	bool is_running() const { return process > 0; }

	// Runs a lambda without captures inside the copy: [](FarmPlay &game, ARGUMENTS…). Arguments and result are what a
	// Variant holds, or enums. The frames that it runs pass for this copy alone.
	template <class Lambda, class... A>
	auto run(Lambda lambda, const A &...arguments) {
		Array list;
		(list.append(to_variant<std::decay_t<const A>>(arguments)), ...);
		return run_function<sizeof...(A)>(+lambda, list);
	}

	void tap(const String &text);
	void type(const String &text);
	bool sees(const String &text);
	void shot(const std::string &picture); // as "NAME_picture"
	NetState state();
	int id(); // in the session

	// Its link: while it is cut, nothing leaves and nothing arrives, not even what was sent to it before.
	void cut();
	void restore();
	void lose(double share); // loses this share of the datagrams that arrive

	const std::string name;
	const std::string folder; // its user://
	const std::string address;
	std::string log; // all that it has printed, through all its starts
	bool is_frozen = false; // it gets no frames, though its clock goes on

	// Of the next start, as in FarmPlay
	Vector2i window = Play::kUpright;
	bool with_goals = false;

	static int serve(); // the main function of a copy's process
	static constexpr const char *kSwitch = "--be-a-copy";

private:
	friend class Copies;
	using Caller = Variant (*)(intptr_t function, FarmPlay &game, const Array &arguments);

	template <class T>
	static Variant to_variant(const T &value) {
		if constexpr (std::is_enum_v<T>)
			return int64_t(value);
		else
			return Variant(value);
	}
	template <class R, class... P>
	static Variant call_here(intptr_t function, FarmPlay &game, const Array &arguments) {
		const auto call = [&]<size_t... I>(std::index_sequence<I...>) {
			return reinterpret_cast<R (*)(FarmPlay &, P...)>(function)(game, VariantCaster<Bare<P>>::cast(arguments[I])...);
		};
		if constexpr (std::is_void_v<R>)
			return call(std::index_sequence_for<P...>()), Variant();
		else
			return to_variant(call(std::index_sequence_for<P...>()));
	}
	template <size_t kGiven, class R, class... P>
	R run_function(R (*function)(FarmPlay &, P...), const Array &arguments) {
		static_assert(kGiven == sizeof...(P), "one argument for each of the lambda's parameters after the game");
		[[maybe_unused]] const Variant result = ask(call_here<R, P...>, reinterpret_cast<intptr_t>(function), arguments);
		if constexpr (!std::is_void_v<R>)
			return VariantCaster<R>::cast(result);
	}
	Variant ask(Caller caller, intptr_t function, const Array &arguments);
	String frame(double seconds, const PackedStringArray &awaited); // the type of the message that it stopped after

	const int network;
	int seed;
	int process = 0, line = -1;
	double frozen_s = 0;
	double now = Play::kFirstDay; // Unix time
	double ahead_s = 0; // its own clock: frames of its own, as of a load, put it ahead, and a new start must not set it back
};

class Copies : public KestovaTest {
public:
	using Words = Play::Words;

	double frame_s = 1.0 / 20.0;
	// Set before the first copy: each is a machine of its own on a private network, as a change of host and real broadcasts
	// need. Else all share 127.0.0.1.
	bool own_addresses = false;
	PrivateLan lan;

	Copy &add_copy(const std::string &name); // not started yet
	Copy &play(const std::string &name, Words switches = {}); // on its farm, under that name
	Copy &host(const std::string &name, Words switches = {}, const String &mode = "sep", const String &theme = "");
	Copy &join(const std::string &name, Copy &host, Words switches = {}); // let in, and each sees the other ready
	void connect(Copy &guest, Copy &host); // the same for a guest that runs already

	void wait(double seconds);
	[[nodiscard]] bool wait_until(const std::function<bool()> &condition, double seconds);
	void expect_text(Copy &copy, const String &text, double within_s = 2);
	void expect_log(Copy &copy, const std::string &part, double within_s = 2);

	// All copies run until one has handled exactly one message of these types. Its answer is then on the way, unread: cut or
	// kill whichever you like. No `receiver` when none came in time.
	struct Message {
		Copy *receiver = nullptr;
		String type;
	};
	Message next_message(const std::vector<String> &types, double within_s = 5);

protected:
	void TearDown() override;

private:
	Message finish_round(const PackedStringArray &awaited = {});

	std::list<Copy> copies;
	size_t turn = 0; // how many have had their frame of this round
};

} // namespace godot
