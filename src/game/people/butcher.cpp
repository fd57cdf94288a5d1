#include "game/people/butcher.h"

#include "game/models/fittings.h"
#include "game/models/particles.h"
#include "game/models/parts.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "support/joints.h"
#include "support/motion.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

using namespace parts;

namespace {

// Where he goes, in the order of his round
const Vector3 kHome(0.3f, 0, 1.85f);
const Vector3 kLeadTurn(-0.15f, 0, 1.75f);
const Vector3 kLeadEnd(0.62f, 0, 2.6f);
const Vector3 kHookGrab(-0.92f, 0, 2.62f);
const Vector3 kHookingSpot(-0.8f, 0, 2.68f);
const Vector3 kHoistSpot(-0.84f, 0, 2.55f);
const Vector3 kCuttingSpot(-0.35f, 0, 2.82f);
const Vector3 kTraySpot(0.95f, 0, 2.1f);

// The rack
const Vector3 kUnderHook(-0.35f, 0, 2.2f);
const Vector3 kHoistEnd(-0.35f, 1.98f, 2.2f);
const Vector3 kRailAnchor(-0.35f, 2.26f, 2.2f);
const Vector3 kHookEye(0, 0.12f, 0); // where the chain ends, above the hook

// Points of the calf, in its own frame
constexpr float kCalfScale = 0.48f;
constexpr float kSpineY = 0.98f;
const Vector3 kCalfHead(0, 0.95f, -0.85f);
const Vector3 kCalfNeck(0, 1.05f, -0.78f);
const Vector3 kCalfBack(0, kSpineY, 0.05f);
const Vector3 kCalfHind(0, kSpineY, 0.95f);

struct Cut {
	const char *part; // of the carcass
	float z;
};
constexpr Cut kCuts[] = { { "Shoulder", -0.42f }, { "Ribs", 0 }, { "Loin", 0.36f }, { "Rump", 0.7f } };
constexpr int kCutCount = std::size(kCuts);
constexpr float kCut_s = 1.1f;

void stretch(Node3D *cord, const Vector3 &from, const Vector3 &to) {
	cord->set_visible(from.distance_to(to) >= 0.01f);
	if (cord->is_visible())
		cord->set_transform(spanning(from, to));
}

// Each has a material of its own, so that it can fade.
MeshInstance3D *new_pool(float radius, const Vector3 &position, Node *parent) {
	const Color blood(0.42f, 0.04f, 0.04f, 0);
	MeshInstance3D *pool = Models::cylinder(radius, radius, 0.006f, blood, position, parent, 16);
	pool->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	pool->set_material_override(Models::material(blood, 0.25f, false)->duplicate());
	pool->hide();
	return pool;
}

float pool_alpha(const MeshInstance3D *pool) {
	const Ref<StandardMaterial3D> paint = pool->get_material_override();
	return paint->get_albedo().a;
}

void set_pool_alpha(MeshInstance3D *pool, float alpha) {
	const Ref<StandardMaterial3D> paint = pool->get_material_override();
	paint->set_albedo(Color(paint->get_albedo(), std::max(alpha, 0.0f)));
	pool->set_visible(alpha > 0);
}

void spread_pool(MeshInstance3D *pool, float seconds) {
	set_pool_alpha(pool, 0.85f);
	rescale(pool, { 0.1f, 1, 0.1f }, { 1.3f, 1, 0.9f }, seconds, Tween::TRANS_CUBIC);
}

} // namespace

void Butcher::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_setup"), &Butcher::_setup);
}

// --- His things

Node3D *Butcher::tray_model() {
	Node3D *root = memnew(Node3D);
	box({ 0.56f, 0.04f, 0.4f }, "cfd8dc"_c, { 0, 0.02f, 0 }, root);
	for (float z : { -0.2f, 0.2f })
		box({ 0.56f, 0.06f, 0.02f }, "b0bec5"_c, { 0, 0.05f, z }, root);
	for (int i = 0; i < kCutCount; i++)
		scaled_pivot(root, { i % 2 ? 0.13f : -0.13f, 0.03f, i / 2 ? 0.09f : -0.09f }, { 0, 1.2f * i, 0 }, 0.85f)->add_child(Models::meat_cut());
	return root;
}

