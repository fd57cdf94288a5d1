// Nothing is doubled or lost: two real copies trade or give, and after each single step something goes wrong. The whole table
// takes a long time, so an ordinary run covers only a few rows; KESTOVA_ALL_MISHAPS=1 in the environment runs all of it.
// Four copies also trade through random disturbances, after each of which all must be in one session again:
// KESTOVA_DISTURBANCES=N rounds.

#include "support/copies.h"

#include "game/friends/farm_coop.h"
#include "game/net/net.h"
#include "game/sky/farm_sky.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"

#include <algorithm>
#include <fstream>
#include <random>
#include <sstream>

namespace godot {

namespace {

// This farm takes milk but makes none, and nobody carries anything, so its own work changes nothing.
constexpr char kSave[] = R"({"version": 3, "farms": [{"name": "FARM 1", "farm": {"lots": 2, "money": 500, "trade_in": {"milk": 20},
	"levels": {"coop_a": 4, "land_dairy": 1, "stall_milk": 1}}}]})";
const Vector3i kOwned(500, 20, 3); // money, milk, hens to spare

struct Errand {
	const char *name, *side, *kind; // no side: a gift
	int n, price;
	Vector3i gain; // of the player who begins it
};
// clang-format off
const Errand kErrands[] = {
	{ "BuysGoods",    "buy",   "milk",  5,   40,  { -40,  5,  0 } },
	{ "SellsGoods",   "sell",  "milk",  5,   40,  { 40,   -5, 0 } },
	{ "BuysAnimals",  "buy",   "a:egg", 2,   300, { -300, 0,  2 } },
	{ "SellsAnimals", "sell",  "a:egg", 2,   300, { 300,  0,  -2 } },
	{ "GivesGoods",   nullptr, "milk",  5,   0,   { 0,    -5, 0 } },
	{ "GivesAnimals", nullptr, "a:egg", 2,   0,   { 0,    0,  -2 } },
	{ "GivesMoney",   nullptr, "$",     120, 0,   { -120, 0,  0 } },
};
// clang-format on

// What has been handled last. "yes" is no message: the receiver has pressed ACCEPT.
const std::vector<std::string> kTradeSteps = { "sent", "offer", "yes", "accept", "go" }, kGiftSteps = { "sent", "gift", "gift_ok" };

enum Setting { APART, ON_A_MAP, SENDER_VISITS, RECEIVER_VISITS, SETTINGS };
enum Mishap { LINK_CUT, SENDER_KILLED, RECEIVER_KILLED, SENDER_CLOSED, RECEIVER_CLOSED, MISHAPS };
constexpr const char *kSettingNames[] = { "Apart", "OnAMap", "SenderVisits", "ReceiverVisits" };
constexpr const char *kMishapNames[] = { "LinkCut", "SenderKilled", "ReceiverKilled", "SenderClosed", "ReceiverClosed" };

struct Case {
	const Errand *errand;
	size_t step;
	Mishap mishap;
	Setting setting;
	bool sender_hosts;

	const std::vector<std::string> &steps() const { return errand->side ? kTradeSteps : kGiftSteps; }
	std::string name() const {
		return std::string(sender_hosts ? "Host" : "Guest") + errand->name + "_" + kSettingNames[setting] + "_" + kMishapNames[mishap] + "After_" + steps()[step];
	}
};

// The rows of an ordinary run: an answer is lost, or something must come back
constexpr const char *kShare[] = {
	"BuysGoods_Apart_LinkCutAfter_accept",
	"SellsGoods_OnAMap_ReceiverKilledAfter_accept",
	"BuysAnimals_OnAMap_SenderKilledAfter_go",
	"SellsAnimals_SenderVisits_SenderKilledAfter_yes",
	"BuysGoods_Apart_SenderClosedAfter_offer",
	"GivesGoods_ReceiverVisits_ReceiverKilledAfter_sent",
	"GivesMoney_OnAMap_SenderKilledAfter_gift",
};

// What one pair of copies goes through
struct Round {
	std::string name;
	std::vector<Case> cases;
};

void PrintTo(const Round &round, std::ostream *out) {
	*out << round.cases.size() << " cases";
}

Round round_of(int errand, Setting setting) {
	Round round = { std::string(kErrands[errand].name) + kSettingNames[setting], {} };
	const int mishaps = setting == APART ? MISHAPS : SENDER_CLOSED; // a kill is the harder end
	for (int mishap = 0; mishap < mishaps; mishap++)
		for (Case row = { &kErrands[errand], 0, Mishap(mishap), setting, (errand + errand / 2 + setting) % 2 == 1 }; row.step < row.steps().size(); row.step++)
			round.cases.push_back(row);
	return round;
}

