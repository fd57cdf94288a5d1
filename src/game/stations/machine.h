#pragma once

#include "cores/farm_shop.h"
#include "game/world/zone.h"

#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class Label3D;
class MachineCrew;
class Walker;

// A building that turns the goods of its input pile into a product. Its core decides when; this class has all that is seen and
// touched. Set the recipe, the names and the position before adding it: its zones are made where it then stands.
class Machine : public MachineCore {
	GDCLASS(Machine, MachineCore)

public:
	// What machines differ in, by their product. Their looks are in workshop_props.cpp.
	struct Kind {
		const char *product;
		bool drinks; // it needs water
		const char *loop; // heard while it works; "" for none
		MachineCrew *(*crew)() = nullptr; // a butcher or a cook who brings the goods
	};
	static const Kind &kind_of(const String &product); // a plain one for a product that has no row
	static std::vector<Rect2> solids_for(const String &product, const Vector3 &at); // the ground that the farmer doesn't walk through

	// Even levels make it faster, odd ones let it hold more.
	static int speed_steps(int level) { return level / 2; }
	static int cap_steps(int level) { return (level - 1) / 2; }
	static String next_perk(int level) { return level % 2 ? "SPEED" : "INPUT"; } // of the step to the next

	void _ready() override;
	void set_level(int p_level);
	void make_room(const Array &kinds, int more); // for what a van brings, on top of what the level gives
	int input_cap() const { return 10 + 10 * cap_steps(level); }

	Array missing() const; // the recipe's kinds that are short; none while some flavour can be made
	bool has_input() const;

	// Called by the core
	void show_need();
	void make();
	void deliver_meat(const Vector3 &from); // also called by the crew: all pending goods fly to the output

	String id; // of its catalogue entry
	String alias; // a second name that haulers know it by
	String product = "bread"; // made when there are no flavours
	String title = "BAKERY";
	Color roof = Color("ef6c00");
	int yield = 1; // goods per batch

	// From `_ready` on, like the core's `input`, `output` and `smoke`
	Ref<Zone> in_zone, out_zone;
	std::vector<Ref<Zone>> flavor_zones; // one for each flavour after the first
	Walker *crew = nullptr; // a butcher or a cook who brings the goods, for some products
	Node3D *model = nullptr;
	Label3D *need_label = nullptr;
	Label3D *level_label = nullptr;

protected:
	static void _bind_methods();

private:
	void _build_house();
	void _build_piles();
	void _build_zones();
	void _hire_crew();
	int _cap_per_kind() const;
	void _apply_room();
	void _use_up(const Dictionary &goods);

	Dictionary _more_room; // kind: how many more fit in, for what a van brings
};

} // namespace godot
