#include "game/world/rebuild_fixture.h"

#include "game/world/trade_home.h"
#include "game/world/wardrobe.h"
#include "support/files.h"

namespace godot {

namespace {

// On the title screen, where the home farm is only its saved state
struct Ledger : RebuildTest {
	void own(const char *farm) {
		start();
		Save::instance->farm = json(farm);
	}
};

TEST_F(Ledger, GoodsAreGivenFromDeliveriesThenPilesThenTheFarmersBack) {
	own(R"({"trade_in": {"egg": 3}, "state": {"piles": {"a": {"egg": 4, "milk": 1}, "b": 7}, "carry": ["egg", "milk", "egg"]}})");
	EXPECT_EQ(TradeHome::home_count("egg"), 9);
	TradeHome::take_goods("egg", 8);
	EXPECT_EQ(as_json(Save::instance->farm), as_json(json(R"({"trade_in": {}, "state": {"piles": {"a": {"milk": 1}, "b": 7}, "carry": ["milk", "egg"]}})")));
	TradeHome::take_goods("egg", 100);
	TradeHome::add_goods("egg", 5);
	TradeHome::take_goods("egg", 2);
	EXPECT_EQ(TradeHome::home_count("egg"), 3);
	EXPECT_EQ(TradeHome::home_count("milk"), 2);
}

TEST_F(Ledger, AnimalsLeaveTheFullestHouseAndJoinTheEmptiest) {
	own(R"({"levels": {"a": 3}, "paid": {"a": 10, "b": 20, "c": 30}})");
	TradeHome::snapshot() = json(R"({"accepts": ["egg"], "houses": [["a", "milk", 5], ["b", "milk", 5], ["c", "egg", 5]]})");
	EXPECT_EQ(TradeHome::home_room("egg"), 9999);
	EXPECT_EQ(TradeHome::home_room("milk"), 0);
	EXPECT_EQ(TradeHome::home_count("a:milk"), 2);
	EXPECT_EQ(TradeHome::home_room("a:milk"), 6);
	TradeHome::add_goods("a:milk", 2, TradeHome::take_goods("a:milk", 2));
	EXPECT_EQ(read_int(TradeHome::saved_levels(), "a"), 3) << "back where they were";
	TradeHome::add_goods("a:milk", 1);
	TradeHome::take_goods("a:milk", 1);
	EXPECT_EQ(as_json(Save::instance->farm), as_json(json(R"({"levels": {"a": 2, "b": 2}, "paid": {"c": 30}, "money": 30})")));
	TradeHome::add_goods("a:milk", 100);
	EXPECT_EQ(TradeHome::home_count("a:milk"), 8);
	EXPECT_EQ(as_json(Save::instance->farm["escrow"]), as_json(json(R"({"e": [{"id": "kept_a:milk", "side": "sell", "kind": "a:milk", "n": 94, "price": 0}]})")["e"]));
	TradeHome::take_goods("a:milk", 100);
	EXPECT_EQ(TradeHome::home_room("a:milk"), 8);
}

TEST_F(Ledger, AnimalsThatComeBackWaitForAHouseThatIsNotKnown) {
	own(R"({"levels": {"a": 1, "frozen": 1}})");
	TradeHome::snapshot() = json(R"({"houses": [["a", "milk", 5]]})");
	TradeHome::add_goods("a:milk", 2, json(R"({"frozen": 2})"));
	TradeHome::add_goods("a:milk", 2, json(R"({"frozen": 1, "a": 1})"));
	EXPECT_EQ(as_json(Save::instance->farm), as_json(json(R"({"levels": {"a": 2, "frozen": 1}, "escrow": [{"id": "kept_a:milk", "side": "sell", "kind": "a:milk", "n": 3, "price": 0, "houses": {"frozen": 3}}]})")));
}

TEST_F(Ledger, ADepositIsWrittenAtOnceAndDroppedByItsId) {
	own(R"({"money": 10, "escrow": "none"})");
	TradeHome::add_money(-25);
	for (const char *id : { "x", "y", "x" })
		TradeHome::add_escrow(dictionary_of({ { "id", id }, { "side", "buy" }, { "kind", "egg" }, { "n", 2 }, { "price", 25 }, { "to", 4 } }));
	Dictionary file;
	ASSERT_TRUE(read_json_file(Save::instance->path, file));
	EXPECT_EQ(as_json(read_dictionary(read_array(file, "farms")[0], "farm")), as_json(Save::instance->farm));
	TradeHome::drop_escrow("x");
	EXPECT_EQ(as_json(Save::instance->farm), as_json(json(R"({"money": -15, "escrow": [{"id": "y", "side": "buy", "kind": "egg", "n": 2, "price": 25}]})")));
}

TEST_F(Ledger, TheRunningFarmAnswersForItself) {
	play({ "--money=40" });
	world()->money = 41;
	EXPECT_EQ(TradeHome::home_world(), world());
	EXPECT_EQ(TradeHome::home_money(), 41);
	TradeHome::save();
	EXPECT_EQ(read_int(Save::instance->farm, "money"), 41);
}

TEST_F(KestovaTest, TheWardrobeTellsWhatAnOutfitAndACartGive) {
	EXPECT_EQ(text(Wardrobe::bonus_text("farmer")), "NO BONUS");
	EXPECT_EQ(text(Wardrobe::bonus_text("king")), "+10% SPEED  +6 CARRY  +10% CASH");
	EXPECT_TRUE(read_flag(Wardrobe::look("chef"), "hd"));
	EXPECT_FALSE(read_dictionary(read_dictionary(Wardrobe::outfits(), "chef"), "look").has("hd")) << "the table stays as it is";
	EXPECT_EQ(Wardrobe::cart_capacity(3, 2), 60);
	EXPECT_EQ(Wardrobe::cart_capacity(5, 0), 0);
}

} // namespace

} // namespace godot
