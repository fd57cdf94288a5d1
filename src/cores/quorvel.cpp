#include "cores/quorvel.h"

#include "cores/core_util.h"
#include "support/weak_node.h"

namespace godot {

void Quorvel::_bind_methods() {
	ClassDB::bind_static_method("Quorvel", D_METHOD("slow_add", "n"), &Quorvel::slow_add);
	ClassDB::bind_static_method("Quorvel", D_METHOD("square_at", "squares", "p"), &Quorvel::square_at);
	ClassDB::bind_static_method("Quorvel", D_METHOD("ground_tables", "noise"), &Quorvel::ground_tables);
	ClassDB::bind_static_method("Quorvel", D_METHOD("simplify", "arrays", "cells"), &Quorvel::simplify);
	ClassDB::bind_static_method("Quorvel", D_METHOD("slow_tick", "dt"), &Quorvel::slow_tick);
	ClassDB::bind_static_method("Quorvel", D_METHOD("set_view", "r"), &Quorvel::set_view);
	ClassDB::bind_static_method("Quorvel", D_METHOD("pose_add", "own", "body", "limbs", "shadow"), &Quorvel::pose_add);
	ClassDB::bind_static_method("Quorvel", D_METHOD("sync_poses", "dt"), &Quorvel::sync_poses);
	ClassDB::bind_static_method("Quorvel", D_METHOD("animate_parts", "parts", "phase", "moving", "carrying"), &Quorvel::animate_parts);
	ClassDB::bind_static_method("Quorvel", D_METHOD("push_moving", "mm", "owners"), &Quorvel::push_moving);
}

// --- View

namespace {

std::unordered_map<uint64_t, FarThrottle, IdHash> unseen; // by instance id

} // namespace

float Quorvel::view_dt(Node3D *node, float dt, float margin, float step) {
	return unseen[node->get_instance_id()].due(in_view(node->get_global_position(), margin), step, dt) ? dt : 0;
}

float Quorvel::view_moved(const Rect2 &before) {
	const Vector2 start = (view.position - before.position).abs(), end = (view.get_end() - before.get_end()).abs();
	return std::max(start.x + start.y, end.x + end.y);
}

void Quorvel::forget_unseen() {
	unseen.clear();
}

int32_t Quorvel::square_at(const PackedVector3Array &squares, const Vector3 &p) {
	int32_t nearest = -1;
	float least = INFINITY; // squared
	const Vector3 *square = squares.ptr();
	for (int32_t i = 0; i < squares.size(); i++, square++) {
		const float x = std::abs(p.x - square->x), z = std::abs(p.z - square->z), distance = x * x + z * z;
		if (square->y > x && square->y > z && distance < least) {
			nearest = i;
			least = distance;
		}
	}
	return nearest;
}

// --- Slow tick

namespace {

struct SlowMember {
	uint64_t id; // to check that the node still lives
	Node *node;
	double last_s; // on the slow clock
	Quorvel::SlowCall call; // instead of the node's `_process`
};

std::vector<SlowMember> slow_members;
uint32_t slow_cursor = 0;
double slow_clock_s = 0;

} // namespace

void Quorvel::reset_statics() {
	view = Rect2(-kEverywhere, -kEverywhere, 2 * kEverywhere, 2 * kEverywhere);
	forget_unseen();
	slow_members.clear();
	slow_cursor = 0;
	slow_clock_s = 0;
	pose_clear();
}

void Quorvel::slow_add(Node *n) {
	slow_add_cb(n, nullptr);
}

void Quorvel::slow_add_cb(Node *n, SlowCall call) {
	ERR_FAIL_NULL(n);
	n->set_process(false);
	slow_members.push_back({ n->get_instance_id(), n, slow_clock_s, call });
}

int Quorvel::slow_count() {
	return int(slow_members.size());
}

void Quorvel::slow_tick(double dt) {
	slow_clock_s += dt;
	for (size_t steps = (slow_members.size() + 3) / 4; steps > 0 && !slow_members.empty(); steps--) {
		if (slow_cursor >= slow_members.size())
			slow_cursor = 0;
		fetch_early(slow_members[(slow_cursor + 2) % slow_members.size()].node);
		// a copy: the call may add members, which moves the list
		const SlowMember member = slow_members[slow_cursor];
		if (!live(member.id)) {
			slow_members.erase(slow_members.begin() + slow_cursor);
			continue;
		}
		slow_members[slow_cursor++].last_s = slow_clock_s; // time outside the tree or in pause is dropped
		const double elapsed_s = slow_clock_s - member.last_s;
		if (elapsed_s <= 0 || !member.node->is_inside_tree() || !member.node->can_process())
			continue;
		if (member.call)
			member.call(member.node, elapsed_s);
		else
			member.node->_process(elapsed_s);
	}
}

} // namespace godot
