// What the farmer buys for himself, and the house that he lives in.

#include "game/world/world_own.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/economy/achievements.h"
#include "game/economy/farm_tips.h"
#include "game/economy/rewards.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud.h"
#include "game/models/farmhouse_model.h"
#include "game/net/net.h"
#include "game/people/pet.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/world/decor.h"
#include "game/world/unlock_tile.h"
#include "game/world/wardrobe.h"
#include "support/clock.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/motion.h"
#include "support/records.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr const char *kNeedsFriends = "PLAY WITH FRIENDS TO UNLOCK IT";

// Counted from the left among its namesakes in the region; 0 if there is no other on the farm
int number_of(const Entry &building) {
	int namesakes = 0, number = 1;
	for (const Entry &other : Entry::all()) {
		if (other.title() != building.title() || other.kind() != building.kind())
			continue;
		namesakes++;
		number += other.region() == building.region() && other.pos().x < building.pos().x;
	}
	return namesakes > 1 ? number : 0;
}

String land_news(const String &land, const Entry &building, int level) {
	const String title = building.title();
	if (const int number = number_of(building))
		return vformat("NO FREE LAND: %s OPENS WHEN %s NO. %d IN %s HAS LEVEL %d", land, title, number, Region::title_of(building.region()), level);
	return vformat("NO FREE LAND: %s OPENS AFTER %s LEVEL %d", land, title, level);
}

} // namespace

// Pays, if there is enough.
bool World::Own::charge(int64_t price) {
	if (world->money < price)
		return false;
	if (price > 0)
		world->pay(price, above_farmer(world, 3));
	return true;
}

// The end of every purchase
String World::Own::bought(const String &news) {
	world->hud->toast(news, Hud::GOOD);
	Sfx::instance->play("jingle_small");
	world->_save();
	return String();
}

void World::Own::switched() {
	Sfx::instance->play("ui_toggle_on");
	world->hud->request_refresh();
	world->_save();
}

// --- Outfits

String World::buy_outfit(const String &id) {
	const Dictionary row = read_dictionary(Wardrobe::outfits(), id);
	if (row.is_empty() || outfits.has(id))
		return String();
	if (row.has("coop"))
		return kNeedsFriends;
	const int stars = read_int(row, "stars");
	if (stars > 0 && achievements->total_stars() < stars)
		return vformat("NEEDS %d STARS FROM GOALS", stars);
	if (stars <= 0 && !own->charge(row["price"]))
		return Own::kTooPoor;
	outfits.append(id);
	achievements->raise_to("outfit", outfits.size());
	wear_outfit(id);
	return own->bought(vformat("NEW OUTFIT: %s!", row["name"]));
}

void World::wear_outfit(const String &id) {
	if (!outfits.has(id))
		return;
	outfit = id;
	player->set_look(Wardrobe::look(id));
	apply_bonuses();
	_burst(above_farmer(this, 1.4f), "f48fb1"_c);
	own->switched();
}

// --- Pets

String World::buy_pet(const String &kind) {
	const Dictionary row = read_dictionary(Wardrobe::pets(), kind);
	if (row.is_empty() || pets.has(kind))
		return String();
	if (!own->charge(row["price"]))
		return Own::kTooPoor;
	pets.append(kind);
	spawn_pet(kind, true);
	return own->bought(vformat("NEW PET: %s!", row["name"]));
}

void World::spawn_pet(const String &kind, bool fx) {
	if (pet_nodes.has(kind))
		return;
	Pet *pet = memnew(Pet);
	pet->kind = kind;
	pet->world = this;
	add_child(pet);
	pet->place();
	pet_nodes[kind] = pet;
	if (fx)
		_burst(pet->get_position() + Vector3(0, 0.6f, 0), "ffd54f"_c);
}

Vector3 World::pet_spot(int i) {
	const auto spots = FarmhouseModel::pet_spots();
	return house_pos() + spots[size_t(i) % spots.size()];
}

bool World::pet_active(const String &kind) const {
	return pets.has(kind) && !pets_home.has(kind);
}

String World::toggle_pet(const String &kind) {
	if (!pets.has(kind))
		return String();
	if (pets_home.has(kind))
		pets_home.erase(kind);
	else if (kind == "horse" && player->stack->goods_count() > player->stack->capacity)
		return "UNLOAD THE HORSE FIRST";
	else
		pets_home.append(kind);
	own->switched();
	return String();
}

