#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/management/raids_fixture.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>

namespace godot {

namespace {

struct Security : RaidsTest {
	// dairy and eggs, mill and food: two posts
	void guarded_farm(int guards, int office = 1) {
		quiet_farm({ { "coop_a", 2 }, { "land_dairy", 1 }, { "land_mill", 1 }, { "land_food", 1 }, { "security", office }, { "guards", guards } }, { { "money", 1000000 } });
	}
	std::string shifts() const {
		std::string all;
		for (const Guard *guard : security()->guards)
			all += (guard->night ? " night" : " day") + std::to_string(guard->post);
		return all;
	}
	std::string guard_tile() const {
		const UnlockTile *tile = world()->tile_of("guards");
		for (const Label3D *label : tile ? find_all<Label3D>(const_cast<UnlockTile *>(tile)) : std::vector<Label3D *>())
			if (label->get_text().contains("GUARD"))
				return text(label->get_text().replace("\n", " "));
		return "none";
	}
	bool burns(int post) const {
		const Node3D *fire = security()->posts[post].fire.get();
		const bool flame = fire->get_node<CPUParticles3D>("Flame")->is_emitting();
		EXPECT_EQ(flame, fire->get_node<Node3D>("Glow")->is_visible());
		return flame;
	}
	int thief_post() const {
		for (int post = 0; post < int(security()->posts.size()); post++)
			if (security()->thief_at(post).is_finite())
				return post;
		return -1;
	}
	void see_thief_off() {
		security()->t_next = 1000;
		security()->chase_thief("guard");
		ASSERT_TRUE(wait_until([&] { return security()->t_next < 1000; }, 10));
	}
};

TEST_F(Security, GuardsAreSoldForThePostsAndHiredBeyondThem) {
	guarded_farm(0, 0);
	EXPECT_EQ(text(world()->hire_guard()), "NOT AVAILABLE");
	ASSERT_EQ(text(world()->buy_tile("security")), "");
	for (const char *tile : { "GUARD", "GUARD 1/4", "GUARD 2/4", "GUARD 3/4" }) {
		wait(1.3);
		EXPECT_EQ(guard_tile(), tile);
		EXPECT_EQ(text(world()->hire_guard()), "");
	}
	wait(1.3);
	EXPECT_EQ(guard_tile(), "none");
	const int64_t price = world()->next_cost(entry("guards"));
	world()->money = price - 1;
	EXPECT_EQ(text(world()->hire_guard()), "NOT ENOUGH MONEY");
	world()->money = price;
	EXPECT_EQ(text(world()->hire_guard()), "");
	EXPECT_EQ(world()->money, 0);
	EXPECT_EQ(shifts(), " day0 day1 night0 night1 night0");

	const WeakNode<Node3D> old_booth = security()->posts[0].booth;
	raise("land_oil", 1);
	wait(1.3);
	EXPECT_FALSE(old_booth);
	EXPECT_NE(log().find("KESTOVA posts [-36.0, 12.0, 48.0]"), std::string::npos) << log();
	EXPECT_EQ(shifts(), " day0 day1 day2 night0 night1");
	EXPECT_EQ(guard_tile(), "GUARD 5/6");
	raise("land_sweets", 1);
	raise("land_fish", 1);
	wait(1.3);
	EXPECT_EQ(guard_tile(), "GUARD 5/8");

	play_again();
	wait(0.3);
	EXPECT_EQ(guard_tile(), "GUARD 5/8");
	EXPECT_EQ(shifts(), " day0 day1 day2 day3 night0");
	for (const Guard *guard : security()->guards)
		EXPECT_LT(ground_distance(guard->get_position(), guard->home()), 8) << "on the way from the office";
}

TEST_F(Security, HiringAllMissingGuardsAllowsForThoseHiredSinceThePriceWasShown) {
	guarded_farm(1);
	const int64_t told = world()->money = security()->price_of_missing();
	EXPECT_EQ(text(world()->hire_guard()), "");
	EXPECT_TRUE(security()->hire_missing(told));
	EXPECT_EQ(security()->guards_hired, 4);
	EXPECT_EQ(world()->achievements->count_of("upgrade"), 3) << "as by the price tile";
	EXPECT_EQ(world()->money, 0);
	EXPECT_TRUE(security()->hire_missing(told)) << "none is missing, so no money is";
}

TEST_F(Security, OneGuardPatrolsByDayAndTheOtherStandsByTheFireAtNight) {
	guarded_farm(3);
	const std::vector<Guard *> guards = find_all<Guard>();
	const Guard *by_day = guards[0], *by_night = guards[2];
	const FarmSecurity::Post &post = security()->posts[0];
	put_farmer({ post.x() - 2, 0, -27 });
	ASSERT_TRUE(wait_until([&] { return by_night->asleep; }, 30));
	wait(5);
	EXPECT_FALSE(by_night->is_visible());
	EXPECT_TRUE(post.zzz->is_visible());
	EXPECT_FALSE(security()->posts[1].zzz->is_visible());
	EXPECT_FALSE(burns(0));
	EXPECT_EQ(security()->open_posts(), std::vector<int>());
	const Vector3 before = by_day->get_position();
	EXPECT_TRUE(rect_around({ post.x(), 0, -30.8f }, { 15, 2.2f }).has_point(from_above(before))) << text(before);
	look_at({ post.x(), 0, -30 }, "post_by_day");
	EXPECT_TRUE(wait_until([&] { return by_day->get_position().distance_to(before) > 1; }, 30));

	world()->sky->t = kMidnight;
	wait(10);
	EXPECT_TRUE(by_day->asleep && !by_day->is_visible());
	EXPECT_TRUE(by_night->is_visible());
	EXPECT_LT(by_night->get_position().distance_to({ post.x() + 0.6f, 0, -29.6f }), 0.35f);
	EXPECT_NEAR(angle_between(by_night->model->get_rotation().y, yaw_along({ 1, 0, 0 })), 0, 0.05);
	EXPECT_TRUE(burns(0));
	EXPECT_FALSE(burns(1));
	EXPECT_EQ(security()->open_posts(), std::vector<int>{ 1 });
	look_at({ post.x(), 0, -30 }, "post_by_night");
}

TEST_F(Security, ThievesPreferAnOpenPostAndASleeperDoesNotStopThem) {
	guarded_farm(3);
	world()->sky->t = kMidnight;
	ASSERT_TRUE(wait_until([&] { return find_all<Guard>()[1]->asleep; }, 40));
	int at_the_open_post = 0;
	for (int i = 0; i < 40; i++) {
		security()->_spawn_thief();
		at_the_open_post += thief_post();
		EXPECT_EQ(security()->thief_pos().is_finite(), thief_post() == 1);
		see_thief_off();
	}
	EXPECT_GT(at_the_open_post, 27); // seven in eight

	world()->sky->t = kMidnight;
	for (security()->_spawn_thief(); thief_post() != 1; security()->_spawn_thief())
		see_thief_off();
	expect_text("A THIEF STOLE $300! HIRE GUARDS", 25); // there is no house in that range
	const int64_t money = world()->money;
	security()->chase_thief("player"); // too late
	EXPECT_EQ(world()->money, money);
}

TEST_F(Security, AThiefWalksInEveryFrame) {
	guarded_farm(0);
	security()->_spawn_thief();
	const int post = thief_post();
	put_farmer(security()->thief_at(post) + Vector3(8, 0, 8));
	wait(0.5);
	for (int i = 0; i < 20; i++) {
		const Vector3 before = security()->thief_at(post);
		frame();
		EXPECT_GT(security()->thief_at(post).distance_to(before), 0.03f);
	}
}

TEST_F(Security, AFarmWithAllItsGuardsIsNotAdvisedToHireMore) {
	guarded_farm(4);
	for (Guard *guard : find_all<Guard>())
		guard->set_process_mode(Node::PROCESS_MODE_DISABLED);
	security()->_spawn_thief();
	expect_text("A THIEF STOLE $", 30);
	EXPECT_FALSE(sees("GUARDS"));
}

TEST_F(Security, AThiefTakesATenthAtMost) {
	quiet_farm({ { "land_dairy", 1 } }); // three regions, with the services'
	const struct { int64_t money; double earn_rate; int64_t cash; } rows[] = {
		{ 0, 2, 0 }, { 50, 2, 5 }, { 1000, 2, 100 }, { 100000, 2, 180 }, { 100000, 10, 450 }, { FarmData::kMostMoney, 1 << 30, int64_t(45) << 30 },
	};
	for (const auto &row : rows) {
		world()->money = row.money;
		world()->earn_rate = row.earn_rate;
		EXPECT_EQ(security()->steal_cash(), row.cash) << row.money;
	}
}

TEST_F(Security, OnlyWhatAThiefHasFoundIsNamed) {
	quiet_farm({ { "coop_a", 1 }, { "land_dairy", 1 } }, { { "money", 9 } });
	stock("coop_a", 7);
	for (const char *news : { "A THIEF STOLE 7 GOODS!", "THE THIEF FOUND NOTHING AND LEFT" }) {
		ASSERT_TRUE(wait_until([&] { return security()->_spawn_thief(), marks_shown() > 0; }, 15)); // once the last one has gone
		expect_text(news, 30);
	}
}

TEST_F(Security, TheThievesClockRunsOnceTheOfficeIsOnOfferAndIsSaved) {
	play_farm({ { "land_dairy", 1 } });
	wait(2);
	EXPECT_EQ(security()->t_next, 300);
	raise("land_mill", 1);
	raise("land_food", 1);
	wait(6);
	play_again();
	EXPECT_NEAR(security()->t_next, 294, 2.5);
	play_again({ "--thief" });
	EXPECT_TRUE(wait_until([&] { return thief_post() >= 0; }, 6.5));
	EXPECT_EQ(security()->t_next, 25);
}

} // namespace

} // namespace godot
