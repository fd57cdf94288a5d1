#pragma once

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>

namespace godot {

// What stands on the shared map, round and between the farms. All of it is baked.
class MapModels {
public:
	// Roads run along x
	static constexpr float kPieceLength = 20; // of road and pavement
	static Node3D *road(float width);
	static Node3D *crossing(float width);
	static Node3D *middle_crossing(float width);

	// Mountains
	static constexpr int kRockVariants = 3;
	static Node3D *rock(int variant, const Color &color);
	static Node3D *cliff();
	static Node3D *peak();
	static Node3D *waterfall_wall();

	// Desert
	static Node3D *dune(const Color &sand);
	static Node3D *palm();
	static Node3D *cactus();
	static Node3D *camel();
	static Node3D *oasis();

	// City
	static constexpr int kCityBuildings = 6;
	static Node3D *pavement();
	static Node3D *street();
	static Node3D *lamp_post();
	static Node3D *lamp_glass();
	static Node3D *light_pool();
	static Node3D *city_building(int variant);
	static Node3D *car(const Color &paint);

	// Volcano
	static Node3D *dead_tree();
	static Node3D *dark_cliff();
	static Node3D *lava_pool();
	static Node3D *lava_segment(); // along z
	static Node3D *volcano();
	static Node3D *crater();

	static Ref<StandardMaterial3D> glow_material(); // a new one: shows a baked mesh's colours whatever the light
};

} // namespace godot
