#pragma once

// What the tree keeps beside the nodes: which have a turn in the frame, which are in a group, and what is waiting.

#include <godot_cpp/classes/multiplayer_api.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scene_tree_timer.hpp>
#include <godot_cpp/classes/tween.hpp>

#include <unordered_map>
#include <vector>

namespace godot {

// The nodes of one pass, by priority and then in tree order. A joining node is only noted; before the next pass the few new ones
// are sorted in among the many old ones. The list never moves while it is walked.
class FrameList {
public:
	FrameList(bool (*wants)(const Node *node), int32_t Node::*place, int32_t Node::*fresh_place) :
			wants_turn(wants), slot(place), fresh_slot(fresh_place) {}

	std::vector<Node *> nodes; // null where one has left the tree

	void join(Node *node);
	void leave(Node *node);
	void sort_in_again(Node *node); // its priority or its place in the tree has changed
	void has_stopped(const Node *node); // it no longer wants its turn, but may want it again at once
	void prepare();

private:
	bool (*wants_turn)(const Node *node);
	int32_t Node::*slot;
	int32_t Node::*fresh_slot;
	std::vector<Node *> fresh;
	bool is_stale = false; // it has gaps
	int stopped = 0; // how many nodes may have stopped since it was last tidied
	std::vector<const Node *> just_stopped; // since the last pass began; some may have been freed
	std::vector<Node *> woken; // stopped before that, and begin again with the next pass; until then their places are empty

	static bool goes_before(const Node *a, const Node *b);
};

struct TreeGroup {
	std::vector<Node *> nodes;
	bool is_sorted = true;

	void join(Node *node, size_t &slot);
	void leave(const StringName &name, size_t slot);
	void sort(const StringName &name);
};

struct SceneTree::Lists {
	Ref<MultiplayerAPI> multiplayer; // made when it is first asked for
	FrameList process{ [](const Node *node) { return node->turn.processing || node->turn.engine_processing; }, &Node::process_slot, &Node::process_fresh_slot };
	FrameList physics{ [](const Node *node) { return node->physics_processing; }, &Node::physics_slot, &Node::physics_fresh_slot };
	std::vector<Node *> input; // unsorted: few nodes take input, and events are rare
	std::unordered_map<StringName, TreeGroup> groups;
	std::vector<Ref<SceneTreeTimer>> timers;
	std::vector<Ref<Tween>> tweens;
	std::vector<ObjectID> dying; // queue_free
};

} // namespace godot
