// A whole farm of cores at work: nothing is lost, seen or unseen, and what rests costs nothing.

#include "cores/cores_fixture.h"

#include <map>

namespace godot {

struct CoreFarm : FarmTest {
	TestCounter *stall = nullptr;
	TestTruck *truck = nullptr;
	ConveyorCore *belt = nullptr;

	// Wheat from the field goes to the mill and to the hens; flour by belt and eggs by hand to the stall, eggs to a truck.
	void build() {
		PileCore *pallet = farm->pile(Vector3(-14, 0, 6), 60);
		farm->source(pallet, "wheat");
		FieldCore *field = farm->field(Rect2(-16, -8, 6.6f, 7.6f));
		for (int i = 0; i < 4; i++)
			farm->field_worker(field, pallet, "wheat");

		farm->producer(Vector3(-4, 0, 6), "egg", 1, "wheat");
		TestMachine *mill = farm->machine(Vector3(4, 0, 6), "flour_mill", needs("wheat", 1), "flour");
		stall = farm->counter(Vector3(14, 0, 2), Array::make("egg", "flour"));
		const Ref<ZoneCore> stock = farm->zones[farm->zones.size() - 1];
		belt = farm->belt(Array::make(Vector3(6, 0, 6), Vector3(6, 0, 1), Vector3(14, 0, 1)), mill->output, stock, Array::make("flour"));
		truck = farm->truck(Vector3(24, 0, 6), needs("egg", 6));

		farm->hauler(Vector3(), "@feed", Array::make("wheat"));
		farm->hauler(Vector3(), "flour_mill", Array::make("wheat"));
		farm->hauler(Vector3(), "stall", Array::make("egg"));
		farm->hauler(Vector3(), "truck", Array::make("egg"));
	}

	// Every good is in one place, and the books agree. Those that nobody holds lie on the belt.
	void balance(int minute, int most_on_belt = 1 + int(13 / 0.75f)) {
		std::map<const Object *, int> holders;
		for (TestGood *good : farm->living())
			holders[good] = 0;
		std::map<std::string, int> paid; // carried away by customers
		for (const PileCore *pile : farm->piles) {
			for (int i = 0; i < pile->items.size(); i++)
				holders[good_at(pile->items, i)]++;
			for (const TestFarm::Book &book : farm->books) {
				int n = 0;
				for (int i = 0; i < pile->items.size(); i++)
					n += good_at(pile->items, i)->kind == book.kind;
				EXPECT_EQ(pile->count_kind(book.kind), n) << minute;
			}
		}
		for (int i = 0; i < farm->get_child_count(); i++) {
			const TestWalker *person = Object::cast_to<TestWalker>(farm->get_child(i));
			if (!person || person->is_queued_for_deletion())
				continue;
			const TestCustomer *customer = Object::cast_to<TestCustomer>(person);
			const Array &carried = person->stack_core->items;
			for (int k = 0; k < carried.size(); k++) {
				holders[good_at(carried, k)]++;
				paid[text(good_at(carried, k)->kind)] += customer && customer->mind->leaving;
			}
		}

		int on_belt = 0;
		std::map<std::string, int> there;
		for (const auto &[good, n] : holders) {
			EXPECT_LE(n, 1) << "minute " << minute;
			on_belt += n == 0;
			there[text(static_cast<const ItemCore *>(good)->kind)]++;
		}
		EXPECT_LE(on_belt, most_on_belt) << "minute " << minute;
		for (const TestFarm::Book &book : farm->books)
			EXPECT_EQ(book.left(), there[text(book.kind)] - paid[text(book.kind)]) << text(book.kind) << " in minute " << minute;
	}

	enum View { SEEN, UNSEEN, NOW_AND_THEN };
	int sold_in_ten_minutes(View view) {
		FarmTest::TearDown();
		FarmTest::SetUp();
		build();
		for (int s = 0; s < 600; s += 6) {
			if (view == UNSEEN || (view == NOW_AND_THEN && s % 18 == 6))
				see_nothing();
			else if (view == NOW_AND_THEN && s % 18 == 12)
				Quorvel::set_view(Rect2(-5, -10, 12, 30)); // half the farm
			else
				see_everything();
			step(6);
			if (s % 60 == 54)
				balance(s / 60 + 1);
		}
		const int sold = farm->book("egg").sold + farm->book("flour").sold;
		belt->src = nullptr; // the belt empties, and no good may be left over
		belt->force_after = 0;
		step(30);
		balance(11, 0);
		EXPECT_GT(farm->book("wheat").eaten, 0);
		EXPECT_GT(farm->book("flour").sold, 0);
		EXPECT_GT(truck->full, 3);
		return sold;
	}
};

TEST_F(CoreFarm, LosesNothingAndSellsAsMuchUnseen) {
	const int seen = sold_in_ten_minutes(SEEN);
	EXPECT_GT(seen, 300);
	for (View view : { UNSEEN, NOW_AND_THEN })
		EXPECT_NEAR(sold_in_ten_minutes(view), seen, seen * 0.1);
}

TEST_F(CoreFarm, RestingGoodsCostNothing) {
	build();
	step(60);
	farm->set_process_mode(Node::PROCESS_MODE_DISABLED); // stations and people stand still, goods come to rest
	for (TestGood *good : farm->living())
		good->set_process_mode(Node::PROCESS_MODE_ALWAYS);
	step(3);
	const std::vector<TestGood *> goods = farm->living();
	ASSERT_GT(goods.size(), 20u);
	for (TestGood *good : goods) {
		good->steps = good->moves = 0;
		good->get_global_transform(); // so that its next change is notified
	}
	const auto writes = [this]() {
		uint32_t sum = 0;
		for (int i = 0; i < batch->get_child_count(); i++)
			sum += Object::cast_to<MultiMeshInstance3D>(batch->get_child(i))->get_multimesh()->_get_version();
		return sum;
	};
	const uint32_t before = writes();
	step(5);
	EXPECT_EQ(writes(), before);
	for (TestGood *good : goods) {
		EXPECT_TRUE(good->is_batched());
		EXPECT_EQ(good->steps, 0);
		EXPECT_EQ(good->moves, 0);
	}
}

TEST_F(CoreFarm, LeavesNothingBehind) {
	std::vector<std::array<int, 3>> left;
	for (int load = 0; load < 3; load++) {
		build();
		step(1);
		see_nothing();
		step(1);
		memdelete(farm);
		farm = add(memnew(TestFarm));
		step(2);
		left.push_back({ Quorvel::slow_count(), WalkerCore::far_count(), Quorvel::pose_count() });
		see_everything();
	}
	EXPECT_EQ(left[1], left[0]);
	EXPECT_EQ(left[2], left[0]);
	EXPECT_EQ(left[0][1], 0);
}

} // namespace godot
