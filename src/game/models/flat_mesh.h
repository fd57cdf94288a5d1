#pragma once

#include "game/models/models.h"

#include <godot_cpp/classes/surface_tool.hpp>

namespace godot {

// A mesh of flat triangles, for shapes that no primitive has.
class FlatMesh {
public:
	FlatMesh() {
		faces.instantiate();
		faces->begin(Mesh::PRIMITIVE_TRIANGLES);
	}

	// Seen from the side where a, b and c run counter-clockwise
	void add(const Vector3 &a, const Vector3 &b, const Vector3 &c) {
		add(a, b, c, (b - a).cross(c - a).normalized());
	}
	// Seen from the side that the normal points to
	void add(const Vector3 &a, const Vector3 &b, const Vector3 &c, const Vector3 &normal) {
		const bool turn = (b - a).cross(c - a).dot(normal) > 0; // the engine shows clockwise faces
		faces->set_normal(normal);
		for (const Vector3 &corner : { a, turn ? c : b, turn ? b : c })
			faces->add_vertex(corner);
	}

	Ref<ArrayMesh> mesh() { return faces->commit(); }
	MeshInstance3D *part(const Color &color, const Vector3 &position, Node3D *parent) {
		return Models::part(mesh(), color, position, parent, true);
	}

private:
	Ref<SurfaceTool> faces;
};

} // namespace godot
