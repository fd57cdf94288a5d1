// The shared map in a session.

#include "game/data/farm_data.h"
#include "game/friends/ghost.h"
#include "game/hud/hud.h"
#include "game/management/farm_services.h"
#include "game/map/map_plot.h"
#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/people/pet.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "support/copies.h"
#include "support/made_up_peer.h"

#include <godot_cpp/classes/label3d.hpp>

namespace godot {

namespace {

MapPlot *plot_in(const FarmPlay &game, int slot) {
	return Object::cast_to<MapPlot>(game.world()->shared_map->plot_node(slot));
}

const auto solids_in = [](FarmPlay &game, int slot) { return int(plot_in(game, slot)->solids.size()); };
const auto name_on = [](FarmPlay &game, int slot) { return plot_in(game, slot)->owner_name; };
const auto farmer = [](FarmPlay &game) { return game.farmer_at(); };
const auto steer = [](FarmPlay &, Vector2 way) { World::forced_move = way; };
const auto trucks = [](FarmPlay &game) { return int(game.world()->shared_map->trucks.size()); };
const auto truck_x = [](FarmPlay &game) { return game.world()->shared_map->trucks.at(0).node->get_position().x; };

} // namespace

struct LanMap : Copies {};

TEST_F(LanMap, AFriendsPurchaseShowsOnHisPlotAndOneCanWalkThere) {
	frame_s = 0.1;
	Copy &ann = host("Ann", {}, "map", "desert"), &bob = join("Bob", ann, { "--money=5000" });
	expect_log(bob, "MAP on: theme desert");
	ASSERT_TRUE(wait_until([&] { return ann.run(solids_in, 1) > 0; }, 4));
	const int before = ann.run(solids_in, 1);
	EXPECT_EQ(text(bob.run([](FarmPlay &game) { return game.world()->buy_tile("coop_a"); })), "");
	EXPECT_TRUE(wait_until([&] { return ann.run(solids_in, 1) > before; }, 4));

	ann.run(steer, Vector2(0, 1)); // out by the front, and along the customers' road
	ASSERT_TRUE(wait_until([&] { return ann.run(farmer).z > 21; }, 10));
	ann.run(steer, Vector2(1, 0));
	ASSERT_TRUE(wait_until([&] { return ann.run(farmer).x > 480; }, 120));
	ann.run(steer, Vector2(0, -1));
	ASSERT_TRUE(wait_until([&] { return ann.run(farmer).z < 2; }, 10));
	ann.run(steer, Vector2());
	wait(1);
	const Vector3 seen_by_bob = bob.run([](FarmPlay &game) { return game.world()->ghosts.at(kHostPeer)->get_position(); });
	EXPECT_LT(ground_distance(seen_by_bob, ann.run(farmer) - Vector3(480, 0, 0)), 0.5f);
	ann.shot("at_a_friends");
	bob.shot("a_friend_has_come");

	ann.run([](FarmPlay &game) {
		Net::instance->leave();
		EXPECT_FALSE(game.world()->shared_map->on);
		game.frame();
		EXPECT_TRUE(game.world()->player->at_home());
		EXPECT_FALSE(game.find<MapPlot>());
		EXPECT_TRUE(game.world()->services->plot_lights.empty());
	});
}

TEST_F(LanMap, AFriendWhoRunsAgainstAWallIsSeenStandingThere) {
	Copy &ann = host("Ann", {}, "map"), &bob = join("Bob", ann);
	ann.run(steer, Vector2(0, -1));
	wait(0.5);
	float furthest = 0;
	for (int i = 0; i < 160; i++, wait(frame_s)) {
		const float seen_z = bob.run([](FarmPlay &game) { return game.world()->ghosts.at(kHostPeer)->get_position(); }).z;
		furthest = std::max(furthest, ann.run(farmer).z - seen_z);
	}
	EXPECT_LT(furthest, 0.1f);
}

TEST_F(LanMap, ATruckIsStillUnderWayAfterAReload) {
	frame_s = 0.1;
	Copy &ann = host("Ann", { "--money=5000" }, "map", "city"), &bob = join("Bob", ann);
	EXPECT_EQ(text(ann.run([](FarmPlay &, int to) { return Net::instance->send_gift(to, "$", 100); }, bob.id())), "");
	ASSERT_TRUE(wait_until([&] { return ann.run(trucks) == 1 && bob.run(trucks) == 1; }, 3));
	wait(8);
	bob.run([](FarmPlay &game) { game.world()->emit_signal("go_reload"); });
	wait(6);
	ASSERT_EQ(bob.run(trucks), 1);
	EXPECT_GT(bob.run(truck_x), 150);
	EXPECT_NEAR(bob.run(truck_x), ann.run(truck_x), 10);
	EXPECT_GT(bob.run(solids_in, 0), 0);
	EXPECT_TRUE(wait_until([&] { return ann.run(trucks) == 0 && bob.run(trucks) == 0; }, 18));
}

// The new host moves to slot 0 and to her id; she waits in his slot, under a negative one.
TEST_F(LanMap, ALostHostKeepsHerFarmAndHerName) {
	frame_s = 0.1;
	own_addresses = true;
	Copy &ann = host("Ann", { "--stage=30" }, "map", "volcano"), &bob = join("Bob", ann), &cem = join("Cem", ann, { "--stage=5" });
	ASSERT_TRUE(wait_until([&] { return bob.run(solids_in, 0) > 2 && cem.run(solids_in, 1) > 0; }, 4));
	const int anns = bob.run(solids_in, 0), bobs = cem.run(solids_in, 1);
	wait(0.5);
	cem.run([](FarmPlay &game, int peer) { game.world()->go_to_friend(peer); }, bob.id());
	ann.kill();
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::HOSTING && cem.state() == NetState::JOINED; }, 40));
	wait(3);
	for (Copy *copy : { &bob, &cem }) {
		SCOPED_TRACE(copy->name);
		EXPECT_LT(copy->run([](FarmPlay &game) { return plot_in(game, 1)->owner; }), 0);
		EXPECT_EQ(text(copy->run(name_on, 1)), "Ann");
		EXPECT_EQ(copy->run(solids_in, 1), anns);
	}
	EXPECT_FALSE(bob.run([](FarmPlay &game) { return plot_in(game, 0) != nullptr; })) << "his own farm lies there";
	EXPECT_EQ(text(cem.run(name_on, 0)), "Bob");
	EXPECT_LT(cem.run([](FarmPlay &game) { return ground_distance(game.farmer_at(), game.world()->ghosts.at(kHostPeer)->get_position()); }), 3) << "his farm took him along";
	EXPECT_EQ(cem.run(solids_in, 0), bobs);
	frame_s = 0.25;
	EXPECT_TRUE(wait_until([&] { return cem.run(solids_in, 1) == 0; }, 70)) << "until she is given up";
}

