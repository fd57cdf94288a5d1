#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <optional>
#include <unordered_set>
#include <vector>

namespace godot {

class World;

// Takes the farm's camera for a flight: down to the farmer when a farm has been loaded, or over new land while its
// buildings pop up. A child of the world, so each frame it finds the camera where it would rest.
//
// Signal `finished(kind)`, "intro" or "land", for every flight that began.
class Cinematic : public Node {
	GDCLASS(Cinematic, Node)

public:
	void intro(bool long_one);
	void land(const String &p_region); // the world's `land_cinematic_done` follows, also without a flight
	void skip(); // eases back
	void finish(); // at once

	void _process(double delta) override;
	void _input(const Ref<InputEvent> &event) override;

	World *world = nullptr;
	bool playing = false;

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	enum class Kind { INTRO, LAND };
	static bool should_skip();
	void begin(Kind p_kind, float seconds);
	void apply(); // sets the pose for the time `t`
	void place_camera(const Transform3D &pose);
	Transform3D rest_transform() const;
	Transform3D intro_pose() const;
	Transform3D land_pose() const;

	Kind kind = Kind::INTRO;
	float t = 0, duration = 0;
	Basis rest_basis;
	Transform3D intro_from; // relative to the farmer
	float swing = 0; // radians round the farmer
	String region;
	Transform3D land_shot;
	std::optional<Transform3D> land_from; // where it cut another flight short
	std::optional<Transform3D> skip_from;
	float skip_t = 0;

	// What is new on the land
	struct Pop {
		WeakNode<Node3D> node;
		float at_s;
	};
	std::vector<Node3D *> newcomers() const;
	void plan_pops();
	void step_pops();
	void settle_pops();
	std::unordered_set<uint64_t, IdHash> before; // the world's children when the flight began
	std::vector<Pop> pops;
	bool pops_started = false;
};

} // namespace godot
