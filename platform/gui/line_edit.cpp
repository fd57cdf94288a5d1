#include <godot_cpp/classes/line_edit.hpp>

#include "gui/drawing.h"
#include "gui/names.h"
#include "gui/window_input.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <utility>

namespace godot {

ENGINE_CLASS_IMPL(LineEdit)

LineEdit::LineEdit() {
	set_focus_mode(FOCUS_ALL);
}

LineEdit::~LineEdit() = default;

void LineEdit::_bind_methods() {
	ClassDB::bind_method(D_METHOD("clear"), &LineEdit::clear);
	ClassDB::bind_method(D_METHOD("select_all"), &LineEdit::select_all);
	ClassDB::bind_method(D_METHOD("edit"), &LineEdit::edit);
	ClassDB::bind_method(D_METHOD("unedit"), &LineEdit::unedit);
	ClassDB::bind_method(D_METHOD("is_editing"), &LineEdit::is_editing);
	BIND_VALUE(LineEdit, STRING, text, set_text, get_text);
	BIND_VALUE(LineEdit, STRING, placeholder_text, set_placeholder, get_placeholder);
	BIND_VALUE(LineEdit, INT, alignment, set_horizontal_alignment, get_horizontal_alignment);
	BIND_VALUE(LineEdit, INT, max_length, set_max_length, get_max_length);
	BIND_VALUE(LineEdit, BOOL, editable, set_editable, is_editable);
	BIND_VALUE(LineEdit, BOOL, secret, set_secret, is_secret);
	BIND_VALUE(LineEdit, INT, virtual_keyboard_type, set_virtual_keyboard_type, get_virtual_keyboard_type);
	BIND_VALUE(LineEdit, INT, text_direction, set_text_direction, get_text_direction);
	ADD_SIGNAL(MethodInfo("text_changed", PropertyInfo(Variant::STRING, "new_text")));
	ADD_SIGNAL(MethodInfo("text_change_rejected", PropertyInfo(Variant::STRING, "rejected_substring")));
	ADD_SIGNAL(MethodInfo("text_submitted", PropertyInfo(Variant::STRING, "new_text")));
	ADD_SIGNAL(MethodInfo("editing_toggled", PropertyInfo(Variant::BOOL, "toggled_on")));
}

void LineEdit::_notification(int what) {
	switch (what) {
		case NOTIFICATION_DRAW:
			_draw_field();
			break;
		case NOTIFICATION_FOCUS_EXIT:
			unedit();
			break;
		case NOTIFICATION_FOCUS_ENTER:
			edit();
			break;
		default:
			break;
	}
}

void LineEdit::_reshape() {
	line.reset();
	queue_redraw();
}

void LineEdit::edit() {
	if (!is_inside_tree())
		return;
	if (!has_focus())
		grab_focus(); // which comes back here
	else if (!editing)
		_switch_editing(true);
}

void LineEdit::unedit() {
	if (editing)
		_switch_editing(false);
}

void LineEdit::_switch_editing(bool on) {
	editing = on;
	take_text_for(on ? this : nullptr);
	composition = String();
	deselect();
	_reshape();
	emit_signal(SNAME("editing_toggled"), on);
}

// The text

void LineEdit::set_text(const String &to) {
	text = max_length > 0 ? to.left(max_length) : to;
	caret = int32_t(std::min<int64_t>(caret, text.length()));
	deselect();
	_reshape();
}

void LineEdit::set_placeholder(const String &to) {
	placeholder = to;
	_reshape();
}

void LineEdit::set_max_length(int32_t chars) {
	ERR_FAIL_COND(chars < 0);
	max_length = chars;
	set_text(text);
}

void LineEdit::set_horizontal_alignment(HorizontalAlignment to) {
	alignment = to;
	queue_redraw();
}

void LineEdit::set_text_direction(TextDirection to) {
	text_direction = to;
	_reshape();
}

void LineEdit::set_editable(bool enabled) {
	editable = enabled;
	queue_redraw();
}

void LineEdit::set_secret(bool enabled) {
	secret = enabled;
	_reshape();
}

void LineEdit::_edited() {
	_reshape();
	if (!std::exchange(tells_change, true))
		callable_mp(this, &LineEdit::_tell_change).call_deferred();
}

void LineEdit::_tell_change() {
	tells_change = false;
	emit_signal(SNAME("text_changed"), text);
}

void LineEdit::insert_text_at_caret(const String &added) {
	String fits = added;
	if (max_length > 0 && text.length() + added.length() > max_length) {
		auto room = std::max<int64_t>(0, max_length - text.length());
		fits = added.left(room);
		emit_signal(SNAME("text_change_rejected"), added.substr(room));
	}
	text = text.left(caret) + fits + text.substr(caret);
	caret += int32_t(fits.length());
	_reshape();
}

void LineEdit::delete_char_at_caret() {
	if (caret <= 0)
		return;
	text = text.left(caret - 1) + text.substr(caret);
	caret--;
	_reshape();
}

// Takes text from the keyboard or the clipboard, without control characters.
void LineEdit::_type(const String &typed) {
	if (!editable)
		return;
	String clean;
	for (int64_t i = 0; i < typed.length(); i++) {
		char32_t c = typed[i];
		if (c >= ' ' && c != 0x7F)
			clean += c;
		else if (c == '\n' || c == '\t')
			clean += char32_t(' ');
	}
	bool removed = _delete_selection();
	int64_t before = text.length();
	if (!clean.is_empty())
		insert_text_at_caret(clean);
	if (removed || text.length() != before)
		_edited();
}

void LineEdit::_show_composition(const String &typed) {
	composition = typed;
	_reshape();
}

// Caret and selection

void LineEdit::set_caret_column(int32_t position) {
	caret = int32_t(CLAMP<int64_t, int64_t, int64_t>(position, 0, text.length()));
	queue_redraw();
}

void LineEdit::select(int32_t from, int32_t to) {
	auto length = int32_t(text.length());
	selection_from = CLAMP(from, 0, length);
	selection_to = to < 0 ? length : CLAMP(to, 0, length);
	selection_anchor = selection_from;
	caret = selection_to;
	queue_redraw();
}

void LineEdit::deselect() {
	selection_from = selection_to = 0;
	selection_anchor = -1;
	queue_redraw();
}

String LineEdit::get_selected_text() {
	return has_selection() ? text.substr(selection_from, selection_to - selection_from) : String();
}

void LineEdit::_move_caret(int32_t to, bool selecting) {
	if (selecting && selection_anchor < 0)
		selection_anchor = caret;
	set_caret_column(to);
	if (!selecting) {
		deselect();
		return;
	}
	selection_from = std::min(selection_anchor, caret);
	selection_to = std::max(selection_anchor, caret);
}

bool LineEdit::_delete_selection() {
	if (!has_selection())
		return false;
	text = text.left(selection_from) + text.substr(selection_to);
	caret = selection_from;
	deselect();
	_reshape();
	return true;
}

// Input

void LineEdit::_handle_input(const Ref<InputEvent> &event) {
	if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr())) {
		if (button->get_button_index() != MOUSE_BUTTON_LEFT || !button->is_pressed())
			return;
		edit();
		_move_caret(_line().character_at(button->get_position().x - _text_left()), button->is_shift_pressed());
		selection_anchor = caret;
		if (button->is_double_click())
			select_all();
	} else if (auto *motion = Object::cast_to<InputEventMouseMotion>(event.ptr())) {
		if (motion->get_button_mask() & MOUSE_BUTTON_MASK_LEFT)
			_move_caret(_line().character_at(motion->get_position().x - _text_left()), true);
	} else if (_key(event)) {
		accept_event();
	}
}

