#include <godot_cpp/classes/control.hpp>

#include "gui/canvas.h"
#include "gui/layout.h"
#include "gui/names.h"
#include "gui/viewport_gui.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/container.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/classes/theme.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Control)

namespace {

enum Place : uint8_t { BEGIN, MIDDLE, END, WIDE };

struct Preset {
	Place across, down;
};

constexpr Preset kPresets[] = {
	{ BEGIN, BEGIN }, // PRESET_TOP_LEFT
	{ END, BEGIN }, // PRESET_TOP_RIGHT
	{ BEGIN, END }, // PRESET_BOTTOM_LEFT
	{ END, END }, // PRESET_BOTTOM_RIGHT
	{ BEGIN, MIDDLE }, // PRESET_CENTER_LEFT
	{ MIDDLE, BEGIN }, // PRESET_CENTER_TOP
	{ END, MIDDLE }, // PRESET_CENTER_RIGHT
	{ MIDDLE, END }, // PRESET_CENTER_BOTTOM
	{ MIDDLE, MIDDLE }, // PRESET_CENTER
	{ BEGIN, WIDE }, // PRESET_LEFT_WIDE
	{ WIDE, BEGIN }, // PRESET_TOP_WIDE
	{ END, WIDE }, // PRESET_RIGHT_WIDE
	{ WIDE, END }, // PRESET_BOTTOM_WIDE
	{ MIDDLE, WIDE }, // PRESET_VCENTER_WIDE
	{ WIDE, MIDDLE }, // PRESET_HCENTER_WIDE
	{ WIDE, WIDE }, // PRESET_FULL_RECT
};

constexpr float kFirstAnchor[] = { 0, 0.5f, 1, 0 }, kSecondAnchor[] = { 0, 0.5f, 1, 1 }; // by Place

Container *container_of(const Control *control) {
	return control->is_set_as_top_level() ? nullptr : Object::cast_to<Container>(control->get_parent());
}

} // namespace

Control::Control() {
	is_control = true;
}

Control::~Control() = default;

