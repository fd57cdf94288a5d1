// What people carry, seen all along a farm whose unseen part is simulated in a cheaper way.

#include "play/farm_play.h"

#include "game/people/stack_carrier.h"
#include "game/stations/item.h"
#include "game/stations/money_stack.h"
#include "game/world/world.h"

#include <godot_cpp/classes/camera3d.hpp>

namespace godot {

namespace {

constexpr float kReach = 6; // metres from a carrier who runs to the last calf that he leads

struct Carried : FarmPlay, testing::WithParamInterface<const char *> {
	std::vector<WeakNode<StackCarrier>> carriers;
	int looks = 0, laden = 0;

	bool is_seen(const Node3D *node) const { return node->is_visible_in_tree() && world()->camera->is_position_in_frustum(node->get_global_position()); }

	void expect_by_its_carrier(const Node3D *thing, std::initializer_list<const Node3D *> carriers) {
		for (const Node3D *carrier : carriers)
			if (carrier && thing->get_global_position().distance_to(carrier->get_global_position()) < kReach)
				return;
		ADD_FAILURE() << "a thing lies at " << text(thing->get_global_position()) << ", its carrier is at " << text((*carriers.begin())->get_global_position());
	}
	// Checks the loads that the picture shows
	void look_at_loads() {
		if (looks++ % 20 == 0) {
			const std::vector<StackCarrier *> all = find_all<StackCarrier>();
			carriers.assign(all.begin(), all.end());
		}
		for (const WeakNode<StackCarrier> &carrier : carriers) {
			const StackCarrier *stack = carrier.get();
			if (!stack || !stack->is_inside_tree())
				continue;
			for (int i = 0; i < stack->count(); i++)
				if (const ItemCore *good = good_at(stack->items, i); is_seen(good) && !good->is_flying())
					expect_by_its_carrier(good, { stack, stack->get_helper(), stack->get_cart() });
			for (const MeshInstance3D *rope : stack->ropes)
				EXPECT_TRUE(!rope->is_visible_in_tree() || rope->get_global_basis().get_column(1).length() < kReach);
			if (stack->count() > 0 && is_seen(stack)) {
				laden++;
				EXPECT_TRUE(good_at(stack->items, 0)->is_visible_in_tree()) << "a carrier at " << text(stack->get_global_position()) << " hides his load";
			}
		}
		const MoneyStack *money = world()->player->money_stack;
		for (int i = 0; i < money->items.size(); i++)
			if (const ItemCore *bill = good_at(money->items, i); is_seen(bill) && !bill->is_flying())
				expect_by_its_carrier(bill, { money });
	}
	void watch(int frames) {
		for (; frames > 0 && !HasFailure(); frames--) {
			frame(frame_s);
			look_at_loads();
		}
	}
};

TEST_P(Carried, IsSeenWithItsCarrierOrNotAtAll) {
	frame_s = 0.05;
	play({ GetParam() });
	for (const char *kind : { "egg", "calf", "milk", "calf" })
		world()->player->stack->add(Item::spawn(kind, farmer_at()));
	wait(40);

	const Array regions = world()->open_regions.keys();
	for (int i = 0; i < regions.size(); i++) {
		world()->travel(regions[i]);
		watch(10);
	}
	put_farmer(Vector3(world()->player->home_area.position.x, 0, 1.2f));
	World::forced_move = Vector2(1, 0);
	while (farmer_at().x < world()->player->home_area.get_end().x - 1 && !HasFailure())
		watch(20);
	World::forced_move.reset();
	EXPECT_GT(laden, 100);
}
INSTANTIATE_TEST_SUITE_P(Farms, Carried, testing::Values("--stage=300", "--stage=700", "--maxfarm"));

} // namespace

} // namespace godot
