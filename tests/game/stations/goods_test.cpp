#include "game/stations/stations_fixture.h"

#include "game/models/signs.h"
#include "game/stations/cash_tile.h"
#include "game/stations/conveyor.h"
#include "game/stations/money_stack.h"
#include "game/stations/pile.h"
#include "game/world/zone.h"

#include <gmock/gmock.h>

namespace godot {

namespace {

using testing::ElementsAre;
using Goods = StationsTest;
using Bills = StationsTest;

std::vector<int64_t> bills_on(const CashTile *tile) {
	std::vector<int64_t> values;
	for (int i = 0; i < tile->bills.size(); i++)
		values.push_back(good_at(tile->bills, i)->value);
	return values;
}

} // namespace

TEST_F(Goods, AreCountedWhenMadeButMoneyIsNot) {
	for (const char *kind : { "egg", "egg", "bill", "gold", "case", "unheard_of" })
		EXPECT_EQ(Item::spawn(kind, { 1, 2, 3 })->get_global_position(), Vector3(1, 2, 3));
	EXPECT_EQ(flow("made:egg"), 2);
	EXPECT_EQ(FarmNow::flow().size(), 2);
	frame();
	EXPECT_EQ(ItemBatch::stats().x, 6);
}

TEST_F(Goods, StayOutsideTheTreeWithoutAFarm) {
	FarmNow::items_root = nullptr;
	expect_error("Item::spawn with no World items root");
	Item *egg = Item::spawn("egg", Vector3());
	EXPECT_FALSE(egg->is_inside_tree());
	memdelete(egg);
}

TEST_F(Goods, LiveAnimalsWalkOnLegsAndRestInTheBatch) {
	for (const char *kind : { "calf", "hen" }) {
		Item *animal = Item::spawn(kind, Vector3());
		for (const float x : { 3.0f, -1.0f }) {
			animal->fly_to({ x, 0, 0 });
			step(0.3);
			ASSERT_EQ(animal->get_child_count(), 2) << "its mesh and one rig";
			const Node3D *rig = Object::cast_to<Node3D>(animal->get_child(1));
			EXPECT_TRUE(rig->is_visible());
			EXPECT_FALSE(animal->mesh_node->is_visible());
			EXPECT_NE(rig->get_child(0)->get_node<Node3D>("Leg0")->get_rotation().x, 0);
			ASSERT_TRUE(wait_until([&] { return animal->is_batched(); }, 5));
			EXPECT_FALSE(rig->is_visible());
			EXPECT_FALSE(animal->mesh_node->is_visible());
		}
	}
}

TEST_F(Goods, APileTellsItsNumberWhenItHoldsMoreThanItDraws) {
	const struct {
		int max_shown;
		bool flat, no_sign;
		int drawn; // 0: it never has a sign
		float sign_y;
	} cases[] = {
		{ 0, false, false, 0, 0 },
		{ 9, false, false, 9, 0.75f },
		{ 19, false, false, 19, 2 * 0.34f + 0.75f },
		{ 0, true, false, 9, 1 },
		{ 9, false, true, 0, 0 },
	};
	for (const auto &row : cases) {
		Pile *pile = put(memnew(Pile));
		pile->max_shown = row.max_shown, pile->flat = row.flat, pile->no_sign = row.no_sign;
		fill(pile, "egg", row.drawn ? row.drawn : 30);
		EXPECT_EQ(reads(pile->sign), "");
		for (int again = 0; row.drawn && again < 2; again++) {
			fill(pile, "egg", 1);
			EXPECT_EQ(reads(pile->sign), std::to_string(row.drawn + 1));
			EXPECT_FLOAT_EQ(pile->sign->get_position().y, row.sign_y);
			pile->take();
			EXPECT_EQ(reads(pile->sign), "");
		}
	}
}

TEST_F(Goods, RideABeltRoundItsCorner) {
	Pile *from = put(memnew(Pile), { -4.5f, 0, -2 }), *to = put(memnew(Pile), { 2, 0, 3.5f });
	fill(from, "flour", 7);
	Conveyor *belt = memnew(Conveyor);
	belt->points = Array::make(Vector3(-3, 0, -2), Vector3(2, 0, -2), Vector3(2, 0, 2));
	belt->kinds = Array::make("flour");
	belt->src = from;
	belt->dst = Zone::make();
	belt->dst->mode = "give";
	belt->dst->pile = to;
	belt->dst->accepts["flour"] = 5;
	put(belt, { 40, 0, 40 }); // its points count, not its place

	const AABB drawn = shown_box(belt);
	EXPECT_TRUE(from_above(drawn.position).is_equal_approx({ -3.25f, -2.3f }));
	EXPECT_TRUE(from_above(drawn.get_end()).is_equal_approx({ 2.3f, 2.25f }));
	strip("belt", { .at = { -1, 0, 0.5f }, .distance = 14 }, 4, 2);
	step(3);
	EXPECT_EQ(to->count(), 5);
	EXPECT_EQ(put(memnew(Conveyor))->get_child_count(), 0);
}

// --- The cash tile

TEST_F(Bills, ATileShowsItsMoneyAsSixBillsAtMost) {
	CashTile *tile = put(memnew(CashTile));
	tile->add_money(-5, Vector3(), 10);
	tile->add_money(25, Vector3(), 10);
	EXPECT_THAT(bills_on(tile), ElementsAre(10, 10, 5));
	EXPECT_EQ(reads(tile->sign), "");
	tile->add_money(75, Vector3(), 0);
	EXPECT_THAT(bills_on(tile), ElementsAre(10, 10, 5, 1, 1, 73));
	EXPECT_EQ(reads(tile->sign), "$100");

	EXPECT_EQ(tile->take_bill()->value, 73);
	EXPECT_EQ(tile->pile->count_kind("bill"), 5);
	EXPECT_EQ(reads(tile->sign), "");
	while (tile->take_bill()) {
	}
	EXPECT_EQ(tile->total(), 0);
}

TEST_F(Bills, TheSignCatchesUpWhenItComesIntoView) {
	CashTile *tile = put(memnew(CashTile));
	tile->add_money(700, Vector3(), 100);
	const std::string before = reads(tile->sign);
	look_away();
	tile->add_money(50, Vector3(), 100);
	write_signs_in_view();
	EXPECT_EQ(reads(tile->sign), before);
	look_here();
	write_signs_in_view();
	EXPECT_EQ(reads(tile->sign), "$750");

	look_away();
	tile->add_money(50, Vector3(), 100);
	look_here();
	tile->add_money(50, Vector3(), 100);
	write_signs_in_view();
	EXPECT_EQ(reads(tile->sign), "$850") << "what was noted before is out of date";
}

TEST_F(Bills, ATileHoldsTheMoneyOfARichFarm) {
	CashTile *tile = put(memnew(CashTile));
	tile->add_money(900'000'000'000, Vector3(), 1);
	tile->add_quiet(5'000'000'000, 3'000'000'000);
	EXPECT_EQ(tile->total(), 905'000'000'000);
}

TEST_F(Bills, QuietPaymentsAreSplitIntoBillsOnce) {
	CashTile *tile = put(memnew(CashTile));
	const auto pay = [&](int64_t amount) {
		tile->add_quiet(amount, 10);
		for (int i = 0; i < 2; i++)
			tile->settle();
		EXPECT_EQ(tile->settle_unit, 0);
		return bills_on(tile);
	};
	EXPECT_THAT(pay(0), ElementsAre());
	EXPECT_THAT(pay(30), ElementsAre(20, 10));
	EXPECT_THAT(pay(30), ElementsAre(20, 30, 10));
	EXPECT_THAT(pay(-30), ElementsAre(20, 30, 10));
}

// --- On the farmer's back

TEST_F(Bills, AStackShowsBillsThenGoldThenCases) {
	MoneyStack *stack = put(memnew(MoneyStack));
	const struct {
		int64_t amount;
		int bills, gold, cases;
	} steps[] = {
		{ 1, 2, 0, 0 }, { 100, 19, 0, 0 }, { 999, 60, 0, 0 }, { 1000, 0, 11, 0 }, { 19999, 0, 48, 0 },
		{ 20000, 0, 0, 10 }, { INT64_MAX, 0, 0, 30 }, { 0, 0, 0, 0 }, { 100, 19, 0, 0 }, { -4, 0, 0, 0 },
	};
	for (const auto &row : steps) {
		stack->set_amount(row.amount, row.amount % 2 ? Item::spawn("bill", { 2, 0, 0 }) : nullptr);
		step(0.4);
		EXPECT_EQ(stack->items.size(), row.bills + row.gold + row.cases) << row.amount;
		EXPECT_THAT((std::vector{ goods("bill"), goods("gold"), goods("case") }), ElementsAre(row.bills, row.gold, row.cases)) << row.amount;
	}
}

TEST_F(Bills, EndBelowTheFarmersHatHoweverManyThereAre) {
	MoneyStack *stack = put(memnew(MoneyStack));
	constexpr float kBrim = 1.87f;
	for (int64_t amount : { 100, 170, 999, 1000, 5000, 19999, 20000, 90000, 200000 }) {
		stack->set_amount(amount);
		step(1);
		std::set<std::tuple<int, int, int>> places; // in centimetres
		for (int i = 0; i < stack->items.size(); i++) {
			const Vector3 at = good_at(stack->items, i)->get_position();
			EXPECT_LT(at.y + stack->tier_h, kBrim) << amount;
			places.emplace(std::lround(at.x * 100), std::lround(at.y * 100), std::lround(at.z * 100));
		}
		EXPECT_EQ(places.size(), stack->items.size()) << amount << ": none lies in another";
	}
}

TEST_F(Bills, PaidMoneyFliesAwayUnlessItsTierChanges) {
	MoneyStack *stack = put(memnew(MoneyStack));
	const Vector3 till(6, 0, 0);
	stack->set_amount(1000);
	EXPECT_EQ(stack->set_amount(100, nullptr, till), 0);
	step(1);
	const WeakNode<Item> top(stack->items.back());
	EXPECT_EQ(stack->set_amount(25, nullptr, till), 9);
	step(0.2);
	EXPECT_GT(top->get_global_position().x, 4);
	step(0.1);
	EXPECT_FALSE(top);
}

TEST_F(Bills, VanishingMoneyIsSeenToShrink) {
	MoneyStack *stack = put(memnew(MoneyStack));
	stack->set_amount(1);
	step(1);
	const Item *piece = live_in<Item>(stack->items[0]);
	ASSERT_TRUE(piece->is_batched());
	stack->set_amount(0);
	step(0.1);
	EXPECT_FALSE(piece->is_batched());
	EXPECT_TRUE(piece->mesh_node->is_visible());
	EXPECT_LT(piece->get_scale().x, 0.5f);
}

TEST_F(Bills, MoneyThatAppearedUnseenIsDrawnAtFullSize) {
	look_away();
	put(memnew(MoneyStack))->set_amount(1);
	step(1);
	const MultiMeshInstance3D *bucket = Object::cast_to<MultiMeshInstance3D>(ItemBatch::_current->get_child(0));
	EXPECT_NEAR(bucket->get_multimesh()->get_instance_transform(0).basis.get_scale().x, 1, 0.001);
}

} // namespace godot
