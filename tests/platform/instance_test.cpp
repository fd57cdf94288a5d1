#include "support/fixture.h"
#include "render/instance.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>

namespace godot {

// The list that the renderer works from.
struct DrawList : KestovaTest {
	Ref<BoxMesh> box;
	DrawWorld *world = nullptr;

	void SetUp() override {
		KestovaTest::SetUp();
		box.instantiate();
		world = draw_world_of(root);
		world->sync();
	}

	MeshInstance3D *crate(const Vector3 &at, Node *parent) {
		auto *node = memnew(MeshInstance3D);
		node->set_mesh(box);
		node->set_position(at);
		parent->add_child(node);
		return node;
	}

	const DrawBounds &bounds(const VisualInstance3D *node) const { return world->bounds[node->_slot]; }
};

TEST_F(DrawList, FollowsWhatMovesAndRestsOtherwise) {
	auto *cart = add(memnew(Node3D));
	MeshInstance3D *first = crate({ 1, 0, 0 }, cart);
	MeshInstance3D *second = crate({ 2, 0, 0 }, root);
	world->sync();
	EXPECT_EQ(bounds(first).middle, Vector3(1, 0, 0));
	EXPECT_EQ(bounds(first).half, Vector3(0.5f, 0.5f, 0.5f));

	world->sync();
	EXPECT_TRUE(world->changed.empty());
	for (int i = 1; i <= 2; i++) {
		cart->set_position({ 0, float(i), 0 });
		cart->set_position({ 0, i * 5.0f, 0 });
		world->sync();
		EXPECT_EQ(world->changed, std::vector<uint32_t>{ first->_slot });
		EXPECT_EQ(bounds(first).middle, Vector3(1, i * 5.0f, 0));
	}

	box->set_size({ 4, 4, 4 });
	world->sync();
	EXPECT_EQ(bounds(first).half, Vector3(2, 2, 2));
	EXPECT_EQ(bounds(second).half, Vector3(2, 2, 2));
}

TEST_F(DrawList, KeepsItsSlotsDense) {
	std::vector<MeshInstance3D *> crates;
	for (int i = 0; i < 5; i++)
		crates.push_back(crate({ float(i), 0, 0 }, root));
	world->sync();
	const size_t all = world->instances.size();
	crates[4]->set_position({ 40, 0, 0 }); // waits in a slot that is given up below
	root->remove_child(crates[1]);
	memdelete(crates[0]);
	world->sync();
	EXPECT_EQ(world->instances.size(), all - 2);
	for (int i : { 2, 3, 4 }) {
		EXPECT_EQ(world->instances[crates[i]->_slot].node, crates[i]);
		EXPECT_EQ(bounds(crates[i]).middle.x, i == 4 ? 40 : i);
	}
	root->add_child(crates[1]);
	world->sync();
	EXPECT_EQ(bounds(crates[1]).middle.x, 1);
}

TEST_F(DrawList, LeavesOutWhatIsHiddenOrEmpty) {
	auto *shelf = add(memnew(Node3D));
	MeshInstance3D *jar = crate({}, shelf);
	jar->set_layer_mask(6);
	auto layers = [&] {
		world->sync();
		return bounds(jar).layers;
	};
	EXPECT_EQ(layers(), 6u);
	shelf->hide();
	EXPECT_EQ(layers(), 0u);
	shelf->show();
	EXPECT_EQ(layers(), 6u);
	jar->_set_drawn(false); // the renderer's own switch: the node stays visible
	EXPECT_EQ(layers(), 0u);
	jar->set_position({ 1, 2, 3 });
	EXPECT_EQ(layers(), 0u);
	EXPECT_TRUE(jar->is_visible_in_tree());
	jar->hide();
	jar->show(); // the last writer wins
	EXPECT_EQ(layers(), 6u);
	jar->set_mesh(Ref<Mesh>());
	EXPECT_EQ(layers(), 0u);
	EXPECT_EQ(jar->get_aabb(), AABB());
}

TEST_F(DrawList, CullsByTheBoxThatCounts) {
	Ref<MultiMesh> flock;
	flock.instantiate();
	flock->set_transform_format(MultiMesh::TRANSFORM_3D);
	flock->set_mesh(box);
	flock->set_instance_count(2);
	auto *birds = add(memnew(MultiMeshInstance3D));
	birds->set_multimesh(flock);
	birds->set_position({ 0, 10, 0 });
	world->sync();
	EXPECT_EQ(bounds(birds).layers, 0u) << "no instance was written";
	flock->set_instance_transform(0, Transform3D(Basis(), Vector3(-5, 0, 0)));
	flock->set_instance_transform(1, Transform3D(Basis(), Vector3(5, 0, 0)));
	world->sync();
	EXPECT_EQ(bounds(birds).middle, Vector3(0, 10, 0));
	EXPECT_EQ(bounds(birds).half, Vector3(5.5f, 0.5f, 0.5f));
	birds->set_extra_cull_margin(2);
	world->sync();
	EXPECT_EQ(bounds(birds).half, Vector3(7.5f, 2.5f, 2.5f));
	birds->set_custom_aabb(AABB(Vector3(0, 0, 0), Vector3(20, 2, 2)));
	world->sync();
	EXPECT_EQ(bounds(birds).middle, Vector3(10, 11, 1));
}

TEST_F(DrawList, TheOverrideWins) {
	Ref<StandardMaterial3D> wood, gold;
	wood.instantiate();
	gold.instantiate();
	MeshInstance3D *crown = crate({}, root);
	EXPECT_TRUE(crown->get_active_material(0).is_null());
	box->set_material(wood);
	EXPECT_EQ(crown->get_active_material(0), Ref<Material>(wood));
	crown->set_material_override(gold);
	EXPECT_EQ(crown->get_active_material(0), Ref<Material>(gold));
	world->sync();
	EXPECT_EQ(world->instances[crown->_slot].material, gold.ptr());
}

} // namespace godot
