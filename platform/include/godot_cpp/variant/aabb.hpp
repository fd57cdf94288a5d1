#pragma once

#include <godot_cpp/variant/plane.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

struct AABB {
	Vector3 position;
	Vector3 size;

	RUNTIME_CONSTEXPR AABB() {}
	RUNTIME_CONSTEXPR AABB(const Vector3 &p_position, const Vector3 &p_size) : position(p_position), size(p_size) {}

	RUNTIME_CONSTEXPR Vector3 get_end() const { return position + size; }
	RUNTIME_CONSTEXPR Vector3 get_center() const { return position + size * 0.5f; }
	RUNTIME_CONSTEXPR bool has_surface() const { return size.x > 0 || size.y > 0 || size.z > 0; }
	// corners 0 to 7: z varies fastest, x slowest
	RUNTIME_CONSTEXPR Vector3 get_endpoint(int i) const {
		return position + Vector3(i & 4 ? size.x : 0, i & 2 ? size.y : 0, i & 1 ? size.z : 0);
	}

	RUNTIME_CONSTEXPR bool has_point(const Vector3 &p) const {
		Vector3 end = get_end();
		return p.x >= position.x && p.y >= position.y && p.z >= position.z && p.x <= end.x && p.y <= end.y && p.z <= end.z;
	}
	RUNTIME_CONSTEXPR bool intersects(const AABB &b) const {
		Vector3 end = get_end(), other = b.get_end();
		return position.x < other.x && end.x > b.position.x && position.y < other.y && end.y > b.position.y && position.z < other.z && end.z > b.position.z;
	}
	RUNTIME_CONSTEXPR bool encloses(const AABB &b) const {
		Vector3 end = get_end(), other = b.get_end();
		return position.x <= b.position.x && end.x >= other.x && position.y <= b.position.y && end.y >= other.y && position.z <= b.position.z && end.z >= other.z;
	}
	bool intersects_segment(const Vector3 &from, const Vector3 &to, Vector3 *hit = nullptr, Vector3 *normal = nullptr) const;
	bool intersects_ray(const Vector3 &from, const Vector3 &direction, Vector3 *hit = nullptr, Vector3 *normal = nullptr) const;

	AABB merge(const AABB &with) const {
		Vector3 low = position.min(with.position);
		return { low, get_end().max(with.get_end()) - low };
	}
	AABB expand(const Vector3 &to) const {
		Vector3 low = position.min(to);
		return { low, get_end().max(to) - low };
	}
	void expand_to(const Vector3 &to) { *this = expand(to); }
	RUNTIME_CONSTEXPR AABB grow(real_t by) const { return { position - Vector3(by, by, by), size + Vector3(by, by, by) * 2.0f }; }
	void grow_by(real_t by) { *this = grow(by); }

	RUNTIME_CONSTEXPR bool operator==(const AABB &b) const { return position == b.position && size == b.size; }

	operator String() const;
};

} // namespace godot