TEST_F(LanMap, AfterTheHostsRestartEveryoneKeepsHisPlot) {
	frame_s = 0.1;
	Copy &ann = host("Ann", {}, "map"), &bob = join("Bob", ann), &cem = join("Cem", ann);
	ann.kill();
	bob.is_frozen = true; // so that the other is back first
	ann.start();
	ASSERT_TRUE(wait_until([&] { return cem.state() == NetState::RECONNECTING; }, 12));
	ASSERT_TRUE(wait_until([&] { return cem.state() == NetState::JOINED; }, 12));
	bob.is_frozen = false;
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::RECONNECTING; }, 12));
	ASSERT_TRUE(wait_until([&] { return bob.state() == NetState::JOINED; }, 20));
	const auto my_slot = [](FarmPlay &) { return SharedMap::my_slot(); };
	EXPECT_EQ(ann.run(my_slot), 0);
	EXPECT_EQ(bob.run(my_slot), 1);
	EXPECT_EQ(cem.run(my_slot), 2);
}

struct LanMapPeers : CompanyPlay {
	// Sends a roster that gives the host, the game and a third member these plots
	void seat(MadeUpPeer &host, const Variant &hosts, const Variant &mine, const Variant &cems) {
		Dictionary roster;
		for (const auto &[id, slot] : { std::pair(kHostPeer, hosts), std::pair(host.game_id, mine), std::pair(2, cems) })
			roster[id] = dictionary_of({ { "n", Net::instance->name_of(id) }, { "tok", Net::instance->token_of(id) }, { "slot", slot } });
		host.send("roster", { { "roster", roster } });
		settle();
	}
};

