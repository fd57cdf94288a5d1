#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/classes/ref.hpp>

namespace godot {

class Resource;

class ResourceSaver : public Object {
	ENGINE_CLASS(ResourceSaver, Object)

protected:
	static void _bind_methods() {}

public:
	enum SaverFlags {
		FLAG_NONE = 0,
	};

	static ResourceSaver *get_singleton();

	Error save(const Ref<Resource> &resource, const String &path = String(), uint32_t flags = FLAG_NONE);
};

} // namespace godot
