#pragma once

// What the developers' reports on the scene share.

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <algorithm>
#include <vector>

namespace godot {

// `top` and all below it
inline std::vector<Node *> all_nodes(Node *top) {
	std::vector<Node *> nodes = { top };
	for (size_t i = 0; i < nodes.size(); i++)
		for (int child = 0; child < nodes[i]->get_child_count(); child++)
			nodes.push_back(nodes[i]->get_child(child));
	return nodes;
}

// How many there are of each
struct Tally {
	struct Row {
		String key;
		int64_t count;
	};

	void add(const String &key, int64_t n = 1) {
		counts[key] = int64_t(counts.get(key, 0)) + n;
		total += n;
	}
	void clear() {
		counts.clear();
		total = 0;
	}
	std::vector<Row> largest(size_t most) const {
		std::vector<Row> rows;
		const Array keys = counts.keys();
		for (int i = 0; i < keys.size(); i++)
			rows.push_back({ keys[i], counts[keys[i]] });
		std::ranges::stable_sort(rows, std::greater(), &Row::count);
		rows.resize(std::min(rows.size(), most));
		return rows;
	}

	Dictionary counts;
	int64_t total = 0;
};

} // namespace godot
