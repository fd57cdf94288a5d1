/*
 * Builds small models of goods from boxes, balls and cylinders. A lookup by name walks a table
 * that pairs names with plain functions; the function found receives an empty node and hangs its
 * parts on it, with heights counted upwards from y = 0. Crates, trays and plates come from shared
 * helpers, and the contents are then placed at fixed heights that must match them. One of the two
 * entry points holds a low-detail setting for the length of the build, and both hand the finished
 * node to the caller.
 */
#include "game/models/models.h"

#include "game/models/addon_models.h"
#include "game/models/coffee_models.h"

namespace godot {

// --- What goods stand in

void Models::crate(Node3D *parent, const Color &color, float height) {
	box({ 0.6f, 0.05f, 0.5f }, dim(color, 0.85f), { 0, 0.025f, 0 }, parent, true);
	for (float z : { -0.23f, 0.23f })
		box({ 0.6f, height, 0.05f }, color, { 0, height / 2, z }, parent, true);
	// These walls reach 0.305 out in x while the long ones end at 0.3, and 0.25 in z against
	// 0.255. The small steps keep overlapping corner faces from lying in the same plane.
	for (float x : { -0.28f, 0.28f })
		box({ 0.05f, height, 0.5f }, color, { x, height / 2, 0 }, parent, true);
}

void Models::post_crate(Node3D *parent, const Color &color, float height) {
	box({ 0.6f, 0.04f, 0.5f }, dim(color, 0.7f), { 0, 0.02f, 0 }, parent, true);
	for (float x : { -0.275f, 0.275f })
		for (float z : { -0.225f, 0.225f })
			box({ 0.05f, height, 0.05f }, dim(color, 0.78f), { x, height / 2, z }, parent, true);

	// The two rings are centred at 0.22 and 0.78 of the height, so slats of 0.36 cover 0.04 to
	// 0.40 and 0.60 to 0.96. That leaves a gap of a fifth of the height at any size; a slat share
	// above 0.56 would close it.
	const float slat = 0.36f * height;
	const auto ring = [&](float y, const Color &wood) {
		for (float z : { -0.235f, 0.235f })
			box({ 0.52f, slat, 0.03f }, wood, { 0, y, z }, parent, true);
		for (float x : { -0.285f, 0.285f })
			box({ 0.03f, slat, 0.42f }, wood, { x, y, 0 }, parent, true);
	};
	ring(0.22f * height, dim(color, 0.92f));
	ring(0.78f * height, color);
}

void Models::plate(Node3D *parent) {
	cylinder(0.28f, 0.24f, 0.05f, "fafafa"_c, { 0, 0.025f, 0 }, parent, 14);
}

// --- Goods: one builder each

namespace {

// Deriving from Models lets the builders call its static helpers without a prefix. The builders
// are static too, so they fit the plain function pointers of the table and need no object.
struct Goods : Models {
	// From the farm
	static void egg(Node3D *good) {
		crate(good, "d9c39a"_c, 0.24f);
		// An egg is 0.1375 tall from its centre at 0.2, so it reaches 0.3375 and stands out above
		// the crate's rim at 0.24.
		for (float x : { -0.14f, 0.14f })
			for (float z : { -0.12f, 0.12f })
				sphere(0.11f, "fffaf0"_c, { x, 0.2f, z }, good, { 1, 1.25f, 1 }, 8);
	}

	static void milk(Node3D *good) {
		crate(good, "90a4ae"_c, 0.16f);
		for (float x : { -0.14f, 0.14f }) {
			for (float z : { -0.12f, 0.12f }) {
				// The bottle spans 0.09 to 0.39, exactly where the cap begins. Change its height
				// or centre and the cap must move too.
				cylinder(0.09f, 0.1f, 0.3f, "fafafa"_c, { x, 0.24f, z }, good, 8);
				cylinder(0.05f, 0.05f, 0.06f, "1e88e5"_c, { x, 0.42f, z }, good, 8); // cap
			}
		}
	}

