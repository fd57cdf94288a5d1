#include "game/map/shared_map.h"

#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/map/map_plot.h"
#include "game/map/map_scenery.h"
#include "game/models/models.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/sky/farm_sky.h"
#include "game/world/launch.h"
#include "game/world/world.h"
#include "support/countdown.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

struct MapTheme {
	const char *id, *title, *blurb;
	float night_tint[3]; // of what glows
};
constexpr MapTheme kThemes[] = {
	{ "mountains", "MOUNTAINS",    "ROCKS, CLIFFS AND A WATERFALL",                            { 1, 1, 1 } },
	{ "desert",    "DESERT",       "SAND DUNES, PALMS AND CAMELS",                             { 1, 1, 1 } },
	{ "city",      "CITY STREETS", "STREETS, BUILDINGS AND STREET LAMPS",                      { 1.25f, 1.27f, 1.4f } },
	{ "volcano",   "VOLCANO",      "BLACK ROCK, A SMOKING VOLCANO, LAVA THAT GLOWS AT NIGHT",  { 1.2f, 2.1f, 2.7f } },
};

Dictionary by_theme(const char *MapTheme::*column) {
	Dictionary texts;
	for (const MapTheme &row : kThemes)
		texts[row.id] = row.*column;
	return texts;
}

Color night_tint(const String &theme) {
	for (const MapTheme &row : kThemes)
		if (theme == row.id)
			return Color(row.night_tint[0], row.night_tint[1], row.night_tint[2]);
	return Color(1, 1, 1);
}

const Color kGlowBase(0.85f, 0.85f, 0.85f); // by day
constexpr float kLandFront_z = 6.2f; // of a region, from its plot's origin
constexpr int kTestIds = -100; // the test member in slot k is this minus k

bool with_test_members() {
	return SharedMap::test_members >= 1 && !Net::instance->in_session();
}

// In a session a negative id is a host that was lost.
bool is_test_member(int member) {
	return member < kTestIds && !Net::instance->in_session();
}

String my_name() {
	const String &name = Save::instance->name;
	return name.is_empty() ? Lang::t("YOU") : name;
}

Color my_color() {
	return Net::instance->in_session() ? SharedMap::member_color(Net::instance->my_id()) : "ffd54f"_c;
}

String site_text(const String &what, const Variant &region, const Variant &slot) {
	return vformat("%s@%s@%d", what, as_text(region), as_int(slot));
}

} // namespace

float SharedMap::zoom_floor() {
	return MAX(1.0f, launch.zoom);
}

void SharedMap::in_two_at_plots_end(float west, float east, const std::function<Node *(float from, float to)> &build) {
	const float end = gate().x;
	if (west < end)
		build(west, std::min(east, end));
	if (east > end)
		hide_beyond_plots_end(build(std::max(west, end), east), east);
}

void SharedMap::hide_beyond_plots_end(Node *thing, float x) {
	if (x > gate().x)
		thing->add_to_group("outskirts");
}

// --- Who lives where

bool SharedMap::is_on() {
	return Net::instance->is_shared_map() || with_test_members();
}

Dictionary SharedMap::slots() {
	if (!with_test_members())
		return Net::instance->map_slots();
	Dictionary members;
	members[0] = Net::instance->my_id();
	for (int slot = 1; slot <= test_members; slot++)
		members[slot] = kTestIds - slot;
	return members;
}

int SharedMap::slot_of(int member) {
	return with_test_members() ? as_int(slots().find_key(member), -1) : Net::instance->slot_of(member);
}

int SharedMap::my_slot() {
	return std::max(0, slot_of(Net::instance->my_id()));
}

Vector3 SharedMap::plot_offset(int member) {
	const int slot = slot_of(member);
	return slot < 0 ? Vector3() : slot_origin(slot) - slot_origin(my_slot());
}

String SharedMap::member_name(int member) {
	return is_test_member(member) ? vformat("FRIEND %d", kTestIds - member) : Net::instance->name_of(member);
}

Color SharedMap::member_color(int member) {
	return is_test_member(member) ? Hud::player_palette[(kTestIds - member) % std::size(Hud::player_palette)] : Hud::player_color(member);
}