Node3D *Butcher::hook_model() {
	const Color steel = "9aa6ad"_c;
	Node3D *root = memnew(Node3D);
	box({ 0.03f, 0.16f, 0.03f }, steel, { 0, 0.06f, 0 }, root);
	Models::set_pitch(torus(0.04f, 0.065f, steel, { 0, -0.07f, 0 }, root, 10, 5), kRightAngle);
	cylinder(0, 0.02f, 0.06f, steel, { 0.06f, -0.02f, 0 }, root, 5); // the point
	return root;
}

Node3D *Butcher::hide_model() {
	Node3D *root = memnew(Node3D);
	sphere(0.3f, "8d5a3b"_c, { 0, 0.02f, 0 }, root, { 1.25f, 0.1f, 0.9f }, 10);
	for (const Vector2 &patch : { Vector2(-0.15f, 0.05f), Vector2(0.12f, -0.09f), Vector2(0.14f, 0.1f) })
		sphere(0.08f, "f5e6d3"_c, on_ground(patch, 0.042f), root, { 1.2f, 0.15f, 0.9f }, 8);
	return root;
}

void Butcher::_ready() {
	const Dictionary look = dictionary_of({ { "skin", "d9a07a"_c }, { "shirt", "eeeeee"_c }, { "pants", "37474f"_c }, { "shoes", "212121"_c },
			{ "hair", "2b1d14"_c }, { "style", "cap" }, { "cap", "fafafa"_c }, { "beard", true }, { "apron", "f4f4f4"_c }, { "blood", true } });
	dress(look, 1.7f, Models::baked_mesh("meat_tray", Models::fn_node(tray_model), true, false));

	Node3D *cleaver = Models::pivot(parts[ARM_R], { 0, -0.45f, -0.03f }, {});
	box({ 0.04f, 0.045f, 0.12f }, "3e2723"_c, { 0, 0, -0.02f }, cleaver);
	box({ 0.012f, 0.055f, 0.26f }, "dfe5e8"_c, { 0, -0.006f, -0.2f }, cleaver);
	Models::bake_children(cleaver, "meat_cleaver", false, true);

	_coil = Models::pivot(parts[ARM_L], { 0, -0.42f, -0.05f }, {});
	MeshInstance3D *rope = torus(0.06f, 0.1f, "b08850"_c, {}, _coil, 12, 5);
	Models::set_roll(rope, kRightAngle);
	rope->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
}

void Butcher::_setup() {
	_leash = add_cord(0.014f, 4, Models::material("b08850"_c, 0.85f, false), machine);
	_chain = add_cord(0.02f, 4, Models::material("5f6a70"_c, 0.85f, false), machine);
	_hook = add_prop("meat_hook", Models::fn_node(hook_model), kRailAnchor - kHookEye);
	_hook->show();
	_stun_pool = new_pool(0.36f, { 0.18f, 0.047f, 2.2f }, machine);
	_hang_pool = new_pool(0.3f, { -0.35f, 0.046f, 2.2f }, machine);

	carcass = Models::carcass();
	for (const Cut &cut : kCuts)
		Models::bake_children(carcass->get_node<Node3D>(cut.part), String("carcass_") + cut.part, true, false);
	_hide = add_prop("calf_hide", Models::fn_node(hide_model), { -1.25f, 0.03f, 1.72f });
	for (Node3D *&chunk : chunks)
		chunk = add_prop("meat_chunk", Models::fn_node(Models::meat_cut));
	start_at(kHome);
}

Butcher::~Butcher() {
	if (carcass && !carcass->get_parent())
		memdelete(carcass.get());
}

// --- The round

void Butcher::_process(double delta) {
	const float dt = tick(delta);
	if (dt == 0)
		return;
	_work(dt);
	if (state == State::WAITING && !arrived())
		return;
	_hook_step();
	if (state <= State::FETCHING)
		_clean_up();
}

void Butcher::animate(float dt) {
	MachineCrew::animate(dt);
	if (state != State::LEADING)
		return;
	pitch_limb(ARM_L, -0.55f); // he pulls the rope behind him
	Models::set_pitch(model, -0.18f);
}

void Butcher::_enter(State next, std::initializer_list<Vector3> way) {
	state = next;
	begin_task(way);
}

