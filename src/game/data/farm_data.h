#pragma once

#include "support/lanes.h"

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector2.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

// The game's balance: what goods cost, which lands there are, and everything that can be bought.
// The tables are shared: readers don't change them, and look rows up with get(), which adds nothing.
class FarmData : public RefCounted {
	GDCLASS(FarmData, RefCounted)

public:
	// The most that a save may claim to have, so that sums stay within 64 bits
	static constexpr int64_t kMostMoney = 1'000'000'000'000'000'000;
	static constexpr int kMostGoldEggs = 1'000'000'000;

	// goods and levels
	static const Dictionary &prices(); // good: base price
	static int64_t to_hundreds(double money); // the prices of buildings are whole hundreds
	static int land_level(const String &id); // the farm level at which a land can be bought, 0 for anything else
	static int xp_for_level(int level);
	static int level_for_xp(int xp);

	// How much of a farm is built, in levels. Those beyond an entry's "base" are upgrades and don't count.
	struct Progress {
		int built = 0, total = 0;
		int percent() const { return built * 100 / total; }
		float fraction() const { return float(built) / total; }
	};
	static Progress progress(const Dictionary &levels); // { id: level }

	// regions and their building slots
	static constexpr float kHalfRegion = 12; // metres from its middle to a border
	static constexpr float kRoadZ = kRoadLaneZ; // the dirt road through all regions
	static constexpr int kMostSlots = 4; // of a region; in old saves every region has this many
	static const Array &regions(); // { id, x, title } from left to right
	static Dictionary region_by_id(const String &id); // empty when there is none
	static float region_x(const String &id); // its middle; 0 when there is none
	static float farm_min_x();
	static float farm_max_x();
	static Array region_borders(); // [x, left region, right region] each
	static Vector3 house_pos(); // where the farmer lives, on every farm
	static const Dictionary &region_cost_mult(); // region: factor on the costs of what can be bought there
	static int ext_slots(const String &region);
	static const Array &slot_sides();
	static float slot_x(const String &region, int slot);
	static float row_z(int slot);
	static Vector2 slot_middle(const String &region, int slot) { return Vector2(slot_x(region, slot), row_z(slot)); }
	static Vector2 slot_pad(const String &region, int slot); // the price tile of the building there
	static Rect2 slot_pos(const String &region, int slot); // the ground that a building in the slot covers
	static bool slot_blocked(const String &region, int slot); // by the farm's fixed layout

	// what can be built as an extra copy
	enum KindColumn { TITLE, ENTRY_KIND, PRODUCT, REGION, ORIGINAL, CARRY_TO }; // ORIGINAL: the entry whose costs it takes over; only machines have the last
	static const Dictionary &kinds(); // type: its columns
	static String about_kind(const String &type, KindColumn column); // empty when there is none
	static const Dictionary &crop_colors(); // crop: colour of its soil
	static const Array &upgrade_kinds(); // kinds of entry with 20 levels

	// The unlock chain: one Dictionary per entry, in the order in which the farm grows.
	// drop_extras() replaces the Array, so don't keep it.
	static Array catalog();
	static Dictionary entry_by_id(const String &id); // empty when there is none
	static bool entry_in_region(const Dictionary &entry, const String &region); // a land counts for the region it opens

	// For buildings that the player added. Each function turns a record into entries, appends them to the catalogue and
	// returns them; for a record that can't be built it writes a log line and adds nothing.
	static Array build_extra(const Dictionary &record);
	static Array build_extra_home(const Dictionary &record);
	static Array build_extra_helper(const Dictionary &record);
	static void drop_extras();
	static const Dictionary &kind_of_extra_type(); // "homes", "canteen": the id of the first building of that type
	static String extra_id(const Dictionary &record); // "x_homes_3"

	static void reset_catalog(); // once, before any game object exists

	// the catalogue's builders
	static void build_catalog();
	static void catalog_first();
	static void catalog_later();
	static const Array &service_rows(); // [trade, x, title, costs, row offset, first requirement]
	static void add_entry(const String &id, const String &kind, const String &title, const String &region, const Vector2 &pos, const Array &costs, const Array &req, const Dictionary &extra);
	static void add_factory(const String &id, const String &title, const String &region, float x, const Dictionary &recipe, const String &product, const Color &roof, const Array &costs, const Array &crew_costs, const Array &req, int yield);
	static void add_restaurant(const String &id, const String &title, const String &region, float x, const Dictionary &recipe, const String &product, const Color &roof, const Array &costs, const Array &crew_costs, const Array &req);
	static void add_belt(const String &factory, const String &factory_title, const String &region, const Vector2 &tile, const String &depot, const Array &costs);
	static void log_line(const Variant &a, const String &b, const String &c, const Variant &d, const String &e);

protected:
	static void _bind_methods() {}

private:
	static Array &entries(); // the catalogue as it stands, perhaps still empty
};

} // namespace godot
