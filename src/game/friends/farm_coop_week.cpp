// The weekly goal. Each member sends the host its week ("co"): { s: { good: units sold }, p: the farm's percent,
// m: minutes together, pr: the goods of its stalls, n: name }. The host keeps these by token, adds a quota "q" to each,
// and sends everybody the sum ("cw").

#include "game/data/farm_data.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/rewards.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/records.h"

#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr const char *kWeekGoods[] = { "egg", "milk", "wheat", "corn", "bread", "flour", "cheese", "cookies" };

constexpr int kMostPlayers = 16, kMostStallGoods = 60;
constexpr int64_t kMostSold = 1'000'000; // of one good; the most that a member may claim
constexpr int64_t kMostUnits = 1'000'000'000'000; // the most that a save or the host may claim
constexpr double kMinutesAWeek = 10080;
constexpr double kLeastMinutes = 10, kQuotaMinutes = 150;
constexpr int64_t kLeastQuota = 30;
constexpr double kMinutesAnExchange = 5.0 / 60, kTestSpeed = 40, kTestFriendsShare = 0.8;
constexpr double kRepeatAfter_s = 20;

bool has_price(const Variant &good) {
	return good.get_type() == Variant::STRING && FarmData::prices().has(good);
}

int64_t sold_in(const Dictionary &record, const String &good) {
	return read_int64(read_dictionary(record, "s"), good, 0, 0, kMostUnits);
}

double minutes_in(const Dictionary &record) {
	return read_number(record, "m", 0, 0, kMinutesAWeek);
}

// Keeps what only the host sets: the quota, and what was sold before a goal that he took over.
void replace_record(Dictionary seen, const String &token, Dictionary record) {
	const Dictionary old = read_dictionary(seen, token);
	for (const char *key : { "q", "b" })
		if (old.has(key))
			record[key] = old[key];
	seen[token] = record;
}

// Whether the member has played long enough, or had when the goal was set. The others don't hold it up.
bool counts(const Dictionary &record) {
	return record.has("q") || minutes_in(record) >= kLeastMinutes;
}

Array records_that_count(const Dictionary &seen) {
	Array counting;
	const Array records = seen.values();
	for (int i = 0; i < records.size(); i++)
		if (const Dictionary record = as_dictionary(records[i]); counts(record))
			counting.push_back(record);
	return counting;
}

// From a message or the save
FarmCoop::TeamGoal goal_in(const Dictionary &record, const String &good) {
	return { good, read_int64(record, "h", 0, 0, kMostUnits), read_int64(record, "g", 1, 1, kMostUnits), read_int(record, "n", 2, 1, kMostPlayers) };
}

// A good that every member sells; if there are several, they take turns by the week.
String choose_good(const Array &records) {
	std::vector<const char *> common(std::begin(kWeekGoods), std::end(kWeekGoods));
	for (int i = 0; i < records.size(); i++)
		std::erase_if(common, [&](const char *good) { return !read_array(as_dictionary(records[i]), "pr").has(good); });
	return common.empty() ? kWeekGoods[0] : common[size_t(FarmCoop::week()) % common.size()];
}

} // namespace

Dictionary FarmCoop::_of_week(const String &key) {
	const Dictionary record = read_dictionary(_record("wk"), key);
	_record("wk")[key] = record;
	return record;
}

bool FarmCoop::weekly_on() const {
	return test || Net::instance->is_shared_map();
}

void FarmCoop::add_sold(const String &kind, int64_t n) {
	if (n < 1 || !weekly_on() || !has_team())
		return;
	roll_day();
	const int64_t sold = my_sold(kind) + n;
	_of_week("s")[kind] = sold;
}

int64_t FarmCoop::my_sold(const String &kind) {
	return sold_in(_record("wk"), kind);
}

bool FarmCoop::week_done() {
	return read_flag(_record("wk"), "done");
}

int64_t FarmCoop::min_part() const {
	return team ? std::max<int64_t>(1, team->target / std::max(team->players, 1) / 5) : 0;
}

int64_t FarmCoop::quota(int64_t sold, double minutes) {
	return std::max(kLeastQuota, to_tens(double(sold) / std::max(minutes, kLeastMinutes) * kQuotaMinutes));
}

// --- The exchange

