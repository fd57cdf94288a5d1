#pragma once
// One mesh drawn many times, each with its own place, colour and four numbers for the shader.

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/core/shape_user.hpp>
#include <godot_cpp/variant/aabb.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/transform3d.hpp>

#include <cstdint>
#include <vector>

namespace godot {

class Mesh;
struct MultiMeshItem;

class MultiMesh : public Resource {
	ENGINE_CLASS(MultiMesh, Resource)

public:
	enum TransformFormat {
		TRANSFORM_2D = 0,
		TRANSFORM_3D = 1,
	};

	MultiMesh();
	~MultiMesh();

	// What an instance holds: only while the count is 0.
	void set_transform_format(MultiMesh::TransformFormat p_format);
	MultiMesh::TransformFormat get_transform_format() const { return format; }
	void set_use_colors(bool p_enable);
	bool is_using_colors() const { return colors; }
	void set_use_custom_data(bool p_enable);
	bool is_using_custom_data() const { return custom_data; }

	void set_mesh(const Ref<Mesh> &p_mesh);
	Ref<Mesh> get_mesh() const { return mesh; }
	void set_instance_count(int32_t p_count); // a new count clears all instances
	int32_t get_instance_count() const;
	void set_visible_instance_count(int32_t p_count); // −1 = all
	int32_t get_visible_instance_count() const { return visible_count; }

	void set_instance_transform(int32_t p_instance, const Transform3D &p_transform);
	Transform3D get_instance_transform(int32_t p_instance) const;
	void set_instance_color(int32_t p_instance, const Color &p_color);
	Color get_instance_color(int32_t p_instance) const;
	void set_instance_custom_data(int32_t p_instance, const Color &p_custom_data);
	Color get_instance_custom_data(int32_t p_instance) const;

	AABB get_aabb() const; // round all instances that are drawn

	// For the renderer: _items() have changed when _get_version() has.
	const std::vector<MultiMeshItem> &_items() const { return items; }
	int32_t _drawn_count() const;
	uint32_t _get_version() const { return version; }

	// For the runtime's own instances, such as particles: write through this, then call _items_changed().
	std::vector<MultiMeshItem> &_write_items() { return items; }
	void _items_changed();
	ShapeUser **_users() const { return &users; }

	void _copy_from(const Resource &p_other, bool p_subresources) override;

protected:
	static void _bind_methods();

private:
	struct MeshLink final : ShapeUser {
		MultiMesh *owner;

		explicit MeshLink(MultiMesh *p_owner) : owner(p_owner) {}
		void _shape_changed() override { owner->_items_changed(); }
	};

	Ref<Mesh> mesh;
	MeshLink link{ this };
	std::vector<MultiMeshItem> items;
	int32_t visible_count = -1;
	TransformFormat format = TRANSFORM_2D;
	bool colors = false;
	bool custom_data = false;
	uint32_t version = 1;
	mutable ShapeUser *users = nullptr;
	mutable AABB box;
	mutable bool box_due = true;
};

} // namespace godot
