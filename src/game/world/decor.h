#pragma once

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class World;

// What the player buys to make the farm charming.
class Decor : public RefCounted {
	GDCLASS(Decor, RefCounted)

public:
	// --- Catalogue and rules (decor.cpp). A placed decoration is a record { type, x, z }. ---
	static constexpr int kMostCharm = 50;
	static const Dictionary &catalog(); // id: { name, charm, price, r, coop (only some) }, in the order shown to the player
	static int64_t price_for(const String &id, int owned); // of one more
	static int charm_total(const Array &placed);
	static String gain(const String &id, int charm); // what one more adds to a farm that has this much charm
	static Vector2 place_of(const Dictionary &record);
	static Vector3 find_spot(const World *world, float near_x, const String &id); // on the customers' lawn; or nowhere
	static bool spot_ok(const World *world, const Vector3 &p, const std::vector<float> &lanes, float r);
	static bool is_in_a_lane(const World *world, const Dictionary &record); // of customers or trucks

	// --- Models (game/models/decor_models*.cpp) ---
	static Node3D *build(const String &id, const Ref<Material> &lamp_material); // empty for an unknown id
	static void animate(Node3D *node); // the fountain's jet and the windmill's sails, once it is in the tree
	static Ref<Material> water_material();
	static Vector3 hub_offset() { return { 0, 3.78f, 0.98f }; } // of the windmill's sails
	static void reset_statics();

	static MeshInstance3D *strut(Node3D *parent, const Vector3 &a, const Vector3 &b, float width, float height, const Color &color); // a bar from a to b
	static void window(Node3D *parent, float yaw, float y, float distance, float tilt, float width, const Color &shutter); // on a tower's wall

protected:
	static void _bind_methods() {}
};

} // namespace godot
