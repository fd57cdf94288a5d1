#include <godot_cpp/classes/node3d.hpp>

#include <godot_cpp/core/math.hpp>

#include <utility>

namespace godot {

ENGINE_CLASS_IMPL(Node3D)

Node3D::Node3D() {
	is_node_3d = true;
}

Node3D::~Node3D() {}

void Node3D::_attach() {
	Node::_attach();
	global_old = true;
}

void Node3D::_detach() {
	global_old = true;
	Node::_detach();
}

Node3D *Node3D::parent_3d() const {
	Node *above = get_parent();
	return above && above->_is_node_3d() ? static_cast<Node3D *>(above) : nullptr;
}

// Below a node whose place is out of date all places are out of date: the walk ends there.
void Node3D::moved() {
	if (global_old)
		return;
	global_old = true;
	_transform_changed();
	if (!std::exchange(followed, false)) // looking at the children would fetch each from memory
		return;
	for (Node *child : _get_children())
		if (child->_is_node_3d() && !static_cast<Node3D *>(child)->top_level)
			static_cast<Node3D *>(child)->moved();
}

// ---- relative to the parent ----

void Node3D::update_basis() const {
	if (!basis_old)
		return;
	local.basis.set_euler_scale(euler, scale);
	basis_old = false;
}

void Node3D::update_euler() const {
	if (!euler_old)
		return;
	euler = local.basis.get_euler_normalized();
	scale = local.basis.get_scale();
	euler_old = false;
}

void Node3D::set_rotation(const Vector3 &euler_radians) {
	update_euler(); // for the scale
	euler = euler_radians;
	basis_old = true;
	moved();
}

void Node3D::set_rotation_degrees(const Vector3 &euler_degrees) {
	set_rotation(euler_degrees * real_t(Math_PI / 180.0));
}

Vector3 Node3D::get_rotation_degrees() const {
	return get_rotation() * real_t(180.0 / Math_PI);
}

void Node3D::set_scale(const Vector3 &to) {
	update_euler();
	scale = to;
	basis_old = true;
	moved();
}

Vector3 Node3D::get_scale() const {
	update_euler();
	return scale;
}

void Node3D::set_transform(const Transform3D &to) {
	local = to;
	basis_old = false;
	euler_old = true;
	moved();
}

Transform3D Node3D::get_transform() const {
	update_basis();
	return local;
}

void Node3D::set_basis(const Basis &basis) {
	set_transform(Transform3D(basis, local.origin));
}

Basis Node3D::get_basis() const {
	update_basis();
	return local.basis;
}

void Node3D::set_quaternion(const Quaternion &quaternion) {
	set_basis(Basis(quaternion, get_scale()));
}

Quaternion Node3D::get_quaternion() const {
	return get_basis().get_rotation_quaternion();
}

void Node3D::rotate(const Vector3 &axis, double angle) {
	set_basis(get_basis().rotated(axis, real_t(angle)));
}

void Node3D::rotate_y(double angle) {
	rotate(Vector3(0, 1, 0), angle);
}

void Node3D::translate(const Vector3 &offset) {
	set_transform(get_transform().translated_local(offset));
}

// ---- in the world ----

const Transform3D &Node3D::_global() const {
	if (!global_old)
		return global;
	update_basis();
	const Node3D *above = top_level ? nullptr : parent_3d();
	global = above ? above->_global() * local : local;
	global_old = false;
	if (above)
		above->followed = true;
	return global;
}

#define ONLY_INSIDE "A node has a place in the world only inside the tree: '" + String(get_name()) + "' is outside."

Transform3D Node3D::get_global_transform() const {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), Transform3D(), ONLY_INSIDE);
	return _global();
}

void Node3D::set_global_transform(const Transform3D &to) {
	if (!is_inside_tree())
		ERR_PRINT(ONLY_INSIDE);
	put_at(to);
}

// Outside the tree a place in the world is taken as one relative to the parent.
void Node3D::put_at(const Transform3D &place) {
	const Node3D *above = top_level || !is_inside_tree() ? nullptr : parent_3d();
	set_transform(above ? above->_global().affine_inverse() * place : place);
}

void Node3D::set_global_position(const Vector3 &position) {
	if (!is_inside_tree()) {
		ERR_PRINT(ONLY_INSIDE);
		set_transform(Transform3D(Basis(), position)); // rotation and scale are lost
		return;
	}
	const Node3D *above = top_level ? nullptr : parent_3d();
	set_transform(Transform3D(get_basis(), above ? above->_global().affine_inverse().xform(position) : position));
}

Vector3 Node3D::get_global_rotation() const {
	return get_global_transform().basis.get_euler_normalized();
}

void Node3D::set_global_rotation(const Vector3 &euler_radians) {
	Transform3D to = get_global_transform();
	to.basis.set_euler_scale(euler_radians, to.basis.get_scale());
	put_at(to);
}

Basis Node3D::get_global_basis() const {
	return get_global_transform().basis;
}

void Node3D::set_global_basis(const Basis &basis) {
	put_at(Transform3D(basis, get_global_transform().origin));
}

Vector3 Node3D::to_local(const Vector3 &global_point) const {
	return get_global_transform().affine_inverse().xform(global_point);
}

Vector3 Node3D::to_global(const Vector3 &local_point) const {
	return get_global_transform().xform(local_point);
}

