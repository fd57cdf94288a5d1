// The world's list of drawn things, and the nodes that put themselves on it.

#include "render/instance.h"

#include <godot_cpp/classes/base_material3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/bind_value.h"
#include "render/mesh_data.h"

#include <utility>

namespace godot {

ENGINE_CLASS_IMPL(VisualInstance3D)
ENGINE_CLASS_IMPL(GeometryInstance3D)
ENGINE_CLASS_IMPL(MeshInstance3D)
ENGINE_CLASS_IMPL(MultiMeshInstance3D)

// --- DrawWorld ---

void DrawWorld::add(VisualInstance3D *p_node) {
	p_node->_slot = uint32_t(instances.size());
	bounds.emplace_back();
	DrawInstance &instance = instances.emplace_back();
	instance.node = p_node;
	instance.seen = frame; // seen until the first picture shows otherwise
	p_node->_waiting = false;
	touch(p_node);
}

void DrawWorld::remove(uint32_t p_slot) {
	const uint32_t last = uint32_t(instances.size()) - 1;
	if (p_slot != last) {
		bounds[p_slot] = bounds[last];
		instances[p_slot] = instances[last];
		instances[p_slot].node->_slot = p_slot;
		instances[p_slot].node->_waiting = false;
		touch(instances[p_slot].node); // so that it's named in `changed`
	}
	bounds.pop_back();
	instances.pop_back();
}

void DrawWorld::touch(VisualInstance3D *p_node) {
	if (std::exchange(p_node->_waiting, true))
		return;
	if (waiting.size() > 2 * instances.size()) { // nobody draws this world, and its things come and go
		waiting.clear();
		for (const DrawInstance &instance : instances)
			if (instance.node->_waiting)
				waiting.push_back(instance.node->_slot);
	} else {
		waiting.push_back(p_node->_slot);
	}
}

void DrawWorld::sync() {
	changed.clear();
	for (uint32_t slot : waiting) {
		// the slot may be gone by now, or stand in the list twice after a removal
		if (slot >= instances.size() || !std::exchange(instances[slot].node->_waiting, false))
			continue;
		DrawInstance &instance = instances[slot];
		const VisualInstance3D *node = instance.node;
		if (std::exchange(instance.visible, node->_is_drawn()) != node->_is_drawn())
			instance.seen = frame;
		instance.mesh = nullptr;
		instance.multimesh = nullptr;
		instance.material = nullptr;
		node->_describe(instance);
		instance.layers = node->get_layer_mask();
		instance.transform = node->_get_draw_place();
		const AABB box = instance.mesh ? node->_get_cull_box() : AABB();
		instance.box = instance.transform.xform(box);

		DrawBounds &bound = bounds[slot];
		const float margin = node->_get_cull_margin();
		bound.half = instance.box.size * 0.5f;
		bound.middle = instance.box.position + bound.half;
		bound.half += Vector3(margin, margin, margin);
		bound.range_end = node->_get_range_end();
		const bool is_empty = !instance.mesh || !box.has_surface();
		bound.layers = instance.visible && !is_empty ? instance.layers : 0;
		changed.push_back(slot);
	}
	waiting.clear();
}

// --- VisualInstance3D ---

VisualInstance3D::~VisualInstance3D() {
	if (world)
		world->remove(_slot);
}

void VisualInstance3D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_aabb"), &VisualInstance3D::get_aabb);
	ClassDB::bind_method(D_METHOD("get_instance"), &VisualInstance3D::get_instance);
	BIND_VALUE(VisualInstance3D, INT, layers, set_layer_mask, get_layer_mask);
}

RID VisualInstance3D::get_instance() const {
	return RID::_from(get_instance_id());
}

void VisualInstance3D::set_layer_mask(uint32_t p_mask) {
	if (layer_mask == p_mask)
		return;
	layer_mask = p_mask;
	_touch_instance();
}

void VisualInstance3D::_touch_instance() {
	if (world)
		world->touch(this);
}

void VisualInstance3D::_set_drawn(bool p_on) {
	if (std::exchange(drawn, p_on) != p_on)
		_touch_instance();
}

void VisualInstance3D::_attach() {
	Node3D::_attach();
	if (!_is_drawn_kind())
		return;
	world = draw_world_of(this);
	world->add(this);
	_set_drawn(is_visible_in_tree());
}

void VisualInstance3D::_detach() {
	Node3D::_detach();
	if (!world)
		return;
	world->remove(_slot);
	world = nullptr;
}

void VisualInstance3D::_change_world() {
	if (!world)
		return;
	world->remove(_slot);
	world = draw_world_of(this);
	world->add(this);
}

