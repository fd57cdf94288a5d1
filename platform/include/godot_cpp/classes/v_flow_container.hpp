#pragma once

#include <godot_cpp/classes/flow_container.hpp>

namespace godot {

class VFlowContainer : public FlowContainer {
	ENGINE_CLASS(VFlowContainer, FlowContainer)

protected:
	static void _bind_methods() {}

public:
	VFlowContainer() : FlowContainer(true) {}
};

} // namespace godot