void Butcher::_work(float dt) {
	if (state == State::LEADING) // has its own way of walking
		return _lead_step(dt);
	if (!step_or_stand(dt))
		return;
	switch (state) {
		case State::WAITING: return _wait(dt);
		case State::FETCHING: return _spawn_calf();
		case State::LEADING: return;
		case State::STUNNING: return _stun_step(dt);
		case State::TAKING_HOOK: return _take_hook(dt);
		case State::HOOKING: return _hook_calf(dt);
		case State::HOISTING: return _hoist_step(dt);
		case State::CUTTING: return _cut_step(dt);
		case State::LOADING: return _load_tray(dt);
		case State::DELIVERING:
			if (hand_over(dt))
				_enter(State::WAITING, { kHome });
	}
}

void Butcher::_wait(float dt) {
	face({ 0.3f, 0, -1 }, dt);
	arms(0.75f, 0.95f + 0.22f * std::sin(10 * task_s), 10, dt);
	if (task_s > 1.5f && (machine->meat_pending > 0 || machine->has_input()))
		_enter(State::FETCHING, { input_point() });
}

// It hops off the front place of the input pile.
void Butcher::_spawn_calf() {
	_calf = Calf();
	_calf.holder = scaled_pivot(machine, { -2.05f, 0.72f, 0.45f }, { 0, -0.6f, 0 }, kCalfScale);
	_calf.rig = Models::animal_rig("rig_calf", Producer::animal_builder("calf"));
	_calf.holder->add_child(_calf.rig);
	for (int i = 0; i < 4; i++)
		_calf.legs[i] = Object::cast_to<Node3D>(_calf.rig->get_node_or_null(vformat("Leg%d", i)));
	_calf.head = Object::cast_to<Node3D>(_calf.rig->get_node_or_null("Head"));

	carcass->hide();
	for (const Cut &cut : kCuts)
		carcass->get_node<Node3D>(cut.part)->show();
	_calf.holder->add_child(carcass.get());

	toss(_calf.holder, { -1.55f, 0, 1.5f }, 0.35f, 0.55);
	_enter(State::LEADING);
}

void Butcher::_lead_step(float dt) {
	if (task_s > 0.6f && !_calf.led_off) {
		_calf.led_off = true;
		walk_by({ kLeadTurn, kLeadEnd });
	}
	bool at_hook = false;
	if (task_s < 0.7f) { // it comes down
		stand(dt);
		face(_calf.holder->get_position() - get_position(), dt);
		arms(0.9f, 0.3f, 10, dt);
		_calf_legs(false, 0, 0, dt);
	} else if (task_s > 1.5f && task_s < 2.4f) { // it balks
		stand(dt);
		bend(model, Vector3::AXIS_X, -0.3f, eased(8, dt));
		arms(-0.7f, 0.3f, 10, dt);
		bend(_calf.holder, Vector3::AXIS_X, 0.16f, eased(8, dt));
		_calf_legs(false, -0.35f, 0.25f, dt);
	} else {
		bend(_calf.holder, Vector3::AXIS_X, 0, eased(8, dt));
		at_hook = _walk_with_calf(dt);
	}

	_coil->set_visible(at_hook);
	if (!at_hook)
		return stretch(_leash, _in_left_hand(0.43f), _on_calf(kCalfNeck));
	_leash->hide();
	_enter(State::STUNNING);
}

// True when the calf stands under the hook.
bool Butcher::_walk_with_calf(float dt) {
	if (step_or_stand(dt)) {
		face(Vector3(0.2f, 0, 2.2f) - get_position(), dt);
		arms(0.6f, 0.3f, 10, dt);
		return _calf_move(kUnderHook, 1.0f, -kRightAngle, dt);
	}
	const Vector3 calf_at = _calf.holder->get_position();
	const Vector2 rope = from_above(calf_at - get_position());
	const bool catches_up = task_s > 2.4f && task_s < 3.2f;
	_calf_move(rope.length() > 0.82f ? get_position() + on_ground(rope.normalized() * 0.78f) : calf_at, catches_up ? 1.9f : 1.5f, std::nullopt, dt);
	return false;
}

