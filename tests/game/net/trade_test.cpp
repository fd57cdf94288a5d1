// Offers, gifts, trucks, plots and the weekly goal, with members who say exactly what the test wants.

#include "support/hostile_play.h"

#include "game/data/entry.h"
#include "game/friends/farm_coop.h"
#include "game/net/net.h"
#include "game/world/trade_home.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

struct LanTrade : HostilePlay {
	static Net *net() { return Net::instance; }
	MadeUpPeer &ann() { return peer("Ann"); }
	MadeUpPeer &bob() { return peer("Bob"); }

	// A farm that takes milk and makes none, with 500 in money, 20 milk and 3 hens to spare
	void own_farm() {
		frame_s = 0.25;
		play_farm({ { "coop_a", 4 }, { "land_dairy", 1 }, { "stall_milk", 1 } }, { { "money", 500 }, { "trade_in", dictionary_of({ { "milk", 20 } }) } });
		FarmCoop::state().merge(dictionary_of({ { "day", FarmCoop::today() }, { "s_day", FarmCoop::today() }, { "trades", FarmCoop::kBonusesADay }, { "ms", dictionary_of({ { "first", 0 } }) } }), true);
		for (const char *signal : { "note", "urgent" })
			net()->connect(signal, fn_call(net(), [this](const Variant **arguments, int) {
				news = text(String(*arguments[0]));
				return Variant();
			}));
	}
	void open_market(const String &mode = "sep") {
		own_farm();
		host_with({ "Ann", "Bob" }, mode);
	}
	static std::string owned() { return text(vformat("$%d, %d milk, %d hens", TradeHome::home_money(), TradeHome::home_count("milk"), TradeHome::home_count("a:egg"))); }
	static std::string json(const Variant &value) { return text(JSON::stringify(value, "", false)); }

	void tell(MadeUpPeer &from, const String &type, Entries entries) {
		from.send(type, entries);
		settle();
	}
	void offered(const String &id, const String &side = "sell") { tell(ann(), "offer", { { "id", id }, { "side", side }, { "kind", "milk" }, { "n", 5 }, { "price", 40 } }); }
	String offer_to_ann(const String &side) {
		EXPECT_EQ(text(net()->send_offer(ann().id(), side, "milk", 5, 40)), "");
		settle();
		return ann().last("offer")["id"];
	}
	void pass(double seconds) { // of the system's clock
		set_clock(Time::get_singleton()->get_unix_time_from_system() + seconds);
		wait(2.5);
	}

	// A second coop, the cheap one to fill
	void open_second_coop() {
		open_market();
		world()->apply_level(Entry::of("coop_b"), 1, true);
	}
	Vector2i coops() { return Vector2i(world()->level_of("coop_a"), world()->level_of("coop_b")); }
	void ask_for_hens(const String &id) { // Ann does, and she gets a yes
		tell(ann(), "offer", { { "id", id }, { "side", "buy" }, { "kind", "a:egg" }, { "n", 2 }, { "price", 10 }, { "houses", dictionary_of({ { "coop_b", 2 } }) } });
		net()->answer_offer(id, true);
		EXPECT_EQ(coops(), Vector2i(2, 1));
	}

	static constexpr char kAtFirst[] = "$500, 20 milk, 3 hens";
	std::string news; // the last
};

TEST_F(LanTrade, WhatIsRefusedAtOnceCostsNothing) {
	struct Case {
		const char *side, *kind; // no side: a gift
		int n, price;
		const char *why;
	};
	constexpr Case kCases[] = {
		{ "buy", "milk", 0, 1, "WRONG AMOUNT" }, { "buy", "milk", 51, 1, "WRONG AMOUNT" }, { "buy", "a:egg", 11, 1, "WRONG AMOUNT" },
		{ "sell", "milk", 1, -1, "WRONG AMOUNT" }, { "buy", "milk", 50, 501, "NOT ENOUGH MONEY" }, { "buy", "wool", 1, 1, "NO PLACE FOR IT ON YOUR FARM" },
		{ "sell", "milk", 21, 0, "YOU DON'T HAVE ENOUGH" }, { "sell", "a:egg", 4, 0, "YOU DON'T HAVE ENOUGH" },
		{ nullptr, "$", 0, 0, "WRONG AMOUNT" }, { nullptr, "$", 501, 0, "WRONG AMOUNT" }, { nullptr, "moon", 1, 0, "WRONG AMOUNT" },
		{ nullptr, "milk", 51, 0, "WRONG AMOUNT" }, { nullptr, "milk", 21, 0, "YOU DON'T HAVE ENOUGH" },
	};
	open_market();
	for (const Case &row : kCases)
		EXPECT_EQ(text(row.side ? net()->send_offer(ann().id(), row.side, row.kind, row.n, row.price) : net()->send_gift(ann().id(), row.kind, row.n)), row.why) << row.n << " " << row.kind;
	for (int nobody : { net()->my_id(), 77 })
		EXPECT_EQ(text(net()->send_gift(nobody, "$", 1)), "THIS PLAYER IS NOT CONNECTED");
	EXPECT_EQ(owned(), kAtFirst);
}