Dictionary SharedMap::plot_summary(const World *farm) {
	PackedStringArray open, extras, moves;
	for (const Region &region : Region::all())
		if (farm->open_regions.has(region.id))
			open.push_back(region.id);

	Dictionary levels;
	const Array built = farm->levels.keys();
	for (int i = 0; i < built.size(); i++)
		if (const int level = farm->level_of(built[i]); level >= 1 && MapPlot::is_plot_kind(read_text(MapPlot::entry_for(built[i]), KEY("kind"))))
			levels[built[i]] = level;

	for (int i = 0; i < farm->extras.size(); i++)
		if (const Dictionary extra = as_dictionary(farm->extras[i]); extra.has(KEY("region")))
			extras.push_back(site_text(read_text(extra, KEY("type")), extra[KEY("region")], extra.get(KEY("slot"), 0)));

	const Array moved = farm->moves.keys();
	for (int i = 0; i < moved.size(); i++)
		if (const Array site = read_array(farm->moves, moved[i]); site.size() >= 2)
			moves.push_back(site_text(moved[i], site[0], site[1]));
	moves.sort();

	const String comma = ",";
	return dictionary_of({ { "r", comma.join(open) }, { "b", levels }, { "x", comma.join(extras) }, { "m", comma.join(moves) } });
}

// --- Themes

String SharedMap::theme() {
	const String wanted = Net::instance->is_shared_map() ? Net::instance->theme : forced_theme();
	return theme_titles().has(wanted) ? wanted : String(kThemes[0].id);
}

const Array &SharedMap::themes() {
	static const Array &ids = lasting(theme_titles().keys());
	return ids;
}

const Dictionary &SharedMap::theme_titles() {
	static const Dictionary &titles = lasting(by_theme(&MapTheme::title));
	return titles;
}

const Dictionary &SharedMap::theme_blurbs() {
	static const Dictionary &blurbs = lasting(by_theme(&MapTheme::blurb));
	return blurbs;
}

// --- Launch switches

String &SharedMap::forced_theme() {
	static String &theme = lasting<String>();
	return theme;
}

void SharedMap::reset_statics() {
	test_members = 0;
	test_truck = false;
	forced_theme() = String();
}

// --- The node

void SharedMap::_ready() {
	const auto follow = [this](const char *signal, std::function<void(const Variant &)> handler) {
		Net::instance->connect(signal, fn_call(this, [handler](const Variant **arguments, int count) {
			handler(count > 0 ? *arguments[0] : Variant());
			return Variant();
		}));
	};
	follow("slots_changed", [this](const Variant &) { _rebuild(); });
	follow("changed", [this](const Variant &) { _rebuild(); });
	follow("plot_changed", [this](const Variant &member) { _on_plot(as_int(member)); });
	follow("ship_started", [this](const Variant &ship) { _on_ship(as_dictionary(ship)); });
	follow("ship_ended", [this](const Variant &id) { _on_ship_end(as_text(id)); });
	_rebuild(); // after a reload the session is older than the map
}

void SharedMap::_process(double delta) {
	if (!on)
		return;
	if (runs_out(glow_timer, float(delta), 0.5f)) {
		_keep_plots_off(); // land may have been bought, or the player's slot changed
		_build_surroundings();
		_keep_names();
		_glow();
	}
	_move_trucks();
}

bool SharedMap::Plot::stands_for(int p_member, bool p_mine) const {
	return node && member == p_member && mine == p_mine && token == Net::instance->token_of(member);
}

// On which plot that is, from the map's origin; -1 on the roads
int SharedMap::_slot_at(const Vector3 &place) {
	for (int slot = 0; slot < kSlots; slot++)
		if (home_rect().has_point(from_above(place - slot_origin(slot))))
			return slot;
	return -1;
}

// Builds only what has changed, which is usually nothing.
void SharedMap::_rebuild() {
	if (!world || world->visiting || !is_inside_tree())
		return;
	if (!is_on())
		return _switch_off();
	const bool was_on = on;
	if (!was_on)
		_switch_on();

	const bool is_out = was_on && !world->player->at_home();
	const Vector3 root_before = root->get_position();
	const int slot_here = _slot_at(world->player->get_position() - root_before);
	const String farm_here = is_out && slot_here >= 0 ? plots[slot_here].token : String();

	const Dictionary members = slots();
	const int mine = my_slot();
	const auto member_in = [&](int slot) { return slot == mine ? Net::instance->my_id() : read_int(members, slot); };
	std::vector<Plot> former;
	for (int slot = 0; slot < kSlots; slot++)
		if (!plots[slot].stands_for(member_in(slot), slot == mine))
			former.push_back(std::exchange(plots[slot], {}));
	for (int slot = 0; slot < kSlots; slot++)
		if (!plots[slot].node)
			_build_plot(slot, member_in(slot), slot == mine, former);
	for (const Plot &plot : former)
		if (plot.node)
			plot.node->queue_free();
	if (!former.empty()) {
		root->set_position(-slot_origin(mine)); // the player's own plot lies on his farm
		_push_solids();
		Vector3 shift = root->get_position() - root_before; // of the map under the farmer
		if (const auto farm = std::ranges::find(plots, farm_here, &Plot::token); !farm_here.is_empty() && farm != plots.end())
			shift += slot_origin(int(farm - plots.begin())) - slot_origin(slot_here); // a farm takes along whoever stands on it
		_fit_player(is_out ? shift : Vector3());
	}
	_build_surroundings();
	if (!was_on)
		_add_trucks_under_way();
}

