#include "gui/canvas.h"
#include "gui/drawing.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/style_box_empty.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>

namespace godot {

ENGINE_CLASS_IMPL(StyleBox)
ENGINE_CLASS_IMPL(StyleBoxEmpty)
ENGINE_CLASS_IMPL(StyleBoxFlat)

#define SIDE_PROPERTIES(m_class, m_type, m_name, m_setter, m_getter)                                        \
	ClassDB::bind_method(D_METHOD(#m_setter, "margin", "offset"), &m_class::m_setter);                      \
	ClassDB::bind_method(D_METHOD(#m_getter, "margin"), &m_class::m_getter);                                \
	ADD_PROPERTYI(PropertyInfo(Variant::m_type, m_name "_left"), #m_setter, #m_getter, SIDE_LEFT);          \
	ADD_PROPERTYI(PropertyInfo(Variant::m_type, m_name "_top"), #m_setter, #m_getter, SIDE_TOP);            \
	ADD_PROPERTYI(PropertyInfo(Variant::m_type, m_name "_right"), #m_setter, #m_getter, SIDE_RIGHT);        \
	ADD_PROPERTYI(PropertyInfo(Variant::m_type, m_name "_bottom"), #m_setter, #m_getter, SIDE_BOTTOM);

void StyleBox::_bind_methods() {
	SIDE_PROPERTIES(StyleBox, FLOAT, "content_margin", set_content_margin, get_content_margin)
}

// A box that nothing shows yet has no items to redraw.
void StyleBox::_changed() {
	emit_changed();
	if (_in_use)
		canvas::resource_changed(this);
}

void StyleBox::set_content_margin(Side margin, float offset) {
	ERR_FAIL_INDEX(int(margin), 4);
	if (content_margins[margin] == offset)
		return;
	content_margins[margin] = offset;
	_changed();
}

void StyleBox::set_content_margin_all(float offset) {
	for (float &margin : content_margins)
		margin = offset;
	_changed();
}

Vector2 StyleBox::get_minimum_size() const {
	return Vector2(get_margin(SIDE_LEFT) + get_margin(SIDE_RIGHT), get_margin(SIDE_TOP) + get_margin(SIDE_BOTTOM));
}

void StyleBoxFlat::_bind_methods() {
	SIDE_PROPERTIES(StyleBoxFlat, INT, "border_width", set_border_width, get_border_width)
	SIDE_PROPERTIES(StyleBoxFlat, FLOAT, "expand_margin", set_expand_margin, get_expand_margin)
	ClassDB::bind_method(D_METHOD("set_corner_radius", "corner", "radius"), &StyleBoxFlat::set_corner_radius);
	ClassDB::bind_method(D_METHOD("get_corner_radius", "corner"), &StyleBoxFlat::get_corner_radius);
	BIND_VALUE(StyleBoxFlat, COLOR, bg_color, set_bg_color, get_bg_color);
	BIND_VALUE(StyleBoxFlat, COLOR, border_color, set_border_color, get_border_color);
	BIND_VALUE(StyleBoxFlat, BOOL, draw_center, set_draw_center, is_draw_center_enabled);
	ADD_PROPERTYI(PropertyInfo(Variant::INT, "corner_radius_top_left"), "set_corner_radius", "get_corner_radius", CORNER_TOP_LEFT);
	ADD_PROPERTYI(PropertyInfo(Variant::INT, "corner_radius_top_right"), "set_corner_radius", "get_corner_radius", CORNER_TOP_RIGHT);
	ADD_PROPERTYI(PropertyInfo(Variant::INT, "corner_radius_bottom_right"), "set_corner_radius", "get_corner_radius", CORNER_BOTTOM_RIGHT);
	ADD_PROPERTYI(PropertyInfo(Variant::INT, "corner_radius_bottom_left"), "set_corner_radius", "get_corner_radius", CORNER_BOTTOM_LEFT);
	BIND_VALUE(StyleBoxFlat, BOOL, anti_aliasing, set_anti_aliased, is_anti_aliased);
	BIND_VALUE(StyleBoxFlat, COLOR, shadow_color, set_shadow_color, get_shadow_color);
	BIND_VALUE(StyleBoxFlat, INT, shadow_size, set_shadow_size, get_shadow_size);
	BIND_VALUE(StyleBoxFlat, VECTOR2, shadow_offset, set_shadow_offset, get_shadow_offset);
}

void StyleBoxFlat::set_border_width(Side side, int32_t width) {
	ERR_FAIL_INDEX(int(side), 4);
	_change(border_widths[side], width);
}

void StyleBoxFlat::set_border_width_all(int32_t width) {
	for (int side = 0; side < 4; side++)
		set_border_width(Side(side), width);
}

void StyleBoxFlat::set_corner_radius(Corner corner, int32_t radius) {
	ERR_FAIL_INDEX(int(corner), 4);
	_change(corner_radii[corner], radius);
}

void StyleBoxFlat::set_corner_radius_all(int32_t radius) {
	for (int corner = 0; corner < 4; corner++)
		set_corner_radius(Corner(corner), radius);
}

void StyleBoxFlat::set_expand_margin(Side side, float size) {
	ERR_FAIL_INDEX(int(side), 4);
	_change(expand_margins[side], size);
}

void StyleBoxFlat::_draw_on(Drawing &drawing, const Rect2 &rect) const {
	DrawnBox box;
	box.rect = rect.grow_individual(expand_margins[SIDE_LEFT], expand_margins[SIDE_TOP], expand_margins[SIDE_RIGHT], expand_margins[SIDE_BOTTOM]);
	Vector2 size = box.rect.size;
	if (size.x <= 0 || size.y <= 0)
		return;

	// neighbouring corners that don't fit beside each other shrink together
	const float *r = box.radii;
	float scale = 1;
	for (int i = 0; i < 4; i++)
		box.radii[i] = float(std::max(0, corner_radii[i]));
	const float pairs[][2] = { { r[0] + r[1], size.x }, { r[1] + r[2], size.y }, { r[2] + r[3], size.x }, { r[3] + r[0], size.y } };
	for (auto &[both, length] : pairs) {
		if (both > length)
			scale = std::min(scale, length / both);
	}
	for (int i = 0; i < 4; i++) {
		box.radii[i] *= scale;
		box.borders[i] = float(std::max(0, border_widths[i]));
	}

	if (shadow_size > 0 && shadow_color.a > 0) {
		DrawnBox shadow = box;
		shadow.rect.position += shadow_offset;
		shadow.softness = float(shadow_size);
		shadow.fill = shadow.border = shadow_color;
		drawing.box(shadow);
	}
	box.fill = draw_center ? bg_color : Color(border_color, 0);
	box.border = border_color;
	drawing.box(box);
}

} // namespace godot