TEST_F(LanTrade, MyOfferEndsOnlyByItsReceiverOrByTheClock) {
	open_market();
	const String id = offer_to_ann("sell");
	EXPECT_EQ(json(ann().last("offer")), "{\"id\":\"" + text(id) + R"(","side":"sell","kind":"milk","n":5,"price":40})");
	tell(bob(), "decline", { { "id", id } });
	tell(bob(), "accept", { { "id", id } });
	EXPECT_TRUE(bob().got("gone"));
	EXPECT_EQ(owned(), "$500, 15 milk, 3 hens");
	tell(ann(), "accept", { { "id", id } });
	tell(ann(), "accept", { { "id", id } });
	tell(ann(), "fail", { { "id", id } });
	EXPECT_EQ(ann().messages("go").size(), 2u);
	EXPECT_EQ(owned(), "$540, 15 milk, 3 hens");
	EXPECT_EQ(news, "SOLD 5 MILK!");

	for (const auto &[type, note] : { std::pair("decline", "Ann SAID NO"), { "busy", "Ann: " }, { "fail", "TRADE FAILED" } }) {
		tell(ann(), type, { { "id", offer_to_ann("buy") } });
		EXPECT_EQ(news, note);
	}
	offer_to_ann("buy");
	wait(58);
	EXPECT_EQ(owned(), "$500, 15 milk, 3 hens");
	wait(3);
	EXPECT_TRUE(ann().got("cancel"));
	EXPECT_EQ(owned(), "$540, 15 milk, 3 hens");
	EXPECT_TRUE(world()->escrow.is_empty());
}

TEST_F(LanTrade, AnOfferToMeEndsOnlyByItsSenderOrByTheClock) {
	open_market();
	offered("a");
	tell(bob(), "cancel", { { "id", "a" } });
	tell(ann(), "go", { { "id", "a" } });
	ASSERT_EQ(text(net()->answer_offer("a", true)), "");
	offered("a");
	EXPECT_EQ(text(net()->answer_offer("a", true)), "THE OFFER EXPIRED");
	tell(bob(), "gone", { { "id", "a" } });
	tell(bob(), "go", { { "id", "a" } });
	wait(2);
	EXPECT_GE(ann().messages("accept").size(), 2u);
	EXPECT_EQ(owned(), "$460, 20 milk, 3 hens");
	for (const char *type : { "go", "go", "gone" })
		tell(ann(), type, { { "id", "a" } });
	EXPECT_EQ(owned(), "$460, 25 milk, 3 hens");

	offered("b", "buy");
	net()->answer_offer("b", true);
	pass(1790);
	EXPECT_EQ(owned(), "$460, 20 milk, 3 hens");
	pass(10);
	EXPECT_EQ(news, "OPEN TRADES CANCELLED, ITEMS RETURNED");
	EXPECT_EQ(owned(), "$460, 25 milk, 3 hens");

	offered("c");
	world()->money = 39;
	EXPECT_EQ(text(net()->answer_offer("c", true)), "NOT ENOUGH MONEY");
	settle();
	EXPECT_EQ(json(ann().last("fail")), R"({"id":"c","why":"NOT ENOUGH MONEY"})");
}

TEST_F(LanTrade, AnOfferOutlastsAReloadButNotAChangeOfFarm) {
	open_market();
	const String id = offer_to_ann("buy");
	world()->emit_signal("go_reload");
	wait_for_farm();
	EXPECT_EQ(owned(), "$460, 20 milk, 3 hens");

	world()->emit_signal("go_reload");
	Save::instance->new_farm();
	wait_for_farm();
	const std::string of_the_new = owned();
	tell(ann(), "accept", { { "id", id } });
	EXPECT_TRUE(ann().got("gone"));
	EXPECT_EQ(owned(), of_the_new);
	net()->play_farm(0, fn(net(), [] {}));
	wait_for_farm();
	EXPECT_EQ(owned(), kAtFirst);
}

TEST_F(LanTrade, AnimalsThatComeBackTakeTheirOldPlaces) {
	open_second_coop();
	net()->send_offer(ann().id(), "sell", "a:egg", 2, 10);
	settle();
	EXPECT_FALSE(ann().last("offer").has("houses"));
	EXPECT_EQ(coops(), Vector2i(2, 1));
	tell(ann(), "decline", { { "id", ann().last("offer")["id"] } });
	EXPECT_EQ(coops(), Vector2i(4, 1)) << "after a no";

	net()->send_gift(ann().id(), "a:egg", 2);
	settle();
	tell(ann(), "gift_no", { { "id", ann().last("gift")["id"] } });
	EXPECT_EQ(coops(), Vector2i(4, 1)) << "after a refused gift";

	ask_for_hens("hens");
	tell(ann(), "gone", { { "id", "hens" } });
	EXPECT_EQ(coops(), Vector2i(4, 1)) << "after a deal that came too late";

	net()->send_offer(ann().id(), "sell", "a:egg", 3, 10);
	play_again();
	EXPECT_EQ(coops(), Vector2i(4, 1)) << "after a restart";
}

