// People and animals of the farm: their parts, their rigs, and the bodies that are one mesh each.

#include "support/fixture.h"
#include "support/person_look.h"
#include "support/picture.h"

#include "cores/quorvel.h"
#include "game/models/models.h"

#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>

#include <cmath>
#include <functional>

namespace godot {

struct People : KestovaTest {
	static int parts_of(const Node *root) { return int(Models::mesh_parts(root).size()); }

	static Array limbs_of(Node3D *person) {
		Array limbs = Array::make(person->get_node<Node3D>("Body"));
		for (const char *name : { "Body/LegL", "Body/LegR", "Body/ArmL", "Body/ArmR" })
			limbs.append(person->get_node<Node3D>(name));
		return limbs;
	}
	static Array joints_of(Node3D *person, const char *left, const char *right) {
		return Array::make(person->get_node<Node3D>(left), person->get_node<Node3D>(right));
	}
	static Ref<MultiMesh> drawn(Node3D *crowd) { return crowd->get_node<MultiMeshInstance3D>("Mesh")->get_multimesh(); }
	static void sync_all() { // every tenth sync looks at all people
		for (int i = 0; i < 10; i++)
			Quorvel::sync_poses(1.0 / 60);
	}
	static Node3D *cow() { return Models::cow("f7f4ee"_c, "2d2d2d"_c); }
};

TEST_F(People, HideTheirHairUnderAHat) {
	for (const char *style : { "short", "long", "bun", "cap" })
		for (const char *hat : { "hat=e8c170", "acc=tophat", "acc=cowboy", "acc=chef", "acc=helmet" }) {
			Node3D *person = add(Models::person(look(vformat("hair=123456 style=%s %s", style, hat))));
			const Node *head = person->get_node<Node>("Body/Head");
			const Array parts = Models::mesh_parts(head);
			float top = -1;
			for (int i = 0; i < int(parts.size()); i++) {
				const MeshInstance3D *part = Object::cast_to<MeshInstance3D>(parts[i]);
				const Ref<StandardMaterial3D> material = part->get_material_override();
				if (material->get_albedo() == "123456"_c)
					top = MAX(top, Models::place_in(head, part).xform(part->get_mesh()->get_aabb()).get_end().y);
			}
			EXPECT_GT(top, 0) << style << " " << hat;
			EXPECT_LT(top, 0.2f) << style << " " << hat; // where a brim is
		}
}

TEST_F(People, WearWhatTheirLookSays) {
	const struct { const char *look; int parts; } cases[] = {
		{ "", 43 },
		{ "hd", 58 },
		{ "hd overalls=43a047 apron=ffffff blood hat=e8c170 beard acc=crown", 85 },
		{ "style=mohawk cap=ff0000 acc=fez blood", 43 }, // none of which does anything
		{ "style=bald", 39 },
		{ "style=bun", 42 },
		{ "style=long", 42 },
		{ "style=cap", 43 },
		{ "overalls=43a047", 45 },
		{ "apron=ffffff", 48 },
		{ "apron=ffffff blood", 59 },
		{ "hat=e8c170 beard acc=tophat", 47 },
		{ "acc=cowboy", 43 },
		{ "acc=chef", 42 },
		{ "acc=helmet", 43 },
	};
	for (const auto &c : cases) {
		Node3D *person = add(Models::person(look(c.look)));
		EXPECT_EQ(parts_of(person), c.parts) << c.look;
		EXPECT_NEAR(shown_box(person).position.y, 0, 0.015f) << c.look;
	}
}

static int outline(const Ref<Image> &a, const Ref<Image> &b, const std::function<bool(bool, bool)> &counts) {
	int n = 0;
	for (int y = 0; y < a->get_height(); y++)
		for (int x = 0; x < a->get_width(); x++)
			n += counts(a->get_pixel(x, y).a > 0.5f, b->get_pixel(x, y).a > 0.5f);
	return n;
}

static float overlap(Node3D *a, Node3D *b) {
	// Both stand between the same two posts, so that both pictures show the same place.
	Ref<Image> images[2];
	Node3D *models[] = { a, b };
	for (int i = 0; i < 2; i++) {
		Node3D *stage = memnew(Node3D);
		Models::box({ 0.01f, 0.01f, 0.01f }, "ffffff"_c, { -1, -0.2f, -1 }, stage, false);
		Models::box({ 0.01f, 0.01f, 0.01f }, "ffffff"_c, { 1, 2.6f, 1 }, stage, false);
		stage->add_child(models[i]);
		images[i] = picture(stage, Vector2i(300, 300), { .from = { 1, 0.2f, -0.3f }, .transparent = true });
		stage->remove_child(models[i]);
		memdelete(stage);
	}
	const int both = outline(images[0], images[1], [](bool x, bool y) { return x && y; });
	const int either = outline(images[0], images[1], [](bool x, bool y) { return x || y; });
	EXPECT_GT(both, 3000);
	return float(both) / float(either);
}

TEST_F(People, LookTheSameAsOneMeshOrAsManyParts) {
	const struct { int person; float phase; bool carrying; } cases[] = { { 0, 1.1f, false }, { 2, 1.4f, false }, { 15, 4.5f, true }, { 11, 4.9f, false } };
	for (const auto &c : cases) {
		Node3D *plain = Models::person(look(kPeople[c.person])), *crowd = Models::person_crowd(look(kPeople[c.person]));
		for (Node3D *person : { plain, crowd })
			for (int frame = 0; frame < 20; frame++)
				Models::animate_parts(limbs_of(person), c.phase, 1, c.carrying);
		EXPECT_LT(overlap(plain, crowd), 0.9f) << "a picture that shows no pose"; // the mesh still stands
		sync_all();
		EXPECT_GT(overlap(plain, crowd), 0.95f) << kPeople[c.person];
		memdelete(plain);
		memdelete(crowd);
	}
}

TEST_F(People, AreOneMeshForEachLook) {
	const Dictionary worn = look("shirt=123456 style=bun");
	Node3D *person = add(Models::person_crowd(worn));
	const int64_t kept = Models::baked_cache().size();
	EXPECT_EQ(drawn(person)->get_mesh(), drawn(add(Models::person_crowd(worn)))->get_mesh());
	EXPECT_EQ(Models::baked_cache().size(), kept);
	EXPECT_EQ(parts_of(person), 0);
	EXPECT_NE(person->get_node_or_null("Body/Head"), nullptr); // others hang things there
	EXPECT_EQ(person->get_child(person->get_child_count() - 1)->get_name(), StringName("Mesh"));

	// A new body lets its arms hang, and costs nothing while it stands still.
	EXPECT_EQ(drawn(person)->get_instance_custom_data(0), Color(0, 0, 0, 0));
	sync_all();
	const uint32_t version = drawn(person)->_get_version();
	sync_all();
	EXPECT_EQ(drawn(person)->_get_version(), version);
	Models::animate_parts(limbs_of(person), 1.5f, 1, false);
	sync_all();
	const Color angles = drawn(person)->get_instance_custom_data(0);
	EXPECT_NEAR(angles.r, 0.698f, 0.001f);
	EXPECT_NEAR(angles.g, -0.698f, 0.001f);
	EXPECT_NEAR(angles.b, -0.559f, 0.001f);
	EXPECT_NEAR(angles.a, 0.559f, 0.001f);

	// Detailed people need their knees.
	EXPECT_EQ(add(Models::person_crowd(look("hd")))->get_node_or_null("Mesh"), nullptr);
}

TEST_F(People, MergeTheirPartsJointByJoint) {
	EXPECT_EQ(parts_of(add(Models::person_rig(look("shirt=654321")))), 6);
	EXPECT_EQ(parts_of(add(Models::person_rig(look("shirt=654321 hd")))), 10); // each thigh is a single part
	const int64_t kept = Models::baked_cache().size();
	Node3D *again = add(Models::person_rig(look("shirt=654321 hd")));
	EXPECT_EQ(Models::baked_cache().size(), kept);
	Node3D *built = add(Models::person(look("shirt=654321 hd")));
	EXPECT_TRUE(shown_box(again).size.is_equal_approx(shown_box(built).size));
}

TEST_F(People, WalkTheSameAtAnyFrameRate) {
	Node3D *people[2];
	const int rates[] = { 30, 120 };
	for (int i = 0; i < 2; i++) {
		people[i] = add(Models::person_rig(look("hd")));
		const Array knees = joints_of(people[i], "Body/LegL/Knee", "Body/LegR/Knee"), elbows = joints_of(people[i], "Body/ArmL/Elbow", "Body/ArmR/Elbow");
		for (int frame = 0; frame < rates[i] / 10; frame++)
			Models::animate_rig(limbs_of(people[i]), knees, elbows, 0.5f, 1, false, 1.0f / float(rates[i]));
	}
	for (const char *joint : { "Body", "Body/LegL", "Body/LegR/Knee", "Body/ArmL", "Body/ArmR/Elbow" })
		EXPECT_TRUE(people[0]->get_node<Node3D>(joint)->get_transform().is_equal_approx(people[1]->get_node<Node3D>(joint)->get_transform())) << joint;

	Node3D *walker = people[0];
	const Array knees = joints_of(walker, "Body/LegL/Knee", "Body/LegR/Knee"), elbows = joints_of(walker, "Body/ArmL/Elbow", "Body/ArmR/Elbow");
	const auto bent = [walker](const char *joint) { return walker->get_node<Node3D>(joint)->get_rotation().x; };
	const auto walk = [&](float phase, float move, bool carrying) {
		for (int frame = 0; frame < 60; frame++)
			Models::animate_rig(limbs_of(walker), knees, elbows, phase, move, carrying, 0.05f);
	};
	walk(0, 1, false); // the left leg comes forward
	EXPECT_NEAR(bent("Body/LegL/Knee"), -1.18f, 0.001f);
	EXPECT_NEAR(bent("Body/LegR/Knee"), -0.03f, 0.001f);
	EXPECT_NEAR(walker->get_rotation().x, -0.1f, 0.001f);
	walk(1.5707963f, 1, true);
	EXPECT_NEAR(bent("Body/LegL"), 0.62f, 0.001f);
	EXPECT_NEAR(bent("Body/LegR"), -0.62f, 0.001f);
	EXPECT_NEAR(bent("Body/ArmL"), 1.05f, 0.001f);
	EXPECT_NEAR(bent("Body/ArmR/Elbow"), 0.55f, 0.001f);
	walk(1, 0, false); // stands and breathes
	EXPECT_NEAR(bent("Body/LegL"), 0.04f, 0.001f);
	EXPECT_NEAR(bent("Body/ArmR"), 0, 0.031f);
	EXPECT_NEAR(walker->get_rotation().x, 0, 0.001f);

	expect_error("Only a detailed person has knees and elbows.");
	Models::animate_rig(limbs_of(walker), Array(), Array(), 0, 1, false, 0.1f);
}

struct Animals : People {};

TEST_F(Animals, StandOnTheGround) {
	const struct { const char *name; Node3D *animal; int parts; } cases[] = {
		{ "white hen", Models::hen(false), 24 },
		{ "brown hen", Models::hen(true), 24 },
		{ "cow", cow(), 36 },
		{ "calf", Models::calf(), 46 },
	};
	for (const auto &c : cases) {
		add(c.animal);
		EXPECT_EQ(parts_of(c.animal), c.parts) << c.name;
		EXPECT_NEAR(shown_box(c.animal).position.y, 0, 0.01f) << c.name;
	}
}

// Which of the shader's limbs a point of the mesh belongs to
static float limb_at(const Ref<Mesh> &mesh, const Vector3 &point) {
	const Array surface = mesh->surface_get_arrays(0);
	const PackedVector3Array points = surface[Mesh::ARRAY_VERTEX];
	const PackedVector2Array limbs = surface[Mesh::ARRAY_TEX_UV2];
	int64_t nearest = 0;
	for (int64_t i = 0; i < points.size(); i++)
		if (points[i].distance_squared_to(point) < points[nearest].distance_squared_to(point))
			nearest = i;
	return limbs[nearest].x;
}

TEST_F(Animals, MoveTheirLegs) {
	Node3D *animal = add(Models::animal_crowd("test_cow", Models::fn_node(cow)));
	EXPECT_EQ(parts_of(animal), 0);
	const Ref<Mesh> mesh = drawn(animal)->get_mesh();
	EXPECT_EQ(limb_at(mesh, { -0.24f, 0, -0.5f }), 1);
	EXPECT_EQ(limb_at(mesh, { 0.24f, 0, -0.5f }), 2);
	EXPECT_EQ(limb_at(mesh, { -0.24f, 0, 0.52f }), 3);
	EXPECT_EQ(limb_at(mesh, { 0.24f, 0, 0.52f }), 4);
	EXPECT_EQ(limb_at(mesh, { 0, 0.55f, 0.94f }), 5);
	EXPECT_EQ(limb_at(mesh, { 0, 1.3f, -1 }), 6);
	EXPECT_EQ(limb_at(mesh, { 0, 1.4f, 0 }), 0);

	EXPECT_EQ(drawn(animal)->get_instance_custom_data(0), Color(0, 0, 0, 0));
	animal->get_node<Node3D>("Leg1")->set_rotation({ 0.5f, 0, 0 });
	animal->get_node<Node3D>("Head")->set_rotation({ -1, 0.25f, 0 });
	sync_all();
	EXPECT_EQ(drawn(animal)->get_instance_custom_data(0), Color(0, 0.5f, -1, 0.25f));
}

// An animal that is put together from its rig's meshes looks the same.
TEST_F(Animals, LookTheSameAsTheirRigs) {
	const Callable build = Models::fn_node(cow);
	Node3D *rig = Models::animal_rig("test_cow", build), *crowd = Models::animal_crowd("test_cow", build);
	for (Node3D *animal : { rig, crowd }) {
		animal->set_scale({ 0.62f, 0.62f, 0.62f }); // between the posts
		const float swing = 0.5f, fold = 0.4f;
		const float legs[] = { swing - fold, -swing - fold, fold - swing, swing + fold };
		for (int i = 0; i < 4; i++)
			animal->get_node<Node3D>(vformat("Leg%d", i))->set_rotation({ legs[i], 0, 0 });
		animal->get_node<Node3D>("Head")->set_rotation({ -0.9f, 0.6f, 0 });
	}
	EXPECT_LT(overlap(rig, crowd), 0.93f) << "a picture that shows no pose";
	sync_all();
	EXPECT_GT(overlap(rig, crowd), 0.97f);
	memdelete(rig);
	memdelete(crowd);
}

TEST_F(Animals, AreBuiltOnce) {
	int built = 0;
	const Callable build = Models::builder([&built] {
		built++;
		Node3D *spider = cow();
		Models::sphere(0.1f, "000000"_c, {}, Models::pivot("Leg4", { 0, 1, 0 }, spider), { 1, 1, 1 }, 8);
		return spider;
	});
	const Ref<Mesh> mesh = Models::animal_single("test_spider", build);
	EXPECT_EQ(Models::animal_single("test_spider", build), mesh);
	Node3D *spider = add(Models::animal_crowd("test_spider", build));
	EXPECT_EQ(drawn(spider)->get_mesh(), mesh);
	EXPECT_EQ(parts_of(spider), 1); // a fifth leg has no angle: it stays a mesh of its own
	EXPECT_EQ(parts_of(add(Models::animal_rig("test_spider", build))), 8);
	EXPECT_EQ(built, 1);

	expect_error("gave no animal");
	add(Models::animal_rig("test_ghost", Models::builder([] { return nullptr; })));
}

} // namespace godot
