#include "game/economy/farm_gifts.h"

#include "cores/quorvel.h"
#include "game/data/farm_data.h"
#include "game/economy/farm_tips.h"
#include "game/economy/missions.h"
#include "game/economy/rewards.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/profile/reminders.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/world/world.h"
#include "game/world/zone.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr double kTimeBoxEvery_s = 1200;
constexpr int kMoodThatResets = 89;
constexpr int kMostSentAtOnce = 100;
constexpr int64_t kMostDelivered = 40; // of one good; the rest is paid out
constexpr int kMostOfACount = 1'000'000; // the most that a save may claim
constexpr double kLongestPlay_s = 1e9; // a clock far beyond this would be too coarse to count a tick

struct Reason {
	const char *why, *text;
	int tier;
};
// clang-format off
constexpr Reason kReasons[] = {
	{ "time",   "20 MINUTES OF PLAY",      1 }, // or better, by luck
	{ "farm",   "FARM {#}% BUILT",         2 },
	{ "mood",   "CUSTOMERS {#}% HAPPY",    2 },
	{ "daily",  "DAILY REWARD DAY {#}",    3 }, // the best on the seventh
	{ "chest",  "ALL DAILY TASKS DONE",    3 },
	{ "region", "AREA CHECKLIST DONE",     4 },
	{ "album",  "ALBUM PAGE DONE",         3 },
	{ "team",   "10 MINUTES WITH FRIENDS", 2 },
	{ "sent",   "A GIFT FROM KESTOVA",     2 },
};
// clang-format on

Reason reason_of(const String &why) {
	for (const Reason &reason : kReasons)
		if (why == reason.why)
			return reason;
	return { "", "", 2 };
}

int draw_tier(const String &why, int at) {
	if (why == "time") {
		const double luck = UtilityFunctions::randf();
		return luck < 0.6 ? 1 : luck < 0.9 ? 2 : 3;
	}
	return why == "daily" && at >= 7 ? FarmGifts::kTiers : reason_of(why).tier;
}

int golden_eggs_in(const Dictionary &box) {
	const int extra = read_int(box, "n", 1, 0, kMostOfACount) / 3;
	return read_text(box, "theme", "gold_egg") == "gold_egg" ? 2 * extra + 3 : extra + 1;
}

// Half of the value goes to the first good.
double share_of(int place, int64_t goods) {
	return goods == 1 ? 1 : place == 0 ? 0.5 : 0.5 / double(goods - 1);
}

} // namespace

const Array &FarmGifts::tier_names() {
	static const Array &names = lasting(Array::make("WOODEN CRATE", "GIFT BOX", "SILVER CHEST", "GOLDEN CHEST", "ROYAL CHEST"));
	return names;
}

int FarmGifts::tier_of(const Dictionary &box) {
	return read_int(box, "n", 1, 1, kTiers);
}

String FarmGifts::reason_text(const Dictionary &box) {
	return String(reason_of(read_text(box, "why", "time")).text).replace("{#}", String::num_int64(read_int(box, "at")));
}

// --- Earning

void FarmGifts::_ready() {
	Quorvel::slow_add(this);
}

void FarmGifts::_process(double delta) {
	if (!plays_at_home(world))
		return;
	const double played_s = real_seconds(delta);
	play_t += played_s;
	clock += played_s;
	if (play_t >= kTimeBoxEvery_s) {
		play_t -= kTimeBoxEvery_s;
		grant("time", 0, false);
	}
	static const Dictionary &no_box = lasting<Dictionary>();
	world->hud->update_gift_button(int(waiting.size()), seconds_to_next(), waiting.is_empty() ? no_box : Dictionary(waiting[0]));
}

// A box that comes too soon after another is lost: then this is the time to the one after it.
int FarmGifts::seconds_to_next() const {
	const double left_s = kTimeBoxEvery_s - play_t;
	return int(std::ceil(clock + left_s - last_at < kSpacing_s ? left_s + kTimeBoxEvery_s : left_s));
}

void FarmGifts::grant(const String &why, int at, bool forced) {
	if (world->visiting || (!forced && clock - last_at < kSpacing_s))
		return;
	last_at = clock;
	given++;
	const Dictionary box = add_box(draw_tier(why, at), why, at);
	Sfx::instance->play("gift_arrive");
	world->hud->push_gift_note(box, vformat("YOU GOT A %s!", box_name(box)), reason_text(box));
	world->tips->show("gift");
	world->save_soon();
	notify_ask();
}

Dictionary FarmGifts::add_box(int tier, const String &why, int at) {
	Array themes = stall_goods();
	themes.push_front("gold_egg");
	const Dictionary box = dictionary_of({ { "n", tier }, { "theme", themes.pick_random() }, { "why", why }, { "at", at } });
	waiting.append(box);
	return box;
}

void FarmGifts::on_farm_progress(int percent) {
	if (farm_dec < 0)
		farm_dec = percent / 10;
	while (farm_dec < percent / 10)
		grant("farm", ++farm_dec * 10, false);
}

