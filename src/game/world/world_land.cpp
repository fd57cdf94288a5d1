// Whose land it is: covers and fences of closed regions, where the farmer may walk, and what the bank does to a debtor.

#include "game/world/world_own.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/economy/farm_daily.h"
#include "game/economy/missions.h"
#include "game/hud/hud.h"
#include "game/management/farm_schedule.h"
#include "game/management/farm_water.h"
#include "game/map/shared_map.h"
#include "game/models/models.h"
#include "game/people/harvester.h"
#include "game/people/pet.h"
#include "game/people/player.h"
#include "game/people/supply_van.h"
#include "game/screens/cinematic.h"
#include "game/sound/sfx.h"
#include "game/stations/cash_tile.h"
#include "game/stations/conveyor.h"
#include "game/stations/crop_field.h"
#include "game/stations/customer.h"
#include "game/stations/diner_tables.h"
#include "game/stations/item.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/unlock_tile.h"
#include "game/world/zone.h"
#include "support/motion.h"
#include "support/records.h"

#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kHalfRegion = FarmData::kHalfRegion;
constexpr float kMargin = 0.6f; // metres that the farmer keeps away from closed land
constexpr float kWalkFrom_z = -31, kWalkDepth = 36.2f;

// A see-through sheet over a region
Node3D *new_cover(float west, float east, float height, const Color &tint) {
	Ref<StandardMaterial3D> film;
	film.instantiate();
	film->set_albedo(tint);
	film->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	film->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
	film->set_render_priority(Models::kFlatLayer - 2); // drawn before the words on it, from wherever it is seen
	Node3D *cover = memnew(Node3D);
	Models::box({ east - west, 0.05f, 40.2f }, tint, { (west + east) / 2, height, -13.9f }, cover, false)->set_material_override(film);
	return cover;
}

struct Sinking {
	double wait_s; // for the camera, while a cinematic plays
	float depth;
	double seconds;
	Tween::TransitionType curve;
};
constexpr Sinking kCoverSinks = { 0.75, 0.6f, 0.8, Tween::TRANS_QUAD };
constexpr Sinking kFenceSinks = { 0.9, 1.0f, 0.6, Tween::TRANS_LINEAR };

void take_away(World *world, Dictionary &standing, const Variant &key, const Sinking &sinking, bool quick) {
	Node3D *node = live_in<Node3D>(standing.get(key, Variant()));
	standing.erase(key);
	if (!node)
		return;
	if (quick) {
		node->hide();
		node->queue_free();
		return;
	}
	const Ref<Tween> tween = world->create_tween();
	if (world->cinematic->playing)
		tween->tween_interval(sinking.wait_s);
	tween->tween_property(node, "position:y", -sinking.depth, sinking.seconds)->set_trans(sinking.curve)->set_ease(Tween::EASE_IN);
	free_after(tween, node);
}

template <class... Classes>
bool is_one_of(Node *node) {
	return (Object::cast_to<Classes>(node) || ...);
}

// Where a child of the world works, if it is something that the bank can stop
std::optional<float> workplace_x(Node *node) {
	if (const CropField *field = Object::cast_to<CropField>(node))
		return field->rect.get_center().x;
	if (const DinerTables *diner = Object::cast_to<DinerTables>(node))
		return diner->tables.front().pos.x;
	if (is_one_of<Producer, Machine, SellCounter, TruckDepot, Conveyor, SupplyVan, Harvester, CashTile>(node))
		return Object::cast_to<Node3D>(node)->get_global_position().x;
	return std::nullopt;
}

CashTile *till_of(Object *station) {
	if (const SellCounter *counter = Object::cast_to<SellCounter>(station))
		return counter->cash_tile;
	if (const TruckDepot *dock = Object::cast_to<TruckDepot>(station))
		return dock->cash_tile;
	if (const DinerTables *diner = Object::cast_to<DinerTables>(station))
		return diner->tips;
	return nullptr;
}

// By a van: to the machine itself, or to the depot from which its belt comes
bool is_delivered(const World &world, const String &machine, const String &good) {
	const Entry belt = Entry::of(machine + String("_belt")), depot = Entry::of(belt.depot());
	if (world.level_of(belt.id()) > 0 && read_dictionary(world.stations, depot.id()).has("van") && depot.kinds().has(good))
		return true;
	for (const Entry &entry : Entry::all())
		if (world.level_of(entry.id()) > 0 && read_array(entry.machines(), machine).has(good))
			return true;
	return false;
}

} // namespace

// --- Closed and open land

