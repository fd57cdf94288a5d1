// The one OpenGL context of the process, and small helpers over it. The context stays open until the
// process ends: closing it costs time and makes the drivers look leaky.
#pragma once

#include <epoxy/gl.h>

#include <string>

struct SDL_Window;

namespace godot {

class Texture2D;

namespace gl {

// Opens a visible window with the context. False with the reason in one line when there is no display;
// SDL's "offscreen" driver is taken only when SDL_VIDEODRIVER asks for it.
bool open_window(const std::string &title, int width, int height, std::string *why = nullptr);

// Opens the context without a display, on first use. Everything that draws calls this first: it is false
// after `forbid()` (--headless) and where no OpenGL can be had (reported once).
bool open();
void forbid();

// Null until a context is open. Input events of this window are read with SDL_PollEvent.
SDL_Window *window();

// Compiles and links; 0 on a fault, whose text goes to `log` (or to the error log when that is null).
GLuint make_program(const std::string &vertex, const std::string &fragment, std::string *log = nullptr);

// The texture's picture on the GPU, uploaded again when it changed; plain white for null.
// Row 0 is the top: UV (0, 0) is the upper left corner, also for the texture of a viewport.
GLuint texture(const Texture2D *texture);

enum class Filter { NEAREST, LINEAR, NEAREST_MIPMAP, LINEAR_MIPMAP };
// Sampler objects decide filter and repeat, never the texture itself. Unbind with glBindSampler(unit, 0).
GLuint sampler(Filter filter, bool repeat);

} // namespace gl
} // namespace godot
