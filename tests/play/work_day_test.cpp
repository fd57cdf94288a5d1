// A grown farm left to itself, and watched.

#include "game/world/rebuild_fixture.h"

#include "game/management/farm_schedule.h"
#include "game/management/water_worker.h"
#include "game/people/harvester.h"
#include "game/people/hauler.h"
#include "game/people/worker.h"
#include "game/sky/farm_sky.h"
#include "game/stations/ahwa.h"
#include "game/stations/canteen.h"
#include "game/stations/worker_homes.h"

#include <map>
#include <set>

namespace godot {

namespace {

struct WorkDay : RebuildTest {
	// What one worker was seen to do
	struct Diary {
		std::set<std::pair<int, DayPlan::Break>> taken, excused; // by day
		Vector3 at;
		float away_s = 0, stuck_s = 0;
	};

	void grow_a_farm() {
		play();
		Dictionary levels = dictionary_of({ { "ahwa", 4 }, { "qahwagi", 2 } });
		const Array catalog = FarmData::catalog(), regions = Array::make("eggs", "dairy", "mill");
		for (int i = 0; i < catalog.size(); i++)
			if (regions.has(read_text(catalog[i], "region")))
				levels[read_text(catalog[i], "id")] = MIN(3, read_array(catalog[i], "costs").size());
		levels["water_workers"] = 6;
		load(dictionary_of({ { "levels", levels }, { "lots", 2 } }));
		for (Walker *walker : find_all<Walker>())
			if (!walker->staff_id.is_empty())
				staff.push_back(walker);
	}
	FarmSchedule *schedule() const { return world()->schedule; }

	void watch(Walker *w, float dt) {
		const DayPlan &plan = *schedule()->plan_of(w);
		Diary &diary = diaries[w];
		const std::string who = text(w->staff_id);
		if (plan.is_guest())
			diary.taken.insert({ schedule()->day, plan.tag });
		for (const DayPlan::Break tag : kBreaks) // needed, owed for want of cover or a seat, or held up by another break
			if (plan.times[tag].holds(world()->sky->t) && (w->urgent() || plan.owed == tag || (plan.is_away() && plan.tag != tag)))
				diary.excused.insert({ schedule()->day, tag });

		diary.away_s = plan.is_away() && plan.stay_s == 0 ? diary.away_s + dt : 0;
		diary.stuck_s = !w->arrived() && w->get_position() == diary.at ? diary.stuck_s + dt : 0;
		diary.at = w->get_position();
		ASSERT_LT(diary.away_s, 60) << who;
		ASSERT_LT(diary.stuck_s, 5) << who;
		ASSERT_EQ(w->covering, plan.covers && schedule()->plan_of(plan.covers.get())->is_away()) << who;
		if (!plan.is_away()) {
			ASSERT_TRUE(w->is_visible() && w->stack->is_visible()) << who;
			ASSERT_GT(w->parts[Walker::BODY]->get_position().y, -0.2f) << who << " still sits";
		} else if (const Hauler *hauler = Object::cast_to<Hauler>(w)) {
			ASSERT_EQ(claims_of(hauler), 0) << who;
		}
	}

	int claims_of(const Hauler *hauler) const {
		int claims = 0;
		for (int i = 0; i < world()->zones.size(); i++)
			for (int k = 0; k < hauler->kinds.size(); k++) {
				Zone *zone = live_in<Zone>(world()->zones[i]);
				claims += zone->claimed(hauler->kinds[k], nullptr) - zone->claimed(hauler->kinds[k], hauler->mind.ptr());
			}
		return claims;
	}

