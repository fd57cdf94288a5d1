#pragma once

#include <godot_cpp/classes/range.hpp>

namespace godot {

class ScrollBar : public Range {
	ENGINE_CLASS(ScrollBar, Range)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	ScrollBar() : ScrollBar(VERTICAL) {}

	Vector2 _get_minimum_size() const override;
	void _handle_input(const Ref<InputEvent> &event) override;

protected:
	explicit ScrollBar(Orientation orientation);

private:
	Orientation orientation;
	float grabbed_at = 0; // pointer on the track

	Rect2 _grabber() const;
	float _track() const; // the grabber's way
};

} // namespace godot
