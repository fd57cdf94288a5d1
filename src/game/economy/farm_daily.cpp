#include "game/economy/farm_daily.h"

#include "cores/quorvel.h"
#include "game/data/farm_data.h"
#include "game/economy/achievements.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/missions.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/profile/save.h"
#include "game/screens/cinematic.h"
#include "game/sound/sfx.h"
#include "game/world/launch.h"
#include "game/world/world.h"
#include "support/records.h"
#include "support/timer.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <optional>

namespace godot {

namespace {

constexpr FarmDaily::Reward kLadder[] = {
	{ .cash = 10 },
	{ .boosts = 1 },
	{ .cash = 15, .gold = 1 },
	{ .box = true },
	{ .cash = 20 },
	{ .boosts = 2 },
	{ .cash = 30, .stars = 1, .box = true },
};
constexpr int kSteps = int(std::size(kLadder));

constexpr int kLevelsToBegin = 4;
constexpr int kTasksADay = 3;
constexpr int kMostDays = 1'000'000; // the most that a save may claim

std::optional<int64_t> noon_of(const String &date) {
	const PackedStringArray parts = date.split("-");
	if (parts.size() != 3)
		return {};
	const int64_t year = parts[0].to_int(), month = parts[1].to_int(), day = parts[2].to_int();
	if (year < 1 || year > 9999 || month < 1 || month > 12 || day < 1 || day > 31)
		return {};
	return Time::get_singleton()->get_unix_time_from_datetime_dict(dictionary_of({ { "year", year }, { "month", month }, { "day", day }, { "hour", 12 }, { "minute", 0 }, { "second", 0 } }));
}

String joined(const Array &lines, const String &between) {
	return between.join(PackedStringArray(lines));
}

Array possible_tasks(const World &world) {
	const int scale = world.missions->farm_scale();
	const double income = world.income_per_min();
	Array list;
	const auto offer = [&](const char *type, int64_t goal, const String &kind = String()) {
		list.append(dictionary_of({ { "type", type }, { "kind", kind }, { "goal", goal }, { "have", 0 }, { "done", false } }));
	};

	if (const Array goods = world.gifts->stall_goods(); !goods.is_empty()) {
		const String good = goods.pick_random();
		const double eight_minutes = 5 * std::round(8 * income / read_int(FarmData::prices(), good) / 5);
		offer("sell", Missions::to_sell(good, int64_t(std::clamp(eight_minutes, 20.0, 150.0))), good);
	}
	offer("happy", std::min(15 + scale / 4, 60));
	if (const int upgrades = std::min(3 + scale / 60, 6); world.missions->has_upgrades(upgrades))
		offer("upgrade", upgrades);
	offer("earn", to_tens(std::max(500.0, 12 * income)));
	if (world.missions->has_trucks())
		offer("order", std::min(2 + scale / 80, 4));
	if (!world.producers.empty())
		offer("gold", 2);
	return list;
}

} // namespace

std::span<const FarmDaily::Reward> FarmDaily::rewards() {
	return kLadder;
}

String FarmDaily::reward_text(int step) {
	const Reward &reward = kLadder[step];
	Array lines;
	if (reward.box)
		lines.append("GIFT BOX");
	if (reward.boosts > 0)
		lines.append(reward.boosts >= 2 ? vformat("BOOST x%d", reward.boosts) : String("BOOST"));
	if (reward.cash > 0 && !reward.box)
		lines.append("CASH");
	if (reward.gold > 0)
		lines.append("+1 GOLDEN EGG");
	if (reward.stars > 0)
		lines.append("+1 STAR");
	return joined(lines, "\n");
}

String FarmDaily::task_text(const Dictionary &task) {
	return read_text(task, "type") == "gold" ? vformat("FIND %d GOLDEN EGGS", read_int64(task, "goal")) : Missions::text(task);
}

String FarmDaily::today() {
	const Dictionary date = Time::get_singleton()->get_date_dict_from_system();
	return vformat("%04d-%02d-%02d", read_int(date, "year"), read_int(date, "month"), read_int(date, "day"));
}

int FarmDaily::days_between(const String &a, const String &b) {
	const std::optional<int64_t> from = noon_of(a), to = noon_of(b);
	return from && to ? as_int(std::round((double(*to) - double(*from)) / kRealDay_s)) : 999;
}

void FarmDaily::_ready() {
	set_process(false);
	if (!Save::switches().has("--nodaily"))
		Quorvel::slow_add(this);
}

void FarmDaily::_process(double delta) {
	if (!plays_at_home(world) || (check_t -= real_seconds(delta)) > 0)
		return;
	check_t = 2;
	if (!active())
		return;
	const String date = today();
	if (tday != date)
		make_tasks();
	if (last == date || shown == date || !may_interrupt())
		return;
	shown = date;
	Sfx::instance->play("ui_open");
	UI::hold_taps(world->hud->panel_layer);
	world->hud->show_goals_tab("DAILY");
}

bool FarmDaily::may_interrupt() const {
	return !launch.bot_mode && !world->tutorial && world->hud->panel_closed() && !world->cinematic->playing;
}

bool FarmDaily::active() const {
	return world && !world->visiting && world->level_sum() >= kLevelsToBegin;
}

// --- The ladder

String FarmDaily::claim() {
	if (!can_claim())
		return String();
	const String date = today();
	streak = days_between(last, date) == 1 ? streak + 1 : 1;
	last = date;
	// The ladder moves on first, because some of the rewards save the farm.
	const int step = i;
	i = (step + 1) % kSteps;
	weeks += i == 0;

	const Array lines = pay_step(step);
	Sfx::instance->play("jingle_mission");
	Sfx::instance->buzz(90);
	UtilityFunctions::print("KESTOVA daily claim day ", date, " streak ", streak, " ", lines);
	world->save_now();
	return joined(lines, " + ");
}

Array FarmDaily::pay_step(int step) {
	const Reward &reward = kLadder[step];
	Array lines;
	if (reward.cash > 0)
		lines.append(vformat("+$%d", pay_by_farm_size(world, 100, 60, reward.cash)));
	for (int n = 0; n < reward.boosts; n++)
		lines.append(give_random_boost(world));
	if (reward.gold > 0) {
		world->add_gold(reward.gold);
		lines.append("+1 GOLDEN EGG");
	}
	if (reward.stars > 0) {
		world->achievements->add_banked(reward.stars);
		lines.append("+1 STAR");
	}
	if (reward.box) // its own note card announces it
		world->gifts->grant("daily", step + 1, true);
	return lines;
}

// --- The tasks

void FarmDaily::make_tasks() {
	tday = today();
	chest = false;
	tasks.clear();
	fill_up_tasks();
}

void FarmDaily::replace_lost_tasks() {
	if (!active())
		return;
	const int64_t had = tasks.size();
	for (int64_t n = had - 1; n >= 0; n--)
		if (!read_flag(tasks[n], "done") && !world->missions->can_be_done(tasks[n]))
			tasks.remove_at(n);
	if (had > 0 && tasks.size() < kTasksADay)
		fill_up_tasks();
}

// Each of a different type
void FarmDaily::fill_up_tasks() {
	Array possible = possible_tasks(*world), types, texts;
	possible.shuffle();
	for (int n = 0; n < tasks.size(); n++)
		types.append(read_text(tasks[n], "type"));
	for (int n = 0; n < possible.size() && tasks.size() < kTasksADay; n++) {
		Dictionary task = possible[n];
		if (types.has(task["type"]))
			continue;
		task["reward"] = world->scaled_reward(30 * world->missions->farm_scale() + 60, 5);
		tasks.append(task);
	}
	for (int n = 0; n < tasks.size(); n++)
		texts.append(task_text(tasks[n]));
	UtilityFunctions::print("KESTOVA daily tasks ", texts);
	world->hud->refresh_goals();
}

void FarmDaily::event(const String &type, const String &kind, int64_t n) {
	bool changed = false;
	for (int k = 0; k < tasks.size(); k++) {
		if (!Missions::counts_for(tasks[k], type, kind))
			continue;
		if (tday != today() || !active()) // asked last, because most events matter to no task
			return;
		changed = true;
		if (Missions::advance(tasks[k], n))
			pay_task(tasks[k]);
	}
	if (changed)
		world->hud->refresh_goals();
}

void FarmDaily::pay_task(const Dictionary &task) {
	const int64_t reward = read_int64(task, "reward");
	world->gain(reward, above_farmer(world, 2.5f));
	world->hud->push_note_texture(UI::icon("gift"), "DAILY TASK DONE!", vformat("+$%d", reward));
	Sfx::instance->play("jingle_mission");
	if (chest || done_count() < tasks.size())
		return;
	chest = true;
	world->gifts->grant("chest", 0, true);
	after(this, 1.2, [this] { world->hud->toast("ALL DAILY TASKS DONE!", Hud::GOOD); });
}

int FarmDaily::done_count() const {
	int done = 0;
	for (int n = 0; n < tasks.size(); n++)
		done += read_flag(tasks[n], "done");
	return done;
}

// --- The save

void FarmDaily::load_from(const Dictionary &d) {
	i = read_int(d, "i", 0, 0, kSteps - 1);
	last = read_text(d, "last");
	shown = read_text(d, "shown");
	streak = read_int(d, "streak", 0, 0, kMostDays);
	weeks = read_int(d, "weeks", 0, 0, kMostDays);
	tday = read_text(d, "tday");
	tasks = read_records(d, "tasks").slice(0, kTasksADay);
	for (int n = 0; n < tasks.size(); n++)
		tasks[n] = Missions::from_saved(tasks[n]);
	chest = read_flag(d, "chest");
}

Dictionary FarmDaily::to_save() const {
	return dictionary_of({ { "i", i }, { "last", last }, { "shown", shown }, { "streak", streak }, { "weeks", weeks }, { "tday", tday }, { "tasks", tasks }, { "chest", chest } });
}

} // namespace godot
