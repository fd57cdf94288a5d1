#include "render/frame_block.h"

#include "core/clock.h"
#include "render/gl.h"

#include <algorithm>

namespace godot::render {

static void to_matrix(const Transform3D &t, float m[16]) {
	for (int c = 0; c < 4; c++) {
		const Vector3 column = c < 3 ? t.basis.get_column(c) : t.origin;
		m[c * 4] = column.x, m[c * 4 + 1] = column.y, m[c * 4 + 2] = column.z, m[c * 4 + 3] = float(c == 3);
	}
}

void multiply(const float a[16], const float b[16], float out[16]) {
	for (int c = 0; c < 4; c++)
		for (int r = 0; r < 4; r++)
			out[c * 4 + r] = a[r] * b[c * 4] + a[4 + r] * b[c * 4 + 1] + a[8 + r] * b[c * 4 + 2] + a[12 + r] * b[c * 4 + 3];
}

void set_projection(FrameBlock &f, bool flat, float x, float y, float near, float far) {
	float(&p)[16] = f.projection, (&i)[16] = f.inv_projection;
	std::fill_n(p, 16, 0.0f);
	std::fill_n(i, 16, 0.0f);
	const float depth = far - near;
	p[0] = 1 / x, p[5] = 1 / y, i[0] = x, i[5] = y;
	if (flat) {
		p[10] = -2 / depth, p[14] = -(far + near) / depth, p[15] = 1;
		i[10] = -depth / 2, i[14] = -(far + near) / 2, i[15] = 1;
	} else {
		p[10] = -(far + near) / depth, p[14] = -2 * far * near / depth, p[11] = -1;
		i[11] = 1 / p[14], i[14] = -1, i[15] = p[10] / p[14];
	}
}

void set_view(FrameBlock &f, const Transform3D &camera) {
	to_matrix(camera, f.inv_view);
	to_matrix(camera.inverse(), f.view);
	multiply(f.projection, f.view, f.view_projection);
}

void write_block(const FrameBlock &f) {
	static GLuint buffer = 0;
	if (!buffer)
		glGenBuffers(1, &buffer);
	glBindBuffer(GL_UNIFORM_BUFFER, buffer);
	glBufferData(GL_UNIFORM_BUFFER, sizeof f, &f, GL_STREAM_DRAW);
	glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
}

void put(float to[4], const Vector3 &v, float w) {
	to[0] = v.x, to[1] = v.y, to[2] = v.z, to[3] = w;
}

Vector3 linear(const Color &color, float energy) {
	const Color c = color.srgb_to_linear();
	return Vector3(c.r, c.g, c.b) * energy;
}

void set_frame(FrameBlock &f, const Vector2i &size) {
	f.viewport[0] = float(size.x), f.viewport[1] = float(size.y);
	f.viewport[2] = 1 / float(size.x), f.viewport[3] = 1 / float(size.y);
	f.misc[0] = float(double(clock_ticks_usec() % 3600000000u) / 1e6);
}

} // namespace godot::render
