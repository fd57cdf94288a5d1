#pragma once

#include <godot_cpp/classes/canvas_item.hpp>

namespace godot {

class Node2D : public CanvasItem {
	ENGINE_CLASS(Node2D, CanvasItem)

protected:
	static void _bind_methods();

public:
	void set_position(const Vector2 &position);
	Vector2 get_position() const { return position; }
	void set_rotation(float radians);
	float get_rotation() const { return rotation; }
	void set_scale(const Vector2 &scale);
	Vector2 get_scale() const { return scale; }
	void set_global_position(const Vector2 &position);
	Vector2 get_global_position() const { return get_global_transform().get_origin(); }

	Transform2D get_transform() const override { return Transform2D(rotation, scale, 0, position); }

private:
	Vector2 position;
	Vector2 scale = Vector2(1, 1);
	float rotation = 0;
};

} // namespace godot
