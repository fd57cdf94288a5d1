#pragma once
// The text of a shader.

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/string.hpp>

#include <cstdint>

namespace godot {

class Shader : public Resource {
	ENGINE_CLASS(Shader, Resource)

public:
	~Shader();

	void set_code(const String &p_code);
	String get_code() const { return code; }

	// For the renderer.
	uint32_t _get_version() const { return version; } // counts up with every new text
	mutable uint32_t _gpu = 0; // its number for the program that it holds

protected:
	static void _bind_methods();

private:
	String code;
	uint32_t version = 1;
};

} // namespace godot
