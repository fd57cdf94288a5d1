#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/world/launch.h"
#include "game/world/world_fixture.h"

#include "game/economy/farm_bank.h"
#include "game/economy/tutorial.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/management/farm_advisor.h"
#include "game/stations/producer.h"
#include "game/stations/truck_depot.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/camera3d.hpp>

namespace godot {

namespace {

struct Guide : WorldTest {
	Zone *zone(const String &group) const {
		for (int i = 0; i < world()->zones.size(); i++)
			if (Zone *one = Object::cast_to<Zone>(world()->zones[i]); one->group == group)
				return one;
		return nullptr;
	}
	void offer_only(std::initializer_list<std::pair<const char *, int>> prices) {
		Dictionary others = world()->tiles.duplicate();
		for (const auto &[id, price] : prices) {
			ASSERT_TRUE(world()->tile_of(id)) << id;
			world()->tile_of(id)->price = price;
			others.erase(id);
		}
		for (int i = 0; i < others.size(); i++)
			world()->drop_tile(others.keys()[i]);
	}
	std::string next_buy() const {
		const UnlockTile *tile = world()->next_buy_tile();
		return tile ? text(tile->d["id"]) : "";
	}
};

TEST_F(Guide, ItPointsAtWhatBringsMost) {
	play_farm({ { "coop_a", 1 }, { "stall_egg", 1 } });
	put_farmer({ 2, 0, -3 });
	Producer *coop = world()->station<Producer>("coop_a");
	Item::fill(coop->tray, "egg", 5);
	stack()->capacity = 20;
	carry("egg", 13);
	EXPECT_EQ(world()->guide_target(), coop->zone->pos);
	carry("egg", 1);
	EXPECT_EQ(world()->guide_target(), zone("stall_egg")->pos) << "seven tenths full";
	lay_cash(till("stall_corn"), 79, 10);
	EXPECT_EQ(world()->guide_target(), zone("stall_egg")->pos);
	lay_cash(till("stall_egg"), 1, 1);
	EXPECT_EQ(world()->guide_target(), till("stall_corn")->get_position());
	world()->money = 25;
	const Vector3 tile = world()->tile_of("stack")->get_position();
	EXPECT_EQ(world()->guide_target(), tile);

	wait(1);
	shot("guide");
	EXPECT_LT(ground_distance(world()->guide_arrow->get_position(), tile), 0.1f);
	const Vector3 tip = -world()->guide_mark->get_basis().get_column(2);
	EXPECT_GT(tip.dot((tile - farmer_at()).normalized()), 0.99f);
}

TEST_F(Guide, TheArrowStaysUntilHeStandsWhereSomethingHappens) {
	play_farm({ { "coop_a", 1 }, { "stall_egg", 1 } });
	Producer *coop = world()->station<Producer>("coop_a");
	Item::fill(coop->tray, "egg", coop->tray->max_items);
	const auto arrow_at = [&](const Vector3 &place) {
		put_farmer(place);
		wait(0.25);
		return world()->guide_arrow->is_visible();
	};
	const Vector3 before_tray(0, 0, coop->zone->size.y / 2);
	EXPECT_TRUE(arrow_at(coop->zone->pos + before_tray + Vector3(0, 0, 0.1f)));
	EXPECT_EQ(stack()->count(), 0);
	EXPECT_FALSE(arrow_at(coop->zone->pos + before_tray - Vector3(0, 0, 0.1f)));
	EXPECT_GT(stack()->count(), 0);

	lay_cash(till("stall_corn"), 100, 1);
	const Vector3 cash = till("stall_corn")->get_position();
	EXPECT_TRUE(arrow_at(cash + Vector3(0, 0, -1.3f)));
	EXPECT_EQ(world()->money, 0);
	put_farmer(cash + Vector3(0, 0, -1.2f));
	wait(0.25);
	EXPECT_GT(world()->money, 0);

	world()->money = 1000000;
	const UnlockTile *tile = world()->next_buy_tile();
	const Vector3 edge(tile->half(), 0, 0);
	EXPECT_TRUE(arrow_at(tile->get_position() + edge * 1.05f));
	EXPECT_FALSE(arrow_at(tile->get_position() + edge * 0.95f));
}

TEST_F(Guide, WaitingCustomersComeBeforeAPurchaseWhileNobodyElseServesThem) {
	play_farm({ { "coop_a", 1 }, { "stall_egg", 1 } }, { { "money", 1000 } });
	Producer *coop = world()->station<Producer>("coop_a");
	const Vector3 tray = coop->zone->pos, stall = zone("stall_egg")->pos, purchase = world()->next_buy_tile()->get_position();
	put_farmer(tray + Vector3(3, 0, 3));
	wait(15);
	coop->tray->drop("egg", 99);
	world()->money = 0;
	wait(0.3);
	world()->money = 1000;
	wait(0.3);
	Item::fill(coop->tray, "egg", coop->tray->max_items - 1 - coop->tray->count());
	EXPECT_EQ(world()->guide_target(), purchase);
	Item::fill(coop->tray, "egg", 1);
	EXPECT_EQ(world()->guide_target(), purchase) << "he has just set out for it";
	wait(16);
	EXPECT_EQ(world()->guide_target(), tray);

	put_farmer(tray);
	wait(0.5);
	ASSERT_LT(coop->tray->count(), coop->tray->max_items);
	EXPECT_EQ(world()->guide_target(), tray) << "until he can carry no more";
	wait(1);
	EXPECT_EQ(world()->guide_target(), stall);

	const auto sent_to = [this](bool bot) {
		launch.bot_mode = bot;
		return world()->guide_target();
	};
	EXPECT_EQ(sent_to(true), purchase);
	EXPECT_EQ(sent_to(false), stall);
	put_farmer(stall);
	wait(0.3);
	ASSERT_TRUE(stack()->has_kind("egg"));
	EXPECT_EQ(world()->guide_target(), stall) << "until he has handed over all";
	world()->apply_level(world()->entries_by_id["egg_hauler"], 1, true);
	EXPECT_EQ(world()->guide_target(), purchase) << "that is the helper's work now";
}

TEST_F(Guide, ItLeadsOnlyWhereOneCanWalk) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 } }, { { "money", 1000 } });
	offer_only({ { "svc_carpenter_1", 100 }, { "stack", 300 } });
	const Vector3 shop = world()->tile_of("svc_carpenter_1")->get_position(), stack = world()->tile_of("stack")->get_position();
	EXPECT_EQ(next_buy(), "svc_carpenter_1") << "it is offered below, and a tap travels there";
	EXPECT_EQ(world()->guide_target(), stack);
	put_farmer(shop + Vector3(3, 0, 3));
	EXPECT_EQ(world()->guide_target(), shop);
	world()->drop_tile("svc_carpenter_1");
	EXPECT_FALSE(world()->guide_target().is_finite());
	with_goals = true;
	world()->start_tutorial(); // which takes him home
	put_farmer(farmer_at() + Vector3(3, 0, 0));
	wait(0.5);
	ASSERT_EQ(text(world()->tutorial->step_id()), "pick");
	EXPECT_TRUE(world()->guide_target().is_finite());
	put_farmer(shop);
	EXPECT_FALSE(world()->guide_target().is_finite()) << "the field lies behind two fences";
	EXPECT_EQ(text(read_text(world()->advice_rows(), "text")), "BACK HOME");
}

