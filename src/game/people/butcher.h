#pragma once

#include "game/people/machine_crew.h"
#include "support/weak_node.h"

#include <godot_cpp/core/class_db.hpp>

#include <optional>

namespace godot {

class MeshInstance3D;

// The meat machine's crew: leads a calf to the hook, stuns it, hoists it, cuts it in four and carries the meat over.
// The calf is a model of his own; the machine takes the real ones from its pile.
class Butcher : public MachineCrew {
	GDCLASS(Butcher, Walker)

public:
	enum class State { WAITING, FETCHING, LEADING, STUNNING, TAKING_HOOK, HOOKING, HOISTING, CUTTING, LOADING, DELIVERING };

	static Node3D *tray_model();
	static Node3D *hook_model();
	static Node3D *hide_model();

	~Butcher();
	void _ready() override;
	void _setup();
	void _process(double delta) override;
	void animate(float dt) override;

	State state = State::WAITING;
	WeakNode<Node3D> carcass; // one for all calves; between two of them it is outside the tree
	Node3D *chunks[4] = {}; // one for each cut

protected:
	static void _bind_methods();

private:
	enum class HookStage { RAIL, HAND, CALF };
	struct Calf {
		Node3D *holder = nullptr; // of the rig, and later of the carcass
		Node3D *rig = nullptr;
		Node3D *legs[4] = {}; // the front pair first
		Node3D *head = nullptr;
		float leg_phase = 0;
		bool led_off = false, bled = false;
		int cuts = 0;
		Transform3D downed; // the holder's, when it lay on its side
	};

	void _enter(State next, std::initializer_list<Vector3> way = {});
	void _work(float dt);
	void _wait(float dt);
	void _spawn_calf();
	void _lead_step(float dt);
	bool _walk_with_calf(float dt);
	void _stun_step(float dt);
	void _take_hook(float dt);
	void _hook_calf(float dt);
	void _hoist_step(float dt);
	void _cut_step(float dt);
	void _skin();
	void _cut_part(int i);
	void _load_tray(float dt);

	bool _calf_move(const Vector3 &target, float pace, std::optional<float> yaw, float dt);
	void _calf_legs(bool moving, float front, float hind, float dt);
	void _turn_calf(const Basis &turn, const Vector3 &point, const Vector3 &stays_at);
	Vector3 _on_calf(const Vector3 &point) const;
	Vector3 _in_left_hand(float reach) const;

	void _hook_step();
	void _clean_up();
	void _splash(const Vector3 &at, int drops);

	Calf _calf;
	HookStage _hook_stage = HookStage::RAIL;
	Node3D *_coil = nullptr, *_leash = nullptr, *_chain = nullptr, *_hook = nullptr, *_hide = nullptr;
	MeshInstance3D *_stun_pool = nullptr, *_hang_pool = nullptr;
};

} // namespace godot
