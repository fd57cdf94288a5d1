#include "game/data/farm_data.h"

#include "game/data/goods.h"
#include "game/data/regions.h"
#include "support/lasting.h"

#include <godot_cpp/variant/packed_string_array.hpp>

#include <cmath>
#include <initializer_list>

namespace godot {

namespace {

constexpr char kFarmGoods[] = "*"; // carries everything that the farm makes

struct Spot { float x, z; }; // z 0: none
struct Area { float x, z, width, depth; }; // width 0: none

// The fields that only some kinds of entry have, in the order in which a row lists them
struct Own {
	const char *crop = nullptr;
	Area rect = {};
	Spot pallet = {};
	const char *recipe = nullptr; // "flour 1, egg 1"
	const char *product = nullptr;
	const char *products = nullptr;
	int yield = 0;
	const char *roof = nullptr;
	Spot pad = {}; // of the price tile, where it isn't in its usual place
	Spot cash = {}; // of the cash tile, likewise
	const char *flavors = nullptr; // "product: recipe; product: recipe"
	const char *field = nullptr;
	const char *color = nullptr;
	const char *kinds = nullptr;
	const char *dst = nullptr; // where a hauler delivers: an id, or "stall_" and a good for all stalls that sell only that
	const char *target = nullptr;
	const char *depot = nullptr;
	const char *machines = nullptr; // "machine: goods; machine: goods"
	Area block = {};
	std::initializer_list<int> crew = {}; // what the levels of a kitchen's crew cost
};

// A factory's and a restaurant's row also makes their crew; a belt's row has the id and title of the kitchen it
// serves; a land has the title of the region that it opens.
struct Row {
	const char *id, *kind, *title, *region;
	const char *req; // what must be owned first, and at which level
	std::initializer_list<int> costs; // of each level
	float x, z;
	Own own;
};

// clang-format off
constexpr Row kFirstRegions[] = {
	// Eggs and dairy
	{ "field_corn",    "field",    "CHICKEN FEED",       "eggs",  "",                     { 0 },                            -7.75, -19.5,  { .crop = "corn", .rect = { -11.5, -23, 7.5, 7 }, .pallet = { -7, -13.6 } } },
	{ "stall_corn",    "stall",    "FEED STALL",         "eggs",  "",                     { 0 },                            -10.2, 4.6,    { .product = "corn", .color = "fbc02d" } },
	{ "corn_workers",  "workers",  "WORKERS",            "eggs",  "coop_a",               { 40, 160, 450 },                 -10.6, -14.9,  { .field = "field_corn" } },
	{ "corn_feeder",   "hauler",   "FEED HELPER",        "eggs",  "coop_a",               { 60, 250, 700, 1800 },           0, -17.3,      { .kinds = "corn", .dst = "@feed" } },
	{ "corn_seller",   "hauler",   "FEED SELLER",        "eggs",  "stall_corn, coop_a",   { 30, 120, 350 },                 -3.5, -14.9,   { .kinds = "corn", .dst = "stall_corn" } },
	{ "coop_a",        "producer", "COOP",               "eggs",  "field_corn",           { 25, 30, 70, 140, 260 },         -7, -8,        { .product = "egg" } },
	{ "stall_egg",     "stall",    "EGG STALL",          "eggs",  "coop_a",               { 0, 120, 300, 700 },             -5, 4.6,       { .product = "egg", .color = "d32f2f" } },
	{ "stack",         "stack",    "BIG STACK",          "eggs",  "",                     { 25, 120, 350, 800 },            -9.5, 1.2,     {} },
	{ "coop_b",        "producer", "COOP",               "eggs",  "coop_a@2",             { 90, 80, 160, 300, 520 },        0, -8,         { .product = "egg" } },
	{ "shoes",         "shoes",    "FAST SHOES",         "eggs",  "coop_b",               { 150, 450, 1000 },               0, 1.2,        {} },
	{ "stall_egg2",    "stall",    "EGG STALL",          "eggs",  "coop_b",               { 220, 180, 420, 900 },           5, 4.6,        { .product = "egg", .color = "e53935" } },
	{ "coop_c",        "producer", "COOP",               "eggs",  "coop_b@2, stall_egg2", { 380, 220, 380, 650, 1100 },     7, -8,         { .product = "egg" } },
	{ "egg_hauler",    "hauler",   "EGG HELPER",         "eggs",  "stall_egg2",           { 300, 700, 1400 },               9.5, 1.2,      { .kinds = "egg", .dst = "stall_egg" } },
	{ "water_workers", "waterman", "WATER WORKER",       "eggs",  "coop_a",               { 0, 600, 930, 1440, 2230, 3460, 5370, 8320, 12900, 19990, 30980, 48030,
		74440, 115380, 178840, 277200, 429660, 665980, 1032260, 1600010, 2480010, 3844020, 5958230, 9235250, 14314640, 22187690 }, 2.5, 1.2,      {} },
	{ "land_dairy",    "land",     nullptr,              "eggs",  "coop_b@2, stall_egg2", { 700 },                          -10.5, -2.2,   { .target = "dairy" } },
	{ "barn_a",        "producer", "BARN",               "dairy", "land_dairy",           { 450, 300, 550, 950, 1600 },     -17, -8,       { .product = "milk" } },
	{ "stall_milk",    "stall",    "MILK STALL",         "dairy", "barn_a",               { 300, 350, 800, 1700 },          -19, 4.6,      { .product = "milk", .color = "1e88e5" } },
	{ "feed",          "feed",     "BETTER FEED",        "dairy", "barn_a",               { 700, 1600, 3500 },              -14.5, 1.2,    {} },
	{ "barn_b",        "producer", "BARN",               "dairy", "barn_a@2, stall_milk", { 1000, 600, 1000, 1700, 2800 },  -24, -8,       { .product = "milk" } },
	{ "magnet",        "magnet",   "MONEY MAGNET",       "dairy", "stall_milk",           { 900 },                          -24, 1.2,      {} },
	{ "truck",         "truck",    "MARKET TRUCK",       "dairy", "barn_b",               { 1400 },                         -29, 4.6,      { .cash = { -26.5, 4.6 } } },
	{ "truck_loader",  "hauler",   "TRUCK LOADER",       "dairy", "truck",                { 1500, 3500, 7000 },             -28.75, 1.2,   { .kinds = kFarmGoods, .dst = "truck" } },
	{ "milk_hauler",   "hauler",   "MILK HELPER",        "dairy", "stall_milk, barn_b",   { 800, 1600, 3000 },              -33.5, 1.2,    { .kinds = "milk", .dst = "stall_milk" } },
	{ "field_hay",     "field",    "CATTLE FEED",        "dairy", "land_dairy",           { 0 },                            -31.75, -19.5, { .crop = "hay", .rect = { -35, -23, 6.5, 7 }, .pallet = { -31.75, -13.6 } } },
	{ "hay_workers",   "workers",  "WORKERS",            "dairy", "barn_a",               { 300, 900, 2200 },               -27.5, -14.9,  { .field = "field_hay" } },
	{ "hay_feeder",    "hauler",   "FEED HELPER",        "dairy", "barn_a",               { 400, 1200, 3000, 7000 },        -20.5, -14.9,  { .kinds = "hay", .dst = "@feed" } },
	{ "stall_hay",     "stall",    "CATTLE FEED STALL",  "dairy", "field_hay",            { 0 },                            -24, 4.6,      { .product = "hay", .cash = { -21.5, 4.6 }, .color = "c0a040" } },
	{ "hay_seller",    "hauler",   "CATTLE FEED SELLER", "dairy", "stall_hay, barn_a",    { 200, 600, 1500 },               -13.2, -14.9,  { .kinds = "hay", .dst = "stall_hay" } },
	{ "barn_c",        "producer", "BARN",               "dairy", "barn_b@2",             { 2600, 1300, 2200, 3800, 6000 }, -31, -8,       { .product = "milk" } },
	{ "land_mill",     "land",     nullptr,              "eggs",  "barn_b, stall_milk@2", { 4000 },                         10.5, -2.2,    { .target = "mill" } },
	// Mill and food
	{ "field_wheat",       "field",     "WHEAT",        "mill",  "land_mill",                     { 0 },                                 18, -12,     { .crop = "wheat", .rect = { 13, -17, 10, 10 }, .pallet = { 18, -4.6 } } },
	{ "flour_mill",        "machine",   "FLOUR MILL",   "mill",  "land_mill",                     { 2500, 1500, 3000, 6000 },            31, -8.5,    { .recipe = "wheat 1", .product = "flour", .roof = "8d6e63" } },
	{ "truck_mill",        "truck",     "MARKET TRUCK", "mill",  "stall_flour",                   { 6000 },                              17, 4.6,     {} },
	{ "truck_mill_loader", "hauler",    "TRUCK LOADER", "mill",  "truck_mill",                    { 7000, 14000 },                       12, 1.2,     { .kinds = kFarmGoods, .dst = "truck_mill" } },
	{ "stall_flour",       "stall",     "FLOUR STALL",  "mill",  "flour_mill",                    { 1500, 1500, 3500, 7000 },            29, 4.6,     { .product = "flour", .color = "a1887f" } },
	{ "wheat_workers",     "workers",   "WORKERS",      "mill",  "land_mill",                     { 1200, 2600, 5000 },                  14.5, 1.2,   { .field = "field_wheat" } },
	{ "wheat_harvester",   "harvester", "HARVESTER",    "mill",  "wheat_workers",                 { 4000 },                              19, 1.2,     { .field = "field_wheat", .color = "ef6c00" } },
	{ "mill_feeder",       "hauler",    "MILL HELPER",  "mill",  "flour_mill",                    { 2000, 4500 },                        24, 1.2,     { .kinds = "wheat", .dst = "flour_mill" } },
	{ "flour_hauler",      "hauler",    "FLOUR HELPER", "mill",  "stall_flour",                   { 2500, 5000 },                        33.5, 1.2,   { .kinds = "flour", .dst = "stall_flour" } },
	{ "stall_wheat",       "stall",     "WHEAT STALL",  "mill",  "stall_flour",                   { 1200, 1500, 3500, 7000 },            22.5, 4.6,   { .product = "wheat", .pad = { 21.5, 1.2 }, .color = "c9a227" } },
	{ "wheat_hauler",      "hauler",    "WHEAT SELLER", "mill",  "stall_wheat",                   { 2000, 4500 },                        26.8, 1.2,   { .kinds = "wheat", .dst = "stall_wheat" } },
	{ "land_food",         "land",      nullptr,        "mill",  "stall_flour, flour_mill@2",     { 12000 },                             34.5, -2.2,  { .target = "food" } },
	{ "bread_factory",     "factory",   "BAKERY",       "food",  "land_food",                     { 6000, 4000, 8000, 15000, 25000 },    41, -8.5,    { .recipe = "flour 1, egg 1", .product = "bread", .yield = 2, .roof = "ef6c00", .crew = { 5000, 10000, 18000 } } },
	{ "food_depot",        "depot",     "DEPOT",        "food",  "bread_factory",                 { 9000, 8000, 16000, 30000 },          37.6, -4.4,  { .kinds = "flour, egg, oil" } },
	{ "bread_factory",     "belt",      "BAKERY",       "food",  "",                              { 6000, 7000, 14000 },                 44.5, -2.2,  { .depot = "food_depot" } },
	{ "stall_bread",       "stall",     "BREAD STALL",  "food",  "bread_factory",                 { 5000, 6000, 12000, 24000 },          38, 4.6,     { .product = "bread", .pad = { 37.5, 1.2 }, .cash = { 35.4, 4.6 }, .color = "c47a3a" } },
	{ "bread_hauler",      "hauler",    "BREAD SELLER", "food",  "stall_bread",                   { 6000, 12000 },                       44.5, 1.2,   { .kinds = "bread", .dst = "stall_bread" } },
	{ "land_oil",          "land",      nullptr,        "dairy", "bread_factory@2",               { 20000 },                             -34.5, -2.2, { .target = "oil" } },
	{ "mayo_factory",      "factory",   "MAYO",         "food",  "land_food, oil_press",          { 18000, 10000, 20000, 35000, 55000 }, 48, -8.5,    { .recipe = "egg 1, oil 1", .product = "mayo", .yield = 1, .roof = "fdd835", .crew = { 14000, 28000, 50000 } } },
	{ "cookie_factory",    "factory",   "COOKIES",      "food",  "mayo_factory, bread_factory@3", { 30000, 18000, 35000, 60000, 90000 }, 55, -8.5,    { .recipe = "flour 1, oil 1, egg 1", .product = "cookies", .yield = 1, .roof = "6d4c41", .crew = { 25000, 50000, 90000 } } },
	{ "mayo_factory",      "belt",      "MAYO",         "food",  "",                              { 15000, 15000, 28000 },               51.5, -2.2,  { .depot = "food_depot" } },
	{ "cookie_factory",    "belt",      "COOKIES",      "food",  "",                              { 24000, 24000, 45000 },               58.5, 1.2,   { .depot = "food_depot" } },
	// Oil and sweets
	{ "field_sunflower",  "field",     "SUNFLOWERS",       "oil",    "land_oil",                    { 0 },                                      -54, -12,   { .crop = "sunflower", .rect = { -59, -17, 10, 10 }, .pallet = { -54, -4.6 } } },
	{ "oil_press",        "machine",   "OIL PRESS",        "oil",    "land_oil",                    { 10000, 6000, 12000, 22000 },              -41, -8.5,  { .recipe = "sunflower 1", .product = "oil", .roof = "f9a825" } },
	{ "stall_oil",        "stall",     "OIL STALL",        "oil",    "oil_press",                   { 7000, 7000, 15000, 30000 },               -43, 4.6,   { .product = "oil", .color = "f9a825" } },
	{ "sun_workers",      "workers",   "WORKERS",          "oil",    "land_oil",                    { 6000, 12000, 22000 },                     -57.5, 1.2, { .field = "field_sunflower" } },
	{ "sun_harvester",    "harvester", "HARVESTER",        "oil",    "sun_workers",                 { 18000 },                                  -53, 1.2,   { .field = "field_sunflower", .color = "f9a825" } },
	{ "press_feeder",     "hauler",    "PRESS HELPER",     "oil",    "oil_press",                   { 9000, 18000 },                            -48, 1.2,   { .kinds = "sunflower", .dst = "oil_press" } },
	{ "oil_hauler",       "hauler",    "OIL HELPER",       "oil",    "stall_oil",                   { 11000, 22000 },                           -38.5, 1.2, { .kinds = "oil", .dst = "stall_oil" } },
	{ "stall_sunflower",  "stall",     "SUNFLOWER STALL",  "oil",    "stall_oil",                   { 6000, 7000, 15000, 30000 },               -50, 4.6,   { .product = "sunflower", .pad = { -50.5, 1.2 }, .color = "fbc02d" } },
	{ "sun_hauler",       "hauler",    "SUNFLOWER SELLER", "oil",    "stall_sunflower",             { 9000, 18000 },                            -36, 1.2,   { .kinds = "sunflower", .dst = "stall_sunflower" } },
	{ "land_sweets",      "land",      nullptr,            "food",   "cookie_factory, stall_oil@2", { 80000 },                                  58.5, -2.2, { .target = "sweets" } },
	{ "donut_factory",    "factory",   "DONUTS",           "sweets", "land_sweets",                 { 70000, 40000, 80000, 140000, 220000 },    65, -8.5,   { .recipe = "flour 1, oil 1, milk 1", .product = "donut", .yield = 1, .roof = "ec407a", .crew = { 60000, 120000, 200000 } } },
	{ "cake_factory",     "factory",   "CAKES",            "sweets", "donut_factory",               { 120000, 70000, 140000, 250000, 400000 },  72, -8.5,   { .recipe = "flour 1, egg 1, milk 1, oil 1", .product = "cake", .yield = 1, .roof = "ab47bc", .crew = { 100000, 200000, 350000 } } },
	{ "icecream_factory", "factory",   "ICE CREAM",        "sweets", "cake_factory",                { 180000, 100000, 200000, 350000, 550000 }, 79, -8.5,   { .recipe = "milk 1, egg 1, flour 1", .product = "icecream", .yield = 1, .roof = "29b6f6", .crew = { 150000, 300000, 500000 } } },
	{ "sweets_depot",     "depot",     "DEPOT",            "sweets", "donut_factory",               { 60000, 40000, 75000, 130000 },            61.6, -4.4, { .kinds = "flour, oil, milk, egg" } },
	{ "donut_factory",    "belt",      "DONUTS",           "sweets", "",                            { 60000, 60000, 110000 },                   61.5, 1.2,  { .depot = "sweets_depot" } },
	{ "cake_factory",     "belt",      "CAKES",            "sweets", "",                            { 100000, 100000, 180000 },                 68.5, 1.2,  { .depot = "sweets_depot" } },
	{ "icecream_factory", "belt",      "ICE CREAM",        "sweets", "",                            { 150000, 150000, 260000 },                 75.5, 1.2,  { .depot = "sweets_depot" } },
};

constexpr Row kLaterRegions[] = {
	// Fish, ranch and poultry
	{ "land_fish",          "land",     nullptr,          "sweets",  "icecream_factory",               { 120000 },                                  82.5, -2.2,  { .target = "fish" } },
	{ "pond_a",             "producer", "FISH POND",      "fish",    "land_fish",                      { 60000, 40000, 70000, 120000, 200000 },     89, -8,      { .product = "fish" } },
	{ "stall_fish",         "stall",    "FISH STALL",     "fish",    "pond_a",                         { 50000, 50000, 110000, 220000 },            91, 4.6,     { .product = "fish", .color = "0288d1" } },
	{ "pond_b",             "producer", "FISH POND",      "fish",    "pond_a@2, stall_fish",           { 140000, 60000, 110000, 180000, 300000 },   96, -8,      { .product = "fish" } },
	{ "fish_hauler",        "hauler",   "FISH HELPER",    "fish",    "pond_b",                         { 90000, 180000 },                           97.5, 1.2,   { .kinds = "fish", .dst = "stall_fish" } },
	{ "stall_fish2",        "stall",    "FISH STALL",     "fish",    "pond_b",                         { 160000, 120000, 240000, 400000 },          101, 4.6,    { .product = "fish", .color = "0277bd" } },
	{ "pond_c",             "producer", "FISH POND",      "fish",    "pond_b@2, stall_fish2",          { 300000, 120000, 200000, 330000, 500000 },  103, -8,     { .product = "fish" } },
	{ "land_ranch",         "land",     nullptr,          "fish",    "pond_c, stall_fish@2",           { 190000 },                                  106.5, -2.2, { .target = "ranch" } },
	{ "calf_pen_a",         "producer", "CALF PEN",       "ranch",   "land_ranch",                     { 220000, 120000, 200000, 350000, 550000 },  113, -8,     { .product = "calf" } },
	{ "butcher",            "machine",  "BUTCHER",        "ranch",   "land_ranch",                     { 300000, 200000, 400000, 700000 },          127, -8.5,   { .recipe = "calf 1", .product = "meat", .yield = 2, .roof = "b71c1c" } },
	{ "truck_ranch",        "truck",    "MARKET TRUCK",   "ranch",   "stall_meat",                     { 240000 },                                  113, 4.6,    {} },
	{ "truck_ranch_loader", "hauler",   "TRUCK LOADER",   "ranch",   "truck_ranch",                    { 260000, 520000 },                          112.5, 1.2,  { .kinds = kFarmGoods, .dst = "truck_ranch" } },
	{ "stall_meat",         "stall",    "MEAT STALL",     "ranch",   "butcher",                        { 200000, 200000, 400000, 700000 },          124, 4.6,    { .product = "meat", .color = "b71c1c" } },
	{ "butcher_feeder",     "hauler",   "BUTCHER HELPER", "ranch",   "butcher, calf_pen_a",            { 150000, 300000 },                          116.5, 1.2,  { .kinds = "calf", .dst = "butcher" } },
	{ "meat_hauler",        "hauler",   "MEAT HELPER",    "ranch",   "stall_meat",                     { 180000, 350000 },                          130.5, 1.2,  { .kinds = "meat", .dst = "stall_meat" } },
	{ "stall_calf",         "stall",    "CALF STALL",     "ranch",   "stall_meat",                     { 160000, 200000, 400000, 700000 },          118.5, 4.6,  { .product = "calf", .pad = { 120, 1.2 }, .color = "8d6e63" } },
	{ "calf_hauler",        "hauler",   "CALF SELLER",    "ranch",   "stall_calf",                     { 140000, 280000 },                          127, 1.2,    { .kinds = "calf", .dst = "stall_calf" } },
	{ "calf_pen_b",         "producer", "CALF PEN",       "ranch",   "calf_pen_a@2, stall_meat",       { 500000, 200000, 350000, 550000, 850000 },  120, -8,     { .product = "calf" } },
	{ "land_poultry",       "land",     nullptr,          "ranch",   "calf_pen_b, stall_meat@2",       { 270000 },                                  130.5, -2.2, { .target = "poultry" } },
	{ "hen_house_a",        "producer", "HEN HOUSE",      "poultry", "land_poultry",                   { 350000, 180000, 300000, 500000, 800000 },  136.5, -8,   { .product = "hen" } },
	{ "poultry_plant",      "machine",  "POULTRY",        "poultry", "land_poultry",                   { 450000, 300000, 600000, 1000000 },         151, -8.5,   { .recipe = "hen 1", .product = "drumstick", .yield = 2, .roof = "ff7043" } },
	{ "stall_drumstick",    "stall",    "CHICKEN STALL",  "poultry", "poultry_plant",                  { 300000, 300000, 600000, 1000000 },         147, 4.6,    { .product = "drumstick", .color = "ef6c00" } },
	{ "plant_feeder",       "hauler",   "POULTRY HELPER", "poultry", "poultry_plant, hen_house_a",     { 220000, 450000 },                          140, 1.2,    { .kinds = "hen", .dst = "poultry_plant" } },
	{ "drum_hauler",        "hauler",   "CHICKEN HELPER", "poultry", "stall_drumstick",                { 260000, 500000 },                          154.5, 1.2,  { .kinds = "drumstick", .dst = "stall_drumstick" } },
	{ "stall_hen",          "stall",    "HEN STALL",      "poultry", "stall_drumstick",                { 240000, 300000, 600000, 1000000 },         141, 4.6,    { .product = "hen", .pad = { 143.5, 1.2 }, .color = "f5e6c8" } },
	{ "hen_hauler",         "hauler",   "HEN SELLER",     "poultry", "stall_hen",                      { 200000, 400000 },                          136.5, 1.2,  { .kinds = "hen", .dst = "stall_hen" } },
	{ "hen_house_b",        "producer", "HEN HOUSE",      "poultry", "hen_house_a@2, stall_drumstick", { 750000, 300000, 500000, 800000, 1200000 }, 143.5, -8,   { .product = "hen" } },
	// Creamery and garden
	{ "land_creamery",       "land",      nullptr,         "poultry",  "hen_house_b, stall_drumstick@2", { 380000 },                                    155, -2.2,   { .target = "creamery" } },
	{ "barn_d",              "producer",  "BARN",          "creamery", "land_creamery",                  { 500000, 250000, 400000, 650000, 1000000 },   160.5, -8,   { .product = "milk" } },
	{ "cheese_plant",        "machine",   "CHEESE",        "creamery", "land_creamery",                  { 700000, 450000, 900000, 1500000 },           175, -8.5,   { .recipe = "milk 2", .product = "cheese", .roof = "fbc02d" } },
	{ "truck_cream",         "truck",     "MARKET TRUCK",  "creamery", "stall_cheese",                   { 550000 },                                    160, 4.6,    {} },
	{ "truck_cream_loader",  "hauler",    "TRUCK LOADER",  "creamery", "truck_cream",                    { 600000, 1100000 },                           159.5, 1.2,  { .kinds = kFarmGoods, .dst = "truck_cream" } },
	{ "stall_cheese",        "stall",     "CHEESE STALL",  "creamery", "cheese_plant",                   { 450000, 450000, 900000, 1500000 },           171, 4.6,    { .product = "cheese", .color = "f9a825" } },
	{ "cheese_feeder",       "hauler",    "CHEESE HELPER", "creamery", "cheese_plant, barn_d",           { 300000, 600000 },                            164, 1.2,    { .kinds = "milk", .dst = "cheese_plant" } },
	{ "cheese_hauler",       "hauler",    "CHEESE SELLER", "creamery", "stall_cheese",                   { 350000, 700000 },                            178.5, 1.2,  { .kinds = "cheese", .dst = "stall_cheese" } },
	{ "barn_e",              "producer",  "BARN",          "creamery", "barn_d@2, stall_cheese",         { 1000000, 400000, 650000, 1000000, 1600000 }, 167.5, -8,   { .product = "milk" } },
	{ "land_garden",         "land",      nullptr,         "creamery", "barn_e, stall_cheese@2",         { 530000 },                                    178.5, -2.2, { .target = "garden" } },
	{ "field_tomato",        "field",     "TOMATOES",      "garden",   "land_garden",                    { 0 },                                         184.3, -12,  { .crop = "tomato", .rect = { 180.8, -17, 7, 10 }, .pallet = { 184.3, -5.3 } } },
	{ "field_lettuce",       "field",     "LETTUCE",       "garden",   "land_garden",                    { 0 },                                         192, -12,    { .crop = "lettuce", .rect = { 188.5, -17, 7, 10 }, .pallet = { 192, -5.3 } } },
	{ "tomato_workers",      "workers",   "WORKERS",       "garden",   "land_garden",                    { 400000, 800000, 1400000 },                   181.5, 1.2,  { .field = "field_tomato" } },
	{ "stall_tomato",        "stall",     "TOMATO STALL",  "garden",   "tomato_workers",                 { 350000, 350000, 700000, 1200000 },           188, 4.6,    { .product = "tomato", .color = "e53935" } },
	{ "lettuce_workers",     "workers",   "WORKERS",       "garden",   "tomato_workers",                 { 500000, 1000000, 1700000 },                  186.2, -2.2, { .field = "field_lettuce" } },
	{ "stall_lettuce",       "stall",     "LETTUCE STALL", "garden",   "lettuce_workers",                { 400000, 400000, 800000, 1300000 },           194, 4.6,    { .product = "lettuce", .color = "558b2f" } },
	{ "veggie_hauler",       "hauler",    "VEGGIE SELLER", "garden",   "stall_tomato, stall_lettuce",    { 450000, 900000 },                            191, 1.2,    { .kinds = "tomato, lettuce, potato", .dst = "stall_tomato|stall_lettuce|stall_potato" } },
	{ "tomato_harvester",    "harvester", "HARVESTER",     "garden",   "tomato_workers@2",               { 1200000 },                                   182, -2.2,   { .field = "field_tomato", .color = "c62828" } },
	{ "lettuce_harvester",   "harvester", "HARVESTER",     "garden",   "lettuce_workers@2",              { 1400000 },                                   190, -2.2,   { .field = "field_lettuce", .color = "2e7d32" } },
	{ "field_potato",        "field",     "POTATOES",      "garden",   "lettuce_workers",                { 0 },                                         199.7, -12,  { .crop = "potato", .rect = { 196.2, -17, 7, 10 }, .pallet = { 199.7, -5.3 } } },
	{ "potato_workers",      "workers",   "WORKERS",       "garden",   "lettuce_workers",                { 550000, 1100000, 1800000 },                  197, 1.2,    { .field = "field_potato" } },
	{ "stall_potato",        "stall",     "POTATO STALL",  "garden",   "potato_workers",                 { 420000, 420000, 850000, 1400000 },           200.5, 4.6,  { .product = "potato", .color = "a1887f" } },
	{ "potato_hauler",       "hauler",    "POTATO SELLER", "garden",   "stall_potato",                   { 480000, 950000 },                            203, 1.2,    { .kinds = "potato", .dst = "stall_potato" } },
	{ "potato_harvester",    "harvester", "HARVESTER",     "garden",   "potato_workers@2",               { 1500000 },                                   194.5, -2.2, { .field = "field_potato", .color = "8d6e63" } },
	{ "truck_garden",        "truck",     "MARKET TRUCK",  "garden",   "stall_potato",                   { 900000 },                                    182.5, 4.6,  {} },
	{ "truck_garden_loader", "hauler",    "TRUCK LOADER",  "garden",   "truck_garden",                   { 1000000, 2000000 },                          184.5, 1.2,  { .kinds = kFarmGoods, .dst = "truck_garden" } },
	// Food court and burger town
	{ "land_court",   "land",       nullptr,         "garden", "stall_tomato, stall_lettuce", { 740000 },                                       202.5, -2.2, { .target = "court" } },
	{ "court_depot",  "depot",      "DEPOT",         "court",  "fish_rest",                   { 1500000, 1000000, 2000000, 3500000 },           205.6, -4.4, { .kinds = "fish, lettuce, tomato, drumstick, meat, potato" } },
	{ "fish_rest",    "restaurant", "FISH GRILL",    "court",  "land_court",                  { 1200000, 800000, 1500000, 2500000, 4000000 },   209, -8.5,   { .recipe = "fish 1, lettuce 1", .product = "grilled_fish", .roof = "0288d1", .crew = { 600000, 1200000, 2000000 } } },
	{ "grill_rest",   "restaurant", "CHICKEN GRILL", "court",  "fish_rest",                   { 2000000, 1200000, 2200000, 3500000, 5500000 },  216, -8.5,   { .recipe = "drumstick 2, tomato 1", .product = "grilled_chicken", .roof = "ef6c00", .crew = { 900000, 1800000, 3000000 } } },
	{ "steak_rest",   "restaurant", "STEAKHOUSE",    "court",  "grill_rest",                  { 3000000, 2000000, 3500000, 5500000, 8000000 },  223, -8.5,   { .recipe = "meat 2, tomato 1, lettuce 1, potato 1", .product = "steak", .roof = "6d4c41", .crew = { 1300000, 2600000, 4200000 } } },
	{ "fish_rest",    "belt",       "FISH GRILL",    "court",  "",                            { 800000, 1600000 },                              205.5, 1.2,  { .depot = "court_depot" } },
	{ "grill_rest",   "belt",       "CHICKEN GRILL", "court",  "",                            { 1200000, 2400000 },                             212.5, 1.2,  { .depot = "court_depot" } },
	{ "steak_rest",   "belt",       "STEAKHOUSE",    "court",  "",                            { 1800000, 3600000 },                             219.5, 1.2,  { .depot = "court_depot" } },
	{ "land_burger",  "land",       nullptr,         "court",  "steak_rest, fish_rest@2",     { 1000000 },                                      226.5, -2.2, { .target = "burger" } },
	{ "burger_depot", "depot",      "DEPOT",         "burger", "burger_joint",                { 2500000, 1500000, 3000000, 5000000 },           230.6, -4.4, { .kinds = "meat, cheese, bread, tomato, lettuce, potato" } },
	{ "burger_joint", "restaurant", "BURGERS",       "burger", "land_burger",                 { 4500000, 3000000, 5000000, 8000000, 12000000 }, 234, -8.5,   { .recipe = "meat 1, cheese 1, bread 1, tomato 1, lettuce 1, potato 1", .product = "burger", .roof = "e53935", .crew = { 2000000, 4000000, 6500000 } } },
	{ "burger_joint", "belt",       "BURGERS",       "burger", "",                            { 2500000, 5000000 },                             230.5, 1.2,  { .depot = "burger_depot" } },
	{ "pond_d",       "producer",   "FISH POND",     "burger", "burger_joint",                { 2000000, 600000, 1000000, 1600000, 2500000 },   241, -8,     { .product = "fish" } },
	{ "calf_pen_c",   "producer",   "CALF PEN",      "burger", "burger_joint@2",              { 3000000, 900000, 1500000, 2400000, 3800000 },   248, -8,     { .product = "calf" } },
	// Apiary, orchard and sheep farm
	{ "land_apiary",          "land",     nullptr,          "burger",  "calf_pen_c, burger_joint@2",   { 1400000 },                                     250.5, -2.2, { .target = "apiary" } },
	{ "hives_a",              "producer", "APIARY",         "apiary",  "land_apiary",                  { 3000000, 900000, 1500000, 2400000, 3800000 },  256, -8,     { .product = "honey" } },
	{ "stall_honey",          "stall",    "HONEY STALL",    "apiary",  "hives_a",                      { 2500000, 2500000, 5000000, 8000000 },          261, 4.6,    { .product = "honey", .color = "ffb300" } },
	{ "honey_hauler",         "hauler",   "HONEY SELLER",   "apiary",  "stall_honey",                  { 2500000, 5000000 },                            257.5, 1.2,  { .kinds = "honey", .dst = "stall_honey" } },
	{ "hives_b",              "producer", "APIARY",         "apiary",  "hives_a@2, stall_honey",       { 5000000, 1300000, 2100000, 3300000, 5000000 }, 263, -8,     { .product = "honey" } },
	{ "hives_c",              "producer", "APIARY",         "apiary",  "hives_b@2",                    { 8000000, 1800000, 2900000, 4500000, 7000000 }, 270, -8,     { .product = "honey" } },
	{ "truck_apiary",         "truck",    "MARKET TRUCK",   "apiary",  "stall_honey",                  { 5000000 },                                     268, 4.6,    {} },
	{ "truck_apiary_loader",  "hauler",   "TRUCK LOADER",   "apiary",  "truck_apiary",                 { 5500000, 11000000 },                           266, 1.2,    { .kinds = kFarmGoods, .dst = "truck_apiary" } },
	{ "land_orchard",         "land",     nullptr,          "apiary",  "hives_b, stall_honey@2",       { 1900000 },                                     274.5, -2.2, { .target = "orchard" } },
	{ "apple_orchard",        "producer", "APPLE ORCHARD",  "orchard", "land_orchard",                 { 3500000, 1000000, 1700000, 2700000, 4200000 }, 280, -8,     { .product = "apple" } },
	{ "stall_apple",          "stall",    "APPLE STALL",    "orchard", "apple_orchard",                { 2800000, 2800000, 5500000, 9000000 },          282.5, 4.6,  { .product = "apple", .color = "e53935" } },
	{ "fruit_hauler",         "hauler",   "APPLE SELLER",   "orchard", "stall_apple",                  { 3000000, 6000000 },                            285.5, 1.2,  { .kinds = "apple", .dst = "stall_apple" } },
	{ "orange_orchard",       "producer", "ORANGE ORCHARD", "orchard", "apple_orchard@2, stall_apple", { 5000000, 1300000, 2100000, 3300000, 5000000 }, 287, -8,     { .product = "orange" } },
	{ "stall_orange",         "stall",    "ORANGE STALL",   "orchard", "orange_orchard",               { 3200000, 3200000, 6000000, 9500000 },          289, 4.6,    { .product = "orange", .color = "fb8c00" } },
	{ "orange_hauler",        "hauler",   "ORANGE SELLER",  "orchard", "stall_orange",                 { 3000000, 6000000 },                            279, 1.2,    { .kinds = "orange", .dst = "stall_orange" } },
	{ "juice_plant",          "machine",  "JUICE PRESS",    "orchard", "orange_orchard",               { 7000000, 4500000, 9000000, 15000000 },         295, -8.5,   { .recipe = "apple 2, orange 2", .product = "juice", .yield = 2, .roof = "ff9800", .flavors = "apple_juice: apple 2; orange_juice: orange 2" } },
	{ "juice_feeder",         "hauler",   "JUICE HELPER",   "orchard", "juice_plant",                  { 3500000, 7000000 },                            292, 1.2,    { .kinds = "apple, orange", .dst = "juice_plant" } },
	{ "stall_juice",          "stall",    "JUICE STALL",    "orchard", "juice_plant",                  { 4500000, 4500000, 9000000, 15000000 },         295.5, 4.6,  { .product = "apple_juice", .products = "apple_juice, orange_juice", .color = "ffa726" } },
	{ "juice_hauler",         "hauler",   "JUICE SELLER",   "orchard", "stall_juice",                  { 4000000, 8000000 },                            298.5, 1.2,  { .kinds = "apple_juice, orange_juice", .dst = "stall_juice" } },
	{ "truck_orchard",        "truck",    "MARKET TRUCK",   "orchard", "stall_juice",                  { 6000000 },                                     277, 4.6,    {} },
	{ "truck_orchard_loader", "hauler",   "TRUCK LOADER",   "orchard", "truck_orchard",                { 6500000, 13000000 },                           277, -2.2,   { .kinds = kFarmGoods, .dst = "truck_orchard" } },
	{ "land_wool",            "land",     nullptr,          "orchard", "stall_juice, stall_orange@2",  { 2600000 },                                     298.5, -2.2, { .target = "wool" } },
	{ "sheep_a",              "producer", "SHEEP SHED",     "wool",    "land_wool",                    { 4500000, 1200000, 2000000, 3200000, 5000000 }, 305, -8,     { .product = "wool" } },
	{ "stall_wool",           "stall",    "WOOL STALL",     "wool",    "sheep_a",                      { 3500000, 3500000, 7000000, 11000000 },         304, 4.6,    { .product = "wool", .color = "eceff1" } },
	{ "wool_hauler",          "hauler",   "WOOL SELLER",    "wool",    "stall_wool",                   { 3500000, 7000000 },                            307, 1.2,    { .kinds = "wool", .dst = "stall_wool" } },
	{ "sheep_b",              "producer", "SHEEP SHED",     "wool",    "sheep_a@2, stall_wool",        { 6500000, 1600000, 2600000, 4100000, 6300000 }, 311, -8,     { .product = "wool" } },
	{ "weaver",               "machine",  "WEAVER",         "wool",    "sheep_b",                      { 9000000, 6000000, 12000000, 20000000 },        318, -8.5,   { .recipe = "wool 3", .product = "blanket", .roof = "8e24aa" } },
	{ "weaver_feeder",        "hauler",   "WEAVER HELPER",  "wool",    "weaver",                       { 4500000, 9000000 },                            313, 1.2,    { .kinds = "wool", .dst = "weaver" } },
	{ "stall_blanket",        "stall",    "BLANKET STALL",  "wool",    "weaver",                       { 6000000, 6000000, 12000000, 19000000 },        316.5, 4.6,  { .product = "blanket", .color = "ab47bc" } },
	{ "blanket_hauler",       "hauler",   "BLANKET SELLER", "wool",    "stall_blanket",                { 5500000, 11000000 },                           319.5, 1.2,  { .kinds = "blanket", .dst = "stall_blanket" } },
	{ "truck_wool",           "truck",    "MARKET TRUCK",   "wool",    "stall_blanket",                { 7000000 },                                     310, 4.6,    {} },
	{ "truck_wool_loader",    "hauler",   "TRUCK LOADER",   "wool",    "truck_wool",                   { 7500000, 15000000 },                           310, 1.2,    { .kinds = kFarmGoods, .dst = "truck_wool" } },
	// Diner, coffee farm and the new lands
	{ "land_diner",          "land",     nullptr,          "wool",   "stall_blanket, sheep_b",        { 3500000 },                                        322.5, -2.2, { .target = "diner" } },
	{ "diner_kitchen",       "machine",  "DINER",          "diner",  "land_diner",                    { 12000000, 7000000, 14000000, 24000000 },          331, -8.5,   { .recipe = "honey 1, bread 1, orange_juice 1", .product = "breakfast", .roof = "d32f2f" } },
	{ "diner_bakery",        "machine",  "DINER BAKERY",   "diner",  "diner_kitchen",                 { 0, 5000000, 10000000, 16000000 },                 342.5, -8.5, { .recipe = "flour 1", .product = "bread", .yield = 2, .roof = "ef6c00" } },
	{ "diner_feeder",        "hauler",   "KITCHEN HELPER", "diner",  "diner_kitchen",                 { 6000000, 12000000 },                              328.5, 1.2,  { .kinds = "honey, bread, orange_juice", .dst = "diner_kitchen" } },
	{ "diner_pantry",        "pantry",   "PANTRY VAN",     "diner",  "diner_kitchen",                 { 8000000, 10000000, 16000000 },                    326, -2.2,   { .machines = "diner_kitchen: honey, orange_juice; diner_bakery: flour" } },
	{ "diner_tables",        "tables",   "TABLES",         "diner",  "diner_kitchen",                 { 10000000, 6000000, 9000000, 14000000, 20000000 }, 340, -1,     { .pad = { 335.5, 1.2 } } },
	{ "diner_waiter",        "waiter",   "WAITER",         "diner",  "diner_tables",                  { 7000000, 12000000, 18000000 },                    332.5, 1.2,  {} },
	{ "land_coffee",         "land",     nullptr,          "diner",  "diner_tables, diner_kitchen@2", { 4700000 },                                        346.5, -8.4, { .target = "coffee" } },
	{ "bean_farm_a",         "producer", "COFFEE FARM",    "coffee", "land_coffee",                   { 4000000, 1100000, 1800000, 2900000, 4500000 },    352, -8,     { .product = "bean" } },
	{ "stall_bean",          "stall",    "BEAN STALL",     "coffee", "bean_farm_a",                   { 3000000, 3000000, 6000000, 9500000 },             354.5, 4.6,  { .product = "bean", .color = "8d5a3b" } },
	{ "bean_hauler",         "hauler",   "BEAN SELLER",    "coffee", "stall_bean",                    { 3200000, 6400000 },                               357, 1.2,    { .kinds = "bean", .dst = "stall_bean" } },
	{ "bean_farm_b",         "producer", "COFFEE FARM",    "coffee", "bean_farm_a@2, stall_bean",     { 5500000, 1400000, 2300000, 3600000, 5500000 },    358, -8,     { .product = "bean" } },
	{ "coffee_grinder",      "machine",  "COFFEE GRINDER", "coffee", "bean_farm_b",                   { 7500000, 4800000, 9500000, 16000000 },            367.5, -8.5, { .recipe = "bean 2", .product = "coffee", .roof = "6d4c41" } },
	{ "grinder_feeder",      "hauler",   "GRINDER HELPER", "coffee", "coffee_grinder",                { 3800000, 7600000 },                               365, 1.2,    { .kinds = "bean", .dst = "coffee_grinder" } },
	{ "stall_coffee",        "stall",    "COFFEE STALL",   "coffee", "coffee_grinder",                { 5000000, 5000000, 10000000, 16000000 },           362, 4.6,    { .product = "coffee", .color = "5d4037" } },
	{ "coffee_hauler",       "hauler",   "COFFEE SELLER",  "coffee", "stall_coffee",                  { 4200000, 8400000 },                               370.5, 1.2,  { .kinds = "coffee", .dst = "stall_coffee" } },
	{ "truck_coffee",        "truck",    "MARKET TRUCK",   "coffee", "stall_coffee",                  { 6500000 },                                        350, 4.6,    { .cash = { 352, 2.6 } } },
	{ "truck_coffee_loader", "hauler",   "TRUCK LOADER",   "coffee", "truck_coffee",                  { 7000000, 14000000 },                              348.6, -2.2, { .kinds = kFarmGoods, .dst = "truck_coffee" } },
	{ "ahwa",                "ahwa",     "AHWA",           "coffee", "coffee_grinder",                { 9000000, 3000000, 4500000, 6500000, 9000000, 12000000, 16000000, 21000000 }, 362.8, -11,  { .block = { 356.6, -22.4, 12.4, 9.4 } } },
	{ "ahwa_helper",         "hauler",   "AHWA HELPER",    "coffee", "ahwa",                          { 3000000, 6000000 },                               361.6, -2.2, { .kinds = "coffee", .dst = "ahwa" } },
	{ "land_ext1",           "land",     nullptr,          "coffee", "ahwa",                          { 6000000 },                                        370.5, -2.2, { .target = "ext1" } },
	{ "land_ext2",           "land",     nullptr,          "ext1",   "land_ext1",                     { 7500000 },                                        394.5, -2.2, { .target = "ext2" } },
	{ "land_ext3",           "land",     nullptr,          "ext2",   "land_ext2",                     { 9500000 },                                        418.5, -2.2, { .target = "ext3" } },
	{ "land_ext4",           "land",     nullptr,          "ext3",   "land_ext3",                     { 12000000 },                                       442.5, -2.2, { .target = "ext4" } },
	{ "land_ext5",           "land",     nullptr,          "ext4",   "land_ext4",                     { 15000000 },                                       466.5, -2.2, { .target = "ext5" } },
	{ "land_ext6",           "land",     nullptr,          "ext5",   "land_ext5",                     { 19000000 },                                       490.5, -2.2, { .target = "ext6" } },
	{ "qahwagi",             "qahwagi",  "QAHWAGI",        "coffee", "ahwa",                          { 4000000, 5000000, 7000000, 10000000 },            367.8, 1.2,  {} },
	// Workers' homes and canteen
	{ "worker_homes", "homes",   "WORKERS' HOMES",   "eggs", "land_mill",    { 9000, 6000, 12000, 25000, 50000, 90000, 160000, 260000 }, 0, -20.5, { .block = { -2.9, -30, 7.8, 10.6 } } },
	{ "canteen",      "canteen", "WORKERS' CANTEEN", "eggs", "worker_homes", { 14000, 9000, 18000, 35000, 65000, 110000 }, 12.2, -20.6, { .block = { 4.7, -29.4, 8.1, 9.6 } } },
	// Security, guards and service shops
	{ "security", "security", "SECURITY OFFICE", "service", "land_food", { 3000 }, -72, -28, {} },
};
// clang-format on

struct Service {
	const char *trade;
	float x;
	const char *title;
	std::initializer_list<int> costs; // of the trade's first, second and third shop
	int offset; // rows behind the first
	const char *req;
};
// clang-format off
constexpr Service kServices[] = {
	{ "carpenter", -81, "CARPENTER",        { 400, 8000, 90000 },   0, nullptr        },
	{ "electric",  -75, "ELECTRICIAN",      { 600, 12000, 120000 }, 0, nullptr        },
	{ "vet",       -69, "VET CLINIC",       { 800, 15000, 150000 }, 0, nullptr        },
	{ "pharmacy",  -63, "PHARMACY",         { 500 },                0, nullptr        },
	{ "plumber",   -63, "PLUMBER",          { 2500 },               1, "worker_homes" },
	{ "appliance", -63, "APPLIANCE REPAIR", { 3500 },               2, "worker_homes" },
};
// clang-format on

Array list_of(std::initializer_list<int> numbers) {
	Array list;
	for (int number : numbers)
		list.append(number);
	return list;
}

Array list_of(const String &words) {
	Array list;
	for (const String &word : words.split(", ", false))
		list.append(word);
	return list;
}

Dictionary recipe_of(const String &text) {
	Dictionary recipe;
	for (const String &part : text.split(", ", false))
		recipe[part.get_slice(" ", 0)] = int(part.get_slice(" ", 1).to_int());
	return recipe;
}

template <class Read>
Dictionary groups_of(const String &text, Read read) {
	Dictionary groups;
	for (const String &group : text.split("; ", false))
		groups[group.get_slice(": ", 0)] = read(group.get_slice(": ", 1));
	return groups;
}

// A building covers its own place, so the tile with the price of its next level stands in front of it.
Spot pad_of(const Row &row) {
	if (row.own.pad.z != 0)
		return row.own.pad;
	const String kind = row.kind;
	if (kind == "producer" || kind == "machine" || kind == "depot")
		return { row.x, -2.2f };
	if (kind == "stall" && row.costs.size() > 1)
		return { row.x, 1.2f };
	return {};
}

Dictionary own_keys(const Row &row) {
	const Own &own = row.own;
	const Spot pad = pad_of(row);
	Dictionary keys;
	const auto add = [&keys](const char *key, const char *text, auto read) {
		if (text)
			keys[key] = read(text);
	};
	const auto add_spot = [&keys](const char *key, const Spot &spot) {
		if (spot.z != 0)
			keys[key] = Vector2(spot.x, spot.z);
	};
	const auto add_area = [&keys](const char *key, const Area &area) {
		if (area.width > 0)
			keys[key] = Rect2(area.x, area.z, area.width, area.depth);
	};
	const auto word = [](const String &text) { return text; };
	const auto words = [](const String &text) { return list_of(text); };

	add("crop", own.crop, word);
	add_area("rect", own.rect);
	add_spot("pallet", own.pallet);
	if (own.crop)
		keys["bed"] = FarmData::crop_colors().get(own.crop, Color());
	add("recipe", own.recipe, recipe_of);
	add("product", own.product, word);
	add("products", own.products, words);
	if (own.yield > 0)
		keys["yield"] = own.yield;
	add("roof", own.roof, Color::html);
	add_spot("pad", pad);
	add_spot("cash", own.cash);
	add("flavors", own.flavors, [](const String &text) { return groups_of(text, recipe_of); });
	add("field", own.field, word);
	add("color", own.color, Color::html);
	add("kinds", own.kinds, [](const String &text) { return text == kFarmGoods ? Good::of_farm() : list_of(text); });
	add("dst", own.dst, word);
	add("target", own.target, word);
	add("machines", own.machines, [words](const String &text) { return groups_of(text, words); });
	add_area("block", own.block);
	return keys;
}

void add_row(const Row &row) {
	const Own &own = row.own;
	const String kind = row.kind;
	const Array costs = list_of(row.costs);
	const Array req = list_of(row.req);
	if (kind == "factory")
		FarmData::add_factory(row.id, row.title, row.region, row.x, recipe_of(own.recipe), own.product, Color::html(own.roof), costs, list_of(own.crew), req, own.yield);
	else if (kind == "restaurant")
		FarmData::add_restaurant(row.id, row.title, row.region, row.x, recipe_of(own.recipe), own.product, Color::html(own.roof), costs, list_of(own.crew), req);
	else if (kind == "belt")
		FarmData::add_belt(row.id, row.title, row.region, Vector2(row.x, row.z), own.depot, costs);
	else
		FarmData::add_entry(row.id, kind, row.title ? String(row.title) : Region::title_of(own.target), row.region, Vector2(row.x, row.z), costs, req, own_keys(row));
}

// Twenty levels that grow fast, then forty that grow slowly from the last rounded one.
Array guard_costs() {
	Array costs;
	for (int level = 0; level < 20; level++)
		costs.append(FarmData::to_hundreds(1500.0 * std::pow(1.3, level)));
	double cost = costs[19];
	for (int level = 20; level < 60; level++)
		costs.append(FarmData::to_hundreds(cost *= 1.08));
	return costs;
}

// A trade's next shop stands behind the one before, and needs it.
void add_shops(const Array &service) {
	const String trade = service[0];
	const Array costs = service[3];
	const int offset = service.size() > 4 ? int(service[4]) : 0;
	Dictionary own;
	own["trade"] = trade;
	Array req = service.size() > 5 ? Array(service[5]) : Array();
	for (int i = 0; i < costs.size(); i++) {
		const String id = vformat("svc_%s_%d", trade, i + 1);
		const Vector2 pos(service[1], -8.5f - 6.5f * (offset + i));
		FarmData::add_entry(id, "service", service[2], "service", pos, Array::make(costs[i]), req, own);
		req = Array::make(id);
	}
}

} // namespace

const Array &FarmData::service_rows() {
	static const Array &table = lasting([] {
		Array rows;
		for (const Service &service : kServices) {
			Array row = Array::make(service.trade, service.x, service.title, list_of(service.costs));
			if (service.req) {
				row.append(service.offset);
				row.append(list_of(service.req));
			}
			rows.append(row);
		}
		return rows;
	}());
	return table;
}

void FarmData::catalog_first() {
	for (const Row &row : kFirstRegions)
		add_row(row);
	catalog_later();
	add_entry("final", "final", "VAZI RIDIZA", "eggs", Vector2(0, -14), Array::make(8000000), list_of("burger_joint@3, steak_rest@3"), Dictionary());
}

void FarmData::catalog_later() {
	for (const Row &row : kLaterRegions)
		add_row(row);
	const Vector2 guard_post(-65, -28);
	Dictionary own;
	own["pad"] = guard_post;
	add_entry("guards", "guards", "GUARD", "service", guard_post, guard_costs(), Array::make("security"), own);
	for (int i = 0; i < service_rows().size(); i++)
		add_shops(service_rows()[i]);
}

} // namespace godot
