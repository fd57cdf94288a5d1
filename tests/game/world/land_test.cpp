#include "game/world/world_fixture.h"

#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/stations/customer.h"
#include "game/stations/diner_tables.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "game/stations/truck_depot.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>

namespace godot {

namespace {

struct Land : WorldTest {
	std::string fences() const {
		Array at = world()->fences.keys();
		at.sort();
		std::string all;
		for (int i = 0; i < at.size(); i++)
			all += std::to_string(int(at[i])) + " ";
		return all;
	}
};

TEST_F(Land, BoughtLandLosesItsCoverAndItsFenceAndCanBeWalkedOn) {
	play_farm({ { "coop_a", 5 }, { "coop_b", 5 }, { "coop_c", 5 }, { "stall_egg", 4 }, { "stall_egg2", 4 }, { "stack", 4 }, { "shoes", 3 }, { "corn_workers", 3 }, { "corn_seller", 3 } }, { { "money", 700 } });
	EXPECT_EQ(fences(), "-60 -12 12 ");
	EXPECT_FALSE(world()->region_covers.has("service"));
	put_farmer({ -10, 0, -29 });
	hold(KEY_A, 1);
	EXPECT_NEAR(farmer_at().x, -11.4f, 0.01f);
	world()->travel("dairy");
	expect_text("LOCKED: BUY THE LAND FIRST", 10);
	EXPECT_NEAR(farmer_at().x, -11.4f, 0.01f);

	const WeakNode<MeshInstance3D> fence(world()->fences[-12.0]);
	const PackedVector3Array corners = fence->get_mesh()->surface_get_arrays(0)[Mesh::ARRAY_VERTEX];
	for (const Vector3 &corner : corners)
		ASSERT_FALSE(corner.z > -1.4f && corner.z < 2.3f) << "a van or the road runs into it";
	const WeakNode<Node3D> cover(world()->region_covers["dairy"]);
	ASSERT_EQ(text(world()->buy_tile("land_dairy")), "");
	EXPECT_EQ(fences(), "-60 -36 12 ");
	EXPECT_TRUE(cover && fence) << "they sink first";
	hold(KEY_A, 2);
	EXPECT_FALSE(cover || fence);
	EXPECT_LT(farmer_at().x, -15);

	EXPECT_GT(world()->player->second_home_area.size.x, 0);
	world()->open_region("oil", true);
	EXPECT_TRUE(world()->player->home_area.is_equal_approx(Rect2(-83.4f, -31, 94.8f, 36.2f))) << "the services have joined the farm";
	EXPECT_EQ(world()->player->second_home_area, Rect2());
}

TEST_F(Land, TravelTakesTheFarmerOutOfHisChairAndPaysNoTileAtTheGate) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 } }, { { "money", 1000 } });
	put_farmer(World::house_pos() + World::seat_offset());
	carry("egg", 1);
	wait(1);
	EXPECT_FALSE(world()->player->chair) << "not with full hands";
	stack()->take()->queue_free();
	wait(2);
	EXPECT_EQ(world()->player->chair.get(), world()->seat);
	shot("house");

	world()->travel("eggs");
	wait(2);
	EXPECT_EQ(farmer_at(), world()->tile_of("shoes")->get_position());
	EXPECT_NEAR(world()->player->model->get_position().y, 0, 0.01f);
	EXPECT_EQ(world()->money, 1000);
}

TEST_F(Land, NothingLeavesTheFarmerInsideABuilding) {
	const auto expect_outside = [&](const char *whatever_happened, const Vector3 &near) {
		const Vector3 at = farmer_at();
		for (const Rect2 &building : world()->player->blockers)
			EXPECT_FALSE(building.grow(0.3f).has_point(from_above(at))) << whatever_happened << ": " << text(at);
		EXPECT_TRUE(world()->player->at_home()) << whatever_happened << ": " << text(at);
		EXPECT_LT(ground_distance(at, near), 6) << whatever_happened << ": " << text(at);
	};
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "barn_a", 1 }, { "land_mill", 1 }, { "flour_mill", 1 } });
	const Vector3 house = World::house_pos(), mill = world()->station<Machine>("flour_mill")->get_position();
	put_farmer(house + World::seat_offset());
	ASSERT_TRUE(wait_until([&] { return bool(world()->player->chair); }, 2));
	wait(1);
	play_again();
	expect_outside("the game was closed while he sat on his porch", house + World::seat_offset());
	shot("after_the_porch");

	world()->teleport(mill, "");
	expect_outside("a journey to a mill", mill);

	const Vector3 site = on_ground(FarmData::slot_middle("mill", 0));
	put_farmer(site);
	world()->move_building("flour_mill", "mill", 0);
	wait_for_farm();
	expect_outside("the mill moved onto him", site);

	put_farmer({ -16, 0, -10 });
	world()->foreclose("dairy");
	wait_for_farm();
	expect_outside("his land was taken away", { -16, 0, -10 });

	visit_stored(dictionary_of({ { "levels", world()->levels }, { "lots", 2 }, { "state", dictionary_of({ { "px", -7 }, { "pz", -10.5f } }) } }));
	expect_outside("a visit to a friend whose coop stands there", { -7, 0, -10.5f });
}

