#include "play/farm_play.h"

#include "game/map/map_plot.h"
#include "game/map/mini_map.h"
#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/stations/customer.h"
#include "game/stations/item.h"
#include "game/stations/item_batch.h"
#include "game/stations/sell_counter.h"
#include "game/world/world.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <map>
#include <set>

namespace godot {

struct MapPlay : FarmPlay {
	MapPlay() { frame_s = 0.05; }
	SharedMap *map() const { return world()->shared_map; }
	MapPlot *plot(int slot) const { return Object::cast_to<MapPlot>(map()->plot_node(slot)); }
	double draw_calls() {
		root->get_texture()->get_image();
		frame(0.001);
		return Performance::get_singleton()->get_monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME);
	}
	void tap_on_mini_map(const Rect2 &part) { tap(find<MiniMap>()->get_global_position() + part.get_center()); }
};

TEST_F(MapPlay, TestMembersLiveOnCopiesOfMyFarm) {
	play({ "--stage=10", "--fakemap=2", "--maptheme=moon", "--faketrade", "--zoom=2" });
	EXPECT_EQ(world()->camera->get_far(), 280);
	EXPECT_NE(log().find("MAP on: theme mountains"), std::string::npos);
	EXPECT_EQ(text(plot(2)->owner_name), "FRIEND 2");
	EXPECT_EQ(SharedMap::plot_offset(-102), Vector3(0, 0, 104));
	EXPECT_EQ(SharedMap::plot_offset(-103), Vector3());
	EXPECT_GT(plot(1)->solids.size(), 2u);
	EXPECT_TRUE(plot(3)->solids.empty());

	ASSERT_EQ(map()->trucks.size(), 1u);
	const SharedMap::Truck truck = map()->trucks[0];
	ASSERT_TRUE(wait_until([&] { return truck.progress() >= 0.5f; }, 16));
	EXPECT_NEAR(truck.node->get_position().x, 240, 2);
	EXPECT_LT(-truck.node->get_basis().get_column(2).x, -0.99f) << "it drives west, face first";
	step(15.5, 0.5);
	EXPECT_TRUE(map()->trucks.empty());
	EXPECT_FALSE(truck.node);
}

TEST_F(MapPlay, AFriendsBuildingsSayWhatTheyAre) {
	play({ "--maxfarm", "--fakemap=2" });
	std::set<std::string> read;
	for (const Label3D *label : find_all<Label3D>(plot(2)))
		read.insert(text(label->get_text()));
	for (const char *board : { "VET CLINIC", "PHARMACY", "FLOUR MILL", "BAKERY", "DINER BAKERY" }) // the last two share a mesh
		EXPECT_TRUE(read.contains(board)) << board;
	EXPECT_FALSE(find_all<MeshInstance3D>(plot(2)->get_node<Node>("Labels")).empty()) << "the ponds have no water";
}

TEST_F(MapPlay, TheMiniMapLeadsToThePlotsAndHome) {
	play({ "--stage=10", "--fakemap=1" });
	MiniMap *mini = find<MiniMap>();
	tap_on_mini_map(mini->toggle_rect());
	const Vector3 start = farmer_at();
	const Vector2 plot = mini->get_global_position() + mini->plot_rect(3).get_center();
	drag(plot, plot + Vector2(40, 0));
	press(plot);
	move(plot + Vector2(40, 0)); // and back
	move(plot);
	release(plot);
	finger_down(0, plot); // a pinch
	finger_down(1, plot + Vector2(50, 0));
	finger_up(1, plot + Vector2(60, 0));
	finger_up(0, plot);
	EXPECT_EQ(farmer_at(), start);
	tap_on_mini_map(mini->plot_rect(3));
	EXPECT_EQ(farmer_at(), Vector3(480, 0, 134));
	expect_text("EMPTY PLOT", 8);
	tap_on_mini_map(mini->toggle_rect()); // it isn't there, and the plot below it is
	EXPECT_EQ(farmer_at(), Vector3(480, 0, 30));
	wait(1);
	shot("before_the_name_sign");

	const Vector3 house = SharedMap::plot_offset(-101) + World::house_pos();
	put_farmer(house + Vector3(0, 0, 7));
	hold(KEY_UP, 2);
	EXPECT_NEAR(farmer_at().z, house.z + 4.15f, 0.1) << "the friend's porch is in the way";

	world()->start_tutorial();
	EXPECT_TRUE(world()->player->at_home()) << "all its steps are there";
	put_farmer(house + Vector3(0, 0, 7));
	frame();
	tap_on_mini_map(mini->plot_rect(0));
	EXPECT_TRUE(world()->player->at_home());
	EXPECT_FALSE(mini->map_shown());
}

