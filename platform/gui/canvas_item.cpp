#include <godot_cpp/classes/canvas_item.hpp>

#include "gui/canvas.h"
#include "gui/drawing.h"
#include "gui/names.h"
#include "gui/viewport_gui.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/node2d.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

ENGINE_CLASS_IMPL(CanvasItem)
ENGINE_CLASS_IMPL(CanvasLayer)
ENGINE_CLASS_IMPL(Node2D)

CanvasItem::CanvasItem() {
	is_canvas_item = true;
}

CanvasItem::~CanvasItem() = default;

void CanvasItem::_bind_methods() {
	ClassDB::bind_method(D_METHOD("queue_redraw"), &CanvasItem::queue_redraw);
	ClassDB::bind_method(D_METHOD("show"), &CanvasItem::show);
	ClassDB::bind_method(D_METHOD("hide"), &CanvasItem::hide);
	ClassDB::bind_method(D_METHOD("set_visible", "visible"), &CanvasItem::set_visible);
	ClassDB::bind_method(D_METHOD("is_visible"), &CanvasItem::is_visible);
	ClassDB::bind_method(D_METHOD("is_visible_in_tree"), &CanvasItem::is_visible_in_tree);

	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "visible"), "set_visible", "is_visible");
	BIND_VALUE(CanvasItem, COLOR, modulate, set_modulate, get_modulate);
	BIND_VALUE(CanvasItem, COLOR, self_modulate, set_self_modulate, get_self_modulate);
	BIND_VALUE(CanvasItem, INT, z_index, set_z_index, get_z_index);
	BIND_VALUE(CanvasItem, BOOL, z_as_relative, set_z_as_relative, is_z_relative);
	BIND_VALUE(CanvasItem, BOOL, show_behind_parent, set_draw_behind_parent, is_draw_behind_parent_enabled);
	BIND_VALUE(CanvasItem, BOOL, top_level, set_as_top_level, is_set_as_top_level);
	BIND_VALUE(CanvasItem, OBJECT, material, set_material, get_material);
	BIND_VALUE(CanvasItem, INT, texture_filter, set_texture_filter, get_texture_filter);
	BIND_VALUE(CanvasItem, INT, texture_repeat, set_texture_repeat, get_texture_repeat);

	ADD_SIGNAL(MethodInfo("draw"));
	ADD_SIGNAL(MethodInfo("visibility_changed"));
	ADD_SIGNAL(MethodInfo("hidden"));
	ADD_SIGNAL(MethodInfo("item_rect_changed"));
}

// In and out of the tree

CanvasItem *CanvasItem::_parent_item() const {
	Node *parent = get_parent();
	return parent && parent->_is_canvas_item() && !top_level ? static_cast<CanvasItem *>(parent) : nullptr;
}

CanvasLayer *CanvasItem::_layer() const {
	for (Node *node = get_parent(); node; node = node->get_parent()) {
		if (node->_is_canvas_item())
			continue;
		if (auto *layer = Object::cast_to<CanvasLayer>(node))
			return layer;
		if (Object::cast_to<Viewport>(node))
			return nullptr;
	}
	return nullptr;
}

// Whether the item's parent can be seen, or for a top item its layer.
static bool is_place_seen(const CanvasItem *item) {
	if (const CanvasItem *parent = item->_parent_item())
		return parent->is_visible_in_tree();
	const CanvasLayer *layer = item->_layer();
	return !layer || layer->is_visible();
}

void CanvasItem::_join_canvas() {
	is_root = !_parent_item();
	if (is_root) {
		CanvasLayer *layer = _layer();
		(layer ? layer->_items : _get_viewport()->_gui().items).push_back(this);
		if (is_control)
			_get_viewport()->connect(SNAME("size_changed"), callable_mp(static_cast<Control *>(this), &Control::_parent_resized));
	}
	seen = visible && is_place_seen(this);
	if (redraw_due)
		queue_redraw();
	canvas::changed();
}

