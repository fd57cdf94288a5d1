#include "render/target.h"

#include "render/gl_tables.h"

#include <algorithm>
#include <map>
#include <string>

namespace godot::render {

namespace {

constexpr const char *kVertex = R"(#version 330 core
void main() {
	gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0, 0.0, 1.0);
}
)";

// Joins the samples of each pixel; a world with fewer pixels is stretched. Over a clear background colours come out
// multiplied by alpha.
constexpr const char *kFragment = R"(
#if SAMPLES > 1
uniform sampler2DMS world;
vec4 pixel(ivec2 at) {
	vec4 sum = vec4(0.0);
	for (int i = 0; i < SAMPLES; i++)
		sum += texelFetch(world, at, i);
	return sum / float(SAMPLES);
}
#else
uniform sampler2D world;
vec4 pixel(ivec2 at) { return texelFetch(world, at, 0); }
#endif
uniform vec2 scale; // pixels of the world for one of the picture
uniform ivec2 last;
out vec4 color;
void main() {
#if STRETCH
	vec2 at = gl_FragCoord.xy * scale - 0.5;
	ivec2 a = clamp(ivec2(floor(at)), ivec2(0), last), b = min(a + 1, last);
	vec2 part = fract(at);
	color = mix(mix(pixel(a), pixel(ivec2(b.x, a.y)), part.x), mix(pixel(ivec2(a.x, b.y)), pixel(b), part.x), part.y);
#else
	color = pixel(ivec2(gl_FragCoord.xy));
#endif
}
)";

GLuint program_for(int samples, bool stretch) {
	static GLuint programs[33][2] = {};
	GLuint &program = programs[samples][stretch];
	if (!program)
		program = gl::make_program(kVertex, "#version 330 core\n#define SAMPLES " + std::to_string(samples) + "\n#define STRETCH " + std::to_string(stretch) + kFragment);
	return program;
}

} // namespace

Target::~Target() {
	drop();
}

void Target::drop() {
	for (const GLuint id : { frame, world_frame })
		if (id)
			glDeleteFramebuffers(1, &id);
	for (const GLuint id : { texture, world_color })
		if (id)
			glDeleteTextures(1, &id);
	if (world_depth)
		glDeleteRenderbuffers(1, &world_depth);
	frame = texture = world_frame = world_color = world_depth = 0;
}

// Drivers may round the number up, or not go that high.
int Target::possible_samples(int wanted) {
	static std::map<int, int> &known = *new std::map<int, int>;
	int &possible = known[wanted];
	if (possible || wanted <= 1)
		return std::max(possible, 1);
	GLint most_color = 1, most_depth = 1, given = 0;
	glGetIntegerv(GL_MAX_COLOR_TEXTURE_SAMPLES, &most_color);
	glGetIntegerv(GL_MAX_SAMPLES, &most_depth);
	GLuint trial = 0;
	glGenTextures(1, &trial);
	glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, trial);
	glTexImage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, std::min({ wanted, most_color, most_depth }), GL_RGBA8, 4, 4, GL_TRUE);
	glGetTexLevelParameteriv(GL_TEXTURE_2D_MULTISAMPLE, 0, GL_TEXTURE_SAMPLES, &given);
	glDeleteTextures(1, &trial);
	return possible = std::max(given, 1);
}

void Target::fit(const Vector2i &to, float world_scale, int wanted_samples, bool keep_world) {
	const int world_samples = possible_samples(wanted_samples);
	const Vector2i world(std::max(int(float(to.x) * world_scale), 1), std::max(int(float(to.y) * world_scale), 1));
	if (size == to && world_size == world && samples == world_samples && keeps_world == keep_world)
		return;
	drop();
	size = to;
	world_size = world;
	samples = world_samples;
	keeps_world = keep_world;
	shown = 0;

	glActiveTexture(GL_TEXTURE0 + gl::kScratchUnit);
	glGenTextures(1, &texture);
	glBindTexture(GL_TEXTURE_2D, texture);
	glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size.x, size.y, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
	glGenFramebuffers(1, &frame);
	glBindFramebuffer(GL_FRAMEBUFFER, frame);
	glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);

	const GLenum kind = samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
	if (samples > 1 || world != size || keeps_world) {
		glGenTextures(1, &world_color);
		glBindTexture(kind, world_color);
	}
	if (samples > 1) {
		glTexImage2DMultisample(kind, samples, GL_RGBA8, world.x, world.y, GL_TRUE);
	} else if (world_color) {
		glTexImage2D(kind, 0, GL_RGBA8, world.x, world.y, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
		glTexParameteri(kind, GL_TEXTURE_MAX_LEVEL, 0);
	}
	glGenRenderbuffers(1, &world_depth);
	glBindRenderbuffer(GL_RENDERBUFFER, world_depth);
	glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, GL_DEPTH_COMPONENT24, world.x, world.y);
	glGenFramebuffers(1, &world_frame);
	glBindFramebuffer(GL_FRAMEBUFFER, world_frame);
	glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, kind, world_color ? world_color : texture, 0);
	glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, world_depth);
	glActiveTexture(GL_TEXTURE0);
}

void Target::finish_world() {
	if (!world_color)
		return;
	const GLuint program = program_for(samples, world_size != size);
	static GLuint no_attributes = 0;
	if (!no_attributes)
		glGenVertexArrays(1, &no_attributes);
	glBindFramebuffer(GL_FRAMEBUFFER, frame);
	glViewport(0, 0, size.x, size.y);
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_CULL_FACE);
	glDisable(GL_BLEND);
	glUseProgram(program);
	glUniform2f(glGetUniformLocation(program, "scale"), float(world_size.x) / float(size.x), float(world_size.y) / float(size.y));
	glUniform2i(glGetUniformLocation(program, "last"), world_size.x - 1, world_size.y - 1);
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D, world_color);
	glBindSampler(0, 0);
	glBindVertexArray(no_attributes);
	glDrawArrays(GL_TRIANGLES, 0, 3);
}

} // namespace godot::render
