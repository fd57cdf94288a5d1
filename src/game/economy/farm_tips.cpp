#include "game/economy/farm_tips.h"

#include "game/economy/farm_bank.h"
#include "game/economy/region_goals.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr double kTip_s = 9, kWarning_s = 14, kGap_s = 1.5, kCheckEvery_s = 3;

bool has_bought_land(const World &world) {
	const Array regions = world.open_regions.keys();
	for (int i = 0; i < regions.size(); i++)
		if (RegionGoals::is_bought_land(regions[i]))
			return true;
	return false;
}

bool is_warning(const Variant &item) {
	return item.get_type() == Variant::CALLABLE || String(item).begins_with("!");
}

// Empty for a warning that no longer holds
String text_of(const Variant &item) {
	if (item.get_type() == Variant::CALLABLE) {
		const Callable tell = item;
		return tell.call();
	}
	return is_warning(item) ? String(item).substr(1) : read_text(FarmTips::tips(), item);
}

} // namespace

void FarmTips::_bind_methods() {
	ClassDB::bind_method(D_METHOD("show", "key"), &FarmTips::show);
	ClassDB::bind_method(D_METHOD("alert", "text"), &FarmTips::alert);
	ClassDB::bind_method(D_METHOD("load_from", "f", "fresh"), &FarmTips::load_from);
	ClassDB::bind_method(D_METHOD("to_save"), &FarmTips::to_save);
	ClassDB::bind_method(D_METHOD("_dismiss"), &FarmTips::_dismiss);
}

const Dictionary &FarmTips::tips() {
	// clang-format off
	static const Dictionary &table = lasting(dictionary_of({
		{ "menu",      "TAP MENU ON THE RIGHT FOR THE MARKET,\nBANK, BOOSTS, STYLE, DECOR AND GOALS" },
		{ "truck",     "TRADER TRUCKS ARE ON THE MAP:\nTAP ONE TO WALK STRAIGHT TO IT" },
		{ "vip",       "A VIP TRUCK PAYS ABOUT 4X:\nLOAD IT BEFORE ITS CLOCK RUNS OUT" },
		{ "gift",      "KEEP PLAYING TO EARN GIFT BOXES:\nTAP THE BOX UNDER MENU TO OPEN IT" },
		{ "gold",      "KEEP UP TO 30 GOLDEN EGGS: EACH EXTRA EGG\nSELLS FOR 10% MORE AT THE MARKET,\nUP TO TWICE THE PRICE" },
		{ "breakdown", "BROKEN HOUSES AND FACTORIES STOP\nUNTIL A SERVICE WORKER FIXES THEM" },
		{ "services",  "HIRE A CARPENTER, AN ELECTRICIAN AND A VET\nIN SERVICES (FIRST SQUARE ON THE MAP)" },
		{ "pharmacy",  "HUNGRY OR TIRED ANIMALS FALL ILL:\nTHE VET CALLS AND THE PHARMACY SELLS\nTHE MEDICINE - BUY IT IN TIME!" },
		{ "bank",      "THE BANK LENDS MONEY ON LAND YOU OWN:\nIT TAKES AN INSTALLMENT EVERY DAY" },
		{ "homes",     "WORKERS NOW SLEEP AT NIGHT AND TAKE A\nLUNCH BREAK: RESTED WORKERS ARE FASTER.\nA NIGHT SHIFT KEEPS THE FARM GOING" },
		{ "ahwa",      "WORKERS TAKE COFFEE BREAKS AT THE AHWA,\nONE AT A TIME: COFFEE MAKES THEM FASTER -\nKEEP THE AHWA STOCKED WITH GROUND COFFEE" },
		{ "canteen",   "AT THE LUNCH WHISTLE ALL THE WORKERS\nEAT TOGETHER IN THE CANTEEN: A SHORT\nBREAK, THEN THEY WORK FASTER" },
		{ "cover",     "A TEAMMATE COVERS FOR A WORKER ON A\nBREAK: X2 MEANS HE CARRIES DOUBLE AND\nWALKS FASTER UNTIL HIS COLLEAGUE IS BACK" },
		{ "homes_fix", "A LEAKING PIPE OR A BROKEN TV MEANS\nWORKERS REST WORSE: HIRE A PLUMBER AND\nAPPLIANCE REPAIR IN SERVICES" },
	}));
	// clang-format on
	return table;
}

