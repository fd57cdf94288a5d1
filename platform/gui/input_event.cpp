
#include "render/bind_value.h"
#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>

namespace godot {

ENGINE_CLASS_IMPL(InputEvent)
ENGINE_CLASS_IMPL(InputEventWithModifiers)
ENGINE_CLASS_IMPL(InputEventKey)
ENGINE_CLASS_IMPL(InputEventMouse)
ENGINE_CLASS_IMPL(InputEventMouseButton)
ENGINE_CLASS_IMPL(InputEventMouseMotion)
ENGINE_CLASS_IMPL(InputEventScreenTouch)
ENGINE_CLASS_IMPL(InputEventScreenDrag)

void InputEvent::_bind_methods() {
	ClassDB::bind_method(D_METHOD("is_pressed"), &InputEvent::is_pressed);
	ClassDB::bind_method(D_METHOD("is_echo"), &InputEvent::is_echo);
	BIND_VALUE(InputEvent, INT, device, set_device, get_device);
}

Ref<InputEvent> InputEvent::_copy() const {
	return Ref<InputEvent>(const_cast<InputEvent *>(this)); // nothing of its own that a place could change
}

Ref<InputEvent> InputEvent::xformed_by(const Transform2D &xform, const Vector2 &local_ofs) const {
	Ref<InputEvent> moved = _copy();
	moved->_transform(xform.translated_local(local_ofs));
	return moved;
}

// The values are copied one by one: the object itself (its id, its references) is a new one.
template <class T>
static Ref<T> same_device(const InputEvent &from) {
	Ref<T> copy;
	copy.instantiate();
	copy->set_device(from.get_device());
	return copy;
}

static void copy_modifiers(const InputEventWithModifiers &from, InputEventWithModifiers &to) {
	to.set_shift_pressed(from.is_shift_pressed());
	to.set_alt_pressed(from.is_alt_pressed());
	to.set_ctrl_pressed(from.is_ctrl_pressed());
	to.set_meta_pressed(from.is_meta_pressed());
}

static void copy_mouse(const InputEventMouse &from, InputEventMouse &to) {
	copy_modifiers(from, to);
	to.set_position(from.get_position());
	to.set_global_position(from.get_global_position());
	to.set_button_mask(from.get_button_mask());
}

void InputEventKey::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_unicode"), &InputEventKey::get_unicode);
	BIND_VALUE(InputEventKey, INT, keycode, set_keycode, get_keycode);
}

Ref<InputEvent> InputEventKey::_copy() const {
	auto copy = same_device<InputEventKey>(*this);
	copy_modifiers(*this, *copy.ptr());
	copy->pressed = pressed;
	copy->echo = echo;
	copy->keycode = keycode;
	copy->physical_keycode = physical_keycode;
	copy->unicode = unicode;
	return copy;
}

void InputEventMouse::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_global_position"), &InputEventMouse::get_global_position);
	ClassDB::bind_method(D_METHOD("get_button_mask"), &InputEventMouse::get_button_mask);
	BIND_VALUE(InputEventMouse, VECTOR2, position, set_position, get_position);
}

void InputEventMouseButton::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_pressed", "pressed"), &InputEventMouseButton::set_pressed);
	BIND_VALUE(InputEventMouseButton, INT, button_index, set_button_index, get_button_index);
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "pressed"), "set_pressed", "is_pressed");
}

Ref<InputEvent> InputEventMouseButton::_copy() const {
	auto copy = same_device<InputEventMouseButton>(*this);
	copy_mouse(*this, *copy.ptr());
	copy->button_index = button_index;
	copy->pressed = pressed;
	copy->canceled = canceled;
	copy->double_click = double_click;
	copy->factor = factor;
	return copy;
}

void InputEventMouseMotion::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_relative"), &InputEventMouseMotion::get_relative);
}

Ref<InputEvent> InputEventMouseMotion::_copy() const {
	auto copy = same_device<InputEventMouseMotion>(*this);
	copy_mouse(*this, *copy.ptr());
	copy->relative = relative;
	copy->velocity = velocity;
	return copy;
}

void InputEventMouseMotion::_transform(const Transform2D &xform) {
	InputEventMouse::_transform(xform);
	relative = xform.basis_xform(relative);
	velocity = xform.basis_xform(velocity);
}

void InputEventScreenTouch::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_index"), &InputEventScreenTouch::get_index);
	ClassDB::bind_method(D_METHOD("get_position"), &InputEventScreenTouch::get_position);
}

Ref<InputEvent> InputEventScreenTouch::_copy() const {
	auto copy = same_device<InputEventScreenTouch>(*this);
	copy->index = index;
	copy->position = position;
	copy->pressed = pressed;
	copy->canceled = canceled;
	copy->double_tap = double_tap;
	return copy;
}

void InputEventScreenDrag::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_index"), &InputEventScreenDrag::get_index);
	ClassDB::bind_method(D_METHOD("get_position"), &InputEventScreenDrag::get_position);
	ClassDB::bind_method(D_METHOD("get_relative"), &InputEventScreenDrag::get_relative);
}

Ref<InputEvent> InputEventScreenDrag::_copy() const {
	auto copy = same_device<InputEventScreenDrag>(*this);
	copy->index = index;
	copy->position = position;
	copy->relative = relative;
	copy->velocity = velocity;
	return copy;
}

void InputEventScreenDrag::_transform(const Transform2D &xform) {
	position = xform.xform(position);
	relative = xform.basis_xform(relative);
	velocity = xform.basis_xform(velocity);
}

} // namespace godot
