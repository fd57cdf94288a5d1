#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class World;

// Walks a new player through the egg farm's first round. The world starts it; it frees itself at its end.
class Tutorial : public Node {
	GDCLASS(Tutorial, Node)

public:
	void _ready() override;
	void _process(double delta) override;
	void note(const String &what); // "give" or "cash": also counts for a step that comes later
	void finish();
	void _skip();
	String step_id() const; // "move", "pick", "give", "cash", "upgrade" or "wait"; empty at the end

	World *world = nullptr;
	bool tour = false; // replayed: the tips follow

protected:
	static void _bind_methods();

private:
	struct Step {
		String text, kind;
	};

	bool ended() const { return step >= int(steps.size()); }
	void show_step();
	bool step_is_done() const;

	std::vector<Step> steps;
	int step = 0;
	double step_s = 0; // since it was shown
	Vector3 start_at;
	Dictionary noted; // what: true
};

} // namespace godot
