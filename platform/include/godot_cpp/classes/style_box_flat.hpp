#pragma once

#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/variant/color.hpp>

namespace godot {

// A box of one colour with round corners, a border inside its edges and a soft shadow.
class StyleBoxFlat : public StyleBox {
	ENGINE_CLASS(StyleBoxFlat, StyleBox)

protected:
	static void _bind_methods();

public:
	void set_bg_color(const Color &color) { _change(bg_color, color); }
	Color get_bg_color() const { return bg_color; }
	void set_border_color(const Color &color) { _change(border_color, color); }
	Color get_border_color() const { return border_color; }
	void set_draw_center(bool enable) { _change(draw_center, enable); }
	bool is_draw_center_enabled() const { return draw_center; }
	void set_border_width(Side side, int32_t width);
	int32_t get_border_width(Side side) const { return border_widths[side]; }
	void set_border_width_all(int32_t width);
	void set_corner_radius(Corner corner, int32_t radius);
	int32_t get_corner_radius(Corner corner) const { return corner_radii[corner]; }
	void set_corner_radius_all(int32_t radius);
	void set_anti_aliased(bool enable) { _change(anti_aliased, enable); }
	bool is_anti_aliased() const { return anti_aliased; }
	void set_expand_margin(Side side, float size); // drawn beyond the rectangle
	float get_expand_margin(Side side) const { return expand_margins[side]; }
	void set_shadow_color(const Color &color) { _change(shadow_color, color); }
	Color get_shadow_color() const { return shadow_color; }
	void set_shadow_size(int32_t size) { _change(shadow_size, size); }
	int32_t get_shadow_size() const { return shadow_size; }
	void set_shadow_offset(const Vector2 &offset) { _change(shadow_offset, offset); }
	Vector2 get_shadow_offset() const { return shadow_offset; }

	float _get_style_margin(Side side) const override { return float(border_widths[side]); }
	void _draw_on(Drawing &drawing, const Rect2 &rect) const override;

private:
	Color bg_color = Color(0.6f, 0.6f, 0.6f), border_color = Color(0.8f, 0.8f, 0.8f), shadow_color = Color(0, 0, 0, 0.6f);
	int32_t border_widths[4] = {}, corner_radii[4] = {};
	float expand_margins[4] = {};
	int32_t shadow_size = 0;
	Vector2 shadow_offset;
	bool draw_center = true, anti_aliased = true;

	template <class T>
	void _change(T &value, const T &to) {
		if (value == to)
			return;
		value = to;
		_changed();
	}
};

} // namespace godot
