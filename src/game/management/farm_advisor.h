#pragma once

#include "game/management/alert.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace godot {

class Entry;
class Machine;
class Producer;
class SellCounter;
class World;
class Zone;

// Looks over the farm every two seconds, and turns the problems that last into alerts with their causes and fixes.
// It runs on the slow tick, and pauses on a friend's farm. None of it is saved.
class FarmAdvisor : public Node {
	GDCLASS(FarmAdvisor, Node)

public:
	static constexpr char kFeed[] = "@feed"; // the destination of all feed

	void _ready() override;
	void _process(double delta) override;

	static String good_title(const String &kind);
	Array shared_needs() const; // goods that friends could help with
	bool is_outdated(const Alert &alert) const; // written before the last purchase, which may have been the fix

	void put_off_scan(float seconds) { scan_t = seconds; }
	void note_delivery(const AlertFix &pack); // bought from the market: isn't offered again until it can have helped

	World *world = nullptr;
	std::vector<Alert> alerts; // in the order in which they came

protected:
	static void _bind_methods() {}

private:
	using Fixes = std::vector<AlertFix>;
	static constexpr int kPlenty = 6; // with this many of a good waiting to be fetched, making more is no help

	// --- When an alert comes and goes (farm_advisor.cpp) ---
	// Finding a problem is cheap but explaining it isn't, so that waits until the alert is due. It still happens within the
	// same scan, so `explain` may hold nodes.
	struct Problem {
		String key;
		std::function<Alert()> explain;
	};
	using Problems = std::vector<Problem>;
	struct Watch {
		float seen_s = 0, gone_s = 0; // counted in scans
		std::optional<double> built_at; // of its alert; none since the last purchase
	};
	void _scan();
	void _note_purchases(const Problems &found);
	std::deque<const Problem *> _count_seen(const Problems &found); // returns those whose alerts are due
	void build_alert(const Problem &problem);
	void _forget_gone(const Problems &found);
	bool _is_shown(const String &key) const;

	float scan_t = 1;
	int seen_buys = 0;
	std::map<String, Watch> watched; // by key

	// --- What is wrong (farm_advisor_problems.cpp) ---
	Problems _find_problems();
	void _scan_machine(const String &id, const Machine *machine, Problems &found);
	void _scan_stall(const String &id, const SellCounter *stall, Problems &found);
	void _scan_animals(const String &id, Producer *house, Problems &found);
	void _scan_breakdowns(Problems &found) const;
	void _scan_sickness(Problems &found) const;
	void _scan_day(Problems &found);
	void _scan_room(Problems &found) const;
	void _scan_guards(Problems &found) const;
	void _scan_water(Problems &found) const;
	void _scan_mood(Problems &found) const;
	void _scan_bank(Problems &found) const;
	Vector3 _next_shop(const String &trade) const; // its price tile
	Problem _cured_at_pad(const String &key, const String &title, const AlertFix &fix, const String &id, const String &icon = String()) const;
	Alert _shortage(const String &title, const String &kind, const String &dst);
	bool _within_reach(const String &id) const;

	// --- Why a good is short, and how to make more of it (farm_advisor_causes.cpp) ---
	struct Cause {
		std::vector<String> why;
		Fixes fixes;
	};
	struct Snapshot {
		double at;
		Dictionary counts; // by flow key
	};
	Cause trace_cause(const String &kind, const String &dst);
	Cause _follow_chain(const String &kind, const String &dst);
	AlertFix supply_fix(const String &kind);
	AlertFix build_fix(const String &kind) const;
	std::optional<AlertFix> _extra_fix(const String &kind) const;
	String upgrade_target(const Entry &entry) const;
	bool extra_ready(const Array &row) const;
	String supplier_of(const String &kind) const;
	int maker_count(const String &kind) const;
	int take_stock(const String &kind) const;
	Vector3 pad_pos(const String &id) const; // of its price tile; nowhere() when it has none
	bool _is_frozen(const Entry &entry) const; // by the bank: it makes nothing until that is paid
	AlertFix _pay_fix() const;
	String _title_of(const String &id) const;

	void snapshot_flow();
	int64_t flow_count(const String &key) const;
	std::optional<double> rate_per_min(const String &key) const; // none in the first minute

	std::deque<Snapshot> history; // the oldest first
	std::map<String, double> short_since; // by good

	// --- How to get it there (farm_advisor_hauling.cpp). A route is a good and a Hauler::target. ---
	struct RouteWatch {
		int haulers = 0;
		std::optional<double> grew_at; // when their number last rose
		double asked_at = 0;
	};
	String _helpers_name(const String &station) const;
	void haul_fixes(const String &kind, const String &station, Fixes &fixes);
	std::optional<AlertFix> hauler_fix(const String &kind, const String &dst) const;
	std::optional<AlertFix> hire_helper_fix(const String &kind, const String &dst) const;
	bool helpers_failed(const String &kind, const String &dst); // calling this keeps the route watched
	int hauler_count(const String &kind, const String &dst) const;
	AlertFix long_road_fix(const String &kind, const String &dst) const;
	AlertFix feed_fix(Producer *house);
	Fixes _hunger_fixes(Producer *house);
	void _add_feed_fixes(Producer *house, Fixes &fixes);
	std::optional<AlertFix> market_fix(const String &kind, const String &place) const;
	std::vector<const Zone *> _feed_zones(const String &kind) const;

	std::map<std::pair<String, String>, RouteWatch> helper_watch;
};

} // namespace godot