String World::upgrade_horse() {
	if (horse_lv + 1 >= Wardrobe::horse_prices().size())
		return String();
	if (!own->charge(Wardrobe::horse_prices()[horse_lv + 1]))
		return Own::kTooPoor;
	horse_lv++;
	refresh_horse_gear();
	return own->bought(vformat("STRONGER HORSE! LV%d", horse_lv));
}

String World::buy_cart() {
	if (cart_lv + 1 >= Wardrobe::carts().size())
		return String();
	if (horse_lv <= cart_lv)
		return "HORSE TOO WEAK";
	const Dictionary cart = Wardrobe::carts()[cart_lv + 1];
	if (!own->charge(cart["price"]))
		return Own::kTooPoor;
	cart_lv++;
	refresh_horse_gear();
	return own->bought(vformat("NEW %s!", cart["name"]));
}

void World::refresh_horse_gear() {
	if (Pet *horse = live_in<Pet>(pet_nodes.get("horse", Variant())))
		horse->set_gear(horse_lv, cart_lv);
	hud->request_refresh();
}

// --- Golden eggs

void World::add_gold(int n) {
	gold_eggs = int(std::clamp<int64_t>(int64_t(gold_eggs) + n, 0, INT32_MAX));
	hud->set_gold_eggs(gold_eggs, n > 0);
	hud->request_refresh(); // the market may be open, which buys them
	if (n > 0)
		tips->show("gold");
	_save();
}

// A handful of eggs mustn't buy the next land.
int64_t World::gold_egg_unit() {
	double unit = 50 + 3 * level_sum();
	for (const UnlockTile *tile : own->all_tiles())
		if (!tile->done && tile->sells_land())
			unit = std::min(unit, std::max(50.0, double(tile->price) / 100));
	return to_tens(unit);
}

// Each of the first eleven is worth a tenth more than the one before; up to the thirtieth they count double.
int64_t World::gold_egg_value(int n) {
	const int rising = std::min(n, 11), doubled = std::min(n, 30) - rising, plain = n - std::min(n, 30);
	return std::llround(double(gold_egg_unit()) * (rising + rising * (rising - 1) / 20.0 + 2 * doubled + plain));
}

// --- Decorations

int World::decor_count(const String &id) const {
	int count = 0;
	for (int i = 0; i < decor.size(); i++)
		count += read_text(decor[i], "type") == id;
	return count;
}

String World::buy_decor(const String &id) {
	const Dictionary row = read_dictionary(Decor::catalog(), id);
	if (row.is_empty())
		return "NOT AVAILABLE";
	const int owned = decor_count(id);
	if (row.has("coop") && !(Net::instance->coop && Net::instance->coop->is_unlocked(row["coop"])))
		return kNeedsFriends;
	if (row.has("coop") && owned > 0)
		return "YOU HAVE IT ALREADY";
	const int64_t price = Decor::price_for(id, owned);
	if (money < price)
		return Own::kTooPoor;
	const Vector3 spot = Decor::find_spot(this, player->get_position().x, id);
	if (!spot.is_finite())
		return no_free_land(true);

	own->charge(price);
	const String gain = Decor::gain(id, decor_charm);
	const Dictionary record = dictionary_of({ { "type", id }, { "x", spot.x }, { "z", spot.z } });
	decor.append(record);
	place_decor(record, true);
	decor_charm = Decor::charm_total(decor);
	mission_event("decor", "", 1);
	own->teleport_at.reset(); // he may have been taken to a friend's, and the decoration is at home
	_focus(spot, 2);
	return own->bought(vformat("%s! %s", row["name"], gain));
}

void World::place_decor(const Dictionary &record, bool animate) {
	const String type = read_text(record, "type");
	Node3D *model = Decor::build(type, sky->lamp_glow);
	model->set_position(on_ground(Decor::place_of(record)));
	if (type == "bench")
		Models::set_yaw(model, Math_PI);
	add_child(model);
	Decor::animate(model);
	model->set_meta("record", record);
	own->decorations.add(model);
	own->clear_lawn_for(model);
	if (!animate)
		return;
	rescale(model, { 0.1f, 0.1f, 0.1f }, { 1, 1, 1 }, 0.5, Tween::TRANS_BACK);
	_burst(model->get_position() + Vector3(0, 1, 0), "80cbc4"_c);
}

