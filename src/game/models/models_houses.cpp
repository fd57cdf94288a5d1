// The yards of cows, calves and hens.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

const Vector3 kYardCentre(0, 0, -0.9f);
const Vector3 kBarnBale(-1.9f, 0, 0.9f); // the calf pen finds it by its place

void barn_walls(Node3D *root, const Color &wall) {
	const Color white = "f5f5f5"_c;
	box({ 4.1f, 0.22f, 2.5f }, "9e9e9e"_c, { 0, 0.11f, -2.3f }, root); // foundation
	// The walls run from the foundation's top at 0.22 to 2.12, the height on which barn() sets the
	// roof; change one and the other must follow.
	box({ 4, 1.9f, 2.4f }, wall, { 0, 1.17f, -2.3f }, root);
	// Thirteen boards at steps of 0.3 run from -1.8 to 1.8, just short of the corner posts. They
	// stand slightly proud of the wall's front at -1.1.
	for (int i = 0; i < 13; i++)
		box({ 0.03f, 1.9f, 0.03f }, dim(wall, 0.82f), { -1.8f + 0.3f * i, 1.17f, -1.09f }, root); // boards
	for (float x : { -2, 2 })
		for (float z : { -1.1f, -3.5f })
			box({ 0.14f, 1.92f, 0.14f }, white, { x, 1.17f, z }, root); // corner posts
	box({ 4.1f, 0.1f, 0.1f }, white, { 0, 2.12f, -1.1f }, root); // eave beam
}

// The height passed in is the cupola's foot, and all its parts are measured from there, so it
// follows the roof up or down.
void barn_cupola(Node3D *root, float top, const Color &wall, const Color &roof) {
	const Color white = "f5f5f5"_c, iron = "37474f"_c;
	box({ 0.5f, 0.45f, 0.5f }, wall, { 0, top + 0.22f, -2.6f }, root);
	box({ 0.04f, 0.3f, 0.3f }, white, { -0.26f, top + 0.24f, -2.6f }, root); // louvres
	box({ 0.3f, 0.3f, 0.04f }, white, { 0, top + 0.24f, -2.86f }, root);
	box({ 0.04f, 0.3f, 0.3f }, white, { 0.26f, top + 0.24f, -2.6f }, root);
	box({ 0.3f, 0.3f, 0.04f }, white, { 0, top + 0.24f, -2.34f }, root);
	// A cone with four sides is a pyramid whose corners lie on the axes. The eighth of a turn sets
	// its edges parallel to the square body below.
	Models::set_yaw(cylinder(0, 0.46f, 0.38f, dim(roof, 0.9f), { 0, top + 0.64f, -2.6f }, root, 4), kHalfTurn / 4);

	cylinder(0.012f, 0.012f, 0.45f, iron, { 0, top + 1, -2.6f }, root, 4); // weather vane
	box({ 0.36f, 0.03f, 0.03f }, iron, { 0, top + 1.12f, -2.6f }, root);
	// Rolled by an eighth of a turn, the small square becomes a diamond, the vane's tip.
	box({ 0.08f, 0.08f, 0.02f }, iron, { -0.19f, top + 1.12f, -2.6f }, root, { 0, 0, kHalfTurn / 4 });
	box({ 0.12f, 0.1f, 0.015f }, iron, { 0.2f, top + 1.14f, -2.6f }, root);
}

void barn_door_and_loft(Node3D *root, const Color &wall) {
	const Color white = "f5f5f5"_c;
	// The door is built in layers, each further forward than the last: the frame's front at -1.05,
	// the leaf's at -1.02, the braces' at about -0.975. The frame is larger than the leaf, so a
	// white rim of 0.075 remains at each side.
	box({ 1.75f, 1.6f, 0.06f }, white, { 0, 0.98f, -1.08f }, root);
	box({ 1.6f, 1.48f, 0.06f }, dim(wall, 0.75f), { 0, 0.95f, -1.05f }, root);
	// Tilted by 0.82, a brace covers about 1.49 by 1.40, its thickness included, and so stays
	// within the leaf of 1.6 by 1.48.
	for (float roll : { -0.82f, 0.82f })
		box({ 0.09f, 1.95f, 0.05f }, white, { 0, 0.95f, -1 }, root, { 0, 0, roll }); // braces
	box({ 0.05f, 1.48f, 0.05f }, white, { 0, 0.95f, -1 }, root);

	box({ 0.8f, 0.6f, 0.06f }, white, { 0, 2.55f, -1.08f }, root); // loft
	box({ 0.66f, 0.48f, 0.06f }, "4e342e"_c, { 0, 2.55f, -1.05f }, root);
	box({ 0.6f, 0.18f, 0.12f }, "f2c14e"_c, { 0, 2.38f, -1.01f }, root); // hay
	box({ 0.08f, 0.08f, 0.5f }, "5d4037"_c, { 0, 3.05f, -0.85f }, root); // hoist beam
}

