#include "game/people/pet.h"

#include "game/management/farm_events.h"
#include "game/models/pet_models.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/stations/cash_tile.h"
#include "game/world/world.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

struct Pet::Breed {
	const char *kind;
	float aside, behind, side; // where it heels; side 1 is the farmer's right
	float size;
	bool roams; // on its own, while it has nothing to do
	Node3D *(*rig)(); // null for those that hop
};

namespace {

// clang-format off
// In the order of their spots by the house
constexpr Pet::Breed kBreeds[] = {
	{ "dog",   1.0f, 2.0f, -1, 1.25f, true,  PetModels::dog },
	{ "cat",   0.8f, 1.1f, -1, 0.90f, false, nullptr },
	{ "pig",   0.4f, 3.2f, +1, 1.00f, true,  nullptr },
	{ "horse", 0.9f, 2.3f, +1, 1.00f, false, PetModels::horse },
};
// clang-format on
constexpr const Pet::Breed *kDog = &kBreeds[0], *kCat = &kBreeds[1], *kPig = &kBreeds[2], *kHorse = &kBreeds[3];

constexpr float kStroll = 2.2f, kTrot = 3.52f, kRun = 7.5f; // metres a second
constexpr float kUnseen = 20; // metres outside the view, beyond which it leaps
constexpr float kLeap = 10; // metres each time that it thinks
constexpr float kRoams = 14; // metres to either side
constexpr float kSamePlace = 0.2f;

const Pet::Breed *breed_of(const String &kind) {
	for (const Pet::Breed &breed : kBreeds)
		if (kind == breed.kind)
			return &breed;
	return kPig;
}

Node3D *joint_of(const Node3D *parent, const char *name) {
	return parent ? Object::cast_to<Node3D>(parent->get_node_or_null(name)) : nullptr;
}

} // namespace

void Pet::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_gear", "horse_lv", "cart_lv"), &Pet::set_gear);
	ClassDB::bind_method(D_METHOD("place"), &Pet::place);
	ClassDB::bind_method(D_METHOD("think", "dt"), &Pet::think);
	ClassDB::bind_method(D_METHOD("horse_tick"), &Pet::horse_tick);
	ClassDB::bind_method(D_METHOD("_work", "goal", "dt"), &Pet::_work);
	ClassDB::bind_static_method("Pet", D_METHOD("model", "k"), &Pet::model);
}

Node3D *Pet::model(const String &k) {
	return PetModels::plain(k);
}

void Pet::_ready() {
	_breed = breed_of(kind);
	if (!lead.id() && world)
		lead.set(world->player);
	if (world)
		buildings = &world->player->blockers;
	pivot = Models::pivot(this, {}, {});
	core_join(_breed == kHorse, ghost || !_breed->roams, pivot);
	if (_breed->rig)
		_add_rig();
	else
		pivot->add_child(Models::baked_mesh("pet_" + kind, Models::builder([k = kind] { return model(k); }), true, false));
	set_scale({ _breed->size, _breed->size, _breed->size });
}

void Pet::_add_rig() {
	Node3D *rig = PetModels::rigged("pet_" + kind, Models::fn_node(_breed->rig));
	pivot->add_child(rig);
	Node3D *body = joint_of(rig, "Body");
	Array legs;
	for (const char *name : { "FL", "FR", "HL", "HR" }) {
		Node3D *leg = joint_of(body, name);
		legs.append(Array::make(leg, joint_of(leg, "Low")));
	}
	_neck_joint = joint_of(body, "Neck");
	_head_joint = joint_of(_neck_joint, "Head");
	core_rig(rig, legs, _neck_joint, _head_joint, joint_of(_head_joint, "Jaw"), joint_of(body, "Tail"));
	if (horse)
		_saddle(body);
}

Walker *Pet::_farmer() const {
	return Object::cast_to<Walker>(lead.get());
}

bool Pet::_is_at_home() const {
	return !ghost && world && world->pets_home.has(kind);
}

// Where the farmer is a guest, every pet stays at heel.
bool Pet::_may_roam() const {
	const Player *player = Object::cast_to<Player>(lead.get());
	return _breed->roams && !ghost && player && player->at_home();
}

Vector3 Pet::_home_spot() const {
	return World::pet_spot(int(_breed - kBreeds));
}

void Pet::place() {
	_wander_to = nowhere();
	route = {};
	const Walker *farmer = _farmer();
	if (!_breed || !farmer)
		return;
	if (_is_at_home()) {
		set_position(_home_spot());
		return;
	}
	const bool roams = _breed->roams && !ghost;
	const Vector3 beside = farmer->get_position() + (roams ? Vector3{ random_between(-4, 4), 0, random_between(-4, 1) } : Vector3(_breed->side, 0, 1.5f));
	const Player *player = Object::cast_to<Player>(farmer);
	set_position(player ? player->open_place(beside) : beside);
}

void Pet::place_all(const World &world) {
	const Array pets = world.pet_nodes.values();
	for (int i = 0; i < pets.size(); i++)
		if (Pet *pet = live_in<Pet>(pets[i]))
			pet->place();
}

