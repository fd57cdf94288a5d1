#pragma once

// A farm on which nothing is wrong except what the test arranges.

#include "game/management/services_fixture.h"

#include "game/hud/hud.h"
#include "game/management/farm_advisor.h"
#include "game/management/farm_events.h"
#include "game/management/farm_schedule.h"

namespace godot {

class AdvisorTest : public ServicesTest {
public:
	using Texts = std::vector<std::string>;

	// Each with its level after an "@", if that isn't 1: "coop_a@2 corn_feeder"
	void farm_of(const String &owned, int64_t money = 0) {
		Dictionary levels;
		for (const String &word : owned.split(" ", false))
			levels[word.get_slice("@", 0)] = word.contains("@") ? word.get_slice("@", 1).to_int() : 1;
		calm_farm({}, { { "levels", levels }, { "money", money } });
		world()->events->set_process_mode(Node::PROCESS_MODE_DISABLED);
		services()->sick_cooldown = 1e6;
	}

	FarmAdvisor *advisor() const { return world()->advisor; }
	void scan(int times = 1) const { // while the farm stands still
		for (int i = 0; i < times; i++)
			advisor()->_process(2);
	}
	const Alert *alert(const String &key) const { // or the first of a kind
		for (const Alert &shown : advisor()->alerts)
			if (shown.key == key || shown.kind() == key)
				return &shown;
		return nullptr;
	}
	Texts fixes_of(const String &key) const {
		Texts texts;
		if (const Alert *shown = alert(key))
			for (const AlertFix &fix : shown->fixes)
				texts.push_back(text(fix.text));
		return texts;
	}

	Machine *machine(const String &id) const { return world()->station<Machine>(id); }
	void starve(const String &id) const {
		house(id)->trough->drop(house(id)->feed_kind(), 999);
		house(id)->_fed = 0;
		house(id)->hunger = 13;
	}
	void lay_out(const String &good, int n) const { // where it is fetched
		for (int i = 0; i < world()->zones.size(); i++)
			if (const Zone *zone = Object::cast_to<Zone>(world()->zones[i]); zone->mode == "take" && zone->makes == good)
				return Item::fill(zone->pile, good, n, n);
		ADD_FAILURE() << "nothing makes " << text(good);
	}
	void let_water_run() const { world()->water->set_process_mode(Node::PROCESS_MODE_INHERIT); }
	void drain(const String &id) const { world()->water->tank_of(world()->station<Node>(id))->set_level(0); }
};

} // namespace godot