void Node3D::look_at_from_position(const Vector3 &position, const Vector3 &target, const Vector3 &up, bool use_model_front) {
	ERR_FAIL_COND_MSG(position.is_equal_approx(target), "Node origin and target are in the same position, look_at() failed.");
	ERR_FAIL_COND_MSG(up.is_zero_approx(), "The up vector can't be zero, look_at() failed.");
	const Vector3 kept = get_scale();
	put_at(Transform3D(Basis::looking_at(target - position, up, use_model_front), position));
	set_scale(kept);
}

void Node3D::set_as_top_level(bool enable) {
	if (top_level == enable)
		return;
	if (!is_inside_tree()) {
		top_level = enable;
		return;
	}
	const Transform3D place = _global();
	top_level = enable;
	set_global_transform(place);
}

void Node3D::reparent(Node *new_parent, bool keep_global_transform) {
	const bool had_place = is_inside_tree();
	const Transform3D place = had_place ? _global() : Transform3D();
	Node::reparent(new_parent, keep_global_transform);
	if (keep_global_transform && had_place && is_inside_tree())
		set_global_transform(place);
}

// ---- visibility ----

bool Node3D::is_visible_in_tree() const {
	if (!is_inside_tree())
		return false;
	for (const Node3D *node = this; node; node = node->parent_3d())
		if (!node->visible)
			return false;
	return true;
}

void Node3D::set_visible(bool to) {
	if (visible == to)
		return;
	visible = to;
	if (!is_inside_tree())
		return;
	const Node3D *above = parent_3d();
	visibility_notice(!above || above->is_visible_in_tree());
}

// Sent below a hidden parent, too; but then nothing changes for drawing.
void Node3D::visibility_notice(bool seen) {
	if (seen)
		_visibility_changed();
	notification(NOTIFICATION_VISIBILITY_CHANGED);
	static const StringName visibility_changed("visibility_changed");
	if (has_connections(visibility_changed))
		emit_signal(visibility_changed);
	const std::vector<Node *> &below = _get_children();
	for (size_t i = 0; i < below.size(); i++)
		if (below[i]->_is_node_3d() && below[i]->is_inside_tree() && static_cast<Node3D *>(below[i])->visible)
			static_cast<Node3D *>(below[i])->visibility_notice(seen);
}

void Node3D::_bind_methods() {
#define BOUND_PAIR(m_name, m_argument)                                                            \
	ClassDB::bind_method(D_METHOD("set_" #m_name, m_argument), &Node3D::set_##m_name); \
	ClassDB::bind_method(D_METHOD("get_" #m_name), &Node3D::get_##m_name);
	BOUND_PAIR(transform, "local")
	BOUND_PAIR(position, "position")
	BOUND_PAIR(rotation, "euler_radians")
	BOUND_PAIR(rotation_degrees, "euler_degrees")
	BOUND_PAIR(scale, "scale")
	BOUND_PAIR(quaternion, "quaternion")
	BOUND_PAIR(basis, "basis")
	BOUND_PAIR(global_transform, "global")
	BOUND_PAIR(global_position, "position")
	BOUND_PAIR(global_rotation, "euler_radians")
	BOUND_PAIR(global_basis, "basis")
#undef BOUND_PAIR
	ClassDB::bind_method(D_METHOD("set_as_top_level", "enable"), &Node3D::set_as_top_level);
	ClassDB::bind_method(D_METHOD("is_set_as_top_level"), &Node3D::is_set_as_top_level);
	ClassDB::bind_method(D_METHOD("set_visible", "visible"), &Node3D::set_visible);
	ClassDB::bind_method(D_METHOD("is_visible"), &Node3D::is_visible);
	ClassDB::bind_method(D_METHOD("show"), &Node3D::show);
	ClassDB::bind_method(D_METHOD("hide"), &Node3D::hide);

	// the transform is what is stored; the others are views of it
	const struct {
		Variant::Type type;
		const char *name;
		uint32_t usage;
	} places[] = {
		{ Variant::TRANSFORM3D, "transform", PROPERTY_USAGE_STORAGE },
		{ Variant::TRANSFORM3D, "global_transform", PROPERTY_USAGE_NONE },
		{ Variant::VECTOR3, "position", PROPERTY_USAGE_EDITOR },
		{ Variant::VECTOR3, "rotation", PROPERTY_USAGE_EDITOR },
		{ Variant::VECTOR3, "rotation_degrees", PROPERTY_USAGE_NONE },
		{ Variant::QUATERNION, "quaternion", PROPERTY_USAGE_EDITOR },
		{ Variant::BASIS, "basis", PROPERTY_USAGE_EDITOR },
		{ Variant::VECTOR3, "scale", PROPERTY_USAGE_EDITOR },
		{ Variant::VECTOR3, "global_position", PROPERTY_USAGE_NONE },
		{ Variant::VECTOR3, "global_rotation", PROPERTY_USAGE_NONE },
		{ Variant::BASIS, "global_basis", PROPERTY_USAGE_NONE },
	};
	for (const auto &place : places)
		ADD_PROPERTY(PropertyInfo(place.type, place.name, PROPERTY_HINT_NONE, "", place.usage), String("set_") + place.name, String("get_") + place.name);
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "top_level"), "set_as_top_level", "is_set_as_top_level");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "visible"), "set_visible", "is_visible");

	ADD_SIGNAL(MethodInfo("visibility_changed"));
}

} // namespace godot
