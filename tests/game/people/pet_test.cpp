#include "../../play/farm_play.h"
#include "../stations/stations_fixture.h"

#include "cores/vehicle.h"
#include "game/people/pet.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/world/world.h"

namespace godot {

struct Pets : StationsTest {
	World *world = nullptr; // only its books
	Player *farmer = nullptr;

	Pet *adopt(const String &kind) {
		Pet *pet = memnew(Pet);
		pet->kind = kind;
		pet->world = world;
		put(pet)->place();
		return pet;
	}
	void walk(const Vector2 &way, double seconds) {
		farmer->move_input = way;
		step(seconds);
	}

	void SetUp() override {
		StationsTest::SetUp();
		world = memnew(World);
		farmer = world->player = put(memnew(Player));
		farmer->home_area = Rect2(-30, -30, 90, 60);
	}
	void TearDown() override {
		StationsTest::TearDown();
		memdelete(world);
	}
};

TEST_F(Pets, CatAndHorseKeepUpWhileDogAndPigRoamTheRoad) {
	Pet *dog = adopt("dog"), *cat = adopt("cat"), *pig = adopt("pig"), *horse = adopt("horse");
	walk({ 1, 0 }, 2);
	for (const Pet *pet : { dog, cat, pig, horse })
		strip("pet_" + text(pet->kind), { .at = { 0, 0.6f, 0 }, .distance = pet == horse ? 8.0f : 4.0f, .from = { 0.3f, 0.4f, 1 }, .follows = pet }, 4, 0.15);
	walk({ 0, -1 }, 3);
	walk({}, 4);
	EXPECT_LT(ground_distance(cat->get_position(), farmer->get_position() + Vector3(-0.8f, 0, 1.1f)), 0.3f);
	EXPECT_LT(ground_distance(horse->get_position(), farmer->get_position()), 4);

	farmer->home_area = Rect2(0, -30, 30, 60);
	step(20);
	for (const Pet *pet : { dog, pig }) {
		Rect2 roamed(from_above(pet->get_position()), Vector2());
		for (int i = 0; i < 60; i++) {
			step(1);
			roamed.expand_to(from_above(pet->get_position()));
		}
		EXPECT_TRUE(Rect2(0.99f, -1, 28.02f, 4.2f).encloses(roamed));
		EXPECT_GT(roamed.size.x, 5);
	}
}

TEST_F(Pets, ADogFarAwayIsSoonBackButWalksIntoView) {
	Quorvel::set_view(Rect2(-15, -15, 30, 30));
	Pet *dog = adopt("dog");
	farmer->roam_area = Rect2(-900, -900, 1800, 1800);
	for (float home_x : { -30, 400 }) { // the second time he is a guest
		farmer->home_area.position.x = home_x;
		dog->set_position({ 450, 0, 0 });
		for (int i = 0; i < 360; i++) {
			const Vector3 before = dog->get_position();
			frame();
			if (Quorvel::in_view(dog->get_position(), 8)) {
				EXPECT_LT(ground_distance(before, dog->get_position()), 0.2f);
			}
		}
		EXPECT_LT(ground_distance(dog->get_position(), farmer->get_position()), 36);
	}
}

TEST_F(Pets, GoRoundTheHousesToTheirOwnSpotsAndBack) {
	const Rect2 coop = rect_around(World::house_pos() / 2, { 6, 3 });
	farmer->blockers.push_back(coop);
	std::vector<Pet *> pets;
	for (const char *kind : { "dog", "cat", "pig", "horse" })
		pets.push_back(adopt(kind));
	const auto walk_round = [&] {
		for (int i = 0; i < 120; i++) {
			step(0.1);
			for (const Pet *pet : pets)
				ASSERT_FALSE(coop.has_point(from_above(pet->get_position()))) << text(pet->kind);
		}
	};
	for (const Pet *pet : pets)
		world->pets_home.append(pet->kind);
	walk_round();
	for (int spot = 0; spot < 4; spot++)
		EXPECT_LT(ground_distance(pets[spot]->get_position(), World::pet_spot(spot)), 0.15f) << text(pets[spot]->kind);
	world->pets_home.clear();
	walk_round();
	for (const Pet *pet : pets)
		EXPECT_GT(pet->get_position().z, coop.get_end().y) << text(pet->kind);

	world->pets_home.append("dog");
	step(0.6);
	pets[0]->place();
	step(0.2);
	EXPECT_LT(ground_distance(pets[0]->get_position(), World::pet_spot(0)), 0.15f) << "it goes on where it was";
}

TEST_F(Pets, TheHorseCarriesOnlyWhileItIsOut) {
	const int own = farmer->stack->total_cap();
	Pet *horse = adopt("horse");
	step(0.5);
	EXPECT_EQ(farmer->stack->total_cap(), 2 * own);
	EXPECT_TRUE(horse->rope->is_visible());
	world->pets_home.append("horse");
	frame();
	EXPECT_EQ(farmer->stack->total_cap(), own);
	EXPECT_FALSE(horse->rope->is_visible());
	step(10);
	world->pets_home.clear();
	frame();
	EXPECT_EQ(farmer->stack->total_cap(), 2 * own);
	EXPECT_FALSE(horse->rope->is_visible()); // it doesn't reach
	step(6);
	EXPECT_TRUE(horse->rope->is_visible());
	farm->remove_child(horse);
	EXPECT_EQ(farmer->stack->total_cap(), own);
	memdelete(horse);
}

TEST_F(Pets, TheCartTrailsAtTheEndOfItsShafts) {
	world->horse_lv = 3;
	world->cart_lv = 2;
	Pet *horse = adopt("horse");
	frame();
	ASSERT_TRUE(horse->cart);
	EXPECT_FLOAT_EQ(horse->pivot->get_scale().x, 1.1f);
	EXPECT_EQ(farmer->stack->cart_cap, 60);
	EXPECT_EQ(farmer->stack->cart_grid, Vector2i(3, 4));
	fill(farmer->stack, "milk", 40);

	float widest = 0;
	for (const Vector2 &way : { Vector2(1, 0), Vector2(-1, 0.1f), Vector2(0, 1), Vector2(1, 0) })
		for (int i = 0; i < 90; i++) {
			walk(way, 0);
			EXPECT_NEAR(ground_distance(horse->cart->get_global_position(), horse->get_position()), 2.1f, 0.001f);
			widest = std::max(widest, std::abs(angle_between(horse->get_rotation().y, yaw_of(horse->cart->get_global_transform().basis))));
		}
	EXPECT_NEAR(widest, 0.9f, 0.001f);
	farmer->move_input = { 0, 1 };
	strip("horse_and_cart", { .at = { 0, 1, 0 }, .distance = 12, .from = { 0.5f, 0.5f, 1 }, .follows = horse }, 8, 0.35);

	horse->set_gear(3, 0);
	frame();
	EXPECT_FALSE(horse->cart || farmer->stack->get_cart() || horse->collar->is_visible());
}

TEST_F(Pets, AFriendsPetsHeelBesideHimAndOutliveHim) {
	Walker *visitor = put(memnew(Walker), { 20, 0, -10 });
	visitor->build(Dictionary());
	world->pets_home = Array::make("dog", "horse");
	std::vector<Pet *> pets;
	for (const char *kind : { "dog", "horse" }) {
		Pet *pet = pets.emplace_back(memnew(Pet));
		pet->kind = kind;
		pet->world = world;
		pet->lead = visitor;
		pet->ghost = true;
		pet->ghost_horse_lv = 2;
		pet->ghost_cart_lv = 1;
		put(pet)->place();
	}
	step(5);
	EXPECT_LT(ground_distance(pets[0]->get_position(), { 19, 0, -8 }), 0.15f);
	EXPECT_EQ(visitor->stack->cart_cap, 20);
	EXPECT_FALSE(farmer->stack->helper_node());
	memdelete(visitor);
	step(1);
	pets[1]->set_gear(3, 2);
	pets[1]->place();
	EXPECT_LT(ground_distance(pets[1]->get_position(), { 20, 0, -10 }), 3);
}

TEST_F(Pets, LetAVanPassAndAreWaitedForWhileTheyCrossItsLane) {
	Vehicle van;
	van.body.set(put(memnew(Node3D)));
	van.way = Rect2(12, -1.4f, 16, 1.7f);
	van.nose_x = 15;
	van.lane_z = -0.55f;
	van.half_width = 0.85f;
	Vehicle::all.push_back(&van);
	farmer->set_position({ 20, 0, -6 });
	Pet *cat = adopt("cat");
	farmer->set_position({ 20, 0, 4 });
	step(3);
	EXPECT_LT(cat->get_position().z, -1.4f);
	EXPECT_EQ(van.next_x, INFINITY);

	van.way = Rect2();
	step(2);
	EXPECT_GT(cat->get_position().z, 2);
	EXPECT_NEAR(van.next_x, 20, 1);

	van.nose_x = 0;
	farmer->set_position({ 20, 0, -1.9f }); // the cat sits down behind him, in the lane
	step(5);
	EXPECT_GT(cat->get_position().z, -1) << "no van is near";
	van.nose_x = 15;
	step(2);
	EXPECT_LT(cat->get_position().z, -1.4f) << "it would hold the van up for as long as he stands there";
	van.next_x = INFINITY;
	frame();
	EXPECT_EQ(van.next_x, INFINITY);

	const Pet *dog = adopt("dog");
	for (int minute = 0; minute < 3; minute++) {
		const Vector3 before = dog->get_position();
		EXPECT_TRUE(wait_until([&] { return ground_distance(dog->get_position(), before) > 3; }, 60)) << "it waits for a van that stays";
	}
	Vehicle::all.clear();
}

struct PetsOnTheFarm : FarmPlay {};

TEST_F(PetsOnTheFarm, TheCatFetchesTheCashThatIsNearButNotAtTheFarmersFeet) {
	play();
	World *farm = world();
	std::vector<CashTile *> tiles;
	for (float distance : { 1.5f, 8.9f, 3.0f, 9.1f }) {
		CashTile *tile = tiles.emplace_back(memnew(CashTile));
		tile->set_position(farm->player->get_position() + Vector3(distance, 0, 0));
		farm->add_child(tile);
		farm->cash_tiles.append(tile);
		tile->add_money(100, tile->get_position(), 10);
	}
	const int64_t before = farm->money;
	farm->spawn_pet("cat", false);
	ASSERT_TRUE(wait_until([&] { return farm->money == before + 100; }, 3));
	EXPECT_EQ(tiles[2]->total(), 0);
	step(5);
	EXPECT_EQ(farm->money, before + 200);
	EXPECT_EQ(tiles[0]->total() + tiles[3]->total(), 200);
}

} // namespace godot
