#include "game/stations/machine_fixture.h"

#include "game/models/buildings.h"
#include "game/people/butcher.h"
#include "game/people/grill_cook.h"
#include "game/people/poultry_butcher.h"

namespace godot {

struct Crews : MachineTest {
	const Vector3 site = Vector3(40, 0, -8); // their points are the machine's, not the world's
	Machine *machine = nullptr;

	template <class Crew>
	Crew *at_work(const String &product, int supplies) {
		machine = machine_for(product, site);
		supply(machine, supplies);
		return Object::cast_to<Crew>(machine->crew);
	}
	template <class Crew>
	[[nodiscard]] bool comes_to(Crew *crew, typename Crew::State state) {
		return wait_until([=] { return crew->state == state; }, 30);
	}
	View yard() const { return { .at = site + Vector3(-0.1f, 0.9f, 1.9f), .distance = 5.6f, .from = { -0.2f, 0.3f, 1 } }; }
};

TEST_F(Crews, TheButcherCutsACalfInFourAndBringsTheMeat) {
	Butcher *butcher = at_work<Butcher>("meat", 1);
	ASSERT_TRUE(comes_to(butcher, Butcher::State::LEADING));
	strip("butcher_leads", yard(), 12, 0.6);
	strip("butcher_hoists", yard(), 12, 0.75);
	ASSERT_TRUE(comes_to(butcher, Butcher::State::LOADING));
	const Vector2 on_table[] = { { 0.85f, 1.52f }, { 1.05f, 1.52f }, { 0.85f, 1.68f }, { 1.05f, 1.68f } };
	for (int i = 0; i < 4; i++) {
		EXPECT_TRUE(butcher->chunks[i]->is_visible());
		EXPECT_LT(butcher->chunks[i]->get_position().distance_to(on_ground(on_table[i], 0.705f)), 0.001f);
	}
	EXPECT_EQ(machine->output->count(), 0);
	strip("butcher_delivers", yard(), 8, 0.5);
	ASSERT_TRUE(comes_to(butcher, Butcher::State::WAITING));
	EXPECT_EQ(machine->output->count_kind("meat"), machine->yield);
	step(5);
	EXPECT_EQ(butcher->state, Butcher::State::WAITING) << "without calves there is no work";
}

TEST_F(Crews, TheCarcassGoesWithItsMachineWhereverItIs) {
	for (Butcher::State state : { Butcher::State::CUTTING, Butcher::State::LOADING }) {
		Butcher *butcher = at_work<Butcher>("meat", 1);
		ASSERT_TRUE(comes_to(butcher, state));
		const WeakNode<Node3D> carcass = butcher->carcass;
		ASSERT_EQ(carcass->is_inside_tree(), state == Butcher::State::CUTTING);
		memdelete(machine);
		EXPECT_FALSE(carcass);
		step(2); // his timers and tweens find nothing to do
	}
}

TEST_F(Crews, AButcherWhoStepsInBulkStillLeadsTheCalfAway) {
	Butcher *butcher = at_work<Butcher>("meat", 1);
	ASSERT_TRUE(comes_to(butcher, Butcher::State::LEADING));
	look_away();
	while (butcher->state == Butcher::State::LEADING)
		frame(0.4);
	EXPECT_LT(ground_distance(butcher->get_position(), { 0.62f, 0, 2.6f }), 0.2f);
}

TEST_F(Crews, ThePoultryButcherCutsAHenInThreeAndBringsThePieces) {
	PoultryButcher *butcher = at_work<PoultryButcher>("drumstick", 1);
	ASSERT_TRUE(comes_to(butcher, PoultryButcher::State::TAKING_HEN));
	step(1.4);
	strip("poultry_butcher", yard(), 16, 0.62);
	ASSERT_TRUE(comes_to(butcher, PoultryButcher::State::WAITING));
	EXPECT_EQ(machine->output->count_kind("drumstick"), machine->yield);
	for (const Node3D *piece : butcher->pieces) {
		EXPECT_FALSE(piece->is_visible());
		EXPECT_LT(ground_distance(piece->get_position(), Buildings::poultry_table_pos()), 0.4f);
	}
}

TEST_F(Crews, TheCookGrillsAsManyPiecesAsArePendingUpToTwo) {
	GrillCook *cook = at_work<GrillCook>("grilled_fish", 0);
	int delivered = 0;
	for (int pending : { 1, 5, 1 }) {
		SCOPED_TRACE(pending);
		machine->meat_pending = pending;
		ASSERT_TRUE(comes_to(cook, GrillCook::State::FIRST_SIDE));
		for (const GrillCook::Portion &portion : cook->portions) {
			EXPECT_TRUE(portion.raw->is_visible() && !portion.done->is_visible());
			EXPECT_FLOAT_EQ(portion.place->get_position().z, Buildings::grill_spot().z) << "on the grill, also after it was plated once";
		}
		EXPECT_EQ(cook->portions[1].place->is_visible(), pending > 1);
		ASSERT_TRUE(comes_to(cook, GrillCook::State::SECOND_SIDE));
		EXPECT_TRUE(cook->portions[0].done->is_visible() && !cook->portions[0].raw->is_visible());
		ASSERT_TRUE(comes_to(cook, GrillCook::State::DELIVERING));
		EXPECT_TRUE(cook->portions[0].dish->is_visible_in_tree());
		EXPECT_EQ(cook->portions[1].dish->is_visible_in_tree(), pending > 1);
		ASSERT_TRUE(comes_to(cook, GrillCook::State::WAITING));
		EXPECT_EQ(machine->output->count(), delivered += pending);
	}
}

TEST_F(Crews, TheCookTakesAlongWhatWasMadeWhileHeGrilled) {
	GrillCook *cook = at_work<GrillCook>("steak", 4);
	ASSERT_TRUE(comes_to(cook, GrillCook::State::CARRYING_PIECE));
	strip("grill_cook", yard(), 12, 0.58);
	ASSERT_TRUE(comes_to(cook, GrillCook::State::WAITING));
	EXPECT_EQ(machine->output->count_kind("steak"), 4 * machine->yield);
}

TEST_F(Crews, RawGoodsAloneStartAButcherButNoCook) {
	for (const auto &[product, starts] : { std::pair("meat", true), { "drumstick", true }, { "burger", false } }) {
		const Walker *crew = at_work<Walker>(product, 1);
		fill(machine->output, product, 40); // so nothing is made
		frame();
		const Vector3 home = crew->get_position();
		EXPECT_EQ(wait_until([&] { return crew->get_position() != home; }, 3), starts) << product;
	}
}

TEST_F(Crews, ARoundLeavesNothingBehind) {
	for (const char *product : { "meat", "drumstick", "steak" }) {
		at_work<Walker>(product, 0);
		frame();
		const int props = machine->get_child_count();
		supply(machine, 1);
		ASSERT_TRUE(wait_until([this] { return machine->output->count() > 0; }, 40));
		step(2);
		EXPECT_EQ(machine->get_child_count(), props) << product;
		memdelete(machine);
	}
}

} // namespace godot