void VisualInstance3D::_transform_changed() {
	Node3D::_transform_changed();
	_touch_instance();
}

void VisualInstance3D::_visibility_changed() {
	Node3D::_visibility_changed();
	_set_drawn(is_visible_in_tree());
}

// --- GeometryInstance3D ---

void GeometryInstance3D::_bind_methods() {
	BIND_VALUE(GeometryInstance3D, OBJECT, material_override, set_material_override, get_material_override);
	BIND_VALUE(GeometryInstance3D, INT, cast_shadow, set_cast_shadows_setting, get_cast_shadows_setting);
	BIND_VALUE(GeometryInstance3D, FLOAT, extra_cull_margin, set_extra_cull_margin, get_extra_cull_margin);
	BIND_VALUE(GeometryInstance3D, AABB, custom_aabb, set_custom_aabb, get_custom_aabb);
	BIND_VALUE(GeometryInstance3D, FLOAT, visibility_range_end, set_visibility_range_end, get_visibility_range_end);
	BIND_VALUE(GeometryInstance3D, FLOAT, visibility_range_end_margin, set_visibility_range_end_margin, get_visibility_range_end_margin);
}

void GeometryInstance3D::set_material_override(const Ref<Material> &p_material) {
	material_override = p_material;
	_touch_instance();
}

void GeometryInstance3D::set_cast_shadows_setting(GeometryInstance3D::ShadowCastingSetting p_setting) {
	shadows = p_setting;
	_touch_instance();
}

void GeometryInstance3D::set_extra_cull_margin(float p_margin) {
	ERR_FAIL_COND(p_margin < 0);
	cull_margin = p_margin;
	_touch_instance();
}

void GeometryInstance3D::set_custom_aabb(const AABB &p_aabb) {
	custom_box = p_aabb;
	_touch_instance();
}

void GeometryInstance3D::set_visibility_range_end(float p_distance) {
	range_end = p_distance;
	_touch_instance();
}

void GeometryInstance3D::set_visibility_range_end_margin(float p_distance) {
	range_margin = p_distance;
	_touch_instance();
}

void GeometryInstance3D::_describe(DrawInstance &r_instance) const {
	r_instance.material = material_override.ptr();
	r_instance.shadows = uint8_t(shadows);
	r_instance.range_margin = range_margin;
}

AABB GeometryInstance3D::_get_cull_box() const {
	return custom_box.has_surface() ? custom_box : get_aabb();
}

// --- MeshInstance3D ---

void MeshInstance3D::_bind_methods() {
	BIND_VALUE(MeshInstance3D, OBJECT, mesh, set_mesh, get_mesh);
	ClassDB::bind_method(D_METHOD("get_active_material", "surface"), &MeshInstance3D::get_active_material);
}

void MeshInstance3D::set_mesh(const Ref<Mesh> &p_mesh) {
	if (mesh == p_mesh)
		return;
	link.watch(p_mesh.is_valid() ? p_mesh->_users() : nullptr); // before the old mesh goes
	mesh = p_mesh;
	_touch_instance();
}

Ref<Material> MeshInstance3D::get_active_material(int32_t p_surface) const {
	if (get_material_override().is_valid())
		return get_material_override();
	ERR_FAIL_COND_V(mesh.is_null(), Ref<Material>());
	return mesh->surface_get_material(p_surface);
}

AABB MeshInstance3D::get_aabb() const {
	return mesh.is_valid() ? mesh->get_aabb() : AABB();
}

void MeshInstance3D::_describe(DrawInstance &r_instance) const {
	GeometryInstance3D::_describe(r_instance);
	r_instance.mesh = mesh.ptr();
}

// --- MultiMeshInstance3D ---

void MultiMeshInstance3D::_bind_methods() {
	BIND_VALUE(MultiMeshInstance3D, OBJECT, multimesh, set_multimesh, get_multimesh);
}

void MultiMeshInstance3D::set_multimesh(const Ref<MultiMesh> &p_multimesh) {
	if (multimesh == p_multimesh)
		return;
	link.watch(p_multimesh.is_valid() ? p_multimesh->_users() : nullptr);
	multimesh = p_multimesh;
	_touch_instance();
}

AABB MultiMeshInstance3D::get_aabb() const {
	return multimesh.is_valid() ? multimesh->get_aabb() : AABB();
}

void MultiMeshInstance3D::_describe(DrawInstance &r_instance) const {
	GeometryInstance3D::_describe(r_instance);
	if (multimesh.is_null())
		return;
	r_instance.mesh = multimesh->get_mesh().ptr();
	r_instance.multimesh = multimesh.ptr();
}

} // namespace godot
