#pragma once
// Where primitive meshes put their vertices.

#include <godot_cpp/variant/vector2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>
#include <vector>

namespace godot {

struct PrimitiveShape {
	struct Corner {
		Vector3 position;
		Vector3 normal;
		Vector2 uv;
	};

	std::vector<Corner> corners;
	std::vector<int32_t> indices;

	// A triangle whose corners run clockwise as seen from outside. One without an area is left out.
	void triangle(int32_t a, int32_t b, int32_t c);

	// A sheet of columns × rows quads. `corner(u, v)` is called for each point; as seen from outside u grows to the
	// right and v downward, both from 0 to 1.
	template <class F>
	void sheet(int columns, int rows, F corner) {
		const int32_t first = int32_t(corners.size());
		for (int row = 0; row <= rows; row++)
			for (int column = 0; column <= columns; column++)
				corners.push_back(corner(float(column) / columns, float(row) / rows));
		for (int row = 0; row < rows; row++) {
			for (int column = 0; column < columns; column++) {
				const int32_t top_left = first + row * (columns + 1) + column;
				const int32_t bottom_left = top_left + columns + 1;
				triangle(top_left, top_left + 1, bottom_left + 1);
				triangle(top_left, bottom_left + 1, bottom_left);
			}
		}
	}

	// A flat rectangle round `middle`, from its edges to the right and downward.
	void rectangle(const Vector3 &middle, const Vector3 &right, const Vector3 &down, int columns = 1, int rows = 1);
};

} // namespace godot