TEST_F(Guide, WithoutMoneyTheWayFromTheServicesIsBackHome) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 } }, { { "money", 1000 } });
	world()->bank->loan = Loan{ .region = "dairy", .installment = 1000, .start = FarmBank::now() };
	Save::instance->moved = true; // or a hint would lie over the bar
	for (const char *lang : { "en", "ar" }) {
		Save::instance->set_lang(lang);
		put_farmer(on_ground(world()->player->second_home_area.get_center()));
		Button *bar = world()->hud->next_button;
		ASSERT_TRUE(wait_until([&] { return bar->get_text() == Lang::t("BACK HOME") && can_tap(bar); }, 3)) << text(bar->get_text());
		shot(std::string("back_home_") + lang);
		tap(bar);
		EXPECT_LT(ground_distance(farmer_at(), {}), 3) << lang;
		wait(2);
		EXPECT_FALSE(sees(Lang::t("BACK HOME")));
		EXPECT_GE(world()->money, 1000) << "the bank's money isn't for the tile that lies where he arrives";
	}
}

TEST_F(Guide, TheBotFindsItsWayRoundAFence) {
	play_farm({ { "coop_a", 1 } }, { { "money", 100 } });
	offer_only({ { "stack", 100 } });
	world()->tile_of("stack")->set_position({ -7.75f, 0, -26 });
	launch.bot_mode = true;
	put_farmer({ -7.75f, 0, -22.5f }); // in the feed field, which is open only at its front
	EXPECT_TRUE(wait_until([&] { return world()->level_of("stack") == 1; }, 15)) << text(farmer_at());
}

