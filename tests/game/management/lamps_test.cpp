#include "game/management/services_fixture.h"

#include "game/management/road_lights.h"
#include "game/models/models.h"

#include <godot_cpp/classes/omni_light3d.hpp>

#include <algorithm>

namespace godot {

namespace {

struct Lamps : ServicesTest {
	void set_night(bool night) {
		world()->sky->t = night ? 370 : 100;
		wait(4);
	}
	static float strength() { return Models::farm_material(false)->get_shader_parameter("lamp_on"); }
	static PackedVector3Array glows() { return Models::farm_material(false)->get_shader_parameter("lamp_pos"); }

	template <class T>
	std::vector<T *> named(Node *below, const String &name) const {
		std::vector<T *> found = find_all<T>(below);
		std::erase_if(found, [&name](T *node) { return String(node->get_name()) != name; });
		return found;
	}
	int halos(Node *below) const {
		return int(std::ranges::count_if(find_all<MeshInstance3D>(below), [this](MeshInstance3D *mesh) { return mesh->is_visible() && mesh->get_material_override() == Ref<Material>(services()->halo_mesh()); }));
	}
	// Fails unless bulb, halo and the glow on the ground all agree
	void expect_lit(Node3D *station, bool lit) const {
		const MeshInstance3D *bulb = named<MeshInstance3D>(station, "Bulb").at(0);
		bool glowing = false;
		for (const Vector3 &glow : glows())
			glowing |= glow.z > 0 && Vector2(glow.x, glow.y).is_equal_approx(from_above(bulb->get_global_position()));
		EXPECT_EQ(glowing, lit);
		EXPECT_EQ(halos(station) > 0, lit);
		EXPECT_EQ(bulb->get_material_override() == Ref<Material>(world()->sky->lamp_glow), lit);
	}
};

TEST_F(Lamps, BurnAtNightUntilThePowerFails) {
	calm_farm({ { "coop_a", 2 }, { "coop_b", 1 }, { "coop_c", 1 }, { "stall_egg", 1 } });
	Producer *coop = house("coop_a");
	put_farmer({ -7, 0, -3 });
	set_night(false);
	EXPECT_EQ(halos(world()), 0);
	EXPECT_EQ(strength(), 0);
	EXPECT_FALSE(named<Node3D>(coop, "Grill").at(0)->is_visible_in_tree());

	make_winter();
	set_night(true);
	shot("lamps_coops");
	const MeshInstance3D *grill = named<MeshInstance3D>(coop, "Grill").at(0);
	const Ref<Material> hot = grill->get_material_override();
	EXPECT_TRUE(grill->is_visible_in_tree());
	EXPECT_EQ(strength(), 1);
	expect_lit(coop, true);
	const Vector3 bulb = named<Node3D>(coop, "Bulb").at(0)->get_global_position();
	EXPECT_TRUE(std::ranges::any_of(find_all<OmniLight3D>(), [&](OmniLight3D *light) { return light->is_visible() && light->get_global_position().distance_to(bulb) < 0.2f; }));

	break_down(coop, "electric");
	wait(3);
	shot("lamps_power_cut");
	expect_lit(coop, false);
	expect_lit(house("coop_b"), true);
	EXPECT_NE(grill->get_material_override(), hot);
	services()->job_done(coop);
	wait(3);
	expect_lit(coop, true);
	EXPECT_EQ(grill->get_material_override(), hot);

	set_night(false);
	EXPECT_EQ(halos(world()), 0);
	EXPECT_EQ(strength(), 0);
	set_night(true);
	world()->emit_signal("go_menu");
	ASSERT_TRUE(wait_until([this] { return !world(); }, 5));
	frame();
	EXPECT_EQ(strength(), 0) << "the next farm may be a friend's";
}

TEST_F(Lamps, AFriendsFarmHasItsLampsLakeAndTanksButNoTroubles) {
	frame_s = 0.2;
	play();
	visit_stored(dictionary_of({ { "levels", dictionary_of({ { "coop_a", 2 }, { "stall_egg", 1 }, { "land_dairy", 1 }, { "water_workers", 3 } }) }, { "lots", 2 }, { "boosts", dictionary_of({ { "active", dictionary_of({ { "turbo", 3 } }) } }) } }));
	services()->t_next = 0;
	put_farmer({ -7, 0, -3 });
	set_night(true);
	shot("a_friends_night");
	expect_lit(house("coop_a"), true);
	const FarmWater &water = *world()->water;
	EXPECT_TRUE(water.lake);
	ASSERT_FALSE(water.tanks.empty());
	wait(20);
	EXPECT_EQ(water.tanks[0]->level(), water.tanks[0]->cap);
	EXPECT_TRUE(services()->broken.empty());
	EXPECT_FALSE(logged("TURBO SHOES ENDED") || sees("TURBO"));
}

TEST_F(Lamps, NewLandAndBeltsGetTheirsAndTheNearestSixteenGlow) {
	calm_farm({ { "land_mill", 1 }, { "flour_mill", 1 } });
	wait(3);
	const size_t roads = find_all<RoadLights>().size();
	for (const char *id : { "land_food", "bread_factory", "food_depot", "mayo_factory", "cookie_factory" })
		raise(id, 1);
	raise("bread_factory_belt", 2);
	raise("mayo_factory_belt", 2);
	raise("cookie_factory_belt", 2);
	put_farmer({ 41, 0, -1 });
	set_night(true);
	shot("lamps_belts");
	EXPECT_EQ(find_all<RoadLights>().size(), roads + 1);
	std::vector<float> posts;
	for (const RoadLights *road : find_all<RoadLights>())
		for (int i = 0; i < road->get_child_count(); i++)
			posts.push_back(Object::cast_to<Node3D>(road->get_child(i))->get_position().x);
	std::ranges::sort(posts);
	for (size_t i = 1; i < posts.size(); i++)
		EXPECT_GT(posts[i] - posts[i - 1], 20) << "one stands where two regions meet";

	for (Conveyor *belt : find_all<Conveyor>()) {
		float length = 0;
		for (int i = 1; i < belt->points.size(); i++)
			length += Vector3(belt->points[i]).distance_to(belt->points[i - 1]);
		EXPECT_EQ(halos(belt), int(std::ceil((length - 2) / 4))) << length;
	}
	std::vector<float> distances;
	for (const Node3D *bulb : named<Node3D>(world(), "Bulb"))
		distances.push_back(ground_distance(bulb->get_global_position(), farmer_at()));
	std::ranges::sort(distances);
	ASSERT_GT(distances.size(), 16u);
	for (int i = 0; i < 16; i++)
		EXPECT_NEAR(Vector2(glows()[i].x, glows()[i].y).distance_to(from_above(farmer_at())), distances[i], 0.01) << i;
}

TEST_F(Lamps, TheShopsLightTheirWindowsAtNight) {
	calm_farm({ { "svc_carpenter_1", 1 }, { "svc_electric_1", 1 }, { "svc_vet_1", 1 }, { "svc_pharmacy_1", 1 }, { "svc_plumber_1", 1 }, { "svc_appliance_1", 1 } });
	put_farmer({ -66, 0, -7 });
	for (bool night : { false, true }) {
		set_night(night);
		shot(night ? "shops_night" : "shops_day");
		EXPECT_EQ(std::ranges::count_if(named<Node3D>(world(), "NightGlow"), [](Node3D *glow) { return glow->is_visible(); }), night ? 6 : 0);
	}
}

} // namespace

} // namespace godot
