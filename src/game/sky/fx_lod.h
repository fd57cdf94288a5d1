#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <unordered_map>

namespace godot {

// Makes the round shapes that enter the scene coarser, and stops the particles that nobody sees or whose station stands still.
// It runs on the slow tick.
class FxLod : public Node {
	GDCLASS(FxLod, Node)

public:
	void _ready() override;
	void _process(double delta) override;
	void _late(uint64_t id);

protected:
	static void _bind_methods();

private:
	static void _slow_cb(Node *self, double elapsed_s);
	void _on_node(Node *node);

	std::unordered_map<uint64_t, bool, IdHash> tracked; // emitters by instance id: whether they were hidden here
	double timer = 0;
};

} // namespace godot
