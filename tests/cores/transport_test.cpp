// What carries goods about: haulers, trucks, belts; and the pets that run along.

#include "cores/cores_fixture.h"

namespace godot {

struct CoreHaulers : FarmTest {
	struct Place {
		PileCore *pile;
		Ref<ZoneCore> zone;
	};
	Place source(float x, const String &kind, int n) {
		PileCore *pile = farm->pile(Vector3(x, 0, 5));
		fill(pile, kind, n);
		return { pile, farm->source(pile, kind) };
	}
	Place target(float x, const String &group, const String &kind, int most) {
		PileCore *pile = farm->pile(Vector3(x, 0, 5));
		return { pile, farm->target(pile, group, needs(kind, most)) };
	}
	static HaulerBrain *mind(const TestWalker *hauler) { return Object::cast_to<HaulerBrain>(hauler->brain.ptr()); }
	// The state after one plan, with the hauler where it starts.
	int32_t plan(TestWalker *hauler) {
		mind(hauler)->state = HaulerBrain::PLAN;
		frame();
		return mind(hauler)->state;
	}
};

TEST_F(CoreHaulers, CarryGoodsWhereTheyAreWanted) {
	const Place coop = source(10, "egg", 30), stall = target(20, "stall_egg", "egg", 12);
	TestWalker *hauler = farm->hauler(Vector3(0, 0, 5), "truck|stall_egg", Array::make("egg"));
	HaulerBrain::set_road_z(1.2f);
	hauler->rests = true;
	step(0.5);
	EXPECT_EQ(mind(hauler)->state, HaulerBrain::PLAN);
	hauler->rests = false;
	step(0.1);
	EXPECT_EQ(mind(hauler)->state, HaulerBrain::TO_SOURCE);
	EXPECT_EQ(hauler->path.size(), 3);
	EXPECT_EQ(Vector3(hauler->path[0]), Vector3(0, 0, 1.2f)); // along the road
	EXPECT_EQ(Vector3(hauler->path[1]), Vector3(10, 0, 1.2f));
	EXPECT_EQ(coop.zone->claimed("egg", nullptr), 8);
	EXPECT_EQ(stall.zone->claimed("egg", nullptr), 8);
	EXPECT_FALSE(mind(hauler)->quiet());
	step(40);
	EXPECT_EQ(stall.pile->count(), 12);
	EXPECT_EQ(coop.pile->count(), 18);
	EXPECT_EQ(hauler->done, 12);
	EXPECT_TRUE(mind(hauler)->quiet());
	EXPECT_TRUE(mind(hauler)->can_break());
	EXPECT_EQ(coop.zone->claimed("egg", nullptr), 0);
	EXPECT_EQ(stall.zone->claimed("egg", nullptr), 0);
	EXPECT_EQ(farm->sounds, 24);
}

TEST_F(CoreHaulers, GoRoundTheHousesBeforeTheRoad) {
	const Place coop = source(10, "egg", 16), stall = target(30, "stall", "egg", 16), barn = source(40, "milk", 8), dairy = target(50, "dairy", "milk", 8);
	HaulerBrain::set_road_z(12);
	const std::vector<Rect2> houses = { { 8, 7, 4, 3 }, { 28.5f, 7, 4, 3 }, { 12.4f, 4, 0.2f, 7 }, { 6, -8, 0.2f, 6 }, { 12, -8, 2, 6 } }; // and fences and a shed
	TestWalker *const haulers[] = { farm->hauler(Vector3(10, 0, -5), "stall", Array::make("egg")),
		farm->hauler(Vector3(20, 0, 12), "dairy", Array::make("milk")) };
	for (TestWalker *hauler : haulers)
		mind(hauler)->buildings = &houses;
	for (int i = 0; i < 60 * 60; i++) {
		frame();
		for (const TestWalker *hauler : haulers)
			for (const Rect2 &house : houses)
				ASSERT_FALSE(house.has_point(from_above(hauler->get_position()))) << hauler->get_position().x;
	}
	EXPECT_EQ(stall.pile->count(), 16);
	EXPECT_EQ(dairy.pile->count(), 8);
}

TEST_F(CoreHaulers, StayBehindAHouseWhileTheyWaitForMore) {
	const Place coop = source(10, "egg", 1);
	target(30, "stall", "egg", 16);
	HaulerBrain::set_road_z(12);
	const std::vector<Rect2> houses = { { 8, 7, 4, 3 } };
	TestWalker *hauler = farm->hauler(coop.zone->pos, "stall", Array::make("egg"));
	mind(hauler)->buildings = &houses;
	EXPECT_EQ(plan(hauler), HaulerBrain::TO_SOURCE);
	EXPECT_LE(hauler->path.size(), 1);
}

TEST_F(CoreHaulers, DontGoDownToTheRoadOnTheWayToTheFrontOfAHouse) {
	const Place field = source(10, "corn", 8), trough = target(9, "feed", "corn", 8);
	field.zone->pos.z = -6;
	HaulerBrain::set_road_z(12);
	const std::vector<Rect2> houses = { { 8, -3, 4, 6 } };
	TestWalker *hauler = farm->hauler(field.zone->pos, "feed", Array::make("corn"));
	mind(hauler)->buildings = &houses;
	for (int i = 0; i < 60 * 15; i++) {
		frame();
		ASSERT_FALSE(houses[0].has_point(from_above(hauler->get_position())));
		ASSERT_LT(hauler->get_position().z, 8);
	}
	EXPECT_EQ(trough.pile->count(), 8);
}

TEST_F(CoreHaulers, WaitSideBySideAndNotInAWall) {
	source(4, "egg", 90);
	const Place stall = target(10, "stall", "egg", 90);
	const std::vector<Rect2> houses = { { 8, 6.3f, 4, 2 } };
	std::vector<TestWalker *> haulers;
	for (int i = 0; i < 6; i++) {
		haulers.push_back(farm->hauler(Vector3(), "stall", Array::make("egg")));
		mind(haulers[i])->buildings = &houses;
	}
	while (mind(haulers.back())->state != HaulerBrain::TO_DESTINATION)
		frame();
	stall.zone->active = false;
	step(7);
	for (const TestWalker *one : haulers) {
		EXPECT_EQ(mind(one)->state, HaulerBrain::DROP);
		EXPECT_FALSE(houses[0].has_point(from_above(one->get_position())));
		for (const TestWalker *other : haulers)
			EXPECT_TRUE(one == other || ground_distance(one->get_position(), other->get_position()) > 0.4f);
	}
}

TEST_F(CoreHaulers, FindASourceThatGetsItsPileLater) {
	const Place coop = source(10, "egg", 5);
	target(20, "stall_egg", "egg", 12);
	coop.zone->pile = nullptr;
	TestWalker *hauler = farm->hauler(Vector3(0, 0, 5), "stall_egg", Array::make("egg"));
	EXPECT_NE(plan(hauler), HaulerBrain::TO_SOURCE);
	coop.zone->pile = coop.pile;
	EXPECT_EQ(plan(hauler), HaulerBrain::TO_SOURCE);
}

TEST_F(CoreHaulers, FollowTheZonesAsTheyComeAndGo) {
	source(10, "egg", 5);
	TestWalker *hauler = farm->hauler(Vector3(0, 0, 5), "stall", Array::make("egg"));
	EXPECT_EQ(plan(hauler), HaulerBrain::IDLE);
	const Place first = target(20, "stall", "egg", 12);
	EXPECT_EQ(plan(hauler), HaulerBrain::TO_SOURCE);

	farm->zones.erase(first.zone); // and more come, so the list has grown all the same
	const Place second = target(30, "stall", "egg", 3);
	target(40, "truck", "egg", 30);
	EXPECT_EQ(plan(hauler), HaulerBrain::TO_SOURCE);
	EXPECT_EQ(first.zone->claimed("egg", nullptr), 0);
	EXPECT_EQ(second.zone->claimed("egg", nullptr), 3);
}

TEST_F(CoreHaulers, GoWhereMostIsWantedAndFetchWhatIsNear) {
	const Place near = source(10, "egg", 25), far = source(60, "egg", 30);
	const Place small = target(5, "stall", "egg", 5), big = target(20, "stall", "egg", 12);
	const TestWalker *hauler = farm->hauler(Vector3(), "stall", Array::make("egg"));
	frame();
	EXPECT_EQ(big.zone->claimed("egg", nullptr), 8);
	EXPECT_EQ(near.zone->claimed("egg", nullptr), 8);
	EXPECT_EQ(hauler->path.size(), 1); // it stands on the road
}

TEST_F(CoreHaulers, DontPlanOnTheSameGoods) {
	const Place coop = source(10, "egg", 28), stall = target(20, "stall_egg", "egg", 30);
	std::vector<TestWalker *> haulers;
	for (int i = 0; i < 5; i++)
		haulers.push_back(farm->hauler(Vector3(), "stall_egg", Array::make("egg")));
	frame();
	EXPECT_EQ(coop.zone->claimed("egg", nullptr), 28); // all that there are, though the fourth hauler has room for more
	EXPECT_EQ(mind(haulers[4])->state, HaulerBrain::IDLE);
	mind(haulers[0])->release_claims();
	EXPECT_EQ(coop.zone->claimed("egg", nullptr), 20);
	memdelete(haulers[1]);
	EXPECT_EQ(coop.zone->claimed("egg", nullptr), 12);
	step(60);
	EXPECT_EQ(stall.pile->count(), 28);
	EXPECT_EQ(coop.pile->count(), 0);

	fill(coop.pile, "egg", 8);
	stall.zone->accepts["egg"] = 90;
	EXPECT_EQ(plan(haulers[2]), HaulerBrain::TO_SOURCE);
	EXPECT_EQ(plan(haulers[3]), HaulerBrain::IDLE); // room enough, but the goods are spoken for

	while (coop.pile->count() > 0) // somebody else was quicker
		farm->take_away(coop.pile->take(), &TestFarm::Book::sold);
	step(20);
	EXPECT_EQ(stall.zone->claimed("egg", nullptr), 0) << "a helper who finds nothing keeps no room free";
}

TEST_F(CoreHaulers, FetchTogetherWhatEachHasClaimed) {
	const Place coop = source(10, "egg", 16), stall = target(20, "stall_egg", "egg", 30);
	TestWalker *const haulers[] = { farm->hauler(Vector3(), "stall_egg", Array::make("egg")), farm->hauler(Vector3(), "stall_egg", Array::make("egg")) };
	while (coop.pile->count() > 0 && mind(haulers[1])->state <= HaulerBrain::PICK) // he comes a little later, to the spot beside
		frame();
	frame();
	for (TestWalker *hauler : haulers)
		EXPECT_EQ(hauler->stack_core->count(), 8);
}

TEST_F(CoreHaulers, TakeNoMoreTogetherThanHasRoom) {
	source(10, "sunflower", 60);
	const Place press = target(20, "press", "sunflower", 2);
	TestWalker *first = farm->hauler(Vector3(), "press", Array::make("sunflower"));
	frame();
	press.zone->accepts["sunflower"] = 4; // it works on while they walk
	TestWalker *second = farm->hauler(Vector3(), "press", Array::make("sunflower"));
	frame();
	press.zone->accepts["sunflower"] = 12;
	step(6);
	EXPECT_EQ(first->stack_core->count() + second->stack_core->count() + press.pile->count(), 12);
}

// Small loads are left to the machine that needs the raw goods, and feed to the troughs.
TEST_F(CoreHaulers, LeaveScarceGoodsToThoseWhoNeedThem) {
	const Place field = source(10, "wheat", 8), stall = target(20, "stall_wheat", "wheat", 40);
	TestWalker *seller = farm->hauler(Vector3(), "stall_wheat", Array::make("wheat"));
	EXPECT_EQ(plan(seller), HaulerBrain::TO_SOURCE);
	mind(seller)->release_claims();
	const Place mill = target(30, "mill_2", "wheat", 40);
	mill.zone->station = "flour_mill"; // known by its second name too
	EXPECT_EQ(plan(seller), HaulerBrain::IDLE);
	TestWalker *miller = farm->hauler(Vector3(), "flour_mill", Array::make("wheat"));
	EXPECT_EQ(plan(miller), HaulerBrain::TO_SOURCE);
	mind(miller)->release_claims();
	fill(field.pile, "wheat", 12);
	EXPECT_EQ(plan(seller), HaulerBrain::TO_SOURCE); // enough for all

	const Place silo = source(10, "corn", 20), corn_stall = target(20, "stall_corn", "corn", 40), trough = target(30, "egg_feed", "corn", 40);
	target(40, "hen_feed", "corn", 60).zone->buys = true;
	TestWalker *corn_seller = farm->hauler(Vector3(), "stall_corn", Array::make("corn"));
	TestWalker *feeder = farm->hauler(Vector3(), "@feed", Array::make("hay", "corn"));
	EXPECT_TRUE(mind(feeder)->feed_needed());
	EXPECT_FALSE(mind(corn_seller)->feed_needed());
	EXPECT_EQ(plan(feeder), HaulerBrain::TO_SOURCE);
	EXPECT_EQ(trough.zone->claimed("corn", nullptr), 8);
	memdelete(feeder);
	EXPECT_EQ(plan(corn_seller), HaulerBrain::IDLE);
	fill(silo.pile, "corn", 3);
	step(0.9);
	EXPECT_EQ(mind(corn_seller)->state, HaulerBrain::IDLE); // looks again in a second
	step(0.2);
	EXPECT_EQ(mind(corn_seller)->state, HaulerBrain::TO_SOURCE);
	EXPECT_EQ(silo.zone->claimed("corn", nullptr), 3);
	step(20);
	EXPECT_EQ(silo.pile->count(), 20);
	fill(trough.pile, "corn", 20); // half full is enough
	step(40);
	EXPECT_EQ(silo.pile->count(), 0);
}

TEST_F(CoreHaulers, ShareTheHens) {
	const Place coop = source(10, "hen", 10), stall = target(20, "stall_hen", "hen", 40), plant = target(30, "poultry_plant", "hen", 40);
	TestWalker *seller = farm->hauler(Vector3(), "stall_hen", Array::make("hen"));
	TestWalker *butcher = farm->hauler(Vector3(), "poultry_plant", Array::make("hen"));
	const auto both_plan = [&]() {
		for (TestWalker *w : { seller, butcher }) {
			mind(w)->release_claims();
			mind(w)->state = HaulerBrain::IDLE;
		}
		const bool sells = plan(seller) == HaulerBrain::TO_SOURCE;
		mind(seller)->release_claims();
		return std::pair(sells, plan(butcher) == HaulerBrain::TO_SOURCE);
	};
	HaulerBrain::hens_to_plant = 5;
	EXPECT_EQ(both_plan(), std::pair(true, false)); // the stall's turn
	fill(coop.pile, "hen", 10);
	EXPECT_EQ(both_plan(), std::pair(true, true)); // enough for both
	while (coop.pile->count() > 6)
		farm->take_away(coop.pile->take(), &TestFarm::Book::sold);
	HaulerBrain::hens_to_stall = 6;
	EXPECT_EQ(both_plan(), std::pair(true, true)); // six are a load
	farm->take_away(coop.pile->take(), &TestFarm::Book::sold);
	EXPECT_EQ(both_plan(), std::pair(false, true)); // the plant's turn
	HaulerBrain::hens_to_plant = 200;
	both_plan();
	EXPECT_EQ(HaulerBrain::hens_to_plant, 26);
	mind(seller)->release_claims();
	memdelete(seller);
	step(91, 1);
	step(30);
	EXPECT_GT(plant.pile->count(), 0); // nobody waits at the stall any more
}

TEST_F(CoreHaulers, FindAnotherPlaceOrBringTheGoodsBack) {
	const Place coop = source(4, "egg", 8), stall = target(8, "stall", "egg", 40);
	TestWalker *hauler = farm->hauler(Vector3(), "stall", Array::make("egg"));
	const auto until = [&](int32_t state) {
		for (int i = 0; i < 60 * 30 && mind(hauler)->state != state; i++)
			frame();
		return mind(hauler)->state == state;
	};
	ASSERT_TRUE(until(HaulerBrain::TO_DESTINATION));
	EXPECT_EQ(coop.zone->claimed("egg", nullptr), 0);
	stall.zone->active = false;
	ASSERT_TRUE(until(HaulerBrain::DROP));
	EXPECT_FALSE(mind(hauler)->can_break());
	const Place other = target(10, "stall", "egg", 5);
	mind(hauler)->set_zones(farm->zones);
	step(1);
	EXPECT_EQ(mind(hauler)->state, HaulerBrain::DROP);
	step(8);
	EXPECT_EQ(other.pile->count(), 5);
	step(9);
	EXPECT_EQ(hauler->stack_core->count(), 3);
	ASSERT_TRUE(until(HaulerBrain::BRING_BACK));
	step(8);
	EXPECT_EQ(coop.pile->count(), 3);
	EXPECT_EQ(hauler->stack_core->count(), 0);
}

TEST_F(CoreHaulers, WaitAsLongForTheTruckAfterABreakOrAfterTheLastOneLeft) {
	source(4, "egg", 8);
	const Place truck = target(8, "truck", "egg", 40);
	TestWalker *hauler = farm->hauler(Vector3(), "truck", Array::make("egg"));
	while (mind(hauler)->state != HaulerBrain::TO_DESTINATION)
		frame();
	truck.zone->active = false;
	step(20);
	hauler->rests = true;
	step(5);
	hauler->rests = false;
	step(20);
	EXPECT_EQ(mind(hauler)->state, HaulerBrain::DROP);
	truck.zone->active = true;
	truck.zone->accepts["egg"] = 3;
	step(1);
	truck.zone->active = false;
	step(20);
	EXPECT_EQ(mind(hauler)->state, HaulerBrain::DROP);
	EXPECT_EQ(hauler->stack_core->count(), 5);
	step(8);
	EXPECT_EQ(mind(hauler)->state, HaulerBrain::BRING_BACK);
}

TEST_F(CoreHaulers, SurviveAStateWithoutATrip) {
	TestWalker *hauler = farm->hauler(Vector3(), "", Array::make("egg"));
	for (int32_t state = 1; state < 9; state++) {
		mind(hauler)->set_state(state);
		step(0.2);
	}
	EXPECT_TRUE(mind(hauler)->can_break() || mind(hauler)->state > HaulerBrain::BRING_BACK);
}

// --- Trucks

struct CoreTrucks : FarmTest {};

TEST_F(CoreTrucks, WaitForTheirOrder) {
	TestTruck *truck = farm->truck(Vector3(), needs("egg", 3));
	truck->_good_time = 10;
	step(3.9);
	EXPECT_EQ(truck->state, TruckCore::AWAY);
	step(0.2);
	EXPECT_EQ(truck->state, TruckCore::WAIT);
	fill(truck->bed, "milk", 5);
	fill(truck->bed, "egg", 2);
	step(5);
	EXPECT_NEAR(truck->boards, 50, 10);
	fill(truck->bed, "egg", 2);
	frame();
	EXPECT_EQ(truck->full, 1);
	EXPECT_EQ(truck->state, TruckCore::AWAY);

	step(8.1);
	const struct { float waited, share; int hurries, late; } cases[] = { { 9.9f, 1, 0, 0 }, { 15.9f, 0.75f, 0, 0 }, { 16.2f, 0.5f, 1, 0 }, { 39.9f, 0.5f, 1, 0 }, { 40.1f, 0.5f, 1, 1 } };
	for (const auto &c : cases) {
		step(c.waited - truck->_elapsed);
		EXPECT_EQ(truck->speed_mult(), c.share) << c.waited;
		EXPECT_EQ(truck->hurries, c.hurries) << c.waited;
		EXPECT_EQ(truck->late, c.late) << c.waited;
	}
}

TEST_F(CoreTrucks, TakeTheirGoodsAlongAndKeepRunningUnseen) {
	TestTruck *truck = farm->truck(Vector3(), needs("egg", 3));
	fill(truck->bed, "egg", 2);
	truck->state = TruckCore::LEAVE;
	truck->bed->set_position(Vector3(7, 0, 0));
	step(1);
	EXPECT_TRUE(is_near(good_at(truck->bed->items, 0)->get_global_position(), truck->bed->slot_global(0)));

	see_nothing();
	truck->state = TruckCore::WAIT;
	truck->order_changed(); // nothing ordered yet: met at once
	step(0.3);
	EXPECT_EQ(truck->full, 1);
	step(8.5);
	step(10);
	EXPECT_NEAR(truck->_elapsed, 10, 0.6);
	EXPECT_EQ(truck->boards, 0);
}

// --- Belts

struct CoreBelts : FarmTest {
	PileCore *from = nullptr, *to = nullptr;
	Ref<ZoneCore> zone;
	ConveyorCore *belt = nullptr;
	void SetUp() override {
		FarmTest::SetUp();
		from = farm->pile(Vector3(50, 0, 0));
		to = farm->pile(Vector3(60, 0, 0));
		zone = farm->target(to, "stall", needs("egg", 5));
		zone->accepts["milk"] = 5;
		belt = farm->belt(Array::make(Vector3(50, 0, 0), Vector3(56, 0, 0), Vector3(56, 0, 4)), from, zone, Array::make("egg", "milk"));
	}
};

TEST_F(CoreBelts, CarryWhatTheirEndLacksMost) {
	fill(from, "egg", 8);
	fill(from, "milk", 8);
	frame();
	ItemCore *first = nullptr;
	for (TestGood *good : farm->living())
		if (good->is_flying() && !from->items.has(good))
			first = good;
	ASSERT_TRUE(first);
	EXPECT_EQ(first->kind, String("egg"));
	step(2);
	EXPECT_NEAR(from->count(), 10, 1); // one for every 0.75 m
	step(2);
	EXPECT_TRUE(is_near(first->get_global_position(), Vector3(56, 0.17f, 2), 0.2f)); // round the corner
	EXPECT_EQ(to->count(), 0);
	step(1.2);
	EXPECT_EQ(to->count(), 1);
	EXPECT_EQ(farm->sounds, 1);
	step(20);
	EXPECT_EQ(to->count_kind("egg"), 5);
	EXPECT_EQ(to->count_kind("milk"), 5);
	EXPECT_EQ(from->count(), 6); // nothing waits on the belt in vain
}

TEST_F(CoreBelts, HoldWhatHasNoRoom) {
	fill(from, "egg", 30);
	step(4);
	zone->active = false;
	belt->force_after = 1;
	step(10);
	EXPECT_EQ(to->count(), 0);
	EXPECT_EQ(from->count(), 25);
	std::vector<float> queue; // along the last stretch
	for (TestGood *good : farm->living())
		if (!from->items.has(good))
			queue.push_back(good->get_global_position().z);
	std::sort(queue.begin(), queue.end());
	ASSERT_EQ(queue.size(), 5u);
	for (int i = 0; i < 5; i++)
		EXPECT_NEAR(queue[i], 1 + 0.75f * i, 0.01f);
	zone->active = true;
	belt->force_after = -1;
	zone->accepts["egg"] = 3;
	step(10);
	EXPECT_EQ(to->count(), 3);
	belt->force_after = 1; // 1 s for each, room or not
	step(1.5);
	EXPECT_EQ(to->count(), 4);
	zone->accepts = needs("milk", 5);
	step(5);
	EXPECT_EQ(to->count(), 4); // but never what isn't accepted
}

// The node of a belt stands at the world's origin: what is seen of it depends on its ends.
TEST_F(CoreBelts, RunSmoothlyWhereverTheyAreSeen) {
	Quorvel::set_view(Rect2(45, -5, 20, 20));
	fill(from, "egg", 1);
	frame(0.02);
	EXPECT_EQ(from->count(), 0);
	see_nothing();
	fill(from, "egg", 1);
	step(0.2, 0.05);
	EXPECT_EQ(from->count(), 1);
	step(2, 0.05);
	EXPECT_EQ(from->count(), 0);
	step(6, 0.05);
	EXPECT_EQ(to->count(), 2);
}

// --- Pets

class TestPet : public PetCore {
	GDCLASS(TestPet, PetCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("think", "dt"), &TestPet::think);
		ClassDB::bind_method(D_METHOD("_work", "goal", "dt"), &TestPet::_work);
		ClassDB::bind_method(D_METHOD("horse_tick"), &TestPet::horse_tick);
	}

public:
	void think(float dt) { thoughts++; }
	void _work(const Vector3 &, float dt) { worked_s += dt; }
	void horse_tick() { horse_ticks++; }
	int thoughts = 0, horse_ticks = 0;
	float worked_s = 0;
};

