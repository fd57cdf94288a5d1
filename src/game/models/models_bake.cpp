// From a tree of parts to one mesh: thinned out, merged, kept under a key.

#include "game/models/models.h"

#include "game/models/prim_store.h"
#include "support/lasting.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/capsule_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

constexpr float kTiniest = 0.021f; // metres; smaller parts of a baked model are left out, but not the eyes of a hen on a pile
constexpr float kWide = 2; // a wider round shape keeps its segments: one would see the ten corners of a pond
constexpr float kShadeHeight = 1.4f; // up to here a house grows brighter from its foot

// How many segments a shape may keep; one that has fewer keeps them all.
struct Limit {
	int radial, rings;
};

template <class T>
void limit_round(T *mesh, const Limit &limit) {
	mesh->set_radial_segments(MIN(mesh->get_radial_segments(), limit.radial));
	mesh->set_rings(MIN(mesh->get_rings(), limit.rings));
}

void limit_segments(Mesh *mesh, bool big) {
	if (SphereMesh *sphere = Object::cast_to<SphereMesh>(mesh)) {
		limit_round(sphere, big ? Limit{ 10, 5 } : Limit{ 6, 3 });
	} else if (CylinderMesh *cylinder = Object::cast_to<CylinderMesh>(mesh)) {
		limit_round(cylinder, big ? Limit{ 10, 1 } : Limit{ 6, 1 });
	} else if (CapsuleMesh *capsule = Object::cast_to<CapsuleMesh>(mesh)) {
		limit_round(capsule, { 8, 2 });
	} else if (TorusMesh *torus = Object::cast_to<TorusMesh>(mesh)) {
		torus->set_rings(MIN(torus->get_rings(), 10));
		torus->set_ring_segments(MIN(torus->get_ring_segments(), 5));
	}
}

// Edges of the mesh's box as they are in the root's space
Vector3 edges(const Node *root, const MeshInstance3D *part) {
	const Basis basis = Models::place_in(root, part).basis;
	const Vector3 size = part->get_mesh()->get_aabb().size;
	return Vector3(basis.get_column(0).length() * size.x, basis.get_column(1).length() * size.y, basis.get_column(2).length() * size.z);
}

void thin(Node *root, Node *node, float min_size) {
	for (int i = node->get_child_count() - 1; i >= 0; i--) { // backwards: children are removed on the way
		Node *child = node->get_child(i);
		const MeshInstance3D *part = Object::cast_to<MeshInstance3D>(child);
		if (part && part->get_mesh().is_valid()) {
			const Vector3 edge = edges(root, part);
			const float size = MAX(edge.x, MAX(edge.y, edge.z));
			if (size < min_size) {
				node->remove_child(child);
				memdelete(child);
				continue;
			}
			if (MIN(edge.x, edge.z) <= kWide)
				limit_segments(part->get_mesh().ptr(), size > 0.6f);
		}
		thin(root, child, min_size);
	}
}

// Darker towards the ground, and a little brighter on faces that look up.
Color shaded(const Color &color, float height, float up, float shade_height) {
	const double t = double(height) / shade_height;
	const double k = (t < 0 ? 0.74 : 0.74 + 0.26 * MIN(t, 1.0)) * (1 + 0.05 * MAX(0.0f, up));
	return Color(float(color.r * k), float(color.g * k), float(color.b * k), color.a);
}

} // namespace

// --- Places and sizes ---

Array Models::mesh_parts(const Node *root) {
	return root->find_children("*", "MeshInstance3D", true, false); // built nodes have no owner
}

Transform3D Models::place_in(const Node *root, const Node *node) {
	Transform3D place;
	for (; node && node != root; node = node->get_parent())
		if (const Node3D *spatial = Object::cast_to<Node3D>(node))
			place = spatial->get_transform() * place;
	return place;
}

float Models::scaled_size(const Node *root, const MeshInstance3D *part) {
	const Vector3 edge = edges(root, part);
	return edge.x + edge.y + edge.z;
}

// --- Fewer parts, fewer segments ---

void Models::thin_out(Node *root, float min_size) {
	thin(root, root, min_size);
}

