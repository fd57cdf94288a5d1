// All goods, alone and in piles; money, crops and props.

#include "game/data/goods.h"
#include "game/models/models.h"
#include "support/gallery.h"
#include "support/person_look.h"

#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>

namespace godot {

// What a farm shows of a good: its baked mesh.
static Node3D *baked(const String &kind) {
	return Models::baked_mesh("item_" + kind, Models::builder([kind] { return Models::item(kind); }), true, false);
}

static Node3D *pile(const String &kind) {
	Node3D *heap = memnew(Node3D);
	const float layer = Models::item_heights().get(kind, 0.3);
	for (int i = 0; i < 20; i++) {
		Node3D *good = baked(kind);
		good->set_position({ 0.68f * (i % 3 - 1), layer * (i / 9), 0.58f * (i / 3 % 3 - 1) });
		heap->add_child(good);
	}
	return heap;
}

static Node3D *field(const String &kind) {
	const Array look = Models::crop_look(kind);
	Ref<MultiMesh> cells;
	cells.instantiate();
	cells->set_transform_format(MultiMesh::TRANSFORM_3D);
	cells->set_mesh(look[0]);
	cells->set_instance_count(8 * 8);
	for (int i = 0; i < 64; i++)
		cells->set_instance_transform(i, Transform3D(Basis(Vector3(0, 1, 0), i * 2.4f), { i % 8 * 0.45f, look[2], i / 8 * 0.45f }));
	MultiMeshInstance3D *crops = memnew(MultiMeshInstance3D);
	crops->set_multimesh(cells);
	if (look.size() == 4)
		crops->set_material_override(Models::farm_material(false));
	else
		crops->set_material_override(Models::material(look[1], 0.6f, false));
	return crops;
}

static Node3D *plant(const String &kind) {
	MeshInstance3D *one = memnew(MeshInstance3D);
	one->set_mesh(Models::crop_mesh(kind));
	one->set_material_override(Models::farm_material(false));
	return one;
}

// All of it together: a stall, its goods, a field behind it and people who came for them.
static Node3D *market() {
	Node3D *place = memnew(Node3D);
	const auto put = [place](Node3D *node, const Vector3 &at, float yaw = 0) {
		node->set_position(at);
		Models::set_yaw(node, yaw);
		place->add_child(node);
	};
	put(Models::counter("ef5350"_c), {});
	put(pile("tomato"), { -1.2f, 0, -2.2f });
	put(pile("milk"), { 1.2f, 0, -2.2f });
	for (int i = 0; i < 4; i++)
		put(baked(i % 2 ? "bread" : "egg"), { -0.3f + 0.6f * (i / 2), 1 + 0.3f * (i % 2), 0 });
	put(field("wheat"), { -5.6f, 0, -5 });
	put(field("lettuce"), { 2.6f, 0, -5 });
	put(Models::fence(12, true), { 0, 0, -6 });
	put(Models::hay_bale(), { 4, 0, -0.2f }, 0.4f);
	put(Models::barrel(), { -2.8f, 0, 0 });
	for (int i = 0; i < 4; i++)
		put(Models::person(look(kPeople[i])), { -1.5f + i, 0, i % 2 ? 2.0f : 1.5f }, 0.3f * (i - 1.5f));
	put(Models::person(look(kPeople[4])), { 0.4f, 0, -0.9f }, float(Math_PI));
	return place;
}

static const bool goods_are_shown = [] {
	for (const Good &good : Good::all()) { // each stays in the gallery's list
		const std::string id = good.id;
		new GalleryEntry("good_" + id, [id] { return Models::item(id.c_str()); });
		new GalleryEntry("baked_" + id, [id] { return baked(id.c_str()); });
		new GalleryEntry("pile_" + id, [id] { return pile(id.c_str()); });
	}
	return true;
}();

#define CROP(m_kind) \
	static const GalleryEntry crop_##m_kind("crop_" #m_kind, [] { return plant(#m_kind); }); \
	static const GalleryEntry field_##m_kind("field_" #m_kind, [] { return field(#m_kind); });

CROP(wheat) CROP(sunflower) CROP(tomato) CROP(lettuce) CROP(potato) CROP(corn) CROP(hay)
GALLERY("market", market())
GALLERY("field_egg", field("egg"))
GALLERY("field_milk", field("milk"))
GALLERY("field_berry", field("berry"))
GALLERY("field_cocoa", field("cocoa"))
GALLERY("plant_tomato", group(Models::tomato_plant)) // before it is trimmed for the field
GALLERY("plant_potato", group(Models::potato_plant))
GALLERY("plant_lettuce", group([](Node3D *root) { Models::lettuce(root, 1, 1); }))

GALLERY("money_bill", Models::money("bill"))
GALLERY("money_gold", Models::money("gold"))
GALLERY("money_case", Models::money("case"))
GALLERY("golden_egg", Models::golden_egg())
GALLERY("crown", Models::crown())

GALLERY("fence", Models::fence(6, true))
GALLERY("fence_along_z", Models::fence(6, false))
GALLERY("hedge_border", group([](Node3D *root) { Models::hedge_border(root, { 5, 4 }, {}, "7cb342"_c); }))
GALLERY("hay_bale", Models::hay_bale())
GALLERY("barrel", Models::barrel())
GALLERY("flower", Models::flower("e57373"_c))
GALLERY("scarecrow", Models::scarecrow())
GALLERY("pallet", Models::pallet())
GALLERY("gate_arch", Models::gate_arch("43a047"_c))
GALLERY("counter", Models::counter("ef5350"_c))
GALLERY("fish_figure", Models::fish_figure("ff8a65"_c))

} // namespace godot
