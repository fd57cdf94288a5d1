// Roofs, service parts, the coffee basket, and plants before they are trimmed for the field.

#include "game/models/coffee_models.h"
#include "game/models/parts.h"
#include "support/gallery.h"

namespace godot {

using namespace parts;

GALLERY("part_prism", group([](Node3D *root) { Buildings::prism(3, 2, 1, "d9a066"_c, {}, root); }))
GALLERY("part_triangle", group([](Node3D *root) { AddonModels::triangle({ -1, 0, 0 }, { 1, 0, 0 }, { 0, 1, 0.5f }, "d9a066"_c, root); }))
GALLERY("part_fruit", group([](Node3D *root) {
	AddonModels::fruit_by_kind("apple", root, { -0.12f, 0.1f, 0 }, 0.1f, 0, true, 12);
	AddonModels::fruit_by_kind("orange", root, { 0.12f, 0.1f, 0 }, 0.1f, 0, true, 12);
	const AddonModels::SimpleFruit plain;
	AddonModels::fruit_by_kind("apple", root, { -0.12f, 0.1f, 0.25f }, 0.1f, 0, true, 12);
	AddonModels::fruit_by_kind("orange", root, { 0.12f, 0.1f, 0.25f }, 0.1f, 0, true, 12);
}))
GALLERY("part_yard_fence", group([](Node3D *root) { AddonModels::yard_fence(root, -3.3f, 5.4f, 2.7f); }))

GALLERY("roof_gable", group([](Node3D *root) { Buildings::gable_roof(root, { 0, 1, 0 }, 2.9f, 2.2f, 0.5f, "c0392b"_c, "f5efe0"_c, 4, 0.2f); }))
GALLERY("roof_barn", group([](Node3D *root) { Buildings::barn_roof(root, { 0, 1, 0 }, 2.4f, 4, "8a5240"_c, "b03a2e"_c, "fafafa"_c, 0.2f); }))
GALLERY("part_slats_awning", group([](Node3D *root) {
	Buildings::slat_row(root, { 0, 0.6f, 0 }, { 3.2f, 1.2f, 0 }, "8d6e63"_c, 9);
	Buildings::striped_awning(root, "e53935"_c, 0);
}))
GALLERY("part_table", group([](Node3D *root) {
	Buildings::small_table(root, {}, "a1662f"_c);
	Node3D *top = Models::pivot(root, { 0, 0.52f, 0 }, {});
	Buildings::plucked_bird(top, 0.8f);
}))
GALLERY("part_oil_jar", group([](Node3D *root) { Buildings::oil_jar(root, "f9a825"_c); }))
GALLERY("part_mill_sails", Buildings::anim("flour"))

GALLERY("service_signs", group([](Node3D *root) {
	Node3D *face = ServiceModels::sign_board(root, { 0, 0.6f, 0 }, 1.6f, "fdf6e3"_c, "6d4c41"_c, "VET", "1b7a5a"_c, 0.3f);
	ServiceModels::paw_print(face, { 0.6f, 0, 0 }, 0.08f, "c62828"_c, 0.02f);
	ServiceModels::cross_mark(root, { -0.6f, 1.3f, 0 }, 0.4f, "2fbf5b"_c, 0.06f);
	ServiceModels::extrude_outline(ServiceModels::bolt_outline(), 0.06f, "f9c80e"_c, { 0, 1.3f, 0 }, root, 0.72f);
	ServiceModels::sign_text("OPEN", 0.2f, "222222"_c, { 0.6f, 1.3f, 0 }, root);
}))
GALLERY("service_window", group([](Node3D *root) {
	box({ 3, 1.6f, 0.1f }, "f5efe0"_c, { 0, 0.8f, -0.05f }, root);
	ServiceModels::window(root, root, "8d6e63"_c, { -0.7f, 0.9f, 0 }, 0.8f, 0.7f);
	Node3D *dark = ServiceModels::night_glow_group(root);
	ServiceModels::window(root, dark, "8d6e63"_c, { 0.7f, 0.9f, 0 }, 0.8f, 0.7f);
	ServiceModels::glow_ball(root, 0.08f, { 0, 1.3f, 0.1f });
	ServiceModels::sag_cable(root, { -1.4f, 1.5f, 0.1f }, { 1.4f, 1.5f, 0.1f }, 0.2f, "222222"_c, 0.015f);
}))

GALLERY("plant_corn", group(AddonModels::corn_plant))
GALLERY("plant_hay", group(AddonModels::hay_plant))
GALLERY("coffee_bush", group([](Node3D *root) { CoffeeModels::bush(root, {}, 23, 1.45f); }))
GALLERY_BAKED("hand_bean", CoffeeModels::bean_basket())

} // namespace godot
