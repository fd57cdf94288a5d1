// The buffers that a viewport is drawn into.
#pragma once

#include "render/gl.h"

#include <godot_cpp/variant/vector2i.hpp>

#include <cstdint>

namespace godot::render {

struct Target {
	Vector2i size, world_size; // the 3D world may have fewer pixels
	int samples = 0;
	bool keeps_world = false; // the 3D world's picture is kept beside the one with the canvas over it
	uint64_t shown = 0; // what the kept world shows, as a number; 0: nothing yet

	GLuint frame = 0, texture = 0; // the finished picture
	GLuint world_frame = 0, world_depth = 0; // the 3D world
	GLuint world_color = 0; // before its samples are joined; 0: the world is drawn into the picture itself

	Target() = default;
	Target(const Target &) = delete;
	~Target();
	void fit(const Vector2i &to, float world_scale, int wanted_samples, bool keep_world); // all contents are lost when something changes
	void finish_world(); // puts the 3D world's buffers into the picture

private:
	void drop();
	static int possible_samples(int wanted);
};

} // namespace godot::render
