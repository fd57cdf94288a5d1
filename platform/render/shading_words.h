// The words of the shading language. For shading_language.cpp alone.
#pragma once

#include "render/shading_language.h"

namespace godot::shading {

enum Stage { VERTEX = 1, FRAGMENT = 2, LIGHT = 4 };

// What a shader can read and write in its three functions, and what it holds before they run.
struct BuiltIn {
	const char *name, *type;
	int stages;
	const char *at_vertex, *at_fragment;
};

constexpr BuiltIn kSpatial[] = {
	{ "VERTEX", "vec3", VERTEX | FRAGMENT, "_in_vertex", "_v_vertex" },
	{ "NORMAL", "vec3", VERTEX | FRAGMENT | LIGHT, "_in_normal", "normalize(_v_normal)" },
	{ "COLOR", "vec4", VERTEX | FRAGMENT, "_in_color * _in_instance_color", "_v_color" },
	{ "UV", "vec2", VERTEX | FRAGMENT | LIGHT, "_in_uv", "_v_uv" },
	{ "UV2", "vec2", VERTEX | FRAGMENT | LIGHT, "_in_uv2", "_v_uv2" },
	{ "INSTANCE_CUSTOM", "vec4", VERTEX, "_in_instance_custom", nullptr },
	{ "MODEL_MATRIX", "mat4", VERTEX | FRAGMENT, "_model()", "_v_model" },
	{ "MODELVIEW_MATRIX", "mat4", VERTEX, "_view * _model()", nullptr },
	{ "VIEW_MATRIX", "mat4", VERTEX | FRAGMENT | LIGHT, "_view", "_view" },
	{ "INV_VIEW_MATRIX", "mat4", VERTEX | FRAGMENT | LIGHT, "_inv_view", "_inv_view" },
	{ "PROJECTION_MATRIX", "mat4", VERTEX | FRAGMENT | LIGHT, "_projection", "_projection" },
	{ "CAMERA_POSITION_WORLD", "vec3", VERTEX | FRAGMENT, "_inv_view[3].xyz", "_inv_view[3].xyz" },
	{ "OUTPUT_IS_SRGB", "bool", VERTEX | FRAGMENT, "bool(_SRGB)", "bool(_SRGB)" },
	{ "VIEW", "vec3", FRAGMENT | LIGHT, nullptr, "_sun_direction.w > 0.5 ? vec3(0.0, 0.0, 1.0) : -normalize(_v_vertex)" },
	{ "FRAGCOORD", "vec4", FRAGMENT | LIGHT, nullptr, "gl_FragCoord" },
	{ "ALBEDO", "vec3", FRAGMENT | LIGHT, nullptr, "vec3(1.0)" },
	{ "ALPHA", "float", FRAGMENT | LIGHT, nullptr, "1.0" },
	{ "ALPHA_SCISSOR_THRESHOLD", "float", FRAGMENT, nullptr, "0.0" },
	{ "EMISSION", "vec3", FRAGMENT, nullptr, "vec3(0.0)" },
	{ "ROUGHNESS", "float", FRAGMENT | LIGHT, nullptr, "1.0" },
	{ "METALLIC", "float", FRAGMENT | LIGHT, nullptr, "0.0" },
	{ "SPECULAR", "float", FRAGMENT, nullptr, "0.5" },
	{ "LIGHT", "vec3", LIGHT, nullptr, "vec3(0.0)" },
	{ "LIGHT_COLOR", "vec3", LIGHT, nullptr, "vec3(0.0)" },
	{ "LIGHT_IS_DIRECTIONAL", "bool", LIGHT, nullptr, "false" },
	{ "ATTENUATION", "float", LIGHT, nullptr, "0.0" },
	{ "SPECULAR_AMOUNT", "float", LIGHT, nullptr, "_misc.y" },
	{ "DIFFUSE_LIGHT", "vec3", LIGHT, nullptr, "vec3(0.0)" },
	{ "SPECULAR_LIGHT", "vec3", LIGHT, nullptr, "vec3(0.0)" },
};

constexpr BuiltIn kCanvas[] = {
	{ "VERTEX", "vec2", VERTEX | FRAGMENT, "_in_vertex", "_v_vertex" },
	{ "UV", "vec2", VERTEX | FRAGMENT, "_in_uv", "_v_uv" },
	{ "COLOR", "vec4", VERTEX | FRAGMENT, "_in_color", "_v_color * texture(TEXTURE, _v_uv)" },
	{ "FRAGCOORD", "vec4", FRAGMENT, nullptr, "gl_FragCoord" },
};

// The engine's other built-ins. No shader here reads them, but no constant, uniform or varying may have their names.
constexpr const char *kOtherSpatial =
		" AO AO_LIGHT_AFFECT ALPHA_ANTIALIASING_EDGE ALPHA_HASH_SCALE ALPHA_TEXTURE_COORDINATE ANISOTROPY ANISOTROPY_FLOW BACKLIGHT"
		" BINORMAL BONE_INDICES BONE_WEIGHTS CAMERA_DIRECTION_WORLD CAMERA_VISIBLE_LAYERS CLEARCOAT CLEARCOAT_ROUGHNESS CUSTOM0 CUSTOM1"
		" CUSTOM2 CUSTOM3 DEPTH EYE_OFFSET FOG FRONT_FACING INSTANCE_ID INV_PROJECTION_MATRIX IRRADIANCE LIGHT_VERTEX"
		" MAIN_CAM_INV_VIEW_MATRIX MODEL_NORMAL_MATRIX MODELVIEW_NORMAL_MATRIX NODE_POSITION_VIEW NODE_POSITION_WORLD NORMAL_MAP"
		" NORMAL_MAP_DEPTH POINT_COORD POINT_SIZE POSITION PREMUL_ALPHA_FACTOR RADIANCE RIM RIM_TINT SCREEN_UV SSS_STRENGTH"
		" SSS_TRANSMITTANCE_BOOST SSS_TRANSMITTANCE_COLOR SSS_TRANSMITTANCE_DEPTH TANGENT VERTEX_ID VIEW_INDEX VIEW_MONO_LEFT VIEW_RIGHT"
		" VIEWPORT_SIZE ";
constexpr const char *kOtherCanvas =
		" AT_LIGHT_PASS CANVAS_MATRIX CUSTOM0 CUSTOM1 INSTANCE_CUSTOM INSTANCE_ID LIGHT LIGHT_COLOR LIGHT_DIRECTION LIGHT_ENERGY"
		" LIGHT_IS_DIRECTIONAL LIGHT_POSITION LIGHT_VERTEX MODEL_MATRIX NORMAL NORMAL_MAP NORMAL_MAP_DEPTH NORMAL_TEXTURE POINT_COORD"
		" POINT_SIZE REGION_RECT SCREEN_MATRIX SCREEN_PIXEL_SIZE SCREEN_UV SHADOW_MODULATE SHADOW_VERTEX SPECULAR_SHININESS"
		" SPECULAR_SHININESS_TEXTURE TEXTURE TEXTURE_PIXEL_SIZE VERTEX_ID ";
constexpr const char *kOtherEverywhere = " CLIP_SPACE_FAR E OUTPUT_IS_SRGB PI TAU TIME ";

// Words that mean the same in GLSL.
constexpr const char *kSame =
		" void bool bvec2 bvec3 bvec4 int ivec2 ivec3 ivec4 uint uvec2 uvec3 uvec4 float vec2 vec3 vec4 mat2 mat3 mat4 sampler2D"
		" lowp mediump highp in out inout const struct if else for while do switch case default break continue return discard true false"
		" radians degrees sin cos tan asin acos atan sinh cosh tanh asinh acosh atanh pow exp log exp2 log2 sqrt inversesqrt abs sign"
		" floor trunc round roundEven ceil fract mod modf min max clamp mix step isnan isinf floatBitsToInt floatBitsToUint"
		" intBitsToFloat uintBitsToFloat length distance dot cross normalize reflect refract faceforward matrixCompMult outerProduct"
		" transpose determinant inverse lessThan greaterThan lessThanEqual greaterThanEqual equal notEqual any all not"
		" textureSize texture textureLod textureProj textureGrad texelFetch dFdx dFdy fwidth PI TAU E TEXTURE ";

struct Mode {
	const char *name;
	Kind kind;
	void (*apply)(Shader &shader);
};

constexpr Mode kModes[] = {
	{ "blend_mix", Kind::SPATIAL, [](Shader &s) { s.blend = Blend::MIX; } },
	{ "blend_add", Kind::SPATIAL, [](Shader &s) { s.blend = Blend::ADD; } },
	{ "depth_draw_never", Kind::SPATIAL, [](Shader &s) { s.depth_draw = false; } },
	{ "depth_test_disabled", Kind::SPATIAL, [](Shader &s) { s.depth_test = false; } },
	{ "cull_back", Kind::SPATIAL, [](Shader &s) { s.cull = Cull::BACK; } },
	{ "cull_disabled", Kind::SPATIAL, [](Shader &s) { s.cull = Cull::DISABLED; } },
	{ "unshaded", Kind::SPATIAL, [](Shader &s) { s.unshaded = true; } },
	// handled where the code is written
	{ "skip_vertex_transform", Kind::SPATIAL, nullptr },
	{ "shadows_disabled", Kind::SPATIAL, nullptr },
	{ "ambient_light_disabled", Kind::SPATIAL, nullptr },
	{ "specular_disabled", Kind::SPATIAL, nullptr },
	// nothing to switch: there is no fog
	{ "fog_disabled", Kind::SPATIAL, nullptr },
	{ "unshaded", Kind::CANVAS_ITEM, nullptr },
	{ "skip_vertex_transform", Kind::CANVAS_ITEM, nullptr },
};

struct Hint {
	const char *name;
	void (*apply)(Uniform &uniform);
};

constexpr Hint kHints[] = {
	{ "source_color", [](Uniform &u) { u.source_color = true; } },
	{ "repeat_enable", [](Uniform &u) { u.repeat = true; } },
	{ "repeat_disable", [](Uniform &u) { u.repeat = false; } },
	{ "filter_nearest", [](Uniform &u) { u.linear = u.mipmaps = false; } },
	{ "filter_linear", [](Uniform &u) { u.linear = true, u.mipmaps = false; } },
	{ "filter_nearest_mipmap", [](Uniform &u) { u.linear = false, u.mipmaps = true; } },
	{ "filter_linear_mipmap", [](Uniform &u) { u.linear = u.mipmaps = true; } },
	{ "hint_default_white", [](Uniform &u) { u.missing = Uniform::WHITE; } },
	{ "hint_default_black", [](Uniform &u) { u.missing = Uniform::BLACK; } },
	{ "hint_default_transparent", [](Uniform &u) { u.missing = Uniform::TRANSPARENT; } },
	{ "hint_range", nullptr }, // for editors
};

struct UniformType {
	const char *name;
	Type type;
	int parts;
};

constexpr UniformType kUniformTypes[] = {
	{ "bool", Type::BOOL, 1 }, { "int", Type::INT, 1 }, { "uint", Type::UINT, 1 }, { "float", Type::FLOAT, 1 },
	{ "ivec2", Type::INT, 2 }, { "ivec3", Type::INT, 3 }, { "ivec4", Type::INT, 4 },
	{ "vec2", Type::FLOAT, 2 }, { "vec3", Type::FLOAT, 3 }, { "vec4", Type::FLOAT, 4 },
	{ "mat3", Type::MATRIX, 3 }, { "mat4", Type::MATRIX, 4 }, { "sampler2D", Type::SAMPLER, 1 },
};

} // namespace godot::shading
