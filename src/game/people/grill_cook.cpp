#include "game/people/grill_cook.h"

#include "game/models/grill_food.h"
#include "game/models/parts.h"
#include "game/models/particles.h"
#include "game/stations/machine.h"
#include "support/fn_callable.h"
#include "support/motion.h"
#include "support/records.h"

#include <godot_cpp/classes/callback_tweener.hpp>

#include <algorithm>

namespace godot {

using namespace parts;

namespace {

const Vector3 kHome(0.8f, 0, 1.62f);
const Vector3 kAtGrill(0, 0, 1.62f);
const Vector3 kTowardsGrill(0, 0, 1);

Vector3 grill_place(int i) {
	return Buildings::grill_spot() + Vector3(i == 0 ? -0.27f : 0.27f, 0.92f, 0);
}

} // namespace

void GrillCook::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_setup"), &GrillCook::_setup);
}

// --- His things

void GrillCook::_ready() {
	const Dictionary look = dictionary_of({ { "skin", "e0ac69"_c }, { "shirt", "fafafa"_c }, { "pants", "37474f"_c }, { "shoes", "212121"_c },
			{ "hair", "2b1d14"_c }, { "style", "short" }, { "acc", "chef" }, { "beard", true }, { "apron", "eef3f5"_c } });
	dress(look, 1.8f, _build_plate());

	Node3D *tongs = Models::pivot(parts[ARM_R], { 0, -0.42f, -0.03f }, {});
	box({ 0.035f, 0.035f, 0.1f }, "3e2723"_c, {}, tongs);
	for (float side : { -1.0f, 1.0f })
		box({ 0.012f, 0.02f, 0.32f }, "cfd8dc"_c, { 0.012f * side, 0, -0.2f }, tongs, { 0, 0.04f * side, 0 });
	Models::bake_children(tongs, "grill_tongs", false, true);

	_in_hand = _food("cook_raw_", GrillFood::raw_piece, parts[ARM_L]);
	_in_hand->set_position({ 0, -0.47f, -0.08f });
	Models::set_pitch(_in_hand, -kRightAngle);
	_in_hand->hide();
}

Node3D *GrillCook::_food(const char *key, Node3D *(*build)(const String &), Node3D *parent) const {
	const String product = machine->product;
	Node3D *food = Models::baked_mesh(key + product, Models::builder([=] { return build(product); }), true, false);
	parent->add_child(food);
	return food;
}

Node3D *GrillCook::_build_plate() {
	Node3D *plate = memnew(Node3D);
	cylinder(0.3f, 0.26f, 0.04f, "fafafa"_c, { 0, 0.02f, 0 }, plate, 16);
	cylinder(0.24f, 0.24f, 0.045f, "eceff1"_c, { 0, 0.022f, 0 }, plate, 16);
	sphere(0.05f, "fff176"_c, { 0.2f, 0.06f, 0.14f }, plate, { 1, 0.5f, 1 }, 6); // lemon
	sphere(0.04f, "7cb342"_c, { -0.2f, 0.05f, 0.15f }, plate, { 1.3f, 0.4f, 1 }, 6); // herbs
	Models::bake_children(plate, "grill_plate", true, true);
	for (int i = 0; i < kPlaces; i++) {
		const float side = i == 0 ? -1 : 1;
		Node3D *dish = portions[i].dish = _food("cook_plated_", GrillFood::plated, plate);
		dish->set_position({ 0.12f * side, 0.045f, 0.04f * side });
		dish->set_scale({ 0.85f, 0.85f, 0.85f });
	}
	return plate;
}

void GrillCook::_setup() {
	for (int i = 0; i < kPlaces; i++) {
		Portion &portion = portions[i];
		portion.place = Models::pivot(machine, grill_place(i), {});
		portion.place->hide();
		portion.raw = _food("cook_raw_", GrillFood::raw_piece, portion.place);
		portion.done = _food("cook_done_", GrillFood::done_piece, portion.place);
	}
	_sparks = _grill_fx(machine->product == "burger" ? "fff3c4"_c : "ffab40"_c, 0.02f, 24, 0.9f, 1.2f, { 0, 0.6f, 0 });
	_smoke = _grill_fx(Color(0.85f, 0.85f, 0.85f, 0.55f), 0.12f, 14, 2.2f, 0.9f, { 0.2f, 0.25f, 0 });
	start_at(kHome);
}

// `rise`: metres a second, of the fastest particles
CPUParticles3D *GrillCook::_grill_fx(const Color &color, float radius, int amount, float lifetime_s, float rise, const Vector3 &gravity) {
	return Particles{
		.amount = amount, .lifetime_s = lifetime_s, .spread = 18, .speed = { 0.6f * rise, rise }, .scale = { 0.6f, 1.6f }, .gravity = gravity,
		.box = { 0.45f, 0.02f, 0.15f }, .mesh = Particles::ball(radius, 5), .material = Models::material(color, 1, true)
	}.emitter(Buildings::grill_spot() + Vector3(0, 0.95f, 0), machine);
}

