// What the rendering server's calls set, for the renderer.
#pragma once

#include <godot_cpp/variant/color.hpp>

namespace godot::render {

struct ShadowSettings {
	int size = 2048; // texels of the directional shadow, both ways
	bool is_16bits = false;
	bool soft = true;
};
extern ShadowSettings shadow_settings;
extern Color clear_color; // behind everything without an environment

} // namespace godot::render
