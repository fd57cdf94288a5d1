#pragma once
// Gives the 3D world of its viewport an environment.

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/ref.hpp>

namespace godot {

class Environment;

namespace render {
struct World3D;
}

class WorldEnvironment : public Node {
	ENGINE_CLASS(WorldEnvironment, Node)

protected:
	static void _bind_methods();

public:
	void set_environment(const Ref<Environment> &p_environment) { environment = p_environment; }
	Ref<Environment> get_environment() const { return environment; }

	void _attach() override;
	void _detach() override;
	void _join(render::World3D *p_world); // null: none

private:
	render::World3D *world = nullptr;
	Ref<Environment> environment;
};

} // namespace godot
