/*
 * Puts a hat on a head by hanging a few simple shapes on the head's node, so the hat moves with
 * it. The name selects one fixed set of shapes, placed relative to the middle of the head; an
 * unknown name adds nothing. Earlier hats are not removed, so a second call would stack another on
 * top.
 */
#include "game/models/models.h"

#include <cmath>
#include <numbers>

namespace godot {

// The head is a ball of radius 0.27 round its node.
void Models::hat(const String &kind, Node3D *head) {
	if (kind == "tophat") {
		cylinder(0.36f, 0.36f, 0.03f, "212121"_c, { 0, 0.22f, 0 }, head, 16);
		cylinder(0.21f, 0.21f, 0.42f, "212121"_c, { 0, 0.44f, 0 }, head, 14);
		cylinder(0.215f, 0.215f, 0.07f, "c62828"_c, { 0, 0.28f, 0 }, head, 14);
	} else if (kind == "cowboy") {
		cylinder(0.52f, 0.52f, 0.035f, "8d6e63"_c, { 0, 0.2f, 0 }, head, 16);
		cylinder(0.2f, 0.25f, 0.26f, "8d6e63"_c, { 0, 0.34f, 0 }, head, 12);
		cylinder(0.255f, 0.255f, 0.05f, "4e342e"_c, { 0, 0.25f, 0 }, head, 12);
	} else if (kind == "chef") {
		cylinder(0.25f, 0.27f, 0.16f, "fafafa"_c, { 0, 0.25f, 0 }, head, 14);
		sphere(0.3f, "ffffff"_c, { 0, 0.46f, 0 }, head, { 1, 0.75f, 1 }, 12);
	} else if (kind == "crown") {
		cylinder(0.27f, 0.25f, 0.15f, "ffc107"_c, { 0, 0.3f, 0 }, head, 12);
		for (int i = 0; i < 6; i++) {
			// Steps of 60 degrees; i = 6 would fall on i = 0 again.
			const float turn = float(i) * std::numbers::pi_v<float> / 3;
			cylinder(0, 0.07f, 0.17f, "ffc107"_c, { 0.22f * std::cos(turn), 0.45f, 0.22f * std::sin(turn) }, head, 5);
		}
		sphere(0.05f, "e53935"_c, { 0, 0.31f, -0.27f }, head, { 1, 1, 1 }, 6);
	} else if (kind == "helmet") {
		// Its radius exceeds the head's, and its top at about 0.36 clears the skull at 0.27.
		sphere(0.31f, "ffca28"_c, { 0, 0.1f, 0.02f }, head, { 1, 0.85f, 1 }, 14);
		box({ 0.5f, 0.04f, 0.2f }, "ffb300"_c, { 0, 0.08f, -0.3f }, head, true);
		box({ 0.06f, 0.1f, 0.5f }, "ffb300"_c, { 0, 0.38f, 0 }, head, true);
	}
}

} // namespace godot