void CanvasItem::_leave_canvas() {
	seen = false;
	canvas::changed();
	if (!is_root)
		return;
	is_root = false;
	CanvasLayer *layer = _layer();
	std::erase(layer ? layer->_items : _get_viewport()->_gui().items, this);
	if (is_control)
		_get_viewport()->disconnect(SNAME("size_changed"), callable_mp(static_cast<Control *>(this), &Control::_parent_resized));
}

void CanvasItem::_attach() {
	Node::_attach();
	_join_canvas();
}

void CanvasItem::_detach() {
	_leave_canvas();
	Node::_detach();
}

void CanvasItem::_children_changed() {
	Node::_children_changed();
	if (is_inside_tree())
		canvas::changed();
}

void CanvasItem::set_as_top_level(bool enable) {
	if (top_level == enable)
		return;
	if (is_inside_tree())
		_leave_canvas();
	top_level = enable;
	if (is_inside_tree())
		_join_canvas();
}

// Visibility

bool CanvasItem::is_visible_in_tree() const {
	return seen;
}

void CanvasItem::set_visible(bool to) {
	if (visible == to)
		return;
	visible = to;
	_shown_or_hidden();
	if (is_inside_tree() && is_place_seen(this)) {
		_show_below(true, true);
	} else {
		notification(NOTIFICATION_VISIBILITY_CHANGED);
		emit_signal(SNAME("visibility_changed"));
	}
}

void CanvasItem::_update_visibility() {
	_show_below(is_place_seen(this), false);
}

// `notify`: this item's own flag has changed. The items below are notified only if that shows or hides them.
void CanvasItem::_show_below(bool parent_seen, bool notify) {
	bool now = visible && parent_seen;
	if (seen == now && !notify)
		return;
	seen = now;
	canvas::changed();
	if (redraw_due)
		queue_redraw();
	uint64_t id = get_instance_id();
	notification(NOTIFICATION_VISIBILITY_CHANGED);
	emit_signal(SNAME("visibility_changed"));
	if (!now && ObjectDB::get_instance(id))
		emit_signal(SNAME("hidden"));
	if (!ObjectDB::get_instance(id))
		return; // a handler freed it
	std::vector<Node *> children = _get_children(); // handlers may add and remove some
	for (Node *child : children) {
		if (child->get_parent() == this && child->_is_canvas_item() && !static_cast<CanvasItem *>(child)->top_level)
			static_cast<CanvasItem *>(child)->_show_below(seen, false);
	}
}

// Look

void CanvasItem::queue_redraw() {
	redraw_due = true;
	if (seen && !redraw_listed) {
		redraw_listed = true;
		canvas::wants_redraw(this);
	}
}

void CanvasItem::set_modulate(const Color &to) {
	if (modulate == to)
		return;
	modulate = to;
	canvas::changed();
}

void CanvasItem::set_self_modulate(const Color &to) {
	if (self_modulate == to)
		return;
	self_modulate = to;
	canvas::changed();
}

void CanvasItem::set_z_index(int32_t to) {
	z_index = to;
	canvas::changed();
}

void CanvasItem::set_z_as_relative(bool enable) {
	z_relative = enable;
	canvas::changed();
}

void CanvasItem::set_draw_behind_parent(bool enable) {
	behind_parent = enable;
	canvas::changed();
}

void CanvasItem::set_material(const Ref<Material> &to) {
	material = to;
	canvas::changed();
}

Ref<Material> CanvasItem::get_material() const {
	return material;
}

void CanvasItem::set_texture_filter(TextureFilter mode) {
	texture_filter = mode;
	canvas::changed();
}

void CanvasItem::set_texture_repeat(TextureRepeat mode) {
	texture_repeat = mode;
	canvas::changed();
}

void CanvasItem::_resource_changed(const Resource *resource) {
	if (drawing && drawing->uses(resource))
		queue_redraw();
}

