#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <span>
#include <vector>

namespace godot {

class World;

struct Boost {
	const char *kind, *name, *text;
	int secs; // how long one lasts
	int base, per; // the price, and what each level of the farm adds to it
};

// Timed bonuses, in stock and running. World::apply_bonuses puts them into effect.
// Signal: changed.
class Boosts : public Node {
	GDCLASS(Boosts, Node)

public:
	static std::span<const Boost> table(); // in the order shown to the player
	static const Boost *find(const String &kind); // null for an unknown one
	static String name_of(const String &kind); // "TURBO SHOES"
	static String random_kind();

	int64_t price(const String &kind) const;
	int owned(const String &kind) const;
	bool is_active(const String &kind) const { return seconds_left(kind) > 0; }
	double seconds_left(const String &kind) const;
	Array active_kinds() const;
	Array hud_line() const; // a text for each running one, four at most

	bool buy(const String &kind);
	void add(const String &kind, int n);
	bool fire(const String &kind); // if it runs already, it lasts longer
	void _process(double delta) override;

	Dictionary to_save() const;
	void load_from(const Dictionary &d);

	World *world = nullptr;

protected:
	static void _bind_methods();

private:
	struct Running {
		const Boost *boost;
		double left_s;
	};

	Dictionary inv; // kind: how many; including kinds that only another version knows
	std::vector<Running> active; // in the order in which they were fired
};

} // namespace godot