TEST_F(LanTrade, AnimalsThatComeBackBeforeTheirFarmStandsTakeTheirOldPlacesToo) {
	open_second_coop();
	for (int i = 0; i < 2; i++)
		net()->send_gift(ann().id(), "a:egg", 1);
	settle();
	world()->emit_signal("go_reload");
	Save::instance->new_farm();
	wait_for_farm();
	net()->play_farm(0, fn(net(), [] {}));
	settle();
	for (const Dictionary &gift : ann().messages("gift"))
		ann().send("gift_no", { { "id", gift["id"] } });
	settle();
	ASSERT_TRUE(Save::instance->net_gift.is_empty() && !TradeHome::home_world());
	wait_for_farm();
	EXPECT_EQ(coops(), Vector2i(4, 1));
}

TEST_F(LanTrade, AHouseSellsNoLevelWhileItsAnimalsAreOnOffer) {
	open_second_coop();
	for (const char *answer : { "decline", "accept" }) {
		net()->send_offer(ann().id(), "sell", "a:egg", 1, 10);
		settle();
		const auto is_closed = [this] { return !world()->tile_of("coop_a") && !world()->is_for_sale(Entry::of("coop_a")) && world()->tile_of("coop_b"); };
		EXPECT_TRUE(is_closed());
		world()->emit_signal("go_reload");
		wait_for_farm();
		EXPECT_TRUE(is_closed());
		tell(ann(), answer, { { "id", ann().last("offer")["id"] } });
		EXPECT_TRUE(world()->tile_of("coop_a")) << answer;
	}
}

TEST_F(LanTrade, IfAnAnimalsPlaceWasBoughtAgainItsPriceComesBackInstead) {
	open_second_coop();
	const auto buy_level = [this] {
		world()->money += 1'000'000;
		const int64_t price = world()->tile_of("coop_a")->price;
		EXPECT_EQ(text(world()->buy_tile("coop_a")), "");
		settle();
		return price;
	};
	const auto expect_back = [&](int64_t price, int64_t before) {
		EXPECT_EQ(coops(), Vector2i(4, 1));
		EXPECT_EQ(world()->money, before + price);
	};
	ask_for_hens("hens");
	int64_t price = buy_level(), before = world()->money;
	tell(ann(), "gone", { { "id", "hens" } });
	expect_back(price, before);

	net()->send_gift(ann().id(), "a:egg", 2);
	settle();
	price = buy_level();
	price += buy_level();
	before = world()->money;
	tell(ann(), "gift_no", { { "id", ann().last("gift")["id"] } });
	expect_back(price, before);
}

TEST_F(LanTrade, RebuildingAHouseReplacesNoAnimalThatIsAway) {
	open_market();
	for (int level : { 1, 2, 3 })
		world()->apply_level(Entry::of("barn_a"), level, true);
	net()->send_gift(ann().id(), "a:milk", 2);
	settle();
	world()->foreclose("dairy");
	wait_for_farm();
	world()->apply_level(Entry::of("land_dairy"), 1, true);
	world()->_refresh_tiles();
	EXPECT_EQ(text(world()->buy_tile("barn_a")), "");
	const int64_t before = world()->money;
	tell(ann(), "gift_no", { { "id", ann().last("gift")["id"] } });
	EXPECT_EQ(world()->money, before);
	EXPECT_EQ(world()->level_of("barn_a"), 3);
}

TEST_F(LanTrade, FiveGiftsADayAndThoseThatComeBackDontCount) {
	open_market();
	for (int i = 0; i < FarmCoop::kGiftsADay; i++)
		EXPECT_EQ(text(net()->send_gift(ann().id(), i ? "$" : "a:egg", 2)), "");
	EXPECT_EQ(text(net()->send_gift(bob().id(), "$", 1)), "NO GIFTS LEFT TODAY (5 A DAY)");
	const std::vector<GiftRecord> gifts = Net::gifts_for(ann().token);
	ASSERT_EQ(gifts.size(), 5u);
	tell(bob(), "gift_no", { { "id", gifts[1].id } });
	tell(ann(), "gift_ok", { { "id", gifts[1].id } });
	tell(ann(), "gift_no", { { "id", gifts[1].id } });
	EXPECT_EQ(owned(), "$492, 20 milk, 1 hens");
	tell(ann(), "gift_no", { { "id", gifts[0].id }, { "why", "NO PLACE FOR IT ON THE FARM" } });
	EXPECT_EQ(news, "Ann: NO PLACE FOR IT ON THE FARM");
	EXPECT_EQ(FarmCoop::get_int("gifts"), 4);
	wait(5);
	EXPECT_EQ(ann().messages("gift").size(), 8u) << "the three open ones come again";
	ann().tell_status({ { "ac", false } }); // or the new day would pay its bonus
	bob().tell_status({ { "ac", false } });
	pass(3 * 86400);
	EXPECT_EQ(news, "A GIFT COULD NOT BE DELIVERED AND CAME BACK");
	EXPECT_EQ(owned(), "$498, 20 milk, 3 hens");
}

TEST_F(LanTrade, WhatHasWaitedTooLongComesBackAndIsNotSentAsWell) {
	open_market();
	Save::instance->net_gift["g"] = dictionary_of({ { "kind", "$" }, { "n", 7 }, { "tok", ann().token }, { "at", 1 } });
	Save::instance->net_await["a"] = dictionary_of({ { "side", "buy" }, { "kind", "milk" }, { "n", 5 }, { "tok", ann().token }, { "at", 1 } });
	wait(3);
	EXPECT_EQ(owned(), "$507, 25 milk, 3 hens");
	EXPECT_FALSE(ann().got("gift"));
	EXPECT_FALSE(ann().got("accept"));
}

