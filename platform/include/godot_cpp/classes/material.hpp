#pragma once
// How a surface looks.

#include <godot_cpp/classes/resource.hpp>

#include <cstdint>

namespace godot {

class Material : public Resource {
	ENGINE_CLASS(Material, Resource)

public:
	enum {
		RENDER_PRIORITY_MIN = -128,
		RENDER_PRIORITY_MAX = 127,
	};

	Material() = default;
	~Material();

	void set_render_priority(int32_t p_priority);
	int32_t get_render_priority() const { return render_priority; }

	// For the renderer: counts up with every changed value.
	uint32_t _get_version() const { return version; }
	mutable uint32_t _gpu = 0; // the renderer's own number (render/mesh_data.h)

protected:
	static void _bind_methods();

	void _touch() { version++; }

	template <class T>
	void _change(T &r_member, const T &p_value) {
		if (r_member == p_value)
			return;
		r_member = p_value;
		_touch();
	}

private:
	int32_t render_priority = 0;
	uint32_t version = 1;
};

} // namespace godot
