#include "game/world/wardrobe.h"

#include "support/color.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace godot {

namespace {

struct Bonus { double speed; int cap; double cash; };

struct Look {
	const char *shirt = nullptr;
	const char *pants = nullptr;
	const char *overalls = nullptr;
	const char *hair = nullptr;
	const char *style = nullptr;
	const char *hat = nullptr;
	const char *cap = nullptr;
	bool beard = false;
	const char *acc = nullptr;
	const char *shoes = nullptr;
};

struct Outfit {
	const char *id, *name;
	int price, stars; // paid in money, or unlocked by the stars of goals
	const char *coop; // or by playing together
	Bonus bonus;
	Look look;
};

// clang-format off
constexpr Outfit kOutfits[] = {
	{ "farmer",  "FARMER",        0,      0,  nullptr,   { 0,    0, 0    }, { .shirt = "ffd54f", .pants = "2e7d32", .overalls = "43a047", .hair = "3e2723", .style = "long", .hat = "e8c170", .shoes = "5d4037" } },
	{ "runner",  "RUNNER",        2500,   0,  nullptr,   { 0.08, 0, 0    }, { .shirt = "e53935", .pants = "1e88e5", .hair = "3e2723", .style = "cap", .cap = "e53935", .shoes = "fafafa" } },
	{ "strong",  "STRONGMAN",     6000,   0,  nullptr,   { 0,    4, 0    }, { .shirt = "8d6e63", .pants = "37474f", .hair = "4e342e", .style = "short", .beard = true, .shoes = "3e2723" } },
	{ "chef",    "CHEF",          15000,  0,  nullptr,   { 0,    0, 0.08 }, { .shirt = "fafafa", .pants = "424242", .hair = "3e2723", .style = "short", .acc = "chef", .shoes = "212121" } },
	{ "cowboy",  "COWBOY",        40000,  0,  nullptr,   { 0.12, 2, 0    }, { .shirt = "a1887f", .pants = "1565c0", .hair = "5d4037", .style = "short", .acc = "cowboy", .shoes = "4e342e" } },
	{ "tycoon",  "TYCOON",        120000, 0,  nullptr,   { 0,    0, 0.15 }, { .shirt = "263238", .pants = "263238", .hair = "212121", .style = "short", .acc = "tophat", .shoes = "212121" } },
	{ "king",    "FARM KING",     0,      18, nullptr,   { 0.1,  6, 0.1  }, { .shirt = "6a1b9a", .pants = "4a148c", .hair = "6d4c41", .style = "short", .beard = true, .acc = "crown", .shoes = "ffb300" } },
	{ "golden",  "GOLDEN FARMER", 0,      36, nullptr,   { 0.15, 8, 0.2  }, { .shirt = "ffd54f", .pants = "ffb300", .overalls = "ffca28", .hair = "3e2723", .style = "short", .acc = "helmet", .shoes = "ff8f00" } },
	{ "bestie",  "BEST FRIENDS",  0,      0,  "friend",  { 0.06, 2, 0    }, { .shirt = "ec407a", .pants = "3949ab", .hair = "4e342e", .style = "cap", .cap = "f48fb1", .shoes = "fafafa" } },
	{ "captain", "TEAM CAPTAIN",  0,      0,  "captain", { 0.1,  4, 0.05 }, { .shirt = "1e88e5", .pants = "263238", .overalls = "1565c0", .hair = "3e2723", .style = "cap", .cap = "ffb300", .shoes = "ffb300" } },
};
// clang-format on

Dictionary bonus_of(const Bonus &bonus) {
	Dictionary given;
	if (bonus.speed > 0)
		given["speed"] = bonus.speed;
	if (bonus.cap > 0)
		given["cap"] = bonus.cap;
	if (bonus.cash > 0)
		given["cash"] = bonus.cash;
	return given;
}

Dictionary look_of(const Look &look) {
	Dictionary worn;
	const auto add_color = [&worn](const char *key, const char *html) {
		if (html)
			worn[key] = Color::html(html);
	};
	add_color("shirt", look.shirt);
	add_color("pants", look.pants);
	add_color("overalls", look.overalls);
	add_color("hair", look.hair);
	worn["style"] = look.style;
	add_color("hat", look.hat);
	add_color("cap", look.cap);
	if (look.beard)
		worn["beard"] = true;
	if (look.acc)
		worn["acc"] = look.acc;
	add_color("shoes", look.shoes);
	return worn;
}

// clang-format off
struct PetRow { const char *kind, *name; int price; const char *text; };
constexpr PetRow kPets[] = {
	{ "dog",   "GUARD DOG",   8000,  "CHASES FOXES AWAY" },
	{ "cat",   "CASH CAT",    20000, "COLLECTS CASH NEAR YOU" },
	{ "pig",   "TRUFFLE PIG", 35000, "FINDS GOLDEN EGGS + LIGHTNING GOLD" },
	{ "horse", "PACK HORSE",  60000, "CARRIES AS MUCH AS YOU DO" },
};

struct CartRow { const char *name; int size, price; };
constexpr CartRow kCarts[] = {
	{ nullptr,      0,  0 }, // no cart
	{ "SMALL CART", 10, 30000 },
	{ "FARM WAGON", 20, 120000 },
	{ "BIG WAGON",  30, 300000 },
};
// clang-format on

} // namespace

