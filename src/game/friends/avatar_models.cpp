#include "game/friends/avatar_models.h"

#include "game/models/parts.h"

#include <algorithm>

namespace godot {

using namespace parts;

namespace {

using enum AvatarPreset::Style;
constexpr bool kBoy = false, kGirl = true;

const Color kSkinTones[] = { "f8d9bf"_c, "f2c29b"_c, "e0a978"_c, "c68652"_c, "9a5f36"_c, "6e4127"_c };

// Under a scarf the hair's colour only shows in the brows.
const AvatarPreset kPresets[] = {
	{ "b1", kBoy,  1, "6b3b1f"_c, SHORT,    "e53935"_c, "ffe082"_c },
	{ "b2", kBoy,  3, "2b1d16"_c, CAP,      "fafafa"_c, "b3e5fc"_c, { .cap = "1e88e5"_c } },
	{ "b3", kBoy,  0, "c58b3a"_c, SHORT,    "43a047"_c, "c5e1a5"_c, { .hat = "f2c14e"_c } },
	{ "b4", kBoy,  5, "1b1210"_c, CURLY,    "ffb300"_c, "ffccbc"_c },
	{ "b5", kBoy,  0, "f4d36b"_c, SPIKY,    "3949ab"_c, "d1c4e9"_c },
	{ "b6", kBoy,  4, "1b1210"_c, BUZZ,     "00897b"_c, "b2dfdb"_c, { .glasses = true } },
	{ "b7", kBoy,  2, "4e342e"_c, SHORT,    "8d6e63"_c, "ffe0b2"_c, { .acc = "cowboy" } },
	{ "b8", kBoy,  1, "c0562b"_c, SIDE,     "5e35b1"_c, "f8bbd0"_c, { .freckles = true } },
	{ "g1", kGirl, 1, "6b3b1f"_c, LONG,     "ec407a"_c, "fff59d"_c },
	{ "g2", kGirl, 2, "3e2723"_c, HIJAB,    "ad1457"_c, "ffe0ec"_c, { .scarf = "f06292"_c } },
	{ "g3", kGirl, 0, "f2cf6a"_c, PIGTAILS, "29b6f6"_c, "ffccbc"_c },
	{ "g4", kGirl, 4, "1b1210"_c, BUN,      "ffa000"_c, "b2ebf2"_c, { .flower = "ff7043"_c } },
	{ "g5", kGirl, 1, "3e2723"_c, HIJAB,    "00695c"_c, "e1f5fe"_c, { .scarf = "26a69a"_c } },
	{ "g6", kGirl, 5, "1b1210"_c, PUFFS,    "8e24aa"_c, "c8e6c9"_c },
	{ "g7", kGirl, 0, "b5452a"_c, PONYTAIL, "fafafa"_c, "dcedc8"_c, { .cap = "e53935"_c } },
	{ "g8", kGirl, 3, "3e2723"_c, HIJAB,    "f2c14e"_c, "fce4ec"_c, { .scarf = "7e57c2"_c, .glasses = true } },
};

// --- The face

void eye(Node3D *head, float side, const AvatarPreset &who) {
	const float x = 0.095f * side;
	sphere(0.052f, "ffffff"_c, { x, 0.04f, -0.23f }, head, { 1, 1.15f, 0.5f }, 10);
	sphere(0.034f, "3e2723"_c, { x, 0.035f, -0.255f }, head, { 1, 1.1f, 0.5f }, 8);
	ball(0.011f, "ffffff"_c, { x + 0.012f, 0.05f, -0.272f }, head, 5); // one light shines in both
	box({ 0.09f, who.girl ? 0.02f : 0.026f, 0.03f }, dim(who.hair, 0.75f), { x, 0.125f, -0.245f }, head, { 0, 0, 0.04f * side });
	if (!who.girl)
		return;
	box({ 0.032f, 0.012f, 0.012f }, "2b1d16"_c, { 0.13f * side, 0.07f, -0.255f }, head, { 0, 0, -0.4f * side }); // lashes
	box({ 0.032f, 0.012f, 0.012f }, "2b1d16"_c, { 0.146f * side, 0.082f, -0.255f }, head, { 0, 0, -0.7f * side });
}

void face(Node3D *head, const Color &skin, const AvatarPreset &who) {
	sphere(0.27f, skin, {}, head, { 1, 1.02f, 1 }, 18);
	for (float side : { -1, 1 }) {
		sphere(0.06f, dim(skin, 0.94f), { 0.265f * side, 0, 0 }, head, { 0.6f, 1, 0.8f }, 8); // ear
		sphere(0.045f, "f28b82"_c, { 0.15f * side, -0.07f, -0.21f }, head, { 1, 0.6f, 0.4f }, 8); // cheek
		eye(head, side, who);
	}
	sphere(0.045f, dim(skin, 0.92f), { 0, -0.03f, -0.27f }, head, { 1, 0.9f, 1 }, 8); // nose
	for (int i = -3; i <= 3; i++) { // a smile of beads
		const float t = i / 3.0f;
		ball(0.017f, who.girl ? "c75b6b"_c : "8d3b3b"_c, { 0.065f * t, -0.15f + 0.03f * t * t, -0.258f + 0.02f * t * t }, head, 6);
	}
	if (who.with.freckles)
		for (float side : { -1, 1 })
			for (const Vector2 &spot : { Vector2(0.12f, -0.03f), Vector2(0.15f, -0.05f), Vector2(0.18f, -0.03f) })
				ball(0.009f, dim(skin, 0.7f), { spot.x * side, spot.y, -0.25f }, head, 4);
}

// --- Hair

void hair_cap(Node3D *head, const Color &hair, bool fringe) {
	sphere(0.287f, hair, { 0, 0.08f, 0.05f }, head, { 1, 0.86f, 0.98f }, 12);
	if (fringe)
		sphere(0.19f, hair, { 0.04f, 0.2f, -0.2f }, head, { 1, 0.36f, 0.42f }, 10)->set_rotation({ -0.5f, 0, -0.25f });
}

// On a spiral over a whole ball, or over the top of a head, where they leave the face free
void curls(Node3D *parent, const Color &hair, int count, float radius, float size, bool full) {
	for (int i = 0; i < count; i++) {
		const float y = 1 - (i + 0.5f) / count * (full ? 2 : 1.15f);
		const Vector3 at = on_ring(float(kGoldenAngle * i), radius * std::sqrt(std::max(0.0f, 1 - y * y)), radius * y);
		if (full || at.y >= 0.17f || at.z >= -0.12f)
			ball(size, hair.lightened(0.05f * (i % 3)), full ? at : at + Vector3(0, 0.07f, 0.03f), parent, 8);
	}
}

void peak(Node3D *head, const Color &cap, float height) {
	cylinder(0.2f, 0.2f, 0.03f, dim(cap, 0.88f), { 0, height, -0.27f }, head, 14)->set_scale({ 1, 1, 0.75f });
}

void hijab(Node3D *head, Node3D *root, const Color &scarf) {
	sphere(0.3f, scarf, { 0, 0.05f, 0.075f }, head, { 1.02f, 1.12f, 0.95f }, 18); // hood
	cylinder(0.21f, 0.4f, 0.34f, scarf, { 0, -0.38f, 0.04f }, root, 20); // drape
	sphere(0.25f, scarf, { 0, -0.24f, 0.03f }, root, { 1, 0.9f, 0.9f }, 14); // under the chin
	ball(0.03f, "fff59d"_c, { 0.17f, -0.18f, -0.19f }, head, 6); // pin
}

void hair_style(Node3D *head, Node3D *root, const AvatarPreset &who) {
	const Color &hair = who.hair;
	switch (who.style) {
		case SHORT:
			hair_cap(head, hair, false);
			for (float x : { -0.1f, 0.0f, 0.1f })
				sphere(0.09f, hair, { x, 0.24f, -0.17f }, head, { 1, 0.6f, 0.9f }, 8)->set_rotation({ -0.4f, 0, 0 });
			break;
		case CAP: {
			const Color cap = who.with.cap.value_or("e53935"_c);
			hair_cap(head, hair, false);
			sphere(0.288f, cap, { 0, 0.12f, 0.02f }, head, { 1, 0.75f, 1 }, 12);
			peak(head, cap, 0.17f);
			ball(0.03f, dim(cap, 0.75f), { 0, 0.3f, 0.02f }, head, 6);
		} break;
		case SPIKY:
			hair_cap(head, hair, false);
			for (int i = -3; i <= 3; i++) {
				const float a = 0.38f * i;
				cylinder(0, 0.075f, 0.2f, hair, { 0.17f * std::sin(a), 0.27f - 0.05f * std::abs(a), -0.02f + 0.04f * std::abs(a) }, head, 6)->set_rotation({ -0.35f, 0, -0.9f * a });
			}
			break;
		case CURLY:
			hair_cap(head, hair, false);
			curls(head, hair, 26, 0.285f, 0.075f, false);
			break;
		case BUZZ:
			sphere(0.278f, hair.lightened(0.08f), { 0, 0.07f, 0.04f }, head, { 1, 0.84f, 0.98f }, 12);
			break;
		case SIDE:
			hair_cap(head, hair, false);
			sphere(0.2f, hair, { 0.07f, 0.21f, -0.18f }, head, { 1.15f, 0.36f, 0.5f }, 10)->set_rotation({ -0.45f, 0, -0.35f });
			break;
		case LONG:
			hair_cap(head, hair, true);
			sphere(0.26f, hair, { 0, -0.2f, 0.12f }, head, { 1.05f, 1.1f, 0.6f }, 12);
			for (float x : { -0.25f, 0.25f })
				sphere(0.12f, hair, { x, -0.22f, 0.02f }, head, { 0.62f, 1.9f, 0.8f }, 10);
			break;
		case BUN:
			hair_cap(head, hair, true);
			ball(0.14f, hair, { 0, 0.31f, 0.13f }, head, 12);
			break;
		case PIGTAILS:
			hair_cap(head, hair, true);
			for (float side : { -1, 1 }) {
				sphere(0.13f, hair, { 0.34f * side, -0.02f, 0.08f }, head, { 0.85f, 1.35f, 0.85f }, 10);
				ball(0.045f, "ec407a"_c, { 0.3f * side, 0.12f, 0.06f }, head, 8);
			}
			break;
		case PONYTAIL:
			hair_cap(head, hair, true);
			sphere(0.12f, hair, { 0.24f, -0.26f, 0.04f }, head, { 0.62f, 1.7f, 0.7f }, 10);
			sphere(0.04f, "ffd54f"_c, { 0.25f, -0.04f, 0.05f }, head, { 1.2f, 0.8f, 1.2f }, 8);
			if (who.with.cap) {
				sphere(0.29f, *who.with.cap, { 0, 0.13f, 0.02f }, head, { 1, 0.72f, 1 }, 12);
				peak(head, *who.with.cap, 0.18f);
			}
			break;
		case PUFFS:
			hair_cap(head, hair, true);
			for (float x : { -0.21f, 0.21f }) {
				Node3D *puff = Models::pivot(head, { x, 0.27f, 0.05f }, {});
				curls(puff, hair, 12, 0.11f, 0.06f, true);
				ball(0.1f, hair, {}, puff, 12);
			}
			break;
		case HIJAB:
			hijab(head, root, who.with.scarf.value_or("f06292"_c));
			break;
	}
}

// --- What is worn over it

void brimmed_hat(Node3D *head, const Color &straw) {
	cylinder(0.42f, 0.42f, 0.035f, straw, { 0, 0.2f, 0 }, head, 18);
	cylinder(0.2f, 0.25f, 0.22f, straw, { 0, 0.32f, 0 }, head, 14);
	cylinder(0.255f, 0.255f, 0.05f, "c0392b"_c, { 0, 0.25f, 0 }, head, 14);
}

void flower(Node3D *head, const Color &petals) {
	for (int i = 0; i < 5; i++) {
		const float angle = kFullTurn * i / 5;
		ball(0.035f, petals, { 0.2f + 0.035f * std::cos(angle), 0.2f + 0.035f * std::sin(angle), -0.17f }, head, 6);
	}
	ball(0.025f, "ffeb3b"_c, { 0.2f, 0.2f, -0.19f }, head, 6);
}

void glasses(Node3D *head) {
	for (float x : { -0.095f, 0.095f })
		torus(0.05f, 0.068f, "37474f"_c, { x, 0.04f, -0.285f }, head, 24, 8)->set_rotation({ kRightAngle, 0, 0 });
	box({ 0.06f, 0.014f, 0.014f }, "37474f"_c, { 0, 0.05f, -0.29f }, head);
}

} // namespace

std::span<const AvatarPreset> AvatarModels::presets() {
	return kPresets;
}

const AvatarPreset *AvatarModels::preset(const String &id) {
	for (const AvatarPreset &preset : kPresets)
		if (id == preset.id)
			return &preset;
	return nullptr;
}

Node3D *AvatarModels::bust(const AvatarPreset &preset) {
	const Color &skin = kSkinTones[std::clamp(preset.skin, 0, int(std::size(kSkinTones)) - 1)];
	Node3D *root = memnew(Node3D);
	sphere(0.4f, preset.shirt, { 0, -0.5f, 0.03f }, root, { 1.12f, 0.48f, 0.78f }, 18);
	if (preset.style != HIJAB) {
		cylinder(0.13f, 0.17f, 0.08f, dim(preset.shirt, 0.86f), { 0, -0.3f, 0 }, root, 14); // collar
		cylinder(0.1f, 0.11f, 0.18f, dim(skin, 0.94f), { 0, -0.22f, 0 }, root, 12); // neck
	}
	Node3D *head = Models::pivot(root, {}, {});
	face(head, skin, preset);
	hair_style(head, root, preset);
	if (preset.with.hat)
		brimmed_hat(head, *preset.with.hat);
	if (preset.with.acc)
		Models::hat(preset.with.acc, head);
	if (preset.with.flower)
		flower(head, *preset.with.flower);
	if (preset.with.glasses)
		glasses(head);
	return root;
}

} // namespace godot