	// A sheaf that lies along x, its ears at the right
	static void wheat(Node3D *good) {
		// The roll of 90 degrees lays the upright cylinder along x, so its height of 0.42 becomes
		// the length from -0.33 to 0.09.
		set_roll_deg(cylinder(0.12f, 0.13f, 0.42f, "d9b04a"_c, { -0.12f, 0.14f, 0 }, good, 10), 90);
		set_roll_deg(cylinder(0.115f, 0.115f, 0.02f, "b38a2e"_c, { -0.335f, 0.14f, 0 }, good, 10), 90); // cut end
		for (int k = 0; k < 5; k++) {
			// The sine serves twice: it lifts an ear and also tilts it, so the upper ears point up
			// and the lower ones down. For k = 1 it is 0.95, which gives a height of about 0.217
			// and a roll of 0.24.
			const float a = Math_TAU * k / 5, up = std::sin(a);
			sphere(0.06f, k % 2 ? "f2c14e"_c : "e8b53c"_c, { 0.2f, 0.15f + 0.07f * up, 0.09f * std::cos(a) }, good, { 2.6f, 0.8f, 0.8f }, 6)
					->set_rotation({ 0, 0, 0.25f * up });
		}
		sphere(0.12f, "f2c14e"_c, { 0.16f, 0.15f, 0 }, good, { 1.4f, 1, 1.1f }, 8);
		// A top radius of 0 makes a needle. Rolled by -80 degrees, its point faces right and 10
		// degrees upwards.
		for (int i = -1; i <= 1; i++)
			set_roll_deg(cylinder(0, 0.008f, 0.16f, "f6d77a"_c, { 0.36f, 0.17f + 0.05f * i, 0.05f * i }, good, 3), -80); // awns
		set_roll_deg(cylinder(0.135f, 0.135f, 0.06f, "8d5524"_c, { -0.04f, 0.14f, 0 }, good, 10), 90); // band
	}

	static void berry(Node3D *good) {
		crate(good, "a5d6a7"_c, 0.2f);
		for (float z : { -0.08f, 0.08f })
			for (float x : { -0.15f, 0.0f, 0.15f })
				sphere(0.08f, "e53950"_c, { x, 0.22f, z }, good, { 1, 1, 1 }, 8);
	}

	static void cocoa(Node3D *good) {
		crate(good, "8d6e63"_c, 0.2f);
		for (float x : { -0.14f, 0.14f })
			set_yaw(sphere(0.1f, "d9822b"_c, { x, 0.24f, 0 }, good, { 0.9f, 0.9f, 1.6f }, 8), 0.3f);
	}

	// Three cut flowers, tied together
	static void sunflower(Node3D *good) {
		for (int s = -1; s <= 1; s++) {
			set_pitch_deg(cylinder(0.022f, 0.022f, 0.5f, "5f8f2a"_c, { 0.06f * s, 0.06f, 0.08f }, good, 5), 90);
			// The middle flower, s = 0, lies higher and further back than its neighbours, so the
			// three heads do not run into each other.
			Node3D *head = pivot(good, s ? Vector3(0.17f * s, 0.12f, -0.16f) : Vector3(0, 0.15f, -0.2f), { 0.35f, 0, 0 });
			for (int k = 0; k < 8; k++) {
				// A petal is pushed out 0.11 along its own pivot's z, and the pivot's turn carries
				// it round the head in steps of 45 degrees. The pivot stays at the centre; moved,
				// it would shift the petal off the circle.
				Node3D *petal = pivot(head, {}, { 0, float(Math_PI) * k / 4, 0 });
				box({ 0.055f, 0.02f, 0.08f }, k % 2 ? "ffca28"_c : "fbc02d"_c, { 0, 0, 0.11f }, petal, true);
			}
			cylinder(0.08f, 0.08f, 0.035f, "6d4c2f"_c, { 0, 0.01f, 0 }, head, 8);
			// The dark core ends at 0.04 and the disc below it at 0.0275; at equal heights the two
			// tops would flicker.
			cylinder(0.045f, 0.045f, 0.04f, "4e342e"_c, { 0, 0.02f, 0 }, head, 6);
		}
		set_pitch_deg(cylinder(0.07f, 0.07f, 0.05f, "8d5524"_c, { 0, 0.06f, 0.12f }, good, 8), 90); // band
		set_yaw(sphere(0.08f, "6aa531"_c, { 0.08f, 0.05f, 0.02f }, good, { 1, 0.2f, 1.6f }, 6), 0.5f); // leaf
	}