bool LineEdit::_key(const Ref<InputEvent> &event) {
	auto *key = Object::cast_to<InputEventKey>(event.ptr());
	if (!key || !key->is_pressed())
		return false;
	bool enters = key->get_keycode() == KEY_ENTER || key->get_keycode() == KEY_KP_ENTER;
	if (!editing) {
		if (enters)
			edit();
		return enters;
	}
	if (enters) {
		emit_signal(SNAME("text_submitted"), text);
		unedit();
		return true;
	}
	auto length = int32_t(text.length());
	bool shift = key->is_shift_pressed();
	if (key->is_ctrl_pressed() && !key->is_alt_pressed()) { // both together type a letter on some keyboards
		DisplayServer *display = DisplayServer::get_singleton();
		switch (key->get_keycode()) {
			case KEY_A:
				select_all();
				return true;
			case KEY_C:
			case KEY_X:
				if (has_selection() && !secret)
					display->clipboard_set(get_selected_text());
				if (key->get_keycode() == KEY_X && editable && _delete_selection())
					_edited();
				return true;
			case KEY_V:
				_type(display->clipboard_get());
				return true;
			default:
				return false;
		}
	}
	switch (key->get_keycode()) {
		case KEY_LEFT:
		case KEY_RIGHT: {
			bool forward = (key->get_keycode() == KEY_RIGHT) != _line().right_to_left;
			_move_caret(caret + (forward ? 1 : -1), shift);
			return true;
		}
		case KEY_HOME:
			_move_caret(0, shift);
			return true;
		case KEY_END:
			_move_caret(length, shift);
			return true;
		case KEY_BACKSPACE:
		case KEY_DELETE:
			if (!editable)
				return true;
			if (!_delete_selection()) {
				if (key->get_keycode() == KEY_DELETE && caret < length)
					caret++;
				else if (key->get_keycode() == KEY_DELETE || caret == 0)
					return true;
				delete_char_at_caret();
			}
			_edited();
			return true;
		case KEY_ESCAPE:
			unedit();
			return true;
		default:
			break;
	}
	if (key->get_unicode() < ' ') // a letter's key: the letter follows as text, and nobody else gets the key
		return key->get_keycode() != KEY_NONE && key->get_keycode() < KEY_SPECIAL;
	_type(String::chr(key->get_unicode()));
	return true;
}

