#pragma once

#include "game/world/farm_now.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/callable.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace godot {

class Entry;
class Achievements;
class Boosts;
class Camera3D;
class Cinematic;
class CropField;
class DirectionalLight3D;
class Environment;
class FarmAdvisor;
class FarmAlbum;
class FarmBank;
class FarmDaily;
class FarmEvents;
class FarmGifts;
class FarmInbox;
class FarmSchedule;
class FarmSecurity;
class FarmServices;
class FarmSky;
class FarmTips;
class FarmWater;
class FarmWolves;
class Ghost;
class Hud;
class ImageTexture;
class Item;
class Mesh;
class Missions;
class Pile;
class PileCore;
class Player;
class Producer;
class RegionGoals;
class SellCounter;
class ShaderMaterial;
class SharedMap;
class TraderMarket;
class TruckDepot;
class Tutorial;
class UnlockTile;
class Zone;

// One loaded farm, the player's own or a friend's: its state, everything that stands on it, and the work of a frame.
// It is built once, in steps, and never used for a second farm. Each topic below has a source file of its own.
//
// Signals: go_menu, go_reload, go_home, built, land_cinematic_done(region).
class World : public Node3D, public FarmNow {
	GDCLASS(World, Node3D)

public:
	// ---- The node (world.cpp)

	World();
	~World();
	void _ready() override;

	inline static World *building_world = nullptr;
	static void reset_statics();

	static constexpr float zoom_presets[] = { 0.62f, 1.0f, 1.55f };
	static constexpr float shadow_distances[] = { 30, 30, 44 };
	static Vector3 house_pos(); // where the farmer lives, on every farm
	static Vector3 seat_offset(); // from the house
	static const Dictionary &animal_titles(); // product: what its animals are called
	static String good_title(const String &trade_key); // of a good, or of "a:" and a product for its animals
	static float farm_min_x();
	static float farm_max_x();
	static Array region_borders(); // [x, left region, right region] each

	// The farm as it is saved
	int64_t money = 0;
	int gold_eggs = 0;
	Dictionary levels; // entry id: level
	Dictionary paid; // entry id: money in its unfinished tile
	bool won = false;
	Array extras; // records of the buildings and helpers that the player added
	Dictionary tools; // "stack", "shoes": how many
	Dictionary moves; // entry id: [region, slot]
	Array escrow;
	String day;
	String outfit = "farmer";
	Array outfits, pets, pets_home;
	int horse_lv = 1, cart_lv = 0;
	Array decor;
	double earn_rate = 0, earn_slow = 0; // money a second, a fast and a slow average

	const bool visiting;
	bool building = true; // nothing is saved or announced yet
	bool closed = false; // see close()

	// Its parts; null until they are made
	Hud *hud = nullptr;
	Player *player = nullptr;
	Camera3D *camera = nullptr;
	Node3D *items_node = nullptr;
	Ref<Environment> env;
	DirectionalLight3D *sun = nullptr;
	Cinematic *cinematic = nullptr;
	FarmSky *sky = nullptr;
	Boosts *boosts = nullptr;
	Ref<Achievements> achievements;
	Ref<Missions> missions;
	FarmEvents *events = nullptr;
	FarmBank *bank = nullptr;
	FarmGifts *gifts = nullptr;
	FarmTips *tips = nullptr;
	FarmDaily *daily = nullptr;
	RegionGoals *region_goals = nullptr;
	FarmAlbum *album = nullptr;
	FarmServices *services = nullptr;
	FarmSecurity *security = nullptr;
	FarmWater *water = nullptr;
	FarmWolves *wolves = nullptr;
	FarmAdvisor *advisor = nullptr;
	FarmSchedule *schedule = nullptr;
	TraderMarket *market = nullptr;
	FarmInbox *inbox = nullptr; // only at home
	SharedMap *shared_map = nullptr; // only at home
	Tutorial *tutorial = nullptr; // while one runs

	// ---- The build in steps (world_build.cpp)

	bool build_step(); // once a frame; true when the farm stands
	float build_progress() const;
	void give_starter_feed(Producer *producer);

	// ---- Saving and loading (world_save.cpp)

	void _save();
	void save_soon(); // for rewards: all within one second share a save
	Dictionary save_state() const; // the goods and the cash that lie about
	// Called when the stored farm is about to change behind this world's back: it stands still and never saves again.
	void close();
	static String place_key(const Vector3 &at); // "x,z" in decimetres
	static String pile_key(const String &group, const Vector3 &at);

	// ---- Levels (world_levels.cpp)

	void apply_level(const Entry &entry, int level, bool quiet);
	bool lose_animals(Producer *house); // takes one level of them, and its tile asks for that level again; false at the first
	void _tune_stations(); // haulers' loads and the goods' prices follow the levels
	void _victory();
	int level_of(const String &id) const { return levels.get(id, 0); }

