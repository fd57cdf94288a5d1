// What a playing device reports to the web service.

#include "game/profile/reports.h"
#include "support/made_up_peer.h"
#include "web_play.h"

#include <godot_cpp/classes/time.hpp>

namespace godot {
namespace {

struct Presence : WebPlay {
	std::atomic<int> status = 200, waiting = 0;
	WebServer server{ [this](const WebServer::Request &) { return WebServer::Answer{ status, R"({"inbox":)" + std::to_string(waiting) + "}" }; } };

	Presence() { frame_s = 0.25; }

	std::string url_switch() const { return "--pingurl=" + server.address() + "/api/ping"; }
	size_t pings() { return server.requests().size(); }
	Dictionary ping_now() {
		await_answers();
		Reports::instance->send_ping();
		await_answers();
		return json(server.requests().back().body);
	}
	static String guest_id(int n) { return vformat("guest-%010d", n); }
};

TEST_F(Presence, PingsEveryTwentySecondsAndWaitsAMinuteAfterAFailure) {
	start({ url_switch() });
	pass(1);
	ASSERT_EQ(pings(), 1u);
	const Dictionary first = json(server.requests()[0].body);
	EXPECT_EQ(text(String(",").join(PackedStringArray(first.keys()))), "device,game,guests,locale,model,name,os,rtt,state,version");
	EXPECT_EQ(text(first["state"]), "menu");
	EXPECT_FALSE(Reports::instance->inbox_due);

	waiting = 2;
	pass(19.5);
	EXPECT_EQ(pings(), 1u);
	pass(0.75);
	EXPECT_TRUE(Reports::instance->inbox_due);
	waiting = 0;
	ping_now();
	EXPECT_TRUE(Reports::instance->inbox_due) << "until the inbox has looked";

	status = 500;
	ping_now();
	const size_t sent = pings();
	pass(59.5);
	EXPECT_EQ(pings(), sent);
	pass(0.75);
	EXPECT_EQ(pings(), sent + 1);
}

TEST_F(Presence, DescribesThePlayersOwnFarmsEvenDuringAVisit) {
	play({ url_switch() });
	play_farm({ { "coop_a", 2 } });
	world()->save_now();
	world()->money = 4321;
	world()->gold_eggs = 6;
	const Dictionary home = ping_now();
	EXPECT_EQ(text(home["state"]), "farm");
	EXPECT_EQ(read_int(home["game"], "money"), 4321);
	EXPECT_EQ(read_int(home["game"], "gold"), 6);
	EXPECT_EQ(read_int(read_array(home["game"], "farms")[0], "money"), 4321);

	visit_stored(json(R"({"money":999,"levels":{"coop_a":5}})"));
	Save::instance->home_stash = json(R"({"money":50,"gold_eggs":3,"ach":{"c":{"earn":11,"sell":12,"order":13,"upgrade":14,"regions":2}},"staff":{"a":1,"b":9},
		"trucks":7,"pets":["dog"],"decor":[{},{},{}],"daily":{"streak":4},"bank":{"loan":{"principal":800}},"outfit":"chef"})");
	Save::instance->farms.append(json(R"({"name":"HILL","farm":{"money":8,"levels":"lost"}})"));
	const Dictionary away = ping_now();
	EXPECT_EQ(text(away["state"]), "menu");
	EXPECT_EQ(as_json(away["game"]), as_json(json(R"({"active":0,"lv":1,"pct":0,"money":50,"gold":3,"earned":11,"sold":12,"orders":13,"upgrades":14,"lands":2,
		"workers":2,"trucks":7,"pets":1,"decor":3,"streak":4,"loan":800,"outfit":"chef",
		"farms":[{"n":"FARM 1","lv":1,"pct":0,"money":50},{"n":"HILL","lv":1,"pct":0,"money":8}]})")));
}

TEST_F(Presence, CarriesEightGuestsForAWhile) {
	start({ url_switch() });
	Reports *reports = Reports::instance;
	for (const String &refused : { String("x").repeat(15), String("x").repeat(65), reports->device_id })
		reports->saw_guest(dictionary_of({ { "device", refused } }));
	EXPECT_EQ(reports->guests.size(), 0);

	Dictionary honest = reports->ping_body();
	for (int n = 0; n < 10; n++) {
		honest["device"] = guest_id(n);
		reports->saw_guest(honest);
	}
	const Array carried = ping_now()["guests"];
	ASSERT_EQ(carried.size(), 8);
	EXPECT_EQ(reports->guests.size(), 10);
	Dictionary last = carried[7];
	EXPECT_TRUE(last.erase("seen"));
	honest["device"] = guest_id(7);
	EXPECT_EQ(as_json(last), as_json(honest));

	set_clock(kFirstDay + 30);
	reports->saw_guest(honest);
	set_clock(kFirstDay + 47);
	EXPECT_EQ(Array(ping_now()["guests"]).size(), 1);
	EXPECT_EQ(reports->guests.size(), 1);
}

using LanPresence = CompanyPlay;

TEST_F(LanPresence, AGuestWithoutInternetHandsHisPingToTheHost) {
	MadeUpPeer &ann = join_host("Ann");
	Reports::instance->_ping_done(HTTPRequest::RESULT_SUCCESS, 200, {}, {});
	settle();
	EXPECT_FALSE(ann.got("pres"));
	Reports::instance->_ping_done(HTTPRequest::RESULT_CANT_CONNECT, 0, {}, {});
	settle();
	EXPECT_EQ(text(ann.last("pres")["device"]), text(Reports::instance->device_id));
	EXPECT_EQ(text(ann.last("pres")["state"]), "friends");
}

TEST_F(LanPresence, TheHostKeepsAGuestsPing) {
	host_with({ "Ann" });
	peer("Ann").send("pres", { { "device", "0123456789abcdef" } });
	settle();
	EXPECT_TRUE(Reports::instance->guests.has("0123456789abcdef"));
}

TEST_F(Presence, APeerCannotFillTheTableOrThePing) {
	start({ url_switch() });
	const String flood = String("x").repeat(100'000);
	Array farms;
	for (int i = 0; i < 500; i++)
		farms.append(dictionary_of({ { "n", flood }, { "lv", flood }, { "junk", 1 } }));
	const Dictionary game = dictionary_of({ { "farms", farms }, { "outfit", flood }, { "money", farms }, { "gold", INFINITY }, { "junk", 1 } });
	for (int n = 0; n < 200; n++)
		Reports::instance->saw_guest(dictionary_of({ { "device", guest_id(n) }, { "name", flood }, { "os", farms }, { "guests", farms }, { "junk", flood }, { "seen", 9e18 }, { "game", game } }));
	EXPECT_EQ(Reports::instance->guests.size(), 32);
	EXPECT_EQ(Array(ping_now()["guests"]).size(), 8);
	EXPECT_LT(server.requests().back().body.size(), 8000u);
	EXPECT_EQ(server.requests().back().body.find("junk"), std::string::npos);

	set_clock(kFirstDay + 60);
	Reports::instance->saw_guest(dictionary_of({ { "device", guest_id(500) } }));
	EXPECT_EQ(Reports::instance->guests.keys(), Array::make(guest_id(500)));
}

} // namespace
} // namespace godot
