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
constexpr float kReelAhead = 1.75f, kReelAside = 1.15f, kTail = 1.1f; // the corners of the reel and the rear, from the tractor's middle
constexpr float kElbowRoom = 0.35f, kRoomToTurn = 3; // from the farmer
constexpr size_t kTrail = 400; // frames that it can go back
constexpr float kPatience_s = 1.5f, kHandsLeave_s = 3;

} // namespace

void Harvester::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_level", "l"), &Harvester::set_level);
	ClassDB::bind_method(D_METHOD("_ship"), &Harvester::_ship);
}

void Harvester::_ready() {
	_build_model();
	if (!field)
		return;
	field->front = kHandsFront;
	_sets_off_s = kHandsLeave_s;
	_plan_rows();
	set_position(_off_the_fence({ field->rect.get_end().x, 0, field->rect.position.y }, _yaw()));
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
	const Rect2 ground = field->tractor_part();
	const Vector2 first = ground.position, last = ground.get_end();
	float from_x = first.x + 0.9f, to_x = last.x - 0.9f;
	for (float z = first.y + 1; z < last.y - 0.5f; z += kRowGap) {
		waypoints.emplace_back(from_x, 0, z);
		waypoints.emplace_back(to_x, 0, z);
		std::swap(from_x, to_x);
	}
}

float Harvester::_yaw() const {
	return model->get_rotation().y;
}

// The place nearest to `place` where the reel of a tractor with that yaw neither touches the fence nor reaches the hands.
Vector3 Harvester::_off_the_fence(const Vector3 &place, float yaw) const {
	const float along_x = std::abs(std::sin(yaw)), along_z = std::abs(std::cos(yaw));
	const Vector2 room(kReelAhead * along_x + kReelAside * along_z, kReelAhead * along_z + kReelAside * along_x);
	const Rect2 fenced = field->rect.grow(kMargin);
	const float west = fenced.position.x + room.x, east = std::max(west, fenced.get_end().x - room.x);
	const float north = fenced.position.y + room.y, south = std::max(north, field->tractor_part().get_end().y - room.y);
	return Vector3(std::clamp(place.x, west, east), place.y, std::clamp(place.z, north, south));
}

void Harvester::set_level(int p_level) {
	level = p_level;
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
	if (_sets_off_s > 0) {
		_sets_off_s -= dt;
		return;
	}
	if (_waits_s > kPatience_s) {
		_back_up();
		return;
	}
	const Vector3 way = on_ground(from_above(_off_the_fence(waypoints[next], _yaw()) - get_position()));
	if (way.length() < 0.25f) {
		_go_on();
		_ship();
		return;
	}
	_drive(way, dt);
	_mow();
}

void Harvester::_go_on() {
	const int row_ends = int(waypoints.size());
	next = (next + (_turned_back ? row_ends - 1 : 1)) % row_ends;
}

void Harvester::_drive(const Vector3 &way, float dt) {
	velocity += (way.normalized() * speed - velocity) * eased(4, dt);
	// Out of view, a step may be wider than the circle in which a row's end counts as reached: it must not jump over that.
	const Vector3 step = velocity * dt, place = get_position() + (step.length() >= way.length() ? way : step);
	if (_move(place, turned(_yaw(), yaw_along(velocity), eased(5, dt))) || _move(place, _yaw())) { // it may have room to drive, but not to turn
		_waits_s = 0;
	} else { // for the farmer
		velocity = Vector3();
		_waits_s += dt;
	}
	Models::set_pitch(rollers, std::fmod(rollers->get_rotation().x - 8 * dt, float(Math_TAU)));
}

bool Harvester::_move(const Vector3 &place, float yaw) {
	const Vector3 at = _off_the_fence(place, yaw);
	if (!_may_stand(at, yaw))
		return false;
	if (_trail.size() == kTrail)
		_trail.erase(_trail.begin(), _trail.begin() + kTrail / 2);
	_trail.push_back({ get_position(), _yaw() });
	Models::set_yaw(model, yaw);
	set_position(at);
	return true;
}

// If the farmer stays in its way, it goes back as it came until it can turn round, and reaches the rows behind him from the other side.
void Harvester::_back_up() {
	if (!_trail.empty() && _may_stand(_trail.back().at, _trail.back().yaw) && ground_distance(farmer->get_position(), get_position()) < kRoomToTurn) {
		Models::set_yaw(model, _trail.back().yaw);
		set_position(_trail.back().at);
		_trail.pop_back();
		return;
	}
	_waits_s = 0;
	_turned_back = !_turned_back;
	_go_on();
}

// Not where it would touch the farmer. If he has come too near by himself, it may still drive away from him.
bool Harvester::_may_stand(const Vector3 &at, float yaw) const {
	if (!farmer || !_touches_farmer(at, yaw, kElbowRoom))
		return true;
	const Vector3 him = farmer->get_position(), from = get_position();
	const bool drives_away = yaw == _yaw() && ground_distance(him, at) > ground_distance(him, from);
	return _touches_farmer(from, _yaw(), drives_away ? kElbowRoom : 0);
}

bool Harvester::_touches_farmer(const Vector3 &at, float yaw, float room) const {
	const Vector2 him = from_above(farmer->get_position() - at).rotated(yaw); // as the driver sees him
	return std::abs(him.x) < kReelAside + room && him.y > -kReelAhead - room && him.y < kTail + room;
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
