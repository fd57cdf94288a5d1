#pragma once

#include <godot_cpp/core/math.hpp>

namespace godot {

class String;

struct Color {
	union {
		struct {
			float r;
			float g;
			float b;
			float a;
		};
		float components[4];
	};

	RUNTIME_CONSTEXPR Color() : r(0), g(0), b(0), a(1) {}
	RUNTIME_CONSTEXPR Color(float p_r, float p_g, float p_b, float p_a = 1.0f) : r(p_r), g(p_g), b(p_b), a(p_a) {}
	RUNTIME_CONSTEXPR Color(const Color &c, float p_a) : r(c.r), g(c.g), b(c.b), a(p_a) {}
	RUNTIME_CONSTEXPR Color(const Color &) = default;
	RUNTIME_CONSTEXPR Color &operator=(const Color &) = default;
	// "6d4c41", "#6d4c41ff", "#fff" or a name like "white"
	Color(const String &code);
	Color(const String &code, float p_a);
#ifndef STRICT_BINDINGS
	Color(const char *code);
	Color(const char *code, float p_a);
#endif

	static Color html(const String &rgba);
	static bool html_is_valid(const String &rgba);
	static Color named(const String &name);
	static Color from_string(const String &text, const Color &otherwise);
	static Color from_hsv(float h, float s, float v, float alpha = 1.0f);
	static RUNTIME_CONSTEXPR Color hex(uint32_t rgba) {
		return { (rgba >> 24 & 255) / 255.0f, (rgba >> 16 & 255) / 255.0f, (rgba >> 8 & 255) / 255.0f, (rgba & 255) / 255.0f };
	}

	String to_html(bool alpha = true) const;
	uint32_t to_rgba32() const { return byte(r) << 24 | byte(g) << 16 | byte(b) << 8 | byte(a); }
	uint32_t to_abgr32() const { return byte(a) << 24 | byte(b) << 16 | byte(g) << 8 | byte(r); }

	float &operator[](int i) { return components[i]; }
	const float &operator[](int i) const { return components[i]; }
	float get_h() const;
	float get_s() const {
		float high = std::max({ r, g, b });
		return high > 0 ? (high - std::min({ r, g, b })) / high : 0;
	}
	float get_v() const { return std::max({ r, g, b }); }
	RUNTIME_CONSTEXPR float get_luminance() const { return 0.2126f * r + 0.7152f * g + 0.0722f * b; }

	// these two keep alpha
	RUNTIME_CONSTEXPR Color lightened(float k) const { return { r + (1.0f - r) * k, g + (1.0f - g) * k, b + (1.0f - b) * k, a }; }
	RUNTIME_CONSTEXPR Color darkened(float k) const { return { r * (1.0f - k), g * (1.0f - k), b * (1.0f - k), a }; }
	RUNTIME_CONSTEXPR Color lerp(const Color &to, float weight) const {
		return { Math::lerp(r, to.r, weight), Math::lerp(g, to.g, weight), Math::lerp(b, to.b, weight), Math::lerp(a, to.a, weight) };
	}
	Color srgb_to_linear() const { return { to_linear(r), to_linear(g), to_linear(b), a }; }

	RUNTIME_CONSTEXPR Color operator+(const Color &c) const { return { r + c.r, g + c.g, b + c.b, a + c.a }; }
	RUNTIME_CONSTEXPR Color operator-(const Color &c) const { return { r - c.r, g - c.g, b - c.b, a - c.a }; }
	RUNTIME_CONSTEXPR Color operator*(const Color &c) const { return { r * c.r, g * c.g, b * c.b, a * c.a }; }
	RUNTIME_CONSTEXPR Color operator/(const Color &c) const { return { r / c.r, g / c.g, b / c.b, a / c.a }; }
	// alpha as well
	RUNTIME_CONSTEXPR Color operator*(float k) const { return { r * k, g * k, b * k, a * k }; }
	RUNTIME_CONSTEXPR Color operator/(float k) const { return { r / k, g / k, b / k, a / k }; }
	RUNTIME_CONSTEXPR Color operator-() const { return { 1.0f - r, 1.0f - g, 1.0f - b, 1.0f - a }; }
	void operator+=(const Color &c) { *this = *this + c; }

	bool is_equal_approx(const Color &c) const {
		return Math::is_equal_approx(r, c.r) && Math::is_equal_approx(g, c.g) && Math::is_equal_approx(b, c.b) && Math::is_equal_approx(a, c.a);
	}
	RUNTIME_CONSTEXPR bool operator==(const Color &c) const { return r == c.r && g == c.g && b == c.b && a == c.a; }
	RUNTIME_CONSTEXPR bool operator<(const Color &c) const { return r != c.r ? r < c.r : g != c.g ? g < c.g : b != c.b ? b < c.b : a < c.a; }

	operator String() const;

private:
	static uint32_t byte(float channel) { return uint32_t(std::round(std::clamp(channel, 0.0f, 1.0f) * 255.0f)); }
	static float to_linear(float c) { return c < 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); }
};

RUNTIME_CONSTEXPR Color operator*(float k, const Color &c) { return c * k; }

} // namespace godot
