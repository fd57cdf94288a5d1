// Walkers near and far, the shadow culler, customers and their counter.

#include "cores/cores_fixture.h"
#include "render/instance.h"

#include <functional>
#include <numbers>

namespace godot {

class TestBrain : public WalkerBrain {
	GDCLASS(TestBrain, WalkerBrain)

protected:
	static void _bind_methods() {}

public:
	void think(float dt) override {
		time += dt;
		thoughts++;
		walker->lod(dt);
		walker->core_step(dt);
		if (then)
			then();
	}
	double time = 0;
	int thoughts = 0;
	std::function<void()> then;
};

struct CoreWalkers : CoresTest {
	void SetUp() override {
		CoresTest::SetUp();
		GDREGISTER_CLASS(TestBrain)
		while (WalkerCore::far_count() > 0)
			WalkerCore::tick_far(0);
		WalkerCore::set_boost(1);
	}
	static TestBrain *mind(WalkerCore *w) { return Object::cast_to<TestBrain>(w->brain.ptr()); }
	WalkerCore *walker(const Vector3 &at = Vector3(), Node *parent = nullptr) {
		WalkerCore *w = memnew(WalkerCore);
		w->set_position(at);
		(parent ? parent : root)->add_child(w);
		w->set_brain(memnew(TestBrain));
		return w;
	}
	void frames(double seconds) {
		for (double t = 0; t < seconds - 1e-9; t += 1.0 / 60) {
			frame();
			WalkerCore::tick_far(1.0 / 60);
		}
	}
};

TEST_F(CoreWalkers, FollowTheirPathAndFaceIt) {
	WalkerCore *w = walker();
	Node3D *model = memnew(Node3D);
	w->add_child(model);
	Array parts;
	parts.resize(5);
	w->core_bind(model, nullptr, parts);
	w->walk_to(Array::make(Vector3(4, 7, 0), Vector3(4, 0, 4)));
	EXPECT_EQ(Vector3(w->path[0]), Vector3(4, 0, 0));
	frames(1);
	EXPECT_TRUE(is_near(model->get_global_transform().basis.xform(Vector3(0, 0, -1)), Vector3(1, 0, 0), 0.01f));
	EXPECT_NEAR(w->velocity.length(), 3.4f, 0.01f);
	frames(3);
	EXPECT_TRUE(w->arrived());
	EXPECT_TRUE(is_near(w->get_position(), Vector3(4, 0, 4), 0.3f)); // slides on a little
	EXPECT_TRUE(w->_idle);
	EXPECT_FALSE(w->core_step(0.1f));

	w->walk_to(w->get_path());
	w->walk_to(Array());
	EXPECT_TRUE(w->arrived());
	expect_error("A walker has five parts.");
	w->core_bind(model, nullptr, Array());
	expect_error("b.is_null()");
	w->set_brain(Ref<WalkerBrain>());
	EXPECT_TRUE(w->brain.is_valid());
}

TEST_F(CoreWalkers, TurnTheShortWay) {
	WalkerCore *w = walker();
	w->model = add(memnew(Node3D));
	const float almost_back = 170 * std::numbers::pi_v<float> / 180;
	w->model->set_rotation(Vector3(0, almost_back, 0));
	w->face(Vector3(), 1);
	EXPECT_EQ(w->model->get_rotation().y, almost_back);
	w->face(Vector3(std::sin(almost_back), 0, -std::cos(almost_back)), 0.02f); // towards -170 degrees
	EXPECT_GT(w->model->get_rotation().y, almost_back);
	EXPECT_LT(w->model->get_rotation().y, almost_back + 0.35f);
}

TEST_F(CoreWalkers, OutOfViewGoByWholePoints) {
	see_nothing();
	WalkerCore *w = add(memnew(WalkerCore));
	w->speed = 5;
	w->walk_to(Array::make(Vector3(2, 0, 0), Vector3(2, 0, 2), Vector3(4, 0, 2)));
	EXPECT_FALSE(w->core_step(0.06f));
	EXPECT_EQ(w->get_position(), Vector3());
	w->core_step(0.94f);
	EXPECT_TRUE(is_near(w->get_position(), Vector3(3, 0, 2)));
	EXPECT_EQ(w->path.size(), 1);
	w->core_step(1);
	EXPECT_EQ(w->get_position(), Vector3(4, 0, 2)); // exactly
}

TEST_F(CoreWalkers, ParkOutOfViewAndLoseNoTime) {
	Quorvel::set_view(Rect2(0, 0, 10, 10));
	std::vector<WalkerCore *> far;
	for (int i = 0; i < 30; i++)
		far.push_back(walker(Vector3(100 + i, 0, 0)));
	WalkerCore *guard = walker(Vector3(200, 0, 0)), *near_by = walker(Vector3(5, 0, 5));
	guard->set_far_skip(true);
	frames(3);
	EXPECT_EQ(WalkerCore::far_count(), 31);
	EXPECT_TRUE(near_by->is_processing());
	EXPECT_EQ(mind(guard)->thoughts, 1);
	for (WalkerCore *w : far) {
		EXPECT_FALSE(w->is_processing());
		EXPECT_NEAR(mind(w)->time, 3, 0.35);
		EXPECT_NEAR(mind(w)->thoughts, 15, 5); // every 0.3 s or a little more often
	}

	// While paused nothing happens, and the time isn't made up later.
	tree->set_pause(true);
	for (int i = 0; i < 100; i++)
		WalkerCore::tick_far(0.1);
	tree->set_pause(false);
	frames(0.4);
	EXPECT_NEAR(mind(far[0])->time, 3.4, 0.4);

	memdelete(far[3]);
	root->remove_child(far[4]);
	far[5]->set_position(Vector3(5, 0, 5));
	guard->set_position(Vector3(5, 0, 5));
	frames(0.5);
	EXPECT_EQ(WalkerCore::far_count(), 27);
	EXPECT_TRUE(far[5]->is_processing());
	EXPECT_TRUE(guard->is_processing());
	root->add_child(far[4]);
	EXPECT_TRUE(far[4]->is_processing());
	frames(0.5);
	EXPECT_EQ(WalkerCore::far_count(), 28); // and is parked again
}

TEST_F(CoreWalkers, ShowTheirLoadEvenIfTheViewJumpsToThemAsTheyWake) {
	Quorvel::set_view(Rect2(0, 0, 10, 10));
	WalkerCore *w = walker(Vector3(30, 0, 0));
	TestStack *stack = memnew(TestStack);
	w->add_child(stack);
	Array parts;
	parts.resize(5);
	w->core_bind(nullptr, stack, parts);
	stack->add(good("egg"));
	frames(1);
	w->set_position(Vector3(16, 0, 0)); // near enough to wake, but not for the load
	WalkerCore::tick_far(0.5);
	EXPECT_TRUE(w->is_processing());
	EXPECT_FALSE(good_at(stack->items, 0)->is_visible());
	Quorvel::set_view(Rect2(10, 0, 10, 10));
	WalkerCore::look_for_parked();
	EXPECT_TRUE(good_at(stack->items, 0)->is_visible());
}

TEST_F(CoreWalkers, CrewsSeeFromWhereTheyStandInTheWorld) {
	Quorvel::set_view(Rect2(120, -5, 10, 10));
	Node3D *station = add_at(memnew(Node3D), Vector3(125, 0, 0));
	WalkerCore *butcher = walker(Vector3(1, 0, 0), station);
	butcher->walk_to(Array::make(Vector3(2, 0, 0))); // in the station's frame
	frames(1);
	EXPECT_TRUE(butcher->is_processing());
	EXPECT_EQ(WalkerCore::far_count(), 0);
	EXPECT_TRUE(is_near(butcher->get_position(), Vector3(2, 0, 0), 0.3f));
}

TEST_F(CoreWalkers, MayBeFreedWhileTheyThink) {
	see_nothing();
	WalkerCore *w = walker(), *other = walker();
	frame();
	mind(w)->then = [&]() {
		memdelete(w);
		w = nullptr;
	};
	mind(other)->then = [&]() { other->set_brain(memnew(TestBrain)); };
	frames(0.7);
	EXPECT_EQ(w, nullptr);
	EXPECT_FALSE(mind(other)->then);
	EXPECT_EQ(WalkerCore::far_count(), 1);
}

TEST_F(CoreWalkers, AreAskedForTheirRestNowAndThen) {
	struct Tired : WalkerCore {
		float asked_s = 0;
		bool rest_due(float t) override {
			asked_s = t;
			return true;
		}
	};
	Tired *w = add(memnew(Tired));
	w->rest_wait = 1;
	EXPECT_FALSE(w->rest_step(0.75f));
	EXPECT_TRUE(w->rest_step(0.75f));
	EXPECT_EQ(w->asked_s, 1.5f);
	EXPECT_FALSE(w->rest_step(0.5f));
}

// --- Shadow culling

struct CoreShadows : CoresTest {
	ShadowCullCore *core = nullptr;
	void SetUp() override {
		CoresTest::SetUp();
		core = add(memnew(ShadowCullCore));
		Quorvel::set_view(Rect2(0, 0, 10, 10));
	}
	MeshInstance3D *caster(float x, bool casts = true) {
		MeshInstance3D *m = add_at(memnew(MeshInstance3D), Vector3(x, 0, 5));
		core->add_caster(m, 5, Vector3(), 1, casts);
		return m;
	}
	static bool shadow(MeshInstance3D *m) { return m->get_cast_shadows_setting() != GeometryInstance3D::SHADOW_CASTING_SETTING_OFF; }
};

TEST_F(CoreShadows, SwitchesFarShadowsOffAndOnAgain) {
	MeshInstance3D *in = caster(5), *beside = caster(14), *far = caster(15), *unmanaged = caster(50, false), *dark = caster(60);
	dark->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	core->tick(0.016, Vector3(), false);
	EXPECT_TRUE(shadow(in));
	EXPECT_TRUE(shadow(beside));
	EXPECT_FALSE(shadow(far)); // on the edge
	EXPECT_TRUE(shadow(unmanaged));

	core->tick(0.016, Vector3(5, 36, 5), true); // from high above all are too far
	EXPECT_FALSE(shadow(in));
	memdelete(beside);
	Quorvel::set_view(Rect2(0, 0, 100, 10));
	core->tick(0.016, Vector3(), false);
	EXPECT_TRUE(shadow(in));
	EXPECT_TRUE(shadow(far));
	EXPECT_FALSE(shadow(dark)); // the game wants none
	expect_error("Parameter \"g\" is null");
	core->add_caster(nullptr, 1, Vector3(), 1, true);
}

TEST_F(CoreShadows, HidesFromTheRendererAlone) {
	MeshInstance3D *near_by = caster(10.99f), *edge = caster(11), *closed = caster(30);
	const auto drawn = [](MeshInstance3D *m) { return m->_is_drawn(); };
	core->tick(0.016, Vector3(), false);
	EXPECT_TRUE(drawn(near_by));
	EXPECT_FALSE(drawn(edge));
	EXPECT_FALSE(drawn(closed));
	EXPECT_TRUE(edge->is_visible()); // the game decides that
	closed->hide();
	Quorvel::set_view(Rect2(0, 0, 100, 10));
	core->tick(0.016, Vector3(), false);
	EXPECT_TRUE(drawn(edge));
	EXPECT_FALSE(drawn(closed));
}

TEST_F(CoreShadows, AReturningCasterKeepsOneRecordAndGetsItsShadowBack) {
	MeshInstance3D *gone = caster(5), *stays = caster(5), *customer = caster(50);
	memdelete(gone); // the last record moves
	core->tick(0.016, Vector3(), false);
	Node *street = customer->get_parent();
	for (int visit = 0; visit < 3; visit++) {
		street->remove_child(customer);
		street->add_child(customer);
		core->add_caster(customer, 5, Vector3(), 1, shadow(customer));
		core->tick(0.016, Vector3(), false);
		EXPECT_FALSE(customer->_is_drawn());
		EXPECT_FALSE(shadow(customer));
	}
	EXPECT_EQ(core->caster_count(), 2);

	Quorvel::set_view(Rect2(45, 0, 10, 10));
	core->tick(0.016, Vector3(), false);
	EXPECT_TRUE(customer->_is_drawn());
	EXPECT_TRUE(shadow(customer));
	EXPECT_FALSE(stays->_is_drawn());
}

TEST_F(CoreShadows, LooksAtAShareUnlessTheViewJumps) {
	std::vector<MeshInstance3D *> all;
	core->tick(0.016, Vector3(), false);
	for (int i = 0; i < 1000; i++)
		all.push_back(caster(50));
	const auto dark = [&]() { return std::count_if(all.begin(), all.end(), [](MeshInstance3D *m) { return !shadow(m); }); };
	core->tick(0.016, Vector3(), false); // the first look at this view
	EXPECT_EQ(dark(), 1000);
	Quorvel::set_view(Rect2(5, 0, 60, 10)); // wider by 50: a jump
	core->tick(0.016, Vector3(), false);
	EXPECT_EQ(dark(), 0);
	Quorvel::set_view(Rect2(8, 0, 60, 10));
	for (MeshInstance3D *m : all)
		m->set_position(Vector3(500, 0, 0));
	core->tick(0.016, Vector3(), false);
	EXPECT_EQ(dark(), 64);
	core->tick(0.05, Vector3(), false);
	EXPECT_EQ(dark(), 164);
}

// --- Customers

struct CoreCounters : CoresTest {
	TestCounter *counter = nullptr;
	void SetUp() override {
		CoresTest::SetUp();
		CustomerBrain::set_patience(1);
		CounterCore::set_spawn_mult(1);
		CounterCore::set_rush(false);
		counter = add(memnew(TestCounter));
		counter->slow_join();
		counter->stock = add(memnew(PileCore));
		sell({ "egg" });
	}
	void sell(const std::vector<const char *> &kinds) {
		counter->products.clear();
		for (const char *kind : kinds)
			counter->products.append(kind);
	}
	void stock(const String &kind, int n) { goods(counter->stock, kind, n); }
	// Runs only the counter's own clock.
	void tick(double seconds, double dt = 1.0 / 60) {
		const float until = counter->clock + seconds;
		while (counter->clock < until - 1e-3)
			Quorvel::slow_tick(dt);
	}
	void frames(double seconds) {
		for (double t = 0; t < seconds; t += 1.0 / 60) {
			frame();
			Quorvel::slow_tick(1.0 / 60);
		}
	}
	TestCustomer *front() { return Object::cast_to<TestCustomer>(counter->queue[0]); }
	int sold() const {
		int n = 0;
		for (const auto &sale : counter->sales)
			n += sale.n;
		return n;
	}
};

TEST_F(CoreCounters, MoodsFallInTwoSteps) {
	const struct { float wait, patience, mood; } cases[] = {
		{ 30, 1, 1 }, { 30.01f, 1, 0.7f }, { 60, 1, 0.7f }, { 60.01f, 1, 0.4f }, { 60, 2, 1 }, { 121, 2, 0.4f },
	};
	for (const auto &c : cases) {
		CustomerBrain::set_patience(c.patience);
		EXPECT_EQ(CustomerBrain::mood_for(c.wait), c.mood) << c.wait;
	}
}

TEST_F(CoreCounters, CustomersTellWhatChangesAndWalkOut) {
	TestCustomer *c = add(memnew(TestCustomer));
	c->mind.instantiate();
	c->set_brain(c->mind);
	c->mind->set_bubble(add(memnew(Node3D)));
	c->mind->wait = 29.9f;
	step(0.3);
	EXPECT_EQ(c->moods, (std::vector<float>{ 1, 0.7f }));
	EXPECT_TRUE(c->face_up);
	c->mind->leaving = true;
	c->mind->show_bubble(true);
	EXPECT_FALSE(c->mind->bubble->is_visible());
	const float waited = c->mind->wait;
	c->walk_to(Array::make(Vector3(1, 0, 0)));
	step(0.1);
	EXPECT_FALSE(c->is_gone);
	EXPECT_EQ(c->mind->wait, waited);
	const Ref<CustomerBrain> mind = c->mind;
	step(1);
	EXPECT_EQ(mind->walker, nullptr); // freed
	mind->reset();
	EXPECT_EQ(mind->wait, 0);
}

// The customers that come in a minute, out of view, where none of them needs a walker.
TEST_F(CoreCounters, FullCountersDrawMoreCustomers) {
	see_nothing();
	const struct { int goods; bool rush; float every_s; } cases[] = { { 0, false, 4.2f }, { 24, false, 1.4f }, { 96, false, 0.56f }, { 96, true, 0.18f } };
	for (const auto &c : cases) {
		counter->stock->items.clear();
		counter->stock->recount();
		stock("egg", c.goods);
		CounterCore::set_rush(c.rush);
		while (counter->ghost_count() > 0)
			counter->pop_ghost();
		tick(4.5, 0.05); // the time left from before runs out
		int came = -int(counter->sales.size());
		for (int i = 0; i < 200; i++) {
			tick(0.3, 0.05);
			came += counter->ghost_count();
			while (counter->ghost_count() > 0)
				counter->pop_ghost();
			stock("egg", c.goods - counter->stock->count()); // in place of what was sold
		}
		came += counter->sales.size();
		// at most one for each step of 0.3 s
		EXPECT_NEAR(came, 60 / std::max(c.every_s, 0.3f), 60 / c.every_s * 0.1 + 1) << c.goods;
	}
	expect_error("is out of bounds");
	counter->pop_ghost();
}

TEST_F(CoreCounters, UnseenCustomersAreServedFromTheList) {
	see_nothing();
	stock("egg", 60);
	tick(60, 0.1);
	EXPECT_EQ(counter->queue.size(), 0);
	EXPECT_EQ(sold(), 60 - counter->stock->count_kind("egg"));
	EXPECT_GT(sold(), 40);
	EXPECT_TRUE(counter->settle_pending);
	for (const auto &sale : counter->sales)
		EXPECT_TRUE(sale.quiet);
	EXPECT_LE(counter->waiting(), 5);
	see_everything();
	tick(0.1);
	EXPECT_FALSE(counter->settle_pending);
	EXPECT_EQ(counter->ghost_count(), 0);
}

// A VIP takes two more than it says: with just too few it must not block the counter for ever.
TEST_F(CoreCounters, NobodyBlocksTheCounterForEver) {
	see_nothing();
	for (int tries = 0; tries < 200; tries++) {
		tick(4.5, 0.3);
		if (counter->ghost_count() > 0 && counter->peek_ghost()["vip"])
			break;
		while (counter->ghost_count() > 0)
			counter->pop_ghost();
	}
	ASSERT_TRUE(counter->peek_ghost()["vip"]);
	const int wants = int(counter->peek_ghost()["n"]) + 2;
	stock("egg", wants - 1);
	tick(80, 0.3);
	EXPECT_TRUE(counter->sales.empty());
	tick(15, 0.3);
	ASSERT_FALSE(counter->sales.empty());
	EXPECT_EQ(counter->sales[0].n, wants - 1);
	EXPECT_EQ(counter->sales[0].mood, 0.4f);
	tick(95, 0.3);
	EXPECT_EQ(counter->sales.back().n, 0); // nothing left: they leave empty-handed
}

TEST_F(CoreCounters, SeenCustomersQueueTakeAndPay) {
	stock("egg", 20);
	frames(25);
	EXPECT_EQ(sold() + (counter->queue.is_empty() ? 0 : front()->mind->got), 20 - counter->stock->count());
	EXPECT_GT(sold(), 10);
	for (const auto &sale : counter->sales)
		EXPECT_FALSE(sale.quiet);
	frames(20);
	EXPECT_EQ(counter->stock->count(), 0);
	EXPECT_EQ(counter->queue.size(), 5);

	// They wait while their kind is missing, not while it is there.
	const float waited = front()->mind->wait;
	frames(2);
	EXPECT_NEAR(front()->mind->wait, waited + 2, 0.1);
	front()->mind->want = 100;
	stock("egg", 60);
	const float then = front()->mind->wait;
	frames(2);
	EXPECT_NEAR(front()->mind->wait, then, 0.1);
}

TEST_F(CoreCounters, SellAsMuchWhenFramesAreSlow) {
	frames(12);
	ASSERT_GT(counter->queue.size(), 0);
	front()->mind->want = 10000;
	for (int level : { 1, 4 }) {
		counter->set_level_raw(level);
		const int in_a_minute = level == 1 ? 300 : 450; // as at 60 frames a second
		for (double frames_a_second : { 60, 45, 30, 25, 20, 16 }) {
			stock("egg", in_a_minute + 50 - counter->stock->count());
			const int got = front()->mind->got;
			tick(60, 4 / frames_a_second); // its turn comes every fourth frame
			EXPECT_NEAR(front()->mind->got - got, in_a_minute, 3) << frames_a_second;
		}
	}
}

TEST_F(CoreCounters, OrdersSwitchToWhatIsThere) {
	sell({ "milk", "corn" });
	frames(5);
	ASSERT_GT(counter->queue.size(), 0);
	front()->mind->kind = "milk";
	stock("corn", 1);
	frames(2.9);
	EXPECT_EQ(front()->mind->kind, String("milk"));
	frames(0.5);
	EXPECT_EQ(front()->mind->kind, String("corn"));

	see_nothing();
	CounterCore *unseen = add(memnew(TestCounter));
	unseen->products = Array::make("milk", "corn");
	unseen->stock = add(memnew(PileCore));
	unseen->slow_join();
	for (int i = 0; i < 200 && (unseen->ghost_count() == 0 || String(unseen->peek_ghost()["kind"]) != "milk"); i++) {
		if (unseen->ghost_count() > 0)
			unseen->pop_ghost();
		Quorvel::slow_tick(1);
	}
	goods(unseen->stock, "corn", 1);
	for (int i = 0; i < 40; i++)
		Quorvel::slow_tick(0.1);
	EXPECT_EQ(String(unseen->peek_ghost()["kind"]), String("corn"));
}

TEST_F(CoreCounters, CustomersWhoWaitTooLongGiveUp) {
	frames(12);
	ASSERT_GE(counter->queue.size(), 2);
	TestCustomer *first = front(), *second = Object::cast_to<TestCustomer>(counter->queue[1]);
	first->mind->wait = 91;
	frames(0.1);
	ASSERT_EQ(counter->sales.size(), 1u);
	EXPECT_EQ(counter->sales[0].n, 0);
	EXPECT_TRUE(first->mind->leaving);
	EXPECT_EQ(front(), second);
	frames(1);
	EXPECT_TRUE(is_near(second->get_position(), counter->slot(0), 0.3f));
	second->mind->got = 1;
	second->mind->wait = 91;
	frames(0.1);
	EXPECT_EQ(counter->sales.back().n, 1); // pays for what it has
}

} // namespace godot
