// Two real copies of the game: a visit from its beginning to its end.

#include "support/copies.h"

#include "game/economy/boosts.h"
#include "game/friends/ghost.h"
#include "game/hud/hud.h"
#include "game/management/farm_security.h"
#include "game/net/net.h"
#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/stations/item.h"
#include "game/world/world.h"

namespace godot {

namespace {

struct LanVisit : Copies {
	static Vector3 place_of(Copy &copy) {
		return copy.run([](FarmPlay &game) { return game.farmer_at(); });
	}
	// How far `viewer` sees him from where he really stands
	static float seen_off(Copy &viewer, Copy &seen) {
		return viewer.run([](FarmPlay &game, int peer, Vector3 truth) {
			const Ghost *ghost = game.world()->ghost_of(peer);
			return ghost ? ghost->get_position().distance_to(truth) : 1000.0f;
		}, seen.id(), place_of(seen));
	}
	static bool is_following(Copy &copy) {
		return copy.run([](FarmPlay &game) { return game.world()->following; });
	}
	void walk(Copy &copy, const Vector2 &way, double seconds) {
		copy.run([](FarmPlay &, Vector2 steer) { World::forced_move = steer; }, way);
		wait(seconds);
		copy.run([](FarmPlay &) { World::forced_move.reset(); });
		wait(1.2);
	}
	void await_farm(Copy &copy, bool visiting) {
		const auto stands = [](FarmPlay &game, bool as_guest) { return !game.scene_root()->is_loading() && game.world()->visiting == as_guest; };
		ASSERT_TRUE(wait_until([&] { return copy.run(stands, visiting); }, 20));
		wait(1);
	}
	static void ask_to_visit(Copy &guest, Copy &owner) {
		guest.run([](FarmPlay &, int peer) { Net::instance->visit(peer); }, owner.id());
	}
	static String belongings(Copy &copy) {
		return copy.run([](FarmPlay &game) {
			const World *farm = game.world();
			return vformat("$%d, %d eggs, %d levels, %s, %d carried, %.1f m/s", farm->money, farm->gold_eggs, farm->level_sum(), farm->outfit,
					farm->player->stack->count_kind("milk"), farm->player->speed * farm->player->speed_factor);
		});
	}
	static void hire_guard(Copy &copy) {
		copy.run([](FarmPlay &game) { game.world()->security->set_guards(1); });
	}
};

TEST_F(LanVisit, FriendsSeeEachOtherWalkAndTheGuestComesHomeAsHeLeft) {
	Copy &ann = host("Ann", { "--stage=14", "--money=0" }), &bob = join("Bob", ann, { "--money=321", "--avtest" });
	hire_guard(ann);
	ann.run([](FarmPlay &game) {
		World *farm = game.world();
		farm->add_gold(7);
		farm->boosts->add("turbo", 1);
		farm->boosts->fire("turbo");
		game.put_farmer(Vector3(-6, 0, 1.2f));
		for (int i = 0; i < farm->cash_tiles.size(); i++)
			live_in<CashTile>(farm->cash_tiles[i])->add_money(5000, Vector3(), 500);
	});
	bob.run([](FarmPlay &game) {
		game.world()->outfits.push_back("chef");
		game.world()->wear_outfit("chef");
		game.world()->player->stack->add(Item::spawn("milk", Vector3()));
	});
	wait(4); // playing together pays at first
	const String before = belongings(bob);

	ask_to_visit(bob, ann);
	await_farm(bob, true);
	expect_text(bob, "VISITING Ann'S FARM");
	EXPECT_LT(place_of(bob).distance_to(place_of(ann)), 2);
	walk(bob, Vector2(0, 1), 0.4); // to her till
	EXPECT_LT(seen_off(ann, bob), 0.1f);
	EXPECT_EQ(text(ann.run([](FarmPlay &game) { return game.find<Ghost>()->outfit; })), "chef");

	bob.tap("FOLLOW");
	expect_text(ann, "YOUR GUARD: Bob WANTS TO FOLLOW YOU");
	wait(0.5);
	EXPECT_FALSE(is_following(bob));
	ann.tap("ALLOW");
	walk(ann, Vector2(1, 0), 1);
	wait(2);
	EXPECT_TRUE(is_following(bob));
	EXPECT_LT(seen_off(bob, ann), 0.1f);
	EXPECT_NEAR(place_of(bob).distance_to(place_of(ann)), 1.8f, 0.4f);
	ann.shot("visited");
	bob.shot("visiting");

	bob.tap("TRADE");
	EXPECT_EQ(bob.run([](FarmPlay &game) { return game.world()->hud->trade_peer; }), ann.id());
	wait(0.5);
	bob.tap("CLOSE");
	bob.run([](FarmPlay &game) { game.world()->hud->open_pause(); });
	wait(0.5);
	bob.shot("visit_paused");
	EXPECT_FALSE(bob.run([](FarmPlay &game) { return game.sees("HOW TO PLAY") || game.sees("SAVE GAME"); }));
	bob.tap("RESUME");
	bob.tap("BACK HOME");
	await_farm(bob, false);
	EXPECT_EQ(text(belongings(bob)), text(before));
	EXPECT_FALSE(ann.run([](FarmPlay &game) { return game.find<Ghost>() != nullptr; }));

	// Nor is anything lost when the game is closed on her farm.
	ask_to_visit(bob, ann);
	await_farm(bob, true);
	bob.end();
	bob.start();
	EXPECT_EQ(text(belongings(bob)), text(before));
}

TEST_F(LanVisit, TwoGuestsStandAndFollowSideBySide) {
	Copy &ann = host("Ann", { "--stage=14" }), &bob = join("Bob", ann), &cem = join("Cem", ann);
	for (Copy *guest : { &bob, &cem }) {
		ask_to_visit(*guest, ann);
		await_farm(*guest, true);
	}
	const auto gap = [&] { return place_of(bob).distance_to(place_of(cem)); };
	EXPECT_GT(gap(), 1.5f);
	ann.shot("two_guests");
	for (Copy *guest : { &bob, &cem })
		guest->tap("FOLLOW");
	for (const Vector2 &way : { Vector2(-1, 0), Vector2(0, 1), Vector2(1, 0), Vector2() }) {
		ann.run([](FarmPlay &, Vector2 steer) { World::forced_move = steer; }, way);
		wait(1.5);
		EXPECT_GT(gap(), 0.9f) << text(way);
	}
}

TEST_F(LanVisit, AfterTheGuardsNoTheGuestIsSentHomeAndStaysOut) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	hire_guard(ann);
	ask_to_visit(bob, ann);
	await_farm(bob, true);
	bob.tap("FOLLOW");
	expect_text(ann, "YOUR GUARD: Bob WANTS TO FOLLOW YOU");
	wait(0.5);
	ann.tap("NO");
	await_farm(bob, false);
	const auto is_told_why = [&] { return bob.run([](FarmPlay &game) { return game.sees("GUARD WON'T LET YOU IN WHILE THEY ARE HOME"); }); };
	ASSERT_TRUE(wait_until(is_told_why, 8));
	ASSERT_TRUE(wait_until([&] { return !is_told_why(); }, 8));