void Control::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_anchor", "side", "anchor", "keep_offset", "push_opposite_anchor"), &Control::set_anchor, DEFVAL(false), DEFVAL(true));
	ClassDB::bind_method(D_METHOD("_set_anchor", "side", "anchor"), &Control::_set_anchor_property);
	ClassDB::bind_method(D_METHOD("get_anchor", "side"), &Control::get_anchor);
	ClassDB::bind_method(D_METHOD("set_offset", "side", "offset"), &Control::set_offset);
	ClassDB::bind_method(D_METHOD("get_offset", "side"), &Control::get_offset);
	ClassDB::bind_method(D_METHOD("set_anchors_preset", "preset", "keep_offsets"), &Control::set_anchors_preset, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("set_anchors_and_offsets_preset", "preset", "resize_mode", "margin"), &Control::set_anchors_and_offsets_preset, DEFVAL(0), DEFVAL(0));
	ClassDB::bind_method(D_METHOD("set_position", "position", "keep_offsets"), &Control::set_position, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("_set_position", "position"), &Control::_set_position_property);
	ClassDB::bind_method(D_METHOD("get_position"), &Control::get_position);
	ClassDB::bind_method(D_METHOD("set_size", "size", "keep_offsets"), &Control::set_size, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("_set_size", "size"), &Control::_set_size_property);
	ClassDB::bind_method(D_METHOD("get_size"), &Control::get_size);
	ClassDB::bind_method(D_METHOD("reset_size"), &Control::reset_size);
	ClassDB::bind_method(D_METHOD("_set_global_position", "position"), &Control::_set_global_position_property);
	ClassDB::bind_method(D_METHOD("get_global_position"), &Control::get_global_position);
	ClassDB::bind_method(D_METHOD("get_global_rect"), &Control::get_global_rect);
	ClassDB::bind_method(D_METHOD("set_rotation_degrees", "degrees"), &Control::set_rotation_degrees);
	ClassDB::bind_method(D_METHOD("get_rotation_degrees"), &Control::get_rotation_degrees);
	ClassDB::bind_method(D_METHOD("get_combined_minimum_size"), &Control::get_combined_minimum_size);
	ClassDB::bind_method(D_METHOD("grab_focus"), &Control::grab_focus);
	ClassDB::bind_method(D_METHOD("release_focus"), &Control::release_focus);

	constexpr uint32_t kNotStored = PROPERTY_USAGE_EDITOR; // they follow from the anchors and offsets
	BIND_VALUE(Control, BOOL, clip_contents, set_clip_contents, is_clipping_contents);
	BIND_VALUE(Control, VECTOR2, custom_minimum_size, set_custom_minimum_size, get_custom_minimum_size);
	BIND_VALUE(Control, INT, layout_direction, set_layout_direction, get_layout_direction);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "anchor_left"), "_set_anchor", "get_anchor", SIDE_LEFT);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "anchor_top"), "_set_anchor", "get_anchor", SIDE_TOP);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "anchor_right"), "_set_anchor", "get_anchor", SIDE_RIGHT);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "anchor_bottom"), "_set_anchor", "get_anchor", SIDE_BOTTOM);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "offset_left"), "set_offset", "get_offset", SIDE_LEFT);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "offset_top"), "set_offset", "get_offset", SIDE_TOP);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "offset_right"), "set_offset", "get_offset", SIDE_RIGHT);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "offset_bottom"), "set_offset", "get_offset", SIDE_BOTTOM);
	BIND_VALUE(Control, INT, grow_horizontal, set_h_grow_direction, get_h_grow_direction);
	BIND_VALUE(Control, INT, grow_vertical, set_v_grow_direction, get_v_grow_direction);
	ADD_PROPERTY(PropertyInfo(Variant::VECTOR2, "size", PROPERTY_HINT_NONE, "", kNotStored), "_set_size", "get_size");
	ADD_PROPERTY(PropertyInfo(Variant::VECTOR2, "position", PROPERTY_HINT_NONE, "", kNotStored), "_set_position", "get_position");
	ADD_PROPERTY(PropertyInfo(Variant::VECTOR2, "global_position", PROPERTY_HINT_NONE, "", PROPERTY_USAGE_NONE), "_set_global_position", "get_global_position");
	BIND_VALUE(Control, FLOAT, rotation, set_rotation, get_rotation);
	ADD_PROPERTY(PropertyInfo(Variant::FLOAT, "rotation_degrees", PROPERTY_HINT_NONE, "", PROPERTY_USAGE_NONE), "set_rotation_degrees", "get_rotation_degrees");
	BIND_VALUE(Control, VECTOR2, scale, set_scale, get_scale);
	BIND_VALUE(Control, VECTOR2, pivot_offset, set_pivot_offset, get_pivot_offset);
	BIND_VALUE(Control, INT, size_flags_horizontal, set_h_size_flags, get_h_size_flags);
	BIND_VALUE(Control, INT, size_flags_vertical, set_v_size_flags, get_v_size_flags);
	BIND_VALUE(Control, FLOAT, size_flags_stretch_ratio, set_stretch_ratio, get_stretch_ratio);
	BIND_VALUE(Control, STRING, tooltip_text, set_tooltip_text, get_tooltip_text);
	BIND_VALUE(Control, INT, focus_mode, set_focus_mode, get_focus_mode);
	BIND_VALUE(Control, INT, mouse_filter, set_mouse_filter, get_mouse_filter);
	BIND_VALUE(Control, OBJECT, theme, set_theme, get_theme);

	ADD_SIGNAL(MethodInfo("resized"));
	ADD_SIGNAL(MethodInfo("gui_input", PropertyInfo(Variant::OBJECT, "event", PROPERTY_HINT_RESOURCE_TYPE, "InputEvent")));
	ADD_SIGNAL(MethodInfo("mouse_entered"));
	ADD_SIGNAL(MethodInfo("mouse_exited"));
	ADD_SIGNAL(MethodInfo("focus_entered"));
	ADD_SIGNAL(MethodInfo("focus_exited"));
	ADD_SIGNAL(MethodInfo("size_flags_changed"));
	ADD_SIGNAL(MethodInfo("minimum_size_changed"));
	ADD_SIGNAL(MethodInfo("theme_changed"));
}

