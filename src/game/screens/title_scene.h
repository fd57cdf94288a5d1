#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class TitleScene : public SubViewport {
	GDCLASS(TitleScene, SubViewport)

public:
	NOT_BUILT static TextureRect *backdrop(Node *parent) { return memnew(TextureRect); }
	NOT_BUILT static void release() {}

protected:
	static void _bind_methods() {}
};

} // namespace godot