// --- The round

void GrillCook::_process(double delta) {
	const float dt = tick(delta);
	if (dt == 0 || !step_or_stand(dt))
		return;
	switch (state) {
		case State::WAITING: return _wait(dt);
		case State::TAKING_PIECE: return _take_piece(dt);
		case State::CARRYING_PIECE: return _lay_pieces(dt);
		case State::FIRST_SIDE:
		case State::SECOND_SIDE: return _grill(dt);
		case State::FLIPPING: return _turn_tongs(dt);
		case State::PLATING: return _plate(dt);
		case State::DELIVERING:
			if (hand_over(dt))
				_enter(State::WAITING, { kHome });
	}
}

void GrillCook::animate(float dt) {
	MachineCrew::animate(dt);
	if (state == State::CARRYING_PIECE)
		pitch_limb(ARM_L, 0.4f);
}

void GrillCook::_enter(State next, std::initializer_list<Vector3> way) {
	state = next;
	begin_task(way);
}

// Unlike the butchers he doesn't start for raw goods alone.
void GrillCook::_wait(float dt) {
	face({ -0.4f, 0, 1 }, dt);
	arms(0.25f, 0.5f + 0.1f * std::sin(2 * task_s), 10, dt);
	if (task_s > 0.8f && machine->meat_pending > 0)
		_enter(State::TAKING_PIECE, { input_point() });
}

void GrillCook::_take_piece(float dt) {
	face({ -1, 0, 0 }, dt);
	arms(there_s < 0.5f ? 1.2f : 0.5f, 0.3f, 10, dt);
	if (there_s > 0.4f)
		_in_hand->show();
	if (there_s > 0.7f)
		_enter(State::CARRYING_PIECE, { kAtGrill });
}

void GrillCook::_lay_pieces(float dt) {
	face(kTowardsGrill, dt);
	arms(1.1f, 0.6f, 10, dt);
	if (there_s <= 0.3f)
		return;
	_in_hand->hide();
	_on_grill = std::clamp(machine->meat_pending, 1, kPlaces);
	_lifted = false;
	for (int i = 0; i < kPlaces; i++) {
		const Portion &portion = portions[i];
		portion.place->set_transform(Transform3D(Basis(), grill_place(i))); // the last round left it over the plate
		portion.place->set_visible(i < _on_grill);
		portion.raw->show();
		portion.done->hide();
	}
	_set_sizzling(true);
	play("worker_drop");
	_enter(State::FIRST_SIDE);
}

void GrillCook::_grill(float dt) {
	face(kTowardsGrill, dt);
	arms(0.5f + 0.25f * std::sin(3 * task_s), 1.0f + 0.18f * std::sin(7 * task_s), 8, dt);
	for (int i = 0; i < _on_grill; i++)
		portions[i].place->set_position(grill_place(i) + Vector3(0, 0.006f * std::abs(std::sin(9 * task_s + i)), 0));
	if (task_s <= 1.5f)
		return;
	if (state == State::SECOND_SIDE)
		return _enter(State::PLATING);
	_flip();
	_enter(State::FLIPPING);
}

void GrillCook::_flip() {
	for (int i = 0; i < _on_grill; i++) {
		const Portion portion = portions[i];
		const Ref<Tween> flight = play_over(portion.place, 0.35 + 0.05 * i, [portion, at = grill_place(i)](float k) {
			Models::set_pitch(portion.place, Math_PI * k);
			portion.place->set_position(on_arc(at, at, 0.22f, k));
		});
		flight->tween_callback(fn(portion.place, [portion] {
			Models::set_pitch(portion.place, 0);
			portion.raw->hide();
			portion.done->show();
		}));
	}
	play("worker_pick");
}

void GrillCook::_turn_tongs(float dt) {
	arms(0.5f, task_s < 0.25f ? 1.6f : 0.9f, 18, dt);
	if (task_s > 0.45f)
		_enter(State::SECOND_SIDE);
}

void GrillCook::_plate(float dt) {
	arms(1.1f, 1.1f, 10, dt);
	if (task_s > 0.15f && !_lifted) {
		_lifted = true;
		for (int i = 0; i < _on_grill; i++)
			toss(portions[i].place, grill_place(i) + Vector3(0, 0.25f, -0.35f), 0.2f, 0.3);
	}
	if (task_s <= 0.5f)
		return;
	for (int i = 0; i < kPlaces; i++) {
		portions[i].place->hide();
		portions[i].dish->set_visible(i < _on_grill);
	}
	tray->show();
	_set_sizzling(false);
	_enter(State::DELIVERING, { output_point() });
}

void GrillCook::_set_sizzling(bool on) {
	emit_while(_sparks, on);
	emit_while(_smoke, on);
}

} // namespace godot