TEST_F(Guide, OnTheScreenThePointerStandsClearOfTheFarmerAndPointsTheWay) {
	for (const Vector2i &size : { kUpright, kWide }) {
		window = size;
		Save::instance ? play_again() : play();
		offer_only({ { "coop_a", 25 } });
		world()->money = 25;
		Save::instance->moved = true; // or a hint would lie over it
		put_farmer({ 2, 0, -3 });
		carry("milk", stack()->space());
		const auto seen = [this](const Vector3 &point) { return world()->camera->unproject_position(point); };
		for (int i = 0; i < 8; i++) {
			const float angle = i * float(Math_TAU) / 8;
			const Vector3 way(std::sin(angle), 0, -std::cos(angle)), p = farmer_at();
			world()->player->model->set_rotation({ 0, yaw_along(way), 0 });
			world()->tile_of("coop_a")->set_position(p + way * 7);
			wait(0.3);
			shot((size == kWide ? "pointer_wide_" : "pointer_") + std::to_string(i));

			const Transform3D mark = world()->guide_mark->get_transform();
			const Vector2 tip = seen(mark.xform({ 0, 0, -0.7f })), tail = seen(mark.xform({ 0, 0, 0.6f }));
			EXPECT_GT((tip - tail).normalized().dot((seen(p + way) - seen(p)).normalized()), 0.97f) << i;
			const Rect2 farmer = Rect2(seen(p), Vector2()).expand(seen(p + Vector3(0, 1.9f, 0))).grow_individual(15, 0, 15, 0);
			EXPECT_FALSE(farmer.has_point(tip) || farmer.has_point(tail)) << i;
		}
	}
}

TEST_F(Guide, ItSavesForLandAndKeepsTheBanksMoneyBack) {
	play_farm({ { "coop_a", 9 }, { "coop_b", 15 }, { "coop_c", 15 }, { "stall_egg", 4 }, { "stall_egg2", 4 } }, { { "money", 1000 } });
	offer_only({ { "land_dairy", 1800 }, { "coop_a", 300 } });
	EXPECT_EQ(next_buy(), "");
	world()->money = 899;
	EXPECT_EQ(next_buy(), "coop_a") << "the land is out of sight anyway";
	world()->money = 1000;
	world()->tile_of("coop_a")->price = 250;
	EXPECT_EQ(next_buy(), "coop_a");
	world()->bank->loan = Loan{ .region = "dairy", .installment = 800, .start = FarmBank::now() };
	EXPECT_EQ(next_buy(), "");
}

TEST_F(Guide, TheSuggestionIsAnAlertsFixOrElseTheNextTile) {
	play();
	offer_only({ { "coop_a", 25 } });
	Dictionary advice = world()->advice_rows();
	EXPECT_EQ(text(advice["text"]), "COOP - EGGS   \u2066$25\u2069");
	EXPECT_TRUE(advice["saving"]);
	put_farmer(Vector3(advice["at"]) + Vector3(2, 0, 0));
	EXPECT_TRUE(world()->advice_rows().is_empty());

	const AlertFix fix = { .text = "HIRE A WATER WORKER - THE TANKS ARE DRY", .action = AlertFix::HIRE, .what = "water_workers", .price = 500, .in_short = "HIRE A WATER WORKER" };
	world()->advisor->alerts = { { "NOTHING HELPS", {} }, { "NO WATER", { fix } } };
	world()->money = 499;
	EXPECT_EQ(text(read_text(world()->advice_rows(), "text")), "");
	world()->money = 500;
	EXPECT_EQ(text(read_text(world()->advice_rows(), "text")), "HIRE A WATER WORKER   \u2066$500\u2069");
}

