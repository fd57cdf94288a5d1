#include "game/management/services_fixture.h"

#include "game/stations/pile.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/label3d.hpp>

namespace godot {

namespace {

struct Sickness : ServicesTest {
	const FarmServices::Medicine &offer(const String &id) const { return services()->breakdown_of(house(id))->med.value(); }
	bool sicken(const String &id, const String &cause) const {
		services()->sick_cooldown = 0;
		return services()->animal_sick(house(id), cause);
	}
	bool lays_again(Producer *coop) {
		const int eggs = coop->tray->count();
		feed(coop);
		return wait_until([&] { return coop->tray->count() > eggs; }, 20);
	}
};

TEST_F(Sickness, HungryHensWaitForTheVetAndHisMedicine) {
	calm_farm({ { "coop_a", 2 }, { "svc_pharmacy_1", 1 }, { "svc_vet_1", 1 } });
	Producer *coop = house("coop_a");
	const ServiceWorker *vet = worker_of("svc_vet_1");
	while (Object *corn = coop->trough->take(""))
		Object::cast_to<Node>(corn)->queue_free();
	EXPECT_FALSE(services()->animal_sick(coop, "hunger")) << "the pharmacy is new";
	services()->sick_cooldown = 0;
	coop->_fed = 0;
	coop->hunger = 76;
	ASSERT_TRUE(wait_until([&] { return is_broken(coop); }, 2));
	EXPECT_FALSE(coop->hungry_label->is_visible()) << "nobody would take it back when feed comes";
	expect_text("SICK FROM HUNGER!", 5);

	ASSERT_TRUE(wait_until([&] { return offer("coop_a").shown; }, 30));
	EXPECT_EQ(vet->state, ServiceWorker::State::WORKING);
	EXPECT_NEAR(offer("coop_a").left, 240, 1) << "his walk doesn't count";
	world()->money = offer("coop_a").price - 1;
	services()->buy_medicine(coop);
	look_at(vet, "vet_waits");
	EXPECT_EQ(text(vet->count_label->get_text()), "?");
	EXPECT_EQ(vet->work_left, 60);
	EXPECT_TRUE(sees("THE VET NEEDS POULTRY VITAMINS FOR THE CHICKENS") && sees("NOT ENOUGH MONEY"));

	world()->money = offer("coop_a").price + 3;
	expect_text("BUY  $", 2);
	tap("BUY  $");
	services()->buy_medicine(coop); // not twice
	EXPECT_EQ(read_int(saved(), "money"), 3);
	EXPECT_FALSE(sees("THE VET NEEDS"));
	look_at(vet, "vet_treats");
	ASSERT_TRUE(wait_until([&] { return !is_broken(coop); }, 59));
	EXPECT_EQ(services()->shop_level("svc_vet_1"), 2);
	EXPECT_TRUE(lays_again(coop));
}

TEST_F(Sickness, MedicineAloneCuresInAMinute) {
	calm_farm({ { "coop_a", 1 }, { "svc_pharmacy_1", 1 } }, { { "money", 100 } });
	ASSERT_TRUE(sicken("coop_a", "work"));
	EXPECT_TRUE(sees("CALCIUM DROPS"));
	services()->buy_medicine(house("coop_a"));
	wait(58);
	EXPECT_TRUE(is_broken(house("coop_a")));
	wait(4);
	EXPECT_TRUE(lays_again(house("coop_a")));
}

TEST_F(Sickness, WithoutMedicineAHouseLosesALevelAndItsTileAsksForThatAgain) {
	calm_farm({ { "coop_a", 3 }, { "coop_b", 1 }, { "svc_pharmacy_1", 1 }, { "svc_vet_1", 1 } }, { { "paid", json(R"({ "coop_a": 15 })") } });
	ASSERT_TRUE(sicken("coop_a", "work") && sicken("coop_b", "work"));
	EXPECT_TRUE(services()->med_alert_due()) << "the vet is still on his way to the first";
	EXPECT_FALSE(services()->med_alert_due());
	EXPECT_TRUE(sees("4:00 (+1)"));

	Engine::get_singleton()->set_time_scale(2);
	wait(238);
	Engine::get_singleton()->set_time_scale(1);
	EXPECT_EQ(services()->broken.size(), 2u) << "the seconds are real ones";
	expect_text("NO MEDICINE IN TIME! YOU LOST SOME CHICKENS", 6);
	expect_text("NO MEDICINE IN TIME! THE CHICKENS ARE WEAK", 10);
	EXPECT_FALSE(sees("THE VET NEEDS") || worker_of("svc_vet_1")->busy());
	EXPECT_EQ(house("coop_a")->level, 2);
	EXPECT_EQ(read_int(saved()["levels"], "coop_a"), 2);
	EXPECT_EQ(world()->level_of("coop_b"), 1);

	const UnlockTile *tile = world()->tile_of("coop_a");
	EXPECT_EQ(text(tile->title), "CHICKENS LV3");
	EXPECT_EQ(tile->price, int64_t(Array(entry("coop_a")["costs"])[2]));
	EXPECT_EQ(tile->paid, 15);
	EXPECT_TRUE(house("coop_a")->can_process() && house("coop_b")->can_process());
}

TEST_F(Sickness, FewHousesAreSickAtATime) {
	calm_farm({ { "coop_a", 1 }, { "coop_b", 1 }, { "coop_c", 1 }, { "barn_a", 1 }, { "pond_a", 1 } });
	EXPECT_FALSE(sicken("coop_a", "hunger")) << "no pharmacy";
	raise("svc_pharmacy_1", 1);
	EXPECT_FALSE(sicken("pond_a", "hunger"));
	EXPECT_TRUE(sicken("coop_a", "work"));
	EXPECT_FALSE(services()->animal_sick(house("coop_b"), "hunger")) << "too soon";
	EXPECT_FALSE(sicken("coop_a", "hunger"));
	EXPECT_TRUE(sicken("coop_b", "hunger"));
	EXPECT_FALSE(sicken("coop_c", "work"));
	EXPECT_TRUE(sicken("coop_c", "hunger"));
	EXPECT_FALSE(sicken("barn_a", "hunger"));
}

TEST_F(Sickness, MedicineCostsMoreOnAGrownFarm) {
	calm_farm({ { "coop_a", 1 }, { "svc_pharmacy_1", 1 } });
	ASSERT_NEAR(house("coop_a")->interval(), 4 / 3.0, 0.001); // so the full price is 78 + 27
	for (const auto &[percent, price] : { std::pair(10, 20), { 45, 60 }, { 60, 90 }, { 100, 110 } }) {
		world()->built_percent = percent;
		world()->animals_mult = 1.01f; // off the half, which a float may round either way
		ASSERT_TRUE(sicken("coop_a", "work"));
		EXPECT_EQ(offer("coop_a").price, price) << percent;
		services()->job_done(house("coop_a"));
	}
}

} // namespace

} // namespace godot
