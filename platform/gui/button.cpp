#include <godot_cpp/classes/button.hpp>

#include "gui/canvas.h"
#include "gui/drawing.h"
#include "gui/names.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/style_box.hpp>

namespace godot {

ENGINE_CLASS_IMPL(BaseButton)
ENGINE_CLASS_IMPL(Button)

// Pressing

BaseButton::BaseButton() {
	set_focus_mode(FOCUS_ALL);
}

void BaseButton::_bind_methods() {
	BIND_VALUE(BaseButton, BOOL, disabled, set_disabled, is_disabled);
	BIND_VALUE(BaseButton, BOOL, toggle_mode, set_toggle_mode, is_toggle_mode);
	BIND_VALUE(BaseButton, BOOL, button_pressed, set_pressed, is_pressed);
	BIND_VALUE(BaseButton, INT, action_mode, set_action_mode, get_action_mode);
	ADD_SIGNAL(MethodInfo("pressed"));
	ADD_SIGNAL(MethodInfo("button_down"));
	ADD_SIGNAL(MethodInfo("button_up"));
	ADD_SIGNAL(MethodInfo("toggled", PropertyInfo(Variant::BOOL, "toggled_on")));
}

void BaseButton::_notification(int what) {
	switch (what) {
		case NOTIFICATION_MOUSE_ENTER:
		case NOTIFICATION_MOUSE_EXIT:
			hovered = what == NOTIFICATION_MOUSE_ENTER;
			queue_redraw();
			break;
		case NOTIFICATION_SCROLL_BEGIN: // the press was the start of a drag
			_let_go();
			break;
		case NOTIFICATION_VISIBILITY_CHANGED:
			if (!is_visible_in_tree())
				_let_go();
			break;
		case NOTIFICATION_EXIT_TREE:
			hovered = held = inside = false;
			break;
		default:
			break;
	}
}

void BaseButton::set_disabled(bool to) {
	if (disabled == to)
		return;
	disabled = to;
	_let_go();
	queue_redraw();
}

void BaseButton::set_toggle_mode(bool enabled) {
	toggle_mode = enabled;
	pressed = pressed && enabled;
	queue_redraw();
}

void BaseButton::set_pressed(bool to) {
	if (!toggle_mode || pressed == to)
		return;
	pressed = to;
	queue_redraw();
	_toggled(pressed);
	emit_signal(SNAME("toggled"), pressed);
}

BaseButton::DrawMode BaseButton::get_draw_mode() const {
	if (disabled)
		return DRAW_DISABLED;
	if (!held && hovered)
		return pressed ? DRAW_HOVER_PRESSED : DRAW_HOVER;
	return pressed != (held && inside) ? DRAW_PRESSED : DRAW_NORMAL;
}

void BaseButton::_press() {
	if (toggle_mode)
		set_pressed(!pressed);
	_pressed();
	emit_signal(SNAME("pressed")); // handlers may queue this button for deletion: nothing follows
}

void BaseButton::_let_go() {
	if (!held)
		return;
	held = inside = false;
	queue_redraw();
	emit_signal(SNAME("button_up"));
}

void BaseButton::_handle_input(const Ref<InputEvent> &event) {
	if (disabled)
		return;
	if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr())) {
		if (button->get_button_index() != MOUSE_BUTTON_LEFT)
			return;
		if (button->is_pressed()) {
			held = inside = true;
			queue_redraw();
			emit_signal(SNAME("button_down"));
			if (action_mode == ACTION_MODE_BUTTON_PRESS)
				_press();
			return;
		}
		bool counts = held && inside && !button->is_canceled() && action_mode == ACTION_MODE_BUTTON_RELEASE;
		_let_go();
		if (counts && !disabled)
			_press();
	} else if (auto *motion = Object::cast_to<InputEventMouseMotion>(event.ptr())) {
		bool now = held && _has_point(motion->get_position());
		if (now != inside) {
			inside = now;
			queue_redraw();
		}
	}
}

// Look

Button::Button() = default;
Button::Button(const String &text) : text(text) {}
Button::~Button() = default;