	static void tomatoes(Node3D *good) {
		const Color reds[] = { "e53228"_c, "d8261c"_c, "ef3b2c"_c };
		post_crate(good, "c89b62"_c, 0.16f);
		for (float z : { -0.1f, 0.1f })
			for (int i = 0; i < 3; i++)
				tomato(good, { 0.17f * (i - 1), 0.135f, z }, 0.088f, reds[i], true, 8);
		// The upper two rest at x = -0.085 and 0.085, halfway between the lower columns at -0.17,
		// 0 and 0.17, so they settle into the hollows.
		tomato(good, { -0.085f, 0.215f, 0 }, 0.085f, reds[1], true, 8);
		tomato(good, { 0.085f, 0.215f, 0 }, 0.085f, reds[2], true, 8);
	}

	static void lettuces(Node3D *good) {
		post_crate(good, "c89b62"_c, 0.16f);
		for (int side : { -1, 1 }) {
			Node3D *head = pivot(good, { 0.14f * side, 0.07f, 0 }, { 0, 0.56f * side, 0 });
			// The scale sits on the pivot, so it narrows the heart and the leaves together and
			// leaves their heights alone.
			head->set_scale({ 0.7f, 1, 0.7f });
			sphere(0.12f, "8cc444"_c, { 0, 0.12f, 0 }, head, { 1, 0.9f, 1 }, 8);
			lettuce(head, 1.2f, 0);
		}
	}

	static void potatoes(Node3D *good) {
		const Color skins[] = { "b98a52"_c, "a87a45"_c, "c49a62"_c };
		post_crate(good, "c89b62"_c, 0.16f);
		// The remainder picks the column and skin, j < 3 picks the row: j = 4 lands at x = 0, z =
		// 0.1 with skin 1.
		for (int j = 0; j < 6; j++)
			potato(good, { 0.17f * (j % 3 - 1), 0.13f, j < 3 ? -0.1f : 0.1f }, 0.085f, skins[j % 3], 1.3f * j, 7);
		potato(good, { -0.085f, 0.21f, 0.02f }, 0.08f, skins[1], 0.7f, 7);
		potato(good, { 0.085f, 0.21f, 0.02f }, 0.08f, skins[2], 1.7f, 7);
	}

	// Animals that are led along
	static void young_cow(Node3D *good) { led(calf(), 0.36f, good); }
	static void brown_hen(Node3D *good) { led(hen(true), 0.58f, good); }
	// The animal must come without a parent; after add_child it belongs to the good and is freed
	// with it. The quarter turn brings the animal's z axis onto x, the long side of the other
	// goods.
	static void led(Node3D *animal, float scale, Node3D *good) {
		animal->set_scale({ scale, scale, scale });
		set_yaw_deg(animal, 90);
		good->add_child(animal);
	}

	// From the workshops
	static void flour(Node3D *good) {
		for (float x : { -0.15f, 0.15f }) {
			MeshInstance3D *sack = capsule(0.15f, 0.5f, "f5f0e6"_c, { x, 0.15f, 0 }, good);
			set_pitch_deg(sack, 90);
			// Scale works in the sack's own axes, and after the pitch its z stands upright. So
			// 0.75 flattens the sack: half its thickness is 0.1125 and its top lies at 0.2625,
			// just inside the label, which starts at 0.255.
			sack->set_scale({ 1, 1, 0.75f });
			box({ 0.18f, 0.05f, 0.12f }, "8d6e63"_c, { x, 0.28f, -0.12f }, good, true); // label
		}
	}

	static void bread(Node3D *good) {
		crate(good, "d7a86e"_c, 0.1f);
		for (float x : { -0.13f, 0.13f })
			set_pitch_deg(capsule(0.1f, 0.42f, "c47a3a"_c, { x, 0.18f, 0 }, good), 90);
	}

