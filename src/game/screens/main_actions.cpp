// What launch switches do to each farm once it has been built. Every timer belongs to that farm, and is dropped with it.

#include "game/screens/main.h"

#include "game/economy/farm_gifts.h"
#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/management/farm_advisor.h"
#include "game/management/farm_services.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/profile/save.h"
#include "game/stations/item.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr size_t kMostStops = 12; // of the tour of the alerts

void every_frame(World *farm, std::function<void()> action) {
	farm->get_tree()->connect("process_frame", fn(farm, std::move(action)));
}

void add_pets(World *farm, const String &kinds) {
	for (const String &kind : kinds.split(",")) {
		if (farm->pets.has(kind) || !Wardrobe::pets().has(kind))
			continue;
		farm->pets.append(kind);
		fn(farm, [farm, kind] { farm->spawn_pet(kind, false); }).call_deferred(); // by then the horse has its levels
	}
}

void push_notes(World *farm) {
	farm->hud->push_note("dog", "YOUR DOG CHASED THE FOX AWAY!", "+$120  EGGS SAVED");
	farm->hud->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+$85");
}

void break_things(World *farm, const String &trades) {
	double in_s = 0;
	for (const String &word : trades.split(",")) {
		const String trade = word == "plumb" ? String("plumber") : word == "appl" ? String("appliance") : word;
		after(farm, in_s += 2, [farm, trade] { UtilityFunctions::print("BREAK ", trade, " ", farm->services->breakdown(trade, farm->player->get_position())); });
	}
}

void fake_alert_sign(World *farm, const String &) {
	for (const auto &[in_s, count] : { std::pair(3, 2), std::pair(6, 6) })
		after(farm, in_s, [farm, count = count] {
			farm->advisor->put_off_scan(99);
			farm->hud->set_alert_count(count);
		});
}

void list_alerts(World *farm, const String &) {
	for (const Alert &alert : farm->advisor->alerts) {
		Array why, fixes;
		for (const String &cause : alert.why)
			why.append(cause);
		for (const AlertFix &fix : alert.fixes)
			fixes.append(fix.text);
		UtilityFunctions::print("ALERT ", alert.title, " why=", why, " fixes=", fixes);
	}
	farm->hud->show_alerts();
}

void visit_stop(World *farm, const AlertFix &stop, double in_s) {
	after(farm, in_s, [farm, stop] { farm->teleport(stop.at, stop.text); });
	for (int look = 1; look <= 5; look++)
		after(farm, in_s + 0.55 * look, [farm, stop, look] {
			const Vector3 farmer = farm->player->get_position();
			UtilityFunctions::print("ALERTGO ", look, " d=", std::round(ground_distance(farmer, stop.at) * 10.0) / 10, " at=", stop.at, " player=", farmer, " cam=", farm->cam_at, " | ", stop.text);
		});
}

void tour_alerts(World *farm, const String &) {
	UtilityFunctions::print("ALERTGO problems=", int(farm->advisor->alerts.size()));
	std::vector<AlertFix> stops;
	for (const Alert &alert : farm->advisor->alerts)
		std::ranges::copy_if(alert.fixes, std::back_inserter(stops), [](const AlertFix &fix) { return fix.at.is_finite(); });
	UtilityFunctions::print("ALERTGO stops=", int(stops.size()));
	for (size_t i = 0; i < std::min(stops.size(), kMostStops); i++)
		visit_stop(farm, stops[i], 3.0 * i);
}

void tap_station(World *farm, const String &id) {
	const Node3D *station = farm->station<Node3D>(id);
	if (!station)
		return;
	const Vector2 point = farm->camera->unproject_position(station->get_global_position());
	UtilityFunctions::print("TAP at ", point);
	farm->hud->joystick->emit_signal("tapped", point);
}

// "id" only shows where it could go; "id,region,anything" moves it there.
void move_building(World *farm, const String &order) {
	const String id = order.get_slice(",", 0), region = order.get_slice(",", 1);
	const Dictionary targets = farm->move_targets(id);
	UtilityFunctions::print("MOVE lots ", targets);
	farm->offer_move(id);
	farm->hud->_show_move(farm);
	if (order.split(",").size() < 3 || !targets.has(region))
		return;
	farm->hud->close_panel();
	farm->move_building(id, region, targets[region]);
}

void buy_all_medicine(World *farm, const String &) {
	for (const FarmServices::Breakdown &record : std::vector(farm->services->broken)) {
		if (!record.med || !record.station)
			continue;
		UtilityFunctions::print("BUYMED ", record.station->get_name(), " shown=", record.med->shown);
		farm->services->buy_medicine(record.station.get());
	}
}

// "n" boxes; with a second word their panel shows, and "open" opens one.
void grant_gifts(World *farm, const String &order) {
	constexpr std::pair<const char *, int> kReasons[] = { { "time", 0 }, { "farm", 40 }, { "mood", 97 } };
	const int boxes = as_int(order.get_slice(",", 0).to_int());
	for (int i = 0; i < boxes; i++)
		farm->gifts->grant(kReasons[i % 3].first, kReasons[i % 3].second, true);
	if (!order.contains(","))
		return;
	farm->hud->_show_gifts();
	if (order.get_slice(",", 1) == "open" && !farm->gifts->waiting.is_empty())
		farm->hud->_gift_opened(farm->gifts->open());
}

void add_gold(World *farm, const String &eggs) {
	farm->add_gold(as_int(eggs.to_int()));
}

void fill_stack(World *farm, int eggs) {
	StackCore *stack = farm->player->stack;
	for (int left = std::min(eggs, stack->space()); left > 0; left--)
		stack->add(Item::spawn("egg", farm->player->get_global_position() + Vector3(0, 1, 0)));
	UtilityFunctions::print("FILL cap ", stack->total_cap(), " has ", stack->count());
}

