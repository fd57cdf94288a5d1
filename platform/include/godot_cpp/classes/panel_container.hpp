#pragma once

#include <godot_cpp/classes/container.hpp>

namespace godot {

// Draws the style "panel"; all children fill its content margins, one over the other.
class PanelContainer : public Container {
	ENGINE_CLASS(PanelContainer, Container)

protected:
	static void _bind_methods() {}
	void _notification(int what);

public:
	PanelContainer();

	Vector2 _get_minimum_size() const override;
	void _sort() override;
};

} // namespace godot
