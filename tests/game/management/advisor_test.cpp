#include "game/management/advisor_fixture.h"

#include "game/economy/farm_bank.h"
#include "game/economy/trader_market.h"

namespace godot {

namespace {

#define MILL "land_mill flour_mill "
#define BAKERY MILL "coop_a land_food bread_factory "
#define HOMES "coop_a land_mill worker_homes "

struct Advisor : AdvisorTest {
	void queue_at(const String &stall) {
		ASSERT_TRUE(wait_until([&] { return world()->station<SellCounter>(stall)->waiting() >= 3; }, 120));
	}
	void hire_helpers(const String &post, int n) const {
		for (int i = 0; i < n; i++)
			world()->add_helper(post);
	}
	void dry_up(std::initializer_list<const char *> places, double for_s) {
		let_water_run();
		wait(3);
		for (const char *id : places)
			drain(id);
		wait(for_s);
	}
	void keep_short(const std::function<void()> &each_frame, double seconds) {
		std::ignore = wait_until([&] { return each_frame(), false; }, seconds);
	}
	std::string first_fix_of(const String &key) const { return alert(key) ? fixes_of(key).at(0) : "no alert"; }
	std::string last_fix_of(const String &key) const { return alert(key) ? fixes_of(key).back() : "no alert"; }
	void rewrite() const { // as after a purchase
		world()->purchases++;
		scan();
	}
};

struct Case {
	const char *name, *farm;
	int64_t money;
	std::function<void(Advisor &)> make;
	const char *key, *title;
	Advisor::Texts fixes;
	const char *why = "";
	const char *pad = nullptr; // whose price tile the last fix leads to
};

void nothing(Advisor &) {}
void wheat_waits(Advisor &t) { t.lay_out("wheat", 6); }

const Case kCases[] = {
	// Machines and stalls
	{ "NobodyCarries", MILL, 0, wheat_waits,
		"m:flour_mill", "FLOUR MILL IS SHORT OF WHEAT", { "HIRE THE MILL HELPER" }, "wheat", "mill_feeder" },
	{ "OneCarrierIsTooFew", MILL "mill_feeder", 0, wheat_waits,
		"m:flour_mill", "FLOUR MILL IS SHORT OF WHEAT", { "HIRE ONE MORE MILL HELPER - THE ROAD IS LONG", "UPGRADE THE MILL HELPER - THE GOODS ARE WAITING" }, "wheat", "mill_feeder" },
	{ "CarriersEnough", MILL "mill_feeder@3", 0, [](Advisor &t) { t.hire_helpers("mill_feeder", 4), wheat_waits(t); },
		"m:flour_mill", "FLOUR MILL IS SHORT OF WHEAT", { "WHEAT READY - THE HELPERS ARE ON IT" }, "wheat" },
	{ "TooLittleToCarry", MILL "mill_feeder", 0, [](Advisor &t) { t.lay_out("wheat", 5); },
		"m:flour_mill", "FLOUR MILL IS SHORT OF WHEAT", { "BUY 20 WHEAT AT THE MARKET NOW", "MORE WHEAT ON THE WAY - NOTHING TO BUILD" }, "wheat" },
	{ "TheMakerIsShortItself", BAKERY, 0, nothing,
		"m:bread_factory", "BAKERY IS SHORT OF FLOUR", { "BUY 20 FLOUR AT THE MARKET NOW", "HIRE THE MILL HELPER", "MORE WHEAT ON THE WAY - NOTHING TO BUILD" }, "flour wheat" },
	{ "TheMakersAnimalsAreHungry", BAKERY, 0, [](Advisor &t) { Item::fill(t.machine("bread_factory")->input, "flour", 2), t.starve("coop_a"); },
		"m:bread_factory", "BAKERY IS SHORT OF EGGS", { "BUY 20 EGGS AT THE MARKET NOW", "HIRE THE FEED HELPER", "MORE EGGS ON THE WAY - NOTHING TO BUILD" }, "egg" },
	{ "TheAnimalsAreHungryButTheirGoodWaits", BAKERY, 0, [](Advisor &t) { Item::fill(t.machine("bread_factory")->input, "flour", 2), t.starve("coop_a"), t.lay_out("egg", 6); },
		"m:bread_factory", "BAKERY IS SHORT OF EGGS", { "EGGS READY - BRING SOME TO THE BAKERY" }, "egg" },
	{ "NobodyMakesIt", BAKERY "mayo_factory", 0, [](Advisor &t) { Item::fill(t.machine("mayo_factory")->input, "egg", 2); },
		"m:mayo_factory", "MAYO IS SHORT OF OIL", { "OPENS WITH OIL PRESS" }, "oil" },
	{ "NobodyCarriesYet", "coop_a stall_egg", 0, [](Advisor &t) { t.queue_at("stall_egg"), t.lay_out("egg", 6); },
		"s:stall_egg", "CUSTOMERS WAITING: NO EGGS ON THE STALL", { "EGGS READY - BRING SOME TO THE EGG STALL" }, "egg" },
	{ "ABeltCarries", "land_court fish_rest", 0, [](Advisor &t) { t.queue_at("fish_rest_counter"), t.lay_out("grilled_fish", 6); for (const char *good : { "fish", "lettuce" }) Item::fill(t.machine("fish_rest")->input, good, 1); },
		"s:fish_rest_counter", "CUSTOMERS WAITING: NO GRILLED FISH ON THE STALL", { "GRILLED FISH READY - THE HELPERS ARE ON IT" }, "grilled_fish" },
	{ "NobodyCarriesToTheSecondStall", "coop_a coop_b stall_egg stall_egg2", 0, [](Advisor &t) { t.queue_at("stall_egg2"), t.lay_out("egg", 6); },
		"s:stall_egg2", "CUSTOMERS WAITING: NO EGGS ON THE STALL", { "HIRE THE EGG HELPER" }, "egg", "egg_hauler" },
	{ "AnEmptyStall", BAKERY "stall_bread mill_feeder@3 bread_hauler", 0, [](Advisor &t) { t.queue_at("stall_bread"); },
		"s:stall_bread", "CUSTOMERS WAITING: NO BREAD ON THE STALL", { "BUY 13 BREAD AT THE MARKET NOW", "MORE WHEAT ON THE WAY - NOTHING TO BUILD" }, "bread flour wheat" },
	{ "NoJuiceOfAnyFruit", "land_orchard apple_orchard orange_orchard juice_plant juice_feeder@3 stall_juice juice_hauler", 0, [](Advisor &t) { t.queue_at("stall_juice"); },
		"s:stall_juice", "CUSTOMERS WAITING: NO APPLE JUICE ON THE STALL", { "BUY 4 APPLE JUICE AT THE MARKET NOW", "MORE APPLES ON THE WAY - NOTHING TO BUILD" }, "apple_juice apple" },
	{ "NoCoffee", HOMES "land_coffee coffee_grinder ahwa", 0, nothing,
		"coffee", "THE AHWA IS OUT OF COFFEE - ONLY TEA, SLOWER BREAKS", { "BUY 4 GROUND COFFEE AT THE MARKET NOW", "HIRE THE AHWA HELPER", "BUILD ANOTHER COFFEE FARM" }, "coffee bean" },
	// Feed
	{ "NoFeedHelper", "coop_a coop_b", 0, [](Advisor &t) { t.starve("coop_a"), t.starve("coop_b"); },
		"h:corn:0", "COOP: THE ANIMALS ARE HUNGRY", { "BUY 20 CHICKEN FEED AT THE MARKET NOW", "HIRE THE FEED HELPER" }, "", "corn_feeder" },
	{ "TheFeedWaits", "coop_a corn_feeder", 0, [](Advisor &t) { t.starve("coop_a"), t.lay_out("corn", 6); },
		"h:corn:0", "COOP: THE ANIMALS ARE HUNGRY", { "HIRE ONE MORE FEED HELPER - THE ROAD IS LONG", "UPGRADE THE FEED HELPER - THE FEED IS WAITING" }, "", "corn_feeder" },
	{ "ThreeTroughsTakeSevenHelpers", "coop_a coop_b coop_c corn_feeder@4", 0, [](Advisor &t) { t.hire_helpers("corn_feeder", 6), t.starve("coop_a"), t.lay_out("corn", 6); },
		"h:corn:0", "COOP: THE ANIMALS ARE HUNGRY", { "HIRE ONE MORE FEED HELPER - THE ROAD IS LONG" } },
	{ "OneTroughTakesFour", "coop_a corn_feeder@4 land_poultry hen_house_a hen_house_b", 0, [](Advisor &t) { t.hire_helpers("corn_feeder", 4), t.starve("coop_a"), t.lay_out("corn", 6); },
		"h:corn:0", "COOP: THE ANIMALS ARE HUNGRY", { "THE FEED IS THERE, THE HELPERS CAN'T KEEP UP" } },
	{ "NoMoneyForBoughtFeed", "land_ranch calf_pen_a", 0, [](Advisor &t) { t.starve("calf_pen_a"); },
		"h:hay:1", "CALF PEN: THE ANIMALS ARE HUNGRY", { "THE FEED SUPPLIER NEEDS MONEY - SELL GOODS FIRST" } },
	// Repairs and medicine
	{ "NoCarpenter", "coop_a", 0, [](Advisor &t) { t.break_down(t.house("coop_a"), "carpenter"); },
		"b", "A BUILDING IS BROKEN - IT STOPPED WORKING", { "BUILD MORE CARPENTER SHOPS IN SERVICES SO HELP COMES FASTER" }, "", "svc_carpenter_1" },
	{ "NoPlumber", HOMES, 0, [](Advisor &t) { t.break_down(t.world()->station<Node3D>("worker_homes"), "plumber"); },
		"b", "A PIPE IS LEAKING - WORKERS REST WORSE", { "BUILD A PLUMBER IN SERVICES SO HELP COMES FASTER" } },
	{ "ThePlumberIsBusy", HOMES "land_coffee ahwa svc_plumber_1", 0, [](Advisor &t) { for (const char *id : { "ahwa", "worker_homes" }) t.break_down(t.world()->station<Node3D>(id), "plumber"); },
		"b", "ALL THE REPAIRMEN ARE BUSY - A JOB IS WAITING", { "THE NEXT FREE REPAIRMAN WILL COME" } },
	{ "SickAnimals", "coop_a coop_b svc_pharmacy_1", 5000, [](Advisor &t) { t.break_down(t.house("coop_a"), "vet"), t.break_down(t.house("coop_b"), "vet"), t.services()->buy_medicine(t.house("coop_a")); },
		"v", "SICK ANIMALS (1) - THEY DIE WITHOUT MEDICINE", { "BUY THE MEDICINE NOW" } },
	{ "NoPharmacy", "coop_a coop_b", 1500, nothing,
		"tip", "ANIMALS CAN GET SICK - THERE IS NO PHARMACY YET", { "BUILD THE PHARMACY IN SERVICES ($500)" }, "", "svc_pharmacy_1" },
	// The staff, guards and water
	{ "NoHomes", "land_mill", 6300, nothing,
		"homes", "WORKERS ARE TIRED - THEY HAVE NOWHERE TO SLEEP", { "BUILD THE WORKERS' HOMES BY THE FARMHOUSE (RESTED WORKERS ARE FASTER)" }, "", "worker_homes" },
	{ "NoCanteen", HOMES, 9800, nothing,
		"canteen", "THE WORKERS HAVE NOWHERE TO EAT LUNCH TOGETHER", { "BUILD THE WORKERS' CANTEEN NEXT TO THE HOMES (FED WORKERS ARE FASTER)" }, "", "canteen" },
	{ "TooFewBeds", HOMES, 0, [](Advisor &t) { t.world()->schedule->night_peak = 500; },
		"beds", "NOT ENOUGH BEDS - THE WORKERS SLEEP BADLY", { "UPGRADE THE WORKERS' HOMES (MORE BEDS)" }, "", "worker_homes" },
	{ "TheCanteenCanNotGrow", HOMES "canteen@20", 0, [](Advisor &t) { t.world()->schedule->lunch_peak = 500, t.world()->check_annexes(); },
		"seats", "THE CANTEEN IS FULL - WORKERS EAT STANDING", { "BUILD ANOTHER CANTEEN BEHIND THE FARM" } },
	{ "NoSecurityOffice", HOMES "land_food", 2100, nothing,
		"guards", "NO GUARDS - THIEVES GET IN", { "BUILD THE SECURITY OFFICE IN SERVICES" }, "", "security" },
	{ "TooFewGuards", HOMES "land_food security guards", 0, nothing,
		"guards", "NOT ENOUGH GUARDS 1/4 - THIEVES GET IN", { "HIRE 3 MORE GUARDS AT THE SECURITY OFFICE" }, "", "guards" },
	{ "LowTanks", HOMES "coop_b", 0, [](Advisor &t) { t.dry_up({ "coop_a", "coop_b" }, 3); },
		"water", "WATER SHORTAGE", { "HIRE A WATER WORKER" } },
	{ "UnhappyCustomers", "", 0, [](Advisor &t) { for (int i = 0; i < 20; i++) t.world()->note_mood(0.699f, "stall"); },
		"mood", "CUSTOMERS ARE UNHAPPY (69%)", { "THEY WAIT TOO LONG: KEEP THE STALLS FULL AND HIRE MORE SELLERS" } },
};

void PrintTo(const Case &made, std::ostream *out) { *out << made.name; }

struct Shortage : Advisor, testing::WithParamInterface<Case> {};

} // namespace

TEST_P(Shortage, IsReportedWithItsCauseAndItsFixes) {
	const Case &made = GetParam();
	farm_of(made.farm, made.money);
	made.make(*this);
	scan(30);
	const Alert *told = alert(made.key);
	ASSERT_TRUE(told);
	EXPECT_EQ(text(told->title), made.title);
	EXPECT_EQ(fixes_of(made.key), made.fixes);
	for (const AlertFix &fix : told->fixes)
		if (const String shown = fix.in_short.is_empty() ? fix.text : fix.in_short; fix.at.is_finite() || fix.price > 0) {
			EXPECT_FALSE(shown.contains(" - ") || shown.contains("$")) << text(shown) << " stands beside its price";
		}
	PackedStringArray why;
	for (const String &good : told->why)
		why.append(good);
	EXPECT_EQ(text(String(" ").join(why)), made.why);
	if (made.pad) {
		ASSERT_TRUE(world()->tile_of(made.pad));
		EXPECT_EQ(told->fixes.back().at, world()->tile_of(made.pad)->get_position());
	}
}

INSTANTIATE_TEST_SUITE_P(Advisor, Shortage, testing::ValuesIn(kCases), [](const auto &made) { return made.param.name; });

TEST_F(Advisor, ReportsNothingThatIsNotAProblemYet) {
	farm_of(BAKERY "coop_b corn_seller security", 1499);
	queue_at("stall_corn");
	lay_out("flour", 2);
	lay_out("bread", 2);
	house("coop_a")->hunger = 12;
	house("coop_b")->hunger = 40; // as when it broke; it has been fed since
	break_down(house("coop_b"), "carpenter");
	scan(30);
	for (const char *key : { "m", "h", "s:stall_corn", "tip", "homes", "guards", "mood" })
		EXPECT_FALSE(alert(key)) << key;
}

TEST_F(Advisor, AnAlertComesWhenItsProblemHasLastedAndGoesTwentySecondsAfterIt) {
	farm_of(MILL);
	PileCore *input = machine("flour_mill")->input;
	const auto scan_supplied = [&](int times) {
		Item::fill(input, "wheat", 1);
		scan(times);
		input->drop("wheat", 1);
	};
	scan(20);
	scan_supplied(1);
	scan(29);
	EXPECT_FALSE(alert("m")) << "the count begins anew";
	scan();
	EXPECT_TRUE(alert("m"));
	EXPECT_EQ(world()->hud->alert_count, int(advisor()->alerts.size()));

	scan_supplied(9);
	scan();
	scan_supplied(9);
	EXPECT_TRUE(alert("m"));
	scan_supplied(1);
	EXPECT_FALSE(alert("m"));
}

TEST_F(Advisor, AlertsAreRewrittenEveryTenSecondsAndAfterAPurchase) {
	farm_of(MILL, 2000);
	scan(30);
	lay_out("wheat", 6);
	wait(8);
	EXPECT_EQ(fixes_of("m").size(), 3u);
	wait(5);
	EXPECT_EQ(fixes_of("m"), Texts{ "HIRE THE MILL HELPER" });
	ASSERT_EQ(text(world()->buy_tile("mill_feeder")), "");
	PileCore *input = machine("flour_mill")->input;
	Item::fill(input, "wheat", 1);
	scan();
	EXPECT_EQ(fixes_of("m"), Texts{}) << "the helper may have been all that it lacked";
	input->drop("wheat", 1);
	scan();
	EXPECT_EQ(first_fix_of("m"), "HIRE ONE MORE MILL HELPER - THE ROAD IS LONG");
}

TEST_F(Advisor, ItAsksToBuildWhenNothingIsMadeOrMoreIsSoldForFiveMinutes) {
	farm_of(MILL "mill_feeder");
	scan(30);
	wait(75);
	EXPECT_EQ(last_fix_of("m"), "UPGRADE THE WORKERS (MORE WHEAT)");
	raise("wheat_workers", int(Array(entry("wheat_workers")["costs"]).size()));
	rewrite();
	ASSERT_EQ(last_fix_of("m"), "BUILD ANOTHER WHEAT FIELD");
	EXPECT_EQ(alert("m")->fixes.back().action, AlertFix::EXTRA);

	farm_of(MILL "mill_feeder coop_a@3 coop_b@2 land_food bread_factory");
	const auto sell_more = [&] {
		Item::fill(machine("bread_factory")->input, "flour", 1);
		World::count_flow("made:egg", 1);
		World::count_flow("sold:egg", 2);
		for (const char *id : { "coop_a", "coop_b" })
			house(id)->tray->drop("egg", 99);
	};
	keep_short(sell_more, 1);
	scan(30);
	keep_short(sell_more, 290);
	EXPECT_EQ(last_fix_of("m:bread_factory"), "MORE EGGS ON THE WAY - NOTHING TO BUILD");
	keep_short(sell_more, 30);
	ASSERT_EQ(last_fix_of("m:bread_factory"), "UPGRADE THE COOP (MORE EGGS)");
	EXPECT_EQ(alert("m:bread_factory")->fixes.back().at, world()->tile_of("coop_b")->get_position()) << "the smaller one";
}

TEST_F(Advisor, ASecondMachineIsOnlyAdvisedWhenTheFirstCantKeepUp) {
	farm_of(BAKERY "mill_feeder@3");
	raise("flour_mill", int(Array(entry("flour_mill")["costs"]).size()));
	Machine *mill = machine("flour_mill");
	int wheat = 999;
	const auto sell_more = [&] {
		Item::fill(machine("bread_factory")->input, "egg", 2);
		World::count_flow("made:flour", 1);
		World::count_flow("sold:flour", 50);
		mill->output->drop("flour", 99);
		Item::fill(mill->input, "wheat", std::min(wheat, read_int(mill->in_zone->accepts, "wheat")), 999);
	};
	keep_short(sell_more, 1);
	scan(30);
	keep_short(sell_more, 320);
	EXPECT_EQ(last_fix_of("m:bread_factory"), "BUILD ANOTHER FLOUR MILL");
	wheat = 4;
	mill->input->drop("wheat", 999);
	keep_short(sell_more, 12);
	EXPECT_EQ(last_fix_of("m:bread_factory"), "MAKE MORE FLOUR");
}

TEST_F(Advisor, WhenMoreHelpersDoNotHelpItAsksForAShorterRoadOrMoreGoods) {
	farm_of("coop_a land_mill field_wheat flour_mill mill_feeder wheat_workers stall_wheat land_coffee land_ext1 bean_farm_a coffee_grinder grinder_feeder");
	machine("coffee_grinder")->set_position(house("bean_farm_a")->get_position() + Vector3(61, 0, 0));
	world()->station<Node3D>("stall_wheat")->set_position(Vector3(100, 0, 4.6f)); // far off too, but it makes no wheat
	for (const char *id : { "flour_mill", "coffee_grinder" })
		machine(id)->in_zone->active = false;
	scan(30);
	wait(20);
	hire_helpers("mill_feeder", 1);
	hire_helpers("grinder_feeder", 1);
	wait(175);
	EXPECT_EQ(first_fix_of("m:coffee_grinder"), "HIRE ONE MORE GRINDER HELPER - THE ROAD IS LONG");
	wait(30);
	EXPECT_EQ(fixes_of("m:coffee_grinder"), Texts{ "MORE HELPERS DID NOT HELP - THE ROAD IS LONG: MOVE COFFEE FARM CLOSER" });
	EXPECT_EQ(text(alert("m:coffee_grinder")->fixes.at(0).in_short), "MOVE COFFEE FARM CLOSER");
	EXPECT_EQ(last_fix_of("m:flour_mill"), "UPGRADE THE WORKERS (MORE WHEAT)");
	EXPECT_LE(fixes_of("m:flour_mill").size(), 2u) << "said once, perhaps after a pack from the market";
	keep_short([this] {
		World::count_flow("made:wheat", 1);
		for (int i = 0; i < world()->zones.size(); i++)
			if (const Zone *zone = Object::cast_to<Zone>(world()->zones[i]); zone->makes == "wheat")
				zone->pile->drop("wheat", 999);
	}, 70);
	EXPECT_EQ(last_fix_of("m:flour_mill"), "UPGRADE THE WORKERS (MORE WHEAT)") << "and not that there is nothing to build";

	advisor()->set_process_mode(Node::PROCESS_MODE_DISABLED);
	wait(61);
	rewrite();
	EXPECT_EQ(first_fix_of("m:coffee_grinder"), "HIRE ONE MORE GRINDER HELPER - THE ROAD IS LONG") << "the watch has lapsed";
}

TEST_F(Advisor, TheRoadIsMeasuredToTheStallThatIsEmpty) {
	farm_of("coop_a coop_b stall_egg stall_egg2 egg_hauler land_dairy land_ext1");
	queue_at("stall_egg2");
	world()->station<Node3D>("stall_egg")->set_position(Vector3(200, 0, 4.6f)); // which has the same helpers
	const auto no_eggs = [this] {
		for (const char *coop : { "coop_a", "coop_b" })
			house(coop)->tray->drop("egg", 99);
	};
	scan(30);
	keep_short(no_eggs, 20);
	hire_helpers("egg_hauler", 1);
	keep_short(no_eggs, 205);
	EXPECT_EQ(last_fix_of("s:stall_egg2"), "UPGRADE THE COOP (MORE EGGS)") << "and not to move it closer to the other";
}

TEST_F(Advisor, ForFrozenLandTheOnlyAdviceIsToPayTheBank) {
	farm_of(BAKERY "mill_feeder land_dairy barn_a barn_b");
	starve("barn_a");
	break_down(house("barn_b"), "carpenter");
	scan(30);
	EXPECT_TRUE(alert("h:hay:0") && alert("b") && alert("m:flour_mill"));

	const auto freeze = [this](const char *region) {
		world()->bank->set_frozen(false);
		world()->bank->loan = Loan{ .region = region, .installment = 500, .start = FarmBank::now(), .missed_n = 1, .missed_at = FarmBank::now() };
		world()->bank->set_frozen(true);
		rewrite();
		scan(10);
		EXPECT_EQ(fixes_of("bank"), Texts{ "PAY THE BANK" });
	};
	freeze("dairy");
	EXPECT_FALSE(alert("h:hay:0") || alert("b"));
	EXPECT_TRUE(alert("m:flour_mill"));
	freeze("mill");
	EXPECT_FALSE(alert("m:flour_mill"));
	EXPECT_EQ(last_fix_of("m:bread_factory"), "PAY THE BANK: FLOUR MILL IS FROZEN");
	for (const HelperOffer &offer : world()->market->helper_offers())
		EXPECT_NE(text(offer.id), "mill_feeder");

	world()->money = 500;
	EXPECT_TRUE(world()->bank->pay_overdue());
	scan();
	EXPECT_FALSE(alert("bank"));
}

TEST_F(Advisor, WhatIsPaidForIsNotAskedForAgain) {
	farm_of("coop_a coop_b", 1600);
	break_down(house("coop_a"), "vet");
	scan(30);
	EXPECT_TRUE(alert("tip"));
	EXPECT_EQ(text(world()->buy_tile("svc_pharmacy_1")), "");
	scan();
	EXPECT_FALSE(alert("tip"));
	EXPECT_TRUE(alert("v"));
	services()->buy_medicine(house("coop_a"));
	scan();
	EXPECT_FALSE(alert("v"));
}

TEST_F(Advisor, FriendsAreToldFourGoodsThatTheFarmLacks) {
	farm_of("");
	for (const auto &[key, icon] : { std::pair("v", "medicine"), { "tip", "milk" }, { "m:a", "wheat" }, { "s:b", "wheat" }, { "h:x:1", "nothing" }, { "h:corn:0", "corn" }, { "coffee", "coffee" }, { "s:c", "egg" }, { "m:d", "oil" } })
		advisor()->alerts.push_back({ .title = "", .fixes = {}, .icon = icon, .key = key });
	EXPECT_EQ(as_json(advisor()->shared_needs()), R"(["wheat","corn","coffee","egg"])");
	for (int held = 4; held <= 5; held++) {
		while (world()->trade_count("corn") < held)
			world()->player->stack->add(Item::spawn("corn", Vector3()));
		EXPECT_EQ(as_json(advisor()->shared_needs()), held < 5 ? R"(["wheat","corn","coffee","egg"])" : R"(["wheat","coffee","egg","oil"])");
	}
}

} // namespace godot
