// People in view are drawn in crowds, the others by themselves. The player must not notice.

#include "play/farm_play.h"

#include "game/stations/item_batch.h"
#include "game/world/world.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>

#include <algorithm>
#include <random>
#include <set>

namespace godot {

namespace {

struct Crowds : FarmPlay {
	struct Figure {
		Ref<Mesh> mesh;
		Transform3D at;
		Color limbs;
		bool operator==(const Figure &) const = default;
	};
	int seen = 0;

	static void add_figures(const MultiMeshInstance3D *drawn, std::vector<Figure> &figures) {
		const Ref<MultiMesh> all = drawn->get_multimesh();
		EXPECT_TRUE(all->is_using_colors()) << "with gl_compatibility they are black";
		for (int i = 0; i < (all->get_visible_instance_count() < 0 ? all->get_instance_count() : all->get_visible_instance_count()); i++) {
			EXPECT_EQ(all->get_instance_color(i), Color(1, 1, 1));
			figures.push_back({ all->get_mesh(), drawn->get_global_transform() * all->get_instance_transform(i), all->get_instance_custom_data(i) });
		}
	}
	std::vector<Figure> in_crowds() const {
		std::vector<Figure> figures;
		for (const MultiMeshInstance3D *crowd : find_all<MultiMeshInstance3D>(find<ItemBatch>()))
			if (crowd->is_visible() && crowd->get_multimesh()->is_using_custom_data() && crowd->get_cast_shadows_setting() != GeometryInstance3D::SHADOW_CASTING_SETTING_SHADOWS_ONLY)
				add_figures(crowd, figures);
		return figures;
	}
	void expect_each_drawn_once() {
		std::vector<Figure> figures = in_crowds();
		std::set<Ref<Mesh>> people; // the other figures are animals
		for (const Walker *walker : find_all<Walker>(world())) {
			const Node3D *body = walker->parts[Walker::BODY];
			const auto *own = Object::cast_to<MultiMeshInstance3D>(walker->model->get_node_or_null("Mesh"));
			if (!own) // he has knees
				continue;
			people.insert(own->get_multimesh()->get_mesh());
			if (!body->is_visible_in_tree() || !world()->camera->is_position_in_frustum(body->get_global_position()))
				continue;
			seen++;
			if (own->is_visible())
				add_figures(own, figures);
			const auto angle = [walker](Walker::Part limb) { return walker->parts[limb]->get_rotation().x; };
			const Color limbs(angle(Walker::LEG_L), angle(Walker::LEG_R), angle(Walker::ARM_L), angle(Walker::ARM_R));
			const auto drawn = std::ranges::find_if(figures, [&](const Figure &one) {
				return one.mesh == own->get_multimesh()->get_mesh() && one.at.is_equal_approx(body->get_global_transform()) && one.limbs.is_equal_approx(limbs);
			});
			if (drawn == figures.end())
				ADD_FAILURE() << "nobody is drawn at " << text(body->get_global_position()) << ", where a " << text(walker->get_class()) << " is";
			else
				figures.erase(drawn); // several may stand in one place
		}
		for (const Figure &left : figures)
			EXPECT_FALSE(people.contains(left.mesh) && left.at.basis.determinant() != 0 && world()->camera->is_position_in_frustum(left.at.origin)) << "a ghost stands at " << text(left.at.origin);
	}
};

TEST_F(Crowds, ShowEverybodyInViewOnceAndAsHeStandsWhereverTheFarmerGoes) {
	frame_s = 0.05;
	play({ "--maxfarm" });
	wait(10);
	std::mt19937 random(1);
	const Array regions = world()->open_regions.keys();
	for (int turn = 0; turn < 30 && !HasFailure(); turn++) {
		switch (random() % 4) {
			case 0: world()->travel(regions[random() % regions.size()]); break;
			case 1: world()->step_zoom(random() % 2 ? 1 : -1); break;
			case 2: World::forced_move = Vector2(random() % 2 ? 1 : -1, 0); break;
			case 3: World::forced_move.reset(); break;
		}
		for (int i = 0; i < 40 && !HasFailure(); i++) {
			frame(frame_s);
			expect_each_drawn_once();
		}
	}
	EXPECT_GT(seen, 10000);
}

} // namespace

} // namespace godot