TEST_F(LanMapPeers, BoughtAndMovedBuildingsShowOnThePlotWhereTheyStand) {
	play_farm({ { "coop_a", 1 }, { "land_food", 1 }, { "land_sweets", 1 } },
			{ { "extras", Array::make(dictionary_of({ { "type", "coop" }, { "n", 1 }, { "region", "food" }, { "slot", 1 } })) },
					{ "moves", dictionary_of({ { "coop_a", Array::make("sweets", 0) } }) } });
	host_with({ "Bob" }, "map", "city");
	wait(2);
	Dictionary mine = peer("Bob").last("plot");
	mine["full"] = true;
	peer("Bob").send("plot", mine); // his farm is the same
	wait(1);
	for (const Vector2 &site : { FarmData::slot_middle("food", 1), FarmData::slot_middle("sweets", 0) })
		EXPECT_TRUE(std::ranges::any_of(plot_in(*this, 1)->solids, [&](const Rect2 &solid) { return solid.grow(2).has_point(site - Vector2(2, 1)); })) << text(site);
}

TEST_F(LanMapPeers, TheMapFollowsTheSlotsWhateverTheHostSays) {
	MadeUpPeer &host = join_host("Ann", { "Cem" }, "map", "moon");
	host.send("plot", { { "rev", 1 }, { "full", true }, { "r", "eggs" }, { "b", "coop_a:3" } });
	settle();
	const Player *me = world()->player;
	ASSERT_FALSE(me->roam_blockers.empty());
	EXPECT_NEAR(me->roam_blockers[0].get_center().x, World::house_pos().x - 480, 1);
	EXPECT_EQ(world()->services->plot_lights.size(), 1u);

	const MapPlot *anns = plot_in(*this, 0);
	seat(host, 0, 3, 2);
	EXPECT_EQ(plot_in(*this, 0), anns);
	EXPECT_EQ(plot_in(*this, 1)->owner, 0);
	EXPECT_EQ(anns->get_global_position(), Vector3(-480, 0, -104));
	EXPECT_EQ(me->roam_area, Rect2(-594, -172, 972, 220));
	EXPECT_NEAR(me->roam_blockers[0].get_end().y, World::house_pos().z - 104, 2);

	const Variant odd[] = { 0, 4, -7, 1e300, INT64_MAX, "1", Variant() };
	for (const Variant &slot : odd) {
		seat(host, slot, slot, slot);
		host.send("plot", { { "rev", slot }, { "full", true }, { "r", slot }, { "b", slot }, { "x", slot }, { "m", slot } });
		host.send("ship_seen", { { "id", "odd" }, { "from", slot }, { "to", 1 }, { "left", slot } });
		wait(0.3);
		EXPECT_EQ(world()->shared_map->plot_node(SharedMap::my_slot())->get_global_position(), Vector3());
		EXPECT_EQ(find_all<MapPlot>().size(), 3u);
	}
}

TEST_F(LanMapPeers, AFriendWhoReconnectsOrMovesKeepsHisPlotAsItStands) {
	MadeUpPeer &host = join_host("Ann", { "Cem" }, "map");
	const MapPlot *anns = plot_in(*this, 0), *cems = plot_in(*this, 2);
	seat(host, 2, 1, 0);
	EXPECT_EQ(plot_in(*this, 2), anns);
	EXPECT_EQ(plot_in(*this, 0), cems);

	constexpr int kNewId = 7, kNewColor = 5;
	Dictionary roster;
	for (const auto &[id, before, slot] : { std::tuple(kHostPeer, kHostPeer, 2), std::tuple(host.game_id, host.game_id, 1), std::tuple(kNewId, 2, 0) })
		roster[id] = dictionary_of({ { "n", Net::instance->name_of(before) }, { "tok", Net::instance->token_of(before) }, { "slot", slot }, { "col", id == kNewId ? kNewColor : id } });
	host.send("roster", { { "roster", roster } });
	wait(1);
	ASSERT_EQ(plot_in(*this, 0), cems);
	EXPECT_EQ(cems->owner, kNewId);
	EXPECT_EQ(cems->get_global_position(), Vector3(-480, 0, 0));
	EXPECT_EQ(Object::cast_to<Label3D>(cems->get_node_or_null("Name"))->get_modulate(), Hud::player_palette[kNewColor].lightened(0.35f));
	EXPECT_EQ(find_all<MapPlot>().size(), 3u);
}