void silo(Node3D *root) {
	// Fixes the silo's axis in one place; the ladder has coordinates of its own and must be moved
	// along with it.
	const auto at = [](float y) { return Vector3(2.7f, y, -2.6f); };
	cylinder(0.6f, 0.6f, 3.2f, "b0bec5"_c, at(1.6f), root, 14);
	for (float y : { 0.5f, 1.25f, 2.0f, 2.75f })
		cylinder(0.615f, 0.615f, 0.05f, "78909c"_c, at(y), root, 14); // bands
	// The cone starts at 3.195, a touch below the top of the wall at 3.2, so no slit opens under
	// the roof.
	cylinder(0, 0.66f, 0.55f, "90a4ae"_c, at(3.47f), root, 14);
	ball(0.07f, "607d8b"_c, at(3.76f), root, 6);
	for (float x : { 2.58f, 2.82f })
		box({ 0.03f, 3.1f, 0.03f }, "607d8b"_c, { x, 1.6f, -1.98f }, root); // ladder
	// Twelve rungs from 0.35 to 3.10, within the rails, which run from 0.05 to 3.15.
	for (int i = 0; i < 12; i++)
		box({ 0.24f, 0.025f, 0.025f }, "78909c"_c, { 2.7f, 0.35f + 0.25f * i, -1.98f }, root);
}

void barn_yard(Node3D *root) {
	const Color wood = "8d6e63"_c;
	box({ 1.2f, 0.3f, 0.4f }, wood, { 1.6f, 0.15f, 0.9f }, root); // water trough
	// The trough is a solid box, so the water is a slab inset at the sides that rises 0.01 above
	// it; any lower and it would vanish inside.
	box({ 1.1f, 0.04f, 0.3f }, "4fc3f7"_c, { 1.6f, 0.29f, 0.9f }, root);
	for (float x : { 1.2f, 1.5f }) { // milk cans
		cylinder(0.12f, 0.14f, 0.42f, "cfd8dc"_c, { x, 0.21f, -0.9f }, root, 10);
		cylinder(0.07f, 0.11f, 0.1f, "b0bec5"_c, { x, 0.47f, -0.9f }, root, 10);
	}

	box({ 1.3f, 0.12f, 0.42f }, wood, { -1.35f, 0.42f, -0.8f }, root); // hay rack
	for (float x : { -1.95f, -0.75f })
		for (float z : { -0.62f, -0.98f })
			box({ 0.08f, 0.7f, 0.08f }, dim(wood, 0.8f), { x, 0.35f, z }, root);
	box({ 1.25f, 0.26f, 0.38f }, "e8c45a"_c, { -1.35f, 0.58f, -0.8f }, root);
	for (int i = 0; i < 6; i++)
		box({ 0.04f, 0.34f, 0.03f }, wood, { -1.9f + 0.22f * i, 0.65f, -0.6f }, root, { 0.25f, 0, 0 });
	for (int i = 0; i < 5; i++)
		sphere(0.09f, "f2c14e"_c, { -1.85f + 0.25f * i, 0.72f, -0.8f }, root, { 1.2f, 0.6f, 1 }, 6);
}

void straw_litter(Node3D *root) {
	// A fixed seed lays the same straw each time. The draws come one after another from one
	// generator, so adding or reordering one changes all the straws and heaps after it.
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(31);
	for (int i = 0; i < 90; i++) {
		// Each draw gets its own statement because C++ leaves the order of evaluation of function
		// arguments open.
		const float x = rng->randf_range(-2.6f, 2.6f);
		const float z = rng->randf_range(-1, 1.45f);
		const float length = rng->randf_range(0.12f, 0.32f);
		const Color color = "e8c86a"_c.lerp("c9a246"_c, rng->randf());
		// The straw is 0.01 thick and lies from 0.04 to 0.05, right on the ground slab's top at
		// 0.04.
		Models::set_yaw(shadowless_box({ length, 0.01f, 0.025f }, color, { x, 0.045f, z }, root), kFullTurn * rng->randf());
	}
	for (int i = 0; i < 8; i++) { // heaps
		const float radius = rng->randf_range(0.12f, 0.22f);
		const float x = rng->randf_range(-2.4f, 2.4f);
		const float z = rng->randf_range(-0.9f, 1.3f);
		sphere(radius, "e2bf62"_c, { x, 0.03f, z }, root, { 1.4f, 0.12f, 1 }, 7);
	}
}

