// What all shaders of one picture share: the block as GLSL sees it, and the same block for the CPU.
#pragma once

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

} // namespace godot::render
