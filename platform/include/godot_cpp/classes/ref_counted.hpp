#pragma once

#include <godot_cpp/core/class_db.hpp>

namespace godot {

class RefCounted : public Object {
	ENGINE_CLASS(RefCounted, Object)

	uint32_t references = 1;
	bool is_fresh = true; // nobody has taken over the first reference yet

public:
	RefCounted() : Object(true) {}
	bool init_ref();
	bool reference();
	bool unreference(); // true: nobody holds it any more, delete it
	int32_t get_reference_count() const { return int32_t(references); }
};

} // namespace godot
