// The two kinds of roof on the farm's buildings. Both are laid in courses of boards with seams, each course in a shade of
// its own. The colour seeds the random draws, so that the same roof never looks different.

#include "game/models/buildings.h"

#include "game/models/flat_mesh.h"
#include "game/models/parts.h"

namespace godot {

using namespace parts;

Color Buildings::roof_tint(const Color &color) {
	return dim(color.lerp("8a5240"_c, 0.3f), 0.94f);
}

void Buildings::gable_roof(Node3D *parent, const Vector3 &position, float width, float depth, float pitch, const Color &roof, const Color &wall, int rows, float overhang) {
	const float half_depth = depth / 2, rise = std::tan(pitch) * half_depth, ridge = position.y + rise + 0.06f;
	const float slope = (half_depth + overhang) / std::cos(pitch), length = width + 2 * overhang, course = slope / rows;
	const int seams = MAX(3, int(length / 0.7f));
	prism(width, depth, rise, dim(wall, 0.94f), position, parent);

	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(rows + roof.to_rgba32() % 997);
	for (float side : { -1.0f, 1.0f }) {
		const Vector3 tilt(side * pitch, 0, 0);
		// `down` from the ridge line along this slope, `out` above it
		const auto on_slope = [&](float x, float down, float out) {
			return Vector3(position.x + x, ridge - down * std::sin(pitch) + out * std::cos(pitch), position.z + side * (down * std::cos(pitch) + out * std::sin(pitch)));
		};
		for (int row = 0; row < rows; row++) {
			const bool odd = row % 2;
			const float down = (row + 0.5f) * course, out = 0.04f + 0.012f * row, shift = odd ? 0.5f : 0;
			const Color color = dim(odd ? dim(roof, 0.9f) : roof, 1 - rng->randf_range(-0.06f, 0.06f));
			box({ length, 0.07f, course + 0.05f }, color, on_slope(0, down, out), parent, tilt);
			for (int i = 0; i < seams; i++)
				box({ 0.025f, 0.075f, 0.8f * course }, dim(color, 0.75f), on_slope((i + 0.5f + shift) * length / (seams + 0.5f) - length / 2, down, out + 0.006f), parent, tilt);
		}
		box({ length + 0.04f, 0.1f, 0.1f }, dim(roof, 0.65f), on_slope(0, slope, 0.02f), parent, tilt); // eave
		box({ width + 0.02f, 0.05f, 0.04f }, dim(wall, 0.55f), position + Vector3(0, -0.03f, side * (half_depth + 0.005f)), parent);
		for (float end : { -1.0f, 1.0f })
			box({ 0.07f, 0.13f, slope + 0.04f }, dim(roof, 0.6f), on_slope(end * (length / 2 + 0.02f), slope / 2, 0.06f), parent, tilt); // barge board
	}
	box({ length + 0.06f, 0.14f, 0.22f }, dim(roof, 0.7f), { position.x, ridge + 0.07f, position.z }, parent);
	box({ length + 0.08f, 0.05f, 0.12f }, roof.lightened(0.15f), { position.x, ridge + 0.15f, position.z }, parent);
}

// --- The barn's ---

float Buildings::profile_height(const Profile &profile, float x) {
	for (int i = 0; i < 4; i++) {
		const Vector2 &a = profile[i], &b = profile[i + 1];
		if (a.x <= x && x <= b.x)
			return a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x);
	}
	return 0;
}

// What the roof lies on: closed at both ends, open below
static void barn_body(Node3D *parent, const Vector3 &position, const Buildings::Profile &profile, float length, const Color &color) {
	const auto at = [&](int i, float end) { return Vector3(profile[i].x, profile[i].y, end * length / 2); };
	FlatMesh faces;
	for (int i = 1; i < 4; i++)
		faces.add(at(0, -1), at(i, -1), at(i + 1, -1));
	for (int i = 1; i < 4; i++)
		faces.add(at(0, 1), at(i + 1, 1), at(i, 1));
	for (int i = 0; i < 4; i++) {
		faces.add(at(i, -1), at(i + 1, 1), at(i + 1, -1));
		faces.add(at(i, -1), at(i, 1), at(i + 1, 1));
	}
	faces.part(color, position, parent);
}

float Buildings::barn_roof(Node3D *parent, const Vector3 &position, float length, float span, const Color &roof, const Color &body, const Color &trim, float overhang) {
	const Profile profile = { {
			{ -0.5f * span, 0 },
			{ -0.31f * span, 0.24f * span },
			{ 0, 0.36f * span },
			{ 0.31f * span, 0.24f * span },
			{ 0.5f * span, 0 },
	} };
	barn_body(parent, position, profile, length, body);
	for (float end : { -1.0f, 1.0f }) {
		for (int i = 1; i <= 12; i++) { // battens
			const float x = -span / 2 + i * span / 13, height = profile_height(profile, x) - 0.04f;
			box({ 0.03f, height, 0.025f }, dim(body, 0.82f), position + Vector3(x, height / 2, end * (length / 2 + 0.012f)), parent);
		}
	}

	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(roof.to_rgba32() % 991);
	const float full = length + 2 * overhang;
	const int seams = MAX(3, int(full / 0.6f));
	for (int k = 0; k < 4; k++) {
		Vector2 a = profile[k], b = profile[k + 1];
		const Vector2 along = (b - a).normalized(), out(-along.y, along.x);
		if (k == 0)
			a -= overhang * along;
		if (k == 3)
			b += overhang * along;
		const Vector3 turn(0, 0, along.angle());
		const auto above = [&](const Vector2 &point, float height, float z) {
			return position + Vector3(point.x + height * out.x, point.y + height * out.y, z);
		};

		const float slope = a.distance_to(b);
		const int rows = k == 0 || k == 3 ? 3 : 2;
		const float course = slope / rows;
		for (int row = 0; row < rows; row++) {
			const bool odd = row % 2;
			const float lift = 0.045f + 0.008f * row, shift = odd ? 0.5f : 0;
			const Vector2 middle = a + (row + 0.5f) * course * along;
			const Color color = dim(odd ? dim(roof, 0.9f) : roof, 1 - rng->randf_range(-0.05f, 0.05f));
			box({ course + 0.04f, 0.08f, full }, color, above(middle, lift, 0), parent, turn);
			for (int i = 0; i < seams; i++)
				box({ 0.8f * course, 0.085f, 0.025f }, dim(color, 0.75f), above(middle, lift + 0.005f, (i + 0.5f + shift) * full / (seams + 0.5f) - full / 2), parent, turn);
		}
		for (float end : { -1.0f, 1.0f })
			box({ slope + 0.06f, 0.12f, 0.08f }, trim, above((a + b) / 2, 0.06f, end * (full / 2 + 0.02f)), parent, turn);
		if (k == 1 || k == 2) // a rail on each knee
			box({ 0.1f, 0.1f, full + 0.04f }, dim(roof, 0.65f), above(profile[k == 1 ? 1 : 3], 0.1f, 0), parent);
	}
	const Vector2 eave = profile[0] - overhang * (profile[1] - profile[0]).normalized();
	for (float side : { 1.0f, -1.0f })
		box({ 0.1f, 0.12f, full + 0.04f }, dim(roof, 0.65f), position + Vector3(side * eave.x, eave.y + 0.02f, 0), parent);
	const float ridge = 0.36f * span;
	box({ 0.24f, 0.14f, full + 0.06f }, dim(roof, 0.7f), position + Vector3(0, ridge + 0.09f, 0), parent);
	return ridge;
}

} // namespace godot
