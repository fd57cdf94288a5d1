#pragma once

#include <godot_cpp/classes/container.hpp>

namespace godot {

// Children one after another, in as many lines as it takes.
class FlowContainer : public Container {
	ENGINE_CLASS(FlowContainer, Container)

protected:
	static void _bind_methods();

public:
	enum AlignmentMode { ALIGNMENT_BEGIN, ALIGNMENT_CENTER, ALIGNMENT_END };

	FlowContainer() {}

	void set_alignment(AlignmentMode alignment);
	AlignmentMode get_alignment() const { return alignment; }
	void set_vertical(bool vertical);
	bool is_vertical() const { return vertical; }

	Vector2 _get_minimum_size() const override;
	void _sort() override;

protected:
	explicit FlowContainer(bool vertical) : vertical(vertical) {}

private:
	bool vertical = false;
	AlignmentMode alignment = ALIGNMENT_BEGIN;
	float across = 0; // what the lines took at the last sort
};

} // namespace godot
