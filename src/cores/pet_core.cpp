#include "cores/farm_animals.h"

#include "cores/quorvel.h"
#include "cores/vehicle.h"
#include "support/clock.h"
#include "support/joints.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <numbers>

namespace godot {

namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kThere = 0.08f; // metres from the goal
constexpr float kTooFar = 30; // metres from the lead
constexpr float kLeftBehind = 4; // metres from its place beside the lead; from farther away it has to find its own way

// Each leg's phase in the cycle, from 0 to 1, and how far its lower part bends.
struct LegBeat {
	float horse_walk, horse_run, walk, run;
	float bend;
};
constexpr LegBeat kLegs[] = {
	{ 0.25f, 0.0f, 0.0f, 0.00f, 1.1f }, // front left
	{ 0.75f, 0.5f, 0.5f, 0.12f, 1.1f }, // front right
	{ 0.00f, 0.5f, 0.5f, 0.55f, 0.8f }, // hind left
	{ 0.50f, 0.0f, 0.0f, 0.67f, 0.8f }, // hind right
};

struct Build {
	float near; // metres from the goal at which it slows down
	float turn; // easing rate
	float full_walk, run_from; // metres a second
	float stride; // metres for half a cycle
	float swing; // radians of the upper legs
	float bob; // metres
	float nod; // radians
};
constexpr Build kHorse = { 3.0f, 5, 1.6f, 5.0f, 1.50f, 0.42f, 0.05f, 0.08f };
constexpr Build kSmall = { 2.5f, 10, 1.2f, 4.5f, 0.75f, 0.55f, 0.03f, 0.04f };

} // namespace

void PetCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("core_join", "horse", "follows", "body"), &PetCore::core_join);
	ClassDB::bind_method(D_METHOD("core_rig", "rig", "legs", "neck", "head", "jaw", "tail"), &PetCore::core_rig);
	ClassDB::bind_method(D_METHOD("core_set", "lead", "goal", "top", "working", "home"), &PetCore::core_set);
	ClassDB::bind_method(D_METHOD("core_heel", "lead", "heel", "side", "top"), &PetCore::core_heel);
	BIND_PROPERTY_VIA(FLOAT, _speed, set_speed, get_speed);
}

void PetCore::core_join(bool p_horse, bool p_follows, Object *p_body) {
	horse = p_horse;
	follows = p_follows;
	_body = Object::cast_to<Node3D>(p_body);
	_think_t = 0.1f; // at once
	set_process(true);
}

void PetCore::core_rig(Object *p_rig, const Array &p_legs, Object *p_neck, Object *p_head, Object *p_jaw, Object *p_tail) {
	ERR_FAIL_COND_MSG(p_legs.size() < 4, "A pet has four legs.");
	_rig = Object::cast_to<Node3D>(p_rig);
	_rig_body = _rig ? Object::cast_to<Node3D>(_rig->get_node_or_null(NodePath("Body"))) : nullptr;
	for (int i = 0; i < 4; i++) {
		const Array leg = p_legs[i];
		ERR_FAIL_COND_MSG(leg.size() < 2, "A leg has an upper and a lower part.");
		_legs[i] = { Object::cast_to<Node3D>(leg[0]), Object::cast_to<Node3D>(leg[1]) };
	}
	_neck = Object::cast_to<Node3D>(p_neck);
	_head = Object::cast_to<Node3D>(p_head);
	_jaw = Object::cast_to<Node3D>(p_jaw);
	_tail = Object::cast_to<Node3D>(p_tail);
}

void PetCore::core_set(Object *p_lead, const Vector3 &p_goal, float p_top, bool p_working, bool p_home) {
	lead.set(Object::cast_to<Node3D>(p_lead));
	goal = p_goal;
	top = p_top;
	working = p_working;
	home = p_home;
	_heeling = false;
}

void PetCore::core_heel(Object *p_lead, const Vector2 &p_heel, float p_side, float p_top) {
	core_set(p_lead, Vector3(), p_top, false, false);
	heel = p_heel;
	side = p_side;
	_heeling = true;
}

void PetCore::_process(double delta) {
	const float dt = delta;
	if (!_body)
		return; // not joined yet
	_think_t += dt;
	if (_think_t >= 0.1f) {
		const float since_s = _think_t;
		_think_t = 0;
		call(INTERNED("think"), since_s);
	}
	const Node3D *leader = lead.get(); // `think` may have chosen one
	if (!leader)
		return;
	if (_heeling)
		_heel_goal(leader);
	if (!working)
		goal = Vehicle::clear_of_traffic(goal); // or a van would wait for as long as the farmer stays

	const float distance = ground_distance(goal, get_position());
	const float near = horse ? kHorse.near : kSmall.near;
	const float pace = !working && follows && distance <= near ? top * distance / near : top;
	const bool goes_alone = buildings && distance > (_heeling ? kLeftBehind : kThere);
	const Vector3 leg = goes_alone ? route.next_leg(get_position(), goal, *buildings, dt) : goal - get_position();
	const float moved = Vehicle::comes_by(get_global_position(), leg) ? 0 : _walk(leg, pace, dt);
	_speed += (moved / std::max(dt, 0.001f) - _speed) * eased(8, dt);

	if (Quorvel::in_view(get_global_position(), 8)) {
		if (_rig)
			_gait(dt);
		else
			_bob(moved > 0, pace, dt);
	}
	if (follows && !home && get_position().distance_to(leader->get_position()) > kTooFar)
		set_position(leader->get_position() + Vector3(1, 0, 1));
	if (working && distance <= 1)
		call(INTERNED("_work"), goal, dt);
	if (horse)
		call(INTERNED("horse_tick"));
}

