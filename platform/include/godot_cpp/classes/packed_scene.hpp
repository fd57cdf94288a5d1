#pragma once

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <vector>

namespace godot {

class Node;

// A scene as a file describes it, from which any number of trees can be made.
class PackedScene : public Resource {
	ENGINE_CLASS(PackedScene, Resource)

protected:
	static void _bind_methods() {}

public:
	enum GenEditState {
		GEN_EDIT_STATE_DISABLED = 0,
	};

	Node *instantiate(GenEditState edit_state = GEN_EDIT_STATE_DISABLED) const; // null and an error line when a class is missing

	struct Part {
		String name, type, parent; // parent: "" the root itself, "." below it, then paths from it
		Ref<PackedScene> scene; // instead of a type
		Array groups;
		Dictionary properties;
	};
	void _add(const Part &part) { parts.push_back(part); }

private:
	std::vector<Part> parts;
};

} // namespace godot
