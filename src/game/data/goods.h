#pragma once

#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <span>

namespace godot {

// Everything that can lie on a pile, except money. The catalogue says what makes and sells it.
struct Good {
	enum Sort { FARM, FACTORY, DISH, UNLISTED }; // the pages of the album; what is UNLISTED is on none, nor on the market
	static constexpr char kBreakfast[] = "breakfast"; // eaten at the diner only

	const char *id;
	Sort sort;
	int price; // of one, before all bonuses; 0: it can't be sold
	const char *name; // in the plural; null: players never read it
	double height; // metres in a stack
	const char *tint = nullptr; // the colour of gifts that hold it; null: gold
	const char *animals = nullptr; // the animals or plants that it comes from

	static std::span<const Good> all(); // in the order in which prices are listed
	static const Array &of_farm(); // the ids of all that the farm makes and sells, in the market's order
	static Array of_sort(Sort sort); // their ids, in the album's order
	static bool is_dish(const String &id);
	static const Dictionary &names(); // id: name
	static const Dictionary &animal_titles(); // id: animals
	static String name_of(const String &id); // for one without a name, its id in words

	// A trade key is a good, or "a:" and a product for the animals that make it.
	static bool is_animal(const String &trade_key) { return trade_key.begins_with("a:"); }
	static String product_of(const String &trade_key) { return trade_key.trim_prefix("a:"); } // what the animals make, or the good itself
	static bool is_known(const String &trade_key);
	static String title(const String &trade_key);
	static String counted(int64_t n, const String &trade_key); // "1 EGG", "2 EGGS"
	static String house_of(const String &trade_key); // "CALF PEN" for "a:calf", where the animals live; empty for a good
	static String with_house(const String &text, const String &trade_key); // "3 CALVES (CALF PEN)": a stall sells CALVES, too
	static String full_title(const String &trade_key) { return with_house(title(trade_key), trade_key); }
};

} // namespace godot
