#pragma once

#include "support/color.h"

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/font_file.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/random_number_generator.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/callable.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <functional>
#include <unordered_map>
#include <vector>

namespace godot {

// Every 3D model of the game. A builder puts a new model together from primitive parts, one line per part; it stands on
// the ground at its origin, in metres, and looks along -z. The caller owns the node.
//
//   box({ 0.5f, 0.4f, 0.5f }, "c9a063"_c, { 0, 0.2f, 0 }, crate, true);
//
// What appears often is baked once and shown as one mesh: see baked_mesh.
class Models : public RefCounted {
	GDCLASS(Models, RefCounted)

public:
	// --- Parts (models.cpp) ---
	// Each adds a new part to `parent`, or only returns it when that is null.
	static MeshInstance3D *part(const Ref<Mesh> &mesh, const Color &color, const Vector3 &position, Node *parent, bool cast_shadows);
	static MeshInstance3D *box(const Vector3 &size, const Color &color, const Vector3 &position, Node *parent, bool cast_shadows);
	static MeshInstance3D *sphere(float radius, const Color &color, const Vector3 &position, Node *parent, const Vector3 &scale, int segments);
	static MeshInstance3D *cylinder(float top_radius, float bottom_radius, float height, const Color &color, const Vector3 &position, Node *parent, int segments);
	static MeshInstance3D *capsule(float radius, float height, const Color &color, const Vector3 &position, Node *parent);
	// A joint, or a group of parts that turn together. Only those that are looked up have a name.
	static Node3D *pivot(const String &name, const Vector3 &position, Node3D *parent);
	static Node3D *pivot(Node3D *parent, const Vector3 &position, const Vector3 &rotation);
	// Lies flat unless it is a billboard, which turns to the camera and shows through everything.
	static Label3D *label(const String &text, int font_size, const Color &color, const Vector3 &position, Node *parent, bool billboard, int outline_size);
	static constexpr int kFlatLayer = -2; // of a flat label's letters, under every billboard; their outline lies one lower

	// Turn a node about one axis and leave the other two
	static void set_yaw(Node3D *node, float radians);
	static void set_pitch(Node3D *node, float radians);
	static void set_roll(Node3D *node, float radians);
	static void set_yaw_deg(Node3D *node, double degrees);
	static void set_pitch_deg(Node3D *node, double degrees);
	static void set_roll_deg(Node3D *node, double degrees);

	static Color hex_color(const String &text);
	static Ref<StandardMaterial3D> material(const Color &color, float roughness, bool unshaded); // one for each combination
	static Ref<Font> font(); // null when the project has none
	static Ref<RandomNumberGenerator> seeded_rng(uint64_t seed);

	// While this is set, round parts get about half their segments: goods lie about by the hundred.
	inline static bool low_detail = false;
	struct LowDetail { // sets it for a scope
		LowDetail() { low_detail = true; }
		~LowDetail() { low_detail = before; }
		const bool before = low_detail;
	};

	// A builder as a Callable, for baked_mesh, animal_rig and Icons::get. It lives for the whole run.
	static Callable fn_node(Node3D *(*build)());
	static Callable builder(std::function<Node3D *()> build);

	// --- Tables ---
	static const Dictionary &item_heights(); // good: metres in a stack; 0.3 for an unknown one
	static const Dictionary &money_heights();
	static const Array &fish_colors();
	static Vector3 pond_center(); // in the fish pond's house
	static const Array &snowy_prefixes();

	// --- Baking (models_bake.cpp) ---
	// Shows the mesh kept under `key`; `build` makes it when there is none yet. The start of the key decides how:
	// "item_" and "house_" are made coarser, and what stands in the open gets snow and a darker foot.
	static MeshInstance3D *baked_mesh(const String &key, const Callable &build, bool cast_shadows, bool plain);
	// The same for the parts below a node that is already built; its other children stay. Returns the node.
	static Node3D *bake_children(Node3D *node, const String &key, bool cast_shadows, bool plain);
	static Dictionary &baked_cache(); // key: Mesh

	static Ref<ArrayMesh> merge_meshes(Node3D *root, const Array &parts, float shade_height);
	static Ref<ArrayMesh> merge_all(Node3D *root);
	static MeshInstance3D *merge_node(Node3D *node); // frees the node; for what stands in the open

