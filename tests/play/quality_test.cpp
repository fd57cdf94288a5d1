// What keeps the picture cheap: the levels of quality, and leaving out what nobody sees.

#include "cores/quorvel.h"
#include "play/farm_play.h"

#include "game/hud/hud.h"
#include "game/models/particles.h"
#include "game/screens/title_scene.h"
#include "game/sky/auto_quality.h"
#include "game/world/world.h"
#include "support/picture.h"

#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>

namespace godot {

namespace {

struct Quality : FarmPlay {
	bool has_card = true;
	void on_start() override {
		FarmPlay::on_start();
		AutoQuality::in_software = !has_card;
	}
	static int level() { return Save::instance->quality; }
	void run_at(double fps, double seconds) { step(seconds, 1 / fps); }
	static Ref<SphereMesh> new_sphere() { return memnew(SphereMesh); }
};

TEST_F(Quality, StepsDownOnASlowMachineAndIsKept) {
	play({ "--autoq" });
	run_at(48, 25);
	EXPECT_EQ(level(), 0);
	EXPECT_EQ(root->get_msaa_3d(), Viewport::MSAA_4X);

	frame_s = 0.1;
	ASSERT_TRUE(wait_until([] { return level() == 1; }, 10.1));
	EXPECT_EQ(root->get_msaa_3d(), Viewport::MSAA_DISABLED);
	EXPECT_EQ(root->get_scaling_3d_scale(), 1);
	wait(10.7);
	EXPECT_EQ(level(), 1) << "six seconds to settle, five to measure";
	wait(0.6);
	EXPECT_EQ(root->get_scaling_3d_scale(), 0.8f);
	EXPECT_NE(log().find("AUTOQ fps 10.0 -> level 2"), std::string::npos);
	EXPECT_TRUE(world()->sun->has_shadow());
	wait(30);
	EXPECT_EQ(level(), 3);

	play_again();
	EXPECT_FALSE(world()->sun->has_shadow());
}

TEST_F(Quality, IsChosenOnThePauseCardAndMeasuredOnFromThere) {
	play({ "--autoq" });
	world()->hud->open_pause();
	wait(0.5);
	tap("LOW");
	EXPECT_FALSE(world()->sun->has_shadow());
	run_at(10, 13);
	tap("BEST");
	shot("picture_best");
	EXPECT_TRUE(world()->sun->has_shadow());
	EXPECT_EQ(root->get_msaa_3d(), Viewport::MSAA_4X);
	tap("RESUME");
	run_at(10, 12);
	EXPECT_EQ(level(), 1);
	play_again();
	EXPECT_EQ(level(), 1);
}

TEST_F(Quality, BeginsLowerWithoutAGraphicsCardUntilItIsChosen) {
	has_card = false;
	start();
	EXPECT_EQ(find<TitleScene>()->get_msaa_3d(), Viewport::MSAA_DISABLED);
	play();
	EXPECT_EQ(root->get_msaa_3d(), Viewport::MSAA_DISABLED);
	world()->hud->open_pause();
	wait(0.5);
	tap("BEST");
	EXPECT_EQ(root->get_msaa_3d(), Viewport::MSAA_4X);
	play_again();
	EXPECT_EQ(root->get_msaa_3d(), Viewport::MSAA_4X);
}

TEST_F(Quality, NeverShowsShadowsWithOlderDrivers) {
	const WithDrivers drivers(WithDrivers::OLDER);
	start();
	const TypedArray<Node> lights = find<TitleScene>()->find_children("*", "DirectionalLight3D", true, false);
	ASSERT_EQ(lights.size(), 1);
	EXPECT_FALSE(Object::cast_to<DirectionalLight3D>(lights[0])->has_shadow());
	play();
	EXPECT_EQ(level(), 0);
	EXPECT_FALSE(world()->sun->has_shadow());
}

TEST_F(Quality, IsNotJudgedByAHitchOrAnAbsence) {
	play({ "--autoq" });
	run_at(50, 13);
	frame(3);
	run_at(50, 7);
	root->propagate_notification(Node::NOTIFICATION_APPLICATION_FOCUS_IN);
	run_at(5, 1.8);
	run_at(50, 6);
	EXPECT_EQ(level(), 0);
}

TEST_F(Quality, StaysOnADesktopAndWhenItWasChosen) {
	play();
	run_at(5, 25);
	EXPECT_EQ(level(), 0);
	play_again({ "--autoq", "--quality=2" });
	run_at(5, 25);
	EXPECT_EQ(level(), 2);
	EXPECT_EQ(root->get_scaling_3d_scale(), 0.8f);
}

TEST_F(Quality, RoundShapesAreMadeCoarserAlsoWhenTheyComeLate) {
	play();
	MeshInstance3D *part = memnew(MeshInstance3D);
	MultiMeshInstance3D *crowd = memnew(MultiMeshInstance3D), *gone = memnew(MultiMeshInstance3D);
	for (Node *node : std::initializer_list<Node *>{ part, crowd, gone })
		world()->add_child(node);
	const Ref<SphereMesh> one = new_sphere(), many = new_sphere();
	part->set_mesh(one);
	crowd->set_multimesh(memnew(MultiMesh));
	crowd->get_multimesh()->set_mesh(many);
	memdelete(gone);
	frame();
	EXPECT_EQ(one->get_radial_segments(), 12);
	EXPECT_EQ(many->get_radial_segments(), 12);
}

TEST_F(Quality, OnlyPlainThingsAreDrawnWholeAlongTheFarm) {
	play({ "--maxfarm" });
	wait(4); // for the lake and the tanks
	for (const GeometryInstance3D *thing : find_all<GeometryInstance3D>(world())) {
		const AABB box = thing->get_aabb();
		if (box.size.x < 30 || !thing->is_visible_in_tree()) // stars come at night
			continue;
		if (Quorvel::view_rect().grow(4).encloses(Rect2(from_above(box.position), from_above(box.size))))
			continue; // people and goods that move: those in view
		const MeshInstance3D *one = Object::cast_to<MeshInstance3D>(thing);
		ASSERT_TRUE(one) << "copies from end to end of the farm below " << text(thing->get_parent()->get_class());
		const PackedVector3Array corners = one->get_mesh()->surface_get_arrays(0)[Mesh::ARRAY_VERTEX];
		EXPECT_LE(corners.size(), 24) << "below " << text(thing->get_parent()->get_class()); // a box
	}
}

TEST_F(Quality, WhatIsOutOfViewRestsAndComesBackAsItWas) {
	play();
	frame_s = 0.05;
	const Vector3 here = farmer_at(), far_off = here + Vector3(60, 0, 0);
	CPUParticles3D *smoke = Particles{}.emitter(far_off, world()), *cold = Particles{}.emitter(far_off, world());
	cold->hide();
	MeshInstance3D *stone = memnew(MeshInstance3D);
	stone->set_mesh(new_sphere());
	stone->set_position(far_off);
	world()->add_child(stone);
	wait(1);
	EXPECT_FALSE(smoke->is_visible() || smoke->can_process());
	EXPECT_EQ(stone->get_cast_shadows_setting(), GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);

	for (Node3D *node : std::initializer_list<Node3D *>{ smoke, cold, stone })
		node->set_position(here);
	wait(1);
	EXPECT_TRUE(smoke->is_visible() && smoke->can_process());
	EXPECT_FALSE(cold->is_visible());
	EXPECT_EQ(stone->get_cast_shadows_setting(), GeometryInstance3D::SHADOW_CASTING_SETTING_ON);
}

} // namespace

} // namespace godot