void hen_house(Node3D *root, const Color &roof) {
	const Color dark = "5d4037"_c, wall = "efe2c4"_c;
	// Stilts, floor and walls build on one another: the stilts end at 0.445 inside the floor,
	// which spans 0.4 to 0.5, and the walls rise from 0.495 to 1.745, where the roof is set.
	for (float x : { -1.25f, 1.25f })
		for (float z : { -3.1f, -1.5f })
			box({ 0.16f, 0.45f, 0.16f }, dark, { x, 0.22f, z }, root); // stilts
	box({ 2.9f, 0.1f, 2 }, dark, { 0, 0.45f, -2.3f }, root);
	box({ 2.8f, 1.25f, 1.9f }, wall, { 0, 1.12f, -2.3f }, root);
	Buildings::slat_row(root, { 0, 1.12f, -1.34f }, { 2.8f, 1.25f, 0 }, dim(wall, 0.86f), 6);
	for (float x : { -1.38f, 1.38f })
		for (float z : { -1.36f, -3.24f })
			box({ 0.12f, 1.3f, 0.12f }, dark, { x, 1.12f, z }, root); // corner posts
	box({ 2.9f, 0.08f, 0.08f }, dark, { 0, 1.72f, -1.36f }, root); // eave beam
	Buildings::gable_roof(root, { 0, 1.745f, -2.3f }, 2.8f, 1.9f, 0.6f, roof, wall, 4, 0.18f);
}

void hen_house_fittings(Node3D *root) {
	const Color wood = "a0683c"_c, dark = "5d4037"_c;
	box({ 0.72f, 0.82f, 0.06f }, "4e342e"_c, { 0, 0.95f, -1.32f }, root); // door
	box({ 0.6f, 0.72f, 0.05f }, wood.lightened(0.12f), { 0, 0.93f, -1.29f }, root);
	box({ 0.06f, 0.85f, 0.03f }, dark, { 0, 0.93f, -1.26f }, root, { 0, 0, 0.7f });
	for (float x : { -0.95f, 0.95f }) { // windows
		box({ 0.5f, 0.44f, 0.06f }, dark, { x, 1.25f, -1.33f }, root);
		box({ 0.4f, 0.34f, 0.05f }, "ffe082"_c, { x, 1.25f, -1.31f }, root);
		box({ 0.03f, 0.34f, 0.03f }, dark, { x, 1.25f, -1.28f }, root);
		box({ 0.56f, 0.06f, 0.12f }, wood.lightened(0.1f), { x, 1, -1.3f }, root); // flower box
		for (float side : { -0.12f, 0.12f })
			sphere(0.07f, "66bb6a"_c, { x + side, 1.07f, -1.28f }, root, { 1.2f, 0.7f, 0.8f }, 6);
	}
	// The boxes begin at x = 1.4, flush with the side wall. Their step of 0.55 leaves 0.05 between
	// boxes 0.5 deep.
	for (int i = 0; i < 3; i++) { // nests
		const float z = -2.9f + 0.55f * i;
		box({ 0.5f, 0.35f, 0.5f }, dim(wood, 0.95f), { 1.65f, 0.85f, z }, root);
		box({ 0.4f, 0.12f, 0.42f }, "f4d27a"_c, { 1.65f, 1, z }, root);
		sphere(0.07f, "fff8e1"_c, { 1.65f, 1.07f, z }, root, { 0.9f, 1.2f, 0.9f }, 6);
	}

	// About 32 degrees. A positive pitch lifts the end towards -z, where the house is. The cleats
	// climb 0.11 for 0.18 back, about 31 degrees, so a new slope needs new steps for them.
	const Vector3 slope(0.558505f, 0, 0); // up to the door, as its cleats go
	box({ 0.6f, 0.05f, 1 }, wood.lightened(0.1f), { 0, 0.35f, -0.95f }, root, slope); // ramp
	for (int i = 0; i < 4; i++)
		box({ 0.6f, 0.04f, 0.04f }, dark, { 0, 0.26f + 0.11f * i, -0.75f - 0.18f * i }, root, slope);
}

