#pragma once

#include <godot_cpp/classes/container.hpp>

namespace godot {

// All children inside the constants "margin_left", "margin_top", "margin_right" and "margin_bottom".
class MarginContainer : public Container {
	ENGINE_CLASS(MarginContainer, Container)

protected:
	static void _bind_methods() {}

public:
	RUNTIME_ONLY int32_t get_margin_size(Side side) const;

	Vector2 _get_minimum_size() const override;
	void _sort() override;
};

} // namespace godot