// A slow circle, with a rest in every seven seconds
void walk_about(World *farm, float strength) {
	every_frame(farm, [strength, start_s = clock_s()] {
		const double t = clock_s() - start_s;
		World::forced_move = std::fmod(t, 7) < 4.5 ? Vector2(std::cos(t / 2), std::sin(t / 2)) * strength : Vector2();
	});
}

void collect_all_cash(World *farm, double in_s) {
	after(farm, in_s, [farm] {
		const int bills = farm->collect_all();
		UtilityFunctions::print("ALLCASH flying ", bills, " money ", farm->money);
	});
	after(farm, in_s + 3, [farm] { UtilityFunctions::print("ALLCASH after money ", farm->money); });
}

// The switches that may be given several times
constexpr double kAtOnce = -1, kAsItsValueSays = -2;
struct Action {
	const char *name; // with "=" at its end it takes a value
	double in_s;
	void (*run)(World *farm, const String &value);
};
// clang-format off
constexpr Action kActions[] = {
	{ "--brk=",      kAtOnce,         break_things },
	{ "--alertsign", kAtOnce,         fake_alert_sign },
	{ "--alerts=",   kAsItsValueSays, list_alerts },
	{ "--alertgo",   62,              tour_alerts },
	{ "--tapat=",    6,               tap_station },
	{ "--moveto=",   8,               move_building },
	{ "--buymed=",   kAsItsValueSays, buy_all_medicine },
	{ "--gifts=",    0.8,             grant_gifts },
	{ "--gold=",     1,               add_gold },
};
// clang-format on

void schedule(World *farm, const String &word) {
	for (const Action &action : kActions) {
		const std::optional<String> value = Switches::value_in(word, action.name);
		if (!value || (!value->is_empty() && !String(action.name).ends_with("=")))
			continue;
		if (action.in_s == kAtOnce)
			action.run(farm, *value);
		else
			after(farm, action.in_s == kAsItsValueSays ? value->to_float() : action.in_s, [farm, run = action.run, value] { run(farm, *value); });
	}
}

struct NamedPanel {
	const char *name;
	void (*open)(Main &main, World *farm);
};
#define DOES(...) [](Main &main, World *farm) { __VA_ARGS__; }
// clang-format off
constexpr NamedPanel kPanels[] = {
	{ "BOOST",      DOES(farm->hud->_show_boosts()) },
	{ "STYLE",      DOES(farm->hud->_show_style()) },
	{ "PETS",       DOES(farm->hud->style_tab = "PETS", farm->hud->_show_style()) },
	{ "DECOR",      DOES(farm->hud->_show_decor()) },
	{ "GOALS",      DOES(farm->hud->_show_goals()) },
	{ "BANK",       DOES(farm->hud->_show_bank()) },
	{ "GIFTS",      DOES(farm->hud->_show_gifts()) },
	{ "DAILY",      DOES(farm->hud->show_goals_tab("DAILY")) },
	{ "AREA",       DOES(farm->hud->show_goals_tab("AREA")) },
	{ "ALBUM",      DOES(farm->hud->show_goals_tab("ALBUM")) },
	{ "COOP",       DOES(farm->hud->show_goals_tab("CO-OP")) },
	{ "FRIENDS",    DOES(farm->hud->show_friends()) },
	{ "TEAM",       DOES(Main::_team_test(farm)) },
	{ "PICK",       DOES(Main::_pick_test(farm, "host")) },
	{ "PICKJOIN",   DOES(Main::_pick_test(farm, "join")) },
	{ "ROOMS",      DOES(Main::_pick_test(farm, "")) },
	{ "PICKSWITCH", DOES(main._pick_switch_test()) },
};
// clang-format on
#undef DOES

} // namespace

// Actions with the same delay run in the order of the lines below. No farm outlives the scene's root, so they may hold a
// pointer to it.
void Main::_world_built(uint64_t world_id) {
	World *farm = live<World>(world_id);
	if (!farm)
		return;
	const Switches given = Save::switches();
	if (arg_pause)
		after(farm, 1, [farm] { farm->hud->open_pause(); });
	if (arg_mtest)
		after(farm, 2, [farm] { _market_test(farm); });
	add_pets(farm, arg_pets);
	if (arg_horse_lv > 0) {
		farm->horse_lv = std::min(arg_horse_lv, int(Wardrobe::horse_prices().size()) - 1);
		farm->cart_lv = std::clamp(arg_cart_lv, 0, int(Wardrobe::carts().size()) - 1);
	}
	if (given.has("--notify"))
		after(farm, 2, [farm] { push_notes(farm); });
	for (const String &word : given.words)
		schedule(farm, word);
	if (arg_fill > 0)
		after(farm, 1.5, [farm, eggs = arg_fill] { fill_stack(farm, eggs); });
	if (arg_walk > 0)
		walk_about(farm, arg_walk);
	if (arg_allcash)
		collect_all_cash(farm, arg_allcash_at);
	if (!arg_btest.is_empty())
		after(farm, 2, [this, farm] { _bank_test(farm); });
	if (arg_market)
		after(farm, arg_mtest ? 4 : 1, [farm] { farm->hud->_show_market(); });
	if (arg_perktest)
		after(farm, 2, [farm] { _perk_test(farm); });
	if (arg_nohud)
		every_frame(farm, [farm] { farm->hud->set_visible(false); });
	for (const NamedPanel &panel : kPanels)
		if (arg_panel == panel.name)
			after(farm, arg_perktest ? 5 : 1.5, [this, farm, open = panel.open] { open(*this, farm); });
}

} // namespace godot
