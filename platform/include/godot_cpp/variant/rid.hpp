#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/core/gate.hpp>

#include <cstdint>

namespace godot {

// The handle of something that a server of the engine owns.
class RID {
	uint64_t id = 0;

public:
	RID() { check_gate("RID"); }
	bool is_valid() const { return id != 0; }
	int64_t get_id() const { return int64_t(id); }
	bool operator==(const RID &o) const { return id == o.id; }
	bool operator!=(const RID &o) const { return id != o.id; }
	static RID _from(uint64_t id) {
		RID r;
		r.id = id;
		return r;
	}
};

} // namespace godot
