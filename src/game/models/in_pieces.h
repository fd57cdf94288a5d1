#pragma once

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/node3d.hpp>

#include <cmath>
#include <map>
#include <vector>

namespace godot {

// What stands along the whole farm is drawn in pieces, so that only those in view cost anything.

constexpr float kPieceLength = 18; // metres

// Calls `build` with the things of one piece after the other; `x_of` returns where a thing stands.
template <class Thing, class Place, class Build>
void in_pieces(const std::vector<Thing> &things, const Place &x_of, const Build &build) {
	std::map<int, std::vector<Thing>> pieces;
	for (const Thing &thing : things)
		pieces[int(std::floor(x_of(thing) / kPieceLength))].push_back(thing);
	for (const auto &[number, piece] : pieces)
		build(piece);
}

template <class Build>
void in_pieces(const std::vector<Transform3D> &places, const Build &build) {
	in_pieces(places, [](const Transform3D &place) { return place.origin.x; }, build);
}

// Copies of one mesh, drawn with one call. They cast no shadows.
MultiMeshInstance3D *copies(const Ref<Mesh> &mesh, const Ref<Material> &material, const std::vector<Transform3D> &places);

} // namespace godot