TEST_F(Land, AJourneyTakesAlongThePetsThatAreNotSentHome) {
	play_farm({ { "land_dairy", 1 }, { "land_mill", 1 } }, { { "pets", Array::make("dog", "cat", "pig", "horse") }, { "pets_home", Array::make("cat") } });
	for (const char *region : { "dairy", "mill", "service" }) {
		world()->travel(region);
		hold(KEY_S, 1); // to the edge of his land
		wait(20); // time for a stroll
		for (const char *kind : { "dog", "pig", "horse" })
			EXPECT_LT(ground_distance(live_in<Node3D>(world()->pet_nodes[kind])->get_position(), farmer_at()), 29) << kind << " in " << region;
		EXPECT_LT(ground_distance(live_in<Node3D>(world()->pet_nodes["cat"])->get_position(), World::pet_spot(1)), 0.2f);
	}
}

TEST_F(Land, TheCameraStaysWithAFarmerWhoWasJustTakenSomewhere) {
	play();
	world()->teleport({ 5, 0, -3 }, "");
	world()->_focus({ -8, 0, -20 }, 2);
	wait(1);
	EXPECT_LT(world()->cam_at.distance_to(farmer_at()), 0.1f);
	world()->money = 1000;
	ASSERT_EQ(text(world()->buy_decor("flowers")), "");
	EXPECT_GT(world()->focus_t, 0) << "it may stand far off";
	put_farmer({ 1, 0, -3 });
	world()->_focus({ -8, 0, -20 }, 2);
	wait(1.9);
	EXPECT_LT(world()->cam_at.distance_to({ -8, 0, -20 }), 0.5f);
	wait(2);
	EXPECT_LT(world()->camera->get_position().distance_to(farmer_at() + Vector3(0, 11.5f, 8.1f)), 0.05f);
}

TEST_F(Land, NothingLiesWhereCustomersWalkAndTrucksDrive) {
	play({ "--maxfarm" });
	std::vector<float> lanes;
	for (const SellCounter *stall : world()->counters)
		lanes.insert(lanes.end(), { stall->get_position().x, stall->get_position().x + CounterCore::kLeaversLane });
	for (const std::vector<TruckDepot *> &docks : { world()->docks, world()->depots })
		for (const TruckDepot *dock : docks)
			lanes.push_back(dock->get_position().x);
	int bales = 0;
	for (const MeshInstance3D *bale : find_all<MeshInstance3D>(world())) {
		if (bale->get_mesh().is_null() || bale->get_mesh()->get_name() != "hay")
			continue;
		bales++;
		for (const float lane : lanes)
			EXPECT_GT(std::abs(bale->get_position().x - lane), 1) << "at " << lane;
	}
	EXPECT_GT(bales, 10);
}

