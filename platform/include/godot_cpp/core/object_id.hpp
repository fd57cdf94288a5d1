#pragma once

#include <cstdint>

namespace godot {

class ObjectID {
	uint64_t id = 0;

public:
	ObjectID() = default;
	ObjectID(uint64_t p_id) : id(p_id) {}
	explicit ObjectID(int64_t p_id) : id(uint64_t(p_id)) {}
	bool is_ref_counted() const { return id >> 63; }
	operator uint64_t() const { return id; }
	bool operator==(const ObjectID &o) const { return id == o.id; }
	bool operator!=(const ObjectID &o) const { return id != o.id; }
	void operator=(uint64_t p_id) { id = p_id; }
};

} // namespace godot
