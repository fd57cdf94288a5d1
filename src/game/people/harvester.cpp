#include "game/people/harvester.h"

#include "cores/farm_fields.h"
#include "cores/quorvel.h"
#include "game/models/models.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "support/maths.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int kFullLoad = 10;
constexpr float kRowGap = 1.6f;
constexpr float kMargin = 0.35f; // between the field and the fence, which is open at the front
constexpr float kReelAhead = 1.75f, kReelAside = 1.15f; // the corners of the reel, from the tractor's middle

} // namespace

void Harvester::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_level", "l"), &Harvester::set_level);
	ClassDB::bind_method(D_METHOD("_ship"), &Harvester::_ship);
}

void Harvester::_ready() {
	_build_model();
	if (!field)
		return;
	_plan_rows();
	set_position(_off_the_fence(on_ground(field->rect.get_end() + Vector2(1.5f, 2))));
}

void Harvester::_build_model() {
	model = Models::tractor(color);
	rollers = model->get_node<Node3D>("Rollers");
	model->remove_child(rollers); // the reel turns, so it is a mesh of its own
	Models::bake_children(model, "tractor_" + color.to_html(), true, false);
	model->add_child(Models::bake_children(rollers, "tractor_reel", true, false));
	add_child(model);
}

void Harvester::_plan_rows() {
	const Vector2 first = field->rect.position, last = field->rect.get_end();
	float from_x = first.x + 0.9f, to_x = last.x - 0.9f;
	for (float z = first.y + 1; z < last.y - 0.5f; z += kRowGap) {
		waypoints.emplace_back(from_x, 0, z);
		waypoints.emplace_back(to_x, 0, z);
		std::swap(from_x, to_x);
	}
}

// The place nearest to `place` where the reel, as the tractor is turned now, doesn't touch the fence.
Vector3 Harvester::_off_the_fence(const Vector3 &place) const {
	const float yaw = model->get_rotation().y, along_x = std::abs(std::sin(yaw)), along_z = std::abs(std::cos(yaw));
	const Vector2 room(kReelAhead * along_x + kReelAside * along_z, kReelAhead * along_z + kReelAside * along_x);
	const Rect2 fenced = field->rect.grow(kMargin);
	const float west = fenced.position.x + room.x, east = std::max(west, fenced.get_end().x - room.x);
	return Vector3(std::clamp(place.x, west, east), place.y, std::max(place.z, fenced.position.y + room.y));
}

void Harvester::set_level(int l) {
	level = l;
	speed = 2.8f * (1 + 0.05f * (level - 1));
	if (field)
		field->grow_mult = 1 + 0.15f * (level - 1);
	if (pallet)
		pallet->max_items = level + 44;
}

void Harvester::_process(double delta) {
	const float dt = Quorvel::view_dt(this, delta, 8, 0.25f);
	if (dt == 0 || waypoints.empty())
		return;
	const Vector3 way = on_ground(from_above(_off_the_fence(waypoints[next]) - get_position()));
	if (way.length() < 0.25f) {
		next = (next + 1) % int(waypoints.size());
		_ship();
		return;
	}
	_drive(way, dt);
	_mow();
}

void Harvester::_drive(const Vector3 &way, float dt) {
	velocity += (way.normalized() * speed - velocity) * eased(4, dt);
	// Out of view, a step may be wider than the circle in which a row's end counts as reached: it must not jump over that.
	const Vector3 step = velocity * dt;
	Models::set_yaw(model, turned(model->get_rotation().y, yaw_along(velocity), eased(5, dt)));
	set_position(_off_the_fence(get_position() + (step.length() >= way.length() ? way : step)));
	Models::set_pitch(rollers, std::fmod(rollers->get_rotation().x - 8 * dt, float(Math_TAU)));
}

void Harvester::_mow() {
	const Vector3 reel = get_position() - model->get_global_transform().basis.get_column(2) * 1.4f;
	const int plants = field->collect_at(reel, 1.15f, 12);
	// 12 % more per level. A frame cuts a plant or two, so what is lost in rounding counts towards the next.
	const int hundredths = plants * (100 + 12 * (level - 1)) + _rounded_off, whole = (hundredths + 50) / 100;
	_rounded_off = hundredths - 100 * whole;
	cut += whole;
	const int goods = std::min(cut / per, kFullLoad - loaded);
	cut -= goods * per;
	loaded += goods;
	if (loaded >= kFullLoad)
		_ship();
}

void Harvester::_ship() {
	const int n = pallet ? std::min(loaded, pallet->max_items - pallet->count()) : 0;
	if (n <= 0)
		return;
	for (int i = 0; i < n; i++)
		pallet->add(Item::spawn(crop, get_global_position() + Vector3(0, 1.6f, 0)), 0.6f + 0.05f * i);
	loaded -= n;
	Sfx::instance->play_at(WORD("worker_drop"), get_global_position(), get_instance_id());
}

} // namespace godot
