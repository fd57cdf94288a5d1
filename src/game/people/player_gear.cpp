#include "game/people/player.h"

#include "cores/farm_shop.h"
#include "game/models/icon_models.h"
#include "game/models/particles.h"
#include "game/models/parts.h"

namespace godot {

using parts::placed;

namespace {

constexpr float kTrailFrom = 2; // metres a second

template <class T>
void take_off(WeakNode<T> &piece) {
	if (T *node = piece.get())
		node->queue_free();
	piece = {};
}

Node3D *floating_coin(Node3D *model) {
	const Color gold = IconModels::gold_color();
	Node3D *coin = Models::pivot("Float", Vector3(), model);
	Models::set_pitch_deg(Models::cylinder(0.17f, 0.17f, 0.05f, gold, Vector3(), coin, 16), 90);
	Models::set_pitch_deg(Models::cylinder(0.13f, 0.13f, 0.06f, dim(gold, 0.82f), Vector3(), coin, 16), 90);
	for (const float side : { -1.0f, 1.0f })
		Models::label("$", 40, "2e7d32"_c, { 0, 0, 0.035f * side }, coin, false, 6)->set_rotation(Vector3(0, side < 0 ? Math_PI : 0, 0));
	return coin;
}

Node3D *floating_heart(Node3D *model) {
	Node3D *heart = IconModels::heart("ff4f81"_c, 1.6f);
	heart->set_name("Float");
	model->add_child(heart);
	return heart;
}

CPUParticles3D *speed_trail(Node3D *player) {
	const Particles sparks = {
		.amount = 28, .lifetime_s = 0.35f, .scale = { 0.6f, 1 }, .gravity = {}, .box = { 0.22f, 0.08f, 0.1f },
		.mesh = Particles::ball(0.05f, 6), .material = Models::material("80deea"_c, 1, true)
	};
	return sparks.emitter({ 0, 0.12f, 0 }, player);
}

} // namespace

void Player::wear_boosts(const Array &ids) {
	wear(ids.has("turbo"), ids.has("bag"), ids.has("cash"), ids.has("animals"));
}

void Player::wear(bool turbo, bool bag, bool cash, bool animals) {
	if (!turbo) {
		for (Node3D *shoe : gear.shoes)
			shoe->queue_free();
		gear.shoes.clear();
		take_off(gear.trail);
	} else if (!gear.trail) {
		put_on_shoes();
	}

	if (!bag)
		take_off(gear.bag);
	else if (!gear.bag)
		put_on_bag();

	if (!cash)
		take_off(gear.coin);
	else if (!gear.coin)
		gear.coin = floating_coin(model);

	if (!animals)
		take_off(gear.heart);
	else if (!gear.heart)
		gear.heart = floating_heart(model);

	move_gear(0);
}

void Player::put_on_shoes() {
	for (int i = 0; i < 2; i++) {
		Node3D *leg = parts[LEG_L + i];
		const Callable build_shoe = Models::builder([side = i == 0 ? -1 : 1] { return IconModels::shoe(side); });
		Node3D *shoe = Models::baked_mesh("gear_shoe_" + String(leg->get_name()), build_shoe, true, false);
		if (has_joints())
			placed(shoe, { 0, -0.365f, -0.03f }, Object::cast_to<Node3D>(knees[i]), 1.22f);
		else
			placed(shoe, { 0, -0.73f, -0.03f }, leg, 1.22f);
		gear.shoes.add(shoe);
	}
	gear.trail = speed_trail(this);
}

void Player::put_on_bag() {
	Node3D *bag = Models::baked_mesh("gear_bag", Models::fn_node(IconModels::backpack), true, false);
	gear.bag = placed(bag, { 0, 0.86f, 0.32f }, parts[BODY], 1.1f);
}

void Player::move_gear(float dt) {
	CPUParticles3D *trail = gear.trail.get();
	Node3D *coin = gear.coin.get(), *heart = gear.heart.get();
	if (!trail && !coin && !heart && !gear.bag)
		return;
	const float t = gear.worn_s += dt;
	emit_while(trail, !chair && velocity.length() > kTrailFrom);

	const int floating = bool(coin) + bool(heart);
	int i = 0;
	for (Node3D *sign : { coin, heart }) {
		if (!sign)
			continue;
		sign->set_position({ (i - (floating - 1) / 2.0f) * 0.5f, 2.75f + 0.07f * std::sin(3 * t + i), 0 });
		Models::set_yaw(sign, sign == coin ? 2.5f * t : 0.4f * std::sin(2 * t));
		i++;
	}
}

} // namespace godot
