// The PROBLEMS button, the fixes in its panel, and the button that suggests them.

#include "game/management/advisor_fixture.h"

#include "game/economy/trader_market.h"
#include "game/hud/lang.h"
#include "game/management/farm_security.h"
#include "game/management/water_worker.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

namespace godot {

namespace {

struct Alerts : AdvisorTest {
	Hud *hud() const { return world()->hud; }
	bool comes(const String &key, double within_s) {
		return wait_until([&] { return alert(key); }, within_s);
	}
	bool goes(const String &key, double within_s) {
		return wait_until([&] { return !alert(key); }, within_s);
	}

	void open_panel() {
		tap(hud()->alert_button);
		wait(0.6);
	}
	Button *button_of(const String &fix) const {
		for (const Label *label : find_all<Label>(hud()->panel_body))
			if (label->get_text() == fix) {
				const std::vector<Button *> buttons = find_all<Button>(label->get_parent());
				return buttons.empty() ? nullptr : buttons.front();
			}
		ADD_FAILURE() << "no row says " << text(fix);
		return nullptr;
	}
	void press(const String &fix, const char *label) {
		Button *button = button_of(fix);
		ASSERT_TRUE(button);
		EXPECT_EQ(text(button->get_text()), label);
		auto *scroller = Object::cast_to<ScrollContainer>(hud()->panel_body->get_parent());
		scroller->set_v_scroll(int(button->get_global_position().y - hud()->panel_body->get_global_position().y) - 300);
		frame();
		tap(button);
		wait(0.4); // a quicker second tap would be meant for the same thing
	}
	void follow_suggestion(const String &start) {
		hud()->set_drag_hint(false);
		ASSERT_TRUE(wait_until([&] { return can_tap(hud()->next_button) && hud()->next_button->get_text().begins_with(start); }, 4)) << text(hud()->next_button->get_text());
		tap(hud()->next_button);
	}
};

} // namespace

TEST_F(Alerts, AHaulerHiredInThePanelEndsTheShortage) {
	farm_of("land_mill field_wheat flour_mill wheat_workers", 1999);
	ASSERT_TRUE(comes("m:flour_mill", 80));
	open_panel();
	press("HIRE THE MILL HELPER", "$2000");
	expect_text("NOT ENOUGH MONEY", 8);
	EXPECT_FALSE(hud()->panel_closed());

	world()->money = 2000;
	press("HIRE THE MILL HELPER", "$2000");
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_EQ(world()->money, 0);
	EXPECT_TRUE(goes("m:flour_mill", 60));
	EXPECT_GT(machine("flour_mill")->output->count(), 0);
}

TEST_F(Alerts, AHelperHiredWhileThePanelIsOpenIsNotSoldAgain) {
	farm_of("land_mill field_wheat flour_mill wheat_workers", 1'000'000);
	ASSERT_TRUE(comes("m:flour_mill", 80));
	open_panel();
	Button *hire = button_of("HIRE THE MILL HELPER");
	ASSERT_TRUE(hire);
	ASSERT_EQ(text(world()->buy_tile("mill_feeder")), ""); // the farmer stands there
	const int64_t money = world()->money;
	tap(hire);
	EXPECT_EQ(world()->money, money);
	EXPECT_EQ(world()->level_of("mill_feeder"), 1);
	EXPECT_TRUE(hud()->panel_closed());
}

TEST_F(Alerts, AWaterWorkerHiredInThePanelEndsTheDrought) {
	farm_of("coop_a coop_b land_mill worker_homes water_workers", 600);
	let_water_run();
	wait(3);
	world()->water->workers.first()->set_process_mode(Node::PROCESS_MODE_DISABLED); // has too much to do
	drain("coop_a");
	drain("coop_b");
	ASSERT_TRUE(comes("dry", 40));
	EXPECT_EQ(text(alert("dry")->title), "COOP +1 STOPPED - NO WATER");
	open_panel();
	press("GO TO COOP", "GO");
	wait(1);
	EXPECT_LT(ground_distance(farmer_at(), world()->water->tank_of(house("coop_a"))->at), 1);

	open_panel();
	press("HIRE A WATER WORKER", "$600");
	EXPECT_EQ(world()->water->worker_count(), 2);
	EXPECT_TRUE(goes("dry", 150));
	EXPECT_FALSE(FarmWater::is_dry(house("coop_a")) || FarmWater::is_dry(house("coop_b")));
}

TEST_F(Alerts, AllMissingGuardsAreHiredAtOnce) {
	farm_of("coop_a land_mill worker_homes land_food security guards");
	scan(30);
	const int64_t price = world()->security->price_of_missing();
	world()->money = price - 1;
	open_panel();
	press("HIRE 3 MORE GUARDS AT THE SECURITY OFFICE", "$7800");
	expect_text("NOT ENOUGH MONEY", 8);
	hud()->close_panel();
	world()->money = price;
	follow_suggestion("HIRE 3 MORE GUARDS AT THE SECURITY OFFICE   ");
	EXPECT_EQ(world()->security->guards_hired, 4);
	EXPECT_EQ(world()->money, 0);
	EXPECT_TRUE(goes("guards", 30));
}

TEST_F(Alerts, GoLeadsToATileAndBuysNothing) {
	farm_of("coop_a land_mill worker_homes", 15'000);
	scan(30);
	open_panel();
	press("BUILD THE WORKERS' CANTEEN NEXT TO THE HOMES (FED WORKERS ARE FASTER)", "GO");
	wait(4);
	const UnlockTile *tile = world()->tile_of("canteen");
	EXPECT_LT(ground_distance(farmer_at(), tile->get_position()), 1);
	EXPECT_EQ(world()->money, 15'000);
	EXPECT_TRUE(tile->is_held());
	shot("alerts_go");
	follow_suggestion("BUILD THE WORKERS' CANTEEN NEXT TO THE HOMES   ");
	EXPECT_TRUE(wait_until([&] { return world()->level_of("canteen") == 1; }, 4));
	world()->money = 1'000'000;
	EXPECT_FALSE(wait_until([&] { return can_tap(hud()->next_button) && hud()->next_button->get_text().begins_with("BUILD THE WORKERS' CANTEEN"); }, 5)) << "it would be an upgrade";
	EXPECT_FALSE(alert("canteen"));
}

TEST_F(Alerts, MedicineIsBoughtOnTheVetsCard) {
	farm_of("coop_a svc_pharmacy_1 svc_vet_1", 5000);
	Save::instance->moved = true;
	ASSERT_TRUE(wait_until([&] { return hud()->next_button->is_visible(); }, 3));
	break_down(house("coop_a"), "vet");
	ASSERT_TRUE(comes("v", 3));
	open_panel();
	EXPECT_TRUE(hud()->panel_closed()) << "the card comes first";
	EXPECT_TRUE(sees("THE VET NEEDS"));
	frame();
	EXPECT_FALSE(hud()->next_button->is_visible()) << "it would stick out behind the card";
	open_panel();
	press("BUY THE MEDICINE NOW", "BUY");
	EXPECT_TRUE(hud()->panel_closed());
	expect_text("BUY  $"); // the card is back with the HUD's next check
	wait(0.4);
	tap("BUY  $");
	ASSERT_TRUE(wait_until([&] { return can_tap(hud()->next_button); }, 10)) << "a note doesn't go away";
	EXPECT_FALSE(hud()->next_button->get_text().contains("MEDICINE"));
	EXPECT_TRUE(alert("v")) << "it stays for a while";
	EXPECT_TRUE(goes("v", 30));
	EXPECT_TRUE(wait_until([&] { return !is_broken(house("coop_a")); }, 120));
}

TEST_F(Alerts, TheMarketSellsAPackAHelperAndABuildingInThePanel) {
	farm_of("land_mill flour_mill mill_feeder");
	advisor()->set_process_mode(Node::PROCESS_MODE_DISABLED);
	advisor()->alerts = { { "SHORT", { { "A PACK", Vector3(), AlertFix::BUY, "wheat" }, { "A HELPER", nowhere(), AlertFix::HIRE, "mill_feeder", 700 }, { "A FIELD", nowhere(), AlertFix::EXTRA, "wheat" }, { "ONLY ADVICE" }, { "HIRE SOMEBODY", Vector3(0, 0, -20) } } } };
	open_panel();
	EXPECT_FALSE(button_of("ONLY ADVICE"));
	const struct {
		const char *fix, *label;
		int64_t price;
		bool closes;
	} purchases[] = { { "A PACK", "$120", 120, false }, { "A HELPER", "$700", 700, true }, { "A FIELD", "$3600", 3600, true } };
	for (const auto &purchase : purchases) {
		SCOPED_TRACE(purchase.fix);
		world()->money = purchase.price - 1;
		press(purchase.fix, purchase.label);
		EXPECT_FALSE(hud()->panel_closed());
		world()->money++;
		press(purchase.fix, purchase.label);
		EXPECT_EQ(world()->money, 0);
		EXPECT_EQ(hud()->panel_closed(), purchase.closes);
		EXPECT_FALSE(sees(purchase.fix)) << "a second tap would pay again";
		if (purchase.closes)
			open_panel();
	}
	EXPECT_EQ(world()->extra_count("helper"), 1);
	EXPECT_EQ(world()->extra_count("wheat"), 1);

	const Vector3 before = farmer_at();
	press("HIRE SOMEBODY", "GO");
	EXPECT_TRUE(sees("HELPERS"));
	EXPECT_EQ(text(hud()->market_tab), "MORE");
	EXPECT_EQ(farmer_at(), before);
}

TEST_F(Alerts, APackFromTheMarketOnlyBridgesTheGap) {
	farm_of("land_mill flour_mill mill_feeder stall_flour flour_hauler", 120);
	scan(30);
	open_panel();
	press("BUY 20 WHEAT AT THE MARKET NOW", "$120");
	EXPECT_TRUE(wait_until([] { return read_int(World::flow(), "made:flour") > 0; }, 120));
	wait(240);
	EXPECT_TRUE(alert("m:flour_mill"));
}

TEST_F(Alerts, APackThatHasNoPlaceIsRefusedForThat) {
	farm_of("land_mill flour_mill mill_feeder stall_flour flour_hauler", 120);
	scan(30);
	open_panel();
	for (const Zone *zone : world()->market->zones_for("wheat"))
		Item::fill(zone->pile, "wheat", 1000, 1000);
	press("BUY 20 WHEAT AT THE MARKET NOW", "$120");
	EXPECT_TRUE(sees("NO PLACE FOR IT ON YOUR FARM"));
	EXPECT_EQ(world()->money, 120);
}

TEST_F(Alerts, TheSuggestionButtonDoesTheFirstFix) {
	farm_of("coop_a coop_b svc_vet_1", 1500);
	scan(15);
	follow_suggestion("BUILD THE PHARMACY");
	wait(1);
	EXPECT_LT(ground_distance(farmer_at(), world()->tile_of("svc_pharmacy_1")->get_position()), 1);

	farm_of("land_mill flour_mill", 4000);
	machine("flour_mill")->in_zone->active = false;
	lay_out("wheat", 30);
	scan(30);
	follow_suggestion("HIRE THE MILL HELPER");
	EXPECT_EQ(world()->level_of("mill_feeder"), 1);
	follow_suggestion("HIRE ONE MORE MILL HELPER   ");
	EXPECT_EQ(world()->extra_count("helper"), 1);
	EXPECT_EQ(world()->money, 0);
	world()->money = 10000;
	follow_suggestion("UPGRADE THE MILL HELPER"); // the new one gets his two minutes

	farm_of("coop_a", 400);
	break_down(house("coop_a"), "carpenter");
	scan(15);
	follow_suggestion("BUILD MORE CARPENTER SHOPS");
	wait(1);
	EXPECT_LT(ground_distance(farmer_at(), world()->tile_of("svc_carpenter_1")->get_position()), 1);
	for (const Rect2 &building : world()->player->blockers)
		EXPECT_FALSE(building.has_point(from_above(farmer_at())));

	farm_of("coop_a svc_pharmacy_1 svc_vet_1");
	break_down(house("coop_a"), "vet");
	follow_suggestion("BUY THE MEDICINE NOW");
	EXPECT_TRUE(sees("THE VET NEEDS"));
}

TEST_F(Alerts, TheButtonCountsAndThePanelListsTheMostUrgentFirst) {
	for (const auto &[size, lang] : { std::pair(kUpright, "en"), { kWide, "en" }, { kUpright, "ar" } }) {
		const std::string name = std::string(size == kWide ? "alerts_wide_" : "alerts_") + lang;
		window = size;
		Save::instance ? play_again({ std::string("--lang=") + lang }) : play();
		farm_of("coop_a coop_b land_mill flour_mill mill_feeder land_food bread_factory", 1500);
		wait(1);
		EXPECT_TRUE(sees(Lang::t("OK")));
		shot(name + "_ok");
		open_panel();
		EXPECT_TRUE(sees(Lang::t("ALL GOOD! NO PROBLEMS ON THE FARM RIGHT NOW.")));
		shot(name + "_none");

		starve("coop_a");
		break_down(house("coop_b"), "carpenter");
		scan(30);
		wait(8); // for the icons, and for the toast to go
		float above = -1;
		for (const char *title : { "A BUILDING IS BROKEN - IT STOPPED WORKING", "COOP: THE ANIMALS ARE HUNGRY", "BAKERY IS SHORT OF FLOUR", "ANIMALS CAN GET SICK - THERE IS NO PHARMACY YET" }) {
			const Control *row = find_text(Lang::t(title));
			ASSERT_TRUE(row) << title;
			EXPECT_GT(row->get_global_position().y, std::exchange(above, row->get_global_position().y)) << title;
		}
		EXPECT_TRUE(sees(Lang::t("CAUSE: ") + Lang::t("FLOUR") + " > " + Lang::t("WHEAT")));
		shot(name);
		Object::cast_to<ScrollContainer>(hud()->panel_body->get_parent())->set_v_scroll(5000);
		frame();
		shot(name + "_end");
		hud()->close_panel();
		wait(1);
		EXPECT_EQ(find_all<Label>(hud()->alert_button).at(0)->get_text().to_int(), int64_t(advisor()->alerts.size()));
		shot(name + "_button");
	}
}

} // namespace godot