	static Array mesh_parts(const Node *root); // every MeshInstance3D below it, in tree order
	static Transform3D place_in(const Node *root, const Node *node); // works outside the tree too
	static float scaled_size(const Node *root, const MeshInstance3D *part); // sum of the three edges of its box

	static void thin_out(Node *root, float min_size);
	static void trim_segments(Node3D *root);
	static void reduce_segments(const Ref<Mesh> &mesh);
	static float shade_height(const String &key);

	static Ref<ShaderMaterial> farm_material(bool snowy);
	static Ref<ShaderMaterial> roofless_material(); // snow lies on the beams, not in the rooms below them
	static Ref<StandardMaterial3D> plain_material();
	static Ref<ShaderMaterial> shader_material(const String &path); // a new one
	static Array shared_materials(); // those that the lamps shine on, as far as they were made

	// Surface arrays of a mesh. Read only: those of a primitive shape are cached and shared.
	static Array shared_mesh(const Ref<Mesh> &mesh);
	static String shape_key(const Ref<Mesh> &mesh);
	static const String &prims_path();
	static void dump_prims();

	// --- People (models_people.cpp) ---
	// The look: skin, shirt, pants, hair, shoes, style, hd, overalls, apron, blood, cap, hat, beard, acc; all optional.
	static Node3D *person(const Dictionary &look);
	static void hat(const String &kind, Node3D *head);
	static Node3D *person_rig(const Dictionary &look); // one mesh per limb
	static Node3D *person_crowd(const Dictionary &look); // one mesh in all, bent by its shader
	static void animate_rig(const Array &parts, const Array &knees, const Array &elbows, float phase, float move, bool carrying, float dt);
	static void animate_parts(const Array &parts, float phase, float amount, bool carrying);
	static Ref<ArrayMesh> merge_limbs(Node3D *body, const Array &parts, const Array &limbs);

	// --- Animals (models_animals.cpp) ---
	static Node3D *hen(bool brown);
	static Node3D *cow(const Color &main, const Color &patch);
	static Node3D *calf();
	static Node3D *fox(); // with a "Head"
	static Node3D *animal_rig(const String &kind, const Callable &build);
	static Node3D *animal_crowd(const String &kind, const Callable &build);
	static Ref<Mesh> animal_single(const String &kind, const Callable &build);
	static Ref<ArrayMesh> merge_animal_limbs(MeshInstance3D *body, const Array &parts);

	// --- Trees (models_trees.cpp) ---
	static Node3D *tree(float scale);
	static Node3D *pine_tree();
	static Node3D *birch_tree();
	static MeshInstance3D *any_tree(float value); // 0 to 1 chooses the kind, 0 is the broad one
	static Ref<ShaderMaterial> tree_material();

	// --- Ground (models_ground.cpp) ---
	static Color dirt_color();
	static Ref<ShaderMaterial> ground_material(const Color &color, bool dirt);
	static const Dictionary &ground_materials(); // all that were made: the sky and the lamps change them
	static Ref<ImageTexture> ground_noise();
	static Ref<Mesh> tuft_mesh(const Color &color);
	static GeometryInstance3D *meadow(const std::vector<Transform3D> &places, const Color &color); // of such tufts

	// --- Goods (models_goods.cpp) ---
	static Node3D *item(const String &name);
	static Node3D *item_model(const String &name); // without low detail: for item() alone
	static void crate(Node3D *parent, const Color &color, float height);
	static void post_crate(Node3D *parent, const Color &color, float height);
	static void plate(Node3D *parent);
	static void fish(Node3D *parent, const Vector3 &position, const Color &color, float size);
	static Node3D *fish_figure(const Color &color);
	static void tomato(Node3D *parent, const Vector3 &position, float radius, const Color &color, bool shine, int segments);
	static void lettuce(Node3D *parent, float size, int detail);
	static void potato(Node3D *parent, const Vector3 &position, float radius, const Color &color, float yaw, int segments);
	static void fries(Node3D *parent, const Vector3 &base, float size);

