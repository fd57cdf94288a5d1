#pragma once

#include "game/people/machine_crew.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

class CPUParticles3D;

// A grill's crew: lays one or two pieces of his machine's product on the grill, flips them, plates them and carries the
// plate over.
class GrillCook : public MachineCrew {
	GDCLASS(GrillCook, Walker)

public:
	enum class State { WAITING, TAKING_PIECE, CARRYING_PIECE, FIRST_SIDE, FLIPPING, SECOND_SIDE, PLATING, DELIVERING };
	static constexpr int kPlaces = 2;
	struct Portion {
		Node3D *place = nullptr; // on the grill; holds the next two
		Node3D *raw = nullptr, *done = nullptr;
		Node3D *dish = nullptr; // on the plate
	};

	void _ready() override;
	void _setup();
	void _process(double delta) override;
	void animate(float dt) override;

	State state = State::WAITING;
	Portion portions[kPlaces];

protected:
	static void _bind_methods();

private:
	Node3D *_food(const char *key, Node3D *(*build)(const String &), Node3D *parent) const;
	Node3D *_build_plate();
	CPUParticles3D *_grill_fx(const Color &color, float radius, int amount, float lifetime_s, float rise, const Vector3 &gravity);

	void _enter(State next, std::initializer_list<Vector3> way = {});
	void _wait(float dt);
	void _take_piece(float dt);
	void _lay_pieces(float dt);
	void _grill(float dt);
	void _flip();
	void _turn_tongs(float dt);
	void _plate(float dt);
	void _set_sizzling(bool on);

	Node3D *_in_hand = nullptr; // the raw piece
	CPUParticles3D *_sparks = nullptr, *_smoke = nullptr;
	int _on_grill = 0; // portions of this round
	bool _lifted = false; // they are on their way to the plate
};

} // namespace godot
