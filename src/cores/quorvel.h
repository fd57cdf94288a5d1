#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/geometry_instance3d.hpp>
#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/typed_array.hpp>

#include <unordered_map>
#include <vector>

namespace godot {

class StackCore;
class WalkerCore;

// What all cores share: what the camera sees, the slow-tick queue, the poses of instanced bodies,
// and the number work behind baked meshes and the ground.
class Quorvel : public Object {
	GDCLASS(Quorvel, Object)

protected:
	static void _bind_methods();

public:
	// View: the ground rectangle (x, z) that the camera shows. Everything is in view until the first one is set.
	static void set_view(const Rect2 &r) { view = r; }
	static const Rect2 &view_rect() { return view; }
	static float view_moved(const Rect2 &before); // by how many metres
	static bool in_view(const Vector3 &p, float margin) {
		return p.x >= view.position.x - margin && p.x < view.position.x + view.size.x + margin &&
				p.z >= view.position.y - margin && p.z < view.position.y + view.size.y + margin;
	}
	// The time that a node should work off now: 0 out of view, until `step` seconds have added up.
	static float view_dt(Node3D *node, float dt, float margin, float step);
	static void forget_unseen(); // drops the times that have added up
	// Index of the square (centre x, half side, centre z) that holds `p`, or -1. Of several, the one with the nearest centre.
	static int32_t square_at(const PackedVector3Array &squares, const Vector3 &p);

	// Slow tick: members are served a quarter at a time, each with the game time since its last turn.
	// Joining switches the node's own `_process` off, so join in `_ready` or later.
	using SlowCall = void (*)(Node *node, double elapsed_s);
	static void slow_add(Node *n);
	static void slow_add_cb(Node *n, SlowCall call);
	static void slow_tick(double dt);
	static int slow_count();

	// Instanced bodies: one MultiMesh instance draws a whole person or animal, whose pose is copied from its nodes.
	// `own` draws it where no crowd does, `body` is where its mesh stands, `shadow` (may be null) casts its shadow in the crowd.
	struct Pose;
	static void pose_add(MultiMeshInstance3D *own, Node3D *body, const Array &limbs, const Ref<Mesh> &shadow);
	static void pose_clear();
	static int pose_count();
	static void sync_poses(double dt); // once a frame
	// `parts`: body, left leg, right leg, left arm, right arm. `moving`: 0 standing to 1 full speed.
	static void swing_limbs(Node3D *const parts[5], float phase, float moving, bool carrying);
	static void animate_parts(const Array &parts, float phase, float moving, bool carrying);
	static void push_moving(const Ref<MultiMesh> &mm, const Array &owners);

	// Meshes and ground
	// Merges the vertices of a mesh surface that share a cell of a grid, `cells` along the longest side.
	static void simplify(Array arrays, int32_t cells);
	// The two pictures from which the ground shader mixes its pattern, out of a 128 x 128 noise tile.
	static Array ground_tables(const PackedByteArray &noise);

	static void reset_statics();

	static constexpr float kEverywhere = 1000000;
	inline static Rect2 view = Rect2(-kEverywhere, -kEverywhere, 2 * kEverywhere, 2 * kEverywhere);
};

// Decides what a walker does: asked every frame, or now and then while nobody sees the walker.
class WalkerBrain : public RefCounted {
	GDCLASS(WalkerBrain, RefCounted)

protected:
	static void _bind_methods() {}

public:
	virtual void think(float dt) {}

	WalkerCore *walker = nullptr; // holds this brain
};

// Every person: walks along a path, turns and swings its limbs, and costs next to nothing out of view.
// Each frame a brain or subclass calls `lod` and `rest_step`, does its own work, then calls `core_step` and `core_animate`.
class WalkerCore : public Node3D {
	GDCLASS(WalkerCore, Node3D)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	~WalkerCore();
	void _process(double delta) override;

	void core_bind(Node3D *p_model, Object *stack, const Array &p_parts);
	void set_brain(const Ref<WalkerBrain> &b);
	Ref<WalkerBrain> get_brain() const { return brain; }

