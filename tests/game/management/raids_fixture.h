#pragma once

// A farm on which no surprise comes until the test calls for it.

#include "game/world/rebuild_fixture.h"

#include "game/management/farm_events.h"
#include "game/management/farm_security.h"
#include "game/management/farm_wolves.h"
#include "game/management/guard.h"
#include "game/sky/farm_sky.h"
#include "game/stations/producer.h"

#include <godot_cpp/classes/label3d.hpp>

namespace godot {

class RaidsTest : public RebuildTest {
public:
	static constexpr float kNever = 1e5f, kNoon = 120, kMidnight = 360;

	FarmEvents *events() const { return world()->events; }
	FarmSecurity *security() const { return world()->security; }
	FarmWolves *wolves() const { return world()->wolves; }
	Producer *house(const String &id) const { return world()->station<Producer>(id); }

	void quiet_farm(Entries levels, Entries more = {}) {
		play_farm(levels, more);
		keep_quiet();
	}
	void keep_quiet() {
		frame_s = 1.0 / 30;
		events()->rush_t = events()->egg_t = events()->fox_t = events()->vip_t = kNever;
		security()->t_next = wolves()->t_next = kNever;
		world()->sky->t = kNoon;
		world()->sky->weather_left = kNever;
		put_farmer({ 2, 0, -2.5f }); // out of everybody's way
		wait(0.3);
	}
	void visit(Entries levels) {
		play();
		visit_stored(dictionary_of({ { "levels", dictionary_of(levels) }, { "lots", 2 } }));
		keep_quiet();
	}

	// Leaves this many goods, and the animals make no more
	PileCore *stock(const String &id, int goods) {
		Producer *producer = house(id);
		producer->set_process_mode(Node::PROCESS_MODE_DISABLED);
		producer->tray->drop(producer->kind, producer->tray->count());
		Item::fill(producer->tray, producer->kind, goods);
		return producer->tray;
	}

	// The red "!" over intruders
	int marks_shown() const {
		int shown = 0;
		for (const Label3D *label : find_all<Label3D>())
			shown += label->get_parent() == world() && label->get_text() == "!" && label->is_visible();
		return shown;
	}

	void look_at(const Vector3 &place, const std::string &picture) {
		world()->_focus(place, 2);
		wait(0.9);
		shot(picture);
	}
};

} // namespace godot
