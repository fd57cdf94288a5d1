#include "game/stations/yard.h"

#include "game/models/addon_models.h"
#include "game/models/parts.h"
#include "game/stations/producer.h"
#include "support/clock.h"
#include "support/fn_callable.h"
#include "support/joints.h"
#include "support/random.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/tween.hpp>

#include <algorithm>
#include <vector>

namespace godot {

namespace {

// Fish and bees: they drift from one spot to the next, and pause at each.
class Drifters : public Yard {
public:
	Node3D *add_animal() override {
		Node3D *model = new_model();
		Node3D *node = stand(model, spot());
		drifters.push_back({ node, model, spot(), random_between(0, 2) });
		return node;
	}
	void forget_last() override { drifters.pop_back(); }

protected:
	struct Drifter {
		Node3D *node, *model;
		Vector3 target;
		float pause_s;
	};

	virtual Node3D *new_model() const = 0;
	virtual Vector3 spot() const = 0;

	// False while it pauses. One that doesn't fly keeps its height.
	bool drift(Drifter &one, float speed, bool flies, float dt) const {
		if (one.pause_s > 0) {
			one.pause_s -= dt;
			return false;
		}
		const Vector3 at = one.node->get_position();
		const Vector3 offset = (one.target - at) * Vector3(1, flies ? 1 : 0, 1);
		if (offset.length() < 0.1f) {
			one.target = spot();
			one.pause_s = random_between(0.6f, 2.5f);
			return true;
		}
		one.node->set_position(at + offset.limit_length(speed * dt));
		Models::set_yaw(one.node, turned(one.node->get_rotation().y, yaw_along(offset), eased(6, dt)));
		return true;
	}

	std::vector<Drifter> drifters;
};

class Shoal : public Drifters {
public:
	explicit Shoal(Producer &p_pond) : pond(p_pond) {}

	void animate(float dt) override {
		const double now = clock_s();
		for (size_t i = 0; i < drifters.size(); i++) {
			const bool swims = drift(drifters[i], 0.6f, false, dt);
			Models::set_yaw(drifters[i].model, swims ? 0.22f * wave(1.7 * i + 7 * now) : 0.08f * wave(1.7 * i + 3 * now));
		}
		jump_s -= dt;
		if (jump_s <= 0 && !drifters.empty()) {
			jump_s = random_between(4, 9);
			jump(one_of(drifters).node);
		}
	}

private:
	Node3D *new_model() const override { return fish(int(drifters.size())); }

	Vector3 spot() const override {
		const Vector3 in_disc = parts::on_ring(random_angle(), 1.6f * std::sqrt(random_between(0, 1)), 0.08f);
		return Models::pond_center() + in_disc * Vector3(1.05f * 0.88f, 1, 0.75f);
	}

	void jump(Node3D *fish) {
		if (fish->has_meta("jumping"))
			return;
		fish->set_meta("jumping", true);
		const Vector3 at = fish->get_position();
		Vector2 leap = from_above(fish->get_global_transform().basis.get_column(2).normalized()) * -0.45f;
		if (((from_above(at - Models::pond_center()) + leap) / Vector2(1.8f, 1.25f)).length() > 1)
			leap = -leap; // it would land on the bank
		pond.splash(at, 0.6f);

		constexpr double kRise_s = 0.32;
		const Ref<Tween> flight = fish->create_tween()->set_parallel();
		flight->tween_property(fish, "position:x", at.x + leap.x, 2 * kRise_s);
		flight->tween_property(fish, "position:z", at.z + leap.y, 2 * kRise_s);

		const Ref<Tween> arc = fish->create_tween();
		arc->tween_property(fish, "position:y", at.y + 0.55f, kRise_s)->set_trans(Tween::TRANS_QUAD)->set_ease(Tween::EASE_OUT);
		arc->parallel()->tween_property(fish, "rotation:x", 0.6, kRise_s);
		arc->tween_property(fish, "position:y", at.y, kRise_s)->set_trans(Tween::TRANS_QUAD)->set_ease(Tween::EASE_IN);
		arc->parallel()->tween_property(fish, "rotation:x", -0.6, kRise_s);
		arc->tween_callback(fn(fish, [this, fish] {
			Models::set_pitch(fish, 0);
			fish->remove_meta("jumping");
			pond.splash(fish->get_position(), 0.8f);
		}));
	}

