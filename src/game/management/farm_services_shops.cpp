// The buildings of the services region, and their workers' experience.

#include "game/economy/farm_tips.h"
#include "game/data/entry.h"
#include "game/management/farm_services.h"
#include "game/management/service_worker.h"
#include "game/models/parts.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/world/world.h"
#include "support/maths.h"
#include "support/records.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kPharmacyGrace_s = 900; // without sickness
constexpr float kFirstRepair_s = 60, kQuickestRepair_s = 20, kPractice = 0.92f; // factor on the time, for each repair done
constexpr float kLightsOn = 0.5f; // of the night's darkness

} // namespace

Rect2 FarmServices::solid_for(const Vector3 &shop) {
	return rect_around(shop, { 3.4f, 2.6f }).grow_individual(0, 0.2f, 0, 0);
}

void FarmServices::build_service(const Entry &entry) {
	const String trade = entry.trade();
	const bool pharmacy = trade == "pharmacy";
	Node3D *root = Models::pivot(world, on_ground(entry.pos()), Vector3());
	Node3D *shop = pharmacy ? ServiceModels::bake_shop(AddonModels::pharmacy(), "pharmacy") : ServiceModels::bake_shop(ServiceModels::building(trade), "service_" + trade);
	root->add_child(shop);
	_shops.push_back({ trade, Object::cast_to<Node3D>(shop->get_node_or_null("NightGlow")) });
	world->player->blockers.push_back(solid_for(root->get_position()));

	if (pharmacy) {
		parts::placed(Models::person_rig(AddonModels::pharmacist_look()), { 1.5f, 0, 2.2f }, root, 1, 0.4f);
		sick_cooldown = std::max(sick_cooldown, kPharmacyGrace_s);
		world->tips->show("pharmacy");
		refresh_vet_card();
	} else {
		_hire(trade, entry.id(), root->get_position());
	}
	_update_glow();
}

void FarmServices::_hire(const String &trade, const String &shop_id, const Vector3 &shop_at) {
	ServiceWorker *worker = memnew(ServiceWorker);
	worker->trade = trade;
	worker->shop_id = shop_id;
	worker->home = shop_at + Vector3(1.6f, 0, 2.4f);
	worker->services = this;
	worker->set_position(worker->home);
	world->add_child(worker);
	workers.add(worker);
}

bool FarmServices::has_shop(const String &trade) const {
	return std::ranges::find(_shops, trade, &Shop::trade) != _shops.end();
}

int FarmServices::shop_level(const String &shop_id) const {
	return read_int(xp, shop_id) + 1;
}

float FarmServices::repair_time(const ServiceWorker *worker) const {
	return std::max(kQuickestRepair_s, kFirstRepair_s * std::pow(kPractice, float(read_int(xp, worker->shop_id))));
}

void FarmServices::_update_glow() {
	_update_heaters();
	for (const Shop &shop : _shops)
		if (shop.glow)
			shop.glow->set_visible(world->sky->night_amount > kLightsOn);
}

} // namespace godot
