#include "cores/core_util.h"
#include "cores/farm_items.h"
#include "cores/quorvel.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace godot {

// People and animals are one mesh each, whose shader bends the limbs. One draw call for each and another for its shadow would be
// too many: so those in view on the farm that share a mesh are instances of one multimesh, and all people cast the shadows
// of a few plain meshes. Out of view, and where there is no farm, each is drawn by a node of its own.
//
// Several times a second `PoseRegistry::sort` decides what draws whom; every frame `Quorvel::sync_poses` passes on the poses.

namespace {

struct Instance {
	Transform3D at;
	Color angles = Color(0, 0, 0, 0); // of the limbs
	bool operator==(const Instance &) const = default;
};
const Basis kNowhere(0, 0, 0, 0, 0, 0, 0, 0, 0); // hides an instance; a new multimesh is full of these

} // namespace

struct Quorvel::Pose {
	uint64_t id; // of `own`
	MultiMeshInstance3D *own;
	Ref<MultiMesh> alone; // what `own` draws
	Node3D *body; // where the mesh stands
	Node3D *limbs[4]; // a person's legs and arms; or two legs and the head of an animal, which also turns aside
	Ref<Mesh> shadow; // null: the mesh casts its own
	Instance written = {}; // as last written to `alone`
	Instance now = { Transform3D(kNowhere, Vector3()) }; // in world space
	bool in_crowd = false; // a crowd draws it instead of `own`

	Color angles() const {
		const Vector3 third = limbs[2]->get_rotation();
		return Color(limbs[0]->get_rotation().x, limbs[1]->get_rotation().x, third.x, limbs[3] ? limbs[3]->get_rotation().x : third.y);
	}
	void stand_alone();
	void stand_in_the_world();
};

void Quorvel::Pose::stand_alone() {
	const Instance next = { body == own->get_parent() ? Transform3D() : body->get_transform(), angles() };
	if (next == written)
		return;
	written = next;
	alone->set_instance_transform(0, next.at);
	alone->set_instance_custom_data(0, next.angles);
}

void Quorvel::Pose::stand_in_the_world() {
	if (live(id) && body->is_visible_in_tree())
		now = { body->get_global_transform(), angles() };
	else
		now.at.basis = kNowhere;
}

namespace {

struct Crowd {
	MultiMeshInstance3D *node = nullptr; // a child of the farm's batch
	Ref<MultiMesh> multimesh;
	std::vector<Quorvel::Pose *> members;
	std::vector<Instance> written; // as last written to the multimesh

	void open(Node *farm, const Ref<Mesh> &mesh, const Ref<Material> &material, GeometryInstance3D::ShadowCastingSetting shadows);
	void make_room();
	void write();
};

void Crowd::open(Node *farm, const Ref<Mesh> &mesh, const Ref<Material> &material, GeometryInstance3D::ShadowCastingSetting shadows) {
	constexpr float kReach = 0.8f; // the mesh's bounds don't include swinging limbs
	multimesh.instantiate();
	multimesh->set_transform_format(MultiMesh::TRANSFORM_3D);
	multimesh->set_use_custom_data(true);
	multimesh->set_use_colors(true); // with custom data, older drivers always multiply the mesh's colours by these
	multimesh->set_mesh(mesh);
	node = memnew(MultiMeshInstance3D);
	node->set_multimesh(multimesh);
	node->set_material_override(material);
	node->set_cast_shadows_setting(shadows);
	node->set_extra_cull_margin(kReach);
	farm->add_child(node);
}

void Crowd::make_room() {
	if (int(members.size()) > multimesh->get_instance_count()) {
		multimesh->set_instance_count(int(members.size()) * 2); // this clears all transforms
		written.assign(members.size() * 2, { Transform3D(kNowhere, Vector3()) });
		for (int i = 0; i < multimesh->get_instance_count(); i++)
			multimesh->set_instance_color(i, Color(1, 1, 1));
	}
	multimesh->set_visible_instance_count(int(members.size()));
	node->set_visible(!members.empty());
}

void Crowd::write() {
	for (size_t i = 0; i < members.size(); i++) {
		const Instance &now = members[i]->now;
		if (written[i] == now)
			continue;
		written[i] = now;
		multimesh->set_instance_transform(int(i), now.at);
		multimesh->set_instance_custom_data(int(i), now.angles);
	}
}

// What the farm's camera shows
struct Sight {
	const Viewport *viewport = nullptr; // null: there is no farm
	std::vector<Plane> sides; // they face outwards