void SharedMap::_switch_on() {
	on = true;
	root = Models::pivot("SharedMap", {}, this);
	_show_outskirts(false);
	UtilityFunctions::print("MAP on: theme ", theme(), " slots ", slots());
	if (zoom_floor() > 1)
		world->camera->set_far(140 * zoom_floor());
}

void SharedMap::_switch_off() {
	if (!on)
		return;
	on = false;
	root->queue_free();
	root = scenery = nullptr;
	built_theme = String();
	plots = {};
	trucks.clear();
	glow_materials.clear();
	halo_materials.clear();
	fake_summary = Dictionary();
	_show_outskirts(true);

	Player *farmer = world->player;
	farmer->roam_area = Rect2();
	farmer->roam_blockers.clear();
	if (!farmer->at_home()) {
		world->bring_farmer(farmer->home_point());
		world->snap_camera();
	}
	UtilityFunctions::print("MAP off");
}

// A friend who has come back under another id, or lives elsewhere now, keeps his plot: a new one would take a second to appear.
MapPlot *SharedMap::_take_plot_of(const String &token, std::vector<Plot> &former) {
	for (Plot &plot : former)
		if (MapPlot *drawn = live<MapPlot>(plot.node.id()); drawn && plot.token == token && !token.is_empty()) {
			plot.node = {};
			return drawn;
		}
	return nullptr;
}

void SharedMap::_build_plot(int slot, int member, bool mine, std::vector<Plot> &former) {
	const String token = Net::instance->token_of(member);
	if (mine) {
		Node3D *own = Models::pivot(root, slot_origin(slot), {});
		MapPlot::name_sign(own, my_name(), my_color());
		plots[slot] = { own, member, token, true };
		land_ends = {}; // so that its paths are laid
		return;
	}
	MapPlot *plot = _take_plot_of(token, former);
	const bool is_new = !plot;
	if (is_new) {
		plot = memnew(MapPlot);
		plot->world = world;
		plot->connect("solids_changed", fn(this, [this] { _push_solids(); }));
	}
	plot->owner = member;
	if (member != 0) {
		plot->owner_name = member_name(member);
		plot->colour = member_color(member);
	}
	plot->set_position(slot_origin(slot));
	plot->keep_off(_ground_beside(slot));
	plots[slot] = { plot, member, token, false };
	if (is_new)
		root->add_child(plot);
	_on_plot(member);
}

void SharedMap::_on_plot(int member) {
	if (!on)
		return;
	if (is_test_member(member) && fake_summary.is_empty())
		fake_summary = plot_summary(world);
	const Dictionary summary = is_test_member(member) ? fake_summary : read_dictionary(Net::instance->plots, member);
	if (summary.is_empty())
		return;
	for (const Plot &plot : plots)
		if (MapPlot *shown = live<MapPlot>(plot.node.id()); shown && plot.member == member)
			shown->refresh(summary);
}

void SharedMap::_fit_player(const Vector3 &shift) {
	Player *farmer = world->player;
	const Rect2 up_to_the_kerb = map_rect().grow(kRoadWidth - 1);
	farmer->roam_area = Rect2(up_to_the_kerb.position - from_above(slot_origin(my_slot())), up_to_the_kerb.size);
	farmer->roam_hole = home_rect();
	if (shift != Vector3())
		world->_sync_ghosts(1); // now, or he would follow a friend back to where that one was
	if (const Vector3 place = farmer->get_position() + shift; shift != Vector3() || farmer->reachable(place) != place) {
		world->bring_farmer(place);
		world->snap_camera();
	}
}

void SharedMap::_show_outskirts(bool shown) {
	const Array all = get_tree()->get_nodes_in_group("outskirts");
	for (int i = 0; i < all.size(); i++)
		live_in<Node3D>(all[i])->set_visible(shown);
}

bool SharedMap::_owns(int slot, int region) const {
	const MapPlot *plot = live<MapPlot>(plots[slot].node.id());
	return plot ? plot->owns(region) : plots[slot].mine && world->open_regions.has(Region::all()[region].id);
}

std::array<float, SharedMap::kSlots> SharedMap::_find_land_ends() const {
	std::array<float, kSlots> ends;
	for (int slot = 0; slot < kSlots; slot++) {
		int last = int(Region::all().size()) - 1;
		while (last > 0 && !_owns(slot, last))
			last--;
		ends[slot] = std::max(gate().x, Region::all()[last].x + FarmData::kHalfRegion);
	}
	return ends;
}

