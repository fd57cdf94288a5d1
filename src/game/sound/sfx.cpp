#include "game/sound/sfx.h"

namespace godot {

void Sfx::_bind_methods() {
	ClassDB::bind_method(D_METHOD("play_at", "n", "pos", "src"), &Sfx::play_at, DEFVAL(0));
}

Sfx::Sfx() {
	if (!instance)
		instance = this;
}

Sfx::~Sfx() {
	if (instance == this)
		instance = nullptr;
}

} // namespace godot
