// The frame: which viewports are drawn, in which order, and the window.

#include "render/renderer.h"

#include "render/buffers.h"
#include "render/gl_tables.h"
#include "render/mesh_data.h"
#include "render/picture.h"
#include "render/server.h"
#include "render/surface_look.h"
#include "render/target.h"

#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

#include <SDL2/SDL.h>

#include <chrono>

namespace godot::render {

std::vector<Viewport *> &viewports(); // in the tree, parents before children

void (*draw_canvas)(Viewport *viewport, int width, int height) = nullptr;
bool (*canvas_moves)(Viewport *viewport, int width, int height) = nullptr;

namespace {

double now_ms() {
	using namespace std::chrono;
	return duration<double, std::milli>(steady_clock::now().time_since_epoch()).count();
}

void drop_retired() {
	if (gl::is_open()) {
		for (const RetiredGpu &gone : retired_gpu()) {
			if (gone.kind == GpuKind::TEXTURE) {
				gl::drop_texture(gone.number);
			} else if (gone.kind == GpuKind::MATERIAL) {
				drop_material(gone.number);
			} else if (gone.kind == GpuKind::SHADER) {
				drop_shader(gone.number);
			} else if (gone.kind == GpuKind::SURFACE) {
				drop_surface(gone.number);
			}
		}
	}
	retired_gpu().clear();
}

// --- viewports ---

bool is_paused(const Viewport *viewport) {
	return viewport->is_inside_tree() && viewport->get_tree()->is_paused();
}

void finish_drawing(Viewport *viewport, double start) {
	viewport->_owed = false;
	viewport->_drawn();
	viewport->_cpu_ms = now_ms() - start;
	if (viewport->_measures_time) {
		glFinish();
		viewport->_gpu_ms = now_ms() - start;
	}
}

void draw_viewport(Viewport *viewport) {
	const Vector2i size = viewport->_get_pixels();
	if (size.x <= 0 || size.y <= 0)
		return;
	const double start = now_ms();
	if (!viewport->_target)
		viewport->_target.reset(new Target);
	Target &target = *viewport->_target;
	Camera3D *camera = viewport->get_camera_3d();
	constexpr int kSamples[] = { 1, 2, 4, 8 };
	const bool is_clear = viewport->has_transparent_background();
	const bool stops = gl::in_software && camera && is_paused(viewport); // a graphics card goes on with grass and water
	target.fit(size, camera ? viewport->get_scaling_3d_scale() : 1, camera ? kSamples[viewport->get_msaa_3d()] : 1, stops);
	if (camera) {
		const bool moves = draw_world(viewport, target, stops);
		if (!moves && !(canvas_moves && canvas_moves(viewport, size.x, size.y)))
			return finish_drawing(viewport, start);
		target.finish_world();
	} else {
		begin_flat_picture(size);
		glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
		glClearColor(is_clear ? 0 : clear_color.r, is_clear ? 0 : clear_color.g, is_clear ? 0 : clear_color.b, is_clear ? 0 : 1);
		glClear(GL_COLOR_BUFFER_BIT);
	}
	glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
	glViewport(0, 0, size.x, size.y);
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_CULL_FACE);
	glEnable(GL_BLEND);
	glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
	if (draw_canvas)
		draw_canvas(viewport, size.x, size.y);
	glDisable(GL_SCISSOR_TEST);
	glBindVertexArray(0);
	for (GLuint unit = 0; unit < 8; unit++)
		glBindSampler(unit, 0);
	finish_drawing(viewport, start);
}

// Viewports inside others come first: their pictures are shown there.
template <class F>
void each_viewport(const F &function) {
	const std::vector<Viewport *> &all = viewports();
	for (size_t i = all.size(); i-- > 0;)
		if (i < all.size()) // drawing one may remove others
			function(all[i]);
}

double last_setup_ms = 0;

void tell_counts() {
	Performance *performance = Performance::get_singleton();
	performance->_set_monitor(Performance::RENDER_TOTAL_OBJECTS_IN_FRAME, double(counts.objects));
	performance->_set_monitor(Performance::RENDER_TOTAL_PRIMITIVES_IN_FRAME, double(counts.primitives));
	performance->_set_monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME, double(counts.calls));
}

void follow_window(Window *root) {
	int width, height;
	SDL_GL_GetDrawableSize(gl::window(), &width, &height);
	if (width > 0 && height > 0 && root->get_size() != Vector2i(width, height))
		root->set_size(Vector2i(width, height));
}

void show(const Viewport *root) {
	if (!root->_target)
		return;
	int width, height;
	SDL_GL_GetDrawableSize(gl::window(), &width, &height);
	const Vector2i size = root->_target->size;
	glBindFramebuffer(GL_READ_FRAMEBUFFER, root->_target->frame);
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
	glBlitFramebuffer(0, 0, size.x, size.y, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
	SDL_GL_SwapWindow(gl::window());
}

} // namespace

void Drop::operator()(Target *target) const {
	delete target;
}

void count_draw(uint64_t calls, uint64_t primitives) {
	counts.calls += calls;
	counts.primitives += primitives;
}

double setup_ms() {
	return last_setup_ms;
}

void draw_frame() {
	static const StringName frame_pre_draw("frame_pre_draw"), frame_post_draw("frame_post_draw");
	RenderingServer *server = RenderingServer::get_singleton();
	const double start = now_ms();
	SceneTree *tree = SceneTree::_get_singleton();
	if (gl::is_shown() && tree)
		follow_window(tree->get_root());
	server->emit_signal(frame_pre_draw);
	drop_retired();
	last_setup_ms = now_ms() - start;
	if (gl::is_shown() && !gl::is_minimized()) {
		counts = {};
		each_viewport([](Viewport *viewport) {
			if (viewport->_is_due() || viewport->_owed) // owed: since the window was minimized
				draw_viewport(viewport);
		});
		tell_counts();
		if (tree)
			show(tree->get_root());
	} else {
		each_viewport([](Viewport *viewport) {
			if (viewport->_is_due()) {
				viewport->_owed = true;
				viewport->_drawn();
			}
		});
	}
	server->emit_signal(frame_post_draw);
}

Ref<Image> read_picture(Viewport *wanted) {
	if (!gl::open())
		return Ref<Image>();
	if (!gl::is_shown() || !wanted->_target || wanted->_owed) {
		drop_retired();
		counts = {};
		each_viewport([wanted](Viewport *viewport) {
			const bool is_inside = wanted->is_ancestor_of(viewport); // its picture may be shown in the wanted one
			if (viewport == wanted ? viewport->_owed || !viewport->_target : viewport->_owed && is_inside)
				draw_viewport(viewport);
		});
		if (!wanted->_target)
			draw_viewport(wanted); // outside the tree
		tell_counts();
	}
	if (!wanted->_target)
		return Ref<Image>();
	const Vector2i size = wanted->_target->size;
	std::vector<uint8_t> bytes(size_t(size.x) * size_t(size.y) * 4);
	glBindFramebuffer(GL_READ_FRAMEBUFFER, wanted->_target->frame);
	glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
	Ref<Image> image;
	image.instantiate();
	image->_take(size.x, size.y, Image::FORMAT_RGBA8, std::move(bytes));
	return image;
}

} // namespace godot::render