TEST_F(Guide, WhenNothingElseIsForSaleTheSuggestionIsWhatBringsTheNextLand) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 2 }, { "stall_egg2", 1 } });
	offer_only({});
	Dictionary advice = world()->advice_rows();
	EXPECT_EQ(text(advice["text"]), "DAIRY FARM AT LEVEL 4 - BUILD OR HIRE MORE");
	EXPECT_EQ(text(advice["market"]), "MORE") << "there is no free site";
	expect_text("30 MORE TO LEVEL 4");

	play_farm({ { "land_dairy", 1 }, { "barn_a", 2 }, { "barn_b", 1 }, { "stall_milk", 2 } }, { { "money", 1000 } });
	offer_only({ { "coop_a", 4001 } });
	EXPECT_EQ(text(world()->advice_rows()["text"]), "FLOUR MILL AT LEVEL 6 - BUILD OR HIRE MORE");
	EXPECT_EQ(text(world()->advice_rows()["market"]), "BUILD");
	world()->earn_slow = 3001 / 300.0;
	EXPECT_TRUE(world()->advice_rows()["saving"]) << "five minutes aren't long";

	play_farm({ { "land_dairy", 1 }, { "ahwa", 1 } }, { { "money", 100 } });
	world()->levels["experience"] = FarmData::xp_for_level(28);
	world()->_refresh_tiles();
	offer_only({ { "land_ext1", 100 }, { "coop_a", 101 } });
	world()->earn_slow = 1;
	ASSERT_TRUE(world()->has_free_site());
	advice = world()->advice_rows();
	EXPECT_TRUE(text(advice["text"]).starts_with("COOP - EGGS") && advice["saving"]) << text(advice["text"]);
	offer_only({ { "land_ext1", 100 } });
	advice = world()->advice_rows();
	EXPECT_TRUE(text(advice["text"]).starts_with("NEW LAND 1") && !advice["saving"]) << text(advice["text"]);
}

TEST_F(Guide, OnlyWhatHelpsNowAndCanBeDoneThereIsSuggested) {
	play_farm({ { "coop_a", 1 }, { "land_mill", 1 }, { "flour_mill", 2 }, { "mill_feeder", 1 } }, { { "money", 1000 } });
	offer_only({ { "flour_mill", 10 }, { "mill_feeder", 900 } });
	ASSERT_TRUE(world()->tile_of("flour_mill")->title.contains("HELPER IS THE LIMIT"));
	EXPECT_EQ(next_buy(), "mill_feeder");

	const Vector3 coop = world()->station<Producer>("coop_a")->get_position(), tile = world()->tile_of("flour_mill")->get_position();
	const auto suggested = [this](const AlertFix &fix) {
		world()->advisor->alerts = { { "TROUBLE", { fix } } };
		return text(read_text(world()->advice_rows(), "text")).starts_with("DO IT");
	};
	EXPECT_FALSE(suggested({ "DO IT", coop })) << "there is nothing to press";
	EXPECT_TRUE(suggested({ "DO IT", tile }));
	EXPECT_TRUE(suggested({ "DO IT", coop, AlertFix::MOVE, "coop_a" }));
	world()->money = 9;
	EXPECT_FALSE(suggested({ "DO IT", tile }));
	world()->money = 1000;
	put_farmer(tile + Vector3(2, 0, 0));
	EXPECT_FALSE(suggested({ "DO IT", tile })) << "he is there";
}