void hen_yard(Node3D *root) {
	for (int i = 0; i < 7; i++) { // straw
		// Scatters without a generator: the remainder moves x in steps of 0.2 from -1.9 to -0.7,
		// while the sine throws z about. For i = 1 that gives x = -1.7 and z near -0.09.
		const float t = 2.4f * i;
		sphere(0.16f, "d8b558"_c, { std::fmod(t, 2.2f) - 1.9f, 0.05f, 1.2f * std::sin(t) - 0.9f }, root, { 1.3f, 0.3f, 1 }, 6);
	}
	box({ 1.55f, 0.08f, 0.62f }, "6b4226"_c, { -1.32f, 0.05f, -0.85f }, root); // feed trough
	for (float x : { -2.1f, -0.55f })
		box({ 0.08f, 0.14f, 0.7f }, "8d6e63"_c, { x, 0.07f, -0.85f }, root);
	for (int i = 0; i < 6; i++) { // cabbages
		const bool second_row = i >= 3;
		// The second row is shifted by 0.3, half the spacing, so its heads stand in the gaps: i =
		// 4 gives x = -1.05, z = -0.7.
		const Vector3 foot(-1.95f + 0.6f * (i % 3) + (second_row ? 0.3f : 0), 0, second_row ? -0.7f : -1);
		sphere(0.11f, i % 2 ? "66bb6a"_c : "43a047"_c, foot + Vector3(0, 0.15f, 0), root, { 1.1f, 0.7f, 1.1f }, 7);
		// Three leaves about 120 degrees apart; the same angle places a leaf and turns it.
		for (float angle : { 0.0f, 2.1f, 4.2f })
			Models::set_yaw(sphere(0.07f, "81c784"_c, foot + on_ring(angle, 0.08f, 0.13f), root, { 1, 0.35f, 0.6f }, 5), angle);
	}
	ball(0.05f, "e53935"_c, { -1.05f, 0.17f, -0.72f }, root, 5); // blossoms
	ball(0.05f, "ff7043"_c, { -1.62f, 0.17f, -0.98f }, root, 5);
	cylinder(0.28f, 0.22f, 0.12f, "90a4ae"_c, { -1.7f, 0.08f, 0.9f }, root, 12); // water dish
	cylinder(0.24f, 0.24f, 0.02f, "4fc3f7"_c, { -1.7f, 0.14f, 0.9f }, root, 12);
}

} // namespace

Node3D *Models::barn(const Color &wall, const Color &ground, const Color &roof) {
	Node3D *root = memnew(Node3D);
	shadowless_box({ 5.6f, 0.04f, 4.8f }, ground, { 0, 0.02f, -0.9f }, root);
	barn_walls(root, wall);
	// The roof has to come before the cupola, because its returned height says where the cupola
	// stands.
	const float ridge = Buildings::barn_roof(root, { 0, 2.12f, -2.3f }, 2.4f, 4, roof, wall, "f5f5f5"_c, 0.2f);
	barn_cupola(root, 2.12f + ridge + 0.1f, wall, roof);
	barn_door_and_loft(root, wall);
	silo(root);
	hedge_border(root, { 5.6f, 4.8f }, kYardCentre, ground);
	barn_yard(root);
	AddonModels::yard_fence(root, -3.5f, 5.6f, 2.8f);
	// The position must be exactly this constant, and the bale a direct child of the root, or
	// calf_pen() will not find it.
	placed(hay_bale(), kBarnBale, root, 0.7f);
	return root;
}

Node3D *Models::calf_pen() {
	Node3D *root = barn("8a5a3c"_c, "b8a06a"_c, "5b7f3a"_c);
	// Counts down because removing a child moves the later ones forward; counting up would skip
	// the next child.
	for (int i = root->get_child_count() - 1; i >= 0; i--) { // the feeder takes the bale's place
		Node3D *child = cast_to<Node3D>(root->get_child(i));
		// Loose mesh parts are passed over, so what matches is a grouping node at the bale's
		// place. The comparison allows for rounding.
		if (child && !cast_to<MeshInstance3D>(child) && child->get_position().is_equal_approx(kBarnBale)) {
			root->remove_child(child);
			// remove_child() only detaches the node, so it must be freed here. That can happen at
			// once, as the pen is still being built.
			memdelete(child);
		}
	}
	placed(hay_feeder(), { -1.9f, 0, 1.05f }, root, 0.8f);
	placed(hay_bale(), { 2, 0, -0.95f }, root, 0.5f);
	placed(hay_bale(), { 2.08f, 0.35f, -0.95f }, root, 0.5f, 0.08f);
	straw_litter(root);
	return root;
}

