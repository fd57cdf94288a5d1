#pragma once

#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

class Node3D;

// What is true of the shown farm, for stations, people and friends that need nothing else of its World.
// World has all of this too, and sets it.
struct FarmNow {
	inline static int visited_peer = 0; // whose farm is shown; 0 at home
	inline static Node3D *items_root = nullptr; // of the newest world: every loose good and customer lives below it

	// Adds it to one of several holders below that root: where a node leaves, the engine goes through all its siblings.
	static void add_loose(Node3D *thing, Node3D *root = items_root);
	static int count_loose(const Node3D *root);

	inline static float price_factor = 1; // on every sale: charm, night
	inline static float tips_factor = 1; // on the rewards of trucks
	inline static bool night = false;

	static Dictionary &staff_jobs(); // staff id: jobs done
	static Dictionary &flow(); // "made:egg" and the like: how many since the last log line
	static void count_flow(const String &key, int n);

	static Vector3 camera_offset(); // from what it looks at
};

} // namespace godot
