#pragma once

// Pictures of models: for tests that look, and for the gallery.
//
//   Ref<Image> barrel = picture(Models::barrel());   // frees nothing: the node stays yours
//   EXPECT_GT(barrel->get_pixel(160, 160).r, 0.4f);

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

// The light of the game at some times of the year
enum class Season { SUMMER, AUTUMN, WINTER, NIGHT }; // night: with one lamp beside the model

struct Shot {
	Vector3 from = Vector3(0.7f, 0.6f, 1); // the direction in which the camera stands
	bool ground = true; // a lawn below it, to catch the shadow
	bool transparent = false;
	bool shadows = true; // older drivers show none
	Season season = Season::SUMMER;
};

// What a well-placed camera sees of a node. Outside the tree the node gets a world of its own for the moment, with a
// sun; inside it is seen where it stands, in its own light.
Ref<Image> picture(Node3D *node, const Vector2i &size = Vector2i(320, 320), const Shot &shot = Shot());

// How many pixels of two pictures differ visibly
int differing_pixels(const Ref<Image> &a, const Ref<Image> &b);

// While it lives, pictures are drawn as with newer or with older drivers.
class WithDrivers {
public:
	enum Age { NEWER, OLDER };
	explicit WithDrivers(Age age);
	~WithDrivers();

private:
	const bool before;
};

// Sun, sky and a wide lawn for a scene in the tree.
void add_daylight(Node *parent);

// The box round all that the node shows, in its own space (or the world's, inside the tree).
AABB shown_box(Node3D *node);

} // namespace godot
