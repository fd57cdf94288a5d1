#pragma once

// What a viewport keeps for the controls in it: its canvases, who has the focus, and which control each press belongs to.

#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/core/object_id.hpp>
#include <godot_cpp/variant/vector2.hpp>

#include <unordered_map>
#include <vector>

namespace godot {

class CanvasItem;
class CanvasLayer;
class Control;
class InputEvent;
struct CanvasFrame;

struct DropFrame {
	void operator()(CanvasFrame *frame) const;
};

struct ViewportGui {
	explicit ViewportGui(Viewport *viewport);
	~ViewportGui();
	static std::vector<ViewportGui *> &all();

	Viewport *viewport;
	std::vector<CanvasItem *> items; // the top ones outside any layer
	std::vector<CanvasLayer *> layers;
	std::unique_ptr<CanvasFrame, DropFrame> frame; // what was drawn last (canvas_draw.cpp)

	ObjectID focus;
	std::vector<ObjectID> hovered; // the control under the mouse first
	ObjectID pressed; // the control that got the mouse press gets everything up to the release
	int64_t pressed_buttons = 0;
	std::unordered_map<int32_t, ObjectID> fingers; // the same for every finger
	Vector2 mouse; // canvas units
	bool has_mouse = false; // a mouse event has come
	bool is_finger = false; // the mouse was made up from one
	uint64_t mouse_still_since = 0; // msec

	void handle(const Ref<InputEvent> &event); // one event of this viewport, in canvas units: nodes, controls, nodes
	Control *control_at(const Vector2 &point) const;
	void set_focus(Control *control);
	void forget(const Control *control); // call it when the control leaves the tree or can't be used any more
	void move_hover();

private:
	void to_controls(const Ref<InputEvent> &event);
	void send(Control *control, const Ref<InputEvent> &event, bool is_pointer, bool is_wheel);
	void focus_by_click(Control *control);
	static ObjectID heir_of(const Control *control);
};

} // namespace godot
