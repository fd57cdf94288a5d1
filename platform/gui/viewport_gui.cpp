#include "gui/viewport_gui.h"

#include "gui/canvas.h"
#include "gui/names.h"
#include "gui/window_input.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

std::vector<ViewportGui *> &ViewportGui::all() {
	static auto &guis = *new std::vector<ViewportGui *>;
	return guis;
}

ViewportGui::ViewportGui(Viewport *viewport) : viewport(viewport) {
	all().push_back(this);
}

ViewportGui::~ViewportGui() {
	std::erase(all(), this);
}

void DropGui::operator()(ViewportGui *gui) const {
	delete gui;
}

// The viewport's side

ViewportGui &Viewport::_gui() const {
	if (!gui)
		gui.reset(new ViewportGui(const_cast<Viewport *>(this)));
	return *gui;
}

void Viewport::push_input(const Ref<InputEvent> &event, bool in_local_coords) {
	ERR_FAIL_COND(!is_inside_tree());
	ERR_FAIL_COND(event.is_null());
	float scale = in_local_coords ? 1 : 1 / _get_canvas_scale();
	_gui().handle(scale == 1 ? event : event->xformed_by(Transform2D(0, Vector2(scale, scale), 0, Vector2())));
}

Control *Viewport::gui_get_focus_owner() const {
	return gui ? Object::cast_to<Control>(ObjectDB::get_instance(gui->focus)) : nullptr;
}

void Viewport::gui_release_focus() {
	if (gui)
		gui->set_focus(nullptr);
}

Control *Viewport::gui_get_hovered_control() const {
	return gui && gui->has_mouse ? gui->control_at(gui->mouse) : nullptr;
}

Vector2 Viewport::get_mouse_position() const {
	return gui ? gui->mouse : Vector2();
}

// Which control is where

namespace {

Control *hit(CanvasItem *item, const Transform2D &above, const Vector2 &point) {
	if (!item->is_visible())
		return nullptr;
	Transform2D transform = above * item->get_transform();
	if (transform.determinant() == 0)
		return nullptr;
	Control *control = item->_is_control() ? static_cast<Control *>(item) : nullptr;
	bool inside = control && control->_has_point(transform.affine_inverse().xform(point));
	if (control && control->is_clipping_contents() && !inside)
		return nullptr;
	const std::vector<Node *> &children = item->_get_children();
	for (size_t i = children.size(); i-- > 0;) {
		if (!children[i]->_is_canvas_item() || static_cast<CanvasItem *>(children[i])->is_set_as_top_level())
			continue;
		if (Control *found = hit(static_cast<CanvasItem *>(children[i]), transform, point))
			return found;
	}
	return inside && control->_takes_pointer() ? control : nullptr;
}

} // namespace

Control *ViewportGui::control_at(const Vector2 &point) const {
	std::vector<canvas::Canvas> canvases = canvas::canvases_of(viewport);
	for (size_t c = canvases.size(); c-- > 0;) {
		Transform2D transform = canvases[c].layer ? canvases[c].layer->get_transform() : Transform2D();
		const std::vector<CanvasItem *> &top = *canvases[c].items;
		for (size_t i = top.size(); i-- > 0;) {
			if (Control *found = hit(top[i], transform, point))
				return found;
		}
	}
	return nullptr;
}

// One event

void ViewportGui::handle(const Ref<InputEvent> &event) {
	SceneTree *tree = viewport->get_tree();
	ObjectID alive(viewport->get_instance_id());
	viewport->_start_input();
	if (auto *pointer = Object::cast_to<InputEventMouse>(event.ptr())) {
		mouse = pointer->get_position();
		has_mouse = true;
		is_finger = event->get_device() == InputEvent::DEVICE_ID_EMULATION;
		mouse_still_since = Time::get_singleton()->get_ticks_msec();
	}
	auto is_open = [&] { return ObjectDB::get_instance(alive) && viewport->is_inside_tree() && !viewport->is_input_handled(); };

	tree->_call_input(SceneTree::INPUT, viewport, event);
	if (is_open())
		to_controls(event);
	if (is_open() && Object::cast_to<InputEventKey>(event.ptr()))
		tree->_call_input(SceneTree::UNHANDLED_KEY_INPUT, viewport, event);
	if (is_open())
		tree->_call_input(SceneTree::UNHANDLED_INPUT, viewport, event);
}

void ViewportGui::to_controls(const Ref<InputEvent> &event) {
	auto live = [](ObjectID id) { return static_cast<Control *>(ObjectDB::get_instance(id)); };

	if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr())) {
		if (button->_is_wheel()) {
			if (Control *under = pressed_buttons ? live(pressed) : control_at(mouse))
				send(under, event, true, true);
			move_hover();
			return;
		}
		int64_t bit = 1ll << std::max(0, button->get_button_index() - 1);
		if (button->is_pressed()) {
			move_hover();
			if (pressed_buttons == 0) {
				Control *under = control_at(mouse);
				pressed = under ? ObjectID(under->get_instance_id()) : ObjectID();
			}
			pressed_buttons |= bit;
			if (button->get_button_index() == MOUSE_BUTTON_LEFT)
				focus_by_click(live(pressed));
			if (Control *target = live(pressed))
				send(target, event, true, false);
			return;
		}
		Control *target = live(pressed);
		pressed_buttons &= ~bit;
		if (pressed_buttons == 0)
			pressed = ObjectID();
		if (target)
			send(target, event, true, false);
		move_hover();
	} else if (Object::cast_to<InputEventMouseMotion>(event.ptr())) {
		if (pressed_buttons == 0)
			move_hover();
		if (Control *target = pressed_buttons ? live(pressed) : control_at(mouse))
			send(target, event, true, false);
	} else if (auto *touch = Object::cast_to<InputEventScreenTouch>(event.ptr())) {
		Control *target = nullptr;
		if (touch->is_pressed()) {
			target = control_at(touch->get_position());
			fingers[touch->get_index()] = target ? ObjectID(target->get_instance_id()) : ObjectID();
		} else if (auto it = fingers.find(touch->get_index()); it != fingers.end()) {
			target = live(it->second);
			fingers.erase(it);
		}
		if (target)
			send(target, event, true, false);
	} else if (auto *drag = Object::cast_to<InputEventScreenDrag>(event.ptr())) {
		auto it = fingers.find(drag->get_index());
		if (Control *target = it != fingers.end() ? live(it->second) : nullptr)
			send(target, event, true, false);
	} else if (Control *target = live(focus)) {
		send(target, event, false, false);
	}
}

