#pragma once

// For tests of what a farm is built from.

#include "game/world/world_fixture.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/profile/save.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/json.hpp>

namespace godot {

class RebuildTest : public WorldTest {
public:
	static Dictionary entry(const String &id) { return FarmData::entry_by_id(id); }
	static std::string as_json(const Variant &value) { return text(JSON::stringify(JSON::parse_string(JSON::stringify(value)))); }
	static Dictionary json(const char *record) { return JSON::parse_string(record); }

	Dictionary saved_now() const {
		world()->_save();
		return Save::instance->farm.duplicate(true);
	}

	// Waits for the farm that is being loaded, and returns what it saves before anything on it has moved.
	Dictionary saved_when_built() {
		Dictionary first;
		EXPECT_TRUE(wait_until([] { return World::building_world != nullptr; }, 60));
		if (World *next = World::building_world)
			next->connect("built", fn(next, [&] { first = saved_now(); }));
		wait_for_farm();
		return first;
	}

	// Loads this in place of the running farm.
	Dictionary load(const Dictionary &farm) {
		world()->emit_signal("go_reload");
		Save::instance->farm = farm;
		return saved_when_built();
	}

	void raise(const String &id, int to, bool quiet = true) {
		while (world()->level_of(id) < to)
			world()->apply_level(entry(id), world()->level_of(id) + 1, quiet);
	}
};

} // namespace godot
