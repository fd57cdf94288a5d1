#pragma once
// The renderer as the game sees it. Signals `frame_pre_draw` and `frame_post_draw`, round every drawn frame.

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/rid.hpp>
#include <godot_cpp/variant/string_name.hpp>

namespace godot {

class RenderingDevice;

class RenderingServer : public Object {
	ENGINE_CLASS(RenderingServer, Object)

protected:
	static void _bind_methods();

public:
	enum ShadowQuality {
		SHADOW_QUALITY_HARD,
	};

	static RenderingServer *get_singleton();

	// Hides what an instance draws, whatever its node says; the next change of the node's visibility overrules it.
	void instance_set_visible(const RID &p_instance, bool p_visible);

	// Only names that the project declares under shader_globals/.
	void global_shader_parameter_set(const StringName &p_name, const Variant &p_value);
	Variant global_shader_parameter_get(const StringName &p_name) const;

	void directional_shadow_atlas_set_size(int32_t p_size, bool p_is_16bits);
	void directional_soft_shadow_filter_set_quality(RenderingServer::ShadowQuality p_quality);

	// Null where colours are drawn as sRGB, by older drivers, and where nothing is drawn.
	RenderingDevice *get_rendering_device() const;

	String get_video_adapter_name() const;
	String get_video_adapter_vendor() const;
	String get_video_adapter_api_version() const;

	// Milliseconds of the last frame.
	void viewport_set_measure_render_time(const RID &p_viewport, bool p_enable);
	double viewport_get_measured_render_time_cpu(const RID &p_viewport) const;
	double viewport_get_measured_render_time_gpu(const RID &p_viewport) const;
	double get_frame_setup_time_cpu() const;
};

} // namespace godot
