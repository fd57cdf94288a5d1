#include "game/models/models.h"
#include "cores/quorvel.h"

#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

// People and animals who walk about are one mesh each. Its vertices know their limb, its shader turns the limbs, and
// the joints stay in the tree, so that the game moves them like those of a rig.

namespace {

struct LimbMesh {
	PackedVector3Array positions, normals;
	PackedColorArray colors;
	PackedVector2Array pivots, limbs;
	PackedInt32Array indices;

	// The part's own colours take precedence, if it has any.
	void add(const Ref<Mesh> &mesh, const Transform3D &place, const Color &color, int limb, const Vector2 &pivot) {
		if (mesh.is_null() || mesh->get_surface_count() == 0)
			return; // every part of it was too small to keep
		Models::reduce_segments(mesh);
		const Array part = Models::shared_mesh(mesh);
		const PackedVector3Array points = part[Mesh::ARRAY_VERTEX], directions = part[Mesh::ARRAY_NORMAL];
		const PackedColorArray own = part[Mesh::ARRAY_COLOR];
		const PackedInt32Array corners = part[Mesh::ARRAY_INDEX];
		const Basis turn = place.basis.inverse().transposed();
		const int64_t base = positions.size(), count = points.size(), first = indices.size();
		for (PackedVector3Array *list : { &positions, &normals })
			list->resize(base + count);
		for (PackedVector2Array *list : { &pivots, &limbs })
			list->resize(base + count);
		colors.resize(base + count);
		Vector3 *position = positions.ptrw() + base, *normal = normals.ptrw() + base;
		for (int64_t i = 0; i < count; i++) {
			position[i] = place.xform(points[i]);
			normal[i] = turn.xform(directions[i]).normalized();
		}
		std::fill_n(colors.ptrw() + base, count, color);
		std::copy_n(own.ptr(), MIN(own.size(), count), colors.ptrw() + base);
		std::fill_n(pivots.ptrw() + base, count, pivot);
		std::fill_n(limbs.ptrw() + base, count, Vector2(float(limb), 0));

		const int64_t drawn = corners.is_empty() ? count : corners.size();
		indices.resize(first + drawn);
		int32_t *index = indices.ptrw() + first;
		for (int64_t i = 0; i < drawn; i++)
			index[i] = int32_t(base + (corners.is_empty() ? i : corners[i]));
	}

	Ref<ArrayMesh> finish() const {
		Ref<ArrayMesh> mesh;
		mesh.instantiate();
		if (positions.is_empty()) {
			UtilityFunctions::print("KESTOVA empty mesh skipped");
			return mesh;
		}
		Array surface;
		surface.resize(Mesh::ARRAY_MAX);
		surface[Mesh::ARRAY_VERTEX] = positions;
		surface[Mesh::ARRAY_NORMAL] = normals;
		surface[Mesh::ARRAY_COLOR] = colors;
		surface[Mesh::ARRAY_TEX_UV] = pivots;
		surface[Mesh::ARRAY_TEX_UV2] = limbs;
		surface[Mesh::ARRAY_INDEX] = indices;
		mesh->add_surface_from_arrays(Mesh::PRIMITIVE_TRIANGLES, surface);
		return mesh;
	}
};

Vector2 pivot_of(const Node3D *limb) {
	return Vector2(limb->get_position().y, limb->get_position().z);
}

// Draws the mesh as the root's last child.
MultiMeshInstance3D *add_instance(Node3D *root, const Ref<Mesh> &mesh, const Ref<Material> &material, float reach) {
	Ref<MultiMesh> mm;
	mm.instantiate();
	mm->set_transform_format(MultiMesh::TRANSFORM_3D);
	mm->set_use_custom_data(true);
	mm->set_use_colors(true);
	mm->set_mesh(mesh);
	mm->set_instance_count(1);
	mm->set_instance_color(0, Color(1, 1, 1));
	mm->set_instance_transform(0, Transform3D());
	mm->set_instance_custom_data(0, Color(0, 0, 0, 0)); // all limbs hang down
	MultiMeshInstance3D *shown = memnew(MultiMeshInstance3D);
	shown->set_name("Mesh");
	shown->set_multimesh(mm);
	shown->set_material_override(material);
	shown->set_extra_cull_margin(reach); // the mesh's bounds don't include swinging limbs
	root->add_child(shown);
	return shown;
}

} // namespace

static Array limbs_of(const Node3D *body) {
	Array limbs;
	for (const char *name : { "LegL", "LegR", "ArmL", "ArmR" })
		limbs.append(body->get_node<Node3D>(name));
	return limbs;
}

// Leaves out the parts that are smaller than `smallest`.
static Ref<Mesh> person_single(const Dictionary &look, float smallest) {
	const String key = vformat("rig_%s_%f", Variant(look).stringify(), smallest);
	Dictionary &baked = Models::baked_cache();
	if (!baked.has(key)) {
		Node3D *model = Models::person(look);
		Node3D *body = model->get_node<Node3D>("Body");
		Models::thin_out(body, smallest);
		baked[key] = Models::merge_limbs(body, Models::mesh_parts(body), limbs_of(body));
		memdelete(model);
	}
	return baked[key];
}

