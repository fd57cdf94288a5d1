// The home farm's side of trades: what it can give and take, running or stored, and what a load hands back.

#include "game/world/rebuild_fixture.h"

#include "game/hud/hud.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "game/world/trade_home.h"
#include "game/world/unlock_tile.h"

namespace godot {

namespace {

constexpr char kReturned[] = "OPEN TRADES CANCELLED, ITEMS RETURNED";

struct TradeBox : RebuildTest {
	// Two coops, and the keys of `more`
	void own(int level_a, int level_b, const char *more = "{}") {
		Dictionary farm = dictionary_of({ { "levels", dictionary_of({ { "coop_a", level_a }, { "coop_b", level_b } }) }, { "lots", 2 }, { "money", 1000 } });
		farm.merge(json(more), true);
		play_stored(farm);
	}
	int top() const { return world()->max_level("coop_a"); }
	Vector2i coops() const { return Vector2i(world()->station<Producer>("coop_a")->level, world()->station<Producer>("coop_b")->level); }
	int in_box(const String &kind) const { return world()->trade_pile->count_kind(kind); }
};

TEST_F(TradeBox, TheRunningAndTheStoredFarmGiveTheSameAnswers) {
	own(3, 1, R"({"state": {"carry": ["corn", "milk", "corn"]}})");
	TradeHome::add_goods("corn", 4);
	const auto answers = [] {
		Array all;
		for (const char *kind : { "corn", "egg", "milk", "a:egg", "a:milk", "a:nothing" })
			all.push_back(Array::make(TradeHome::home_count(kind), std::min(TradeHome::home_room(kind), 100)));
		return as_json(all);
	};
	const auto running = answers();
	const int corn = TradeHome::home_count("corn"); // the troughs' too
	EXPECT_EQ(TradeHome::home_count("a:egg"), 2);
	EXPECT_EQ(TradeHome::home_room("a:egg"), 2 * top() - 4);
	EXPECT_EQ(TradeHome::home_room("milk"), 0);
	TradeHome::remember(world());
	world()->_save();
	world()->closed = true;
	EXPECT_EQ(answers(), running);
	world()->closed = false;

	TradeHome::take_goods("corn", 3);
	EXPECT_EQ(in_box("corn"), 1) << "the box is emptied first";
	TradeHome::take_goods("corn", corn - 4);
	EXPECT_EQ(world()->player->stack->count_kind("corn"), 1) << "and the farmer's back last";
	TradeHome::take_goods("corn", 5);
	EXPECT_EQ(TradeHome::home_count("corn"), 0);
	wait(1);
	EXPECT_EQ(world()->player->stack->count(), 1);
}

TEST_F(TradeBox, AnimalsMoveOneByOneAndWhatWasPaidForTheNextComesBack) {
	own(2, 2, R"({"paid": {"coop_a": 10, "coop_b": 20}})");
	world()->tile_of("coop_a")->paid = 15; // since the last save
	TradeHome::add_goods("a:egg", 3);
	EXPECT_EQ(coops(), Vector2i(4, 3));
	EXPECT_EQ(world()->money, 1035);
	EXPECT_EQ(world()->tile_of("coop_a")->paid, 0);
	TradeHome::take_goods("a:egg", 2);
	EXPECT_EQ(coops(), Vector2i(2, 3));
	TradeHome::take_goods("a:egg", 9);
	EXPECT_EQ(coops(), Vector2i(1, 1));
	play_again();
	EXPECT_EQ(coops(), Vector2i(1, 1));
	EXPECT_EQ(world()->money, 1035);
}

TEST_F(TradeBox, ALoadHandsBackOldOffersAndDeliveriesOnce) {
	own(1, 1, R"({"trade_in": {"milk": 2, "a:egg": 1, "moon": 3}, "escrow": [
		{"id": "a", "side": "buy", "kind": "egg", "n": 2, "price": 25}, {"id": "b", "side": "sell", "kind": "milk", "n": 4, "price": 9},
		{"id": "c", "side": "sell", "kind": "a:egg", "n": 1}, {"id": "d", "side": "sell", "kind": "moon", "n": 1}, {"side": "buy", "price": -7}, 5]})");
	expect_text(kReturned, 3);
	for (int load = 0; load < 2; load++) {
		EXPECT_EQ(world()->money, 1025);
		EXPECT_EQ(in_box("milk"), 6);
		EXPECT_EQ(world()->trade_pile->count(), 6);
		EXPECT_EQ(coops(), Vector2i(2, 1));
		EXPECT_FALSE(Save::instance->farm.has("trade_in"));
		EXPECT_TRUE(read_array(Save::instance->farm, "escrow").is_empty());
		play_again();
	}
}

TEST_F(TradeBox, AnimalsWithoutAPlaceWaitUntilThereIsOne) {
	own(99, 99, R"({"escrow": [{"id": "a", "side": "sell", "kind": "a:egg", "n": 2}]})");
	TradeHome::add_goods("a:egg", 1);
	play_again();
	EXPECT_FALSE(wait_until([&] { return sees(kReturned); }, 3));
	TradeHome::take_goods("a:egg", 2);
	play_again();
	expect_text(kReturned, 3);
	EXPECT_EQ(coops(), Vector2i(top(), top()));
	TradeHome::take_goods("a:egg", 2);
	play_again();
	EXPECT_EQ(TradeHome::home_room("a:egg"), 1);
	EXPECT_TRUE(world()->escrow.is_empty());
}

// A load takes many frames and reads the stored farm piece by piece.
TEST_F(TradeBox, WhatIsBookedInAnyFrameOfALoadCountsOnce) {
	own(3, 2);
	TradeHome::remember(world());
	for (int frames = 0;; frames++) {
		SCOPED_TRACE(frames);
		world()->close();
		Save::instance->farm = json(R"({"levels": {"coop_a": 3, "coop_b": 2}, "paid": {"coop_a": 30, "coop_b": 7}, "lots": 2, "money": 1000, "state": {"carry": ["milk", "milk", "milk"]}})");
		world()->emit_signal("go_reload");
		ASSERT_TRUE(wait_until([] { return World::building_world != nullptr; }, 30));
		for (int i = 0; i < frames && World::building_world; i++)
			frame();
		const bool last = !World::building_world;
		TradeHome::add_goods("a:egg", 2);
		TradeHome::take_goods("a:egg", 1);
		TradeHome::add_money(-100);
		TradeHome::take_goods("milk", 2);
		TradeHome::add_goods("egg", 5);
		TradeHome::save();
		wait_for_farm();
		EXPECT_EQ(coops(), Vector2i(3, 3));
		EXPECT_EQ(world()->money, 937);
		EXPECT_EQ(world()->tile_of("coop_a")->paid + world()->tile_of("coop_b")->paid, 0);
		EXPECT_EQ(TradeHome::home_count("milk"), 1);
		EXPECT_EQ(in_box("egg"), 5);
		if (last)
			break;
	}
}

TEST_F(TradeBox, AnotherFarmHasNotTheHousesOfTheLast) {
	own(2, 2);
	TradeHome::remember(world());
	world()->close();
	EXPECT_GT(TradeHome::home_room("a:egg"), 0);
	Save::instance->new_farm();
	TradeHome::remember(world());
	EXPECT_EQ(TradeHome::home_room("a:egg"), 0);
}

} // namespace

} // namespace godot
