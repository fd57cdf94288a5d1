#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/rect2.hpp>

namespace godot {

struct Drawing;

// How a box looks and how far its content stays from its edges.
class StyleBox : public Resource {
	ENGINE_CLASS(StyleBox, Resource)

protected:
	static void _bind_methods();

public:
	void set_content_margin(Side margin, float offset); // -1: as wide as the border
	float get_content_margin(Side margin) const { return content_margins[margin]; }
	void set_content_margin_all(float offset);
	float get_margin(Side margin) const { return content_margins[margin] < 0 ? _get_style_margin(margin) : content_margins[margin]; }
	Vector2 get_offset() const { return Vector2(get_margin(SIDE_LEFT), get_margin(SIDE_TOP)); }
	Vector2 get_minimum_size() const;

	// ---- the runtime's side
	virtual float _get_style_margin(Side side) const { return 0; }
	virtual void _draw_on(Drawing &drawing, const Rect2 &rect) const {}
	mutable bool _in_use = false; // by some control, which has to hear of changes

protected:
	void _changed();

private:
	float content_margins[4] = { -1, -1, -1, -1 };
};

} // namespace godot
