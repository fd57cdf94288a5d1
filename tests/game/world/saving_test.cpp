#include "game/world/rebuild_fixture.h"

#include "game/people/harvester.h"
#include "game/people/hauler.h"
#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/stations/customer.h"
#include "game/stations/item.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/trade_home.h"
#include "game/world/unlock_tile.h"
#include "game/world/zone.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace godot {

namespace {

struct Saving : RebuildTest {
	void expect_same_but_for_clocks(const Dictionary &before, const Dictionary &after) {
		const Array keys = before.keys();
		EXPECT_EQ(after.size(), before.size());
		for (int i = 0; i < keys.size(); i++) {
			if (String(keys[i]) == "saved_at")
				continue;
			EXPECT_EQ(as_json(after[keys[i]]), as_json(before[keys[i]])) << text(keys[i]);
		}
	}
};

TEST_F(Saving, ARunningFarmComesBackAsItWasAtAnyMoment) {
	with_goals = true;
	play({ "--stage=330", "--coffee", "--money=5000000" });
	frame_s = 0.05;
	for (const char *pet : { "horse", "dog" })
		ASSERT_EQ(text(world()->buy_pet(pet)), "");
	ASSERT_EQ(text(world()->upgrade_horse()), "");
	ASSERT_EQ(text(world()->buy_cart()), "");
	frame();
	const int on_the_cart_too = world()->player->stack->capacity + 15;
	carry("cake", on_the_cart_too); // no zone near takes it

	for (int moment = 0; moment < 6; moment++) {
		SCOPED_TRACE(moment);
		wait(7 + 3.3 * moment);
		world()->missions->ensure(); // one that has just been done would come back replaced
		const Dictionary before = saved_now();
		if (moment % 2) {
			restart();
			expect_same_but_for_clocks(before, saved_when_built());
		} else {
			expect_same_but_for_clocks(before, load(before.duplicate(true)));
		}
	}
	const Dictionary state = saved_now()["state"];
	EXPECT_GT(read_dictionary(state, "piles").size(), 10);
	EXPECT_GT(read_dictionary(state, "cash").size(), 3);
	EXPECT_EQ(read_array(state, "carry").size(), on_the_cart_too);
}

struct GoodsOnTheirWay : Saving {
	struct Owned {
		Dictionary goods;
		int64_t money = 0;
	};

	// All goods that aren't sold, wherever they are. The farm stands still from now on.
	Owned owned_now() {
		world()->set_process_mode(Node::PROCESS_MODE_DISABLED);
		wait(0.6); // what has been used up or sold flies off
		std::set<const Node *> sold;
		const auto sell = [&](const Array &goods) {
			for (int i = 0; i < goods.size(); i++)
				sold.insert(live_in<Node>(goods[i]));
		};
		for (const TruckDepot *truck : find_all<TruckDepot>())
			if (truck->state == TruckDepot::LEAVE)
				sell(truck->bed->items);
		for (const Customer *customer : find_all<Customer>())
			if (customer->mind->leaving)
				sell(customer->stack->items);

		Owned all;
		all.money = world()->money + world()->money_in_the_air;
		const auto add = [&](const String &kind, int n) {
			if (n > 0 && kind != "water")
				all.goods[kind] = read_int(all.goods, kind) + n;
		};
		for (const Item *good : find_all<Item>(world()->items_node))
			if (!sold.contains(good) && !Item::is_money(good->kind))
				add(good->kind, 1);
		for (const CashTile *till : find_all<CashTile>())
			all.money += till->total();
		for (const Producer *house : find_all<Producer>())
			add(house->kind, house->catch_pending);
		for (const Machine *machine : find_all<Machine>())
			add(machine->product, machine->meat_pending);
		for (const Harvester *tractor : find_all<Harvester>())
			add(tractor->crop, tractor->loaded);
		return all;
	}

