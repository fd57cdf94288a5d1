#include "render/buffers.h"

#include "render/gl_tables.h"
#include "render/mesh_data.h"

namespace godot::render {

Counts counts;

namespace {

struct Surface {
	GLuint vertex_array = 0, vertices = 0, indices = 0;
	GLsizei count = 0;
	GLenum mode = GL_TRIANGLES;
};
gl::NumberTable<Surface> &surfaces = *new gl::NumberTable<Surface>;

constexpr GLuint kFirstInstanceAttribute = 5; // three rows of the transform, colour, custom data

const Surface &surface_of(const SurfaceData &data) {
	if (data.gpu.number)
		return surfaces[data.gpu.number];
	Surface s;
	constexpr GLenum kModes[] = { GL_POINTS, GL_LINES, GL_LINE_STRIP, GL_TRIANGLES, GL_TRIANGLE_STRIP };
	s.mode = kModes[data.primitive];
	s.count = GLsizei(data.element_count());
	glGenVertexArrays(1, &s.vertex_array);
	glBindVertexArray(s.vertex_array);
	glGenBuffers(1, &s.vertices);
	glBindBuffer(GL_ARRAY_BUFFER, s.vertices);
	glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(data.vertices.size() * sizeof(MeshVertex)), data.vertices.data(), GL_STATIC_DRAW);
	constexpr struct {
		GLint parts;
		GLenum type;
		GLboolean normalised;
		size_t offset;
	} kAttributes[] = {
		{ 3, GL_FLOAT, GL_FALSE, offsetof(MeshVertex, position) },
		{ 4, GL_INT_2_10_10_10_REV, GL_TRUE, offsetof(MeshVertex, normal) },
		{ 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(MeshVertex, color) },
		{ 2, GL_FLOAT, GL_FALSE, offsetof(MeshVertex, uv) },
		{ 2, GL_FLOAT, GL_FALSE, offsetof(MeshVertex, uv2) },
	};
	for (GLuint i = 0; i < std::size(kAttributes); i++) {
		const auto &a = kAttributes[i];
		glEnableVertexAttribArray(i);
		glVertexAttribPointer(i, a.parts, a.type, a.normalised, sizeof(MeshVertex), reinterpret_cast<const void *>(a.offset));
	}
	for (GLuint i = kFirstInstanceAttribute; i < kFirstInstanceAttribute + 5; i++) {
		glEnableVertexAttribArray(i);
		glVertexAttribDivisor(i, 1);
	}
	if (!data.indices.empty()) {
		glGenBuffers(1, &s.indices);
		glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, s.indices);
		glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(data.indices.size() * sizeof(uint32_t)), data.indices.data(), GL_STATIC_DRAW);
	}
	glBindVertexArray(0);
	data.gpu.number = surfaces.add(s);
	return surfaces[data.gpu.number];
}

} // namespace

void draw_instances(const SurfaceData &data, GLuint buffer, uint32_t first, uint32_t count) {
	const Surface &s = surface_of(data);
	if (!s.count || !count)
		return;
	glBindVertexArray(s.vertex_array);
	glBindBuffer(GL_ARRAY_BUFFER, buffer);
	for (GLuint i = 0; i < 5; i++)
		glVertexAttribPointer(kFirstInstanceAttribute + i, 4, GL_FLOAT, GL_FALSE, sizeof(MultiMeshItem), reinterpret_cast<const void *>(first * sizeof(MultiMeshItem) + i * 4 * sizeof(float)));
	if (s.indices)
		glDrawElementsInstanced(s.mode, s.count, GL_UNSIGNED_INT, nullptr, GLsizei(count));
	else
		glDrawArraysInstanced(s.mode, 0, s.count, GLsizei(count));
	counts.own_calls++;
	counts.primitives += uint64_t(s.count / 3) * count;
}

void draw_with_an_instance_a_vertex(const SurfaceData &data, GLuint buffer) {
	glBindVertexArray(surface_of(data).vertex_array);
	for (GLuint i = kFirstInstanceAttribute; i < kFirstInstanceAttribute + 5; i++)
		glVertexAttribDivisor(i, 0);
	draw_instances(data, buffer, 0, 1);
}

void write_instances(GLuint &buffer, const std::vector<MultiMeshItem> &items) {
	if (!buffer)
		glGenBuffers(1, &buffer);
	glBindBuffer(GL_ARRAY_BUFFER, buffer);
	glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(items.size() * sizeof(MultiMeshItem)), items.data(), GL_STREAM_DRAW);
}

void write_again(const SurfaceData &data) {
	if (!data.gpu.number)
		return; // it is uploaded when it's first drawn
	Surface &s = surfaces[data.gpu.number];
	s.count = GLsizei(data.element_count());
	glBindVertexArray(s.vertex_array);
	glBindBuffer(GL_ARRAY_BUFFER, s.vertices);
	glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(data.vertices.size() * sizeof(MeshVertex)), data.vertices.data(), GL_STREAM_DRAW);
	if (s.indices)
		glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(data.indices.size() * sizeof(uint32_t)), data.indices.data(), GL_STREAM_DRAW);
}

void drop_surface(uint32_t number) {
	const Surface &s = surfaces[number];
	glDeleteVertexArrays(1, &s.vertex_array);
	glDeleteBuffers(1, &s.vertices);
	glDeleteBuffers(1, &s.indices);
	surfaces.remove(number);
}

} // namespace godot::render
