#pragma once

// Little movements that run by themselves. Each is a tween bound to its node, and ends when the node is freed.

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/tween.hpp>

#include <functional>

namespace godot {

// Calls `at` with a progress from 0 to 1. It may capture `node`, and whatever lives as long.
Ref<Tween> play_over(Node *node, double seconds, std::function<void(float)> at);

// The point at progress `k` of a throw that rises `height` above the straight line.
Vector3 on_arc(const Vector3 &from, const Vector3 &to, float height, float k);
// Throws a node from where it is, in its parent's frame.
Ref<Tween> toss(Node3D *node, const Vector3 &to, float height, double seconds);

// Sets the scale to `from` and brings it to `to`.
Ref<Tween> rescale(Node3D *node, const Vector3 &from, const Vector3 &to, double seconds, Tween::TransitionType curve = Tween::TRANS_LINEAR, Tween::EaseType ease = Tween::EASE_OUT);

// A floating text's end: it rises to a height, and after `wait_s` shrinks to nothing.
Ref<Tween> float_away(Node3D *node, float to_y, double rise_s, double wait_s, double shrink_s);
// Frees the node when the tween's last step is over.
void free_after(const Ref<Tween> &tween, Node *node);

} // namespace godot
