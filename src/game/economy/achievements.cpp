#include "game/economy/achievements.h"

#include "game/data/farm_data.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

struct StarPay {
	int times; // the base
	float minutes; // of income
};
constexpr StarPay kStarPay[Achievements::kStarsATrack] = { { 1, 2 }, { 3, 5 }, { 8, 10 } };

constexpr int kMostBanked = 1'000'000'000; // the most that a save may claim

} // namespace

const std::vector<Achievements::Track> &Achievements::tracks() {
	// clang-format off
	static const std::vector<Track> &all = lasting(std::vector<Track>{
		{ "sell",      "SELL %s GOODS",            { 100, 1000, 10000 } },
		{ "order",     "FINISH %s TRUCK ORDERS",   { 5, 50, 250 } },
		{ "upgrade",   "BUY %s UPGRADES",          { 10, 60, 200 } },
		{ "earn",      "EARN $%s",                 { 10000, 1000000, 100000000 } },
		{ "happy",     "%s HAPPY CUSTOMERS",       { 50, 500, 5000 } },
		{ "gold",      "FIND %s GOLDEN EGGS",      { 3, 25, 100 } },
		{ "fox",       "FOXES CHASED AWAY: %s",    { 1, 10, 40 } },
		{ "regions",   "OWN %s FARM AREAS",        { 2, 5, 10 } },
		{ "farm",      "BUILD %s%% OF THE FARM",   { 25, 50, 100 } },
		{ "stars",     "EARN %s FACTORY STARS",    { 3, 12, 18 } }, // three for each of the six docks
		{ "decor",     "DECORATIONS BUILT: %s",    { 1, 10, 30 } },
		{ "outfit",    "OWN %s OUTFITS",           { 2, 4, 7 } },
		{ "boost",     "USE %s BOOSTS",            { 3, 20, 100 } },
		{ "loan",      "BANK LOANS PAID OFF: %s",  { 1, 3, 10 } },
		{ "night",     "NIGHTS AT THE MARKET: %s", { 1, 10, 50 } },
		{ "lightning", "LIGHTNING GOLD FOUND: %s", { 1, 10, 30 } },
	});
	// clang-format on
	return all;
}

const Achievements::Track *Achievements::find_track(const String &id) {
	const auto found = std::ranges::find(tracks(), id, &Track::id);
	return found == tracks().end() ? nullptr : &*found;
}

String Achievements::track_label(const Track &track, int t) {
	const int goal = track.goal(t);
	return vformat(track.label, goal >= 1000000 ? vformat("%dM", goal / 1000000) : goal >= 10000 ? vformat("%dK", goal / 1000) : String::num_int64(goal));
}

void Achievements::bump(const String &id, int64_t n) {
	const Track *track = find_track(id);
	if (!track)
		return;
	counts[id] = std::min(read_int64(counts, id) + std::min(n, FarmData::kMostMoney), FarmData::kMostMoney);
	check(*track);
}

void Achievements::raise_to(const String &id, int64_t v) {
	const Track *track = find_track(id);
	const int64_t count = read_int64(counts, id);
	if (!track || v == count)
		return;
	counts[id] = std::max(count, v);
	check(*track);
}

void Achievements::check(const Track &track) {
	for (int t = tier_of(track.id); t < kStarsATrack && count_of(track.id) >= track.goal(t); t = tier_of(track.id))
		award(track, t);
}

void Achievements::award(const Track &track, int t) {
	tiers[track.id] = t + 1;
	const int64_t reward = world->scaled_reward(to_tens((30.0 * world->level_sum() + 150) * kStarPay[t].times), kStarPay[t].minutes);
	world->gain(reward, above_farmer(world, 2.5f));

	const String label = track_label(track, t);
	String news = vformat("ACHIEVEMENT! %s +$%d", label, reward);
	if (t == kStarsATrack - 1)
		news += " + " + give_random_boost(world);
	world->hud->toast(news, Hud::GOOD);
	Net::instance->post_act("ACHIEVEMENT: " + label, 2, "");
	Sfx::instance->play("jingle_big");
	UtilityFunctions::print("KESTOVA achievement ", track.id, " star ", t + 1, " +", reward);
	world->on_achievement();
}

void Achievements::add_banked(int n) {
	banked += n;
	world->on_achievement();
}

int Achievements::total_stars() const {
	int stars = banked;
	for (const Track &track : tracks())
		stars += tier_of(track.id);
	return stars;
}

int Achievements::count_of(const String &id) const {
	return read_int(counts, id);
}

void Achievements::from_dict(const Dictionary &d) {
	counts = read_counts(d, "c", FarmData::kMostMoney);
	tiers = read_counts(d, "t", kStarsATrack);
	banked = read_int(d, "b", 0, 0, kMostBanked);
}

Dictionary Achievements::to_dict() const {
	return dictionary_of({ { "c", counts }, { "t", tiers }, { "b", banked } });
}

} // namespace godot
