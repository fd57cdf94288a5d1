// The drawing side of viewports: their worlds, cameras and pictures.

#include "core/clock.h"
#include "render/bind_value.h"
#include "render/renderer.h"
#include "render/target.h"
#include "render/world.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/light3d.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/visual_instance3d.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/classes/world_environment.hpp>

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(SubViewport)
ENGINE_CLASS_IMPL(ViewportTexture)

DrawWorld *draw_world_of(const Node *p_node) {
	Viewport *viewport = p_node->_get_viewport();
	return viewport ? &viewport->_get_world_3d()->drawn : nullptr;
}

namespace render {

void Drop::operator()(World3D *world) const {
	delete world;
}

std::vector<Viewport *> &viewports() {
	static std::vector<Viewport *> *all = new std::vector<Viewport *>;
	return *all;
}

// Moves everything below that is drawn in a 3D world to the world that its viewport has now.
static void change_world(Node *node) {
	if (VisualInstance3D *instance = Object::cast_to<VisualInstance3D>(node))
		instance->_change_world();
	if (Light3D *light = Object::cast_to<Light3D>(node))
		light->_join(light->_get_viewport()->_get_world_3d());
	if (WorldEnvironment *environment = Object::cast_to<WorldEnvironment>(node))
		environment->_join(environment->_get_viewport()->_get_world_3d());
	for (Node *child : node->_get_children()) {
		const Viewport *viewport = Object::cast_to<Viewport>(child);
		if (!viewport || !viewport->is_using_own_world_3d())
			change_world(child);
	}
}

} // namespace render

// --- Viewport ---

void Viewport::_bind_drawing() {
	ClassDB::bind_method(D_METHOD("get_texture"), &Viewport::get_texture);
	ClassDB::bind_method(D_METHOD("get_visible_rect"), &Viewport::get_visible_rect);
	ClassDB::bind_method(D_METHOD("get_camera_3d"), &Viewport::get_camera_3d);
	BIND_VALUE(Viewport, BOOL, own_world_3d, set_use_own_world_3d, is_using_own_world_3d);
	BIND_VALUE(Viewport, BOOL, transparent_bg, set_transparent_background, has_transparent_background);
	BIND_VALUE(Viewport, INT, msaa_3d, set_msaa_3d, get_msaa_3d);
	BIND_VALUE(Viewport, FLOAT, scaling_3d_scale, set_scaling_3d_scale, get_scaling_3d_scale);
}

void Viewport::_attach() {
	Node::_attach();
	render::viewports().push_back(this);
}

void Viewport::_detach() {
	std::erase(render::viewports(), this);
	Node::_detach();
}

render::World3D *Viewport::_get_world_3d() const {
	const Viewport *above = get_parent() ? get_parent()->_get_viewport() : nullptr;
	if (!uses_own_world && above)
		return above->_get_world_3d();
	if (!own_world)
		own_world.reset(new render::World3D);
	return own_world.get();
}

void Viewport::set_use_own_world_3d(bool p_enable) {
	if (uses_own_world == p_enable)
		return;
	uses_own_world = p_enable;
	if (!is_inside_tree())
		return;
	render::change_world(this);
	if (!p_enable && get_parent())
		own_world.reset();
}

void Viewport::_add_camera(Camera3D *p_camera, bool p_current) {
	cameras.push_back(p_camera);
	if (p_current || !camera)
		camera = p_camera;
}

void Viewport::_remove_camera(Camera3D *p_camera) {
	std::erase(cameras, p_camera);
	if (camera == p_camera)
		camera = _next_camera(p_camera);
}

Camera3D *Viewport::_next_camera(const Camera3D *p_but) const {
	for (Camera3D *other : cameras)
		if (other != p_but)
			return other;
	return nullptr;
}

Ref<ViewportTexture> Viewport::get_texture() const {
	if (ViewportTexture *known = Object::cast_to<ViewportTexture>(ObjectDB::get_instance(texture_id)))
		return Ref<ViewportTexture>(known);
	Ref<ViewportTexture> texture;
	texture.instantiate();
	texture->_set_viewport(const_cast<Viewport *>(this));
	texture_id = texture->get_instance_id();
	return texture;
}