	ask_to_visit(bob, ann);
	expect_text(bob, "Ann'S GUARD WON'T LET YOU IN WHILE THEY ARE HOME", 8);
	EXPECT_FALSE(bob.run([](FarmPlay &game) { return game.world()->visiting; }));
}

TEST_F(LanVisit, WhoIsRemovedFromTheGameReadsAtHomeWhyHeIsThere) {
	Copy &ann = host("Ann"), &bob = join("Bob", ann);
	ask_to_visit(bob, ann);
	await_farm(bob, true);
	ann.run([](FarmPlay &, int peer) { Net::instance->kick(peer); }, bob.id());
	await_farm(bob, false);
	expect_text(bob, "THE HOST REMOVED YOU FROM THIS GAME");
}

TEST_F(LanVisit, TheDevelopersCheckWalksAtTheGateOnASharedMap) {
	frame_s = 0.1;
	Copy &ann = host("Ann", { "--folanswer=no" }, "map"), &bob = join("Bob", ann, { "--foltest" });
	hire_guard(ann);
	expect_log(bob, "FOLTEST ask ghost=true", 16);
	expect_log(ann, "FOLTEST answered false");
	expect_log(bob, "FOLTEST follow=false barred=true", 5);
	expect_log(bob, " gate=true", 3);
	wait(7);
	EXPECT_NEAR(place_of(bob).x, -113, 1.5f); // her plot ends at -115
}

} // namespace

} // namespace godot
