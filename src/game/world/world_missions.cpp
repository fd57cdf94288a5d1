// How play turns into progress: what is counted, what it earns, and how the customers feel.

#include "game/world/world_own.h"

#include "game/data/goods.h"
#include "game/economy/achievements.h"
#include "game/economy/farm_album.h"
#include "game/economy/farm_daily.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/missions.h"
#include "game/economy/region_goals.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/models/models.h"
#include "game/models/particles.h"
#include "game/net/net.h"
#include "game/sound/sfx.h"
#include "game/stations/truck_depot.h"
#include "support/counted.h"
#include "support/lasting.h"
#include "support/motion.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace godot {

namespace {

constexpr int kOrdersForStar[] = { 3, 8, 15 }; // fast ones
constexpr size_t kMoodsKept = 30, kMoodsNeeded = 20;

float average(const std::vector<float> &values) {
	return float(std::accumulate(values.begin(), values.end(), 0.0) / double(values.size()));
}

} // namespace

void World::mission_event(const String &type, const String &kind, int64_t amount) {
	if (amount < 1 || visiting || missions.is_null())
		return;
	const bool sale = type == WORD("sell");
	if (sale)
		Net::instance->note_sale(kind, amount);
	achievements->bump(type, amount);
	daily->event(type, kind, amount);
	album->on_event(type, kind);
	if (sale)
		region_goals->note_sale(kind, amount);

	const Array finished = missions->progress(type, kind, amount);
	for (int i = 0; i < finished.size(); i++)
		own->pay_mission(finished[i]);
	if (!finished.is_empty())
		after(this, 1.2, [this] { // they stay in the row for a moment, ticked off
			missions->ensure();
			hud->set_tasks(missions->missions);
		});
	own->tasks_dirty = true;
}

void World::Own::pay_mission(const Dictionary &mission) {
	const int64_t reward = read_int64(mission, "reward");
	world->gain(reward, above_farmer(world, 2.5f));
	world->earned_other -= reward;
	world->earned_missions += reward;
	world->hud->toast(vformat("MISSION DONE! +$%d", reward), Hud::GOOD);
	UtilityFunctions::print("KESTOVA mission ", Missions::text(mission), " +", reward);
	Sfx::instance->play("jingle_mission");
	Sfx::instance->buzz(90);
}

// --- Truck orders

void World::order_done(TruckDepot *dock, float mult, int64_t reward) {
	ERR_FAIL_NULL(dock);
	if (visiting) // orders on a friend's farm don't count for the visitor
		return;
	mission_event("order", "", 1);
	region_goals->note_order(dock);
	if (dock->vip)
		album->add_sticker("r_vip");
	if (Net::instance->online())
		Net::instance->post_act(dock->vip ? "FINISHED A VIP TRUCK ORDER" : "FINISHED A TRUCK ORDER", dock->vip ? 1 : 0, "");
	if (in_view(dock->get_global_position(), 2))
		Sfx::instance->buzz(60);
	if (mult >= 1 && !dock->kinds.is_empty()) // only factories earn stars
		own->count_fast_order(dock, reward);
}

void World::Own::count_fast_order(TruckDepot *dock, int64_t reward) {
	const int stars = stars_for(++dock->fast_orders);
	if (stars <= dock->stars)
		return;
	dock->stars = stars;
	world->show_stars(dock, true);
	const int64_t bonus = 2 * reward;
	const Vector3 at = dock->get_global_position();
	world->gain(bonus, at + Vector3(0, 2, -14.35f)); // from the factory
	world->hud->toast(Good::name_of(dock->kinds[0]) + counted(" %d STAR(S)! +$%d", stars, bonus), Hud::GOOD);
	Sfx::instance->play("jingle_star");
	Sfx::instance->buzz(160);
	world->_burst(Vector3(at.x, 3, -7.2f), "ffc107"_c);
}

int World::stars_for(int count) {
	return int(std::ranges::count_if(kOrdersForStar, [&](int needed) { return count >= needed; }));
}

void World::show_stars(TruckDepot *dock, bool pop) {
	const Array markers = dock->get_meta("stars", Array());
	for (int i = 0; i < markers.size(); i++) {
		MeshInstance3D *star = live_in<MeshInstance3D>(markers[i]);
		if (!star)
			continue;
		star->set_material_override(Models::material(i < dock->stars ? "ffc107"_c : "455a64"_c, 0.3f, false));
		if (pop && i == dock->stars - 1)
			rescale(star, { 2.5f, 2.5f, 2.5f }, { 1, 1, 1 }, 0.5, Tween::TRANS_BACK);
	}
}

std::vector<TruckDepot *> World::working_docks() const {
	std::vector<TruckDepot *> working = not_frozen(docks);
	std::erase_if(working, [this](const TruckDepot *dock) { return !can_make(dock->kinds[0]); });
	return working;
}

String World::mixed_product(const String &exclude) const {
	Array products;
	for (const TruckDepot *dock : working_docks())
		if (String(dock->kinds[0]) != exclude && !products.has(dock->kinds[0]))
			products.append(dock->kinds[0]);
	return products.is_empty() ? String() : String(products.pick_random());
}

Dictionary World::truck_counts() const {
	Dictionary counts;
	for (const TruckDepot *depot : depots)
		if (depot != first_depot)
			counts[depot->id] = depot->deliveries;
	return counts;
}

// --- Rewards that grow with the farm

float World::income_per_min() const {
	return float(earn_rate * 60 / own->outfit_cash);
}

int64_t World::scaled_reward(int64_t base, float minutes) const {
	const double income = double(income_per_min()) * minutes;
	const double low = income > 0 ? std::min(double(base), 2 * income) : double(base);
	const double high = std::max(40.0 * base, earn_slow * 60 / own->outfit_cash * minutes * 1.5);
	return to_tens(income < low ? low : std::min(high, income));
}

// --- Moods

void World::note_mood(float m, const String &src) {
	count_flow(vformat("mood:%s%d", src, int(std::lround(10 * m))), 1);
	if (own->moods.size() == kMoodsKept)
		own->moods.erase(own->moods.begin());
	own->moods.push_back(m);
	const float happy = average(own->moods);
	hud->set_happy(happy);
	if (own->moods.size() >= kMoodsNeeded)
		gifts->on_mood(int(std::lround(100 * happy)));
}

float World::mood_average() const {
	return own->moods.size() < kMoodsNeeded ? -1 : average(own->moods);
}

// --- For everything that celebrates or saves

void World::_burst(const Vector3 &pos, const Color &c) {
	Ref<BoxMesh> scrap;
	scrap.instantiate();
	scrap->set_size(Vector3(0.14f, 0.14f, 0.04f));
	const Particles confetti = { .amount = 24, .lifetime_s = 0.9f, .explosiveness = 1, .spread = 70, .speed = { 3, 6 }, .scale = { 0.7f, 1.3f },
		.gravity = { 0, -12, 0 }, .mesh = scrap, .material = Models::material(c, 0.5f, true) };
	confetti.burst(pos, this, 1.5f);
}

void World::stamp_day() {
	day = Time::get_singleton()->get_date_string_from_system();
}

void World::save_now() {
	_save();
}

} // namespace godot
