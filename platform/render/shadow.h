// The sun's shadow: one map, drawn as the sun sees what the camera sees.
#pragma once

#include "render/frame_block.h"
#include "render/frustum.h"
#include "render/gl.h"

namespace godot {

class DirectionalLight3D;

namespace render {

struct ShadowMap {
	GLuint frame = 0, texture = 0;
	int size = 0;
	bool is_16bits = false;

	void fit(); // makes the texture fit the settings
};
extern ShadowMap shadow_map;

// What the sun looks at. `low` and `high`: the heights between which a surface can show a shadow.
struct ShadowView {
	FrameBlock frame = {};
	Side sides[5]; // none towards the sun: things there still cast their shadows into the view

	void aim(const DirectionalLight3D *sun, const Transform3D &eye, float near, float far, float low, float high, FrameBlock &r_picture);
	DrawBounds thrown(const DrawBounds &thing) const; // the thing and its whole shadow, down to the lowest surface that shows it

private:
	Vector3 toward_sun;
	float lowest = 0, blur = 0; // heights and metres
};

} // namespace render
} // namespace godot