TEST_F(MapPlay, ATapOnACardIsNotForThePlotThatComesInItsPlace) {
	play({ "--stage=10", "--fakemap=1" });
	wait(1);
	const Rect2 neighbour = find<MiniMap>()->plot_rect(1);
	put_farmer(Vector3(0, 0, 21)); // on the road, from where the mini-map shows the plots
	for (int taps = 0; taps < 5; taps++) {
		tap_on_mini_map(neighbour);
		EXPECT_LT(farmer_at().x, 400) << taps;
	}
	wait(0.5);
	tap_on_mini_map(neighbour);
	EXPECT_GT(farmer_at().x, 400);
}

TEST_F(MapPlay, LandBoughtBeyondThePlotIsClearedOfTheNeighboursBuildings) {
	play({ "--stage=10", "--fakemap=3" });
	const size_t all = plot(1)->solids.size();
	world()->player->home_area.size.x += 480; // up to the fifth new land, where the neighbour's egg farm lies
	wait(0.6);
	EXPECT_LT(plot(1)->solids.size(), all);
	for (const Rect2 &solid : plot(1)->solids)
		EXPECT_FALSE(world()->player->at_home(SharedMap::plot_offset(-101) + on_ground(solid.get_center())));
	EXPECT_EQ(plot(3)->solids.size(), all);
}

TEST_F(MapPlay, NoCustomerAppearsOrVanishesAtFullSizeBeforeMyEyes) {
	play({ "--stage=10", "--fakemap=1" });
	const SellCounter *stall = world()->station<SellCounter>("stall_egg");
	wait(1); // a new farm's tutorial begins at home
	put_farmer(Vector3(stall->get_global_position().x, 0, stall->spawn_z)); // where they come from and go to
	wait(2);
	std::map<uint64_t, float> sizes;
	int came = 0, went = 0;
	for (int i = 0; i < 1200; i++) {
		frame(frame_s);
		std::map<uint64_t, float> now;
		for (const Customer *customer : find_all<Customer>()) {
			const uint64_t id = customer->get_instance_id();
			now[id] = customer->get_scale().x;
			if (!sizes.contains(id) && i > 0) {
				EXPECT_LT(now[id], 0.4f);
				came++;
			}
			if (customer->mind->leaving && customer->stack->count() > 0) {
				EXPECT_FLOAT_EQ(good_at(customer->stack->items, 0)->get_scale().x, now[id]);
			}
		}
		for (const auto &[id, size] : sizes)
			if (!now.contains(id)) {
				EXPECT_LT(size, 0.4f);
				went++;
			}
		sizes = now;
	}
	EXPECT_GT(came, 3);
	EXPECT_GT(went, 3);
}

TEST_F(MapPlay, NothingOfMyFarmLiesOnTheRoadBesideIt) {
	play({ "--stage=10", "--fakemap=1" });
	for (const bool on_the_map : { true, false }) {
		int beyond = 0;
		for (GeometryInstance3D *shown : find_all<GeometryInstance3D>(world())) {
			const AABB body = shown->get_global_transform().xform(shown->get_aabb());
			const bool is_low = body.get_end().y < 0; // the horizon, below the map's ground
			if (!map()->is_ancestor_of(shown) && shown->is_visible_in_tree() && !is_low && body.get_end().x > SharedMap::gate().x + 2) // a tree's crown may hang over
				beyond++;
		}
		EXPECT_EQ(beyond > 0, !on_the_map) << beyond;
		SharedMap::test_members = 0;
		Net::instance->emit_signal("changed");
	}
}

TEST_F(MapPlay, FourFinishedFarmsAddFewDrawCalls) {
	window = Vector2i(320, 180);
	play({ "--maxfarm", "--fakemap=3", "--maptheme=city", "--night" });
	world()->step_zoom(1);
	put_farmer(SharedMap::plot_offset(-103));
	wait(1.5);
	const double with_map = draw_calls();
	map()->hide();
	const double added = with_map - draw_calls();
	EXPECT_GT(added, 10);
	EXPECT_LE(added, 150);
}

TEST_F(MapPlay, ALoadIsSeenOnEveryFarm) {
	window = Vector2i(320, 180);
	play({ "--stage=10", "--fakemap=3" });
	for (int i = 0; i < 6; i++)
		world()->player->stack->add(Item::spawn("egg", farmer_at()));
	for (int slot = 0; slot < SharedMap::kSlots; slot++) {
		put_farmer(SharedMap::slot_origin(slot) + Vector3(-4, 0, 8)); // before a stall
		world()->snap_camera();
		wait(1.5);
		const double with_load = draw_calls();
		std::vector<MultiMeshInstance3D *> hidden;
		for (MultiMeshInstance3D *goods : find_all<MultiMeshInstance3D>(find<ItemBatch>()))
			if (goods->is_visible() && !goods->get_multimesh()->is_using_custom_data()) {
				goods->hide();
				hidden.push_back(goods);
			}
		EXPECT_LT(draw_calls(), with_load) << "on plot " << slot;
		for (MultiMeshInstance3D *goods : hidden)
			goods->show();
	}
}

} // namespace godot