Rect2 Viewport::get_visible_rect() const {
	return Rect2(Vector2(), _get_canvas_size());
}

RID Viewport::get_viewport_rid() const {
	return RID::_from(get_instance_id());
}

// --- Window ---

void Window::set_content_scale_size(const Vector2i &p_size) {
	ERR_FAIL_COND(p_size.x < 0 || p_size.y < 0);
	if (content_scale_size == p_size)
		return;
	content_scale_size = p_size;
	emit_signal("size_changed");
}

float Window::_get_canvas_scale() const {
	if (content_scale_size.x <= 0 || content_scale_size.y <= 0 || size.x <= 0 || size.y <= 0)
		return 1;
	return std::min(float(size.x) / float(content_scale_size.x), float(size.y) / float(content_scale_size.y));
}

// --- SubViewport ---

void SubViewport::_bind_methods() {
	BIND_VALUE(SubViewport, VECTOR2I, size, set_size, get_size);
	BIND_VALUE(SubViewport, VECTOR2I, size_2d_override, set_size_2d_override, get_size_2d_override);
	BIND_VALUE(SubViewport, BOOL, size_2d_override_stretch, set_size_2d_override_stretch, is_size_2d_override_stretch_enabled);
	BIND_VALUE(SubViewport, INT, render_target_update_mode, set_update_mode, get_update_mode);
	BIND_VALUE(SubViewport, INT, render_target_clear_mode, set_clear_mode, get_clear_mode);
}

void SubViewport::set_size(const Vector2i &p_size) {
	const Vector2i fitting = Vector2i(std::clamp(p_size.x, 2, 16384), std::clamp(p_size.y, 2, 16384));
	if (size == fitting)
		return;
	size = fitting;
	get_texture()->emit_changed(); // whatever shows it measures it again
	emit_signal("size_changed");
}

void SubViewport::set_size_2d_override(const Vector2i &p_size) {
	if (size_2d == p_size)
		return;
	size_2d = p_size;
	emit_signal("size_changed");
}

void SubViewport::set_size_2d_override_stretch(bool p_enable) {
	if (stretch_2d == p_enable)
		return;
	stretch_2d = p_enable;
	emit_signal("size_changed");
}

Vector2 SubViewport::_get_canvas_size() const {
	return size_2d.x > 0 && size_2d.y > 0 ? Vector2(size_2d) : Vector2(size);
}

float SubViewport::_get_canvas_scale() const {
	const Vector2 canvas = _get_canvas_size();
	return stretch_2d ? std::min(float(size.x) / canvas.x, float(size.y) / canvas.y) : 1.0f;
}

bool SubViewport::_is_due() const {
	const bool watched = _looked_at == 0 || _looked_at + 2 > engine_clock.frames; // the first picture is drawn before anything shows it
	return update_mode == UPDATE_ONCE || update_mode == UPDATE_ALWAYS || update_mode == UPDATE_WHEN_PARENT_VISIBLE || (update_mode == UPDATE_WHEN_VISIBLE && watched);
}

void SubViewport::_drawn() {
	if (update_mode == UPDATE_ONCE)
		update_mode = UPDATE_DISABLED;
}

// --- ViewportTexture ---

void ViewportTexture::_set_viewport(Viewport *p_viewport) {
	viewport = p_viewport->get_instance_id();
}

Viewport *ViewportTexture::_viewport() const {
	return Object::cast_to<Viewport>(ObjectDB::get_instance(viewport));
}

int32_t ViewportTexture::get_width() const {
	const Viewport *v = _viewport();
	return v ? v->_get_pixels().x : 0;
}

int32_t ViewportTexture::get_height() const {
	const Viewport *v = _viewport();
	return v ? v->_get_pixels().y : 0;
}

uint32_t ViewportTexture::_live_gl_texture() const {
	const Viewport *v = _viewport();
	if (!v)
		return 0;
	v->_looked_at = engine_clock.frames + 1;
	return v->_target ? v->_target->texture : 0;
}

Ref<Image> ViewportTexture::get_image() const {
	Viewport *v = _viewport();
	return v ? render::read_picture(v) : Ref<Image>();
}

} // namespace godot
