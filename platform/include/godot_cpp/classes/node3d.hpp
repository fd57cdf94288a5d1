#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/variant/basis.hpp>
#include <godot_cpp/variant/quaternion.hpp>
#include <godot_cpp/variant/transform3d.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

// A node with a place in the 3D world. Signal `visibility_changed`.
class Node3D : public Node {
	ENGINE_CLASS(Node3D, Node)

protected:
	static void _bind_methods();

public:
	static constexpr int NOTIFICATION_VISIBILITY_CHANGED = 43;

	Node3D();
	~Node3D();

	// ---- relative to the parent. Angles in radians, order YXZ. get_rotation gives back exactly what was set last,
	// until a transform, basis or global setter is used.
	void set_position(const Vector3 &position) {
		local.origin = position;
		if (!global_old)
			moved();
	}
	Vector3 get_position() const { return local.origin; }
	void set_rotation(const Vector3 &euler_radians);
	Vector3 get_rotation() const {
		if (euler_old)
			update_euler();
		return euler;
	}
	void set_rotation_degrees(const Vector3 &euler_degrees);
	Vector3 get_rotation_degrees() const;
	void set_scale(const Vector3 &scale);
	Vector3 get_scale() const;
	void set_quaternion(const Quaternion &quaternion);
	Quaternion get_quaternion() const;
	void set_basis(const Basis &basis);
	Basis get_basis() const;
	void set_transform(const Transform3D &local);
	Transform3D get_transform() const;

	void rotate(const Vector3 &axis, double angle);
	void rotate_y(double angle);
	void translate(const Vector3 &offset); // along its own axes

	// ---- in the world: only inside the tree
	void set_global_transform(const Transform3D &global);
	Transform3D get_global_transform() const;
	void set_global_position(const Vector3 &position);
	Vector3 get_global_position() const { return !global_old && is_inside_tree() ? global.origin : get_global_transform().origin; }
	void set_global_rotation(const Vector3 &euler_radians);
	Vector3 get_global_rotation() const;
	void set_global_basis(const Basis &basis);
	Basis get_global_basis() const;
	Vector3 to_local(const Vector3 &global_point) const;
	Vector3 to_global(const Vector3 &local_point) const;
	void look_at_from_position(const Vector3 &position, const Vector3 &target, const Vector3 &up = Vector3(0, 1, 0), bool use_model_front = false);

	void set_as_top_level(bool enable); // the parent no longer moves it
	bool is_set_as_top_level() const { return top_level; }

	void set_visible(bool visible);
	bool is_visible() const { return visible; }
	void show() { set_visible(true); }
	void hide() { set_visible(false); }
	bool is_visible_in_tree() const;

	void reparent(Node *new_parent, bool keep_global_transform = true) override;

	// ---- for the engine's own classes ----------------------------------------------------------

	// What drawing needs to know without asking every node in every frame. Both are called only
	// inside the tree, and not on entering it: start in _attach. Both run in the middle of a setter: note the node down, and
	// do the work when the frame is drawn.
	//
	// The place in the world is out of date. Called once, and again only after somebody has read the global transform:
	// keep a flag beside the list of moved nodes, so that none is in it twice.
	virtual void _transform_changed() {}
	// is_visible_in_tree() has changed.
	virtual void _visibility_changed() {}

	const Transform3D &_global() const; // without a copy and without the test for the tree

	void _attach() override;
	void _detach() override;

private:
	mutable bool basis_old = false; // the basis has to be made of euler and scale
	mutable bool euler_old = false; // the other way round
	mutable bool global_old = true; // implies the same of all nodes below that follow this one
	bool top_level = false;
	bool visible = true;
	mutable bool followed = false; // some child may have a place in the world that is up to date
	mutable Vector3 euler;
	mutable Vector3 scale = Vector3(1, 1, 1);
	mutable Transform3D local; // the origin is always right
	mutable Transform3D global;

	Node3D *parent_3d() const;
	void update_euler() const;
	void update_basis() const;
	void moved();
	void put_at(const Transform3D &place);
	void visibility_notice(bool seen);
};

} // namespace godot
