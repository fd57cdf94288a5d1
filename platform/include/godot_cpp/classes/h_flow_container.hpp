#pragma once

#include <godot_cpp/classes/flow_container.hpp>

namespace godot {

class HFlowContainer : public FlowContainer {
	ENGINE_CLASS(HFlowContainer, FlowContainer)

protected:
	static void _bind_methods() {}

public:
	HFlowContainer() : FlowContainer(false) {}
};

} // namespace godot