std::vector<Round> rounds() {
	std::vector<Round> all;
	Round share = { "AShare", {} };
	for (int errand = 0; errand < int(std::size(kErrands)); errand++)
		for (int setting = 0; setting < SETTINGS; setting++) {
			all.push_back(round_of(errand, Setting(setting)));
			for (const Case &row : all.back().cases)
				if (std::ranges::any_of(kShare, [&](const char *name) { return row.name().ends_with(name); }))
					share.cases.push_back(row);
		}
	return getenv("KESTOVA_ALL_MISHAPS") ? all : std::vector{ share };
}

struct Traders : Copies {
	Copy &farmer(const std::string &name) {
		Copy &copy = add_copy(name);
		std::ofstream(copy.folder + "/save.json") << kSave;
		start(copy);
		return copy;
	}
	// Gives the copy what it owned at first
	static void begin_anew(Copy &copy) {
		copy.run([](FarmPlay &, Vector3i lacks) {
			Net::instance->leave();
			TradeHome::add_money(lacks.x);
			for (const auto &[kind, n] : { std::pair("milk", lacks.y), { "a:egg", lacks.z } }) {
				TradeHome::take_goods(kind, -n);
				TradeHome::add_goods(kind, n);
			}
		}, kOwned - owned(copy));
		wake_up(copy);
	}
	// Starts a morning, with the rewards of playing together out of reach
	static void wake_up(Copy &copy) {
		copy.run([](FarmPlay &game) {
			game.world()->sky->from_dict(Dictionary());
			Dictionary reached;
			for (const FarmCoop::Goal &goal : FarmCoop::goals())
				reached[goal.key] = 0;
			Save::instance->coop = dictionary_of({ { "day", FarmCoop::today() }, { "s_day", FarmCoop::today() }, { "trades", FarmCoop::kBonusesADay }, { "boxes", FarmCoop::kBoxesADay }, { "ms", reached } });
			TradeHome::save();
		});
	}
	static void start(Copy &copy) { copy.start({ "--play", "--autotrade", "--name=" + copy.name }); }

	static Vector3i owned(Copy &copy) {
		return copy.run([](FarmPlay &) { return Vector3i(int(TradeHome::home_money()), TradeHome::home_count("milk"), TradeHome::home_count("a:egg")); });
	}
	static bool is_settled(Copy &copy) {
		return copy.run([](FarmPlay &) {
			const Save *profile = Save::instance;
			return Net::instance->my_offers().empty() && profile->net_await.is_empty() && profile->net_gift.is_empty() && profile->net_ship.is_empty();
		});
	}
};

struct LanMishaps : Traders, testing::WithParamInterface<Round> {
	static bool has_company(Copy &copy) {
		return copy.run([](FarmPlay &) { return Net::instance->room().size() == 1 && Net::instance->can_reach(Net::instance->room()[0]); });
	}
	static bool stands(Copy &copy, bool on_a_visit) {
		return copy.run([](FarmPlay &game, bool away) { return !game.scene_root()->is_loading() && game.world() && game.world()->visiting == away; }, on_a_visit);
	}

	void meet(Copy &host, Copy &guest, Setting setting) {
		guest.run([](FarmPlay &) { Net::instance->leave(); });
		wait(1); // until then the port is taken by what he has hosted
		host.run([](FarmPlay &, String mode) { Net::instance->host("", mode, ""); }, setting == ON_A_MAP ? "map" : "sep");
		connect(guest, host);
	}
	void visit(Copy &visitor, Copy &owner) {
		visitor.run([](FarmPlay &, int peer) { Net::instance->visit(peer); }, owner.id());
		ASSERT_TRUE(wait_until([&] { return stands(visitor, true) && has_company(visitor) && has_company(owner); }, 60));
	}
	void go_home(Copy &copy) {
		if (stands(copy, true))
			copy.run([](FarmPlay &game) { game.world()->leave_visit(); });
		ASSERT_TRUE(wait_until([&] { return stands(copy, false); }, 60));
	}

	// Returns the offer's id.
	String begin(Copy &sender, Copy &receiver, const Errand &errand) {
		return sender.run([](FarmPlay &, int peer, String side, String kind, int n, int price) {
			Net *net = Net::instance;
			EXPECT_EQ(text(side.is_empty() ? net->send_gift(peer, kind, n) : net->send_offer(peer, side, kind, n, price)), "");
			return net->my_offers().empty() ? String() : net->my_offers()[0].id;
		}, receiver.id(), errand.side ? errand.side : "", errand.kind, errand.n, errand.price);
	}
	static String say_yes(Copy &receiver, const String &id) {
		return receiver.run([](FarmPlay &, String offer) { return Net::instance->answer_offer(offer, true); }, id);
	}

