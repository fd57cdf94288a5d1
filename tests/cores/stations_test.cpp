// What makes goods: machines, animal houses, fields and those who work in them.

#include "cores/cores_fixture.h"

namespace godot {

struct CoreMachines : FarmTest {
	TestMachine *mill = nullptr;
	void SetUp() override {
		FarmTest::SetUp();
		mill = farm->machine(Vector3(), "flour_mill", needs("wheat", 2), "flour");
	}
	// A new machine: recipes are read when it starts.
	TestMachine *juice_plant() {
		TestMachine *plant = farm->station<TestMachine>(Vector3());
		plant->input = farm->pile(Vector3());
		plant->output = farm->pile(Vector3());
		plant->recipe = needs("apple", 2);
		plant->recipe["orange"] = 2;
		plant->flavors["apple_juice"] = needs("apple", 2);
		plant->flavors["orange_juice"] = needs("orange", 2);
		plant->slow_join();
		return plant;
	}
};

TEST_F(CoreMachines, GetFasterEverySecondLevel) {
	const struct { int level; float boost, interval_s; } cases[] = {
		{ 1, 1, 1.6f }, { 2, 1, 0.992f }, { 3, 1, 0.992f }, { 8, 1, 0.2364f }, { 9, 2, 0.1182f }, { 10, 1, 0.2056f }, { 20, 1, 0.1244f },
	};
	for (const auto &c : cases) {
		mill->level = c.level;
		MachineCore::set_boost(c.boost);
		EXPECT_NEAR(mill->interval(), c.interval_s, 1e-4) << c.level;
	}
}

TEST_F(CoreMachines, MakeBatchesWhileThereIsAllTheyNeed) {
	step(0.1);
	EXPECT_EQ(mill->needs_shown, 1);
	EXPECT_FALSE(mill->smoke->is_emitting());
	fill(mill->input, "wheat", 5);
	step(1.5);
	EXPECT_EQ(mill->batches, 0);
	EXPECT_TRUE(mill->smoke->is_emitting());
	step(0.2);
	EXPECT_EQ(mill->batches, 1);
	step(5);
	EXPECT_EQ(mill->batches, 2);
	EXPECT_EQ(mill->input->count(), 1);
	EXPECT_EQ(mill->needs_shown, 3); // short, supplied, short
	EXPECT_FALSE(mill->smoke->is_emitting());

	// A stalled machine starts again.
	fill(mill->input, "wheat", 2);
	step(1);
	dry(mill, 0);
	step(0.1);
	EXPECT_FALSE(mill->smoke->is_emitting());
	dry(mill, 0.5);
	step(1);
	EXPECT_EQ(mill->batches, 2);
	step(0.8);
	EXPECT_EQ(mill->batches, 3);
}

TEST_F(CoreMachines, SayWhatTheyNeedOnlyWhenItIsMissingForAWhile) {
	fill(mill->input, "wheat", 2);
	step(0.1);
	const int shown = mill->needs_shown;
	for (int i = 0; i < 5; i++) { // each delivery lasts for 1.6 s, and the next one comes soon
		step(2.3);
		EXPECT_EQ(mill->input->count(), 0);
		fill(mill->input, "wheat", 2);
	}
	EXPECT_EQ(mill->needs_shown, shown);
	step(3);
	EXPECT_EQ(mill->needs_shown, shown + 1);
}

TEST_F(CoreMachines, MakeAtMostEightBatchesAtOnce) {
	fill(mill->input, "wheat", 60);
	mill->level = 8;
	frame(1);
	EXPECT_EQ(mill->batches, 4);
	frame(5);
	EXPECT_EQ(mill->batches, 12);
	frame(0.001);
	EXPECT_EQ(mill->batches, 13); // one interval is carried over
	frame(0.001);
	EXPECT_EQ(mill->batches, 13);
}

TEST_F(CoreMachines, StopWhenTheirOutputIsFull) {
	const struct { int level, there, pending; bool works; } cases[] = {
		{ 1, 39, 0, true }, { 20, 40, 0, false }, { 1, 30, 10, false }, { 4, 30, 10, true }, { 4, 30, 50, false },
	};
	for (const auto &c : cases) {
		while (ItemCore *it = mill->output->take())
			farm->take_away(it, &TestFarm::Book::sold);
		fill(mill->output, "flour", c.there);
		fill(mill->input, "wheat", 2 - mill->input->count());
		mill->level = c.level;
		mill->meat_pending = c.pending;
		const int before = mill->batches;
		step(2);
		EXPECT_EQ(mill->batches - before, c.works) << c.level << ": " << c.there << " + " << c.pending;
	}
}

TEST_F(CoreMachines, HandOutWhatTheCrewLeavesLying) {
	mill->meat_pending = 3;
	step(44.9);
	EXPECT_EQ(mill->meat_pending, 3);
	step(0.3);
	EXPECT_EQ(mill->meat_pending, 0);
	EXPECT_TRUE(is_near(mill->delivered_at, Vector3(2.05f, 1.4f, 0.6f)));
}

TEST_F(CoreMachines, MakeTheFlavourThatIsRarest) {
	TestMachine *plant = juice_plant();
	EXPECT_EQ(plant->flavor(), String());
	fill(plant->input, "orange", 2);
	EXPECT_EQ(plant->flavor(), String("orange_juice"));
	fill(plant->input, "apple", 2);
	EXPECT_EQ(plant->flavor(), String("apple_juice")); // the first one if there are equally many
	fill(plant->output, "apple_juice", 1);
	EXPECT_EQ(plant->flavor(), String("orange_juice"));
}

// With one fruit alone its share of the output fills up in the middle of a long tick: then nothing more may be made.
TEST_F(CoreMachines, NeverMakeAFlavourPastItsShare) {
	TestMachine *plant = juice_plant();
	fill(plant->output, "apple_juice", 17);
	fill(plant->input, "apple", 40);
	plant->level = 9;
	step(30, 1);
	EXPECT_EQ(plant->output->count_kind("apple_juice"), 20);
	EXPECT_EQ(plant->output->count(), 20);
	EXPECT_EQ(plant->flavor(false), String("apple_juice")); // so nothing is missing
}

// --- Animal houses

struct CoreProducers : FarmTest {};

TEST_F(CoreProducers, LayWhatTheyHaveTimeAndRoomFor) {
	TestProducer *coop = farm->producer(Vector3(), "egg", 1.5f);
	step(10);
	EXPECT_EQ(coop->tray->count(), 6);
	EXPECT_NEAR(coop->asked, 10, 1); // once a second
	EXPECT_EQ(coop->hunger, 0);
	dry(coop, 0);
	step(3);
	EXPECT_EQ(coop->tray->count(), 6);
	coop->remove_meta("water");
	step(60);
	EXPECT_EQ(coop->tray->count(), 24);
	EXPECT_TRUE(coop->full->is_visible());
	farm->take_away(coop->tray->take(), &TestFarm::Book::sold);
	frame();
	EXPECT_FALSE(coop->full->is_visible());
	while (coop->tray->count() < 24)
		frame();
	step(0.4);
	EXPECT_FALSE(coop->full->is_visible()) << "it would blink while a helper takes one after the other";
	step(0.2);
	EXPECT_TRUE(coop->full->is_visible());
}

TEST_F(CoreProducers, GatherTheirTimeOutOfView) {
	see_nothing();
	TestProducer *coop = farm->producer(Vector3(), "egg", 1);
	coop->regrows = true;
	frame(0.1);
	frame(0.1);
	EXPECT_EQ(coop->regrown_s, 0);
	frame(0.1);
	EXPECT_NEAR(coop->regrown_s, 0.3f, 1e-5);
	step(19.7, 0.1);
	EXPECT_NEAR(coop->tray->count(), 19, 1); // what is left of a step counts for the next good
	EXPECT_EQ(coop->animated_s, 0);
	see_everything();
	frame(0.02);
	EXPECT_NEAR(coop->animated_s, 0.1f, 1e-5); // never more at once
}

TEST_F(CoreProducers, HungerGrowsWithoutFeed) {
	TestProducer *coop = farm->producer(Vector3(), "egg", 1, "corn");
	step(2.9);
	EXPECT_FALSE(coop->hungry_label->is_visible());
	step(0.3);
	EXPECT_TRUE(coop->hungry_label->is_visible());
	EXPECT_EQ(coop->tray->count(), 0);
	EXPECT_EQ(coop->bought, 0);
	coop->feeder_late = true;
	step(20);
	EXPECT_GE(coop->bought, 2); // in need it buys, every three seconds
	EXPECT_LE(coop->bought, 4);

	step(75 - coop->hunger + 0.1);
	EXPECT_EQ(coop->sick, 1);
	EXPECT_NEAR(coop->hunger, 55, 0.2);
	coop->falls_ill = true;
	step(20);
	EXPECT_EQ(coop->sick, 2);
	EXPECT_LT(coop->hunger, 0.2);

	coop->hunger = 30;
	coop->_fed = 1;
	step(1);
	EXPECT_NEAR(coop->hunger, 27, 0.2); // the last feed still lasts
	coop->_fed = 0;
	coop->hunger = 30;
	fill(coop->trough, "corn", 40);
	step(5);
	EXPECT_NEAR(coop->hunger, 15, 0.2);
	EXPECT_EQ(coop->tray->count(), 5); // the one that was due comes at once
	EXPECT_EQ(farm->book("corn").eaten, 5);
}

TEST_F(CoreProducers, ServicesAndFeedFollowTheRegion) {
	TestProducer *coop = farm->producer(Vector3(), "egg", 1, "corn");
	coop->buys_feed = true;
	coop->services = false;
	coop->core_join(coop->tray, coop->full, false, 5);
	step(9.5);
	EXPECT_EQ(coop->bought, 3); // at 1, 4 and 7 seconds
	EXPECT_EQ(coop->hunger, 0);
	EXPECT_EQ(coop->overworked, 0);
	coop->services = true;
	step(6);
	EXPECT_EQ(coop->overworked, 1);
	EXPECT_NEAR(coop->get_work_t(), 299, 0.2);
}

TEST_F(CoreProducers, AFarmHandBringsTheGoodsOrElseTheHouseDoes) {
	TestProducer *coop = farm->producer(Vector3(5, 0, 0), "egg", 1);
	coop->carried = true;
	coop->tray->max_items = 10;
	step(20);
	EXPECT_EQ(coop->catch_pending, 10); // no more than the tray will take
	EXPECT_FALSE(coop->full->is_visible());
	step(7);
	EXPECT_EQ(coop->tray->count(), 10);
	EXPECT_TRUE(is_near(coop->caught_at, Vector3(6.4f, 0.6f, 2.4f)));
	EXPECT_EQ(coop->get_catch_wait(), 0);
}

// --- Fields

struct CoreFields : FarmTest {
	static Ref<MultiMesh> plants() {
		Ref<MultiMesh> mm;
		mm.instantiate();
		mm->set_transform_format(MultiMesh::TRANSFORM_3D);
		return mm;
	}
	static constexpr float kAll = 100; // metres round the middle
};

TEST_F(CoreFields, StandInACentredGrid) {
	FieldCore *field = farm->station<FieldCore>(Vector3());
	const Ref<MultiMesh> mm = plants();
	field->core_build(mm, Rect2(10, 20, 6.6f, 7.6f), true, 0.5f);
	EXPECT_EQ(field->get_nx(), 15);
	EXPECT_EQ(field->get_nz(), 18);
	ASSERT_EQ(mm->get_instance_count(), 270);
	EXPECT_TRUE(is_near(mm->get_instance_transform(0).origin, Vector3(10.36f, 0.5f, 20.23f), 0.11f));
	EXPECT_TRUE(is_near(mm->get_instance_transform(269).origin, Vector3(16.24f, 0.5f, 27.37f), 0.11f));
	for (int i = 0; i < 270; i++) {
		const float size = mm->get_instance_transform(i).basis.get_scale().x;
		EXPECT_TRUE(size > 0.879f && size < 1.121f) << size;
	}
	EXPECT_TRUE(field->contains(Vector3(10, 9, 20)));
	EXPECT_FALSE(field->contains(Vector3(9.9f, 0, 20)));
	EXPECT_TRUE(field->contains(Vector3(9.9f, 0, 20), 0.2f));
}

TEST_F(CoreFields, HarvestFindsEveryPlantWithinTheRadius) {
	FieldCore *field = farm->station<FieldCore>(Vector3());
	const Ref<MultiMesh> mm = plants();
	field->core_build(mm, Rect2(0, 0, 6.6f, 7.6f), false, 0);
	EXPECT_EQ(field->collect_at(Vector3(7.5f, 0, 3), 0.8f), 0); // outside by more than that
	for (const Vector3 &at : { Vector3(6.7f, 0, 3), Vector3(3, 5, 3), Vector3(0, 0, 0), Vector3(4.1f, 0, 7.5f) }) {
		int within = 0;
		for (int i = 0; i < 270; i++) {
			const Transform3D plant = mm->get_instance_transform(i);
			within += plant.basis.get_scale().x > 0.5f && Vector2(plant.origin.x - at.x, plant.origin.z - at.z).length() <= 0.8f;
		}
		EXPECT_GE(within, 2);
		EXPECT_EQ(field->collect_at(at, 0.8f, 2), 2);
		EXPECT_EQ(field->collect_at(at, 0.8f), within - 2);
		EXPECT_EQ(field->collect_at(at, 0.8f), 0);
	}
	const int left = field->_alive_count;
	EXPECT_EQ(field->collect_at(Vector3(3, 0, 3), kAll), left);
	EXPECT_EQ(field->alive_ratio(), 0);
}

TEST_F(CoreFields, PlantsGrowBackAndPopUp) {
	FieldCore *field = farm->station<FieldCore>(Vector3());
	const Ref<MultiMesh> mm = plants();
	field->core_build(mm, Rect2(0, 0, 6.6f, 7.6f), false, 0); // not a multiple of four plants
	const Transform3D grown = mm->get_instance_transform(50);
	const auto regrown_after = [&](float seconds) {
		field->collect_at(Vector3(2, 0, 2), kAll);
		step(seconds);
		return field->alive_ratio();
	};
	EXPECT_EQ(regrown_after(8.8f), 0);
	step(6.4);
	EXPECT_FALSE(field->regrowing());
	step(1);
	EXPECT_EQ(mm->get_instance_transform(50), grown);
	field->set_grow_mult(2);
	EXPECT_EQ(regrown_after(7.8f), 1);
	FieldCore::set_weather_mult(0.25f);
	EXPECT_EQ(regrown_after(15), 0);
	FieldCore::set_weather_mult(1);
	dry(field, 0);
	step(20);
	EXPECT_EQ(field->alive_ratio(), 0);
	field->remove_meta("water");
	field->set_grow_mult(1);
	step(4);
	EXPECT_TRUE(field->regrowing());
	field->collect_at(Vector3(2, 0, 2), kAll); // also those that are just popping up
	step(0.5);
	int shown = 0;
	for (int i = 0; i < field->cells(); i++)
		shown += mm->get_instance_transform(i).basis.get_scale().x > 0.01f;
	EXPECT_LE(shown, field->_alive_count);
	step(20);
	EXPECT_EQ(field->alive_ratio(), 1);
}

TEST_F(CoreFields, WorkersAreSentToPlantsThatStand) {
	FieldCore *field = farm->field(Rect2(0, 0, 6.6f, 7.6f));
	const Vector3 corner(1, 0, 1);
	for (int i = 0; i < 50; i++) {
		const Vector3 at = field->random_alive(corner, 2);
		EXPECT_TRUE(field->contains(at));
		EXPECT_LE(at.distance_to(corner), 3); // at worst a point near there
	}
	field->collect_at(corner, kAll);
	EXPECT_EQ(field->random_alive(), Vector3(3.3f, 0, 3.8f));
	EXPECT_TRUE(field->contains(field->random_alive(Vector3(-50, 0, 2))));

	FieldCore *bare = farm->field(Rect2(0, 0, 0.3f, 5));
	step(0.1);
	EXPECT_EQ(bare->collect_at(Vector3(), 1), 0);
	EXPECT_FALSE(bare->regrowing());
	EXPECT_EQ(bare->alive_ratio(), 0);
	EXPECT_EQ(bare->random_alive(), Vector3(0.15f, 0, 2.5f));
}

// --- Field workers

TEST_F(CoreFields, WorkersBringTheHarvestToThePallet) {
	FieldCore *field = farm->field(Rect2(0, 0, 6.6f, 7.6f));
	PileCore *pallet = farm->pile(Vector3(9, 0, 9), 30);
	TestWalker *worker = farm->field_worker(field, pallet, "wheat");
	const WorkerBrain *mind = Object::cast_to<WorkerBrain>(worker->brain.ptr());
	worker->stack_core->capacity = 20;
	const auto until = [&](int32_t state) {
		for (int i = 0; i < 60 * 60 && mind->state != state; i++)
			frame();
		return mind->state == state;
	};
	step(0.1);
	EXPECT_EQ(mind->state, WorkerBrain::HARVEST);
	EXPECT_TRUE(mind->puff->is_emitting());
	ASSERT_TRUE(until(WorkerBrain::TO_PALLET));
	EXPECT_FALSE(mind->can_break());
	EXPECT_FALSE(mind->puff->is_emitting());
	EXPECT_EQ(worker->stack_core->count(), 20);
	EXPECT_NEAR(field->cells() - field->_alive_count, 61, 2);
	EXPECT_NEAR(Vector3(worker->path[0]).z, 8.2f, 1e-4); // straight out of the crops
	ASSERT_TRUE(until(WorkerBrain::UNLOAD));
	frame(0.3);
	EXPECT_EQ(pallet->count(), 3);
	ASSERT_TRUE(until(WorkerBrain::TO_CROP));
	EXPECT_NEAR(Vector3(worker->path[0]).z, 8.2f, 1e-4);
	EXPECT_EQ(pallet->count(), 20);
	EXPECT_EQ(worker->done, 20);
	EXPECT_EQ(farm->sounds, 20);

	// The second load doesn't fit.
	ASSERT_TRUE(until(WorkerBrain::UNLOAD));
	step(5);
	EXPECT_EQ(pallet->count(), 30);
	EXPECT_EQ(worker->stack_core->count(), 10);
	for (int i = 0; i < 5; i++)
		farm->take_away(pallet->take(), &TestFarm::Book::used);
	step(0.2);
	EXPECT_EQ(worker->stack_core->count(), 8); // one by one, however long it has waited

	worker->rests = true;
	mind->puff->set_emitting(true);
	step(1);
	EXPECT_EQ(worker->stack_core->count(), 8);
	EXPECT_FALSE(mind->puff->is_emitting());
}

} // namespace godot
