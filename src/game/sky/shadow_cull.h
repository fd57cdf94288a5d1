#pragma once

#include "cores/quorvel.h"

#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

// Finds all that is drawn below `scene_root` for its core, which spares the renderer what lies out of view.
class ShadowCull : public ShadowCullCore {
	GDCLASS(ShadowCull, ShadowCullCore)

public:
	void _ready() override;
	void _process(double delta) override;

protected:
	static void _bind_methods() {}

private:
	void _on_node(Node *node);
	void register_caster(GeometryInstance3D *g);

	std::vector<uint64_t> pending; // instance ids; by the next frame their builders have given them mesh and place
};

} // namespace godot
