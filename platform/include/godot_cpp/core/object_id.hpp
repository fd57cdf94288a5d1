#pragma once

#include <cstdint>

namespace godot {

class ObjectID {
	uint64_t id = 0;

public:
	ObjectID() = default;
#ifdef STRICT_BINDINGS // a number doesn't convert to an id, nor an id to a condition
	explicit ObjectID(uint64_t p_id) : id(p_id) {}
	operator int64_t() const { return int64_t(id); }
	void operator=(int64_t p_id) { id = uint64_t(p_id); }
#else
	ObjectID(uint64_t p_id) : id(p_id) {}
#endif
	explicit ObjectID(int64_t p_id) : id(uint64_t(p_id)) {}
	bool is_valid() const { return id != 0; }
	bool is_null() const { return id == 0; }
	bool is_ref_counted() const { return id >> 63; }
	operator uint64_t() const { return id; }
	bool operator==(const ObjectID &o) const { return id == o.id; }
	bool operator!=(const ObjectID &o) const { return id != o.id; }
	void operator=(uint64_t p_id) { id = p_id; }
};

} // namespace godot
