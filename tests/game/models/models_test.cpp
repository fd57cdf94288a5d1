// The model kit: parts, merging, the baked-mesh cache, icons.

#include "support/fixture.h"
#include "game/models/icons.h"
#include "game/models/models.h"
#include "game/models/prim_store.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/capsule_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>

namespace godot {

namespace {

struct ModelsTest : KestovaTest {
	Node3D *model = nullptr;

	void SetUp() override {
		KestovaTest::SetUp();
		model = add(memnew(Node3D));
	}

	MeshInstance3D *ball(float radius, int segments, float scale = 1) {
		return Models::sphere(radius, "ffffff"_c, {}, model, Vector3(1, 1, 1) * scale, segments);
	}
};

SphereMesh *sphere_of(const MeshInstance3D *part) {
	return Object::cast_to<SphereMesh>(part->get_mesh().ptr());
}

template <class T>
T surface(const Ref<Mesh> &mesh, Mesh::ArrayType slot) {
	return mesh->surface_get_arrays(0)[slot];
}

void expect_near(const Vector3 &a, const Vector3 &b) {
	EXPECT_LT(a.distance_to(b), 0.01f) << text(String(a)) << " isn't " << text(String(b));
}

void expect_near(const Color &a, const Color &b) {
	EXPECT_TRUE(std::abs(a.r - b.r) < 0.005f && std::abs(a.g - b.g) < 0.005f && std::abs(a.b - b.b) < 0.005f) << text(String(a)) << " isn't " << text(String(b));
}

} // namespace

TEST_F(ModelsTest, PartsOfOneColorShareTheirMaterial) {
	const Color red = "e53935"_c;
	EXPECT_EQ(red, Color::html("e53935"));
	const Ref<StandardMaterial3D> shaded = Models::material(red, 0.85f, false);
	EXPECT_EQ(Models::box({ 1, 1, 1 }, red, {}, model, true)->get_material_override(), Ref<Material>(shaded));
	const Ref<StandardMaterial3D> clear = Models::material(Color(red, 0.5f), 0.85f, false), unshaded = Models::material(red, 0.85f, true);
	EXPECT_NE(clear, shaded);
	EXPECT_NE(unshaded, shaded);
	EXPECT_NE(Models::material(red, 0.3f, false), shaded);
	EXPECT_EQ(clear->get_transparency(), BaseMaterial3D::TRANSPARENCY_ALPHA);
	EXPECT_EQ(unshaded->get_shading_mode(), BaseMaterial3D::SHADING_MODE_UNSHADED);
	EXPECT_EQ(shaded->get_transparency(), BaseMaterial3D::TRANSPARENCY_DISABLED);
}

TEST_F(ModelsTest, LowDetailLowersRoundParts) {
	const auto sphere = [&](int segments) {
		const SphereMesh *mesh = sphere_of(ball(1, segments));
		return Vector2i(mesh->get_radial_segments(), mesh->get_rings());
	};
	const auto cylinder = [&](int segments) {
		return Object::cast_to<CylinderMesh>(Models::cylinder(1, 1, 1, "ffffff"_c, {}, model, segments)->get_mesh().ptr())->get_radial_segments();
	};
	const auto capsule = [&] {
		const Ref<CapsuleMesh> mesh = Models::capsule(0.255f, 0.5f, "ffffff"_c, {}, model)->get_mesh();
		EXPECT_FLOAT_EQ(mesh->get_height(), 0.5f);
		return Vector2i(mesh->get_radial_segments(), mesh->get_rings());
	};
	EXPECT_EQ(sphere(8), Vector2i(8, 4));
	EXPECT_EQ(sphere(12), Vector2i(12, 6));
	EXPECT_EQ(cylinder(12), 12);
	EXPECT_EQ(capsule(), Vector2i(12, 4));
	{
		const Models::LowDetail low;
		EXPECT_EQ(sphere(4), Vector2i(5, 4));
		EXPECT_EQ(sphere(18), Vector2i(9, 4));
		EXPECT_EQ(cylinder(6), 6);
		EXPECT_EQ(cylinder(7), 5);
		EXPECT_EQ(cylinder(16), 8);
		EXPECT_EQ(capsule(), Vector2i(7, 2));
	}
	EXPECT_FALSE(Models::low_detail);
}

TEST_F(ModelsTest, ShowsTheNearest) {
	Array nodes;
	for (float x : { 5.0f, 2.0f, -2.0f, 9.0f }) {
		Node3D *sign = Models::pivot("Sign", { x, 0, 0 }, model);
		nodes.push_back(Models::pivot("Text", { 0, 3, 0 }, sign));
	}
	const auto shown = [&] {
		std::string all;
		for (int i = 0; i < 4; i++)
			all += Object::cast_to<Node3D>(nodes[i])->is_visible() ? '1' : '0';
		return all;
	};
	Models::show_nearest(nodes, {}, 6, 1, true);
	EXPECT_EQ(shown(), "0100"); // of two at the same distance, the first
	Models::show_nearest(nodes, {}, 6, 9, true);
	EXPECT_EQ(shown(), "1110");
	Models::show_nearest(nodes, {}, 3, 9, false); // they hang 3 m higher than their signs
	EXPECT_EQ(shown(), "0000");
	Models::show_nearest(nodes, { 9, 3, 0 }, 0, 1, false);
	EXPECT_EQ(shown(), "0001");
}

TEST_F(ModelsTest, LabelsLieFlatOrFaceTheCamera) {
	Label3D *flat = Models::label("EGGS", 64, "ffffff"_c, { 1, 2, 3 }, model, false, 14);
	EXPECT_NEAR(flat->get_rotation_degrees().x, -90, 0.01);
	EXPECT_TRUE(flat->get_font().is_valid());
	EXPECT_EQ(flat->get_visibility_range_end(), 24);
	Label3D *sign = Models::label("EGGS", 64, "ffffff"_c, {}, model, true, 14);
	EXPECT_EQ(sign->get_billboard_mode(), BaseMaterial3D::BILLBOARD_ENABLED);
	EXPECT_TRUE(sign->get_draw_flag(Label3D::FLAG_DISABLE_DEPTH_TEST));
}

TEST_F(ModelsTest, MergesPartsWhereTheyStand) {
	model->set_position({ 100, 0, 0 }); // the root's own place doesn't count
	Node3D *arm = Models::pivot("Arm", { 0, 1, 0 }, model);
	arm->set_rotation({ 0, 0, float(Math_PI) / 2 });
	arm->set_scale({ 2, 1, 1 });
	MeshInstance3D *hidden = Models::box({ 1, 1, 1 }, "ff0000"_c, { 0.5f, 0, 0 }, arm, true);
	hidden->hide();
	MeshInstance3D *star = Models::star("00ff00"_c); // has no indices
	star->set_material_override(Models::farm_material(false));
	model->add_child(star);

	const Ref<ArrayMesh> merged = Models::merge_all(model);
	ASSERT_EQ(merged->get_surface_count(), 1);
	const auto points = surface<PackedVector3Array>(merged, Mesh::ARRAY_VERTEX);
	const auto normals = surface<PackedVector3Array>(merged, Mesh::ARRAY_NORMAL);
	const auto colors = surface<PackedColorArray>(merged, Mesh::ARRAY_COLOR);
	EXPECT_EQ(points.size(), 24 + 60);
	EXPECT_EQ(surface<PackedInt32Array>(merged, Mesh::ARRAY_INDEX).size(), 36 + 60);
	AABB box(points[0], {});
	for (int i = 0; i < 24; i++) {
		box.expand_to(points[i]);
		EXPECT_NEAR(std::abs(normals[i].x) + std::abs(normals[i].y) + std::abs(normals[i].z), 1, 0.01); // along an axis still
	}
	expect_near(box.position, { -0.5f, 1, -0.5f });
	expect_near(box.size, { 1, 2, 1 });
	expect_near(colors[0], "ff0000"_c);
	expect_near(colors[30], "ffffff"_c); // a shader's colour can't be known
}

TEST_F(ModelsTest, OpenAirModelsAreDarkerAtTheFoot) {
	for (float y : { 0.0f, 0.7f, 2.0f })
		Models::box({ 1, 0.0001f, 1 }, "c8c8c8"_c, { 0, y, 0 }, model, true);
	const Ref<ArrayMesh> merged = Models::merge_meshes(model, Models::mesh_parts(model), Models::shade_height("house_egg"));
	const auto points = surface<PackedVector3Array>(merged, Mesh::ARRAY_VERTEX);
	const auto normals = surface<PackedVector3Array>(merged, Mesh::ARRAY_NORMAL);
	const auto colors = surface<PackedColorArray>(merged, Mesh::ARRAY_COLOR);
	for (int i = 0; i < points.size(); i++) {
		const float foot = points[i].y < 0.1f ? 0.74f : points[i].y < 1 ? 0.87f : 1;
		const float light = 200 / 255.0f * foot * (normals[i].y > 0.5f ? 1.05f : 1);
		expect_near(colors[i], Color(light, light, light));
	}
}

TEST_F(ModelsTest, BakesAKeyOnce) {
	int built = 0;
	const auto build = [&](float size) {
		return Models::builder([&built, size]() -> Node3D * {
			built++;
			Node3D *root = memnew(Node3D);
			Models::box({ size, size, size }, "ffffff"_c, {}, root, true);
			Models::box({ 0.01f, 0.02f, 0.01f }, "ffffff"_c, {}, root, true); // too small to see
			return root;
		});
	};
	MeshInstance3D *first = add(Models::baked_mesh("test_once", build(1), true, false));
	MeshInstance3D *second = add(Models::baked_mesh("test_once", build(2), false, true));
	EXPECT_EQ(built, 1);
	EXPECT_EQ(first->get_mesh(), second->get_mesh());
	EXPECT_EQ(text(first->get_mesh()->get_name()), "test_once");
	EXPECT_EQ(surface<PackedVector3Array>(first->get_mesh(), Mesh::ARRAY_VERTEX).size(), 24);
	EXPECT_EQ(first->get_cast_shadows_setting(), GeometryInstance3D::SHADOW_CASTING_SETTING_ON);
	EXPECT_EQ(second->get_cast_shadows_setting(), GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	EXPECT_EQ(first->get_material_override(), Ref<Material>(Models::farm_material(false)));
	EXPECT_EQ(second->get_material_override(), Ref<Material>(Models::plain_material()));
	EXPECT_TRUE(Models::baked_cache().has("test_once"));

	expect_error("gave no model");
	add(Models::baked_mesh("test_nothing", Models::builder([] { return nullptr; }), true, false));
	EXPECT_FALSE(Models::baked_cache().has("test_nothing"));
}

TEST_F(ModelsTest, TheKeyDecidesHowItIsBaked) {
	constexpr struct {
		const char *key;
		float shade;
	} kRows[] = {
		{ "item_egg", 0 }, { "house_egg", 1.4f }, { "machine_oil", 1.4f }, { "depot", 1.4f }, { "table_red", 1.4f },
		{ "trade_box", 1.4f }, { "service_vet", 1.4f }, { "table", 0 }, { "tileplate_1_stall", 0 }, { "tree", 0 }, { "", 0 },
	};
	for (const auto &row : kRows)
		EXPECT_EQ(Models::shade_height(row.key), row.shade) << row.key;
	const Callable build = Models::builder([] { return Models::box({ 1, 1, 1 }, "ffffff"_c, {}, nullptr, true); });
	EXPECT_EQ(add(Models::baked_mesh("machine_test", build, true, false))->get_material_override(), Ref<Material>(Models::farm_material(true)));
	EXPECT_EQ(float(Models::farm_material(true)->get_shader_parameter("snowy")), 1);
}

TEST_F(ModelsTest, ThinsOutByTheSizeOnTheFarm) {
	MeshInstance3D *speck = ball(0.01f, 12), *grown = ball(0.01f, 12, 10), *big = ball(1, 12), *coarse = ball(1, 4), *wide = ball(1.1f, 24);
	Models::box({ 1, 1, 1 }, "ffffff"_c, {}, speck, true); // goes with it
	const uint64_t speck_id = speck->get_instance_id();
	Models::thin_out(model, 0.03f);
	EXPECT_EQ(ObjectDB::get_instance(speck_id), nullptr);
	EXPECT_EQ(model->get_child_count(), 4);
	const std::pair<MeshInstance3D *, Vector2i> left[] = { { grown, { 6, 3 } }, { big, { 10, 5 } }, { coarse, { 4, 4 } }, { wide, { 24, 12 } } };
	for (const auto &[part, counts] : left)
		EXPECT_EQ(Vector2i(sphere_of(part)->get_radial_segments(), sphere_of(part)->get_rings()), counts);
}

TEST_F(ModelsTest, AnimalsOnAPileKeepTheirEyes) {
	for (const char *animal : { "hen", "fish" }) {
		const MeshInstance3D *baked = add(Models::baked_mesh(String("item_") + animal, Models::builder([=] { return Models::item(animal); }), false, false));
		EXPECT_TRUE(surface<PackedColorArray>(baked->get_mesh(), Mesh::ARRAY_COLOR).has("1b1b1b"_c)) << animal;
	}
}

TEST_F(ModelsTest, TrimsSmallPartsBySize) {
	constexpr struct {
		float radius;
		int segments, radial, rings;
	} kRows[] = { { 0.09f, 12, 8, 4 }, { 0.03f, 12, 5, 2 }, { 0.3f, 12, 12, 6 }, { 0.03f, 4, 4, 2 } };
	std::vector<MeshInstance3D *> balls;
	for (const auto &row : kRows)
		balls.push_back(ball(row.radius, row.segments));
	Models::trim_segments(model);
	for (size_t i = 0; i < balls.size(); i++) {
		EXPECT_EQ(sphere_of(balls[i])->get_radial_segments(), kRows[i].radial) << i;
		EXPECT_EQ(sphere_of(balls[i])->get_rings(), kRows[i].rings) << i;
	}
}

TEST_F(ModelsTest, ReducesOnlyUntouchedShapes) {
	Ref<SphereMesh> untouched, chosen;
	untouched.instantiate();
	untouched->set_radius(1);
	chosen.instantiate();
	chosen->set_radial_segments(63);
	Ref<TorusMesh> ring;
	ring.instantiate();
	for (const Ref<Mesh> &mesh : { Ref<Mesh>(untouched), Ref<Mesh>(chosen), Ref<Mesh>(ring) })
		Models::reduce_segments(mesh);
	EXPECT_EQ(Vector2i(untouched->get_radial_segments(), untouched->get_rings()), Vector2i(20, 10));
	EXPECT_EQ(Vector2i(chosen->get_radial_segments(), chosen->get_rings()), Vector2i(63, 32));
	EXPECT_EQ(Vector2i(ring->get_rings(), ring->get_ring_segments()), Vector2i(24, 8));
}

TEST_F(ModelsTest, BakesChildrenInPlace) {
	const auto stall = [&] {
		Node3D *stall = memnew(Node3D);
		stall->set_position({ 5, 0, 0 });
		MeshInstance3D *board = Models::box({ 1, 1, 1 }, "ffffff"_c, { 0, 2, 0 }, stall, true);
		board->set_scale({ 2, 2, 2 });
		MeshInstance3D *nail = Models::box({ 1, 1, 1 }, "ffffff"_c, { 1, 0, 0 }, board, true);
		Models::label("$", 64, "ffffff"_c, { 0, 1, 0 }, nail, false, 0);
		return add(stall);
	};
	for (int copy = 0; copy < 2; copy++) {
		Node3D *baked = stall();
		ASSERT_EQ(Models::bake_children(baked, "test_stall", false, false), baked);
		ASSERT_EQ(baked->get_child_count(), 2);
		const Label3D *price = Object::cast_to<Label3D>(baked->get_child(0));
		ASSERT_NE(price, nullptr);
		expect_near(price->get_global_position(), { 7, 4, 0 });
		expect_near(price->get_scale(), { 2, 2, 2 });
		EXPECT_EQ(surface<PackedVector3Array>(Object::cast_to<MeshInstance3D>(baked->get_child(1))->get_mesh(), Mesh::ARRAY_VERTEX).size(), 48);
	}
	Node3D *empty = add(memnew(Node3D));
	EXPECT_EQ(Models::bake_children(empty, "test_empty", false, false)->get_child_count(), 0);
}

TEST_F(ModelsTest, EmptyModelsDrawNothing) {
	MeshInstance3D *nothing = add(Models::baked_mesh("test_void", Models::builder([] { return memnew(Node3D); }), true, false));
	ASSERT_TRUE(nothing->get_mesh().is_valid());
	EXPECT_EQ(nothing->get_mesh()->get_surface_count(), 0);
}

TEST_F(ModelsTest, EqualShapesShareTheirArrays) {
	const auto key = [](const MeshInstance3D *part) { return text(Models::shape_key(part->get_mesh())); };
	const MeshInstance3D *one = ball(0.2f, 12);
	MeshInstance3D *dome = ball(0.2f, 12);
	EXPECT_EQ(key(one), "s0.200000/0.400000/12/6/false");
	EXPECT_EQ(key(dome), key(one));
	sphere_of(dome)->set_is_hemisphere(true);
	EXPECT_EQ(key(dome), "s0.200000/0.400000/12/6/true");
	const MeshInstance3D *thin = Models::capsule(0.1f, 0.5f, "ffffff"_c, {}, model), *thick = Models::capsule(0.2f, 0.5f, "ffffff"_c, {}, model);
	EXPECT_EQ(key(thin).substr(0, 12), "CapsuleMesh[");
	EXPECT_NE(key(thin), key(thick));
	EXPECT_EQ(key(thin), key(Models::capsule(0.1f, 0.5f, "ff0000"_c, { 1, 1, 1 }, model)));

	Ref<PrimStore> store;
	store.instantiate();
	Dictionary shapes;
	shapes[Models::shape_key(one->get_mesh())] = Models::shared_mesh(one->get_mesh());
	store->set_shapes(shapes);
	ASSERT_EQ(store->write("user://prims.bin"), OK);
	EXPECT_EQ(PrimStore::read("user://prims.bin"), shapes);
	expect_error("hold no whole value");
	EXPECT_TRUE(PrimStore::read("res://project.godot").is_empty());
}

TEST_F(ModelsTest, AMissingShaderLeavesTheColors) {
	expect_error("none.gdshader");
	const Ref<ShaderMaterial> material = Models::shader_material("res://shaders/none.gdshader");
	EXPECT_TRUE(material->get_shader().is_valid());
}

TEST_F(ModelsTest, TreesComeInThreeKinds) {
	constexpr struct {
		float value;
		const char *key;
	} kRows[] = { { -1, "tree" }, { 0.59f, "tree" }, { 0.6f, "tree_pine" }, { 0.81f, "tree_pine" }, { 0.82f, "tree_birch" }, { 2, "tree_birch" } };
	for (const auto &row : kRows) {
		const MeshInstance3D *tree = add(Models::any_tree(row.value));
		EXPECT_EQ(text(tree->get_mesh()->get_name()), row.key);
		EXPECT_EQ(tree->get_material_override(), Ref<Material>(Models::tree_material()));
	}
	const std::pair<Node3D *, int> parts[] = { { Models::tree(0.45f), 42 }, { Models::pine_tree(), 12 }, { Models::birch_tree(), 28 }, { Models::depot(), 18 } };
	for (const auto &[node, count] : parts)
		EXPECT_EQ(Models::mesh_parts(add(node)).size(), count);
	EXPECT_FLOAT_EQ(parts[0].first->get_scale().y, 0.45f);
}

// --- Icons ---

namespace {

struct IconsTest : ModelsTest {
	static Ref<Texture2D> icon(const char *key, std::function<Node3D *()> build, Vector2i size = Vector2i(40, 40)) {
		return Icons::get(key, Models::builder(std::move(build)), size, Icons::default_view);
	}
	static int seen(const Ref<Texture2D> &texture) { // pixels
		const Ref<Image> image = texture->get_image();
		int count = 0;
		for (int y = 0; y < image->get_height(); y++)
			for (int x = 0; x < image->get_width(); x++)
				count += image->get_pixel(x, y).a > 0.5f;
		return count;
	}
	static Node3D *cube(const Color &color = "e53935"_c) { return Models::box({ 1, 1, 1 }, color, {}, nullptr, true); }
};

} // namespace

TEST_F(IconsTest, APictureComesLater) {
	int built = 0;
	const auto build = [&built] {
		built++;
		return cube();
	};
	const Ref<Texture2D> first = icon("test_a", build), again = icon("test_a", build), second = icon("test_b", build);
	EXPECT_EQ(first, again);
	EXPECT_EQ(built, 0);
	EXPECT_EQ(seen(first), 0);
	frame();
	frame();
	EXPECT_EQ(built, 1); // one at a time
	for (int i = 0; i < 12; i++)
		frame();
	EXPECT_EQ(built, 2);
	EXPECT_GT(seen(first), 400);
	EXPECT_GT(seen(second), 400);
	EXPECT_EQ(icon("test_a", build), first);
	frame();
	EXPECT_EQ(built, 2);
}

TEST_F(IconsTest, IconsInUseAreMadeFirst) {
	std::string order;
	const auto ask = [&order](const char *key) {
		return icon(key, [&order, key] {
			order += key;
			return cube();
		});
	};
	ask("a");
	ask("b");
	const Ref<Texture2D> held = ask("c");
	step(0.5);
	EXPECT_EQ(order, "cab");
}

TEST_F(IconsTest, KeepsAPanelsWorthOfTheLatestUnusedIcons) {
	const auto ask = [](int i) { return icon(std::to_string(i).c_str(), [] { return cube(); }, Vector2i(640, 640)); }; // four fill a panel
	const Ref<Texture2D> shown = ask(0);
	std::vector<uint64_t> seen_before;
	for (int i = 1; i <= 5; i++)
		seen_before.push_back(ask(i)->get_instance_id());
	step(1); // none is waited for any more
	ask(1);
	ask(6);
	EXPECT_EQ(ask(0), shown);
	for (size_t i = 0; i < seen_before.size(); i++)
		EXPECT_EQ(ObjectDB::get_instance(seen_before[i]) != nullptr, i != 1) << i;
}

TEST_F(IconsTest, FramesWhatIsSeen) {
	const auto with_hidden = [] {
		Node3D *root = memnew(Node3D);
		root->add_child(cube());
		Node3D *group = Models::pivot("Far", { 50, 0, 0 }, root);
		group->add_child(cube());
		group->hide();
		return root;
	};
	const auto wide = [] { return Models::box({ 8, 1, 1 }, "ffffff"_c, {}, nullptr, true); };
	const Ref<Texture2D> hidden = icon("test_hidden", with_hidden), long_one = icon("test_wide", wide, Vector2i(80, 40));
	step(0.5);
	EXPECT_GT(seen(hidden), 400);
	const Ref<Image> image = long_one->get_image();
	for (int y = 0; y < 40; y++) {
		EXPECT_EQ(image->get_pixel(0, y).a, 0) << "cut off at the left";
		EXPECT_EQ(image->get_pixel(79, y).a, 0) << "cut off at the right";
	}
}

TEST_F(IconsTest, EdgesHaveTheThingsColour) {
	const Ref<Texture2D> small = icon("test_edges", [] { return cube("ffffff"_c); }), large = icon("test_large_edges", [] { return cube("ffffff"_c); }, Vector2i(300, 300));
	step(0.5);
	for (const Ref<Texture2D> &texture : { small, large }) {
		const Ref<Image> image = texture->get_image();
		EXPECT_TRUE(image->has_mipmaps());
		const int side = image->get_width();
		float darkest = 1;
		for (int i = 0; i < side * side; i++)
			if (const Color seen = image->get_pixel(i % side, i / side); seen.a == 1)
				darkest = std::min(darkest, seen.get_luminance());
		int edge = 0;
		for (int i = 1; i < side * side; i++) {
			const Color seen = image->get_pixel(i % side, i / side);
			if (seen.a == 1 || image->get_pixel((i - 1) % side, (i - 1) / side).a == 0)
				continue;
			edge++; // or just beyond
			EXPECT_GT(seen.get_luminance(), darkest - 0.05f) << i % side << ", " << i / side;
		}
		EXPECT_GT(edge, side / 2);
	}
}

TEST_F(IconsTest, TextsOfFarModelsAreSeen) {
	const auto sign = [] {
		Node3D *root = memnew(Node3D);
		root->add_child(Models::box({ 1, 1, 0.1f }, "000000"_c, {}, nullptr, true));
		Label3D *label = Models::label("$", 96, "ffffff"_c, { 0, 0, -0.06f }, root, false, 0);
		label->set_rotation({ 0, float(Math_PI), 0 });
		return root;
	};
	const Ref<Texture2D> texture = icon("test_text", sign);
	step(0.3);
	int white = 0;
	for (int i = 0; i < 1600; i++)
		white += texture->get_image()->get_pixel(i % 40, i / 40).r > 0.7f;
	EXPECT_GT(white, 20);
}

TEST_F(IconsTest, IconsAreTakenByDay) {
	const auto take = [&](const char *key) {
		const Ref<Texture2D> texture = icon(key, [] {
			Node3D *root = memnew(Node3D);
			root->add_child(Models::baked_mesh("depot_test", Models::fn_node(Models::depot), true, false));
			root->add_child(Models::any_tree(0));
			return root;
		});
		step(0.3);
		return texture->get_image();
	};
	const Ref<Image> day = take("test_day");
	RenderingServer *server = RenderingServer::get_singleton();
	const Variant key = server->global_shader_parameter_get("farm_key");
	server->global_shader_parameter_set("farm_key", Vector3(0.1f, 0.1f, 0.1f));
	server->global_shader_parameter_set("farm_snow", 1.0f);
	Models::farm_material(true)->set_shader_parameter("lamp_on", 1.0f);
	const Ref<Image> night = take("test_night");
	server->global_shader_parameter_set("farm_key", key);
	server->global_shader_parameter_set("farm_snow", 0.0f);
	Models::farm_material(true)->set_shader_parameter("lamp_on", 0.0f);
	EXPECT_EQ(day->get_data(), night->get_data());
}

} // namespace godot
