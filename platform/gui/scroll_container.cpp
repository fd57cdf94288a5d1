#include <godot_cpp/classes/scroll_container.hpp>

#include "gui/names.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/h_scroll_bar.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/classes/v_scroll_bar.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

ENGINE_CLASS_IMPL(ScrollContainer)

namespace {

constexpr float kSlowing = 1000; // how fast a thrown list slows down, in units a second each second
constexpr double kWheelPart = 1.0 / 8; // of the view, per notch

} // namespace

ScrollContainer::ScrollContainer() {
	h_bar = memnew(HScrollBar);
	v_bar = memnew(VScrollBar);
	const std::pair<ScrollBar *, const char *> bars[] = { { h_bar, "_h_scroll" }, { v_bar, "_v_scroll" } };
	for (auto [bar, name] : bars) {
		bar->set_name(name);
		bar->hide();
		add_child(bar, false, INTERNAL_MODE_BACK);
		bar->connect(SNAME("value_changed"), callable_mp(this, &ScrollContainer::_scrolled));
	}
	set_clip_contents(true);
	deadzone = ProjectSettings::get_singleton()->get_setting("gui/common/default_scroll_deadzone", 0);
}

void ScrollContainer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_h_scroll", "value"), &ScrollContainer::set_h_scroll);
	ClassDB::bind_method(D_METHOD("get_h_scroll"), &ScrollContainer::get_h_scroll);
	ClassDB::bind_method(D_METHOD("set_v_scroll", "value"), &ScrollContainer::set_v_scroll);
	ClassDB::bind_method(D_METHOD("get_v_scroll"), &ScrollContainer::get_v_scroll);
	ClassDB::bind_method(D_METHOD("ensure_control_visible", "control"), &ScrollContainer::ensure_control_visible);
	ADD_PROPERTY(PropertyInfo(Variant::INT, "scroll_horizontal", PROPERTY_HINT_NONE, "", PROPERTY_USAGE_EDITOR), "set_h_scroll", "get_h_scroll");
	ADD_PROPERTY(PropertyInfo(Variant::INT, "scroll_vertical", PROPERTY_HINT_NONE, "", PROPERTY_USAGE_EDITOR), "set_v_scroll", "get_v_scroll");
	BIND_VALUE(ScrollContainer, INT, horizontal_scroll_mode, set_horizontal_scroll_mode, get_horizontal_scroll_mode);
	BIND_VALUE(ScrollContainer, INT, vertical_scroll_mode, set_vertical_scroll_mode, get_vertical_scroll_mode);
	ADD_SIGNAL(MethodInfo("scroll_started"));
	ADD_SIGNAL(MethodInfo("scroll_ended"));
}

void ScrollContainer::_notification(int what) {
	switch (what) {
		case NOTIFICATION_DRAW:
			draw_style_box(get_theme_stylebox(SNAME("panel")), Rect2(Vector2(), get_size()));
			break;
		case NOTIFICATION_EXIT_TREE: // no gliding on when it comes back
			if (drag == Drag::SCROLLING)
				drag = Drag::GLIDING;
			_end_drag();
			break;
		default:
			break;
	}
}

void ScrollContainer::set_horizontal_scroll_mode(ScrollMode mode) {
	modes[0] = mode;
	update_minimum_size();
	queue_sort();
}

void ScrollContainer::set_vertical_scroll_mode(ScrollMode mode) {
	modes[1] = mode;
	update_minimum_size();
	queue_sort();
}

// The first child that isn't a bar.
Control *ScrollContainer::_content() const {
	for (Node *node : _get_children()) {
		Control *child = node == h_bar || node == v_bar ? nullptr : _placed(node);
		if (child)
			return child;
	}
	return nullptr;
}

bool ScrollContainer::_shows_bar(int axis, float content, float view) const {
	return modes[axis] == SCROLL_MODE_SHOW_ALWAYS || (modes[axis] == SCROLL_MODE_AUTO && content > view);
}