TEST_F(Land, ADecorationMakesRoomForANewStallsCustomers) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 } }, { { "money", 100'000 } });
	put_farmer({ 5, 0, 3 });
	ASSERT_EQ(text(world()->buy_decor("fountain")), "");
	const float before = read_number(world()->decor[0], "x");
	ASSERT_LT(std::abs(before - 5), 2);
	ASSERT_EQ(text(world()->buy_tile("stall_egg2")), "");
	for (const char *when : { "at once", "and for good" }) {
		const float x = read_number(world()->decor[0], "x");
		EXPECT_GT(std::abs(x - 5), 2) << when;
		EXPECT_GT(std::abs(x - 5 - CounterCore::kLeaversLane), 2) << when;
		play_again();
	}
}

TEST_F(Land, AMortgageStopsARegionUntilItIsLifted) {
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "barn_a", 1 } });
	Producer *barn = world()->station<Producer>("barn_a"), *coop = world()->station<Producer>("coop_a");
	Zone *closed_anyway = barn->feed_zone.ptr();
	closed_anyway->active = false;
	world()->mark_mortgaged("dairy", true);
	world()->mark_mortgaged("dairy", true);
	EXPECT_TRUE(world()->mortgaged_near(-35) && !world()->mortgaged_near(-11));
	const int milk = barn->tray->count(), eggs = coop->tray->count();
	put_farmer({ -20, 0, -2 });
	wait(20);
	shot("mortgaged");
	EXPECT_EQ(barn->tray->count(), milk);
	EXPECT_GT(coop->tray->count(), eggs);
	EXPECT_FALSE(barn->zone->active);

	world()->mark_mortgaged("dairy", false);
	wait(20);
	EXPECT_GT(barn->tray->count(), milk);
	EXPECT_TRUE(barn->zone->active);
	EXPECT_FALSE(closed_anyway->active);
	EXPECT_FALSE(world()->is_mortgaged("dairy"));
}

TEST_F(Land, CustomersLoseNoPatienceOnFrozenLand) {
	frame_s = 0.1;
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "stall_milk", 1 }, { "land_diner", 1 }, { "diner_kitchen", 1 }, { "diner_tables", 1 } });
	for (const char *region : { "dairy", "diner" }) {
		SCOPED_TRACE(region);
		const auto waits = [&] {
			std::vector<float> all;
			for (const Customer *customer : find_all<Customer>())
				if (std::abs(customer->get_position().x - FarmData::region_x(region)) < 12 && !customer->mind->leaving)
					all.push_back(customer->mind->wait);
			return all;
		};
		world()->travel(region);
		wait(6);
		const size_t customers = waits().size();
		ASSERT_GT(customers, 0u);
		world()->mark_mortgaged(region, true);
		wait(100);
		world()->mark_mortgaged(region, false);
		EXPECT_EQ(waits(), std::vector<float>(customers, 0)) << "nobody has come either";
	}
}

TEST_F(Land, FrozenLandSellsOnlyTheNextLandAndTakesNoNewBuilding) {
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "barn_a", 1 }, { "land_food", 1 }, { "bread_factory", 2 } }, { { "paid", dictionary_of({ { "barn_a", 50 } }) } });
	const auto sold_there = [this] {
		std::string ids;
		for (int i = 0; i < world()->tiles.size(); i++)
			if (const String id = world()->tiles.keys()[i]; read_text(world()->entries_by_id[id], "region") == "dairy")
				ids += text(id) + " ";
		return ids;
	};
	world()->levels["shoes"] = 300; // a farm that has grown
	world()->_refresh_tiles();
	const std::string before = sold_there();
	ASSERT_NE(before.find("barn_a"), std::string::npos);
	world()->mark_mortgaged("dairy", true);
	EXPECT_EQ(sold_there(), "land_oil ");
	EXPECT_FALSE(world()->move_targets("coop_a").has("dairy"));
	EXPECT_NE(text(world()->free_slot("dairy")[0]), "dairy");
	world()->mark_mortgaged("dairy", false);
	EXPECT_EQ(sold_there().size(), before.size());
	EXPECT_EQ(world()->tile_of("barn_a")->paid, 50);
}

