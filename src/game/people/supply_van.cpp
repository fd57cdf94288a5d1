#include "game/people/supply_van.h"

#include "cores/quorvel.h"
#include "game/models/models.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/world/farm_now.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

MeshInstance3D *SupplyVan::model() {
	MeshInstance3D *truck = Models::baked_mesh("supply_van", Models::builder([] { return Models::truck("43a047"_c); }), true, false);
	Models::set_yaw_deg(truck, -90);
	truck->set_scale({ 0.8f, 0.8f, 0.8f });
	return truck;
}

void SupplyVan::_ready() {
	van = model();
	van->hide();
	add_child(van);
}

void SupplyVan::apply_capacity() {
	ERR_FAIL_COND(!pile || zone.is_null());
	const int each = room(level);
	for (int i = 0; i < kinds.size(); i++)
		zone->accepts[kinds[i]] = std::max(int(zone->accepts.get(kinds[i], 0)), each);
	pile->max_items = std::max(pile->max_items, each * int(kinds.size()));
}

float SupplyVan::interval() const {
	return std::max(6.0f, 22 * std::pow(0.85f, float(level - 1)));
}

void SupplyVan::_process(double delta) {
	if (_trip && !_trip->step(float(delta)))
		_trip.reset();
	const float dt = Quorvel::view_dt(this, delta, 8, 0.25f);
	if (dt == 0)
		return;
	_t -= dt;
	if (_t > 0 || (_trip && !_trip->is_held_up()))
		return;
	if (zone.is_null() || !zone->has_room_for_any(kinds)) {
		_t = 1;
		return;
	}
	_t += interval() * (FarmNow::night ? 2 : 1);
	if (_trip)
		_unload(); // from where it waits: the farmer may stand in its way for hours
	else
		_trip = std::make_unique<VanTrip>(van, VanTrip::stop_for(zone->pos), [this] { _unload(); });
}

void SupplyVan::_unload() {
	const Vector3 at = van->get_global_position();
	Sfx::instance->play_at(WORD("toot"), at, 0);
	Sfx::instance->play_at(WORD("crate_thud"), at, get_instance_id());
	int thrown = 0;
	for (int round = 0; round < 2 * level + 6; round++) {
		for (int i = 0; i < kinds.size(); i++) {
			const String kind = kinds[i];
			if (zone->room(kind) <= 0 || pile->is_full())
				continue;
			const Vector3 on_bed = { random_between(-0.4f, 0.4f), 1.2f, random_between(-0.3f, 0.3f) };
			pile->add(Item::spawn(kind, at + on_bed), 0.45f + 0.015f * thrown++);
		}
	}
}

} // namespace godot
