#pragma once
// What a viewport sees the 3D world from, along the camera's −z.

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/variant/plane.hpp>
#include <godot_cpp/variant/typed_array.hpp>
#include <godot_cpp/variant/vector2.hpp>

namespace godot {

class Environment;

class Camera3D : public Node3D {
	ENGINE_CLASS(Camera3D, Node3D)

protected:
	static void _bind_methods();

public:
	enum ProjectionType {
		PROJECTION_PERSPECTIVE,
		PROJECTION_ORTHOGONAL,
	};
	enum KeepAspect {
		KEEP_WIDTH, // fov and size are horizontal
		KEEP_HEIGHT,
	};

	void set_projection(Camera3D::ProjectionType p_mode) { projection = p_mode; }
	Camera3D::ProjectionType get_projection() const { return projection; }
	void set_perspective(float p_fov, float p_z_near, float p_z_far);
	void set_orthogonal(float p_size, float p_z_near, float p_z_far);
	void set_fov(float p_fov); // degrees
	float get_fov() const { return fov; }
	void set_size(float p_size); // metres that an orthogonal picture is high
	float get_size() const { return size; }
	void set_near(float p_near) { near_m = p_near; }
	float get_near() const { return near_m; }
	void set_far(float p_far) { far_m = p_far; }
	float get_far() const { return far_m; }
	void set_keep_aspect_mode(Camera3D::KeepAspect p_mode) { keep_aspect = p_mode; }
	Camera3D::KeepAspect get_keep_aspect_mode() const { return keep_aspect; }
	void set_cull_mask(uint32_t p_mask) { cull_mask = p_mask; }
	uint32_t get_cull_mask() const { return cull_mask; }
	void set_environment(const Ref<Environment> &p_env) { environment = p_env; } // instead of the world's
	Ref<Environment> get_environment() const { return environment; }

	// The first camera of a viewport becomes current by itself; when it goes, another one takes over.
	void make_current();
	void clear_current(bool p_enable_next = true);
	void set_current(bool p_enabled);
	bool is_current() const;

	// Points of the picture are in canvas units.
	Vector3 project_ray_origin(const Vector2 &p_screen_point) const;
	Vector3 project_ray_normal(const Vector2 &p_screen_point) const;
	Vector3 project_local_ray_normal(const Vector2 &p_screen_point) const;
	Vector2 unproject_position(const Vector3 &p_world_point) const;
	bool is_position_behind(const Vector3 &p_world_point) const;
	bool is_position_in_frustum(const Vector3 &p_world_point) const;
	TypedArray<Plane> get_frustum() const; // near, far, left, top, right, bottom; normals point outward
	Transform3D get_camera_transform() const; // without scale

	// For the runtime.
	void _half_extent(float p_aspect, float &r_x, float &r_y) const; // at distance 1, or of the orthogonal picture
	void _planes(float p_aspect, Plane r_planes[6]) const;
	void _attach() override;
	void _detach() override;

private:
	Vector2 _canvas() const; // size of the picture in canvas units

	Ref<Environment> environment;
	ProjectionType projection = PROJECTION_PERSPECTIVE;
	KeepAspect keep_aspect = KEEP_HEIGHT;
	float fov = 75;
	float size = 1;
	float near_m = 0.05f;
	float far_m = 4000;
	uint32_t cull_mask = 0xFFFFF;
	bool wants_current = false; // until it enters a tree
};

} // namespace godot