// Continues the paths beyond the plot's end, in the same colours
void SharedMap::_lay_paths(float length) {
	Node3D *paths = MapPlot::path_model();
	paths->set_position(slot_origin(my_slot()) + Vector3(gate().x + length / 2, 0, 0));
	paths->set_scale({ length / (2 * FarmData::kHalfRegion), 1, 1 });
	for (int i = 0; i < paths->get_child_count(); i++)
		world->_ground_skin(Object::cast_to<Node3D>(paths->get_child(i)));
	scenery->add_child(paths);
}

// Roads and landscape, and the land that was bought beyond the plots' ends, which takes their place.
void SharedMap::_build_surroundings() {
	const std::array<float, kSlots> ends = _find_land_ends();
	if (theme() == built_theme && ends == land_ends)
		return;
	built_theme = theme();
	land_ends = ends;
	if (scenery)
		scenery->queue_free();
	scenery = Models::pivot(root, {}, {});

	std::vector<Rect2> land;
	for (int slot = 0; slot < kSlots; slot++)
		if (const float length = ends[slot] - gate().x; length > 0) {
			const Vector2 start(gate().x, home_rect().position.y);
			land.emplace_back(start + from_above(slot_origin(slot)), Vector2(length, kLandFront_z - start.y));
			MapScenery::lay_ground(scenery, land.back(), 0, MapPlot::ground_green(), false);
			if (slot == my_slot()) // the friends' paths end with their plots
				_lay_paths(length);
		}
	MapScenery::roads(scenery, map_rect(), kRoadWidth, gate(), land);
	const MapScenery::Lights lights = MapScenery::build(built_theme, scenery, map_rect(), kRoadWidth, land);
	glow_materials = lights.glow;
	halo_materials = lights.halo;
	glow_timer = 0;
}

// Where a plot gives way to the other farm of its row, in the plot's frame: to that farm's plot and the land bought beyond
// its end, as far back as the trees. Where two farms overlap, each player sees his own: the plots can't lie further apart,
// since all members place each other's farmers by them. Of two friends' farms the western one ends where the other begins.
Rect2 SharedMap::_ground_beside(int slot) const {
	const int beside = slot ^ 1;
	const bool is_mine = beside == my_slot();
	if (!is_mine && slots().has(slot))
		return slot < beside && slots().has(beside) ? Rect2(home_rect().position + from_above(slot_origin(1)), home_rect().size) : Rect2();
	const Rect2 &land = world->player->home_area;
	const Vector2 start(home_rect().position.x, land.position.y), end(std::max(gate().x, is_mine ? land.get_end().x : land_ends[beside]), gate().y);
	return Rect2(start + from_above(slot_origin(beside) - slot_origin(slot)), end - start);
}

void SharedMap::_keep_plots_off() {
	for (int slot = 0; slot < kSlots; slot++)
		if (MapPlot *plot = live<MapPlot>(plots[slot].node.id()))
			plot->keep_off(_ground_beside(slot));
}

// Members may change their names, and the text for one without a name is in the current language. A host who was restarted
// hands out the colours again.
void SharedMap::_keep_names() {
	for (const Plot &plot : plots)
		if (plot.node && plot.member != 0)
			MapPlot::write_name(plot.node.get(), plot.mine ? my_name() : member_name(plot.member), plot.mine ? my_color() : member_color(plot.member));
}

void SharedMap::_push_solids() {
	if (!on)
		return;
	std::vector<Rect2> solids;
	for (int slot = 0; slot < kSlots; slot++)
		if (const MapPlot *plot = live<MapPlot>(plots[slot].node.id())) {
			const Vector2 offset = from_above(slot_origin(slot) - slot_origin(my_slot()));
			for (const Rect2 &solid : plot->solids)
				solids.emplace_back(solid.position + offset, solid.size);
		}
	if (solids.size() != world->player->roam_blockers.size())
		UtilityFunctions::print("MAP solids ", int64_t(solids.size()));
	world->player->roam_blockers = std::move(solids);
}

void SharedMap::_glow() {
	const float night = world->sky->night_amount;
	for (const Ref<StandardMaterial3D> &material : glow_materials)
		material->set_albedo(kGlowBase.lerp(night_tint(built_theme), night));
	for (const Ref<StandardMaterial3D> &material : halo_materials)
		material->set_albedo(Color(1, 1, 1, std::clamp(1.3f * night - 0.3f, 0.0f, 1.0f) * 0.7f));
}

} // namespace godot
