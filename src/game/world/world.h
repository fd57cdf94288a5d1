#pragma once

#include "support/not_built.h"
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
#include <optional>
#include <vector>

namespace godot {

class Achievements;
class Boosts;
class Camera3D;
class Cinematic;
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
class Hud;
class Item;
class Missions;
class Player;
class Producer;
class RegionGoals;
class SellCounter;
class ShadowCull;
class SharedMap;
class TraderMarket;
class TruckDepot;
class Tutorial;
class UnlockTile;

// One loaded farm, the player's own or a friend's: its state, everything that stands on it, and the work of a frame.
// It is built once, in steps, and never used for a second farm. Each topic below has a source file of its own.
//
// Signals: go_menu, go_reload, go_home, built, land_cinematic_done(region).
class World : public Node3D {
	GDCLASS(World, Node3D)

public:
	// ---- The node (world.cpp)

	World();
	~World();
	void _ready() override;

	// What launch switches ask of the farms to come.
	struct Launch {
		bool coffee = false; // the first farm gets the coffee chain
		int stage = 0; // the first farm gets its cheapest levels, so many
		int64_t money = -1; // of the first home farm; -1: as saved
		bool max_farm = false;
		std::optional<float> at_x, at_z; // where the farmer starts
		bool hide_player = false;
		bool tutorial = false;
		bool test_visit = false; // the visited farm came from a file
		bool bot_mode = false;
		float zoom = 1;
	};
	static Launch launch;
	inline static int visited_peer = 0; // whose farm is shown; 0 at home
	inline static Node3D *items_root = nullptr; // of the newest world: every loose good lives under it
	inline static World *building_world = nullptr;
	static Dictionary &staff_jobs(); // staff id: jobs done
	static Dictionary &flow(); // "made:egg" and the like: how many since the last log line
	static void count_flow(const String &key, int n);
	static void reset_statics();

	static Vector3 camera_offset();
	static constexpr float zoom_presets[] = { 0.62f, 1.0f, 1.55f };
	static constexpr float shadow_distances[] = { 30, 30, 44 };
	static Vector3 house_pos(); // where the farmer lives, on every farm
	static Vector3 seat_offset(); // from the house
	static const Dictionary &animal_titles(); // product: what its animals are called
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
	String tut = "done";
	String outfit = "farmer";
	Array outfits, pets, pets_home;
	int horse_lv = 1, cart_lv = 0;
	Array decor;
	double earn_rate = 0, earn_slow = 0; // money a second, a fast and a slow average
	Dictionary feed_given; // producer id: true

	const bool visiting;
	bool fresh_farm = false;
	bool building = true; // nothing is saved or announced yet
	bool closed = false; // see close()

	// Its parts; null until they are made
	Hud *hud = nullptr;
	Player *player = nullptr;
	Camera3D *camera = nullptr;
	Node3D *items_node = nullptr;
	Ref<Environment> env;
	DirectionalLight3D *sun = nullptr;
	ShadowCull *shadow_cull = nullptr;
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
	Dictionary save_state() const; // the goods and the cash that lie about
	// The stored farm is about to be changed behind this world's back: it stands still and never saves again.
	void close();
	static String place_key(const Vector3 &at); // "x,z" in decimetres
	static String pile_key(const String &group, const Vector3 &at);

	// ---- Levels (world_levels.cpp)

	void apply_level(const Dictionary &entry, int level, bool quiet);
	void _tune_stations();
	int level_of(const String &id) const { return levels.get(id, 0); }

	int feed_level = 0;
	bool money_magnet = false;

	// ---- Stations (world_stations.cpp). They are direct children, and stay as long as the world does.

	template <class T>
	T *station(const String &key) const { return live_in<T>(stations.get(key, Variant())); }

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
	Dictionary crop_fields; // entry id: CropField
	Dictionary crop_picks; // entry id: plants that the farmer picked and that aren't a good yet

	// ---- Offers and price tiles (world_offers.cpp)

	int level_sum() const;
	int farm_level() const;
	int64_t next_cost(const Dictionary &entry) const; // -1 at the top
	bool reqs_met(const Dictionary &entry) const;
	bool is_offered(const Dictionary &entry) const;
	void _refresh_tiles();
	void _on_tile_done(UnlockTile *t);
	void _update_progress();
	void _level_up_news();
	void _post_build(const Dictionary &entry, int level);
	String tile_text(const Dictionary &entry, int level) const;
	UnlockTile *tile_of(const String &id) const; // null when there is none
	void drop_tile(const String &id); // what was paid into it stays in `paid`

	Dictionary entries_by_id;
	Dictionary tiles; // entry id: UnlockTile
	std::vector<UnlockTile *> tile_cache; // emptied by every change of `tiles`
	int purchases = 0;
	int built_percent = 0;

