// Workshops, the yards of bees, fruit and sheep, the canteen, the diner, the coffee house and the pharmacy.
// Each is shown as built and, with "_baked" after its name, as the game bakes it.

#include "game/models/canteen_models.h"
#include "game/models/coffee_models.h"
#include "game/models/parts.h"
#include "support/gallery.h"

namespace godot {

static Node3D *workshop(const String &product, const Color &color, bool baked) {
	Node3D *shop = Buildings::machine_building(color, product.to_upper(), product);
	if (baked)
		Models::bake_children(shop, "machine_" + product, true, false);
	if (Node3D *moving = Buildings::anim(product))
		shop->add_child(moving);
	return shop;
}

static Node3D *lit(Node3D *shop) {
	shop->get_node<Node3D>("NightGlow")->show();
	return shop;
}

static Node3D *hand(const Dictionary &look, Node3D *load, Node3D *hat = nullptr) {
	Node3D *person = Models::person_rig(look);
	if (load)
		Models::pivot(person, { 0, 0.95f, 0.22f }, {})->add_child(load);
	if (hat)
		Models::pivot(person->get_node<Node3D>("Body/Head"), { 0, 0.27f, 0 }, {})->add_child(hat);
	return person;
}

#define WORKSHOP(m_product, m_color) \
	GALLERY_PAIR("workshop_" m_product, workshop(m_product, m_color, false), workshop(m_product, m_color, true))

WORKSHOP("bread", "ef6c00"_c)
WORKSHOP("flour", "8d6e63"_c)
WORKSHOP("oil", "f9a825"_c)
WORKSHOP("mayo", "fdd835"_c)
WORKSHOP("cookies", "6d4c41"_c)
WORKSHOP("donut", "ec407a"_c)
WORKSHOP("cake", "ab47bc"_c)
WORKSHOP("icecream", "29b6f6"_c)
WORKSHOP("meat", "b71c1c"_c)
WORKSHOP("drumstick", "ff7043"_c)
WORKSHOP("cheese", "fbc02d"_c)
WORKSHOP("grilled_fish", "0288d1"_c)
WORKSHOP("grilled_chicken", "ef6c00"_c)
WORKSHOP("steak", "6d4c41"_c)
WORKSHOP("burger", "e53935"_c)
WORKSHOP("juice", "ff9800"_c)
WORKSHOP("blanket", "8e24aa"_c)
WORKSHOP("breakfast", "d32f2f"_c)
WORKSHOP("coffee", "6d4c41"_c)
WORKSHOP("unlisted", "43a047"_c)

GALLERY_BAKED("trough_corn", AddonModels::feed_trough("corn"))
GALLERY_BAKED("trough_hay", AddonModels::feed_trough("hay"))
GALLERY_PAIR("bee", AddonModels::bee(), Models::baked_mesh("animal_honey", Models::fn_node(AddonModels::bee), true, false))
GALLERY_PAIR("sheep", AddonModels::sheep(false), Models::animal_rig("rig_wool", Models::builder([] { return AddonModels::sheep(false); })))
GALLERY_PAIR("sheep_shorn", AddonModels::sheep(true), Models::animal_rig("rig_wool_shorn", Models::builder([] { return AddonModels::sheep(true); })))

GALLERY_BAKED("hand_honey", AddonModels::honey_frame())
GALLERY_BAKED("hand_apple", AddonModels::fruit_basket("apple"))
GALLERY_BAKED("hand_orange", AddonModels::fruit_basket("orange"))
GALLERY_BAKED("hand_wool", AddonModels::wool_bundle())
GALLERY_BAKED("tool_honey", AddonModels::smoker())
GALLERY_BAKED("tool_wool", AddonModels::shears())
GALLERY_PAIR("veil_hat", AddonModels::veil_hat(), Models::baked_mesh("veil_hat", Models::fn_node(AddonModels::veil_hat), true, true))
GALLERY("staff_beekeeper", hand(AddonModels::beekeeper_look(), AddonModels::honey_frame(), AddonModels::veil_hat()))
GALLERY("staff_orchard_hand", hand(AddonModels::orchard_hand_look(), AddonModels::fruit_basket("apple")))
GALLERY("staff_shepherd", hand(AddonModels::shepherd_look(), AddonModels::wool_bundle()))
GALLERY("staff_pharmacist", Models::person_rig(AddonModels::pharmacist_look()))
GALLERY("staff_cook", Models::person_rig(CanteenModels::cook_look()))
GALLERY("staff_qahwagi", Models::person_rig(CoffeeModels::qahwagi_look()))

GALLERY_PAIR("pharmacy", AddonModels::pharmacy(), ServiceModels::bake_shop(AddonModels::pharmacy(), "pharmacy"))
GALLERY("pharmacy_lit", lit(ServiceModels::bake_shop(AddonModels::pharmacy(), "pharmacy")))

GALLERY_BAKED("canteen_1", CanteenModels::building(1))
GALLERY_BAKED("canteen_2", CanteenModels::building(2))
GALLERY_BAKED("canteen_3", CanteenModels::building(3))
GALLERY_BAKED("canteen_4", CanteenModels::building(4))
GALLERY_BAKED("canteen_5", CanteenModels::building(5))
GALLERY_BAKED("canteen_6", CanteenModels::building(6))
GALLERY_BAKED("canteen_meal", CanteenModels::meal_tray())
GALLERY_BAKED("canteen_table_set", CanteenModels::table_set())

GALLERY_BAKED("diner_table", AddonModels::diner_table())
GALLERY_BAKED("diner_tip", AddonModels::diner_tip())

GALLERY_BAKED("ahwa_floor", CoffeeModels::floor(12, 5.3f))
GALLERY_BAKED("ahwa_kiosk", CoffeeModels::kiosk())
GALLERY_BAKED("ahwa_stock", CoffeeModels::stock_stand())
GALLERY_BAKED("ahwa_table_00", CoffeeModels::table(false, false))
GALLERY_BAKED("ahwa_table_01", CoffeeModels::table(false, true))
GALLERY_BAKED("ahwa_table_10", CoffeeModels::table(true, false))
GALLERY_BAKED("ahwa_table_11", CoffeeModels::table(true, true))
GALLERY_BAKED("ahwa_cup", group([](Node3D *root) { CoffeeModels::add_coffee_cup(root, {}); }))
GALLERY_BAKED("ahwa_glass", group([](Node3D *root) { CoffeeModels::add_glass(root, {}); }))
GALLERY_BAKED("qahwagi_tray_0", CoffeeModels::tray(false))
GALLERY_BAKED("qahwagi_tray_1", CoffeeModels::tray(true))

} // namespace godot
