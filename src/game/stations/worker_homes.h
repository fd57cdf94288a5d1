#pragma once

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <vector>

namespace godot {

class Label3D;
class MeshInstance3D;
class World;

// Where the staff sleep: bunks, a lamp and a television that show who is in.
// Set world, site, site_scale and level before it enters the tree.
class WorkerHomes : public Node3D {
	GDCLASS(WorkerHomes, Node3D)

public:
	void _ready() override;
	void _process(double delta) override;
	void set_level(int p_level);

	int beds() const; // more than are shown
	float rest_quality() const; // 1 in an undamaged house of a low level that has a bed for everybody
	Vector3 entry_point() const;

	// The repair services find these by name.
	Array svc_trades() const;
	void set_broken(const String &trade, bool on);
	Vector3 svc_anchor() const;
	Vector3 svc_spot() const;
	Vector3 svc_damage_pos(const String &trade) const; // in the building's frame

	World *world = nullptr;
	Vector3 site = Vector3(1, 0, -25);
	float site_scale = 1;
	int level = 1;
	int sleepers = 0; // the schedule counts these two
	int at_home = 0; // asleep or awake
	Dictionary issues; // trade: true, while something of that trade is broken

protected:
	static void _bind_methods();

private:
	void _add_signs();
	void _add_lamp_and_screen();
	void _show_sleepers();
	void _light_lamp();
	void _run_television();

	Node3D *_building = nullptr;
	std::vector<Node3D *> _figures; // one per bunk
	Label3D *_zzz = nullptr;
	MeshInstance3D *_bulb = nullptr, *_screen = nullptr;
	Ref<StandardMaterial3D> _dark, _picture; // what is switched off; the running television
	float _refresh_s = 0;
};

} // namespace godot
