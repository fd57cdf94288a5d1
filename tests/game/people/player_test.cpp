#include "game/stations/stations_fixture.h"

#include "game/models/farmhouse_model.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/stations/money_stack.h"
#include "game/world/wardrobe.h"

namespace godot {

namespace {

struct Farmer : StationsTest {
	Player *farmer = nullptr;

	void SetUp() override {
		StationsTest::SetUp();
		farmer = put(memnew(Player));
	}

	struct Walk {
		const char *what;
		Vector2 from, steering, ends_at;
	};
	void expect_walks(std::initializer_list<Walk> walks, double seconds = 15) {
		for (const Walk &walk : walks) {
			farmer->set_position(on_ground(walk.from));
			farmer->velocity = Vector3();
			farmer->move_input = walk.steering;
			step(seconds);
			const Vector2 at = from_above(farmer->get_position());
			EXPECT_LT(at.distance_to(walk.ends_at), 0.11) << walk.what << ": " << at.x << ", " << at.y; // one frame's distance
		}
	}
	int pieces_below(const Node *node) {
		int n = 0;
		for (int i = 0; i < node->get_child_count(); i++)
			n += 1 + pieces_below(node->get_child(i));
		return n;
	}
};

} // namespace

TEST_F(Farmer, StaysOnHerLand) {
	farmer->second_home_area = Rect2(-60, -10, 20, 15);
	expect_walks({
			{ "to the far right corner", { 0, 0 }, { 0.7f, 0.7f }, { 10.5f, 11 } },
			{ "to the near left corner", { 0, 0 }, { -0.7f, -0.7f }, { -10.5f, -21 } },
			{ "on the second land", { -50, 0 }, { 0.7f, 0.7f }, { -40, 5 } },
			{ "from just outside", { -11.4f, 0 }, {}, { -10.5f, 0 } },
	});
	EXPECT_TRUE(farmer->at_home());
	EXPECT_TRUE(farmer->at_home({ -40, 0, 5 }));
	EXPECT_FALSE(farmer->at_home({ -39.9f, 0, 5 }));
}

TEST_F(Farmer, RoamsTheSharedMapButNotHerClosedLand) {
	farmer->roam_area = Rect2(-40, -30, 80, 60);
	farmer->roam_hole = Rect2(-10.5f, -21, 35, 40);
	farmer->roam_blockers = { Rect2(-30, -2, 4, 4), Rect2(2, 2, 2, 2) };
	expect_walks({
			{ "against closed land", { 0, 0 }, { 1, 0 }, { 10.5f, 0 } },
			{ "along it and round its far edge", { 10, 5 }, { 0.7f, 0.7f }, { 40, 30 } },
			{ "along its far edge", { 12, 11.05f }, { 0.7f, -0.7f }, { 40, -30 } },
			{ "from inside it", { 20, 0 }, {}, { 10.5f, 0 } },
			{ "the map's buildings don't stand at home", { 3, 3 }, {}, { 3, 3 } },
			{ "against a neighbour's building", { 0, 0 }, { -1, 0 }, { -25.65f, 0 } },
	});
	EXPECT_NEAR(farmer->home_point().x, -10.5f, 0.11);
}

TEST_F(Farmer, IsLedRoundHerClosedLandAndGoesAsNearAsSheMay) {
	farmer->roam_area = Rect2(-40, -40, 80, 80);
	farmer->roam_hole = Rect2(-10.5f, -21, 35, 40);
	const struct {
		Vector3 from, first;
	} ways[] = {
		{ { 0, 0, -30 }, { -13.5f, 0, -24 } }, // behind it: to the nearer corner
		{ { 20, 0, -30 }, { 27.5f, 0, -24 } },
		{ { -13, 0, -24 }, { -13.5f, 0, 14 } }, // along its side
		{ { 30, 0, 0 }, { 27.5f, 0, 14 } },
		{ { 26, 0, 12 }, { 26, 0, 14 } },
		{ { 26, 0, 13 }, { 7.5f, 0, 14 } }, // along its front
		{ { 3, 0, 20 }, {} },
		{ { 3, 0, 2 }, {} }, // at home
	};
	for (const auto &way : ways) {
		farmer->set_position(way.from);
		EXPECT_EQ(farmer->turn_towards({}), way.first) << text(way.from);
	}
	EXPECT_EQ(farmer->reachable({ 20, 0, 9 }), Vector3(20, 0, 11));
	EXPECT_EQ(farmer->reachable({ 12, 0, -5 }), Vector3(10.5f, 0, -5));
	EXPECT_EQ(farmer->reachable({ 60, 0, 30 }), Vector3(40, 0, 30));
	EXPECT_EQ(farmer->reachable({ 30, 0, 0 }), Vector3(30, 0, 0));
	EXPECT_LT(farmer->reachable({ 20, 0, -19 }).z, -21) << "behind it";
	farmer->home_area.size.x = 60; // beyond the map's edge
	EXPECT_EQ(farmer->reachable({ 45, 0, 0 }), Vector3(45, 0, 0));
	farmer->set_position({ 30, 0, 20 });
	EXPECT_EQ(farmer->turn_towards({ 45, 0, 0 }), Vector3(37, 0, 0)) << "only her land goes on there";
}

TEST_F(Farmer, ComesHomeFromAnywhereOnTheMapWhereSheIsLed) {
	farmer->roam_area = Rect2(-50, -40, 110, 80);
	farmer->roam_hole = Rect2(-40, -30, 70, 55);
	const struct {
		float west, east; // of her land
		Vector3 target;
	} farms[] = {
		{ -10, 10, { 3, 0, 2 } },
		{ -10, 10, { -9, 0, -20 } },
		{ -35, 45, { -30, 0, 2 } }, // it goes on beyond the closed land
		{ -35, 45, { 44, 0, 2 } },
	};
	for (const auto &farm : farms) {
		farmer->home_area = Rect2(farm.west, -21, farm.east - farm.west, 32);
		farmer->second_home_area = farm.west < -10 ? Rect2() : Rect2(-35, -21, 15, 32); // in which she would be caught
		for (float x = -50; x <= 60; x += 11)
			for (float z = -40; z <= 40; z += 8) {
				const Vector3 start = farmer->open_place({ x, 0, z });
				if (farmer->at_home(start))
					continue;
				farmer->set_position(start);
				farmer->velocity = Vector3();
				for (int frames = 0; frames < 800 && ground_distance(farmer->get_position(), farm.target) > 1; frames++) {
					farmer->move_input = from_above(farmer->turn_towards(farm.target) - farmer->get_position()).normalized();
					farmer->_process(0.05);
				}
				EXPECT_LT(ground_distance(farmer->get_position(), farm.target), 1.01f) << "from " << text(start) << " to " << text(farm.target);
			}
	}
}

TEST_F(Farmer, SwingsHerLegsEvenAfterDaysOfWalking) {
	farmer->velocity = Vector3(6, 0, 0);
	farmer->animate(5 * 24 * 3600);
	float least = 1, most = -1;
	for (int i = 0; i < 60; i++) {
		farmer->animate(1 / 60.0f);
		const float leg = live_in<Node3D>(farmer->limbs[Walker::LEG_L])->get_rotation().x;
		least = std::min(least, leg);
		most = std::max(most, leg);
	}
	EXPECT_GT(most - least, 0.5f);
}

TEST_F(Farmer, WalksRoundBuildingsAndStepsOutBeforeThoseThatAreBuiltOverHer) {
	farmer->blockers = { Rect2(-2.65f, -1.65f, 5.3f, 3.3f), Rect2(-1.15f, 1.65f, 2.3f, 1), Rect2(5, 10, 3, 2) }; // the first two touch
	expect_walks({
			{ "against a wall", { -6, 0.5f }, { 1, 0 }, { -3, 0.5f } },
			{ "into the corner of two", { -3, 3.2f }, { 0.6f, -0.6f }, { -1.5f, 2 } },
			{ "built over her", { 0.2f, 1.8f }, {}, { 0.2f, 3.3f } },
			{ "who stood at its back", { 2, -1.9f }, {}, { 2, 2.3f } },
			{ "whatever she does", { 0, 0 }, { 0, -1 }, { 0, 3 } },
			{ "where her land ends before its front", { 6, 10.8f }, {}, { 6, 9.4f } },
	}, 2);

	farmer->set_position({ 0, 0, 0 });
	for (int i = 0; i < 20; i++) {
		const Vector3 before = farmer->get_position();
		step(0.05, 0.05);
		EXPECT_LE(ground_distance(before, farmer->get_position()), 0.31f) << "she walks, and doesn't leap";
	}
}

TEST_F(Farmer, WalksThroughNoFenceHoweverLongAFrameTakes) {
	farmer->blockers = { Rect2(-10, -2.1f, 20, 0.2f) };
	farmer->speed = 12;
	farmer->move_input = Vector2(0, -1);
	step(3, 0.2);
	EXPECT_NEAR(farmer->get_position().z, -1.55f, 0.01);
}

TEST_F(Farmer, CarriesGoodsBesideMoneyAndSaysWhenSheIsFull) {
	const View view = { .at = { 0, 1.9f, 0 }, .distance = 8, .from = FarmNow::camera_offset(), .follows = farmer };
	farmer->money_stack->set_amount(300);
	fill(farmer->stack, "egg", 8);
	EXPECT_EQ(reads(farmer->stack->count_label), "");
	fill(farmer->stack, "milk", 5);
	step(1);
	EXPECT_EQ(reads(farmer->stack->count_label), "13");
	EXPECT_EQ(reads(farmer->max_label), "");
	EXPECT_FLOAT_EQ(farmer->stack->base.x, -0.31f);
	EXPECT_NEAR(farmer->money_stack->base.x, 0.31f, 0.001);

	fill(farmer->stack, "milk", 1);
	step(1);
	EXPECT_EQ(reads(farmer->max_label), "MAX!");
	const Vector3 over_count = farmer->max_label->get_global_position() - farmer->stack->count_label->get_global_position();
	EXPECT_GT(over_count.y, 0.7f) << "they don't cover each other";
	EXPECT_LT(from_above(over_count).length(), 0.01f);
	shot("farmer_full", view);
	FarmNow::visited_peer = 7;
	frame();
	EXPECT_EQ(reads(farmer->max_label), "");

	while (ItemCore *good = farmer->stack->take())
		good->queue_free();
	step(1);
	EXPECT_EQ(reads(farmer->stack->count_label), "");
	EXPECT_NEAR(farmer->money_stack->base.x, 0, 0.001);
}

TEST_F(Farmer, LeadsCalvesOnRopes) {
	StackCarrier *stack = farmer->stack;
	fill(stack, "calf", 6);
	frame();
	EXPECT_EQ(reads(stack->cart_label), "");
	fill(stack, "calf", 1);
	farmer->move_input = Vector2(0.4f, 0);
	step(2);
	shot("farmer_calves", { .at = { -1, 0.8f, 0 }, .distance = 7, .follows = farmer });
	EXPECT_EQ(reads(stack->cart_label), "7");
	ASSERT_EQ(stack->ropes.size(), 6u);
	EXPECT_TRUE(stack->ropes[5]->get_global_transform().xform(Vector3(0, -0.5f, 0)).is_equal_approx(stack->to_global({ 0.28f, 0.85f, 0.1f })));

	while (ItemCore *calf = stack->take())
		calf->queue_free();
	frame();
	EXPECT_EQ(reads(stack->cart_label), "");
	for (const MeshInstance3D *rope : stack->ropes)
		EXPECT_FALSE(rope->is_visible());
}

TEST_F(Farmer, SitsWithHerBackToTheRestUntilSheIsSteered) {
	Node3D *chair = put(FarmhouseModel::chair(), { 3, 0, 2 });
	chair->set_rotation({ 0, 0.3f, 0 });
	const Vector3 ahead = chair->get_basis().get_column(2);
	farmer->sit_on(chair, 0.47f);
	farmer->move_input = Vector2(0.2f, 0);
	step(2);
	shot("farmer_sits", { .at = { 3, 0.8f, 2 }, .distance = 4, .from = { 1, 0.4f, 0.6f } });
	EXPECT_EQ(farmer->get_position(), chair->get_position());
	EXPECT_GT((live_in<Node3D>(farmer->knees[0])->get_global_position() - chair->get_position()).dot(ahead), 0.2f);

	farmer->move_input = Vector2(0.21f, 0);
	frame();
	EXPECT_FALSE(farmer->chair);
	EXPECT_LT(farmer->get_position().distance_to(chair->get_position() + ahead * 0.7f), 0.02f);
	EXPECT_EQ(farmer->model->get_position(), Vector3());
}

TEST_F(Farmer, KeepsLoadAndGearThroughAChangeOfClothes) {
	const int bare = pieces_below(farmer);
	farmer->wear_boosts(Array::make("turbo", "bag", "cash", "animals", "calm"));
	const int geared = pieces_below(farmer);
	farmer->wear_boosts(Array::make("cash", "animals", "turbo", "bag"));
	EXPECT_EQ(pieces_below(farmer), geared);
	farmer->money_stack->set_amount(5000);
	fill(farmer->stack, "egg", 3);

	const WeakNode<Node3D> old_model = farmer->model;
	farmer->set_look(Wardrobe::look("farmer"));
	farmer->move_input = Vector2(1, 0.3f);
	step(0.5);
	strip("farmer_gear", { .at = { 0, 1.5f, 0 }, .distance = 5.5f, .from = { 0, 0.4f, 1 }, .follows = farmer }, 4, 0.13);
	EXPECT_FALSE(old_model);
	EXPECT_EQ(pieces_below(farmer), geared);
	EXPECT_LT(ground_distance(good_at(farmer->stack->items, 0)->get_position(), farmer->get_position()), 1.2f);
	EXPECT_LT(ground_distance(good_at(farmer->money_stack->items, 0)->get_position(), farmer->get_position()), 1.2f);

	farmer->wear_boosts(Array::make("cash"));
	frame();
	EXPECT_TRUE(farmer->model->has_node("Float"));
	farmer->wear_boosts(Array());
	frame();
	EXPECT_EQ(pieces_below(farmer), bare);
}

} // namespace godot
