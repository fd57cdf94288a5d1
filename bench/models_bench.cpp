// The model kit: what the first and what each later copy of a model costs.

#include "ratio.h"

#include "game/models/models.h"

namespace godot {

namespace {

void first_baked_tree(benchmark::State &state) {
	compare(state, 30,
			[] { memdelete(Models::tree(1)); }, // its 42 parts alone
			[] {
				Models::baked_cache().erase("tree");
				memdelete(Models::any_tree(0));
			});
}
BENCHMARK(first_baked_tree)->UseManualTime();

void next_baked_tree(benchmark::State &state) {
	compare(state, 5,
			[] {
				for (int i = 0; i < 100; i++) {
					MeshInstance3D *bare = memnew(MeshInstance3D);
					bare->set_mesh(Models::star_mesh());
					bare->set_material_override(Models::plain_material());
					memdelete(bare);
				}
			},
			[] {
				for (int i = 0; i < 100; i++)
					memdelete(Models::any_tree(0));
			});
}
BENCHMARK(next_baked_tree)->UseManualTime();

} // namespace

} // namespace godot
