#pragma once

#include <godot_cpp/classes/mesh_instance3d.hpp>

#include <memory>

namespace godot {

class Producer;

// What a producer's animals look like and do. They are its children, and all points are in its frame.
// This plain one is for the places that keep none.
class Yard {
public:
	static std::unique_ptr<Yard> of(Producer &producer);
	virtual ~Yard() = default;
	static MeshInstance3D *fish(int number); // baked; its colour depends on the number

	virtual Node3D *add_animal() { return memnew(Node3D); } // the caller adds it to the producer
	virtual void forget_last() {} // called before the last one is freed
	virtual void animate(float dt) {}

	// Only animals on legs
	virtual Node3D *hold(const Vector3 &near, float seconds) { return nullptr; }
	virtual void shear(const Node3D *sheep) {}
	virtual void regrow(float dt) {}

protected:
	// An animal's node round its model, somewhere in the yard and looking anywhere
	static Node3D *stand(Node3D *model, const Vector3 &at);

private:
	static std::unique_ptr<Yard> herd_of(Producer &producer); // yard_herd.cpp
};

} // namespace godot
