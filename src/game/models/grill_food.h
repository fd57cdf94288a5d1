#pragma once

#include "game/models/models.h"

namespace godot {

// What the grill makes: "grilled_fish", "grilled_chicken", "steak" and "burger". Any other product gives an empty model.
class GrillFood : public RefCounted {
	GDCLASS(GrillFood, RefCounted)

public:
	static Node3D *raw_piece(const String &product);
	static Node3D *done_piece(const String &product);
	static Node3D *plated(const String &product); // without the plate

protected:
	static void _bind_methods();

private:
	static Node3D *piece(const String &product, bool grilled);
	static void fish_piece(Node3D *parent, const Color &color, bool grilled);
	static void drumstick(Node3D *parent, const Vector3 &position, const Color &color, bool grilled, bool mirrored);
	static void steak_piece(Node3D *parent, const Color &meat, const Color &fat, bool grilled);
	static void patty(Node3D *parent, const Color &color, bool grilled);
};

} // namespace godot
