#pragma once

#include <godot_cpp/classes/node3d.hpp>

namespace godot {

// The ears for all sounds that have a place. When the current one leaves the tree, the one before it takes over.
class AudioListener3D : public Node3D {
	ENGINE_CLASS(AudioListener3D, Node3D)

protected:
	static void _bind_methods() {}

public:
	void make_current();

	void _attach() override;
	void _detach() override;

private:
	bool wants_current = false;
};

} // namespace godot