Dictionary FarmCoop::my_week() {
	const World *world = home_world();
	return dictionary_of({
			{ "s", read_counts(_record("wk"), "s", kMostUnits) },
			{ "p", world ? world->farm_percent() : 0 },
			{ "m", minutes_in(_record("wk")) },
			{ "pr", world ? world->gifts->stall_goods() : Array() },
			{ "n", Save::instance->name },
	});
}

void FarmCoop::_sync_week() {
	if (!weekly_on())
		return;
	if (has_team()) {
		const double minutes = minutes_in(_record("wk")) + kMinutesAnExchange * (test ? kTestSpeed : 1);
		_record("wk")["m"] = minutes;
	}
	Net *net = Net::instance;
	if (const String host = net->token_of(kHostPeer); std::exchange(reported_to, host) != host)
		last_sent = String();
	if (net->online() && !net->is_host()) {
		Dictionary mine = my_week();
		mine["w"] = week();
		if (_is_due(mine))
			net->_send(kHostPeer, "co", mine);
	} else if (net->is_host() || test) {
		_host_week();
	}
}

void FarmCoop::_host_week() {
	replace_record(_of_week("seen"), Save::instance->net_token(), my_week());
	if (test) {
		Dictionary made_up = my_week(), sales = made_up["s"];
		const Array goods = sales.keys();
		for (int i = 0; i < goods.size(); i++)
			sales[goods[i]] = int64_t(read_number(sales, goods[i]) * kTestFriendsShare);
		made_up["n"] = kTestFriendName;
		replace_record(_of_week("seen"), kTestFriend, made_up);
	}
	const std::optional<TeamGoal> goal = team_week();
	if (!goal)
		return;
	_set_team(*goal);
	const Dictionary message = dictionary_of({ { "k", goal->good }, { "h", goal->sold }, { "g", goal->target }, { "n", goal->players }, { "w", week() } });
	if (!test && _is_due(message))
		Net::instance->send_all("cw", message);
}

// A message is due when it has changed, or else now and then. Asking counts it as sent.
bool FarmCoop::_is_due(const Dictionary &message) {
	const String text = Variant(message).stringify();
	if (text == last_sent && resend_in > 0)
		return false;
	last_sent = text;
	resend_in = kRepeatAfter_s;
	return true;
}

// Until the host knows that I have played long enough, a goal lacks my quota: it would pay me as soon as the others reach
// theirs.
void FarmCoop::_set_team(const TeamGoal &goal) {
	const bool goes_on = team && team->has_my_quota && goal.good == team->good && goal.target == team->target; // maybe with the next host
	team = goal;
	team->has_my_quota = goes_on || (reported_to == Net::instance->token_of(kHostPeer) && counts(_record("wk")));
}

std::optional<FarmCoop::TeamGoal> FarmCoop::team_week() {
	return _record("wk").has("told") ? told_goal() : own_goal();
}

// Sets the week's good, and the quotas of those who have played long enough.
std::optional<FarmCoop::TeamGoal> FarmCoop::own_goal() {
	const Array records = records_that_count(_of_week("seen"));
	if (records.size() < 2)
		return {};
	TeamGoal goal = { read_text(_record("wk"), "k"), 0, 0, int(records.size()) };
	if (goal.good.is_empty()) {
		goal.good = choose_good(records);
		_record("wk")["k"] = goal.good;
	}
	for (int i = 0; i < records.size(); i++) {
		Dictionary record = records[i];
		const int64_t sold = sold_in(record, goal.good);
		if (!record.has("q"))
			record["q"] = quota(sold, minutes_in(record));
		goal.target += read_int64(record, "q", kLeastQuota, kLeastQuota, kMostUnits);
		goal.sold += sold;
	}
	goal.sold = std::min(goal.sold, goal.target);
	return goal;
}

