#include "support/fixture.h"
#include "support/lanes.h"
#include "support/records.h"
#include "support/switches.h"
#include "support/timer.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/time.hpp>

#include <cmath>

using namespace godot;

namespace {

struct Helpers : KestovaTest {};

} // namespace

TEST_F(Helpers, ReadersAnswerTheirDefaultForWhatIsNoSuchValue) {
	for (const Variant &odd : { Variant(), Variant("3"), Variant(double(NAN)), Variant(double(INFINITY)), Variant(Array::make(1)), Variant(root) }) {
		const Dictionary record = dictionary_of({ { "k", odd } });
		EXPECT_EQ(read_int(record, "k", 7), 7) << text(odd);
		EXPECT_EQ(read_number(record, "k", 0.5), 0.5) << text(odd);
		EXPECT_TRUE(read_flag(record, "k", true)) << text(odd);
		EXPECT_EQ(read_vector3(record, "k", Vector3(1, 2, 3)), Vector3(1, 2, 3)) << text(odd);
		EXPECT_TRUE(read_dictionary(record, "k").is_empty()) << text(odd);
	}
	EXPECT_EQ(text(as_text(3, "none")), "none");
	EXPECT_EQ(as_vector2(Array::make(1, 1e300)), Vector2()) << "too large for a vector";
	EXPECT_EQ(as_vector2(Array::make(1, "2")), Vector2());
	EXPECT_EQ(as_vector2(Array::make(1, 2.5)), Vector2(1, 2.5f));
}

TEST_F(Helpers, ReadersKeepNumbersAndTextsWithinTheirLimits) {
	EXPECT_EQ(as_int(9.9, 0, 1, 5), 5);
	EXPECT_EQ(as_int(-1e300), INT32_MIN);
	EXPECT_EQ(as_int64(1e300), INT64_MAX);
	EXPECT_EQ(as_int64(9223372036854775808.0), INT64_MAX);
	EXPECT_EQ(as_int64(int64_t(9007199254740993)), 9007199254740993) << "more digits than a float has";
	EXPECT_EQ(text(as_text("haystack", "", 3)), "hay");
}

TEST_F(Helpers, SwitchesGiveTheirFirstOrLastValue) {
	const Switches given(PackedStringArray{ "--save=a", "--player", "--save=b=c", "--lang=" });
	EXPECT_EQ(text(*given.first("--save=")), "a");
	EXPECT_EQ(text(*given.last("--save=")), "b=c");
	EXPECT_EQ(given.last("--lang="), String());
	EXPECT_FALSE(given.last("--money="));
	EXPECT_FALSE(given.has("--play"));
	EXPECT_TRUE(given.has("--save="));
}

TEST_F(Helpers, TheWayToTheRoadLeadsRoundAYardNotBetweenItsHouseAndFence) {
	const std::vector<Rect2> yard = { Rect2(-1.3f, -11.3f, 2.6f, 2), Rect2(-2.5f, -11.3f, 0.2f, 4.8f), Rect2(2.3f, -11.3f, 0.2f, 4.8f) };
	for (float x : { -1.8f, 0.0f, 1.8f, 2.8f })
		EXPECT_GT(std::abs(corner_behind({ x, 0, -14 }, 1.2f, 10, yard).x), 3.1f) << x;
	EXPECT_EQ(corner_behind({ 4, 0, -14 }, 1.2f, 10, yard), Vector3(4, 0, -14));
}

TEST_F(Helpers, ALoopOverWeakNodesMayFreeAndAddSome) {
	WeakList<Node> list;
	Node *first = add(memnew(Node)), *second = add(memnew(Node)), *third = add(memnew(Node));
	const Variant remembered = second;
	for (const Node *node : { first, second, third })
		list.add(node);
	int seen = 0;
	for ([[maybe_unused]] Node *node : list) {
		seen++;
		if (seen > 1)
			continue;
		memdelete(second);
		memdelete(first);
		for (int i = 0; i < 8; i++)
			list.add(add(memnew(Node)));
	}
	EXPECT_EQ(seen, 10);
	EXPECT_EQ(list.count(), 9);
	EXPECT_EQ(list.first(), third);
	EXPECT_FALSE(WeakNode<Node>(remembered));
}

TEST_F(Helpers, ATimerOutlivesItsNodeInSilence) {
	int fired = 0;
	Node *stays = add(memnew(Node)), *goes = add(memnew(Node));
	after(stays, 1, [&] { fired += 1; });
	after(stays, 1, [&] { fired += 10; }, Waits::UNPAUSED);
	after(goes, 1, [&] { fired += 100; });
	memdelete(goes);
	tree->set_pause(true);
	step(1.1);
	EXPECT_EQ(fired, 1);
	tree->set_pause(false);
	step(1.1);
	EXPECT_EQ(fired, 11);
}

TEST_F(Helpers, ASetSystemClockFollowsTheFrames) {
	Time::get_singleton()->_set_unix_time(86399);
	step(2);
	EXPECT_EQ(text(Time::get_singleton()->get_date_string_from_system(true)), "1970-01-02");
}
