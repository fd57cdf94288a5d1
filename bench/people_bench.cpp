// 400 people on the farm: drawn as one mesh each, or as a rig of six.

#include "ratio.h"

#include "support/person_look.h"

#include "cores/quorvel.h"
#include "game/models/models.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>

#include <iterator>

namespace godot {

namespace {

struct Crowd {
	SceneTree *const tree;
	SubViewport *viewport = memnew(SubViewport);
	std::vector<Array> limbs;
	std::vector<Ref<MultiMesh>> bodies;
	float phase = 0;

	Crowd(SceneTree *p_tree, Node3D *(*build)(const Dictionary &look)) :
			tree(p_tree) {
		viewport->set_size(Vector2i(64, 36)); // to measure people, not pixels
		viewport->set_use_own_world_3d(true);
		viewport->set_update_mode(SubViewport::UPDATE_DISABLED);
		tree->get_root()->add_child(viewport);
		Camera3D *camera = memnew(Camera3D);
		viewport->add_child(camera);
		camera->look_at_from_position(Vector3(10, 30, 40), Vector3(10, 0, 10));
		for (int i = 0; i < 400; i++) {
			Node3D *person = build(look(kPeople[i % int(std::size(kPeople))]));
			person->set_position(Vector3(float(i % 20), 0, float(i / 20)));
			viewport->add_child(person);
			Array parts;
			for (const char *path : { "Body", "Body/LegL", "Body/LegR", "Body/ArmL", "Body/ArmR" })
				parts.append(person->get_node<Node3D>(path));
			limbs.push_back(parts);
			if (const MultiMeshInstance3D *shown = Object::cast_to<MultiMeshInstance3D>(person->get_node_or_null("Mesh")))
				bodies.push_back(shown->get_multimesh());
		}
	}

	void draw() {
		Quorvel::sync_poses(1.0 / 60);
		viewport->set_update_mode(SubViewport::UPDATE_ONCE);
		tree->_frame(1.0 / 60);
		viewport->get_texture()->get_image();
	}
	void step() {
		phase += 0.1f;
		for (const Array &parts : limbs)
			Models::animate_parts(parts, phase, 1, false);
	}
	uint64_t writes() const {
		uint64_t sum = 0;
		for (const Ref<MultiMesh> &body : bodies)
			sum += body->_get_version();
		return sum;
	}
};

void people_walking(benchmark::State &state) {
	SceneTree *tree = memnew(SceneTree);
	tree->_start();
	Crowd rigs(tree, Models::person_rig), crowd(tree, Models::person_crowd);
	const auto frame = [](Crowd &people) {
		people.step();
		people.draw();
	};
	compare(state, 1, [&] { frame(rigs); }, [&] { frame(crowd); });
	memdelete(tree);
}
BENCHMARK(people_walking)->UseManualTime();

// The bodies of people who stand still aren't written at all.
void people_standing(benchmark::State &state) {
	SceneTree *tree = memnew(SceneTree);
	tree->_start();
	Crowd crowd(tree, Models::person_crowd);
	const auto sync = [] {
		for (int i = 0; i < 10; i++) // every tenth sync looks at all people
			Quorvel::sync_poses(1.0 / 60);
	};
	sync();
	uint64_t written = 0;
	compare(state, 0.2,
			[&] {
				for (int i = 0; i < 10; i++) {
					crowd.step();
					Quorvel::sync_poses(1.0 / 60);
				}
			},
			[&] {
				const uint64_t before = crowd.writes();
				sync();
				written += crowd.writes() - before;
			});
	state.counters["writes"] = double(written);
	memdelete(tree);
}
BENCHMARK(people_standing)->UseManualTime();

} // namespace

} // namespace godot