Vector2 ScrollContainer::_get_minimum_size() const {
	Control *content = _content();
	Vector2 least = content ? content->get_combined_minimum_size() : Vector2();
	Vector2 size = get_size(), bars(v_bar->get_combined_minimum_size().x, h_bar->get_combined_minimum_size().y);
	Vector2 wanted;
	for (int axis = 0; axis < 2; axis++) {
		if (modes[axis] == SCROLL_MODE_DISABLED)
			wanted[axis] = least[axis] + (_shows_bar(1 - axis, least[1 - axis], size[1 - axis]) ? bars[axis] : 0);
	}
	return wanted + get_theme_stylebox(SNAME("panel"))->get_minimum_size();
}

void ScrollContainer::_sort() {
	Ref<StyleBox> panel = get_theme_stylebox(SNAME("panel"));
	Rect2 view(panel->get_offset(), get_size() - panel->get_minimum_size());
	Control *content = _content();
	Vector2 least = content ? content->get_combined_minimum_size() : Vector2();
	Vector2 bars(v_bar->get_combined_minimum_size().x, h_bar->get_combined_minimum_size().y);

	// a bar takes room, which may bring up the other one
	bool shows_h = _shows_bar(0, least.x, view.size.x), shows_v = _shows_bar(1, least.y, view.size.y - (shows_h ? bars.y : 0));
	shows_h = shows_h || _shows_bar(0, least.x, view.size.x - (shows_v ? bars.x : 0));
	Vector2 inside = view.size - Vector2(shows_v ? bars.x : 0, shows_h ? bars.y : 0);

	ScrollBar *both[] = { h_bar, v_bar };
	const bool shows[] = { shows_h, shows_v };
	for (int axis = 0; axis < 2; axis++) {
		both[axis]->set_visible(shows[axis]);
		both[axis]->set_max(std::max(least[axis], inside[axis]));
		both[axis]->set_page(inside[axis]);
	}
	float bar_x = is_layout_rtl() ? view.position.x : view.position.x + inside.x;
	v_bar->_set_rect(Rect2(bar_x, view.position.y, bars.x, inside.y));
	h_bar->_set_rect(Rect2(view.position.x, view.position.y + inside.y, inside.x, bars.y));
	if (!content)
		return;
	Vector2 size = least;
	if (content->get_h_size_flags() & SIZE_EXPAND)
		size.x = std::max(size.x, inside.x);
	if (content->get_v_size_flags() & SIZE_EXPAND)
		size.y = std::max(size.y, inside.y);
	Vector2 place = view.position - _offset();
	if (is_layout_rtl() && shows_v)
		place.x += bars.x;
	fit_child_in_rect(content, Rect2(place.floor(), size));
	if (get_combined_minimum_size() != _get_minimum_size().max(get_custom_minimum_size())) // a bar came or went
		update_minimum_size();
}

// Scrolling

void ScrollContainer::set_h_scroll(int32_t value) {
	h_bar->set_value(value);
}

int32_t ScrollContainer::get_h_scroll() const {
	return int32_t(h_bar->get_value());
}

void ScrollContainer::set_v_scroll(int32_t value) {
	v_bar->set_value(value);
}

int32_t ScrollContainer::get_v_scroll() const {
	return int32_t(v_bar->get_value());
}

Vector2 ScrollContainer::_offset() const {
	return Vector2(float(h_bar->get_value()), float(v_bar->get_value()));
}

void ScrollContainer::_scroll_to(const Vector2 &offset) {
	if (modes[0] != SCROLL_MODE_DISABLED)
		h_bar->set_value(offset.x);
	if (modes[1] != SCROLL_MODE_DISABLED)
		v_bar->set_value(offset.y);
}

void ScrollContainer::ensure_control_visible(Control *control) {
	ERR_FAIL_NULL(control);
	ERR_FAIL_COND_MSG(!is_ancestor_of(control), "Must be an ancestor of the control.");
	Rect2 view = get_global_rect(), wanted = control->get_global_rect();
	Vector2 bars(v_bar->is_visible() ? v_bar->get_size().x : 0, h_bar->is_visible() ? h_bar->get_size().y : 0);
	Vector2 end = view.get_end() - bars, by;
	for (int axis = 0; axis < 2; axis++) {
		if (wanted.position[axis] < view.position[axis] || wanted.size[axis] > end[axis] - view.position[axis])
			by[axis] = wanted.position[axis] - view.position[axis];
		else if (wanted.get_end()[axis] > end[axis])
			by[axis] = wanted.get_end()[axis] - end[axis];
	}
	_scroll_to(_offset() + by);
}

