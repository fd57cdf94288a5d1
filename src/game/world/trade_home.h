#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <algorithm>
#include <functional>
#include <vector>

namespace godot {

class World;

// It holds one animal less than its level.
struct AnimalHouse {
	String id;
	int level, top;
	int animals() const { return std::max(level - 1, 0); }
	int room() const { return std::max(top - level, 0); }
};

// One by one: with `change` -1 out of the fullest house, with +1 into the emptiest that has room. Returns how many by house;
// `n` are left over.
Dictionary move_animals(std::vector<AnimalHouse> houses, int &n, int change, const std::function<void(const AnimalHouse &changed)> &set_level);

// The player's own money, goods, animals and deposits, for trades and gifts: those of the running home farm or, while
// there is none, of its saved state. A kind is a good, or "a:" and a product for the animals that make it.
// Nothing here refuses, so callers ask first; and only add_escrow() saves, so they call save() afterwards.
class TradeHome : public RefCounted {
	GDCLASS(TradeHome, RefCounted)

public:
	static World *home_world(); // null unless the home farm runs
	static void remember(World *world); // notes what the saved state lacks: the goods that it takes, and its animal houses
	static bool is_played(const String &farm_id); // the title screen can change the farm within a session
	static void reset_statics();

	static int64_t home_money();
	static int home_count(const String &kind);
	static int home_room(const String &kind);
	static Dictionary take_goods(const String &kind, int n); // or as many as there are. Returns how many animals left which house
	static void add_goods(const String &kind, int n, const Dictionary &houses = Dictionary()); // animals go back into these first. What has no room waits for the next load
	static void add_money(int64_t amount);
	static void add_escrow(const Dictionary &offer);
	static void drop_escrow(const String &id);
	static void save(); // the farm and the profile, in one write

	// On a list of deposits, the running farm's or the saved one's
	static void keep_for_later(Array &escrow, const String &kind, int n, const Dictionary &houses = Dictionary());
	static void drop_from(Array &escrow, const String &id);

	// The saved state. These are the stored records themselves, and are made when missing.
	static Dictionary &snapshot(); // { accepts: [good], houses: [[entry id, product, top level]], farm: its id }
	static Dictionary saved_state();
	static Dictionary saved_levels();
	static Dictionary saved_trade_in();
	static Dictionary saved_piles();
	static Array houses_of(const String &product);
	static void set_saved_level(const String &id, int level);

protected:
	static void _bind_methods() {}
};

} // namespace godot