struct CorePets : FarmTest {
	TestWalker *lead = nullptr;
	void SetUp() override {
		FarmTest::SetUp();
		GDREGISTER_CLASS(TestPet)
		lead = farm->station<TestWalker>(Vector3());
		lead->build();
	}
	TestPet *pet(bool horse, bool follows) {
		TestPet *pet = farm->station<TestPet>(Vector3());
		Node3D *body = memnew(Node3D);
		pet->add_child(body);
		pet->core_join(horse, follows, body);
		return pet;
	}
};

TEST_F(CorePets, GoToTheirGoalAndWorkThere) {
	TestPet *dog = pet(false, true);
	step(1);
	EXPECT_NEAR(dog->thoughts, 10, 1); // also without a lead
	dog->core_set(lead, Vector3(0, 0, -6), 3, true, false);
	step(1);
	EXPECT_TRUE(is_near(dog->get_position(), Vector3(0, 0, -3), 0.1f));
	EXPECT_NEAR(dog->get_speed(), 3, 0.01);
	EXPECT_NEAR(dog->get_rotation().y, 0, 0.01);
	EXPECT_EQ(dog->worked_s, 0);
	step(2);
	EXPECT_TRUE(is_near(dog->get_position(), Vector3(0, 0, -6), 0.09f));
	EXPECT_NEAR(dog->worked_s, 4 / 3.0f, 0.05);
	memdelete(lead);
	dog->goal = Vector3();
	step(1);
	EXPECT_TRUE(is_near(dog->get_position(), Vector3(0, 0, -6), 0.09f));
	EXPECT_EQ(dog->horse_ticks, 0);
}

