#pragma once

#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class FarmSky;
class Mesh;

// Stars round the camera and fireflies round the farmer, on clear nights. A child of the sky; shaders do all the moving.
class NightFx : public Node3D {
	GDCLASS(NightFx, Node3D)

public:
	void _ready() override;
	void _process(double delta) override;

	struct Layer {
		MultiMeshInstance3D *node = nullptr;
		Ref<ShaderMaterial> material;
		float amount = -1; // as the material has it

		void set_amount(float target);
	};
	Layer stars, flies;

protected:
	static void _bind_methods() {}

private:
	Layer make_layer(const Ref<Mesh> &quad, int count, const char *shader_code);
	void build_stars(const Ref<Mesh> &quad);
	void build_flies(const Ref<Mesh> &quad);

	FarmSky *sky = nullptr;
};

} // namespace godot
