#pragma once

#include <godot_cpp/classes/range.hpp>

namespace godot {

class Slider : public Range {
	ENGINE_CLASS(Slider, Range)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	Slider() : Slider(VERTICAL) {}

	void set_editable(bool editable);
	bool is_editable() const { return editable; }

	Vector2 _get_minimum_size() const override;
	void _handle_input(const Ref<InputEvent> &event) override;

protected:
	explicit Slider(Orientation orientation);

private:
	Orientation orientation;
	bool editable = true;

	void _follow(const Vector2 &pointer);
};

} // namespace godot