// Drawing

void CanvasItem::_draw_now() {
	redraw_listed = false;
	if (!seen || !redraw_due)
		return;
	redraw_due = false;
	if (!drawing)
		drawing = std::make_unique<Drawing>();
	canvas::redrawn_items++;
	drawing->clear();
	drawing->open = true;
	notification(NOTIFICATION_DRAW);
	emit_signal(SNAME("draw"));
	_draw();
	drawing->open = false;
	canvas::changed();
}

Drawing *CanvasItem::_draws(const char *call) const {
	if (drawing && drawing->open)
		return drawing.get();
	ERR_PRINT(String(call) + ": Drawing is only allowed inside this node's `_draw()`, functions connected to its `draw` signal, or when it receives NOTIFICATION_DRAW.");
	return nullptr;
}

void CanvasItem::draw_line(const Vector2 &from, const Vector2 &to, const Color &color, float width, bool antialiased) {
	Drawing *d = _draws(__func__);
	const Vector2 ends[] = { from, to };
	if (d)
		d->line(ends, 2, color, width, antialiased);
}

void CanvasItem::draw_polyline(const PackedVector2Array &points, const Color &color, float width, bool antialiased) {
	if (Drawing *d = _draws(__func__))
		d->line(points.ptr(), size_t(points.size()), color, width, antialiased);
}

void CanvasItem::draw_arc(const Vector2 &center, float radius, float start_angle, float end_angle, int32_t point_count, const Color &color, float width, bool antialiased) {
	Drawing *d = _draws(__func__);
	if (!d)
		return;
	ERR_FAIL_COND(point_count < 2);
	float turn = CLAMP(end_angle - start_angle, -float(Math_TAU), float(Math_TAU));
	std::vector<Vector2> points(static_cast<size_t>(point_count));
	for (int32_t i = 0; i < point_count; i++)
		points[size_t(i)] = center + Vector2::from_angle(start_angle + turn * float(i) / float(point_count - 1)) * radius;
	if (std::abs(turn) >= float(Math_TAU) - 0.0001f)
		points.back() = points.front();
	d->line(points.data(), points.size(), color, width, antialiased);
}

void CanvasItem::draw_rect(const Rect2 &rect, const Color &color, bool filled, float width, bool antialiased) {
	Drawing *d = _draws(__func__);
	if (!d)
		return;
	Rect2 r = rect.abs();
	if (filled) {
		d->rect(r, color);
		return;
	}
	Vector2 end = r.get_end();
	const Vector2 corners[] = { r.position, { end.x, r.position.y }, end, { r.position.x, end.y }, r.position };
	d->line(corners, 5, color, width, antialiased);
}

// A disc is a box with round corners: smooth at any size.
void CanvasItem::draw_circle(const Vector2 &position, float radius, const Color &color, bool filled, float width, bool antialiased) {
	Drawing *d = _draws(__func__);
	if (!d || radius <= 0)
		return;
	float outer = filled ? radius : radius + (width < 0 ? 1 : width) / 2;
	DrawnBox box;
	box.rect = Rect2(position - Vector2(outer, outer), Vector2(outer, outer) * 2.0f);
	box.fill = filled ? color : Color(color, 0);
	box.border = color;
	for (int i = 0; i < 4; i++) {
		box.radii[i] = outer;
		box.borders[i] = filled ? 0 : (width < 0 ? 1 : width);
	}
	d->box(box);
}

void CanvasItem::draw_texture(const Ref<Texture2D> &texture, const Vector2 &position, const Color &modulate) {
	if (Drawing *d = _draws(__func__)) {
		ERR_FAIL_COND(texture.is_null());
		canvas::watch(texture);
		d->picture(texture, Rect2(position, texture->get_size()), modulate);
	}
}

