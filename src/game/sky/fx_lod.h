#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <unordered_map>

namespace godot {

// Makes the round shapes that enter the scene coarser, and hides the emitters that nobody sees or that have nothing to show.
// It lives by the slow tick.
class FxLod : public Node {
	GDCLASS(FxLod, Node)

public:
	void _ready() override;
	void _process(double delta) override;
	void _late(uint64_t id);

protected:
	static void _bind_methods();

private:
	struct Emitter {
		bool hidden_here = false;
		double idle_s = 0; // since it emitted last
	};
	static void _follow_view(CPUParticles3D *node, Emitter &emitter, double elapsed_s);
	static void _slow_cb(Node *self, double elapsed_s);
	void _on_node(Node *node);

	std::unordered_map<uint64_t, Emitter, IdHash> tracked; // by instance id
	double timer = 0;
};

} // namespace godot
