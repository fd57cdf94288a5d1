#include "game/friends/farm_coop.h"

#include "game/data/farm_data.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/records.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

namespace godot {

namespace {

constexpr double kActiveFor_s = 120;
constexpr float kWalkASecond = 0.4f; // metres; less is standing about
constexpr double kExchangeEvery_s = 5;

constexpr float kBoxPeriod_s = 600, kTestBoxPeriod_s = 15;
constexpr float kBoxMults[] = { 1, 1, 1, 1.25f, 1.5f }; // by the size of the room
constexpr float kHostMult = 1.1f;

constexpr int kFairAnimal = 150, kFairUnpriced = 5;
constexpr float kTradeBonus = 0.05f;
constexpr int kBaseGiftCap = 1000;

constexpr int kMostOfACount = 1'000'000'000; // the most that a save may claim

} // namespace

void FarmCoop::_ready() {
	for (const String &word : Save::switches().words) {
		const std::optional<String> size = word == "--cooptest" ? String() : Switches::value_in(word, "--cooptest=");
		if (!size)
			continue;
		test = true;
		test_room = int(std::clamp<int64_t>(size->to_int(), 2, 4));
	}
	if (test)
		UtilityFunctions::print("COOPTEST on, room of ", test_room);
}

// --- The record

int FarmCoop::today() {
	return int((unix_now() + 60 * read_int(Time::get_singleton()->get_time_zone_from_system(), "bias")) / kRealDay_s);
}

int FarmCoop::week() {
	return (today() + 3) / 7; // day 0 was a Thursday
}

Dictionary FarmCoop::state() {
	Dictionary &record = Save::instance->coop;
	for (const char *key : { "ms", "met", "un", "hs", "wk" })
		if (record.get(key, Variant()).get_type() != Variant::DICTIONARY)
			record[key] = Dictionary();
	return record;
}

Dictionary FarmCoop::_record(const String &key) {
	return read_dictionary(state(), key);
}

int FarmCoop::get_int(const String &key) {
	return read_int(state(), key, 0, 0, kMostOfACount);
}

void FarmCoop::_count(const String &key, int change) {
	const int count = std::max(0, get_int(key) + change);
	state()[key] = count;
}

// A clock that is set back starts a new day too.
void FarmCoop::roll_day() {
	Dictionary record = state();
	if (read_int(record, "day", -1) != today())
		record.merge(dictionary_of({ { "day", today() }, { "boxes", 0 }, { "trades", 0 }, { "gifts", 0 } }), true);
	if (read_int(_record("wk"), "id", -1) != week()) {
		record["wk"] = dictionary_of({ { "id", week() }, { "s", Dictionary() }, { "done", false }, { "k", "" }, { "seen", Dictionary() } });
		team.reset();
	}
}

// --- The room

void FarmCoop::stamp() {
	last_active = Net::now_s();
}

bool FarmCoop::is_active() const {
	return test || Net::now_s() - last_active < kActiveFor_s;
}

std::vector<int> FarmCoop::_ready_friends() {
	const Net *net = Net::instance;
	std::vector<int> friends;
	for (int peer : net->room())
		if (const String token = net->token_of(peer); net->is_ready(peer) && !token.is_empty() && token != Save::instance->net_token())
			friends.push_back(peer);
	return friends;
}

std::vector<String> FarmCoop::active_friends() const {
	if (test)
		return { kTestFriend };
	const Net *net = Net::instance;
	if (!net->online())
		return {};
	std::set<String> tokens;
	for (int peer : _ready_friends())
		if (net->member(peer).active)
			tokens.insert(net->token_of(peer));
	return { tokens.begin(), tokens.end() };
}

int FarmCoop::room_size() const {
	if (test)
		return test_room;
	std::set<String> tokens;
	for (int peer : _ready_friends())
		tokens.insert(Net::instance->token_of(peer));
	return 1 + int(tokens.size());
}

World *FarmCoop::home_world() {
	return TradeHome::home_world();
}

// --- Time together

void FarmCoop::_process(double delta) {
	if (get_tree()->is_paused())
		return;
	const double dt = real_seconds(std::min(delta, 1.0));
	tick += dt;
	send_in -= dt;
	resend_in -= dt;
	if (test && (test_trade_in -= dt) <= 0) {
		test_trade_in = INFINITY;
		trade_bonus("egg", 20, 80);
	}
	if (tick >= 1)
		_each_second(std::exchange(tick, 0));
}

void FarmCoop::_each_second(double elapsed_s) {
	roll_day();
	World *world = home_world();
	if (!world)
		return;
	_watch_farmer(world);
	_track_room();
	if (is_counting()) {
		_daily_bonus(world);
		_fill_box(world, elapsed_s);
	}
	_check_goals(world);
	if (send_in <= 0) {
		send_in = kExchangeEvery_s;
		_sync_week();
	}
	_check_week(world);
}

void FarmCoop::_watch_farmer(const World *world) {
	const Vector3 at = world->player->get_global_position();
	if (last_pos && last_pos->distance_to(at) > kWalkASecond)
		stamp();
	last_pos = at;
}

void FarmCoop::_fill_box(World *world, double elapsed_s) {
	if (get_int("boxes") >= kBoxesADay)
		return;
	const double together_s = _box_time() + elapsed_s;
	const bool earned = together_s >= box_period();
	state()["t"] = earned ? 0.0 : together_s;
	if (!earned)
		return;
	_count("boxes");
	world->gifts->team_box(box_mult(), get_int("boxes"), room_size());
}

double FarmCoop::_box_time() const {
	return read_number(state(), "t", 0, 0, box_period());
}

float FarmCoop::box_period() const {
	return test ? kTestBoxPeriod_s : kBoxPeriod_s;
}

float FarmCoop::box_mult() const {
	return kBoxMults[std::min(room_size(), 4)] * (Net::instance->is_host() ? kHostMult : 1);
}

int FarmCoop::box_seconds_left() const {
	return get_int("boxes") >= kBoxesADay ? -1 : int(std::ceil(box_period() - _box_time()));
}

// --- Trades and gifts

int64_t FarmCoop::fair_value(const String &kind, int n) {
	return n * (Net::is_animal(kind) ? kFairAnimal : read_int64(FarmData::prices(), kind, kFairUnpriced));
}

void FarmCoop::trade_bonus(const String &kind, int n, int64_t price) {
	stamp();
	roll_day();
	_count("n_trades");
	int64_t bonus = std::llround(float(std::min(std::max<int64_t>(price, 0), fair_value(kind, n))) * kTradeBonus);
	if (const World *world = home_world())
		bonus = std::min(bonus, world->scaled_reward(200, 5));
	if (bonus <= 0 || get_int("trades") >= kBonusesADay) {
		Save::instance->write_file();
		return;
	}
	_count("trades");
	TradeHome::add_money(bonus);
	TradeHome::save();
	note(vformat("TEAM TRADE BONUS +$%d (%d / %d TODAY)", bonus, get_int("trades"), kBonusesADay));
	UtilityFunctions::print("KESTOVA coop trade bonus +", bonus, " (", get_int("trades"), "/", kBonusesADay, ")");
}

void FarmCoop::note(const String &text) {
	if (const World *world = Net::instance->world.get())
		world->hud->toast(text, Hud::GOOD);
	else
		Net::instance->emit_signal("note", text);
}

String FarmCoop::gift_limit_text() {
	roll_day();
	return get_int("gifts") >= kGiftsADay ? vformat("NO GIFTS LEFT TODAY (%d A DAY)", kGiftsADay) : String();
}

int64_t FarmCoop::gift_cap() {
	const World *world = home_world();
	return std::max<int64_t>(0, std::min<int64_t>(TradeHome::home_money(), world ? world->scaled_reward(kBaseGiftCap, 30) : kBaseGiftCap));
}

void FarmCoop::count_gift() {
	stamp();
	roll_day();
	_count("gifts");
}

void FarmCoop::uncount_gift() {
	_count("gifts", -1);
}

} // namespace godot
