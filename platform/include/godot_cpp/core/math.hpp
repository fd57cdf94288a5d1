#pragma once

#include <godot_cpp/core/math_defs.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

// Names with an underscore are the runtime's own: the official bindings offer them through UtilityFunctions alone.
namespace godot {
namespace Math {

inline double sin(double x) { return std::sin(x); }
inline float sin(float x) { return std::sin(x); }
inline double cos(double x) { return std::cos(x); }
inline float cos(float x) { return std::cos(x); }
inline double tan(double x) { return std::tan(x); }
inline float tan(float x) { return std::tan(x); }
inline double sinh(double x) { return std::sinh(x); }
inline float sinh(float x) { return std::sinh(x); }
inline double cosh(double x) { return std::cosh(x); }
inline float cosh(float x) { return std::cosh(x); }
inline double tanh(double x) { return std::tanh(x); }
inline float tanh(float x) { return std::tanh(x); }
// Arguments outside -1 to 1 count as the nearer end: rounding never makes a NaN.
inline double asin(double x) { return std::asin(std::clamp(x, -1.0, 1.0)); }
inline float asin(float x) { return std::asin(std::clamp(x, -1.0f, 1.0f)); }
inline double acos(double x) { return std::acos(std::clamp(x, -1.0, 1.0)); }
inline float acos(float x) { return std::acos(std::clamp(x, -1.0f, 1.0f)); }
inline double atan(double x) { return std::atan(x); }
inline float atan(float x) { return std::atan(x); }
inline double atan2(double y, double x) { return std::atan2(y, x); }
inline float atan2(float y, float x) { return std::atan2(y, x); }
inline double sqrt(double x) { return std::sqrt(x); }
inline float sqrt(float x) { return std::sqrt(x); }
inline double pow(double x, double y) { return std::pow(x, y); }
inline float pow(float x, float y) { return std::pow(x, y); }
inline double exp(double x) { return std::exp(x); }
inline float exp(float x) { return std::exp(x); }
inline double log(double x) { return std::log(x); }
inline float log(float x) { return std::log(x); }
inline double fmod(double x, double y) { return std::fmod(x, y); }
inline float fmod(float x, float y) { return std::fmod(x, y); }

inline double floor(double x) { return std::floor(x); }
inline float floor(float x) { return std::floor(x); }
inline double ceil(double x) { return std::ceil(x); }
inline float ceil(float x) { return std::ceil(x); }
// halves away from zero
inline double round(double x) { return std::round(x); }
inline float round(float x) { return std::round(x); }
inline double fract(double x) { return x - std::floor(x); }
inline float fract(float x) { return x - std::floor(x); }

inline bool is_nan(double x) { return std::isnan(x); }
inline bool is_nan(float x) { return std::isnan(x); }
inline bool is_inf(double x) { return std::isinf(x); }
inline bool is_inf(float x) { return std::isinf(x); }
inline bool is_finite(double x) { return std::isfinite(x); }
inline bool is_finite(float x) { return std::isfinite(x); }

inline double abs(double x) { return std::fabs(x); }
inline float abs(float x) { return std::fabs(x); }
inline int abs(int x) { return x < 0 ? -x : x; }
inline int64_t abs(int64_t x) { return x < 0 ? -x : x; }
inline double absd(double x) { return std::fabs(x); }
inline float absf(float x) { return std::fabs(x); }
inline double sign(double x) { return SIGN(x); }
inline float sign(float x) { return SIGN(x); }

inline double fposmod(double x, double y) {
	double rest = std::fmod(x, y);
	return rest != 0 && (rest < 0) != (y < 0) ? rest + y : rest + 0.0;
}
inline float fposmod(float x, float y) {
	float rest = std::fmod(x, y);
	return rest != 0 && (rest < 0) != (y < 0) ? rest + y : rest + 0.0f;
}
inline int64_t posmod(int64_t x, int64_t y) {
	if (y == 0)
		return 0;
	int64_t rest = y == -1 ? 0 : x % y;
	return rest != 0 && (rest < 0) != (y < 0) ? rest + y : rest;
}

constexpr double deg_to_rad(double x) { return x * (Math_PI / 180.0); }
constexpr float deg_to_rad(float x) { return x * float(Math_PI / 180.0); }
constexpr double rad_to_deg(double x) { return x * (180.0 / Math_PI); }
constexpr float rad_to_deg(float x) { return x * float(180.0 / Math_PI); }

constexpr double lerp(double from, double to, double weight) { return from + (to - from) * weight; }
constexpr float lerp(float from, float to, float weight) { return from + (to - from) * weight; }
constexpr double inverse_lerp(double from, double to, double value) { return (value - from) / (to - from); }
constexpr float inverse_lerp(float from, float to, float value) { return (value - from) / (to - from); }
constexpr double remap(double value, double from_a, double from_b, double to_a, double to_b) {
	return lerp(to_a, to_b, inverse_lerp(from_a, from_b, value));
}
constexpr float remap(float value, float from_a, float from_b, float to_a, float to_b) {
	return lerp(to_a, to_b, inverse_lerp(from_a, from_b, value));
}

// the rest of a full turn; most angles are less than one
template <class T>
inline T _turn_rest(T angle) { return std::fabs(angle) < T(Math_TAU) ? angle : std::fmod(angle, T(Math_TAU)); }
// the shorter way round, in (-pi, pi]
inline double _angle_difference(double from, double to) {
	double turn = _turn_rest(to - from);
	return _turn_rest(2.0 * turn) - turn;
}
inline float _angle_difference(float from, float to) {
	float turn = _turn_rest(to - from);
	return _turn_rest(2.0f * turn) - turn;
}
inline double lerp_angle(double from, double to, double weight) { return from + _angle_difference(from, to) * weight; }
inline float lerp_angle(float from, float to, float weight) { return from + _angle_difference(from, to) * weight; }

inline double move_toward(double from, double to, double step) {
	return std::fabs(to - from) <= step ? to : from + SIGN(to - from) * step;
}
inline float move_toward(float from, float to, float step) {
	return std::fabs(to - from) <= step ? to : from + SIGN(to - from) * step;
}
inline double _rotate_toward(double from, double to, double step) {
	double way = _angle_difference(from, to);
	double left = std::fabs(way);
	return from + std::clamp(step, left - Math_PI, left) * (way >= 0 ? 1.0 : -1.0);
}
inline float _rotate_toward(float from, float to, float step) {
	return float(_rotate_toward(double(from), double(to), double(step)));
}

inline bool is_equal_approx(double a, double b, double tolerance) { return a == b || std::fabs(a - b) < tolerance; }
inline bool is_equal_approx(float a, float b, float tolerance) { return a == b || std::fabs(a - b) < tolerance; }
inline bool is_equal_approx(double a, double b) {
	return is_equal_approx(a, b, std::max(CMP_EPSILON, CMP_EPSILON * std::fabs(a)));
}
inline bool is_equal_approx(float a, float b) {
	return is_equal_approx(a, b, std::max(float(CMP_EPSILON), float(CMP_EPSILON) * std::fabs(a)));
}
inline bool is_zero_approx(double x) { return std::fabs(x) < CMP_EPSILON; }
inline bool is_zero_approx(float x) { return std::fabs(x) < float(CMP_EPSILON); }

inline double smoothstep(double from, double to, double value) {
	if (is_equal_approx(from, to))
		return from <= to ? (value <= from ? 0.0 : 1.0) : (value <= to ? 1.0 : 0.0);
	double x = std::clamp((value - from) / (to - from), 0.0, 1.0);
	return x * x * (3.0 - 2.0 * x);
}
inline float smoothstep(float from, float to, float value) {
	return float(smoothstep(double(from), double(to), double(value)));
}

inline double snapped(double value, double step) {
	return step != 0 ? std::floor(value / step + 0.5) * step : value;
}

inline double _linear_to_db(double linear) { return 20.0 * std::log10(linear); }
inline float _linear_to_db(float linear) { return 20.0f * std::log10(linear); }
inline double _db_to_linear(double db) { return std::pow(10.0, db / 20.0); }
inline float _db_to_linear(float db) { return std::pow(10.0f, db / 20.0f); }

inline int64_t wrapi(int64_t value, int64_t low, int64_t high) {
	return high == low ? low : low + posmod(value - low, high - low);
}
inline double wrapf(double value, double low, double high) {
	double range = high - low;
	if (is_zero_approx(range))
		return low;
	double wrapped = value - range * std::floor((value - low) / range);
	return is_equal_approx(wrapped, high) ? low : wrapped;
}
inline float wrapf(float value, float low, float high) { return float(wrapf(double(value), double(low), double(high))); }
inline double pingpong(double value, double length) {
	return length != 0 ? std::fabs(fract((value - length) / (length * 2.0)) * length * 2.0 - length) : 0.0;
}
inline float pingpong(float value, float length) { return float(pingpong(double(value), double(length))); }

template <typename T>
constexpr T cubic_interpolate(T from, T to, T pre, T post, T weight) {
	return T(0.5) * ((from * T(2)) + (-pre + to) * weight + (T(2) * pre - T(5) * from + T(4) * to - post) * (weight * weight) + (-pre + T(3) * from - T(3) * to + post) * (weight * weight * weight));
}
template <typename T>
constexpr T bezier_interpolate(T start, T control_1, T control_2, T end, T t) {
	T rest = T(1) - t;
	return start * rest * rest * rest + control_1 * rest * rest * t * T(3) + control_2 * rest * t * t * T(3) + end * t * t * t;
}
template <typename T>
constexpr T bezier_derivative(T start, T control_1, T control_2, T end, T t) {
	T rest = T(1) - t;
	return (control_1 - start) * T(3) * rest * rest + (control_2 - control_1) * T(6) * rest * t + (end - control_2) * T(3) * t * t;
}

// the curve of an "ease" slider: below 1 eases out, above 1 eases in, negative does both
double _ease(double x, double curve);

} // namespace Math
} // namespace godot