void Button::_bind_methods() {
	BIND_VALUE(Button, STRING, text, set_text, get_text);
	BIND_VALUE(Button, OBJECT, icon, set_button_icon, get_button_icon);
	BIND_VALUE(Button, BOOL, flat, set_flat, is_flat);
	BIND_VALUE(Button, INT, alignment, set_text_alignment, get_text_alignment);
	BIND_VALUE(Button, INT, text_overrun_behavior, set_text_overrun_behavior, get_text_overrun_behavior);
	BIND_VALUE(Button, INT, text_direction, set_text_direction, get_text_direction);
	BIND_VALUE(Button, BOOL, clip_text, set_clip_text, get_clip_text);
	BIND_VALUE(Button, INT, icon_alignment, set_icon_alignment, get_icon_alignment);
	BIND_VALUE(Button, INT, vertical_icon_alignment, set_vertical_icon_alignment, get_vertical_icon_alignment);
	BIND_VALUE(Button, BOOL, expand_icon, set_expand_icon, is_expand_icon);
}

void Button::_notification(int what) {
	if (what == NOTIFICATION_DRAW)
		_draw_button();
}

void Button::_changed() {
	lines.clear();
	update_minimum_size();
	queue_redraw();
}

void Button::set_text(const String &to) {
	if (text == to)
		return;
	text = to;
	_changed();
}

void Button::set_button_icon(const Ref<Texture2D> &texture) {
	if (icon == texture)
		return;
	icon = texture;
	canvas::watch(icon);
	_changed();
}

Ref<Texture2D> Button::get_button_icon() const {
	return icon;
}

void Button::set_expand_icon(bool enabled) {
	expand_icon = enabled;
	_changed();
}

void Button::set_icon_alignment(HorizontalAlignment to) {
	icon_alignment = to;
	_changed();
}

void Button::set_vertical_icon_alignment(VerticalAlignment to) {
	vertical_icon_alignment = to;
	_changed();
}

void Button::set_text_alignment(HorizontalAlignment to) {
	text_alignment = to;
	queue_redraw();
}

void Button::set_text_overrun_behavior(TextServer::OverrunBehavior to) {
	overrun_behavior = to;
	_changed();
}

void Button::set_text_direction(TextDirection to) {
	text_direction = to;
	_changed();
}

void Button::set_clip_text(bool enabled) {
	clip_text = enabled;
	_changed();
}

void Button::set_flat(bool enabled) {
	flat = enabled;
	queue_redraw();
}

void Button::_resource_changed(const Resource *resource) {
	if (icon.ptr() == resource)
		_changed();
	else
		BaseButton::_resource_changed(resource);
}

const std::vector<Line> &Button::_lines() const {
	if (lines.empty() && !text.is_empty()) {
		String shown = atr(text);
		BaseDirection direction = text_direction == TEXT_DIRECTION_INHERITED ? BaseDirection::BY_TEXT : BaseDirection(text_direction);
		lines = shape_lines(get_theme_font(SNAME("font"))->_stack(), get_theme_font_size(SNAME("font_size")), shown.view(), direction);
	}
	return lines;
}

Vector2 Button::_text_size() const {
	if (text.is_empty())
		return Vector2();
	Vector2 size;
	for (const Line &line : _lines()) {
		size.x = std::max(size.x, std::ceil(line->width));
		size.y += get_theme_font(SNAME("font"))->get_height(get_theme_font_size(SNAME("font_size")));
	}
	return size;
}

// `room`: what an expanding icon may fill.
Vector2 Button::_icon_size(const Vector2 &natural, const Vector2 &room) const {
	if (natural.x <= 0 || natural.y <= 0)
		return Vector2();
	float scale = expand_icon ? std::max(0.0f, std::min(room.x / natural.x, room.y / natural.y)) : 1;
	auto widest = float(get_theme_constant(SNAME("icon_max_width")));
	if (widest > 0)
		scale = std::min(scale, widest / natural.x);
	return natural * scale;
}

Vector2 Button::_get_minimum_size() const {
	Vector2 content = _text_size();
	if (clip_text || overrun_behavior != TextServer::OVERRUN_NO_TRIMMING)
		content.x = 0;
	if (icon.is_valid() && !expand_icon) {
		Vector2 size = _icon_size(icon->get_size(), Vector2()).ceil();
		bool above = icon_alignment == HORIZONTAL_ALIGNMENT_CENTER && vertical_icon_alignment != VERTICAL_ALIGNMENT_CENTER;
		if (above) {
			content = Vector2(std::max(content.x, size.x), content.y + size.y);
		} else if (icon_alignment == HORIZONTAL_ALIGNMENT_CENTER) {
			content = content.max(size);
		} else {
			content.x += size.x + (text.is_empty() ? 0 : float(get_theme_constant(SNAME("h_separation"))));
			content.y = std::max(content.y, size.y);
		}
	}
	Vector2 margins;
	for (const StringName &state : { SNAME("normal"), SNAME("hover"), SNAME("pressed"), SNAME("disabled") })
		margins = margins.max(get_theme_stylebox(state)->get_minimum_size());
	return content + margins;
}

