#pragma once

#include "game/people/walker.h"
#include "support/weak_node.h"

namespace godot {

class CPUParticles3D;
class FarmServices;

// The carpenter, electrician, vet, plumber or repairman of one shop: strolls there until he is sent to a breakdown.
// He takes no breaks. Set trade, shop_id, home and services before he enters the tree.
class ServiceWorker : public Walker {
	GDCLASS(ServiceWorker, Walker)

public:
	enum class State { IDLE, GOING, WORKING, GOING_HOME };

	void _ready() override;
	void _process(double delta) override;

	bool busy() const { return state == State::GOING || state == State::WORKING; }
	void go_fix(Object *b, float secs);
	void treat(float secs); // leaves him this much work at most
	void cancel(); // he goes home and reports nothing
	void refresh_badge();

	String trade = "carpenter";
	String shop_id; // of the shop's catalogue entry
	Vector3 home;
	FarmServices *services = nullptr;

	State state = State::IDLE;
	WeakNode<Node3D> target;
	float work_left = 0; // seconds
	CPUParticles3D *sparks = nullptr;
	Label3D *count_label = nullptr;

protected:
	static void _bind_methods();

private:
	struct Craft;
	static const Craft &_craft_of(const String &trade);

	void _stroll(float dt);
	void _start_work();
	void _work(Node3D *station, float dt);
	void _show_count(int seconds);
	void _go_home();
	void _walk_by_road(const Vector3 &to);

	const Craft *_craft = nullptr;
	float _idle_s = 0; // until the next stroll
	int _count_shown = 0;
};

} // namespace godot