	void walk_to(const Array &points);
	void walk_by(std::initializer_list<Vector3> points); // walk_to for C++ callers
	bool arrived() const { return path.is_empty(); }
	void face(const Vector3 &dir, float dt);
	// True when the walker moved in view and needs to be animated.
	bool core_step(float dt);
	void core_animate(float dt, bool carrying);
	// Parks the walker when it is out of view; `tick_far` drives it from then on.
	float lod(float dt);
	// True while the schedule has control of the walker.
	bool rest_step(float dt);
	// Called by `rest_step` with the time since the last call.
	virtual bool rest_due(float t) { return false; }
	int carried_count() const;
	bool is_seen() const; // near enough to the view to be turned and animated

	static void tick_far(double dt);
	static void look_for_parked(); // wakes those that the view has reached; call it when that has changed
	static int far_count();

	void set_far_skip(bool v) { far_skip = v; }
	static void set_boost(float v) { boost = v; }
	void set_speed(float v) { speed = v; }
	float get_speed() const { return speed; }
	void set_rest_mult(float v) { rest_mult = v; }
	float get_rest_mult() const { return rest_mult; }
	void set_cover_speed(float v) { cover_speed = v; }
	float get_cover_speed() const { return cover_speed; }
	void set_phase(float v) { _phase = v; }
	float get_phase() const { return _phase; }
	void set_velocity(const Vector3 &v) { velocity = v; }
	Vector3 get_velocity() const { return velocity; }
	void set_path(const Array &v) { path = TypedArray<Vector3>(v); }
	Array get_path() const { return path; } // hides the node's path: ask for that through Node::get_path
	void set_idle(bool v) { _idle = v; }
	bool get_idle() const { return _idle; }
	void set_idle_count(int32_t v) { _idle_count = v; }
	int32_t get_idle_count() const { return _idle_count; }
	void set_rest_wait(float v) { rest_wait = v; }
	float get_rest_wait() const { return rest_wait; }

	static void reset_statics();
	inline static float boost = 1.0f; // factor on everybody's speed

	float speed = 3.4f; // metres a second, times the three factors
	float rest_mult = 1.0f;
	float cover_speed = 1.0f;
	float _phase = 0; // of the walk cycle
	Vector3 velocity;
	TypedArray<Vector3> path; // points still to reach, in the parent's frame
	bool _idle = false; // stood still at the last move, carrying that many goods
	int32_t _idle_count = -1;
	float rest_wait = 0; // seconds between two rest checks
	bool far_skip = false; // out of view it stands still
	Ref<WalkerBrain> brain;
	// Child nodes, made by the game class
	Node3D *model = nullptr;
	StackCore *stack_core = nullptr;
	Node3D *parts[5] = {};

private:
	void _far_step(float t);
	float _pace() const { return speed * rest_mult * cover_speed * boost; }
	void _wake();

	float _far_step_s = 0;
	float _rest_s = 0;
	bool _parked = false; // its own processing is off because nobody sees it
	bool _listed = false; // it is in the list of far walkers
	bool _far_ticking = false;
	double _far_last = 0;
};

// Hides geometry that is out of view and drops shadows too far off to matter, a share of it each frame.
class ShadowCullCore : public Node {
	GDCLASS(ShadowCullCore, Node)

protected:
	static void _bind_methods();

public:
	// `mid`: middle of the node's bounds from its position; `half`: their half extent on the ground;
	// `reach`: how far outside the view its shadow still falls into it.
	// A node that comes back, as customers do from their pool, keeps its record.
	void add_caster(GeometryInstance3D *g, float reach, const Vector3 &mid, float half, bool casts);
	void tick(double dt, const Vector3 &cam, bool has_cam);
	int caster_count() const { return int(_casters.size()); }

	void set_max_dist(float v) { max_dist = v; }
	float get_max_dist() const { return max_dist; }

	Node *scene_root = nullptr; // for the game class: the world whose geometry it registers
	float max_dist = 30.0f; // added to a caster's reach when measured from the camera

private:
	struct Caster {
		uint64_t id;
		GeometryInstance3D *node;
		float reach, half;
		Vector3 mid;
		bool shadow_off = false; // by us
		bool casts; // cleared when the game itself has switched the shadow off
		bool hidden = false; // by us, and only for the renderer
	};
	void _drop(uint32_t place);
	void _cull(Caster &c, const Rect2 &view) const;
	void _shade(Caster &c, const Rect2 &view, const Vector3 &cam, bool has_cam) const;

	std::vector<Caster> _casters;
	std::unordered_map<uint64_t, uint32_t, IdHash> _places; // in `_casters`, by id
	Rect2 _last_view;
	uint32_t _cursor = 0;
};

} // namespace godot