TEST_F(Land, ForeclosurePaysOutEveryTillOfTheRegionOnce) {
	// clang-format off
	const struct { const char *region, *land, *entry, *station; } cases[] = {
		{ "dairy", "land_dairy", "stall_milk",    "stall_milk"         },
		{ "dairy", "land_dairy", "truck",         "truck"              },
		{ "food",  "land_food",  "bread_factory", "bread_factory_dock" },
		{ "court", "land_court", "fish_rest",     "fish_rest_counter"  },
		{ "diner", "land_diner", "diner_tables",  "diner_tables"       },
	};
	// clang-format on
	for (const auto &each : cases) {
		SCOPED_TRACE(each.station);
		play_farm({ { each.land, 1 }, { each.entry, 1 } }, { { "money", 100 } });
		CashTile *tile = nullptr;
		if (SellCounter *counter = world()->station<SellCounter>(each.station))
			tile = counter->cash_tile;
		else if (TruckDepot *dock = world()->station<TruckDepot>(each.station))
			tile = dock->cash_tile;
		else
			tile = world()->station<DinerTables>(each.station)->tips;
		lay_cash(tile, 3000000000, 1000);
		lay_cash(till("stall_corn"), 7, 1);
		world()->foreclose(each.region);
		EXPECT_EQ(read_dictionary(read_dictionary(saved(), "state"), "cash").size(), 1);
		wait_for_farm();
		EXPECT_EQ(world()->money, 3000000100);
		EXPECT_EQ(till("stall_corn")->total(), 7);
		EXPECT_EQ(world()->level_of(each.entry), 0);
		EXPECT_FALSE(world()->open_regions.has(each.region));
	}
}

TEST_F(Land, ForeclosureTakesWhatStandsInTheRegionAndNothingElse) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 }, { "stall_egg2", 1 }, { "egg_hauler", 1 }, { "land_dairy", 1 }, { "barn_a", 1 }, { "hay_feeder", 1 } },
			{ { "moves", dictionary_of({ { "coop_b", Array::make("dairy", 1) } }) }, { "paid", dictionary_of({ { "barn_a", 50 }, { "coop_a", 20 } }) } });
	world()->add_helper("hay_feeder");
	world()->add_helper("egg_hauler");
	world()->travel("dairy");
	ASSERT_EQ(world()->tile_of("barn_a")->paid, 50);
	world()->foreclose("dairy");
	wait_for_farm();
	EXPECT_EQ(text(Variant(world()->paid.keys())), text(Variant(Array::make("coop_a"))));
	ASSERT_EQ(world()->extras.size(), 1);
	EXPECT_EQ(text(read_text(world()->extras[0], "of")), "egg_hauler");
	EXPECT_TRUE(world()->moves.is_empty());
	EXPECT_EQ(world()->level_of("coop_b"), 0);
	EXPECT_EQ(world()->level_of("coop_a"), 2);
	EXPECT_TRUE(world()->player->at_home()) << text(farmer_at());
}

// --- Sites

struct Sites : WorldTest {
	void play_to_the_mill() {
		play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "land_mill", 1 }, { "flour_mill", 1 }, { "land_food", 1 }, { "land_oil", 1 } });
	}
};

TEST_F(Sites, AMachineKeepsItsGoodsWhereverItIsMoved) {
	play_to_the_mill();
	Machine *mill = world()->station<Machine>("flour_mill");
	Item::fill(mill->input, "wheat", 7);
	Item::fill(mill->output, "flour", 5);
	// clang-format off
	const struct { const char *region; int slot; Vector3 place; } moves[] = {
		{ "oil",  0,  { -54, 0, -26 }  }, // across x = 0, where halves round the other way
		{ "food", 1,  { 54, 0, -26 }   },
		{ "oil",  1,  { -42, 0, -26 }  },
		{ "mill", -1, { 31, 0, -8.5f } },
	};
	// clang-format on
	for (const auto &move : moves) {
		SCOPED_TRACE(move.region);
		const int wheat = mill->input->count(), flour = mill->output->count();
		world()->move_building("flour_mill", move.region, move.slot);
		wait_for_reload();
		mill = world()->station<Machine>("flour_mill");
		EXPECT_EQ(mill->get_position(), move.place);
		EXPECT_EQ(mill->input->count(), wheat);
		EXPECT_EQ(mill->output->count(), flour);
		EXPECT_EQ(world()->move_targets("flour_mill").has(move.region), move.slot < 0);
		EXPECT_EQ(text(world()->home_region_of("flour_mill")), "mill");
		wait_for_farm();
	}
	EXPECT_TRUE(world()->moves.is_empty());
}

