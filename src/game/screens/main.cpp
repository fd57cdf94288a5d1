#include "game/screens/main.h"

#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/profile/reminders.h"
#include "game/profile/save.h"
#include "game/screens/loading.h"
#include "game/screens/menu.h"
#include "game/sky/auto_quality.h"
#include "game/world/world.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <utility>

namespace godot {

namespace {

constexpr int kDeepestFit = 4; // a new canvas size may resize the window again

Vector2i project_size() {
	const ProjectSettings *settings = ProjectSettings::get_singleton();
	return Vector2i(int(settings->get_setting("display/window/size/viewport_width", 0)), int(settings->get_setting("display/window/size/viewport_height", 0)));
}

// For a window that nobody has given a size or a mode of its own. It is taller than many screens: first it gets a size
// that fits there with its title bar, for when the player un-maximizes it.
void maximize_window() {
	DisplayServer *display = DisplayServer::get_singleton();
	const Vector2i size = display->window_get_size(), wanted = project_size();
	const Rect2i room = display->screen_get_usable_rect();
	const Vector2i most = room.size - (display->window_get_size_with_decorations() - size);
	const int height = MIN(wanted.y, most.y);
	const bool has_project_size = size.x == wanted.x && size.y >= height; // some desktops cut it to the screen themselves
	if (display->window_get_mode() != DisplayServer::WINDOW_MODE_WINDOWED || !has_project_size || height <= 0)
		return;
	const Vector2i fitting(wanted.x * height / wanted.y, height);
	const Vector2i corner = display->window_get_position() - display->window_get_position_with_decorations();
	display->window_set_size(fitting);
	display->window_set_position(room.position + corner + (most - fitting) / 2);
	display->window_set_mode(DisplayServer::WINDOW_MODE_MAXIMIZED);
}

} // namespace

void Main::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_start"), &Main::_start);
	ClassDB::bind_method(D_METHOD("_start_world"), &Main::_start_world);
	ClassDB::bind_method(D_METHOD("_show_menu"), &Main::_show_menu);
	ClassDB::bind_method(D_METHOD("_end_visit"), &Main::_end_visit);
	ClassDB::bind_method(D_METHOD("_visit", "peer", "farm"), &Main::_visit);
	ClassDB::bind_method(D_METHOD("_fit_ui"), &Main::_fit_ui);
	ClassDB::bind_method(D_METHOD("_maximize"), &Main::_maximize);
	ClassDB::bind_method(D_METHOD("_noproc_node", "n"), &Main::_noproc_node);
	ClassDB::bind_method(D_METHOD("_labelscan"), &Main::_labelscan);
	ClassDB::bind_method(D_METHOD("_moves"), &Main::_moves);
	ClassDB::bind_method(D_METHOD("_tris"), &Main::_tris);
	ClassDB::bind_method(D_METHOD("_census"), &Main::_census);
	ClassDB::bind_method(D_METHOD("_pick_switch_test"), &Main::_pick_switch_test);
	ClassDB::bind_static_method("Main", D_METHOD("ui_base", "win"), &Main::ui_base);
}

void Main::_ready() {
	set_process_mode(PROCESS_MODE_ALWAYS);
	get_tree()->set_auto_accept_quit(false); // both come as notifications, so that a farm can save or pause
	get_tree()->set_quit_on_go_back(false);
	Net::instance->connect("visit_ready", callable_mp(this, &Main::_visit), CONNECT_DEFERRED);
	if (OS::get_singleton()->has_feature("pc") && !OS::get_singleton()->has_feature("movie"))
		call_deferred("_maximize");

	AutoQuality::look_for_card();
	_read_switches();
	if (!shots.folder.is_empty())
		_set_up_shots();
	get_tree()->get_root()->connect("size_changed", callable_mp(this, &Main::_fit_ui));
	_fit_ui();
	if (start_at_once)
		_start();
	else
		_show_menu();
}

void Main::_notification(int what) {
	switch (what) {
		case NOTIFICATION_WM_CLOSE_REQUEST:
			get_tree()->quit();
			break;
		case NOTIFICATION_WM_GO_BACK_REQUEST: // a farm handles it itself
			if (Menu *menu = Object::cast_to<Menu>(screen.get()); menu && !loading && !menu->go_back())
				get_tree()->quit();
			break;
		case NOTIFICATION_APPLICATION_RESUMED:
			notify_clear();
			break;
		case NOTIFICATION_APPLICATION_PAUSED:
			notify_set(world());
			break;
	}
}

// --- screens ---

World *Main::world() const {
	return Object::cast_to<World>(screen.get());
}

void Main::_start() {
	_when_not_loading([this] {
		if (Save::instance->overtaken)
			return; // the title comes now, and says why
		if (!world() && Save::instance->catch_up() && Save::instance->read_instead)
			return _show_menu(); // which says what has been read
		_show_loading();
	});
}

void Main::_visit(int peer, const Dictionary &farm) {
	_when_not_loading([this, peer, farm] {
		if (world() && World::visited_peer == 0)
			world()->save_now();
		Save::instance->begin_visit(farm);
		World::visited_peer = peer;
		_show_loading();
	});
}

void Main::_end_visit() {
	const String why = world() ? world()->parting_news : String();
	_when_not_loading([this] {
		Save::instance->end_visit();
		World::visited_peer = 0;
		_show_loading();
	});
	_when_not_loading([this, why] { // at home
		if (world() && !why.is_empty())
			world()->hud->toast(why, Hud::WARNING);
	});
}