const Dictionary &Wardrobe::outfits() {
	static const Dictionary &table = lasting([] {
		Dictionary outfits;
		for (const Outfit &row : kOutfits) {
			Dictionary outfit;
			outfit["name"] = row.name;
			outfit["price"] = row.price;
			outfit["stars"] = row.stars;
			if (row.coop)
				outfit["coop"] = row.coop;
			outfit["bonus"] = bonus_of(row.bonus);
			outfit["look"] = look_of(row.look);
			outfits[row.id] = outfit;
		}
		return outfits;
	}());
	return table;
}

Dictionary Wardrobe::look(const String &outfit) {
	Dictionary worn = read_dictionary(read_dictionary(outfits(), outfit), "look").duplicate();
	worn["skin"] = "f1c27d"_c;
	worn["hd"] = true;
	return worn;
}

String Wardrobe::bonus_text(const String &outfit) {
	struct Line { const char *key, *format; int factor; };
	constexpr Line kLines[] = { { "speed", "+%d%% SPEED", 100 }, { "cap", "+%d CARRY", 1 }, { "cash", "+%d%% CASH", 100 } };

	const Dictionary bonus = read_dictionary(read_dictionary(outfits(), outfit), "bonus");
	PackedStringArray parts;
	for (const Line &line : kLines)
		if (bonus.has(line.key))
			parts.push_back(vformat(line.format, int(std::lround(read_number(bonus, line.key) * line.factor))));
	return parts.is_empty() ? String("NO BONUS") : String("  ").join(parts);
}

const Dictionary &Wardrobe::pets() {
	static const Dictionary &table = lasting([] {
		Dictionary pets;
		for (const PetRow &row : kPets)
			pets[row.kind] = dictionary_of({ { "name", row.name }, { "price", row.price }, { "text", row.text } });
		return pets;
	}());
	return table;
}

const Array &Wardrobe::horse_prices() {
	static const Array &prices = lasting(Array::make(0, 0, 40000, 90000, 180000, 350000));
	return prices;
}

const Array &Wardrobe::carts() {
	static const Array &table = lasting([] {
		Array carts;
		for (const CartRow &row : kCarts)
			carts.push_back(row.name ? dictionary_of({ { "name", row.name }, { "size", row.size }, { "price", row.price } }) : Dictionary());
		return carts;
	}());
	return table;
}

int Wardrobe::cart_capacity(int horse_lv, int cart_lv) {
	return kCarts[std::clamp(cart_lv, 0, int(std::size(kCarts)) - 1)].size * horse_lv;
}

} // namespace godot
