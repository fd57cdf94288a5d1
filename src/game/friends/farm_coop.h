#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <optional>
#include <span>
#include <vector>

namespace godot {

class World;

// The rewards of playing with friends: `Net::coop`. All that lasts is in one record of the profile, shared by the
// player's farms, so the next save of any of them writes it too.
class FarmCoop : public Node {
	GDCLASS(FarmCoop, Node)

public:
	// ---- The record and the room (farm_coop.cpp)

	void _ready() override;
	void _process(double delta) override;

	static int today(); // in local time
	static int week(); // from Monday to Sunday
	static Dictionary state(); // the record itself, never a copy
	static int get_int(const String &key); // "boxes", "trades", "gifts" (of the day), "streak", "best", …
	void roll_day();

	void stamp(); // notes that the player has just done something
	bool is_active() const;
	std::vector<String> active_friends() const; // their tokens
	int room_size() const; // different players, with me
	bool has_team() const { return room_size() >= 2; }
	bool is_counting() const { return is_active() && !active_friends().empty(); } // whether time together counts now
	static World *home_world(); // null unless the home farm runs

	bool test = false; // with a made-up friend and quick clocks
	int test_room = 2;

	// ---- Team boxes (farm_coop.cpp)

	static constexpr int kBoxesADay = 3;
	float box_period() const; // seconds together
	float box_mult() const;
	int box_seconds_left() const; // -1: all of today's are earned
	static String mult_text(float x) { return vformat("%.2f", x).trim_suffix("0").trim_suffix(".0"); } // 1, 1.1, 1.25

	// ---- Trades and gifts (farm_coop.cpp)

	static constexpr int kBonusesADay = 10, kGiftsADay = 5;
	void trade_bonus(const String &kind, int n, int64_t price);
	static int64_t fair_value(const String &kind, int n);
	static void note(const String &text);
	String gift_limit_text(); // empty while one may be sent
	static int64_t gift_cap(); // the most money in one
	void count_gift();
	static void uncount_gift();

	// ---- The streak and the goals of a lifetime (farm_coop_goals.cpp)

	struct Goal {
		const char *key, *text;
		int target;
		const char *unlock; // "" for none
	};
	static std::span<const Goal> goals();
	static const Dictionary &unlock_names(); // by unlock
	static const Dictionary &unlock_outfits(); // unlock: outfit

	static bool played_today();
	static float streak_mult();
	static int goal_progress(const String &key);
	static bool goal_done(const String &key);
	static bool is_unlocked(const String &key);
	static bool has_badge();
	static void apply_unlocks(World *world);

	// ---- The weekly goal of a shared map (farm_coop_week.cpp). The host adds up the sales and sends the sum.

	struct TeamGoal {
		String good;
		int64_t sold, target; // for all players together
		int players;
		bool has_my_quota = true; // false: only the others' quotas are in the target
	};
	std::optional<TeamGoal> team; // none until the goal has formed

	bool weekly_on() const;
	void add_sold(const String &kind, int64_t n);
	static int64_t my_sold(const String &kind);
	static bool week_done();
	int64_t min_part() const; // the least that I must have sold to get the reward
	static int64_t quota(int64_t sold, double minutes);
	void merge_week(int sender, const Dictionary &rec); // the message "co"
	void take_week(const Dictionary &rec); // the message "cw"
	void leave_team(); // on leaving the session

protected:
	static void _bind_methods() {}

private:
	static constexpr char kTestFriend[] = "test_friend", kTestFriendName[] = "TEST FRIEND";

	static Dictionary _record(const String &key); // "ms": goals reached, "met": friends, "un": unlocks, "hs": sessions hosted, "wk": the week
	static void _count(const String &key, int change = 1);
	static std::vector<int> _ready_friends(); // their peer ids
	void _each_second(double elapsed_s);
	void _watch_farmer(const World *world);
	void _fill_box(World *world, double elapsed_s);
	double _box_time() const;

	static void _pay(World *world, int64_t money, int gold_eggs);
	static void _daily_bonus(World *world);
	void _track_room() const;
	static void _check_goals(World *world);
	static void _reach_goal(World *world, const Goal &goal);

	static Dictionary _of_week(const String &key); // "s" or "seen"
	static Dictionary my_week();
	void _set_team(const TeamGoal &goal);
	static std::optional<TeamGoal> team_week(), own_goal();
	static TeamGoal told_goal();
	void _sync_week();
	void _host_week();
	bool _is_due(const Dictionary &message);
	void _check_week(World *world);

	double last_active = -1000; // on the session's clock
	std::optional<Vector3> last_pos; // of the farmer, a second ago
	double tick = 0, send_in = 0, resend_in = 0, test_trade_in = 20; // real seconds
	String last_sent; // the last message on the weekly goal, as text
	String reported_to; // the token of the host who knows my week
};

} // namespace godot
