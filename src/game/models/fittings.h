#pragma once

// Small things that stations and people get at run time, outside any baked model.

#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>

namespace godot {

// The first mesh that was made with this shape: what has the same mesh and material is drawn with one call. Don't change it.
Ref<Mesh> shared_shape(const Ref<Mesh> &shape);

// A rope or line, hidden, one metre long along its y axis: `spanning` lays it between two points.
MeshInstance3D *add_cord(float radius, int segments, const Ref<Material> &material, Node *parent);

// A building's name, upright and facing the front.
Label3D *add_name_sign(const String &text, const Color &color, const Vector3 &position, Node *parent);

// A station's level, without a text yet. It is hidden: the HUD shows the one nearest to the farmer.
Label3D *add_level_sign(int font_size, int outline, const Vector3 &position, Node *parent);

// One of two lines above somebody's head, which don't overlap, however steeply they are seen.
Label3D *add_line_overhead(const String &text, int font_size, const Color &color, int outline, float height, bool upper, Node *parent);

} // namespace godot