TEST_F(CorePets, HeelBesideTheirLead) {
	TestPet *cat = pet(false, true);
	lead->model->set_rotation(Vector3(0, std::acos(0.0f), 0)); // looks along -X
	cat->core_heel(lead, Vector2(0.8f, 1.1f), -1, 7.5f);
	step(4);
	EXPECT_TRUE(is_near(cat->get_position(), Vector3(1.1f, 0, 0.8f), 0.15f));
	EXPECT_EQ(cat->worked_s, 0);
	lead->set_position(Vector3(40, 0, 0));
	frame();
	EXPECT_TRUE(is_near(cat->get_position(), Vector3(41, 0, 1)));
	cat->core_set(lead, Vector3(40, 0, 5), 1, false, true);
	lead->set_position(Vector3());
	frame();
	EXPECT_GT(cat->get_position().x, 35); // at home it stays
}

TEST_F(CorePets, HorsesWalkInTheirLeadsFootsteps) {
	TestPet *horse = pet(true, true);
	horse->core_heel(lead, Vector2(0.9f, 2.3f), 1, 4);
	for (int i = 0; i < 400; i++) { // 8 m along x, then 4 m along z
		lead->set_position(i < 267 ? Vector3(i * 0.03f, 0, 0) : Vector3(8, 0, (i - 267) * 0.03f));
		frame();
		if (i > 200 && i < 290) {
			EXPECT_NEAR(horse->get_position().z, 0, 0.35f) << i;
		}
	}
	EXPECT_EQ(horse->horse_ticks, 400);
	EXPECT_NEAR(horse->get_position().x, 8, 0.8f);
}

