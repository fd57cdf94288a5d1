#include "render/gl.h"

#include "core/log.h"
#include "render/gl_tables.h"
#include "render/mesh_data.h"

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace godot::gl {

bool in_software = false;

namespace {

constexpr int kSmallestWindow = 320; // pixels, both ways

enum class State { CLOSED, OPEN, FORBIDDEN, FAILED };
State state = State::CLOSED;
SDL_Window *the_window = nullptr;
bool has_screen = false;

// While SDL looks for a display, Wayland's library may print an error of its own when there is
// none. The caller says it better.
void hush_wayland() {
	using Handler = void (*)(const char *format, va_list values);
	if (const auto set_handler = reinterpret_cast<void (*)(Handler)>(dlsym(RTLD_DEFAULT, "wl_log_set_handler_client")))
		set_handler([](const char *format, va_list values) {
			if (state != State::CLOSED)
				vfprintf(stderr, format, values);
		});
}

std::string open_context(const std::string &title, int width, int height, bool visible) {
	if (visible && !std::getenv("SDL_VIDEODRIVER")) {
		SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"); // a window like any other
	} else if (!visible) {
		SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
	}
	hush_wayland();
	if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
		return SDL_GetError();
	const char *driver = SDL_GetCurrentVideoDriver();
	const char *asked = std::getenv("SDL_VIDEODRIVER");
	if (visible && driver && std::strcmp(driver, "offscreen") == 0 && !(asked && std::strstr(asked, "offscreen")))
		return "there is no display";

	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
	SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // pictures are drawn in buffers of their own
	the_window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
			SDL_WINDOW_OPENGL | (visible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN));
	if (!the_window)
		return SDL_GetError();
	if (visible) // unless a smaller one was asked for
		SDL_SetWindowMinimumSize(the_window, std::min(width, kSmallestWindow), std::min(height, kSmallestWindow));
	if (!SDL_GL_CreateContext(the_window))
		return std::string("no OpenGL 3.3: ") + SDL_GetError();
	if (!epoxy_has_gl_extension("GL_ARB_ES3_compatibility"))
		return "the graphics driver is too old: it lacks GL_ARB_ES3_compatibility";
	SDL_GL_SetSwapInterval(visible ? 1 : 0);
	glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
	glPixelStorei(GL_PACK_ALIGNMENT, 1);
	return "";
}

bool is_software(const char *renderer) {
	return std::ranges::any_of(std::initializer_list<const char *>{ "llvmpipe", "softpipe", "swrast", "Software Rasterizer", "SwiftShader" },
			[renderer](const char *name) { return std::strstr(renderer, name); });
}

bool finish_opening(const std::string &fault) {
	state = fault.empty() ? State::OPEN : State::FAILED;
	if (fault.empty())
		in_software = is_software(reinterpret_cast<const char *>(glGetString(GL_RENDERER)));
	return fault.empty();
}

} // namespace

bool open_window(const std::string &title, int width, int height, std::string *why) {
	if (state == State::OPEN)
		return true;
	std::string fault = state == State::FORBIDDEN ? "drawing is switched off" : open_context(title, width, height, true);
	if (why)
		*why = fault;
	has_screen = fault.empty();
	if (has_screen)
		SDL_StopTextInput(); // until a text field is in use: an input method would swallow the keys that steer
	return finish_opening(fault);
}

bool open() {
	if (state == State::CLOSED) {
		const std::string fault = open_context("", 64, 64, false);
		if (!finish_opening(fault))
			log_error("open", __FILE__, __LINE__, "Nothing can be drawn: " + fault + ".");
	}
	return state == State::OPEN;
}

void forbid() {
	if (state == State::CLOSED)
		state = State::FORBIDDEN;
}

bool is_open() {
	return state == State::OPEN;
}

bool is_forbidden() {
	return state == State::FORBIDDEN;
}

bool is_minimized() {
	return is_shown() && (SDL_GetWindowFlags(the_window) & SDL_WINDOW_MINIMIZED);
}

bool is_shown() {
	return has_screen;
}

SDL_Window *window() {
	return the_window;
}

GLuint make_program(const std::string &vertex, const std::string &fragment, std::string *log) {
	const GLuint program = glCreateProgram();
	std::string faults;
	for (const auto &[stage, text] : { std::pair(GL_VERTEX_SHADER, &vertex), std::pair(GL_FRAGMENT_SHADER, &fragment) }) {
		const GLuint shader = glCreateShader(GLenum(stage));
		const char *source = text->c_str();
		glShaderSource(shader, 1, &source, nullptr);
		glCompileShader(shader);
		GLint fine = 0;
		glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
		if (!fine && faults.empty()) {
			char buffer[4096] = "";
			glGetShaderInfoLog(shader, sizeof buffer, nullptr, buffer);
			faults = buffer;
		}
		glAttachShader(program, shader);
		glDeleteShader(shader); // lives on with the program
	}
	if (faults.empty()) {
		glLinkProgram(program);
		GLint fine = 0;
		glGetProgramiv(program, GL_LINK_STATUS, &fine);
		if (fine) {
			const GLuint block = glGetUniformBlockIndex(program, "_Frame");
			if (block != GL_INVALID_INDEX)
				glUniformBlockBinding(program, block, 0);
			return program;
		}
		char buffer[4096] = "";
		glGetProgramInfoLog(program, sizeof buffer, nullptr, buffer);
		faults = buffer;
	}
	glDeleteProgram(program);
	if (log)
		*log = faults;
	else
		log_error("make_program", __FILE__, __LINE__, faults);
	return 0;
}

