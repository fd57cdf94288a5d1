#include "core/text.h"
#include "support/error_trap.h"

#include <godot_cpp/classes/geometry2d.hpp>
#include <godot_cpp/classes/random_number_generator.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <gtest/gtest.h>

using namespace godot;

constexpr float kQuarter = float(Math_PI / 2);

#define EXPECT_NEAR_VECTOR(a, b) EXPECT_LT(Vector3(a).distance_to(b), 1e-4f) << to_std(String(Vector3(a))) << " is not " << to_std(String(Vector3(b)))

TEST(Maths, RoundsAndWraps) {
	EXPECT_EQ(Math::round(-2.5), -3);
	EXPECT_EQ(Math::round(2.5), 3);
	EXPECT_EQ(Math::snapped(-2.5, 1.0), -2);
	EXPECT_FLOAT_EQ(float(Math::snapped(0.37, 0.25)), 0.25f);
	EXPECT_EQ(Math::fmod(-5.0, 3.0), -2);
	EXPECT_EQ(Math::fposmod(-5.0, 3.0), 1);
	EXPECT_EQ(Math::posmod(-5, 3), 1);
	EXPECT_EQ(Math::wrapi(-1, 0, 4), 3);
	EXPECT_EQ(Math::_linear_to_db(0.0), -HUGE_VAL);
	EXPECT_TRUE(Math::is_equal_approx(1e6, 1e6 + 5));
	EXPECT_FALSE(Math::is_equal_approx(0.0, 2e-5));
}

TEST(Maths, TurnsTheShorterWay) {
	struct { double from, to, way; } cases[] = {
		{ 0, 1, 1 }, { 0.1, Math_TAU - 0.1, -0.2 }, { -3, 3, 6 - Math_TAU }, { 0, 3 * Math_TAU + 0.5, 0.5 }, { 5, 5, 0 },
	};
	for (const auto &c : cases) {
		EXPECT_NEAR(Math::_angle_difference(c.from, c.to), c.way, 1e-9);
		EXPECT_NEAR(Math::lerp_angle(c.from, c.to, 0.5), c.from + c.way / 2, 1e-9);
	}
}

TEST(Vectors, AZeroVectorHasNoDirection) {
	EXPECT_TRUE(Vector3().normalized() == Vector3());
	EXPECT_TRUE(Vector2().normalized() == Vector2());
	EXPECT_FALSE(Vector3(HUGE_VALF, 0, 0).is_finite());
	EXPECT_TRUE(Vector3(0, 0, 0).move_toward(Vector3(0, 0, 2), 5) == Vector3(0, 0, 2));
}

TEST(Boxes, HighEdgesAndNeighbours) {
	Rect2 field(0, 0, 10, 5);
	EXPECT_TRUE(field.has_point({ 0, 0 }));
	EXPECT_FALSE(field.has_point({ 10, 2 }));
	EXPECT_FALSE(field.intersects(Rect2(10, 0, 5, 5)));
	EXPECT_TRUE(field.intersects(Rect2(10, 0, 5, 5), true));
	EXPECT_TRUE(field.grow(1) == Rect2(-1, -1, 12, 7));

	AABB box({ 0, 0, 0 }, { 1, 2, 3 });
	EXPECT_TRUE(box.merge(AABB({ -1, 0, 0 }, { 1, 1, 1 })) == AABB({ -1, 0, 0 }, { 2, 2, 3 }));
	EXPECT_TRUE(box.expand({ 2, 3, 4 }) == AABB({ 0, 0, 0 }, { 2, 3, 4 }));
	Vector3 hit;
	EXPECT_TRUE(box.intersects_ray({ 0.5f, 1, -5 }, { 0, 0, 1 }, &hit));
	EXPECT_NEAR_VECTOR(hit, Vector3(0.5f, 1, 0));
	EXPECT_FALSE(box.intersects_segment({ 0.5f, 1, -5 }, { 0.5f, 1, -1 }));
}

