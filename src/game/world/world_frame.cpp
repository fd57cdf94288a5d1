// One frame of the farm, in its order; the camera, and what it sees.

#include "game/world/world_own.h"

#include "cores/quorvel.h"
#include "game/economy/missions.h"
#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/management/farm_security.h"
#include "game/models/signs.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/screens/cinematic.h"
#include "game/sky/shadow_cull.h"
#include "game/sound/sfx.h"
#include "game/stations/item_batch.h"
#include "game/world/launch.h"
#include "game/world/trade_home.h"
#include "game/world/unlock_tile.h"
#include "support/countdown.h"
#include "support/maths.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <map>

namespace godot {

namespace {

constexpr double kTaskRow_s = 0.25, kHandOff_s = 0.055, kRewards_s = 1;
constexpr double kAutosave_s = 19.999999; // 20, which the sum of so many frames can fall just short of
constexpr float kSigns_s = 0.2f;
constexpr float kCameraAhead = 1.5f; // the camera is nearer than its tilt asks, to show more farm and less road
constexpr float kLongestRay = 80;
constexpr float kTallestLean = 4; // metres beyond the picture's upper edge from which high things still reach into it

Vector2 ground_seen_at(const Camera3D *camera, const Vector2 &screen) {
	const Vector3 from = camera->project_ray_origin(screen), direction = camera->project_ray_normal(screen);
	return from_above(from + direction * (direction.y < -0.05f ? std::min(-from.y / direction.y, kLongestRay) : kLongestRay));
}

double monitor(Performance::Monitor which) {
	return Performance::get_singleton()->get_monitor(which);
}

void count_busy(const Node *node, std::map<String, int> &by_class) {
	if (node->is_processing() || node->is_physics_processing())
		by_class[node->get_class()]++;
	for (int i = 0; i < node->get_child_count(); i++)
		count_busy(node->get_child(i), by_class);
}

} // namespace

void World::_process(double delta) {
	const float dt = float(delta);
	if (launch.bot_mode)
		own->note_frame_gap();
	WalkerCore::tick_far(dt);
	Quorvel::slow_tick(dt);
	security->move_people(dt);

	own->tasks_t -= delta;
	if (own->tasks_dirty && own->tasks_t <= 0) {
		own->tasks_t = kTaskRow_s;
		own->tasks_dirty = false;
		hud->set_tasks(missions->missions);
	}
	_seat_tick(dt);
	_net_tick(dt);
	if (!visiting)
		_move_tick(dt);
	own->perf_tick(delta);
	_sync_ghosts(dt);
	own->steer(dt);

	if (visiting)
		hud->set_home_money(TradeHome::home_money());
	else
		own->work_at_home(delta);
	Sfx::instance->set_listener(this, player->get_global_position());
	_update_camera(dt);
	if (runs_out(own->signs_t, dt, kSigns_s))
		write_signs_in_view();
	if (!cinematic->playing) // else the cinematic moves the camera once more, and updates the view then
		_update_view();
	if (visiting)
		_tick_globals(dt);
}

void World::Own::steer(float dt) {
	const Vector2 input = world->_input_dir();
	if (input != world->hud->joystick->move) // a player who uses the keys needs no hint how to move either
		world->hud->joystick->moved = true;
	if (forced_move) {
		world->player->move_input = *forced_move;
	} else if (world->following && world->follow_target() != 0 && input == Vector2()) {
		world->player->move_input = world->_follow_steer();
		if (world->player->pace < UnlockTile::kWalks) // his friend chooses where they stop
			hold_off_tiles(world->player->get_position());
	} else if (launch.bot_mode && !world->visiting) {
		world->player->move_input = world->_bot_steer(dt);
	} else {
		world->player->move_input = input;
		if (world->following && input != Vector2())
			world->set_following(false);
	}
	if (world->visiting && friend_left)
		world->player->move_input = Vector2();
}

void World::save_soon() {
	own->save_t = std::max(own->save_t, kAutosave_s - kRewards_s);
}

void World::Own::work_at_home(double delta) {
	const float dt = float(delta);
	const Vector3 p = world->player->get_position();
	harvest(p);
	if ((handoff_t += delta) >= kHandOff_s) {
		handoff_t = 0;
		world->_hand_off(p);
	}
	world->_magnet(p, dt);
	world->_tile_step(p, dt);
	world->hud->set_home_money(world->money);
	world->_tick_globals(dt);
	if ((save_t += delta) >= kAutosave_s) {
		save_t = 0;
		world->_save();
		Save *profile = Save::instance;
		if (std::exchange(profile->unsaved_told, profile->unsaved) != profile->unsaved)
			world->hud->toast_now(profile->unsaved ? Save::kUnsavedText : "YOUR FARM IS SAVED AGAIN!", profile->unsaved ? Hud::BAD : Hud::GOOD);
	}
	world->_guide_tick(dt);
}

// --- The camera

void World::_fit_cam() {
	if (!is_inside_tree())
		return;
	const Vector2 size = get_viewport()->get_visible_rect().size;
	const bool wide = size.x > size.y;
	camera->set_keep_aspect_mode(wide ? Camera3D::KEEP_HEIGHT : Camera3D::KEEP_WIDTH);
	camera->set_fov(wide ? 64 : 46);
}

int World::Own::zoom_preset() {
	return std::clamp(Save::instance->zoom, 0, int(std::size(zoom_presets)) - 1);
}

void World::step_zoom(int delta) {
	const int preset = std::clamp(Own::zoom_preset() + delta, 0, int(std::size(zoom_presets)) - 1);
	if (preset == Save::instance->zoom)
		return;
	Save::instance->zoom = preset;
	Save::instance->write_file();
	apply_zoom();
}

void World::apply_zoom() {
	own->shadow_cull->max_dist = shadow_distances[Own::zoom_preset()];
	sun->set_param(Light3D::PARAM_SHADOW_MAX_DISTANCE, own->shadow_cull->max_dist);
}

void World::snap_camera() {
	cam_at = player->get_position();
	focus_t = 0;
}

void World::_focus(const Vector3 &pos, float dur) {
	if (own->teleport_at && player->get_position().distance_to(*own->teleport_at) < 3) // he has just been taken somewhere: let him see it
		return;
	focus_at = pos;
	focus_t = dur;
}

void World::_update_camera(float dt) {
	const Node3D *followed = following ? own->followed_farmer() : nullptr;
	Vector3 target = launch.hide_player ? fixed_cam_at : (followed ? followed : player)->get_position();
	if (focus_t > 0) {
		focus_t -= dt;
		target = focus_at;
	}
	cam_at += (target - cam_at) * eased(focus_t > 0 ? 3 : 6, dt);
	zoom += (zoom_presets[Own::zoom_preset()] - zoom) * eased(8, dt);
	own->place_camera();
}

void World::Own::place_camera() {
	world->camera->set_position(world->cam_at + (camera_offset() - Vector3(0, 0, kCameraAhead)) * (world->zoom * launch.zoom));
}

// --- The view

void World::_update_view() {
	if (!camera || !camera->is_current())
		return;
	const Vector2 size = get_viewport()->get_visible_rect().size;
	Rect2 seen(ground_seen_at(camera, Vector2()), Vector2());
	for (const Vector2 &corner : { Vector2(size.x, 0), Vector2(0, size.y), size })
		seen = seen.expand(ground_seen_at(camera, corner));
	Quorvel::set_view(seen.grow_individual(0, kTallestLean, 0, 0));
	WalkerCore::look_for_parked();
}

bool World::in_view(const Vector3 &position, float margin) {
	return Quorvel::in_view(position, margin);
}

float World::view_dt(Node3D *node, float dt, float margin, float step) {
	return Quorvel::view_dt(node, dt, margin, step);
}

// --- The developer's log

void World::Own::note_frame_gap() {
	const uint64_t now = Time::get_singleton()->get_ticks_usec();
	const double gap_ms = perf.last_tick_us ? double(now - perf.last_tick_us) / 1000 : 0;
	perf.last_tick_us = now;
	perf.hitches += gap_ms > 50;
	perf.worst_gap_ms = std::max(perf.worst_gap_ms, gap_ms);
}

void World::Own::perf_tick(double delta) {
	static const bool logs = OS::get_singleton()->is_debug_build();
	if (!logs)
		return;
	perf.seconds += delta;
	perf.process_s += monitor(Performance::TIME_PROCESS);
	perf.frames++;
	if (perf.seconds <= 5)
		return;
	UtilityFunctions::print("KESTOVA fps=", Engine::get_singleton()->get_frames_per_second(), " items=", FarmNow::count_loose(world->items_node), " money=", world->money,
			" draws=", monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), " objs=", monitor(Performance::RENDER_TOTAL_OBJECTS_IN_FRAME),
			" proc_ms=", std::round(perf.process_s / perf.frames * 10000) / 10, " nodes=", monitor(Performance::OBJECT_NODE_COUNT), " batched=", ItemBatch::stats());
	perf.seconds = perf.process_s = 0;
	perf.frames = 0;
	if (++perf.lines % 24 == 0)
		world->_print_busy();
	if (perf.lines % 12 == 0)
		print_flow();
}

void World::Own::print_flow() {
	Array keys = flow().keys();
	keys.sort();
	PackedStringArray counts;
	for (int i = 0; i < keys.size(); i++) {
		const int64_t count = flow()[keys[i]];
		counts.append(vformat("%s=%d", keys[i], count));
		world->flow_total[keys[i]] = int64_t(world->flow_total.get(keys[i], 0)) + count;
	}
	UtilityFunctions::print("KESTOVA flow/min ", String(" ").join(counts));
	flow().clear();
}

void World::_print_busy() {
	std::map<String, int> by_class;
	count_busy(this, by_class);
	std::vector<std::pair<String, int>> busiest(by_class.begin(), by_class.end());
	std::ranges::stable_sort(busiest, [](const auto &a, const auto &b) { return a.second > b.second; });
	PackedStringArray counts;
	for (size_t i = 0; i < busiest.size() && i < 14; i++)
		counts.append(vformat("%s=%d", busiest[i].first, busiest[i].second));
	UtilityFunctions::print("KESTOVA busy ", String(" ").join(counts));
}

} // namespace godot
