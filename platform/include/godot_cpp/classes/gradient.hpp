#pragma once
// Colours along a line from 0 to 1. A new one runs from black to white.

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/packed_color_array.hpp>
#include <godot_cpp/variant/packed_float32_array.hpp>

#include <vector>

namespace godot {

class Gradient : public Resource {
	ENGINE_CLASS(Gradient, Resource)

public:
	enum InterpolationMode {
		GRADIENT_INTERPOLATE_LINEAR = 0,
		GRADIENT_INTERPOLATE_CONSTANT = 1,
	};

	Gradient();

	void add_point(float p_offset, const Color &p_color);
	int32_t get_point_count() const { return int32_t(points.size()); }
	void set_offset(int32_t p_point, float p_offset); // may change the order of the points
	void set_color(int32_t p_point, const Color &p_color);
	void set_offsets(const PackedFloat32Array &p_offsets);
	PackedFloat32Array get_offsets() const;
	void set_colors(const PackedColorArray &p_colors);
	PackedColorArray get_colors() const;
	void set_interpolation_mode(Gradient::InterpolationMode p_mode);
	Gradient::InterpolationMode get_interpolation_mode() { return mode; }
	Color sample(float p_offset);

protected:
	static void _bind_methods();

private:
	struct Point {
		float offset = 0;
		Color color;
	};

	void _points_changed(); // sorts them, and tells the textures

	std::vector<Point> points;
	InterpolationMode mode = GRADIENT_INTERPOLATE_LINEAR;
};

} // namespace godot