TEST_F(Guide, EverySuggestionFitsOnItsButtonWithItsPriceOnce) {
	play_farm({});
	offer_only({ { "stack", 1 } });
	put_farmer({ 0, 0, 40 });
	UnlockTile *tile = world()->tile_of("stack");
	String advice;
	const auto expect_priced = [&] {
		advice = read_text(world()->advice_rows(), "text");
		EXPECT_TRUE(advice.ends_with(vformat(String::utf8("   \u2066$%s\u2069"), Hud::money_text(tile->price))) && advice.count("$") == 1) << text(advice);
		EXPECT_LE(UI::text_width(advice, 14), 560) << text(advice);
	};
	constexpr const char *kFixes[][2] = {
		{ "UPGRADE THE EGG HELPER - THE GOODS ARE WAITING", "UPGRADE THE EGG HELPER" },
		{ "UPGRADE THE WORKERS (MORE WHEAT)", "" },
		{ "BUILD THE PHARMACY IN SERVICES ($500)", "BUILD THE PHARMACY IN SERVICES" },
		{ "BUILD THE WORKERS' HOMES BY THE FARMHOUSE (RESTED WORKERS ARE FASTER)", "BUILD THE WORKERS' HOMES BY THE FARMHOUSE" },
		{ "BUILD THE WORKERS' CANTEEN NEXT TO THE HOMES (FED WORKERS ARE FASTER)", "BUILD THE WORKERS' CANTEEN NEXT TO THE HOMES" },
		{ "BUILD MORE CARPENTER SHOPS IN SERVICES SO HELP COMES FASTER", "" },
	};
	for (const char *lang : { "ar", "en" }) {
		Save::instance->set_lang(lang);
		world()->money = 0;
		world()->advisor->alerts.clear();
		for (const Entry &entry : Entry::all()) {
			const Array costs = entry.costs();
			for (int level = 0; level < costs.size(); level++) {
				tile->title = world()->tile_text(entry, level);
				tile->price = std::max<int64_t>(1, costs[level]);
				tile->set_position(on_ground(entry.pad()));
				if (!tile->title.contains("HELPER IS THE LIMIT"))
					expect_priced();
			}
		}
		world()->money = tile->price;
		for (const auto &[fix, shown] : kFixes) {
			world()->advisor->alerts = { { "TROUBLE", { { .text = fix, .at = tile->get_position(), .in_short = shown } } } };
			expect_priced();
			EXPECT_TRUE(Lang::arabic() || text(advice).starts_with(std::string(*shown ? shown : fix) + "   ")) << text(advice);
		}
	}
}

TEST_F(Guide, StaffIsHiredFromAfarForExactlyItsPrice) {
	play_farm({ { "coop_a", 1 } });
	const UnlockTile *tile = world()->tile_of("corn_feeder");
	EXPECT_EQ(text(world()->hire_tile_at(tile->get_position() + Vector3(1.4f, 0, 0))), "corn_feeder");
	EXPECT_EQ(text(world()->hire_tile_at(tile->get_position() + Vector3(1.6f, 0, 0))), "");
	EXPECT_EQ(text(world()->hire_tile_at(world()->tile_of("stack")->get_position())), "");
	world()->money = tile->price - 1;
	EXPECT_EQ(text(world()->buy_tile("corn_feeder")), "NOT ENOUGH MONEY");
	world()->money++;
	EXPECT_EQ(text(world()->buy_tile("corn_feeder")), "");
	EXPECT_EQ(text(world()->buy_tile("land_mill")), "NOT AVAILABLE");
	EXPECT_EQ(text(world()->hire_guard()), "NOT AVAILABLE");
	EXPECT_EQ(world()->money, 0);
	EXPECT_EQ(world()->level_of("corn_feeder"), 1);
}

// --- What the farmer does by standing still

using HandOffs = Guide;

TEST_F(HandOffs, FifteenGoodsASecondChangeHandsAsFarAsThereIsRoom) {
	play_farm({ { "coop_a", 1 }, { "stall_egg", 1 } });
	Producer *coop = world()->station<Producer>("coop_a");
	stack()->capacity = 20;
	Item::fill(coop->tray, "egg", 30);
	put_farmer(coop->zone->pos);
	wait(1);
	EXPECT_EQ(stack()->count(), 15);
	wait(1);
	EXPECT_EQ(stack()->count(), 20);

	put_farmer(zone("stall_corn")->pos);
	wait(0.5);
	EXPECT_EQ(stack()->count(), 20) << "it sells no eggs";
	world()->station<SellCounter>("stall_egg")->set_process_mode(Node::PROCESS_MODE_DISABLED);
	Item::fill(zone("stall_egg")->pile, "egg", 90);
	put_farmer(zone("stall_egg")->pos);
	wait(1);
	EXPECT_EQ(stack()->count(), 14);
}