	explicit Sight(const ItemBatchCore *farm);
	bool is_on_farm(const Node3D *body) const { return viewport && body->is_inside_tree() && body->get_viewport() == viewport; }
	bool reaches(const Vector3 &at) const;
};

Sight::Sight(const ItemBatchCore *farm) {
	if (!farm)
		return;
	viewport = farm->get_viewport();
	const Camera3D *camera = viewport->get_camera_3d();
	const TypedArray<Plane> frustum = camera ? camera->get_frustum() : TypedArray<Plane>();
	for (int i = 0; i < frustum.size(); i++)
		sides.push_back(frustum[i]);
}

bool Sight::reaches(const Vector3 &at) const {
	constexpr float kReach = 2; // how far people and the view may move until the next sort
	return std::ranges::none_of(sides, [&](const Plane &side) { return side.distance_to(at) > kReach; });
}

struct PoseRegistry {
	std::vector<Quorvel::Pose *> all;
	std::vector<Quorvel::Pose *> seen; // a crowd draws at least their shadows
	std::vector<Quorvel::Pose *> hidden; // near enough for that, but indoors
	std::unordered_map<uint64_t, Crowd, IdHash> crowds, shadows; // by mesh id
	uint64_t farm = 0; // the id of the farm that they belong to
	Rect2 view; // at the last sort
	double now_s = 0; // by the farm's clock
	double sorted_s = -INFINITY;

