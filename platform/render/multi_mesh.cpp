#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/bind_value.h"
#include "render/mesh_data.h"
#include "render/server.h"

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(MultiMesh)

MultiMesh::MultiMesh() = default;

MultiMesh::~MultiMesh() = default;

void MultiMesh::_bind_methods() {
	// the count comes after the properties that it locks
	BIND_VALUE(MultiMesh, INT, transform_format, set_transform_format, get_transform_format);
	BIND_VALUE(MultiMesh, BOOL, use_colors, set_use_colors, is_using_colors);
	BIND_VALUE(MultiMesh, BOOL, use_custom_data, set_use_custom_data, is_using_custom_data);
	BIND_VALUE(MultiMesh, INT, instance_count, set_instance_count, get_instance_count);
	BIND_VALUE(MultiMesh, INT, visible_instance_count, set_visible_instance_count, get_visible_instance_count);
	BIND_VALUE(MultiMesh, OBJECT, mesh, set_mesh, get_mesh);
	ClassDB::bind_method(D_METHOD("set_instance_transform", "instance", "transform"), &MultiMesh::set_instance_transform);
	ClassDB::bind_method(D_METHOD("get_instance_transform", "instance"), &MultiMesh::get_instance_transform);
	ClassDB::bind_method(D_METHOD("set_instance_color", "instance", "color"), &MultiMesh::set_instance_color);
	ClassDB::bind_method(D_METHOD("get_instance_color", "instance"), &MultiMesh::get_instance_color);
	ClassDB::bind_method(D_METHOD("set_instance_custom_data", "instance", "custom_data"), &MultiMesh::set_instance_custom_data);
	ClassDB::bind_method(D_METHOD("get_instance_custom_data", "instance"), &MultiMesh::get_instance_custom_data);
	ClassDB::bind_method(D_METHOD("get_aabb"), &MultiMesh::get_aabb);
}

void MultiMesh::set_transform_format(MultiMesh::TransformFormat p_format) {
	ERR_FAIL_COND_MSG(!items.empty(), "The format is fixed while there are instances.");
	format = p_format;
}

void MultiMesh::set_use_colors(bool p_enable) {
	ERR_FAIL_COND_MSG(!items.empty(), "The use of colours is fixed while there are instances.");
	colors = p_enable;
}

void MultiMesh::set_use_custom_data(bool p_enable) {
	ERR_FAIL_COND_MSG(!items.empty(), "The use of custom data is fixed while there are instances.");
	custom_data = p_enable;
}

void MultiMesh::set_mesh(const Ref<Mesh> &p_mesh) {
	if (mesh == p_mesh)
		return;
	link.watch(p_mesh.is_valid() ? p_mesh->_users() : nullptr); // before the old mesh goes
	mesh = p_mesh;
	_items_changed();
}

int32_t MultiMesh::get_instance_count() const {
	return int32_t(items.size());
}

void MultiMesh::set_instance_count(int32_t p_count) {
	ERR_FAIL_COND(p_count < 0);
	if (p_count == get_instance_count())
		return;
	MultiMeshItem blank;
	if (colors || (custom_data && render::is_compatibility)) // there the custom data come with room for a colour, which is read too
		std::fill_n(blank.color, 4, 0.0f);
	items.assign(p_count, blank);
	_items_changed();
}

void MultiMesh::set_visible_instance_count(int32_t p_count) {
	ERR_FAIL_COND(p_count < -1);
	ERR_FAIL_COND_MSG(p_count > get_instance_count(), "There aren't so many instances: raise the count first.");
	if (p_count == visible_count)
		return;
	visible_count = p_count;
	_items_changed();
}

int32_t MultiMesh::_drawn_count() const {
	return visible_count < 0 ? get_instance_count() : std::min(visible_count, get_instance_count());
}

void MultiMesh::_items_changed() {
	version++;
	box_due = true;
	ShapeUser::tell(users);
}

void MultiMesh::set_instance_transform(int32_t p_instance, const Transform3D &p_transform) {
	ERR_FAIL_INDEX(p_instance, get_instance_count());
	ERR_FAIL_COND_MSG(format != TRANSFORM_3D, "The instances have 2D transforms: set the format before the count.");
	pack_transform(p_transform, items[p_instance].rows);
	_items_changed();
}

Transform3D MultiMesh::get_instance_transform(int32_t p_instance) const {
	ERR_FAIL_INDEX_V(p_instance, get_instance_count(), Transform3D());
	return unpack_transform(items[p_instance].rows);
}

void MultiMesh::set_instance_color(int32_t p_instance, const Color &p_color) {
	ERR_FAIL_INDEX(p_instance, get_instance_count());
	ERR_FAIL_COND_MSG(!colors, "The instances have no colours: switch them on before the count is set.");
	std::copy_n(p_color.components, 4, items[p_instance].color);
	version++;
}

Color MultiMesh::get_instance_color(int32_t p_instance) const {
	ERR_FAIL_INDEX_V(p_instance, get_instance_count(), Color());
	const float *part = items[p_instance].color;
	return Color(part[0], part[1], part[2], part[3]);
}

void MultiMesh::set_instance_custom_data(int32_t p_instance, const Color &p_custom_data) {
	ERR_FAIL_INDEX(p_instance, get_instance_count());
	ERR_FAIL_COND_MSG(!custom_data, "The instances have no custom data: switch it on before the count is set.");
	std::copy_n(p_custom_data.components, 4, items[p_instance].custom);
	version++;
}

Color MultiMesh::get_instance_custom_data(int32_t p_instance) const {
	ERR_FAIL_INDEX_V(p_instance, get_instance_count(), Color());
	const float *part = items[p_instance].custom;
	return Color(part[0], part[1], part[2], part[3]);
}

AABB MultiMesh::get_aabb() const {
	if (!box_due)
		return box;
	box_due = false;
	box = AABB();
	if (mesh.is_null())
		return box;
	const AABB shape = mesh->get_aabb();
	bool first = true;
	for (int32_t i = 0; i < _drawn_count(); i++) {
		const Transform3D place = unpack_transform(items[i].rows);
		if (place.basis == Basis(0, 0, 0, 0, 0, 0, 0, 0, 0)) // never written, or put away
			continue;
		const AABB one = place.xform(shape);
		box = first ? one : box.merge(one);
		first = false;
	}
	return box;
}

void MultiMesh::_copy_from(const Resource &p_other, bool p_subresources) {
	Resource::_copy_from(p_other, p_subresources);
	items = static_cast<const MultiMesh &>(p_other).items;
	_items_changed();
}

} // namespace godot