void CanvasItem::draw_texture_rect(const Ref<Texture2D> &texture, const Rect2 &rect, bool tile, const Color &modulate, bool transpose) {
	if (Drawing *d = _draws(__func__)) {
		ERR_FAIL_COND(texture.is_null());
		ERR_FAIL_COND_MSG(transpose, "Transposed textures can't be drawn here.");
		canvas::watch(texture);
		Vector2 size = texture->get_size().maxf(1);
		d->picture(texture, rect, modulate, tile ? Rect2(Vector2(), rect.size / size) : Rect2(0, 0, 1, 1), tile);
	}
}

void CanvasItem::draw_texture_rect_region(const Ref<Texture2D> &texture, const Rect2 &rect, const Rect2 &src_rect, const Color &modulate, bool transpose, bool clip_uv) {
	if (Drawing *d = _draws(__func__)) {
		ERR_FAIL_COND(texture.is_null());
		ERR_FAIL_COND_MSG(transpose, "Transposed textures can't be drawn here.");
		canvas::watch(texture);
		Vector2 size = texture->get_size().maxf(1);
		d->picture(texture, rect, modulate, Rect2(src_rect.position / size, src_rect.size / size));
	}
}

void CanvasItem::draw_style_box(const Ref<StyleBox> &style_box, const Rect2 &rect) {
	if (Drawing *d = _draws(__func__)) {
		ERR_FAIL_COND(style_box.is_null());
		d->style(style_box, rect);
	}
}

void CanvasItem::draw_polygon(const PackedVector2Array &points, const PackedColorArray &colors, const PackedVector2Array &uvs, const Ref<Texture2D> &texture) {
	Drawing *d = _draws(__func__);
	if (!d)
		return;
	ERR_FAIL_COND(points.size() < 3);
	ERR_FAIL_COND(colors.size() != 1 && colors.size() != points.size());
	ERR_FAIL_COND(!uvs.is_empty() && uvs.size() != points.size());
	canvas::watch(texture);
	d->polygon(points.ptr(), size_t(points.size()), colors.ptr(), size_t(colors.size()), uvs.is_empty() ? nullptr : uvs.ptr(), texture);
}

void CanvasItem::draw_colored_polygon(const PackedVector2Array &points, const Color &color, const PackedVector2Array &uvs, const Ref<Texture2D> &texture) {
	draw_polygon(points, PackedColorArray({ color }), uvs, texture);
}

static void draw_words(Drawing &d, const Ref<Font> &font, const Vector2 &pos, const String &text, HorizontalAlignment alignment, float width, int32_t font_size, const Color &color, float outline) {
	const FontStack &fonts = font->_stack();
	Line line = width > 0 ? shape_trimmed(fonts, font_size, text.view(), BaseDirection::BY_TEXT, width) : shape_line(fonts, font_size, text.view());
	float room = width > 0 ? std::max(0.0f, width - line->width) : 0;
	float shift = alignment == HORIZONTAL_ALIGNMENT_CENTER ? room / 2 : alignment == HORIZONTAL_ALIGNMENT_RIGHT ? room : 0;
	d.text(line, pos + Vector2(std::floor(shift), 0), font_size, color, outline);
}

void CanvasItem::draw_string(const Ref<Font> &font, const Vector2 &pos, const String &text, HorizontalAlignment alignment, float width, int32_t font_size, const Color &modulate) const {
	Drawing *d = _draws(__func__);
	if (!d)
		return;
	ERR_FAIL_COND(font.is_null());
	draw_words(*d, font, pos, text, alignment, width, font_size, modulate, 0);
}

void CanvasItem::draw_string_outline(const Ref<Font> &font, const Vector2 &pos, const String &text, HorizontalAlignment alignment, float width, int32_t font_size, int32_t size, const Color &modulate) const {
	Drawing *d = _draws(__func__);
	if (!d || size <= 0)
		return;
	ERR_FAIL_COND(font.is_null());
	draw_words(*d, font, pos, text, alignment, width, font_size, modulate, float(size));
}

