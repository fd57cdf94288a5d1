#pragma once

#include <span>

namespace godot {

// Everything that can lie on a pile, but for money. What a player can build or buy of it is said by the catalogue.
struct Good {
	const char *id;
	int price; // of one, before all bonuses; 0: it can't be sold
	const char *name; // of several; null: players never read it
	double height; // metres in a stack
	const char *tint = nullptr; // of the gifts that hold it; null: gold

	static std::span<const Good> all(); // in the order in which prices are listed
};

} // namespace godot