	static void cake(Node3D *good) {
		// The tiers meet without gaps: 0 to 0.16, 0.16 to 0.28, then 0.28 to 0.32. A new height
		// for one tier shifts all that stand above it.
		cylinder(0.26f, 0.26f, 0.16f, "fff3e0"_c, { 0, 0.08f, 0 }, good, 14);
		cylinder(0.25f, 0.25f, 0.12f, "f48fb1"_c, { 0, 0.22f, 0 }, good, 14);
		cylinder(0.26f, 0.26f, 0.04f, "ffffff"_c, { 0, 0.3f, 0 }, good, 14);
		sphere(0.06f, "e53950"_c, { 0, 0.36f, 0 }, good, { 1, 1, 1 }, 8); // cherry
	}

	static void oil(Node3D *good) {
		crate(good, "8d6e63"_c, 0.14f);
		for (float x : { -0.14f, 0.14f }) {
			// Body, neck and cap each reach 0.01 into the next, from 0.05 at the crate's floor up
			// to 0.45, so no slit shows between them.
			cylinder(0.09f, 0.1f, 0.3f, "f9a825"_c, { x, 0.2f, 0 }, good, 8);
			cylinder(0.04f, 0.05f, 0.08f, "fbc02d"_c, { x, 0.38f, 0 }, good, 6); // neck
			cylinder(0.045f, 0.045f, 0.04f, "2e7d32"_c, { x, 0.43f, 0 }, good, 6); // cap
		}
	}

	static void mayo(Node3D *good) {
		crate(good, "bcaaa4"_c, 0.12f);
		for (float x : { -0.14f, 0.14f }) {
			for (float z : { -0.11f, 0.11f }) {
				cylinder(0.1f, 0.1f, 0.2f, "fff9c4"_c, { x, 0.15f, z }, good, 8);
				cylinder(0.1f, 0.1f, 0.05f, "1e88e5"_c, { x, 0.28f, z }, good, 8); // lid
			}
		}
	}

	static void cookies(Node3D *good) {
		box({ 0.56f, 0.14f, 0.42f }, "1565c0"_c, { 0, 0.07f, 0 }, good, true);
		for (float x : { -0.15f, 0.0f, 0.15f }) {
			cylinder(0.09f, 0.09f, 0.06f, "c58b52"_c, { x, 0.17f, 0 }, good, 10);
			sphere(0.02f, "4e342e"_c, { x + 0.03f, 0.2f, 0.02f }, good, { 1, 1, 1 }, 12); // chip
		}
	}

	static void donut(Node3D *good) {
		box({ 0.56f, 0.12f, 0.42f }, "fce4ec"_c, { 0, 0.06f, 0 }, good, true);
		for (int side : { -1, 1 })
			AddonModels::torus(0.04f, 0.12f, side < 0 ? "f06292"_c : "8d6e63"_c, { 0.14f * side, 0.17f, 0 }, good, 10, 6);
	}

	static void ice_cream(Node3D *good) {
		for (int side : { -1, 1 }) {
			// The second radius is the lower one; 0 there stands the cone on its point. The
			// scoop's underside at 0.15 sinks into the cone's rim at 0.22.
			cylinder(0.1f, 0, 0.22f, "e0a96d"_c, { 0.14f * side, 0.11f, 0 }, good, 8);
			sphere(0.11f, side < 0 ? "81d4fa"_c : "f8bbd0"_c, { 0.14f * side, 0.26f, 0 }, good, { 1, 1, 1 }, 8);
		}
	}

	static void cheese(Node3D *good) {
		for (float x : { -0.14f, 0.14f }) {
			cylinder(0.14f, 0.14f, 0.2f, "ffca28"_c, { x, 0.1f, 0 }, good, 12);
			// The radius is 0.002 larger than the cheese's; with equal radii the two side faces
			// would coincide.
			cylinder(0.142f, 0.142f, 0.03f, "ffb300"_c, { x, 0.2f, 0 }, good, 12); // rind
		}
	}

