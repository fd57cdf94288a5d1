// Scripted scenarios for developers. They work on the real farm with made-up data, and print what each step returned.

#include "game/screens/main.h"

#include "cores/farm_fields.h"
#include "cores/farm_shop.h"
#include "game/economy/achievements.h"
#include "game/economy/boosts.h"
#include "game/economy/farm_bank.h"
#include "game/economy/trader_market.h"
#include "game/friends/avatars.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/profile/save.h"
#include "game/sky/farm_sky.h"
#include "game/world/decor.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/timer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

template <class... Parts>
void say(const Parts &...parts) {
	UtilityFunctions::print(parts...);
}

// Buys all of a catalogue, in its order
void buy_each(World *farm, const String &topic, const Dictionary &catalogue, String (World::*buy)(const String &)) {
	const Array ids = catalogue.keys();
	for (int i = 0; i < ids.size(); i++)
		say(topic, ids[i], " '", (farm->*buy)(ids[i]), "'");
}

Dictionary loan_record(const FarmBank *bank) {
	return read_dictionary(bank->to_save(), "loan");
}

// Follows a loan. If it is late, the farm gets the money for one day twice: at two missed days, and when one is left.
struct LoanWatch {
	World *farm;
	bool gave_one = false, gave_last = false;

	void operator()() {
		const FarmBank *bank = farm->bank;
		const int missed = bank->loan ? bank->loan->missed_n : 0;
		if (missed >= 2 && !gave_one)
			give_a_day(gave_one, "BANK gave one day ");
		else if (missed == 1 && gave_one && !gave_last)
			give_a_day(gave_last, "BANK gave the last late day ");
		const Dictionary loan = loan_record(bank);
		say("BANK t=", int64_t(bank->clock), " money=", farm->money, " overdue=", bank->overdue(), " remaining=", bank->remaining(), " frozen=", frozen_regions(),
				" loan=", loan.get("paid_n", "-"), "/", loan.get("missed_n", "-"));
	}

	void give_a_day(bool &given, const char *news) const {
		given = true;
		farm->money = farm->bank->late_day_amount() + 10;
		say(news, farm->money);
	}

	Array frozen_regions() const {
		Array frozen;
		const Array regions = farm->open_regions.keys();
		for (int i = 0; i < regions.size(); i++)
			if (farm->is_mortgaged(regions[i]))
				frozen.append(regions[i]);
		return frozen;
	}
};

void trade_goods(TraderMarket *market) {
	const Array available = market->buyable_goods();
	say("MTEST available ", available.size(), " ", available);
	for (int i = 0; i < available.size() && i < 4; i++)
		say("MTEST buy ", available[i], " ", market->rush_buy(available[i]));
	const Array held = market->held_goods();
	for (int i = 0; i < held.size() && i < 3; i++) {
		const int stock = market->held_count(held[i]);
		const int64_t got = market->sell(held[i], 9999);
		say("MTEST sell ", held[i], " stock ", stock, " got $", got, " left ", market->held_count(held[i]));
	}
}

} // namespace

void Main::_team_test(World *farm) {
	const int64_t now = int64_t(Time::get_singleton()->get_unix_time_from_system());
	const auto line = [now](const char *id, const String &key, const char *name, const String &text, const char *reaction, const String &avatar) {
		return ChatLine{ id, key, name, avatar, text, reaction, now, String() };
	};
	Net::instance->_store_chat(line("t1", "test", "Salma", String::utf8("أهلاً! هل تريد أن نتبادل خمس بيضات؟"), "", "p:g2"), true);
	Net::instance->_store_chat(line("t2", "test", "Salma", "", "like", "p:g2"), true);
	Net::instance->_store_chat(line("t3", Save::instance->net_token(), "ME", "", "come", Avatars::my_key()), false);

	after(farm, 2, [farm] {
		TeamUI *team = farm->hud->team_ui;
		if (team)
			team->show_chat("");
		say("TEAMTEST chat lines=", team ? team->shown_lines() : -1, " unread=", Net::instance->chat.team_unread);
	});
	after(farm, 5, [farm] {
		if (TeamUI *team = farm->hud->team_ui)
			team->show_profile(Callable());
		say("TEAMTEST profile open, avatar=", Avatars::my_key());
	});
	after(farm, 8, [farm] {
		farm->hud->close_panel();
		say("TEAMTEST closed");
	});
}