void Main::_show_menu() {
	_when_not_loading([this] {
		Save *save = Save::instance;
		if (save->overtaken) {
			Net::instance->leave(); // it was played with this farm
			if (world())
				world()->close(); // or it would save itself into the other one's file
		}
		Net::instance->voice->set_live(false); // the session goes on, but nothing in the title shows that friends can hear the player
		Net::instance->forget_visit(); // a farm that comes late would take the player out of the title
		save->end_visit();
		World::visited_peer = 0;
		if (std::exchange(save->overtaken, false))
			save->catch_up();
		Menu *menu = memnew(Menu);
		menu->connect("play_pressed", callable_mp(this, &Main::_start), CONNECT_DEFERRED | CONNECT_ONE_SHOT);
		_swap(menu);
	});
}

// A load reads the stored farm over many frames: nothing may replace that meanwhile.
void Main::_when_not_loading(std::function<void()> request) {
	waiting.push_back(std::move(request));
	_serve_waiting();
}

void Main::_serve_waiting() {
	while (!loading && !waiting.empty()) {
		const std::function<void()> request = std::move(waiting.front());
		waiting.erase(waiting.begin());
		request();
	}
}

void Main::_show_loading() {
	if (world()) // it stays visible for a moment, but the stored farm isn't its own any more
		world()->close();
	Loading *overlay = memnew(Loading);
	loading = overlay;
	overlay->connect("build_world", callable_mp(this, &Main::_start_world));
	screen_parent->add_child(overlay);
}

void Main::_start_world() {
	World *farm = memnew(World);
	// deferred: a screen is never freed inside its own signal
	farm->connect("go_home", callable_mp(this, &Main::_end_visit), CONNECT_DEFERRED);
	farm->connect("go_menu", callable_mp(this, &Main::_show_menu), CONNECT_DEFERRED);
	farm->connect("go_reload", callable_mp(this, &Main::_start), CONNECT_DEFERRED);
	farm->connect("built", fn(this, [this, id = uint64_t(farm->get_instance_id())] { _world_built(id); }));
	_swap(farm);
}

void Main::_swap(Node *next) {
	get_tree()->set_pause(false);
	if (screen) {
		screen->set_process_mode(PROCESS_MODE_DISABLED); // in one more frame, a farm's sky would tint the next screen
		screen->queue_free();
	}
	screen = next;
	screen_parent->add_child(next);
}

// --- the window ---

Vector2i Main::ui_base(const Vector2i &win) {
	return win.x > win.y ? Vector2i(720, 1250) : Vector2i(720, 1560);
}

void Main::_fit_ui() {
	Window *window = get_tree()->get_root();
	const Vector2i base = ui_base(window->get_size());
	if (window->get_content_scale_size() == base || fit_depth >= kDeepestFit)
		return;
	fit_depth++;
	window->set_content_scale_size(base);
	fit_depth--;
}

void Main::_maximize() {
	get_tree()->connect("process_frame", fn(this, [] { maximize_window(); }), CONNECT_ONE_SHOT);
}

void Main::_toggle_full_screen() {
	DisplayServer *display = DisplayServer::get_singleton();
	const DisplayServer::WindowMode mode = display->window_get_mode();
	if (mode == DisplayServer::WINDOW_MODE_FULLSCREEN)
		return display->window_set_mode(mode_before_full_screen);
	mode_before_full_screen = mode;
	display->window_set_mode(DisplayServer::WINDOW_MODE_FULLSCREEN);
}

void Main::_unhandled_input(const Ref<InputEvent> &event) {
	const auto *key = Object::cast_to<InputEventKey>(event.ptr());
	if (!key || !key->is_pressed() || key->is_echo())
		return;
	if (key->get_keycode() == KEY_F11)
		_toggle_full_screen();
	if (key->get_keycode() == KEY_ESCAPE)
		get_tree()->get_root()->propagate_notification(NOTIFICATION_WM_GO_BACK_REQUEST); // as a phone's back button does
}

// --- pictures ---

void Main::_set_up_shots() {
	const Vector2 pixels = shots.size;
	const Vector2 base = ui_base(shots.size);
	const float scale = MIN(pixels.x / base.x, pixels.y / base.y);
	shots.viewport = memnew(SubViewport);
	shots.viewport->set_size(shots.size);
	shots.viewport->set_size_2d_override(Vector2i(pixels / scale));
	shots.viewport->set_size_2d_override_stretch(true);
	shots.viewport->set_update_mode(SubViewport::UPDATE_ALWAYS);
	shots.viewport->set_msaa_3d(Viewport::MSAA_2X);
	add_child(shots.viewport);
	screen_parent = shots.viewport;
	DirAccess::make_dir_recursive_absolute(shots.folder);
}

void Main::_process(double delta) {
	_serve_waiting();
	if (Save::instance->overtaken && !loading)
		_show_menu();
	if (!shots.viewport)
		return;
	shots.clock_s += delta / MAX(0.01, Engine::get_singleton()->get_time_scale());
	if (shots.clock_s < shots.every_s)
		return;
	shots.clock_s = 0;
	_take_shot();
}

void Main::_take_shot() {
	const String path = vformat("%s/shot_%03d.png", shots.folder, ++shots.count);
	const Ref<Image> picture = shots.viewport->get_texture()->get_image();
	if (picture.is_null() || picture->save_png(path) != OK) {
		UtilityFunctions::push_error("KESTOVA shot ", path, " can't be saved");
		return;
	}
	if (const Camera3D *camera = shots.viewport->get_camera_3d())
		UtilityFunctions::print("shot ", shots.count, " cam ", camera->get_global_position(), " fov ", camera->get_fov(), " cur ", camera->get_name());
}

} // namespace godot