TEST_F(CorePets, TrotOnlyWhileTheyAreSeen) {
	TestPet *dog = pet(false, false);
	Node3D *rig = memnew(Node3D), *body = memnew(Node3D);
	dog->add_child(rig);
	rig->add_child(body);
	body->set_name("Body");
	const auto part = [&]() {
		Node3D *node = memnew(Node3D);
		body->add_child(node);
		return node;
	};
	Array legs;
	for (int i = 0; i < 4; i++)
		legs.append(Array::make(part(), part()));
	Node3D *neck = part(), *head = part(), *tail = part();
	dog->core_rig(rig, legs, neck, head, nullptr, tail);
	const auto leg = [&](int i) { return Object::cast_to<Node3D>(Array(legs[i])[0])->get_rotation().x; };
	dog->core_set(lead, Vector3(100, 0, 0), 2, false, true);
	see_nothing();
	step(1);
	EXPECT_EQ(leg(0), 0);
	see_everything();
	float widest = 0;
	for (int i = 0; i < 120; i++) {
		frame();
		widest = std::max(widest, std::abs(leg(0)));
		EXPECT_NEAR(leg(0), leg(3), 1e-5); // crosswise
		EXPECT_NEAR(leg(1), leg(2), 1e-5);
	}
	EXPECT_GT(widest, 0.3f);
	EXPECT_LT(widest, 0.56f);
	dog->core_set(lead, dog->get_position(), 2, false, true);
	step(10);
	EXPECT_NEAR(leg(0), 0, 0.01);
	EXPECT_NEAR(dog->get_speed(), 0, 0.01);
}

} // namespace godot