TEST(Rotations, EulerAnglesTurnZFirstAndYLast) {
	Vector3 euler(0.3f, -1.2f, 2.0f);
	Basis b = Basis(Vector3(0, 1, 0), euler.y) * Basis(Vector3(1, 0, 0), euler.x) * Basis(Vector3(0, 0, 1), euler.z);
	EXPECT_TRUE(Basis::from_euler(euler).is_equal_approx(b));
	EXPECT_TRUE(Basis(Quaternion::from_euler(euler)).is_equal_approx(b));
	EXPECT_NEAR_VECTOR(Basis(Vector3(0, 1, 0), 0.1f).xform(Vector3(0, 0, 1)), Vector3(std::sin(0.1f), 0, std::cos(0.1f))); // a yaw turns +Z toward +X

	for (int order = EULER_ORDER_XYZ; order <= EULER_ORDER_ZYX; order++)
		for (Vector3 angles : { euler, Vector3(kQuarter, 0.4f, 0), Vector3(-kQuarter, 0.4f, 0.3f), Vector3(2, 0, 0), Vector3(0, 3, 0), Vector3() }) {
			Basis turned = Basis::from_euler(angles, EulerOrder(order));
			Basis again = Basis::from_euler(turned.get_euler(EulerOrder(order)), EulerOrder(order));
			EXPECT_LT((turned - again).get_scale_abs().length(), 2e-3f) << order << to_std(String(angles));
		}
	EXPECT_NEAR_VECTOR(Basis::from_euler(Vector3(2, 0, 0)).get_euler(), Vector3(2, 0, 0)); // a lone pitch isn't folded back
}

TEST(Rotations, RowsColumnsAndScale) {
	Basis b(Vector3(1, 2, 3), Vector3(4, 5, 6), Vector3(7, 8, 10));
	EXPECT_TRUE(b.get_column(0) == Vector3(1, 2, 3));
	EXPECT_TRUE(b[0] == Vector3(1, 4, 7));
	EXPECT_TRUE((b * b.inverse()).is_equal_approx(Basis()));
	Basis turned = Basis(Vector3(0, 1, 0), kQuarter);
	EXPECT_NEAR_VECTOR(turned.scaled({ 2, 1, 1 }).xform({ 0, 0, 1 }), Vector3(2, 0, 0)); // along the parent's axes
	EXPECT_NEAR_VECTOR(turned.scaled_local({ 2, 1, 1 }).xform({ 0, 0, 1 }), Vector3(1, 0, 0)); // along its own
	EXPECT_NEAR_VECTOR(turned.scaled_local({ 2, 3, 4 }).get_scale(), Vector3(2, 3, 4));
	EXPECT_NEAR_VECTOR(turned.scaled_local({ 2, 3, 4 }).get_euler_normalized(), Vector3(0, kQuarter, 0));
	EXPECT_NEAR_VECTOR(Transform3D(Basis(), { 1, 1, 1 }).scaled({ 2, 3, 4 }).origin, Vector3(2, 3, 4));
}

TEST(Rotations, LooksAlongMinusZ) {
	Vector3 way(3, -1, 2);
	EXPECT_NEAR_VECTOR(Basis::looking_at(way).xform({ 0, 0, -1 }), way.normalized());
	EXPECT_NEAR_VECTOR(Basis::looking_at(way, { 0, 1, 0 }, true).xform({ 0, 0, 1 }), way.normalized());
	EXPECT_TRUE(Basis::looking_at(way).is_rotation());
	Transform3D t = Transform3D(Basis(), { 1, 2, 3 }).looking_at({ 1, 2, 0 });
	EXPECT_TRUE(t.is_equal_approx(Transform3D(Basis(), { 1, 2, 3 })));

	ErrorTrap trap;
	EXPECT_TRUE(Basis::looking_at(Vector3()) == Basis());
	EXPECT_TRUE(Basis::looking_at({ 0, 5, 0 }).is_rotation());
	EXPECT_EQ(trap.take(), 2u);
}