	int feed_level = 0;
	bool money_magnet = false;

	// ---- Stations (world_stations.cpp). They are direct children, and stay as long as the world does.

	template <class T>
	T *station(const String &key) const { return live_in<T>(stations.get(key, Variant())); }
	void build_producer(const Entry &entry);
	void build_stall(const Entry &entry);
	void build_machine(const Entry &entry);
	void build_dock(const Entry &entry); // a factory: a machine and its dock
	void _build_restaurant(const Entry &entry);
	void build_depot(const Entry &entry);
	void build_field(const Entry &entry);
	void build_truck(const Entry &entry);
	void build_belts(const Entry &entry, int level);
	void _supply_van(const Entry &entry, int van_level);
	void _pantry_vans(const Entry &entry, int level);

	// By entry id, and id + "_dock", "_counter", "_kitchen_belt". A node, or for a depot { pile, zone, van }, a field
	// { field, pallet }, a pantry { machine id: van }, belts an Array.
	Dictionary stations;
	Array zones; // in building order; the haulers share this very list
	Array cash_tiles;
	std::vector<Producer *> producers;
	std::vector<SellCounter *> counters;
	std::vector<TruckDepot *> depots; // the traders' trucks
	std::vector<TruckDepot *> docks; // the factories'
	TruckDepot *first_depot = nullptr;
	template <class T>
	std::vector<T *> not_frozen(std::vector<T *> all) const { // all but those on land that the bank has frozen
		std::erase_if(all, [this](const T *one) { return mortgaged_near(one->get_position().x); });
		return all;
	}
	Dictionary crop_fields; // entry id: CropField

	// ---- Offers (world_offers.cpp), and the tiles and signs that show them (world_tiles.cpp)

	int level_sum() const;
	int farm_level() const;
	int64_t next_cost(const Entry &entry) const; // -1 at the top
	bool reqs_met(const Entry &entry) const;
	bool is_offered(const Entry &entry) const;
	bool is_for_sale(const Entry &entry) const; // its next level has a price tile, or gets one in a moment
	void _refresh_tiles();
	void _on_tile_done(UnlockTile *t);
	void _update_progress();
	void _level_up_news();
	struct LandToCome {
		String title;
		int level, missing; // the farm level at which it opens, and how many more purchases that takes
	};
	std::optional<LandToCome> land_to_come() const;
	void _post_build(const Entry &entry, int level);
	String tile_text(const Entry &entry, int level) const;
	UnlockTile *tile_of(const String &id) const; // null when there is none
	Vector3 tile_place(const Entry &entry) const; // where that tile stands
	void drop_tile(const String &id); // what was paid into it stays in `paid`

	Dictionary entries_by_id;
	Dictionary tiles; // entry id: UnlockTile
	int purchases = 0;
	int built_percent = 0;

	// ---- Extras and annexes (world_extras.cpp)

	static const Dictionary &kind_of_extra_type(); // "homes", "canteen": the id of the first building of that type
	Array register_extra(const Dictionary &record); // its entries
	int extra_count(const String &type) const;
	int next_extra_n() const;
	void check_annexes();
	String unbuilt_annex(const String &type) const;
	String cheapest_upgrade(const String &type) const;
	void drop_annex(const String &id);

	// ---- Mission events and rewards (world_missions.cpp)

	void mission_event(const String &type, const String &kind, int64_t amount); // for everything that counts towards a goal
	void order_done(TruckDepot *dock, float mult, int64_t reward);
	float income_per_min() const;
	int64_t scaled_reward(int64_t base, float minutes) const;
	void note_mood(float m, const String &src);
	float mood_average() const; // -1 until enough customers have come
	std::vector<TruckDepot *> working_docks() const; // those whose good can be made
	String mixed_product(const String &exclude) const;
	void _burst(const Vector3 &pos, const Color &c);
	static int stars_for(int count);
	void show_stars(TruckDepot *dock, bool pop);
	Dictionary truck_counts() const;
	void stamp_day();
	void save_now();

	// ---- Environment and ground (world_scenery.cpp)

	void _build_env();
	void _build_tufts(float min_x, float max_x, const Color &color);
	void _build_guide();
	void _ground_skin(Node3D *node);
	void clear_lane(float x, float width); // of what one would walk or drive through on the customers' lawn
	void _zone_plate(const Vector3 &pos, const Vector2 &size, const String &label, const Vector3 &label_aside = Vector3());
	static Node3D *_plate_model(const Vector2 &size);
	static Node3D *_random_tree(float scale);
	static Color dirt_color();
	static Ref<ShaderMaterial> ground_material(const Color &color, bool dirt);
	static Ref<ImageTexture> ground_noise();
	static Ref<Mesh> tuft_mesh(const Color &color);

