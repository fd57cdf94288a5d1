#pragma once

#include "support/not_built.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Ahwa;
class Canteen;
class Walker;
class WorkerHomes;
class World;

NOT_BUILT class FarmSchedule : public Node {
	GDCLASS(FarmSchedule, Node)

public:
	// The day's 13 hours take 330 seconds of the farm's clock, the night's 11 the other 150.
	static float hour_to_clock(float h) { return h >= 6 && h < 19 ? (h - 6) / 13 * 330 : ((h < 6 ? h + 24 : h) - 19) / 11 * 150 + 330; }

	inline static FarmSchedule *instance = nullptr; // of the farm that is shown; staff ask it through `Walker::rest_due`
	NOT_BUILT bool tick_worker(Walker *w, float dt) { return false; } // true while it has the worker
	NOT_BUILT String phase_text() const { return String(); }

	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	NOT_BUILT bool needs_more(const String &type) const { return false; }
	NOT_BUILT int bed_count() const { return 0; }
	NOT_BUILT int seat_count() const { return 0; }
	bool has_home() const { return bool(homes); }

	World *world = nullptr;
	// The world puts each here when it builds it.
	WeakNode<WorkerHomes> homes;
	WeakNode<Ahwa> ahwa;
	WeakNode<Canteen> canteen;
	WeakList<WorkerHomes> extra_homes;
	WeakList<Canteen> extra_canteens;
	int bed_demand = 0, seat_demand = 0;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
