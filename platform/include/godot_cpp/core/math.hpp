#pragma once

#include <godot_cpp/core/defs.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

// Names with an underscore are the runtime's own: the official bindings offer them through UtilityFunctions alone.
namespace godot {
namespace Math {

inline double fmod(double x, double y) { return std::fmod(x, y); }
inline float fmod(float x, float y) { return std::fmod(x, y); }

inline double floor(double x) { return std::floor(x); }
inline float floor(float x) { return std::floor(x); }
inline double ceil(double x) { return std::ceil(x); }
inline float ceil(float x) { return std::ceil(x); }
// halves away from zero
inline double round(double x) { return std::round(x); }
inline float round(float x) { return std::round(x); }

inline bool is_finite(double x) { return std::isfinite(x); }
inline bool is_finite(float x) { return std::isfinite(x); }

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

RUNTIME_CONSTEXPR double deg_to_rad(double x) { return x * (Math_PI / 180.0); }
RUNTIME_CONSTEXPR float deg_to_rad(float x) { return x * float(Math_PI / 180.0); }
RUNTIME_CONSTEXPR double rad_to_deg(double x) { return x * (180.0 / Math_PI); }
RUNTIME_CONSTEXPR float rad_to_deg(float x) { return x * float(180.0 / Math_PI); }

RUNTIME_CONSTEXPR double lerp(double from, double to, double weight) { return from + (to - from) * weight; }
RUNTIME_CONSTEXPR float lerp(float from, float to, float weight) { return from + (to - from) * weight; }

// the rest of a full turn; most angles are less than one
template <class T>
inline T _turn_rest(T angle) { return std::fabs(angle) < T(Math_TAU) ? angle : std::fmod(angle, T(Math_TAU)); }
// the shorter way round, in (-pi, pi]
inline double _angle_difference(double from, double to) {
	double turn = _turn_rest(to - from);
	return _turn_rest(2.0 * turn) - turn;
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

inline bool is_equal_approx(double a, double b, double tolerance) { return a == b || std::fabs(a - b) < tolerance; }
inline bool is_equal_approx(float a, float b, float tolerance) { return a == b || std::fabs(a - b) < tolerance; }
inline bool is_equal_approx(double a, double b) {
	return is_equal_approx(a, b, std::max(CMP_EPSILON, CMP_EPSILON * std::fabs(a)));
}
inline bool is_equal_approx(float a, float b) {
	return is_equal_approx(a, b, std::max(float(CMP_EPSILON), float(CMP_EPSILON) * std::fabs(a)));
}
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
inline double _db_to_linear(double db) { return std::pow(10.0, db / 20.0); }

inline int64_t wrapi(int64_t value, int64_t low, int64_t high) {
	return high == low ? low : low + posmod(value - low, high - low);
}

// the curve of an "ease" slider: below 1 eases out, above 1 eases in, negative does both
double _ease(double x, double curve);

} // namespace Math
} // namespace godot
