// Translates the engine's shading language to GLSL. It knows text only: no engine values, no OpenGL.
//
// The shader's own names get the prefix "m_", so that they never clash with a word of GLSL. Types are
// checked by the driver: the output is GLSL ES 3.00, which has as few implicit conversions as the engine's language,
// and keeps the line numbers of the source.
#pragma once

#include <string>
#include <vector>

namespace godot::shading {

enum class Kind { SPATIAL, CANVAS_ITEM };
enum class Type { BOOL, INT, UINT, FLOAT, MATRIX, SAMPLER };
enum class Blend { MIX, ADD };
enum class Cull { BACK, DISABLED };

struct Uniform {
	std::string name; // as the shader has it; GLSL calls it "m_" + name
	Type type = Type::FLOAT;
	int parts = 1; // of a vector; columns of a matrix
	int count = 0; // of an array, else 0
	bool global = false; // one value for all materials, set through the rendering server
	bool source_color = false; // given in sRGB; used linear, unless all colours are sRGB
	bool is_switch = false; // a number that is 0 or 1
	bool repeat = true, linear = true, mipmaps = false; // of a sampler
	enum Missing { WHITE, BLACK, TRANSPARENT } missing = WHITE; // what a sampler without a texture reads
	std::vector<float> value; // default, all parts one after the other; zeros when the shader gives none
};

struct Fault {
	int line = 0;
	std::string reason;
};

struct Source {
	std::string vertex, fragment;
};

struct Shader {
	Kind kind = Kind::SPATIAL;
	Blend blend = Blend::MIX;
	Cull cull = Cull::BACK;
	bool depth_test = true, depth_draw = true;
	bool unshaded = false;
	bool blended = false; // drawn after the opaque surfaces, casts no shadow
	std::vector<Uniform> uniforms;
	Source picture; // what is seen
	Source depth; // what casts the shadow; spatial only
	std::vector<Fault> faults; // empty: the sources are complete
};

// Gives the text of a file that a shader includes; false when there is none.
using ReadFile = bool (*)(const std::string &path, std::string &r_text);
Shader translate(const std::string &code, ReadFile read_file = nullptr);

// The first fault in a driver's log, with the shader's own names and lines.
Fault explain(const std::string &driver_log);

} // namespace godot::shading
