#include "game/stations/yard.h"

#include "game/models/addon_models.h"
#include "game/models/parts.h"
#include "game/stations/producer.h"
#include "support/clock.h"
#include "support/joints.h"
#include "support/motion.h"
#include "support/random.h"

#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>
#include <array>
#include <numbers>
#include <optional>
#include <span>
#include <vector>

namespace godot {

namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kFleeceGrows_s = 30;
constexpr float kRushSpeed = 2.2f, kGrazeSpeed = 0.16f;
constexpr float kRush_s = 2; // to the grain; then they eat where they have got to
constexpr int kTries = 20; // to find a place with room
constexpr float kSqueezed = 0.03f, kSidestep = 0.5f; // metres that they stand in one another before they step aside, and their speed
constexpr float kLook_s = 0.1f; // between looks for those who do

// Where animals eat, before the yard is narrowed, and which way they look there
struct EatingSpot {
	float x, z, yaw;
};
constexpr int kDrinkingSpot = 2;
constexpr EatingSpot kCalfSpots[] = { { -1.6f, 0, 0 }, { -1.05f, 0, 0 }, { 1.6f, 0.3f, kPi }, { -1.9f, 0.32f, kPi }, { -1.15f, 1, kPi / 2 } };
constexpr EatingSpot kCattleSpots[] = { { -1.6f, 0, 0 }, { -1.05f, 0, 0 }, { 1.6f, 0.3f, kPi }, { -1.85f, 0.3f, kPi } };
constexpr EatingSpot kFowlSpots[] = { { -1.8f, -0.25f, 0 }, { -1.3f, -0.25f, 0 }, { -0.85f, -0.25f, 0 }, { 1.3f, 0.6f, kPi }, { 1.9f, 0.6f, kPi }, { -1.7f, 0.55f, kPi } };

struct Build {
	float half_width, back_z, front_z; // of the ground that it roams
	float speed, turn; // metres a second; easing rate
	float stroll; // metres of a short walk
	float appetite; // chance that a walk leads to food
	float step_rate, swing; // radians a second; radians
	float nod; // easing rate of the head
	float fore, hind, girth; // of the model: from its middle to the head and to the rump, and how broad they are
};
constexpr Build kCattle = {
	.half_width = 1.9f, .back_z = -0.6f, .front_z = 1.3f,
	.speed = 0.42f, .turn = 3, .stroll = 2.2f, .appetite = 0.3f,
	.step_rate = 6.5f, .swing = 0.42f, .nod = 5,
	.fore = 0.95f, .hind = 0.4f, .girth = 0.75f
};
constexpr Build kFowl = {
	.half_width = 2.2f, .back_z = -0.9f, .front_z = 1.4f,
	.speed = 0.75f, .turn = 7, .stroll = 1.2f, .appetite = 0.45f,
	.step_rate = 15, .swing = 0.7f, .nod = 16,
	.fore = 0.25f, .hind = 0.15f, .girth = 0.5f
};

// The ground that an animal takes up: three places along its back, from the head to the rump
using Body = std::array<Vector2, 3>;

// The shortest offset to one from the other
Vector2 between(const Body &one, const Body &other) {
	Vector2 shortest(INFINITY, 0);
	for (const Vector2 &a : one)
		for (const Vector2 &b : other)
			if ((a - b).length_squared() < shortest.length_squared())
				shortest = a - b;
	return shortest;
}

Node3D *grain_patch() {
	Node3D *patch = memnew(Node3D);
	for (int i = 0; i < 14; i++) {
		const Vector3 at = parts::on_ring(random_angle(), 0.32f * std::sqrt(random_between(0, 1)), 0.015f);
		Models::box({ 0.035f, 0.02f, 0.025f }, i % 3 == 0 ? "d9a441"_c : "f2c14e"_c, at, patch, false);
	}
	return patch;
}

// Hens, cows, calves and sheep: they stroll, eat, drink and lie down, and stand still for the farm hand.
class Herd : public Yard {
public:
	explicit Herd(Producer &p_producer);

	Node3D *add_animal() override;
	void forget_last() override { herd.pop_back(); }
	void animate(float dt) override;
	Node3D *hold(const Vector3 &near, float seconds) override;
	void shear(const Node3D *sheep) override;
	void regrow(float dt) override;

private:
	enum State { WALK, IDLE, EAT, HELD, LIE };
	struct Animal {
		Node3D *node = nullptr, *model = nullptr, *head = nullptr, *tail = nullptr;
		std::vector<Node3D *> legs;