TEST_F(HandOffs, TheNextTileInAPlaceWaitsUntilTheFarmerHasSteppedOff) {
	play_farm({}, { { "money", 1000 } });
	const Vector3 place = world()->tile_of("stack")->get_position();
	put_farmer(place + Vector3(1.25f, 0, 1.25f));
	wait(5);
	EXPECT_EQ(world()->level_of("stack"), 1);
	EXPECT_EQ(world()->money, 975);
	put_farmer(place + Vector3(1.35f, 0, 0));
	frame();
	put_farmer(place);
	wait(2);
	EXPECT_EQ(world()->level_of("stack"), 2);
}

TEST_F(HandOffs, ATileThatComesUnderTheFarmerWaitsUnlessHeWasToldItsPrice) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 } }, { { "money", 1000 } });
	const UnlockTile *shoes = world()->tile_of("shoes");
	const auto costs = [&](const std::function<void()> &arrive) {
		arrive();
		const int64_t before = world()->money;
		wait(0.6); // not until it is paid
		const int64_t cost = before - world()->money;
		put_farmer({ 0, 0, -13 });
		frame();
		return cost;
	};
	EXPECT_EQ(costs([&] { world()->travel("eggs"); }), 0) << "the tile lies where he arrives";
	EXPECT_EQ(costs([&] { world()->teleport(shoes->get_position() + Vector3(1, 0, 1), "A FRIEND"); }), 0);
	EXPECT_EQ(costs([&] {
		put_farmer(shoes->get_position());
		world()->drop_tile("shoes");
		world()->_refresh_tiles();
	}), 0);
	EXPECT_EQ(costs([&] {
		put_farmer(world()->tile_of("shoes")->get_position());
		play_again();
	}), 0);
	EXPECT_EQ(costs([&] { world()->teleport(world()->tile_of("shoes")->get_position(), "FAST SHOES"); }), 0);
	const auto go_and_buy = [&] { world()->go_and_buy(world()->tile_of("shoes")->get_position(), "FAST SHOES   $450"); };
	EXPECT_GT(costs(go_and_buy), 0);
	world()->money = world()->tile_of("shoes")->remaining() - 1;
	EXPECT_EQ(costs(go_and_buy), 0) << "he has spent it since, and would get nothing for the rest";
}

// --- What the camera sees

using View = WorldTest;

TEST_F(View, ItHoldsAllThatIsOnTheScreenAndLittleMore) {
	for (const Vector2i &size : { kUpright, kWide }) {
		window = size;
		Save::instance ? play_again() : play();
		wait(1);
		const Rect2 screen = root->get_visible_rect();
		for (float x = -60; x <= 60; x += 2)
			for (float z = -40; z <= 8; z += 2)
				if (const Vector3 p(x, 0, z); screen.has_point(world()->camera->unproject_position(p))) {
					EXPECT_TRUE(World::in_view(p, 0)) << text(p);
				}
		EXPECT_FALSE(World::in_view({ 40, 0, 0 }, 0));
		EXPECT_FALSE(World::in_view({ 0, 0, 20 }, 0));
	}
}

TEST_F(View, WhatIsOutOfItWorksFourTimesASecondAndLosesNoTime) {
	play();
	Node3D *far = add(memnew(Node3D));
	far->set_position({ 200, 0, 0 });
	double worked_s = 0;
	for (int frames_a_second : { 60, 45, 30, 25 }) {
		int turns = 0;
		for (int i = 0; i < 10 * frames_a_second; i++) {
			const float dt = World::view_dt(far, 1.0f / frames_a_second, 8, 0.25f);
			worked_s += dt;
			turns += dt > 0;
		}
		EXPECT_NEAR(turns, 40, 1) << frames_a_second;
	}
	far->set_position(farmer_at());
	EXPECT_NEAR(worked_s + World::view_dt(far, 0.02f, 8, 0.25f), 40.02, 1e-3);
	EXPECT_FLOAT_EQ(World::view_dt(far, 0.02f, 8, 0.25f), 0.02f);
}

} // namespace

} // namespace godot
