#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class FarmCoop : public Node {
	GDCLASS(FarmCoop, Node)

public:
	static String mult_text(float x) { return vformat("%.2f", x).trim_suffix("0").trim_suffix(".0"); } // 1, 1.1, 1.25
	NOT_BUILT bool is_unlocked(const String &key) const { return false; }

protected:
	static void _bind_methods() {}
};

} // namespace godot
