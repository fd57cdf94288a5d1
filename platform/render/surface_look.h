// From a material to what OpenGL needs for it: its compiled shader, the values of its parameters, its textures.
#pragma once

#include "render/gl.h"
#include "render/shading_language.h"

#include <godot_cpp/variant/string_name.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace godot {

class Material;
class Shader;

namespace render {

// What is drawn: a picture, with or without the sun's shadow and lamps, or only the depth for the shadow itself. use() knows by
// itself whether shaders take and give colours as sRGB.
enum PassKind { PICTURE = 0, WITH_SHADOWS = 1, WITH_LAMPS = 2, DEPTH = 4, IN_SRGB = 8 };

// A compiled shader, shared by all with the same text. It is freed with the last Shader that uses it; those for standard
// materials are kept.
struct Program {
	shading::Shader source;
	std::vector<StringName> names; // of source.uniforms
	struct Pass {
		GLuint id = 0;
		std::vector<GLint> places; // of source.uniforms
		GLint lamp_mask = -1, canvas = -1;
		const void *bound = nullptr; // whose values it holds now
		uint32_t bound_version = 0, bound_globals = 0;
	};
	std::unordered_map<uint64_t, Pass> passes; // by PassKind and what is known to be 0 or 1, compiled on first use
	bool is_plain = false; // stands in for a shader with a fault
	bool has_globals = false;

	Program() = default;
	~Program();
	Program(const Program &) = delete;
	Program &operator=(const Program &) = delete;
};

// How a surface is drawn. Valid until the next frame.
struct Look {
	Program *program = nullptr;
	const Material *material = nullptr; // null: plain white
	uint32_t number = 0; // of its values
	int priority = 0;
	bool blended() const { return program->source.blended; }
};

Look look_of(const Material *material);

// Makes the look's program current, with its values and textures. `kind` joins PassKind's bits.
Program::Pass &use(const Look &look, int kind, int lamp_mask = 0);

void drop_material(uint32_t number);
void drop_shader(uint32_t number);

// Whether it has a usable canvas_item shader: without one an item is drawn as if it had no material.
bool has_canvas_shader(const Material *material);

// The program of such a shader and the material's values, made current. Attributes: 0 vec2 place, 1 vec2 UV,
// 2 vec4 colour; the item's texture in unit 0; `to_clip` takes the item's own units to clip space (column by column).
void use_canvas_material(const Material *material, const float to_clip[16]);

// Global shader parameters: what the project declares under shader_globals/.
bool set_global(const StringName &name, const Variant &value); // false: not declared
Variant get_global(const StringName &name);
uint32_t globals_version(); // grows with every change

} // namespace render
} // namespace godot