TEST_F(LanTrade, WhatIsNeverAnsweredComesBackEvenWithoutFriends) {
	open_market();
	offered("a", "buy");
	net()->answer_offer("a", true);
	net()->send_gift(ann().id(), "a:egg", 2);
	net()->leave();
	pass(1790);
	EXPECT_EQ(owned(), "$500, 15 milk, 1 hens");
	pass(10);
	EXPECT_EQ(owned(), "$500, 20 milk, 1 hens");
	pass(3 * kRealDay_s);
	EXPECT_EQ(TradeHome::home_count("a:egg"), 3);
}

TEST_F(LanTrade, AllThatIsUnderWayComesToItsOwnFarm) {
	open_market("map");
	const auto change_to = [this](const std::function<void()> &other_farm) {
		world()->emit_signal("go_reload");
		other_farm();
		wait_for_farm();
	};
	for (const char *id : { "a", "b" }) {
		offered(id, "buy");
		net()->answer_offer(id, true);
	}
	offered("c");
	net()->answer_offer("c", true);
	for (const char *kind : { "a:egg", "$" })
		net()->send_gift(ann().id(), kind, 2);
	tell(ann(), "gift", { { "id", "g" }, { "kind", "milk" }, { "n", 7 } });
	EXPECT_EQ(owned(), "$458, 10 milk, 1 hens");

	change_to([] { Save::instance->new_farm(); });
	const std::string of_the_new = owned();
	tell(ann(), "go", { { "id", "a" }, { "sh", 1 } });
	wait(31);
	EXPECT_EQ(news, "THE TRUCK BROUGHT 7 MILK");
	tell(ann(), "gone", { { "id", "b" } });
	tell(ann(), "gone", { { "id", "c" } });
	for (const GiftRecord &gift : Net::gifts_for(ann().token))
		tell(ann(), "gift_no", { { "id", gift.id } });
	EXPECT_EQ(owned(), of_the_new);
	net()->leave();

	for (int times = 0; times < 2; times++) {
		change_to([] { Save::instance->switch_farm(0); });
		EXPECT_EQ(owned(), "$540, 22 milk, 3 hens");
		EXPECT_FALSE(wait_until([this] { return sees("OPEN TRADES CANCELLED, ITEMS RETURNED"); }, 3)) << "one was done, and the others were told of";
	}
}

TEST_F(LanTrade, AGiftThatHadNoPlaceIsNotTakenWhenItsRepeatFindsSome) {
	open_market();
	TradeHome::add_goods("a:egg", TradeHome::home_room("a:egg"));
	const auto give = [&](const char *id) { tell(ann(), "gift", { { "id", id }, { "kind", "a:egg" }, { "n", 1 } }); };
	give("g");
	TradeHome::take_goods("a:egg", 1);
	give("g");
	EXPECT_EQ(ann().messages("gift_no").size(), 2u);
	EXPECT_EQ(TradeHome::home_room("a:egg"), 1);
	give("another");
	EXPECT_EQ(TradeHome::home_room("a:egg"), 0);
}

TEST_F(LanTrade, EachMarkOutlivesTheRepeatsThatItGuardsAgainst) {
	open_market();
	Dictionary &marks = Save::instance->net_done;
	for (const char *mark : { "trade", "r:friend", "ib:web" })
		marks[mark] = unix_now();
	pass(3700);
	EXPECT_EQ(marks.keys(), Array::make("r:friend", "ib:web"));
	pass(100 * kRealDay_s);
	EXPECT_EQ(marks.keys(), Array::make("ib:web"));
	pass(100 * kRealDay_s);
	EXPECT_TRUE(marks.is_empty());
}

TEST_F(LanTrade, ATruckIsSeenByAllAndNobodyCanChangeItsLoad) {
	open_market("map");
	const String id = offer_to_ann("buy");
	tell(ann(), "accept", { { "id", id } });
	EXPECT_EQ(read_number(ann().last("go"), "sh"), 30);
	EXPECT_NE(json(bob().last("ship_seen")).find(R"("from":1,"to":0,"left":30)"), std::string::npos) << json(bob().last("ship_seen"));
	EXPECT_FALSE(ann().got("ship_seen"));
	EXPECT_EQ(news, "BOUGHT 5 MILK!\nA TRUCK IS ON THE WAY");

	tell(bob(), "gift", { { "id", id }, { "kind", "$" }, { "n", 1 } });
	tell(bob(), "offer", { { "id", id }, { "side", "sell" }, { "kind", "milk" }, { "n", 1 } });
	EXPECT_FALSE(bob().got("gift_ok"));
	EXPECT_EQ(text(net()->answer_offer(id, true)), "THE OFFER EXPIRED");
	for (double truck_s : { 40.0, -1.0 }) { // an honest repeat is answered
		tell(bob(), "gift", { { "id", "g" }, { "kind", "$" }, { "n", 7 } });
		EXPECT_EQ(read_number(bob().last("gift_ok"), "sh"), truck_s);
	}
	wait(25);
	EXPECT_EQ(owned(), "$460, 20 milk, 3 hens");
	wait(2);
	EXPECT_EQ(news, "THE TRUCK BROUGHT 5 MILK");
	net()->leave();
	EXPECT_EQ(owned(), "$467, 25 milk, 3 hens");
	EXPECT_TRUE(net()->ships.is_empty());
}

