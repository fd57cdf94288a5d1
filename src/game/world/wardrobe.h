#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

namespace godot {

class Wardrobe : public RefCounted {
	GDCLASS(Wardrobe, RefCounted)

public:
	// id: { name, price, stars, coop (only some), bonus { speed, cap, cash }, look }, in the order shown to the player.
	// A bonus that isn't there counts 0.
	static const Dictionary &outfits();

protected:
	static void _bind_methods() {}
};

} // namespace godot