void CanvasItem::draw_set_transform_matrix(const Transform2D &xform) {
	if (Drawing *d = _draws(__func__))
		d->set_transform(xform);
}

// Places

Transform2D CanvasItem::get_global_transform() const {
	Transform2D transform = get_transform();
	for (const CanvasItem *item = _parent_item(); item; item = item->_parent_item())
		transform = item->get_transform() * transform;
	return transform;
}

Transform2D CanvasItem::get_canvas_transform() const {
	CanvasLayer *layer = _layer();
	return layer ? layer->get_transform() : Transform2D();
}

Transform2D CanvasItem::get_global_transform_with_canvas() const {
	return get_canvas_transform() * get_global_transform();
}

Ref<InputEvent> CanvasItem::make_input_local(const Ref<InputEvent> &event) const {
	ERR_FAIL_COND_V(event.is_null(), event);
	ERR_FAIL_COND_V(!is_inside_tree(), event);
	return event->xformed_by(get_global_transform_with_canvas().affine_inverse());
}

// Canvas layers

void CanvasLayer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_visible", "visible"), &CanvasLayer::set_visible);
	ClassDB::bind_method(D_METHOD("is_visible"), &CanvasLayer::is_visible);
	ClassDB::bind_method(D_METHOD("show"), &CanvasLayer::show);
	ClassDB::bind_method(D_METHOD("hide"), &CanvasLayer::hide);
	BIND_VALUE(CanvasLayer, INT, layer, set_layer, get_layer);
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "visible"), "set_visible", "is_visible");
	BIND_VALUE(CanvasLayer, VECTOR2, offset, set_offset, get_offset);
	ADD_SIGNAL(MethodInfo("visibility_changed"));
}

void CanvasLayer::_attach() {
	Node::_attach();
	_get_viewport()->_gui().layers.push_back(this);
}

void CanvasLayer::_detach() {
	std::erase(_get_viewport()->_gui().layers, this);
	canvas::changed();
	Node::_detach();
}

void CanvasLayer::_children_changed() {
	Node::_children_changed();
	canvas::changed(); // perhaps another order
}

void CanvasLayer::set_layer(int32_t to) {
	layer = to;
	canvas::changed();
}

void CanvasLayer::set_visible(bool to) {
	if (visible == to)
		return;
	visible = to;
	canvas::changed();
	std::vector<CanvasItem *> items = _items; // handlers may change the list
	for (CanvasItem *item : items) {
		if (std::find(_items.begin(), _items.end(), item) != _items.end())
			item->_update_visibility();
	}
	emit_signal(SNAME("visibility_changed"));
}

void CanvasLayer::set_offset(const Vector2 &offset) {
	transform.set_origin(offset);
	canvas::changed();
}

// Plain 2D nodes

void Node2D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_global_position", "position"), &Node2D::set_global_position);
	ClassDB::bind_method(D_METHOD("get_global_position"), &Node2D::get_global_position);
	BIND_VALUE(Node2D, VECTOR2, position, set_position, get_position);
	BIND_VALUE(Node2D, FLOAT, rotation, set_rotation, get_rotation);
	BIND_VALUE(Node2D, VECTOR2, scale, set_scale, get_scale);
	ADD_PROPERTY(PropertyInfo(Variant::VECTOR2, "global_position", PROPERTY_HINT_NONE, "", PROPERTY_USAGE_NONE), "set_global_position", "get_global_position");
}

void Node2D::set_position(const Vector2 &to) {
	position = to;
	canvas::changed();
}

void Node2D::set_rotation(float radians) {
	rotation = radians;
	canvas::changed();
}

void Node2D::set_scale(const Vector2 &to) {
	scale = to;
	canvas::changed();
}

void Node2D::set_global_position(const Vector2 &to) {
	CanvasItem *parent = _parent_item();
	set_position(parent ? parent->get_global_transform().affine_inverse().xform(to) : to);
}

} // namespace godot