	void strike(Mishap mishap, Copy &sender, Copy &receiver) {
		if (mishap == LINK_CUT) {
			sender.cut();
			receiver.cut();
			wait(11); // the guest gives this connection up, and all that it still held
			sender.restore();
			receiver.restore();
			return;
		}
		Copy &victim = mishap == SENDER_KILLED || mishap == SENDER_CLOSED ? sender : receiver;
		if (mishap == SENDER_KILLED || mishap == RECEIVER_KILLED)
			victim.kill();
		else
			victim.end();
		wait(1);
		start(victim);
	}

	void go_through(const Case &row, Copy &sender, Copy &receiver);
};

void LanMishaps::go_through(const Case &row, Copy &sender, Copy &receiver) {
	begin_anew(sender);
	begin_anew(receiver);
	Copy &host = row.sender_hosts ? sender : receiver, &guest = row.sender_hosts ? receiver : sender;
	meet(host, guest, row.setting);
	if (row.setting == SENDER_VISITS)
		visit(sender, receiver);
	if (row.setting == RECEIVER_VISITS)
		visit(receiver, sender);

	const String id = begin(sender, receiver, *row.errand);
	for (size_t step = 1; step <= row.step; step++) {
		if (row.steps()[step] == "yes")
			ASSERT_EQ(text(say_yes(receiver, id)), "");
		else
			ASSERT_TRUE(next_message({ row.steps()[step].c_str() }).receiver) << row.steps()[step];
	}
	strike(row.mishap, sender, receiver);

	// Mostly they find each other again by themselves.
	wait(2);
	if (!wait_until([&] { return has_company(sender) && has_company(receiver); }, 20))
		meet(host, guest, row.setting);
	wait(1);
	if (row.errand->side)
		say_yes(receiver, id); // should the question still stand
	ASSERT_TRUE(wait_until([&] { return is_settled(sender) && is_settled(receiver); }, 120));
	go_home(sender);
	go_home(receiver);

	const Vector3i gained = owned(sender) - kOwned;
	EXPECT_EQ(text(kOwned - owned(receiver)), text(gained));
	const bool decided = !row.errand->side || row.step >= 3;
	if (decided || gained != Vector3i()) {
		EXPECT_EQ(text(gained), text(row.errand->gain));
	}
	for (Copy *copy : { &sender, &receiver })
		EXPECT_TRUE(copy->run([](FarmPlay &game) { return game.world()->escrow.is_empty(); })) << "the next load would hand it back";
}

TEST_P(LanMishaps, BothFarmsHaveTheirPartOrNeitherHas) {
	frame_s = 0.5;
	Copy &ann = farmer("Ann"), &bob = farmer("Bob");
	ASSERT_EQ(text(owned(ann)), text(kOwned));
	for (const Case &row : GetParam().cases) {
		SCOPED_TRACE(row.name());
		ASSERT_NO_FATAL_FAILURE(go_through(row, ann, bob));
	}
}

INSTANTIATE_TEST_SUITE_P(, LanMishaps, testing::ValuesIn(rounds()), [](const auto &round) { return round.param.name; });

// --- four copies, and all that homes and phones do to them ---

struct LanStorm : Traders, testing::WithParamInterface<const char *> {
	enum Kind { LINK_LOST, ASLEEP, KILLED, ROUTER_OFF, HAND_OVER, KINDS };
	struct Trouble {
		Kind kind;
		Copy *victim;
		double from_s, until_s;
		bool is_on(double at_s) const { return at_s >= from_s && at_s < until_s; }
	};
	friend std::ostream &operator<<(std::ostream &out, const Trouble &trouble) {
		static constexpr const char *kNames[] = { "link lost", "asleep", "killed", "router off", "handed to" };
		return out << kNames[trouble.kind] << ' ' << trouble.victim->name << ' ' << trouble.from_s << " to " << trouble.until_s << " s; ";
	}

	std::vector<Copy *> group;
	std::mt19937 random{ getenv("KESTOVA_RANDOM_SEED") ? uint32_t(atoi(getenv("KESTOVA_RANDOM_SEED"))) : 1 };
	int below(int n) { return int(random() % uint32_t(n)); }

