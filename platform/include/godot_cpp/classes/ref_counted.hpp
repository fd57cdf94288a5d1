#pragma once

#include <godot_cpp/core/class_db.hpp>

#include <utility>

namespace godot {

class RefCounted : public Object {
	ENGINE_CLASS(RefCounted, Object)

	uint32_t references = 1;
	bool is_fresh = true; // nobody has taken over the first reference yet

public:
	RefCounted() : Object(true) {}
	bool init_ref() { return std::exchange(is_fresh, false) || reference(); }
	bool reference() { return references != 0 && ++references; } // false: it is being deleted
	bool unreference() { return references > 0 && --references == 0; } // true: nobody holds it any more, delete it
	int32_t get_reference_count() const { return int32_t(references); }
};

} // namespace godot
