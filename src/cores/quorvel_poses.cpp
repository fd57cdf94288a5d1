#include "cores/core_util.h"
#include "cores/quorvel.h"

#include <unordered_map>

namespace godot {

struct Quorvel::Pose {
	uint64_t root_id, body_id;
	Node3D *body;
	Node3D *limbs[4]; // LegL, LegR, ArmL, ArmR
	Ref<MultiMesh> mm;
	// as last written
	float angles[4] = { 0, 0, 0, 1 };
	Transform3D at;
	bool queued = false;

	bool alive() const { return live(root_id) && live(body_id); }
};

namespace {

struct PoseRegistry {
	std::vector<Quorvel::Pose *> all;
	std::vector<Quorvel::Pose *> moved; // since the last sync
	std::unordered_map<uint64_t, Quorvel::Pose *, IdHash> by_body;
	uint32_t syncs = 0;
};

// On the heap for good: it holds meshes, which may not be released after the engine's servers.
PoseRegistry &registry() {
	static PoseRegistry &poses = lasting<PoseRegistry>();
	return poses;
}

void forget_moved(PoseRegistry &poses) {
	for (Quorvel::Pose *pose : poses.moved)
		pose->queued = false;
	poses.moved.clear();
}

void remove_pose(PoseRegistry &poses, size_t i) {
	Quorvel::Pose *pose = poses.all[i];
	auto entry = poses.by_body.find(pose->body_id);
	if (entry != poses.by_body.end() && entry->second == pose) // a later pose of the same body may have taken the entry
		poses.by_body.erase(entry);
	poses.all[i] = poses.all.back();
	poses.all.pop_back();
	delete pose;
}

void set_limb_angle(Node3D *limb, float angle) {
	Vector3 rotation = limb->get_rotation();
	if (rotation.x == angle)
		return;
	rotation.x = angle;
	limb->set_rotation(rotation);
}

} // namespace

void Quorvel::pose_add(Node3D *root, Node3D *body, const Array &limbs, const Ref<MultiMesh> &mm) {
	ERR_FAIL_NULL(root);
	ERR_FAIL_NULL(body);
	ERR_FAIL_COND(mm.is_null());
	ERR_FAIL_COND_MSG(limbs.size() < 4, "An instanced body needs four limbs.");
	Node3D *limb[4];
	for (int i = 0; i < 4; i++) {
		limb[i] = Object::cast_to<Node3D>(limbs[i]);
		ERR_FAIL_NULL(limb[i]);
	}
	Pose *pose = new Pose;
	pose->root_id = root->get_instance_id();
	pose->body_id = body->get_instance_id();
	pose->body = body;
	std::copy(limb, limb + 4, pose->limbs);
	pose->mm = mm;
	registry().all.push_back(pose);
	registry().by_body[pose->body_id] = pose;
}

void Quorvel::pose_moved(uint64_t body_id) {
	PoseRegistry &poses = registry();
	const auto entry = poses.by_body.find(body_id);
	if (entry == poses.by_body.end() || entry->second->queued)
		return;
	entry->second->queued = true;
	poses.moved.push_back(entry->second);
}

void Quorvel::pose_clear() {
	PoseRegistry &poses = registry();
	for (Pose *pose : poses.all)
		delete pose;
	poses.all.clear();
	poses.moved.clear();
	poses.by_body.clear();
}

int Quorvel::pose_count() {
	return int(registry().all.size());
}

void Quorvel::sync_poses() {
	PoseRegistry &poses = registry();
	if (++poses.syncs % 10 != 0) {
		for (Pose *pose : poses.moved)
			if (pose->alive())
				sync_pose(*pose);
		forget_moved(poses);
		return;
	}
	// Now and then all of them: some move unannounced, and the dead ones have to go.
	forget_moved(poses);
	for (size_t i = 0; i < poses.all.size();) {
		const Pose &later = *poses.all[(i + 2) % poses.all.size()];
		for (const Node3D *part : { later.body, later.limbs[0], later.limbs[1], later.limbs[2], later.limbs[3] })
			fetch_early(part);
		if (poses.all[i]->alive())
			sync_pose(*poses.all[i++]);
		else
			remove_pose(poses, i);
	}
}

void Quorvel::sync_pose(Pose &pose) {
	const Transform3D at = pose.body->get_transform();
	float angles[4];
	for (int i = 0; i < 4; i++)
		angles[i] = pose.limbs[i]->get_rotation().x;
	if (std::equal(angles, angles + 4, pose.angles) && at == pose.at)
		return;
	std::copy(angles, angles + 4, pose.angles);
	pose.at = at;
	pose.mm->set_instance_transform(0, at);
	pose.mm->set_instance_custom_data(0, Color(angles[0], angles[1], angles[2], angles[3]));
}

void Quorvel::swing_limbs(Node3D *const parts[5], float phase, float moving, bool carrying) {
	for (int i = 0; i < 5; i++)
		if (!parts[i])
			return; // a walker without a rig
	Node3D *body = parts[0], *leg_l = parts[1], *leg_r = parts[2], *arm_l = parts[3], *arm_r = parts[4];
	const float swing = std::sin(phase) * 0.7f * moving;
	set_limb_angle(leg_l, swing);
	set_limb_angle(leg_r, -swing);
	if (carrying) {
		for (Node3D *arm : { arm_l, arm_r }) {
			const float raised = arm->get_rotation().x;
			set_limb_angle(arm, raised + (1.35f - raised) * 0.3f);
		}
	} else {
		set_limb_angle(arm_l, -0.8f * swing);
		set_limb_angle(arm_r, 0.8f * swing);
	}

	Vector3 position = body->get_position();
	position.y = (std::abs(std::cos(phase)) - 0.35f) * 0.05f * moving; // bobs at every step
	body->set_position(position);
	Vector3 rotation = body->get_rotation();
	rotation.z = std::sin(phase) * 0.045f * moving; // sways with every pair
	body->set_rotation(rotation);

	if (Node3D *figure = Object::cast_to<Node3D>(body->get_parent())) {
		Vector3 lean = figure->get_rotation();
		lean.x += (-0.09f * moving * (carrying ? 0.6f : 1.0f) - lean.x) * 0.15f;
		figure->set_rotation(lean);
	}
}

void Quorvel::animate_parts(const Array &parts, float phase, float moving, bool carrying) {
	ERR_FAIL_COND_MSG(parts.size() < 5, "A body has five parts.");
	Node3D *nodes[5];
	for (int i = 0; i < 5; i++)
		nodes[i] = Object::cast_to<Node3D>(parts[i]);
	swing_limbs(nodes, phase, moving, carrying);
	if (nodes[0])
		pose_moved(nodes[0]->get_instance_id());
}

void Quorvel::push_moving(const Ref<MultiMesh> &mm, const Array &owners) {
	ERR_FAIL_COND(mm.is_null());
	const int n = owners.size();
	for (int i = 0; i < n; i++)
		if (Node3D *owner = Object::cast_to<Node3D>(owners[i]))
			mm->set_instance_transform(i, owner->get_global_transform());
}

} // namespace godot