	static void chocolate(Node3D *good) {
		box({ 0.55f, 0.12f, 0.4f }, "5d3a1a"_c, { 0, 0.06f, 0 }, good, true);
		box({ 0.56f, 0.1f, 0.25f }, "8e24aa"_c, { 0, 0.17f, 0 }, good, true); // wrapper
		// A little wider and taller than the wrapper, so the stripe shows on the top and at both
		// ends.
		box({ 0.57f, 0.11f, 0.08f }, "ffd54f"_c, { 0, 0.17f, 0 }, good, true);
	}

	// Fish and meat
	static void fish_on_ice(Node3D *good) {
		box({ 0.58f, 0.1f, 0.46f }, "e1f5fe"_c, { 0, 0.05f, 0 }, good, true);
		fish(good, { 0, 0.16f, -0.1f }, "90a4ae"_c, 0.9f);
		fish(good, { 0, 0.16f, 0.1f }, "ff8a65"_c, 0.9f);
	}

	static void meat_tray(Node3D *good) {
		box({ 0.56f, 0.05f, 0.44f }, "eeeeee"_c, { 0, 0.025f, 0 }, good, true);
	}

	static void meat(Node3D *good) {
		meat_tray(good);
		for (int side : { -1, 1 }) {
			set_yaw(sphere(0.14f, "c62828"_c, { 0.13f * side, 0.1f, 0 }, good, { 1, 0.45f, 1.3f }, 10), 0.3f * side);
			// The offset of 0.05 is not mirrored: the fat lies at x = -0.08 and 0.18, to the right
			// of the middle on both cuts.
			sphere(0.05f, "ffebee"_c, { 0.05f + 0.13f * side, 0.15f, -0.06f }, good, { 1, 0.4f, 1 }, 6); // fat
		}
	}

	static void drumsticks(Node3D *good) {
		meat_tray(good);
		for (float z : { -0.1f, 0.1f }) {
			set_yaw(sphere(0.1f, "d4883a"_c, { -0.06f, 0.11f, z }, good, { 1.5f, 0.9f, 0.9f }, 8), 0.2f);
			set_roll_deg(cylinder(0.025f, 0.025f, 0.16f, "fff8e1"_c, { 0.15f, 0.11f, z }, good, 6), 90); // bone
		}
	}

	// From the kitchen
	static void grilled_fish(Node3D *good) {
		plate(good);
		fish(good, { 0, 0.1f, 0 }, "ffb74d"_c, 1.1f);
		for (float x : { -0.08f, 0.0f, 0.08f })
			box({ 0.03f, 0.02f, 0.1f }, "5d4037"_c, { x, 0.15f, 0 }, good, false); // grill marks
		sphere(0.05f, "fff176"_c, { 0.2f, 0.08f, 0.12f }, good, { 1, 0.5f, 1 }, 6); // lemon
	}

	static void grilled_chicken(Node3D *good) {
		plate(good);
		sphere(0.17f, "bf6a2a"_c, { 0, 0.17f, 0 }, good, { 1.2f, 0.85f, 1 }, 10);
		for (float x : { -0.15f, 0.15f })
			sphere(0.07f, "a0522d"_c, { x, 0.12f, 0.13f }, good, { 1, 0.8f, 1.3f }, 6); // legs
	}

	static void steak(Node3D *good) {
		plate(good);
		sphere(0.17f, "6d3b1f"_c, { -0.07f, 0.08f, 0 }, good, { 1.1f, 0.3f, 0.9f }, 10);
		for (float x : { -0.12f, -0.07f, -0.02f })
			box({ 0.025f, 0.02f, 0.12f }, "3e2015"_c, { x, 0.12f, 0 }, good, false); // grill marks
		fries(good, { 0.15f, 0.05f, 0.02f }, 1.05f);
		sphere(0.04f, "66bb6a"_c, { 0.05f, 0.08f, 0.17f }, good, { 1, 0.6f, 1 }, 6); // garnish
	}

