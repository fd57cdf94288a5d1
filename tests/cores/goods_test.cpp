// Goods and what holds them: batches, piles, zones, money towers, carried stacks.

#include "cores/cores_fixture.h"

namespace godot {

struct CoreGoods : CoresTest {
	MultiMeshInstance3D *bucket(int i) { return Object::cast_to<MultiMeshInstance3D>(batch->get_child(i)); }
};

TEST_F(CoreGoods, FliesInAnArcThenSleepsInABucket) {
	TestGood *egg = good("egg");
	step(0.1);
	ASSERT_TRUE(egg->is_batched());
	egg->fly_to(Vector3(10, 0, 0), 1);
	EXPECT_FALSE(egg->is_batched());
	EXPECT_TRUE(egg->is_flying());
	frame(0.5);
	EXPECT_TRUE(is_near(egg->get_global_position(), Vector3(5, 2.2f, 0)));
	EXPECT_FALSE(egg->mesh_node->is_visible()); // the moving bucket draws it
	frame(0.5);
	EXPECT_EQ(egg->get_global_position(), Vector3(10, 0, 0));
	EXPECT_FALSE(egg->is_processing());
	EXPECT_TRUE(egg->is_batched());
	EXPECT_EQ(batch->stats(), Vector2i(1, 1));

	egg->set_target(Vector3(10, 0, 0));
	egg->set_target_yaw(0);
	EXPECT_FALSE(egg->is_processing()); // nothing new: it sleeps on
	egg->fly_to(Vector3(10, 0, 0), 0.2f);
	frame(0.1);
	EXPECT_NEAR(egg->get_global_position().y, 1, 1e-4); // hops in place
	step(0.3);
	egg->set_target_yaw(1);
	EXPECT_TRUE(egg->is_processing());
	step(1);
	EXPECT_NEAR(egg->get_rotation().y, 1, 0.01);
	EXPECT_TRUE(egg->is_batched());
}

TEST_F(CoreGoods, OutOfViewLandsAtOnce) {
	Quorvel::set_view(Rect2(0, 0, 10, 10));
	TestGood *egg = good("egg", Vector3(100, 0, 0));
	frame();
	egg->set_target_yaw(2);
	egg->fly_to(Vector3(50, 1, 0), 5);
	frame();
	EXPECT_FALSE(egg->is_processing());
	EXPECT_EQ(egg->get_global_position(), Vector3(50, 1, 0));
	EXPECT_EQ(egg->get_rotation().y, 2.0f);
	egg->fly_to(Vector3(5, 0, 5), 5); // into the view: people see it come
	frame();
	EXPECT_TRUE(egg->is_flying());
}

TEST_F(CoreGoods, OutOfViewAreCarriedWithoutWaking) {
	Quorvel::set_view(Rect2(0, 0, 10, 10));
	TestGood *egg = good("egg", Vector3(15, 0, 5));
	frame();
	egg->set_target(Vector3(14, 1, 5));
	egg->set_target_yaw(2);
	EXPECT_FALSE(egg->is_processing());
	EXPECT_TRUE(bucket(0)->get_multimesh()->get_instance_transform(0).is_equal_approx(Transform3D(Basis(Vector3(0, 1, 0), 2), Vector3(14, 1, 5))));

	for (float z = 7; z < 60; z += 2)
		egg->set_target(Vector3(14, 1, z));
	EXPECT_FALSE(egg->is_processing());
	EXPECT_TRUE(bucket(0)->_get_cull_box().has_point(egg->get_position())) << "it would vanish off the farm";

	egg->set_target(Vector3(25, 1, 5)); // its bucket's box ends before that
	frame();
	EXPECT_FALSE(bucket(0)->is_visible());
	EXPECT_EQ(batch->stats(), Vector2i(1, 1));

	Quorvel::set_view(Rect2(13, 0, 10, 10));
	egg->set_target(Vector3(27.5f, 1, 5)); // people see it go
	frame();
	EXPECT_THAT(egg->get_position().x, testing::AllOf(testing::Gt(25), testing::Lt(27.5f)));
}

TEST_F(CoreGoods, HiddenOnesLeaveTheirBucketAndComeBack) {
	TestGood *egg = good("egg");
	egg->_hide_on_land = true;
	step(0.1);
	EXPECT_FALSE(egg->is_visible());
	EXPECT_FALSE(egg->_hide_on_land);
	EXPECT_EQ(batch->stats(), Vector2i(0, 0));
	egg->show();
	step(0.1);
	EXPECT_TRUE(egg->is_batched());
	egg->hide();
	EXPECT_EQ(batch->stats(), Vector2i(0, 0));
}

TEST_F(CoreGoods, BucketsHoldAMeshAndTwelveMetres) {
	std::vector<TestGood *> eggs;
	for (float x : { 5.0f, 11.0f, 12.0f, -0.5f })
		eggs.push_back(good("egg", Vector3(x, 0, 0)));
	good("milk", Vector3(5, 0, 0));
	step(0.1);
	EXPECT_EQ(batch->stats(), Vector2i(5, 4));

	// More than a bucket first has room for: all keep their places.
	for (int i = 0; i < 40; i++)
		eggs.push_back(good("egg", Vector3(24 + i * 0.25f, i, 0)));
	step(0.1);
	MultiMeshInstance3D *full = nullptr;
	for (int i = 0; i < batch->get_child_count(); i++)
		if (bucket(i)->is_visible() && bucket(i)->get_multimesh()->get_visible_instance_count() == 40)
			full = bucket(i);
	ASSERT_TRUE(full);
	const auto heights = [&]() {
		std::vector<int> seen;
		for (int i = 0; i < full->get_multimesh()->get_visible_instance_count(); i++)
			seen.push_back(full->get_multimesh()->get_instance_transform(i).origin.y);
		std::sort(seen.begin(), seen.end());
		return seen;
	};
	EXPECT_EQ(heights().size(), 40u);
	EXPECT_EQ(heights()[37], 37);

	// One from the middle goes: the others are still drawn, and may leave in their turn.
	memdelete(eggs[10]);
	const std::vector<int> left = heights();
	EXPECT_EQ(left.size(), 39u);
	EXPECT_EQ(std::count(left.begin(), left.end(), 6), 0);
	EXPECT_EQ(std::count(left.begin(), left.end(), 39), 1);
	for (size_t i = 4; i < eggs.size(); i++)
		if (i != 10)
			memdelete(eggs[i]);
	EXPECT_FALSE(full->is_visible());
}

TEST_F(CoreGoods, OneThatIsFreedInFlightHidesNoOther) {
	TestGood *eggs[3];
	for (TestGood *&egg : eggs)
		egg = good("egg");
	step(0.1);
	for (int i = 0; i < 3; i++)
		eggs[i]->fly_to(Vector3(5.0f * i, 0, 8), 1);
	frame(0.5);
	batch->push();
	memdelete(eggs[0]);
	std::vector<float> drawn;
	for (int i = 0; i < batch->get_child_count(); i++)
		for (int k = 0; bucket(i)->is_visible() && k < bucket(i)->get_multimesh()->get_visible_instance_count(); k++)
			drawn.push_back(bucket(i)->get_multimesh()->get_instance_transform(k).origin.x);
	EXPECT_THAT(drawn, testing::IsSupersetOf({ 2.5f, 5.0f }));
}

TEST_F(CoreGoods, OutliveTheirBatch) {
	TestGood *resting = good("egg"), *moving = good("egg");
	step(0.1);
	moving->fly_to(Vector3(3, 0, 0), 10);
	frame();
	memdelete(batch);
	EXPECT_TRUE(resting->is_batched());
	resting->wake();
	moving->place(Vector3());
	step(0.1);
	for (TestGood *it : { resting, moving }) {
		EXPECT_FALSE(it->is_processing());
		EXPECT_TRUE(it->mesh_node->is_visible()); // draws itself
	}
}

TEST_F(CoreGoods, AnimalsWalkAndAskForTheirRig) {
	TestGood *calf = good("calf");
	Array legs;
	for (int i = 0; i < 4; i++) {
		Node3D *leg = memnew(Node3D);
		calf->add_child(leg);
		legs.append(leg);
	}
	calf->core_legs(legs);
	calf->core_gait(2.4f, 11, 0.45f);
	step(0.1);
	EXPECT_EQ(calf->rigs, 0);
	calf->fly_to(Vector3(0, 0, -6), 0.3f);
	EXPECT_FALSE(calf->is_flying());
	step(0.5);
	EXPECT_EQ(calf->rigs, 1);
	EXPECT_FALSE(calf->is_batched());
	const auto leg = [&](int i) { return Object::cast_to<Node3D>(legs[i])->get_rotation().x; };
	EXPECT_NE(leg(0), 0);
	EXPECT_NEAR(leg(0), leg(3), 1e-5);
	EXPECT_NEAR(leg(0), -leg(1), 1e-5);
	// its front, the -X side, points along the way
	EXPECT_TRUE(is_near(calf->get_global_transform().basis.xform(Vector3(-1, 0, 0)), Vector3(0, 0, -1), 0.1f));
	step(5);
	EXPECT_EQ(calf->get_global_position(), Vector3(0, 0, -6));
	EXPECT_TRUE(calf->is_batched());

	Quorvel::set_view(Rect2(50, 0, 10, 10));
	calf->rigs = 0;
	calf->fly_to(Vector3(), 0.3f);
	step(0.5);
	EXPECT_EQ(calf->rigs, 0) << "nobody sees its legs";
}

// --- Piles

struct CorePiles : CoreGoods {};

TEST_F(CorePiles, FillLayerByLayerInTheirOwnFrame) {
	PileCore *pile = add_at(memnew(PileCore), Vector3(10, 0, 0));
	const struct { int slot; Vector3 at; } slots[] = {
		{ 0, Vector3(-0.68f, 0, -0.58f) }, { 4, Vector3() }, { 8, Vector3(0.68f, 0, 0.58f) }, { 9, Vector3(-0.68f, 0.34f, -0.58f) },
	};
	for (const auto &s : slots)
		EXPECT_TRUE(is_near(pile->slot_global(s.slot), Vector3(10, 0, 0) + s.at)) << s.slot;
	pile->set_rotation(Vector3(0, std::acos(0.0f), 0));
	EXPECT_TRUE(is_near(pile->slot_global(5), Vector3(10, 0, -0.68f)));
	pile->flat = true;
	EXPECT_EQ(pile->slot_global(9), pile->slot_global(0));
	pile->cols = pile->rows = 0; // the same as 1 by 1
	EXPECT_TRUE(is_near(pile->slot_global(3), Vector3(10, 0, 0)));
}

TEST_F(CorePiles, HandOutTheNewestOfAKind) {
	PileCore *pile = add(memnew(PileCore));
	goods(pile, "egg", 1);
	goods(pile, "milk", 1);
	goods(pile, "egg", 1);
	step(0.3);
	ItemCore *last = good_at(pile->items, 2);
	EXPECT_EQ(pile->take("corn"), nullptr);
	EXPECT_EQ(pile->take("milk")->kind, String("milk"));
	EXPECT_EQ(last->get_target(), pile->slot_global(1)); // closes up
	EXPECT_EQ(pile->count_kind("milk"), 0);
	EXPECT_EQ(pile->count_kind("egg"), 2);
	step(0.5);
	EXPECT_EQ(pile->take(), last);
	EXPECT_FALSE(good_at(pile->items, 0)->is_processing()); // nobody else wakes

	goods(pile, "egg", 2);
	goods(pile, "milk", 1);
	pile->drop("egg", 2);
	EXPECT_EQ(pile->count(), 2);
	EXPECT_EQ(pile->count_kind("egg"), 1);
	pile->drop("egg", 0);
	pile->items.clear();
	pile->recount();
	EXPECT_EQ(pile->count_kind("milk"), 0);
	EXPECT_EQ(pile->take(), nullptr);
}

TEST_F(CorePiles, ShowNoMoreThanTheirLimit) {
	PileCore *pile = add(memnew(PileCore));
	pile->max_shown = 2;
	pile->max_items = 3;
	goods(pile, "egg", 4);
	EXPECT_TRUE(pile->is_full());
	EXPECT_EQ(pile->count_kind("egg"), 4); // never refuses
	step(0.5);
	EXPECT_EQ(batch->stats().x, 2);
	ItemCore *taken = pile->take();
	EXPECT_TRUE(taken->is_visible());
	EXPECT_TRUE(is_near(taken->get_global_position(), pile->slot_global(1)));
	pile->take();
	pile->take();
	goods(pile, "egg", 1);
	step(0.5);
	EXPECT_EQ(batch->stats().x, 5); // the second slot is free for all to see
}

// --- Zones and cash tiles

struct CoreZones : CoreGoods {
	Ref<ZoneCore> zone() {
		Ref<ZoneCore> zone;
		zone.instantiate();
		zone->pile = add(memnew(PileCore));
		zone->mode = "give";
		zone->accepts["egg"] = 10;
		return zone;
	}
};

TEST_F(CoreZones, HaveRoomForWhatTheyAccept) {
	Ref<ZoneCore> zone = this->zone();
	goods(zone->pile, "egg", 4);
	EXPECT_EQ(zone->room("egg"), 6);
	EXPECT_EQ(zone->room("milk"), 0);
	EXPECT_TRUE(zone->has_room_for_any(Array::make("milk", "egg")));
	goods(zone->pile, "egg", 8);
	EXPECT_EQ(zone->room("egg"), -2);
	EXPECT_FALSE(zone->has_room_for_any(Array::make("egg")));
	zone->accepts["egg"] = 20;
	EXPECT_EQ(zone->room("egg"), 8);
	zone->active = false;
	EXPECT_EQ(zone->room("egg"), 0);
	zone->active = true;
	zone->mode = "take";
	EXPECT_EQ(zone->room("egg"), 0);
}

TEST_F(CoreZones, AreFoundByThePointWithinThem) {
	Ref<ZoneCore> here = zone(), closed = zone(), elsewhere = zone();
	closed->active = false;
	elsewhere->pos = Vector3(2.4f, 0, 0);
	const Array zones = Array::make(closed, elsewhere, here);
	EXPECT_EQ(ZoneCore::at(zones, Vector3(1.19f, 5, 0.89f)), Array::make(here));
	EXPECT_TRUE(ZoneCore::at(zones, Vector3(1.2f, 0, 0)).is_empty()); // on the border of both
	EXPECT_TRUE(closed->has_point(Vector3()));
}

TEST_F(CoreZones, ClaimsOfOthersCountUntilTheyLapse) {
	Ref<ZoneCore> zone = this->zone();
	const int a = 0, b = 0;
	zone->claim(&a, "egg", 3);
	zone->claim(&b, "egg", 5);
	EXPECT_EQ(zone->claimed("egg", &a), 5);
	EXPECT_EQ(zone->claimed("egg", &b), 3);
	EXPECT_EQ(zone->claimed("milk", nullptr), 0);
	zone->claim(&a, "egg", 2); // in place of the 3
	EXPECT_EQ(zone->claimed("egg", nullptr), 7);
	zone->unclaim(&b);
	zone->unclaim(&b);
	step(179, 1);
	EXPECT_EQ(zone->claimed("egg", nullptr), 2);
	step(2, 1);
	EXPECT_EQ(zone->claimed("egg", nullptr), 0);
}

TEST_F(CoreZones, CashTilesInReachHoldBills) {
	CashCore *tile = add_at(memnew(CashCore), Vector3(3, 9, 4));
	CashCore *empty = add(memnew(CashCore));
	tile->bills.append(good("bill"));
	const Array tiles = Array::make(empty, tile);
	EXPECT_EQ(CashCore::near(tiles, Vector3(), 5), Array::make(tile));
	EXPECT_TRUE(CashCore::near(tiles, Vector3(), 4.99f).is_empty());
}

// --- What people carry

struct CoreStacks : CoreGoods {};

TEST_F(CoreStacks, MoneyTowerLeansBackAndComesToRest) {
	MoneyCore *tower = add_at(memnew(MoneyCore), Vector3(500, 0, 0));
	for (int i = 0; i < 42; i++)
		tower->items.append(good("bill", Vector3(500, 0, 0)));
	const auto off_place = [&](int i) { return good_at(tower->items, i)->get_target() - tower->get_global_transform().xform(tower->bill_place(i)); };
	frame(); // it stands far from the origin, which is no movement
	EXPECT_TRUE(is_near(off_place(40), Vector3()));
	EXPECT_TRUE(is_near(tower->bill_place(4), Vector3(-0.17f, 1.18f, 0.4f)));
	for (int i = 0; i < 180; i++) {
		tower->set_position(tower->get_position() + Vector3(5.0f / 60, 0, 0));
		frame();
	}
	EXPECT_TRUE(is_near(off_place(0), Vector3()));
	EXPECT_TRUE(is_near(off_place(20), Vector3(-0.0225f, 0, 0), 0.002f));
	EXPECT_TRUE(is_near(off_place(40), Vector3(-0.09f, 0, 0), 0.002f));
	EXPECT_FLOAT_EQ(good_at(tower->items, 41)->follow_speed, 12);
	step(4);
	for (int i : { 0, 20, 41 })
		EXPECT_FALSE(good_at(tower->items, i)->is_processing()) << i;

	tower->set_position(Vector3(700, 0, 0)); // its carrier travels to another region at once
	frame();
	EXPECT_TRUE(is_near(off_place(40), Vector3(), 0.01f));
	EXPECT_TRUE(is_near(good_at(tower->items, 40)->get_position(), tower->get_global_transform().xform(tower->bill_place(40)), 0.01f));
}

TEST_F(CoreStacks, ColumnsFollowTheCapacity) {
	StackCore *stack = add(memnew(TestStack));
	const struct { int capacity, max_cols, cols; } cases[] = { { 14, 3, 1 }, { 20, 3, 2 }, { 27, 3, 3 }, { 99, 1, 1 }, { 99, 0, 1 } };
	for (const auto &c : cases) {
		stack->capacity = c.capacity;
		stack->max_cols = c.max_cols;
		EXPECT_EQ(stack->cols(), c.cols) << c.capacity;
	}
}

TEST_F(CoreStacks, TowerStandsStillAndSleeps) {
	TestStack *stack = add_at(memnew(TestStack), Vector3(300, 0, 0));
	for (int i = 0; i < 5; i++)
		stack->add(good("egg", Vector3(300, 0, 0)));
	frame();
	EXPECT_TRUE(is_near(stack->get_sway(), Vector3())); // no fling from the origin
	step(2);
	const Vector3 foot = Vector3(300, 0, 0) + stack->base;
	EXPECT_TRUE(is_near(good_at(stack->items, 0)->get_global_position(), foot + Vector3(-0.31f, 0, 0)));
	EXPECT_TRUE(is_near(good_at(stack->items, 3)->get_global_position(), foot + Vector3(0.31f, 0.3f, 0)));
	EXPECT_NEAR(stack->top_height(), 0.9f, 1e-5);
	for (int i = 0; i < 5; i++)
		EXPECT_TRUE(good_at(stack->items, i)->is_batched()) << i;

	EXPECT_EQ(stack->take("milk"), nullptr);
	while (ItemCore *it = stack->take())
		it->queue_free();
	step(0.1);
	EXPECT_FALSE(stack->is_processing());
}

TEST_F(CoreStacks, HelperAndCartTakeTheRest) {
	StackCore *stack = add(memnew(TestStack));
	stack->capacity = 2;
	Node3D *donkey = add_at(memnew(Node3D), Vector3(5, 0, 0)), *cart = add_at(memnew(Node3D), Vector3(8, 0, 0));
	stack->set_helper(donkey);
	EXPECT_EQ(stack->total_cap(), 4);
	for (int i = 0; i < 7; i++)
		stack->add(good("egg"));
	EXPECT_EQ(stack->space(), -3);
	step(2);
	EXPECT_TRUE(is_near(good_at(stack->items, 2)->get_global_position(), Vector3(5 - 0.31f, 0, -0.3f)));
	EXPECT_TRUE(is_near(good_at(stack->items, 6)->get_global_position(), Vector3(5 - 0.31f, 0.3f, -0.3f)));

	stack->set_cart(cart);
	stack->cart_cap = 6;
	EXPECT_EQ(stack->total_cap(), 10);
	step(2);
	EXPECT_TRUE(is_near(good_at(stack->items, 3)->get_global_position(), Vector3(8.23f, 0, -0.23f)));
	memdelete(cart);
	memdelete(donkey);
	EXPECT_EQ(stack->total_cap(), 2);
	EXPECT_EQ(stack->get_helper(), nullptr);
	step(2);
	EXPECT_TRUE(is_near(good_at(stack->items, 6)->get_global_position(), stack->base + Vector3(0, 1.8f, 0))); // all on the tower
}

TEST_F(CoreStacks, WhatAFallingCapacityLeavesOverGoesToTheHelper) {
	StackCore *stack = add(memnew(TestStack));
	stack->set_helper(add_at(memnew(Node3D), Vector3(5, 0, 0)));
	for (int i = 0; i < 3; i++)
		stack->add(good("egg"));
	step(2);
	stack->capacity = 2;
	step(2);
	EXPECT_TRUE(is_near(good_at(stack->items, 2)->get_global_position(), Vector3(5 - 0.31f, 0, -0.3f)));
}

TEST_F(CoreStacks, ALoadIsSeenWithItsCarrierOrNotAtAll) {
	Quorvel::set_view(Rect2(-5, -5, 10, 10));
	TestStack *stack = add(memnew(TestStack));
	stack->set_helper(add_at(memnew(Node3D), Vector3(3, 0, 0)));
	stack->capacity = 2;
	for (const char *kind : { "egg", "egg", "egg", "calf" })
		stack->add(good(kind));
	step(2);
	const auto shown = [&] {
		int n = 0;
		for (int i = 0; i < stack->count(); i++)
			n += good_at(stack->items, i)->is_visible();
		return n;
	};
	const auto expect_all_in_place = [&](const char *when) {
		EXPECT_EQ(shown(), stack->count()) << when;
		EXPECT_EQ(stack->ropes, 1) << when;
		const Vector3 carrier = stack->get_position(), helper = stack->get_helper()->get_position();
		EXPECT_TRUE(is_near(good_at(stack->items, 0)->get_position(), carrier + stack->base, 0.01f)) << when;
		EXPECT_TRUE(is_near(good_at(stack->items, 2)->get_position(), helper + Vector3(-0.31f, 0, -0.3f), 0.01f)) << when;
		EXPECT_LT(good_at(stack->items, 3)->get_position().distance_to(carrier), 2) << when;
	};
	expect_all_in_place("in view");

	stack->set_position(Vector3(60, 0, 0));
	stack->get_helper()->set_position(Vector3(63, 0, 0));
	frame();
	EXPECT_EQ(shown() + stack->ropes, 0);
	stack->add(good("egg"));
	EXPECT_EQ(shown(), 0) << "nor what it picks up there";
	stack->take("egg")->queue_free();

	Quorvel::set_view(Rect2(55, -5, 10, 10));
	frame();
	expect_all_in_place("the view has come to it");
	stack->set_position(Vector3(56, 0, 40));
	stack->get_helper()->set_position(Vector3(59, 0, 40));
	Quorvel::set_view(Rect2(55, 35, 10, 10));
	frame();
	expect_all_in_place("both have jumped");
}

TEST_F(CoreStacks, AGoodThatIsFreedLeavesItsHolder) {
	StackCore *stack = add(memnew(TestStack));
	PileCore *pile = add(memnew(PileCore));
	MoneyCore *money = add(memnew(MoneyCore));
	for (int i = 0; i < 2; i++) {
		stack->add(good("egg"));
		pile->add(good("egg"));
		money->add(good("bill"));
	}
	for (const Array &held : { stack->items, pile->items, money->items })
		good_at(held, 0)->queue_free();
	step(1);
	EXPECT_EQ(stack->count_kind("egg"), 1);
	EXPECT_EQ(pile->count_kind("egg"), 1);
	EXPECT_EQ(money->items.size(), 1);
	EXPECT_TRUE(is_near(pile->take()->get_global_position(), pile->slot_global(0)));
}

TEST_F(CoreStacks, GoodsPastTheLimitHideAndComeBackAtTheTop) {
	StackCore *stack = add(memnew(TestStack));
	stack->capacity = 14;
	stack->max_shown = 3;
	for (int i = 0; i < 5; i++)
		stack->add(good("egg"));
	step(2);
	EXPECT_EQ(batch->stats().x, 3);
	ItemCore *newest = stack->take();
	EXPECT_TRUE(newest->is_visible());
	EXPECT_TRUE(is_near(newest->get_global_position(), stack->top_global()));
	memdelete(newest);

	// An egg that is still on its way when it moves up stays in sight.
	stack->take()->queue_free();
	stack->add(good("egg"));
	stack->take("")->queue_free();
	stack->add(good("egg"));
	memdelete(good_at(stack->items, 0));
	step(2);
	for (int i = 0; i < 3; i++)
		EXPECT_TRUE(good_at(stack->items, i)->is_visible()) << i;
}

TEST_F(CoreStacks, AnimalsAreLedInRows) {
	TestStack *stack = add(memnew(TestStack));
	for (const char *kind : { "hen", "calf", "hen", "egg", "hen", "hen", "hen", "hen" })
		stack->add(good(kind));
	EXPECT_EQ(stack->goods_count(), 1);
	step(6);
	EXPECT_EQ(stack->animals, 7);
	EXPECT_EQ(stack->ropes, 1);
	EXPECT_TRUE(is_near(good_at(stack->items, 0)->get_global_position(), Vector3(-0.62f, 0, 0.95f), 0.01f));
	EXPECT_TRUE(is_near(good_at(stack->items, 4)->get_global_position(), Vector3(-0.62f + 0.186f, 0, 0.95f + 0.78f), 0.01f));
	EXPECT_FALSE(good_at(stack->items, 7)->is_visible()); // six are enough
	EXPECT_TRUE(is_near(good_at(stack->items, 3)->get_global_position(), stack->base + Vector3(-0.31f, 0, 0), 0.01f));
	EXPECT_EQ(stack->take()->kind, String("hen"));
	while (ItemCore *hen = stack->take("hen"))
		memdelete(hen);
	frame();
	EXPECT_EQ(stack->ropes, 1);
	memdelete(stack->take("calf")); // the last animal: its rope goes, though an egg is left
	frame();
	EXPECT_EQ(stack->ropes, 0);
	EXPECT_EQ(stack->animals, 0);
	EXPECT_EQ(stack->count(), 1);
}

} // namespace godot
