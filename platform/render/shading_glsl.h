// The GLSL that goes around a shader's own code. For shading_language.cpp alone.
#pragma once

namespace godot::shading {

// The code that compiles a source defines _SHADOWS and _LAMPS, since software drivers run through both sides of an "if",
// _SOFTWARE, which makes do with less for each pixel, and _SRGB, where shaders take and give colours as sRGB.
constexpr const char *kHead = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
const float PI = 3.14159265358979, TAU = 6.28318530717959, E = 2.71828182845905;
)";

// In GLSL smoothstep is undefined when the first edge is the higher one; shaders rely on it.
constexpr const char *kSmoothstep = R"(
float _smoothstep(float a, float b, float x) { float t = clamp((x - a) / (b - a), 0.0, 1.0); return t * t * (3.0 - 2.0 * t); }
vec2 _smoothstep(vec2 a, vec2 b, vec2 x) { vec2 t = clamp((x - a) / (b - a), 0.0, 1.0); return t * t * (3.0 - 2.0 * t); }
vec3 _smoothstep(vec3 a, vec3 b, vec3 x) { vec3 t = clamp((x - a) / (b - a), 0.0, 1.0); return t * t * (3.0 - 2.0 * t); }
vec4 _smoothstep(vec4 a, vec4 b, vec4 x) { vec4 t = clamp((x - a) / (b - a), 0.0, 1.0); return t * t * (3.0 - 2.0 * t); }
vec2 _smoothstep(float a, float b, vec2 x) { return _smoothstep(vec2(a), vec2(b), x); }
vec3 _smoothstep(float a, float b, vec3 x) { return _smoothstep(vec3(a), vec3(b), x); }
vec4 _smoothstep(float a, float b, vec4 x) { return _smoothstep(vec4(a), vec4(b), x); }
)";

constexpr const char *kColorTexture = R"(
vec3 _linear(vec3 c) { return mix(pow((c + 0.055) / 1.055, vec3(2.4)), c / 12.92, lessThan(c, vec3(0.04045))); }
vec4 _texel(vec4 c) { return bool(_SRGB) ? c : vec4(_linear(c.rgb), c.a); }
)";

constexpr const char *kSpatialVertex = R"(
layout(location = 0) in vec3 _in_vertex;
layout(location = 1) in vec3 _in_normal;
layout(location = 2) in vec4 _in_color;
layout(location = 3) in vec2 _in_uv;
layout(location = 4) in vec2 _in_uv2;
layout(location = 5) in vec4 _in_x;
layout(location = 6) in vec4 _in_y;
layout(location = 7) in vec4 _in_z;
layout(location = 8) in vec4 _in_instance_color;
layout(location = 9) in vec4 _in_instance_custom;
mat4 _model() { return transpose(mat4(_in_x, _in_y, _in_z, vec4(0.0, 0.0, 0.0, 1.0))); }
// right for uneven scales too, and for mirrored ones
vec3 _turn(mat3 m, vec3 n) {
	vec3 c = cross(m[1], m[2]);
	return (c * n.x + cross(m[2], m[0]) * n.y + cross(m[0], m[1]) * n.z) * sign(dot(m[0], c));
}
)";

constexpr const char *kPicture = R"(
out vec4 _out;
// sRGB out of linear light, by roots: quicker than powers, wrong by less than half a step of 8 bits
#if _SOFTWARE
vec3 _srgb(vec3 c) { // near black by one and a half
	vec3 a = sqrt(max(c, 0.0));
	return ((0.216915 * a - 0.540546) * a + 1.357475) * a - 0.031963;
}
#else
vec3 _srgb(vec3 c) {
	c = clamp(c, 0.0, 1.0);
	vec3 a = sqrt(c), b = sqrt(a), d = sqrt(b);
	return mix(0.662002687 * a + 0.684122060 * b - 0.323583601 * d - 0.0225411470 * c, 12.92 * c, lessThan(c, vec3(0.0031308)));
}
#endif
)";

