#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// Shared data: a mesh, a material, a sound. Signal `changed`.
class Resource : public RefCounted {
	ENGINE_CLASS(Resource, RefCounted)

protected:
	static void _bind_methods();

public:
	~Resource();

	void set_name(const String &to) { name = to; }
	String get_name() const { return name; }
	void set_path(const String &to);
	void take_over_path(const String &to);
	String get_path() const { return path; } // "" for things made in code

	Ref<Resource> duplicate(bool subresources = false) const;
	void emit_changed();

	// Fills a fresh object of the same class. The ordinary one copies the stored properties; classes whose data isn't
	// reached through properties (meshes, images, sounds) copy their members.
	virtual void _copy_from(const Resource &other, bool subresources);

private:
	String name;
	String path;
};

} // namespace godot
