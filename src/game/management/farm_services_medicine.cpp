// Sick animals: why they fall ill, what their medicine costs, and what happens when it isn't bought.

#include "game/data/farm_data.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/management/farm_services.h"
#include "game/management/service_worker.h"
#include "game/sound/sfx.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kBetweenSicknesses_s = 600;
constexpr float kTimeToBuy_s = 240, kTreatment_s = 60;
constexpr int kMostSickByWork = 2, kMostSick = 3; // houses at a time

// Grows with the house's level and its income per minute, and is a tenth of that on a young farm.
int64_t medicine_price(const Producer *house, int base_price, int farm_percent) {
	const double scale = 0.1 + 0.9 * std::clamp((farm_percent - 20) / 50.0, 0.0, 1.0);
	const double income = read_number(FarmData::prices(), house->kind, 10) * 60 / std::max(0.2, double(house->interval()));
	const double price = scale * (base_price * (1 + 0.3 * house->level) + 0.15 * income);
	return std::max<int64_t>(20, to_tens(price));
}

String animals_of(const String &product) {
	return read_text(World::animal_titles(), product, "ANIMALS");
}

} // namespace

bool FarmServices::_can_fall_sick(const Producer *producer) {
	return Producer::kind_row(producer->kind).sickness.medicine_price > 0;
}

bool FarmServices::animal_sick(Producer *producer, const String &cause) {
	if (sick_cooldown > 0 || breakdown_of(producer) || !_can_fall_sick(producer) || !has_pharmacy())
		return false;
	const auto sick = std::ranges::count_if(broken, [](const Breakdown &record) { return record.med.has_value(); });
	if (sick >= (cause == "work" ? kMostSickByWork : kMostSick))
		return false;
	sick_cooldown = kBetweenSicknesses_s;
	_break(producer, "vet", cause);
	return true;
}

FarmServices::Medicine FarmServices::_make_offer(const Producer *producer, const String &cause) const {
	const Producer::Kind::Sickness &sickness = Producer::kind_row(producer->kind).sickness;
	const bool hungry = cause == "hunger";
	return {
		.name = hungry ? sickness.against_hunger : sickness.against_work,
		.cause = hungry ? "SICK FROM HUNGER" : sickness.by_work,
		.product = producer->kind,
		.price = medicine_price(producer, sickness.medicine_price, world->farm_percent()),
		.left = kTimeToBuy_s,
	};
}

// --- Showing the offer

bool FarmServices::needs_med(const Node3D *station) const {
	const Breakdown *record = breakdown_of(station);
	return record && record->waits_for_medicine();
}

bool FarmServices::any_needs_med() const {
	return std::ranges::any_of(broken, [this](const Breakdown &record) { return record.waits_for_medicine() && !stands_still(record); });
}

void FarmServices::med_notice(Node3D *station) {
	Breakdown *record = _record_of(station);
	if (!record || !record->med || record->med->shown)
		return;
	record->med->shown = true;
	Sfx::instance->play("alert_soft");
	Sfx::instance->buzz(200);
	refresh_vet_card();
}

bool FarmServices::med_alert_due() {
	bool any = false;
	for (Breakdown &record : broken)
		if (record.waits_for_medicine() && !record.med->shown && !stands_still(record))
			any = record.med->shown = true;
	refresh_vet_card();
	return any;
}

// The card shows the most pressing offer, and how many others there are.
void FarmServices::refresh_vet_card() {
	const Breakdown *first = nullptr;
	int offers = 0;
	for (const Breakdown &record : broken) {
		if (!record.waits_for_medicine() || !record.med->shown || !record.station || stands_still(record))
			continue;
		offers++;
		if (!first || record.med->left < first->med->left)
			first = &record;
	}
	if (!first) {
		world->hud->show_vet_need(Dictionary());
		return;
	}
	const Medicine &offer = *first->med;
	world->hud->show_vet_need(dictionary_of({
			{ "b", first->station.get() },
			{ "name", offer.name },
			{ "cause", offer.cause },
			{ "price", offer.price },
			{ "left", int(std::ceil(offer.left)) },
			{ "animals", animals_of(offer.product) },
			{ "pharmacy", has_pharmacy() },
			{ "afford", world->money >= offer.price },
			{ "more", offers - 1 },
	}));
}

// --- How it ends

void FarmServices::buy_medicine(Node3D *station) {
	Breakdown *record = _record_of(station);
	if (!record || !record->waits_for_medicine() || !has_pharmacy() || world->money < record->med->price)
		return;
	world->pay(record->med->price, anchor_of(station));
	record->med->bought = true;
	if (ServiceWorker *vet = record->worker.get())
		vet->treat(kTreatment_s);
	else
		record->left = kTreatment_s;
	world->hud->toast("MEDICINE BOUGHT! THE VET IS TREATING THEM", Hud::GOOD);
	Sfx::instance->play("money_out");
	refresh_vet_card();
	world->save_now();
}

void FarmServices::_medicine_missed(Producer *house) {
	const String animals = animals_of(house->kind);
	if (world->lose_animals(house))
		world->hud->toast(vformat("NO MEDICINE IN TIME! YOU LOST SOME %s", animals), Hud::BAD);
	else
		world->hud->toast_now(vformat("NO MEDICINE IN TIME! THE %s ARE WEAK", animals), Hud::WARNING);
	Sfx::instance->play("alert_loss");
	if (ServiceWorker *vet = _close(house).worker.get())
		vet->cancel();
	UtilityFunctions::print("KESTOVA svc died ", house->get_name(), " lv=", house->level);
	refresh_vet_card();
	world->save_now();
}

} // namespace godot