// In the tree

void Control::_attach() {
	CanvasItem::_attach();
	announced_minimum = get_combined_minimum_size();
	_place(); // its size is right in the call that adds it
}

void Control::_detach() {
	_get_viewport()->_gui().forget(this);
	CanvasItem::_detach();
}

void Control::_notification(int what) {
	switch (what) {
		case NOTIFICATION_PARENTED: // other themes may apply now
			if (minimum_known || get_child_count(true) > 0)
				_look_changed(true);
			if (Control *parent = get_parent_control())
				parent->update_minimum_size();
			break;
		case NOTIFICATION_TRANSLATION_CHANGED:
			_look_changed(false);
			break;
		case NOTIFICATION_LAYOUT_DIRECTION_CHANGED:
			if (is_inside_tree())
				_place();
			break;
		case NOTIFICATION_VISIBILITY_CHANGED:
			if (!is_visible_in_tree() && is_inside_tree())
				_get_viewport()->_gui().forget(this);
			break;
		default:
			break;
	}
}

void Control::_shown_or_hidden() {
	if (Container *container = container_of(this)) {
		container->update_minimum_size();
		container->queue_sort();
	}
}

// Place and size

bool Control::_has_point(const Vector2 &point) const {
	return Rect2(Vector2(), size).has_point(point);
}

Control *Control::get_parent_control() const {
	CanvasItem *parent = _parent_item();
	return parent && parent->_is_control() ? static_cast<Control *>(parent) : nullptr;
}

Rect2 Control::_parent_rect() const {
	if (!is_inside_tree())
		return Rect2();
	if (CanvasItem *parent = _parent_item())
		return parent->_is_control() ? Rect2(Vector2(), static_cast<Control *>(parent)->size) : Rect2();
	return _get_viewport()->get_visible_rect();
}

void Control::_offsets_from(const Rect2 &rect) {
	Rect2 parent = _parent_rect();
	float left = is_layout_rtl() ? parent.size.x - rect.position.x - rect.size.x : rect.position.x;
	const float edges[] = { left, rect.position.y, left + rect.size.x, rect.position.y + rect.size.y };
	for (int i = 0; i < 4; i++)
		offsets[i] = edges[i] - anchors[i] * parent.size[i % 2];
}

void Control::_anchors_from(const Rect2 &rect) {
	Rect2 parent = _parent_rect();
	ERR_FAIL_COND(parent.size.x == 0 || parent.size.y == 0);
	float left = is_layout_rtl() ? parent.size.x - rect.position.x - rect.size.x : rect.position.x;
	const float edges[] = { left, rect.position.y, left + rect.size.x, rect.position.y + rect.size.y };
	for (int i = 0; i < 4; i++)
		anchors[i] = (edges[i] - offsets[i]) / parent.size[i % 2];
}

void Control::_place() {
	Rect2 parent = _parent_rect();
	float edges[4];
	for (int i = 0; i < 4; i++)
		edges[i] = offsets[i] + anchors[i] * parent.size[i % 2];
	Vector2 place(edges[SIDE_LEFT], edges[SIDE_TOP]);
	Vector2 wanted = Vector2(edges[SIDE_RIGHT], edges[SIDE_BOTTOM]) - place;
	Vector2 least = get_combined_minimum_size();
	for (int axis = 0; axis < 2; axis++) {
		float missing = least[axis] - wanted[axis];
		if (missing <= 0)
			continue;
		if (grow[axis] == GROW_DIRECTION_BEGIN)
			place[axis] -= missing;
		else if (grow[axis] == GROW_DIRECTION_BOTH)
			place[axis] -= missing / 2;
		wanted[axis] = least[axis];
	}
	if (is_layout_rtl())
		place.x = parent.size.x - place.x - wanted.x;
	place += parent.position;

	bool moved = !place.is_equal_approx(position), resized = !wanted.is_equal_approx(size);
	if (!moved && !resized)
		return;
	position = place;
	size = wanted;
	canvas::changed();
	if (!is_inside_tree())
		return;
	if (resized) {
		queue_redraw();
		notification(NOTIFICATION_RESIZED);
		emit_signal(SNAME("resized"));
		for (size_t i = 0; i < _get_children().size(); i++) { // handlers may change the list
			Node *child = _get_children()[i];
			if (child->_is_canvas_item() && static_cast<CanvasItem *>(child)->_is_control() && !static_cast<CanvasItem *>(child)->is_set_as_top_level())
				static_cast<Control *>(child)->_parent_resized();
		}
	}
	emit_signal(SNAME("item_rect_changed"));
}

