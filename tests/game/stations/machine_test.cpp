#include "game/stations/machine_fixture.h"

#include "game/people/walker.h"

#include <godot_cpp/classes/label3d.hpp>

namespace godot {

struct Machines : MachineTest {};

namespace {

enum class Watched { ALWAYS, NEVER, UNTIL_THE_CREWS_ARE_BUSY };

struct Line {
	Machine *machine;
	int batches; // that its input is enough for
	int goods_a_batch;
	double emptied_s = 0;
};

int sum_of(const Dictionary &recipe) {
	int sum = 0;
	const Array counts = recipe.values();
	for (int i = 0; i < counts.size(); i++)
		sum += int(counts[i]);
	return sum;
}

} // namespace

struct EveryRecipe : MachineTest, testing::WithParamInterface<std::tuple<bool, Watched>> {};

TEST_P(EveryRecipe, IsMadeAtItsPaceAndNothingIsLost) {
	const auto [top_level, watched] = GetParam();
	constexpr int kSupplies = 5;
	std::vector<Line> lines;
	for (const Dictionary &entry : machine_entries()) {
		Machine *machine = put_machine(entry, { 8.0f * lines.size(), 0, -5 });
		machine->set_level(top_level ? Array(entry["costs"]).size() : 1);
		supply(machine, kSupplies);
		const int flavours = std::max<int>(1, machine->flavors.size());
		lines.push_back({ machine, kSupplies * flavours, sum_of(machine->recipe) / flavours });
	}
	ASSERT_GT(lines.size(), 15u);

	const double dt = 1.0 / 30;
	for (double t = dt; t < 44; t += dt) { // after 45 s the core would deliver in a crew's place
		if (watched == Watched::NEVER || (watched == Watched::UNTIL_THE_CREWS_ARE_BUSY && t > 6))
			look_away();
		frame(dt);
		for (Line &line : lines) {
			const Machine *machine = line.machine;
			const int made = line.batches - machine->input->count() / line.goods_a_batch;
			ASSERT_EQ(machine->output->count() + machine->meat_pending, made * machine->yield) << text(machine->id) << " at " << t;
			if (made == line.batches && line.emptied_s == 0)
				line.emptied_s = t;
		}
	}

	Dictionary used, made;
	for (const Line &line : lines) {
		const Machine *machine = line.machine;
		SCOPED_TRACE(text(machine->id));
		const double due_s = line.batches * machine->interval();
		EXPECT_GT(line.emptied_s, due_s - 0.01);
		EXPECT_LT(line.emptied_s, due_s + 0.45); // it looks at the clock four times a second
		EXPECT_EQ(machine->meat_pending, 0);
		const Array products = machine->flavors.is_empty() ? Array::make(machine->product) : machine->flavors.keys();
		for (int i = 0; i < products.size(); i++) {
			EXPECT_EQ(machine->output->count_kind(products[i]), kSupplies * machine->yield);
			made[products[i]] = int(made.get(products[i], 0)) + kSupplies * machine->yield;
		}
		const Array kinds = machine->recipe.keys();
		for (int i = 0; i < kinds.size(); i++)
			used[kinds[i]] = int(used.get(kinds[i], 0)) + kSupplies * int(machine->recipe[kinds[i]]);
	}
	const Array kinds = used.keys();
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		EXPECT_EQ(flow("used:" + kind), int(used[kind])) << text(kind);
		EXPECT_EQ(goods(kind), int(made.get(kind, 0))) << text(kind) << " is left over";
	}
}

INSTANTIATE_TEST_SUITE_P(Machines, EveryRecipe, testing::Combine(testing::Bool(), testing::Values(Watched::ALWAYS, Watched::NEVER, Watched::UNTIL_THE_CREWS_ARE_BUSY)));

TEST_F(Machines, ZonesLieBeforeThePilesAndEachFlavourHasItsOwn) {
	const Machine *press = machine_for("juice", { 100, 0, -7 });
	EXPECT_TRUE(press->in_zone->has_point({ 97.95f, 0, -4.7f }));
	EXPECT_EQ(press->in_zone->pile, press->input);
	EXPECT_EQ(press->in_zone->room("orange"), 10);
	EXPECT_EQ(text(press->out_zone->makes), "apple_juice");
	ASSERT_EQ(press->flavor_zones.size(), 1u);
	EXPECT_EQ(text(press->flavor_zones[0]->makes), "orange_juice");
	for (const Ref<Zone> &zone : { press->out_zone, press->flavor_zones[0] }) {
		EXPECT_TRUE(zone->has_point({ 102.05f, 0, -4.7f }));
		EXPECT_EQ(zone->pile, press->output);
		EXPECT_EQ(zone->group, press->id + String("_out"));
	}
}

