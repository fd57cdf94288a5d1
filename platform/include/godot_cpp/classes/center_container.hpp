#pragma once

#include <godot_cpp/classes/container.hpp>

namespace godot {

// Keeps its children at their minimum sizes, in the middle.
class CenterContainer : public Container {
	ENGINE_CLASS(CenterContainer, Container)

protected:
	static void _bind_methods();

public:
	void set_use_top_left(bool enable);
	bool is_using_top_left() const { return use_top_left; }

	Vector2 _get_minimum_size() const override;
	void _sort() override;

private:
	bool use_top_left = false;
};

} // namespace godot
