// Classes that tools count and search for, and that nothing here makes.

#include <godot_cpp/classes/animation_player.hpp>
#include <godot_cpp/classes/gpu_particles3d.hpp>

namespace godot {

ENGINE_CLASS_IMPL(GPUParticles3D)
ENGINE_CLASS_IMPL(AnimationPlayer)

} // namespace godot
