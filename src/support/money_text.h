#pragma once

#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <cstdint>

namespace godot {

// 9999, 12.5K, 1.2M
inline String short_money(int64_t amount) {
	if (amount >= 1'000'000)
		return vformat("%.1fM", amount / 1e6);
	return amount >= 10'000 ? vformat("%.1fK", amount / 1e3) : String::num_int64(amount);
}

// 9999, 12.5K, 1.25M, 1.25B
inline String money_text(int64_t amount) {
	if (amount >= 1'000'000'000)
		return vformat("%.2fB", amount / 1e9);
	if (amount >= 1'000'000)
		return vformat("%.2fM", amount / 1e6);
	return short_money(amount);
}

} // namespace godot
