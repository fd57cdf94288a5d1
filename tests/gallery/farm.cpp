// The animals' yards, vehicles, the farmhouse, the workers' home, meat, grill food and pets.

#include "game/models/farmhouse_model.h"
#include "game/models/grill_food.h"
#include "game/models/home_models.h"
#include "game/models/parts.h"
#include "game/models/pet_models.h"
#include "game/stations/producer.h"
#include "support/gallery.h"

namespace godot {

using parts::placed;

// Bakes the named children one by one, as callers do that move or hide them.
static Node3D *baked_apart(Node3D *model, const String &key, std::initializer_list<const char *> children) {
	std::vector<Node3D *> apart;
	for (const char *name : children) {
		apart.push_back(Models::bake_children(model->get_node<Node3D>(name), key + String(name), true, false));
		model->remove_child(apart.back());
	}
	Models::bake_children(model, key, true, false);
	for (Node3D *child : apart)
		model->add_child(child);
	return model;
}

static Node3D *farmhouse_with_chair() {
	Node3D *house = Models::baked_mesh("house_farmer", Models::fn_node(FarmhouseModel::build), true, false);
	placed(FarmhouseModel::chair(), FarmhouseModel::chair_pos(), house, 1, 0.3f);
	return house;
}

static Node3D *home_at_night() {
	Node3D *home = HomeModels::house(2);
	for (int column = 0; column < HomeModels::bunk_count(2); column++)
		for (int bunk : { 0, 1 })
			placed(HomeModels::sleeper(), HomeModels::bed_pos(column, bunk), home);
	return home;
}

static Node3D *horse_and_cart(int level) {
	Node3D *horse = PetModels::horse();
	horse->get_node<Node3D>("Body/Neck")->add_child(PetModels::collar());
	placed(PetModels::cart(level), { 0, 0, PetModels::hitch(level) }, horse);
	return horse;
}

// Each producer's house, as wide as on a farm
static const bool houses_are_shown = [] {
	for (const Producer::Kind &row : Producer::kinds()) { // they stay in the gallery's list
		const char *kind = row.good;
		const std::string key = std::string("house_") + kind;
		new GalleryEntry(key, [kind] { return Object::cast_to<Node3D>(Producer::house_builder(kind).call()); });
		new GalleryEntry(key + "_baked", [key, kind] { return Models::baked_mesh(key.c_str(), Producer::house_builder(kind), true, false); });
	}
	return true;
}();
GALLERY_BAKED("table_patio", Models::patio_table("e53935"_c))
GALLERY("hay_feeder", Models::hay_feeder())

GALLERY_PAIR("tractor", Models::tractor("d32f2f"_c), baked_apart(Models::tractor("d32f2f"_c), "tractor_", { "Rollers" }))
GALLERY_BAKED("supply_van", Models::truck("43a047"_c))
GALLERY_PAIR("truck_gold", Models::truck("ffc107"_c), baked_apart(Models::truck("ffc107"_c), "truck_gold", {}))
GALLERY("fox", Models::fox())
GALLERY_PAIR("carcass", Models::carcass(), baked_apart(Models::carcass(), "carcass_", { "Shoulder", "Ribs", "Loin", "Rump" }))
GALLERY_BAKED("meat_chunk", Models::meat_cut())

GALLERY_BAKED("house_farmer", FarmhouseModel::build())
GALLERY_BAKED("farmer_chair", FarmhouseModel::chair())
GALLERY("farmhouse_with_chair", farmhouse_with_chair())

GALLERY_BAKED("worker_homes_1", HomeModels::house(1))
GALLERY_BAKED("worker_homes_2", HomeModels::house(2))
GALLERY_BAKED("worker_homes_3", HomeModels::house(3))
GALLERY_BAKED("worker_homes_4", HomeModels::house(4))
GALLERY_BAKED("worker_homes_5", HomeModels::house(5))
GALLERY_BAKED("worker_homes_6", HomeModels::house(6))
GALLERY_BAKED("worker_homes_7", HomeModels::house(7))
GALLERY_BAKED("worker_homes_8", HomeModels::house(8))
GALLERY_BAKED("home_sleeper", HomeModels::sleeper())
GALLERY("home_at_night", home_at_night())

#define GRILLED(m_product)                                                  \
	GALLERY_BAKED("cook_raw_" m_product, GrillFood::raw_piece(m_product))   \
	GALLERY_BAKED("cook_done_" m_product, GrillFood::done_piece(m_product)) \
	GALLERY_BAKED("cook_plated_" m_product, GrillFood::plated(m_product))
GRILLED("grilled_fish")
GRILLED("grilled_chicken")
GRILLED("steak")
GRILLED("burger")

GALLERY_PAIR("pet_dog", PetModels::dog(), PetModels::rigged("pet_dog", Models::fn_node(PetModels::dog)))
GALLERY_PAIR("pet_horse", PetModels::horse(), PetModels::rigged("pet_horse", Models::fn_node(PetModels::horse)))
GALLERY_BAKED("pet_cat", PetModels::plain("cat"))
GALLERY_BAKED("pet_pig", PetModels::plain("pig"))
GALLERY("pet_dog_plain", PetModels::plain("dog"))
GALLERY("pet_horse_hitched", horse_and_cart(2))

#define CART(m_level) \
	GALLERY_PAIR("cart_" #m_level, PetModels::cart(m_level), baked_apart(PetModels::cart(m_level), "cart_" #m_level, { "Body", "WheelL", "WheelR" }))
CART(1)
CART(2)
CART(3)

} // namespace godot
