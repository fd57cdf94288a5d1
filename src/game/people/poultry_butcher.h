#pragma once

#include "game/people/machine_crew.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

struct Particles;

// The chicken machine's crew: takes a hen to the table, kills and plucks it, cuts it in three and carries the pieces over.
class PoultryButcher : public MachineCrew {
	GDCLASS(PoultryButcher, Walker)

public:
	enum class State { WAITING, TAKING_HEN, CARRYING_HEN, KILLING, PLUCKING, CUTTING, DELIVERING };

	static Node3D *piece_model();
	static Node3D *tray_model();

	void _ready() override;
	void _setup();
	void _process(double delta) override;
	void animate(float dt) override;

	State state = State::WAITING;
	Node3D *pieces[3] = {}; // one for each cut

protected:
	static void _bind_methods();

private:
	void _enter(State next, std::initializer_list<Vector3> way = {});
	void _wait(float dt);
	void _grab_hen(float dt);
	void _lay_hen(float dt);
	void _kill(float dt);
	void _pluck(float dt);
	void _cut(float dt);
	void _cut_piece(int i);

	void _splash(const Vector3 &at, int drops);
	void _shed_feathers(const Vector3 &at);
	void _burst(Particles particles, const Color &color, const Vector3 &at);

	Node3D *_hen = nullptr; // until it is plucked
	Node3D *_hen_body = nullptr;
	Node3D *_plucked = nullptr; // one for all hens
	bool _bled = false;
	int _cuts = 0;
};

} // namespace godot
