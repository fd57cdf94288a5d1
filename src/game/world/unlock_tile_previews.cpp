// The small models on the price tiles.

#include "game/management/farm_water.h"
#include "game/data/entry.h"
#include "game/models/canteen_models.h"
#include "game/models/coffee_models.h"
#include "game/models/home_models.h"
#include "game/models/parts.h"
#include "game/stations/producer.h"
#include "game/world/unlock_tile.h"
#include "support/color.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

using namespace parts;

// What a preview is built on
struct Stand {
	Node3D *root;
	const Entry &entry;

	void put(Node3D *model, float scale = 1, const Vector3 &at = Vector3(), float turn_deg = 0) const {
		model->set_scale(Vector3(scale, scale, scale));
		model->set_position(at);
		if (turn_deg != 0)
			Models::set_yaw_deg(model, turn_deg);
		root->add_child(model);
	}
	void good(const String &kind, const Vector3 &at, float scale = 1) const { put(Models::item(kind), scale, at); }
	String product(const String &fallback = String()) const { return entry.product().is_empty() ? fallback : entry.product(); }
};

Node3D *capped_worker(const Color &shirt, const Color &pants, const Color &overalls, const Color &cap) {
	return Models::person(dictionary_of({ { "shirt", shirt }, { "pants", pants }, { "overalls", overalls }, { "style", "cap" }, { "cap", cap } }));
}

void producer(const Stand &s) {
	const String product = s.product();
	const Producer::Kind &kind = Producer::kind_row(product);
	if (product == "fish") {
		s.put(Models::fish_figure("ff8a65"_c), 1, { -0.35f, 0.3f, 0 }, 39);
		s.put(Models::fish_figure("90a4ae"_c), 1, { 0.35f, 0.3f, 0 }, 81);
	} else if (!Producer::is_livestock(product)) { // what is picked there
		for (float x : { -0.3f, 0.3f })
			s.good(product, { x, 0.1f, 0 }, 1.6f);
		if (product == "honey")
			s.put(AddonModels::bee(), 1.5f, { 0, 0.75f, 0.1f });
	} else if (kind.big) {
		s.put(kind.animal(), product == "calf" ? 0.38f : (product == "wool" ? 0.5f : 0.45f), {}, -35);
	} else {
		Node3D *(*const fowl)() = product == "hen" ? Producer::kind_row("egg").animal : kind.animal; // white ones for the brown hens too
		s.put(fowl(), 0.8f, { -0.35f, 0, 0 }, -41);
		s.put(fowl(), 0.8f, { 0.35f, 0, 0 }, 1);
	}
}

void stall(const Stand &s) {
	s.put(Models::counter(s.entry.color()), 0.4f);
	s.good(s.product("egg"), { 0, 0.45f, 0 });
}

void workshop(const Stand &s) {
	s.put(Models::building(s.entry.roof(), "", s.product()), 0.32f);
}

void restaurant(const Stand &s) {
	workshop(s);
	s.good(s.product("burger"), { 0.45f, 0.2f, 0.45f });
}

void market(const Stand &s) {
	s.put(Models::truck("43a047"_c), 0.36f, {}, -35);
	s.good("calf", { -0.5f, 0, 0.7f }, 0.7f);
	s.good("fish", { 0, 0, 0.7f }, 0.7f);
	s.good("flour", { 0.5f, 0, 0.7f }, 0.7f);
}

void waterman(const Stand &s) {
	s.put(Models::person(FarmWater::worker_look()), 0.5f);
	for (float y : { 0.5f, 0.8f })
		s.good("water", { 0, y, -0.3f }, 0.7f);
	s.put(FarmWater::tank_model(), 0.7f, { 0.55f, 0, 0.35f });
}

void hauler(const Stand &s) {
	const Array kinds = s.entry.kinds();
	const String load = s.product(kinds.is_empty() ? String("egg") : String(kinds[0]));
	s.put(capped_worker("ff9800"_c, "455a64"_c, "ff6f00"_c, "ffd54f"_c), 0.5f);
	for (int i = 0; i < 3; i++)
		s.good(load, { 0, 0.5f + 0.22f * i, -0.3f }, 0.7f);
}

void stack(const Stand &s) {
	for (int i = 0; i < 4; i++)
		s.good("egg", { 0, 0.28f * i, 0 }, 0.9f);
}

void feed(const Stand &s) {
	Models::capsule(0.32f, 0.9f, "d7ccc8"_c, { 0, 0.4f, 0 }, s.root); // the sack
	box({ 0.5f, 0.2f, 0.05f }, "43a047"_c, { 0, 0.45f, -0.31f }, s.root);
	for (int i = 0; i < 5; i++) { // spilt grains
		const float x = UtilityFunctions::randf_range(-0.5, 0.5), z = UtilityFunctions::randf_range(-0.3, 0.3);
		ball(0.06f, "fbc02d"_c, { x, 0.05f, z }, s.root, 12);
	}
}

