#pragma once

#include "game/world/world.h"
#include "support/weak_node.h"

#include <godot_cpp/variant/packed_vector3_array.hpp>

#include <functional>
#include <optional>
#include <utility>
#include <vector>

namespace godot {

class ShadowCull;
struct AnimalHouse;
struct NetMember;

// What only the world_….cpp files know of a farm: the steps of their topics and their state, in the order of world.h.
struct World::Own {
	World *const world;
	explicit Own(World *p_world) : world(p_world) {}

	// The node
	template <class T>
	T *add_part(const char *record_key = nullptr);
	void add_camera();
	void add_parts();

	// The build
	enum class Stage { BEGIN, LEVELS, STATE, SYSTEMS, GOODS, FINISH };
	struct Build {
		Stage stage = Stage::BEGIN;
		Array queue; // the catalogue
		int entry = 0, level = 0; // how far replay_levels() has come
		Dictionary saved_levels;
		int64_t money_read = 0;
		Dictionary goods_read; // kind: count, in the piles and on the farmer's back
	};
	bool replay_levels(uint64_t since_us);
	void grant_cheapest(int count);
	void catch_up(const Dictionary &stored);
	void place_farmer();
	void greet_visitor();
	void come_home(const Dictionary &stored);
	void show_in_turn(const std::function<void()> &show_card); // in a second, or once the open card is closed
	struct Absence {
		int64_t seconds = 0, earned = 0;
	};
	Absence untold_absence; // adds up several, when the card had to wait
	Build build;
	bool fresh_farm = false;
	String tut = "done";
	Dictionary feed_given; // producer id: true

	// Saving and loading
	void load_sites(const Dictionary &farm);
	void load_own_keys(const Dictionary &farm);
	static int64_t money_of(const Dictionary &farm);
	void load_belongings(const Dictionary &farm);

	// Levels and offers
	struct Need {
		String id;
		int level;
	};
	std::optional<Need> unmet_need(const Entry &entry) const; // the first
	void refund(const String &id, int64_t keep);
	bool is_offered_at(const Entry &entry, int level_of_farm) const;
	bool is_held_back(const Entry &entry) const;
	std::optional<int> level_told; // the farm's highest since it was loaded: only a higher one is news
	static bool waits_for_helper(const UnlockTile *tile); // its own text says that it won't help yet
	std::vector<UnlockTile *> tile_cache; // emptied by every change of `tiles`
	Dictionary lock_signs; // entry id: Node3D
	Node3D *site_marks = nullptr;
	Array marked_sites; // Rect2 of each site that is marked

	// Extras
	void offer_annex(const String &type, bool build_at_once);

	// Missions
	void pay_mission(const Dictionary &mission);
	void count_fast_order(TruckDepot *dock, int64_t reward);
	std::vector<float> moods; // of the last customers, oldest first
	bool tasks_dirty = false;

	// Scenery
	void build_light();
	void build_ground(float min_x, float max_x);
	void plant_tree_belts(float min_x, float max_x);
	void scatter_props(float min_x, float max_x);
	void lay_road(float x, float width, const Color &color); // across the customers' lawn, from a stall or a dock
	void clear_lawn_for(const Node3D *decoration);
	void move_decor_off_lanes();
	ShadowCull *shadow_cull = nullptr;
	WeakList<Node3D> flowers, hay_bales, decorations; // on the customers' lawn

	// Land
	struct Mortgage {
		String region;
		float x;
		WeakList<Node> nodes; // that it stopped
		Array zones; // that it closed
		Node3D *cover;

		bool covers(float at_x) const;
		void forget_waits(const World &farm) const;
	};
	void set_walkable_land();
	void freeze(const String &region);
	void release(const String &region);
	int64_t empty_tills(const String &id);
	void jump_to(const Vector3 &pos, const String &title);
	std::vector<Mortgage> mortgaged;
	std::optional<Vector3> teleport_at;

	// The frame
	struct Perf { // for the developer's log
		double seconds = 0, process_s = 0;
		int frames = 0, lines = 0;
		uint64_t last_tick_us = 0;
		int hitches = 0;
		double worst_gap_ms = 0;
	};
	static int zoom_preset();
	void place_camera();
	void steer(float dt);
	void work_at_home(double delta);
	void note_frame_gap();
	void perf_tick(double delta);
	void print_flow();
	Perf perf;
	double tasks_t = 0, handoff_t = 0, save_t = 0;
	float signs_t = 0;

