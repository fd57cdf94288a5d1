// What the rendering server's calls set, for the renderer.
#pragma once

#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot::render {

// The engine draws in linear light ("forward_plus"), or with older drivers in sRGB ("gl_compatibility"): there shaders give and
// take colours as sRGB, and each thing is a draw call of its own.
extern bool is_compatibility;
void choose_method(const String &name); // empty: as the project says

struct ShadowSettings {
	int size = 2048; // texels of the directional shadow, both ways
	bool is_16bits = false;
	bool soft = true;
};
extern ShadowSettings shadow_settings;
extern Color clear_color; // behind everything without an environment

} // namespace godot::render