	std::vector<Trouble> troubles() {
		std::ranges::shuffle(group, random); // one trouble each
		std::vector<Trouble> all;
		for (int i = below(4); i >= 0; i--) {
			const double from_s = below(20);
			all.push_back({ Kind(below(KINDS)), group[size_t(i)], from_s, from_s + 3 + below(48) });
		}
		return all;
	}
	void suffer(const std::vector<Trouble> &troubles, double at_s) {
		for (Copy *copy : group) {
			const auto has = [&](Kind kind) {
				return std::ranges::any_of(troubles, [&](const Trouble &one) { return one.kind == kind && one.is_on(at_s) && (kind == ROUTER_OFF || one.victim == copy); });
			};
			if (has(KILLED)) {
				copy->kill();
				continue;
			}
			if (!copy->is_running())
				start(*copy);
			copy->is_frozen = has(ASLEEP);
			has(LINK_LOST) || has(ROUTER_OFF) ? copy->cut() : copy->restore();
		}
		for (const Trouble &one : troubles)
			if (one.kind == HAND_OVER && at_s == one.from_s && one.victim->is_running())
				for (Copy *copy : group)
					if (copy != one.victim && copy->is_running())
						copy->run([](FarmPlay &, int peer) { Net::instance->hand_over(peer, true); }, one.victim->id());
	}
	// Somebody gives somebody something, or offers it: the others say yes to all.
	void trade() {
		Copy &copy = *group[size_t(below(4))];
		if (copy.is_running() && !copy.is_frozen)
			copy.run([](FarmPlay &, int whom, int what) {
				const std::vector<int> room = Net::instance->room();
				if (room.empty())
					return;
				const int peer = room[size_t(whom) % room.size()];
				if (what < 2)
					Net::instance->send_gift(peer, what == 0 ? "$" : "milk", 3);
				else
					Net::instance->send_offer(peer, what == 2 ? "buy" : "sell", "milk", 2, 15);
			}, below(6), below(4));
	}

	bool are_together() {
		int hosts = 0;
		for (Copy *copy : group) {
			hosts += copy->state() == NetState::HOSTING;
			if (!copy->run([](FarmPlay &) { return Net::instance->room().size() == 3 && std::ranges::all_of(Net::instance->room(), [](int peer) { return Net::instance->can_reach(peer); }); }))
				return false;
		}
		return hosts == 1;
	}
	// Money and milk: wolves may come for the hens.
	Vector2i owned_by_all() {
		Vector2i sum;
		for (Copy *copy : group)
			sum = sum + Vector2i(owned(*copy).x, owned(*copy).y);
		return sum;
	}
	std::string story() {
		std::string all;
		for (Copy *copy : group) {
			std::istringstream log(copy->log);
			for (std::string line; std::getline(log, line);)
				if (line.starts_with("NET"))
					all += copy->name + ": " + line + "\n";
		}
		return all;
	}
	void go_through_one();
};

void LanStorm::go_through_one() {
	for (Copy *copy : group)
		wake_up(*copy);
	const Vector2i before = owned_by_all();
	const std::vector<Trouble> all = troubles();
	std::ostringstream told;
	for (const Trouble &one : all)
		told << one;
	SCOPED_TRACE(told.str());
	double end_s = 0;
	for (const Trouble &one : all)
		end_s = std::max(end_s, one.until_s);
	for (double at_s = 0; at_s <= end_s; at_s += frame_s) {
		suffer(all, at_s);
		if (below(4) == 0)
			trade();
		wait(frame_s);
	}
	ASSERT_TRUE(wait_until([&] { return are_together(); }, 60)) << story();
	ASSERT_TRUE(wait_until([&] { return std::ranges::all_of(group, [](Copy *copy) { return is_settled(*copy); }); }, 120)) << story();
	EXPECT_EQ(text(owned_by_all()), text(before)) << story();
}

TEST_P(LanStorm, AllMeetAgainAndOwnTogetherWhatTheyOwned) {
	own_addresses = true;
	frame_s = 0.25;
	for (const char *name : { "Ann", "Bob", "Cat", "Dan" })
		group.push_back(&farmer(name));
	group[0]->run([](FarmPlay &, String mode) { EXPECT_EQ(text(Net::instance->host("", mode, "")), ""); }, String(GetParam()));
	for (size_t i = 1; i < group.size(); i++)
		connect(*group[i], *group[0]);
	const int rounds = getenv("KESTOVA_DISTURBANCES") ? atoi(getenv("KESTOVA_DISTURBANCES")) : 2;
	for (int round = 0; round < rounds && !HasFailure(); round++)
		go_through_one();
}

INSTANTIATE_TEST_SUITE_P(, LanStorm, testing::Values("sep", "map"), [](const auto &mode) { return std::string(mode.param); });

} // namespace

} // namespace godot
