#include "game/stations/stations_fixture.h"

#include "game/people/hauler.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/stations/customer.h"
#include "game/stations/money_stack.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/world/zone.h"

#include <set>

namespace godot {

namespace {

struct Selling : StationsTest {
	SellCounter *open_stall(const String &product, const Vector3 &at = Vector3()) {
		SellCounter *stall = memnew(SellCounter);
		stall->product = product;
		stall->cash_tile = put(memnew(CashTile), at + Vector3(-2.6f, 0, 0));
		return put(stall, at);
	}
	static Customer *front_of(const SellCounter *stall) { return stall->queue.is_empty() ? nullptr : live_in<Customer>(stall->queue[0]); }
	Customer *guest(int amount, bool vip = false) {
		Customer *customer = memnew(Customer);
		customer->setup("egg", amount, vip);
		return put(customer);
	}
};

} // namespace

TEST_F(Selling, AnEggIsLaidHauledSoldAndItsMoneyTaken) {
	for (const bool seen : { true, false }) {
		SCOPED_TRACE(seen ? "in view" : "out of view");
		seen ? look_here() : look_away();
		FarmNow::flow().clear();
		const int eggs_before = goods("egg");
		Producer *coop = memnew(Producer);
		coop->kind = "egg";
		put(coop, { 0, 0, -8 });
		fill(coop->trough, "corn", 20);
		SellCounter *stall = open_stall("egg", { 6, 0, 5 });
		const Ref<Zone> delivery = Zone::make();
		delivery->mode = "give", delivery->group = "stall_egg", delivery->pile = stall->stock, delivery->pos = Vector3(6, 0, 3.4f);
		delivery->accepts["egg"] = 96;
		Hauler *hauler = memnew(Hauler);
		hauler->kinds = Array::make("egg"), hauler->target = "stall_egg", hauler->staff_id = seen ? "a#1" : "b#1";
		put(hauler)->mind->set_zones(Array::make(coop->zone, delivery));

		ASSERT_TRUE(wait_until([&] { return flow("made:egg") >= 12; }, 120));
		coop->set_process_mode(Node::PROCESS_MODE_DISABLED);
		ASSERT_TRUE(wait_until([&] { return goods("egg") == eggs_before; }, 400)) << "all are sold and carried home";
		EXPECT_EQ(int(FarmNow::staff_jobs()[hauler->staff_id]), 12);

		// 4 each; less from those who waited long, three times as much from a VIP
		const int64_t takings = stall->cash_tile->total();
		EXPECT_GE(takings, 12 * 2);
		EXPECT_LE(takings, 12 * 12);
		Player *farmer = put(memnew(Player));
		int64_t money = 0;
		while (Item *bill = stall->cash_tile->take_bill())
			farmer->money_stack->set_amount(money += bill->value, bill);
		EXPECT_EQ(money, takings);
		step(1);
		EXPECT_EQ(farmer->money_stack->items.size(), MoneyStack::pieces_for(money).count);
	}
}

TEST_F(Selling, PricesFollowLevelMoodAndRank) {
	SellCounter *stall = open_stall("egg");
	const struct {
		int base, level;
		float factor, mult;
		bool vip;
		float mood;
		int64_t label, each;
	} sales[] = {
		{ 4, 1, 1, 1, false, 1, 4, 4 },
		{ 4, 3, 1, 1, false, 1, 7, 7 },
		{ 4, 3, 1.5f, 1, false, 1, 7, 11 }, // 7 and not 6.8 is what the night raises
		{ 10, 2, 1, 1, false, 1, 14, 14 }, // halves are rounded up
		{ 5, 1, 1, 1, false, 0.7f, 5, 4 },
		{ 4, 1, 1, 1.3f, true, 1, 4, 16 },
		{ 1, 1, 1, 1, false, 0.4f, 1, 1 },
	};
	for (const auto &sale : sales) {
		stall->base_price = sale.base;
		stall->set_level(sale.level);
		FarmNow::price_factor = sale.factor;
		SellCounter::price_mults()["egg"] = sale.mult;
		const int64_t before = stall->cash_tile->total();
		EXPECT_EQ(reads(stall->price_label), "$" + std::to_string(sale.label));
		EXPECT_EQ(stall->_pay("egg", 3, sale.vip, sale.mood), 3 * sale.each);
		EXPECT_EQ(stall->_pay("egg", 0, sale.vip, sale.mood), 0);
		EXPECT_EQ(stall->cash_tile->total() - before, 3 * sale.each);
	}
	FarmNow::price_factor = 1;
}

TEST_F(Selling, CustomersWhoGiveUpHalfServedPayForWhatTheyGot) {
	SellCounter *stall = open_stall("egg");
	fill(stall->stock, "egg", 1);
	ASSERT_TRUE(wait_until([&] { return front_of(stall) && front_of(stall)->mind->got == 1; }, 15));
	Customer *first = front_of(stall);
	first->mind->vip = false;
	ASSERT_TRUE(wait_until([&] { return first->mind->leaving; }, 100));
	EXPECT_EQ(stall->cash_tile->total(), 2);
	EXPECT_EQ(reads(first->face_label), "+$2");
	EXPECT_FALSE(first->bubble->is_visible());
	EXPECT_NE(front_of(stall), first);
}

TEST_F(Selling, AllStallsTogetherShowTwoNewCustomersAFrame) {
	look_away();
	SellCounter *stalls[] = { open_stall("egg"), open_stall("milk", { 8, 0, 0 }) };
	ASSERT_TRUE(wait_until([&] { return stalls[0]->ghost_count() == 5 && stalls[1]->ghost_count() == 5; }, 40));
	for (size_t shown = 2; shown <= 10; shown += 2) {
		for (SellCounter *stall : stalls)
			stall->show_ghosts();
		EXPECT_EQ(stalls[0]->queue.size() + stalls[1]->queue.size(), shown);
		frame();
	}
	EXPECT_TRUE(live_in<Customer>(stalls[1]->queue[2])->get_position().is_equal_approx({ 8, 0, 3.9f }));
	EXPECT_GT(front_of(stalls[0])->mind->wait, 10) << "it has waited unseen";
}

TEST_F(Selling, ABusyStallGetsByWithAFewCustomersAndTakesThemAlong) {
	SellCounter *stall = open_stall("egg");
	fill(stall->stock, "egg", 200);
	strip("stall", { .at = { 0, 1, 2 }, .distance = 12, .from = FarmNow::camera_offset() }, 12, 0.9);
	std::set<uint64_t> people;
	std::set<std::pair<uint64_t, uint64_t>> successions;
	uint64_t last = 0;
	ASSERT_TRUE(wait_until([&] {
		if (const Customer *front = front_of(stall); front && front->get_instance_id() != last) {
			people.insert(front->get_instance_id());
			successions.emplace(last, front->get_instance_id());
			last = front->get_instance_id();
		}
		return stall->stock->count() == 0;
	}, 200));
	EXPECT_LE(people.size(), 14u);
	EXPECT_GT(successions.size(), 1.5 * people.size()) << "they come in the same order for ever";
	ASSERT_TRUE(wait_until([&] { return !stall->pool.is_empty(); }, 20));
	const WeakNode<Customer> parked(stall->pool[0]);
	EXPECT_FALSE(parked->is_inside_tree());
	farm->remove_child(stall);
	EXPECT_FALSE(parked);
	memdelete(stall);
}

TEST_F(Selling, MoreIsSoldInARushAlsoFromAFullStall) {
	for (bool seen : { true, false })
		for (int level : { 1, 4 }) {
			seen ? look_here() : look_away();
			int sold[2] = {};
			for (bool rush : { false, true }) {
				CounterCore::set_spawn_mult(rush ? 0.5f : 1);
				CounterCore::serving = rush ? 2 : 1;
				SellCounter *stall = open_stall("egg");
				stall->set_level(level);
				for (int s = 0; s < 120; s++) {
					const int missing = 96 - stall->stock->count();
					sold[rush] += missing;
					fill(stall->stock, "egg", missing);
					step(1);
					if (const Customer *front = front_of(stall)) {
						EXPECT_GT(front->get_position().z, 1.3f) << "he runs into the stall";
					}
				}
				memdelete(stall);
			}
			EXPECT_GT(sold[true], 1.5f * sold[false]) << "level " << level << (seen ? ", seen" : ", unseen");
		}
}

TEST_F(Selling, ACustomerComesBackAsNewAndTheNinthIsNotKept) {
	const Array pool;
	WeakList<Customer> customers;
	for (int i = 0; i < 9; i++) {
		Customer *customer = guest(3, true);
		customers.add(customer);
		EXPECT_EQ(reads(customer->count_label), "5");
		customer->pool = pool;
		for (int egg = 0; egg < 6; egg++)
			customer->receive(Item::spawn("egg", Vector3()));
		EXPECT_EQ(reads(customer->count_label), "0");
		customer->pop_text("+$60");
		customer->mind->leaving = true;
	}
	step(0.1);
	EXPECT_EQ(customers.count(), 8);
	EXPECT_EQ(goods("egg"), 0);

	for (Customer *customer : customers) {
		customer->reuse(2);
		put(customer);
	}
	step(2); // its last text was still rising
	const Customer *again = customers.first();
	EXPECT_EQ(reads(again->face_label), ":)");
	EXPECT_EQ(again->face_label->get_transform(), Transform3D(Basis(), Vector3(0, 2.25f, 0)));
	EXPECT_EQ(reads(again->count_label), "2");
	EXPECT_FALSE(again->crown->is_visible());
}

TEST_F(Selling, AGuestsSecondTextIsSeenToo) {
	for (const double between_s : { 0.7, 3.0 }) {
		Customer *customer = guest(1);
		customer->pop_text("YUM");
		step(between_s);
		customer->pop_text("+$420");
		EXPECT_FLOAT_EQ(customer->face_label->get_position().y, 2.25f);
		step(0.4);
		EXPECT_FLOAT_EQ(customer->face_label->get_scale().x, 1);
	}
}

TEST_F(Selling, ACustomerShowsOrderAndMood) {
	Customer *customer = guest(2), *vip = guest(3, true);
	vip->set_position({ 1.6f, 0, 0 });
	const MeshInstance3D *icon = customer->bubble->get_node<MeshInstance3D>("Icon");
	customer->change_order("milk");
	EXPECT_EQ(icon->get_mesh(), Item::spawn("milk", { 9, 0, 0 })->mesh_node->get_mesh());
	for (const char *face : { ":|", ":(" }) {
		step(25 + 3); // the change of order cost 6 seconds
		EXPECT_EQ(reads(customer->face_label), face);
	}
	customer->show_bubble(true);
	vip->show_bubble(true);
	customer->receive(Item::spawn("milk", Vector3()));
	step(1);
	EXPECT_GT(customer->face_label->get_position().y - customer->bubble->get_position().y, 0.5f) << "the bubble leaves it free";
	shot("customers", { .at = { 0.8f, 1.6f, 0 }, .distance = 6, .from = { 0.3f, 0.7f, -1 } });
	shot("customers_from_the_road", { .at = { 0.8f, 1.6f, 0 }, .distance = 6, .from = { 0, 1.4f, 1 } });
}

} // namespace godot
