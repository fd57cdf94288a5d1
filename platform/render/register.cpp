// What the drawing side adds to the class database, parents first.

#include <godot_cpp/classes/animation_player.hpp>
#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/base_material3d.hpp>
#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/capsule_mesh.hpp>
#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/geometry_instance3d.hpp>
#include <godot_cpp/classes/gpu_particles3d.hpp>
#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/gradient_texture2d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/mesh.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/omni_light3d.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/primitive_mesh.hpp>
#include <godot_cpp/classes/prism_mesh.hpp>
#include <godot_cpp/classes/procedural_sky_material.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/rendering_device.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/sky.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/spot_light3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/surface_tool.hpp>
#include <godot_cpp/classes/texture.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/visual_instance3d.hpp>
#include <godot_cpp/classes/world_environment.hpp>
#include <godot_cpp/core/class_db.hpp>

#include "render/image_files.h"
#include "render/renderer.h"
#include "render/shader_file.h"
#include "scene/frame.h"

namespace godot {

void register_render_classes() {
	GDREGISTER_CLASS(Image)
	GDREGISTER_CLASS(Texture)
	GDREGISTER_CLASS(Texture2D)
	GDREGISTER_CLASS(ImageTexture)
	GDREGISTER_CLASS(Gradient)
	GDREGISTER_CLASS(GradientTexture2D)

	GDREGISTER_CLASS(Shader)
	GDREGISTER_CLASS(Material)
	GDREGISTER_CLASS(BaseMaterial3D)
	GDREGISTER_CLASS(StandardMaterial3D)
	GDREGISTER_CLASS(ShaderMaterial)

	GDREGISTER_CLASS(Mesh)
	GDREGISTER_CLASS(ArrayMesh)
	GDREGISTER_CLASS(PrimitiveMesh)
	GDREGISTER_CLASS(BoxMesh)
	GDREGISTER_CLASS(SphereMesh)
	GDREGISTER_CLASS(CylinderMesh)
	GDREGISTER_CLASS(CapsuleMesh)
	GDREGISTER_CLASS(TorusMesh)
	GDREGISTER_CLASS(PlaneMesh)
	GDREGISTER_CLASS(QuadMesh)
	GDREGISTER_CLASS(PrismMesh)
	GDREGISTER_CLASS(MultiMesh)
	GDREGISTER_CLASS(SurfaceTool)

	GDREGISTER_CLASS(VisualInstance3D)
	GDREGISTER_CLASS(GeometryInstance3D)
	GDREGISTER_CLASS(MeshInstance3D)
	GDREGISTER_CLASS(MultiMeshInstance3D)
	GDREGISTER_CLASS(CPUParticles3D)
	GDREGISTER_CLASS(GPUParticles3D)
	GDREGISTER_CLASS(Label3D)

	GDREGISTER_CLASS(Sky)
	GDREGISTER_CLASS(ProceduralSkyMaterial)
	GDREGISTER_CLASS(Environment)
	GDREGISTER_CLASS(WorldEnvironment)
	GDREGISTER_ABSTRACT_CLASS(Light3D)
	GDREGISTER_CLASS(DirectionalLight3D)
	GDREGISTER_CLASS(OmniLight3D)
	GDREGISTER_CLASS(SpotLight3D)
	GDREGISTER_CLASS(Camera3D)

	GDREGISTER_CLASS(ViewportTexture)
	GDREGISTER_CLASS(SubViewport)
	GDREGISTER_ABSTRACT_CLASS(RenderingDevice)
	GDREGISTER_CLASS(RenderingServer)
	GDREGISTER_CLASS(DisplayServer)
	GDREGISTER_CLASS(AnimationPlayer)

	frame_hooks().draw.push_back([](SceneTree *) { render::draw_frame(); });

	register_image_loaders();
	register_shader_loader();
}

} // namespace godot
