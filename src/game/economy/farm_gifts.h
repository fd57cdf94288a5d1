#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

// Gift boxes: earned by playing, kept until the player opens them, and filled only then.
// A box is { n: its tier, theme: "gold_egg" or a good, why, at: the number in its reason, mul: only of a team box }.
class FarmGifts : public Node {
	GDCLASS(FarmGifts, Node)

public:
	static constexpr int kTiers = 5;
	static const Array &tier_names();
	static int tier_of(const Dictionary &box);
	static String box_name(const Dictionary &box) { return tier_names()[tier_of(box) - 1]; }
	static String reason_text(const Dictionary &box);

	void _ready() override;
	void _process(double delta) override;
	int seconds_to_next() const; // until the next box for play time

	void grant(const String &why, int at, bool forced); // unless forced, one that comes too soon after the last is dropped
	void on_farm_progress(int percent);
	void on_mood(int percent);
	void team_box(float mul, int boxes, int players);
	void add_sent(int tier, int count);

	Dictionary open(); // the oldest: { box, gold, items: { good: units }, cash }; empty when none waits
	Array stall_goods() const;
	int64_t deliver(const String &kind, int64_t n); // returns how many didn't fit

	void load_from(const Dictionary &d);
	Dictionary to_save() const;

	World *world = nullptr;
	Array waiting; // the oldest first
	int given = 0; // by grant(), in the farm's whole life
	double play_t = 0; // real seconds towards the next box for play time
	double clock = 0; // real seconds played on this farm in all

protected:
	static void _bind_methods() {}

private:
	static constexpr double kSpacing_s = 600;
	static constexpr int kMoodBeforeBoxes = 94;

	Dictionary add_box(int tier, const String &why, int at);
	int64_t value_of(const Dictionary &box) const;
	Array pick_goods(const Dictionary &box) const; // at random, except for the theme of the box

	int farm_dec = -1; // the last tenth of the farm that was rewarded; -1 before the first report
	int mood_best = kMoodBeforeBoxes;
	double last_at = -kSpacing_s; // `clock` at the last grant
};

} // namespace godot
