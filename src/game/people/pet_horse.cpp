#include "game/people/pet.h"

#include "game/models/fittings.h"
#include "game/models/pet_models.h"
#include "game/people/stack_carrier.h"
#include "game/people/walker.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kWidestSwing = 0.9f; // radians that the cart may stand off the horse's axis
constexpr float kRopeLength = 6;

} // namespace

void Pet::_saddle(Node3D *body) {
	pack = Models::pivot(body, { 0, 1.6f, 0.08f }, {});
	if (StackCore *load = _farmers_stack())
		load->set_helper(pack);
	rope = add_cord(0.014f, 4, Models::material("8d6e4a"_c, 0.85f, false), this);
	rope->set_as_top_level(true);
	// Deferred: a cart is hitched where the horse stands, and the horse hasn't been placed yet.
	if (ghost)
		call_deferred("set_gear", ghost_horse_lv, ghost_cart_lv);
	else if (world)
		call_deferred("set_gear", world->horse_lv, world->cart_lv);
}

void Pet::_exit_tree() {
	StackCore *load = _farmers_stack();
	if (!pack || !load || load->helper_node() != pack)
		return;
	load->set_helper(nullptr);
	load->set_cart(nullptr);
}

StackCore *Pet::_farmers_stack() const {
	const Walker *farmer = _farmer();
	return farmer ? farmer->stack : nullptr;
}

void Pet::set_gear(int horse_lv, int cart_lv) {
	if (!horse || !is_inside_tree())
		return;
	const float size = 1 + 0.05f * (horse_lv - 1);
	pivot->set_scale({ size, size, size });
	if (cart_lv != _hitch.level)
		_change_cart(cart_lv);
	if (cart && !collar) {
		collar = PetModels::collar();
		_neck_joint->add_child(collar);
	}
	if (collar)
		collar->set_visible(cart != nullptr);

	if (StackCore *load = _farmers_stack()) {
		load->set_cart(cart ? cart->get_node<Node3D>("Bed") : nullptr);
		load->cart_cap = Wardrobe::cart_capacity(horse_lv, cart_lv);
		load->cart_grid = PetModels::cart_row(cart_lv).grid;
	}
}

void Pet::_change_cart(int level) {
	if (cart)
		cart->queue_free();
	cart = nullptr;
	_hitch = { level };
	if (level < 1)
		return;

	cart = PetModels::cart(level);
	Models::bake_children(cart->get_node<Node3D>("Body"), vformat("cart_body_%d", level), true, false);
	_hitch.wheels = { cart->get_node<Node3D>("WheelL"), cart->get_node<Node3D>("WheelR") };
	for (Node3D *wheel : _hitch.wheels)
		Models::bake_children(wheel, vformat("cart_wheel_%d", level), true, false);
	cart->set_as_top_level(true);
	add_child(cart);
	const Transform3D at = get_global_transform();
	cart->set_global_transform(Transform3D(at.basis, at.xform(Vector3(0, 0, PetModels::hitch(level)))));
}

void Pet::horse_tick() {
	if (!pack)
		return;
	const bool out = !_is_at_home();
	if (StackCore *load = _farmers_stack())
		load->set_helper(out ? pack : nullptr);
	if (cart)
		_pull_cart();
	rope->set_visible(out && _stretch_rope());
}

// The cart stays at the end of its shafts, and turns to where the horse has gone.
void Pet::_pull_cart() {
	const Transform3D at = get_global_transform();
	const Vector3 was = cart->get_global_position();
	if (ground_distance(was, at.origin) < 0.01f)
		return;
	const float horse_yaw = yaw_of(at.basis);
	const float yaw = horse_yaw + std::clamp(angle_between(horse_yaw, yaw_along(at.origin - was)), -kWidestSwing, kWidestSwing);
	const Basis facing(Vector3(0, 1, 0), yaw);
	const Vector3 forward = -facing.get_column(2), now = at.origin - forward * PetModels::hitch(_hitch.level);
	cart->set_global_transform(Transform3D(facing, now));

	_hitch.wheel_spin = std::fmod(_hitch.wheel_spin + (now - was).dot(forward) / PetModels::cart_row(_hitch.level).wheel_radius, float(Math_TAU));
	for (Node3D *wheel : _hitch.wheels)
		Models::set_pitch(wheel, -_hitch.wheel_spin);
}

// From the farmer's right hand to the muzzle. False when it doesn't reach.
bool Pet::_stretch_rope() {
	const Walker *farmer = _farmer();
	if (!farmer || !farmer->model)
		return false;
	const Vector3 hand = farmer->model->to_global({ 0.3f, 0.85f, 0.05f }), muzzle = _head_joint->to_global({ 0, -0.2f, -0.28f });
	const float length = hand.distance_to(muzzle);
	if (length < 0.05f || length > kRopeLength)
		return false;
	rope->set_global_transform(spanning(hand, muzzle).translated({ 0, -0.12f, 0 }));
	return true;
}

} // namespace godot
