#include "game/people/supply_van.h"

#include "cores/quorvel.h"
#include "game/models/models.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/world/farm_now.h"
#include "support/fn_callable.h"
#include "support/random.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/tween.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kRoadZ = 1.6f;
constexpr float kApproach = 22; // metres from the stop at which it appears and vanishes
constexpr float kDrive_s = 1.6f, kStop_s = 1.4f;

} // namespace

MeshInstance3D *SupplyVan::model() {
	MeshInstance3D *truck = Models::baked_mesh("supply_van", Models::builder([] { return Models::truck("43a047"_c); }), true, false);
	Models::set_yaw_deg(truck, -90);
	truck->set_scale({ 0.8f, 0.8f, 0.8f });
	return truck;
}

Vector3 SupplyVan::stop_for(const ZoneCore *place) {
	return Vector3(place->pos.x, 0, kRoadZ);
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
	const float dt = Quorvel::view_dt(this, delta, 8, 0.25f);
	if (dt == 0 || busy)
		return;
	_t -= dt;
	if (_t > 0)
		return;
	if (zone.is_null() || !zone->has_room_for_any(kinds)) {
		_t = 1;
		return;
	}
	_t = std::max(0.0f, interval() * (FarmNow::night ? 2 : 1) - (2 * kDrive_s + kStop_s)); // it doesn't count down on the road
	_drive_by();
}

void SupplyVan::_drive_by() {
	const Vector3 stop = stop_for(zone.ptr()), approach(kApproach, 0, 0);
	busy = true;
	van->set_global_position(stop - approach);
	van->show();

	const Ref<Tween> trip = create_tween();
	trip->tween_property(van, "global_position", stop, kDrive_s)->set_trans(Tween::TRANS_QUAD)->set_ease(Tween::EASE_OUT);
	trip->tween_callback(fn(this, [this] { _unload(); }));
	trip->tween_interval(kStop_s);
	trip->tween_property(van, "global_position", stop + approach, kDrive_s)->set_trans(Tween::TRANS_QUAD)->set_ease(Tween::EASE_IN);
	trip->tween_callback(fn(this, [this] {
		van->hide();
		busy = false;
	}));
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