TEST_F(LanTrade, APlotTravelsWholeOnceAndThenAsItsChanges) {
	open_market("map");
	wait(3);
	const Dictionary whole = ann().last("plot");
	const int rev = whole["rev"];
	EXPECT_TRUE(read_flag(whole, "full"));
	EXPECT_EQ(read_int(Net::_unpack_counts(whole["b"]), "coop_a"), 4);
	ann().forget();
	wait(4);
	EXPECT_FALSE(ann().got("plot"));
	TradeHome::add_goods("a:egg", 1);
	wait(2.5);
	EXPECT_EQ(json(ann().last("plot")), text(vformat(R"({"rev":%d,"base":%d,"b":"coop_a:5"})", rev + 1, rev)));
	tell(ann(), "plot_req", {});
	EXPECT_TRUE(read_flag(ann().last("plot"), "full"));

	tell(ann(), "plot", { { "rev", 5 }, { "full", true }, { "r", "eggs" }, { "b", "coop_a:3,,x,coop_b:150,a:b:c" } });
	tell(ann(), "plot", { { "rev", 7 }, { "base", 6 }, { "b", "coop_b:1" } });
	EXPECT_EQ(ann().messages("plot_req").size(), 1u);
	tell(ann(), "plot", { { "rev", 6 }, { "base", 5 }, { "b", "coop_a:0,coop_c:2" } });
	EXPECT_EQ(json(read_dictionary(net()->plots[ann().id()], "b")), R"({"coop_b":99,"coop_c":2})");
}

// --- A member who means harm

TEST_F(LanTrade, AThirdMemberHasNoSayInWhatIsOpenBetweenTwo) {
	open_market("map");
	frame_s = 0.05;
	const String mine = offer_to_ann("sell");
	net()->send_gift(ann().id(), "$", 10);
	const String gift = Net::gifts_for(ann().token).at(0).id;
	offered("asked");
	offered("accepted");
	net()->answer_offer("accepted", true);
	tell(ann(), "gift", { { "id", "truck" }, { "kind", "milk" }, { "n", 1 } });
	ann().close(); // so nothing is repeated to her
	settle();
	const int week = FarmCoop::week();
	const Dictionary record = read_dictionary(FarmCoop::state(), "wk");
	// clang-format off
	expect_ignored({
		{ "Bob", "offer",     { { "id", "asked" },    { "side", "buy" },  { "kind", "milk" },   { "n", 1 } } },
		{ "Bob", "offer",     { { "id", "accepted" }, { "side", "buy" },  { "kind", "milk" },   { "n", 1 } } },
		{ "Bob", "offer",     { { "id", "truck" },    { "side", "buy" },  { "kind", "milk" },   { "n", 1 } } },
		{ "Bob", "offer",     { { "id", "" },         { "side", "buy" },  { "kind", "milk" },   { "n", 1 } } },
		{ "Bob", "offer",     { { "id", "x" },        { "side", "swap" }, { "kind", "milk" },   { "n", 1 } } },
		{ "Bob", "offer",     { { "id", "x" },        { "side", "buy" },  { "kind", "a:moon" }, { "n", 1 } } },
		{ "Bob", "offer",     { { "id", "x" },        { "side", "buy" },  { "kind", "a:egg" },  { "n", 11 } } },
		{ "Bob", "offer",     { { "id", "x" },        { "side", "buy" },  { "kind", "milk" },   { "n", -5 } } },
		{ "Bob", "offer",     { { "id", "x" },        { "side", "sell" }, { "kind", "milk" },   { "n", 1 }, { "price", -1 } } },
		{ "Bob", "offer",     { { "id", "x" },        { "side", "buy" },  { "kind", "milk" },   { "n", 1 }, { "price", INT64_MAX } } },
		{ "Bob", "go",        { { "id", "accepted" } } },
		{ "Bob", "decline",   { { "id", mine } } },
		{ "Bob", "fail",      { { "id", mine } } },
		{ "Bob", "busy",      { { "id", mine } } },
		{ "Bob", "cancel",    { { "id", "asked" } } },
		{ "Bob", "cancel",    { { "id", "accepted" } } },
		{ "Bob", "gone",      { { "id", "asked" } } },
		{ "Bob", "gone",      { { "id", "accepted" } } },
		{ "Bob", "gift",      { { "id", String("g").repeat(65) }, { "kind", "$" }, { "n", 1 } } },
		{ "Bob", "gift_ok",   { { "id", gift } } },
		{ "Bob", "gift_no",   { { "id", gift } } },
		{ "Bob", "ship_seen", { { "id", "truck" }, { "from", 1 }, { "to", 2 } } },
		{ "Bob", "ship_seen", { { "id", "x" },     { "from", 2 }, { "to", 2 } } },
		{ "Bob", "ship_seen", { { "id", "x" },     { "from", 2 }, { "to", 4 } } },
		{ "Bob", "plot",      { { "full", true },  { "b", String("a:1,").repeat(7501) } } },
		{ "Bob", "co",        { { "w", week + 1 }, { "m", 99 } } },
		{ "Bob", "cw",        { { "w", week },     { "k", "milk" }, { "h", 1 }, { "g", 1 } } },
	});
	// clang-format on
	EXPECT_FALSE(net()->coop->team || read_dictionary(record, "seen").has(bob().token));
}