	// --- Money and rewards (models_money.cpp) ---
	static Node3D *bill();
	static Node3D *money(const String &kind);
	static Node3D *golden_egg();
	static Node3D *crown();

	// --- Crops (models_crops.cpp) ---
	static Array crop_look(const String &kind); // mesh, colour, height; a fourth when the mesh has colours of its own
	static Ref<Mesh> crop_mesh(const String &kind);
	static void tomato_plant(Node3D *parent);
	static void potato_plant(Node3D *parent);
	static void leaf(Node3D *parent, const Vector3 &pivot, float yaw, float tilt, float length, float width, const Color &color);
	static void trim_crop_parts(Node3D *root);

	// --- Props (models_props.cpp) ---
	static Node3D *fence(float length, bool along_x);
	static Node3D *land_fence(); // between open and closed land, from the back of the farm to the front
	static void hedge_border(Node3D *parent, const Vector2 &size, const Vector3 &centre, const Color &color);
	static Node3D *hay_bale();
	static Node3D *barrel();
	static Node3D *flower(const Color &color);
	static Node3D *scarecrow();
	static Node3D *pallet();
	static Node3D *gate_arch(const Color &color);
	static Node3D *counter(const Color &color);
	static Node3D *depot();
	static Rect2 under_depots_awning() { return { -0.9f, -1.1f, 1.8f, 0.5f }; } // where nobody would be seen
	static MeshInstance3D *star(const Color &color);
	static Ref<ArrayMesh> star_mesh();
	static Node3D *patio_table(const Color &color);

	// --- Where the animals live (models_houses.cpp, models_pond.cpp) ---
	// Each is a whole yard, open to the front (+z), with its house at the back.
	static Node3D *barn(const Color &wall, const Color &ground, const Color &roof);
	static Node3D *calf_pen();
	static Node3D *hay_feeder();
	static Node3D *coop(const Color &roof);
	static Node3D *pond_house();
	static Node3D *building(const Color &trim, const String &text, const String &product); // a workshop

	// --- Vehicles (models_vehicles.cpp) ---
	static Node3D *tractor(const Color &color); // its reel is the child "Rollers", which turns about x
	static Node3D *truck(const Color &color);

	// --- Butchery (models_meat.cpp) ---
	static Node3D *carcass(); // four children, in the order of the cuts: "Shoulder", "Ribs", "Loin", "Rump"
	static Node3D *meat_cut();

	// --- On screen ---
	// Hides a label that is to fade in and out: `show_nearest` is then called for its group.
	static void show_when_near(Label3D *label, const StringName &group);
	// Shows the nodes nearest to `point`, at most `max_count` within `radius`, and hides the others.
	static void show_nearest(const Array &nodes, const Vector3 &point, float radius, int max_count, bool use_parent);

	static void reset_statics();

protected:
	static void _bind_methods() {}

private:
	// Everything that the model kit keeps. Made on first use and never destroyed, as the engine's values require.
	struct Caches {
		std::unordered_map<uint64_t, Ref<StandardMaterial3D>> materials[2]; // shaded, unshaded
		Ref<FontFile> font;
		bool font_tried = false; // reports a missing file only once
		Dictionary prims; // shape key: surface arrays
		Dictionary baked; // key: Mesh
		Dictionary animal_rigs; // kind: [body mesh, limbs]
		Dictionary crop_meshes; // kind: Mesh
		Ref<ShaderMaterial> farm, snowy_farm, roofless_farm, person_crowd, animal_crowd, tree;
		Ref<StandardMaterial3D> plain;
		Ref<ArrayMesh> star;
		Dictionary ground_materials; // by colour and "true" for dirt
	};
	static Caches &caches();

	// A person, piece by piece
	struct PersonLook;
	static void add_leg(const PersonLook &look, Node3D *leg);
	static void add_torso(const PersonLook &look, Node3D *body);
	static void add_arm(const PersonLook &look, Node3D *arm);
	static void add_apron(const PersonLook &look, Node3D *body);
	static void add_face(const PersonLook &look, Node3D *head);
	static void add_hair(const PersonLook &look, Node3D *head);
	static Node3D *person_joints(); // a plain person without any part
	static void merge_joint(Node3D *joint, const String &key);
};

} // namespace godot
