// The shared map's roads, landscapes and trucks, and what only a friend's plot shows.

#include "game/map/map_plot.h"
#include "game/map/shared_map.h"
#include "game/models/map_models.h"
#include "support/color.h"
#include "support/gallery.h"

namespace godot {

GALLERY("map_road", MapModels::road(SharedMap::kRoadWidth))
GALLERY("map_cross_mid", MapModels::middle_crossing(SharedMap::kRoadWidth))
GALLERY("map_rock", MapModels::rock(0, "8d9093"_c))
GALLERY("map_cliff", MapModels::cliff())
GALLERY("map_peak", MapModels::peak())
GALLERY("map_fall_wall", MapModels::waterfall_wall())
GALLERY("map_dune", MapModels::dune("d8ad62"_c))
GALLERY("map_palm", MapModels::palm())
GALLERY("map_cactus", MapModels::cactus())
GALLERY("map_camel", MapModels::camel())
GALLERY("map_oasis", MapModels::oasis())
GALLERY("map_lamp", MapModels::lamp_post())
GALLERY("map_bldg", MapModels::city_building(2))
GALLERY("map_car", MapModels::car("e53935"_c))
GALLERY("map_deadtree", MapModels::dead_tree())
GALLERY("map_cliff_b", MapModels::dark_cliff())
GALLERY("map_lava_pool", MapModels::lava_pool())
GALLERY("map_volcano", MapModels::volcano())
GALLERY("map_trade_truck", SharedMap::truck_model())
GALLERY("map_signpost", MapPlot::signpost())
GALLERY("map_field", MapPlot::field_model("tomato", "6d4c41"_c, { 6.6f, 7.6f }))

} // namespace godot
