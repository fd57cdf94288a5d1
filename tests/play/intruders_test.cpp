// The thief, the wolves and the fox: each comes, is shown, and ends with help and without.

#include "game/management/raids_fixture.h"

#include "support/lanes.h"
#include "support/maths.h"

namespace godot {

namespace {

enum Intruder { THIEF, WOLVES, FOX };
enum Help { NOBODY, FARMER, GUARDS, DOG };

struct Case {
	const char *name;
	Intruder intruder;
	Help help;
	const char *alarm, *outcome; // on the screen
	int eggs_left; // of 12
	int levels_lost;
	int money_change; // from 5,000
};

void PrintTo(const Case &row, std::ostream *out) {
	*out << row.name;
}

// clang-format off
constexpr Case kCases[] = {
	{ "ThiefUnhindered",  THIEF,  NOBODY, "A THIEF! NO GUARD THERE", "A THIEF STOLE $180 AND 7 GOODS! BUILD THE SECURITY OFFICE", 5,  0, -180 },
	{ "ThiefAndFarmer",   THIEF,  FARMER, "A THIEF! NO GUARD THERE", "THIEF CHASED! +$45",                          12, 0, 45 },
	{ "ThiefAndGuards",   THIEF,  GUARDS, "",                        "YOUR GUARD CHASED A THIEF AWAY!",             12, 0, 0 },
	{ "WolvesUnhindered", WOLVES, NOBODY, "WOLVES ARE ATTACKING",    "WOLVES TOOK 1 ANIMAL",                        12, 1, 0 },
	{ "WolvesAndFarmer",  WOLVES, FARMER, "WOLVES ARE ATTACKING",    "THE FARM IS SAFE! WOLVES CHASED OFF",         12, 0, 0 },
	{ "WolvesAndGuards",  WOLVES, GUARDS, "WOLVES ARE ATTACKING",    "THE FARM IS SAFE! WOLVES CHASED OFF",         12, 0, 0 },
	{ "FoxUnhindered",    FOX,    NOBODY, "A FOX! CHASE IT!",        "THE FOX GOT AWAY!",                           4,  0, 0 },
	{ "FoxAndFarmer",     FOX,    FARMER, "A FOX! CHASE IT!",        "FOX CHASED! +$60",                            12, 0, 60 },
	{ "FoxAndDog",        FOX,    DOG,    "A FOX! CHASE IT!",        "YOUR DOG CHASED THE FOX AWAY!",               12, 0, 30 },
};
// clang-format on

struct Intruders : RaidsTest, testing::WithParamInterface<Case> {
	float &countdown() const {
		return GetParam().intruder == THIEF ? security()->t_next : GetParam().intruder == WOLVES ? wolves()->t_next : events()->fox_t;
	}
	Vector3 guided_to() const {
		return GetParam().intruder == THIEF ? security()->thief_pos() : GetParam().intruder == WOLVES ? wolves()->wolf_pos() : events()->fox_pos();
	}
	int coop_levels() const { return house("coop_a")->level + house("coop_b")->level; }

