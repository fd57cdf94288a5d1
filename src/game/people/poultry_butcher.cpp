#include "game/people/poultry_butcher.h"

#include "game/models/particles.h"
#include "game/models/parts.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "support/motion.h"
#include "support/random.h"
#include "support/records.h"

#include <godot_cpp/classes/quad_mesh.hpp>

#include <algorithm>

namespace godot {

using namespace parts;

namespace {

const Vector3 kHome(0.62f, 0, 1.55f);
const Vector3 kAtTable(-0.3f, 0, 1.56f);
const Vector3 kBoard = Buildings::poultry_table_pos() + Vector3(-0.2f, 0.905f, 0.02f);
const Vector3 kHenFeet(0, 0.07f, -0.25f); // from the board, so that her body lies on it and not beyond the table's edge
const Vector3 kTowardsTable(0, 0, 1);

constexpr int kCutCount = 3;
constexpr float kCut_s = 0.9f;

Node3D *plucked_model() {
	Node3D *root = memnew(Node3D);
	Buildings::plucked_bird(root, 0.9f);
	return root;
}

} // namespace

void PoultryButcher::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_setup"), &PoultryButcher::_setup);
}

// --- His things

Node3D *PoultryButcher::piece_model() {
	Node3D *root = memnew(Node3D);
	Models::set_roll(sphere(0.075f, "eab48c"_c, { -0.03f, 0.05f, 0 }, root, { 1.5f, 0.8f, 0.9f }, 8), 0.2f);
	roller(0.018f, 0.1f, "f7efe2"_c, { 0.09f, 0.05f, 0 }, root, 5); // the bone
	ball(0.025f, "f7efe2"_c, { 0.14f, 0.05f, 0 }, root, 5);
	return root;
}

Node3D *PoultryButcher::tray_model() {
	Node3D *root = memnew(Node3D);
	box({ 0.5f, 0.035f, 0.36f }, "cfd8dc"_c, { 0, 0.02f, 0 }, root);
	for (int i = 0; i < 6; i++)
		Models::pivot(root, { 0.15f * (i % 3 - 1), 0.03f, i / 3 ? 0.08f : -0.08f }, { 0, 1.1f * i, 0 })->add_child(piece_model());
	return root;
}

void PoultryButcher::_ready() {
	const Dictionary look = dictionary_of({ { "skin", "c68642"_c }, { "shirt", "e3f2fd"_c }, { "pants", "455a64"_c }, { "shoes", "eceff1"_c },
			{ "hair", "1b1b1b"_c }, { "style", "cap" }, { "cap", "4fc3f7"_c }, { "apron", "eef3f5"_c }, { "blood", true } });
	dress(look, 1.8f, Models::baked_mesh("chicken_tray", Models::fn_node(tray_model), true, false));

	Node3D *cleaver = Models::pivot(parts[ARM_R], { 0, -0.45f, -0.03f }, {});
	box({ 0.04f, 0.045f, 0.11f }, "3e2723"_c, { 0, 0, -0.02f }, cleaver);
	box({ 0.014f, 0.1f, 0.18f }, "dfe5e8"_c, { 0, -0.03f, -0.16f }, cleaver);
	Models::bake_children(cleaver, "chicken_cleaver", false, true);
}

void PoultryButcher::_setup() {
	for (Node3D *&piece : pieces)
		piece = add_prop("chicken_piece", Models::fn_node(piece_model));
	_plucked = add_prop("plucked_bird", Models::fn_node(plucked_model), kBoard - Vector3(0, 0.02f, 0));
	Models::set_yaw(_plucked, 0.3f);
	start_at(kHome);
}

// --- The round

void PoultryButcher::_process(double delta) {
	const float dt = tick(delta);
	if (dt == 0)
		return;
	if (state == State::CARRYING_HEN && _hen_body)
		Models::set_roll(_hen_body, 0.25f * std::sin(22 * task_s)); // it struggles
	if (!step_or_stand(dt))
		return;
	switch (state) {
		case State::WAITING: return _wait(dt);
		case State::TAKING_HEN: return _grab_hen(dt);
		case State::CARRYING_HEN: return _lay_hen(dt);
		case State::KILLING: return _kill(dt);
		case State::PLUCKING: return _pluck(dt);
		case State::CUTTING: return _cut(dt);
		case State::DELIVERING:
			if (hand_over(dt))
				_enter(State::WAITING, { kHome });
	}
}

void PoultryButcher::animate(float dt) {
	MachineCrew::animate(dt);
	if (state == State::CARRYING_HEN)
		pitch_limb(ARM_L, 0.25f);
}

void PoultryButcher::_enter(State next, std::initializer_list<Vector3> way) {
	state = next;
	begin_task(way);
}

void PoultryButcher::_wait(float dt) {
	face({ -0.4f, 0, 1 }, dt);
	arms(0.3f, 0.6f + 0.1f * std::sin(2 * task_s), 10, dt);
	if (task_s > 1.0f && (machine->meat_pending > 0 || machine->has_input()))
		_enter(State::TAKING_HEN, { input_point() });
}

