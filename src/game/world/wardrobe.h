#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>

namespace godot {

class Wardrobe : public RefCounted {
	GDCLASS(Wardrobe, RefCounted)

public:
	// id: { name, price, stars, coop (only some), bonus { speed, cap, cash }, look }, in the order shown to the player.
	// A missing bonus counts as 0.
	static const Dictionary &outfits();
	static Dictionary look(const String &outfit); // as the farmer wears it
	static String bonus_text(const String &outfit);

	static const Dictionary &pets(); // kind: { name, price, text }
	static const Array &horse_prices(); // by the level that is bought
	static const Array &carts(); // by level: { name, size, price }; the first is empty
	static int cart_capacity(int horse_lv, int cart_lv);

protected:
	static void _bind_methods() {}
};

} // namespace godot