void Main::_pick_test(World *farm, const String &act) {
	const struct {
		const char *address, *name;
		int members;
		const char *session;
		String mode;
	} hosts[] = {
		{ "192.168.77.21", "Salma", 2, "t1", Net::mode_sep() },
		{ "192.168.77.22", "Omar", 3, "t2", Net::mode_map() },
		{ "192.168.77.23", "Nour", 4, "t3", Net::mode_map() },
	};
	for (const auto &host : hosts)
		Net::instance->found.push_back({ host.address, host.name, host.members, host.session, 0, host.mode, "" });
	farm->hud->show_friends();
	Net::instance->set_finding(false); // or it would drop these hosts, which never send anything
	if (!act.is_empty())
		farm->hud->_net_act(act, hosts[1].address);
	Save *save = Save::instance;
	say("PICKTEST farms=", save->farms.size(), " id=", save->farm_id(save->active), " act=", act);
}

void Main::_pick_switch_test() {
	arg_panel = String(); // or the next farm would switch again
	Save *save = Save::instance;
	if (save->farms.is_empty())
		return;
	const int next = (save->active + 1) % int(save->farms.size());
	say("PICKTEST switch from ", save->active, " money ", read_int64(save->farm, "money"), " to ", next);
	Net::instance->play_farm(next, fn(this, [save] {
		const World *farm = Net::instance->world.get();
		say("PICKTEST now on ", save->active, " id ", save->farm_id(save->active), " money ", farm ? farm->money : 0);
	}));
}

void Main::_bank_test(World *farm) {
	FarmBank *bank = farm->bank;
	if (bank->has_loan())
		return say("BANK reload ok, loan ", loan_record(bank));
	const std::vector<LoanOffer> offers = bank->offers();
	Array options;
	for (const LoanOffer &offer : offers)
		options.append(dictionary_of({ { "region", offer.region }, { "title", offer.title }, { "amount", offer.amount }, { "rate", offer.rate } }));
	say("BANK options ", options);
	if (offers.empty())
		return;
	const bool taken = bank->take(offers.front().region);
	say("BANK take ", taken, " ", loan_record(bank));
	if (arg_btest == "broke")
		farm->money = 0;
	arg_btest = String();

	Timer *timer = memnew(Timer);
	timer->set_wait_time(2);
	timer->set_autostart(true);
	timer->connect("timeout", fn(farm, LoanWatch{ farm }));
	farm->add_child(timer);
}

void Main::_perk_test(World *farm) {
	const Player *farmer = farm->player;
	farm->money = 5'000'000;
	const float old_speed = farmer->speed_factor;
	const int old_capacity = farmer->stack->get_capacity();
	buy_each(farm, "PTEST outfit ", Wardrobe::outfits(), &World::buy_outfit);
	farm->wear_outfit("cowboy");
	say("PTEST cowboy speed ", old_speed, "->", farmer->speed_factor, " cap ", old_capacity, "->", farmer->stack->get_capacity(), " cash ", farm->cash_mult);
	buy_each(farm, "PTEST pet ", Wardrobe::pets(), &World::buy_pet);

	for (const Boost &boost : Boosts::table()) {
		const bool bought = farm->boosts->buy(boost.kind);
		say("PTEST boost buy ", boost.kind, " ", bought, " use ", farm->boosts->fire(boost.kind));
	}
	say("PTEST boosts on: speed ", farmer->speed_factor, " cap ", farmer->stack->get_capacity(), " cash ", farm->cash_mult, " prod ", farm->animals_mult, " hud ", farm->boosts->hud_line());
	say("PTEST boosts2 machine ", MachineCore::boost, " tips ", World::tips_factor);

	buy_each(farm, "PTEST decor ", Decor::catalog(), &World::buy_decor);
	say("PTEST charm ", farm->charm(), " decor ", farm->decor.size(), " stars ", farm->achievements->total_stars(), " ach ", read_dictionary(farm->achievements->to_dict(), "c"));
	const FarmSky *sky = farm->sky;
	say("PTEST sky t=", int(sky->t), " night=", sky->is_night(), " weather=", sky->weather_name(), " status='", sky->status_text(), "'");
	say("PTEST mults price ", World::price_factor, " spawn ", CounterCore::spawn_mult, " patience ", CustomerBrain::patience, " crops ", FieldCore::weather_mult);
}

void Main::_market_test(World *farm) {
	TraderMarket *market = farm->market;
	if (!market)
		return say("MTEST no market");
	farm->money = 50'000'000;
	trade_goods(market);
	const Array kinds = market->extra_kinds();
	for (int i = 0; i < kinds.size(); i++) {
		const int64_t price = market->extra_price(kinds[i]);
		say("MTEST build ", kinds[i], " $", price, " -> '", market->buy_extra(kinds[i]), "'");
	}
	if (const std::vector<HelperOffer> helpers = market->helper_offers(); !helpers.empty())
		say("MTEST hire ", helpers[0].title, " ", market->hire(helpers[0].id, helpers[0].price));
	for (const MarketTool &tool : TraderMarket::tools())
		say("MTEST tool ", tool.kind, " ", market->buy_tool(tool.kind));
	say("MTEST extras ", farm->extras.size(), " tools ", farm->tools);
}

} // namespace godot