	// ---- Extras and annexes (world_extras.cpp)

	static const Dictionary &kind_of_extra_type(); // "homes", "canteen": the id of the first building of that type
	static String extra_id(const Dictionary &record); // "x_homes_3"
	Array register_extra(const Dictionary &record); // its entries
	int extra_count(const String &type) const;
	int next_extra_n() const;
	void check_annexes();
	String unbuilt_annex(const String &type) const;
	String cheapest_upgrade(const String &type) const;
	void drop_annex(const String &id);

	// ---- Mission events and rewards

	void mission_event(const String &type, const String &kind, int64_t amount);
	void order_done(TruckDepot *dock, float mult, int64_t reward);
	void note_mood(float m, const String &src);
	String mixed_product(const String &exclude) const;
	void _burst(const Vector3 &pos, const Color &c);
	static int stars_for(int count);
	void show_stars(TruckDepot *dock, bool pop);
	Dictionary truck_counts() const;
	void stamp_day();
	void save_now();

	// ---- Environment and ground

	void _build_env();
	void _build_guide();
	void _fit_cam();
	void _focus(const Vector3 &pos, float dur);
	void _ground_skin(Node3D *node);
	void _zone_plate(const Vector3 &pos, const Vector2 &size, const String &label);
	static Color dirt_color();

	// ---- Land

	void _build_covers();
	void open_region(const String &id, bool quick);

	Dictionary open_regions; // region id: true

	// ---- The frame

	static bool in_view(const Vector3 &position, float margin);
	static float view_dt(Node3D *node, float dt, float margin, float step);
	void apply_zoom();

	float zoom = 1;
	Vector3 cam_at; // the camera's eased focus
	Vector3 fixed_cam_at; // while the player is hidden

	// ---- Money

	void pay(int64_t amount, const Vector3 &to);
	void gain(int64_t amount, const Vector3 &from);
	bool spend_quiet(int64_t amount);
	void _collect(Item *b);

	// ---- Building sites and moves

	void _relot(const Array &saved_extras);
	void apply_moves();
	Array free_slot(const String &region);
	void _on_tap(const Vector2 &sp);

	// ---- Hand-offs between the farmer and the stations

	bool step_lock = false; // no tile charges until the farmer has left `step_lock_at`
	Vector3 step_lock_at;

	// ---- The guide

	float free_site_at = -100;

	// ---- Multipliers and bonuses

	void apply_bonuses();
	void tool_effect(const String &name);

	float animals_mult = 1;

	// ---- Hiring and quick purchases

	// ---- The shop

	void build_house();
	void collect_bill(Item *b);
	void spawn_pet(const String &kind, bool fx);
	static Vector3 pet_spot(int i);
	void place_decor(const Dictionary &record, bool animate);

	Dictionary pet_nodes; // kind: Pet
	int decor_charm = 0;
	int64_t money_in_the_air = 0; // taken from the cash tiles and not landed yet; it is saved with `money`

	// ---- Offline earnings and the first run

	void _offline_check(const Dictionary &farm);
	void _after_cine(float delay, const Callable &then);
	void start_tutorial();

	// ---- The trade box

	NOT_BUILT void _build_trade_box() {}
	NOT_BUILT void _net_tick(float dt) {}
	NOT_BUILT int trade_count(const String &key) const { return 0; }
	NOT_BUILT int trade_room(const String &key) const { return 0; }
	NOT_BUILT void trade_take(const String &key, int n) {}
	NOT_BUILT void trade_give(const String &key, int n) {}
	NOT_BUILT void add_money_quiet(int64_t amount) {}
	NOT_BUILT void escrow_add(const Dictionary &offer) {}
	NOT_BUILT void escrow_remove(const String &id) {}
	NOT_BUILT Dictionary trade_caps() const { return Dictionary(); }
	NOT_BUILT void _refund_escrow(const Variant &stored) {}
	NOT_BUILT void apply_trade_in(const Variant &stored) {}

	// ---- Friends on the farm

	Vector2 _input_dir() const; // of the stick or the keys
	NOT_BUILT void _sync_ghosts(float dt) {}
	NOT_BUILT void set_following(bool on) {}
	NOT_BUILT int follow_target() const { return 0; }
	NOT_BUILT Vector2 _follow_steer() { return Vector2(); }
	NOT_BUILT void visit_setup() {}
	NOT_BUILT void leave_visit() {}
	NOT_BUILT void _trade_friend() {}
	NOT_BUILT void _on_rekeyed(const Dictionary &map) {}

	bool following = false;

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	// ---- The steps of the topics above, in their order
};

} // namespace godot
