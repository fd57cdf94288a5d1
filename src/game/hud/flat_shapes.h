#pragma once

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/mesh_instance2d.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/rect2.hpp>

#include <vector>

namespace godot {

// Plain shapes with smooth edges, collected in one mesh: the engine needs a draw call for every circle, line and style box
// that a control draws, but only one for a mesh. Later ones cover earlier ones.
class FlatShapes {
public:
	void polygon(const std::vector<Vector2> &corners, const Color &color); // convex
	void line(const std::vector<Vector2> &way, float width, const Color &color, bool closed = false);
	void rect(const Rect2 &rect, const Color &color);
	void circle(const Vector2 &middle, float radius, const Color &color);
	void box(const Ref<StyleBoxFlat> &style, const Rect2 &rect); // without its shadow

	void put_into(const Ref<ArrayMesh> &mesh); // replaces what is in it, and starts over
	MeshInstance2D *node(); // a node that shows them

private:
	struct Edge {
		float at; // how far outwards
		Color color;
	};
	void round_rect(const Rect2 &rect, const Vector2 (&radii)[4], const Color &color); // by Corner
	void band(const std::vector<Vector2> &way, bool closed, std::initializer_list<Edge> edges);

	std::vector<Vector3> points;
	std::vector<Color> colors;
	std::vector<int32_t> triangles;
};

} // namespace godot
