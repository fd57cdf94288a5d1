#include "render/gl_tables.h"
#include "render/renderer.h"
#include "render/server.h"
#include "render/surface_look.h"

#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/rendering_device.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/classes/visual_instance3d.hpp>

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(RenderingServer)
ENGINE_CLASS_IMPL(RenderingDevice)

namespace render {
ShadowSettings shadow_settings;
Color clear_color = Color(0.3f, 0.3f, 0.3f, 1);
bool is_compatibility = false;

void choose_method(const String &name) {
	const String wanted = name.is_empty() ? String(ProjectSettings::get_singleton()->get_setting("rendering/renderer/rendering_method", "")) : name;
	is_compatibility = wanted == "gl_compatibility";
}
} // namespace render

void RenderingServer::_bind_methods() {
	ADD_SIGNAL(MethodInfo("frame_pre_draw"));
	ADD_SIGNAL(MethodInfo("frame_post_draw"));
}

RenderingServer *RenderingServer::get_singleton() {
	static RenderingServer *server = memnew(RenderingServer);
	return server;
}

void RenderingServer::instance_set_visible(const RID &p_instance, bool p_visible) {
	VisualInstance3D *node = Object::cast_to<VisualInstance3D>(ObjectDB::get_instance(uint64_t(p_instance.get_id())));
	ERR_FAIL_NULL(node);
	node->_set_drawn(p_visible);
}

void RenderingServer::global_shader_parameter_set(const StringName &p_name, const Variant &p_value) {
	ERR_FAIL_COND_MSG(!render::set_global(p_name, p_value), String("Global shader parameter \"") + String(p_name) + "\" isn't declared in the project.");
}

Variant RenderingServer::global_shader_parameter_get(const StringName &p_name) const {
	return render::get_global(p_name);
}

void RenderingServer::directional_shadow_atlas_set_size(int32_t p_size, bool p_is_16bits) {
	ERR_FAIL_COND(p_size < 0 || p_size > 16384);
	render::shadow_settings.size = std::clamp(p_size, 256, 4096);
	render::shadow_settings.is_16bits = p_is_16bits;
}

void RenderingServer::directional_soft_shadow_filter_set_quality(RenderingServer::ShadowQuality p_quality) {
	render::shadow_settings.soft = p_quality != SHADOW_QUALITY_HARD;
}

RenderingDevice *RenderingServer::get_rendering_device() const {
	static RenderingDevice *device = memnew(RenderingDevice);
	return gl::is_forbidden() || render::is_compatibility ? nullptr : device;
}

static String driver_text(GLenum what) {
	return gl::is_open() ? String::utf8(reinterpret_cast<const char *>(glGetString(what))) : String();
}

String RenderingServer::get_video_adapter_name() const {
	return driver_text(GL_RENDERER);
}

String RenderingServer::get_video_adapter_vendor() const {
	return driver_text(GL_VENDOR);
}

String RenderingServer::get_video_adapter_api_version() const {
	return driver_text(GL_VERSION);
}

static Viewport *viewport_of(const RID &rid) {
	return Object::cast_to<Viewport>(ObjectDB::get_instance(uint64_t(rid.get_id())));
}

void RenderingServer::viewport_set_measure_render_time(const RID &p_viewport, bool p_enable) {
	Viewport *viewport = viewport_of(p_viewport);
	ERR_FAIL_NULL(viewport);
	viewport->_measures_time = p_enable;
}

double RenderingServer::viewport_get_measured_render_time_cpu(const RID &p_viewport) const {
	const Viewport *viewport = viewport_of(p_viewport);
	ERR_FAIL_NULL_V(viewport, 0);
	return viewport->_measures_time ? viewport->_cpu_ms : 0;
}

double RenderingServer::viewport_get_measured_render_time_gpu(const RID &p_viewport) const {
	const Viewport *viewport = viewport_of(p_viewport);
	ERR_FAIL_NULL_V(viewport, 0);
	return viewport->_measures_time ? viewport->_gpu_ms : 0;
}

double RenderingServer::get_frame_setup_time_cpu() const {
	return render::setup_ms();
}

} // namespace godot
