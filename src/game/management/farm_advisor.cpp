// When an alert comes, is rewritten, and goes.

#include "game/management/farm_advisor.h"

#include "cores/quorvel.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/friends/team_help.h"
#include "game/hud/hud.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/countdown.h"

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr float kScan_s = 2;
constexpr double kRebuild_s = 10;
constexpr float kLinger_s = 20; // so that an alert doesn't flicker with its problem
constexpr uint64_t kBudget_us = 5000; // for the alerts of one scan
constexpr int kMostNeeds = 4;

struct Kind {
	const char *prefix;
	float threshold_s; // how long the problem must last before it is shown
	bool flickers; // it comes and goes
	bool lacks_its_icon = false; // its icon is a good that the farm lacks, which friends may have
};
// clang-format off
constexpr Kind kKinds[] = {
	{ "m",       60, true, true }, // a machine is short of an input
	{ "s",       45, true, true }, // customers wait at an empty stall
	{ "h",       30, true, true }, // hungry animals
	{ "v",       0,  false }, // sick ones
	{ "b",       30, false }, // a breakdown
	{ "mood",    60, true  },
	{ "guards",  20, false },
	{ "tip",     30, false }, // no pharmacy
	{ "coffee",  20, true, true },
	{ "homes",   60, false },
	{ "canteen", 60, false },
	{ "beds",    0,  false },
	{ "seats",   0,  false },
	{ "water",   20, true  }, // many tanks are low
	{ "dry",     0,  true  },
	{ "bank",    0,  false }, // a region stands still
};
// clang-format on

Kind kind_of(const String &key) {
	const String prefix = Alert::kind_of(key);
	const auto row = std::ranges::find_if(kKinds, [&](const Kind &kind) { return prefix == kind.prefix; });
	return row != std::end(kKinds) ? *row : Kind{ "", 0, false };
}

} // namespace

void FarmAdvisor::_ready() {
	Quorvel::slow_add(this);
}

void FarmAdvisor::_process(double delta) {
	if (world && !world->visiting && runs_out(scan_t, delta, kScan_s))
		_scan();
}

String FarmAdvisor::good_title(const String &kind) {
	return Good::name_of(kind);
}

Array FarmAdvisor::shared_needs() const {
	Array needs;
	for (const Alert &alert : alerts)
		if (needs.size() < kMostNeeds && kind_of(alert.key).lacks_its_icon && FarmData::prices().has(alert.icon) && !needs.has(alert.icon) && world->trade_count(alert.icon) < TeamHelp::kPlenty)
			needs.append(alert.icon);
	return needs;
}

bool FarmAdvisor::is_outdated(const Alert &alert) const {
	const auto watch = watched.find(alert.key);
	return watch != watched.end() && (!watch->second.built_at || seen_buys != world->purchases);
}

void FarmAdvisor::note_delivery(const AlertFix &pack) {
	for (Alert &alert : alerts)
		if (std::erase_if(alert.fixes, [&](const AlertFix &fix) { return fix.text == pack.text && fix.place == pack.place; }) > 0)
			watched[alert.key].built_at = clock_s();
}

void FarmAdvisor::_scan() {
	snapshot_flow();
	const Problems found = _find_problems();
	_note_purchases(found);

	const Time *time = Time::get_singleton();
	const std::deque<const Problem *> due = _count_seen(found);
	const uint64_t began_us = time->get_ticks_usec();
	for (const Problem *problem : due) {
		build_alert(*problem);
		if (time->get_ticks_usec() - began_us > kBudget_us)
			break; // the others are due again at the next scan
	}

	std::erase_if(short_since, [this](const auto &good) { return take_stock(good.first) >= kPlenty; });
	_forget_gone(found);
	if (world->hud)
		world->hud->set_alert_count(int(alerts.size()));
}

// After a purchase any fix may be out of date. The number of guards doesn't wait for its turn.
void FarmAdvisor::_note_purchases(const Problems &found) {
	if (std::exchange(seen_buys, world->purchases) == world->purchases)
		return;
	for (auto &[key, watch] : watched)
		watch.built_at.reset();
	for (Alert &alert : alerts)
		if (std::ranges::find(found, alert.key, &Problem::key) == found.end())
			alert.fixes.clear(); // written again if the problem comes back
	if (const auto guards = std::ranges::find(found, String("guards"), &Problem::key); guards != found.end())
		build_alert(*guards);
}

std::deque<const FarmAdvisor::Problem *> FarmAdvisor::_count_seen(const Problems &found) {
	std::deque<const Problem *> due;
	for (const Problem &problem : found) {
		Watch &watch = watched[problem.key];
		watch.seen_s += kScan_s;
		watch.gone_s = 0;
		if (watch.seen_s < kind_of(problem.key).threshold_s)
			continue;
		if (!_is_shown(problem.key))
			due.push_front(&problem);
		else if (!watch.built_at || clock_s() - *watch.built_at > kRebuild_s)
			due.push_back(&problem);
	}
	return due;
}

void FarmAdvisor::build_alert(const Problem &problem) {
	Alert alert = problem.explain();
	alert.key = problem.key;
	if (const auto shown = std::ranges::find(alerts, problem.key, &Alert::key); shown != alerts.end())
		*shown = std::move(alert);
	else
		alerts.push_back(std::move(alert));
	watched[problem.key].built_at = clock_s();
}

void FarmAdvisor::_forget_gone(const Problems &found) {
	for (auto &[key, watch] : watched)
		if (std::ranges::find(found, key, &Problem::key) == found.end())
			watch.gone_s += kScan_s;
	std::erase_if(alerts, [this](const Alert &alert) { return watched[alert.key].gone_s >= (kind_of(alert.key).flickers ? kLinger_s : kScan_s); });
	std::erase_if(watched, [this](const auto &watch) { return watch.second.gone_s > 0 && !_is_shown(watch.first); });
}

bool FarmAdvisor::_is_shown(const String &key) const {
	return std::ranges::find(alerts, key, &Alert::key) != alerts.end();
}

} // namespace godot