	// He comes when the harm has begun, and runs at whatever the guide points to.
	void farmer_steps_in(const PileCore *tray) {
		const auto prowls = [](const FarmWolves::Wolf &wolf) { return wolf.t > 1; };
		ASSERT_TRUE(wait_until([&] { return tray->count() == 9 || std::ranges::any_of(wolves()->wolves, prowls); }, 15));
		shot(GetParam().name);
		EXPECT_LT(ground_distance(world()->guide_target(), guided_to()), 0.01f);
		while (guided_to().is_finite()) {
			put_farmer(guided_to());
			wait(0.15);
		}
		put_farmer({ 2, 0, -2.5f });
	}
};

TEST_P(Intruders, ComeAreShownAndLeave) {
	const Case &row = GetParam();
	const int guards = row.help == GUARDS ? 2 : 0;
	quiet_farm({ { "coop_a", 3 }, { "coop_b", 3 }, { "land_dairy", 1 }, { "security", guards ? 1 : 0 }, { "guards", guards } },
			{ { "money", 5000 }, { "pets", row.help == DOG ? Array::make("dog") : Array() } });
	world()->levels["land_food"] = 1; // the office is on offer, and yet there is one post only: the thief has no choice
	const PileCore *tray = stock("coop_a", 12);
	stock("coop_b", 0);
	put_farmer({ -4.5f, 0, -2.5f });
	if (guards)
		wait(18); // from the office to their posts

	const int64_t money = world()->money;
	countdown() = 0.1f;
	ASSERT_TRUE(wait_until([&] { return marks_shown() > 0; }, 2));
	EXPECT_GT(countdown(), 100);
	EXPECT_EQ(guided_to().is_finite(), bool(*row.alarm));
	if (*row.alarm)
		expect_text(row.alarm, 6);
	else
		EXPECT_FALSE(sees("A THIEF!"));

	if (row.help == FARMER)
		farmer_steps_in(tray);
	expect_text(row.outcome, 35);
	wait(0.2);
	EXPECT_EQ(marks_shown(), 0);
	EXPECT_FALSE(guided_to().is_finite());
	EXPECT_EQ(tray->count() + stack()->count(), row.eggs_left); // the farmer picks some up as he passes
	EXPECT_EQ(coop_levels(), 6 - row.levels_lost);
	EXPECT_EQ(world()->level_of("coop_a") + world()->level_of("coop_b"), coop_levels());
	EXPECT_EQ(world()->money - money, row.money_change);

	const float next = countdown(); // runs only when the last one has gone
	EXPECT_TRUE(wait_until([&] { return countdown() < next; }, 12));
}

INSTANTIATE_TEST_SUITE_P(Table, Intruders, testing::ValuesIn(kCases), testing::PrintToStringParamName());

struct IntrudersWay : RaidsTest {
	void expect_outside(const Vector3 &at, const char *who) const {
		for (const Rect2 &building : world()->player->blockers)
			EXPECT_FALSE(building.has_point(from_above(at))) << who << " at " << text(at);
	}
};

TEST_F(IntrudersWay, AndThatOfTheGuardsLeadsRoundTheBuildings) {
	for (const int guards : { 0, 2 }) {
		quiet_farm({ { "coop_a", 3 }, { "coop_b", 3 }, { "coop_c", 3 }, { "land_dairy", 1 }, { "barn_a", 3 }, { "security", 1 }, { "guards", guards } });
		put_farmer({ 0, 0, 14 });
		wolves()->_attack();
		security()->_spawn_thief();
		events()->_spawn_fox();
		EXPECT_TRUE(wait_until([&] {
			for (const Label3D *mark : find_all<Label3D>(world()))
				if (mark->get_parent() == world() && mark->get_text() == "!")
					expect_outside(mark->get_position(), "an intruder");
			for (const Guard *guard : find_all<Guard>())
				expect_outside(guard->get_position(), "a guard");
			return HasFailure() || (!wolves()->raid_on() && marks_shown() == 0);
		}, 60));
		EXPECT_NE(log().find(guards ? "WOLVES over: lost 0" : "WOLVES over: lost 1"), std::string::npos);
	}
}

TEST_F(IntrudersWay, AcrossTheWholeFarmKeepsToTheLaneNearItsStart) {
	play({ "--maxfarm" });
	const Vector3 to(-30, 0, -36);
	for (const auto &[from_z, lane_z] : { std::pair(-31.0f, kShoreLaneZ), { -3.0f, FarmData::kRoadZ } }) {
		Vector3 at(490, 0, from_z);
		const Array way = way_round(at, to, world()->player->blockers);
		float along_lane = 0;
		for (int i = 0; i < way.size(); i++) {
			const Vector3 corner = way[i];
			for (; at != corner; at = at.move_toward(corner, 0.3f)) {
				expect_outside(at, "somebody");
				along_lane += at.z == lane_z && corner.z == lane_z ? 0.3f : 0;
			}
		}
		EXPECT_EQ(at, to);
		EXPECT_GT(along_lane, 400);
	}
}

} // namespace

} // namespace godot
