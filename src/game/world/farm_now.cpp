#include "game/world/farm_now.h"

#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/node3d.hpp>

namespace godot {

Dictionary &FarmNow::staff_jobs() {
	static Dictionary &jobs = lasting<Dictionary>();
	return jobs;
}

Dictionary &FarmNow::flow() {
	static Dictionary &counts = lasting<Dictionary>();
	return counts;
}

void FarmNow::count_flow(const String &key, int n) {
	Variant &count = flow()[key];
	count = as_int64(count) + n;
}

void FarmNow::add_loose(Node3D *thing, Node3D *root) {
	constexpr int kHolders = 64;
	static int next = 0;
	next = (next + 1) % kHolders;
	while (root->get_child_count() <= next)
		root->add_child(memnew(Node3D));
	root->get_child(next)->add_child(thing);
}

int FarmNow::count_loose(const Node3D *root) {
	int count = 0;
	for (int i = 0; i < root->get_child_count(); i++)
		count += root->get_child(i)->get_child_count();
	return count;
}

Vector3 FarmNow::camera_offset() {
	return Vector3(0, 11.5f, 9.6f);
}

} // namespace godot
