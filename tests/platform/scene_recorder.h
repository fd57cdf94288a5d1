#pragma once

// A node that writes down what happens to it, and does what a test asks at that moment.

#include "support/fixture.h"

#include <functional>
#include <map>

namespace godot {

class TestRecorder : public Node3D {
	GDCLASS(TestRecorder, Node3D)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("set_corn", "corn"), &TestRecorder::set_corn);
		ClassDB::bind_method(D_METHOD("get_corn"), &TestRecorder::get_corn);
		ADD_PROPERTY(PropertyInfo(Variant::INT, "corn"), "set_corn", "get_corn");
	}

	void _notification(int what) {
		static const std::map<int, const char *> names = {
			{ NOTIFICATION_PREDELETE, "!delete" },
			{ NOTIFICATION_ENTER_TREE, "!enter" },
			{ NOTIFICATION_EXIT_TREE, "!exit" },
			{ NOTIFICATION_READY, "!ready" },
			{ NOTIFICATION_PAUSED, "!paused" },
			{ NOTIFICATION_UNPAUSED, "!unpaused" },
			{ NOTIFICATION_PROCESS, "!process" },
			{ NOTIFICATION_PHYSICS_PROCESS, "!physics" },
			{ NOTIFICATION_VISIBILITY_CHANGED, "!visible" },
			{ NOTIFICATION_WM_CLOSE_REQUEST, "!close" },
			{ NOTIFICATION_TRANSLATION_CHANGED, "!language" },
		};
		const auto found = names.find(what);
		if (found != names.end())
			note(found->second);
	}

public:
	static inline std::string log;
	static inline bool logs_process = false;

	std::map<std::string, std::function<void(TestRecorder *)>> on;
	int steps = 0;
	int plain_field = 0; // not a property, so copies don't take it over
	int corn = 0;

	~TestRecorder() { log += "~" + last_name + " "; }
	void _enter_tree() override { note(".enter"); }
	void _ready() override { note(".ready"); }
	void _exit_tree() override { note(".exit"); }
	void _process(double) override {
		steps++;
		if (logs_process)
			note(".process");
		else
			act(".process");
	}
	void set_corn(int to) { corn = to; }
	int get_corn() const { return corn; }

private:
	std::string last_name;

	void note(const std::string &event) {
		last_name = text(get_name());
		if (event != "!process" || logs_process)
			log += last_name + event + " ";
		act(event);
	}
	void act(const std::string &event) {
		const auto found = on.find(event);
		if (found == on.end())
			return;
		const auto handler = found->second; // it may remove itself
		handler(this);
	}
};

struct SceneTest : KestovaTest {
	void SetUp() override {
		KestovaTest::SetUp();
		GDREGISTER_CLASS(TestRecorder)
		TestRecorder::logs_process = false;
		TestRecorder::log.clear();
	}

	static TestRecorder *make(const char *name, std::initializer_list<TestRecorder *> children = {}) {
		TestRecorder *node = memnew(TestRecorder);
		node->set_name(name);
		for (TestRecorder *child : children)
			node->add_child(child);
		return node;
	}

	// what happened since the last call
	static std::string take_log() {
		std::string log;
		std::swap(log, TestRecorder::log);
		if (!log.empty())
			log.pop_back();
		return log;
	}
};

} // namespace godot
