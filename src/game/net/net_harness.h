#pragma once

#include <godot_cpp/variant/vector3.hpp>

namespace godot {

class Net;
class World;

// Copies of the game that play a scripted session with each other and print what they see, in lines that begin with
// "NETTEST": "--nettest=client" against any host, "--nettest=handover" on a host, "--voicetest" on either.
class NetHarness {
public:
	explicit NetHarness(Net &p_net) : net(p_net) {}
	void tick(float dt);

private:
	void _client_test(float dt);
	void _voice_test(float dt);
	void _handover_test(float dt);
	int _first_ready_member() const; // 0: none
	int _lines() const;

	// The client's steps
	void _greet(World &farm);
	void _open_card(World &farm);
	void _buy_at_home(World &farm);
	void _visit_host(World &farm);
	void _walk(World &farm);
	void _follow(World &farm);
	void _stop_following(World &farm);
	void _buy_on_the_visit(World &farm);
	void _go_home(World &farm);
	void _count_at_home(World &farm);
	void _drop_link(World &farm);
	void _look_after_drop(World &farm);
	void _chat_again(World &farm);
	void _count_replies(World &farm);
	void _end_voice(World &farm);
	void _finish(World &farm);

	void _start_talking();
	void _stop_talking();

	enum class Voice { WAITING, TALKING, DONE };
	Net &net;
	size_t step = 0; // of the hand-over: 1 when it is done
	float timer_s = 0;
	Voice voice = Voice::WAITING;
	float voice_timer_s = 0;
	Vector3 walked_from;
};

} // namespace godot