TEST_F(LanTrade, SpoiledMessagesTakeNothingAndLeaveNothingHuge) {
	open_market("map");
	frame_s = 0.02;
	const int bob_id = bob().id();
	const auto is_unharmed = [&] {
		const Save *profile = Save::instance;
		EXPECT_GE(world()->money, 500);
		EXPECT_GE(TradeHome::home_count("milk"), 20);
		EXPECT_LT(json(Array::make(profile->net_done, profile->net_ship, profile->coop, net()->ships)).size(), 10000u);
		EXPECT_LT(json(net()->plots.get(bob_id, "")).size(), 7000u);
		EXPECT_LT(news.size(), 200u);
	};
	send_spoiled("Bob", "offer", { { "id", "o" }, { "side", "buy" }, { "kind", "milk" }, { "n", 1 }, { "price", 1 } }, [&] {
		net()->answer_offer("o", false);
		is_unharmed();
	});
	send_spoiled("Bob", "gift", { { "id", "g" }, { "kind", "milk" }, { "n", 1 } }, [&] {
		is_unharmed();
		Save::instance->net_done.clear(); // so that the next is no repeat
		Save::instance->net_ship.clear();
	});
	for (const char *type : { "accept", "go", "decline", "fail", "busy", "cancel", "gone", "gift_ok", "gift_no", "plot_req" })
		send_spoiled("Bob", type, { { "id", "o" } }, is_unharmed);
	send_spoiled("Bob", "ship_seen", { { "id", "s" }, { "from", 1 }, { "to", 2 }, { "left", 5 } }, [&] {
		is_unharmed();
		EXPECT_LE(net()->ship_left("s"), 40.01);
		net()->ships.erase("s");
	});
	send_spoiled("Bob", "plot", { { "rev", 1 }, { "full", true }, { "r", "eggs" }, { "x", "" }, { "m", "" }, { "b", "coop_a:2" } }, is_unharmed);
	send_spoiled("Bob", "plot", { { "rev", 1 }, { "base", 1 }, { "b", "coop_a:99999999999999999999999" } }, is_unharmed);
	send_spoiled("Bob", "co", { { "w", FarmCoop::week() }, { "s", dictionary_of({ { "milk", INT64_MAX } }) }, { "p", 1 }, { "m", 1 }, { "pr", odd_values() }, { "n", "B" } }, is_unharmed);

	// Answers to whatever is open
	const Array odd = odd_values();
	for (int i = 0; i < odd.size(); i++) {
		tell(ann(), "busy", { { "id", offer_to_ann("buy") }, { "why", odd[i] } });
		offered(itos(i), "buy");
		TradeHome::add_goods("milk", 5);
		net()->answer_offer(itos(i), true);
		tell(ann(), "go", { { "id", itos(i) }, { "sh", odd[i] } });
		EXPECT_LE(net()->ship_left(itos(i)), 40.01);
		EXPECT_FALSE(Save::instance->net_await.has(itos(i)));
		is_unharmed();
		FarmCoop::state()["n_trades"] = 0;
	}
}

// --- The weekly goal

struct LanWeek : LanTrade {
	void report(MadeUpPeer &member, Entries week) {
		Dictionary message = dictionary_of({ { "w", FarmCoop::week() }, { "pr", Array::make("milk") } });
		message.merge(dictionary_of(week), true);
		member.send("co", message);
		wait(6);
	}
	static Dictionary milk(int64_t sold) { return dictionary_of({ { "milk", sold } }); }

	static Dictionary goal(int sold, int target, int players) {
		return dictionary_of({ { "k", "milk" }, { "h", sold }, { "g", target }, { "n", players }, { "w", FarmCoop::week() } });
	}
	void tell_goal(MadeUpPeer &host, const Dictionary &told = goal(50, 60, 3)) {
		host.send("cw", told);
		settle();
	}
	void take_over_from(MadeUpPeer &host) {
		tell_goal(host);
		host.close();
		ASSERT_TRUE(wait_until([] { return net()->is_host(); }, 20));
	}
	void expect_same_goal(int sold = 50) { // the one that the new host sends to Ann
		EXPECT_TRUE(wait_until([this] { return ann().got("cw"); }, 20)); // what was sent before she came is repeated now and then
		EXPECT_EQ(json(ann().last("cw")), json(goal(sold, 60, 3)));
	}
};