void Control::_set_rect(const Rect2 &rect) {
	for (float &anchor : anchors)
		anchor = 0;
	_offsets_from(rect);
	_place();
	if (rotation != 0 || scale != Vector2(1, 1)) {
		rotation = 0;
		scale = Vector2(1, 1);
		canvas::changed();
	}
}

void Control::set_anchor(Side side, float anchor, bool keep_offset, bool push_opposite_anchor) {
	ERR_FAIL_INDEX(int(side), 4);
	float range = _parent_rect().size[side % 2];
	int opposite = (side + 2) % 4;
	float edge = offsets[side] + anchors[side] * range, opposite_edge = offsets[opposite] + anchors[opposite] * range;
	anchors[side] = anchor;
	bool crossed = side < 2 ? anchors[side] > anchors[opposite] : anchors[side] < anchors[opposite];
	if (crossed) {
		if (push_opposite_anchor)
			anchors[opposite] = anchors[side];
		else
			anchors[side] = anchors[opposite];
	}
	if (!keep_offset) { // the edges stay where they are
		offsets[side] = edge - anchors[side] * range;
		if (push_opposite_anchor)
			offsets[opposite] = opposite_edge - anchors[opposite] * range;
	}
	_place();
}

void Control::set_offset(Side side, float offset) {
	ERR_FAIL_INDEX(int(side), 4);
	if (offsets[side] == offset)
		return;
	offsets[side] = offset;
	_place();
}

void Control::set_anchors_preset(LayoutPreset preset, bool keep_offsets) {
	ERR_FAIL_INDEX(int(preset), 16);
	Preset p = kPresets[preset];
	set_anchor(SIDE_LEFT, kFirstAnchor[p.across], keep_offsets);
	set_anchor(SIDE_TOP, kFirstAnchor[p.down], keep_offsets);
	set_anchor(SIDE_RIGHT, kSecondAnchor[p.across], keep_offsets);
	set_anchor(SIDE_BOTTOM, kSecondAnchor[p.down], keep_offsets);
}

void Control::set_offsets_preset(LayoutPreset preset, LayoutPresetMode resize_mode, int32_t margin) {
	ERR_FAIL_INDEX(int(preset), 16);
	Preset p = kPresets[preset];
	Vector2 parent = _parent_rect().size, least = get_combined_minimum_size(), wanted = size;
	if (resize_mode == PRESET_MODE_MINSIZE || resize_mode == PRESET_MODE_KEEP_HEIGHT)
		wanted.x = least.x;
	if (resize_mode == PRESET_MODE_MINSIZE || resize_mode == PRESET_MODE_KEEP_WIDTH)
		wanted.y = least.y;
	const Place places[] = { p.across, p.down };
	for (int axis = 0; axis < 2; axis++) {
		float room = parent[axis], length = wanted[axis], edge = float(margin);
		float first = places[axis] == MIDDLE ? room / 2 - length / 2 : places[axis] == END ? room - length - edge : edge;
		float last = places[axis] == WIDE ? room - edge : first + length;
		offsets[axis] = first - anchors[axis] * room;
		offsets[axis + 2] = last - anchors[axis + 2] * room;
	}
	_place();
}

void Control::set_anchors_and_offsets_preset(LayoutPreset preset, LayoutPresetMode resize_mode, int32_t margin) {
	set_anchors_preset(preset, true);
	set_offsets_preset(preset, resize_mode, margin);
}

void Control::set_position(const Vector2 &to, bool keep_offsets) {
	if (keep_offsets)
		_anchors_from(Rect2(to, size));
	else
		_offsets_from(Rect2(to, size));
	_place();
}

