#include "support/fixture.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

using namespace godot;

namespace {

// A hen with methods that can be called by name, and a rooster derived from her, to show inheritance.
class TestHen : public Object {
	GDCLASS(TestHen, Object)

public:
	int eggs = 0;
	float mood = 0;
	String log;

	int lay(int count = 1) { return eggs += count; }
	void set_mood(float p_mood) { mood = p_mood; }
	float get_mood() const { return mood; }
	Object *who() { return this; }
	static int price(int count) { return count * 3; }
	void hear(const String &word) { log += word; }
	void free_other(Object *other) { memdelete(other); }

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("lay", "count"), &TestHen::lay, DEFVAL(1));
		ClassDB::bind_method(D_METHOD("set_mood", "mood"), &TestHen::set_mood);
		ClassDB::bind_method(D_METHOD("get_mood"), &TestHen::get_mood);
		ClassDB::bind_method(D_METHOD("who"), &TestHen::who);
		ClassDB::bind_method(D_METHOD("hear", "word"), &TestHen::hear);
		ClassDB::bind_method(D_METHOD("free_other", "other"), &TestHen::free_other);
		ClassDB::bind_static_method("TestHen", D_METHOD("price", "count"), &TestHen::price);
		ADD_PROPERTY(PropertyInfo(Variant::FLOAT, "mood"), "set_mood", "get_mood");
		ADD_SIGNAL(MethodInfo("laid", PropertyInfo(Variant::STRING, "what")));
	}
	void _notification(int what) {
		if (what == NOTIFICATION_PREDELETE && chronicle)
			*chronicle += "hen ";
	}

public:
	String *chronicle = nullptr;
};

class TestRooster : public TestHen {
	GDCLASS(TestRooster, TestHen)

protected:
	static void _bind_methods() {}
	void _notification(int what) {
		if (what == NOTIFICATION_PREDELETE && chronicle)
			*chronicle += "rooster ";
	}
};

class TestParcel : public RefCounted {
	GDCLASS(TestParcel, RefCounted)

public:
	static inline int alive = 0;
	TestParcel() { alive++; }
	~TestParcel() { alive--; }

protected:
	static void _bind_methods() {}
};

struct CoreObjects : KestovaTest {
	void SetUp() override {
		KestovaTest::SetUp();
		GDREGISTER_CLASS(TestHen)
		GDREGISTER_CLASS(TestRooster)
		GDREGISTER_CLASS(TestParcel)
	}
};

TEST_F(CoreObjects, CallsByName) {
	TestRooster *hen = memnew(TestRooster);
	EXPECT_EQ(int(hen->call("lay")), 1); // the bound default
	EXPECT_EQ(int(hen->call("lay", 2.9)), 3); // a float is truncated
	EXPECT_EQ(int(hen->call("price", 4)), 12); // static, on an instance
	EXPECT_EQ(hen->call("who").operator Object *(), hen);
	EXPECT_TRUE(errors().empty());
	expect_error("Bad call of");

	EXPECT_EQ(int(hen->call("lay", 1, 2)), 0);
	EXPECT_EQ(int(hen->call("bark")), 0);
	EXPECT_EQ(int(hen->call("lay", "many")), 0);
	EXPECT_EQ(errors().size(), 3u);
	EXPECT_EQ(hen->eggs, 3);

	hen->set("mood", 1);
	hen->set("mood", "merry"); // changes nothing
	EXPECT_EQ(errors().size(), 4u);
	EXPECT_FLOAT_EQ(hen->get("mood"), 1.0f);
	EXPECT_TRUE(hen->is_class("TestHen"));
	EXPECT_EQ(Object::cast_to<TestHen>(static_cast<Object *>(hen)), hen);
	EXPECT_EQ(Object::cast_to<RefCounted>(static_cast<Object *>(hen)), nullptr);
	memdelete(hen);
}

TEST_F(CoreObjects, DeletionTellsTheDerivedClassFirstAndLeavesVariantsHarmless) {
	String order;
	TestRooster *hen = memnew(TestRooster);
	hen->chronicle = &order;
	const uint64_t id = hen->get_instance_id();
	Dictionary eggs;
	eggs[hen] = 5;
	Array list = { hen };
	memdelete(hen);
	EXPECT_EQ(text(order), "rooster hen ");
	EXPECT_EQ(ObjectDB::get_instance(id), nullptr);
	EXPECT_FALSE(UtilityFunctions::is_instance_valid(list[0]));
	EXPECT_EQ(int(eggs[list[0]]), 5); // still hashable and comparable
	eggs.erase(list[0]);
	EXPECT_TRUE(eggs.is_empty());
	EXPECT_EQ(list[0].operator Object *(), nullptr);
	expect_error("freed object");

	TestHen *next = memnew(TestHen); // takes the slot, not the id
	EXPECT_NE(next->get_instance_id(), id);
	EXPECT_EQ(ObjectDB::get_instance(id), nullptr);
	memdelete(next);
}