void ScrollContainer::_handle_input(const Ref<InputEvent> &event) {
	if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr())) {
		if (button->_is_wheel()) {
			if (button->is_pressed())
				_wheel(*button);
		} else if (button->get_button_index() == MOUSE_BUTTON_LEFT) {
			if (!button->is_pressed()) {
				_end_drag();
			} else if (Input::get_singleton()->is_emulating_touch_from_mouse() || event->get_device() == InputEvent::DEVICE_ID_EMULATION) {
				_end_drag();
				drag = Drag::PRESSED;
				drag_way = Vector2();
				drag_start = seen_offset = _offset();
				_set_engine_process(true);
			}
		}
	} else if (auto *motion = Object::cast_to<InputEventMouseMotion>(event.ptr())) {
		if (drag != Drag::PRESSED && drag != Drag::SCROLLING)
			return;
		if (motion->get_button_mask() & MOUSE_BUTTON_MASK_LEFT)
			_drag(motion->get_relative());
		else
			_end_drag(); // released over a row that is gone
	}
}

void ScrollContainer::_wheel(const InputEventMouseButton &wheel) {
	MouseButton way = wheel.get_button_index();
	bool sideways = way == MOUSE_BUTTON_WHEEL_LEFT || way == MOUSE_BUTTON_WHEEL_RIGHT || wheel.is_shift_pressed();
	bool back = way == MOUSE_BUTTON_WHEEL_UP || way == MOUSE_BUTTON_WHEEL_LEFT;
	if (!sideways && modes[1] == SCROLL_MODE_DISABLED)
		sideways = true; // a list that only scrolls sideways takes any wheel
	if (modes[sideways ? 0 : 1] == SCROLL_MODE_DISABLED)
		return;
	ScrollBar *bar = sideways ? static_cast<ScrollBar *>(h_bar) : v_bar;
	double before = bar->get_value();
	bar->set_value(before + bar->get_page() * kWheelPart * wheel.get_factor() * (back ? -1 : 1));
	if (bar->get_value() != before)
		accept_event(); // at its end it lets the list around it scroll
}

void ScrollContainer::_drag(const Vector2 &relative) {
	drag_way += relative;
	if (drag == Drag::PRESSED) {
		auto still = float(deadzone);
		bool begins = (modes[0] != SCROLL_MODE_DISABLED && std::abs(drag_way.x) > still) || (modes[1] != SCROLL_MODE_DISABLED && std::abs(drag_way.y) > still);
		if (!begins)
			return;
		drag = Drag::SCROLLING;
		drag_way = relative; // or the list would leap by the slack, and glide on with that speed
		propagate_notification(NOTIFICATION_SCROLL_BEGIN); // cancels the press that it began with
		emit_signal(SNAME("scroll_started"));
	}
	_scroll_to(drag_start - drag_way);
}

void ScrollContainer::_end_drag() {
	if (drag == Drag::SCROLLING) {
		drag = Drag::GLIDING;
		return;
	}
	if (drag == Drag::GLIDING) {
		propagate_notification(NOTIFICATION_SCROLL_END);
		emit_signal(SNAME("scroll_ended"));
	}
	drag = Drag::NONE;
	speed = Vector2();
	_set_engine_process(false);
}

void ScrollContainer::_engine_process(double delta) {
	if (delta <= 0)
		return;
	if (drag != Drag::GLIDING) {
		speed = (_offset() - seen_offset) / float(delta);
		seen_offset = _offset();
		return;
	}
	Vector2 before = _offset();
	_scroll_to(before + speed * float(delta));
	for (int axis = 0; axis < 2; axis++) {
		float slower = std::max(0.0f, std::abs(speed[axis]) - kSlowing * float(delta));
		speed[axis] = _offset()[axis] == before[axis] ? 0 : SIGN(speed[axis]) * slower;
	}
	if (speed == Vector2())
		_end_drag();
}

} // namespace godot