		State state = IDLE;
		float left_s = 0; // until the state ends
		Vector3 goal;
		std::optional<float> face; // the yaw that it turns to while it stands
		bool feeds = false, drinks = false; // at its goal
		bool rushes = false, grazes = false; // on the way there
		float phase = 0; // of its steps
		float lying = 0; // 0 standing to 1 on the ground
		float shorn_s = 0; // until its fleece is back
		Body body;
		Vector2 aside; // away from those who stand in it

		void enter(State next, float seconds) {
			state = next;
			left_s = seconds;
			if (next != WALK && !feeds)
				face.reset();
		}
	};

	struct Frame {
		double now;
		float dt;
		float legs, body, nod, look; // how much of the way that is left to their pose they go now
	};

	Vector3 spot() const;
	void scatter_grain();
	void linger(Animal &animal, float dt) const;
	void decide(Animal &animal) const;
	void choose_goal(Animal &animal) const;
	void walk(Animal &animal, float dt) const;
	bool steps_to(Animal &animal, const Vector3 &place) const;
	float speed_of(const Animal &animal) const { return animal.rushes ? kRushSpeed : animal.grazes ? kGrazeSpeed : build.speed; }

	Vector3 in_yard(const Vector3 &place) const;
	float turn_to(Animal &animal, float heading, float rate, float dt) const;
	void put(Animal &animal, const Vector3 &at) const;
	Body body_moved(const Animal &animal, const Vector3 &to) const;
	Body body_at(const Vector3 &place, float yaw) const;
	Body body_at_goal(const Animal &animal) const;
	bool is_near(const Body &one, const Body &other) const { return (one[1] - other[1]).length_squared() < reach * reach; }
	float overlap(const Body &one, const Body &other) const;
	bool has_room(const Animal &animal, const Body &there) const;
	bool bumps(const Animal &animal, const Body &next) const;
	void draw_apart();
	void step_aside(Animal &animal, float dt) const;

	void pose(Animal &animal, float moved, const Frame &frame) const;
	Vector2 head_angles(const Animal &animal, double now) const;
	void show_fleece(const Animal &sheep, bool grown) const;