// The edge is softened by two bilinear samples, one texel apart; in software by one. No shadow beyond its reach.
constexpr const char *kSunShade = R"(
#if _SHADOWS
uniform sampler2DShadow _shadow_map;
in vec3 _v_shadow;
float _sun_shade() {
#if _SOFTWARE
	float lit = texture(_shadow_map, _v_shadow) * 2.0;
#else
	float lit = texture(_shadow_map, _v_shadow - vec3(_shadow_span.zz, 0.0)) + texture(_shadow_map, _v_shadow + vec3(_shadow_span.zz, 0.0));
#endif
	float fade = clamp((-_v_vertex.z - _shadow_span.x) * _shadow_span.y, 0.0, 1.0);
	return 1.0 - _sun_color.w * (1.0 - lit * 0.5) * (1.0 - fade);
}
#else
float _sun_shade() { return 1.0; }
#endif
)";

// Colours carry the factor pi that shaders divide by.
constexpr const char *kLights = R"(
#if _LAMPS
uniform int _lamp_mask; // one bit for each that reaches what is drawn
#endif
void _add_light();
vec3 _sunlight;
void _add_lights(float sun_shade) {
	LIGHT = _sun_direction.xyz;
	LIGHT_COLOR = _sun_color.rgb * PI;
	LIGHT_IS_DIRECTIONAL = true;
	ATTENUATION = sun_shade;
	_add_light();
	_sunlight = DIFFUSE_LIGHT;
#if _LAMPS
	for (int i = 0; (_lamp_mask >> i) != 0; i++) {
		if (((_lamp_mask >> i) & 1) == 0)
			continue;
		vec4 place = _lamps[2 * i], color = _lamps[2 * i + 1];
		LIGHT_IS_DIRECTIONAL = place.w == 0.0;
		LIGHT_COLOR = color.rgb * PI;
		vec3 way = LIGHT_IS_DIRECTIONAL ? place.xyz : place.xyz - _v_vertex;
		float far = length(way), reach = far * place.w;
		LIGHT = way / far;
		reach = max(1.0 - reach * reach * reach * reach, 0.0);
		ATTENUATION = LIGHT_IS_DIRECTIONAL ? 1.0 : reach * reach * pow(max(far, 0.0001), -color.w);
		_add_light();
	}
#endif
}
)";

// The light that has added up becomes the pixel's colour. In sRGB a sun with shadows is drawn by itself, over all the rest.
constexpr const char *kLitPixel = R"(
#if _SRGB && _SHADOWS
	vec3 _rest = _srgb(ALBEDO * (DIFFUSE_LIGHT - _sunlight) + EMISSION);
	_out = vec4(max(_rest, 0.0) + _srgb(ALBEDO * _sunlight + SPECULAR_LIGHT), ALPHA);
#else
	_out = vec4(_srgb(ALBEDO * DIFFUSE_LIGHT + SPECULAR_LIGHT + EMISSION), ALPHA);
#endif
)";

constexpr const char *kOwnLight = "void _add_light() { light(); }\n";

constexpr const char *kPlainLight = R"(
void _add_light() {
	float lit = max(dot(NORMAL, LIGHT), 0.0);
	vec3 light = LIGHT_COLOR * (ATTENUATION * lit / PI);
	DIFFUSE_LIGHT += light * (1.0 - METALLIC);
	vec3 between = normalize(LIGHT + VIEW);
	float a = max(ROUGHNESS * ROUGHNESS, 0.002), n = max(dot(NORMAL, between), 0.0), l = dot(LIGHT, between);
	float d = n * n * (a * a - 1.0) + 1.0;
	SPECULAR_LIGHT += light * mix(vec3(0.16 * SPECULAR * SPECULAR), ALBEDO, METALLIC) * (SPECULAR_AMOUNT * a * a / (d * d * max(l * l, 0.1) * (4.0 * a + 2.0)));
}
)";

constexpr const char *kCanvasVertex = R"(
layout(location = 0) in vec2 _in_vertex;
layout(location = 1) in vec2 _in_uv;
layout(location = 2) in vec4 _in_color;
uniform mat4 _canvas; // the item's own units to clip space
uniform sampler2D TEXTURE;
)";

} // namespace godot::shading