void Butcher::_stun_step(float dt) {
	face(Vector3(0.25f, 0, 2.2f) - get_position(), dt);
	arms_by_time(task_s, { { 0.55f, 1.1f, 2.7f, 7 }, { 0.75f, 1.1f, 0.35f, 30 }, { kLater, 0.4f, 0.5f, 6 } }, dt);
	lean = task_s < 0.75f ? -0.12f : 0;
	if (task_s > 0.64f && !_calf.bled) {
		_calf.bled = true;
		_splash(_on_calf(kCalfHead), 18);
		spread_pool(_stun_pool, 1.6f);
	}
	if (_calf.bled)
		bend(_calf.head, Vector3::AXIS_X, -0.5f, eased(4, dt));

	const float fallen = Math::smoothstep(0.95f, 2.0f, task_s);
	const float back_y = Math::lerp(kSpineY * kCalfScale, 0.2f, fallen);
	_turn_calf(Basis::from_euler({ 0, -kRightAngle, -kRightAngle * fallen }), kCalfBack, kUnderHook + Vector3(0, back_y, 0));
	_calf_legs(false, 0.3f * fallen, -0.3f * fallen, dt);
	if (task_s > 2.5f) {
		_calf.downed = _calf.holder->get_transform();
		_enter(State::TAKING_HOOK, { kHookGrab });
	}
}

void Butcher::_take_hook(float dt) {
	face({ -1, 0, 0 }, dt);
	arms(there_s < 0.6f ? 2.2f : 1.0f, 0.4f, 10, dt);
	if (there_s > 0.6f)
		_hook_stage = HookStage::HAND;
	if (there_s > 0.9f)
		_enter(State::HOOKING, { kHookingSpot });
}

void Butcher::_hook_calf(float dt) {
	face({ 0, 0, -1 }, dt);
	lean = there_s < 1.0f ? -0.5f : 0;
	arms(1.3f, 1.1f, 10, dt);
	if (there_s > 0.6f)
		_hook_stage = HookStage::CALF;
	if (there_s > 1.2f)
		_enter(State::HOISTING, { kHoistSpot });
}

void Butcher::_hoist_step(float dt) {
	face({ -1, 0, 0 }, dt);
	const float haul = 0.45f * std::sin(8 * there_s); // hand over hand
	arms(1.1f + haul, 1.1f - haul, 14, dt);

	const float up = Math::smoothstep(0.2f, 2.8f, there_s);
	const Quaternion head_down = Basis::from_euler({ -kRightAngle, -kRightAngle, 0 }).get_rotation_quaternion();
	_turn_calf(Basis(_calf.downed.basis.get_rotation_quaternion().slerp(head_down, up)), kCalfHind, _calf.downed.xform(kCalfHind).lerp(kHoistEnd, up));
	const float stretched = Math::lerp(0.3f, kRightAngle, up);
	_calf_legs(false, stretched, -stretched, dt);
	if (there_s > 3.1f)
		_enter(State::CUTTING, { kCuttingSpot });
}

void Butcher::_cut_step(float dt) {
	face({ 0, 0, -1 }, dt);
	if (_calf.rig->is_visible())
		_skin();
	arms_by_time(std::fmod(there_s, kCut_s), { { 0.45f, 1.2f, 2.4f, 8 }, { 0.62f, 1.2f, 0.25f, 30 }, { kLater, 1.0f, 0.7f, 8 } }, dt);
	if (_calf.cuts < std::min(kCutCount, int((there_s + 0.55f) / kCut_s)))
		_cut_part(_calf.cuts++);
	if (_calf.cuts < kCutCount || there_s <= kCutCount * kCut_s + 0.3f)
		return;

	_calf.holder->remove_child(carcass.get());
	_calf.holder->queue_free();
	_calf = Calf();
	_hook_stage = HookStage::RAIL;
	_enter(State::LOADING, { kTraySpot });
}

void Butcher::_skin() {
	_calf.rig->hide();
	carcass->show();
	_hide->show();
	rescale(_hide, { 0.2f, 0.2f, 0.2f }, { 1, 1, 1 }, 0.3);
	_splash(_on_calf(kCalfBack), 8);
	spread_pool(_hang_pool, 4);
}

void Butcher::_cut_part(int i) {
	carcass->get_node<Node3D>(kCuts[i].part)->hide();
	const Vector3 at = _on_calf({ 0, kSpineY, kCuts[i].z });
	_splash(at, 6);

	Node3D *chunk = chunks[i];
	chunk->set_position(at);
	chunk->set_rotation({ 0, 1.3f * i, 0 });
	chunk->show();
	toss(chunk, Buildings::meat_table_pos() + Vector3(-0.1f + 0.2f * (i % 2), 0.705f, -0.08f + 0.16f * (i / 2)), 0.45f, 0.5);
	play("chop");
}