	Array tuft_materials;

	// ---- Land (world_land.cpp)

	void _build_covers();
	void _refresh_fences(bool quick);
	void open_region(const String &id, bool quick);
	void travel(const String &region);
	void teleport(const Vector3 &pos, const String &title);
	void bring_farmer(const Vector3 &place); // with his pets; a price tile there takes nothing until he has stepped off it
	void go_and_buy(const Vector3 &tile, const String &title); // for a player who has just seen its price
	void mark_mortgaged(const String &region, bool on);
	bool is_mortgaged(const String &region) const;
	bool mortgaged_near(float x) const;
	bool can_make(const String &good) const; // now, with all that goes into it
	void restart_station(Node *station, float x); // after a repair; in a mortgaged region, once that is released
	void foreclose(const String &region);

	Dictionary open_regions; // region id: true
	Dictionary region_covers; // of the closed regions, by id
	Dictionary fences; // between open and closed land, by x

	// ---- The frame and the camera (world_frame.cpp)

	void _process(double delta) override;
	static bool in_view(const Vector3 &position, float margin);
	// The time that a node should work off now: 0 out of view, until `step` seconds have added up.
	static float view_dt(Node3D *node, float dt, float margin, float step);
	void step_zoom(int delta);
	void apply_zoom();
	void snap_camera(); // onto the farmer
	void _fit_cam();
	void _focus(const Vector3 &pos, float dur);
	void _update_camera(float dt);
	void _update_view();

	inline static std::optional<Vector2> forced_move; // steers the farmer, whatever the player does
	float zoom = 1;
	Vector3 cam_at; // the camera's eased focus
	Vector3 fixed_cam_at; // while the player is hidden
	Vector3 focus_at; // looked at instead of the farmer for `focus_t` seconds
	float focus_t = 0;
	Dictionary flow_total; // the sums of flow() that have been logged

	// ---- Money (world_money.cpp)

	void pay(int64_t amount, const Vector3 &to); // never refuses: look at `money` first
	void gain(int64_t amount, const Vector3 &from);
	bool spend_quiet(int64_t amount);
	void _collect(Item *b);
	void collect_bill(Item *b);
	int collect_all(); // returns how many bills fly

	int64_t money_in_the_air = 0; // taken from the cash tiles and not landed yet; it is saved with `money`
	int64_t earned_sales = 0, earned_missions = 0, earned_other = 0; // since this world was made

	// ---- Building sites and moves (world_sites.cpp)

	void _relot(const Array &saved_extras);
	void apply_moves();
	Array free_slot(const String &region) const; // [region, slot], the nearest first; empty when there is none
	bool place_extra(const String &type);
	String home_region_of(const String &id) const; // empty for what can't move
	bool is_pledged(const String &id) const; // it secures the loan with its region, and stays there until that is paid back
	Dictionary move_targets(const String &id) const; // region: slot
	void move_building(const String &id, const String &region, int slot); // slot -1: back to where it was built
	Dictionary extra_of(const String &id) const;
	bool in_site(const String &id) const;
	void _on_tap(const Vector2 &sp);
	void offer_move(const String &id); // shows its MOVE button for a while; "" hides it

	// ---- The guide (world_guide.cpp). A point that isn't finite means no target.

	Vector3 guide_target();
	Vector3 guide_at() const; // as last worked out
	Vector3 tutorial_target(const String &step);
	UnlockTile *next_buy_tile();
	bool is_hauled(const String &kind, const String &place) const; // `place`: as in Hauler::target
	Zone *drop_target(const Vector3 &p);
	Zone *pick_target(const Vector3 &p);
	bool has_free_site();
	bool hold_ext_land(const UnlockTile *tile); // new land isn't worth buying while sites are free

	Node3D *guide_arrow = nullptr, *guide_mark = nullptr; // over the target, and at the farmer's feet

	// ---- Multipliers and bonuses (world_bonuses.cpp)

	void apply_bonuses(); // called after every change of outfit or boosts
	void add_tool(const String &name);
	void tool_effect(const String &name);
	void on_achievement();

	float animals_mult = 1; // on the speed of all producers
	float cash_mult = 1; // on every bill that is collected

	// ---- Hiring and quick purchases (world_hiring.cpp). A purchase returns why it was refused, or nothing.

	String hire_tile_at(const Vector3 &point);
	String buy_tile(const String &id);
	String hire_guard();
	void add_helper(const String &role);
	Dictionary advice_rows(); // what to do next: { text, at, and hire and price, med, bank, move, market, region or saving }, or empty
	bool fixed_recently(const String &id) const;