// --- Where to

void PetCore::_heel_goal(const Node3D *leader) {
	const WalkerCore *person = Object::cast_to<WalkerCore>(leader);
	const Basis facing = (person && person->model ? person->model : leader)->get_global_transform().basis;
	goal = leader->get_position() + facing.get_column(0) * (heel.x * side) + facing.get_column(2) * heel.y;
	if (horse)
		_follow_trail(leader->get_position());
}

void PetCore::_follow_trail(const Vector3 &lead_at) {
	const float step = _trail_n > 0 ? lead_at.distance_to(_trail[_trail_n - 1]) : INFINITY; // the first place always counts
	if (step > 3.2f)
		_trail_n = 0; // the lead has jumped
	if (step >= 0.4f) {
		if (_trail_n == kTrail) {
			std::move(_trail + 1, _trail + kTrail, _trail);
			_trail_n--;
		}
		_trail[_trail_n++] = lead_at;
	}
	if (_trail_n == kTrail)
		goal = _trail[0];
}

// Returns how far it got.
float PetCore::_walk(const Vector3 &leg, float pace, float dt) {
	const float distance = from_above(leg).length();
	if (distance <= kThere)
		return 0;
	const float moved = std::min(pace * dt, distance);
	set_position(get_position() + Vector3(leg.x, 0, leg.z) * (moved / distance));
	Vector3 rotation = get_rotation();
	rotation.y = turned(rotation.y, yaw_along(leg), eased(horse ? kHorse.turn : kSmall.turn, dt));
	set_rotation(rotation);
	return moved;
}

// --- How it looks

void PetCore::_bob(bool moved, float pace, float dt) {
	if (!moved) {
		lift(_body, 0, 0.3f);
		return;
	}
	const bool hurries = pace > 3;
	_gait_phase = std::fmod(_gait_phase + (hurries ? 14 : 9) * dt, 2 * kPi);
	lift(_body, std::abs(std::sin(_gait_phase)) * (hurries ? 0.12f : 0.05f), 1);
}

void PetCore::_gait(float dt) {
	const Build &build = horse ? kHorse : kSmall;
	const float part = eased(14, dt), slow_part = eased(3, dt);
	const float walk = std::clamp(_speed / build.full_walk, 0.0f, 1.0f);
	const float run = std::clamp((_speed - build.run_from) * 0.5f, 0.0f, 1.0f);
	if (walk > 0.02f)
		_gait_phase = std::fmod(_gait_phase + _speed * dt / build.stride * kPi, 2 * kPi);

	const float swing = (build.swing + 0.25f * run) * walk;
	for (int i = 0; i < 4; i++) {
		const LegBeat &beat = kLegs[i];
		const float turn = horse ? Math::lerp(beat.horse_walk, beat.horse_run, run) : Math::lerp(beat.walk, beat.run, run);
		const float phase = _gait_phase + 2 * kPi * turn;
		bend(_legs[i].upper, Vector3::AXIS_X, std::sin(phase) * swing, part);
		bend(_legs[i].lower, Vector3::AXIS_X, -walk * std::max(0.0f, std::cos(phase)) * beat.bend, part);
	}

	const float beat = std::sin(_gait_phase), double_beat = std::sin(2 * _gait_phase);
	lift(_rig, (run >= 0.5f ? beat : std::abs(double_beat)) * build.bob * walk, part);
	bend(_rig_body, Vector3::AXIS_X, beat * 0.06f * run, part);
	bend(_rig_body, Vector3::AXIS_Z, beat * 0.025f * walk * (1 - run), part);

	_look_around(walk, dt);
	bend(_neck, Vector3::AXIS_X, -0.15f * run + double_beat * build.nod * walk, part);
	bend(_neck, Vector3::AXIS_Y, 0.6f * _look, slow_part);
	bend(_head, Vector3::AXIS_Y, 0.4f * _look, slow_part);

	const double now_s = clock_s();
	if (horse) {
		bend(_tail, Vector3::AXIS_Z, 0.05f * beat + 0.18f * (1 - walk) * float(std::sin(1.3 * now_s)));
		bend(_tail, Vector3::AXIS_X, 0.6f * run, part);
		return;
	}
	bend(_tail, Vector3::AXIS_Y, 0.5f * (1 - run) * float(std::sin(14 * now_s))); // wags
	bend(_tail, Vector3::AXIS_X, -0.5f * run, part);
	const bool pants = run > 0.5f || _idle_t > 0.5f;
	bend(_jaw, Vector3::AXIS_X, pants ? 0.25f + 0.08f * float(std::sin(9 * now_s)) : 0.05f, part);
}

void PetCore::_look_around(float walk, float dt) {
	if (walk >= 0.1f) {
		_idle_t = 0;
		_look = 0;
		return;
	}
	_idle_t += dt;
	_look_t -= dt;
	if (_look_t > 0)
		return;
	_look_t = UtilityFunctions::randf_range(1.5, 3.5);
	_look = UtilityFunctions::randf() < 0.7 ? UtilityFunctions::randf_range(-0.6, 0.6) : 0;
}

} // namespace godot
