// What holds for every model that the gallery names. A new builder needs a line in tests/gallery/, and a row here
// if other code looks something up in it.

#include "game/models/models.h"
#include "register_classes.h"
#include "support/fixture.h"
#include "support/gallery.h"
#include "support/picture.h"

#include <fnmatch.h>

#include <sstream>

namespace godot {

namespace {

constexpr const char *kPetJoints = "Body/FL/Low Body/FR/Low Body/HL/Low Body/HR/Low Body/Neck/Head Body/Tail";

constexpr struct {
	const char *models; // as in the gallery; may hold * and ?
	const char *paths;
} kLookedUp[] = {
	{ "tractor*", "Rollers" },
	{ "fox", "Head" },
	{ "bee", "WingL WingR" },
	{ "carcass*", "Shoulder Ribs Loin Rump" },
	{ "symbol_bank", "Sign" },
	{ "worker_homes_?", "*Screen" }, // a * finds it at any depth
	{ "trade_*_shop*", "NightGlow" },
	{ "pet_dog", kPetJoints },
	{ "pet_dog_baked", kPetJoints },
	{ "pet_dog_baked", "Body/Neck/Head/Jaw" },
	{ "pet_horse*", kPetJoints },
	{ "sheep*", "Leg0 Leg1 Leg2 Leg3 Tail Head" },
	{ "pharmacy*", "NightGlow" },
	{ "guard_fire", "Flame Glow" },
	{ "thief", "Sack" },
	{ "wolf", "Head" },
	{ "cart_?*", "Body WheelL WheelR Bed" },
};

std::vector<const GalleryEntry *> entries(const std::string &pattern) {
	std::vector<const GalleryEntry *> found;
	for (const GalleryEntry *entry = GalleryEntry::first; entry; entry = entry->next)
		if (fnmatch(pattern.c_str(), entry->name.c_str(), 0) == 0)
			found.push_back(entry);
	return found;
}

} // namespace

struct GalleryTest : KestovaTest {
	AABB shown(const GalleryEntry *entry) {
		Node3D *node = entry->build();
		if (!node)
			return AABB();
		const AABB box = shown_box(add(node));
		memdelete(node);
		return box;
	}
	AABB round_its_corners(const GalleryEntry *entry) { // tighter: the box of a turned part is larger than the part
		return Models::merge_all(add(group([entry](Node3D *holder) { holder->add_child(entry->build()); })))->get_aabb();
	}
};

TEST_F(GalleryTest, EveryModelCanBeBuilt) {
	for (const GalleryEntry *entry : entries("*")) {
		const size_t errors_before = errors().size();
		const AABB box = shown(entry);
		EXPECT_TRUE(box.size != Vector3() && box.size.is_finite()) << entry->name << " shows nothing";
		EXPECT_EQ(errors().size(), errors_before) << entry->name;
		EXPECT_EQ(entries(entry->name).size(), 1u) << entry->name << " is the name of two models";
	}
}

// Round parts get coarser and crumbs go, but nothing large is lost, moved or taken from another model's key.
TEST_F(GalleryTest, ABakedModelFillsTheRoomOfTheBuiltOne) {
	reset_statics(); // other tests bake other models under these keys
	for (const GalleryEntry *baked : entries("*_baked")) {
		const std::string &name = baked->name;
		const auto built = entries(name.substr(0, name.rfind('_')));
		ASSERT_EQ(built.size(), 1u) << name;
		const AABB before = round_its_corners(built[0]), after = round_its_corners(baked);
		const float slack = 0.02f + 0.05f * before.size.length();
		EXPECT_LT(before.position.distance_to(after.position), slack) << name;
		EXPECT_LT(before.get_end().distance_to(after.get_end()), slack) << name;
	}
}

// One model for each kind of material, by day and by night.
TEST_F(GalleryTest, AModelLooksTheSameWithOlderDrivers) {
	for (const char *name : { "barrel", "tree", "person_instanced", "cow_instanced", "house_fish", "water_lake", "decor_fountain", "guard_fire_burning", "home_at_night", "map_volcano", "label_two_lines" }) {
		ASSERT_EQ(entries(name).size(), 1u) << name;
		Node3D *model = entries(name)[0]->build();
		frame(); // texts have no box before that
		for (const Season season : { Season::SUMMER, Season::NIGHT }) {
			const auto seen = [&](WithDrivers::Age age) {
				const WithDrivers drivers(age);
				return picture(model, { 64, 64 }, { .shadows = false, .season = season });
			};
			EXPECT_LT(differing_pixels(seen(WithDrivers::NEWER), seen(WithDrivers::OLDER)), 3) << name;
		}
		memdelete(model);
	}
}

TEST_F(GalleryTest, AModelHasTheNodesThatOthersLookUp) {
	for (const auto &row : kLookedUp) {
		EXPECT_FALSE(entries(row.models).empty()) << row.models << " names no model";
		for (const GalleryEntry *entry : entries(row.models)) {
			Node3D *node = add(entry->build());
			std::istringstream paths(row.paths);
			for (std::string path; paths >> path;) {
				const Node *found = path[0] == '*' ? node->find_child(path.c_str(), true, false) : node->get_node_or_null(NodePath(path.c_str()));
				EXPECT_NE(Object::cast_to<Node3D>(found), nullptr) << entry->name << " has no " << path;
			}
			memdelete(node);
		}
	}
}

} // namespace godot
