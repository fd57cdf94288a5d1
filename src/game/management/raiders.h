#pragma once

// What the fox, the wolves and the thief have in common. They and their marks are children of the world. They take
// nothing where the bank has frozen the land, and so closed its zones.

#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <functional>

namespace godot {

class Producer;
class World;

namespace raiders {

Label3D *mark(Node *parent); // the red "!" that floats above a raider
void bob_mark(Label3D *mark, const Node3D *raider, float height, double angle, bool shown);
bool meets_farmer(const World *world, const Vector3 &at); // near enough to be chased off

// Moves an animal along `way`, but no farther, and turns it that way. Its model, the first child, is `hop` high.
void trot(Node3D *animal, const Vector3 &way, float speed, float hop, float dt);

// Of the houses that suit, the one with the most goods on its tray; null when none suits.
Producer *fullest_house(const World *world, const std::function<bool(const Producer *)> &suits);
bool snatch(Producer *house, const Vector3 &to); // steals a good off its tray; false when there is none
void give_back(Producer *house, int goods, const Vector3 &from); // as far as its tray has room

} // namespace raiders

} // namespace godot
