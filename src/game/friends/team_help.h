#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <functional>

namespace godot {

class World;

// Watches what the other players need and, when this player has enough of it, suggests a gift or a sale.
class TeamHelp : public Node {
	GDCLASS(TeamHelp, Node)

public:
	static constexpr int kPlenty = 5; // a player who holds this many of a good can help, and needs no help

	World *world = nullptr; // its parent

	static void reset_statics();

	void _process(double delta) override;
	void _ready() override;

	// A peer below 1 is the sample friend of "--helptest".
	void _suggest(int peer, const String &kind, int have);
	void _amount(int peer, const String &kind, bool sell);
	void _send(int peer, const String &kind, bool sell, int n, int64_t price); // the price of all n

protected:
	static void _bind_methods() {}

private:
	bool _may_suggest() const;
	bool _suggest_to(int peer);
	Callable _answer(int peer, std::function<void(int)> then);

	float check_in = 8;
	String asked_about; // the token of the player whom the last question was about
};

} // namespace godot
