#pragma once

#include <cstddef>
#include <cstdint>

namespace godot {

typedef float real_t;

#define CMP_EPSILON 0.00001
#define CMP_EPSILON2 (CMP_EPSILON * CMP_EPSILON)
#define UNIT_EPSILON 0.001

#define Math_SQRT2 1.4142135623730950488016887242
#define Math_PI 3.1415926535897932384626433833
#define Math_TAU 6.2831853071795864769252867666
#define Math_INF INFINITY
#define Math_NAN NAN

template <typename T>
constexpr T SIGN(T value) {
	return value > 0 ? T(1) : value < 0 ? T(-1) : T(0);
}

template <typename A, typename B>
constexpr auto MIN(const A a, const B b) {
	return a < b ? a : b;
}

template <typename A, typename B>
constexpr auto MAX(const A a, const B b) {
	return a > b ? a : b;
}

template <typename T, typename L, typename H>
constexpr auto CLAMP(const T value, const L low, const H high) {
	return value < low ? low : value > high ? high : value;
}

template <typename T>
inline void SWAP(T &a, T &b) {
	T kept = static_cast<T &&>(a);
	a = static_cast<T &&>(b);
	b = static_cast<T &&>(kept);
}

enum EulerOrder {
	EULER_ORDER_XYZ = 0,
	EULER_ORDER_XZY = 1,
	EULER_ORDER_YXZ = 2,
	EULER_ORDER_YZX = 3,
	EULER_ORDER_ZXY = 4,
	EULER_ORDER_ZYX = 5,
};

enum Side {
	SIDE_LEFT = 0,
	SIDE_TOP = 1,
	SIDE_RIGHT = 2,
	SIDE_BOTTOM = 3,
};

} // namespace godot