	Producer &producer;
	const bool big, calves;
	const Build &build;
	const float width, size; // factors on the yard and on an animal
	const float reach; // metres; two whose middles are farther apart can't touch
	std::span<const EatingSpot> eating_spots;
	std::vector<Animal> herd;
	float grain_s = random_between(6, 14), look_s = 0;
};

Herd::Herd(Producer &p_producer) :
		producer(p_producer),
		big(Producer::is_big(producer.kind)),
		calves(producer.kind == "calf"),
		build(big ? kCattle : kFowl),
		width(Producer::house_scale(producer.kind)),
		size(calves ? 0.48f : (big ? 0.62f : 1)),
		reach(size * (build.fore + build.hind + build.girth)),
		eating_spots(kFowlSpots) {
	if (calves)
		eating_spots = kCalfSpots;
	else if (big)
		eating_spots = kCattleSpots;
}

Vector3 Herd::spot() const {
	return { width * random_between(-build.half_width, build.half_width), 0, random_between(build.back_z, build.front_z) };
}

Node3D *Herd::add_animal() {
	Animal &animal = herd.emplace_back();
	animal.model = Models::animal_crowd("rig_" + producer.kind, Producer::animal_builder(producer.kind));
	animal.node = stand(animal.model, {});
	animal.node->set_scale({ size, size, size });
	animal.body = body_at(animal.node->get_position(), animal.node->get_rotation().y);
	int tries = kTries;
	do
		put(animal, spot());
	while (!has_room(animal, animal.body) && --tries > 0);
	animal.left_s = random_between(0.3f, 2);
	animal.phase = random_angle();
	for (int i = 0; i < animal.model->get_child_count(); i++) {
		Node3D *joint = Object::cast_to<Node3D>(animal.model->get_child(i));
		const String name = joint->get_name();
		if (name.begins_with("Leg"))
			animal.legs.push_back(joint);
		else if (name == "Head")
			animal.head = joint;
		else if (name == "Tail")
			animal.tail = joint;
	}
	return animal.node;
}

// --- What they do

void Herd::animate(float dt) {
	if (!big && (grain_s -= dt) <= 0) {
		grain_s = random_between(18, 32);
		scatter_grain();
	}
	if ((look_s -= dt) <= 0) {
		look_s = kLook_s;
		draw_apart();
	}
	const Frame frame{ clock_s(), dt, eased(14, dt), eased(10, dt), eased(build.nod, dt), eased(3, dt) };
	for (Animal &animal : herd) {
		animal.left_s -= dt;
		const Vector3 from = animal.node->get_position();
		step_aside(animal, dt);
		if (animal.state == WALK)
			walk(animal, dt);
		else
			linger(animal, dt);
		pose(animal, ground_distance(from, animal.node->get_position()), frame);
	}
}

void Herd::scatter_grain() {
	const Vector3 middle = spot();
	MeshInstance3D *grain = Models::baked_mesh("grain", Models::fn_node(grain_patch), false, true);
	grain->set_position(middle + Vector3(0, 0.9f, 0));
	Models::set_yaw(grain, random_angle());
	producer.add_child(grain);
	const Ref<Tween> life = grain->create_tween();
	life->tween_property(grain, "position:y", 0.0, 0.35)->set_ease(Tween::EASE_IN);
	life->tween_interval(9);
	life->tween_property(grain, "scale", Vector3(1, 0.01f, 1), 1);
	free_after(life, grain);

	for (Animal &animal : herd) {
		if (animal.state == HELD)
			continue;
		animal.goal = middle + on_ground(from_above(animal.node->get_position() - middle)).limit_length(0.4f);
		animal.face = yaw_along(middle - animal.goal);
		animal.feeds = animal.rushes = true;
		animal.drinks = animal.grazes = false;
		animal.enter(WALK, kRush_s);
	}
}

void Herd::linger(Animal &animal, float dt) const {
	if (animal.face)
		turn_to(animal, *animal.face, 3, dt);
	if (animal.left_s > 0)
		return;
	if (animal.state == HELD)
		animal.enter(IDLE, 1);
	else
		decide(animal);
}

void Herd::decide(Animal &animal) const {
	animal.feeds = animal.drinks = animal.grazes = false;
	if (calves && animal.state != LIE && chance(0.3) && has_room(animal, animal.body)) {
		animal.enter(LIE, random_between(7, 14));
		return;
	}
	int tries = kTries;
	do
		choose_goal(animal);
	while (!has_room(animal, body_at_goal(animal)) && --tries > 0);
	animal.enter(WALK, 30);
}

void Herd::choose_goal(Animal &animal) const {
	animal.drinks = animal.grazes = false;
	animal.feeds = chance(build.appetite);
	if (animal.feeds) {
		const int number = random_index(eating_spots.size());
		const EatingSpot &place = eating_spots[number];
		animal.drinks = number == kDrinkingSpot;
		animal.goal = in_yard({ place.x * width + random_between(-0.12f, 0.12f), 0, place.z + random_between(-0.08f, 0.08f) });
		animal.face = place.yaw;
	} else {
		const Vector3 at = on_ground(from_above(animal.node->get_position())), way = spot() - at;
		animal.goal = at + (chance(0.6) ? way.limit_length(build.stroll) : way);
		animal.face.reset();
		animal.grazes = big && chance(0.55);
	}
}

// It first gets up, and turns to where it goes.
void Herd::walk(Animal &animal, float dt) const {
	const Vector3 at = animal.node->get_position(), way = on_ground(from_above(animal.goal - at));
	if (way.length() < 0.06f) {
		animal.rushes = animal.grazes = false;
		if (animal.feeds)
			animal.enter(EAT, random_between(4, 8));
		else
			animal.enter(chance(0.55) ? EAT : IDLE, random_between(2, 4.5f));
		return;
	}
	const float heading = yaw_along(way), yaw = turn_to(animal, heading, build.turn, dt);
	if (std::abs(angle_between(yaw, heading)) >= (animal.rushes ? 1.2f : 0.6f) || animal.lying >= 0.05f)
		return;
	const float speed = speed_of(animal);
	if (steps_to(animal, at + way.limit_length(speed * dt)))
		return;
	if (!animal.rushes) {
		animal.feeds = animal.grazes = false;
		animal.enter(IDLE, random_between(0.2f, 1));
		return;
	}
	const Vector3 across(-way.z, 0, way.x); // round those in front
	for (const float side : { 2, -2 })
		if (steps_to(animal, in_yard(at + (way + side * across).limit_length(speed * dt))))
			return;
	if (animal.left_s <= 0) {
		animal.rushes = false;
		animal.face = heading;
		animal.enter(EAT, random_between(4, 8));
	}
}

// False if another one stands in its way.
bool Herd::steps_to(Animal &animal, const Vector3 &place) const {
	if (bumps(animal, body_moved(animal, place)))
		return false;
	put(animal, place);
	return true;
}

// --- Room for each

Vector3 Herd::in_yard(const Vector3 &place) const {
	const float side = width * build.half_width;
	return { std::clamp(place.x, -side, side), place.y, std::clamp(place.z, build.back_z, build.front_z) };
}

// Returns the yaw that it has got to.
float Herd::turn_to(Animal &animal, float heading, float rate, float dt) const {
	float yaw = animal.node->get_rotation().y;
	if (turn_towards(yaw, heading, rate, dt)) {
		Models::set_yaw(animal.node, yaw);
		animal.body = body_at(animal.node->get_position(), yaw);
	}
	return yaw;
}

void Herd::put(Animal &animal, const Vector3 &at) const {
	animal.body = body_moved(animal, at);
	animal.node->set_position(at);
}

// Cheaper than `body_at`, as long as it doesn't turn
Body Herd::body_moved(const Animal &animal, const Vector3 &to) const {
	Body body = animal.body;
	for (Vector2 &place : body)
		place += from_above(to - animal.node->get_position());
	return body;
}

Body Herd::body_at(const Vector3 &place, float yaw) const {
	const Vector2 at = from_above(place), back = size * Vector2(std::sin(yaw), std::cos(yaw));
	return { at - build.fore * back, at + (build.hind - build.fore) / 2 * back, at + build.hind * back };
}

Body Herd::body_at_goal(const Animal &animal) const {
	return body_at(animal.goal, animal.face.value_or(yaw_along(animal.goal - animal.node->get_position())));
}

// In metres; 0 or less when there is room between them
float Herd::overlap(const Body &one, const Body &other) const {
	return is_near(one, other) ? size * build.girth - between(one, other).length() : 0;
}

// False if another one stands there, or is on its way there.
bool Herd::has_room(const Animal &animal, const Body &there) const {
	return std::ranges::none_of(herd, [&](const Animal &other) {
		return &other != &animal && overlap(there, other.state == WALK ? body_at_goal(other) : other.body) > 0;
	});
}

// True if it would come into another one, or farther into it.
bool Herd::bumps(const Animal &animal, const Body &next) const {
	return std::ranges::any_of(herd, [&](const Animal &other) {
		const float after = &other == &animal ? 0 : overlap(next, other.body);
		return after > 0 && after > overlap(animal.body, other.body);
	});
}

// They may turn into one another, and then step aside.
void Herd::draw_apart() {
	for (Animal &animal : herd)
		animal.aside = Vector2();
	for (size_t i = 0; i < herd.size(); i++)
		for (size_t k = 0; k < i; k++) {
			Animal &one = herd[i], &other = herd[k];
			const float depth = overlap(one.body, other.body);
			if (depth < kSqueezed)
				continue;
			const Vector2 push = between(one.body, other.body).normalized() * depth;
			one.aside += push;
			other.aside -= push;
		}
}

void Herd::step_aside(Animal &animal, float dt) const {
	if (animal.aside == Vector2() || animal.state == HELD || animal.state == LIE)
		return;
	const Vector3 velocity = on_ground(3 * animal.aside).limit_length(kSidestep);
	put(animal, in_yard(animal.node->get_position() + velocity * dt));
}

// --- How they look

void Herd::pose(Animal &animal, float moved, const Frame &frame) const {
	const float steps = moved > 0 ? std::min(2 * moved / (speed_of(animal) * frame.dt), 1.0f) : 0; // shorter ones below half its speed
	if (steps > 0)
		animal.phase = std::fmod(animal.phase + (animal.rushes ? 26 : build.step_rate) * frame.dt * (animal.grazes ? 0.5f : 1), 2 * kPi);
	animal.lying = Math::move_toward(animal.lying, animal.state == LIE ? 1.0f : 0.0f, 0.9f * frame.dt);
	const float down = Math::smoothstep(0.0f, 1.0f, animal.lying);
	const float stride = steps > 0 ? steps * std::sin(animal.phase) : 0;

	// Diagonally opposite legs swing together, and all fold under a lying body. They come to rest together, too.
	for (size_t i = 0; i < animal.legs.size(); i++) {
		const float swing = (i == 0 || i == 3 ? 1 : -1) * build.swing * stride, fold = i < 2 ? -1.45f : 1.45f;
		if (!bend(animal.legs[i], Vector3::AXIS_X, Math::lerp(swing, fold, down), frame.legs))
			break;
	}

	if (big) {
		lift(animal.model, 0.03f * std::abs(stride) - 0.5f * down);
		bend(animal.model, Vector3::AXIS_Z, 0.12f * down);
	} else {
		const bool pecks = animal.state == EAT || animal.state == HELD;
		lift(animal.model, 0.04f * std::abs(stride));
		bend(animal.model, Vector3::AXIS_Z, 0.12f * stride);
		bend(animal.model, Vector3::AXIS_X, pecks ? -0.35f : (animal.state == WALK && animal.rushes ? 0.25f : 0), frame.body);
	}

	Vector2 head = head_angles(animal, frame.now);
	if (!big && steps > 0)
		head.x -= 0.3f * steps * std::sin(2 * animal.phase); // bobs
	bend(animal.head, Vector3::AXIS_X, head.x, frame.nod);
	bend(animal.head, Vector3::AXIS_Y, head.y, frame.look);
	bend(animal.tail, Vector3::AXIS_Z, 0.35f * wave(2.2 * frame.now + animal.phase));
}

// Up or down, and to the side
Vector2 Herd::head_angles(const Animal &animal, double now) const {
	const auto sway = [&](double rate) { return wave(rate * now + animal.phase); };
	if (animal.state == WALK)
		return { animal.grazes ? 0.06f * sway(3) - 0.95f : 0, 0 };
	if (animal.state == IDLE)
		return { 0, 0.6f * sway(0.9) };
	if (animal.state == LIE)
		return { 0.15f + 0.03f * sway(4), 0.5f * sway(0.4) };
	if (!big) {
		const double pecked = 1.6 * now + animal.phase, peck = (pecked - std::floor(pecked)) / 0.35; // much faster than fmod
		return { peck < 1 ? -1.1f * wave(kPi * peck) : 0, 0 };
	}
	if (animal.state == HELD)
		return { -0.15f, 0 };
	return { animal.drinks ? 0.05f * std::max(0.0f, sway(5)) - 0.85f : 0.06f * sway(3) - 1, 0 };
}

// --- For the farm hand

Node3D *Herd::hold(const Vector3 &near, float seconds) {
	Animal *best = nullptr;
	float best_score = 0;
	for (Animal &animal : herd) {
		const float score = near.distance_to(animal.node->get_position()) + (animal.shorn_s > 0 ? 50 : 0);
		if (animal.state != HELD && (!best || score < best_score)) {
			best = &animal;
			best_score = score;
		}
	}
	if (!best)
		return nullptr;
	best->goal = best->node->get_position();
	best->feeds = false;
	best->enter(HELD, seconds);
	return best->node;
}

void Herd::shear(const Node3D *sheep) {
	for (Animal &animal : herd) {
		if (animal.node != sheep)
			continue;
		animal.shorn_s = kFleeceGrows_s;
		animal.enter(IDLE, 1); // out of view it would be held for ever
		show_fleece(animal, false);
	}
}

void Herd::regrow(float dt) {
	for (Animal &animal : herd)
		if (animal.shorn_s > 0 && (animal.shorn_s -= dt) <= 0)
			show_fleece(animal, true);
}

void Herd::show_fleece(const Animal &sheep, bool grown) const {
	const MultiMeshInstance3D *body = Object::cast_to<MultiMeshInstance3D>(sheep.model->get_node_or_null("Mesh"));
	if (!body)
		return;
	const Callable build_sheep = Models::builder([grown] { return AddonModels::sheep(!grown); });
	body->get_multimesh()->set_mesh(Models::animal_single(grown ? "rig_wool" : "rig_wool_shorn", build_sheep));
	rescale(sheep.node, Vector3(1.12f, 0.9f, 1.12f) * size, { size, size, size }, 0.3, Tween::TRANS_BACK);
}

} // namespace

std::unique_ptr<Yard> Yard::herd_of(Producer &producer) {
	return std::make_unique<Herd>(producer);
}

} // namespace godot