void FarmTips::show(const String &key) {
	if (world && !world->building && !world->visiting && tips().has(key) && !seen.has(key) && !queue.has(key))
		queue.append(key);
}

void FarmTips::alert(const Variant &text) {
	const Variant warning = text.get_type() == Variant::CALLABLE ? text : Variant("!" + String(text));
	if (banner_s > 0 && shown == warning) // the banner stays, and updates its own text
		banner_s = kWarning_s;
	else
		put_first(warning);
}

void FarmTips::put_first(const Variant &warning) {
	if (!queue.has(warning))
		queue.push_front(warning);
}

void FarmTips::_process(double delta) {
	if (!plays_at_home(world))
		return;
	if (!world->hud->panel_closed()) { // a panel hides the banner, whose time then stands still
		check_in_s = 0;
		return;
	}
	const double dt = real_seconds(delta);
	if ((check_in_s -= dt) <= 0) {
		check_in_s = kCheckEvery_s;
		check();
		keep_true();
	}
	if (banner_s > 0) {
		if ((banner_s -= dt) <= 0 || world->tutorial)
			end_banner();
	} else if ((gap_s -= dt) <= 0 && !queue.is_empty() && !world->tutorial) {
		show_next();
	}
}

// A warning that no longer holds goes; otherwise its text is updated in place.
void FarmTips::keep_true() {
	if (banner_s <= 0 || world->tutorial || !is_warning(shown))
		return;
	const String now = text_of(shown);
	if (now == words)
		return;
	words = now;
	if (words.is_empty())
		_dismiss();
	else
		world->hud->tutorial(words, 0, -1, Callable(this, "_dismiss"));
}

// Shows the tips that no event brings up
void FarmTips::check() {
	if (!seen.has("menu") && has_bought_land(*world))
		show("menu");
	if (!seen.has("bank") && world->bank && !world->bank->has_loan() && !world->bank->offers().empty())
		show("bank");
}

void FarmTips::show_next() {
	shown = queue.pop_front();
	words = text_of(shown);
	if (words.is_empty())
		return;
	const bool warning = is_warning(shown);
	if (!warning)
		seen[shown] = true;
	UtilityFunctions::print("KESTOVA tip ", (warning ? "!" + words : String(shown)).left(40).replace("\n", " "));
	world->hud->tutorial(words, 0, warning ? -1 : 0, Callable(this, "_dismiss"));
	world->hud->pulse_buttons(shown == Variant("menu"));
	banner_s = warning ? kWarning_s : kTip_s;
}

void FarmTips::_dismiss() {
	banner_s = std::min(banner_s, 0.01);
}

// A warning that the tutorial displaces comes back afterwards.
void FarmTips::end_banner() {
	if (std::exchange(banner_s, 0) > 0 && is_warning(shown))
		put_first(shown);
	gap_s = kGap_s;
	if (world->tutorial) // it has taken the card meanwhile
		return;
	world->hud->tutorial(String());
	world->hud->pulse_buttons(false);
}

void FarmTips::load_from(const Dictionary &farm, bool fresh) {
	// Somebody who played before tips were saved needs none.
	const bool old_hand = !fresh && farm.get("tips", Variant()).get_type() != Variant::ARRAY;
	const Array known = old_hand ? tips().keys() : read_array(farm, "tips");
	seen = Dictionary();
	for (int i = 0; i < known.size(); i++)
		seen[known[i]] = true;
}

} // namespace godot
