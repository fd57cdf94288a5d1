#include "game/map/map_plot.h"

#include "game/data/farm_data.h"
#include "support/fixture.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/label3d.hpp>

#include <algorithm>

namespace godot {

struct FriendsPlot : KestovaTest {
	MapPlot *plot = nullptr;
	int rebuilds = 0;

	void SetUp() override {
		KestovaTest::SetUp();
		plot = memnew(MapPlot);
		plot->owner = 7;
		plot->connect("solids_changed", fn(plot, [this] { rebuilds++; }));
		add(plot);
	}
	void show(const Variant &regions, const Variant &levels, const Variant &extras = "", const Variant &moves = "") {
		plot->refresh(dictionary_of({ { "r", regions }, { "b", levels }, { "x", extras }, { "m", moves }, { "rev", rebuilds } }));
		step(0.5);
	}
	bool is_solid_near(const Vector2 &place) const {
		return std::ranges::any_of(plot->solids, [&](const Rect2 &solid) { return solid.grow(2).has_point(place); });
	}
	template <class T>
	std::vector<T *> below(const Node *parent, const char *type, bool deep) const {
		std::vector<T *> found;
		const Array nodes = parent->find_children("*", type, deep, false);
		for (int i = 0; i < nodes.size(); i++)
			found.push_back(live_in<T>(nodes[i]));
		return found;
	}
	std::vector<MeshInstance3D *> meshes() const { return below<MeshInstance3D>(plot, "MeshInstance3D", false); }
	std::vector<Node3D *> tokens() const { return below<Node3D>(plot->get_node<Node>("Tokens"), "Node3D", false); }
	std::vector<Label3D *> labels() const { return below<Label3D>(plot->get_node<Node>("Labels"), "Label3D", true); }
	int64_t corners() const {
		int64_t count = 0;
		for (const MeshInstance3D *part : meshes())
			count += PackedVector3Array(part->get_mesh()->surface_get_arrays(0)[Mesh::ARRAY_VERTEX]).size();
		return count;
	}
};

TEST_F(FriendsPlot, APurchaseRedrawsItsRegionAndARepeatNothing) {
	show("eggs,mill", dictionary_of({ { "coop_a", 3 } }));
	const std::vector<MeshInstance3D *> before = meshes();
	const std::vector<WeakNode<Node3D>> kept(before.begin(), before.end());
	ASSERT_EQ(labels().size(), 1u);
	EXPECT_TRUE(labels()[0]->get_text().ends_with(" LV3"));
	EXPECT_EQ(tokens().size(), 2u + 3u) << "hens and hands";
	show("eggs,mill", dictionary_of({ { "coop_a", 3 } }));
	EXPECT_EQ(rebuilds, 1);

	const Vector2 mill = FarmData::entry_by_id("flour_mill")["pos"];
	EXPECT_FALSE(is_solid_near(mill));
	show("eggs,mill", dictionary_of({ { "coop_a", 3 }, { "flour_mill", 1 } }));
	EXPECT_TRUE(is_solid_near(mill));
	EXPECT_EQ(std::ranges::count_if(kept, [](const WeakNode<Node3D> &node) { return !node; }), 1);
	EXPECT_EQ(meshes().size(), before.size());
}

TEST_F(FriendsPlot, WithoutLandOnlyTheTreesStay) {
	show("", Dictionary());
	const int64_t trees = corners();
	show("eggs,service", dictionary_of({ { "coop_a", 20 }, { "stall_egg", 1 } }), "barn@eggs@0");
	EXPECT_GT(corners(), trees);
	show("", dictionary_of({ { "coop_a", 20 } }));
	EXPECT_EQ(corners(), trees);
	EXPECT_TRUE(plot->solids.empty() && tokens().empty() && labels().empty());
}

TEST_F(FriendsPlot, AMovedHouseLeavesItsAnimalsBehind) {
	const Vector2 home = FarmData::entry_by_id("coop_a")["pos"];
	show("eggs,mill", dictionary_of({ { "coop_a", 1 } }), "", "coop_a@mill@9");
	EXPECT_TRUE(is_solid_near(FarmData::slot_middle("mill", 1)));
	EXPECT_FALSE(is_solid_near(home));
	EXPECT_NEAR(tokens()[0]->get_position().x, home.x, 3);
}

TEST_F(FriendsPlot, HandsWalkFaceFirstAlongTheOpenLandWhileSomebodyLooks) {
	show("service,eggs,mill", Dictionary());
	Node3D *hand = tokens().at(0);
	EXPECT_EQ(hand->get_position().x, -11);
	add(memnew(Camera3D))->make_current();
	step(0.1);
	float east = -11;
	for (int i = 0; i < 70; i++) {
		const Vector3 before = hand->get_position(), faced = -hand->get_basis().get_column(2);
		step(1, 1);
		if (faced.is_equal_approx(-hand->get_basis().get_column(2))) {
			EXPECT_GT(faced.dot(hand->get_position() - before), 1);
		}
		east = std::max(east, hand->get_position().x);
	}
	EXPECT_NEAR(east, 34, 1);
}

TEST_F(FriendsPlot, EverythingInTheCatalogueCanStandOnIt) {
	Dictionary levels;
	const Array catalog = FarmData::catalog(), types = FarmData::kinds().keys(), regions = FarmData::regions();
	for (int i = 0; i < catalog.size(); i++)
		levels[read_text(catalog[i], "id")] = 20;
	PackedStringArray extras;
	for (int i = 0; i < types.size(); i++)
		extras.push_back(vformat("%s@%s@%d", types[i], read_text(regions[i / 2], "id"), i % 2));
	show("eggs", levels, String(",").join(extras));
	for (int i = 0; i < types.size(); i++)
		EXPECT_TRUE(is_solid_near(FarmData::slot_middle(read_text(regions[i / 2], "id"), i % 2) - Vector2(2, 1))) << text(types[i]);
	EXPECT_LE(tokens().size(), 8u * 3 + 3);
}

TEST_F(FriendsPlot, AHostileSummaryShowsNoMoreThanAFarmCould) {
	show("eggs", dictionary_of({ { "coop_a", 99 } }), "coop@eggs@1");
	const int64_t honest = corners();

	Dictionary odd_levels = dictionary_of({ { "coop_a", 1e300 }, { "coop_b", -4 }, { "coop_c", "9" }, { "barn_a", Math_NAN }, { "%s%d", 3 } });
	odd_levels[Vector2()] = odd_levels[17] = 3;
	for (int i = 0; i < 20000; i++)
		odd_levels[itos(i)] = i;
	show(String("eggs,,nowhere,").repeat(50000), odd_levels, "@@,coop@eggs,coop@moon@0,castle@eggs@0,coop@eggs@0@0," + String("coop@eggs@99999999999999999999999,").repeat(50000),
			String("coop_a@@,@eggs@x,").repeat(50000));
	EXPECT_EQ(corners(), honest);

	const Variant junk[] = { Variant(), true, -1, 1e300, Array::make(Array()), Vector3(), PackedByteArray(), dictionary_of({ { "eggs", Dictionary() } }), plot };
	for (const Variant &value : junk) {
		show(value, value, value, value);
		EXPECT_TRUE(plot->solids.empty());
		show("eggs", value, value, value);
		EXPECT_EQ(plot->solids.size(), 2u) << "the farmhouse and its porch";
	}
}

} // namespace godot