void Control::set_size(const Vector2 &to, bool keep_offsets) {
	Rect2 rect(position, to.max(get_combined_minimum_size()));
	if (keep_offsets)
		_anchors_from(rect);
	else
		_offsets_from(rect);
	_place();
}

void Control::set_global_position(const Vector2 &to, bool keep_offsets) {
	CanvasItem *parent = _parent_item();
	set_position(parent ? parent->get_global_transform().affine_inverse().xform(to) : to, keep_offsets);
}

Vector2 Control::get_global_position() const {
	return get_global_transform().get_origin();
}

Rect2 Control::get_rect() const {
	Transform2D transform = get_transform();
	return Rect2(transform.get_origin(), transform.get_scale() * size);
}

Rect2 Control::get_global_rect() const {
	Transform2D transform = get_global_transform();
	return Rect2(transform.get_origin(), transform.get_scale() * size);
}

Transform2D Control::get_transform() const {
	if (rotation == 0 && scale == Vector2(1, 1))
		return Transform2D(1, 0, 0, 1, position.x, position.y);
	Transform2D transform(rotation, scale, 0, Vector2());
	transform.set_origin(position + pivot_offset - transform.basis_xform(pivot_offset));
	return transform;
}

void Control::set_h_grow_direction(GrowDirection direction) {
	grow[0] = direction;
	_place();
}

void Control::set_v_grow_direction(GrowDirection direction) {
	grow[1] = direction;
	_place();
}

void Control::set_rotation(float radians) {
	if (rotation == radians)
		return;
	rotation = radians;
	canvas::changed();
}

void Control::set_scale(const Vector2 &to) {
	if (scale == to)
		return;
	scale = to;
	canvas::changed();
}

void Control::set_pivot_offset(const Vector2 &to) {
	if (pivot_offset == to)
		return;
	pivot_offset = to;
	canvas::changed();
}

// Minimum size

Vector2 Control::get_minimum_size() const {
	return _get_minimum_size();
}

Vector2 Control::get_combined_minimum_size() const {
	if (!minimum_known) {
		minimum_size = get_minimum_size().max(custom_minimum_size);
		minimum_known = true;
	}
	return minimum_size;
}

void Control::update_minimum_size() {
	// A control that knows its minimum has asked all those below it, so the walk up ends at the first one that doesn't.
	minimum_known = false;
	for (Control *above = get_parent_control(); above && above->minimum_known; above = above->get_parent_control())
		above->minimum_known = false;
	if (!is_inside_tree() || _size_check_due)
		return;
	_size_check_due = true;
	layout::check_size(this);
}

void Control::_check_minimum_size(bool has_turn) {
	_size_check_due = false;
	if (!has_turn || !is_inside_tree())
		return;
	Vector2 now = get_combined_minimum_size();
	if (now == announced_minimum)
		return;
	announced_minimum = now;
	_place();
	emit_signal(SNAME("minimum_size_changed"));
	if (Container *container = container_of(this)) {
		container->update_minimum_size();
		container->queue_sort();
	}
}

void Control::set_custom_minimum_size(const Vector2 &to) {
	if (custom_minimum_size == to)
		return;
	ERR_FAIL_COND(!to.is_finite());
	custom_minimum_size = to;
	update_minimum_size();
}

void Control::set_h_size_flags(SizeFlags flags) {
	if (size_flags[0] == flags)
		return;
	size_flags[0] = flags;
	emit_signal(SNAME("size_flags_changed"));
	if (Container *container = container_of(this))
		container->queue_sort();
}

void Control::set_v_size_flags(SizeFlags flags) {
	if (size_flags[1] == flags)
		return;
	size_flags[1] = flags;
	emit_signal(SNAME("size_flags_changed"));
	if (Container *container = container_of(this))
		container->queue_sort();
}

void Control::set_stretch_ratio(float ratio) {
	stretch_ratio = ratio;
	if (Container *container = container_of(this))
		container->queue_sort();
}

// Pointer and focus

void Control::set_mouse_filter(MouseFilter filter) {
	mouse_filter = filter;
}

void Control::set_clip_contents(bool enable) {
	clipping = enable;
	canvas::changed();
}