void Button::_draw_button() {
	struct State {
		const char *style, *font_color, *icon_color;
	};
	static constexpr State kStates[] = { // by DrawMode
		{ "normal", "font_color", "icon_normal_color" },
		{ "pressed", "font_pressed_color", "icon_pressed_color" },
		{ "hover", "font_hover_color", "icon_hover_color" },
		{ "disabled", "font_disabled_color", "icon_disabled_color" },
		{ "pressed", "font_hover_pressed_color", "icon_hover_pressed_color" },
	};
	DrawMode mode = get_draw_mode();
	const State &state = kStates[mode];
	Rect2 all(Vector2(), get_size());
	Ref<StyleBox> style = get_theme_stylebox(state.style);
	if (!flat || mode != DRAW_NORMAL)
		draw_style_box(style, all);
	if (has_focus())
		draw_style_box(get_theme_stylebox(SNAME("focus")), all);

	Rect2 room(style->get_offset(), get_size() - style->get_minimum_size());
	auto gap = float(get_theme_constant(SNAME("h_separation")));
	Vector2 words = _text_size();
	HorizontalAlignment side = side_in_layout(icon_alignment, is_layout_rtl());

	if (icon.is_valid()) {
		bool beside = side != HORIZONTAL_ALIGNMENT_CENTER;
		bool above = !beside && vertical_icon_alignment != VERTICAL_ALIGNMENT_CENTER;
		Vector2 free = room.size;
		if (beside && !text.is_empty() && !clip_text)
			free.x -= words.x + gap;
		if (above)
			free.y -= words.y;
		Vector2 size = _icon_size(icon->get_size(), free);
		Rect2 place(room.position + ((room.size - size) / 2).floor(), size);
		if (side == HORIZONTAL_ALIGNMENT_LEFT)
			place.position.x = room.position.x;
		else if (side == HORIZONTAL_ALIGNMENT_RIGHT)
			place.position.x = room.get_end().x - size.x;
		if (vertical_icon_alignment == VERTICAL_ALIGNMENT_TOP)
			place.position.y = room.position.y;
		else if (vertical_icon_alignment == VERTICAL_ALIGNMENT_BOTTOM)
			place.position.y = room.get_end().y - size.y;
		if (size.x > 0)
			draw_texture_rect(icon, place, false, get_theme_color(state.icon_color));

		float taken = size.x > 0 ? size.x + (text.is_empty() ? 0 : gap) : 0; // the text gets the rest
		if (side == HORIZONTAL_ALIGNMENT_LEFT)
			room.position.x += taken;
		if (beside)
			room.size.x -= taken;
		if (above) {
			room.size.y -= size.y;
			room.position.y += vertical_icon_alignment == VERTICAL_ALIGNMENT_TOP ? size.y : 0;
		}
	}
	if (text.is_empty())
		return;

	const FontStack &fonts = get_theme_font(SNAME("font"))->_stack();
	int32_t font_size = get_theme_font_size(SNAME("font_size"));
	float y = room.position.y + std::floor((room.size.y - words.y) / 2) + fonts.ascent(font_size);
	auto outline = float(get_theme_constant(SNAME("outline_size")));
	Color color = get_theme_color(state.font_color), around = get_theme_color(SNAME("font_outline_color"));
	if (mode == DRAW_NORMAL && has_focus())
		color = get_theme_color(SNAME("font_focus_color"));
	HorizontalAlignment alignment = side_in_layout(text_alignment, is_layout_rtl());
	Drawing &d = *_draws(__func__);
	for (Line line : _lines()) {
		if ((clip_text || overrun_behavior != TextServer::OVERRUN_NO_TRIMMING) && line->width > room.size.x) {
			String shown = atr(text);
			bool ellipsis = overrun_behavior >= TextServer::OVERRUN_TRIM_ELLIPSIS;
			line = shape_trimmed(fonts, font_size, shown.view().substr(size_t(line->first), size_t(line->last - line->first)), BaseDirection::BY_TEXT, std::max(0.0f, room.size.x), ellipsis);
		}
		float x = room.position.x + text_start(alignment, room.size.x - line->width);
		if (outline > 0)
			d.text(line, Vector2(x, y), font_size, around, outline);
		d.text(line, Vector2(x, y), font_size, color);
		y += fonts.line_height(font_size);
	}
}

} // namespace godot