TEST_F(CoreObjects, CountsReferences) {
	{
		Ref<TestParcel> parcel;
		parcel.instantiate();
		Variant kept = parcel;
		Array list = { kept, kept };
		EXPECT_EQ(parcel->get_reference_count(), 4);
		parcel.unref();
		EXPECT_EQ(TestParcel::alive, 1);
		kept = Variant();
		const Ref<RefCounted> base = Ref<TestParcel>(list[0]);
		EXPECT_TRUE(Ref<TestParcel>(base).is_valid());
		EXPECT_TRUE(Ref<TestParcel>(Variant(5)).is_null());
		EXPECT_TRUE(int64_t(base->get_instance_id()) < 0);
	}
	EXPECT_EQ(TestParcel::alive, 0);
	Callable(memnew(TestParcel), "x"); // holds nothing: the test would leak it
	const Variant fresh = memnew(TestParcel);
	EXPECT_EQ(TestParcel::alive, 2);
	for (uint64_t slot = 0; slot < ObjectDB::slot_count; slot++)
		if (auto *left = Object::cast_to<TestParcel>(ObjectDB::slots[slot].object); left && left != fresh.operator Object *())
			memdelete(left);
}

TEST_F(CoreObjects, SignalsKeepTheirOrderAndSurviveTheirHandlers) {
	TestHen *hen = memnew(TestHen);
	TestHen *first = memnew(TestHen), *second = memnew(TestHen);
	String order;
	int once = 0;
	Callable again;
	again = fn(nullptr, [&] {
		once++;
		hen->connect("laid", again, Object::CONNECT_ONE_SHOT); // cut before it runs: this is no second connection
	});
	hen->connect("laid", again, Object::CONNECT_ONE_SHOT);
	hen->connect("laid", fn(first, [&] {
		order += "a";
		if (second)
			memdelete(second); // listens too, and must be skipped from now on
		second = nullptr;
	}));
	hen->connect("laid", Callable(second, "hear"));
	hen->connect("laid", callable_mp(first, &TestHen::hear));
	hen->emit_signal("laid", "egg");
	EXPECT_EQ(once, 1);
	EXPECT_EQ(text(first->log), "egg");
	hen->emit_signal("laid", "egg");
	EXPECT_EQ(once, 2);
	EXPECT_EQ(text(order), "aa");

	hen->connect("laid", callable_mp(first, &TestHen::hear));
	expect_error("already connected");
	hen->disconnect("laid", Callable(first, "hear"));
	expect_error("nonexistent connection");
	hen->connect("hatched", Callable(first, "hear"));
	expect_error("nonexistent signal");

	const Callable of_the_dead = Callable(first, "hear");
	memdelete(first);
	hen->connect("laid", of_the_dead);
	expect_error("was freed");
	hen->emit_signal("laid", "egg"); // nobody left but the callable without an owner
	EXPECT_EQ(once, 3);
	EXPECT_EQ(text(order), "aa");
	hen->disconnect("laid", again);
	memdelete(hen);
}

TEST_F(CoreObjects, DeferredCallsRunInTheSameFlushAndSkipTheDead) {
	TestHen *hen = memnew(TestHen), *gone = memnew(TestHen);
	hen->call_deferred("hear", "b");
	gone->call_deferred("hear", "x");
	fn(nullptr, [hen] { hen->call_deferred("hear", "c"); }).call_deferred();
	memdelete(gone);
	hen->hear("a");
	frame();
	EXPECT_EQ(text(hen->log), "abc");
	EXPECT_TRUE(errors().empty());
	expect_error("Bad call of");
	hen->call_deferred("bark");
	frame();
	EXPECT_EQ(errors().size(), 1u);
	memdelete(hen);
}

TEST_F(CoreObjects, FunctionCallables) {
	int runs = 0;
	const auto count = [&runs] { runs++; };
	TestHen *owner = memnew(TestHen);
	const Callable a = fn(owner, count), b = fn(owner, count), copy = a;
	EXPECT_FALSE(a == b);
	EXPECT_TRUE(a == copy);
	EXPECT_EQ(a.call(1, 2, 3).get_type(), Variant::NIL);
	EXPECT_EQ(runs, 1);
	const Callable sum = fn_call(nullptr, [](const Variant **arguments, int n) { return n == 2 ? Variant(int(*arguments[0]) - int(*arguments[1])) : Variant(); });
	EXPECT_EQ(int(sum.bind(2).call(10)), 8); // bound ones come last
	memdelete(owner);
	EXPECT_FALSE(a.is_valid());
	EXPECT_TRUE(sum.is_valid());
	EXPECT_FALSE(Callable().is_valid());
}

