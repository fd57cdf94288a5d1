#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

// The three short goals in the task row. The world pays their rewards, and replaces those that are done.
// A mission, like a daily task, is { type, kind, goal, have, done, reward }; only "sell" has a kind.
class Missions : public RefCounted {
	GDCLASS(Missions, RefCounted)

public:
	static constexpr int kOpenAtOnce = 3;

	void ensure();
	Dictionary generate() const;
	bool has(const String &type, const String &kind) const;
	bool can_be_done(const Dictionary &record) const;
	bool land_ready() const;
	Array progress(const String &type, const String &kind, int64_t n); // returns those that this finished
	static String text(const Dictionary &record);

	// Shared with the daily tasks
	static Dictionary from_saved(const Dictionary &saved); // a copy with whole numbers within their limits
	static bool counts_for(const Dictionary &record, const String &type, const String &kind);
	static bool advance(Dictionary record, int64_t n); // true when that finishes it
	static int64_t to_sell(const String &good, int64_t n); // `n`, but less of feed, which the animals eat first
	int farm_scale() const;
	Array goods_on_sale() const;
	bool has_upgrades(int count) const; // whether that many are on offer now
	bool has_trucks() const;

	World *world = nullptr;
	Array missions;

protected:
	static void _bind_methods() {}
};

} // namespace godot