	static void burger(Node3D *good) {
		constexpr float x = -0.08f; // the fries lie beside it
		plate(good);
		// The layers follow upwards from the plate: bun to 0.115, lettuce to 0.145, patty to 0.20,
		// cheese to 0.22, tomato to 0.24. The upper bun is a flattened ball whose lower half hides
		// inside them.
		cylinder(0.13f, 0.13f, 0.07f, "e0a35a"_c, { x, 0.08f, 0 }, good, 10);
		cylinder(0.14f, 0.14f, 0.03f, "7cb342"_c, { x, 0.13f, 0 }, good, 10); // lettuce
		cylinder(0.13f, 0.13f, 0.06f, "5d3a1a"_c, { x, 0.17f, 0 }, good, 10); // patty
		box({ 0.2f, 0.02f, 0.2f }, "ffca28"_c, { x, 0.21f, 0 }, good, false); // cheese
		cylinder(0.06f, 0.06f, 0.02f, "e53935"_c, { x, 0.23f, 0 }, good, 8); // tomato
		sphere(0.13f, "e0a35a"_c, { x, 0.25f, 0 }, good, { 1, 0.6f, 1 }, 10);
		fries(good, { 0.16f, 0.05f, 0.02f }, 1.05f);
	}
};

struct GoodModel {
	const char *kind;
	// Adds its parts to the node it is given and returns nothing; the node stays with the caller.
	void (*build)(Node3D *good);
};
// The strings are the lookup keys and may differ from the builder's name, as with "calf" and
// "choco". Keep them distinct, since a key listed twice would build both models into one node.
constexpr GoodModel kGoods[] = {
	{ "egg", Goods::egg },
	{ "milk", Goods::milk },
	{ "wheat", Goods::wheat },
	{ "bread", Goods::bread },
	{ "berry", Goods::berry },
	{ "cake", Goods::cake },
	{ "cocoa", Goods::cocoa },
	{ "flour", Goods::flour },
	{ "sunflower", Goods::sunflower },
	{ "oil", Goods::oil },
	{ "mayo", Goods::mayo },
	{ "cookies", Goods::cookies },
	{ "donut", Goods::donut },
	{ "icecream", Goods::ice_cream },
	{ "fish", Goods::fish_on_ice },
	{ "calf", Goods::young_cow },
	{ "hen", Goods::brown_hen },
	{ "meat", Goods::meat },
	{ "drumstick", Goods::drumsticks },
	{ "cheese", Goods::cheese },
	{ "tomato", Goods::tomatoes },
	{ "lettuce", Goods::lettuces },
	{ "potato", Goods::potatoes },
	{ "grilled_fish", Goods::grilled_fish },
	{ "grilled_chicken", Goods::grilled_chicken },
	{ "steak", Goods::steak },
	{ "burger", Goods::burger },
	{ "choco", Goods::chocolate },
	{ "water", AddonModels::water },
	{ "honey", AddonModels::honey },
	{ "apple", AddonModels::apples },
	{ "orange", AddonModels::oranges },
	{ "juice", AddonModels::mixed_juice },
	{ "apple_juice", AddonModels::apple_juice },
	{ "orange_juice", AddonModels::orange_juice },
	{ "wool", AddonModels::wool },
	{ "blanket", AddonModels::blanket },
	{ "breakfast", AddonModels::breakfast },
	{ "corn", AddonModels::corn_sack },
	{ "hay", AddonModels::hay_bale },
	{ "medicine", AddonModels::medicine_kit },
	{ "bean", CoffeeModels::bean_sack },
	{ "coffee", CoffeeModels::coffee_crate },
};

} // namespace

Node3D *Models::item(const String &name) {
	// The named local lives until the return, so the setting covers the whole build. An unnamed
	// temporary would be gone before the next line.
	const LowDetail coarse;
	return item_model(name);
}

Node3D *Models::item_model(const String &name) {
	Node3D *good = memnew(Node3D);
	// The search compares the full name and runs on to the end of the table after a match.
	for (const GoodModel &known : kGoods)
		if (name == known.kind)
			known.build(good);
	// An unknown name gives an empty node, not null. The node has no parent yet, so the caller
	// must add it to one or free it.
	return good;
}

} // namespace godot
