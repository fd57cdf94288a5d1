// The trader's market, tab by tab

#include "game/economy/boosts.h"
#include "game/economy/trader_market.h"
#include "game/management/farm_security.h"
#include "game/people/hauler.h"
#include "panel_play.h"

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

namespace godot {
namespace {

struct MarketPlay : PanelPlay {
	TraderMarket *market() const { return world()->market; }
	void open_market(const String &tab) {
		open("MARKET");
		choose_tab(tab);
	}
	void stop_the_stations() {
		for (const char *region : { "eggs", "dairy" })
			world()->mark_mortgaged(region, true);
		for (int i = 0; i < world()->zones.size(); i++)
			Object::cast_to<Zone>(world()->zones[i])->active = true;
	}
};

TEST_F(MarketPlay, EachDealIsSoldOnceAndNewOnesComeInTime) {
	play_dairy(100'000);
	stop_the_stations();
	open_market("DEALS");
	EXPECT_TRUE(sees("NEW OFFERS IN 1:1"));
	const Vector2 first = on_screen(row_button(TraderMarket::offer_text(market()->offers[0]))).get_center();
	const auto renew_offers = [&] { // until the first is another: by chance it may come again
		const String old = TraderMarket::offer_text(market()->offers[0]);
		while (TraderMarket::offer_text(market()->offers[0]) == old)
			market()->make_offers();
	};
	press(first);
	renew_offers();
	release(first);
	EXPECT_EQ(world()->money, 100'000) << "the deal under the finger is over";
	wait(0.5);
	renew_offers();
	frame();
	tap(first);
	EXPECT_EQ(world()->money, 100'000) << "nobody has read the new one";
	wait(0.5);

	const std::vector<MarketOffer> deals = market()->offers;
	ASSERT_EQ(deals.size(), 6u);
	for (const MarketOffer &deal : deals) {
		const String title = TraderMarket::offer_text(deal);
		const auto owned = [&] { return market()->held_count(deal.kind) + world()->boosts->owned(deal.kind) + market()->tool_level(deal.kind); };
		const int64_t money = world()->money, before = owned();
		tap_row(title);
		EXPECT_EQ(world()->money, money - deal.price) << text(title);
		EXPECT_EQ(owned(), before + deal.qty) << text(title);
		EXPECT_EQ(row_offers(title), "(SOLD)");
	}
	for (int i : { -1, 0, 6 })
		EXPECT_FALSE(market()->buy(i));

	frame_s = 1;
	EXPECT_TRUE(wait_until([&] { return !market()->offers[0].sold; }, 75));
	wait(1);
	EXPECT_EQ(row_offers(TraderMarket::offer_text(market()->offers[0]))[0], '$');
}

TEST_F(MarketPlay, GoodsThatCannotBeDeliveredAreNotPaidFor) {
	play_dairy(100'000);
	open_market("DEALS");
	const String milk = " MILK";
	world()->mark_mortgaged("dairy", true); // while the row still shows a price
	tap_row(milk);
	EXPECT_EQ(row_offers(milk), "(LOCKED)");
	for (int i = 0; i < int(market()->offers.size()); i++)
		EXPECT_FALSE(market()->offers[i].kind == "milk" && market()->buy(i));
	EXPECT_FALSE(market()->rush_buy("milk") || sees("NOT ENOUGH MONEY"));
	choose_tab("BUY");
	EXPECT_FALSE(sees("OPENS WITH DAIRY FARM")) << "it is his";
	EXPECT_EQ(world()->money, 100'000);
}

TEST_F(MarketPlay, PacksComeByVanAndNoneIsLostWithARestart) {
	play_dairy(100'000);
	stop_the_stations();
	open("MARKET");
	EXPECT_EQ(row_offers("OPENS WITH FLOUR MILL"), "(LOCKED)");
	const int eggs = market()->held_count("egg"), children = world()->get_child_count();
	for (int i = 0; i < 6; i++)
		tap_row("20 EGGS");
	EXPECT_EQ(world()->money, 100'000 - 6 * TraderMarket::rush_price("egg"));
	for (const Zone *coop : market()->zones_for("egg"))
		EXPECT_NEAR(coop->pile->count(), 60, 3) << "each pack goes to the emptier one";
	tap("CLOSE");
	put_farmer(Vector3(-4, 0, -2));
	wait(1.8);
	shot("market_van");
	wait(4);
	shot("market_delivered");
	EXPECT_TRUE(wait_until([&] { return world()->get_child_count() == children; }, 3)) << "the vans have left";

	play_again();
	EXPECT_NEAR(market()->held_count("egg"), eggs + 120, 2);
}

TEST_F(MarketPlay, TheTraderStopsWhereASaveWouldDropGoods) {
	play_dairy(100'000);
	while (market()->rush_buy("milk")) {
	}
	const int milk = market()->held_count("milk");
	EXPECT_GT(milk, 900);
	open("MARKET");
	EXPECT_EQ(row_offers(" MILK"), "(MAX)");
	play_again();
	EXPECT_GE(market()->held_count("milk"), milk);
}

TEST_F(MarketPlay, GoodsAndGoldenEggsAreSold) {
	play();
	stop_the_stations();
	open_market("SELL");
	EXPECT_TRUE(sees("NOTHING TO SELL YET"));
	EXPECT_EQ(row_offers("GOLDEN EGGS x0"), "(NONE)");

	play_dairy(1000);
	stop_the_stations();
	market()->sell("milk", 99);
	market()->rush_buy("milk");
	carry("milk", 3);
	const int milk = 3 + TraderMarket::pack_size("milk");
	world()->add_gold(1);
	open_market("SELL");
	world()->money = 0;
	carry("milk", 2); // more than the row says
	tap_row(vformat("MILK x%d", milk));
	const int64_t takings = milk * market()->sell_price("milk");
	EXPECT_EQ(world()->money, takings);
	EXPECT_EQ(market()->held_count("milk"), 2);
	tap_row("MILK x2");
	EXPECT_EQ(row_offers("MILK x"), "no such row");
	world()->money = takings;
	expect_text(vformat("SOLD %d MILK +$%d", milk, takings), 10);

	EXPECT_TRUE(sees(vformat("NEXT EGG: $%d", world()->gold_egg_value(2) - world()->gold_egg_value(1))));
	world()->add_gold(2); // found while the list is open
	tap_row("GOLDEN EGGS x1");
	EXPECT_EQ(world()->money, takings);
	tap_row("GOLDEN EGGS x3");
	EXPECT_EQ(row_offers("GOLDEN EGGS x0"), "(NONE)");
	EXPECT_EQ(read_int(saved(), "gold_eggs"), 0);
	EXPECT_EQ(read_int(saved(), "money"), takings + world()->gold_egg_value(3)) << "in one save with the eggs' going";
}

TEST_F(MarketPlay, TheSecondOfTwoQuickTapsIsMeantForWhatTheFirstOneHit) {
	play_dairy(100'000);
	stop_the_stations();
	const auto tap_twice = [this](const Control *control, float part_of_width = 0.5f) {
		const Rect2 rect = on_screen(control);
		const Vector2 place = rect.position + rect.size * Vector2(part_of_width, 0.5f);
		for (int taps = 0; taps < 2; taps++) { // as a child does
			press(place);
			wait(0.25);
			release(place);
			wait(0.2);
		}
		wait(0.3);
	};
	open_market("BUY");
	const int eggs = market()->held_count("egg");
	tap_twice(row_button("20 EGGS"));
	EXPECT_EQ(market()->held_count("egg"), eggs + 40);
	market()->rush_buy("milk");
	choose_tab("SELL");
	tap_twice(row_button(vformat("EGGS x%d", eggs + 40)));
	EXPECT_EQ(market()->held_count("egg"), 0);
	EXPECT_GT(market()->held_count("milk"), 0) << "its row has moved up";
	const Vector3 place = farmer_at();
	tap_twice(find_text("CLOSE"), 0.2f);
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_EQ(farmer_at(), place) << "the dairy lies under that button, on the map";
}

TEST_F(MarketPlay, AQuickTapOnTheNextButtonIsMeantForIt) {
	play_dairy(100'000);
	tap(on_screen(hud()->menu_button).get_center() + Vector2(0, 20));
	wait(0.15);
	tap(on_screen(hud()->market_button).get_center() - Vector2(0, 15));
	EXPECT_TRUE(sees("TRADERS MARKET"));
}

TEST_F(MarketPlay, BuildingsAreAddedUntilTheLandRunsOut) {
	play_dairy(0);
	open_market("BUILD");
	tap_row("BARN");
	expect_text("NOT ENOUGH MONEY");
	world()->money = 1'000'000;
	EXPECT_EQ(row_offers("BARN"), "$2600");
	tap_row("BARN");
	EXPECT_TRUE(hud()->panel_closed());
	play_again();
	EXPECT_EQ(world()->money, 997'400);
	EXPECT_EQ(market()->zones_for("milk").size(), 2u);

	open_market("BUILD");
	EXPECT_EQ(row_offers("YOU BOUGHT 1"), "$3900");
	const String kind = read_text(world()->extras[0], "type");
	while (!world()->free_slot("dairy").is_empty())
		ASSERT_TRUE(market()->buy_extra(kind).is_empty());
	frame();
	const int64_t money = world()->money;
	tap_row("BARN");
	expect_text("NO FREE LAND", 20);
	EXPECT_EQ(world()->money, money);
}

TEST_F(MarketPlay, HelpersAreFoundAndHiredAndSoAreGuardsAndTools) {
	play_farm({ { "coop_a", 9 }, { "coop_b", 9 }, { "stall_egg2", 1 }, { "egg_hauler", 1 }, { "corn_feeder", 1 }, { "land_dairy", 1 }, { "barn_a", 1 }, { "hay_feeder", 1 }, { "security", 1 } }, { { "money", 1'000'000 } });
	open_market("MORE");
	tap_in_list(find_text("SELLS ON STALLS"));
	EXPECT_FALSE(sees("FEED HELPER") || sees("DAIRY FARM"));
	const size_t haulers = find_all<Hauler>().size();
	tap_row("EGG HELPER");
	EXPECT_EQ(row_offers("PUTS EGGS ON THE STALL FOR CUSTOMERS\nYOU HAVE 2"), "+1  $500");
	EXPECT_TRUE(world()->fixed_recently("egg_hauler"));
	tap_in_list(find_text("SELLS ON STALLS"));

	tap_in_list(find<LineEdit>());
	type(" Cattle f");
	frame();
	EXPECT_TRUE(sees("BRINGS CATTLE FEED TO THE ANIMALS") && sees("DAIRY FARM"));
	EXPECT_FALSE(sees("EGG HELPER"));
	market()->make_offers(); // the deals change in mid-word
	frame();
	type("z");
	frame();
	EXPECT_TRUE(sees("NO HELPER FOUND"));

	const int capacity = stack()->capacity;
	tap_row("BIGGER STACK +6");
	EXPECT_EQ(row_offers("OWNED 1"), "$2400");

	const std::string first_guard = row_offers("GUARDS 0 - ");
	tap_row("HIRE A GUARD");
	EXPECT_NE(row_offers("GUARDS 1 - "), "no such row");
	EXPECT_NE(row_offers("GUARDS 1 - "), first_guard);

	for (int i = 0; i < 6; i++)
		tap_row("FASTER SHOES +8%");
	EXPECT_EQ(row_offers("OWNED 6"), "(MAX)");

	play_again();
	EXPECT_EQ(find_all<Hauler>().size(), haulers + 1);
	EXPECT_EQ(world()->security->guards_hired, 1);
	EXPECT_EQ(stack()->capacity, capacity + 6);
}

TEST_F(MarketPlay, ATapThatStopsTheGlidingListBuysNothing) {
	frame_s = 1.0 / 60;
	play({ "--maxfarm", "--nodaily" });
	wait(3);
	hud()->close_panel();
	open_market("BUY");
	world()->set_process_mode(Node::PROCESS_MODE_DISABLED); // or it earns meanwhile
	const int64_t money = world()->money = 1'000'000;
	auto *list = around<ScrollContainer>(hud()->panel_body);
	const auto a_price = [&] {
		const std::vector<Button *> buttons = find_all<Button>(list);
		const auto in_sight = [&](const Button *button) { return !button->is_disabled() && on_screen(list).encloses(on_screen(button)); };
		return on_screen(*std::ranges::find_if(buttons, in_sight)).get_center();
	};

	const Vector2 thumb = a_price();
	finger_down(0, thumb);
	for (int step = 1; step <= 5; step++) {
		frame();
		finger_move(0, thumb - Vector2(0, 40 * step));
	}
	finger_up(0, thumb - Vector2(0, 200));
	wait(0.1);
	EXPECT_GT(list->get_v_scroll(), 200);
	tap(a_price());
	EXPECT_EQ(world()->money, money);
	wait(0.5);
	tap(a_price());
	EXPECT_LT(world()->money, money);
}

TEST_F(MarketPlay, TheRowsInSightGetTheirPicturesFirst) {
	frame_s = 1.0 / 60;
	play({ "--maxfarm", "--nodaily" });
	wait(3);
	hud()->close_panel();
	const auto is_empty = [this](const TextureRect *picture) {
		const PackedByteArray pixels = picture->get_texture()->get_image()->get_data();
		return on_screen(around<ScrollContainer>(hud()->panel_body)).intersects(on_screen(picture)) && pixels.count(0) == pixels.size();
	};
	const auto are_drawn = [&] { return std::ranges::none_of(find_all<TextureRect>(hud()->panel_body), is_empty); };

	open("MARKET");
	scroll_to(find_all<Button>(hud()->panel_body).back());
	EXPECT_FALSE(are_drawn());
	EXPECT_TRUE(wait_until(are_drawn, 0.8));
	tap("DEALS");
	frame();
	EXPECT_FALSE(are_drawn());
	EXPECT_TRUE(wait_until(are_drawn, 0.8));
}

} // namespace
} // namespace godot
