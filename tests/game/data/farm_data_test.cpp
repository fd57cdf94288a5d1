#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/trader_market.h"

#include "core/log.h"
#include "support/fixture.h"

#include <cstring>
#include <set>

using namespace godot;

namespace {

std::string text(const Variant &value) {
	return godot::text(String(value));
}

std::vector<int> numbers(const Variant &value) {
	std::vector<int> all;
	const Array list = value;
	for (int i = 0; i < list.size(); i++)
		all.push_back(list[i]);
	return all;
}

std::vector<int> costs(const char *id) {
	return numbers(FarmData::entry_by_id(id).get("costs", Array()));
}

std::vector<int> first(std::vector<int> all, size_t count) {
	all.resize(MIN(count, all.size()));
	return all;
}

Dictionary record_of(const char *type, const char *region, const Variant &slot, const Variant &n) {
	Dictionary record;
	record["type"] = type;
	record["region"] = region;
	record["slot"] = slot;
	record["n"] = n;
	return record;
}

using Ints = std::vector<int>;

struct FarmTables : KestovaTest {};

// Extras are added behind the game's own entries, whose last one is "final".
bool has_extras() {
	return text(Dictionary(FarmData::catalog().back())["id"]) != "final";
}

struct Extras : KestovaTest {
	void TearDown() override {
		FarmData::drop_extras();
		EXPECT_FALSE(has_extras());
		KestovaTest::TearDown();
	}
};

std::string said;

} // namespace

TEST_F(FarmTables, LevelsFollowExperience) {
	EXPECT_EQ(FarmData::xp_for_level(-3), 0);
	EXPECT_EQ(FarmData::xp_for_level(2), 6);
	EXPECT_EQ(FarmData::xp_for_level(33), 2172);
	EXPECT_EQ(FarmData::level_for_xp(-5), 1);
	EXPECT_EQ(FarmData::level_for_xp(1000), 21);
	for (int level = 2; level < 60; level++) {
		EXPECT_EQ(FarmData::level_for_xp(FarmData::xp_for_level(level)), level);
		EXPECT_EQ(FarmData::level_for_xp(FarmData::xp_for_level(level) - 1), level - 1);
	}
	EXPECT_GT(FarmData::level_for_xp(INT32_MAX), 100000) << "a broken save must not hang the game";
}

TEST_F(FarmTables, CatalogueAddsUp) {
	const Array all = FarmData::catalog();
	EXPECT_EQ(text(Dictionary(all[0])["id"]), "field_corn");
	EXPECT_FALSE(has_extras());
	int levels = 0, base = 0;
	int64_t money = 0;
	std::set<std::string> ids;
	for (int i = 0; i < all.size(); i++) {
		const Dictionary entry = all[i];
		EXPECT_TRUE(ids.insert(text(entry["id"])).second) << text(entry["id"]);
		base += int(entry["base"]);
		for (int cost : numbers(entry["costs"])) {
			levels++;
			money += cost;
		}
		EXPECT_TRUE(!entry.has("crop") || FarmData::crop_colors().has(entry["crop"])) << text(entry["id"]) << " has black soil";
		const Array req = entry["req"];
		for (int r = 0; r < req.size(); r++) {
			const PackedStringArray need = String(req[r]).split("@");
			const Dictionary needed = FarmData::entry_by_id(need[0]);
			const int level = need.size() > 1 ? int(need[1].to_int()) : 1;
			EXPECT_GE(Array(needed.get("costs", Array())).size(), level) << text(entry["id"]) << " needs " << text(req[r]);
		}
	}
	// The game's balance: a change of the catalogue should change these on purpose.
	EXPECT_EQ(levels, 1605);
	EXPECT_EQ(base, 677);
	EXPECT_EQ(money, 4979622860);
}

TEST_F(FarmTables, CostsAreScaledAndExtended) {
	EXPECT_EQ(first(costs("food_depot"), 6), (Ints{ 6800, 6000, 12000, 22500, 33800, 43900 }));
	EXPECT_EQ(first(costs("bread_factory"), 8), (Ints{ 6000, 4000, 8000, 15000, 25000, 37500, 48800, 63400 }));
	EXPECT_EQ(costs("bread_factory_crew"), (Ints{ 5000, 10000, 18000 }));
	EXPECT_EQ(costs("butcher_feeder"), (Ints{ 45000, 90000, 180000 })) << "the third level follows from the scaled second";
	EXPECT_EQ(costs("veggie_hauler").size(), 2u);
	EXPECT_EQ(costs("ahwa_helper").size(), 2u);
	EXPECT_EQ(first(costs("wheat_harvester"), 6), (Ints{ 4000, 6000, 6700, 7500, 8400, 9400 }));
	EXPECT_EQ(costs("coop_a").back(), 15400);
	EXPECT_EQ(first(costs("fish_rest"), 5), (Ints{ 102000, 68000, 127500, 212500, 340000 }));
	EXPECT_EQ(costs("land_ext6"), Ints{ 950000 });
	EXPECT_EQ(costs("final"), Ints{ 8000000 });
	const Ints guards = costs("guards");
	ASSERT_EQ(guards.size(), 60u);
	EXPECT_EQ(guards[19], 219300);
	EXPECT_EQ(guards[20], 236800);
	EXPECT_EQ(guards[59], 4764200);
}