void magnet(const Stand &s) {
	for (float x : { -0.28f, 0.28f }) {
		box({ 0.22f, 0.6f, 0.22f }, "e53935"_c, { x, 0.4f, 0 }, s.root);
		box({ 0.22f, 0.16f, 0.22f }, "eeeeee"_c, { x, 0.05f, 0 }, s.root);
	}
	box({ 0.78f, 0.22f, 0.22f }, "e53935"_c, { 0, 0.78f, 0 }, s.root);
	s.put(Models::bill(), 1, { 0, 0, -0.6f });
}

void depot(const Stand &s) {
	s.put(Models::depot(), 0.4f);
}

void belt(const Stand &s) {
	box({ 1.4f, 0.08f, 0.4f }, "37474f"_c, { 0, 0.1f, 0 }, s.root);
	for (float z : { -0.22f, 0.22f })
		box({ 1.4f, 0.1f, 0.06f }, "fdd835"_c, { 0, 0.14f, z }, s.root);
	s.good("egg", { -0.45f, 0.16f, 0 });
	s.good("milk", { 0, 0.16f, 0 });
	s.good("flour", { 0.45f, 0.16f, 0 });
}

void land(const Stand &s) {
	s.put(Models::fence(2, true), 1, { 0, 0, 0.1f });
	s.put(Models::tree(1), 0.45f, { 0, 0, -0.35f });
}

void workers(const Stand &s) {
	for (float x : { -0.45f, 0.0f, 0.45f })
		s.put(capped_worker("ffffff"_c, "1976d2"_c, "1976d2"_c, "ff7043"_c), 0.42f, { x, 0, 0 });
}

void shoes(const Stand &s) {
	for (float side : { -1.0f, 1.0f }) {
		Models::set_yaw_deg(box({ 0.32f, 0.25f, 0.6f }, "ff5252"_c, { 0.22f * side, 0.13f, 0 }, s.root), 10 * side);
		box({ 0.34f, 0.07f, 0.62f }, "ffffff"_c, { 0.22f * side, 0.035f, 0 }, s.root); // sole
	}
}

void homes(const Stand &s) {
	Node3D *bed = memnew(Node3D);
	HomeModels::bunk_bed(bed, {}, "c0392b"_c);
	Stand{ bed, s.entry }.put(HomeModels::sleeper(), 1, { 0, HomeModels::bunk_levels()[0] + 0.12f, 0 });
	s.put(bed, 0.5f, {}, 60);
}

void qahwagi(const Stand &s) {
	s.put(Models::person(CoffeeModels::qahwagi_look()), 0.5f);
	s.put(CoffeeModels::tray(false), 1.4f, { 0, 0.5f, -0.3f });
}

void gear(const Stand &s) {
	cylinder(0.45f, 0.45f, 0.2f, "90a4ae"_c, { 0, 0.3f, 0 }, s.root, 10);
	for (int i = 0; i < 6; i++) {
		const float angle = i * Math_TAU / 6;
		box({ 0.18f, 0.2f, 0.25f }, "90a4ae"_c, on_ring(angle, 0.5f, 0.3f), s.root, { 0, -angle, 0 });
	}
	cylinder(0.15f, 0.15f, 0.22f, "455a64"_c, { 0, 0.31f, 0 }, s.root, 8); // hub
}

void golden_gate(const Stand &s) {
	s.put(Models::gate_arch("ffb300"_c), 0.45f);
	ball(0.18f, "ffd54f"_c, { 0, 1.45f, 0 }, s.root, 12);
}

struct Preview {
	const char *kind;
	void (*build)(const Stand &);
};
// clang-format off
constexpr Preview kPreviews[] = {
	{ "producer",      producer },
	{ "stall",         stall },
	{ "machine",       workshop },
	{ "factory",       workshop },
	{ "restaurant",    restaurant },
	{ "market",        market },
	{ "waterman",      waterman },
	{ "hauler",        hauler },
	{ "crew",          hauler },
	{ "stack",         stack },
	{ "feed",          feed },
	{ "magnet",        magnet },
	{ "depot",         depot },
	{ "pantry",        depot },
	{ "belt",          belt },
	{ "truck",         [](const Stand &s) { s.put(Models::truck("1e88e5"_c), 0.38f, {}, -35); } },
	{ "land",          land },
	{ "workers",       workers },
	{ "harvester",     [](const Stand &s) { s.put(Models::tractor("e53935"_c), 0.45f, {}, -30); } },
	{ "shoes",         shoes },
	{ "homes",         homes },
	{ "canteen",       [](const Stand &s) { s.put(CanteenModels::table_set(), 0.42f, {}, -20); } },
	{ "ahwa",          [](const Stand &s) { s.put(CoffeeModels::table(true, true), 0.7f, {}, -20); } },
	{ "qahwagi",       qahwagi },
	{ "machine_speed", gear },
	{ "final",         golden_gate },
};
// clang-format on

} // namespace

Node3D *UnlockTile::_preview(const String &kind) const {
	Node3D *root = memnew(Node3D);
	for (const Preview &preview : kPreviews)
		if (kind == preview.kind)
			preview.build({ root, d });
	return root;
}

} // namespace godot