void World::Own::clear_lawn_for(const Node3D *decoration) {
	const Dictionary record = decoration->get_meta("record");
	const double room = read_number(read_dictionary(Decor::catalog(), read_text(record, "type")), "r") + 0.9;
	for (const WeakList<Node3D> *props : { &flowers, &hay_bales }) // every load puts them elsewhere
		for (Node3D *prop : *props)
			if (ground_distance(prop->get_position(), decoration->get_position()) < room)
				prop->queue_free();
}

// Where a stall or a dock has been built since, one would walk or drive through it.
void World::Own::move_decor_off_lanes() {
	for (Node3D *decoration : decorations) {
		Dictionary record = decoration->get_meta("record");
		if (!Decor::is_in_a_lane(world, record))
			continue;
		const Vector3 spot = Decor::find_spot(world, decoration->get_position().x, read_text(record, "type"));
		if (!spot.is_finite())
			continue;
		record["x"] = spot.x;
		record["z"] = spot.z;
		decoration->set_position(spot);
		clear_lawn_for(decoration);
	}
}

// Says how to get more room. `travel`: also takes the farmer to the land, if one is for sale.
String World::no_free_land(bool travel) {
	Entry first_unbought;
	for (const Entry &land : Entry::all()) {
		if (land.kind() != "land" || level_of(land.id()) > 0)
			continue;
		if (is_offered(land)) {
			const String offer = vformat("NO FREE LAND: BUY %s FOR $%s", land.title(), Hud::money_text(next_cost(land)));
			if (travel) {
				hud->close_panel();
				teleport(on_ground(land.pad() + Vector2(0, 2.2f)), String()); // the reply says why
			}
			return offer;
		}
		if (first_unbought.is_empty())
			first_unbought = land;
	}
	if (first_unbought.is_empty())
		return "NO FREE LAND: THE WHOLE FARM IS BUILT";
	if (const std::optional<Own::Need> need = own->unmet_need(first_unbought))
		return land_news(first_unbought.title(), FarmData::entry_by_id(need->id), need->level);
	return vformat("NO FREE LAND: %s OPENS AT LEVEL %d", first_unbought.title(), FarmData::land_level(first_unbought.id()));
}

// --- The farmer's house

void World::build_house() {
	const Vector3 at = house_pos();
	MeshInstance3D *house = Models::baked_mesh("house_farmer", Models::fn_node(FarmhouseModel::build), true, false);
	house->set_position(at);
	add_child(house);
	seat = Models::pivot(this, at + FarmhouseModel::chair_pos(), { 0, 0.3f, 0 });
	seat->add_child(Models::baked_mesh("farmer_chair", Models::fn_node(FarmhouseModel::chair), true, false));

	const Rect2 walls = FarmhouseModel::footprint();
	player->blockers.emplace_back(walls.position + from_above(at), walls.size);
	player->blockers.emplace_back(at.x - 2.75f, at.z + 1.4f, 5.5f, 2.4f); // the porch

	const Color glow(1, 0.84f, 0.3f, 0.55f);
	MeshInstance3D *ring = Models::cylinder(0.6f, 0.6f, 0.02f, glow, at + seat_offset() + Vector3(0, 0.03f, 0), this, 24);
	const Ref<StandardMaterial3D> paint = Models::material(glow, 1, true)->duplicate(); // the kit's materials are shared
	paint->set_render_priority(Models::kFlatLayer - 2); // drawn before the word on it
	ring->set_material_override(paint);
	ring->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	own->rest_ring = ring;
	Models::label("REST", 60, Color(1, 1, 1), at + seat_offset() + Vector3(0, 0.05f, 0), this, false, 10)->set_visibility_range_end(0);
}

void World::_seat_tick(float dt) {
	if (!in_view(house_pos(), 8))
		return;
	const double t = clock_s();
	own->rest_ring->set_scale(Vector3(1, 1, 1) * float(1 + 0.06 * std::sin(3 * t)));
	if (player->chair.get() == seat) {
		Models::set_pitch(seat, float(0.09 * std::sin(1.7 * t)));
		return;
	}
	Models::set_pitch(seat, seat->get_rotation().x * (1 - eased(6, dt)));

	const bool resting = ground_distance(player->get_position(), house_pos() + seat_offset()) <= 0.7f && player->move_input == Vector2() && player->stack->count() == 0;
	own->sit_t = resting ? own->sit_t + dt : 0;
	if (own->sit_t <= 0.5f)
		return;
	own->sit_t = 0;
	player->sit_on(seat, 0.47f);
	_burst(seat->get_position() + Vector3(0, 1.2f, 0), "f48fb1"_c);
	Sfx::instance->play("sit");
}

} // namespace godot