void Models::trim_segments(Node3D *root) {
	const Array parts = mesh_parts(root);
	for (int i = 0; i < int(parts.size()); i++) {
		const MeshInstance3D *part = Object::cast_to<MeshInstance3D>(parts[i]);
		Mesh *mesh = part->get_mesh().ptr();
		SphereMesh *sphere = Object::cast_to<SphereMesh>(mesh);
		CylinderMesh *cylinder = Object::cast_to<CylinderMesh>(mesh);
		if (!sphere && !cylinder)
			continue;
		const float size = scaled_size(root, part);
		if (size > 1.2f)
			continue;
		const bool large = size >= 0.3f;
		if (sphere)
			limit_round(sphere, large ? Limit{ 8, 4 } : Limit{ 5, 2 });
		else
			limit_round(cylinder, large ? Limit{ 7, 1 } : Limit{ 4, 1 });
	}
}

// Only for shapes with the engine's default counts: those that a builder chose stay.
void Models::reduce_segments(const Ref<Mesh> &mesh) {
	const auto round = [](float radius) { return radius < 0.6f ? 12 : 20; };
	if (SphereMesh *sphere = Object::cast_to<SphereMesh>(mesh.ptr())) {
		if (sphere->get_radial_segments() != 64 || sphere->get_rings() != 32)
			return;
		sphere->set_radial_segments(round(sphere->get_radius()));
		sphere->set_rings(sphere->get_radial_segments() / 2);
	} else if (CylinderMesh *cylinder = Object::cast_to<CylinderMesh>(mesh.ptr())) {
		if (cylinder->get_radial_segments() != 64 || cylinder->get_rings() != 4)
			return;
		cylinder->set_radial_segments(round(MAX(cylinder->get_top_radius(), cylinder->get_bottom_radius())));
		cylinder->set_rings(1);
	} else if (CapsuleMesh *capsule = Object::cast_to<CapsuleMesh>(mesh.ptr())) {
		if (capsule->get_radial_segments() != 64 || capsule->get_rings() != 8)
			return;
		capsule->set_radial_segments(12);
		capsule->set_rings(4);
	} else if (TorusMesh *torus = Object::cast_to<TorusMesh>(mesh.ptr())) {
		if (torus->get_rings() != 64 || torus->get_ring_segments() != 32)
			return;
		torus->set_rings(24);
		torus->set_ring_segments(8);
	}
}

// --- Stored shapes ---

const String &Models::prims_path() {
	static const String &path = lasting<String>("res://assets/prims.bin");
	return path;
}

String Models::shape_key(const Ref<Mesh> &mesh) {
	if (const BoxMesh *m = Object::cast_to<BoxMesh>(mesh.ptr()))
		return vformat("b%v/%d/%d/%d", m->get_size(), m->get_subdivide_width(), m->get_subdivide_height(), m->get_subdivide_depth());
	if (const CylinderMesh *m = Object::cast_to<CylinderMesh>(mesh.ptr()))
		return vformat("c%f/%f/%f/%d/%d/%s/%s", m->get_top_radius(), m->get_bottom_radius(), m->get_height(), m->get_radial_segments(), m->get_rings(), m->is_cap_top(), m->is_cap_bottom());
	if (const SphereMesh *m = Object::cast_to<SphereMesh>(mesh.ptr()))
		return vformat("s%f/%f/%d/%d/%s", m->get_radius(), m->get_height(), m->get_radial_segments(), m->get_rings(), m->get_is_hemisphere());
	const PlaneMesh *m = Object::cast_to<PlaneMesh>(mesh.ptr());
	if (m && !Object::cast_to<QuadMesh>(mesh.ptr()))
		return vformat("p%v/%d/%d/%d/%v", m->get_size(), m->get_subdivide_width(), m->get_subdivide_depth(), int(m->get_orientation()), m->get_center_offset());
	Array values;
	const TypedArray<Dictionary> properties = mesh->get_property_list();
	for (int i = 0; i < int(properties.size()); i++) {
		const Dictionary property = properties[i];
		if (int(property["usage"]) & PROPERTY_USAGE_STORAGE)
			values.push_back(mesh->get(property["name"]));
	}
	return mesh->get_class() + UtilityFunctions::str(values);
}

Array Models::shared_mesh(const Ref<Mesh> &mesh) {
	const PrimitiveMesh *shape = Object::cast_to<PrimitiveMesh>(mesh.ptr());
	if (!shape)
		return mesh->surface_get_arrays(0);
	Dictionary &prims = caches().prims;
	static bool is_read = false; // once a run, also after reset_statics
	if (!is_read) {
		is_read = true;
		if (PrimStore::is_there(prims_path()))
			prims = PrimStore::read(prims_path());
	}
	const String key = shape_key(mesh);
	const Variant kept = prims.get(key, Variant());
	if (kept.get_type() == Variant::ARRAY && !Array(kept).is_empty())
		return kept;
	const Array made = shape->get_mesh_arrays();
	prims[key] = made;
	return made;
}

