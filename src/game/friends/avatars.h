#pragma once

#include "support/not_built.h"

#include <godot_cpp/variant/string.hpp>

namespace godot {

// The players' pictures
NOT_BUILT class Avatars {
public:
	NOT_BUILT static String my_key() { return String(); }
};

} // namespace godot
