// The bonus of the day with its streak, and the goals that are reached once in a lifetime.

#include "game/economy/rewards.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <set>

namespace godot {

namespace {

// clang-format off
constexpr FarmCoop::Goal kGoals[] = {
	{ "first",   "PLAY YOUR FIRST CO-OP GAME",       1,  "badge"   },
	{ "friends", "PLAY WITH 3 DIFFERENT FRIENDS",    3,  "friend"  },
	{ "trades",  "COMPLETE 10 TRADES",               10, ""        },
	{ "plots",   "FILL ALL 4 PLOTS OF A SHARED MAP", 1,  "statue"  },
	{ "host",    "HOST 5 GAMES WITH FRIENDS",        5,  ""        },
	{ "streak",  "PLAY TOGETHER 7 DAYS IN A ROW",    7,  "captain" },
};
// clang-format on

constexpr int kLongestStreak = 10;
constexpr int kMostMet = 100, kHostedKept = 20;

int last_day_together() {
	return read_int(FarmCoop::state(), "s_day", -1);
}

// Missed days cost one step of the streak, however many they were.
int next_streak() {
	const int streak = FarmCoop::get_int("streak");
	if (last_day_together() == FarmCoop::today() - 1)
		return std::min(streak + 1, kLongestStreak);
	return last_day_together() < 0 ? 1 : std::max(streak - 1, 1);
}

// Finds the oldest by its day: a save sorts the keys.
void forget_oldest(Dictionary &hosted) {
	const Array sessions = hosted.keys();
	int oldest = 0;
	for (int i = 1; i < sessions.size(); i++)
		if (read_int(hosted, sessions[i]) < read_int(hosted, sessions[oldest]))
			oldest = i;
	hosted.erase(sessions[oldest]);
}

bool is_map_full() {
	const Array peers = Net::instance->map_slots().values();
	std::set<String> tokens;
	for (int i = 0; i < peers.size(); i++)
		tokens.insert(Net::instance->token_of(peers[i]));
	return int(tokens.size()) >= kMapFarms;
}

} // namespace

std::span<const FarmCoop::Goal> FarmCoop::goals() {
	return kGoals;
}

const Dictionary &FarmCoop::unlock_names() {
	static const Dictionary &names = lasting(dictionary_of({
			{ "badge", "TEAM PLAYER BADGE" },
			{ "friend", "BEST FRIENDS OUTFIT" },
			{ "statue", "FRIENDSHIP STATUE" },
			{ "captain", "TEAM CAPTAIN OUTFIT" },
	}));
	return names;
}

const Dictionary &FarmCoop::unlock_outfits() {
	static const Dictionary &outfits = lasting(dictionary_of({ { "friend", "bestie" }, { "captain", "captain" } }));
	return outfits;
}

// The golden eggs come last: they save the farm.
void FarmCoop::_pay(World *world, int64_t money, int gold_eggs) {
	world->gain(money, above_farmer(world, 2.5f));
	world->add_gold(gold_eggs);
}

// --- The bonus of the day

bool FarmCoop::played_today() {
	return last_day_together() == today();
}

float FarmCoop::streak_mult() {
	return 1 + 0.1f * (std::clamp(get_int("streak"), 1, kLongestStreak) - 1);
}

void FarmCoop::_daily_bonus(World *world) {
	if (played_today())
		return;
	const int streak = next_streak();
	state().merge(dictionary_of({ { "streak", streak }, { "best", std::max(get_int("best"), streak) }, { "s_day", today() } }), true);

	const int64_t base = world->scaled_reward(20 * int64_t(world->level_sum()) + 500, 5);
	const int64_t reward = to_tens(double(base) * (9 + std::min(streak, kLongestStreak)) / 10); // in tenths, so that halves are exact
	_pay(world, reward, 1);
	Sfx::instance->play("jingle_mission");
	world->hud->push_note_texture(Hud::trophy_icon(), "TEAM BONUS OF THE DAY!", vformat("+$%d + 1 GOLDEN EGG\n%s", reward, counted("TEAM STREAK: %d DAY(S) (x%s)", streak, mult_text(streak_mult()))));
	Net::instance->post_act(counted("PLAYED TOGETHER %d DAY(S)", streak), 1, "");
	UtilityFunctions::print("KESTOVA coop daily +", reward, " streak ", streak);
	world->save_now();
}

// --- Goals

void FarmCoop::_track_room() const {
	const Net *net = Net::instance;
	Dictionary met = _record("met"), hosted = _record("hs");
	if (test) {
		met[kTestFriend] = kTestFriendName;
		return;
	}
	if (!net->online())
		return;
	const std::vector<int> friends = _ready_friends();
	for (int peer : friends)
		if (!met.has(net->token_of(peer)) && met.size() < kMostMet)
			met[net->token_of(peer)] = net->name_of(peer);

	if (!friends.empty() && net->is_host() && !net->session_id.is_empty() && !hosted.has(net->session_id)) {
		if (hosted.size() >= kHostedKept) // first: with a clock that was set back the new one would be the oldest
			forget_oldest(hosted);
		hosted[net->session_id] = today();
		_count("n_host");
	}
	if (is_map_full())
		state()["full_map"] = 1;
}

int FarmCoop::goal_progress(const String &key) {
	const int met = int(_record("met").size());
	if (key == "first")
		return std::min(met, 1);
	if (key == "friends")
		return met;
	constexpr const char *kCounters[][2] = { { "trades", "n_trades" }, { "plots", "full_map" }, { "host", "n_host" }, { "streak", "best" } };
	for (const auto &[goal, counter] : kCounters)
		if (key == goal)
			return get_int(counter);
	return 0;
}

bool FarmCoop::goal_done(const String &key) {
	return _record("ms").has(key);
}

void FarmCoop::_check_goals(World *world) {
	for (const Goal &goal : kGoals)
		if (!goal_done(goal.key) && goal_progress(goal.key) >= goal.target)
			_reach_goal(world, goal);
}

void FarmCoop::_reach_goal(World *world, const Goal &goal) {
	const int64_t reward = world->scaled_reward(40 * int64_t(world->level_sum()) + 1000, 10);
	String news = vformat("+$%d + 3 GOLDEN EGGS", reward);
	_record("ms")[goal.key] = today();
	if (*goal.unlock) {
		_record("un")[goal.unlock] = today();
		news += vformat("\nUNLOCKED: %s", read_text(unlock_names(), goal.unlock));
		apply_unlocks(world);
	}
	_pay(world, reward, 3);

	const String title = vformat("CO-OP GOAL: %s", goal.text);
	Sfx::instance->play("jingle_big");
	Sfx::instance->buzz(160);
	world->hud->push_note_texture(Hud::trophy_icon(), title, news);
	Net::instance->post_act(title, 2, "");
	UtilityFunctions::print("KESTOVA coop milestone ", goal.key, " +", reward, " ", goal.unlock);
	world->hud->request_refresh();
	world->save_now();
}

bool FarmCoop::is_unlocked(const String &key) {
	return _record("un").has(key);
}

bool FarmCoop::has_badge() {
	return is_unlocked("badge");
}

void FarmCoop::apply_unlocks(World *world) {
	if (!world || world->visiting)
		return;
	const Array unlocks = unlock_outfits().keys();
	for (int i = 0; i < unlocks.size(); i++)
		if (const String outfit = read_text(unlock_outfits(), unlocks[i]); is_unlocked(unlocks[i]) && !world->outfits.has(outfit))
			world->outfits.push_back(outfit);
}

} // namespace godot
