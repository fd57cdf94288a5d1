#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>

#include <array>
#include <map>
#include <memory>
#include <vector>

namespace godot {

class Label3D;
class Node3D;
class WaterWorker;
class World;

// The tank beside one working place. A unit of water is one carried good.
struct WaterTank {
	enum Kind { FIELD, TREES, ANIMALS, MACHINE, KITCHEN, AHWA };

	double level() const;
	void set_level(double units); // from empty to full
	double fullness() const { return level() / cap; }
	double free_space() const { return cap - level() - reserved; }
	Vector3 barrel_pos() const { return at + Vector3(0.75f, 0, -0.35f); }
	void refresh_label();

	WeakNode<Node3D> node; // the place
	Kind kind = FIELD;
	String title; // of the place; may be empty
	Vector3 at; // where a worker stands to pour
	double cap = 0;
	int reserved = 0; // units that workers are bringing
	float dry_t = 0; // seconds since it ran empty
	Dictionary gauge; // holds the level. It is also the place's meta "water", which the cores read.
	WeakNode<Label3D> label;
	int shown = -1; // the percentage on the label
};

// The farm's water: tanks that the working places drain, and the lake from which water workers fill them.
// None of this is saved: every farm is loaded with full tanks.
class FarmWater : public Node {
	GDCLASS(FarmWater, Node)

public:
	using Tank = std::shared_ptr<WaterTank>; // a worker on the way may outlast its place
	struct Status {
		int low = 0; // tanks below 30 %
		std::vector<Tank> dry; // for more than 20 s
		int total = 0;
	};

	void _ready() override;
	void _process(double delta) override; // called by the slow tick

	static bool is_dry(const Node *place); // false without a tank
	static void use_water(Node *place, float amount);
	Tank tank_of(const Node *place) const; // or null
	Status status() const;
	bool shortage() const { return _short_on; } // a tank was below half in the last three minutes

	// --- Water workers ---
	static Dictionary worker_look();
	void set_watermen(const String &staff_id, const Vector3 &at); // hires one
	void line_up(); // puts all of them at their waiting spots, when a farm is loaded
	int worker_count() const { return workers.count(); }
	Tank best_tank(const Vector3 &from) const; // null when none needs water
	Vector3 fill_spot(float x) const; // on the nearest jetty
	Vector3 idle_spot(int worker) const;
	Array corners_between(const Vector3 &from, const Vector3 &to); // of the way round the buildings

	// --- Lake and tanks as they are seen (farm_water_models.cpp) ---
	static Node3D *tank_model();
	static Node3D *jetty_model(); // reaches from the shore towards -z
	static float footing(float z); // the height of somebody on the way out onto a jetty
	static Node3D *lake_model(float west, float east); // in the world's own space
	void build_lake(); // behind the owned regions; rebuilt only when their span has changed
	static std::vector<float> jetties_between(float west, float east); // their x

	World *world = nullptr;
	std::vector<Tank> tanks;
	WeakList<WaterWorker> workers;
	WeakNode<Node3D> lake;
	float lake_lo = 0, lake_hi = 0; // x of its west and east ends

protected:
	static void _bind_methods() {}

private:
	bool _sync_tanks(); // returns whether one came, went or moved
	void _add_tank(Node3D *place, WaterTank::Kind kind);
	String _place_title(const Node *place) const;
	bool _is_tended(const WaterTank &tank) const;
	void _watch_shortage();
	void _drain();
	void _time_drought(WaterTank &tank);
	void _log() const;

	void _show_tanks();

	std::map<std::array<int, 4>, Array> _corners; // by the x and z of both ends: workers walk the same ways all day
	size_t _buildings = 0; // how many there were when these were found

	Ref<Mesh> tank_mesh;
	Node3D *tank_view = nullptr; // all tanks
	float _scan_t = 0, _use_t = 0, _log_t = 30; // until each is due
	float _alert_cd = 0; // until the next toast may show
	float _short_hold = 0; // seconds for which the shortage still holds
	bool _short_on = false;
};

} // namespace godot
