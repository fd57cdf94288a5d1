#pragma once

// What the tests of the simulation cores share: a small farm of bare boxes and made-up game classes.

#include "support/fixture.h"
#include "support/made_up_farm.h"

#include <cmath>

namespace godot {

class CoresTest : public KestovaTest {
public:
	ItemBatchCore *batch = nullptr;

	void SetUp() override {
		KestovaTest::SetUp();
		register_made_up_classes();
		see_everything();
		batch = add(memnew(ItemBatchCore));
	}
	void TearDown() override {
		see_everything();
		KestovaTest::TearDown();
	}

	TestGood *good(const String &kind, const Vector3 &at = Vector3()) {
		TestGood *good = maker.make(kind);
		add(good);
		good->place(at);
		return good;
	}
	void goods(PileCore *pile, const String &kind, int n) {
		for (int i = 0; i < n; i++)
			pile->add(good(kind), 0.1f);
	}

	template <class T>
	T *add_at(T *node, const Vector3 &at) {
		node->set_position(at);
		return add(node);
	}

private:
	GoodMaker maker;
};

// With a farm to put stations on. Its clock is the frame's.
class FarmTest : public CoresTest {
public:
	TestFarm *farm = nullptr;

	void SetUp() override {
		CoresTest::SetUp();
		farm = add(memnew(TestFarm));
	}
	void fill(PileCore *pile, const String &kind, int n) {
		for (int i = 0; i < n; i++)
			pile->add(farm->make(kind, pile->get_global_position()), 0.1f);
	}
	static Dictionary needs(const String &kind, int n) {
		Dictionary needs;
		needs[kind] = n;
		return needs;
	}
	static void dry(Node *station, double level) {
		Dictionary tank;
		tank["level"] = level;
		station->set_meta("water", tank);
	}
};

inline ::testing::AssertionResult is_near(const Vector3 &got, const Vector3 &want, float by = 0.001f) {
	if (got.distance_to(want) <= by)
		return ::testing::AssertionSuccess();
	return ::testing::AssertionFailure() << "(" << got.x << ", " << got.y << ", " << got.z << ") is not (" << want.x << ", " << want.y << ", " << want.z << ")";
}

} // namespace godot
