#include "render/bind_value.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/viewport.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Camera3D)

void Camera3D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("make_current"), &Camera3D::make_current);
	ClassDB::bind_method(D_METHOD("unproject_position", "world_point"), &Camera3D::unproject_position);
	BIND_VALUE(Camera3D, INT, projection, set_projection, get_projection);
	BIND_VALUE(Camera3D, BOOL, current, set_current, is_current);
	BIND_VALUE(Camera3D, FLOAT, fov, set_fov, get_fov);
	BIND_VALUE(Camera3D, FLOAT, size, set_size, get_size);
	BIND_VALUE(Camera3D, FLOAT, near, set_near, get_near);
	BIND_VALUE(Camera3D, FLOAT, far, set_far, get_far);
	BIND_VALUE(Camera3D, INT, keep_aspect, set_keep_aspect_mode, get_keep_aspect_mode);
	BIND_VALUE(Camera3D, INT, cull_mask, set_cull_mask, get_cull_mask);
	BIND_VALUE(Camera3D, OBJECT, environment, set_environment, get_environment);
}

void Camera3D::set_perspective(float p_fov, float p_z_near, float p_z_far) {
	projection = PROJECTION_PERSPECTIVE;
	set_fov(p_fov);
	near_m = p_z_near;
	far_m = p_z_far;
}

void Camera3D::set_orthogonal(float p_size, float p_z_near, float p_z_far) {
	projection = PROJECTION_ORTHOGONAL;
	set_size(p_size);
	near_m = p_z_near;
	far_m = p_z_far;
}

void Camera3D::set_fov(float p_fov) {
	ERR_FAIL_COND(p_fov < 1 || p_fov > 179);
	fov = p_fov;
}

void Camera3D::set_size(float p_size) {
	ERR_FAIL_COND(p_size <= float(CMP_EPSILON));
	size = p_size;
}

// --- the current one ---

void Camera3D::_attach() {
	Node3D::_attach();
	_get_viewport()->_add_camera(this, wants_current);
	wants_current = false;
}

void Camera3D::_detach() {
	wants_current = false; // if it comes back, it has to be made current again
	_get_viewport()->_remove_camera(this);
	Node3D::_detach();
}

void Camera3D::make_current() {
	wants_current = true;
	if (is_inside_tree())
		_get_viewport()->_set_camera(this);
}

void Camera3D::clear_current(bool p_enable_next) {
	wants_current = false;
	if (is_current())
		_get_viewport()->_set_camera(p_enable_next ? _get_viewport()->_next_camera(this) : nullptr);
}

void Camera3D::set_current(bool p_enabled) {
	if (p_enabled)
		make_current();
	else
		clear_current();
}

bool Camera3D::is_current() const {
	return is_inside_tree() ? _get_viewport()->get_camera_3d() == this : wants_current;
}

// --- geometry ---

Transform3D Camera3D::get_camera_transform() const {
	return get_global_transform().orthonormalized();
}

Vector2 Camera3D::_canvas() const {
	return _get_viewport()->get_visible_rect().size;
}

void Camera3D::_half_extent(float p_aspect, float &r_x, float &r_y) const {
	const float half = projection == PROJECTION_ORTHOGONAL ? size * 0.5f : std::tan(Math::deg_to_rad(fov) * 0.5f);
	r_x = keep_aspect == KEEP_WIDTH ? half : half * p_aspect;
	r_y = keep_aspect == KEEP_WIDTH ? half / p_aspect : half;
}

void Camera3D::_planes(float p_aspect, Plane r_planes[6]) const {
	const Transform3D at = get_camera_transform();
	float x, y;
	_half_extent(p_aspect, x, y);
	const bool flat = projection == PROJECTION_ORTHOGONAL;
	// in the camera's own space; a slanted plane goes through the eye
	const Plane own[6] = {
		Plane(Vector3(0, 0, 1), -near_m),
		Plane(Vector3(0, 0, -1), far_m),
		flat ? Plane(Vector3(-1, 0, 0), x) : Plane(Vector3(-1, 0, x).normalized(), 0),
		flat ? Plane(Vector3(0, 1, 0), y) : Plane(Vector3(0, 1, y).normalized(), 0),
		flat ? Plane(Vector3(1, 0, 0), x) : Plane(Vector3(1, 0, x).normalized(), 0),
		flat ? Plane(Vector3(0, -1, 0), y) : Plane(Vector3(0, -1, y).normalized(), 0),
	};
	for (int i = 0; i < 6; i++) {
		const Vector3 normal = at.basis.xform(own[i].normal);
		r_planes[i] = Plane(normal, own[i].d + normal.dot(at.origin));
	}
}

TypedArray<Plane> Camera3D::get_frustum() const {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), TypedArray<Plane>(), "Camera is not inside scene.");
	const Vector2 canvas = _canvas();
	Plane planes[6];
	_planes(canvas.x / canvas.y, planes);
	TypedArray<Plane> all;
	for (const Plane &plane : planes)
		all.push_back(plane);
	return all;
}

bool Camera3D::is_position_in_frustum(const Vector3 &p_world_point) const {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), false, "Camera is not inside scene.");
	const Vector2 canvas = _canvas();
	Plane planes[6];
	_planes(canvas.x / canvas.y, planes);
	for (const Plane &plane : planes)
		if (plane.is_point_over(p_world_point))
			return false;
	return true;
}

bool Camera3D::is_position_behind(const Vector3 &p_world_point) const {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), false, "Camera is not inside scene.");
	const Transform3D at = get_camera_transform();
	return -at.basis.get_column(2).dot(p_world_point - at.origin) < near_m;
}

Vector2 Camera3D::unproject_position(const Vector3 &p_world_point) const {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), Vector2(), "Camera is not inside scene.");
	const Vector2 canvas = _canvas();
	const Vector3 own = get_camera_transform().xform_inv(p_world_point);
	float x, y;
	_half_extent(canvas.x / canvas.y, x, y);
	const float far = projection == PROJECTION_ORTHOGONAL ? 1.0f : std::abs(own.z) < float(CMP_EPSILON) ? float(CMP_EPSILON) : -own.z;
	return Vector2((own.x / (x * far) * 0.5f + 0.5f) * canvas.x, (0.5f - own.y / (y * far) * 0.5f) * canvas.y);
}

Vector3 Camera3D::project_local_ray_normal(const Vector2 &p_screen_point) const {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), Vector3(), "Camera is not inside scene.");
	if (projection == PROJECTION_ORTHOGONAL)
		return Vector3(0, 0, -1);
	const Vector2 canvas = _canvas();
	float x, y;
	_half_extent(canvas.x / canvas.y, x, y);
	return Vector3((p_screen_point.x / canvas.x * 2 - 1) * x, (1 - p_screen_point.y / canvas.y * 2) * y, -1).normalized();
}

Vector3 Camera3D::project_ray_normal(const Vector2 &p_screen_point) const {
	return is_inside_tree() ? get_camera_transform().basis.xform(project_local_ray_normal(p_screen_point)).normalized() : project_local_ray_normal(p_screen_point);
}

Vector3 Camera3D::project_ray_origin(const Vector2 &p_screen_point) const {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), Vector3(), "Camera is not inside scene.");
	const Transform3D at = get_camera_transform();
	if (projection != PROJECTION_ORTHOGONAL)
		return at.origin;
	const Vector2 canvas = _canvas();
	float x, y;
	_half_extent(canvas.x / canvas.y, x, y);
	return at.xform(Vector3((p_screen_point.x / canvas.x * 2 - 1) * x, (1 - p_screen_point.y / canvas.y * 2) * y, -near_m));
}

} // namespace godot
