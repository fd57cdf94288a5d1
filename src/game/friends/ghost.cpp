#include "game/friends/ghost.h"

#include "cores/vehicle.h"
#include "game/data/farm_data.h"
#include "game/friends/avatars.h"
#include "game/hud/hud.h"
#include "game/models/models.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/people/pet.h"
#include "game/people/stack_carrier.h"
#include "game/stations/item.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/joints.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <algorithm>
#include <span>

namespace godot {

namespace {

constexpr int kUsualCapacity = 14, kMostCapacity = 200;
constexpr int kMostCarried = 60;
constexpr double kDelay_s = 0.1; // it is shown this far in the past, where there is a message on either side
constexpr double kLongestGuess_s = 0.25; // beyond the last message
constexpr float kJump = 6; // metres: further than that it doesn't glide
constexpr float kPatience_s = 60; // after which vans no longer wait for one who stands: he may be away for hours
constexpr float kNameHeight = 2.75f, kOverNumber = 0.55f; // metres

struct Pose {
	Vector3 at;
	float yaw;
};

Pose pose_of(const PositionSample &sample) {
	return { Vector3(sample.x, 0, sample.z), sample.yaw };
}

// `samples`: at least one, the oldest first
Pose pose_at(std::span<const PositionSample> samples, double time) {
	const PositionSample &newest = samples.back();
	if (time >= newest.t)
		return { pose_of(newest).at + Vector3(newest.vx, 0, newest.vz) * float(std::min(time - newest.t, kLongestGuess_s)), newest.yaw };
	for (size_t i = samples.size() - 1; i > 0; i--) {
		const PositionSample &from = samples[i - 1], &to = samples[i];
		if (time < from.t)
			continue;
		const float part = float(std::min(1.0, (time - from.t) / std::max(to.t - from.t, 0.001)));
		return { pose_of(from).at.lerp(pose_of(to).at, part), turned(from.yaw, to.yaw, part) };
	}
	return pose_of(samples.front());
}

} // namespace

void Ghost::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_info", "m"), &Ghost::set_info);
	ClassDB::bind_static_method("Ghost", D_METHOD("parse_carry", "c"), &Ghost::parse_carry);
}

void Ghost::_ready() {
	build(Wardrobe::look(outfit));
	speed = 6;
	stack->capacity = kUsualCapacity;
	stack->max_shown = StackCarrier::kShownOnAFarmer;
	name_label = Models::label(Net::instance->name_of(peer), 46, Hud::player_color(peer).lightened(0.25f), { 0, kNameHeight, 0 }, this, true, 12);
	name_label->set_auto_translate_mode(AUTO_TRANSLATE_MODE_DISABLED);
	_make_badge();
	_place();
}

void Ghost::_exit_tree() {
	for (const Array &own : { stack->items.duplicate(), pets.values() })
		for (int i = 0; i < own.size(); i++)
			if (Node *node = live_in<Node>(own[i]))
				node->queue_free();
	stack->items.clear();
	pets.clear();
}

// --- The picture over its head

void Ghost::_make_badge() {
	const Ref<ShaderMaterial> material = Models::shader_material("res://shaders/avatar_badge.gdshader");
	if (material->get_shader().is_null())
		return;
	badge_material = material;
	Ref<QuadMesh> quad;
	quad.instantiate();
	quad->set_size(Vector2(0.9f, 0.9f));
	MeshInstance3D *badge = memnew(MeshInstance3D);
	badge->set_mesh(quad);
	badge->set_material_override(material);
	badge->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	badge->set_position({ 0, 0.7f, 0 });
	name_label->add_child(badge);
	set_badge(Net::instance->avatar_of(peer));
	Net::instance->connect("avatar_ready", callable_mp(this, &Ghost::_on_avatar_ready));
}

void Ghost::set_badge(const String &key) {
	if (key == badge_key || badge_material.is_null())
		return;
	badge_key = key;
	_show_badge();
}

void Ghost::_on_avatar_ready(const String &hash) {
	if (badge_key == Avatars::photo_key(hash))
		_show_badge();
}

void Ghost::_show_badge() {
	const Avatars::Look look = Avatars::look(badge_key, Net::instance->token_of(peer));
	badge_material->set_shader_parameter("pic", look.texture);
	badge_material->set_shader_parameter("bg", look.background);
	badge_material->set_shader_parameter("ring", Hud::player_color(peer));
}

// --- What the friend wears, leads and carries

void Ghost::set_info(const Dictionary &m) {
	PeerStatus status;
	status.name = name_label->get_text();
	status.take_status(m);
	show_status(status);
}

void Ghost::show_status(const PeerStatus &status) {
	name_label->set_text(status.name);
	set_badge(status.avatar);
	if (const String worn = status.has_key("o") ? status.outfit : String("farmer"); worn != outfit && Wardrobe::outfits().has(worn)) {
		outfit = worn;
		swap_model(Wardrobe::look(outfit));
	}
	stack->capacity = status.has_key("cap") ? std::clamp(status.capacity, 1, kMostCapacity) : kUsualCapacity;
	stack->changed(); // the capacity changes its columns, and so the place of its number
	const int best_horse = int(Wardrobe::horse_prices().size()) - 1, best_cart = int(Wardrobe::carts().size()) - 1;
	_keep_pets(status.pets, Vector2i(std::clamp(status.horse_level, 1, best_horse), std::clamp(status.cart_level, 0, best_cart)));
	if (status.carried != carry) {
		carry = status.carried;
		apply_carry(parse_carry(carry));
	}
}

