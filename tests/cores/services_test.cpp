// The static services of Quorvel: view, slow tick, poses, meshes, ground pictures.

#include "cores/cores_fixture.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/mesh.hpp>

#include <functional>

namespace godot {

struct CoreServices : CoresTest {};

TEST_F(CoreServices, ViewHoldsItsLowEdgesOnly) {
	Quorvel::set_view(Rect2(0, 0, 10, 10));
	const struct { float x, z; bool in; } points[] = {
		{ -2, -2, true }, { 11.99f, 5, true }, { 12, 5, false }, { 5, 12, false }, { -2.01f, 5, false }, { NAN, 5, false },
	};
	for (const auto &p : points)
		EXPECT_EQ(Quorvel::in_view(Vector3(p.x, 500, p.z), 2), p.in) << p.x << ", " << p.z;
}

TEST_F(CoreServices, SquaresLeaveTheirEdgesOut) {
	const PackedVector3Array squares = { Vector3(5, 0, 5), Vector3(0, 1, 0), Vector3(0, 3, 0) };
	EXPECT_EQ(Quorvel::square_at(squares, Vector3(0.99f, 7, -0.99f)), 1);
	EXPECT_EQ(Quorvel::square_at(squares, Vector3(1, 0, 0)), 2);
	EXPECT_EQ(Quorvel::square_at(squares, Vector3(5, 0, 5)), -1);
}

// --- Slow tick

struct CoreSlowTick : CoreServices {
	// Keeps how often the queue called it, and for how much time.
	struct Member : Node {
		double time = 0;
		int calls = 0;
		std::function<void()> then;
	};
	Member *member() {
		Member *m = add(memnew(Member));
		Quorvel::slow_add_cb(m, [](Node *n, double elapsed) {
			Member *m = static_cast<Member *>(n);
			m->time += elapsed;
			m->calls++;
			if (m->then)
				m->then();
		});
		return m;
	}
	void SetUp() override {
		CoreServices::SetUp();
		while (Quorvel::slow_count() > 0) // what other tests left behind is dead by now
			Quorvel::slow_tick(0);
	}
};

TEST_F(CoreSlowTick, ServesAQuarterWithAllItsTime) {
	std::vector<Member *> members;
	for (int i = 0; i < 5; i++)
		members.push_back(member());
	Quorvel::slow_tick(0.5);
	int calls = 0;
	for (Member *m : members)
		calls += m->calls;
	EXPECT_EQ(calls, 2);
	for (int i = 0; i < 9; i++)
		Quorvel::slow_tick(0.5);
	for (Member *m : members) {
		EXPECT_EQ(m->calls, 4);
		EXPECT_NEAR(m->time, 5, 1.01); // nothing lost but what is still to come
	}
}

TEST_F(CoreSlowTick, DropsTheDeadAndTheTimeOfTheAbsent) {
	Member *away = member();
	memdelete(member());
	Quorvel::slow_tick(0.1); // away
	Quorvel::slow_tick(0.1); // the dead one goes
	EXPECT_EQ(Quorvel::slow_count(), 1);

	root->remove_child(away);
	Quorvel::slow_tick(5);
	root->add_child(away);
	Quorvel::slow_tick(0.25);
	EXPECT_NEAR(away->time, 0.1 + 0.25, 1e-6);
	tree->set_pause(true);
	Quorvel::slow_tick(5);
	tree->set_pause(false);
	EXPECT_EQ(away->calls, 2);
	Quorvel::slow_tick(0);
	EXPECT_EQ(away->calls, 2); // no time has passed
}

TEST_F(CoreSlowTick, StandsMembersThatJoinAndDieWhileItRuns) {
	Member *first = member(), *second = member();
	first->then = [&]() {
		if (second)
			memdelete(second);
		second = nullptr;
		for (int i = 0; i < 20; i++)
			member();
	};
	for (int i = 0; i < 3; i++)
		Quorvel::slow_tick(0.1);
	EXPECT_EQ(first->calls, 1);
	EXPECT_EQ(Quorvel::slow_count(), 21);
	expect_error("Parameter \"n\" is null");
	Quorvel::slow_add(nullptr);
}

// --- Poses

struct CorePoses : CoreServices {
	struct Person {
		Node3D *root, *body;
		Array limbs;
		MultiMeshInstance3D *own;
		Ref<MultiMesh> alone() const { return own->get_multimesh(); }
	};
	Person person(const Ref<Mesh> &shadow = Ref<Mesh>()) {
		Person p = { add(memnew(Node3D)), memnew(Node3D), Array(), memnew(MultiMeshInstance3D) };
		p.root->add_child(p.body);
		for (int i = 0; i < 4; i++) {
			Node3D *limb = memnew(Node3D);
			p.body->add_child(limb);
			p.limbs.append(limb);
		}
		Ref<MultiMesh> drawn;
		drawn.instantiate();
		drawn->set_transform_format(MultiMesh::TRANSFORM_3D);
		drawn->set_use_custom_data(true);
		drawn->set_mesh(look);
		drawn->set_instance_count(1);
		p.own->set_multimesh(drawn);
		p.root->add_child(p.own);
		Quorvel::pose_add(p.own, p.body, p.limbs, shadow);
		return p;
	}
	static void bend(const Person &p, int limb, float angle) {
		Object::cast_to<Node3D>(p.limbs[limb])->set_rotation(Vector3(angle, 0, 0));
	}
	static void sync_all() { // at least one sync in ten looks for people who come into view
		for (int i = 0; i < 10; i++)
			Quorvel::sync_poses(1.0 / 60);
	}
	std::vector<MultiMeshInstance3D *> crowds() const { // that are drawn
		std::vector<MultiMeshInstance3D *> shown;
		for (Node *child : batch->_get_children())
			if (auto *crowd = Object::cast_to<MultiMeshInstance3D>(child); crowd && crowd->is_visible())
				shown.push_back(crowd);
		return shown;
	}
	void SetUp() override {
		CoreServices::SetUp();
		Quorvel::pose_clear();
		look.instantiate();
	}
	Ref<BoxMesh> look;
};

TEST_F(CorePoses, ThoseInViewWithTheSameMeshAreDrawnTogether) {
	Ref<BoxMesh> outline;
	outline.instantiate();
	Person near = person(outline), other = person(outline), far = person(outline);
	near.root->set_position(Vector3(5, 0, 5));
	near.body->set_position(Vector3(0, 1, 0));
	far.root->set_position(Vector3(50, 0, 0));
	Quorvel::set_view(Rect2(0, 0, 10, 10));
	sync_all();
	ASSERT_EQ(crowds().size(), 2u) << "bodies, and their shadows";
	for (const MultiMeshInstance3D *crowd : crowds()) {
		const Ref<MultiMesh> drawn = crowd->get_multimesh();
		const bool casts = drawn->get_mesh() == outline;
		EXPECT_EQ(crowd->get_cast_shadows_setting(), casts ? GeometryInstance3D::SHADOW_CASTING_SETTING_SHADOWS_ONLY : GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
		ASSERT_EQ(drawn->get_visible_instance_count(), 2);
		EXPECT_TRUE(is_near(drawn->get_instance_transform(0).origin, Vector3(5, 1, 5)));
	}
	EXPECT_FALSE(near.own->is_visible());
	EXPECT_TRUE(far.own->is_visible());
	far.root->set_position(Vector3(9, 0, 9)); // as when somebody travels
	sync_all();
	EXPECT_FALSE(far.own->is_visible());
	far.root->set_position(Vector3(50, 0, 0));
	sync_all();

	const Ref<MultiMesh> drawn = crowds()[0]->get_multimesh();
	const uint32_t written = drawn->_get_version();
	Quorvel::sync_poses(1.0 / 60);
	EXPECT_EQ(drawn->_get_version(), written) << "nobody moved";
	bend(near, 2, 0.5f);
	near.root->set_position(Vector3(6, 0, 5));
	other.root->hide();
	Quorvel::sync_poses(1.0 / 60);
	EXPECT_FLOAT_EQ(drawn->get_instance_custom_data(0).b, 0.5f);
	EXPECT_TRUE(is_near(drawn->get_instance_transform(0).origin, Vector3(6, 1, 5)));
	EXPECT_EQ(drawn->get_instance_transform(1).basis.get_scale(), Vector3()) << "gone at once";

	Quorvel::set_view(Rect2(100, 0, 10, 10));
	Quorvel::sync_poses(1.0 / 60);
	EXPECT_TRUE(crowds().empty());
	EXPECT_TRUE(near.own->is_visible());
}

TEST_F(CorePoses, NewcomersJoinTheCrowdAtOnceWhereTheyStand) {
	Person first = person(), second = person();
	sync_all();
	second.root->hide();
	sync_all();
	EXPECT_EQ(crowds()[0]->get_multimesh()->get_visible_instance_count(), 1);
	second.root->set_position(Vector3(4, 0, 0));
	second.root->show();
	Quorvel::sync_poses(1.0 / 60);
	ASSERT_EQ(crowds()[0]->get_multimesh()->get_visible_instance_count(), 2);
	EXPECT_TRUE(is_near(crowds()[0]->get_multimesh()->get_instance_transform(1).origin, Vector3(4, 0, 0)));
	EXPECT_FALSE(second.own->is_visible());
}

TEST_F(CorePoses, AMoveOutOfSightShowsWhenThePersonIsSeenAgain) {
	Ref<BoxMesh> outline;
	outline.instantiate();
	const Person p = person(outline);
	Camera3D *camera = add(memnew(Camera3D));
	camera->make_current();
	Quorvel::set_view(Rect2(-10, -10, 20, 20));
	const auto look_from = [&](float z) {
		camera->set_position(Vector3(0, 1, z));
		sync_all();
	};
	look_from(5);
	ASSERT_EQ(crowds().size(), 2u);
	look_from(-9); // he is behind it, and only his shadow could be seen
	ASSERT_EQ(crowds().size(), 1u);
	p.root->set_position(Vector3(1, 0, 0));
	sync_all();
	look_from(5);
	ASSERT_EQ(crowds().size(), 2u);
	for (const MultiMeshInstance3D *crowd : crowds())
		EXPECT_TRUE(is_near(crowd->get_multimesh()->get_instance_transform(0).origin, Vector3(1, 0, 0)));
}

TEST_F(CorePoses, WhereThereIsNoFarmEachIsDrawnByItself) {
	memdelete(batch);
	Person p = person();
	p.root->set_position(Vector3(5, 0, 0));
	p.body->set_position(Vector3(0, 1, 0));
	bend(p, 2, 0.5f);
	sync_all();
	EXPECT_FLOAT_EQ(p.alone()->get_instance_custom_data(0).b, 0.5f);
	EXPECT_TRUE(is_near(p.alone()->get_instance_transform(0).origin, Vector3(0, 1, 0))); // in its model's frame
	const uint32_t written = p.alone()->_get_version();
	sync_all();
	EXPECT_EQ(p.alone()->_get_version(), written);
}

TEST_F(CorePoses, DisappearWithTheirModelsAndWithTheLastBatch) {
	Person a = person(), b = person();
	sync_all();
	memdelete(a.root);
	sync_all();
	EXPECT_EQ(Quorvel::pose_count(), 1);

	// The next farm is alive before the old one is freed: its people stay.
	ItemBatchCore *next = add(memnew(ItemBatchCore));
	memdelete(batch);
	sync_all();
	EXPECT_EQ(Quorvel::pose_count(), 1);
	EXPECT_EQ(next->get_child_count(), 1);
	memdelete(next);
	EXPECT_EQ(Quorvel::pose_count(), 0);
	Quorvel::sync_poses(1.0 / 60);

	expect_error("An instanced body needs three or four limbs.");
	Quorvel::pose_add(b.own, b.body, Array(), Ref<Mesh>());
	EXPECT_EQ(Quorvel::pose_count(), 0);
}

TEST_F(CorePoses, LimbsSwingCrosswiseAndArmsHoldALoad) {
	Person p = person();
	Array parts = Array::make(p.body);
	parts.append_array(p.limbs);
	const auto angle = [&](int limb) { return Object::cast_to<Node3D>(p.limbs[limb])->get_rotation().x; };
	const float quarter = std::acos(0.0f);
	Quorvel::animate_parts(parts, quarter, 1, false);
	EXPECT_NEAR(angle(0), 0.7f, 1e-5);
	EXPECT_NEAR(angle(1), -0.7f, 1e-5);
	EXPECT_NEAR(angle(2), -0.56f, 1e-5);
	EXPECT_NEAR(angle(3), 0.56f, 1e-5);
	EXPECT_NEAR(p.root->get_rotation().x, -0.09f * 0.15f, 1e-5);
	for (int i = 0; i < 60; i++)
		Quorvel::animate_parts(parts, 0, 0, true);
	EXPECT_NEAR(angle(2), 1.35f, 1e-3);
	EXPECT_NEAR(p.root->get_rotation().x, 0, 1e-4);
	Quorvel::animate_parts(parts, 0, 1, false);
	EXPECT_NEAR(p.body->get_position().y, 0.0325f, 1e-6);
}

// --- Meshes and ground

struct CoreMeshes : CoreServices {
	static Array surface(const PackedVector3Array &vertices, const PackedVector3Array &normals, const PackedInt32Array &indices, const Color &color = Color(1, 0, 0)) {
		Array arrays;
		arrays.resize(Mesh::ARRAY_MAX);
		PackedColorArray colors;
		colors.resize(vertices.size());
		colors.fill(color);
		arrays[Mesh::ARRAY_VERTEX] = vertices;
		arrays[Mesh::ARRAY_NORMAL] = normals;
		arrays[Mesh::ARRAY_COLOR] = colors;
		arrays[Mesh::ARRAY_INDEX] = indices;
		return arrays;
	}
	static int64_t count(const Array &arrays, int slot) { return PackedVector3Array(arrays[slot]).size(); }
	static int64_t indices(const Array &arrays) { return PackedInt32Array(arrays[Mesh::ARRAY_INDEX]).size(); }
};

TEST_F(CoreMeshes, VerticesMergeByCellSideAndColour) {
	// A strip of 11 x 2 points, 1 m long: at 5 cells the pairs of columns merge, the last column stands alone.
	PackedVector3Array vertices, normals;
	PackedInt32Array triangles;
	for (int x = 0; x <= 10; x++)
		for (int z = 0; z < 2; z++) {
			vertices.append(Vector3(x * 0.1f + 0.001f * (x < 10), 0, z * 0.5f));
			normals.append(Vector3(0, 1, 0));
			if (x < 10 && z == 0) {
				const int i = x * 2;
				triangles.append_array({ i, i + 1, i + 2, i + 1, i + 3, i + 2 });
			}
		}
	Array strip = surface(vertices, normals, triangles);
	Quorvel::simplify(strip, 5);
	EXPECT_EQ(count(strip, Mesh::ARRAY_VERTEX), 12);
	EXPECT_EQ(indices(strip), 5 * 6);
	EXPECT_TRUE(is_near(PackedVector3Array(strip[Mesh::ARRAY_VERTEX])[0], Vector3(0.051f, 0, 0)));
	EXPECT_EQ(PackedColorArray(strip[Mesh::ARRAY_COLOR])[0], Color(1, 0, 0, 1));

	const PackedVector3Array point = { Vector3(), Vector3() }, both_sides = { Vector3(0, 1, 0), Vector3(0, -1, 0) };
	Array leaf = surface(point, both_sides, { 0, 1, 0 });
	Quorvel::simplify(leaf, 8);
	EXPECT_EQ(count(leaf, Mesh::ARRAY_VERTEX), 2);
	EXPECT_EQ(indices(leaf), 0);
}

TEST_F(CoreMeshes, BrokenInputIsLeftAlone) {
	const PackedVector3Array points = { Vector3(), Vector3(1, 0, 0), Vector3(0, 0, 1) };
	const PackedVector3Array up = { Vector3(0, 1, 0), Vector3(0, 1, 0), Vector3(0, 1, 0) };
	Array outside = surface(points, up, { 0, 1, 3 }), bare = surface(points, PackedVector3Array(), { 0, 1, 2 }), whole = surface(points, up, { 0, 1, 2 });
	expect_error("out of bounds");
	Quorvel::simplify(outside, 1);
	expect_error("Every vertex needs a normal and a colour.");
	Quorvel::simplify(bare, 1);
	Quorvel::simplify(whole, 0);
	for (const Array &arrays : { outside, bare, whole })
		EXPECT_EQ(indices(arrays), 3);
	expect_error("The noise tile must have 128 x 128 bytes.");
	EXPECT_TRUE(Quorvel::ground_tables(PackedByteArray()).is_empty());
}

TEST_F(CoreMeshes, GroundPicturesReadBetweenTheTilesBytes) {
	PackedByteArray tile;
	tile.resize(128 * 128);
	tile.fill(255);
	const Array white = Quorvel::ground_tables(tile);
	const Ref<Image> low = white[0], fine = white[1];
	EXPECT_EQ(low->get_format(), Image::FORMAT_RG8);
	EXPECT_EQ(fine->get_format(), Image::FORMAT_R8);
	ASSERT_EQ(low->get_data().size(), 1024 * 1024 * 2);
	ASSERT_EQ(fine->get_data().size(), 1024 * 1024);
	for (int i : { 0, 1, 777777, 1024 * 1024 - 1 })
		EXPECT_EQ(low->get_data()[i] & fine->get_data()[i], 255);

	// The first pixel of the shifted field lies between the tile's rows 2 and 3, columns 16 and 17.
	tile.fill(0);
	tile.set(3 * 128 + 16, 202);
	const Ref<Image> dot = Quorvel::ground_tables(tile)[0];
	EXPECT_EQ(dot->get_data()[1], 50);
	EXPECT_EQ(dot->get_data()[0], 0);
}

} // namespace godot
