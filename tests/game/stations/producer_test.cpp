#include "stations_fixture.h"

#include "game/data/farm_data.h"
#include "game/people/farm_hand.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/stations/crop_field.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/records.h"

#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>

#include <algorithm>
#include <map>
#include <set>

namespace godot {

namespace {

constexpr int kTopLevel = 20;

struct Making {
	const char *kind;
	float first_s, top_s; // per good
	const char *feed;
	int goods_a_feed;
};
// clang-format off
constexpr Making kMakings[] = {
	{ "egg",    4.0f / 3, 4.0f / 41, "corn", 3 },
	{ "milk",   6.5f / 2, 6.5f / 21, "hay",  2 },
	{ "fish",   5.0f / 3, 5.0f / 41, "",     0 },
	{ "calf",   9.0f / 2, 9.0f / 21, "hay",  1 },
	{ "hen",    6.0f / 3, 6.0f / 41, "corn", 1 },
	{ "honey",  7.0f / 4, 7.0f / 61, "",     0 },
	{ "apple",  4.0f / 2, 4.0f / 21, "",     0 },
	{ "orange", 4.0f / 2, 4.0f / 21, "",     0 },
	{ "wool",   8.0f / 2, 8.0f / 21, "hay",  1 },
	{ "bean",   4.0f / 2, 4.0f / 21, "",     0 },
};
// clang-format on

} // namespace

struct Producers : StationsTest {
	Producer *build(const String &kind, int level = 1, World *world = nullptr) {
		Producer *producer = memnew(Producer);
		producer->id = "house";
		producer->kind = kind;
		producer->level = level;
		producer->world = world;
		return put(producer, { 20, 0, -6 });
	}
	Producer *fed(const String &kind, int level = 1) {
		Producer *producer = build(kind, level);
		if (producer->trough)
			fill(producer->trough, producer->feed_kind(), 40);
		return producer;
	}
	static int yield(const Producer *producer) { return producer->tray->count() + producer->catch_pending; }
	bool hand_gets_to(const Producer *producer, FarmHand::State state) {
		return wait_until([=] { return producer->hand->state() == state; }, 30);
	}
	void clear_away(Producer *producer) {
		memdelete(producer);
		while (FarmNow::items_root->get_child_count() > 0)
			memdelete(FarmNow::items_root->get_child(0));
	}
};

TEST_F(Producers, EveryKindMakesItsGoodsInTimeAndFromItsFeedSeenOrNot) {
	for (const Making &making : kMakings)
		for (int level : { 1, kTopLevel })
			for (bool seen : { true, false }) {
				SCOPED_TRACE(std::string(making.kind) + " at level " + std::to_string(level) + (seen ? ", seen" : ", unseen"));
				seen ? look_here() : look_away();
				Producer *producer = fed(making.kind, level);
				// Unseen it steps four times a second, and makes one good a step at most.
				const float each_s = std::max(level == 1 ? making.first_s : making.top_s, seen ? 0 : 0.25f);
				step(20.5 * each_s, 1.0 / 64);
				EXPECT_NEAR(yield(producer), 20, seen ? 0 : 1);

				step(std::max(22 * each_s, 26.0f), 1.0 / 32); // nobody takes any
				step(26, 1.0 / 32);
				const int room = level == 1 ? 24 : 39;
				EXPECT_EQ(producer->tray->count(), room);
				EXPECT_EQ(producer->catch_pending, 0);
				EXPECT_EQ(goods(making.kind), room);
				EXPECT_TRUE(producer->full->is_visible());
				EXPECT_EQ(text(producer->feed_kind()), making.feed);
				if (producer->trough) {
					EXPECT_EQ((40 - producer->trough->count()) * making.goods_a_feed, room + producer->_fed);
					EXPECT_EQ(goods(making.feed), producer->trough->count());
				}
				clear_away(producer);
			}
}

TEST_F(Producers, TakeALevelBelowNoneAndAskTreesForTheirAnimals) {
	Producer *coop = build("egg");
	coop->set_level(-1);
	EXPECT_EQ(coop->level, 0);
	EXPECT_EQ(coop->animals.size(), 1u);
	EXPECT_NE(add(Object::cast_to<Node3D>(Producer::animal_builder("apple").call())), nullptr);
}

TEST_F(Producers, NothingIsLostWhenTheViewLeavesInTheMiddleOfAHandsWork) {
	for (const Making &making : kMakings) {
		if (!Producer::kind_row(making.kind).has_hand)
			continue;
		for (FarmHand::State state : { making.kind == std::string("fish") ? FarmHand::REEL_IN : FarmHand::WORK, FarmHand::TO_TRAY, FarmHand::DROP }) {
			SCOPED_TRACE(std::string(making.kind) + " in state " + std::to_string(state));
			look_here();
			Producer *producer = fed(making.kind);
			ASSERT_TRUE(hand_gets_to(producer, state));
			const int before = yield(producer);
			look_away();
			step(6 * making.first_s, 1.0 / 32);
			EXPECT_NEAR(yield(producer) - before, 6, 1);
			step(18 * making.first_s + 27, 1.0 / 32);
			EXPECT_EQ(producer->tray->count(), 24);
			EXPECT_EQ(goods(making.kind), 24);

			// Seen again, he ends his round and does another.
			look_here();
			producer->tray->drop(making.kind, 24);
			EXPECT_TRUE(hand_gets_to(producer, FarmHand::TO_WORK));
			EXPECT_TRUE(hand_gets_to(producer, FarmHand::DROP));
			step(0.5);
			EXPECT_GT(producer->tray->count(), 0);
			EXPECT_EQ(goods(making.kind), producer->tray->count());
			clear_away(producer);
		}
	}
}

TEST_F(Producers, AHandBringsAsMuchUnseenAsSeen) {
	for (const Making &making : kMakings) {
		if (!Producer::kind_row(making.kind).hand_collects)
			continue;
		for (int level : { 1, 10 }) {
			int brought[2] = {};
			for (bool seen : { true, false }) {
				seen ? look_here() : look_away();
				Producer *producer = fed(making.kind, level);
				for (int s = 0; s < 300; s++) {
					step(1, 1.0 / 32);
					brought[seen] += producer->tray->count();
					producer->tray->drop(making.kind, producer->tray->count());
					if (producer->trough)
						fill(producer->trough, making.feed, 40 - producer->trough->count());
				}
				clear_away(producer);
			}
			EXPECT_NEAR(brought[false], brought[true], 0.1f * brought[true]) << making.kind << " at level " << level;
		}
	}
}

TEST_F(Producers, HandsMakeTheirStopsAndBringWhatIsPendingBeforeItIsThrown) {
	const struct {
		const char *kind;
		int stops;
		float stop_s;
	} rounds[] = { { "egg", 3, 1.4f }, { "milk", 1, 5 }, { "wool", 1, 4 }, { "honey", 2, 2.6f }, { "apple", 2, 2 }, { "bean", 2, 2.2f } };
	for (const auto &round : rounds) {
		SCOPED_TRACE(round.kind);
		Producer *producer = fed(round.kind);
		float worked_s = 0;
		ASSERT_TRUE(wait_until([&] {
			worked_s += producer->hand->state() == FarmHand::WORK ? 1.0f / 60 : 0;
			return producer->hand->state() == FarmHand::DROP;
		}, 25));
		EXPECT_NEAR(worked_s, round.stops * round.stop_s, 0.1f);
		if (producer->trough) {
			EXPECT_FALSE(producer->feed_zone->has_point(producer->hand->get_global_position()));
		}
		const int pending = producer->catch_pending;
		EXPECT_EQ(pending > 0, producer->carried);
		EXPECT_EQ(producer->tray->count() == 0, producer->carried);
		step(0.45);
		EXPECT_GE(producer->tray->count(), pending);
		clear_away(producer);
	}
}

TEST_F(Producers, HandsTurnBowAndStraightenUpByDegrees) {
	for (const Making &making : kMakings) {
		if (!Producer::kind_row(making.kind).has_hand)
			continue;
		Producer *producer = fed(making.kind);
		const FarmHand *hand = producer->hand;
		const Node3D *body = hand->parts[FarmHand::BODY];
		int rounds = 0;
		for (int i = 0; i < 60 * 60; i++) {
			const float yaw = hand->model->get_rotation().y, bow = body->get_rotation().x, height = body->get_position().y;
			rounds += hand->state() == FarmHand::DROP;
			frame();
			ASSERT_LT(std::abs(angle_between(yaw, hand->model->get_rotation().y)), 0.8f) << making.kind << " in state " << hand->state();
			ASSERT_LT(std::abs(bow - body->get_rotation().x), 0.12f) << making.kind << " in state " << hand->state();
			ASSERT_LT(std::abs(height - body->get_position().y), 0.08f) << making.kind << " in state " << hand->state();
		}
		EXPECT_GT(rounds, 0) << making.kind;
		clear_away(producer);
	}
}

TEST_F(Producers, TheFisherGoesToTheTrayWhenItIsWorthIt) {
	const struct {
		int pending, catches;
	} cases[] = { { 0, 4 }, { 3, 2 }, { 4, 1 } }; // with none he never goes
	for (const auto &one : cases) {
		Producer *pond = build("fish");
		pond->set_process(false);
		pond->catch_pending = one.pending;
		int catches = 0;
		while (catches < 4 && pond->hand->state() != FarmHand::TO_TRAY) {
			ASSERT_TRUE(hand_gets_to(pond, FarmHand::REEL_IN));
			EXPECT_FLOAT_EQ(pond->hand->get_position().y, 0.3f); // on the jetty
			step(1.05);
			catches++;
		}
		EXPECT_EQ(catches, one.catches);
		step(5);
		EXPECT_EQ(pond->tray->count(), one.pending);
		clear_away(pond);
	}
}

TEST_F(Producers, ACoopWaitsForCornAndLaysThreeEggsForOne) {
	Producer *coop = build("egg");
	step(10);
	EXPECT_EQ(coop->tray->count(), 0);
	EXPECT_EQ(coop->feed_zone->room("corn"), 40);
	EXPECT_TRUE(coop->feed_zone->has_point({ 17.7f, 0, -3.2f }));
	EXPECT_TRUE(coop->zone->has_point({ 20, 0, -3.4f }));
	fill(coop->trough, "corn", 1);
	step(10);
	EXPECT_EQ(coop->tray->count(), 3);
}

TEST_F(Producers, FeedIsBoughtByRegionWhileTheMoneyLasts) {
	const struct {
		const char *region;
		int64_t money;
		bool feeder;
		float hunger;
		int bought;
	} cases[] = { { "ranch", 1000, false, 0, 12 }, { "ranch", 1, false, 0, 0 }, { "dairy", 1000, true, 0, 0 }, { "dairy", 1000, false, 20, 0 }, { "dairy", 1000, true, 20, 12 } };
	for (const auto &one : cases) {
		World *world = memnew(World); // only its books
		world->player = put(memnew(Player));
		world->money = one.money;
		world->entries_by_id["house"] = dictionary_of({ { "region", one.region } });
		world->levels["hay_feeder"] = int(one.feeder);
		FarmNow::flow().clear();
		Producer *barn = build("milk", 1, world);
		barn->hunger = one.hunger;
		step(8);
		EXPECT_EQ(flow("bought:hay"), one.bought) << one.region << one.money;
		EXPECT_EQ(world->money, one.money - one.bought * int(FarmData::prices().get("hay", 2)));
		EXPECT_EQ(barn->trough->count(), one.bought ? 11 : 0);
		EXPECT_EQ(barn->feed_zone->awaits_feed(), one.region == String("dairy"));
		memdelete(world->player);
		clear_away(barn);
		memdelete(world);
	}
}

TEST_F(Producers, FeedBoostAndSeasonSetThePace) {
	World *world = memnew(World);
	world->sky = memnew(FarmSky);
	Producer *apiary = build("honey", 2, world);
	world->sky->season_t = 3.5 * FarmSky::kSeason_s;
	EXPECT_FLOAT_EQ(apiary->interval(), 4);
	world->feed_level = 2;
	world->animals_mult = 2;
	EXPECT_FLOAT_EQ(apiary->interval(), 4 / 1.7f / 2);
	memdelete(apiary);
	memdelete(world->sky);
	memdelete(world);
}

TEST_F(Producers, LevelsBringAndTakeAnimals) {
	Producer *coop = build("egg", 7);
	EXPECT_EQ(coop->animal_count(), 15);
	EXPECT_EQ(coop->animals.size(), 11u);
	coop->set_level(3);
	coop->lose_level();
	EXPECT_EQ(coop->animals.size(), 5u);
	EXPECT_EQ(text(coop->level_label->get_text()), "COOP LV2");
	coop->lose_level();
	coop->lose_level();
	EXPECT_EQ(coop->level, 1);
	step(1);
	EXPECT_TRUE(build("apple", 4)->animals.empty());
}

TEST_F(Producers, AnAnimalMayBeLostUnderTheHandOrInTheAir) {
	Producer *shed = fed("wool", 5), *pond = build("fish", 5);
	for (int i = 0; i < 2; i++)
		shed->hold_animal(shed->animals[i]->get_position(), 60); // so he takes one of those that will go
	ASSERT_TRUE(hand_gets_to(shed, FarmHand::WORK));
	shed->set_level(1);
	EXPECT_TRUE(hand_gets_to(shed, FarmHand::DROP));

	ASSERT_TRUE(wait_until([&] { return pond->animals.back()->has_meta("jumping"); }, 600));
	pond->lose_level();
	step(2);
	EXPECT_EQ(pond->animals.size(), 9u);
}

TEST_F(Producers, WoollySheepAreHeldFirstAndFleeceGrowsBackUnseen) {
	Producer *shed = build("wool");
	const auto coat = [](const Node3D *sheep) { return sheep->get_child(0)->get_node<MultiMeshInstance3D>("Mesh")->get_multimesh()->get_mesh(); };
	Node3D *first = shed->animals[0], *second = shed->animals[1];
	const Dictionary held = shed->hold_animal(first->get_position(), 1);
	EXPECT_EQ(live_in<Node3D>(held["n"]), first);
	shed->shear(held);
	EXPECT_NE(coat(first), coat(second));
	step(1.5);
	EXPECT_EQ(live_in<Node3D>(shed->hold_animal(first->get_position(), 1)["n"]), second);
	EXPECT_EQ(live_in<Node3D>(shed->hold_animal(first->get_position(), 1)["n"]), first);
	EXPECT_TRUE(shed->hold_animal({}, 1).is_empty());
	look_away();
	step(28);
	EXPECT_NE(coat(first), coat(second));
	step(1);
	EXPECT_EQ(coat(first), coat(second));
	EXPECT_FLOAT_EQ(second->get_scale().y, 0.62f);
}

TEST_F(Producers, AnimalsMoveButStayInTheirYardAndComeDownAgain) {
	for (const char *kind : { "egg", "milk", "calf", "hen", "wool", "fish", "honey" }) {
		SCOPED_TRACE(kind);
		Producer *producer = fed(kind, kTopLevel); // where hops overlap
		const Vector3 began = producer->animals[0]->get_position();
		AABB ground(began, Vector3());
		for (int i = 0; i < 240; i++) {
			step(0.25, 1.0 / 32);
			for (const Node3D *animal : producer->animals)
				ground.expand_to(animal->get_position());
		}
		EXPECT_GT(ground_distance(began, producer->animals[0]->get_position()), 0.01f);
		EXPECT_TRUE(AABB({ -2.4f, -0.001f, -2.4f }, { 4.8f, 2, 4.25f }).encloses(ground)) << text(Variant(ground).stringify());
		if (producer->trough) {
			for (const Node3D *animal : producer->animals)
				EXPECT_FLOAT_EQ(animal->get_position().y, 0);
		}
		clear_away(producer);
	}
}

TEST_F(Producers, AnimalsStandBesideOneAnotherAndNoneIsHemmedIn) {
	for (const char *kind : { "egg", "milk", "calf", "hen", "wool" }) {
		SCOPED_TRACE(kind);
		Producer *producer = fed(kind, kTopLevel);
		std::map<const Node3D *, Vector3> a_minute_ago;
		int looks = 0, in_one_another = 0;
		for (int s = 1; s <= 600; s++) {
			step(1, 1.0 / 32);
			for (const Node3D *one : producer->animals) {
				const Vector3 at = one->get_position();
				for (const Node3D *other : producer->animals)
					in_one_another += other != one && ground_distance(at, other->get_position()) < 0.25f;
				looks++;
				if (s % 60 == 0) {
					EXPECT_NE(std::exchange(a_minute_ago[one], at), at) << "after " << s << " s";
				}
			}
		}
		EXPECT_LT(in_one_another, looks / 100);
		clear_away(producer);
	}
}

TEST_F(Producers, AnimalsDontTreadOnTheSpot) {
	for (const char *kind : { "egg", "hen", "milk" }) {
		Producer *producer = fed(kind, kTopLevel);
		int looks = 0, treads = 0;
		for (int half_second = 0; half_second < 240; half_second++) {
			std::map<const Node3D *, std::pair<float, float>> went; // metres, and radians of a leg
			for (int i = 0; i < 30; i++) {
				std::map<const Node3D *, std::pair<Vector3, float>> before;
				const auto leg_of = [](const Node3D *animal) { return animal->get_child(0)->get_node<Node3D>("Leg0")->get_rotation().x; };
				for (const Node3D *animal : producer->animals)
					before[animal] = { animal->get_position(), leg_of(animal) };
				frame();
				for (const auto &[animal, was] : before) {
					went[animal].first += ground_distance(was.first, animal->get_position());
					went[animal].second += std::abs(leg_of(animal) - was.second);
				}
			}
			looks += int(went.size());
			treads += int(std::ranges::count_if(went, [](const auto &one) { return one.second.first < 0.03f && one.second.second > 0.9f; }));
		}
		EXPECT_LT(treads, looks / 500) << kind;
		clear_away(producer);
	}
}

TEST_F(Producers, HousesAndFencesBlockTheWayButNotTheTray) {
	const Array shed = Producer::solids_for("wool", { 10, 0, 5 }), pond = Producer::solids_for("fish", {});
	ASSERT_EQ(shed.size(), 3);
	EXPECT_TRUE(Rect2(shed[0]).is_equal_approx(Rect2(8.425f, 1.4f, 3.15f, 2.6f)));
	EXPECT_TRUE(Rect2(shed[2]).is_equal_approx(Rect2(12, 1.7f, 0.2f, 4.8f)));
	ASSERT_EQ(pond.size(), 4);
	EXPECT_TRUE(Rect2(pond[1]).is_equal_approx(Rect2(0.524f, 1.2f, 0.8f, 0.75f)));
	EXPECT_TRUE(Rect2(pond[2]).is_equal_approx(Rect2(-2.564f, -3.3f, 0.2f, 4.8f)));
}

// Pictures to look at: each yard, and its hand from work to the tray.
TEST_F(Producers, ShowTheirScenes) {
	for (const Making &making : kMakings) {
		const std::string name = making.kind;
		Producer *producer = fed(making.kind);
		step(6);
		strip("yard_" + name, { .at = { 0, 0.5f, 0.3f }, .distance = 11, .from = { 0, 0.9f, 1 }, .follows = producer }, 4, 4);
		if (producer->hand) {
			const bool fishes = name == "fish";
			ASSERT_TRUE(hand_gets_to(producer, FarmHand::TO_WORK));
			ASSERT_TRUE(hand_gets_to(producer, fishes ? FarmHand::CAST : FarmHand::WORK));
			step(0.3);
			Vector3 his_side = producer->hand->model->get_basis().xform(Vector3(1, 0.7f, 0.15f));
			his_side.z = std::abs(his_side.z); // the house stands behind
			const View view = { .at = { 0, 0.7f, fishes ? -0.8f : 0 }, .distance = fishes ? 5 : 3.5f, .from = his_side, .follows = producer->hand };
			strip("work_" + name, view, 4, 0.3);
			ASSERT_TRUE(hand_gets_to(producer, fishes ? FarmHand::REEL_IN : FarmHand::TO_TRAY));
			strip("carry_" + name, view, 4, fishes ? 0.32 : 0.7);
		}
		clear_away(producer);
	}
}

struct Fields : StationsTest {};

TEST_F(Fields, OnlyGrainAndSunflowersGetABedAndItsRidgesLieUnderTheRows) {
	float z = 0;
	for (const char *crop : { "wheat", "sunflower", "tomato", "corn", "hay", "berry", "lettuce", "potato" }) {
		CropField *field = put(memnew(CropField));
		field->setup(crop, Rect2(0, z, 4.3f, 2.2f));
		EXPECT_EQ(field->cells(), 50);
		ASSERT_EQ(field->get_child_count(), z < 5 ? 2 : 1) << crop;
		z += 3;
	}
	const Node *wheat = farm->get_child(farm->get_child_count() - 8);
	const Ref<Mesh> bed = Object::cast_to<MeshInstance3D>(wheat->get_child(1))->get_mesh();
	std::set<int> ridge_edges; // centimetres
	for (const Vector3 &corner : PackedVector3Array(bed->surface_get_arrays(0)[Mesh::ARRAY_VERTEX]))
		if (corner.y > 0.09f)
			ridge_edges.insert(int(std::round(corner.z * 100)));
	EXPECT_EQ(ridge_edges, std::set<int>({ 18, 34, 60, 76, 102, 118, 144, 160, 186, 202 }));
	shot("fields", { .at = { 2, 0, 11 }, .distance = 30, .from = { 1, 1.2f, 0.6f } });
}

} // namespace godot
