// Food that lies in crates, grows on fields and comes on plates.

#include "game/models/models.h"

namespace godot {

// Its head points along -x.
void Models::fish(Node3D *parent, const Vector3 &position, const Color &color, float size) {
	const float s = size;
	const auto at = [&](float x, float y, float z) { return position + Vector3(x, y, z) * s; };
	const Color fin = dim(color, 0.8f);

	sphere(0.1f * s, color, position, parent, { 2, 0.78f, 0.6f }, 10);
	sphere(0.088f * s, color.lerp("f4f1e6"_c, 0.7f), at(0.01f, -0.028f, 0), parent, { 1.9f, 0.52f, 0.6f }, 10); // belly
	sphere(0.07f * s, dim(color, 0.94f), at(-0.13f, 0.004f, 0), parent, { 1.15f, 0.92f, 0.82f }, 8); // head
	sphere(0.04f * s, dim(color, 0.92f), at(0.19f, 0, 0), parent, { 1.6f, 0.9f, 0.5f }, 6); // tail

	const struct { Vector3 size, place; float roll; } fins[] = {
		{ { 0.13f, 0.045f, 0.012f }, { 0.27f, -0.035f, 0 }, -0.55f },
		{ { 0.13f, 0.045f, 0.012f }, { 0.27f, 0.035f, 0 }, 0.55f },
		{ { 0.12f, 0.055f, 0.012f }, { 0, 0.085f, 0 }, -0.3f },
		{ { 0.07f, 0.035f, 0.01f }, { 0.1f, -0.07f, 0 }, 0.35f },
	};
	for (const auto &f : fins)
		box(f.size * s, fin, position + f.place * s, parent, true)->set_rotation({ 0, 0, f.roll });

	for (float side : { -1.0f, 1.0f }) {
		set_yaw(box(Vector3(0.06f, 0.01f, 0.04f) * s, fin, at(-0.07f, -0.035f, 0.06f * side), parent, true), 0.5f * side);
		sphere(0.021f * s, "fffde7"_c, at(-0.17f, 0.022f, 0.043f * side), parent, { 1, 1, 1 }, 6); // eye
		sphere(0.013f * s, "1b1b1b"_c, at(-0.182f, 0.024f, 0.054f * side), parent, { 1, 1, 1 }, 5);
		for (const Vector2 &spot : { Vector2(-0.04f, 0.045f), Vector2(0.03f, 0.035f), Vector2(0.1f, 0.045f) })
			sphere(0.011f * s, dim(color, 0.55f), at(spot.x, spot.y, 0.048f * side), parent, { 1, 1, 0.5f }, 4);
	}
	box(Vector3(0.02f, 0.01f, 0.05f) * s, dim(color, 0.5f), at(-0.215f, -0.012f, 0), parent, true); // mouth
}

// Faces -z, like the farm's animals.
Node3D *Models::fish_figure(const Color &color) {
	Node3D *root = memnew(Node3D);
	fish(pivot(root, {}, { 0, float(-Math_PI / 2), 0 }), {}, color, 1.3f);
	return root;
}

void Models::tomato(Node3D *parent, const Vector3 &position, float radius, const Color &color, bool shine, int segments) {
	const float r = radius;
	const int blades = shine ? 3 : 2;
	sphere(r, color, position, parent, { 1, 0.86f, 1 }, segments);
	for (int i = 0; i < blades; i++)
		set_yaw(box({ 1.3f * r, 0.1f * r, 0.24f * r }, "2e7d32"_c, position + Vector3(0, 0.84f * r, 0), parent, false), 0.4f + i * float(Math_PI) / blades);
	cylinder(0.1f * r, 0.14f * r, 0.4f * r, "33691e"_c, position + Vector3(0, 1.02f * r, 0), parent, 4); // stem
	if (shine)
		sphere(0.28f * r, color.lightened(0.55f), position + Vector3(-0.4f, 0.52f, 0.32f) * r, parent, { 1, 0.45f, 0.8f }, 4);
}

// Three rings of leaves round a core; `detail` makes the outer one fuller.
void Models::lettuce(Node3D *parent, float size, int detail) {
	const float g = size;
	const int outer = detail > 0 ? 7 : 5, middle = detail > 0 ? 6 : 5;
	const auto turned = [&](float yaw) { return pivot(parent, {}, { 0, yaw, 0 }); };

	for (int i = 0; i < outer; i++) {
		Node3D *leaf = turned(float(Math_TAU) * i / outer);
		sphere(0.1f * g, i % 2 ? "4c8e2a"_c : "3f7c22"_c, { 0, 0.045f * g, 0.115f * g }, leaf, { 1, 0.2f, 1.15f }, 6)->set_rotation({ -0.25f, 0, 0 });
		if (detail > 0)
			sphere(0.06f * g, "5f9e2e"_c, { 0, 0.07f * g, 0.165f * g }, leaf, { 1.55f, 0.3f, 0.95f }, 5)->set_rotation({ -0.4f, 0, i % 2 ? 0.22f : -0.22f });
	}
	for (int i = 0; i < middle; i++)
		sphere(0.08f * g, i % 2 ? "68aa30"_c : "74b636"_c, { 0, 0.1f * g, 0.07f * g }, turned(float(Math_TAU) * i / middle + 0.5f), { 1.05f, 0.24f, 1 }, 5)
				->set_rotation({ -0.75f, 0, i % 2 ? 0.25f : -0.25f });
	for (int i = 0; i < 4; i++)
		sphere(0.06f * g, "9fd04e"_c, { 0, 0.15f * g, 0.035f * g }, turned(float(Math_TAU) * i / 4 + 0.2f), { 1, 0.24f, 0.9f }, 5)->set_rotation({ -1.2f, 0, 0.2f });
	sphere(0.04f * g, "c8e47c"_c, { 0, 0.15f * g, 0 }, parent, { 1, 0.9f, 1 }, 6);
}

void Models::potato(Node3D *parent, const Vector3 &position, float radius, const Color &color, float yaw, int segments) {
	const float r = radius;
	Node3D *tuber = pivot(parent, position, { 0, yaw, 0 });
	sphere(r, color, {}, tuber, { 1.35f, 0.82f, 1 }, segments);
	sphere(0.62f * r, dim(color, 0.96f), Vector3(0.75f, 0.12f, 0.25f) * r, tuber, { 1, 0.85f, 1 }, segments - 2);
	sphere(0.5f * r, color.lightened(0.04f), Vector3(-0.8f, -0.05f, -0.2f) * r, tuber, { 1, 0.8f, 1 }, segments - 2);
	for (float a : { 0.6f, 2.7f, 4.8f }) // eyes
		sphere(0.12f * r, dim(color, 0.65f), Vector3(0.9f * std::cos(a), 0.55f, 0.6f * std::sin(a)) * r, tuber, { 1, 0.4f, 1 }, 4);
}

// Sticks in layers of four, strewn about the centre.
void Models::fries(Node3D *parent, const Vector3 &base, float size) {
	const Color crusts[] = { "f2c14e"_c, "e8b13c"_c, "f6d36b"_c };
	for (int i = 0; i < 13; i++) {
		const float a = 2.39f * i;
		const Vector3 place(0.045f * std::cos(a), 0.015f + 0.025f * (i / 4), 0.045f * std::sin(a));
		box(Vector3(0.03f, 0.03f, 0.17f) * size, crusts[i % 3], base + place * size, parent, false)
				->set_rotation({ 0.25f * std::sin(1.7f * a), a, 0.3f * std::cos(a) });
	}
}

} // namespace godot
