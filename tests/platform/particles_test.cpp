#include "support/fixture.h"
#include "render/instance.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>

namespace godot {

struct Particles : KestovaTest {
	CPUParticles3D *emitter = nullptr;

	void SetUp() override {
		KestovaTest::SetUp();
		Ref<BoxMesh> flake;
		flake.instantiate();
		emitter = memnew(CPUParticles3D);
		emitter->set_mesh(flake);
		emitter->set_gravity(Vector3());
	}

	MultiMesh *drawn() const {
		DrawWorld *world = emitter->_get_world();
		world->sync();
		return world->instances[emitter->_slot].multimesh;
	}
	int count() const { return drawn()->_drawn_count(); }
};

TEST_F(Particles, ABurstEndsByItself) {
	emitter->set_emitting(false);
	emitter->set_amount(24);
	emitter->set_one_shot(true);
	emitter->set_explosiveness_ratio(1);
	emitter->set_lifetime(0.5);
	add(emitter);
	step(0.3);
	EXPECT_EQ(count(), 0);
	emitter->set_emitting(true);
	step(0.1);
	EXPECT_EQ(count(), 24);
	EXPECT_TRUE(emitter->is_emitting());
	step(0.5);
	EXPECT_FALSE(emitter->is_emitting());
	EXPECT_EQ(count(), 0);
	emitter->set_emitting(true); // and again
	step(0.1);
	EXPECT_EQ(count(), 24);
}

TEST_F(Particles, ANewEmitterEmitsUntilItIsSwitchedOff) {
	add(emitter);
	step(0.5);
	EXPECT_NEAR(count(), 4, 1); // half of the eight
	step(2);
	EXPECT_EQ(count(), 8);
	emitter->set_emitting(false);
	step(0.5);
	EXPECT_NEAR(count(), 4, 1);
	step(0.6);
	EXPECT_EQ(count(), 0);
}

TEST_F(Particles, StandStillWhileHiddenOrDisabled) {
	emitter->set_one_shot(true);
	emitter->set_explosiveness_ratio(1);
	emitter->set_param_max(CPUParticles3D::PARAM_INITIAL_LINEAR_VELOCITY, 5);
	add(emitter);
	step(0.5);
	const Transform3D before = drawn()->get_instance_transform(3);
	emitter->hide();
	step(3);
	emitter->show();
	emitter->set_process_mode(Node::PROCESS_MODE_DISABLED);
	step(3);
	EXPECT_TRUE(emitter->is_emitting());
	EXPECT_EQ(count(), 8);
	EXPECT_EQ(drawn()->get_instance_transform(3), before);
	emitter->set_process_mode(Node::PROCESS_MODE_INHERIT);
	step(0.6);
	EXPECT_FALSE(emitter->is_emitting());
}

TEST_F(Particles, StayBehindInTheWorldButNotInLocalSpace) {
	for (bool local : { false, true }) {
		auto *cart = add(memnew(Node3D));
		if (emitter->get_parent())
			emitter->reparent(cart, false);
		else
			cart->add_child(emitter);
		emitter->set_use_local_coordinates(local);
		emitter->restart();
		emitter->set_lifetime(10);
		emitter->set_explosiveness_ratio(1);
		step(0.1);
		cart->set_position(Vector3(100, 0, 0));
		step(0.1);
		MultiMesh *shown = drawn();
		const Transform3D place = emitter->_get_world()->instances[emitter->_slot].transform;
		EXPECT_EQ(place.xform(shown->get_instance_transform(0).origin).x, local ? 100 : 0);
		EXPECT_EQ(emitter->get_aabb().get_center().x, local ? 0 : -100);
	}
}

TEST_F(Particles, AreColouredByChanceFromTheRamp) {
	Ref<Gradient> leaves;
	leaves.instantiate();
	leaves->set_color(0, Color(1, 0, 0));
	leaves->set_color(1, Color(1, 1, 0));
	emitter->set_color_initial_ramp(leaves);
	emitter->set_pre_process_time(3); // full from the first frame
	emitter->set_amount(50);
	add(emitter);
	step();
	ASSERT_EQ(count(), 50);
	float least = 1, most = 0;
	for (int i = 0; i < 50; i++) {
		const Color color = drawn()->get_instance_color(i);
		EXPECT_EQ(color.r, 1);
		least = std::min(least, color.g);
		most = std::max(most, color.g);
	}
	EXPECT_LT(least, 0.3f);
	EXPECT_GT(most, 0.7f);
}

// Out of view only the clock runs: a burst that nobody saw is over all the same.
TEST_F(Particles, RestWhileNobodySeesThem) {
	add(emitter);
	step(0.5);
	ASSERT_GT(count(), 0);
	const Transform3D before = drawn()->get_instance_transform(0);
	emitter->_get_world()->frame += 100; // pictures were drawn without it
	emitter->set_one_shot(true);
	step(0.3);
	EXPECT_EQ(drawn()->get_instance_transform(0), before);
	step(0.5);
	EXPECT_FALSE(emitter->is_emitting());
	EXPECT_EQ(count(), 0);
}

} // namespace godot
