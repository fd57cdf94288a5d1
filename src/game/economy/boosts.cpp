#include "game/economy/boosts.h"

#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/clock_text.h"
#include "support/random.h"
#include "support/records.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

// clang-format off
constexpr Boost kBoosts[] = {
	{ "turbo",    "TURBO SHOES",       "WALK 50% FASTER",          180, 150, 25 },
	{ "cash",     "DOUBLE CASH",       "x2 MONEY FROM SALES",      120, 300, 50 },
	{ "animals",  "HAPPY ANIMALS",     "ANIMALS MAKE 2X",          180, 250, 40 },
	{ "bag",      "BIG BAG",           "CARRY 12 MORE",            180, 150, 25 },
	{ "crowd",    "CUSTOMER RUSH",     "CUSTOMERS COME 2X",        120, 200, 35 },
	{ "calm",     "PATIENT CUSTOMERS", "CUSTOMERS WAIT 2X LONGER", 240, 120, 20 },
	{ "crops",    "FAST CROPS",        "CROPS GROW 2X",            180, 200, 30 },
	{ "machines", "FAST MACHINES",     "MACHINES WORK 2X",         180, 300, 50 },
	{ "staff",    "ENERGY DRINK",      "WORKERS WALK 50% FASTER",  180, 250, 40 },
	{ "magnet",   "CASH MAGNET",       "GRAB MONEY FROM FAR",      300, 100, 15 },
	{ "tips",     "BIG TIPS",          "TRUCKS PAY 50% MORE",      180, 300, 50 },
};
// clang-format on

constexpr int kMostLines = 4;
constexpr int kMostSaved = 1'000'000'000; // boosts of a kind, or seconds

} // namespace

void Boosts::_bind_methods() {
	ADD_SIGNAL(MethodInfo("changed"));
}

std::span<const Boost> Boosts::table() {
	return kBoosts;
}

const Boost *Boosts::find(const String &kind) {
	for (const Boost &boost : kBoosts)
		if (kind == boost.kind)
			return &boost;
	return nullptr;
}

String Boosts::name_of(const String &kind) {
	const Boost *boost = find(kind);
	return boost ? String(boost->name) : kind.to_upper();
}

String Boosts::random_kind() {
	return kBoosts[random_index(std::size(kBoosts))].kind;
}

int64_t Boosts::price(const String &kind) const {
	const Boost *boost = find(kind);
	return boost ? to_tens(double(world->level_sum()) * boost->per + boost->base) : 0;
}

int Boosts::owned(const String &kind) const {
	return read_int(inv, kind);
}

double Boosts::seconds_left(const String &kind) const {
	for (const Running &running : active)
		if (kind == running.boost->kind)
			return running.left_s;
	return 0;
}

Array Boosts::active_kinds() const {
	Array kinds;
	for (const Running &running : active)
		kinds.append(running.boost->kind);
	return kinds;
}

Array Boosts::hud_line() const {
	const int count = int(active.size()), named = count > kMostLines ? kMostLines - 1 : count;
	Array lines;
	for (int i = 0; i < named; i++)
		lines.append(vformat("%s %s", active[i].boost->name, minutes_and_seconds(int64_t(std::ceil(active[i].left_s)))));
	if (named < count)
		lines.append(vformat("+%d MORE BOOSTS", count - named));
	return lines;
}

bool Boosts::buy(const String &kind) {
	const int64_t cost = price(kind);
	if (!find(kind) || world->money < cost)
		return false;
	world->pay(cost, above_farmer(world, 3));
	add(kind, 1);
	return true;
}

void Boosts::add(const String &kind, int n) {
	inv[kind] = int64_t(owned(kind)) + n;
	emit_signal("changed");
}

bool Boosts::fire(const String &kind) {
	const Boost *boost = find(kind);
	if (!boost || owned(kind) < 1)
		return false;
	inv[kind] = owned(kind) - 1;
	if (const auto running = std::ranges::find(active, boost, &Running::boost); running != active.end())
		running->left_s += boost->secs;
	else
		active.push_back({ boost, double(boost->secs) });

	world->hud->toast(vformat("%s!", boost->name), Hud::GOOD);
	Sfx::instance->play("jingle_star");
	Sfx::instance->buzz(60);
	world->mission_event("boost", "", 1);
	world->apply_bonuses();
	emit_signal("changed");
	return true;
}

void Boosts::_process(double delta) {
	for (size_t i = 0; i < active.size();) {
		if ((active[i].left_s -= delta) > 0) {
			i++;
			continue;
		}
		const Boost *ended = active[i].boost;
		active.erase(active.begin() + i);
		world->hud->toast(vformat("%s ENDED", ended->name));
		world->apply_bonuses();
		emit_signal("changed");
	}
}

Dictionary Boosts::to_save() const {
	Dictionary seconds;
	for (const Running &running : active)
		seconds[running.boost->kind] = running.left_s;
	return dictionary_of({ { "inv", inv }, { "active", seconds } });
}

void Boosts::load_from(const Dictionary &d) {
	inv = read_counts(d, "inv", kMostSaved);
	active.clear();
	const Dictionary seconds = read_dictionary(d, "active");
	const Array kinds = seconds.keys();
	for (int i = 0; i < kinds.size(); i++) {
		const Running running = { find(as_text(kinds[i])), read_number(seconds, kinds[i], 0, 0, kMostSaved) };
		if (running.boost && running.left_s > 0)
			active.push_back(running);
	}
}

} // namespace godot
