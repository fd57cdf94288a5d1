#pragma once

#include <godot_cpp/classes/container.hpp>

namespace godot {

// A row or a column. Expanding children share the room by their stretch ratios, whatever their minimum sizes are.
class BoxContainer : public Container {
	ENGINE_CLASS(BoxContainer, Container)

protected:
	static void _bind_methods();

public:
	enum AlignmentMode { ALIGNMENT_BEGIN, ALIGNMENT_CENTER, ALIGNMENT_END };

	BoxContainer() {}

	void set_alignment(AlignmentMode alignment);
	AlignmentMode get_alignment() const { return alignment; }
	void set_vertical(bool vertical);
	bool is_vertical() const { return vertical; }

	Vector2 _get_minimum_size() const override;
	void _sort() override;

protected:
	explicit BoxContainer(bool vertical) : vertical(vertical) {}

private:
	bool vertical = false;
	AlignmentMode alignment = ALIGNMENT_BEGIN;
};

} // namespace godot