// The goal that an earlier host sent me, and what has come since. It includes what everybody had sold by then. Members who
// hadn't played long enough for it add their quotas later.
FarmCoop::TeamGoal FarmCoop::told_goal() {
	const Dictionary told = _record("wk")["told"];
	TeamGoal goal = goal_in(told, read_text(_record("wk"), "k"));
	const Array records = _of_week("seen").values();
	for (int i = 0; i < records.size(); i++) {
		Dictionary record = as_dictionary(records[i]);
		const int64_t sold = sold_in(record, goal.good);
		const bool is_first = !record.has("b");
		if (is_first)
			record["b"] = sold;
		if (!record.has("q") && counts(record))
			record["q"] = is_first ? 0 : quota(sold, minutes_in(record));
		const int64_t added = read_int64(record, "q", 0, 0, kMostUnits);
		goal.target += added;
		goal.players += added > 0;
		goal.sold += sold - std::min(sold, read_int64(record, "b"));
	}
	goal.sold = std::min(goal.sold, goal.target);
	return goal;
}

// Counts only grow.
void FarmCoop::merge_week(int sender, const Dictionary &rec) {
	const Net *net = Net::instance;
	if (!net->is_host() || !net->is_shared_map() || read_int(rec, "w", -1) != week())
		return;
	roll_day();
	const String token = net->token_of(sender);
	const Dictionary seen = _of_week("seen");
	if (token.is_empty() || token == Save::instance->net_token() || (!seen.has(token) && seen.size() >= kMostPlayers))
		return;
	const Dictionary old = read_dictionary(seen, token), claimed = read_dictionary(rec, "s");

	Dictionary sales = read_dictionary(old, "s");
	const Array priced = FarmData::prices().keys();
	for (int i = 0; i < priced.size(); i++)
		if (claimed.has(priced[i]))
			sales[priced[i]] = std::max(sold_in(old, priced[i]), read_int64(claimed, priced[i], 0, 0, kMostSold));

	Array stall_goods;
	const Array named = read_array(rec, "pr");
	for (int i = 0; i < named.size() && stall_goods.size() < kMostStallGoods; i++)
		if (has_price(named[i]))
			stall_goods.push_back(named[i]);

	replace_record(seen, token, dictionary_of({
			{ "s", sales },
			{ "p", std::max(read_int(old, "p"), read_int(rec, "p", 0, 0, 100)) },
			{ "pr", stall_goods },
			{ "n", Net::clean_chat(read_text(rec, "n", net->name_of(sender), kLongestPeerName)) },
			{ "m", std::max(minutes_in(old), minutes_in(rec)) },
	}));
}

// A new host goes on with the goal that he was sent. The goal of his own games waits in "own" meanwhile.
void FarmCoop::take_week(const Dictionary &rec) {
	const String good = read_text(rec, "k");
	if (read_int(rec, "w", -1) != week() || !has_price(good))
		return;
	roll_day();
	_set_team(goal_in(rec, good));
	Dictionary record = _record("wk");
	if (!record.has("told"))
		record["own"] = dictionary_of({ { "k", read_text(record, "k") }, { "seen", read_dictionary(record, "seen") } });
	const Dictionary told = dictionary_of({ { "h", team->sold }, { "g", team->target }, { "n", team->players } });
	record.merge(dictionary_of({ { "k", good }, { "told", told }, { "seen", Dictionary() } }), true);
}

void FarmCoop::leave_team() {
	team.reset();
	reported_to = String();
	Dictionary record = _record("wk");
	if (!record.erase("told"))
		return;
	const Dictionary own = read_dictionary(record, "own");
	record.merge(dictionary_of({ { "k", read_text(own, "k") }, { "seen", read_dictionary(own, "seen") } }), true);
	record.erase("own");
}

// --- The reward

void FarmCoop::_check_week(World *world) {
	if (!team || !team->has_my_quota || week_done() || !weekly_on() || team->sold < team->target || my_sold(team->good) < min_part())
		return;
	_record("wk")["done"] = true;
	const int64_t reward = world->scaled_reward(60 * int64_t(world->level_sum()) + 2000, 30);
	_pay(world, reward, 5);
	Sfx::instance->play("jingle_big");
	Sfx::instance->buzz(200);
	world->hud->push_note_texture(Hud::item_icon(team->good), "WEEKLY TEAM GOAL DONE!", vformat("+$%d + 5 GOLDEN EGGS", reward));
	Net::instance->post_act("WEEKLY TEAM GOAL DONE!", 2, "");
	UtilityFunctions::print("KESTOVA coop weekly ", team->good, " +", reward);
	world->save_now();
}

} // namespace godot