void Models::dump_prims() {
	Ref<PrimStore> store;
	store.instantiate();
	store->set_shapes(caches().prims);
	const Error error = store->write(prims_path());
	UtilityFunctions::print("PRIMS ", store->get_shapes().size(), " shapes: ", int(error));
}

// --- Merging ---

Ref<ArrayMesh> Models::merge_meshes(Node3D *root, const Array &parts, float shade_height) {
	struct Piece {
		Transform3D place;
		Color color = Color(1, 1, 1);
		PackedVector3Array points, normals;
		PackedInt32Array indices;
	};
	std::vector<Piece> pieces(size_t(parts.size()));
	int64_t point_count = 0, index_count = 0;
	for (int i = 0; i < int(parts.size()); i++) {
		const MeshInstance3D *part = Object::cast_to<MeshInstance3D>(parts[i]);
		ERR_CONTINUE_MSG(!part || part->get_mesh().is_null(), "A model to merge has a part without a mesh.");
		const Ref<StandardMaterial3D> material = part->get_material_override();
		Piece &piece = pieces[i];
		piece.place = place_in(root, part);
		if (material.is_valid())
			piece.color = material->get_albedo();
		reduce_segments(part->get_mesh());
		const Array arrays = shared_mesh(part->get_mesh());
		ERR_CONTINUE(arrays.size() != Mesh::ARRAY_MAX);
		piece.points = arrays[Mesh::ARRAY_VERTEX];
		piece.normals = arrays[Mesh::ARRAY_NORMAL];
		piece.indices = arrays[Mesh::ARRAY_INDEX];
		point_count += piece.points.size();
		index_count += piece.indices.is_empty() ? piece.points.size() : piece.indices.size();
	}

	PackedVector3Array points, normals;
	PackedColorArray colors;
	PackedInt32Array indices;
	points.resize(point_count);
	normals.resize(point_count);
	colors.resize(point_count);
	indices.resize(index_count);
	Vector3 *to_point = points.ptrw(), *to_normal = normals.ptrw();
	Color *to_color = colors.ptrw();
	int32_t *to_index = indices.ptrw();
	int32_t base = 0;
	for (const Piece &piece : pieces) {
		const int32_t count = int32_t(piece.points.size());
		const Basis turn = piece.place.basis.inverse().transposed();
		const Vector3 *from_point = piece.points.ptr(), *from_normal = piece.normals.ptr();
		const bool has_normals = piece.normals.size() == count;
		for (int32_t k = 0; k < count; k++) {
			const Vector3 point = piece.place.xform(from_point[k]);
			const Vector3 normal = has_normals ? turn.xform(from_normal[k]).normalized() : Vector3();
			*to_point++ = point;
			*to_normal++ = normal;
			*to_color++ = shade_height > 0 ? shaded(piece.color, point.y, normal.y, shade_height) : piece.color;
		}
		if (piece.indices.is_empty()) {
			for (int32_t k = 0; k < count; k++)
				*to_index++ = base + k;
		} else {
			const int32_t *from_index = piece.indices.ptr();
			for (int64_t k = 0; k < piece.indices.size(); k++)
				*to_index++ = base + from_index[k];
		}
		base += count;
	}

	Array arrays;
	arrays.resize(Mesh::ARRAY_MAX);
	arrays[Mesh::ARRAY_VERTEX] = points;
	arrays[Mesh::ARRAY_NORMAL] = normals;
	arrays[Mesh::ARRAY_COLOR] = colors;
	arrays[Mesh::ARRAY_INDEX] = indices;

	Ref<ArrayMesh> merged;
	merged.instantiate();
	if (indices.is_empty())
		UtilityFunctions::print("KESTOVA empty mesh skipped");
	else
		merged->add_surface_from_arrays(Mesh::PRIMITIVE_TRIANGLES, arrays);
	return merged;
}

Ref<ArrayMesh> Models::merge_all(Node3D *root) {
	return merge_meshes(root, mesh_parts(root), 0);
}

MeshInstance3D *Models::merge_node(Node3D *node) {
	MeshInstance3D *merged = memnew(MeshInstance3D);
	merged->set_mesh(merge_all(node));
	merged->set_material_override(farm_material(true));
	memdelete(node);
	return merged;
}

