#include "platform/scene_recorder.h"

#include <godot_cpp/core/math.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

// counts what the renderer would hear of
class TestDrawn : public Node3D {
	GDCLASS(TestDrawn, Node3D)

protected:
	static void _bind_methods() {}

public:
	int moves = 0;
	int visibility = 0;

	void _transform_changed() override { moves++; }
	void _visibility_changed() override { visibility++; }
};

struct SceneNode3D : SceneTest {
	void SetUp() override {
		SceneTest::SetUp();
		GDREGISTER_CLASS(TestDrawn)
	}

	static void expect_near(const Vector3 &a, const Vector3 &b) {
		EXPECT_NEAR((a - b).length(), 0, 1e-4) << text(String(a)) << " is not " << text(String(b));
	}
};

TEST_F(SceneNode3D, RotationReadsBackAsItWasSet) {
	Node3D *node = add(memnew(Node3D));
	const Vector3 turned(0.1f, 7.5f, -9);
	node->set_rotation(turned);
	node->set_scale(Vector3(2, 3, 4));
	node->set_position(Vector3(1, 0, 0));
	EXPECT_EQ(node->get_rotation(), turned); // not wrapped
	EXPECT_EQ(node->get_scale(), Vector3(2, 3, 4));
	EXPECT_TRUE(node->get_transform().basis.is_equal_approx(Basis::from_euler(turned) * Basis::from_scale(Vector3(2, 3, 4))));
	EXPECT_EQ(node->get_rotation(), turned); // reading changes nothing

	node->set_rotation(Vector3(0, 7.5f, 0));
	node->set_global_position(Vector3(5, 0, 0)); // works it out again
	EXPECT_NEAR(node->get_rotation().y, 7.5 - Math_TAU, 1e-5);
	expect_near(node->get_scale(), Vector3(2, 3, 4));
	expect_near(node->get_position(), Vector3(5, 0, 0));
}

TEST_F(SceneNode3D, ScaleActsOnItsOwnAxes) {
	Node3D *node = add(memnew(Node3D));
	node->set_rotation_degrees(Vector3(0, 90, 0));
	node->set_scale(Vector3(2, 1, 1));
	expect_near(node->to_global(Vector3(1, 0, 0)), Vector3(0, 0, -2));
	expect_near(node->to_global(Vector3(0, 0, 1)), Vector3(1, 0, 0)); // a yaw turns +Z toward +X
	expect_near(node->to_local(Vector3(0, 0, -2)), Vector3(1, 0, 0));
}

TEST_F(SceneNode3D, LooksWithItsBack) {
	Node3D *node = add(memnew(Node3D));
	node->set_scale(Vector3(2, 2, 2));
	node->look_at_from_position(Vector3(1, 0, 1), Vector3(5, 0, 1));
	expect_near(node->get_global_position(), Vector3(1, 0, 1));
	expect_near(node->get_scale(), Vector3(2, 2, 2));
	EXPECT_NEAR(node->get_rotation().y, std::atan2(-4.0, -0.0), 1e-5); // -Z along the way
	expect_error("same position");
	node->look_at_from_position(Vector3(1, 0, 1), Vector3(1, 0, 1));
}

TEST_F(SceneNode3D, OutsideTheTreeThereIsNoWorld) {
	Node3D *parent = memnew(Node3D);
	Node3D *node = memnew(Node3D);
	parent->add_child(node);
	parent->set_position(Vector3(1, 1, 1));
	node->set_position(Vector3(1, 2, 3));
	expect_error("only inside the tree");
	EXPECT_EQ(node->get_global_transform(), Transform3D());
	node->set_rotation(Vector3(0, 1, 0));
	node->set_global_position(Vector3(4, 4, 4));
	EXPECT_EQ(node->get_transform(), Transform3D(Basis(), Vector3(4, 4, 4)));
	EXPECT_FALSE(node->is_visible_in_tree());
	memdelete(parent);
}

