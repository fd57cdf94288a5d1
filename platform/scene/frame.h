#pragma once

// Where the other areas take part in SceneTree::_frame. Each adds its functions in its register function.

#include <vector>

namespace godot {

class SceneTree;

struct FrameHooks {
	using Step = void (*)(SceneTree *tree);

	std::vector<Step> input; // first: window and input events
	std::vector<Step> network; // before process_frame, also while paused
	std::vector<Step> layout; // in each flush of the deferred calls; may defer calls itself
	std::vector<Step> draw; // last; also frame_pre_draw and frame_post_draw
	std::vector<void (*)(SceneTree *tree, double seconds)> sound; // after drawing; `seconds` as the frame got them, unscaled
};

FrameHooks &frame_hooks(); // never destroyed

} // namespace godot
