#pragma once

#include <godot_cpp/variant/color.hpp>

#include <cstdint>

namespace godot {

// Never defined, nor constexpr: a colour that calls it doesn't compile. The engine's libraries are built without exceptions.
void six_digits_of_0_to_9_and_a_to_f();

// "8d6e63"_c is a colour. A wrong digit doesn't compile.
struct HexColor {
	uint32_t rgb = 0;
	consteval HexColor(const char (&digits)[7]) {
		for (int i = 0; i < 6; i++) {
			const char c = digits[i];
			if (!((c >= '0' && c <= '9') || (c >= 'a' && c <= 'f')))
				six_digits_of_0_to_9_and_a_to_f();
			rgb = rgb << 4 | uint32_t(c <= '9' ? c - '0' : c - 'a' + 10);
		}
	}
};
template <HexColor hex>
inline Color operator""_c() {
	return Color((hex.rgb >> 16) / 255.0f, (hex.rgb >> 8 & 255) / 255.0f, (hex.rgb & 255) / 255.0f);
}

// Red, green and blue times k. (`Color * float` would scale alpha too.)
inline Color dim(const Color &c, float k) {
	return Color(c.r * k, c.g * k, c.b * k, c.a);
}

} // namespace godot
