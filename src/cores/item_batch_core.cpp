#include "cores/farm_items.h"

#include "cores/quorvel.h"

#include <godot_cpp/classes/mesh.hpp>

namespace godot {

namespace {

constexpr float kCell = 12; // metres of the farm that share a rest bucket
constexpr int kFirstRoom = 32; // instances

int32_t cell_of(const Vector3 &pos) {
	return int32_t(std::floor(pos.x / kCell));
}

} // namespace

void ItemBatchCore::_bind_methods() {
	ClassDB::bind_static_method("ItemBatchCore", D_METHOD("configure", "zmin", "zmax"), &ItemBatchCore::configure);
	ClassDB::bind_method(D_METHOD("push"), &ItemBatchCore::push);
	ClassDB::bind_static_method("ItemBatchCore", D_METHOD("add_self", "it"), &ItemBatchCore::add_self);
	ClassDB::bind_method(D_METHOD("stats"), &ItemBatchCore::stats);
	ClassDB::bind_method(D_METHOD("set_mat", "m"), &ItemBatchCore::set_mat);
	ClassDB::bind_method(D_METHOD("get_mat"), &ItemBatchCore::get_mat);
	ADD_PROPERTY(PropertyInfo(Variant::OBJECT, "mat", PROPERTY_HINT_RESOURCE_TYPE, "Material"), "set_mat", "get_mat");
}

void ItemBatchCore::_notification(int what) {
	if (what == NOTIFICATION_ENTER_TREE) {
		_current = this;
		set_process_priority(1000); // after all goods have moved
	} else if (what == NOTIFICATION_EXIT_TREE && _current == this) {
		_current = nullptr;
	}
}

ItemBatchCore::~ItemBatchCore() {
	// The poses go with their farm. But when farms are swapped, the old one is freed after the new one has started.
	if (!_current)
		Quorvel::pose_clear();
}

void ItemBatchCore::configure(float zmin, float zmax) {
	_zmin = zmin;
	_zmax = zmax;
}

// --- Buckets

void ItemBatchCore::_open(BatchBucket &bucket, const Ref<Mesh> &mesh, const AABB &box) {
	bucket.multimesh.instantiate();
	bucket.multimesh->set_transform_format(MultiMesh::TRANSFORM_3D);
	bucket.multimesh->set_mesh(mesh);
	bucket.multimesh->set_instance_count(kFirstRoom);
	bucket.multimesh->set_visible_instance_count(0);
	bucket.node = memnew(MultiMeshInstance3D);
	bucket.node->set_multimesh(bucket.multimesh);
	bucket.node->set_material_override(mat);
	bucket.node->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	bucket.node->set_custom_aabb(box);
	bucket.node->hide();
	add_child(bucket.node);
}

void ItemBatchCore::_grow(BatchBucket &bucket) {
	const int32_t room = bucket.multimesh->get_instance_count();
	if (int32_t(bucket.items.size()) < room)
		return;
	bucket.multimesh->set_instance_count(room * 2); // this clears all transforms
	for (size_t i = 0; i < bucket.items.size(); i++)
		bucket.multimesh->set_instance_transform(i, bucket.items[i]->get_global_transform());
}

// Returns the good's slot in the bucket, which draws it from now on.
int32_t ItemBatchCore::_append(BatchBucket &bucket, ItemCore *it) {
	_grow(bucket);
	bucket.items.push_back(it);
	bucket.multimesh->set_visible_instance_count(bucket.items.size());
	if (bucket.items.size() == 1)
		bucket.node->show();
	it->mesh_node->hide();
	return int32_t(bucket.items.size()) - 1;
}

// The last good takes the free slot. Returns how many are left.
int32_t ItemBatchCore::_remove(BatchBucket &bucket, int32_t slot) {
	bucket.items[slot] = bucket.items.back();
	bucket.items.pop_back();
	const int32_t left = bucket.items.size();
	if (left == 0)
		bucket.node->hide();
	return left;
}

// --- Goods at rest

void ItemBatchCore::add_self(ItemCore *it) {
	ERR_FAIL_NULL(it);
	if (!_current || it->_rest_bucket || !it->is_inside_tree() || !it->mesh_node)
		return;
	it->_leave_move_batch();
	const Ref<Mesh> mesh = it->mesh_node->get_mesh();
	if (mesh.is_null())
		return;
	const Transform3D at = it->get_global_transform();
	const int32_t cell = cell_of(at.origin);
	BatchBucket &bucket = _current->_rest_buckets[mesh->get_instance_id()][cell];
	if (!bucket.node)
		_current->_open(bucket, mesh, AABB(Vector3(cell * kCell - 3, -1, _zmin - 6), Vector3(kCell + 6, 24, _zmax - _zmin + 26)));
	it->_rest_slot = _append(bucket, it);
	it->_rest_bucket = &bucket;
	it->_rest_owner = _current->get_instance_id();
	_rest_at(bucket, it->_rest_slot, at);
}

void ItemBatchCore::_rest_at(BatchBucket &bucket, int32_t slot, const Transform3D &at) {
	bucket.multimesh->set_instance_transform(slot, at);
	if (const AABB box = bucket.node->get_custom_aabb(); box.has_surface() && !box.has_point(at.origin))
		bucket.node->set_custom_aabb(AABB()); // it was carried to a friend's farm: from now on the engine works out the bounds
}

bool ItemCore::_keeps_rest_batch_at(const Vector3 &pos) const {
	return _rest_bucket && live(_rest_owner) && cell_of(pos) == cell_of(_where());
}

void ItemCore::_leave_rest_batch() {
	if (!_rest_bucket)
		return;
	BatchBucket &bucket = *_rest_bucket;
	const bool owned = live(_rest_owner) != nullptr; // else the bucket is gone
	const int32_t slot = _rest_slot;
	_rest_bucket = nullptr;
	_rest_owner = 0;
	_rest_slot = -1;
	mesh_node->show();
	if (!owned)
		return;
	const int32_t left = ItemBatchCore::_remove(bucket, slot);
	bucket.multimesh->set_visible_instance_count(left);
	if (left == slot)
		return;
	ItemCore *moved = bucket.items[slot];
	moved->_rest_slot = slot;
	bucket.multimesh->set_instance_transform(slot, moved->get_global_transform());
}

// --- Moving goods

void ItemCore::_join_move_batch() {
	ItemBatchCore *batch = ItemBatchCore::_current;
	if (!batch || _move_bucket || !is_inside_tree() || !mesh_node)
		return;
	const Ref<Mesh> mesh = mesh_node->get_mesh();
	if (mesh.is_null())
		return;
	BatchBucket &bucket = batch->_move_buckets[mesh->get_instance_id()];
	if (!bucket.node)
		batch->_open(bucket, mesh, AABB()); // it holds only what is in view
	_move_slot = ItemBatchCore::_append(bucket, this);
	_move_bucket = &bucket;
	_move_owner = batch->get_instance_id();
}

void ItemCore::_leave_move_batch() {
	if (!_move_bucket)
		return;
	BatchBucket &bucket = *_move_bucket;
	const bool owned = live(_move_owner) != nullptr;
	const int32_t slot = _move_slot;
	_move_bucket = nullptr;
	_move_owner = 0;
	_move_slot = -1;
	mesh_node->show();
	// What is drawn stays as it is until the next push: it holds only the goods in view, so another one would vanish for a frame.
	if (owned && ItemBatchCore::_remove(bucket, slot) != slot)
		bucket.items[slot]->_move_slot = slot;
}

// Only those in view are drawn: some good of each kind moves somewhere at any time.
void ItemBatchCore::push() {
	constexpr float kMargin = 3;
	for (auto &[mesh, bucket] : _move_buckets) {
		int32_t seen = 0;
		for (const ItemCore *it : bucket.items)
			if (const Transform3D at = it->get_global_transform(); Quorvel::in_view(at.origin, kMargin))
				bucket.multimesh->set_instance_transform(seen++, at);
		bucket.multimesh->set_visible_instance_count(seen);
		bucket.node->set_visible(seen > 0);
	}
}

Vector2i ItemBatchCore::stats() const {
	Vector2i stats;
	const auto count = [&stats](const BatchBucket &bucket) {
		stats.x += bucket.items.size();
		stats.y += !bucket.items.empty();
	};
	for (const auto &[mesh, cells] : _rest_buckets)
		for (const auto &[cell, bucket] : cells)
			count(bucket);
	for (const auto &[mesh, bucket] : _move_buckets)
		count(bucket);
	return stats;
}

} // namespace godot