void PoultryButcher::_grab_hen(float dt) {
	face({ -1, 0, 0 }, dt);
	const bool reaches = there_s < 0.5f;
	lean = reaches ? -0.3f : 0;
	arms(reaches ? 1.3f : 0.2f, 0.3f, 10, dt);
	if (there_s > 0.4f && !_hen) {
		_hen = scaled_pivot(parts[ARM_L], { 0, -0.42f, 0.05f }, { 2 * kRightAngle, 0, 0 }, 0.6f); // head down
		Node3D *rig = Models::animal_rig("rig_hen", Producer::animal_builder("hen"));
		_hen->add_child(rig);
		_hen_body = Object::cast_to<Node3D>(rig->get_node_or_null("Body"));
		_bled = false;
	}
	if (there_s > 0.7f)
		_enter(State::CARRYING_HEN, { kAtTable });
}

void PoultryButcher::_lay_hen(float dt) {
	face(kTowardsTable, dt);
	arms(1.2f, 0.5f, 10, dt);
	if (there_s <= 0.3f)
		return;
	parts[ARM_L]->remove_child(_hen);
	machine->add_child(_hen);
	_hen->set_scale({ 0.62f, 0.62f, 0.62f });
	_hen->set_position(kBoard + kHenFeet);
	_hen->set_rotation({ 0, kRightAngle, kRightAngle }); // on its side
	_enter(State::KILLING);
}

void PoultryButcher::_kill(float dt) {
	face(kTowardsTable, dt);
	lean = -0.15f;
	arms_by_time(task_s, { { 0.5f, 1.0f, 2.6f, 8 }, { 0.68f, 1.0f, 0.7f, 30 }, { kLater, 0.9f, 0.9f, 6 } }, dt);
	if (task_s > 0.6f && !_bled) {
		_bled = true;
		_splash(kBoard + Vector3(0.15f, 0.05f, 0), 10);
	}
	if (task_s > 1.0f)
		_enter(State::PLUCKING);
}

void PoultryButcher::_pluck(float dt) {
	const float pull = 0.3f * std::sin(16 * task_s);
	arms(1 + pull, 1 - pull, 20, dt);
	if (std::fmod(task_s, 0.3f) < dt)
		_shed_feathers(kBoard + Vector3(0, 0.12f, 0));
	if (task_s <= 1.8f)
		return;
	_hen->queue_free();
	_hen = _hen_body = nullptr;
	_plucked->set_scale({ 1, 1, 1 });
	_plucked->show();
	_cuts = 0;
	_enter(State::CUTTING);
}

void PoultryButcher::_cut(float dt) {
	arms_by_time(std::fmod(task_s, kCut_s), { { 0.4f, 1.0f, 2.4f, 8 }, { 0.55f, 1.0f, 0.7f, 30 }, { kLater, 0.9f, 0.9f, 8 } }, dt);
	if (_cuts < std::min(kCutCount, int((task_s + 0.4f) / kCut_s)))
		_cut_piece(_cuts++);
	if (_cuts < kCutCount || task_s <= kCutCount * kCut_s + 0.3f)
		return;
	_plucked->hide();
	for (Node3D *piece : pieces)
		piece->hide();
	tray->show();
	lean = 0;
	_enter(State::DELIVERING, { output_point() });
}

void PoultryButcher::_cut_piece(int i) {
	const Vector3 at = _plucked->get_position() + Vector3(0, 0.1f, 0);
	_splash(at, 5);
	_plucked->set_scale(Vector3(1, 1, 1) * (1 - 0.18f * (i + 1)));

	Node3D *piece = pieces[i];
	piece->set_position(at);
	piece->set_rotation({ 0, 1.4f * i, 0 });
	piece->show();
	toss(piece, Buildings::poultry_table_pos() + Vector3(0.22f + 0.13f * (i % 2), 0.88f, -0.08f + 0.14f * (i / 2)), 0.3f, 0.4);
	play("chop");
}

// --- Drops and feathers

void PoultryButcher::_splash(const Vector3 &at, int drops) {
	if (is_watched())
		_burst({ .amount = drops, .lifetime_s = 0.5f, .speed = { 0.8f, 1.6f }, .gravity = { 0, -9, 0 }, .mesh = Particles::ball(0.018f, 5) }, "8e1616"_c, at);
}

void PoultryButcher::_shed_feathers(const Vector3 &at) {
	if (!is_watched())
		return;
	Ref<QuadMesh> feather;
	feather.instantiate();
	feather->set_size({ 0.06f, 0.03f });
	const Color color = chance(0.6) ? "f5efe6"_c : "b5652b"_c;
	_burst({ .amount = 8, .lifetime_s = 1.2f, .speed = { 0.6f, 1.4f }, .gravity = { 0.2f, -1.2f, 0 }, .mesh = feather }, color, at);
}

void PoultryButcher::_burst(Particles particles, const Color &color, const Vector3 &at) {
	particles.explosiveness = 0.85f;
	particles.direction = Vector3(0, 1, 0.2f);
	particles.spread = 70;
	particles.spin = Vector2(-200, 200);
	particles.material = Models::material(color, 0.6f, false);
	particles.burst(at, machine, 1.6f);
}

} // namespace godot