	Dictionary recent_fixes; // id: when it was hired, in the engine's seconds

	// ---- The shop and the farmer's house (world_shop.cpp)

	String buy_outfit(const String &id);
	void wear_outfit(const String &id);
	String buy_pet(const String &kind);
	void spawn_pet(const String &kind, bool fx);
	static Vector3 pet_spot(int i);
	bool pet_active(const String &kind) const;
	String toggle_pet(const String &kind);
	String upgrade_horse();
	String buy_cart();
	void refresh_horse_gear();
	void add_gold(int n);
	int64_t gold_egg_unit();
	int64_t gold_egg_value(int n);
	int charm() const { return decor_charm; }
	int farm_percent() const { return built_percent; }
	int decor_count(const String &id) const;
	String buy_decor(const String &id);
	void place_decor(const Dictionary &record, bool animate);
	String no_free_land(bool travel);
	void build_house();

	Dictionary pet_nodes; // kind: Pet
	int decor_charm = 0;
	Node3D *seat = nullptr; // the rocking chair

	// ---- Offline earnings and the first run (world_welcome.cpp)

	void _offline_check(const Dictionary &farm);
	void _after_cine(float delay, const Callable &then);
	void start_tutorial();
	void tutorial_done();

	// ---- The trade box (world_trade.cpp). A trade key is a good, or "a:" and a product for the animals that make it.

	void _build_trade_box();
	void _net_tick(float dt);
	static bool is_known_good(const String &key);
	std::vector<Producer *> producers_of(const String &product) const;
	int max_level(const String &id) const;
	std::vector<PileCore *> stock_piles() const; // the box first; what is loaded for an order isn't stock
	int trade_count(const String &key) const;
	int trade_room(const String &key) const;
	Dictionary trade_take(const String &key, int n); // as TradeHome::take_goods()
	int trade_give(const String &key, int n, const Dictionary &houses = Dictionary()); // how many fit; the others wait in `escrow` for the next load, and animals only until frozen land is free
	void set_entry_level(const String &id, int level); // of an animal house, without announcing or saving it
	void add_money_quiet(int64_t amount);
	void escrow_add(const Dictionary &offer); // and saves
	void escrow_remove(const String &id);
	Dictionary trade_caps() const; // see TradeHome::snapshot()

	Pile *trade_pile = nullptr;
	std::vector<Node3D *> net_nodes; // the box and its lettering

	// ---- Friends on the farm: their farmers, following and visits (world_friends.cpp)

	Vector2 _input_dir() const; // of the stick or the keys
	void _sync_ghosts(float dt);
	Ghost *ghost_of(int peer) const; // null unless that friend's farmer stands here
	bool has_ghost(int peer) const { return ghost_of(peer); }
	void _on_rekeyed(const Dictionary &map);

	void follow_friend(int peer); // asks the friend's guard first
	void start_follow(int peer);
	void set_following(bool on);
	void go_to_friend(int peer);
	int follow_target() const { return visiting ? visited_peer : follow_peer; }
	float follow_distance() const; // from the camera's focus; -1 without that friend's farmer
	Vector2 _follow_steer();

	void visit_setup();
	void leave_visit();
	void _trade_friend();

	std::map<int, Ghost *> ghosts; // by peer; only _sync_ghosts frees them
	bool following = false;
	int follow_peer = 0; // at home
	String parting_news; // why a guest has to go: he is told again at home, where he has time to read it

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	// ---- Steps of the topics above, in their order

	void _begin_build();
	void load_state();
	void load_systems(const Dictionary &farm);
	void restore_state(const Dictionary &state);
	void _finish_ready();

	void _announce(const String &news, const Vector3 &focus, bool quiet, const String &sound);
	bool _auto_build_free(); // returns whether there was any
	bool _hauler_for_sale(const String &machine) const;
	void _make_tile(const Entry &entry, int64_t price);
	void _lock_sign(const Entry &entry, bool show);
	void _mark_free_sites();
	void _max_farm();

	void _print_busy();
	void _magnet(const Vector3 &p, float dt);
	void _tier_toast(int old_tier);
	void _move_tick(float dt);
	void _hand_off(const Vector3 &p);
	void _tile_step(const Vector3 &p, float dt);
	void _refresh_wanted();
	void _guide_tick(float dt);
	Vector2 _bot_steer(float dt);
	void _tick_globals(float dt);
	void _seat_tick(float dt);

	// Both return whether anything came, and leave the saving to their caller.
	bool _refund_escrow(const Variant &stored);
	bool apply_trade_in(const Variant &stored);

	struct Own; // the smaller steps and the state that only the topics' own files know (world_own.h)
	const std::unique_ptr<Own> own;
};

} // namespace godot
