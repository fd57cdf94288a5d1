#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/classes/ref.hpp>

namespace godot {

class Resource;

// Loads by path. Somebody else who still holds the resource shares it.
class ResourceLoader : public Object {
	ENGINE_CLASS(ResourceLoader, Object)

protected:
	static void _bind_methods() {}

public:
	enum CacheMode {
		CACHE_MODE_IGNORE = 0,
		CACHE_MODE_REUSE = 1,
		CACHE_MODE_REPLACE = 2,
		CACHE_MODE_REPLACE_DEEP = 4,
	};

	static ResourceLoader *get_singleton();

	Ref<Resource> load(const String &path, const String &type_hint = String(), CacheMode cache_mode = CACHE_MODE_REUSE); // null and an error line when it can't be had
	bool exists(const String &path, const String &type_hint = String());
	bool has_cached(const String &path);
};

} // namespace godot