	// Money
	static constexpr float kCashReach = 1.25f; // of the farmer's hands
	void send_home(Item *bill, float delay);
	int64_t worth_of(const Item *bill) const;
	float magnet_acc = 0; // bills owed
	int64_t coin_quiet_until_ms = 0; // on the engine's clock
	inline static int highest_tier = 0; // of the farmer's money since the start of the game, or of a new farm

	// Sites
	Array taken_sites() const;
	int free_site_in(const String &region, const Array &taken) const;
	Array free_site_rects() const;
	static std::vector<String> regions_by_distance(const Dictionary &among, float x);
	static Array renumbered(Array &taken, const Dictionary &open, const String &region, int old_slot);
	void add_extra(const Dictionary &record);
	String move_pending; // whose MOVE button shows
	float move_t = 0;

	// Hand-offs
	struct Field {
		CropField *crop;
		int picks; // plants that the farmer picked and that aren't a good yet
	};
	std::vector<Field> &all_fields();
	const std::vector<UnlockTile *> &all_tiles();
	void harvest(const Vector3 &p);
	void pick_from(Zone *zone);
	void drop_into(Zone *zone);
	UnlockTile *tile_at(const Vector3 &p); // the tile under a point
	void hold_off_tiles(const Vector3 &at);
	void hold_off_under_foot(const UnlockTile *tile);
	void point_out_tile(const Vector3 &p);
	std::vector<Field> field_cache;
	PackedVector3Array tile_squares; // of `tile_cache`: x, half a side, z
	WeakNode<UnlockTile> cur_tile, near_tile; // under the farmer, and nearest to him
	bool stack_warned = false;
	std::optional<Vector3> step_lock; // where the farmer was put onto a tile: it takes no money until he has stepped off

	// The guide, and the bot that follows it
	struct Guide {
		std::optional<Vector3> at;
		float look_in_s = 0;
		double bob_s = 0;
		float led_s = 0; // seconds that it has led to `at`
		bool free_site = false;
		std::optional<double> free_site_at; // when has_free_site() last looked, in the engine's seconds
		std::vector<std::pair<String, bool>> wanted; // the goods asked about since the last look, and whether any zone has room
		std::vector<String> carried; // kinds
	};
	struct Bot {
		float idle_s = 0;
		Vector3 wander_at, check_at;
		float wander_s = 0, check_s = 0;
		int stuck = 0; // checks in a row without progress
		std::vector<Vector3> detour;
	};
	int64_t money_to_spend() const;
	bool is_wanted(const String &kind);
	UnlockTile *next_buy_tile(bool on_foot);
	bool is_apart(const Vector3 &place) const; // there is no way on foot from the farmer
	Vector3 hazard_near(const Vector3 &p) const;
	Vector3 cash_target(const Vector3 &p) const;
	Vector3 till_nearby(const Vector3 &p) const;
	bool is_at_work(const Vector3 &target, const Vector3 &p);
	void bot_drop_unwanted(float dt);
	bool bot_travel(const Vector3 &target);
	std::optional<Vector3> bot_wander(float dt);
	void bot_check_progress(const Vector3 &target, float dt);
	std::vector<Vector3> bot_way_round(const Vector3 &target) const;
	Guide guide;
	Bot bot;

	// Bonuses
	struct Running { // the boosts that are looked up every frame
		bool crowd = false, calm = false, crops = false, magnet = false;
	};
	void update_earn_rates();
	void post_achievements();
	void print_bot_report();
	Running running;
	float outfit_cash = 1; // `cash_mult` without the boost: what counts as income
	int cap_bonus = 0; // of the farmer's capacity, by outfit and boost
	float earn_t = 0, ach_t = 0; // earn_t: since the income was last worked out

	// Hiring and the shop
	static constexpr const char *kTooPoor = "NOT ENOUGH MONEY";
	Dictionary advice_of_alerts();
	const UnlockTile *next_goal();
	Dictionary advice_for_next_land(const UnlockTile *goal);
	bool is_far_off(const UnlockTile *goal) const; // too dear for what the farm earns
	bool can_build_at_market() const;
	bool charge(int64_t price);
	String bought(const String &news);
	void switched();
	Node3D *rest_ring = nullptr;
	float sit_t = 0;

	// The trade box
	std::vector<AnimalHouse> animal_houses(const String &product) const;
	Dictionary move_animals(const String &product, int &n, int change);
	void house_kept_animals();
	bool has_animals_on_offer(const String &house) const;
	float net_t = 0;

	// Friends
	void show_ghost(const NetMember &member, const Vector3 &offset);
	Node3D *followed_farmer() const;
	void step_beside_guests();
	float ghost_t = 0;
	bool friend_left = false; // the owner of the visited farm has left
};

} // namespace godot
