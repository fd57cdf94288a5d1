// Workshops, yards, the canteen, the coffee house and the pharmacy: what a picture doesn't show at a glance.

#include "game/models/canteen_models.h"
#include "game/models/coffee_models.h"
#include "game/models/parts.h"
#include "support/fixture.h"
#include "support/gallery.h"
#include "support/weak_node.h"

#include <algorithm>
#include <vector>

namespace godot {

struct Premises : KestovaTest {
	struct Part {
		Color color;
		AABB box; // in the model's space
		bool operator==(const Part &) const = default;
	};
	std::vector<Part> parts_of(Node3D *model) {
		const Array nodes = Models::mesh_parts(model->is_inside_tree() ? model : add(model));
		std::vector<Part> parts;
		for (int i = 0; i < int(nodes.size()); i++) {
			const MeshInstance3D *node = live_in<MeshInstance3D>(nodes[i]);
			const Ref<StandardMaterial3D> material = node->get_material_override();
			parts.push_back({ material->get_albedo(), Models::place_in(model, node).xform(node->get_mesh()->get_aabb()) });
		}
		return parts;
	}
	std::vector<AABB> boxes_of(Node3D *model, const Color &color) {
		std::vector<AABB> boxes;
		for (const Part &part : parts_of(model))
			if (part.color.to_rgba32() == color.to_rgba32())
				boxes.push_back(part.box);
		return boxes;
	}
	static Node3D *workshop(const char *product, const Color &color = "123456"_c) { return Buildings::machine_building(color, "TITLE", product); }
};

TEST_F(Premises, AWorkshopHasTheWallsAndPropsOfItsProduct) {
	constexpr int kShell = 267, kPlaster = 11, kWood = 23, kBrick = 33, kStone = 31;
	const struct { const char *product; int walls, props; } shops[] = {
		{ "bread", kWood, 21 }, { "flour", kStone, 29 }, { "oil", kWood, 34 }, { "mayo", kPlaster, 14 }, { "cookies", kBrick, 15 },
		{ "donut", kPlaster, 26 }, { "cake", kPlaster, 28 }, { "icecream", kPlaster, 20 }, { "meat", kBrick, 73 },
		{ "drumstick", kPlaster, 61 }, { "cheese", kStone, 8 }, { "breakfast", kPlaster, 77 }, { "Juice", kPlaster, 0 }, { "", kPlaster, 0 },
	};
	for (const auto &shop : shops) {
		Node3D *model = workshop(shop.product);
		EXPECT_EQ(int(parts_of(model).size()), kShell + shop.walls + shop.props) << shop.product;
		EXPECT_EQ(boxes_of(model, "a5523a"_c).empty(), shop.walls == kStone) << "the red chimney of " << shop.product;
	}
}

TEST_F(Premises, AWorkshopsTitleFitsItsBoardAndShowsAtAnyDistance) {
	for (const char *title : { "MAYO", "COFFEE GRINDER" }) {
		Node3D *model = add(Buildings::machine_building("123456"_c, title, "coffee"));
		const Label3D *label = live_in<Label3D>(model->find_children("*", "Label3D", true, false)[0]);
		frame(); // which lays out its letters
		const float width = label->get_aabb().size.x;
		EXPECT_LT(width, 3) << title;
		EXPECT_GT(width, 1) << title;
		EXPECT_EQ(label->get_visibility_range_end(), 0) << title;
	}
}

TEST_F(Premises, OnlyAnUnlistedWorkshopHasShuttersInItsOwnColour) {
	EXPECT_EQ(boxes_of(workshop("milk"), "123456"_c).size(), 4u);
	for (const char *product : { "bread", "juice", "blanket", "coffee" })
		EXPECT_TRUE(boxes_of(workshop(product), "123456"_c).empty()) << product;
	EXPECT_EQ(boxes_of(workshop("blanket"), "8e5aa8"_c).size(), 4u);
}

TEST_F(Premises, TheSailsSitOnTheMillsAxle) {
	const AABB axle = boxes_of(workshop("flour"), "4e342e"_c).back();
	const Vector3 front_end = axle.get_center() + Vector3(0, 0, axle.size.z / 2);
	EXPECT_LT(front_end.distance_to(add(Buildings::anim("flour"))->get_position()), 0.01f);
}

TEST_F(Premises, WhatIsScatteredLiesTheSameEveryTime) {
	const auto all = [] {
		return group([](Node3D *root) {
			for (Node3D *model : { workshop("cheese"), workshop("juice"), AddonModels::honey_house(), AddonModels::orchard_house("apple"), AddonModels::wool_house(), CoffeeModels::floor(12, 5.3f) })
				root->add_child(model);
		});
	};
	const std::vector<Part> first = parts_of(all());
	EXPECT_FALSE(AddonModels::simple_fruit);
	seed_random(99);
	EXPECT_TRUE(first == parts_of(all()));
}

TEST_F(Premises, ANegativeSeedStillTakesItsPetalsFromTheTable) {
	const Color table[] = { "ffffff"_c, "e53935"_c, "5c8ee6"_c, "ffd54f"_c, "f48fb1"_c };
	for (const auto &[seed, first] : { std::pair(-10, 0), std::pair(-7, 3), std::pair(36, 1) }) {
		const std::vector<Part> parts = parts_of(group([patch = seed](Node3D *root) { AddonModels::flower_patch(root, {}, patch); }));
		ASSERT_EQ(parts.size(), 19u);
		for (int k = 0; k < 5; k++)
			EXPECT_EQ(parts[5 + 3 * k].color.to_rgba32(), table[(first + k) % 5].to_rgba32()) << seed;
	}
}

TEST_F(Premises, TheCanteenGrowsUpToLevelSixAndHasABenchUnderEverySeat) {
	const int parts[] = { 151, 164, 193, 208, 226, 230, 230 };
	for (int level = 1; level <= 7; level++) {
		Node3D *hall = CanteenModels::building(level);
		EXPECT_EQ(int(parts_of(hall).size()), parts[level - 1]) << level;
		const std::vector<AABB> benches = boxes_of(hall, CanteenModels::wood_color());
		ASSERT_EQ(int(benches.size()), 2 * CanteenModels::tables(level));
		for (int seat = 0; seat < 3 * int(benches.size()); seat++)
			EXPECT_TRUE(benches[seat / 3].has_point(CanteenModels::seat_pos(seat / 6, seat % 6) + Vector3(0, 0.43f, 0))) << seat;
	}
	EXPECT_TRUE(CanteenModels::seat_pos(0, 0).is_equal_approx({ -2.6f, 0, -0.58f }));
	EXPECT_TRUE(CanteenModels::seat_pos(3, 5).is_equal_approx({ 2.6f, 0, 2.03f }));
}

TEST_F(Premises, WhatShouldShowIsNotSunkInWhatHoldsIt) {
	const struct { const char *what; Node3D *model; Color shown, holder; } cases[] = {
		{ "cans", CanteenModels::building(5), "43a047"_c, "c62828"_c },
		{ "stew", CanteenModels::building(1), "e5733a"_c, CanteenModels::steel_color().lightened(0.1f) },
		{ "battens", AddonModels::wool_house(), dim("8b5e3c"_c, 0.78f), "8b5e3c"_c },
		{ "water", AddonModels::wool_house(), "4fc3f7"_c, "8f9ba1"_c },
		{ "honey", AddonModels::honey_house(), "e8961a"_c, "f5f5f5"_c },
		{ "window", AddonModels::pharmacy(), dim(ServiceModels::glass_color(), 0.75f), "2fa055"_c },
		{ "window's light", AddonModels::pharmacy(), ServiceModels::glow_color(), dim(ServiceModels::glass_color(), 0.75f) },
		{ "juice", workshop("juice"), "ff9a1f"_c, "8d6e4a"_c },
		{ "coffee", workshop("coffee"), "3b2414"_c, "fafafa"_c },
	};
	for (const auto &row : cases) {
		const std::vector<AABB> shown = boxes_of(row.model, row.shown), holders = boxes_of(row.model, row.holder);
		ASSERT_FALSE(shown.empty() || holders.empty()) << row.what;
		for (const AABB &box : shown)
			for (const AABB &holder : holders)
				EXPECT_FALSE(holder.grow(0.001f).encloses(box)) << row.what; // faces in one plane would flicker
	}
}

TEST_F(Premises, StonesAndTheTankTouchTheirBuildings) {
	Node3D *shed = AddonModels::wool_house();
	const AABB storey = boxes_of(shed, "a49e93"_c).front();
	int front_stones = 0;
	for (const Part &part : parts_of(shed)) {
		const Vector3 centre = part.box.get_center();
		if (!Math::is_equal_approx(part.box.size.z, 0.05f) || centre.y > 0.7f || std::abs(centre.z + 1) > 0.1f)
			continue;
		front_stones++;
		EXPECT_TRUE(part.box.intersects(storey));
		EXPECT_GE(std::abs(centre.x), 0.8f) << "in the doorway";
	}
	EXPECT_GT(front_stones, 5);

	Node3D *kiosk = CoffeeModels::kiosk();
	EXPECT_NEAR(boxes_of(kiosk, "90a4ae"_c).front().position.y, boxes_of(kiosk, "e3d3b2"_c).front().get_end().y, 1e-4);
}

TEST_F(Premises, AShornSheepKeepsItsJoints) {
	const Node3D *woolly = add(AddonModels::sheep(false)), *shorn = add(AddonModels::sheep(true));
	int index = -6;
	for (const char *name : { "Leg0", "Leg1", "Leg2", "Leg3", "Tail", "Head" }) {
		EXPECT_EQ(String(woolly->get_child(index)->get_name()), name);
		EXPECT_EQ(String(shorn->get_child(index++)->get_name()), name);
		EXPECT_EQ(woolly->get_node<Node3D>(name)->get_position(), shorn->get_node<Node3D>(name)->get_position());
	}
}

TEST_F(Premises, AShopsLightsStayOutOfItsBakedMesh) {
	const auto glows = [](const MeshInstance3D *baked) {
		const PackedColorArray colors = baked->get_mesh()->surface_get_arrays(0)[Mesh::ARRAY_COLOR];
		return std::any_of(colors.ptr(), colors.ptr() + colors.size(), [](const Color &color) { return color.to_rgba32() == ServiceModels::glow_color().to_rgba32(); });
	};
	ASSERT_TRUE(glows(add(Models::baked_mesh("whole", Models::fn_node(AddonModels::pharmacy), true, false))));
	EXPECT_FALSE(glows(add(Models::baked_mesh("on_the_map", Models::builder([] { return ServiceModels::without_lights(AddonModels::pharmacy()); }), true, false))));

	for (int shop = 0; shop < 2; shop++) { // the second finds its mesh baked already
		Node3D *pharmacy = add(ServiceModels::bake_shop(AddonModels::pharmacy(), "on_the_farm"));
		const Node3D *lights = pharmacy->get_node<Node3D>("NightGlow");
		EXPECT_FALSE(lights->is_visible());
		EXPECT_EQ(Models::mesh_parts(lights).size(), 7);
		const Array parts = Models::mesh_parts(pharmacy);
		ASSERT_EQ(parts.size(), 8);
		EXPECT_FALSE(glows(live_in<MeshInstance3D>(parts[0])));
		EXPECT_EQ(pharmacy->find_children("*", "Label3D", true, false).size(), 1);
	}
	EXPECT_EQ(Models::mesh_parts(add(ServiceModels::bake_shop(CoffeeModels::kiosk(), "unlit"))).size(), 1);
}

} // namespace godot
