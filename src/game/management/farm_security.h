#pragma once

#include "support/maths.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <map>
#include <set>
#include <vector>

namespace godot {

class Entry;
class Guard;
class Label3D;
class Node3D;
class Producer;
class Walker;
class World;

// The security office, the guards with their posts along the back of the farm, and the thieves whom they watch for.
// It runs on the slow tick, except for `move_people`. Everything that it makes is a child of the world.
class FarmSecurity : public Node {
	GDCLASS(FarmSecurity, Node)

public:
	struct Post { // watches two regions
		float x() const { return (x0 + x1) / 2; }

		float x0, x1;
		WeakNode<Node3D> booth = {}, fire = {}, zzz = {}; // none without an office
	};

	void _ready() override;
	void _process(double delta) override;
	void move_people(float dt); // the thief, and the guard at a friend's gate: in every frame
	void load_from(const Dictionary &d);
	Dictionary to_save() const;

	// --- Office, guards and posts ---
	void place_office(const Entry &entry);
	void set_guards(int n); // never dismisses any
	int guard_capacity() const { return int(posts.size()) * 2; } // one by day, one by night
	bool has_guard_room() const { return guards_hired < guard_capacity(); }
	int64_t price_of_missing() const; // of all guards that there is room for
	bool hire_missing(int64_t price); // as many as `price` pays for; false: some are missing, but it hired none
	std::vector<int> open_posts() const; // where nobody is on duty

	// --- Thieves (farm_security_thief.cpp) ---
	bool thieves_active() const; // once the office is on offer
	int64_t steal_cash() const; // what one would take now
	void _spawn_thief();
	Vector3 thief_at(int post) const; // while he is there and can be chased, else `nowhere()`
	Vector3 thief_pos() const; // the same at any post without a guard on duty: there the farmer has to chase him
	void chase_thief(const String &by); // "player" or "guard"

	// --- Friends who want to follow the farmer (farm_security_friends.cpp) ---
	void ask_follow(int peer);
	bool guard_refused(int peer) const; // my guard has said no to that player
	void rekey(const Dictionary &map); // old peer id: new one

	// --- Models (farm_security_models.cpp) ---
	static Node3D *office_model();
	static Node3D *booth_model();
	static Node3D *sleep_label(Node3D *booth); // the "Z z" above it
	static Node3D *fire_model(); // dark, until its "Flame" emits and its "Glow" is shown
	static const Dictionary &thief_look();
	static Node3D *thief_sack(Node3D *body); // named "Sack"

	static constexpr float kBooth_z = -32.2f, kFire_z = -29.6f;
	static constexpr float kFirstThief_s = 300;

	World *world = nullptr;
	WeakNode<Node3D> office;
	int guards_hired = 0;
	WeakList<Guard> guards; // in the order of their hiring
	std::vector<Post> posts; // from left to right; without an office, none until a thief needs them
	float t_next = kFirstThief_s;

	// None of these is saved.
	std::map<String, bool> follow_ok; // my answers, by the token of the friend who asked
	std::set<int> barred; // the peers whose guard has refused me
	std::map<int, double> asking; // the peers whose answer I wait for, and since when: `Net::now_s`
	WeakNode<Walker> gate_guard; // stands in my way at the edge of a plot whose guard has refused me

protected:
	static void _bind_methods() {}

private:
	std::vector<Post> _make_posts() const;
	void _rebuild_posts();
	void _assign_posts();
	void _offer_guards();
	int64_t _price_of_next() const;
	void _update_posts();
	bool _is_manned(int post) const;

	void _await_thief(float dt);
	void _thief_tick(float dt);
	void _thief_steals(float dt);
	void _thief_escapes();
	void _thief_runs(float speed);

	void _listen_to_friends();
	void _on_follow_asked(int peer);
	void _answer_follow(int peer, const String &token, bool ok);
	void _tell_follower(int peer, bool ok);
	void _on_follow_answer(int peer, bool ok, const String &why);
	void _gate_tick(float dt);
	int _barring_friend() const;
	void _turn_back(int peer);
	void _post_gate_guard(const Vector3 &gate, float dt);
	void _fol_test();

	Vector3 free_pos = nowhere(); // where the farmer last stood unhindered
	float gate_toast_t = 0;

	float posts_t = 0; // until the posts are looked after again
	int posts_regions = -1; // how many were open when the posts were built
	bool thieves_come = false; // whether they came when the posts were built

	struct Thief {
		enum State { COMING, STEALING, ESCAPING, CHASED };
		bool can_be_chased() const { return node && (state == COMING || state == STEALING); }

		WeakNode<Walker> node; // has no brain: only the tick moves him
		WeakNode<Label3D> mark;
		int post = -1; // in whose range he steals
		WeakNode<Producer> house; // none: he takes only money
		Vector3 target;
		State state = COMING;
		float steal_t = 0;
		int stolen = 0; // goods
	} thief;
};

} // namespace godot