void Ghost::swap_model(const Dictionary &look) {
	Node3D *old_model = model;
	model = Models::person_crowd(look);
	add_child(model);
	model->set_rotation(old_model->get_rotation());
	stack->reparent(model, false);
	_grab_parts(model);
	old_model->queue_free();
}

void Ghost::_keep_pets(const PackedStringArray &kinds, const Vector2i &levels) {
	const Array present = pets.keys();
	for (int i = 0; i < present.size(); i++) {
		const String kind = present[i];
		if (kinds.has(kind) && (kind != "horse" || levels == gear))
			continue;
		if (Pet *pet = live_in<Pet>(pets[kind])) {
			get_parent()->remove_child(pet); // at once: a horse that left later would take the next one's cart off the stack
			pet->queue_free();
		}
		pets.erase(kind);
	}
	gear = levels;
	for (const String &kind : kinds) {
		if (pets.has(kind) || !Wardrobe::pets().has(kind))
			continue;
		Pet *pet = memnew(Pet);
		pet->kind = kind;
		pet->world = world;
		pet->lead.set(this);
		pet->ghost = true;
		pet->ghost_horse_lv = gear.x;
		pet->ghost_cart_lv = gear.y;
		get_parent()->add_child(pet);
		pet->place();
		pets[kind] = pet;
	}
}

Dictionary Ghost::parse_carry(const String &c) {
	Dictionary counts;
	for (const String &pair : c.split(",")) {
		const PackedStringArray halves = pair.split(":");
		if (halves.size() == 2 && (Models::item_heights().has(halves[0]) || Item::is_live(halves[0]) || FarmData::prices().has(halves[0])))
			counts[halves[0]] = std::clamp<int64_t>(halves[1].left(12).to_int(), 0, kMostCarried);
	}
	return counts;
}

void Ghost::apply_carry(const Dictionary &want) {
	Dictionary missing = want.duplicate();
	Array surplus;
	for (int i = 0; i < stack->count(); i++) {
		ItemCore *good = live_in<ItemCore>(stack->items[i]);
		if (const int wanted = read_int(missing, good->kind); wanted > 0)
			missing[good->kind] = wanted - 1;
		else
			surplus.push_back(good->kind);
	}
	for (int i = 0; i < surplus.size(); i++)
		stack->take(surplus[i])->queue_free();

	const Array kinds = missing.keys();
	for (int i = 0; i < kinds.size(); i++)
		for (int n = missing[kinds[i]]; n > 0 && stack->count() < kMostCarried; n--) {
			Item *good = Item::create(kinds[i]);
			FarmNow::add_loose(good, world->items_node);
			good->place(get_global_position() + Vector3(0, 1.2f, 0));
			stack->add(good);
		}
}

// --- Where the friend is

void Ghost::_place() {
	const std::span<const PositionSample> samples = Net::instance->samples_of(peer);
	if (samples.empty())
		return;
	set_position(pose_of(samples.back()).at + offset);
	Models::set_yaw(model, samples.back().yaw);
}

void Ghost::_process(double delta) {
	const std::span<const PositionSample> samples = Net::instance->samples_of(peer);
	if (samples.empty())
		return;
	const float dt = float(delta);
	const Pose pose = pose_at(samples, Net::now_s() - kDelay_s);
	_move_towards(pose.at + offset, dt);
	stood_s = velocity.length() > 0.1f ? 0 : stood_s + dt;
	if (stood_s < kPatience_s)
		Vehicle::comes_by(get_global_position(), Vector3()); // vans wait for him; he doesn't walk by himself
	Models::set_yaw(model, turned(model->get_rotation().y, pose.yaw, eased(14, dt)));
	if (World::in_view(get_position(), 6)) {
		animate(dt);
		name_label->set_position(name_label->get_position().lerp({ 0, _name_height(), 0 }, eased(12, dt)));
	}
	_show_presence(dt);
}

// Clear of the load's number. The camera looks down: what stands behind the friend is seen above him.
float Ghost::_name_height() const {
	const Label3D *number = stack->count_label;
	if (!number || !number->is_visible())
		return kNameHeight;
	const Vector3 at = number->get_global_position() - get_global_position(), camera = World::camera_offset();
	return std::max(kNameHeight, at.y - at.z * camera.y / camera.z + kOverNumber);
}

void Ghost::_move_towards(const Vector3 &target, float dt) {
	const bool jumps = get_position().distance_to(target) > kJump;
	const Vector3 at = jumps ? target : get_position().lerp(target, eased(22, dt));
	set_position(at);
	if (jumps) {
		const Array companions = pets.values();
		for (int i = 0; i < companions.size(); i++)
			if (Pet *pet = live_in<Pet>(companions[i]))
				pet->place();
	}
	if (dt > 0 && last_position.is_finite()) // the legs move by this
		velocity = velocity.lerp((at - last_position) / dt, eased(12, dt));
	last_position = at;
}

// It fades while the friend is away, and its picture glows while the friend talks.
void Ghost::_show_presence(float dt) {
	if (away != Net::instance->is_away(peer)) {
		away = !away;
		name_label->set_modulate(Color(name_label->get_modulate(), away ? 0.45f : 1));
		if (badge_material.is_valid())
			badge_material->set_shader_parameter("fade", away ? 0.5f : 1.0f);
	}
	glow_clock += dt;
	const bool talks = Net::instance->voice->is_talking(peer);
	if ((talks || talking) && badge_material.is_valid())
		badge_material->set_shader_parameter(INTERNED("glow"), talks ? wave(glow_clock * 9) * 0.4f + 0.6f : 0.0f);
	talking = talks;
}

} // namespace godot