TEST_F(LanWeek, TheHostFixesEachQuotaOnceAndCountsOnlyGrow) {
	open_market("map");
	read_dictionary(FarmCoop::state(), "wk").merge(dictionary_of({ { "m", 30 }, { "k", "milk" } }), true);
	report(ann(), { { "m", 8 }, { "s", milk(7) }, { "q", 30 } });
	EXPECT_FALSE(ann().got("cw"));
	report(ann(), { { "m", 20 }, { "s", milk(12) }, { "q", 30 } });
	EXPECT_EQ(json(bob().last("cw")), json(goal(12, 120, 2)));
	report(ann(), { { "s", milk(109) } });
	report(ann(), { { "s", milk(5) } });
	report(bob(), { { "m", 20 }, { "w", FarmCoop::week() - 1 } });
	net()->note_sale("milk", 11);
	wait(6);
	EXPECT_EQ(json(bob().last("cw")), json(goal(120, 120, 2)));
	EXPECT_FALSE(FarmCoop::week_done()) << "a fifth of an equal share is 12";
	net()->note_sale("milk", 1);
	wait(2);
	EXPECT_TRUE(FarmCoop::week_done());
	EXPECT_EQ(world()->gold_eggs, 5);
	EXPECT_EQ(FarmCoop::get_int("n_host"), 1);
}

TEST_F(LanWeek, AShortVisitHoldsUpNoGoal) {
	open_market("map");
	read_dictionary(FarmCoop::state(), "wk").merge(dictionary_of({ { "m", 30 }, { "k", "milk" } }), true);
	report(bob(), { { "m", 2 }, { "s", milk(500) } });
	report(ann(), { { "m", 20 }, { "s", milk(12) } });
	EXPECT_EQ(json(ann().last("cw")), json(goal(12, 120, 2)));
	report(bob(), { { "m", 10 } });
	EXPECT_EQ(json(ann().last("cw")), json(goal(512, 7620, 3)));
}

TEST_F(LanWeek, ANewHostContinuesTheOldHostsGoal) {
	own_farm();
	MadeUpPeer &hal = join_host("Hal", { "Bob" }, "map");
	wait(2); // the week has begun
	read_dictionary(FarmCoop::state(), "wk").merge(dictionary_of({ { "m", 30 }, { "s", milk(20) } }), true);
	take_over_from(hal);
	bring_in("Ann");
	report(ann(), { { "m", 60 }, { "s", milk(300) } });
	expect_same_goal();
	report(ann(), { { "s", milk(304) } });
	net()->note_sale("milk", 2);
	wait(6);
	EXPECT_EQ(json(ann().last("cw")), json(goal(56, 60, 3)));
	bring_in("Bob");
	for (double minutes : { 9, 10 })
		report(bob(), { { "m", minutes }, { "s", milk(4) } });
	EXPECT_EQ(json(ann().last("cw")), json(goal(56, 120, 4))) << "he brings his quota";

	ASSERT_EQ(text(net()->host("", Net::mode_map(), "")), "");
	wait(6);
	EXPECT_FALSE(net()->coop->team) << "in a game of his own nobody has come yet";
}

TEST_F(LanWeek, WhatANewHostKnewBeforeAddsNothingToTheOldHostsGoal) {
	own_farm();
	wait(2); // the week has begun
	Dictionary of_a_short_game; // that he hosted
	of_a_short_game["tokenAnn"] = dictionary_of({ { "m", 5 }, { "s", milk(4) } });
	read_dictionary(FarmCoop::state(), "wk").merge(dictionary_of({ { "m", 30 }, { "s", milk(20) }, { "seen", of_a_short_game } }), true);
	MadeUpPeer &hal = join_host("Hal", { "Ann" }, "map");
	take_over_from(hal);
	wait(6);
	bring_in("Ann");
	report(ann(), { { "m", 60 }, { "s", milk(300) } });
	expect_same_goal();
}

TEST_F(LanWeek, ANewHostContinuesTheOldHostsGoalEvenIfTwoGuestsReportAtOnce) {
	own_farm();
	MadeUpPeer &hal = join_host("Hal", { "Ann", "Bob" }, "map");
	wait(2); // the week has begun
	tell_goal(hal);
	world()->get_tree()->set_pause(true); // he looks at his own week later
	hal.close();
	ASSERT_TRUE(wait_until([] { return net()->is_host(); }, 20));
	for (const char *guest : { "Ann", "Bob" })
		bring_in(guest).send("co", { { "w", FarmCoop::week() }, { "m", 60 }, { "s", milk(300) } });
	settle();
	world()->get_tree()->set_pause(false);
	expect_same_goal();
}

TEST_F(LanWeek, TheOldHostsGoalLeavesThatOfMyOwnGamesAlone) {
	own_farm();
	wait(2); // the week has begun
	Dictionary of_own_games;
	for (const char *guest : { "tokenAnn", "tokenBob" })
		of_own_games[guest] = dictionary_of({ { "m", 30 }, { "s", milk(10) }, { "q", 200 } });
	read_dictionary(FarmCoop::state(), "wk").merge(dictionary_of({ { "k", "milk" }, { "seen", of_own_games } }), true);
	MadeUpPeer &hal = join_host("Hal", { "Ann" }, "map");
	take_over_from(hal);
	bring_in("Ann");
	report(ann(), { { "m", 60 }, { "s", milk(300) } });
	expect_same_goal();

	ASSERT_EQ(text(net()->host("", Net::mode_map(), "")), "");
	wait(6);
	ASSERT_TRUE(net()->coop->team);
	EXPECT_EQ(net()->coop->team->target, 400);
	EXPECT_EQ(net()->coop->team->sold, 20);
}

