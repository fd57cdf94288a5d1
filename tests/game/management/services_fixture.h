#pragma once

// A farm on which only what the test breaks goes wrong.

#include "game/world/rebuild_fixture.h"

#include "game/management/farm_events.h"
#include "game/management/farm_security.h"
#include "game/management/farm_services.h"
#include "game/management/farm_water.h"
#include "game/management/farm_wolves.h"
#include "game/management/service_worker.h"
#include "game/sky/farm_sky.h"
#include "game/stations/conveyor.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"

namespace godot {

class ServicesTest : public RebuildTest {
public:
	void calm_farm(Entries levels, Entries more = {}) {
		frame_s = 0.2;
		play_farm(levels, more);
		for (Node *other : std::initializer_list<Node *>{ world()->events, world()->security, world()->water, world()->wolves })
			other->set_process_mode(Node::PROCESS_MODE_DISABLED);
		services()->t_next = 1e6;
	}
	void make_winter() const { world()->sky->season_t = 3.1 * FarmSky::kSeason_s; }

	FarmServices *services() const { return world()->services; }
	Producer *house(const String &id) const { return world()->station<Producer>(id); }
	ServiceWorker *worker_of(const String &shop) const {
		for (ServiceWorker *worker : services()->workers)
			if (worker->shop_id == shop)
				return worker;
		return nullptr;
	}

	bool is_broken(const Node3D *station) const { return services()->breakdown_of(station); }
	void break_down(Node3D *station, const String &trade) const {
		services()->breakdown(trade, FarmServices::anchor_of(station));
		ASSERT_TRUE(is_broken(station));
	}
	static void feed(Producer *house) { Item::fill(house->trough, house->feed_kind(), 6); }
	void look_at(const ServiceWorker *worker, const std::string &picture) { // takes three seconds
		world()->_focus(worker->get_position() + Vector3(-1, 0, -2), 3.5f);
		wait(3);
		shot(picture);
	}
	bool logged(const std::string &part) const { return log().find(part) != std::string::npos; }
};

} // namespace godot