void Control::set_focus_mode(FocusMode mode) {
	if (mode == FOCUS_NONE)
		release_focus();
	focus_mode = mode;
}

bool Control::has_focus() const {
	return is_inside_tree() && _get_viewport()->gui_get_focus_owner() == this;
}

void Control::grab_focus() {
	ERR_FAIL_COND(!is_inside_tree());
	if (focus_mode == FOCUS_NONE) {
		WARN_PRINT("This control can't grab focus. Use set_focus_mode() to allow a control to get focus.");
		return;
	}
	_get_viewport()->_gui().set_focus(this);
}

void Control::release_focus() {
	if (has_focus())
		_get_viewport()->_gui().set_focus(nullptr);
}

void Control::accept_event() {
	if (is_inside_tree())
		_get_viewport()->set_input_as_handled();
}

// Direction and texts

void Control::set_layout_direction(LayoutDirection direction) {
	if (layout_direction == direction)
		return;
	layout_direction = direction;
	propagate_notification(NOTIFICATION_LAYOUT_DIRECTION_CHANGED);
	_look_changed(true);
}

bool Control::is_layout_rtl() const {
	for (const Control *control = this; control; control = control->get_parent_control()) {
		if (control->layout_direction == LAYOUT_DIRECTION_LTR)
			return false;
		if (control->layout_direction == LAYOUT_DIRECTION_RTL)
			return true;
	}
	return false; // the locale stays "en"
}

void Control::set_auto_translate(bool enable) {
	set_auto_translate_mode(enable ? AUTO_TRANSLATE_MODE_ALWAYS : AUTO_TRANSLATE_MODE_DISABLED);
}

// Look

void Control::_look_changed(bool below) {
	_theme_changed();
	notification(NOTIFICATION_THEME_CHANGED);
	emit_signal(SNAME("theme_changed"));
	update_minimum_size();
	queue_redraw();
	if (!below)
		return;
	if (auto *container = Object::cast_to<Container>(this))
		container->queue_sort();
	for (size_t i = 0; i < _get_children().size(); i++) { // handlers may change the list
		Node *child = _get_children()[i];
		if (child->_is_canvas_item() && static_cast<CanvasItem *>(child)->_is_control())
			static_cast<Control *>(child)->_look_changed(true);
	}
}

void Control::set_theme(const Ref<Theme> &to) {
	if (theme == to)
		return;
	theme = to;
	canvas::watch(theme);
	_look_changed(true);
}

Ref<Theme> Control::get_theme() const {
	return theme;
}

void Control::_resource_changed(const Resource *resource) {
	auto holds = [resource](const auto &list) {
		for (const auto &[name, value] : list) {
			if (value.ptr() == resource)
				return true;
		}
		return false;
	};
	if (theme.ptr() == resource)
		_look_changed(true);
	else if (holds(styles) || holds(icons) || Object::cast_to<Font>(resource))
		_look_changed(false);
	else
		CanvasItem::_resource_changed(resource);
}

void Control::_copy_to(Node *copy) const {
	CanvasItem::_copy_to(copy);
	auto *other = static_cast<Control *>(copy);
	other->icons = icons;
	other->styles = styles;
	other->fonts = fonts;
	other->font_sizes = font_sizes;
	other->constants = constants;
	other->colors = colors;
	other->set_auto_translate_mode(get_auto_translate_mode());
	other->_look_changed(false);
}

template <class L>
static auto *named(L &list, const StringName &name) {
	for (auto &entry : list) {
		if (entry.first == name)
			return &entry.second;
	}
	return static_cast<decltype(&list.front().second)>(nullptr);
}

template <class L, class T>
static bool change_named(L &list, const StringName &name, const T &value) {
	if (auto *known = named(list, name)) {
		if (*known == value)
			return false;
		*known = value;
	} else {
		list.emplace_back(name, value);
	}
	return true;
}

void Control::add_theme_icon_override(const StringName &name, const Ref<Texture2D> &texture) {
	ERR_FAIL_COND(texture.is_null());
	canvas::watch(texture);
	if (change_named(icons, name, texture))
		_look_changed(false);
}