// --- Where to

void Pet::think(float dt) {
	Walker *farmer = _farmer();
	if (!farmer)
		return;
	if (_is_at_home()) {
		core_set(farmer, _home_spot(), kTrot, false, true);
	} else if (const Vector3 job = _job(); job.is_finite()) {
		_leap_towards(job);
		core_set(farmer, job, kRun, true, false);
	} else if (_may_roam()) {
		_leap_towards(_wander(dt));
		core_set(farmer, _wander_to, kStroll, false, false);
	} else {
		_leap_towards(farmer->get_position());
		core_heel(farmer, { _breed->aside, _breed->behind }, _breed->side, _heel_speed());
	}
}

// A fox or a golden egg may be hundreds of metres away, and doesn't wait. A pet that follows the farmer catches up anyway.
void Pet::_leap_towards(const Vector3 &goal) {
	const Vector3 at = get_position();
	if (!follows && !World::in_view(at, kUnseen))
		set_position(at.move_toward({ goal.x, at.y, goal.z }, kLeap));
}

Vector3 Pet::_job() const {
	if (ghost || !world)
		return nowhere();
	if (_breed == kCat)
		return _nearest_cash();
	if (_breed == kDog && world->events)
		return world->events->fox_pos();
	if (_breed != kPig)
		return nowhere();
	const Vector3 egg = _golden_egg();
	return egg.is_finite() || !world->sky ? egg : world->sky->nearest_gold(get_position(), 70);
}

// What lies at the farmer's feet is left to him.
Vector3 Pet::_nearest_cash() const {
	const Vector3 farmer_at = lead->get_global_position();
	Vector3 nearest = nowhere();
	float least = 9;
	for (int i = 0; i < world->cash_tiles.size(); i++) {
		const CashTile *tile = live_in<CashTile>(world->cash_tiles[i]);
		if (!tile || tile->bills.is_empty() || !tile->is_visible_in_tree() || tile->get_process_mode() == PROCESS_MODE_DISABLED)
			continue;
		const float distance = ground_distance(tile->get_global_position(), farmer_at);
		if (distance > 1.6f && distance < least) {
			least = distance;
			nearest = tile->get_global_position();
		}
	}
	return nearest;
}

Vector3 Pet::_golden_egg() const {
	return world->events ? world->events->golden_egg_pos() : nowhere();
}

// Along the road, with a pause now and then, and after a farmer who has gone far away
Vector3 Pet::_wander(float dt) {
	const Vector3 at = get_position();
	if (_wander_to.is_finite() && (ground_distance(at, goal) >= 0.3f || (_linger_s -= dt) > 0))
		return _wander_to;
	const Player &farmer = *Object::cast_to<Player>(lead.get());
	const Vector2 farmer_at = from_above(farmer.get_position());
	const Rect2 &land = farmer.own_land();
	const float x = std::clamp(at.x, farmer_at.x - kRoams, farmer_at.x + kRoams) + random_between(-kRoams, kRoams);
	_wander_to = Vector3(std::max(std::min(x, land.get_end().x - 1), land.position.x + 1), 0, random_between(-1, 3.2f));
	_linger_s = random_between(1.5f, 4);
	return _wander_to;
}

float Pet::_heel_speed() const {
	if (_breed == kCat && !ghost)
		return kRun;
	const Walker *farmer = _farmer();
	const Player *player = Object::cast_to<Player>(lead.get());
	return 1.5f + (player ? player->speed * player->speed_factor : std::max(farmer->speed, farmer->velocity.length()));
}

// --- Jobs

void Pet::_work(const Vector3 &p_goal, float dt) {
	if (!world)
		return;
	if (_breed == kDog && world->events)
		world->events->chase_fox("dog");
	else if (_breed == kCat)
		_collect_cash(p_goal, dt);
	else if (_breed == kPig)
		_dig(p_goal);
}

void Pet::_collect_cash(const Vector3 &at, float dt) {
	constexpr float kBillsASecond = 30;
	for (_bill_credit += kBillsASecond * dt; _bill_credit >= 1; _bill_credit--) {
		Item *bill = _take_bill_at(at);
		if (!bill) {
			_bill_credit = 0;
			return;
		}
		world->collect_bill(bill);
		Sfx::instance->play_at(WORD("cat_meow"), get_global_position(), get_instance_id());
	}
}

Item *Pet::_take_bill_at(const Vector3 &at) {
	for (int i = 0; i < world->cash_tiles.size(); i++) {
		CashTile *tile = live_in<CashTile>(world->cash_tiles[i]);
		if (tile && !tile->bills.is_empty() && ground_distance(tile->get_global_position(), at) < kSamePlace)
			return tile->take_bill();
	}
	return nullptr;
}

void Pet::_dig(const Vector3 &at) {
	if (ground_distance(_golden_egg(), at) < kSamePlace) {
		Sfx::instance->play_at(WORD("pig_oink"), get_global_position(), get_instance_id());
		world->events->pick_golden_egg("pig");
	} else if (world->sky) {
		world->sky->take_gold_near(at, "pig");
	}
}

} // namespace godot