TEST_F(LanMapPeers, AFarmerPutBackOnHisLandHasHisPetsAndBuysNothing) {
	play_farm({ { "coop_a", 20 }, { "coop_b", 20 }, { "stall_egg2", 1 } }, { { "money", 0 }, { "pets", Array::make("dog") } });
	MadeUpPeer &host = join_host("Ann", { "Cem" }, "map");
	wait(4); // playing together pays at first
	const UnlockTile *tile = world()->tile_of("land_dairy"); // at the edge of his land
	const auto expect_back = [&](const char *why) {
		wait(1);
		EXPECT_LT(ground_distance(farmer_at(), tile->get_position()), 1.5f) << why;
		EXPECT_LT(ground_distance(find<Pet>()->get_position(), farmer_at()), 12) << why;
		EXPECT_TRUE(tile->is_held()) << why;
		EXPECT_EQ(tile->paid, 0) << why;
	};
	const auto go_to_ann = [&] {
		world()->teleport(SharedMap::plot_offset(kHostPeer) + tile->get_position(), "ANN");
		wait(1);
	};
	world()->money = 500;
	world()->teleport(tile->get_position(), "HOME");
	host.stand_at(0, 0);
	wait(0.5);
	world()->follow_friend(kHostPeer);
	host.send("fol_no");
	settle();
	go_to_ann();
	expect_back("her guard keeps him out");
	go_to_ann();
	Net::instance->leave();
	expect_back("the session has ended");
}

TEST_F(LanMapPeers, AFarmThatMovesToAnotherPlotTakesAlongWhoeverStandsOnIt) {
	MadeUpPeer &host = join_host("Ann", { "Cem" }, "map");
	const auto expect_at = [&](const Vector3 &place, const char *where) {
		for (int i = 0; i < 10; i++, frame()) // not even for a moment elsewhere
			EXPECT_LT(ground_distance(farmer_at(), place), 3) << where;
	};
	host.stand_at(10, 0);
	wait(0.5);
	world()->go_to_friend(kHostPeer);
	world()->start_follow(kHostPeer);
	wait(0.5);
	seat(host, 1, 0, 2);
	expect_at(Vector3(490, 0, 0), "with Ann, on her farm");
	EXPECT_TRUE(world()->following);
	world()->set_following(false);

	world()->teleport(Vector3(372, 0, 42), "CROSSING");
	seat(host, 0, 1, 2);
	expect_at(Vector3(-108, 0, 42), "on the middle crossing");
	put_farmer(Vector3(-6, 0, 1));
	seat(host, 1, 2, 0);
	expect_at(Vector3(-6, 0, 1), "at home");
}

TEST_F(LanMapPeers, AFollowerWhoStopsOnAPriceTileBuysNothing) {
	play_farm({ { "coop_a", 20 }, { "coop_b", 20 }, { "stall_egg2", 1 } }, { { "money", 500 } });
	MadeUpPeer &host = join_host("Ann", {}, "map");
	const UnlockTile *tile = world()->tile_of("land_dairy");
	const Vector3 place = tile->get_position(), anns = place - SharedMap::plot_offset(kHostPeer);
	put_farmer(place + Vector3(4, 0, 0));
	host.stand_at(anns.x - 5, anns.z - 1.6f);
	wait(0.5);
	world()->start_follow(kHostPeer);
	ASSERT_TRUE(wait_until([&] { return farmer_at().x < place.x + 0.5f; }, 3));
	world()->set_following(false);
	wait(1);
	EXPECT_LT(ground_distance(farmer_at(), place), 1.3f);
	EXPECT_EQ(tile->paid, 0);
}

} // namespace godot