TEST(Rotations, ShortestTurnNeverFails) {
	Vector3 ways[] = { { 0, 1, 0 }, { 0, -1, 0 }, { 1, 0, 0 }, { 1, 2, 3 }, { -1, -2, -3 }, { 0, 0, 0 }, { 0, 1, 1e-4f } };
	for (const Vector3 &from : ways)
		for (const Vector3 &to : ways) {
			Quaternion q(from, to);
			EXPECT_TRUE(q.is_normalized());
			if (from == Vector3() || to == Vector3())
				continue;
			EXPECT_NEAR_VECTOR(q.xform(from.normalized()), to.normalized());
		}
}

TEST(Rotations, InterpolatesTurnAndScaleApart) {
	Transform3D from(Basis(Vector3(0, 1, 0), 0), Vector3());
	Transform3D to(Basis(Vector3(0, 1, 0), 2.0f).scaled_local({ 3, 3, 3 }), { 2, 4, 6 });
	Transform3D half = from.interpolate_with(to, 0.5f);
	EXPECT_NEAR_VECTOR(half.origin, Vector3(1, 2, 3));
	EXPECT_NEAR_VECTOR(half.basis.get_scale(), Vector3(2, 2, 2));
	EXPECT_NEAR_VECTOR(half.basis.get_euler_normalized(), Vector3(0, 1, 0));
	EXPECT_TRUE((to * to.affine_inverse()).is_equal_approx(Transform3D()));
	AABB box = to.xform(AABB({ -1, -1, -1 }, { 2, 2, 2 }));
	for (int i = 0; i < 8; i++)
		EXPECT_TRUE(box.grow(1e-4f).has_point(to.xform(AABB({ -1, -1, -1 }, { 2, 2, 2 }).get_endpoint(i))));
	EXPECT_NEAR(box.size.y, 6, 1e-4);

	// a mirrored and lengthened one keeps its planes in place
	Transform3D stretched(Basis::from_scale({ 2, 1, -1 }), { 1, 0, 0 });
	Plane plane = stretched.xform(Plane(Vector3(1, 1, 0).normalized(), Vector3(1, 0, 0)));
	EXPECT_NEAR(plane.distance_to(stretched.xform(Vector3(0, 1, 7))), 0, 1e-5);
}

TEST(Colours, ReadAndWriteCodes) {
	EXPECT_EQ(Color::html("6d4c41").to_rgba32(), 0x6d4c41ffu);
	EXPECT_TRUE(Color::html("#6d4c41") == Color("6d4c41"));
	EXPECT_EQ(Color::html("6d4c4180").to_rgba32(), 0x6d4c4180u);
	EXPECT_EQ(Color::html("f80").to_rgba32(), 0xff8800ffu);
	EXPECT_EQ(to_std(Color(1, 0.5f, 0, 0).to_html()), "ff800000");
	EXPECT_EQ(to_std(Color(1, 0.5f, 0, 0).to_html(false)), "ff8000");
	EXPECT_EQ(Color("white", 0.5f).to_rgba32(), 0xffffff80u);
	ErrorTrap trap;
	for (const char *bad : { "", "12345", "gggggg", "nothing" })
		EXPECT_TRUE(Color(bad) == Color());
	EXPECT_EQ(trap.take(), 4u);
}

TEST(Colours, HueRunsRound) {
	struct { float h; uint32_t rgba; } cases[] = {
		{ 0, 0xff0000ff }, { 1 / 6.0f, 0xffff00ff }, { 1 / 3.0f, 0x00ff00ff }, { 0.5f, 0x00ffffff }, { 2 / 3.0f, 0x0000ffff }, { 1, 0xff0000ff }, { -1 / 3.0f, 0x0000ffff },
	};
	for (const auto &c : cases)
		EXPECT_EQ(Color::from_hsv(c.h, 1, 1).to_rgba32(), c.rgba) << c.h;
	Color brown("6d4c41");
	EXPECT_TRUE(Color::from_hsv(brown.get_h(), brown.get_s(), brown.get_v()).is_equal_approx(brown));
	EXPECT_EQ((brown * 0.5f).a, 0.5f);
	EXPECT_EQ(brown.darkened(0.5f).a, 1);
}

