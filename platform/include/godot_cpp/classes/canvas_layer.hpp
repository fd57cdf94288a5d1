#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/variant/transform2d.hpp>

namespace godot {

class CanvasItem;

// A canvas of its own over (or under) the others. Everything below this node is drawn on it.
class CanvasLayer : public Node {
	ENGINE_CLASS(CanvasLayer, Node)

protected:
	static void _bind_methods();

public:
	void set_layer(int32_t layer);
	int32_t get_layer() const { return layer; }
	void set_visible(bool visible);
	bool is_visible() const { return visible; }
	void show() { set_visible(true); }
	void hide() { set_visible(false); }
	Transform2D get_transform() const { return transform; }
	void set_offset(const Vector2 &offset);
	Vector2 get_offset() const { return transform.get_origin(); }

	// ---- the runtime's side
	void _attach() override;
	void _detach() override;
	void _children_changed() override;
	std::vector<CanvasItem *> _items; // the top ones; in the order of the tree once they were sorted

private:
	int32_t layer = 1;
	bool visible = true;
	Transform2D transform;
};

} // namespace godot
