#include "game/net/net.h"

#include "game/world/world.h"

namespace godot {

void Net::_bind_methods() {
	ADD_SIGNAL(MethodInfo("visit_ready", PropertyInfo(Variant::INT, "peer"), PropertyInfo(Variant::DICTIONARY, "farm")));
	ADD_SIGNAL(MethodInfo("rekeyed", PropertyInfo(Variant::DICTIONARY, "map")));
}

NOT_BUILT void Net::set_world(World *w) {
	world.set(w);
}

bool Net::visiting() const {
	const World *shown = world.get();
	return !shown || shown->visiting || shown->closed || World::visited_peer != 0;
}

} // namespace godot
