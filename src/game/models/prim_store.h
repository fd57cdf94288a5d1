#pragma once

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

namespace godot {

// Ready-made surface arrays of primitive shapes, by shape key, and their file.
class PrimStore : public Resource {
	GDCLASS(PrimStore, Resource)

public:
	void set_shapes(const Dictionary &v) { shapes = v; }
	Dictionary get_shapes() const { return shapes; }

	Error write(const String &path) const;
	static bool is_there(const String &path);
	static Dictionary read(const String &path); // empty when the file holds anything else

protected:
	static void _bind_methods();

private:
	Dictionary shapes;
};

} // namespace godot
