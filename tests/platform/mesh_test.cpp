#include "support/fixture.h"
#include "render/mesh_data.h"

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/capsule_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/prism_mesh.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/surface_tool.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>

#include <cmath>
#include <functional>
#include <map>
#include <set>

namespace godot {

struct Meshes : KestovaTest {};

namespace {

template <class T>
Ref<T> make(const std::function<void(T &)> &change = nullptr) {
	Ref<T> mesh;
	mesh.instantiate();
	if (change)
		change(**mesh);
	return mesh;
}

void expect_near(const Vector3 &is, const Vector3 &wanted, float by, const char *what) {
	EXPECT_LE(is.distance_to(wanted), by) << what << ": " << is.x << ", " << is.y << ", " << is.z;
}

using Edge = std::pair<std::array<int, 3>, std::array<int, 3>>;

std::array<int, 3> weld(const Vector3 &at) {
	return { int(std::lround(at.x * 1e4f)), int(std::lround(at.y * 1e4f)), int(std::lround(at.z * 1e4f)) };
}

// What every solid must be: closed, every front face clockwise from outside, normals outward.
void expect_solid(const char *name, const Ref<Mesh> &mesh, float volume) {
	const SurfaceData &surface = *mesh->_surfaces()[0];
	std::map<Edge, int> edges;
	float filled = 0;
	int turned = 0;
	for (size_t i = 0; i < surface.indices.size(); i += 3) {
		const MeshVertex *corner[3];
		for (int j = 0; j < 3; j++)
			corner[j] = &surface.vertices[surface.indices[i + j]];
		const Vector3 a = corner[0]->position, b = corner[1]->position, c = corner[2]->position;
		const Vector3 outward = (c - a).cross(b - a);
		filled += a.dot(c.cross(b)) / 6;
		for (int j = 0; j < 3; j++) {
			turned += unpack_normal(corner[j]->normal).dot(outward) <= 0;
			edges[{ weld(corner[j]->position), weld(corner[(j + 1) % 3]->position) }]++;
		}
	}
	int open = 0;
	for (const auto &[edge, count] : edges) {
		const auto back = edges.find({ edge.second, edge.first });
		open += back == edges.end() || back->second != count;
	}
	EXPECT_EQ(open, 0) << name << " has holes";
	EXPECT_EQ(turned, 0) << name << " has faces that look inward";
	EXPECT_NEAR(filled, volume, volume * 0.02f) << name;
}

} // namespace

TEST_F(Meshes, SolidsAreClosedAndFaceOutward) {
	const struct {
		const char *name;
		Ref<Mesh> mesh;
		float volume;
		Vector3 size;
	} solids[] = {
		{ "box", make<BoxMesh>(), 1, { 1, 1, 1 } },
		{ "cut box", make<BoxMesh>([](BoxMesh &m) { m.set_size({ 2, 3, 4 }), m.set_subdivide_width(2), m.set_subdivide_depth(1); }), 24, { 2, 3, 4 } },
		{ "sphere", make<SphereMesh>(), 0.5236f, { 1, 1, 1 } },
		{ "egg", make<SphereMesh>([](SphereMesh &m) { m.set_height(3); }), 1.5708f, { 1, 3, 1 } },
		{ "dome", make<SphereMesh>([](SphereMesh &m) { m.set_is_hemisphere(true), m.set_height(0.5f); }), 0.2618f, { 1, 0.5f, 1 } },
		{ "cylinder", make<CylinderMesh>(), 1.5708f, { 1, 2, 1 } },
		{ "cone", make<CylinderMesh>([](CylinderMesh &m) { m.set_top_radius(0); }), 0.5236f, { 1, 2, 1 } },
		{ "funnel", make<CylinderMesh>([](CylinderMesh &m) { m.set_bottom_radius(0); }), 0.5236f, { 1, 2, 1 } },
		{ "capsule", make<CapsuleMesh>(), 1.309f, { 1, 2, 1 } },
		{ "ball capsule", make<CapsuleMesh>([](CapsuleMesh &m) { m.set_height(1); }), 0.5236f, { 1, 1, 1 } },
		{ "torus", make<TorusMesh>(), 0.9253f, { 2, 0.5f, 2 } },
		{ "prism", make<PrismMesh>(), 0.5f, { 1, 1, 1 } },
		{ "leaning prism", make<PrismMesh>([](PrismMesh &m) { m.set_left_to_right(0); }), 0.5f, { 1, 1, 1 } },
	};
	for (const auto &solid : solids) {
		expect_solid(solid.name, solid.mesh, solid.volume);
		expect_near(solid.mesh->get_aabb().size, solid.size, 0.01f, solid.name);
	}
	const Array box = make<BoxMesh>()->get_mesh_arrays();
	EXPECT_EQ(PackedVector3Array(box[Mesh::ARRAY_VERTEX]).size(), 24);
	EXPECT_EQ(PackedInt32Array(box[Mesh::ARRAY_INDEX]).size(), 36);
}

TEST_F(Meshes, FlatShapesFaceOneWay) {
	const struct {
		Ref<Mesh> mesh;
		Vector3 normal, size;
	} sheets[] = {
		{ make<PlaneMesh>(), { 0, 1, 0 }, { 2, 0, 2 } },
		{ make<PlaneMesh>([](PlaneMesh &m) { m.set_orientation(PlaneMesh::FACE_X); }), { 1, 0, 0 }, { 0, 2, 2 } },
		{ make<QuadMesh>(), { 0, 0, 1 }, { 1, 1, 0 } },
	};
	for (const auto &sheet : sheets) {
		const Array arrays = sheet.mesh->surface_get_arrays(0);
		const PackedVector3Array at = arrays[Mesh::ARRAY_VERTEX];
		const PackedInt32Array index = arrays[Mesh::ARRAY_INDEX];
		ASSERT_EQ(index.size(), 6);
		for (int i = 0; i < 6; i += 3)
			expect_near((at[index[i + 2]] - at[index[i]]).cross(at[index[i + 1]] - at[index[i]]).normalized(), sheet.normal, 1e-5f, "front");
		expect_near(sheet.mesh->get_aabb().size, sheet.size, 1e-5f, "size");
	}
	// a picture on a quad stands upright
	const Array quad = make<QuadMesh>()->get_mesh_arrays();
	const PackedVector3Array at = quad[Mesh::ARRAY_VERTEX];
	const PackedVector2Array uv = quad[Mesh::ARRAY_TEX_UV];
	for (int i = 0; i < 4; i++)
		EXPECT_EQ(uv[i], Vector2(at[i].x + 0.5f, 0.5f - at[i].y));
}

TEST_F(Meshes, RimsBeginAtPlusZ) {
	const Ref<Mesh> round[] = {
		make<SphereMesh>([](SphereMesh &m) { m.set_radial_segments(5), m.set_rings(1); }),
		make<CylinderMesh>([](CylinderMesh &m) { m.set_radial_segments(5); }),
		make<CapsuleMesh>([](CapsuleMesh &m) { m.set_radial_segments(5); }),
	};
	for (const Ref<Mesh> &mesh : round) {
		std::set<std::array<int, 3>> rim;
		for (const MeshVertex &vertex : mesh->_surfaces()[0]->vertices)
			if (std::hypot(vertex.position.x, vertex.position.z) > 0.499f)
				rim.insert(weld({ vertex.position.x, 0, vertex.position.z }));
		std::set<std::array<int, 3>> wanted;
		for (int i = 0; i < 5; i++)
			wanted.insert(weld({ 0.5f * std::sin(i * 1.2566371f), 0, 0.5f * std::cos(i * 1.2566371f) }));
		EXPECT_EQ(rim, wanted);
	}
	auto beam = make<CylinderMesh>([](CylinderMesh &m) { m.set_radial_segments(3); });
	EXPECT_EQ(beam->get_radial_segments(), 4);
}

TEST_F(Meshes, CapsuleKeepsItsHeightAboveItsWidth) {
	auto capsule = make<CapsuleMesh>();
	capsule->set_radius(0.255f);
	capsule->set_height(0.5f);
	EXPECT_FLOAT_EQ(capsule->get_radius(), 0.25f);
	capsule->set_radius(0.4f);
	EXPECT_FLOAT_EQ(capsule->get_height(), 0.8f);
	EXPECT_NEAR(capsule->get_aabb().size.y, 0.8f, 1e-5f);
}

// The stored values are the key by which equal shapes are shared.
TEST_F(Meshes, StoredPropertiesTellShapesApart) {
	auto key = [](const Ref<Mesh> &mesh) {
		String text;
		const TypedArray<Dictionary> list = mesh->get_property_list();
		for (int64_t i = 0; i < list.size(); i++) {
			const Dictionary property = list[i];
			if (int64_t(property["usage"]) & PROPERTY_USAGE_STORAGE)
				text += String(property["name"]) + "=" + mesh->get(StringName(property["name"])).stringify() + ";";
		}
		return text;
	};
	auto ring = [](float inner, int segments) {
		return Ref<Mesh>(make<TorusMesh>([=](TorusMesh &m) { m.set_inner_radius(inner), m.set_ring_segments(segments); }));
	};
	EXPECT_EQ(key(ring(0.3f, 8)), key(ring(0.3f, 8)));
	EXPECT_NE(key(ring(0.3f, 8)), key(ring(0.3f, 9)));
	EXPECT_NE(key(ring(0.3f, 8)), key(ring(0.2f, 8)));
	for (const char *name : { "inner_radius=", "outer_radius=", "rings=", "ring_segments=" })
		EXPECT_TRUE(key(ring(0.3f, 8)).contains(name)) << name;
}

TEST_F(Meshes, ReadsBackWhatWasGiven) {
	PackedVector3Array points, normals;
	PackedColorArray colors;
	PackedVector2Array uvs, limbs;
	PackedInt32Array indices;
	for (int i = 0; i < 4; i++) {
		points.push_back(Vector3(i, i * i, -i));
		normals.push_back(Vector3(i - 1.5f, 1, 0.3f).normalized());
		colors.push_back(Color(i * 0.33f, 1.05f, 0, 0.5f));
		uvs.push_back(Vector2(-1.25f * i, 7.5f));
		limbs.push_back(Vector2(i, 0));
	}
	for (int i : { 0, 1, 2, 2, 1, 3 })
		indices.push_back(i);
	Array arrays;
	arrays.resize(Mesh::ARRAY_MAX);
	arrays[Mesh::ARRAY_VERTEX] = points;
	arrays[Mesh::ARRAY_NORMAL] = normals;
	arrays[Mesh::ARRAY_COLOR] = colors;
	arrays[Mesh::ARRAY_TEX_UV] = uvs;
	arrays[Mesh::ARRAY_TEX_UV2] = limbs;
	arrays[Mesh::ARRAY_INDEX] = indices;
	auto mesh = make<ArrayMesh>();
	EXPECT_EQ(mesh->get_aabb(), AABB()); // nothing in it yet: legal
	mesh->add_surface_from_arrays(Mesh::PRIMITIVE_TRIANGLES, arrays);

	const Ref<ArrayMesh> meshes[] = { mesh, mesh->duplicate() };
	for (const Ref<ArrayMesh> &each : meshes) {
		ASSERT_EQ(each->get_surface_count(), 1);
		const Array back = each->surface_get_arrays(0);
		EXPECT_EQ(back[Mesh::ARRAY_VERTEX], arrays[Mesh::ARRAY_VERTEX]);
		EXPECT_EQ(back[Mesh::ARRAY_TEX_UV], arrays[Mesh::ARRAY_TEX_UV]);
		EXPECT_EQ(back[Mesh::ARRAY_TEX_UV2], arrays[Mesh::ARRAY_TEX_UV2]);
		EXPECT_EQ(back[Mesh::ARRAY_INDEX], arrays[Mesh::ARRAY_INDEX]);
		EXPECT_EQ(back[Mesh::ARRAY_TANGENT].get_type(), Variant::NIL);
		const PackedVector3Array normals_back = back[Mesh::ARRAY_NORMAL];
		const PackedColorArray colors_back = back[Mesh::ARRAY_COLOR];
		for (int i = 0; i < 4; i++) {
			expect_near(normals_back[i], normals[i], 0.004f, "normal");
			EXPECT_NEAR(colors_back[i].r, colors[i].r, 0.003f);
			EXPECT_EQ(colors_back[i].g, 1); // clamped
		}
	}
	EXPECT_EQ(mesh->get_aabb(), AABB(Vector3(0, 0, -3), Vector3(3, 9, 3)));
	EXPECT_EQ(mesh->surface_get_array_index_len(0), 6);
}

TEST_F(Meshes, RefusesBrokenSurfaces) {
	PackedVector3Array points, one_point;
	points.resize(3);
	one_point.resize(1);
	PackedInt32Array wild;
	for (int i : { 0, 1, 3 })
		wild.push_back(i);
	const struct {
		const char *reason;
		std::function<void(Array &)> spoil;
	} cases[] = {
		{ "13 arrays", [](Array &a) { a.resize(5); } },
		{ "needs vertices", [](Array &a) { a[Mesh::ARRAY_VERTEX] = Variant(); } },
		{ "needs vertices", [](Array &a) { a[Mesh::ARRAY_VERTEX] = PackedVector3Array(); } },
		{ "normals don't fit", [&](Array &a) { a[Mesh::ARRAY_NORMAL] = one_point; } },
		{ "colours don't fit", [&](Array &a) { a[Mesh::ARRAY_COLOR] = points; } },
		{ "nothing to draw", [](Array &a) { a[Mesh::ARRAY_INDEX] = PackedInt32Array(); } },
		{ "past the last vertex", [&](Array &a) { a[Mesh::ARRAY_INDEX] = wild; } },
		{ "isn't whole", [&](Array &a) { a[Mesh::ARRAY_VERTEX] = one_point; } },
	};
	for (const auto &each : cases) {
		Array arrays;
		arrays.resize(Mesh::ARRAY_MAX);
		arrays[Mesh::ARRAY_VERTEX] = points;
		each.spoil(arrays);
		expect_error(each.reason);
		auto mesh = make<ArrayMesh>();
		mesh->add_surface_from_arrays(Mesh::PRIMITIVE_TRIANGLES, arrays);
		EXPECT_EQ(mesh->get_surface_count(), 0) << each.reason;
	}
}

TEST_F(Meshes, SurfaceToolSmoothsAtSharedPlaces) {
	auto tool = make<SurfaceTool>();
	tool->begin(Mesh::PRIMITIVE_TRIANGLES);
	// a ridge along z: one side looks left and up, the other right and up
	const Vector3 top(0, 1, 0), back(0, 1, -1), left(-1, 0, 0), right(1, 0, 0);
	for (const Vector3 &corner : { top, left, back, top, back, right })
		tool->add_vertex(corner);
	tool->generate_normals();
	const Ref<ArrayMesh> roof = tool->commit();
	const Array arrays = roof->surface_get_arrays(0);
	EXPECT_EQ(arrays[Mesh::ARRAY_INDEX].get_type(), Variant::NIL);
	EXPECT_EQ(arrays[Mesh::ARRAY_TEX_UV].get_type(), Variant::NIL);
	const PackedVector3Array normals = arrays[Mesh::ARRAY_NORMAL];
	expect_near(normals[0], Vector3(0, 1, 0), 0.01f, "ridge");
	expect_near(normals[1], Vector3(-1, 1, 0).normalized(), 0.01f, "left foot");
	expect_near(normals[5], Vector3(1, 1, 0).normalized(), 0.01f, "right foot");

	// joined with an indexed mesh, the unindexed part gets indices too
	tool->begin(Mesh::PRIMITIVE_TRIANGLES);
	tool->append_from(roof, 0, Transform3D());
	tool->append_from(make<BoxMesh>(), 0, Transform3D(Basis::from_scale(Vector3(2, 1, 1)), Vector3(0, 5, 0)));
	expect_error("no mesh to append");
	tool->append_from(Ref<Mesh>(), 0, Transform3D());
	const Ref<ArrayMesh> both = tool->commit();
	EXPECT_EQ(both->surface_get_array_len(0), 6 + 24);
	EXPECT_EQ(both->surface_get_array_index_len(0), 6 + 36);
	EXPECT_EQ(both->get_aabb(), AABB(Vector3(-1, 0, -1), Vector3(2, 5.5f, 1.5f)));
}

TEST_F(Meshes, MultiMeshKeepsItsRules) {
	auto herd = make<MultiMesh>();
	herd->set_mesh(make<BoxMesh>());
	herd->set_instance_count(1);
	expect_error("2D transforms");
	herd->set_instance_transform(0, Transform3D());
	expect_error("format is fixed");
	herd->set_transform_format(MultiMesh::TRANSFORM_3D);

	herd->set_instance_count(0);
	herd->set_transform_format(MultiMesh::TRANSFORM_3D);
	herd->set_use_custom_data(true);
	herd->set_instance_count(3);
	EXPECT_EQ(herd->get_aabb(), AABB()); // none was written yet
	herd->set_instance_transform(0, Transform3D(Basis(), Vector3(10, 0, 0)));
	herd->set_instance_transform(2, Transform3D(Basis(), Vector3(20, 0, 0)));
	EXPECT_EQ(herd->get_aabb(), AABB(Vector3(9.5f, -0.5f, -0.5f), Vector3(11, 1, 1)));
	herd->set_visible_instance_count(1);
	EXPECT_EQ(herd->get_aabb(), AABB(Vector3(9.5f, -0.5f, -0.5f), Vector3(1, 1, 1)));
	Object::cast_to<BoxMesh>(herd->get_mesh().ptr())->set_size(Vector3(3, 1, 1));
	EXPECT_EQ(herd->get_aabb().size, Vector3(3, 1, 1));

	herd->set_instance_custom_data(1, Color(-2.5f, 7, 0, 1));
	EXPECT_EQ(herd->get_instance_custom_data(1), Color(-2.5f, 7, 0, 1));
	expect_error("no colours");
	herd->set_instance_color(1, Color());
	expect_error("aren't so many");
	herd->set_visible_instance_count(4);
	EXPECT_EQ(herd->get_visible_instance_count(), 1);

	herd->set_visible_instance_count(-1);
	herd->set_instance_count(4);
	EXPECT_EQ(herd->get_aabb(), AABB()) << "a new count clears the instances";
}

} // namespace godot
