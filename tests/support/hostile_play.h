#pragma once

// The real game among peers that mean harm.
//
//   host_with({ "Ann", "Mal" });
//   expect_ignored({ { "Mal", "kicked", {} }, { "Mal", "cw", { { "h", 5 } } } });
//   send_spoiled("Mal", "act", { { "t", "HI" }, { "l", 1 } }, [&] { EXPECT_LE(Net::instance->member(mal).act.length(), 80); });

#include "support/made_up_peer.h"

namespace godot {

class HostilePlay : public CompanyPlay {
public:
	struct Row {
		const char *sender, *type;
		Entries body;
	};
	// None of them changes what `standing()` returns, raises a signal other than `changed`, or makes the game send
	// anything to anybody except what it repeats by the clock.
	void expect_ignored(std::initializer_list<Row> rows);
	// Sends each of `spoiled(body)`, and checks after each.
	void send_spoiled(const char *sender, const char *type, Entries body, const std::function<void()> &check);

	static Array odd_values(); // of every type; empty, extreme and huge
	static std::vector<Dictionary> spoiled(const Dictionary &body); // each key missing, and with each odd value

	static std::string standing(); // the session, its members, the chat, the trades and the money, as text
	void deliver(MadeUpPeer &sender); // until the game has read all that he sent, however long, or has hung up

private:
	int64_t stamp = -1;
};

} // namespace godot