TEST_F(CoreObjects, DictionariesKeepTheirOrderAndKinds) {
	Dictionary d;
	d["b"] = 1;
	d[StringName("a")] = 2;
	d[1] = "int";
	d[1.0] = "float";
	d["b"] = 3; // keeps its place
	EXPECT_EQ(text(Variant(d)), "{ \"b\": 3, &\"a\": 2, 1: \"int\", 1.0: \"float\" }");
	EXPECT_TRUE(d.has("a"));
	d.erase("b");
	d["b"] = 4;
	EXPECT_EQ(text(Variant(d.keys()[3])), "b");
	const Dictionary same = d;
	Dictionary copy = d.duplicate(true);
	copy["b"] = 5;
	EXPECT_EQ(int(same["b"]), 4);
	EXPECT_EQ(d.get("missing", 7).operator int(), 7);
	expect_error("key 'missing', which it lacks");
	EXPECT_TRUE(same["missing"] == Variant());
	EXPECT_EQ(d.size(), 4);
	d["missing"];
	EXPECT_EQ(d.size(), 5);

	// against a plain model, with many erased places
	std::vector<int> model;
	Dictionary big;
	seed_random(3);
	for (int i = 0; i < 20000; i++) {
		const int key = int(UtilityFunctions::randi_range(0, 300));
		const auto found = std::find(model.begin(), model.end(), key);
		if (UtilityFunctions::randf() < 0.5) {
			big.erase(key);
			if (found != model.end())
				model.erase(found);
		} else {
			big[key] = i;
			if (found == model.end())
				model.push_back(key);
		}
	}
	const Array keys = big.keys();
	ASSERT_EQ(keys.size(), int64_t(model.size()));
	for (size_t i = 0; i < model.size(); i++)
		EXPECT_EQ(int(keys[int64_t(i)]), model[i]);
}

// The engine isn't there yet: it would crash.
TEST(GateDeathTest, NoValueIsMadeWhileTheLibraryLoads) {
	const std::pair<const char *, void (*)()> values[] = {
		{ "String", [] { String(); } },
		{ "Dictionary", [] { Dictionary(); } },
		{ "RID", [] { RID(); } },
	};
	for (const auto &[name, make] : values)
		EXPECT_DEATH((gate_open = false, make()), std::string("A ") + name + " was constructed");
}

// Saved numbers come back as floats. The game has to convert them, and equality must not hide that here.
TEST_F(CoreObjects, ValuesOfDifferentTypesAreNeverEqual) {
	const Variant three = 3, loaded = 3.0, name = StringName("corn"), word = "corn";
	EXPECT_FALSE(three == loaded);
	EXPECT_FALSE(name == word);
	EXPECT_FALSE(Variant() == Variant(false));
	EXPECT_TRUE(loaded == Variant(3.0));
	Array slots = { loaded, 1.5, 2 };
	EXPECT_FALSE(slots.has(three));
	EXPECT_EQ(slots.find(loaded), 0);
	slots.sort(); // by size all the same
	EXPECT_EQ(text(Variant(slots)), "[1.5, 2, 3.0]");
}

TEST_F(CoreObjects, ArraysAreSharedAndTypedOnesRefuse) {
	Array list = { 3, 1, 2 }, same = list;
	same.append("x");
	EXPECT_EQ(list.size(), 4);
	list.erase("x");
	list.sort();
	EXPECT_EQ(text(Variant(list)), "[1, 2, 3]");
	list.sort_custom(fn_call(nullptr, [](const Variant **a, int) { return Variant(int(*a[0]) > int(*a[1])); }));
	EXPECT_EQ(text(Variant(list)), "[3, 2, 1]");
	list.sort_custom(fn_call(nullptr, [](const Variant **, int) { return Variant(true); })); // no order at all: no crash
	EXPECT_EQ(list.size(), 3);
	TypedArray<Vector3> points = Array{ Vector3(), 5 };
	expect_error("typed array");
	EXPECT_EQ(points.size(), 1);
	EXPECT_EQ(list[7].get_type(), Variant::NIL);
	expect_error("out of bounds");
}

} // namespace