Node3D *Models::hay_feeder() {
	const Color straw = "dcb04c"_c, grey = "9aa6ad"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.5f, 0.52f, 0.8f, straw, { 0, 0.4f, 0 }, root, 18);
	// Each disc is smaller than the one before and 0.004 higher, so the rings stay visible: radius
	// 0.46 at first, 0.10 at the last. The centres drift by 0.01 for an uneven roll.
	for (int i = 0; i < 5; i++) { // the roll's layers, seen from above
		const float radius = 0.46f - 0.09f * i;
		cylinder(radius, radius, 0.02f, i % 2 ? dim(straw, 0.9f) : straw.lightened(0.12f), { 0.01f * i, 0.805f + 0.004f * i, 0 }, root, 16)->set_scale({ 1, 1, 0.97f });
	}
	sphere(0.06f, dim(straw, 0.8f), { 0.05f, 0.83f, 0 }, root, { 1, 0.3f, 1 }, 6);

	// This generator also serves the straws on the ground below. Another number of loose straws,
	// or of draws for each, would move those as well.
	const Ref<RandomNumberGenerator> rng = seeded_rng(23);
	for (int i = 0; i < 26; i++) { // loose straws
		const float angle = kFullTurn * rng->randf();
		const float length = rng->randf_range(0.2f, 0.5f);
		const Color color = straw.lerp("f6dd8f"_c, rng->randf());
		const float y = rng->randf_range(0.2f, 0.62f);
		const float pitch = rng->randf_range(-0.4f, 0.4f);
		const float roll = rng->randf_range(-0.4f, 0.4f);
		// Inside a member of Models the plain name finds Models::box first, which hides the one
		// from the namespace; the prefix reaches the version that takes a rotation.
		parts::box({ 0.02f, length, 0.02f }, color, on_ring(angle, 0.52f, y), root, { pitch, 0, roll });
	}
	for (float y : { 0.18f, 0.62f })
		cylinder(0.525f, 0.525f, 0.015f, "eeeeee"_c, { 0, y, 0 }, root, 18); // net wrap
	for (float y : { 0.32f, 0.86f })
		torus(0.66f, 0.7f, grey, { 0, y, 0 }, root, 24, 4); // hoops
	// The bars reach from about 0.27 to 0.85 when tilted, which joins the hoops at 0.32 and 0.86.
	// Their distance of 0.68 is the middle of the hoop's tube, between 0.66 and 0.7.
	for (int i = 0; i < 12; i++) { // bars that cross
		const float angle = kFullTurn * i / 12;
		cylinder(0.018f, 0.018f, 0.62f, dim(grey, 0.9f), on_ring(angle, 0.68f, 0.56f), root, 4)->set_rotation({ 0, -angle, i % 2 ? -0.35f : 0.35f });
	}
	for (int i = 0; i < 3; i++)
		cylinder(0.025f, 0.025f, 0.32f, dim(grey, 0.8f), on_ring(0.4f + kFullTurn * i / 3, 0.68f, 0.16f), root, 4); // legs
	for (int i = 0; i < 18; i++) { // straws on the ground
		const float angle = kFullTurn * rng->randf();
		// Starts at 0.75, outside the hoops' outer edge at 0.7, so the straws lie around the
		// feeder and not under it.
		const float reach = rng->randf_range(0.75f, 1.05f);
		const float length = rng->randf_range(0.14f, 0.3f);
		set_yaw(shadowless_box({ length, 0.01f, 0.025f }, "e2bd5c"_c, on_ring(angle, reach, 0.008f), root), kFullTurn * rng->randf());
	}
	return root;
}

Node3D *Models::coop(const Color &roof) {
	const Color sand = "e9cf86"_c;
	Node3D *root = memnew(Node3D);
	// The width of 5.4 returns in the hedge and the fence, and its half, 2.7, in the fence's last
	// argument; change them together.
	shadowless_box({ 5.4f, 0.04f, 4.8f }, sand, { 0, 0.02f, -0.9f }, root);
	hen_house(root, roof);
	hedge_border(root, { 5.4f, 4.8f }, kYardCentre, sand);
	hen_house_fittings(root);
	hen_yard(root);
	AddonModels::yard_fence(root, -3.3f, 5.4f, 2.7f);
	parts::box({ 1.4f, 0.18f, 0.3f }, "8d6e63"_c, { 1.6f, 0.09f, 0.9f }, root); // grain feeder
	parts::box({ 1.3f, 0.06f, 0.22f }, "fbc02d"_c, { 1.6f, 0.2f, 0.9f }, root);
	// The boards stand at the two ends of the grain, which runs from 0.95 to 2.25, and rise to
	// 0.26, above its surface at 0.23.
	for (float x : { 0.95f, 2.25f })
		parts::box({ 0.06f, 0.26f, 0.34f }, "6d4c41"_c, { x, 0.13f, 0.9f }, root);
	return root;
}

Node3D *Models::building(const Color &trim, const String &text, const String &product) {
	return Buildings::machine_building(trim, text, product);
}

} // namespace godot
