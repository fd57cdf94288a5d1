#include <godot_cpp/classes/label.hpp>

#include "gui/drawing.h"
#include "gui/names.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/rich_text_label.hpp>
#include <godot_cpp/classes/style_box.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Label)
ENGINE_CLASS_IMPL(RichTextLabel)

Label::Label() : Label(String()) {}

Label::Label(const String &text) : text(text) {
	set_mouse_filter(MOUSE_FILTER_IGNORE);
	set_v_size_flags(SIZE_SHRINK_CENTER);
}

Label::~Label() = default;

void Label::_bind_methods() {
	BIND_VALUE(Label, STRING, text, set_text, get_text);
	BIND_VALUE(Label, INT, horizontal_alignment, set_horizontal_alignment, get_horizontal_alignment);
	BIND_VALUE(Label, INT, vertical_alignment, set_vertical_alignment, get_vertical_alignment);
	BIND_VALUE(Label, INT, autowrap_mode, set_autowrap_mode, get_autowrap_mode);
	BIND_VALUE(Label, BOOL, clip_text, set_clip_text, is_clipping_text);
	BIND_VALUE(Label, INT, text_overrun_behavior, set_text_overrun_behavior, get_text_overrun_behavior);
	BIND_VALUE(Label, BOOL, uppercase, set_uppercase, is_uppercase);
	BIND_VALUE(Label, INT, max_lines_visible, set_max_lines_visible, get_max_lines_visible);
	BIND_VALUE(Label, INT, text_direction, set_text_direction, get_text_direction);
}

void Label::_notification(int what) {
	switch (what) {
		case NOTIFICATION_DRAW:
			_draw_text();
			break;
		case NOTIFICATION_RESIZED:
			if (autowrap_mode != TextServer::AUTOWRAP_OFF && _wrap_width() != lines_width)
				_reshape();
			break;
		default:
			break;
	}
}

void Label::_reshape() {
	lines.clear();
	update_minimum_size();
	queue_redraw();
}

template <class T>
static bool change(T &value, const T &to) {
	if (value == to)
		return false;
	value = to;
	return true;
}

void Label::set_text(const String &to) {
	if (change(text, to))
		_reshape();
}

void Label::set_horizontal_alignment(HorizontalAlignment to) {
	if (change(horizontal_alignment, to))
		queue_redraw();
}

void Label::set_vertical_alignment(VerticalAlignment to) {
	if (change(vertical_alignment, to))
		queue_redraw();
}

void Label::set_autowrap_mode(TextServer::AutowrapMode to) {
	if (change(autowrap_mode, to))
		_reshape();
}

void Label::set_text_overrun_behavior(TextServer::OverrunBehavior to) {
	if (change(overrun_behavior, to))
		_reshape();
}

void Label::set_text_direction(TextDirection to) {
	if (change(text_direction, to))
		_reshape();
}

void Label::set_clip_text(bool to) {
	if (change(clip_text, to))
		_reshape();
}

void Label::set_uppercase(bool to) {
	if (change(uppercase, to))
		_reshape();
}

void Label::set_max_lines_visible(int32_t to) {
	if (change(max_lines, to))
		_reshape();
}

// Right even before the label is laid out: a toast is as high as its text in the very call that adds it.
float Label::_wrap_width() const {
	float width = std::max(get_size().x, get_custom_minimum_size().x);
	return width > 0 ? std::max(1.0f, width - get_theme_stylebox(SNAME("normal"))->get_minimum_size().x) : 0;
}

const std::vector<Line> &Label::_lines() const {
	bool wraps = autowrap_mode != TextServer::AUTOWRAP_OFF;
	float width = wraps ? _wrap_width() : 0;
	if (!lines.empty() && (!wraps || width == lines_width))
		return lines;
	lines_width = width;
	String shown = atr(text);
	if (uppercase)
		shown = shown.to_upper();
	constexpr LineBreaks kBreaks[] = { LineBreaks::NONE, LineBreaks::ANYWHERE, LineBreaks::WORDS, LineBreaks::WORDS_OR_ANYWHERE };
	BaseDirection direction = text_direction == TEXT_DIRECTION_INHERITED ? (is_layout_rtl() ? BaseDirection::RIGHT_TO_LEFT : BaseDirection::LEFT_TO_RIGHT) : BaseDirection(text_direction);
	Ref<Font> font = get_theme_font(SNAME("font"));
	LineBreaks breaks = wraps && width > 0 ? kBreaks[autowrap_mode] : LineBreaks::NONE;
	lines = shape_lines(font->_stack(), get_theme_font_size(SNAME("font_size")), shown.view(), direction, breaks, width);
	return lines;
}

