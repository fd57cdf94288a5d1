#include "scene/lists.h"

#include <algorithm>

namespace godot {

void FrameList::join(Node *node) {
	if (node->*slot >= 0 && nodes[node->*slot] && std::erase(just_stopped, node) == 0) {
		nodes[node->*slot] = nullptr;
		woken.push_back(node);
	}
	if (node->*slot >= 0 || node->*fresh_slot >= 0)
		return;
	node->*fresh_slot = int32_t(fresh.size());
	fresh.push_back(node);
}

void FrameList::leave(Node *node) {
	if (node->*slot >= 0) {
		if (!nodes[node->*slot])
			std::erase(woken, node);
		nodes[node->*slot] = nullptr;
		is_stale = true;
	}
	if (node->*fresh_slot >= 0)
		fresh[node->*fresh_slot] = nullptr;
	node->*slot = node->*fresh_slot = -1;
}

void FrameList::has_stopped(const Node *node) {
	stopped++;
	just_stopped.push_back(node);
}

void FrameList::sort_in_again(Node *node) {
	// it keeps its old place until the next pass
	if (node->*slot < 0 || node->*fresh_slot >= 0)
		return;
	node->*fresh_slot = int32_t(fresh.size());
	fresh.push_back(node);
}

bool FrameList::goes_before(const Node *a, const Node *b) {
	return a->process_priority != b->process_priority ? a->process_priority < b->process_priority : Node::_is_before(a, b);
}

void FrameList::prepare() {
	just_stopped.clear();
	for (Node *node : woken)
		nodes[node->*slot] = node;
	woken.clear();
	constexpr int kMostStopped = 32; // passing over them costs less than looking at all the others again
	if (stopped > kMostStopped)
		is_stale = true;
	if (fresh.empty() && !is_stale)
		return;

	for (Node *node : fresh)
		if (node && node->*slot >= 0) {
			nodes[node->*slot] = nullptr;
			node->*slot = -1;
			is_stale = true;
		}
	size_t kept = 0;
	if (is_stale) {
		for (Node *node : nodes) {
			if (!node)
				continue;
			if (!wants_turn(node)) {
				node->*slot = -1;
				continue;
			}
			node->*slot = int32_t(kept);
			nodes[kept++] = node;
		}
		nodes.resize(kept);
		is_stale = false;
		stopped = 0;
	}

	std::erase_if(fresh, [this](Node *node) {
		if (node)
			node->*fresh_slot = -1;
		return !node || !wants_turn(node);
	});
	std::sort(fresh.begin(), fresh.end(), goes_before);

	// from the back, so that each old node moves once at most
	size_t end = nodes.size(); // of the old ones that still have to find their place
	size_t to = end + fresh.size();
	nodes.resize(to);
	while (!fresh.empty()) {
		Node *node = fresh.back();
		fresh.pop_back();
		const size_t at = std::upper_bound(nodes.begin(), nodes.begin() + end, node, goes_before) - nodes.begin();
		while (end > at) {
			nodes[--to] = nodes[--end];
			nodes[to]->*slot = int32_t(to);
		}
		nodes[--to] = node;
		node->*slot = int32_t(to);
	}
}

void TreeGroup::join(Node *node, size_t &slot) {
	slot = nodes.size();
	nodes.push_back(node);
	is_sorted = nodes.size() == 1;
}

void TreeGroup::leave(const StringName &name, size_t slot) {
	Node *last = nodes.back();
	nodes[slot] = last;
	for (Node::GroupPlace &place : last->groups)
		if (place.name == name)
			place.slot = slot;
	nodes.pop_back();
	is_sorted = false;
}

void TreeGroup::sort(const StringName &name) {
	if (is_sorted)
		return;
	std::sort(nodes.begin(), nodes.end(), Node::_is_before);
	for (size_t i = 0; i < nodes.size(); i++)
		for (Node::GroupPlace &place : nodes[i]->groups)
			if (place.name == name)
				place.slot = i;
	is_sorted = true;
}

} // namespace godot