TEST_F(LanWeek, TheOldHostsGoalOutlastsARestart) {
	own_farm();
	wait(2); // the week has begun
	MadeUpPeer &hal = join_host("Hal", { "Ann", "Bob" }, "map");
	tell_goal(hal);
	const auto expect_to_go_on = [this](int sold) {
		ASSERT_TRUE(wait_until([] { return net()->is_host(); }, 90));
		bring_in("Ann");
		report(ann(), { { "m", 60 }, { "s", milk(250 + sold) } });
		expect_same_goal(sold);
	};
	hal.close();
	play_again({}, 5); // as a guest
	expect_to_go_on(50);
	ann().close();
	play_again({}, 5); // as the host
	expect_to_go_on(54);
}

TEST_F(LanWeek, ANewcomerIsPaidOnlyByAGoalWithHisQuota) {
	own_farm();
	wait(2); // the week has begun
	Dictionary week = read_dictionary(FarmCoop::state(), "wk");
	week.merge(dictionary_of({ { "m", 30 }, { "s", milk(20) } }), true); // in another game
	MadeUpPeer &hal = join_host("Hal", { "Bob" }, "map");
	const auto is_paid = [&] {
		wait(2);
		return FarmCoop::week_done();
	};
	tell_goal(hal, goal(60, 60, 2));
	EXPECT_FALSE(is_paid()) << "the host doesn't know of that";
	wait(5);
	week["m"] = 5;
	tell_goal(hal, goal(60, 60, 2));
	EXPECT_FALSE(is_paid());
	week["m"] = 10;
	EXPECT_FALSE(is_paid()) << "the host hasn't raised it yet";
	hal.close();
	hal.forget();
	hal.host();
	ASSERT_TRUE(wait_until([&] { return hal.got("join_req"); }, 9));
	Dictionary roster;
	roster[kHostPeer] = dictionary_of({ { "n", "Bob" }, { "tok", "tokenBob" } });
	hal.send("join_ok", { { "roster", roster } });
	tell_goal(hal, goal(60, 60, 2));
	EXPECT_FALSE(is_paid()) << "nor does the next host know yet";
	wait(5);
	tell_goal(hal, goal(60, 60, 2));
	EXPECT_TRUE(is_paid());
}

TEST_F(LanWeek, MyOwnGameDoesNotContinueTheGoalOfTheOneIJustLeft) {
	own_farm();
	MadeUpPeer &hal = join_host("Hal", { "Bob" }, "map");
	wait(2);
	tell_goal(hal);
	ASSERT_TRUE(net()->coop->team);
	hal.close(); // its port is free then
	ASSERT_EQ(text(net()->host("", Net::mode_map(), "")), "");
	wait(6);
	EXPECT_FALSE(net()->coop->team);
}

TEST_F(LanWeek, OfTheGamesHostedTheOldestIsForgotten) {
	own_farm();
	Dictionary hosted;
	for (int i = 0; i < 20; i++)
		hosted[itos(i)] = i == 7 ? 1 : 100 + i; // its day
	FarmCoop::state()["hs"] = hosted;
	host_with({ "Ann" });
	wait(3);
	EXPECT_EQ(hosted.size(), 20);
	EXPECT_TRUE(hosted.has(net()->session_id) && !hosted.has("7"));
}

TEST_F(LanWeek, AMemberTellsItsWeekAndBelievesOnlyTheHost) {
	own_farm();
	MadeUpPeer &host = join_host("Ann", { "Bob" }, "map");
	wait(6);
	EXPECT_EQ(json(host.last("co").keys()), R"(["s","p","m","pr","n","w"])");
	const Dictionary goal = dictionary_of({ { "k", "milk" }, { "h", 3 }, { "g", 60 }, { "n", 99 }, { "w", FarmCoop::week() } });
	tell(host, "via", { { "f", 2 }, { "t", "cw" }, { "d", goal } });
	EXPECT_FALSE(net()->coop->team);
	host.send("cw", goal);
	settle();
	ASSERT_TRUE(net()->coop->team);
	EXPECT_EQ(net()->coop->team->players, 16);
	frame_s = 0.02;
	send_spoiled("Ann", "cw", { { "k", "milk" }, { "h", 3 }, { "g", 60 }, { "n", 2 }, { "w", FarmCoop::week() } }, [] {
		EXPECT_EQ(text(net()->coop->team->good), "milk");
		EXPECT_GE(net()->coop->min_part(), 1);
	});
}

TEST_F(LanWeek, TimeCountsOnlyWhileBothArePlaying) {
	open_market();
	const auto counts = [&] {
		wait(1);
		const int before = net()->coop->box_seconds_left();
		wait(3);
		return net()->coop->box_seconds_left() < before;
	};
	ann().tell_status({ { "ac", true } });
	bob().tell_status({ { "ac", false } });
	EXPECT_FALSE(counts());
	put_farmer(farmer_at() + Vector3(1, 0, 0));
	EXPECT_TRUE(counts());
	EXPECT_EQ(text(FarmCoop::mult_text(net()->coop->box_mult())), "1.38");
	ann().tell_status({ { "ac", false } });
	EXPECT_FALSE(counts());
}

} // namespace

} // namespace godot
