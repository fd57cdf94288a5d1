#include "game/sky/auto_quality.h"

#include "game/profile/save.h"

#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <iterator>

namespace godot {

namespace {

struct Level {
	bool smooth_edges;
	int shadow_pixels;
	float render_scale;
	bool shadows;
};
// clang-format off
constexpr Level kLevels[] = {
	{ true,  2048, 1.0f, true },
	{ false, 1024, 1.0f, true },
	{ false, 1024, 0.8f, true },
	{ false, 1024, 0.8f, false },
};
// clang-format on
constexpr int kLowest = int(std::size(kLevels)) - 1;

constexpr int kInSoftware = 1; // until the player chooses

constexpr double kWindow_s = 5, kLeastFps = 47, kHitch_s = 0.5;
constexpr double kTakesEffect_s = 6; // for a new level, before it is judged

// By the names of these drivers: the compatibility renderer doesn't report what kind of device it has.
bool is_software(const String &adapter) {
	return std::ranges::any_of(std::initializer_list<const char *>{ "llvmpipe", "softpipe", "software", "swiftshader", "basic render", "gdi generic" },
			[name = adapter.to_lower()](const char *driver) { return name.contains(driver); });
}

} // namespace

void AutoQuality::look_for_card() {
	if (DisplayServer::get_singleton()->get_name() != "headless")
		in_software = is_software(RenderingServer::get_singleton()->get_video_adapter_name());
}

int AutoQuality::level() {
	const Save *save = Save::instance;
	return in_software && !save->quality_chosen && !fixed ? kInSoftware : CLAMP(save->quality, 0, kLowest);
}

void AutoQuality::show_in(Viewport *picture, DirectionalLight3D *sun) {
	const Level &level = kLevels[AutoQuality::level()];
	const int msaa = ProjectSettings::get_singleton()->get_setting("rendering/anti_aliasing/quality/msaa_3d", 2);
	picture->set_msaa_3d(level.smooth_edges ? Viewport::MSAA(msaa) : Viewport::MSAA_DISABLED);
	picture->set_scaling_3d_scale(level.render_scale);
	RenderingServer::get_singleton()->directional_shadow_atlas_set_size(level.shadow_pixels, true);
	if (sun) // older drivers draw a sun with shadows separately, and its light would glare over the rest
		sun->set_shadow(level.shadows && RenderingServer::get_singleton()->get_rendering_device());
}

AutoQuality::~AutoQuality() {
	if (instance == this) // the next farm's may be there already
		instance = nullptr;
}

void AutoQuality::_ready() {
	instance = this;
	set_process_mode(PROCESS_MODE_ALWAYS);
	apply();
}

void AutoQuality::apply() {
	show_in(get_tree()->get_root(), sun);
	set_process(!fixed && level() < kLowest && (forced || OS::get_singleton()->has_feature("mobile")));
}

void AutoQuality::set_level(int level) {
	Save::instance->quality = level;
	Save::instance->quality_chosen = true;
	Save::instance->write_file();
	if (!instance)
		return;
	instance->apply();
	instance->settle = kTakesEffect_s;
}

void AutoQuality::_notification(int what) {
	if (what >= NOTIFICATION_APPLICATION_RESUMED && what <= NOTIFICATION_APPLICATION_FOCUS_OUT)
		settle = std::max(settle, 2.0);
}

void AutoQuality::_process(double delta) {
	if (delta > kHitch_s)
		settle = std::max(settle, 1.0);
	if (settle > 0) {
		settle -= delta / std::max(Engine::get_singleton()->get_time_scale(), 0.01);
		if (settle <= 0)
			begin_window();
		return;
	}
	frames++;
	const double seconds = double(Time::get_singleton()->get_ticks_usec() - window_start) / 1e6;
	if (seconds < kWindow_s)
		return;
	const double fps = frames / seconds;
	begin_window();
	if (fps < kLeastFps)
		step_down(fps);
}

void AutoQuality::begin_window() {
	window_start = Time::get_singleton()->get_ticks_usec();
	frames = 0;
}

void AutoQuality::step_down(double fps) {
	const int level = AutoQuality::level() + 1;
	UtilityFunctions::print(vformat("AUTOQ fps %.1f -> level %d", fps, level));
	set_level(level);
}

} // namespace godot