// --- The cache ---

float Models::shade_height(const String &key) {
	const Array &prefixes = snowy_prefixes();
	for (int i = 0; i < int(prefixes.size()); i++)
		if (key.begins_with(prefixes[i]))
			return kShadeHeight;
	return 0;
}

Dictionary &Models::baked_cache() {
	return caches().baked;
}

// The player looks into these from above.
static bool is_roofless(const String &key) {
	return key.begins_with("worker_homes_") || key.begins_with("canteen_") || key == "ahwa_floor" || key == "ahwa_kiosk";
}

static MeshInstance3D *show_baked(const Ref<Mesh> &mesh, const String &key, bool cast_shadows, bool plain) {
	MeshInstance3D *shown = memnew(MeshInstance3D);
	shown->set_mesh(mesh);
	if (plain)
		shown->set_material_override(Models::plain_material());
	else
		shown->set_material_override(is_roofless(key) ? Models::roofless_material() : Models::farm_material(Models::shade_height(key) > 0));
	if (!cast_shadows)
		shown->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	return shown;
}

MeshInstance3D *Models::baked_mesh(const String &key, const Callable &build, bool cast_shadows, bool plain) {
	Ref<Mesh> mesh = caches().baked.get(key, Variant());
	if (mesh.is_null()) {
		Node3D *root = Object::cast_to<Node3D>(build.call());
		ERR_FAIL_NULL_V_MSG(root, memnew(MeshInstance3D), "The builder of \"" + key + "\" gave no model.");
		thin_out(root, kTiniest);
		if (key.begins_with("item_") || key.begins_with("house_"))
			trim_segments(root);
		mesh = merge_meshes(root, mesh_parts(root), shade_height(key));
		mesh->set_name(key);
		caches().baked[key] = mesh;
		memdelete(root);
	}
	return show_baked(mesh, key, cast_shadows, plain);
}

Node3D *Models::bake_children(Node3D *node, const String &key, bool cast_shadows, bool plain) {
	const Array parts = mesh_parts(node);
	if (parts.is_empty())
		return node;
	Ref<Mesh> mesh = caches().baked.get(key, Variant());
	if (mesh.is_null()) {
		mesh = merge_meshes(node, parts, shade_height(key));
		mesh->set_name(key);
		caches().baked[key] = mesh;
	}
	for (int i = 0; i < int(parts.size()); i++) {
		MeshInstance3D *part = Object::cast_to<MeshInstance3D>(parts[i]);
		while (part->get_child_count() > 0) {
			Node *child = part->get_child(0);
			const Transform3D place = place_in(node, child); // before it loses its parent
			part->remove_child(child);
			node->add_child(child);
			if (Node3D *spatial = Object::cast_to<Node3D>(child))
				spatial->set_transform(place);
		}
		part->get_parent()->remove_child(part);
		memdelete(part);
	}
	node->add_child(show_baked(mesh, key, cast_shadows, plain));
	return node;
}

// --- What baked meshes are drawn with ---

Ref<ShaderMaterial> Models::farm_material(bool snowy) {
	Caches &kit = caches();
	if (kit.farm.is_null()) {
		kit.farm = shader_material("res://shaders/farm.gdshader");
		kit.snowy_farm.instantiate();
		kit.snowy_farm->set_shader(kit.farm->get_shader());
		kit.snowy_farm->set_shader_parameter("snowy", 1.0f);
	}
	return snowy ? kit.snowy_farm : kit.farm;
}

Ref<ShaderMaterial> Models::roofless_material() {
	Ref<ShaderMaterial> &kept = caches().roofless_farm;
	if (kept.is_null()) {
		kept.instantiate();
		kept->set_shader(farm_material(true)->get_shader());
		kept->set_shader_parameter("snowy", 1.0f);
		kept->set_shader_parameter("sheltered_below", 2.2f);
	}
	return kept;
}

Ref<StandardMaterial3D> Models::plain_material() {
	Ref<StandardMaterial3D> &kept = caches().plain;
	if (kept.is_null()) {
		kept.instantiate();
		kept->set_flag(BaseMaterial3D::FLAG_ALBEDO_FROM_VERTEX_COLOR, true);
		kept->set_flag(BaseMaterial3D::FLAG_SRGB_VERTEX_COLOR, true);
		kept->set_roughness(0.85f);
	}
	return kept;
}

} // namespace godot