void Butcher::_load_tray(float dt) {
	face({ 0, 0, -1 }, dt);
	lean = there_s < 0.6f ? -0.35f : 0;
	arms(1.2f, 1.2f, 10, dt);
	if (there_s > 0.5f && !tray->is_visible()) {
		tray->show();
		for (Node3D *chunk : chunks)
			chunk->hide();
	}
	if (there_s > 0.7f)
		_enter(State::DELIVERING, { output_point() });
}

// --- The calf

// True when it stands at the target, turned to `yaw` if one is given.
bool Butcher::_calf_move(const Vector3 &target, float pace, std::optional<float> yaw, float dt) {
	Node3D *calf = _calf.holder;
	const Vector2 offset = from_above(target - calf->get_position());
	const bool moving = offset.length() > 0.04f;
	if (moving) {
		Models::set_yaw(calf, turned(calf->get_rotation().y, yaw_along(on_ground(offset)), eased(6, dt)));
		calf->set_position(calf->get_position() + on_ground(offset.limit_length(pace * dt)));
	} else if (yaw) {
		Models::set_yaw(calf, turned(calf->get_rotation().y, *yaw, eased(5, dt)));
	}
	_calf_legs(moving, 0, 0, dt);
	return !moving && (!yaw || std::abs(angle_between(calf->get_rotation().y, *yaw)) < 0.1f);
}

void Butcher::_calf_legs(bool moving, float front, float hind, float dt) {
	if (moving)
		_calf.leg_phase += 8 * dt;
	const float swing = moving ? 0.45f * std::sin(_calf.leg_phase) : 0;
	const float pitches[] = { front + swing, front - swing, hind - swing, hind + swing };
	for (int i = 0; i < 4; i++)
		bend(_calf.legs[i], Vector3::AXIS_X, pitches[i], eased(12, dt));
}

// Gives the calf a turn about one of its own points, which stays at one place in the yard.
void Butcher::_turn_calf(const Basis &turn, const Vector3 &point, const Vector3 &stays_at) {
	const Basis basis = turn.scaled({ kCalfScale, kCalfScale, kCalfScale });
	_calf.holder->set_transform(Transform3D(basis, stays_at - basis.xform(point)));
}

Vector3 Butcher::_on_calf(const Vector3 &point) const {
	return _calf.holder->get_transform().xform(point);
}

Vector3 Butcher::_in_left_hand(float reach) const {
	return Models::place_in(machine, parts[ARM_L]).xform(Vector3(0, -reach, 0));
}

// --- The yard

void Butcher::_hook_step() {
	if (_hook_stage == HookStage::RAIL && _hook->get_position().distance_to(kRailAnchor - kHookEye) < 0.001f)
		return; // as it hangs for most of the time
	switch (_hook_stage) {
		case HookStage::RAIL: _hook->set_position(_hook->get_position().lerp(kRailAnchor - kHookEye, 0.05f)); break;
		case HookStage::HAND: _hook->set_position(_in_left_hand(0.45f)); break;
		case HookStage::CALF: _hook->set_position(_on_calf(kCalfHind) + Vector3(0, 0.06f, 0)); break;
	}
	if (_hook_stage == HookStage::HAND)
		_chain->hide();
	else
		stretch(_chain, kRailAnchor, _hook->get_position() + kHookEye);
}

// Between two calves the pools fade and the hide shrinks away.
void Butcher::_clean_up() {
	const float frame_s = get_process_delta_time();
	for (MeshInstance3D *pool : { _stun_pool, _hang_pool })
		if (pool->is_visible())
			set_pool_alpha(pool, pool_alpha(pool) - 0.3f * frame_s);
	if (!_hide->is_visible())
		return;
	const Vector3 scale = _hide->get_scale().move_toward(Vector3(), 0.8f * frame_s);
	if (scale.x > 0.01f)
		_hide->set_scale(scale);
	else
		_hide->hide();
}

void Butcher::_splash(const Vector3 &at, int drops) {
	if (!is_watched())
		return;
	Particles{
		.amount = drops, .lifetime_s = 0.6f, .explosiveness = 0.9f, .direction = { 0, 1, 0.3f }, .spread = 60, .speed = { 0.8f, 1.8f },
		.scale = { 0.6f, 1.3f }, .gravity = { 0, -9, 0 }, .mesh = Particles::ball(0.022f, 5), .material = Models::material("8e1616"_c, 0.3f, false)
	}.burst(at, machine, 1.2f);
}

} // namespace godot