	bool is_due(bool draws) const;
	void sort();
	void forget_dead();
	void forget_crowds();
	void find_place(Quorvel::Pose &pose, ItemBatchCore *batch, const Sight &sight);
	void join(Quorvel::Pose &pose, Node *batch);
};

// Never freed: it holds meshes, which mustn't be released after the engine's servers.
PoseRegistry &registry() {
	static PoseRegistry &poses = lasting<PoseRegistry>();
	return poses;
}

// Whether to sort again: now and then, when the view has moved, and when somebody comes out of a house. Until then he
// stands there in his last pose, without a shadow.
bool PoseRegistry::is_due(bool draws) const {
	const double ago_s = now_s - sorted_s;
	if (!draws)
		return ago_s > 10; // the poses of freed nodes have to go in any case
	return ago_s > 0.15 || Quorvel::view_moved(view) > 1 ||
			std::ranges::any_of(hidden, [](const Quorvel::Pose *pose) { return live(pose->id) && pose->body->is_visible_in_tree(); });
}

// Decides who is in which crowd until the next sort
void PoseRegistry::sort() {
	sorted_s = now_s;
	view = Quorvel::view_rect();
	ItemBatchCore *batch = ItemBatchCore::_current;
	if (const uint64_t id = batch ? uint64_t(batch->get_instance_id()) : 0; id != std::exchange(farm, id))
		forget_crowds(); // their nodes go with the old farm
	seen.clear();
	hidden.clear();
	for (auto *both : { &crowds, &shadows })
		for (auto &[mesh, crowd] : *both)
			crowd.members.clear();
	forget_dead();
	const Sight sight(batch);
	for (Quorvel::Pose *pose : all)
		find_place(*pose, batch, sight);
	for (auto *both : { &crowds, &shadows })
		for (auto &[mesh, crowd] : *both)
			crowd.make_room();
}

void PoseRegistry::forget_dead() {
	std::erase_if(all, [](const Quorvel::Pose *pose) {
		if (live(pose->id))
			return false;
		delete pose;
		return true;
	});
}

void PoseRegistry::forget_crowds() {
	seen.clear();
	hidden.clear();
	crowds.clear();
	shadows.clear();
}

void PoseRegistry::find_place(Quorvel::Pose &pose, ItemBatchCore *batch, const Sight &sight) {
	constexpr float kMargin = 3; // shadows reach into the view
	const bool on_farm = sight.is_on_farm(pose.body);
	const Vector3 at = on_farm ? pose.body->get_global_position() : Vector3();
	const bool is_near = on_farm && Quorvel::in_view(at, kMargin), joins = is_near && pose.body->is_visible_in_tree();
	const bool in_crowd = joins && sight.reaches(at); // else his own node draws him: he may come into sight before the next sort
	if (in_crowd != std::exchange(pose.in_crowd, in_crowd))
		pose.own->set_visible(!in_crowd);
	if (joins)
		join(pose, batch);
	else if (is_near)
		hidden.push_back(&pose);
	else if (!on_farm)
		pose.stand_alone();
}

// Out of the camera's sight only the shadow can be seen.
void PoseRegistry::join(Quorvel::Pose &pose, Node *batch) {
	const auto enter = [&](Crowd &crowd, const Ref<Mesh> &mesh, GeometryInstance3D::ShadowCastingSetting casts) {
		if (!crowd.node)
			crowd.open(batch, mesh, pose.own->get_material_override(), casts);
		crowd.members.push_back(&pose);
	};
	if (pose.own->get_cast_shadows_setting() != GeometryInstance3D::SHADOW_CASTING_SETTING_OFF)
		pose.own->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	const Ref<Mesh> mesh = pose.alone->get_mesh();
	if (mesh.is_null())
		return;
	const bool casts = pose.shadow.is_null();
	if (pose.in_crowd)
		enter(crowds[mesh->get_instance_id()], mesh, casts ? GeometryInstance3D::SHADOW_CASTING_SETTING_ON : GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	if (const Ref<Mesh> &shadow = casts ? mesh : pose.shadow; !casts || !pose.in_crowd)
		enter(shadows[shadow->get_instance_id()], shadow, GeometryInstance3D::SHADOW_CASTING_SETTING_SHADOWS_ONLY);
	seen.push_back(&pose);
}

void set_limb_angle(Node3D *limb, float angle) {
	Vector3 rotation = limb->get_rotation();
	if (rotation.x == angle)
		return;
	rotation.x = angle;
	limb->set_rotation(rotation);
}

} // namespace

void Quorvel::pose_add(MultiMeshInstance3D *own, Node3D *body, const Array &limbs, const Ref<Mesh> &shadow) {
	ERR_FAIL_NULL(own);
	ERR_FAIL_NULL(body);
	Node3D *joints[4] = {};
	for (int i = 0; i < MIN(limbs.size(), 4); i++)
		joints[i] = Object::cast_to<Node3D>(limbs[i]);
	ERR_FAIL_COND_MSG(!joints[0] || !joints[1] || !joints[2], "An instanced body needs three or four limbs.");
	Pose *pose = new Pose{ .id = own->get_instance_id(), .own = own, .alone = own->get_multimesh(), .body = body, .limbs = {}, .shadow = shadow };
	std::copy(joints, joints + 4, pose->limbs);
	registry().all.push_back(pose);
	registry().sorted_s = -INFINITY;
}

void Quorvel::pose_clear() {
	PoseRegistry &poses = registry();
	for (Pose *pose : poses.all)
		delete pose;
	poses.all.clear();
	poses.forget_crowds();
}

int Quorvel::pose_count() {
	return int(registry().all.size());
}

void Quorvel::sync_poses(double dt) {
	PoseRegistry &poses = registry();
	poses.now_s += dt;
	const bool draws = DisplayServer::get_singleton()->window_can_draw();
	if (poses.is_due(draws))
		poses.sort();
	if (!draws)
		return;
	for (Pose *pose : poses.seen) {
		pose->stand_in_the_world();
		if (!pose->in_crowd && live(pose->id))
			pose->stand_alone();
	}
	for (auto *both : { &poses.crowds, &poses.shadows })
		for (auto &[mesh, crowd] : *both)
			crowd.write();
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
}

void Quorvel::push_moving(const Ref<MultiMesh> &mm, const Array &owners) {
	ERR_FAIL_COND(mm.is_null());
	const int n = owners.size();
	for (int i = 0; i < n; i++)
		if (Node3D *owner = Object::cast_to<Node3D>(owners[i]))
			mm->set_instance_transform(i, owner->get_global_transform());
}

} // namespace godot