TEST_F(FarmTables, OneOfAGoodIsNamedInTheSingular) {
	const std::pair<const char *, const char *> cases[] = {
		{ "egg", "1 EGG" }, { "milk", "1 MILK" }, { "calf", "1 CALF" }, { "tomato", "1 TOMATO" }, { "drumstick", "1 CHICKEN" }, { "a:egg", "1 HEN" }, { "a:apple", "1 APPLE TREE" }
	};
	for (const auto &[key, one] : cases)
		EXPECT_EQ(text(Good::counted(1, key)), one);
	EXPECT_EQ(text(Good::counted(2, "a:egg")), "2 CHICKENS");
}

TEST_F(FarmTables, NoTwoThingsThatFriendsTradeReadAlike) {
	EXPECT_EQ(text(Good::with_house(Good::counted(3, "a:calf"), "a:calf")), "3 CALVES (CALF PEN)");
	std::set<std::string> read;
	for (const Good &good : Good::all())
		for (const String &key : { String(good.id), "a:" + String(good.id) })
			if (Good::is_known(key)) {
				const std::string one = text(Good::with_house(Good::counted(1, key), key));
				EXPECT_TRUE(read.insert(one).second) << one;
			}
}

TEST_F(FarmTables, LookupsAddNothing) {
	const auto sizes = [] { return Ints{ int(FarmData::catalog().size()), int(FarmData::regions().size()), int(FarmData::prices().size()) }; };
	const Ints before = sizes();
	EXPECT_TRUE(FarmData::entry_by_id("no such thing").is_empty());
	EXPECT_TRUE(FarmData::region_by_id("").is_empty());
	EXPECT_EQ(FarmData::land_level("coop_a"), 0);
	EXPECT_EQ(FarmData::land_level("land_ext6"), 33);
	const Dictionary dairy = FarmData::entry_by_id("land_dairy");
	EXPECT_TRUE(FarmData::entry_in_region(dairy, "dairy"));
	EXPECT_FALSE(FarmData::entry_in_region(dairy, "eggs"));
	EXPECT_EQ(sizes(), before);
}

TEST_F(FarmTables, SlotsKeepClearOfTheFixedLayout) {
	EXPECT_EQ(FarmData::slot_pos("mill", 2), Rect2(14.7f, -15.3f, 6.6f, 7.6f));
	EXPECT_EQ(FarmData::slot_x("ext6", 2), 498.0f);
	EXPECT_EQ(FarmData::slot_x("nowhere", 3), 6.0f);
	// clang-format off
	struct { const char *region; int slot; bool blocked; } cases[] = {
		{ "eggs", 0, true  }, // corn field, workers' homes
		{ "eggs", 1, true  }, // its price tile would stand at the farmhouse
		{ "eggs", 3, true  }, // the farmhouse
		{ "mill", 0, false },
		{ "mill", 2, true  },
		{ "ext1", 0, false },
		{ "ext6", 3, false },
	};
	// clang-format on
	for (const auto &c : cases)
		EXPECT_EQ(FarmData::slot_blocked(c.region, c.slot), c.blocked) << c.region << " " << c.slot;
}

