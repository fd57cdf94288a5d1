#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class Node3D;
class World;

// The grand opening of every area that the player buys, and its checklist.
class RegionGoals : public Node {
	GDCLASS(RegionGoals, Node)

public:
	static constexpr int64_t kLost = -1; // lost to the bank: when the land is bought again, it opens again, with the same list
	struct Checklist {
		String region;
		int64_t at = 0; // Unix time of the opening; for one that was found open, its place among the regions; or kLost
		int64_t sold = 0, orders = 0;
		bool done = false;
	};
	struct Item {
		String text;
		int have, need;

		bool met() const { return have >= need; }
	};
	struct Progress {
		int met, count;
	};

	static bool is_bought_land(const String &region); // no farm begins with it
	static String product_of(const String &region); // may be empty
	static String region_at_x(float x);

	void attach(bool knows_openings); // once, when the farm stands; false for a save from before there were any
	void celebrate(const String &region);
	void note_sale(const String &product, int64_t n);
	void note_order(Node3D *depot);
	void _process(double delta) override;

	std::vector<Item> items(const String &region) const;
	Progress progress(const String &region) const;
	String current() const; // the newest that isn't done; may be empty

	void load_from(const Dictionary &saved);
	Dictionary to_save() const;

	World *world = nullptr;
	std::vector<Checklist> state;

protected:
	static void _bind_methods() {}

private:
	const Checklist *list_of(const String &region) const;
	Array entries_in(const String &region) const;
	void begin(const String &region, int64_t at);
	void _on_opened(const String &region);
	void complete(Checklist &list);
	void show_line();

	mutable Dictionary entries_by_region; // of the catalogue
	double check_in_s = 1;
	String line; // as the HUD shows it
};

} // namespace godot
