#include "gui/canvas.h"
#include "gui/names.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/panel.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/classes/texture_rect.hpp>

namespace godot {

ENGINE_CLASS_IMPL(ColorRect)
ENGINE_CLASS_IMPL(Panel)
ENGINE_CLASS_IMPL(TextureRect)

void Panel::_notification(int what) {
	if (what == NOTIFICATION_DRAW)
		draw_style_box(get_theme_stylebox(SNAME("panel")), Rect2(Vector2(), get_size()));
}

void ColorRect::_bind_methods() {
	BIND_VALUE(ColorRect, COLOR, color, set_color, get_color);
}

void ColorRect::set_color(const Color &to) {
	if (color == to)
		return;
	color = to;
	queue_redraw();
}

void ColorRect::_notification(int what) {
	if (what == NOTIFICATION_DRAW)
		draw_rect(Rect2(Vector2(), get_size()), color);
}

TextureRect::TextureRect() {
	set_mouse_filter(MOUSE_FILTER_PASS);
}

TextureRect::~TextureRect() = default;

void TextureRect::_bind_methods() {
	BIND_VALUE(TextureRect, OBJECT, texture, set_texture, get_texture);
	BIND_VALUE(TextureRect, INT, expand_mode, set_expand_mode, get_expand_mode);
	BIND_VALUE(TextureRect, INT, stretch_mode, set_stretch_mode, get_stretch_mode);
	BIND_VALUE(TextureRect, BOOL, flip_h, set_flip_h, is_flipped_h);
	BIND_VALUE(TextureRect, BOOL, flip_v, set_flip_v, is_flipped_v);
}

void TextureRect::set_texture(const Ref<Texture2D> &to) {
	if (texture == to)
		return;
	texture = to;
	canvas::watch(texture);
	update_minimum_size();
	queue_redraw();
}

Ref<Texture2D> TextureRect::get_texture() const {
	return texture;
}

void TextureRect::set_expand_mode(ExpandMode mode) {
	expand_mode = mode;
	update_minimum_size();
	queue_redraw();
}

void TextureRect::set_stretch_mode(StretchMode mode) {
	stretch_mode = mode;
	queue_redraw();
}

void TextureRect::set_flip_h(bool enable) {
	flip_h = enable;
	queue_redraw();
}

void TextureRect::set_flip_v(bool enable) {
	flip_v = enable;
	queue_redraw();
}

void TextureRect::_resource_changed(const Resource *resource) {
	if (texture.ptr() == resource) {
		update_minimum_size();
		queue_redraw();
	} else {
		Control::_resource_changed(resource);
	}
}

Vector2 TextureRect::_get_minimum_size() const {
	if (texture.is_null())
		return Vector2();
	Vector2 natural = texture->get_size(), size = get_size();
	switch (expand_mode) {
		case EXPAND_KEEP_SIZE:
			return natural;
		case EXPAND_IGNORE_SIZE:
			return Vector2();
		case EXPAND_FIT_WIDTH:
			return Vector2(size.y, 0);
		case EXPAND_FIT_WIDTH_PROPORTIONAL:
			return Vector2(natural.y > 0 ? size.y * natural.x / natural.y : 0, 0);
		case EXPAND_FIT_HEIGHT:
			return Vector2(0, size.x);
		case EXPAND_FIT_HEIGHT_PROPORTIONAL:
			return Vector2(0, natural.x > 0 ? size.x * natural.y / natural.x : 0);
	}
	return Vector2();
}

void TextureRect::_notification(int what) {
	if (what == NOTIFICATION_RESIZED && expand_mode > EXPAND_IGNORE_SIZE)
		update_minimum_size();
	if (what != NOTIFICATION_DRAW || texture.is_null())
		return;
	Vector2 natural = texture->get_size();
	Rect2 place(Vector2(), get_size()), region(Vector2(), natural);
	if (natural.x <= 0 || natural.y <= 0)
		return;
	Vector2 fit = place.size / natural;
	switch (stretch_mode) {
		case STRETCH_SCALE:
			break;
		case STRETCH_TILE:
			draw_texture_rect(texture, place, true);
			return;
		case STRETCH_KEEP:
			place.size = natural;
			break;
		case STRETCH_KEEP_CENTERED:
			place = Rect2(((place.size - natural) / 2).floor(), natural);
			break;
		case STRETCH_KEEP_ASPECT:
			place.size = natural * std::min(fit.x, fit.y);
			break;
		case STRETCH_KEEP_ASPECT_CENTERED: {
			Vector2 size = natural * std::min(fit.x, fit.y);
			place = Rect2((place.size - size) / 2, size);
			break;
		}
		case STRETCH_KEEP_ASPECT_COVERED: {
			region.size = place.size / std::max(fit.x, fit.y);
			region.position = (natural - region.size) / 2;
			break;
		}
	}
	if (flip_h)
		region = Rect2(region.get_end().x, region.position.y, -region.size.x, region.size.y);
	if (flip_v)
		region = Rect2(region.position.x, region.get_end().y, region.size.x, -region.size.y);
	draw_texture_rect_region(texture, place, region);
}

} // namespace godot