TEST_F(Extras, ProducerAndField) {
	const int64_t own = FarmData::catalog().size();
	const Array coop = FarmData::build_extra(record_of("coop", "ext1", 2.0, 3.0)); // numbers as JSON gives them
	ASSERT_EQ(coop.size(), 1);
	const Dictionary entry = coop[0];
	EXPECT_EQ(text(entry["id"]), "x_coop_3");
	EXPECT_EQ(Vector2(entry["pos"]), Vector2(378, -10.5f));
	Ints expected = costs("coop_c");
	expected[0] = 0;
	EXPECT_EQ(numbers(entry["costs"]), expected);
	EXPECT_EQ(costs("coop_c")[0], 380) << "the model keeps its price";

	const Array wheat = FarmData::build_extra(record_of("wheat", "mill", 0, 1));
	ASSERT_EQ(wheat.size(), 2);
	EXPECT_EQ(Vector2(Dictionary(wheat[0])["pallet"]), Vector2(16.6f, -20.8f));
	EXPECT_EQ(text(Dictionary(wheat[1])["id"]), "x_wheat_1_w");
	EXPECT_EQ(text(Array(Dictionary(wheat[1])["req"])[0]), "x_wheat_1");
	EXPECT_FALSE(FarmData::slot_blocked("mill", 0)) << "the player's own field must not block its slot";
	EXPECT_EQ(FarmData::catalog().size(), own + 3);
	EXPECT_EQ(FarmData::progress(dictionary_of({ { "coop_c", 2 }, { "x_coop_3", 5 } })).built, 2) << "copies build no part of the farm";
	EXPECT_FALSE(FarmData::entry_by_id("x_wheat_1_w").is_empty());
	FarmData::catalog().remove_at(own + 1); // the field: its worker moves up
	EXPECT_EQ(FarmData::entry_by_id("x_wheat_1_w"), Dictionary(wheat[1]));
	FarmData::drop_extras();
	FarmData::build_extra(record_of("wheat", "mill", 0, 2)); // at the same places
	EXPECT_TRUE(FarmData::entry_by_id("x_wheat_1_w").is_empty());
}

TEST_F(Extras, Machines) {
	const Dictionary juice = FarmData::build_extra(record_of("juice", "orchard", 1, 5))[0];
	EXPECT_EQ(text(juice["product"]), "juice");
	EXPECT_EQ(text(juice["out_kinds"]), text(Array::make("apple_juice", "orange_juice")));
	EXPECT_EQ(text(juice["feed_kinds"]), text(Array::make("apple", "orange")));
	const Dictionary mill = FarmData::build_extra(record_of("mill", "mill", 1, 6))[0];
	EXPECT_EQ(text(mill["out_kinds"]), text(Array::make("flour")));
	EXPECT_EQ(int(mill["yield"]), 1);
}

TEST_F(Extras, AnnexesCostMoreEachTime) {
	Dictionary record = record_of("homes", "eggs", 0, 7);
	EXPECT_EQ(numbers(Dictionary(FarmData::build_extra_home(record)[0])["costs"])[0], 13500);
	record["k"] = 2.0;
	EXPECT_EQ(numbers(Dictionary(FarmData::build_extra_home(record)[0])["costs"])[0], 18000);
	EXPECT_EQ(costs("worker_homes")[0], 9000);
}

TEST_F(Extras, HelperIsACopy) {
	Dictionary record;
	record["of"] = "egg_hauler";
	record["n"] = 2;
	const Dictionary helper = FarmData::build_extra_helper(record)[0];
	EXPECT_EQ(text(helper["id"]), "x_helper_2");
	EXPECT_EQ(text(helper["dst"]), "stall_egg");
	EXPECT_EQ(numbers(helper["costs"]), Ints{ 0 });
	EXPECT_EQ(costs("egg_hauler").size(), 3u);
}

// Records come from save files and from other players' farms.
TEST_F(Extras, BadRecordsAreLoggedAndSkipped) {
	Dictionary no_template;
	no_template["of"] = "a building of an older version";
	// clang-format off
	const struct { Array (*build)(const Dictionary &); Dictionary record; const char *line; } cases[] = {
		{ FarmData::build_extra,        record_of("truck", "eggs", 0, 1),      "KESTOVA unknown extra type truck: skipped\n" },
		{ FarmData::build_extra,        Dictionary(),                          "KESTOVA unknown extra type : skipped\n" },
		{ FarmData::build_extra,        record_of("coop", "eggs", 4, 1),       "KESTOVA extra coop: bad record" },
		{ FarmData::build_extra,        record_of("coop", "eggs", "0", 1),     "KESTOVA extra coop: bad record" },
		{ FarmData::build_extra,        record_of("coop", "atlantis", 0, 1),   "KESTOVA extra coop: bad record" },
		{ FarmData::build_extra,        record_of("coop", "eggs", 0, 1e300),   "KESTOVA extra coop: bad record" },
		{ FarmData::build_extra,        record_of("wheat", "mill", 0, Array()), "KESTOVA extra wheat: bad record" },
		{ FarmData::build_extra_home,   record_of("homes", "eggs", -1, 1),     "KESTOVA extra homes: bad record" },
		{ FarmData::build_extra_helper, no_template,                           "KESTOVA extra helper: template node a building of an older version missing\n" },
	};
	// clang-format on
	const auto sink = log_sink;
	log_sink = [](LogKind, const std::string &line) { said += line; };
	for (const auto &c : cases) {
		said.clear();
		EXPECT_TRUE(c.build(c.record).is_empty()) << c.line;
		EXPECT_EQ(said.substr(0, strlen(c.line)), c.line);
		EXPECT_FALSE(has_extras());
	}
	log_sink = sink;
}