int32_t Label::get_line_count() const {
	return int32_t(_lines().size());
}

int32_t Label::get_visible_line_count() const {
	return max_lines >= 0 ? std::min(max_lines, get_line_count()) : get_line_count();
}

int32_t Label::get_line_height(int32_t line) const {
	return int32_t(get_theme_font(SNAME("font"))->get_height(get_theme_font_size(SNAME("font_size"))));
}

Vector2 Label::_get_minimum_size() const {
	Vector2 least;
	bool any_width = autowrap_mode != TextServer::AUTOWRAP_OFF || clip_text || overrun_behavior != TextServer::OVERRUN_NO_TRIMMING;
	for (const Line &line : _lines())
		least.x = any_width ? 1 : std::max(least.x, std::ceil(line->width));
	auto count = float(get_visible_line_count());
	least.y = count * float(get_line_height()) + std::max(0.0f, count - 1) * float(get_theme_constant(SNAME("line_spacing")));
	return least + get_theme_stylebox(SNAME("normal"))->get_minimum_size();
}

void Label::_draw_text() {
	Ref<StyleBox> style = get_theme_stylebox(SNAME("normal"));
	draw_style_box(style, Rect2(Vector2(), get_size()));

	Ref<Font> font = get_theme_font(SNAME("font"));
	int32_t font_size = get_theme_font_size(SNAME("font_size"));
	const FontStack &fonts = font->_stack();
	Rect2 room(style->get_offset(), get_size() - style->get_minimum_size());
	float step = fonts.line_height(font_size) + float(get_theme_constant(SNAME("line_spacing")));
	const std::vector<Line> &all = _lines();
	auto count = size_t(get_visible_line_count());

	float height = step * float(count) - float(get_theme_constant(SNAME("line_spacing")));
	float y = room.position.y;
	if (vertical_alignment == VERTICAL_ALIGNMENT_CENTER)
		y += std::floor((room.size.y - height) / 2);
	else if (vertical_alignment == VERTICAL_ALIGNMENT_BOTTOM)
		y += room.size.y - height;

	HorizontalAlignment alignment = side_in_layout(horizontal_alignment, is_layout_rtl());
	std::vector<std::pair<Line, Vector2>> placed;
	for (size_t i = 0; i < count && i < all.size(); i++, y += step) {
		Line line = all[i];
		bool cuts = clip_text || overrun_behavior != TextServer::OVERRUN_NO_TRIMMING;
		if (cuts && autowrap_mode == TextServer::AUTOWRAP_OFF && line->width > room.size.x) {
			String shown = uppercase ? atr(text).to_upper() : atr(text);
			bool ellipsis = overrun_behavior >= TextServer::OVERRUN_TRIM_ELLIPSIS;
			BaseDirection direction = line->right_to_left ? BaseDirection::RIGHT_TO_LEFT : BaseDirection::LEFT_TO_RIGHT;
			line = shape_trimmed(fonts, font_size, shown.view().substr(size_t(line->first), size_t(line->last - line->first)), direction, room.size.x, ellipsis);
		}
		float x = room.position.x + text_start(alignment, room.size.x - line->width);
		placed.emplace_back(line, Vector2(x, y + fonts.ascent(font_size)));
	}

	Drawing &d = *_draws(__func__);
	Color shadow = get_theme_color(SNAME("font_shadow_color")), around = get_theme_color(SNAME("font_outline_color"));
	auto outline = float(get_theme_constant(SNAME("outline_size"))), shadow_outline = float(get_theme_constant(SNAME("shadow_outline_size")));
	Vector2 aside(float(get_theme_constant(SNAME("shadow_offset_x"))), float(get_theme_constant(SNAME("shadow_offset_y"))));
	for (auto &[line, place] : placed)
		d.text(line, place + aside, font_size, shadow, shadow_outline);
	if (outline > 0) {
		for (auto &[line, place] : placed)
			d.text(line, place, font_size, around, outline);
	}
	Color color = get_theme_color(SNAME("font_color"));
	for (auto &[line, place] : placed)
		d.text(line, place, font_size, color);
}

} // namespace godot
