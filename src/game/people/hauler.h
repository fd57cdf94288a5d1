#pragma once

#include "cores/hauler_brain.h"
#include "game/people/walker.h"

namespace godot {

class World;

// A hired helper who carries goods to one place on the farm. Set the fields below before it enters the tree.
class Hauler : public Walker {
	GDCLASS(Hauler, Walker)

public:
	static String role_of(const String &target); // "feed", "loader", "seller" or "machine"
	static Dictionary look_for(const String &target); // a new one, without skin

	void _ready() override;
	bool can_break() override { return mind->can_break(); }
	bool urgent() override { return mind->feed_needed(); }
	void release_claims() override { mind->release_claims(); }
	bool quiet() override { return mind->quiet(); }

	World *world = nullptr;
	Array kinds;
	String target; // "@feed", a machine's id, or the group of a stall's or dock's zone

	Ref<HaulerBrain> mind = Ref<HaulerBrain>(memnew(HaulerBrain)); // the core's `brain`

protected:
	static void _bind_methods() {}
};

} // namespace godot