TEST(Random, GeneratorGivesThePublishedNumbers) {
	Pcg32 pcg;
	pcg.seed(42, 54);
	for (uint32_t wanted : { 0xa15c02b7u, 0x7b47f409u, 0xba1d3330u, 0x83d2f293u, 0xbfa4784bu, 0xcbed606eu })
		EXPECT_EQ(pcg.next(), wanted);
}

TEST(Random, ASeedFixesEverythingThatFollows) {
	Ref<RandomNumberGenerator> a, b;
	a.instantiate();
	b.instantiate();
	for (int64_t seed : { 0l, 7l, -7l, -10l }) {
		a->set_seed(uint64_t(seed));
		b->randi();
		b->set_seed(uint64_t(seed));
		for (int i = 0; i < 100; i++) {
			EXPECT_EQ(a->randf(), b->randf());
			float spread = a->randf_range(-2, 3);
			EXPECT_EQ(spread, b->randf_range(-2, 3));
			EXPECT_TRUE(spread >= -2 && spread <= 3);
			int32_t die = a->randi_range(1, 6);
			EXPECT_EQ(die, b->randi_range(1, 6));
			EXPECT_TRUE(die >= 1 && die <= 6);
		}
	}
}

TEST(Random, GlobalNumbersStayInTheirRanges) {
	UtilityFunctions::seed(1);
	int64_t first = UtilityFunctions::randi();
	int counts[5] = {};
	double sum = 0;
	for (int i = 0; i < 10000; i++) {
		counts[UtilityFunctions::randi_range(2, -2) + 2]++;
		double part = UtilityFunctions::randf();
		ASSERT_TRUE(part >= 0 && part <= 1);
		sum += part;
	}
	for (int count : counts)
		EXPECT_NEAR(count, 2000, 250);
	EXPECT_NEAR(sum / 10000, 0.5, 0.02);
	int64_t wide = UtilityFunctions::randi_range(INT64_MIN, INT64_MAX);
	EXPECT_NE(wide, UtilityFunctions::randi_range(INT64_MIN, INT64_MAX));
	UtilityFunctions::seed(1);
	EXPECT_EQ(UtilityFunctions::randi(), first);
}

// ---- triangulation ----

static double covered(const PackedVector2Array &outline, const PackedInt32Array &triangles) {
	double area = 0;
	for (int64_t i = 0; i < triangles.size(); i += 3) {
		Vector2 a = outline[triangles[i]], b = outline[triangles[i + 1]], c = outline[triangles[i + 2]];
		area += std::fabs((b - a).cross(c - a)) / 2;
	}
	return area;
}

static PackedVector2Array saw_outline() {
	PackedVector2Array points = { { 0.18f, 0.07f }, { -0.3f, 0.035f } };
	for (int k = 0; k <= 8; k++) {
		float x = -0.3f + 0.06f * float(k), y = -0.035f - 0.035f * (x + 0.3f) / 0.48f;
		points.append({ x, y });
		points.append({ x + 0.03f, y - 0.03f });
	}
	points.append({ 0.18f, -0.07f });
	return points;
}