// Places in the world are remembered: compare them with freshly computed ones, after any mix of changes.
TEST_F(SceneNode3D, GlobalPlacesAreRightAtAnyMoment) {
	std::vector<Node3D *> nodes;
	for (int i = 0; i < 30; i++) {
		Node3D *node = memnew(Node3D);
		(i < 4 ? static_cast<Node *>(root) : nodes[size_t(UtilityFunctions::randi_range(0, i - 1))])->add_child(node);
		nodes.push_back(node);
	}
	const auto pick = [&] { return nodes[size_t(UtilityFunctions::randi_range(0, 29))]; };
	const auto number = [] { return float(UtilityFunctions::randf_range(-2, 2)); };
	const auto afresh = [](auto &self, const Node3D *node) -> Transform3D {
		const Node3D *above = Object::cast_to<Node3D>(node->get_parent());
		return above && !node->is_set_as_top_level() ? self(self, above) * node->get_transform() : node->get_transform();
	};
	for (int round = 0; round < 3000; round++) {
		Node3D *node = pick(), *other = pick();
		const Vector3 place(number(), number(), number());
		switch (UtilityFunctions::randi_range(0, 5)) {
			case 0: node->set_position(place); break;
			case 1: node->set_rotation(place); break;
			case 2:
				node->set_global_position(place);
				expect_near(node->get_global_position(), place);
				break;
			case 3:
				if (node != other && !node->is_ancestor_of(other)) {
					const Vector3 kept = node->get_global_position();
					node->reparent(other);
					expect_near(node->get_global_position(), kept);
				}
				break;
			case 4: {
				const Vector3 kept = node->get_global_position();
				node->set_as_top_level(!node->is_set_as_top_level());
				expect_near(node->get_global_position(), kept);
				break;
			}
			case 5: { // away and back
				Node *parent = node->get_parent();
				parent->remove_child(node);
				node->set_position(place);
				parent->add_child(node);
				break;
			}
		}
		const Node3D *seen = pick();
		ASSERT_TRUE(seen->get_global_transform().is_equal_approx(afresh(afresh, seen))) << "round " << round;
	}
}

TEST_F(SceneNode3D, DrawingIsNotifiedOnceOfEachChange) {
	TestDrawn *parent = add(memnew(TestDrawn));
	TestDrawn *child = memnew(TestDrawn), *free_one = memnew(TestDrawn);
	free_one->set_as_top_level(true);
	parent->add_child(child);
	parent->add_child(free_one);
	const auto read = [&] {
		for (Node3D *node : { parent, child, free_one })
			node->get_global_transform();
	};
	read();
	parent->set_position(Vector3(1, 0, 0));
	parent->set_position(Vector3(2, 0, 0));
	EXPECT_EQ(parent->moves, 1);
	EXPECT_EQ(child->moves, 1);
	EXPECT_EQ(free_one->moves, 0);
	read();
	child->set_rotation(Vector3(1, 0, 0));
	EXPECT_EQ(parent->moves, 1);
	EXPECT_EQ(child->moves, 2);

	parent->hide();
	child->hide(); // nothing to see any more
	child->show();
	parent->show();
	EXPECT_EQ(parent->visibility, 2);
	EXPECT_EQ(child->visibility, 2);
	EXPECT_EQ(free_one->visibility, 2);
}

TEST_F(SceneNode3D, VisibilityNotices) {
	TestRecorder *a = make("a", { make("b", { make("c") }), make("d") });
	Node3D *b = Object::cast_to<Node3D>(a->get_child(0));
	b->hide(); // outside: none
	root->add_child(a);
	take_log();
	a->hide();
	a->hide();
	EXPECT_EQ(take_log(), "a!visible d!visible");
	b->show(); // its own flag has changed, though it stays hidden
	EXPECT_EQ(take_log(), "b!visible c!visible");
	EXPECT_TRUE(b->is_visible());
	EXPECT_FALSE(b->is_visible_in_tree());
	a->show();
	EXPECT_EQ(take_log(), "a!visible b!visible c!visible d!visible");
	EXPECT_TRUE(b->is_visible_in_tree());
	a->set("visible", false);
	EXPECT_FALSE(a->is_visible());
}

TEST_F(SceneNode3D, PartsOfAPropertyAreReachedByPath) {
	Node3D *node = memnew(Node3D);
	node->set_position({ 1, 2, 3 });
	node->set_indexed("position:y", 5);
	EXPECT_EQ(node->get_position(), Vector3(1, 5, 3));
	EXPECT_EQ(node->get_indexed("position:y"), 5);
	EXPECT_TRUE(errors().empty());
	expect_error("Bad call of");
	node->set_indexed("position:w", 5);
	EXPECT_EQ(errors().size(), 1u);
	memdelete(node);
}

} // namespace godot