// Look

Vector2 LineEdit::_get_minimum_size() const {
	Ref<Font> font = get_theme_font(SNAME("font"));
	int32_t font_size = get_theme_font_size(SNAME("font_size"));
	float width = font->get_char_size('M', font_size).x * float(get_theme_constant(SNAME("minimum_character_width")));
	return Vector2(width, font->get_height(font_size)) + get_theme_stylebox(SNAME("normal"))->get_minimum_size();
}

// The text as shown: with what an input method is still composing, or as dots.
const ShapedLine &LineEdit::_line() const {
	if (line)
		return *line;
	String shown = text.left(caret) + composition + text.substr(caret);
	if (secret)
		shown = String(U"•").repeat(shown.length());
	else if (shown.is_empty())
		shown = atr(placeholder);
	BaseDirection direction = text_direction == TEXT_DIRECTION_INHERITED ? BaseDirection::BY_TEXT : BaseDirection(text_direction);
	line = shape_line(get_theme_font(SNAME("font"))->_stack(), get_theme_font_size(SNAME("font_size")), shown.view(), direction);
	return *line;
}

float LineEdit::_text_left() const {
	Ref<StyleBox> style = get_theme_stylebox(SNAME("normal"));
	float room = get_size().x - style->get_minimum_size().x, width = _line().width;
	float x = style->get_offset().x;
	if (width > room)
		return x - scrolled;
	return x + text_start(side_in_layout(alignment, is_layout_rtl()), room - width);
}

void LineEdit::_draw_field() {
	Rect2 all(Vector2(), get_size());
	Ref<StyleBox> style = get_theme_stylebox(SNAME("normal"));
	draw_style_box(editable ? style : get_theme_stylebox(SNAME("read_only")), all);
	if (has_focus())
		draw_style_box(get_theme_stylebox(SNAME("focus")), all);

	const ShapedLine &shaped = _line();
	bool is_empty = text.is_empty() && composition.is_empty();
	auto caret_at = int32_t(caret + composition.length());
	float room = get_size().x - style->get_minimum_size().x;
	float caret_x = is_empty ? (alignment == HORIZONTAL_ALIGNMENT_LEFT || shaped.width == 0 ? 0 : shaped.caret_x(0)) : shaped.caret_x(caret_at);
	auto caret_width = float(get_theme_constant(SNAME("caret_width")));
	scrolled = CLAMP(scrolled, std::max(0.0f, caret_x - room + caret_width), std::max(0.0f, std::min(caret_x, shaped.width - room + caret_width)));

	int32_t font_size = get_theme_font_size(SNAME("font_size"));
	const FontStack &fonts = get_theme_font(SNAME("font"))->_stack();
	float height = fonts.line_height(font_size);
	float top = style->get_offset().y + std::floor((get_size().y - style->get_minimum_size().y - height) / 2), left = _text_left();
	Drawing &d = *_draws(__func__);
	d.clip_from = d.parts.size(); // the text ends at the field's margins
	d.clip = Rect2(style->get_offset().x, 0, room, get_size().y);
	if (has_selection()) {
		Color color = get_theme_color(SNAME("selection_color"));
		for (const PlacedGlyph &glyph : shaped.glyphs) {
			if (glyph.first >= selection_from && glyph.first < selection_to)
				d.rect(Rect2(left + glyph.x, top, glyph.advance, height), color);
		}
	}
	Vector2 place(left, top + fonts.ascent(font_size));
	auto outline = float(get_theme_constant(SNAME("outline_size")));
	if (outline > 0 && !is_empty)
		d.text(line, place, font_size, get_theme_color(SNAME("font_outline_color")), outline);
	Color color = get_theme_color(is_empty ? SNAME("font_placeholder_color") : editable ? SNAME("font_color") : SNAME("font_uneditable_color"));
	d.text(line, place, font_size, color);
	if (editing && editable)
		d.rect(Rect2(left + caret_x, top, caret_width, height), get_theme_color(SNAME("caret_color")));
}

} // namespace godot
