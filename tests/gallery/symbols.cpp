// The symbols of the HUD, best seen with --icons, and the decorations.

#include "game/models/decor_bodies.h"
#include "game/models/icon_models.h"
#include "support/gallery.h"

namespace godot {

GALLERY("symbol_turbo", IconModels::turbo_shoes())
GALLERY("symbol_cash", IconModels::cash_bag())
GALLERY("symbol_animals", IconModels::happy_hen())
GALLERY("symbol_bag", IconModels::backpack_icon())
GALLERY("symbol_bank", IconModels::bank())
GALLERY("symbol_stack", IconModels::goods_stack())
GALLERY("symbol_trophy", IconModels::trophy())
GALLERY("symbol_heart", IconModels::heart("ff4f81"_c, 1.6f))
GALLERY("symbol_gift_1", IconModels::gift(1, "tomato"))
GALLERY("symbol_gift_2", IconModels::gift(2, "milk"))
GALLERY("symbol_gift_2_own", IconModels::gift(2, "fish"))
GALLERY("symbol_gift_3", IconModels::gift(3, "cake"))
GALLERY("symbol_gift_4", IconModels::gift(4, "wheat"))
GALLERY("symbol_gift_5", IconModels::gift(5, "gold_egg"))
GALLERY_BAKED("gear_shoe_LegL", IconModels::shoe(-1))
GALLERY_BAKED("gear_shoe_LegR", IconModels::shoe(1))
GALLERY_BAKED("gear_bag", IconModels::backpack())

#define DECORATION(m_id) GALLERY("decoration_" m_id, Decor::build(m_id, Models::material("fff3c4"_c, 0.5f, true)))
DECORATION("flowers")
DECORATION("bench")
DECORATION("tree")
DECORATION("lamp")
DECORATION("fountain")
DECORATION("statue")
DECORATION("windmill")
DECORATION("gazebo")
DECORATION("friends")

GALLERY_BAKED("decor_flowers", decor_bodies::flower_bed())
GALLERY_BAKED("decor_bench", decor_bodies::bench())
GALLERY_BAKED("decor_lamp", decor_bodies::lamp_post())
GALLERY_BAKED("decor_pedestal", decor_bodies::pedestal())
GALLERY_BAKED("decor_fountain", decor_bodies::fountain())
GALLERY_BAKED("decor_fountain_water", decor_bodies::fountain_water())
GALLERY_BAKED("decor_fountain_jet", decor_bodies::fountain_jet())
GALLERY_BAKED("decor_windmill", decor_bodies::windmill())
GALLERY_BAKED("decor_blades", decor_bodies::windmill_sails())
GALLERY_BAKED("decor_gazebo", decor_bodies::gazebo())

} // namespace godot
