#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class FarmBank : public Node {
	GDCLASS(FarmBank, Node)

public:
	inline static double day_len = 86400; // real seconds
	static void reset_statics() { day_len = 86400; }

	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	bool has_loan() const { return !loan.is_empty(); }
	NOT_BUILT Array offers() const { return Array(); }
	NOT_BUILT int64_t overdue() const { return 0; }

	World *world = nullptr;
	Dictionary loan; // empty while none runs

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