	void check_seats_and_water() const {
		const auto check = [this](const WeakNode<Walker> &holder, DayPlan::Place place, size_t seat) {
			const DayPlan *plan = holder ? schedule()->plan_of(holder.get()) : nullptr;
			EXPECT_TRUE(!plan || (plan->is_guest() && plan->place == place && plan->seat == int(seat)));
		};
		for (size_t i = 0; i < schedule()->canteen->seats.size(); i++)
			check(schedule()->canteen->seats[i].w, DayPlan::Place::CANTEEN, i);
		for (size_t i = 0; i < schedule()->ahwa->seats.size(); i++)
			check(schedule()->ahwa->seats[i].guest, DayPlan::Place::AHWA, i);

		for (const FarmWater::Tank &tank : world()->water->tanks) {
			int on_the_way = 0;
			for (const WaterWorker *worker : world()->water->workers)
				on_the_way += worker->target == tank && !schedule()->plan_of(worker)->is_away() ? worker->reserved : 0;
			EXPECT_EQ(tank->reserved, on_the_way) << text(tank->title);
		}
	}

	std::map<std::string, int> jobs_by_team() const {
		std::map<std::string, int> jobs;
		for (const Walker *w : staff)
			jobs[text(FarmSchedule::job_of(w->staff_id))] += read_int(World::staff_jobs(), w->staff_id);
		return jobs;
	}

	static constexpr DayPlan::Break kBreaks[] = { DayPlan::LUNCH, DayPlan::SLEEP, DayPlan::MORNING_COFFEE, DayPlan::AFTERNOON_COFFEE };
	std::vector<Walker *> staff;
	std::map<const Walker *, Diary> diaries;
};

TEST_F(WorkDay, TheTractorRunsOverNoFieldHand) {
	grow_a_farm();
	frame_s = 0.05;
	const Harvester *tractor = find<Harvester>();
	const std::vector<Worker *> hands = find_all<Worker>();
	put_farmer({ 18, 0, 1.2f });
	for (double s = 0; s < FarmSky::kDay_s; s += frame_s) {
		wait(frame_s);
		const Transform3D cab = tractor->model->get_global_transform().affine_inverse();
		for (const Worker *w : hands) {
			const Vector3 seen = cab.xform(w->get_global_position());
			ASSERT_FALSE(w->is_visible() && std::abs(seen.x) < 1.3f && seen.z > -1.85f && seen.z < 1.2f) << text(w->staff_id) << " after " << s << " s";
		}
	}
}

TEST_F(WorkDay, ForThreeDaysTheStaffEatRestAndComeBackToTheirJobs) {
	grow_a_farm();
	frame_s = 0.2;
	world()->sky->t = 0;
	wait(2);
	// Breaks are seen from the job, from the houses, and not at all.
	const Vector3 lookouts[] = { { 5, 0, -23 }, { -20, 0, 0 }, { 0, 0, 15 } };
	const struct {
		const char *name;
		int second;
	} pictures[] = { { "lunch", 170 }, { "homes_at_night", 390 } };

	std::map<std::string, int> jobs_before;
	for (int day = 0; day < 3; day++) {
		put_farmer(lookouts[day]);
		jobs_before = jobs_by_team();
		while (schedule()->day == day) {
			const float t_before = world()->sky->t;
			wait(1);
			for (Walker *w : staff)
				watch(w, 1);
			check_seats_and_water();
			ASSERT_FALSE(HasFailure()) << "day " << day << " at " << world()->sky->t;
			for (const auto &picture : pictures)
				if (day == 0 && ClockSpan{ t_before, world()->sky->t }.holds(picture.second))
					shot(picture.name);
		}
	}

	for (const auto &[team, jobs] : jobs_by_team())
		EXPECT_GT(jobs, jobs_before[team]) << team << " did nothing on the last day";
	for (const DayPlan::Break tag : kBreaks) {
		size_t due = 0, taken = 0;
		for (const Walker *w : staff) {
			const bool on_duty = tag == DayPlan::SLEEP && schedule()->plan_of(w)->night;
			for (int day = 0; day < 3; day++) {
				const bool took = diaries[w].taken.contains({ day, tag });
				EXPECT_TRUE(on_duty ? !took : took || diaries[w].excused.contains({ day, tag })) << text(w->staff_id) << ", day " << day << ", break " << tag;
				due += !on_duty;
				taken += took;
			}
		}
		EXPECT_GT(taken, due / 2) << "break " << tag;
	}
}

} // namespace

} // namespace godot