TEST(Triangulation, CoversOutlinesOfBothWindings) {
	struct { PackedVector2Array outline; double area; } cases[] = {
		{ { { 0, 0 }, { 1, 0 }, { 1, 1 }, { 0, 1 } }, 1 },
		{ { { 0, 0 }, { 4, 0 }, { 4, 4 }, { 2, 1 }, { 0, 4 } }, 10 }, // not convex
		{ { { 0, 0 }, { 1, 0 }, { 2, 0 }, { 2, 1 }, { 0, 1 } }, 2 }, // a point on an edge
		{ saw_outline(), -1 }, // touches itself
	};
	for (auto &c : cases)
		for (int winding = 0; winding < 2; winding++) {
			PackedInt32Array triangles = Geometry2D::get_singleton()->triangulate_polygon(c.outline);
			EXPECT_EQ(triangles.size(), (c.outline.size() - 2) * 3);
			if (c.area > 0) {
				EXPECT_NEAR(covered(c.outline, triangles), c.area, 1e-5);
			}
			c.outline.reverse();
		}
	EXPECT_TRUE(Geometry2D::get_singleton()->triangulate_polygon({ { 0, 0 }, { 1, 0 } }).is_empty());
	EXPECT_TRUE(Geometry2D::get_singleton()->triangulate_polygon({ { 0, 0 }, { 1, 1 }, { 1, 0 }, { 0, 1 } }).is_empty()); // crosses itself
}

// ---- the binary form ----

TEST(BinaryForm, GivesBackWhatWentIn) {
	Dictionary entries;
	entries["wheat"] = 3;
	entries[Vector2i(1, 2)] = Array::make(1.5, 0.1, String(U"قمح"), Variant());
	Variant values[] = {
		Variant(), true, 5, int64_t(1) << 40, -1, 0.1, 0.5, "abcde", "", StringName("name"), NodePath("/a/b:c"),
		Vector2(1, 2), Vector3(1, 2, 3), Vector3i(1, 2, 3), Rect2(1, 2, 3, 4), Color(1, 0, 0.5f, 0.2f), Quaternion(0, 1, 0, 0),
		Transform3D(Basis(Vector3(0, 1, 0), 1), { 1, 2, 3 }), AABB({ 1, 2, 3 }, { 4, 5, 6 }), entries, Array::make(entries, 1),
		PackedByteArray({ 1, 2, 3 }), PackedInt32Array({ 1, -2 }), PackedFloat32Array({ 1.5f }), PackedStringArray({ "a", "", "bcdef" }),
		PackedVector3Array({ { 1, 2, 3 }, { 4, 5, 6 } }), PackedColorArray({ Color(1, 1, 1) }),
	};
	for (const Variant &value : values) {
		PackedByteArray bytes = UtilityFunctions::var_to_bytes(value);
		EXPECT_EQ(bytes.size() % 4, 0);
		Variant back = UtilityFunctions::bytes_to_var(bytes);
		EXPECT_EQ(back.get_type(), value.get_type());
		EXPECT_TRUE(back == value) << to_std(UtilityFunctions::str(value));
	}
	EXPECT_EQ(to_std(UtilityFunctions::var_to_bytes(Array::make(1, "ab")).hex_encode()), "1c0000000200000002000000010000000400000002000000" "61620000");
}

TEST(BinaryForm, BadBytesGiveNilAndAnError) {
	Dictionary entries;
	entries["k"] = PackedStringArray({ "long enough", "to be cut" });
	entries[1] = Array::make(Vector3(), PackedInt32Array({ 1, 2, 3 }), NodePath("a/b:c"));
	PackedByteArray whole = UtilityFunctions::var_to_bytes(entries);
	ErrorTrap trap;
	for (int64_t length = 0; length < whole.size(); length++) {
		EXPECT_EQ(UtilityFunctions::bytes_to_var(whole.slice(0, length)).get_type(), Variant::NIL);
		EXPECT_EQ(trap.take(), 1u);
	}
	for (int64_t at = 0; at < whole.size(); at++) { // whatever it reads, it stays within bounds
		PackedByteArray changed = whole;
		changed[at] = 0xFF;
		UtilityFunctions::bytes_to_var(changed);
	}
	Array deep;
	for (int i = 0; i < 2000; i++)
		deep = Array::make(deep);
	trap.take();
	EXPECT_TRUE(UtilityFunctions::var_to_bytes(deep).is_empty());
	EXPECT_GE(trap.take(), 1u);
}