// --- textures ---

namespace {

struct Upload {
	GLuint id = 0;
	uint32_t version = 0;
};
NumberTable<Upload> &uploads = *new NumberTable<Upload>;

struct PixelFormat {
	GLint internal;
	GLenum format;
	GLint swizzle[4];
};

PixelFormat format_of(Image::Format format) {
	switch (format) {
		case Image::FORMAT_L8:
			return { GL_R8, GL_RED, { GL_RED, GL_RED, GL_RED, GL_ONE } };
		case Image::FORMAT_LA8:
			return { GL_RG8, GL_RG, { GL_RED, GL_RED, GL_RED, GL_GREEN } };
		case Image::FORMAT_R8:
			return { GL_R8, GL_RED, { GL_RED, GL_ZERO, GL_ZERO, GL_ONE } };
		case Image::FORMAT_RG8:
			return { GL_RG8, GL_RG, { GL_RED, GL_GREEN, GL_ZERO, GL_ONE } };
		case Image::FORMAT_RGB8:
			return { GL_RGB8, GL_RGB, { GL_RED, GL_GREEN, GL_BLUE, GL_ONE } };
		default:
			return { GL_RGBA8, GL_RGBA, { GL_RED, GL_GREEN, GL_BLUE, GL_ALPHA } };
	}
}

void upload(GLuint id, const Image &image) {
	const PixelFormat format = format_of(image.get_format());
	glActiveTexture(GL_TEXTURE0 + kScratchUnit);
	glBindTexture(GL_TEXTURE_2D, id);
	glTexImage2D(GL_TEXTURE_2D, 0, format.internal, image.get_width(), image.get_height(), 0, format.format, GL_UNSIGNED_BYTE, image._get_bytes().data());
	glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, format.swizzle);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, image.has_mipmaps() ? 1000 : 0);
	if (image.has_mipmaps())
		glGenerateMipmap(GL_TEXTURE_2D);
	glActiveTexture(GL_TEXTURE0);
}

} // namespace

GLuint plain_texture(uint32_t rgba) {
	static std::vector<std::pair<uint32_t, GLuint>> &known = *new std::vector<std::pair<uint32_t, GLuint>>;
	for (const auto &[color, id] : known)
		if (color == rgba)
			return id;
	GLuint id = 0;
	glGenTextures(1, &id);
	glActiveTexture(GL_TEXTURE0 + kScratchUnit);
	glBindTexture(GL_TEXTURE_2D, id);
	glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &rgba);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
	glActiveTexture(GL_TEXTURE0);
	known.emplace_back(rgba, id);
	return id;
}

GLuint texture(const Texture2D *texture) {
	if (!texture)
		return plain_texture(0xffffffff);
	if (const GLuint live = texture->_live_gl_texture())
		return live;
	if (texture->_gpu && uploads[texture->_gpu].version == texture->_get_version())
		return uploads[texture->_gpu].id;
	const Image *image = texture->_pixels();
	if (!image || image->is_empty())
		return plain_texture(0);
	if (!texture->_gpu) {
		texture->_gpu = uploads.add({});
		glGenTextures(1, &uploads[texture->_gpu].id);
	}
	Upload &known = uploads[texture->_gpu];
	known.version = texture->_get_version();
	upload(known.id, *image);
	return known.id;
}

void drop_texture(uint32_t number) {
	glDeleteTextures(1, &uploads[number].id);
	uploads.remove(number);
}

GLuint sampler(Filter filter, bool repeat) {
	static GLuint samplers[4][2] = {};
	GLuint &id = samplers[int(filter)][repeat];
	if (!id) {
		constexpr GLint kSmaller[] = { GL_NEAREST, GL_LINEAR, GL_NEAREST_MIPMAP_LINEAR, GL_LINEAR_MIPMAP_LINEAR };
		const bool is_linear = filter == Filter::LINEAR || filter == Filter::LINEAR_MIPMAP;
		glGenSamplers(1, &id);
		glSamplerParameteri(id, GL_TEXTURE_MIN_FILTER, kSmaller[int(filter)]);
		glSamplerParameteri(id, GL_TEXTURE_MAG_FILTER, is_linear ? GL_LINEAR : GL_NEAREST);
		for (GLenum side : { GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T })
			glSamplerParameteri(id, side, repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
	}
	return id;
}

} // namespace godot::gl
