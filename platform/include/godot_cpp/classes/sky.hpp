#pragma once
// A background that surrounds the world; its material says how it looks.

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/classes/resource.hpp>

namespace godot {

class Material;

class Sky : public Resource {
	ENGINE_CLASS(Sky, Resource)

protected:
	static void _bind_methods();

public:
	void set_material(const Ref<Material> &p_material) { material = p_material; }
	Ref<Material> get_material() const { return material; }

private:
	Ref<Material> material;
};

} // namespace godot
