#include "game/people/farm_hand.h"

#include "game/models/addon_models.h"
#include "game/models/coffee_models.h"
#include "game/models/parts.h"
#include "game/stations/producer.h"
#include "support/clock.h"
#include "support/joints.h"
#include "support/random.h"
#include "support/records.h"

#include <algorithm>
#include <type_traits>

namespace godot {

struct FarmHand::Craft {
	// An arm at work swings about a pitch.
	struct Arm {
		float pitch, swing, rate;
	};
	const char *product;
	float work_s;
	int stops; // how often he works before he goes to the tray
	bool at_animal; // the animal is held still for him
	Array (*points)(); // at hives, trees or bushes
	Stance stance;
	Arm left, right;
	Dictionary (*look)();
	Node3D *(*load)();
	float load_z; // behind him: a pail's model has its origin in the middle, a pack's at the straps
	Node3D *(*tool)() = nullptr; // in his right hand
};

namespace {

using namespace parts;

constexpr float kSettle_s = 0.4f, kStraighten_s = 0.25f; // into the pose for his work, and out of it

Dictionary milker_look() {
	return dictionary_of({ { "skin", "f1c27d"_c }, { "shirt", "90caf9"_c }, { "pants", "5d4037"_c }, { "overalls", "6d4c41"_c }, { "hair", "6b3b1f"_c }, { "style", "bun" } });
}

Dictionary fisher_look() {
	return dictionary_of({ { "skin", "c68642"_c }, { "shirt", "5f7f3a"_c }, { "pants", "37474f"_c }, { "overalls", "3e5161"_c }, { "hair", "2b1d14"_c }, { "style", "short" }, { "hat", "b8a26a"_c } });
}

Dictionary collector_look() {
	return dictionary_of({ { "skin", "e0ac69"_c }, { "shirt", "ffb74d"_c }, { "pants", "3e6fb0"_c }, { "hair", "3e2723"_c }, { "style", "short" }, { "hat", "f2c14e"_c } });
}

Node3D *milk_pail() {
	Node3D *pail = memnew(Node3D);
	cylinder(0.15f, 0.12f, 0.26f, "b0bec5"_c, { 0, 0.13f, 0 }, pail, 12);
	cylinder(0.135f, 0.135f, 0.02f, "fafafa"_c, { 0, 0.255f, 0 }, pail, 12); // the pail is solid: lower down nobody would see the milk
	box({ 0.3f, 0.02f, 0.02f }, "607d8b"_c, { 0, 0.33f, 0 }, pail);
	return pail;
}

Node3D *fish_bucket() {
	Node3D *bucket = memnew(Node3D);
	cylinder(0.17f, 0.13f, 0.26f, "8d9aa3"_c, { 0, 0.13f, 0 }, bucket, 12);
	cylinder(0.155f, 0.155f, 0.02f, "355d6e"_c, { 0, 0.255f, 0 }, bucket, 12);
	for (int i = 0; i < 3; i++)
		Models::fish(Models::pivot(bucket, { -0.06f + 0.06f * i, 0.28f, -0.03f + 0.06f * (i % 2) }, { 0, 1.1f * i, 1.2f }), {}, Models::fish_colors()[i], 0.8f);
	box({ 0.36f, 0.02f, 0.02f }, "607d8b"_c, { 0, 0.36f, 0 }, bucket);
	return bucket;
}

Node3D *egg_basket() {
	Node3D *basket = memnew(Node3D);
	cylinder(0.2f, 0.15f, 0.15f, "b07a3f"_c, { 0, 0.075f, 0 }, basket, 12);
	for (float x : { -0.08f, 0.08f })
		for (float z : { -0.06f, 0.06f })
			sphere(0.06f, "fff8e7"_c, { x, 0.16f, z }, basket, { 1, 1.25f, 1 }, 8);
	box({ 0.03f, 0.03f, 0.34f }, "8d5524"_c, { 0, 0.28f, 0 }, basket);
	return basket;
}

Node3D *milking_stool() {
	Node3D *stool = memnew(Node3D);
	cylinder(0.16f, 0.16f, 0.05f, "8d6e63"_c, { 0, 0.3f, 0 }, stool, 10);
	for (int i = 0; i < 3; i++)
		cylinder(0.02f, 0.02f, 0.3f, "6d4c41"_c, on_ring(i * float(Math_TAU) / 3, 0.1f, 0.15f), stool, 5);
	Models::pivot(stool, { 0, 0, -0.32f }, {})->add_child(milk_pail());
	return stool;
}

// clang-format off
constexpr FarmHand::Craft kCrafts[] = {
	// product  work  stops animal points                       height  pitch   legs            left arm             right arm
	{ "egg",    1.4f, 3,    false, nullptr,                   { 0,      -0.6f,  0,     0 },     { 1.2f, 0.20f, 6 },  { 1.0f, 0, 0 },
		collector_look, egg_basket, 0.42f },
	{ "milk",   5.0f, 1,    true,  nullptr,                   { -0.3f,  0,      1.35f, 1.35f }, { 0.9f, 0.25f, 11 }, { 0.9f, -0.25f, 11 },
		milker_look, milk_pail, 0.42f },
	{ "wool",   4.0f, 1,    true,  nullptr,                   { -0.32f, -0.35f, 1.4f,  0 },     { 1.1f, 0.20f, 9 },  { 1.0f, -0.20f, 9 },
		AddonModels::shepherd_look, AddonModels::wool_bundle, 0.22f, AddonModels::shears },
	{ "honey",  2.6f, 2,    false, AddonModels::hive_points,  { 0,      -0.25f, 0,     0 },     { 1.3f, 0.25f, 2 },  { 0.9f, 0.12f, 7 },
		AddonModels::beekeeper_look, AddonModels::honey_frame, 0.22f, AddonModels::smoker },
	{ "apple",  2.0f, 2,    false, AddonModels::tree_points,  { 0,      0,      0,     0 },     { 2.7f, 0.20f, 5 },  { 2.5f, -0.20f, 5 },
		AddonModels::orchard_hand_look, [] { return AddonModels::fruit_basket("apple"); }, 0.22f },
	{ "orange", 2.0f, 2,    false, AddonModels::tree_points,  { 0,      0,      0,     0 },     { 2.7f, 0.20f, 5 },  { 2.5f, -0.20f, 5 },
		AddonModels::orchard_hand_look, [] { return AddonModels::fruit_basket("orange"); }, 0.22f },
	{ "bean",   2.2f, 2,    false, CoffeeModels::bush_points, { 0,      0,      0,     0 },     { 1.7f, 0.25f, 7 },  { 1.5f, -0.25f, 7 },
		CoffeeModels::picker_look, CoffeeModels::bean_basket, 0.22f },
	{ "fish",   1.4f, 3,    false, nullptr,                   { 0,      -0.6f,  0,     0 },     { 1.2f, 0.20f, 6 },  { 1.0f, 0, 0 },
		fisher_look, fish_bucket, 0.42f },
};
// clang-format on

const FarmHand::Craft &craft_for(const String &product) {
	for (const FarmHand::Craft &craft : kCrafts)
		if (product == craft.product)
			return craft;
	return kCrafts[0];
}

} // namespace

void FarmHand::_ready() {
	if (!producer) {
		set_process(false);
		return;
	}
	const bool fishes = product == "fish";
	_craft = &craft_for(product);
	set_far_skip(!Producer::kind_row(product).hand_collects);
	build(_craft->look());
	model->set_scale({ 0.8f, 0.8f, 0.8f });
	speed = 1.5f;
	_dress();
	if (fishes)
		_gear();
}

void FarmHand::_dress() {
	_hand = placed(Models::baked_mesh("hand_" + product, Models::fn_node(_craft->load), false, false), { 0, 0.95f, _craft->load_z }, parts[BODY]); // it bows with him
	_hand->hide();
	if (product == "milk") {
		_stool = placed(Models::baked_mesh("hand_stool", Models::fn_node(milking_stool), true, false), {}, producer);
		_stool->hide();
	}
	if (product == "honey")
		placed(Models::baked_mesh("veil_hat", Models::fn_node(AddonModels::veil_hat), true, true), { 0, 0.27f, 0 }, model->get_node<Node3D>("Body/Head"));
	if (_craft->tool)
		placed(Models::baked_mesh("tool_" + product, Models::fn_node(_craft->tool), false, false), { 0, -0.42f, 0 }, parts[ARM_R]);
}

void FarmHand::_process(double delta) {
	const float dt = lod(delta);
	if (dt == 0)
		return;
	_t -= dt;
	if (_tackle.rod)
		_follow_jetty(dt);
	if (_state == WORK || _state >= DROP)
		face(_facing, dt);

	switch (_state) {
		case IDLE:
			if (_t <= 0)
				_plan();
			break;
		case TO_WORK:
			if (arrived())
				return _begin_work();
			break;
		case WORK:
			_work_pose(dt);
			if (_t <= 0)
				_finish_work();
			return;
		case TO_TRAY:
			if (arrived()) {
				_enter(DROP, 0.7f);
				_face_point({ 0, 0, Producer::kTrayZ });
				return;
			}
			break;
		case DROP:
			return _drop(dt);
		case CAST:
		case AWAIT_BITE:
		case REEL_IN:
			return _fish_step(dt);
	}
	if (core_step(dt) || _bent_s > 0)
		animate(dt);
}

// What he carries is `_hand`, on his back: his arms always swing. After his work he straightens up over the first steps.
void FarmHand::animate(float dt) {
	if (_bent_s <= 0)
		return core_animate(dt, false);
	const float part = std::min(dt / _bent_s, 1.0f);
	_bent_s -= dt;
	const Vector3 at = parts[BODY]->get_position();
	Vector3 turns[std::extent_v<decltype(parts)>]; // not std::size(parts), which isn't a constant to every compiler
	for (size_t i = 0; i < std::size(parts); i++)
		turns[i] = parts[i]->get_rotation();
	parts[BODY]->set_position(Vector3());
	Models::set_pitch(parts[BODY], 0);
	core_animate(dt, false);
	parts[BODY]->set_position(at.lerp(parts[BODY]->get_position(), part));
	for (size_t i = 0; i < std::size(parts); i++)
		parts[i]->set_rotation(turns[i].lerp(parts[i]->get_rotation(), part));
}

void FarmHand::_enter(State state, float seconds) {
	_state = state;
	_t = seconds;
}

void FarmHand::_go_to_work(const Vector3 &spot) {
	_state = TO_WORK;
	walk_by({ spot });
}

// He stops dead, or the last of his speed would turn him back to where he was going.
void FarmHand::_face_point(const Vector3 &point) {
	velocity = Vector3();
	_facing = point - get_position();
}

void FarmHand::_face_animal() {
	if (const Node3D *animal = _held_animal())
		_face_point(animal->get_position());
}

Node3D *FarmHand::_held_animal() const {
	return live_in<Node3D>(_held.get(KEY("n"), Variant()));
}

// --- One round

void FarmHand::_plan() {
	if (_tackle.rod) {
		_walk_out();
	} else if (producer->carried && producer->catch_pending == 0) {
		_t = 1.5f;
		walk_by({ { random_between(-1.6f, 1.6f), 0, random_between(0.4f, 1.3f) } });
	} else {
		_stops = 0;
		if (_craft->at_animal)
			_fetch_animal();
		else
			_go_to_work(_next_spot());
	}
}

void FarmHand::_fetch_animal() {
	_held = producer->hold_animal(get_position(), 9);
	const Node3D *animal = _held_animal();
	if (!animal) {
		_t = 2;
		return;
	}
	const Vector3 flank = animal->get_position() + animal->get_global_transform().basis.get_column(0).normalized() * 0.55f;
	_go_to_work({ std::clamp(flank.x, -2.0f, 2.0f), 0, std::clamp(flank.z, -0.6f, 1.4f) });
}

Vector3 FarmHand::_next_spot() const {
	const Array points = _craft->points ? _craft->points() : Array();
	if (!points.is_empty())
		return Vector3(points[random_index(points.size())]) * Vector3(Producer::house_scale(product), 1, 1); // narrowed like the yard
	if (chance(0.4))
		return { 1.25f, 0, -1.25f }; // the nest box
	return { random_between(-2, 2), 0, random_between(-0.7f, 1.3f) };
}

void FarmHand::_begin_work() {
	if (_tackle.rod) {
		_cast();
		return;
	}
	_enter(WORK, _craft->work_s);
	velocity = _facing = Vector3();
	if (_craft->points)
		_face_point(get_position() + Vector3(0, 0, -1));
	_face_animal();
	if (_stool && _held_animal()) {
		_stool->set_position(get_position());
		Models::set_yaw(_stool, yaw_along(_facing));
		_stool->show();
	}
}

void FarmHand::_work_pose(float dt) {
	const Craft &craft = *_craft;
	const float part = eased(10, dt);
	_settle_into(craft.stance, part);

	const double now = clock_s();
	const bool settled = _t < craft.work_s - kSettle_s;
	const float arm_part = craft.at_animal && settled ? 1 : part; // milking and shearing are too quick to be eased
	bend(parts[ARM_L], Vector3::AXIS_X, craft.left.pitch + craft.left.swing * wave(craft.left.rate * now), arm_part);
	bend(parts[ARM_R], Vector3::AXIS_X, craft.right.pitch + craft.right.swing * wave(craft.right.rate * now), arm_part);
	if (craft.at_animal)
		_face_animal();
}

// The body turns about the soles. So that he bows and doesn't topple, the hips stay over the feet and the legs upright.
void FarmHand::_settle_into(const Stance &stance, float part) {
	constexpr float kHips = 0.72f;
	const Vector3 shift(0, stance.height + kHips * (1 - std::cos(stance.pitch)), -kHips * std::sin(stance.pitch));
	parts[BODY]->set_position(parts[BODY]->get_position().lerp(shift, part));
	bend(parts[BODY], Vector3::AXIS_X, stance.pitch, part);
	bend(parts[BODY], Vector3::AXIS_Z, 0, part);
	bend(parts[LEG_L], Vector3::AXIS_X, stance.left_leg - stance.pitch, part);
	bend(parts[LEG_R], Vector3::AXIS_X, stance.right_leg - stance.pitch, part);
}

void FarmHand::_finish_work() {
	if (producer->regrows)
		producer->shear(_held);
	_straighten_up();
	if (++_stops < _craft->stops) {
		_go_to_work(_next_spot());
		return;
	}
	if (_stool)
		_stool->hide();
	const float side = get_position().x >= 0 || producer->trough ? kTraySide : -kTraySide; // a trough stands on the left
	_carry({ side, 0, 1.9f }, side);
}

void FarmHand::_straighten_up() {
	_bent_s = kStraighten_s;
}

void FarmHand::_carry(const Vector3 &via, float side) {
	_hand->show();
	_state = TO_TRAY;
	walk_by({ via, { side, 0, Producer::kTrayZ } });
}

void FarmHand::_drop(float dt) {
	const float part = eased(10, dt);
	_settle_into({ 0, -0.45f, 0, 0 }, part);
	for (const Part arm : { ARM_L, ARM_R })
		bend(parts[arm], Vector3::AXIS_X, 0, part);
	if (_t <= 0.3f && _hand->is_visible()) {
		_hand->hide();
		if (producer->carried)
			producer->deliver_catch(_tackle.rod ? _hand->get_global_position() : get_global_position() + Vector3(0, 1, 0.3f));
	}
	if (_t > 0)
		return;
	_straighten_up();
	if (_tackle.rod) {
		_tackle.rod->show();
		_enter(IDLE, 0.6f);
		return;
	}
	_enter(IDLE, random_between(2, 4));
	walk_by({ { random_between(-1.2f, 1.2f), 0, random_between(0.6f, 1.3f) } });
}

} // namespace godot
