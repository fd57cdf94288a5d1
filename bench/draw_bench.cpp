// What a picture of a busy farm costs: 3,000 things of 60 kinds on a lawn, 1280 x 720, with their shadows.

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>

#include <benchmark/benchmark.h>

namespace godot {

namespace {

struct Farm {
	SceneTree *tree = nullptr;
	SubViewport *viewport = nullptr;
	std::vector<MeshInstance3D *> things;

	Farm() {
		tree = memnew(SceneTree);
		tree->_start();
		viewport = memnew(SubViewport);
		viewport->set_size(Vector2i(1280, 720));
		viewport->set_msaa_3d(Viewport::MSAA_4X);
		viewport->set_use_own_world_3d(true);
		viewport->set_update_mode(SubViewport::UPDATE_ALWAYS);
		tree->get_root()->add_child(viewport);
		Camera3D *camera = memnew(Camera3D);
		camera->set_fov(64);
		viewport->add_child(camera);
		camera->look_at_from_position(Vector3(0, 14, 14), Vector3(0, 0, 0));
		DirectionalLight3D *sun = memnew(DirectionalLight3D);
		viewport->add_child(sun);
		sun->look_at_from_position(Vector3(), Vector3(0.5f, -1, -0.4f));
		sun->set_shadow(true);
		sun->set_param(Light3D::PARAM_SHADOW_MAX_DISTANCE, 44);

		Ref<PlaneMesh> lawn;
		lawn.instantiate();
		lawn->set_size(Vector2(120, 120));
		add(lawn, paint(0.3f), Vector3());
		std::vector<Ref<Mesh>> shapes;
		for (int i = 0; i < 6; i++) {
			Ref<SphereMesh> ball;
			ball.instantiate();
			ball->set_radius(0.1f + 0.03f * float(i));
			ball->set_height(0.5f);
			ball->set_radial_segments(10);
			ball->set_rings(5);
			shapes.push_back(ball);
		}
		std::vector<Ref<Material>> paints;
		for (int i = 0; i < 10; i++)
			paints.push_back(paint(0.1f * float(i)));
		for (int i = 0; i < 3000; i++)
			things.push_back(add(shapes[size_t(i) % 6], paints[size_t(i) / 6 % 10], Vector3(float(i % 60) * 0.6f - 18, 0.2f, float(i / 60) * 0.6f - 20)));
	}

	static Ref<Material> paint(float tone) {
		Ref<StandardMaterial3D> m;
		m.instantiate();
		m->set_albedo(Color(tone, 0.6f, 0.3f));
		m->set_roughness(0.85f);
		return m;
	}
	MeshInstance3D *add(const Ref<Mesh> &mesh, const Ref<Material> &material, const Vector3 &at) {
		MeshInstance3D *node = memnew(MeshInstance3D);
		node->set_mesh(mesh);
		node->set_material_override(material);
		node->set_position(at);
		viewport->add_child(node);
		return node;
	}
	void draw() {
		tree->_frame(1.0 / 60);
		viewport->get_texture()->get_image();
	}
	~Farm() { memdelete(tree); }
};

void farm_picture(benchmark::State &state) {
	Farm farm;
	for (auto _ : state)
		farm.draw();
}
BENCHMARK(farm_picture)->Unit(benchmark::kMillisecond)->UseRealTime();

void farm_picture_all_moving(benchmark::State &state) {
	Farm farm;
	float x = 0;
	for (auto _ : state) {
		x = 0.01f - x;
		for (MeshInstance3D *thing : farm.things)
			thing->set_position(thing->get_position() + Vector3(x, 0, 0));
		farm.draw();
	}
}
BENCHMARK(farm_picture_all_moving)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

} // namespace godot