	Producer &pond;
	float jump_s = 3;
};

// Some bees fly about the yard; many more circle the hives, all in one mesh.
class Bees : public Drifters {
public:
	explicit Bees(Producer &apiary) {
		const Array &hives = AddonModels::hive_spots();
		for (int hive = 0; hive < hives.size(); hive++)
			for (float direction : { 1.0f, -1.0f, 1.0f, -1.0f })
				orbits.push_back({ Vector3(hives[hive]) * Vector3(width, 1, 1), random_between(0.28f, 0.6f), direction * random_between(2.2f, 3.6f), random_angle(), random_between(0.75f, 1.35f) });

		Node3D *bee = AddonModels::bee();
		swarm.instantiate();
		swarm->set_transform_format(MultiMesh::TRANSFORM_3D);
		swarm->set_mesh(Models::merge_all(bee));
		swarm->set_instance_count(int(orbits.size()));
		memdelete(bee);

		MultiMeshInstance3D *shown = memnew(MultiMeshInstance3D);
		shown->set_multimesh(swarm);
		shown->set_material_override(Models::farm_material(false));
		shown->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
		shown->set_extra_cull_margin(1);
		apiary.add_child(shown);
		circle_hives(clock_s());
	}

	void animate(float dt) override {
		const double now = clock_s();
		for (size_t i = 0; i < drifters.size(); i++) {
			Node3D *bee = drifters[i].node;
			if (!drift(drifters[i], 1.3f, true, dt))
				lift(bee, bee->get_position().y + 0.004f * wave(i + now / 0.09)); // hovers
		}
		circle_hives(now);
	}

private:
	struct Orbit {
		Vector3 hive;
		float radius, speed, phase, height; // speed in radians a second, with a sign
	};

	Node3D *new_model() const override { return Models::baked_mesh("animal_honey", Producer::animal_builder("honey"), true, false); }

	Vector3 spot() const override { return { width * random_between(-2.4f, 2.4f), random_between(0.4f, 1.6f), random_between(-1.6f, 1.6f) }; }

	void circle_hives(double now) {
		constexpr float kDepth = 0.8f, kSize = 1.3f; // of an orbit to its width; of a bee
		for (size_t i = 0; i < orbits.size(); i++) {
			const Orbit &orbit = orbits[i];
			const double angle = orbit.speed * now + orbit.phase;
			const float cosine = float(std::cos(angle)), sine = wave(angle);
			const float radius = orbit.radius * (1 + 0.25f * wave(orbit.phase + 1.7 * now));
			const Vector3 at = orbit.hive + Vector3(cosine * radius, orbit.height + 0.12f * wave(orbit.phase + 5 * now), kDepth * sine * radius);
			const Basis heading(Vector3(0, 1, 0), yaw_along(Vector3(-sine, 0, kDepth * cosine) * orbit.speed));
			swarm->set_instance_transform(int(i), Transform3D(heading.scaled(Vector3(kSize, kSize, kSize)), at));
		}
	}

	const float width = Producer::house_scale("honey");
	std::vector<Orbit> orbits;
	Ref<MultiMesh> swarm;
};

} // namespace

std::unique_ptr<Yard> Yard::of(Producer &producer) {
	if (producer.kind == "fish")
		return std::make_unique<Shoal>(producer);
	if (producer.kind == "honey")
		return std::make_unique<Bees>(producer);
	return Producer::per_level(producer.kind) > 0 ? herd_of(producer) : std::make_unique<Yard>();
}

MeshInstance3D *Yard::fish(int number) {
	const Array &colors = Models::fish_colors();
	const int look = number % int(colors.size());
	const Color color = colors[look];
	return Models::baked_mesh(vformat("animal_fish%d", look), Models::builder([color] { return Models::fish_figure(color); }), true, false);
}

Node3D *Yard::stand(Node3D *model, const Vector3 &at) {
	Node3D *node = memnew(Node3D);
	node->add_child(model);
	node->set_position(at);
	Models::set_yaw(node, random_angle());
	return node;
}

} // namespace godot
