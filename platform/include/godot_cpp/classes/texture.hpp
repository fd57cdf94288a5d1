#pragma once
// What a material or a control can show as a picture.

#include <godot_cpp/classes/resource.hpp>

namespace godot {

class Texture : public Resource {
	ENGINE_CLASS(Texture, Resource)

protected:
	static void _bind_methods() {}
};

} // namespace godot
