#include "gui/drawing.h"
#include "gui/names.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/h_scroll_bar.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/classes/v_scroll_bar.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Range)
ENGINE_CLASS_IMPL(Slider)
ENGINE_CLASS_IMPL(HSlider)
ENGINE_CLASS_IMPL(ScrollBar)
ENGINE_CLASS_IMPL(HScrollBar)
ENGINE_CLASS_IMPL(VScrollBar)

// Range

void Range::_bind_methods() {
	BIND_VALUE(Range, FLOAT, min_value, set_min, get_min);
	BIND_VALUE(Range, FLOAT, max_value, set_max, get_max);
	BIND_VALUE(Range, FLOAT, step, set_step, get_step);
	BIND_VALUE(Range, FLOAT, page, set_page, get_page);
	BIND_VALUE(Range, FLOAT, value, set_value, get_value);
	ADD_SIGNAL(MethodInfo("value_changed", PropertyInfo(Variant::FLOAT, "value")));
	ADD_SIGNAL(MethodInfo("changed"));
}

void Range::_notification(int what) {
	switch (what) {
		case NOTIFICATION_MOUSE_ENTER:
		case NOTIFICATION_MOUSE_EXIT:
			hovered = what == NOTIFICATION_MOUSE_ENTER;
			queue_redraw();
			break;
		case NOTIFICATION_VISIBILITY_CHANGED: // it won't see the release
		case NOTIFICATION_EXIT_TREE:
			grabbed = false;
			break;
		default:
			break;
	}
}

double Range::_fit(double to) const {
	if (!std::isfinite(to))
		return value;
	if (step > 0)
		to = std::round((to - minimum) / step) * step + minimum;
	return std::max(std::min(to, maximum - page), minimum);
}

void Range::set_value(double to) {
	double before = value;
	value = _fit(to);
	if (value == before)
		return;
	queue_redraw();
	_value_changed(value);
	emit_signal(SNAME("value_changed"), value);
}

void Range::_range_changed() {
	set_value(value);
	queue_redraw();
	emit_signal(SNAME("changed"));
}

void Range::set_min(double to) {
	if (minimum == to)
		return;
	minimum = to;
	maximum = std::max(maximum, minimum);
	_range_changed();
}

void Range::set_max(double to) {
	to = std::max(to, minimum);
	if (maximum == to)
		return;
	maximum = to;
	_range_changed();
}

void Range::set_step(double to) {
	if (step == to)
		return;
	step = to;
	_range_changed();
}

void Range::set_page(double to) {
	to = CLAMP(to, 0.0, maximum - minimum);
	if (page == to)
		return;
	page = to;
	_range_changed();
}

double Range::get_as_ratio() const {
	return maximum > minimum ? CLAMP((value - minimum) / (maximum - minimum), 0.0, 1.0) : 0;
}

// Slider

Slider::Slider(Orientation orientation) : orientation(orientation) {
	set_focus_mode(FOCUS_ALL);
	if (orientation == HORIZONTAL)
		set_v_size_flags(SIZE_SHRINK_BEGIN);
	else
		set_h_size_flags(SIZE_SHRINK_BEGIN);
}

void Slider::_bind_methods() {
	BIND_VALUE(Slider, BOOL, editable, set_editable, is_editable);
	ADD_SIGNAL(MethodInfo("drag_started"));
	ADD_SIGNAL(MethodInfo("drag_ended", PropertyInfo(Variant::BOOL, "value_changed")));
}

void Slider::set_editable(bool to) {
	editable = to;
	grabbed = false;
	queue_redraw();
}

void Slider::_notification(int what) {
	if (what != NOTIFICATION_DRAW)
		return;
	bool lit = editable && (hovered || grabbed);
	Ref<StyleBox> track = get_theme_stylebox(SNAME("slider"));
	Ref<StyleBox> area = get_theme_stylebox(lit ? SNAME("grabber_area_highlight") : SNAME("grabber_area"));
	Ref<Texture2D> grabber = get_theme_icon(!editable ? SNAME("grabber_disabled") : lit ? SNAME("grabber_highlight") : SNAME("grabber"));
	int along = orientation == HORIZONTAL ? 0 : 1, across = 1 - along;
	Vector2 size = get_size(), knob = grabber.is_valid() ? grabber->get_size() : Vector2();
	float way = size[along] - knob[along];
	float ratio = along == 0 ? float(get_as_ratio()) : 1 - float(get_as_ratio());
	if (along == 0 && is_layout_rtl())
		ratio = 1 - ratio;

	Rect2 bar(Vector2(), size);
	bar.size[across] = track->get_minimum_size()[across];
	bar.position[across] = std::round((size[across] - bar.size[across]) / 2);
	draw_style_box(track, bar);
	float middle = way * ratio + knob[along] / 2;
	bool from_end = (along == 0) == is_layout_rtl();
	bar.position[along] = from_end ? middle : 0;
	bar.size[along] = from_end ? size[along] - middle : middle;
	draw_style_box(area, bar);
	if (grabber.is_valid()) {
		Vector2 place;
		place[along] = way * ratio;
		place[across] = (size[across] - knob[across]) / 2;
		draw_texture(grabber, place.round());
	}
}

