// What all shaders of one picture share: the block as GLSL sees it, and the same block for the CPU.
#pragma once

#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/transform3d.hpp>
#include <godot_cpp/variant/vector2i.hpp>

namespace godot::render {

constexpr int kMaxLamps = 8; // lights beside the sun that one picture takes; the nearest ones win

constexpr const char *kFrameBlock = R"(
layout(std140) uniform _Frame {
	mat4 _view, _inv_view, _projection, _inv_projection, _view_projection;
	mat4 _shadow; // view space to shadow texture and depth
	vec4 _ambient; // linear light
	vec4 _sun_direction; // towards the sun, view space; w: 1 under an orthogonal camera
	vec4 _sun_color; // linear x energy; w: opacity of the shadow, 0 = none
	vec4 _shadow_span; // where it begins to fade, 1 / length of the fade, one texel, offset along the normal in metres
	vec4 _viewport; // width, height, 1 / width, 1 / height
	vec4 _misc; // time in seconds, specular amount of the sun
	vec4 _lamps[16]; // two a lamp: place in view space and 1 / range; colour x energy and falloff. Range 0: a direction
};
)";

struct FrameBlock {
	float view[16], inv_view[16], projection[16], inv_projection[16], view_projection[16];
	float shadow[16];
	float ambient[4];
	float sun_direction[4];
	float sun_color[4];
	float shadow_span[4];
	float viewport[4];
	float misc[4];
	struct Lamp {
		float place[4], color[4];
	} lamps[kMaxLamps];
};

// Matrices are written column by column, as OpenGL takes them.
void multiply(const float a[16], const float b[16], float out[16]);
void set_projection(FrameBlock &f, bool flat, float x, float y, float near, float far); // half extents at distance 1, or of the flat picture
void set_view(FrameBlock &f, const Transform3D &camera); // call it after set_projection
void set_frame(FrameBlock &f, const Vector2i &size); // sets the time, too
void write_block(const FrameBlock &f); // for all shaders, until the next one

void put(float to[4], const Vector3 &v, float w);
Vector3 linear(const Color &color, float energy);

} // namespace godot::render
