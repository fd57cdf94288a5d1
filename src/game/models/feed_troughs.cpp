// The troughs beside the animals' houses. The station puts the feed in them.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

static void add_grain_feeder(Node3D *root) {
	const Color wood = "a57b4f"_c, dark = "6d4c35"_c;
	for (float x : { -0.7f, 0.7f })
		box({ 0.08f, 0.06f, 0.5f }, dark, { x, 0.03f, 0 }, root); // feet
	box({ 1.6f, 0.04f, 0.36f }, dim(wood, 0.85f), { 0, 0.08f, 0 }, root);
	for (float s : { -1.0f, 1.0f }) {
		box({ 1.6f, 0.16f, 0.04f }, wood, { 0, 0.16f, 0.17f * s }, root, { 0.25f * s, 0, 0 });
		box({ 1.6f, 0.03f, 0.06f }, wood.lightened(0.1f), { 0, 0.245f, 0.19f * s }, root); // lip
	}
	for (float x : { -0.8f, 0.8f })
		box({ 0.04f, 0.2f, 0.42f }, dim(wood, 0.9f), { x, 0.15f, 0 }, root); // ends
	box({ 1.52f, 0.02f, 0.28f }, "3e2c1e"_c, { 0, 0.105f, 0 }, root); // inside
	for (float x : { -0.78f, 0.78f })
		box({ 0.05f, 0.3f, 0.05f }, dark, { x, 0.3f, 0 }, root); // uprights
	roller(0.03f, 1.58f, "c8955f"_c, { 0, 0.43f, 0 }, root, 6); // keeps the hens from perching
	for (float x : { -0.6f, -0.3f, 0.0f, 0.3f, 0.6f })
		roller(0.034f, 0.02f, dark, { x, 0.43f, 0 }, root, 6); // collars
}

static void add_hay_manger(Node3D *root) {
	const Color wood = "a57b4f"_c, iron = "9aa7ad"_c;
	for (float x : { -0.72f, 0.72f })
		for (float z : { -0.2f, 0.2f })
			box({ 0.08f, 0.3f, 0.08f }, "6d4c35"_c, { x, 0.15f, z }, root); // legs
	box({ 1.6f, 0.05f, 0.5f }, dim(wood, 0.85f), { 0, 0.2f, 0 }, root); // bed
	for (float s : { -1.0f, 1.0f }) {
		box({ 1.6f, 0.2f, 0.05f }, wood, { 0, 0.3f, 0.225f * s }, root);
		box({ 0.05f, 0.2f, 0.5f }, dim(wood, 0.92f), { 0.775f * s, 0.3f, 0 }, root); // end
		for (float y : { 0.24f, 0.3f, 0.36f })
			box({ 1.6f, 0.012f, 0.012f }, dim(wood, 0.8f), { 0, y, 0.252f * s }, root); // grain
	}
	box({ 1.5f, 0.02f, 0.4f }, "3e2c1e"_c, { 0, 0.23f, 0 }, root); // inside
	for (float x : { -0.6f, 0.6f })
		box({ 0.04f, 0.21f, 0.52f }, iron, { x, 0.3f, 0 }, root); // rack ends
	for (float z : { -0.225f, 0.225f })
		beam(root, { -0.78f, 0.45f, z }, { 0.78f, 0.45f, z }, 0.014f, iron, 5); // rails
	for (int k = 0; k < 9; k++)
		for (float z : { -0.225f, 0.225f })
			beam(root, { -0.72f + 0.18f * k, 0.4f, z }, { -0.72f + 0.18f * k, 0.45f, z }, 0.009f, iron, 4);
}

Node3D *AddonModels::feed_trough(const String &feed) {
	Node3D *root = memnew(Node3D);
	(feed == "corn" ? add_grain_feeder : add_hay_manger)(root);
	return root;
}

} // namespace godot
