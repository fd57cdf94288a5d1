#pragma once

#include <godot_cpp/core/math.hpp>
#include <godot_cpp/variant/variant.hpp>

namespace godot {

class UtilityFunctions {
	template <class... A>
	static String joined(const char *between, const A &...values) {
		Variant list[sizeof...(A) + 1] = { Variant(values)... };
		return join_texts(list, sizeof...(A), between);
	}
	static String join_texts(const Variant *values, size_t count, const char *between);
	static void print_text(const String &text);
	static void print_error_text(const String &text);
	static void push_error_text(const String &text, bool is_warning);

public:
	// the texts of all values, with nothing between
	template <class... A>
	static String str(const A &...values) { return joined("", values...); }
	template <class... A>
	static void print(const A &...values) { print_text(joined("", values...)); }
	template <class... A>
	static void prints(const A &...values) { print_text(joined(" ", values...)); }
	template <class... A>
	static void printt(const A &...values) { print_text(joined("\t", values...)); }
	template <class... A>
	static void printerr(const A &...values) { print_error_text(joined("", values...)); }
	template <class... A>
	static void push_error(const A &...values) { push_error_text(joined("", values...), false); }
	template <class... A>
	static void push_warning(const A &...values) { push_error_text(joined("", values...), true); }

	// The global generator: seeded anew in each run.
	static void randomize();
	static void seed(int64_t base);
	static int64_t randi(); // 0 to 4294967295
	static double randf(); // may return 1
	static int64_t randi_range(int64_t from, int64_t to); // both ends in
	static double randf_range(double from, double to);
	static double randfn(double mean, double deviation);

	static double sin(double x) { return Math::sin(x); }
	static double cos(double x) { return Math::cos(x); }
	static double tan(double x) { return Math::tan(x); }
	static double asin(double x) { return Math::asin(x); }
	static double acos(double x) { return Math::acos(x); }
	static double atan(double x) { return Math::atan(x); }
	static double atan2(double y, double x) { return Math::atan2(y, x); }
	static double sqrt(double x) { return Math::sqrt(x); }
	static double pow(double base, double exponent) { return Math::pow(base, exponent); }
	static double exp(double x) { return Math::exp(x); }
	static double log(double x) { return Math::log(x); }
	static double fmod(double x, double y) { return Math::fmod(x, y); }
	static double fposmod(double x, double y) { return Math::fposmod(x, y); }
	static int64_t posmod(int64_t x, int64_t y) { return Math::posmod(x, y); }
	static double floorf(double x) { return std::floor(x); }
	static int64_t floori(double x) { return int64_t(std::floor(x)); }
	static double ceilf(double x) { return std::ceil(x); }
	static int64_t ceili(double x) { return int64_t(std::ceil(x)); }
	static double roundf(double x) { return std::round(x); }
	static int64_t roundi(double x) { return int64_t(std::round(x)); }
	static double absf(double x) { return std::fabs(x); }
	static int64_t absi(int64_t x) { return ABS(x); }
	static double signf(double x) { return SIGN(x); }
	static int64_t signi(int64_t x) { return SIGN(x); }
	static double snappedf(double x, double step) { return Math::snapped(x, step); }
	static int64_t snappedi(double x, int64_t step) { return int64_t(Math::snapped(x, double(step))); }
	static double ease(double x, double curve) { return Math::_ease(x, curve); }
	static double lerpf(double from, double to, double weight) { return Math::lerp(from, to, weight); }
	static double lerp_angle(double from, double to, double weight) { return Math::lerp_angle(from, to, weight); }
	static double inverse_lerp(double from, double to, double weight) { return Math::inverse_lerp(from, to, weight); }
	static double remap(double value, double from_a, double from_b, double to_a, double to_b) { return Math::remap(value, from_a, from_b, to_a, to_b); }
	static double smoothstep(double from, double to, double x) { return Math::smoothstep(from, to, x); }
	static double move_toward(double from, double to, double step) { return Math::move_toward(from, to, step); }
	static double rotate_toward(double from, double to, double step) { return Math::_rotate_toward(from, to, step); }
	static double angle_difference(double from, double to) { return Math::_angle_difference(from, to); }
	static double deg_to_rad(double x) { return Math::deg_to_rad(x); }
	static double rad_to_deg(double x) { return Math::rad_to_deg(x); }
	static double linear_to_db(double linear) { return Math::_linear_to_db(linear); }
	static double db_to_linear(double db) { return Math::_db_to_linear(db); }
	static int64_t wrapi(int64_t value, int64_t low, int64_t high) { return Math::wrapi(value, low, high); }
	static double wrapf(double value, double low, double high) { return Math::wrapf(value, low, high); }
	static double pingpong(double value, double length) { return Math::pingpong(value, length); }
	static int64_t mini(int64_t a, int64_t b) { return std::min(a, b); }
	static int64_t maxi(int64_t a, int64_t b) { return std::max(a, b); }
	static double minf(double a, double b) { return std::min(a, b); }
	static double maxf(double a, double b) { return std::max(a, b); }
	static int64_t clampi(int64_t value, int64_t low, int64_t high) { return CLAMP(value, low, high); }
	static double clampf(double value, double low, double high) { return CLAMP(value, low, high); }
	static bool is_nan(double x) { return std::isnan(x); }
	static bool is_inf(double x) { return std::isinf(x); }
	static bool is_finite(double x) { return std::isfinite(x); }
	static bool is_equal_approx(double a, double b) { return Math::is_equal_approx(a, b); }
	static bool is_zero_approx(double x) { return Math::is_zero_approx(x); }

	static Variant clamp(const Variant &value, const Variant &low, const Variant &high) {
		return value._goes_before(low) ? low : high._goes_before(value) ? high : value;
	}

	static int64_t hash(const Variant &value) { return value.hash(); }
	static bool is_same(const Variant &a, const Variant &b);
	static int64_t type_of(const Variant &value) { return value.get_type(); }

	// the engine's binary form, without objects
	static PackedByteArray var_to_bytes(const Variant &value);
	static Variant bytes_to_var(const PackedByteArray &bytes);

	static Object *instance_from_id(int64_t id); // null as soon as the object is freed
	static bool is_instance_id_valid(int64_t id);
	RUNTIME_ONLY static bool is_instance_valid(const Variant &instance);
};

} // namespace godot
