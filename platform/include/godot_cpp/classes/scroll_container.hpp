#pragma once

#include <godot_cpp/classes/container.hpp>

namespace godot {

class HScrollBar;
class InputEventMouseButton;
class VScrollBar;

// A view on a larger child, moved by the wheel, a finger or the bars.
class ScrollContainer : public Container {
	ENGINE_CLASS(ScrollContainer, Container)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	enum ScrollMode { SCROLL_MODE_DISABLED, SCROLL_MODE_AUTO, SCROLL_MODE_SHOW_ALWAYS, SCROLL_MODE_SHOW_NEVER };

	ScrollContainer();

	void set_h_scroll(int32_t value);
	int32_t get_h_scroll() const;
	void set_v_scroll(int32_t value);
	int32_t get_v_scroll() const;
	void set_horizontal_scroll_mode(ScrollMode mode);
	ScrollMode get_horizontal_scroll_mode() const { return modes[0]; }
	void set_vertical_scroll_mode(ScrollMode mode);
	ScrollMode get_vertical_scroll_mode() const { return modes[1]; }
	VScrollBar *get_v_scroll_bar() { return v_bar; }
	void ensure_control_visible(Control *control);

	Vector2 _get_minimum_size() const override;
	void _sort() override;
	void _handle_input(const Ref<InputEvent> &event) override;
	void _engine_process(double delta) override;

private:
	HScrollBar *h_bar = nullptr;
	VScrollBar *v_bar = nullptr;
	ScrollMode modes[2] = { SCROLL_MODE_AUTO, SCROLL_MODE_AUTO };
	int32_t deadzone = 0; // units that a finger may slip in a tap

	enum class Drag { NONE, PRESSED, SCROLLING, GLIDING };
	Drag drag = Drag::NONE;
	Vector2 drag_way; // of the pointer since the press
	Vector2 drag_start; // offset at the press
	Vector2 seen_offset; // in the last frame
	Vector2 speed; // units a second, for gliding on

	Control *_content() const;
	bool _shows_bar(int axis, float content, float view) const;
	Vector2 _offset() const;
	void _scroll_to(const Vector2 &offset);
	void _scrolled(double value) { queue_sort(); }
	void _wheel(const InputEventMouseButton &wheel);
	void _drag(const Vector2 &relative);
	void _end_drag();
};

} // namespace godot