	static Owned owned_by(const Dictionary &farm) {
		Owned all;
		all.money = read_int64(farm, "money");
		const Dictionary state = farm["state"];
		const Array sums = read_dictionary(state, "cash").values(), piles = read_dictionary(state, "piles").values(), carried = state["carry"];
		for (int i = 0; i < sums.size(); i++)
			all.money += int64_t(sums[i]);
		for (int i = 0; i < piles.size(); i++) {
			const Dictionary pile = piles[i];
			for (int k = 0; k < pile.size(); k++)
				all.goods[pile.keys()[k]] = read_int(all.goods, pile.keys()[k]) + int(pile.values()[k]);
		}
		for (int i = 0; i < carried.size(); i++)
			all.goods[carried[i]] = read_int(all.goods, carried[i]) + 1;
		return all;
	}

	// Closes the game. What is missing afterwards must have been paid out as money.
	void expect_all_after_a_restart(const std::vector<String> &paid_out = {}) {
		const Owned before = owned_now();
		restart({ "--play", "--calm" });
		const Owned after = owned_by(saved_when_built());
		int64_t worth = 0;
		const Array kinds = before.goods.keys();
		for (int i = 0; i < kinds.size(); i++) {
			const String kind = kinds[i];
			const int missing = read_int(before.goods, kind) - read_int(after.goods, kind);
			EXPECT_TRUE(missing == 0 || std::ranges::count(paid_out, kind)) << missing << " " << text(kind) << " of " << read_int(before.goods, kind);
			worth += missing * read_int64(FarmData::prices(), kind);
		}
		EXPECT_EQ(after.money - before.money, worth);
		EXPECT_EQ(after.goods.size() + int(paid_out.size()), before.goods.size());
	}
};

TEST_F(GoodsOnTheirWay, AreWithTheirMakersAfterARestart) {
	play_farm({ { "field_corn", 1 }, { "stall_corn", 1 }, { "coop_a", 2 }, { "coop_b", 1 }, { "stall_egg", 1 }, { "egg_hauler", 1 }, { "truck", 1 } });
	TruckDepot *truck = world()->depots.at(0);
	truck->arrive();
	ASSERT_TRUE(wait_until([&] { return truck->state == TruckDepot::WAIT; }, 5));
	Item::fill(truck->bed, "egg", 5);
	Hauler *helper = find<Hauler>();
	for (const char *kind : { "egg", "egg", "cake" })
		helper->stack->add(Item::spawn(kind, helper->get_position()));
	carry("egg", 3);
	expect_all_after_a_restart({ "cake" });
}

TEST_F(GoodsOnTheirWay, ArePaidForWhenTheBankTakesTheirMaker) {
	play_farm({ { "coop_a", 2 }, { "land_dairy", 1 }, { "barn_a", 1 }, { "stall_milk", 1 }, { "milk_hauler", 1 } }, { { "money", 100 } });
	Hauler *helper = find<Hauler>();
	for (int i = 0; i < 3; i++)
		helper->stack->add(Item::spawn("milk", helper->get_position()));
	world()->foreclose("dairy");
	wait_for_reload();
	EXPECT_EQ(world()->money, 100 + 3 * read_int64(FarmData::prices(), "milk"));
}

TEST_F(GoodsOnTheirWay, AreAllThereOnAFinishedFarm) {
	play({ "--maxfarm", "--calm" });
	frame_s = 0.1;
	wait(60);
	expect_all_after_a_restart();
}

TEST_F(Saving, ALoadBeyondTheFarmersCapacityIsKept) {
	play();
	world()->player->stack->capacity += 12; // a boost, which then ends
	carry("egg", 26);
	const Dictionary loaded = load(saved_now());
	EXPECT_EQ(world()->player->stack->capacity, 14);
	EXPECT_EQ(stack()->count_kind("egg"), 26);
	EXPECT_EQ(read_array(loaded["state"], "carry").size(), 26);
	wait(1);
	EXPECT_EQ(stack()->space(), -12) << "but takes no more";
}

TEST_F(Saving, LeavingTheTreeSavesCashThatWasNeverSavedBefore) {
	play();
	raise("truck", 1);
	CashTile *till = world()->depots.at(0)->cash_tile;
	till->add_money(9'000'000'000, till->get_global_position(), 1000);
	const String key = World::place_key(till->get_global_position());
	const Vector3 farmer = farmer_at();
	scene_root()->_show_menu();
	frame();
	frame();
	const Dictionary state = Save::instance->farm["state"];
	EXPECT_EQ(read_int64(read_dictionary(state, "cash"), key), 9'000'000'000);
	EXPECT_FLOAT_EQ(read_number(state, "px"), farmer.x);
}

TEST_F(Saving, PlacesAreKeyedInDecimetresAndAPileIsFoundOneOff) {
	EXPECT_EQ(text(World::pile_key("a", { -71.5f, 3, -22.3f })), "a@-715,-223");
	EXPECT_EQ(text(World::place_key({ -0.25f, 0, 0.25f })), "-3,3");

	play();
	const Ref<Zone> stall = world()->station<SellCounter>("stall_corn")->get_meta("zone");
	for (const auto &[off_by, found] : { std::pair(0.0f, 7), { 0.1f, 7 }, { -0.1f, 7 }, { 0.2f, 0 } }) {
		Dictionary farm = saved_now(), piles;
		piles[World::pile_key("stall_corn", Vector3(-10.2f + off_by, 0, 4.6f - off_by))] = json(R"({"corn": 7})");
		read_dictionary(farm, "state")["piles"] = piles;
		const Dictionary loaded = read_dictionary(load(farm)["state"], "piles");
		EXPECT_EQ(read_int(read_dictionary(loaded, World::pile_key(stall->group, stall->pos)), "corn"), found) << off_by;
	}
}

TEST_F(Saving, GoodsAndCashComeAlongWhereAPlaceHasChangedSince) {
	play_farm({ { "land_dairy", 1 }, { "coop_a", 1 }, { "stall_bread", 1 }, { "truck", 1 }, { "land_coffee", 1 }, { "truck_coffee", 1 }, { "land_garden", 1 } },
			{ { "state", json(R"({
				"cash": { "406,46": 11, "-264,46": 12, "3526,46": 13 },
				"piles": { "trade_box@-98,43": { "milk": 3 }, "field_corn@-90,-136": { "corn": 4 }, "field_lettuce@1920,-46": { "lettuce": 5 } }
			})") } });
	EXPECT_EQ(till("stall_bread")->total(), 11);
	EXPECT_EQ(world()->station<TruckDepot>("truck")->cash_tile->total(), 12);
	EXPECT_EQ(world()->station<TruckDepot>("truck_coffee")->cash_tile->total(), 13);
	EXPECT_EQ(world()->trade_pile->count_kind("milk"), 3);
	const auto on_pallet = [&](const char *field) { return live_in<PileCore>(read_dictionary(world()->stations, field)["pallet"])->count(); };
	EXPECT_EQ(on_pallet("field_corn"), 4);
	EXPECT_EQ(on_pallet("field_lettuce"), 5);
}

TEST_F(Saving, NothingIsWrittenByAFarmThatLoadsIsClosedOrAFriends) {
	play({ "--money=77" });
	const Dictionary friends = json(R"({"money": 5, "levels": {"coop_a": 2}, "pets": ["dog"], "state": {"carry": ["egg"]}})");
	world()->_save();

	world()->emit_signal("go_reload");
	world()->money = 1;
	world()->_save();
	TradeHome::add_money(3); // arrives while the next one loads
	ASSERT_TRUE(wait_until([] { return World::building_world != nullptr; }, 30));
	World::building_world->_save();
	ASSERT_TRUE(wait_until([] { return World::building_world->money != 0; }, 30));
	TradeHome::add_money(20); // and after it has read its balance
	wait_for_farm();
	EXPECT_EQ(world()->money, 100);

	visit_stored(friends.duplicate(true));
	ASSERT_TRUE(world()->visiting);
	EXPECT_EQ(world()->level_of("coop_a"), 2);
	EXPECT_EQ(world()->player->stack->count() + world()->pet_nodes.size(), 0);
	EXPECT_FALSE(world()->inbox || world()->shared_map);
	EXPECT_EQ(TradeHome::home_money(), 100);
	world()->_save();
	EXPECT_EQ(as_json(Save::instance->farm), as_json(friends));
	play_again();
	EXPECT_EQ(world()->money, 100);
	EXPECT_EQ(world()->level_of("coop_a"), 0);
}

TEST_F(Saving, StoredValuesAreBroughtIntoTheirRange) {
	play();
	const int capacity = world()->player->stack->capacity;
	struct Case { const char *stored, *key, *loaded; };
	constexpr Case kCases[] = {
		{ R"("horse_lv": 9)", "horse_lv", "5" },
		{ R"("cart_lv": -1)", "cart_lv", "0" },
		{ R"("outfits": ["chef", 3, "chef", "nobody"])", "outfits", R"(["farmer", "chef"])" },
		{ R"("outfit": "chef")", "outfit", R"("chef")" },
		{ R"("pets": ["cat", "cat", "dragon"])", "pets", R"(["cat"])" },
		{ R"("pets_home": ["dog"])", "pets_home", "[]" },
		{ R"("tools": {"stack": 2, "shoes": 1e9, "spade": 1})", "tools", R"({"stack": 2, "shoes": 6})" },
		{ R"("paid": {"coop_b": -5, "stack": 7, "feed": "x"})", "paid", R"({"coop_b": 0, "stack": 7})" },
		{ R"("decor": [{"type": "moat", "x": 0, "z": 0}, {"type": "bench", "x": 1e30, "z": 0}, {"type": "bench"}, 4, {"type": "bench", "x": 2, "z": 8}])", "decor", R"([{"type": "bench", "x": 2, "z": 8}])" },
		{ R"("moves": {"a": ["x"], "b": [3, "x"], "c": ["x", 1], "coop_a": ["eggs", 1e9], "coop_b": ["moon", 0]})", "moves", R"({"c": ["x", 1]})" },
		{ R"("extras": [{"type": "zeppelin", "n": 4}, {"type": "zeppelin", "n": 4}, {"type": "helper", "of": "final", "n": 5}, {"n": 6}, 7])", "extras", R"([{"type": "zeppelin", "n": 4}])" },
		{ R"("other_levels": {"coop_b": 2, "castle": 7})", "other_levels", R"({"castle": 7, "gone": 2})" },
		{ R"("lots": 2)", "lots", "2" },
	};
	std::string stored = R"({"levels": {"coop_a": 30, "gone": 2, "stack": -4})";
	for (const Case &row : kCases)
		stored += std::string(", ") + row.stored;
	const Dictionary loaded = load(json((stored + "}").c_str()));

	for (const Case &row : kCases)
		EXPECT_EQ(as_json(loaded[row.key]), as_json(JSON::parse_string(row.loaded))) << row.key;
	EXPECT_NE(log().find("KESTOVA bad move for b: dropped"), std::string::npos);
	EXPECT_EQ(world()->level_of("coop_a"), 20);
	EXPECT_EQ(world()->level_of("coop_b"), 2) << "a version that didn't know it has kept it";
	EXPECT_FALSE(world()->levels.has("gone"));
	EXPECT_EQ(world()->player->stack->capacity, capacity + 12);
	EXPECT_EQ(world()->next_extra_n(), 5);
}

TEST_F(Saving, OnlyThreeOpenMissionsAreLoaded) {
	play();
	Array missions = Array::make(4, json(R"({"type": "sell", "goal": "many", "have": 0, "reward": 1})"));
	for (int goal = 1; goal <= 5; goal++)
		missions.push_back(dictionary_of({ { "type", "happy" }, { "goal", goal }, { "have", 0 }, { "reward", 10 }, { "done", goal == 2 } }));
	const Array loaded = load(dictionary_of({ { "missions", missions } }))["missions"];
	ASSERT_EQ(loaded.size(), 3);
	EXPECT_EQ(read_int(loaded[2], "goal"), 4);
}

// Every value of a real farm, at any depth, is replaced by the same nonsense.
Variant spoiled(const Variant &value, const Variant &nonsense, int depth) {
	if (depth == 0)
		return nonsense;
	if (value.get_type() == Variant::ARRAY) {
		Array list = Array(value).duplicate();
		for (int i = 0; i < list.size(); i++)
			list[i] = spoiled(list[i], nonsense, depth - 1);
		return list;
	}
	if (value.get_type() != Variant::DICTIONARY)
		return value;
	Dictionary record = Dictionary(value).duplicate();
	const Array keys = record.keys();
	for (int i = 0; i < keys.size(); i++)
		if (depth > 1 || String(keys[i]) != "type") // so that the rest of the record is read
			record[keys[i]] = spoiled(record[keys[i]], nonsense, depth - 1);
	return record;
}

TEST_F(Saving, AFarmOfNonsenseLoadsRunsAndSaves) {
	play({ "--stage=25", "--money=900000" });
	frame_s = 0.1;
	for (const char *id : { "land_dairy", "land_mill", "truck", "bread_factory" })
		raise(id, 1);
	ASSERT_TRUE(world()->place_extra(FarmData::kinds().keys()[0]));
	world()->add_helper("corn_seller");
	ASSERT_EQ(text(world()->buy_decor("bench")), "");
	ASSERT_EQ(text(world()->buy_pet("horse")), "");
	carry("milk", 3);
	wait(40);
	const Dictionary sound = saved_now();

	const Array all_nonsense = Array::make(Variant(), "text", -7, 1e300, NAN, Array::make(Array()), json(R"({"a": null})"));
	for (int depth = 1; depth <= 4; depth++)
		for (int i = 0; i < all_nonsense.size(); i++) {
			SCOPED_TRACE(text(vformat("%s at depth %d", all_nonsense[i], depth)));
			Dictionary farm = spoiled(sound, all_nonsense[i], depth);
			if (depth == 2) // otherwise every building would be at its top level, or missing
				farm["levels"] = sound["levels"];
			load(farm);
			wait(0.5);
			EXPECT_TRUE(farmer_at().is_finite() && std::isfinite(world()->earn_rate));
			EXPECT_LT(world()->player->speed, 20);
			const std::string written = text(JSON::stringify(saved_now()));
			EXPECT_EQ(written.find("nan"), std::string::npos);
		}
}

TEST_F(Saving, AHostileFarmMakesOnlyAsMuchAsAFarmCanHold) {
	play();
	Array extras, carried;
	for (int n = 1; n <= 20000; n++) {
		extras.push_back(dictionary_of({ { "type", "homes" }, { "n", n }, { "region", "eggs" }, { "slot", 0 } }));
		carried.push_back(n % 2 ? "juice" : "bill");
	}
	// Levels whose requirements are missing: belts, staff and tractors with nothing to serve
	Dictionary levels;
	const Array catalog = FarmData::catalog();
	for (int i = 0; i < catalog.size(); i++)
		if (Array::make("belt", "harvester", "waiter", "qahwagi", "pantry", "tables").has(read_text(catalog[i], "kind")))
			levels[read_text(catalog[i], "id")] = 3;
	levels["wheat_workers"] = levels["stall_corn"] = levels["truck_loader"] = 1;
	const Dictionary piles = json(R"({"stall_corn@-102,46": {"bomb": 5, "corn": 2e9}})");
	load(dictionary_of({ { "lots", 2 }, { "extras", extras }, { "levels", levels }, { "state", dictionary_of({ { "carry", carried }, { "piles", piles }, { "px", 1e20 } }) } }));

	EXPECT_LE(world()->extras.size(), 4 * FarmData::regions().size());
	const StackCore *stack = world()->player->stack;
	EXPECT_EQ(stack->count_kind("orange_juice"), 500);
	EXPECT_LT(std::abs(farmer_at().x), 12);
	const PileCore *stock = world()->station<SellCounter>("stall_corn")->stock;
	EXPECT_EQ(stock->count_kind("bomb"), 0);
	EXPECT_NEAR(stock->count(), stock->max_items, 5);
	wait(10);
}

TEST_F(Saving, StarterFeedIsGivenOnceAndAForcedStartRestoresNoGoods) {
	play({ "--stage=6" });
	const auto trough = [&] { return world()->station<Producer>("coop_a")->trough; };
	EXPECT_GT(trough()->count(), 10);
	trough()->drop("corn", trough()->count() - 5);
	carry("milk", 2);
	play_again();
	EXPECT_NEAR(trough()->count(), 5, 1);
	play_again({ "--at=4" });
	EXPECT_FLOAT_EQ(farmer_at().x, 4);
	EXPECT_EQ(world()->player->stack->count() + trough()->count(), 0);
}

} // namespace

} // namespace godot