void World::_build_covers() {
	for (const Region &region : Region::all()) {
		if (region.id == std::string_view("eggs"))
			continue;
		const float x = region.x;
		Node3D *cover = memnew(Node3D);
		SharedMap::in_two_at_plots_end(x - kHalfRegion, x + kHalfRegion, [&](float west, float east) {
			Node3D *sheet = new_cover(west, east, 0.07f, Color(0.08f, 0.16f, 0.06f, 0.45f));
			cover->add_child(sheet);
			if (west <= x && x < east) {
				Label3D *title = Models::label(region.title, 170, Color(1, 1, 1), { x, 0.15f, -7 }, sheet, false, 26);
				Label3D *locked = Models::label("LOCKED", 90, "ffd54f"_c, { x, 0.15f, -3.8f }, sheet, false, 18);
				title->set_modulate(Color(1, 1, 1, 0.85f));
				locked->set_modulate(Color(1, 0.84f, 0.3f, 0.9f));
				for (Label3D *line : { title, locked })
					line->set_visibility_range_end(0); // as far as the cover
			}
			return sheet;
		});
		add_child(cover);
		region_covers[region.id] = cover;
	}
	_refresh_fences(true);
}

void World::_refresh_fences(bool quick) {
	const Array borders = region_borders();
	for (int i = 0; i < borders.size(); i++) {
		const Array border = borders[i];
		const float x = border[0];
		if (open_regions.has(border[1]) == open_regions.has(border[2])) {
			take_away(this, fences, x, kFenceSinks, quick);
		} else if (!fences.has(x)) {
			MeshInstance3D *fence = Models::merge_node(Models::land_fence());
			fence->set_position(Vector3(x, 0, 0));
			add_child(fence);
			fences[x] = fence;
		}
	}
}

void World::open_region(const String &id, bool quick) {
	open_regions[id] = true;
	take_away(this, region_covers, id, kCoverSinks, quick);
	_refresh_fences(quick);
	own->set_walkable_land();
	if (!quick && water)
		water->build_lake(); // the camera is about to fly there
}

// The services lie apart in the west, until the farm has grown up to them.
void World::Own::set_walkable_land() {
	float west = FarmData::region_x("eggs") - kHalfRegion, east = FarmData::region_x("eggs") + kHalfRegion;
	const Array open = world->open_regions.keys();
	for (int i = 0; i < open.size(); i++)
		if (String(open[i]) != "service") {
			west = std::min(west, FarmData::region_x(open[i]) - kHalfRegion);
			east = std::max(east, FarmData::region_x(open[i]) + kHalfRegion);
		}
	const auto land = [](float from, float to) { return Rect2(from + kMargin, kWalkFrom_z, to - from - 2 * kMargin, kWalkDepth); };
	const float services_west = FarmData::region_x("service") - kHalfRegion, services_east = services_west + 2 * kHalfRegion;
	const bool joined = west <= services_east + 0.1f;
	world->player->home_area = land(joined ? services_west : west, east);
	world->player->second_home_area = joined ? Rect2() : land(services_west, services_east);
}

// --- Travel

void World::travel(const String &region) {
	if (!open_regions.has(region)) {
		hud->toast("LOCKED: BUY THE LAND FIRST", Hud::REFUSAL);
		return;
	}
	own->jump_to(Vector3(FarmData::region_x(region), 0, FarmData::kRoadZ), Region::title_of(region));
}

void World::teleport(const Vector3 &pos, const String &title) {
	own->jump_to(pos, title);
	own->teleport_at = player->get_position();
}

void World::go_and_buy(const Vector3 &tile, const String &title) {
	const UnlockTile *wanted = own->tile_at(tile);
	const bool can_pay = wanted && wanted->remaining() <= money;
	teleport(tile, can_pay ? String() : title); // a purchase is announced by itself
	if (!wanted || can_pay) // else he has spent it since, and would pay the rest for nothing yet
		own->step_lock.reset();
}

void World::bring_farmer(const Vector3 &place) {
	player->stand_at(place);
	own->hold_off_tiles(player->get_position());
	Pet::place_all(*this);
}

void World::Own::jump_to(const Vector3 &pos, const String &title) {
	world->set_following(false); // or he would go back to the friend at once
	world->bring_farmer(Vector3(pos.x, 0, pos.z));
	world->snap_camera();
	Sfx::instance->play("travel");
	if (!title.is_empty())
		world->hud->toast(title, Hud::INFO);
}

// --- The bank

bool World::is_mortgaged(const String &region) const {
	return std::ranges::find(own->mortgaged, region, &Own::Mortgage::region) != own->mortgaged.end();
}

bool World::Own::Mortgage::covers(float at_x) const {
	return std::abs(x - at_x) <= kHalfRegion;
}

bool World::mortgaged_near(float x) const {
	return std::ranges::any_of(own->mortgaged, [x](const Own::Mortgage &mortgage) { return mortgage.covers(x); });
}

// The feed of its animals doesn't count: away from the fields they live on bought feed.
bool World::can_make(const String &good) const {
	for (int i = 0; i < zones.size(); i++) {
		const Zone *zone = Object::cast_to<Zone>(zones[i]);
		if (!zone->active || zone->makes != good)
			continue;
		const Entry maker = Entry::of(zone->group.trim_suffix("_out"));
		const Array ingredients = Dictionary(maker.flavors().get(good, maker.recipe())).keys();
		int there = 0;
		while (there < ingredients.size() && (can_make(ingredients[there]) || is_delivered(*this, maker.id(), ingredients[there])))
			there++;
		if (there == ingredients.size())
			return true;
	}
	return false;
}

