#pragma once

// What the tests of the simulation cores share: a small farm of bare boxes and made-up game classes.

#include "farm_items.h"
#include "farm_shop.h"
#include "fixture.h"
#include "quorvel.h"

#include <godot_cpp/classes/box_mesh.hpp>

#include <cmath>

namespace godot {

// A good with a mesh, and a rig that only takes notes.
class TestGood : public ItemCore {
	GDCLASS(TestGood, ItemCore)

protected:
	static void _bind_methods() { ClassDB::bind_method(D_METHOD("_show_rig", "on"), &TestGood::_show_rig); }

public:
	void _show_rig(bool on) {
		rig_shown(on);
		rigs += on;
	}
	int rigs = 0; // times that the rig was asked for
};

// Counts what it is told.
class TestStack : public StackCore {
	GDCLASS(TestStack, StackCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("_rope", "i", "b", "a"), &TestStack::_rope);
		ClassDB::bind_method(D_METHOD("_ropes", "n"), &TestStack::_ropes);
	}

public:
	void _rope(int32_t, const Vector3 &, const Vector3 &) {}
	void _ropes(int32_t n) { ropes = n; }
	void cart_changed(int32_t n) override { animals = n; }
	int ropes = 0, animals = 0;
};

class TestCustomer : public WalkerCore {
	GDCLASS(TestCustomer, WalkerCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("mood_changed", "m"), &TestCustomer::mood_changed);
		ClassDB::bind_method(D_METHOD("lift_face", "up"), &TestCustomer::lift_face);
		ClassDB::bind_method(D_METHOD("gone"), &TestCustomer::gone);
		ClassDB::bind_method(D_METHOD("change_order", "k"), &TestCustomer::change_order);
	}

public:
	void mood_changed(float m) { moods.push_back(m); }
	void lift_face(bool up) { face_up = up; }
	void gone() {
		is_gone = true;
		queue_free();
	}
	void change_order(const String &k) {
		mind->kind = k;
		mind->wait += 6;
	}
	Ref<CustomerBrain> mind;
	std::vector<float> moods;
	bool face_up = false, is_gone = false;
};

// Sells for real, and keeps the books.
class TestCounter : public CounterCore {
	GDCLASS(TestCounter, CounterCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("give", "front"), &TestCounter::give);
		ClassDB::bind_method(D_METHOD("serve", "front"), &TestCounter::serve);
		ClassDB::bind_method(D_METHOD("_pay", "k", "n", "vip", "m", "quiet"), &TestCounter::_pay, DEFVAL(false));
	}

public:
	struct Sale {
		String kind;
		int n;
		float mood;
		bool quiet;
	};
	void give(Object *front) {
		TestCustomer *c = Object::cast_to<TestCustomer>(front);
		stock->take(c->mind->kind)->queue_free();
		c->mind->got++;
	}
	void serve(Object *front) {
		TestCustomer *c = Object::cast_to<TestCustomer>(front);
		_pay(c->mind->kind, c->mind->got, c->mind->vip, c->mind->mood_mult(), false);
		c->mind->leaving = true;
		c->walk_by({ Vector3(2, 0, spawn_z) });
		queue.pop_front();
		for (int i = 0; i < queue.size(); i++)
			Object::cast_to<TestCustomer>(queue[i])->walk_by({ slot(i) });
	}
	void _pay(const String &k, int32_t n, bool vip, float m, bool quiet) {
		sales.push_back({ k, n, m, quiet });
		settle_pending |= quiet;
	}
	void show_ghosts() override {
		while (ghost_count() > 0) {
			const Dictionary ghost = peek_ghost();
			pop_ghost();
			TestCustomer *c = memnew(TestCustomer);
			c->mind.instantiate();
			c->mind->kind = ghost["kind"];
			c->mind->want = ghost["n"];
			c->mind->wait = ghost["wait"];
			c->set_brain(c->mind);
			c->set_position(slot(queue.size()));
			get_parent()->add_child(c);
			queue.append(c);
		}
	}
	void settle_cash() override { settle_pending = false; }
	std::vector<Sale> sales;
};

class CoresTest : public KestovaTest {
public:
	ItemBatchCore *batch = nullptr;

	void SetUp() override {
		KestovaTest::SetUp();
		GDREGISTER_CLASS(TestGood)
		GDREGISTER_CLASS(TestStack)
		GDREGISTER_CLASS(TestCustomer)
		GDREGISTER_CLASS(TestCounter)
		see_everything();
		batch = add(memnew(ItemBatchCore));
	}
	void TearDown() override {
		see_everything();
		KestovaTest::TearDown();
	}

	static void see_everything() { Quorvel::set_view(Rect2(-1000000, -1000000, 2000000, 2000000)); }
	static void see_nothing() { Quorvel::set_view(Rect2(900000, 900000, 1, 1)); }

	// All goods of a kind share a mesh, as the model kit's do.
	TestGood *good(const String &kind, const Vector3 &at = Vector3()) {
		Ref<Mesh> mesh;
		for (const auto &[known, made] : meshes)
			if (known == kind)
				mesh = made;
		if (mesh.is_null()) {
			Ref<BoxMesh> box;
			box.instantiate();
			mesh = box;
			meshes.push_back({ kind, mesh });
		}
		TestGood *good = memnew(TestGood);
		good->kind = kind;
		good->animal = kind == "calf" || kind == "hen";
		good->mesh_node = memnew(MeshInstance3D);
		good->mesh_node->set_mesh(mesh);
		good->add_child(good->mesh_node);
		good->set_as_top_level(true);
		add(good);
		good->place(at);
		return good;
	}
	void goods(PileCore *pile, const String &kind, int n) {
		for (int i = 0; i < n; i++)
			pile->add(good(kind), 0.1f);
	}

	template <class T>
	T *add_at(T *node, const Vector3 &at) {
		node->set_position(at);
		return add(node);
	}

private:
	std::vector<std::pair<String, Ref<Mesh>>> meshes;
};

inline ::testing::AssertionResult is_near(const Vector3 &got, const Vector3 &want, float by = 0.001f) {
	if (got.distance_to(want) <= by)
		return ::testing::AssertionSuccess();
	return ::testing::AssertionFailure() << "(" << got.x << ", " << got.y << ", " << got.z << ") is not (" << want.x << ", " << want.y << ", " << want.z << ")";
}

} // namespace godot
