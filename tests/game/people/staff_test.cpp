#include "game/stations/stations_fixture.h"

#include "game/people/hauler.h"
#include "game/people/stack_carrier.h"
#include "game/people/worker.h"
#include "game/stations/crop_field.h"
#include "game/stations/item.h"
#include "game/stations/pile.h"

namespace godot {

namespace {

struct Staff : StationsTest {
	Worker *hire_for(CropField *field) {
		Worker *worker = memnew(Worker);
		worker->field = field;
		worker->pallet = put(memnew(Pile), { 4, 0, 0 });
		worker->drop_point = Vector3(3, 0, 0);
		worker->product = "corn";
		worker->staff_id = "corn#1_0";
		return put(worker);
	}
	Hauler *hire(const String &staff_id, const String &target = "", const Vector3 &at = Vector3()) {
		Hauler *hauler = memnew(Hauler);
		hauler->staff_id = staff_id;
		hauler->target = target;
		return put(hauler, at);
	}
};

} // namespace

TEST_F(Staff, AreAsGoodAsTheirSavedJobs) {
	const struct {
		Variant jobs;
		int level;
	} hires[] = { { 24.0, 1 }, { 25.0, 2 }, { 249, 4 }, { 1124, 9 }, { 1125, 10 }, { 1e300, 10 }, { -7, 1 }, { "many", 1 } };
	for (const auto &row : hires) {
		FarmNow::staff_jobs()["mill#1"] = row.jobs;
		const Hauler *hauler = hire("mill#1");
		EXPECT_EQ(hauler->staff_level, row.level);
		EXPECT_FLOAT_EQ(hauler->speed, 3.3f * (1 + 0.07f * (row.level - 1)));
		EXPECT_EQ(hauler->stack->capacity, 4 + row.level);
	}
}

TEST_F(Staff, LevelUpOnceAndKeepBonusAndCover) {
	Hauler *hauler = hire("mill#1"), *nameless = hire("");
	hauler->set_cap_bonus(4);
	hauler->set_cover(true);
	EXPECT_EQ(hauler->stack->capacity, 18);
	EXPECT_EQ(hauler->stack->max_shown, 8);
	EXPECT_EQ(reads(hauler->cover_label), "x2");

	const int children = hauler->get_child_count();
	for (const int jobs : { 24, 1, 1 })
		hauler->work_done(jobs);
	EXPECT_EQ(hauler->stack->capacity, 20);
	EXPECT_EQ(hauler->get_child_count(), children + 1) << "the news";
	step(1.8);
	EXPECT_EQ(hauler->get_child_count(), children);

	hauler->set_cover(false);
	EXPECT_EQ(hauler->stack->capacity, 10);
	EXPECT_EQ(hauler->cover_speed, 1);
	EXPECT_EQ(reads(hauler->cover_label), "");
	EXPECT_EQ(hauler->rest_wait, 1) << "there is no schedule to ask every frame";

	nameless->work_done(100);
	EXPECT_EQ(nameless->staff_level, 1);
	EXPECT_EQ(FarmNow::staff_jobs().size(), 1);
}

TEST_F(Staff, ShowOnlyTheNumberOfALargeLoadOverTheirHeads) {
	Hauler *hauler = hire("mill#1");
	hauler->set_cover(true);
	for (int i = 0; i <= hauler->stack->max_shown; i++) {
		EXPECT_TRUE(hauler->cover_label->is_visible_in_tree());
		hauler->stack->add(Item::spawn("egg", Vector3()));
	}
	EXPECT_EQ(reads(hauler->stack->count_label), "5");
	EXPECT_FALSE(hauler->cover_label->is_visible_in_tree());
	hauler->stack->take("egg")->queue_free();
	EXPECT_TRUE(hauler->cover_label->is_visible_in_tree());
}

TEST_F(Staff, DressForWhereTheyCarryTo) {
	const std::pair<const char *, const char *> roles[] = {
		{ "@feed", "feed" },
		{ "@feed2", "machine" },
		{ "", "machine" },
		{ "truck_b", "loader" },
		{ "dock_mill", "loader" },
		{ "docks", "machine" },
		{ "stall_egg", "seller" },
	};
	float x = 0;
	for (const auto &[target, role] : roles) {
		EXPECT_EQ(text(Hauler::role_of(target)), role);
		hire("", target, { x++, 0, 0 });
	}
	frame();
	shot("haulers", { .at = { 3, 1, 0 }, .distance = 11, .from = { 0, 0.4f, -1 } });
}

TEST_F(Staff, AFieldWorkerFillsThePalletAndTakesNoBreakOnTheWay) {
	CropField *field = put(memnew(CropField));
	field->setup("corn", Rect2(-3, -6, 6, 4));
	Worker *worker = hire_for(field);
	EXPECT_TRUE(worker->can_break());
	EXPECT_FALSE(worker->quiet()) << "the field is full";

	ASSERT_TRUE(wait_until([&] { return worker->stack->count() == 2; }, 30));
	strip("worker", { .at = { 0, 1, 0 }, .distance = 6, .follows = worker }, 4, 0.1);
	ASSERT_TRUE(wait_until([&] { return worker->stack->is_full(); }, 30));
	EXPECT_FALSE(worker->can_break());
	ASSERT_TRUE(wait_until([&] { return worker->can_break(); }, 30));
	EXPECT_EQ(worker->pallet->count_kind("corn"), 4);
	EXPECT_EQ(int(FarmNow::staff_jobs()["corn#1_0"]), 4);

	field->collect_at({ 0, 0, -4 }, 10);
	EXPECT_TRUE(worker->quiet());
}

// As on every loaded farm: the tractor comes when they have been hired, but haven't reached the field yet.
TEST_F(Staff, FieldWorkersSpreadOverTheirPartBesideATractor) {
	CropField *field = put(memnew(CropField));
	field->setup("corn", Rect2(0, -12, 10, 10));
	std::vector<Worker *> hands;
	for (int i = 0; i < 8; i++)
		hands.push_back(hire_for(field));
	field->front = 5;
	float west = Math_INF, east = -Math_INF;
	for (const Worker *hand : hands) {
		ASSERT_TRUE(wait_until([&] { return hand->mind->state != WorkerBrain::TO_CROP; }, 10));
		west = std::min(west, hand->get_position().x);
		east = std::max(east, hand->get_position().x);
	}
	EXPECT_GT(east - west, 5);
}

} // namespace godot