TEST_F(Sites, ExtrasFillTheNearestSitesAndMoveWithTheirGoods) {
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "land_mill", 1 } }, { { "money", 1000000 } });
	EXPECT_FALSE(world()->place_extra("helper"));
	ASSERT_TRUE(world()->place_extra("barn"));
	EXPECT_EQ(text(read_text(world()->extra_of("x_barn_1"), "region")), "dairy");
	ASSERT_EQ(text(world()->buy_tile("x_barn_1")), "");
	Producer *barn = world()->station<Producer>("x_barn_1");
	Item::fill(barn->tray, "milk", 4);
	world()->move_building("x_barn_1", "dairy", -1);
	EXPECT_FALSE(world()->closed) << "it has no other place to go back to";

	const int slot = world()->move_targets("x_barn_1")["mill"];
	world()->move_building("x_barn_1", "mill", slot);
	wait_for_reload();
	barn = world()->station<Producer>("x_barn_1");
	EXPECT_EQ(barn->get_position().x, FarmData::slot_x("mill", slot));
	EXPECT_EQ(barn->tray->count(), 4);

	Dictionary sites;
	while (world()->place_extra("coop"))
		ASSERT_LT(world()->extras.size(), 7);
	for (int i = 0; i < world()->extras.size(); i++)
		sites[vformat("%s:%d", read_text(world()->extras[i], "region"), read_int(world()->extras[i], "slot"))] = true;
	EXPECT_EQ(sites.size(), world()->extras.size());
	EXPECT_TRUE(world()->move_targets("coop_a").is_empty());
}

TEST_F(Sites, CopiesOfMachinesAndFieldsMoveWithTheirGoodsToo) {
	const auto goods_of = [this](const String &id) -> PileCore * {
		if (const Machine *machine = world()->station<Machine>(id))
			return machine->output;
		return live_in<Pile>(read_dictionary(world()->stations, id)["pallet"]);
	};
	for (const String sort : { "machine", "field" }) {
		SCOPED_TRACE(text(sort));
		play_to_the_mill();
		const Array types = FarmData::kinds().keys();
		int i = 0;
		while (FarmData::about_kind(types[i], FarmData::ENTRY_KIND) != sort)
			i++;
		ASSERT_TRUE(world()->place_extra(types[i]));
		const String id = FarmData::extra_id(world()->extras[0]);
		Item::fill(goods_of(id), FarmData::about_kind(types[i], FarmData::PRODUCT), 5);
		const Dictionary targets = world()->move_targets(id);
		world()->move_building(id, targets.keys().back(), targets.values().back());
		wait_for_reload();
		EXPECT_EQ(goods_of(id)->count(), 5);
		wait_for_farm();
	}
}

TEST_F(Sites, ATapOnABuildingOffersToMoveItUntilTheFarmerWalks) {
	play_farm({ { "coop_a", 1 } });
	put_farmer({ -5, 0, -3 });
	wait(1);
	const auto tap_ground = [&](const Vector3 &place) { tap(world()->camera->unproject_position(place)); };
	const auto offered = [&] { return sees("MOVE") && find_text("MOVE") != find_text("TO MOVE"); };
	tap_ground({ -3.3f, 0, -8 });
	EXPECT_FALSE(offered());
	tap_ground({ -3.5f, 0, -8 });
	EXPECT_TRUE(offered());
	hold(KEY_D, 0.1);
	frame();
	EXPECT_FALSE(offered());
	tap_ground({ -5, 0, -8 });
	wait(5.5);
	EXPECT_TRUE(offered());
	wait(1);
	EXPECT_FALSE(offered());
}

TEST_F(Sites, AFarmWithTheOldNumbersGetsSitesOfToday) {
	const auto extra = [](int n, const char *region, int slot) { return dictionary_of({ { "type", "coop" }, { "n", n }, { "region", region }, { "slot", slot } }); };
	play_farm({ { "coop_a", 1 }, { "land_food", 1 }, { "land_sweets", 1 }, { "land_ext1", 1 } },
			{ { "lots", 1 }, { "extras", Array::make(extra(1, "food", 3), extra(2, "food", 2), extra(3, "food", 2), extra(4, "ext1", 3)) }, { "moves", dictionary_of({ { "coop_a", Array::make("sweets", 3) } }) } });
	std::string sites;
	for (int i = 0; i < world()->extras.size(); i++)
		sites += text(vformat("%s:%d ", read_text(world()->extras[i], "region"), read_int(world()->extras[i], "slot")));
	EXPECT_EQ(sites, "food:1 food:0 sweets:1 ext1:3 ");
	EXPECT_EQ(world()->station<Producer>("coop_a")->get_position(), Vector3(66, 0, -26));
}

} // namespace

} // namespace godot