Vector2 Slider::_get_minimum_size() const {
	Vector2 track = get_theme_stylebox(SNAME("slider"))->get_minimum_size();
	Ref<Texture2D> grabber = get_theme_icon(SNAME("grabber"));
	return grabber.is_valid() ? track.max(grabber->get_size()) : track;
}

// The middle of the grabber goes under the pointer.
void Slider::_follow(const Vector2 &pointer) {
	Ref<Texture2D> grabber = get_theme_icon(SNAME("grabber"));
	Vector2 knob = grabber.is_valid() ? grabber->get_size() : Vector2();
	int along = orientation == HORIZONTAL ? 0 : 1;
	float way = get_size()[along] - knob[along];
	if (way <= 0)
		return;
	double ratio = CLAMP((pointer[along] - knob[along] / 2) / way, 0.0f, 1.0f);
	bool from_end = (along == 0) == is_layout_rtl();
	set_as_ratio(from_end ? 1 - ratio : ratio);
}

void Slider::_handle_input(const Ref<InputEvent> &event) {
	if (!editable)
		return;
	if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr())) {
		if (button->get_button_index() == MOUSE_BUTTON_LEFT && button->is_pressed()) {
			grabbed = true;
			value_before = get_value();
			emit_signal(SNAME("drag_started"));
			_follow(button->get_position());
			queue_redraw();
		} else if (button->get_button_index() == MOUSE_BUTTON_LEFT && grabbed) {
			grabbed = false;
			queue_redraw();
			emit_signal(SNAME("drag_ended"), get_value() != value_before);
		} else if (button->is_pressed() && has_focus() && button->_is_wheel()) { // in a list the wheel scrolls
			bool up = button->get_button_index() == MOUSE_BUTTON_WHEEL_UP || button->get_button_index() == MOUSE_BUTTON_WHEEL_RIGHT;
			set_value(get_value() + (up ? step : -step));
			accept_event();
		}
	} else if (auto *motion = Object::cast_to<InputEventMouseMotion>(event.ptr())) {
		if (grabbed)
			_follow(motion->get_position());
	}
}

// Scroll bar

ScrollBar::ScrollBar(Orientation orientation) : orientation(orientation) {
	step = 0;
}

void ScrollBar::_bind_methods() {
	ADD_SIGNAL(MethodInfo("scrolling"));
}

float ScrollBar::_track() const {
	return get_size()[orientation == HORIZONTAL ? 0 : 1] - _grabber().size[orientation == HORIZONTAL ? 0 : 1];
}

Rect2 ScrollBar::_grabber() const {
	constexpr float kShortest = 24;
	int along = orientation == HORIZONTAL ? 0 : 1;
	Rect2 rect(Vector2(), get_size());
	double range = get_max() - get_min();
	float length = rect.size[along];
	rect.size[along] = range > 0 ? CLAMP(float(get_page() / range) * length, std::min(kShortest, length), length) : length;
	double free = range - get_page();
	rect.position[along] = free > 0 ? float((get_value() - get_min()) / free) * (length - rect.size[along]) : 0;
	return rect;
}

void ScrollBar::_notification(int what) {
	if (what != NOTIFICATION_DRAW)
		return;
	draw_style_box(get_theme_stylebox(SNAME("scroll")), Rect2(Vector2(), get_size()));
	draw_style_box(get_theme_stylebox(grabbed ? SNAME("grabber_pressed") : hovered ? SNAME("grabber_highlight") : SNAME("grabber")), _grabber());
}

Vector2 ScrollBar::_get_minimum_size() const {
	return get_theme_stylebox(SNAME("scroll"))->get_minimum_size();
}

void ScrollBar::_handle_input(const Ref<InputEvent> &event) {
	int along = orientation == HORIZONTAL ? 0 : 1;
	if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr())) {
		if (button->get_button_index() != MOUSE_BUTTON_LEFT)
			return;
		grabbed = false;
		queue_redraw();
		if (!button->is_pressed())
			return;
		Rect2 grabber = _grabber();
		float at = button->get_position()[along];
		if (at < grabber.position[along]) {
			set_value(get_value() - get_page());
		} else if (at > grabber.get_end()[along]) {
			set_value(get_value() + get_page());
		} else {
			grabbed = true;
			grabbed_at = at;
			value_before = get_value();
		}
	} else if (auto *motion = Object::cast_to<InputEventMouseMotion>(event.ptr())) {
		float track = _track();
		if (!grabbed || track <= 0)
			return;
		set_value(value_before + (motion->get_position()[along] - grabbed_at) / track * (get_max() - get_min() - get_page()));
		emit_signal(SNAME("scrolling"));
	}
}

} // namespace godot
