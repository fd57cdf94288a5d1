#pragma once

namespace godot {

// The runtime's own: who shows a mesh or a MultiMesh hears when its shape changed. An intrusive list: joining and
// leaving cost nothing.
class ShapeUser {
public:
	ShapeUser() = default;
	~ShapeUser() { watch(nullptr); }
	ShapeUser(const ShapeUser &) = delete;
	ShapeUser &operator=(const ShapeUser &) = delete;

	virtual void _shape_changed() = 0;

	void watch(ShapeUser **p_list); // null: none
	static void tell(ShapeUser *p_first);

private:
	ShapeUser **list = nullptr;
	ShapeUser *next = nullptr;
	ShapeUser *previous = nullptr;
};

} // namespace godot