// Sends an event to the control, and on to those above it until one accepts it or stops the pointer.
void ViewportGui::send(Control *control, const Ref<InputEvent> &event, bool is_pointer, bool is_wheel) {
	for (CanvasItem *item = control; item; item = item->_parent_item()) {
		if (!item->_is_control())
			continue;
		auto *target = static_cast<Control *>(item);
		if (is_pointer && !target->_takes_pointer())
			continue;
		if (target->can_process()) {
			ObjectID id(target->get_instance_id());
			auto goes_on = [&] { return !viewport->is_input_handled() && ObjectDB::get_instance(id) && target->is_inside_tree(); };
			Ref<InputEvent> local = is_pointer ? target->make_input_local(event) : event;
			target->emit_signal(SNAME("gui_input"), local);
			if (goes_on())
				target->_gui_input(local);
			if (goes_on())
				target->_handle_input(local);
			if (!goes_on()) {
				viewport->set_input_as_handled(); // even if the control is gone: it has had the event
				return;
			}
		}
		if (is_pointer && target->get_mouse_filter() == Control::MOUSE_FILTER_STOP && !is_wheel) {
			viewport->set_input_as_handled();
			return;
		}
	}
}

// Hovering and focus

// Notifies the control under the mouse, and those above it that it lets the pointer through to.
void ViewportGui::move_hover() {
	std::vector<ObjectID> now;
	for (CanvasItem *item = has_mouse ? control_at(mouse) : nullptr; item; item = item->_parent_item()) {
		if (!item->_is_control() || !static_cast<Control *>(item)->_takes_pointer())
			continue;
		now.push_back(ObjectID(item->get_instance_id()));
		if (static_cast<Control *>(item)->get_mouse_filter() == Control::MOUSE_FILTER_STOP)
			break;
	}
	std::vector<ObjectID> before = std::move(hovered);
	hovered = now;
	auto tell = [](const std::vector<ObjectID> &some, const std::vector<ObjectID> &others, int what, const StringName &signal) {
		for (ObjectID id : some) {
			if (std::find(others.begin(), others.end(), id) != others.end())
				continue;
			if (Object *control = ObjectDB::get_instance(id)) {
				control->notification(what);
				if (ObjectDB::get_instance(id))
					control->emit_signal(signal);
			}
		}
	};
	tell(before, now, Control::NOTIFICATION_MOUSE_EXIT, SNAME("mouse_exited"));
	tell(now, before, Control::NOTIFICATION_MOUSE_ENTER, SNAME("mouse_entered"));
}

void ViewportGui::focus_by_click(Control *control) {
	for (CanvasItem *item = control; item; item = item->_parent_item()) {
		if (!item->_is_control())
			continue;
		auto *one = static_cast<Control *>(item);
		if (one->get_focus_mode() != Control::FOCUS_NONE) {
			set_focus(one);
			return;
		}
		if (one->get_mouse_filter() == Control::MOUSE_FILTER_STOP)
			return;
	}
}

void ViewportGui::set_focus(Control *control) {
	Object *before = ObjectDB::get_instance(focus);
	if (before == control)
		return;
	focus = control ? ObjectID(control->get_instance_id()) : ObjectID();
	if (before) {
		before->notification(Control::NOTIFICATION_FOCUS_EXIT);
		static_cast<Control *>(before)->queue_redraw();
		before->emit_signal(SNAME("focus_exited"));
	}
	if (control && focus == ObjectID(control->get_instance_id())) {
		control->notification(Control::NOTIFICATION_FOCUS_ENTER);
		control->queue_redraw();
		control->emit_signal(SNAME("focus_entered"));
	}
}

// Which control takes over a press when its own is gone: the next one above that also had the event. So a list keeps
// scrolling when the row under the finger is removed.
ObjectID ViewportGui::heir_of(const Control *gone) {
	for (const CanvasItem *item = gone; item; item = item->_parent_item()) {
		if (!item->_is_control())
			continue;
		auto *control = static_cast<const Control *>(item);
		if (control != gone && control->_takes_pointer() && control->is_visible_in_tree())
			return ObjectID(control->get_instance_id());
		if (control->get_mouse_filter() == Control::MOUSE_FILTER_STOP)
			break;
	}
	return ObjectID();
}

void ViewportGui::forget(const Control *control) {
	ObjectID id(control->get_instance_id());
	if (focus == id)
		set_focus(nullptr);
	if (pressed == id)
		pressed = heir_of(control);
	for (auto &[finger, target] : fingers) {
		if (target == id)
			target = heir_of(control);
	}
	if (std::erase(hovered, id) > 0) {
		const_cast<Control *>(control)->notification(Control::NOTIFICATION_MOUSE_EXIT);
		const_cast<Control *>(control)->emit_signal(SNAME("mouse_exited"));
	}
}

} // namespace godot