void FarmGifts::on_mood(int percent) {
	if (percent <= kMoodThatResets)
		mood_best = kMoodBeforeBoxes;
	while (mood_best < percent)
		grant("mood", ++mood_best, false);
}

void FarmGifts::team_box(float mul, int boxes, int players) {
	Dictionary box = add_box(1 + std::clamp(boxes, 1, 3), "team", players);
	box["mul"] = mul;
	Sfx::instance->play("gift_arrive");
	world->hud->push_gift_note(box, "TEAM BOX!", vformat(String::utf8("%d PLAYERS · x%s"), players, FarmCoop::mult_text(mul)));
	Net::instance->post_act("EARNED A TEAM BOX", 1, "");
	UtilityFunctions::print("KESTOVA coop team box ", boxes, " x", mul, " players ", players);
	world->save_now();
}

void FarmGifts::add_sent(int tier, int count) {
	for (int n = std::clamp(count, 1, kMostSentAtOnce); n > 0; n--)
		add_box(std::clamp(tier, 1, kTiers), "sent", 0);
	Sfx::instance->play("gift_arrive");
}

// --- Opening

Dictionary FarmGifts::open() {
	if (waiting.is_empty())
		return Dictionary();
	const Dictionary box = waiting.pop_front();
	const double value = double(value_of(box));
	const Array goods = pick_goods(box);

	Dictionary items;
	int64_t cash = 0;
	for (int i = 0; i < goods.size(); i++) {
		const int64_t price = read_int64(FarmData::prices(), goods[i]);
		const int64_t units = std::max<int64_t>(2, std::llround(share_of(i, goods.size()) * value / double(price)));
		const int64_t sent = std::min(units, kMostDelivered), delivered = sent - deliver(goods[i], sent);
		if (delivered > 0)
			items[goods[i]] = delivered;
		cash += (units - delivered) * price;
	}

	if (cash > 0)
		world->gain(cash, above_farmer(world, 2.5f));
	const int gold = golden_eggs_in(box);
	world->add_gold(gold); // this saves the farm, so it comes last
	Net::instance->post_act("OPENED A GIFT BOX", 1, "");
	Sfx::instance->play("jingle_small");
	return dictionary_of({ { "box", box }, { "gold", gold }, { "items", items }, { "cash", cash } });
}

int64_t FarmGifts::value_of(const Dictionary &box) const {
	const int64_t base = 45 * int64_t(world->level_sum()) + 300;
	if (box.has("mul"))
		return to_tens(read_number(box, "mul", 1, 1, 2) * double(world->scaled_reward(base, 4)));
	const int tier = tier_of(box);
	return world->scaled_reward(base * (100 + 45 * (tier - 1)) / 100, float(2 * tier + 2));
}

Array FarmGifts::pick_goods(const Dictionary &box) const {
	Array goods = stall_goods();
	goods.shuffle();
	if (const String theme = read_text(box, "theme"); goods.has(theme)) {
		goods.erase(theme);
		goods.push_front(theme);
	}
	return goods.slice(0, std::min(tier_of(box), 3) + 1);
}

Array FarmGifts::stall_goods() const {
	const Array on_sale = world->missions->goods_on_sale();
	Array goods;
	for (int i = 0; i < on_sale.size(); i++)
		if (FarmData::prices().has(on_sale[i]))
			goods.append(on_sale[i]);
	return goods;
}

int64_t FarmGifts::deliver(const String &kind, int64_t n) {
	for (int i = 0; i < world->zones.size(); i++) {
		const Zone *zone = live_in<Zone>(world->zones[i]);
		if (!zone->active || !zone->pile || !zone->group.begins_with("stall"))
			continue;
		for (; n > 0 && zone->room(kind) >= 1 && !zone->pile->is_full(); n--)
			zone->pile->add(Item::spawn(kind, above_farmer(world, 2)), 0.6f);
	}
	return n;
}

// --- The save

void FarmGifts::load_from(const Dictionary &d) {
	play_t = read_number(d, "play_t", 0, 0, kTimeBoxEvery_s);
	given = read_int(d, "given", 0, 0, kMostOfACount);
	waiting = read_records(d, "waiting");
	farm_dec = read_int(d, "farm_dec", -1, -1, 10);
	mood_best = read_int(d, "mood_best", kMoodBeforeBoxes, kMoodBeforeBoxes, 100);
	clock = read_number(d, "clock", 0, 0, kLongestPlay_s);
	last_at = read_number(d, "last_at", -kSpacing_s, -kSpacing_s, clock);
}

Dictionary FarmGifts::to_save() const {
	return dictionary_of({ { "play_t", play_t }, { "given", given }, { "waiting", waiting }, { "farm_dec", farm_dec }, { "mood_best", mood_best }, { "clock", clock }, { "last_at", last_at } });
}

} // namespace godot