// Customers there forget how long they have waited: nobody could serve them.
void World::Own::Mortgage::forget_waits(const World &farm) const {
	for (int i = 0; i < farm.items_node->get_child_count(); i++) {
		const Node *loose = farm.items_node->get_child(i);
		for (int k = 0; k < loose->get_child_count(); k++)
			if (const Customer *customer = Object::cast_to<Customer>(loose->get_child(k)); customer && covers(customer->get_position().x))
				customer->mind->wait = 0;
	}
}

void World::mark_mortgaged(const String &region, bool on) {
	if (on == is_mortgaged(region))
		return;
	if (on)
		own->freeze(region);
	else
		own->release(region);
	if (building)
		return;
	if (!on)
		own->house_kept_animals();
	_refresh_tiles();
	missions->ensure();
	daily->replace_lost_tasks();
	own->tasks_dirty = true;
}

void World::Own::freeze(const String &region) {
	const float x = FarmData::region_x(region);
	Mortgage mortgage = { region, x, {}, Array(), new_cover(x - kHalfRegion, x + kHalfRegion, 3.2f, Color(0.35f, 0.05f, 0.05f, 0.35f)) };
	for (int i = 0; i < world->get_child_count(); i++) {
		Node *child = world->get_child(i);
		const std::optional<float> at = workplace_x(child);
		if (at && mortgage.covers(*at) && child->get_process_mode() != PROCESS_MODE_DISABLED) {
			child->set_process_mode(PROCESS_MODE_DISABLED);
			mortgage.nodes.add(child);
		}
	}
	for (int i = 0; i < world->zones.size(); i++) {
		Zone *zone = Object::cast_to<Zone>(world->zones[i]);
		if (zone->active && mortgage.covers(zone->pos.x)) {
			zone->active = false;
			mortgage.zones.append(world->zones[i]);
		}
	}
	Models::label("MORTGAGED\nPAY THE BANK", 120, "ff5252"_c, { x, 3.4f, -6 }, mortgage.cover, false, 22)->set_visibility_range_end(0);
	world->add_child(mortgage.cover);
	mortgaged.push_back(mortgage);
}

void World::Own::release(const String &region) {
	const auto mortgage = std::ranges::find(mortgaged, region, &Mortgage::region);
	for (Node *node : mortgage->nodes)
		node->set_process_mode(PROCESS_MODE_INHERIT);
	mortgage->forget_waits(*world);
	for (int i = 0; i < mortgage->zones.size(); i++)
		Object::cast_to<Zone>(mortgage->zones[i])->active = true;
	mortgage->cover->queue_free();
	mortgaged.erase(mortgage);
}

void World::restart_station(Node *station, float x) {
	if (!mortgaged_near(x))
		station->set_process_mode(PROCESS_MODE_INHERIT);
	for (Own::Mortgage &mortgage : own->mortgaged)
		if (mortgage.covers(x))
			mortgage.nodes.add(station);
}

void World::foreclose(const String &region) {
	int64_t cash = 0;
	for (const Entry &entry : Entry::all()) {
		if (!FarmData::entry_in_region(entry, region))
			continue;
		const String id = entry.id();
		cash += own->empty_tills(id);
		drop_tile(id); // before `paid`: a standing tile would write its amount back
		levels.erase(id);
		paid.erase(id);
		own->feed_given.erase(id);
	}

	for (int i = int(extras.size()) - 1; i >= 0; i--) {
		const Dictionary extra = as_dictionary(extras[i]);
		const bool helper = read_text(extra, "type") == "helper";
		if (read_text(helper ? FarmData::entry_by_id(read_text(extra, "of")) : extra, "region") == region)
			extras.remove_at(i);
	}
	const Array moved = moves.keys();
	for (int i = 0; i < moved.size(); i++)
		if (const Array site = as_array(moves[moved[i]]); site.size() >= 2 && as_text(site[0]) == region)
			moves.erase(moved[i]);

	schedule->night_peak = schedule->last_night_peak = schedule->lunch_peak = schedule->last_lunch_peak = 0; // its staff is gone

	money += cash;
	if (cash > 0)
		UtilityFunctions::print("KESTOVA foreclosed ", region, ": cash on its tiles paid out ", cash);
	_save();
	UtilityFunctions::print("KESTOVA foreclosed ", region);
	emit_signal("go_reload");
}

// Takes the cash from all stations of an entry, and returns how much it was.
int64_t World::Own::empty_tills(const String &id) {
	int64_t cash = 0;
	for (const char *part : { "", "_dock", "_counter" }) {
		CashTile *till = till_of(world->station<Object>(id + String(part)));
		while (Item *bill = till ? till->take_bill() : nullptr) {
			cash += bill->value;
			bill->queue_free();
		}
	}
	return cash;
}

} // namespace godot