Node3D *Models::person_crowd(const Dictionary &look) {
	if (look.get("hd", false))
		return person_rig(look); // knees and elbows are beyond the shader
	Node3D *root = person_joints();
	Node3D *body = root->get_node<Node3D>("Body");
	Ref<ShaderMaterial> &skin = caches().person_crowd;
	if (skin.is_null())
		skin = shader_material("res://shaders/person.gdshader");
	Dictionary outline; // what a shadow shows of a look; it must nowhere stick out of the body, which would be shaded there
	outline["style"] = "bald";
	if (look.has("hat"))
		outline["hat"] = Color();
	if (look.has("acc"))
		outline["acc"] = look["acc"];
	Quorvel::pose_add(add_instance(root, person_single(look, 0), skin, 0.8f), body, limbs_of(body), person_single(outline, 0.25f));
	return root;
}

Ref<ArrayMesh> Models::merge_limbs(Node3D *body, const Array &parts, const Array &limbs) {
	LimbMesh merged;
	for (int i = 0; i < parts.size(); i++) {
		MeshInstance3D *part = Object::cast_to<MeshInstance3D>(parts[i]);
		int64_t limb = -1;
		for (Node *above = part->get_parent(); above && above != body && limb < 0; above = above->get_parent())
			limb = limbs.find(above);
		const Ref<StandardMaterial3D> paint = part->get_material_override();
		merged.add(part->get_mesh(), place_in(body, part), paint.is_valid() ? paint->get_albedo() : Color(1, 1, 1), int(limb + 1),
				limb < 0 ? Vector2() : pivot_of(Object::cast_to<Node3D>(limbs[limb])));
	}
	return merged.finish();
}

// The joints that an animal's shader moves: [node, number, pivot]. Legs count from 1, the tail is 5, the head 6.
static Array moving_limbs(const Node3D *rig) {
	Array limbs;
	int legs = 0;
	for (int i = 0; i < rig->get_child_count(); i++) {
		Node3D *limb = Object::cast_to<Node3D>(rig->get_child(i));
		const String name = limb->get_name();
		if (name.begins_with("Leg") && legs < 4)
			limbs.append(Array::make(limb, ++legs, pivot_of(limb)));
		else if (name == "Tail")
			limbs.append(Array::make(limb, 5, pivot_of(limb)));
		else if (name == "Head")
			limbs.append(Array::make(limb, 6, pivot_of(limb)));
	}
	return limbs;
}

Node3D *Models::animal_crowd(const String &kind, const Callable &build) {
	const Ref<Mesh> mesh = animal_single(kind, build);
	Node3D *root = animal_rig(kind, build);
	Array legs; // two: the others mirror them
	Node3D *head = nullptr;
	const Array limbs = moving_limbs(root);
	for (int i = 0; i < limbs.size(); i++) {
		const Array limb = limbs[i];
		const int number = limb[1];
		Node3D *joint = Object::cast_to<Node3D>(limb[0]);
		while (joint->get_child_count() > 0)
			memdelete(joint->get_child(0));
		if (number <= 2)
			legs.append(joint);
		else if (number == 6)
			head = joint;
	}
	legs.append(head);
	memdelete(root->get_node<Node3D>("Body"));

	Ref<ShaderMaterial> &skin = caches().animal_crowd;
	if (skin.is_null())
		skin = shader_material("res://shaders/animal.gdshader");
	Quorvel::pose_add(add_instance(root, mesh, skin, 0.5f), root, legs, Ref<Mesh>());
	return root;
}

Ref<Mesh> Models::animal_single(const String &kind, const Callable &build) {
	const String key = kind + String("/single");
	Dictionary &baked = baked_cache();
	if (!baked.has(key)) {
		Node3D *rig = animal_rig(kind, build);
		baked[key] = merge_animal_limbs(rig->get_node<MeshInstance3D>("Body"), moving_limbs(rig));
		memdelete(rig);
	}
	return baked[key];
}

Ref<ArrayMesh> Models::merge_animal_limbs(MeshInstance3D *body, const Array &parts) {
	LimbMesh merged;
	merged.add(body->get_mesh(), Transform3D(), Color(1, 1, 1), 0, Vector2());
	for (int i = 0; i < parts.size(); i++) {
		const Array limb = parts[i];
		const Node3D *joint = Object::cast_to<Node3D>(limb[0]);
		for (int j = 0; j < joint->get_child_count(); j++)
			if (MeshInstance3D *part = Object::cast_to<MeshInstance3D>(joint->get_child(j)))
				merged.add(part->get_mesh(), joint->get_transform() * part->get_transform(), Color(1, 1, 1), limb[1], limb[2]);
	}
	return merged.finish();
}

} // namespace godot
