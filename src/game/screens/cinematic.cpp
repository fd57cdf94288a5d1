#include "game/screens/cinematic.h"

#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/people/player.h"
#include "game/people/walker.h"
#include "game/world/launch.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/maths.h"
#include "support/motion.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>

#include <algorithm>

namespace godot {

namespace {

const Vector3 kUp(0, 1, 0);

struct Intro {
	float seconds;
	Vector3 eye, look_at; // relative to the farmer
	float swing_degrees;
};
const Intro kLongIntro = { 4.6f, { 0, 24, 30 }, { 0, 1.5f, -12 }, 38 };
const Intro kShortIntro = { 2.0f, { 0, 19, 19 }, { 0, 0.5f, -5 }, 14 };
constexpr float kIntroHold_s = 0.4f;

constexpr float kLand_s = 3.2f, kLandFlight_s = 0.9f; // the flight there, and the same back
constexpr float kDolly = 1.6f; // metres forward in between
constexpr float kEarliestSkip_s = 0.15f, kSkip_s = 0.4f;

constexpr float kSearchAt_s = 0.55f; // the land's free buildings and tiles have come by then
constexpr float kFirstPop_s = 1, kAllPops_s = 1.3f, kLongestPopGap_s = 0.15f;
constexpr float kLandReach = 11.7f, kPopCell = 2.5f; // what stands in one cell pops together

Transform3D looking(const Vector3 &eye, const Vector3 &at) {
	return Transform3D(Basis(), eye).looking_at(at, kUp);
}

// A tap during the flight isn't meant for what comes up under it.
void bring_back(Hud *hud) {
	if (!hud->is_visible())
		UI::hold_taps(hud->root);
	hud->show();
}

} // namespace

void Cinematic::_bind_methods() {
	ADD_SIGNAL(MethodInfo("finished", PropertyInfo(Variant::STRING, "kind")));
}

// --- Beginning and ending

bool Cinematic::should_skip() {
	return Engine::get_singleton()->get_time_scale() > 2 || launch.bot_mode || World::visited_peer != 0 || launch.hide_player || World::forced_move;
}

void Cinematic::intro(bool long_one) {
	if (should_skip())
		return;
	const Intro &flight = long_one ? kLongIntro : kShortIntro;
	begin(Kind::INTRO, flight.seconds);
	intro_from = looking(flight.eye, flight.look_at);
	swing = Math::deg_to_rad(flight.swing_degrees);
	if (long_one)
		world->hud->hide();
	apply();
}

void Cinematic::land(const String &p_region) {
	if (should_skip()) {
		fn(world, [farm = world, p_region] { farm->emit_signal("land_cinematic_done", p_region); }).call_deferred();
		return;
	}
	land_from = playing ? std::optional(world->camera->get_transform()) : std::nullopt;
	begin(Kind::LAND, kLand_s);
	region = p_region;
	const float x = FarmData::region_x(region);
	land_shot = looking({ x, 18, 6.5f }, { x, 0, -11 });
	world->focus_t = 0;
	for (int i = 0; i < world->get_child_count(); i++)
		before.insert(world->get_child(i)->get_instance_id());
}

void Cinematic::begin(Kind p_kind, float seconds) {
	finish();
	playing = true;
	kind = p_kind;
	duration = seconds;
	t = skip_t = 0;
	skip_from.reset();
	rest_basis = world->camera->get_basis();
	pops_started = false;
}

void Cinematic::_input(const Ref<InputEvent> &event) {
	const bool is_tap = Object::cast_to<InputEventScreenTouch>(event.ptr()) || Object::cast_to<InputEventMouseButton>(event.ptr());
	if (is_tap && event->is_pressed() && t >= kEarliestSkip_s)
		skip();
}

// The pause card is part of the HUD: hidden, it would leave no way back into the game.
void Cinematic::_notification(int what) {
	if (what == NOTIFICATION_PAUSED && playing)
		world->hud->show();
}

void Cinematic::skip() {
	if (!playing || skip_from)
		return;
	skip_from = world->camera->get_transform();
	bring_back(world->hud);
	settle_pops();
}

void Cinematic::finish() {
	if (!playing)
		return;
	playing = false;
	settle_pops();
	world->camera->set_basis(rest_basis);
	world->hud->show();
	const Kind ended = kind; // a listener may begin the next
	if (ended == Kind::LAND)
		world->emit_signal("land_cinematic_done", region);
	emit_signal("finished", ended == Kind::LAND ? "land" : "intro");
}

// --- The camera

void Cinematic::_process(double delta) {
	if (!playing)
		return;
	t += float(delta);
	if (kind == Kind::LAND)
		step_pops();
	if (skip_from)
		skip_t += float(delta);
	if (t >= duration)
		bring_back(world->hud);
	if (skip_from ? skip_t >= kSkip_s : t >= duration)
		finish();
	else if (skip_from)
		place_camera(skip_from->interpolate_with(rest_transform(), Math::smoothstep(0.0f, kSkip_s, skip_t)));
	else
		apply();
}

void Cinematic::apply() {
	place_camera(kind == Kind::INTRO ? intro_pose() : land_pose());
}

void Cinematic::place_camera(const Transform3D &pose) {
	world->camera->set_transform(pose);
	world->_update_view(); // or all that the farmer can't see would be missing from the picture
}

Transform3D Cinematic::rest_transform() const {
	return Transform3D(rest_basis, world->camera->get_position());
}

Transform3D Cinematic::intro_pose() const {
	const Vector3 farmer = world->player->get_position();
	const float progress = Math::smoothstep(kIntroHold_s, duration, t);
	const Transform3D straight = intro_from.translated(farmer).interpolate_with(rest_transform(), progress);
	const Basis turn(kUp, (1 - progress) * swing);
	return Transform3D(turn * straight.basis, farmer + turn.xform(straight.origin - farmer));
}

Transform3D Cinematic::land_pose() const {
	const float leaves_at = duration - kLandFlight_s;
	const float forward = kDolly * std::clamp((t - kLandFlight_s) / (leaves_at - kLandFlight_s), 0.0f, 1.0f);
	const Transform3D shot = land_shot.translated(-land_shot.basis.get_column(2) * forward);
	if (t < kLandFlight_s)
		return land_from.value_or(rest_transform()).interpolate_with(shot, Math::smoothstep(0.0f, kLandFlight_s, t));
	return shot.interpolate_with(rest_transform(), Math::smoothstep(leaves_at, duration, t));
}

// --- New buildings pop up

// From the back of the farm to its front. Nodes that the game keeps hidden don't count.
std::vector<Node3D *> Cinematic::newcomers() const {
	std::vector<Node3D *> found;
	for (int i = 0; i < world->get_child_count(); i++) {
		Node3D *node = Object::cast_to<Node3D>(world->get_child(i));
		if (!node || before.contains(node->get_instance_id()) || !node->is_visible() || Object::cast_to<Walker>(node) || Object::cast_to<CPUParticles3D>(node))
			continue;
		if (std::abs(node->get_global_position().x - land_shot.origin.x) <= kLandReach)
			found.push_back(node);
	}
	std::ranges::stable_sort(found, {}, [](const Node3D *node) { return node->get_global_position().z; });
	return found;
}

void Cinematic::plan_pops() {
	std::vector<Vector2> cells; // in the order in which they pop
	const auto turn_of = [&cells](const Node3D *node) {
		const Vector2 cell = (from_above(node->get_global_position()) / kPopCell).round();
		const size_t turn = std::ranges::find(cells, cell) - cells.begin();
		if (turn == cells.size())
			cells.push_back(cell);
		return float(turn);
	};
	for (Node3D *node : newcomers()) {
		pops.push_back({ node, turn_of(node) });
		node->hide();
	}
	const float gap_s = std::min(kLongestPopGap_s, kAllPops_s / float(std::max<size_t>(1, cells.size())));
	for (Pop &pop : pops)
		pop.at_s = kFirstPop_s + pop.at_s * gap_s;
}

void Cinematic::step_pops() {
	if (!pops_started && t >= kSearchAt_s) {
		pops_started = true;
		plan_pops();
	}
	std::erase_if(pops, [this](const Pop &pop) {
		if (t < pop.at_s)
			return false;
		if (Node3D *node = pop.node.get()) {
			node->show();
			const Vector3 full = node->get_scale(); // only now: when it was found, a new tile was still growing by itself
			rescale(node, full * 0.01f, full, 0.45, Tween::TRANS_BACK);
		}
		return true;
	});
}

void Cinematic::settle_pops() {
	for (const Pop &pop : pops)
		if (Node3D *node = pop.node.get())
			node->show();
	pops.clear();
	pops_started = true;
	before.clear();
}

} // namespace godot