TEST_F(Machines, LevelsMakeRoomForMoreInput) {
	const struct { int kinds, level, room, cols; } cases[] = {
		{ 1, 1, 10, 2 }, { 2, 4, 20, 2 }, { 1, 5, 30, 3 }, { 3, 2, 10, 2 }, { 3, 3, 13, 2 }, { 4, 4, 11, 2 }, { 4, 5, 15, 3 }, { 3, 20, 66, 3 },
	};
	const char *kinds[] = { "egg", "milk", "flour", "oil" };
	for (const auto &c : cases) {
		Machine *machine = memnew(Machine);
		for (int i = 0; i < c.kinds; i++)
			machine->recipe[kinds[i]] = 1;
		put(machine)->set_level(c.level);
		EXPECT_EQ(machine->in_zone->room("egg"), c.room) << c.kinds << " kinds at level " << c.level;
		EXPECT_EQ(machine->input->cols, c.cols);
		EXPECT_EQ(text(machine->level_label->get_text()), "LV" + std::to_string(c.level));
	}
}

TEST_F(Machines, AnUpgradeAddsToTheRoomThatAVanMakes) {
	Machine *mill = machine_for("flour");
	mill->make_room(Array::make("wheat"), 24);
	EXPECT_EQ(mill->in_zone->room("wheat"), 34);
	mill->set_level(3);
	EXPECT_EQ(mill->in_zone->room("wheat"), 44);
	mill->make_room(Array::make("wheat"), 32);
	EXPECT_EQ(mill->in_zone->room("wheat"), 52);
}

TEST_F(Machines, TheSignNamesWhatIsShort) {
	Machine *kitchen = memnew(Machine);
	for (const char *kind : { "grilled_fish", "egg", "milk", "oil" })
		kitchen->recipe[kind] = 1;
	put(kitchen);
	Machine *press = machine_for("juice");
	const auto sign = [this](const Machine *machine) {
		step(0.2);
		return machine->need_label->is_visible() ? text(machine->need_label->get_text()) : "";
	};
	EXPECT_EQ(sign(kitchen), "NEED\nGRILLED FISH + EGGS\n+ MILK + OIL");
	fill(kitchen->input, "egg", 1);
	EXPECT_EQ(sign(kitchen), "NEED\nGRILLED FISH + MILK\n+ OIL");
	fill(kitchen->input, "oil", 1);
	EXPECT_EQ(sign(kitchen), "NEED GRILLED FISH + MILK");
	kitchen->set_process_mode(Node::PROCESS_MODE_DISABLED); // a breakdown
	EXPECT_EQ(sign(kitchen), "");
	kitchen->set_process_mode(Node::PROCESS_MODE_INHERIT);
	step(1);
	EXPECT_EQ(sign(kitchen), "NEED GRILLED FISH + MILK");

	EXPECT_EQ(sign(press), "NEED APPLES OR ORANGES");
	fill(press->input, "orange", 2);
	EXPECT_EQ(sign(press), "");
	EXPECT_TRUE(press->missing().is_empty());
}

TEST_F(Machines, GoodsComeWithoutACrewThatStandsStill) {
	Machine *grill = machine_for("steak");
	grill->crew->set_process_mode(Node::PROCESS_MODE_DISABLED);
	supply(grill, 1);
	step(45, 0.1);
	EXPECT_EQ(grill->output->count(), 0);
	step(3, 0.1);
	EXPECT_EQ(grill->output->count(), grill->yield);
	EXPECT_EQ(grill->meat_pending, 0);
}

TEST_F(Machines, HundredsOfGoodsRiseFromALowHeap) {
	Machine *butcher = machine_for("meat");
	butcher->meat_pending = 240;
	butcher->deliver_meat({ 0, 1, 0 });
	ASSERT_EQ(butcher->output->count(), 240);
	float highest = 0;
	for (int i = 0; i < 240; i++)
		highest = std::max(highest, good_at(butcher->output->items, i)->get_global_position().y);
	EXPECT_LT(highest, 2);
}

} // namespace godot
