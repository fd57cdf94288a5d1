#include "support/fn_callable.h"
#include "platform/scene_recorder.h"

namespace godot {

struct SceneLife : SceneTest {};

TEST_F(SceneLife, ParentsEnterFirstAndGetReadyLast) {
	TestRecorder *a = make("a", { make("b", { make("c") }), make("d") });
	EXPECT_EQ(take_log(), "");
	root->add_child(a);
	EXPECT_EQ(take_log(),
			"a!enter a.enter b!enter b.enter c!enter c.enter d!enter d.enter "
			"c.ready c!ready b.ready b!ready d.ready d!ready a.ready a!ready");
	root->remove_child(a);
	EXPECT_EQ(take_log(), "d.exit d!exit c.exit c!exit b.exit b!exit a.exit a!exit");
	root->add_child(a); // ready comes once a life
	EXPECT_EQ(take_log(), "a!enter a.enter b!enter b.enter c!enter c.enter d!enter d.enter");
	memdelete(a);
	EXPECT_EQ(take_log(),
			"a!delete d.exit d!exit c.exit c!exit b.exit b!exit a.exit a!exit "
			"d!delete ~d b!delete c!delete ~c ~b ~a");
}

TEST_F(SceneLife, TheWholeTreeLeavesBeforeAnythingIsFreed) {
	root->add_child(make("save"));
	root->add_child(make("main", { make("world") }));
	take_log();
	tree->_finish();
	EXPECT_EQ(take_log(), "world.exit world!exit main.exit main!exit save.exit save!exit main!delete world!delete ~world ~main save!delete ~save");
}

TEST_F(SceneLife, ChildrenAddedOnTheWay) {
	// from _enter_tree: inside at once, ready with the rest
	TestRecorder *early = make("early", { make("old") });
	early->on[".enter"] = [](TestRecorder *self) { self->add_child(make("new")); };
	root->add_child(early);
	EXPECT_EQ(take_log(), "early!enter early.enter new!enter new.enter old!enter old.enter old.ready old!ready new.ready new!ready early.ready early!ready");

	// from _ready: all of it before add_child returns
	TestRecorder *late = make("late");
	late->on[".ready"] = [](TestRecorder *self) {
		self->add_child(make("new"));
		TestRecorder::log += "added ";
	};
	root->add_child(late);
	EXPECT_EQ(take_log(), "late!enter late.enter late.ready new!enter new.enter new.ready new!ready added late!ready");

	// to a parent that is still walking its children: refused
	TestRecorder *sibling = make("sibling");
	TestRecorder *child = make("child");
	child->on[".ready"] = [&](TestRecorder *self) {
		self->get_parent()->add_child(sibling);
		self->get_parent()->remove_child(self);
		self->get_parent()->call_deferred("add_child", sibling);
	};
	expect_error("add_child() failed");
	expect_error("remove_child() can't be called");
	TestRecorder *parent = add(make("parent", { child }));
	EXPECT_EQ(sibling->get_parent(), nullptr);
	frame();
	EXPECT_EQ(sibling->get_parent(), parent);
	EXPECT_EQ(child->get_parent(), parent);
}

TEST_F(SceneLife, LeavingNodesMayChangeTheTree) {
	TestRecorder *a = add(make("a", { make("b") })), *heir = make("heir");
	a->on[".exit"] = [&](TestRecorder *self) {
		EXPECT_TRUE(self->is_inside_tree());
		EXPECT_FALSE(self->get_child(0)->is_inside_tree());
		self->add_child(make("last")); // stays outside
		root->add_child(heir);
		root->move_child(self, 0);
		root->remove_child(self);
	};
	for (const char *call : { "add_child()", "move_child()", "remove_child()" })
		expect_error(std::string(call));
	root->remove_child(a);
	EXPECT_EQ(heir->get_parent(), nullptr);
	root->add_child(heir);
	EXPECT_FALSE(a->is_inside_tree());
	EXPECT_FALSE(a->get_child(1)->is_inside_tree());
	a->on.clear();
	take_log();
	root->add_child(a);
	EXPECT_EQ(take_log(), "a!enter a.enter b!enter b.enter last!enter last.enter last.ready last!ready");
}

TEST_F(SceneLife, QueuedNodesLiveUntilTheFreesOfTheFrame) {
	TestRecorder *a = add(make("a"));
	TestRecorder *b = add(make("b"));
	TestRecorder *outside = make("outside");
	const uint64_t ids[] = { a->get_instance_id(), b->get_instance_id(), outside->get_instance_id() };
	a->on["!delete"] = [b](TestRecorder *) { b->queue_free(); }; // in the same pass
	a->on[".process"] = [this](TestRecorder *self) {
		self->queue_free();
		self->queue_free();
		EXPECT_TRUE(self->is_queued_for_deletion());
		EXPECT_EQ(root->get_child_count(), 2);
		EXPECT_EQ(root->get_node_or_null("a"), self);
	};
	outside->queue_free();
	frame();
	for (uint64_t id : ids)
		EXPECT_EQ(ObjectDB::get_instance(id), nullptr);
	EXPECT_EQ(root->get_child_count(), 0);
}

TEST_F(SceneLife, FreedByHandInTheMiddleOfThings) {
	// siblings that free each other while the frame walks them
	TestRecorder *a = add(make("a"));
	TestRecorder *b = add(make("b", { make("c") }));
	a->on[".process"] = [&](TestRecorder *) {
		if (b)
			memdelete(b);
		b = nullptr;
	};
	step(0.1);
	EXPECT_EQ(root->get_child_count(), 1);
	EXPECT_EQ(a->steps, 6);

	// a child that dies while its parent walks the children: an error, no crash
	TestRecorder *victim = make("victim");
	TestRecorder *killer = make("killer");
	killer->on[".ready"] = [&](TestRecorder *) { memdelete(victim); };
	expect_error("use queue_free()");
	TestRecorder *parent = add(make("parent", { killer, victim }));
	EXPECT_EQ(parent->get_child_count(), 1);
}

TEST_F(SceneLife, ProcessingIsSwitchedOnJustBeforeReady) {
	TestRecorder *undone = make("undone");
	undone->set_process(false);
	TestRecorder *kept = make("kept");
	kept->on[".ready"] = [](TestRecorder *self) {
		EXPECT_TRUE(self->is_processing());
		self->set_process(false);
	};
	root->add_child(undone);
	root->add_child(kept);
	Node *plain = add(memnew(Node));
	frame();
	EXPECT_EQ(undone->steps, 1);
	EXPECT_EQ(kept->steps, 0);
	EXPECT_FALSE(plain->is_processing());

	// the flag is kept outside the tree, and ready doesn't come again
	root->remove_child(kept);
	root->add_child(kept);
	frame();
	EXPECT_EQ(kept->steps, 0);
}

TEST_F(SceneLife, NoticesDownTheTree) {
	TestRecorder *a = add(make("a", { make("b"), make("c") }));
	take_log();
	root->propagate_notification(Node::NOTIFICATION_TRANSLATION_CHANGED);
	root->_send_window_notice(Node::NOTIFICATION_WM_CLOSE_REQUEST);
	EXPECT_EQ(take_log(), "a!language b!language c!language a!close b!close c!close");

	// during a window notice parents can be changed; during an application notice they are busy
	a->on["!close"] = [](TestRecorder *self) { self->remove_child(self->get_child(0)); };
	Node *b = a->get_child(0);
	root->_send_window_notice(Node::NOTIFICATION_WM_CLOSE_REQUEST);
	EXPECT_EQ(a->get_child_count(), 1);
	memdelete(b);
	a->on["!language"] = a->on["!close"];
	expect_error("busy");
	root->propagate_notification(Node::NOTIFICATION_TRANSLATION_CHANGED);
	EXPECT_EQ(a->get_child_count(), 1);
}

TEST_F(SceneLife, NodeAddedComesBeforeTheChildren) {
	tree->connect("node_added", fn_call(nullptr, [](const Variant **arguments, int) {
		TestRecorder::log += "+" + text(Object::cast_to<Node>(*arguments[0])->get_name()) + " ";
		return Variant();
	}));
	root->add_child(make("a", { make("b") }));
	EXPECT_EQ(take_log(), "a!enter a.enter +a b!enter b.enter +b b.ready b!ready a.ready a!ready");
}

// ---- names, children, groups ----

struct SceneChildren : SceneTest {
	std::string names(const Node *node, bool internal = false) {
		std::string list;
		const TypedArray<Node> children = node->get_children(internal);
		for (const Variant &child : children)
			list += text(Object::cast_to<Node>(child)->get_name()) + " ";
		if (!list.empty())
			list.pop_back();
		return list;
	}
};

TEST_F(SceneChildren, NoTwoSiblingsShareAName) {
	Node *first = add(make("sack"));
	Node *second = add(make("sack"));
	Node *unnamed = add(memnew(Node));
	EXPECT_EQ(text(first->get_name()), "sack");
	EXPECT_EQ(text(second->get_name()).substr(0, 6), "@sack@");
	EXPECT_EQ(text(unnamed->get_name()).substr(0, 6), "@Node@");
	EXPECT_EQ(root->get_node_or_null(NodePath(second->get_name())), second);
	EXPECT_EQ(root->get_node_or_null(NodePath(unnamed->get_name())), unnamed);
	second->set_name("a.b:c@d/e\"f%g");
	EXPECT_EQ(text(second->get_name()), "a_b_c_d_e_f_g");
	Node *readable = make("sack");
	root->add_child(readable, true);
	EXPECT_EQ(text(readable->get_name()), "sack2");

	// the same with so many that a table takes over
	std::vector<Node *> many;
	for (int i = 0; i < 100; i++)
		many.push_back(add(make(("n" + std::to_string(i)).c_str())));
	EXPECT_EQ(root->get_node_or_null("n42"), many[42]);
	EXPECT_EQ(root->get_node_or_null("sack"), first);
	many[42]->set_name("other");
	EXPECT_EQ(root->get_node_or_null("n42"), nullptr);
	EXPECT_EQ(root->get_node_or_null("other"), many[42]);
	memdelete(many[7]);
	EXPECT_EQ(root->get_node_or_null("n7"), nullptr);
	Node *again = add(make("n8"));
	EXPECT_NE(text(again->get_name()), "n8");
}

TEST_F(SceneChildren, Paths) {
	Node *knee = make("Knee");
	add(make("farm"))->add_child(make("Body"));
	root->get_node_or_null("farm/Body")->add_child(knee);
	Node *farm = root->get_child(0);
	EXPECT_EQ(farm->get_node_or_null("Body/Knee"), knee);
	EXPECT_EQ(knee->get_node_or_null("../../Body/./Knee"), knee);
	EXPECT_EQ(knee->get_node_or_null("/root/farm"), farm);
	EXPECT_EQ(farm->get_node_or_null("Body/Elbow/Hand"), nullptr); // silent
	EXPECT_EQ(text(String(knee->get_path())), "/root/farm/Body/Knee");
	expect_error("Node not found");
	EXPECT_EQ(farm->get_node<Node3D>("Elbow"), nullptr);
	EXPECT_EQ(text(farm->to_string()), "farm:<TestRecorder#" + std::to_string(farm->get_instance_id()) + ">");

	Node *outside = memnew(Node);
	expect_error("Can't get the tree");
	EXPECT_EQ(outside->get_tree(), nullptr);
	memdelete(outside);
}

TEST_F(SceneChildren, OrderAndInternalOnes) {
	Node *box = add(memnew(Node));
	box->add_child(make("bar"), false, Node::INTERNAL_MODE_BACK);
	for (const char *name : { "a", "b", "c", "d" })
		box->add_child(make(name));
	box->add_child(make("front"), false, Node::INTERNAL_MODE_FRONT);
	EXPECT_EQ(names(box), "a b c d");
	EXPECT_EQ(names(box, true), "front a b c d bar");
	EXPECT_EQ(box->get_child_count(), 4);

	const struct {
		const char *child;
		int to;
		const char *order;
	} moves[] = {
		{ "a", 2, "b c a d" },
		{ "d", 0, "d b c a" },
		{ "b", -1, "d c a b" },
		{ "a", 2, "d c a b" },
	};
	for (const auto &move : moves) {
		Node *child = box->get_node_or_null(move.child);
		box->move_child(child, move.to);
		EXPECT_EQ(names(box), move.order);
		EXPECT_EQ(box->get_child(child->get_index()), child);
	}
	EXPECT_EQ(names(box, true), "front d c a b bar");
	EXPECT_EQ(text(box->get_child(-1)->get_name()), "b");
	memdelete(box->get_child(1));
	EXPECT_EQ(box->get_node_or_null("b")->get_index(), 2);
	EXPECT_EQ(box->get_node_or_null("b")->get_index(true), 3);
	expect_error("out of bounds");
	EXPECT_EQ(box->get_child(3), nullptr);
}

TEST_F(SceneChildren, WrongParentsAreRefused) {
	TestRecorder *a = add(make("a", { make("b") }));
	Node *b = a->get_child(0);
	expect_error("already has a parent");
	root->add_child(b);
	expect_error("to itself");
	b->add_child(b);
	root->remove_child(a);
	expect_error("cyclic");
	b->add_child(a);
	expect_error("not a child of this node");
	root->remove_child(a);
	expect_error("Parameter \"child\" is null");
	root->add_child(nullptr);
	memdelete(a);
}

TEST_F(SceneChildren, FindChildren) {
	root->add_child(make("a", { make("lamp1", { make("lamp2") }), make("post") }));
	root->get_child(0)->add_child(memnew(Node));
	const auto found = [&](const char *pattern, const char *type, bool recursive, bool owned) {
		std::string list;
		const TypedArray<Node> nodes = root->find_children(pattern, type, recursive, owned);
		for (const Variant &node : nodes)
			list += text(Object::cast_to<Node>(node)->get_name()) + " ";
		return list;
	};
	EXPECT_EQ(found("lamp*", "", true, false), "lamp1 lamp2 ");
	EXPECT_EQ(found("*", "Node3D", true, false), "a lamp1 lamp2 post "); // subclasses count
	EXPECT_EQ(found("", "TestRecorder", false, false), "a ");
	EXPECT_EQ(found("lamp*", "", true, true), ""); // nothing in a tree made by code has an owner
	EXPECT_EQ(found("*", "Tractor", true, false), "");
}

TEST_F(SceneChildren, GroupsAreInTreeOrder) {
	Node *parents[] = { add(memnew(Node)), add(memnew(Node)) };
	std::vector<Node *> labels;
	for (int i = 0; i < 6; i++) {
		Node *label = memnew(Node);
		label->add_to_group("lv_label");
		labels.push_back(label);
	}
	EXPECT_EQ(tree->get_node_count_in_group("lv_label"), 0);
	for (int i : { 5, 1, 3 })
		parents[1]->add_child(labels[i]);
	for (int i : { 4, 0, 2 })
		parents[0]->add_child(labels[i]);
	const auto order = [&] {
		std::string list;
		const TypedArray<Node> nodes = tree->get_nodes_in_group("lv_label");
		for (const Variant &node : nodes)
			list += std::to_string(std::find(labels.begin(), labels.end(), Object::cast_to<Node>(node)) - labels.begin());
		return list;
	};
	EXPECT_EQ(order(), "402513");
	root->move_child(parents[1], 0);
	EXPECT_EQ(order(), "513402");
	memdelete(labels[1]);
	labels[0]->remove_from_group("lv_label");
	EXPECT_EQ(order(), "5342");
	root->remove_child(parents[0]);
	EXPECT_EQ(order(), "53");
	EXPECT_TRUE(labels[2]->is_in_group("lv_label"));
	memdelete(parents[0]);
}

TEST_F(SceneChildren, DuplicateTakesWhatIsStored) {
	TestRecorder *cart = make("cart", { make("wheel") });
	cart->set_position(Vector3(1, 2, 3));
	cart->set_rotation(Vector3(0, 0.5f, 0));
	cart->set_visible(false);
	cart->set_corn(7);
	cart->plain_field = 7;
	cart->set_meta("kind", "corn");
	cart->add_to_group("carts");
	root->add_child(cart);
	cart->add_child(memnew(Node3D));

	TestRecorder *copy = Object::cast_to<TestRecorder>(cart->duplicate());
	ASSERT_NE(copy, nullptr);
	EXPECT_EQ(copy->get_position(), Vector3(1, 2, 3));
	EXPECT_NEAR(copy->get_rotation().y, 0.5f, 1e-6);
	EXPECT_FALSE(copy->is_visible());
	EXPECT_EQ(copy->corn, 7);
	EXPECT_EQ(copy->plain_field, 0);
	EXPECT_EQ(text(copy->get_meta("kind")), "corn");
	EXPECT_TRUE(copy->is_in_group("carts"));
	EXPECT_EQ(text(copy->get_name()), "cart");
	EXPECT_EQ(copy->get_child_count(), 2);
	EXPECT_NE(copy->get_node_or_null("wheel"), nullptr);
	memdelete(copy);
}

} // namespace godot
