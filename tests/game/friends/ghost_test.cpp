// Friends' farmers on my farm, following them, and what the guards say to that.

#include "support/made_up_peer.h"

#include "cores/vehicle.h"
#include "game/friends/avatar_view.h"
#include "game/friends/avatars.h"
#include "game/friends/ghost.h"
#include "game/hud/hud.h"
#include "game/management/farm_security.h"
#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/people/pet.h"
#include "game/people/stack_carrier.h"
#include "game/stations/item.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/label3d.hpp>

namespace godot {

namespace {

struct Company : CompanyPlay {
	// On the farm of `owner`; 0 is the friend's own
	Ghost *put(const String &name, float x, float z, int owner) {
		peer(name).stand_at(x, z, owner);
		wait(0.5);
		return world()->ghost_of(peer(name).id());
	}
	// Sends what a walking farmer's game would send
	void walk(const String &name, Vector2 from, const Vector2 &velocity, double seconds) {
		for (double t = 0; t < seconds; t += 0.05, from += velocity * 0.05f) {
			PackedByteArray packet;
			PositionRecord{ 0, { 0, from.x, from.y, yaw_along(on_ground(velocity)), velocity.x, velocity.y }, kHostPeer }.append_to(packet);
			peer(name).call("_pos", packet);
			wait(0.05);
		}
	}
	void tell(const String &name, Entries status) {
		Dictionary all = dictionary_of(status);
		all["vp"] = kHostPeer;
		peer(name).send("st", all);
		wait(0.4);
	}
	void visit(const String &name, const Dictionary &farm) {
		Net::instance->visit(peer(name).id());
		peer(name).send("farm", { { "f", JSON::stringify(farm) } });
		settle();
		wait_for_farm();
		ASSERT_TRUE(world()->visiting);
	}
	void expect_toast(const String &words) { expect_text(words, 12); } // others may be ahead of it
	FarmSecurity *security() const { return world()->security; }
};

struct LanGhosts : Company {};

TEST_F(LanGhosts, OnlyThoseOnTheShownFarmAreSeen) {
	host_with({ "Ann", "Bob" });
	const int ann = peer("Ann").id();
	EXPECT_FALSE(put("Ann", 1, 2, 0));
	ASSERT_TRUE(put("Bob", 3, 4, kHostPeer));
	EXPECT_EQ(find<Ghost>()->get_position(), Vector3(3, 0, 4));
	EXPECT_FALSE(put("Bob", 3, 4, ann));
	EXPECT_FALSE(find<Ghost>());

	visit("Ann", dictionary_of({ { "lots", 2 } }));
	wait(0.3);
	EXPECT_EQ(world()->ghosts.size(), 2u);
	EXPECT_LT(farmer_at().distance_to(Vector3(2.2f, 0, 3.2f)), 0.01f);
	EXPECT_FALSE(put("Ann", 1, 2, kHostPeer)) << "she has gone to my farm";

	peer("Ann").send("bye");
	settle();
	peer("Ann").close();
	expect_toast("YOUR FRIEND LEFT");
	ASSERT_TRUE(wait_until([&] { return !world()->visiting; }, 5));
	wait_for_farm();
	expect_toast("YOUR FRIEND LEFT");
}

TEST_F(LanGhosts, ItWearsLeadsAndCarriesWhatTheFriendDoesAndLeavesNothingBehind) {
	host_with({ "Ann" });
	Ghost *ghost = put("Ann", -9, 1, kHostPeer);
	ASSERT_TRUE(ghost);
	const auto pet = [&](const char *kind) { return WeakNode<Pet>(ghost->pets.get(kind, Variant())); };
	tell("Ann", { { "av", "p:g2" }, { "c", "egg:50,milk:30" }, { "pets", Array::make("dog", "horse", "cat", "dragon", "dog") }, { "hl", 2 }, { "cl", 1 } });
	EXPECT_EQ(ghost->stack->count_kind("egg"), 50);
	EXPECT_EQ(ghost->stack->count_kind("milk"), 10);
	EXPECT_EQ(text(ghost->stack->count_label->get_text()), "60");
	const auto seen_at = [&](const Label3D *label) { return world()->camera->unproject_position(label->get_global_position()).y; };
	EXPECT_LT(seen_at(ghost->name_label), seen_at(ghost->stack->count_label) - 15) << "its name stands clear of the load's number";
	EXPECT_EQ(find_all<Pet>().size(), 3u);

	const WeakNode<Pet> dog = pet("dog"), horse = pet("horse"), cat = pet("cat");
	tell("Ann", { { "o", "chef" }, { "cap", 8 }, { "c", "egg:6,bomb:3,corn,milk:1:1,hen:-4,tomato:8" }, { "pets", Array::make("horse", "dog") }, { "hl", 3 } });
	EXPECT_TRUE(dog && !cat && !horse && pet("horse"));
	EXPECT_TRUE(ghost->stack->get_cart()) << "the new horse's";
	EXPECT_EQ(ghost->stack->get_parent(), ghost->model);
	EXPECT_EQ(ghost->stack->count(), 14);
	put_farmer(Vector3(1.5f, 0, -1));
	walk("Ann", Vector2(-9, 1), Vector2(5, 0), 2.4);
	shot("ghost");

	tell("Ann", { { "o", "nobody" }, { "cap", -5 }, { "hl", 1e30 }, { "cl", 99 }, { "pets", "dog" }, { "av", "u:../../../../../.." } });
	EXPECT_EQ(text(ghost->outfit), "chef");
	EXPECT_EQ(ghost->stack->capacity, 1);
	tell("Ann", { { "pets", Array::make("horse", "pig") } });
	EXPECT_EQ(ghost->gear.x, 5);
	ghost->set_info(dictionary_of({ { "o", "farmer" } }));
	EXPECT_EQ(text(ghost->name_label->get_text()), "Ann");
	EXPECT_EQ(ghost->stack->count(), 0) << "she has put everything down";

	EXPECT_FALSE(put("Ann", 0, 0, 0));
	EXPECT_EQ(find_all<Pet>().size(), 0u);
	for (const Item *good : find_all<Item>())
		EXPECT_FALSE(Array::make("egg", "milk", "tomato").has(good->kind)) << text(good->kind);
}

TEST_F(LanGhosts, ItGlidesALittleBehindStopsWithoutNewsAndJumpsWithItsPets) {
	host_with({ "Ann" });
	Ghost *ghost = put("Ann", 0, 0, kHostPeer);
	ASSERT_TRUE(ghost);
	tell("Ann", { { "pets", Array::make("dog") }, { "c", "egg:2" } });
	walk("Ann", Vector2(), Vector2(4, 0), 0.99); // the last message says 3.8
	EXPECT_NEAR(ghost->get_position().x, 3.4, 0.25);
	EXPECT_NEAR(ghost->velocity.x, 4, 0.5);
	EXPECT_NEAR(ghost->model->get_rotation().y, -Math_PI / 2, 0.01);
	EXPECT_EQ(ghost->get_rotation(), Vector3());
	wait(1);
	EXPECT_NEAR(ghost->get_position().x, 4.8, 0.01);

	const auto longest_step = [&](float to_x) {
		peer("Ann").stand_at(to_x, 0, kHostPeer);
		float longest = 0;
		for (int i = 0; i < 30; i++) {
			const float before = ghost->get_position().x;
			frame(1.0 / 60);
			longest = std::max(longest, ghost->get_position().x - before);
		}
		return longest;
	};
	EXPECT_LT(longest_step(9.8f), 2) << "five metres are glided";
	EXPECT_GT(longest_step(60), 6);
	EXPECT_LT(find<Pet>()->get_position().distance_to(ghost->get_position()), 6);
	EXPECT_FALSE(good_at(ghost->stack->items, 0)->is_visible()) << "nothing of hers stays behind";

	peer("Ann").is_silent = true;
	wait(4.5);
	EXPECT_FLOAT_EQ(ghost->name_label->get_modulate().a, 0.45f);
	EXPECT_EQ(float(ghost->badge_material->get_shader_parameter("fade")), 0.5f);
	put("Ann", 60, 0, kHostPeer);
	EXPECT_EQ(ghost->name_label->get_modulate().a, 1);
}

TEST_F(LanGhosts, AVanWaitsForThemButNotForHours) {
	host_with({ "Ann" });
	ASSERT_TRUE(put("Ann", 9, -0.5f, kHostPeer));
	Vehicle van;
	van.half_width = 0.85f;
	Vehicle::all.push_back(&van);
	frame();
	EXPECT_EQ(van.next_x, 9);
	frame_s = 0.1;
	wait(60);
	van.next_x = INFINITY;
	frame();
	EXPECT_EQ(van.next_x, INFINITY) << "she may be away from the keyboard";
	walk("Ann", Vector2(9, -0.5f), Vector2(1, 0), 0.3);
	EXPECT_NEAR(van.next_x, 9.2f, 0.3f);
	std::erase(Vehicle::all, &van);
}

TEST_F(LanGhosts, APhotoThatComesLaterTakesTheStandInsPlace) {
	host_with({ "Ann" });
	const Ghost *ghost = put("Ann", 0, 0, kHostPeer);
	ASSERT_TRUE(ghost);
	const PackedByteArray photo = Image::create_empty(20, 20, false, Image::FORMAT_RGB8)->save_png_to_buffer();
	const String hash = Avatars::photo_hash(photo);
	const auto shown = [&] { return Ref<Texture2D>(ghost->badge_material->get_shader_parameter("pic")); };
	tell("Ann", { { "av", Avatars::photo_key(hash) } });
	EXPECT_EQ(shown(), Avatars::texture(Avatars::default_key(peer("Ann").token)));
	ASSERT_TRUE(Avatars::store_photo(hash, photo));
	Net::instance->emit_signal("avatar_ready", hash);
	EXPECT_EQ(shown()->get_width(), 20);
}

TEST_F(LanGhosts, ColoursWrapRoundThePalette) {
	host_with({ "Ann" });
	NetMember *ann = Net::instance->members.find(peer("Ann").id());
	for (const auto &[color, place] : { std::pair(9, 1), { 8, 0 }, { INT32_MIN, 0 } }) {
		ann->color = color;
		EXPECT_EQ(Hud::player_color(ann->id), Hud::player_palette[place]);
	}
	EXPECT_EQ(Hud::player_color(-3), "26a69a"_c);
	EXPECT_EQ(Hud::ping_band(-3), 3);
	EXPECT_EQ(text(Hud::ping_text(-3)), "RECONNECTING...");
}

TEST_F(LanGhosts, APingIsGoodFairOrBad) {
	constexpr int kCem = 2;
	MadeUpPeer &host = join_host("Ann", { "Cem" });
	ASSERT_TRUE(wait_until([&] { return Net::instance->ping_ms(kHostPeer) >= 0; }, 3));
	for (const auto &[ms, band] : { std::pair(59, 0), { 60, 1 }, { 149, 1 }, { 150, 2 } }) {
		host.call("_lat", PackedInt32Array(Array::make(kCem, ms - Net::instance->ping_ms(kHostPeer), 0))); // his way to the host adds to mine
		settle();
		EXPECT_EQ(text(Hud::ping_text(kCem)), "PING " + std::to_string(ms) + " MS");
		EXPECT_EQ(Hud::ping_band(kCem), band) << ms;
	}
}

TEST_F(LanGhosts, BadgeAndPictureGlowWhileTheFriendTalks) {
	host_with({ "Ann", "Bob" });
	const Ghost *ann = put("Ann", -1, -2, kHostPeer), *bob = put("Bob", 2, -2, kHostPeer);
	ASSERT_TRUE(ann && bob);
	const auto glow = [](const Ghost *ghost) { return as_number(ghost->badge_material->get_shader_parameter("glow")); };
	const auto glowing_pictures = [&] {
		std::set<int> peers;
		for (const AvatarView *view : find_all<AvatarView>())
			if (view->talking)
				peers.insert(view->peer);
		return peers;
	};
	PackedByteArray packet;
	packet.resize(VoicePacket::kBytes);
	packet.fill(0x9C);
	for (int seq = 0; seq < 12; seq++, frame(0.04)) {
		packet.encode_u16(VoicePacket::kSeq, seq);
		peer("Ann").call("_vo", packet);
	}
	EXPECT_GT(glow(ann), 0.19);
	EXPECT_EQ(glow(bob), 0);
	EXPECT_EQ(glowing_pictures(), std::set{ ann->peer });
	shot("talking");
	wait(1.5);
	EXPECT_EQ(glow(ann), 0);
	EXPECT_TRUE(glowing_pictures().empty());
}

struct LanFollowing : Company {};

TEST_F(LanFollowing, WhoGoesToAFriendStandsInNobody) {
	const auto put_at = [&](const char *name, const Vector3 &place) {
		const bool on_map = world()->shared_map->on;
		const Vector3 at = place - (on_map ? SharedMap::plot_offset(peer(name).id()) : Vector3());
		return put(name, at.x, at.z, on_map ? 0 : kHostPeer);
	};
	const auto all_go_to_ann = [&](const Vector3 &anns) {
		SCOPED_TRACE(text(anns));
		const Ghost *ann = put_at("Ann", anns);
		std::vector<Vector3> taken = { anns };
		for (const char *name : { "Bob", "Cem", "" }) {
			world()->go_to_friend(ann->peer);
			for (const Vector3 &other : taken)
				EXPECT_GT(ground_distance(farmer_at(), other), 0.95f);
			taken.push_back(farmer_at());
			if (*name)
				put_at(name, farmer_at());
		}
	};
	host_with({ "Ann", "Bob", "Cem" });
	const Rect2 land = world()->player->home_area;
	for (const Vector2 &place : { Vector2(0, 2), land.position, land.get_end(), from_above(World::house_pos()) })
		all_go_to_ann(on_ground(place));
	Net::instance->leave();
	host_with({ "Ann", "Bob", "Cem" }, "map");
	for (const Vector2 &place : { Vector2(480, 2), Vector2(200, -40), Vector2(-90, -10) }) // at hers, and on my closed land
		all_go_to_ann(on_ground(place));
}

TEST_F(LanFollowing, AFollowerMoreThanTwelveMetresBehindJumps) {
	host_with({ "Ann" }, "map");
	put("Ann", 0, 20, 0);
	world()->start_follow(peer("Ann").id());
	const Vector3 heel(480.8f, 0, 21.6f);
	for (const auto &[behind, left] : { std::pair(12.5f, 0.0f), { 11.5f, 11.5f } }) {
		world()->player->set_position(heel - Vector3(behind, 0, 0));
		frame(0.01);
		EXPECT_NEAR(farmer_at().distance_to(heel), left, 0.2f);
	}
}

TEST_F(LanFollowing, TheFarmerKeepsAtHeelUntilThePlayerMovesOrTheFriendGoes) {
	host_with({ "Ann" });
	MadeUpPeer &ann = peer("Ann");
	const auto follow = [&] {
		world()->follow_friend(ann.id());
		ann.send("fol_ok");
		settle();
	};
	follow();
	expect_toast("THIS PLAYER IS NOT CONNECTED");
	EXPECT_FALSE(ann.got("fol_ask"));

	put("Ann", 2, -2, kHostPeer);
	follow();
	expect_toast(U"FOLLOWING Ann · MOVE TO WALK");
	wait(3);
	EXPECT_LT(farmer_at().distance_to(Vector3(2.8f, 0, -0.4f)), 0.3f);
	EXPECT_LT(world()->follow_distance(), 0.1f);

	// She loses her link, and comes back under another id.
	const Ghost *ghost = world()->ghost_of(ann.id());
	ann.connect();
	ASSERT_TRUE(wait_until([&] { return ann.is_connected(); }, 2));
	ann.ask_to_join();
	settle();
	EXPECT_EQ(put("Ann", 2, -2, kHostPeer), ghost);
	EXPECT_EQ(world()->follow_target(), ann.id());

	hold(KEY_W, 0.1);
	EXPECT_FALSE(world()->following);
	follow();
	world()->travel("service");
	EXPECT_FALSE(world()->following) << "or he would be back at once";
	follow();
	EXPECT_TRUE(world()->following);
	put("Ann", 2, -2, 0);
	EXPECT_FALSE(world()->following);

	put("Ann", -5, -5, kHostPeer);
	world()->go_to_friend(ann.id());
	EXPECT_LT(farmer_at().distance_to(Vector3(-3.8f, 0, -3.8f)), 0.1f);
}

TEST_F(LanFollowing, AFollowerLedOntoAPriceTileBuysNothing) {
	play({ "--money=20" });
	host_with({ "Ann" });
	UnlockTile *tile = world()->tile_of("coop_a");
	tile->price = 10'000; // more than playing together pays
	const Vector3 place = tile->get_position();
	put_farmer(place + Vector3(5, 0, 0));
	put("Ann", place.x - 0.8f, place.z - 1.6f, kHostPeer);
	world()->start_follow(peer("Ann").id());
	wait(4);
	world()->set_following(false);
	wait(1);
	EXPECT_LT(ground_distance(farmer_at(), place), 1);
	EXPECT_TRUE(tile->is_held());
	EXPECT_EQ(tile->paid, 0);
}

TEST_F(LanFollowing, AFollowerWhoStopsBesideAPriceTileDoesNotSlideOntoIt) {
	play({ "--money=20" });
	host_with({ "Ann" });
	UnlockTile *tile = world()->tile_of("coop_a");
	tile->price = 10'000;
	const Vector3 place = tile->get_position();
	put_farmer(place + Vector3(6, 0, 0));
	put("Ann", place.x - 6, place.z, kHostPeer);
	world()->start_follow(peer("Ann").id());
	ASSERT_TRUE(wait_until([&] { return farmer_at().x < place.x + tile->half() + 0.15f; }, 3));
	ASSERT_GT(farmer_at().x, place.x + tile->half());
	world()->set_following(false);
	wait(1);
	EXPECT_GT(farmer_at().x, place.x + tile->half());
	EXPECT_EQ(tile->paid, 0);
}

TEST_F(LanFollowing, IStopFollowingAFriendWhoFollowsMe) {
	host_with({ "Ann", "Bob" });
	put("Ann", 1, 1, kHostPeer);
	world()->start_follow(peer("Ann").id());
	for (const char *name : { "Bob", "Ann" }) {
		EXPECT_TRUE(world()->following);
		peer(name).send("fol_ask");
		settle();
		EXPECT_TRUE(peer(name).got("fol_ok"));
	}
	EXPECT_FALSE(world()->following);

	world()->follow_friend(peer("Ann").id());
	for (const char *type : { "fol_ask", "fol_ok" }) // she has asked at the same moment
		peer("Ann").send(type);
	settle();
	EXPECT_FALSE(world()->following);
}

TEST_F(LanFollowing, OnlyTheFriendWhoWasAskedCanAnswer) {
	host_with({ "Ann", "Bob" });
	MadeUpPeer &ann = peer("Ann"), &bob = peer("Bob");
	put("Ann", 1, 1, kHostPeer);
	put("Bob", 2, 2, kHostPeer);
	const auto pester = [&] {
		for (const char *type : { "fol_ok", "fol_no" })
			for (const Variant &why : { Variant(), Variant("home"), Variant(7), Variant(Array()), Variant(String("x").repeat(100000)) })
				bob.send(type, { { "why", why } });
		wait(0.3);
		EXPECT_TRUE(security()->barred.empty());
		EXPECT_NE(world()->follow_target(), bob.id());
	};
	pester();
	world()->follow_friend(ann.id());
	Net::instance->visit(ann.id());
	pester();
	EXPECT_FALSE(world()->following);

	// She doesn't answer.
	world()->follow_friend(ann.id());
	wait(10);
	EXPECT_EQ(ann.messages("fol_ask").size(), 1u);
	world()->follow_friend(ann.id());
	settle();
	EXPECT_EQ(ann.messages("fol_ask").size(), 2u);
	ann.send("fol_ok", { { "why", Dictionary() } });
	pester();
	EXPECT_TRUE(world()->following);

	visit("Ann", Dictionary());
	pester();
	ann.send("fol_ok");
	settle();
	EXPECT_FALSE(world()->following);

	// The owner may turn a guest out unasked; however often, he goes home once.
	for (int i = 0; i < 3; i++)
		ann.send("fol_no");
	expect_text("Ann'S GUARD WON'T LET YOU IN WHILE THEY ARE HOME", 2);
	ASSERT_TRUE(wait_until([&] { return !world()->visiting; }, 5));
	const WeakNode<World> home = world();
	wait_for_farm();
	wait(1);
	EXPECT_TRUE(home);
}

TEST_F(LanFollowing, MyGuardAsksOnceForEachPlayerAndKeepsOutThoseIRefused) {
	host_with({ "Ann", "Bob", "Cat" });
	MadeUpPeer &ann = peer("Ann"), &bob = peer("Bob"), &cat = peer("Cat");
	const auto ask = [&](MadeUpPeer &who) {
		who.forget();
		who.send("fol_ask", { { "why", 1e300 } });
		wait(0.6);
	};
	ask(bob);
	EXPECT_TRUE(bob.got("fol_ok")) << "there is no guard";

	security()->set_guards(1);
	for (int i = 0; i < 3; i++)
		ask(ann);
	expect_text("YOUR GUARD: Ann WANTS TO FOLLOW YOU");
	step(21, 0.1);
	EXPECT_FALSE(ann.got("fol_ok") || ann.got("fol_no"));
	shot("guard_asks");
	tap("ALLOW");
	ask(bob);
	EXPECT_EQ(ann.messages("fol_ok").size(), 1u);
	tap("NO");
	expect_toast("YOUR GUARD WILL KEEP Bob OUT WHILE YOU ARE HOME");

	ask(ann);
	ask(bob);
	EXPECT_TRUE(ann.got("fol_ok") && bob.got("fol_no"));
	EXPECT_FALSE(sees("ALLOW"));
	for (MadeUpPeer *guest : { &ann, &bob })
		guest->send("farm_req");
	settle();
	EXPECT_TRUE(ann.got("farm") && !bob.got("farm"));
	EXPECT_EQ(text(bob.last("fol_no")["why"]), "home");

	ask(cat);
	expect_text("YOUR GUARD: Cat WANTS TO FOLLOW YOU");
	cat.send("bye");
	settle();
	cat.close();
	settle();
	EXPECT_FALSE(sees("ALLOW")) << "she has left";
}

TEST_F(LanFollowing, OnTheMapAGuardBarsThePlotOfAFriendWhoRefusedMe) {
	host_with({ "Ann", "Bob" }, "map");
	MadeUpPeer &ann = peer("Ann"), &bob = peer("Bob");
	const Ghost *ghost = put("Ann", 0, 0, 0);
	ASSERT_TRUE(ghost);
	ASSERT_EQ(ghost->get_position(), Vector3(480, 0, 0)); // her plot begins at 379

	world()->go_to_friend(ann.id());
	world()->follow_friend(ann.id());
	wait(0.3);
	ann.send("fol_no");
	expect_toast("Ann'S GUARD SAID NO - YOU CAN'T FOLLOW");
	EXPECT_GT(farmer_at().z, 35.6f) << "who is inside already is shown out";
	const float x = farmer_at().x;
	hold(KEY_D, 1);
	EXPECT_GT(farmer_at().x, x + 3) << "and can walk there";
	world()->follow_friend(ann.id());
	settle();
	EXPECT_EQ(ann.messages("fol_ask").size(), 1u);

	put_farmer(Vector3(374, 0, 20));
	key_down(KEY_D);
	wait(3);
	expect_toast("THE GUARD WON'T LET YOU IN");
	key_up(KEY_D);
	wait(0.3);
	EXPECT_NEAR(farmer_at().x, 378.2f, 0.3f);
	ASSERT_TRUE(security()->gate_guard);
	shot("gate");

	const Vector3 beside_ann = SharedMap::plot_offset(ann.id()) - SharedMap::plot_offset(bob.id());
	ASSERT_TRUE(put("Bob", beside_ann.x, beside_ann.z, 0));
	world()->start_follow(bob.id());
	wait(0.1);
	for (int i = 0; i < 20; i++) {
		frame();
		EXPECT_LT(farmer_at().x, 378.6f) << "another friend who stands there doesn't lead him in";
	}
	EXPECT_FALSE(world()->following || sees("STOP FOLLOWING"));

	put("Ann", -480, 0, 0); // she is on my plot now
	EXPECT_FALSE(security()->gate_guard);
	hold(KEY_D, 1);
	EXPECT_GT(farmer_at().x, 381);
}

TEST_F(LanFollowing, ANeighboursGuardHasNoSayOnMyOwnLand) {
	frame_s = 0.1;
	host_with({ "Ann" }, "map");
	world()->player->home_area.size.x += 384; // as far as the first new land, which lies in her plot
	put("Ann", 0, 0, 0);
	world()->follow_friend(peer("Ann").id());
	peer("Ann").send("fol_no");
	settle();
	ASSERT_FALSE(security()->barred.empty());

	put_farmer(Vector3(374, 0, 2));
	hold(KEY_D, 2);
	EXPECT_GT(farmer_at().x, 384);
	hold(KEY_S, 2);
	EXPECT_NEAR(farmer_at().z, 5, 1) << "beyond its edge he has";
}

// Every text, list or record of a farm is made huge, or every number.
enum class Swelling { TEXTS, LISTS, RECORDS, NUMBERS };

Variant swollen(const Variant &value, Swelling what) {
	constexpr int kMany = 2000;
	if (value.get_type() == Variant::ARRAY) {
		const Array given = value;
		Array list;
		for (int i = 0; !given.is_empty() && i < (what == Swelling::LISTS ? kMany : given.size()); i++)
			list.push_back(i < given.size() ? swollen(given[i], what) : given[i % given.size()]);
		return list;
	}
	if (value.get_type() == Variant::DICTIONARY) {
		Dictionary record = Dictionary(value).duplicate();
		const Array keys = record.keys();
		for (int i = 0; i < keys.size(); i++)
			if (String(keys[i]) != "type") // so that the rest of the record is read
				record[keys[i]] = swollen(record[keys[i]], what);
		for (int i = 0; what == Swelling::RECORDS && i < kMany; i++)
			record[itos(i)] = i;
		return record;
	}
	if (value.get_type() == Variant::STRING && what == Swelling::TEXTS)
		return String(" %s").repeat(kMany);
	return is_number(value) && what == Swelling::NUMBERS ? Variant(9e18) : value;
}

struct LanGuest : Company {};

TEST_F(LanGuest, StartsBesideWhereTheAbsentFriendWillComeHome) {
	host_with({ "Ann" });
	put("Ann", 10, -20, kHostPeer);
	visit("Ann", dictionary_of({ { "lots", 2 }, { "state", dictionary_of({ { "px", -6 }, { "pz", 1 } }) } }));
	EXPECT_NEAR(ground_distance(farmer_at(), Vector3(-6, 0, 1)), 1.7f, 0.1f);
}

TEST_F(LanGuest, KeepsHisPlaceWhenTheOwnerComesHome) {
	host_with({ "Ann", "Bob" });
	put_farmer(Vector3(-6, 0, 1));
	visit("Ann", dictionary_of({ { "lots", 2 } }));
	put("Bob", -6, 1, kHostPeer);
	tap("BACK HOME");
	wait_for_farm();
	EXPECT_NEAR(ground_distance(farmer_at(), Vector3(-6, 0, 1)), 1.7f, 0.1f);
}

TEST_F(LanGuest, IsntAskedByTheFriendsGuard) {
	host_with({ "Ann" });
	visit("Ann", dictionary_of({ { "lots", 2 } }));
	security()->set_guards(1);
	peer("Ann").send("fol_ask");
	wait(0.5);
	EXPECT_TRUE(peer("Ann").got("fol_ok"));
	EXPECT_FALSE(sees("ALLOW"));
}

TEST_F(LanGuest, NoFarmOfAHostileFriendHarmsMine) {
	play({ "--stage=25", "--money=900" });
	host_with({ "Ann" });
	frame_s = 0.1;
	wait(4); // playing together pays at first
	world()->save_now();
	const Dictionary sound = Save::instance->farm.duplicate(true);
	String stashed;
	for (const Swelling what : { Swelling::TEXTS, Swelling::LISTS, Swelling::RECORDS, Swelling::NUMBERS }) {
		peer("Ann").stand_at(99999, -99999);
		visit("Ann", swollen(sound, what));
		if (stashed.is_empty())
			stashed = JSON::stringify(Save::instance->farm_state());
		wait(3);
		EXPECT_LT(farmer_at().length(), 500);
		EXPECT_TRUE(JSON::stringify(Save::instance->farm_state()) == stashed);
	}
	tap("BACK HOME");
	wait_for_farm();
	EXPECT_EQ(world()->money, read_int64(JSON::parse_string(stashed), "money"));
	EXPECT_EQ(world()->gold_eggs, read_int(sound, "gold_eggs"));
	EXPECT_EQ(text(JSON::stringify(world()->levels)), text(JSON::stringify(sound["levels"])));
}

} // namespace

} // namespace godot
