#pragma once

#include <godot_cpp/variant/string.hpp>

#include <span>
#include <string_view>

namespace godot {

// The farm is a strip of regions. Each is opened by buying its land, except the two that every farm begins with.
struct Region {
	const char *id;
	float x; // its middle
	const char *title;
	const char *label; // in one word, for the mini-map
	int land_level; // the farm level at which its land can be bought; 0: it is never for sale
	double cost_factor; // on the costs that the catalogue lists for it, down to a twentieth in the last regions; 0: they stay as listed

	bool is_service() const { return id == std::string_view("service"); } // with the craftsmen's shops; nothing is farmed there

	static std::span<const Region> all(); // from left to right

	// Which one it is in that order, -1 when there is none
	static int named(const String &id);
	static int at(float x); // on a border, the right one
	static int nearest(float x);

	static String title_of(const String &id); // the id itself when there is none
};

} // namespace godot