void Control::add_theme_stylebox_override(const StringName &name, const Ref<StyleBox> &stylebox) {
	ERR_FAIL_COND(stylebox.is_null());
	stylebox->_in_use = true;
	if (change_named(styles, name, stylebox))
		_look_changed(false);
}

void Control::add_theme_font_override(const StringName &name, const Ref<Font> &font) {
	ERR_FAIL_COND(font.is_null());
	if (change_named(fonts, name, font))
		_look_changed(false);
}

void Control::add_theme_font_size_override(const StringName &name, int32_t font_size) {
	if (change_named(font_sizes, name, font_size))
		_look_changed(false);
}

void Control::add_theme_color_override(const StringName &name, const Color &color) {
	if (change_named(colors, name, color))
		queue_redraw(); // no size depends on a colour
}

void Control::add_theme_constant_override(const StringName &name, int32_t constant) {
	if (!change_named(constants, name, constant))
		return;
	_look_changed(false);
	if (auto *container = Object::cast_to<Container>(this))
		container->queue_sort();
}

// `find` looks up one class in one theme. The themes are asked from here upwards, the engine's own last; in each the
// class itself, then those it derives from.
template <class T, class Find>
static const T *from_themes(const Control *control, const StringName &theme_type, Find find) {
	auto look = [&](const Theme &theme) -> const T * {
		if (!theme_type.is_empty())
			return find(theme, theme_type);
		for (const ClassInfo *info = control->_get_class_info(); info && info->slot != &Node::_class_slot_; info = info->parent) {
			if (const T *found = find(theme, info->name))
				return found;
		}
		return nullptr;
	};
	for (const Control *above = control; above; above = above->get_parent_control()) {
		const Theme *theme = above->get_theme().ptr();
		if (!theme)
			continue;
		if (const T *found = look(*theme))
			return found;
	}
	return look(*Theme::_get_engine_default().ptr());
}

template <class T>
static const T *in_items(const Theme::Items<T> &items, const StringName &name, const StringName &type) {
	if (items.empty())
		return nullptr;
	auto it = items.find({ name, type });
	return it == items.end() ? nullptr : &it->second;
}

#define GET_THEME_ITEM(m_type, m_kind, m_list, m_none)                                                                              \
	m_type Control::get_theme_##m_kind(const StringName &name, const StringName &theme_type) const {                                \
		if (theme_type.is_empty()) {                                                                                                \
			if (const m_type *own = named(m_list, name))                                                                            \
				return *own;                                                                                                        \
		}                                                                                                                           \
		const m_type *found = from_themes<m_type>(this, theme_type, [&](const Theme &t, const StringName &type) { return in_items(t.m_list, name, type); }); \
		return found ? *found : m_none;                                                                                             \
	}
GET_THEME_ITEM(Ref<Texture2D>, icon, icons, Ref<Texture2D>())
GET_THEME_ITEM(Ref<StyleBox>, stylebox, styles, Theme::_get_empty_style())
GET_THEME_ITEM(Color, color, colors, Color())
GET_THEME_ITEM(int32_t, constant, constants, 0)
GET_THEME_ITEM(int32_t, font_size, font_sizes, get_theme_default_font_size())
#undef GET_THEME_ITEM

// A theme has one font for everything.
Ref<Font> Control::get_theme_font(const StringName &name, const StringName &theme_type) const {
	const Ref<Font> *own = theme_type.is_empty() ? named(fonts, name) : nullptr;
	return own ? *own : get_theme_default_font();
}

Ref<Font> Control::get_theme_default_font() const {
	for (const Control *above = this; above; above = above->get_parent_control()) {
		if (above->theme.is_valid() && above->theme->get_default_font().is_valid())
			return above->theme->get_default_font();
	}
	return Theme::_get_engine_default()->get_default_font();
}

int32_t Control::get_theme_default_font_size() const {
	for (const Control *above = this; above; above = above->get_parent_control()) {
		if (above->theme.is_valid() && above->theme->get_default_font_size() > 0)
			return above->theme->get_default_font_size();
	}
	return Theme::_get_engine_default()->get_default_font_size();
}

} // namespace godot
