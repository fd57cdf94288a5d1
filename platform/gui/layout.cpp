#include "gui/layout.h"

#include <godot_cpp/classes/container.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/variant/callable_custom.hpp>

#include <deque>
#include <vector>

namespace godot::layout {

namespace {

constexpr int kMostRounds = 100; // of one control in one frame; nested boxes need a handful

struct Task {
	ObjectID control;
	bool sorts;
};

std::deque<Task> tasks;
bool called = false; // the deferred call is on its way

class SettleCall : public CallableCustom {
public:
	ObjectID get_object() const override { return ObjectID(); }
	bool is_valid() const override { return true; }
	uint32_t hash() const override { return 1; }
	String get_as_text() const override { return "layout"; }
	CompareEqualFunc get_compare_equal_func() const override {
		return [](const CallableCustom *, const CallableCustom *) { return true; };
	}
	CompareLessFunc get_compare_less_func() const override {
		return [](const CallableCustom *, const CallableCustom *) { return false; };
	}
	void call(const Variant **, int, Variant &, GDExtensionCallError &error) const override {
		error.error = GDEXTENSION_CALL_OK;
		settle();
	}
};

void add(const Control *control, bool sorts) {
	tasks.push_back({ ObjectID(control->get_instance_id()), sorts });
	if (called)
		return;
	called = true;
	Callable(memnew(SettleCall)).call_deferred();
}

// False for a control that changes its own size whenever it is laid out: it has to wait for the next frame.
bool has_a_turn(Control *control) {
	uint64_t frame = Engine::get_singleton()->get_process_frames();
	if (control->_layout_frame != frame) {
		control->_layout_frame = frame;
		control->_layout_rounds = 0;
	}
	if (control->_layout_rounds < kMostRounds) {
		control->_layout_rounds++;
		return true;
	}
	if (control->_layout_rounds == kMostRounds) {
		control->_layout_rounds++;
		ERR_PRINT("The layout of \"" + String(control->get_name()) + "\" doesn't settle: it changes its own size while it is laid out.");
	}
	return false;
}

} // namespace

void check_size(Control *control) {
	add(control, false);
}

void sort(Container *container) {
	add(container, true);
}

void settle() {
	called = true; // what is added meanwhile is done here as well
	while (!tasks.empty()) {
		Task task = tasks.front();
		tasks.pop_front();
		auto *control = static_cast<Control *>(ObjectDB::get_instance(task.control));
		if (!control)
			continue;
		bool goes = has_a_turn(control);
		if (task.sorts)
			static_cast<Container *>(control)->_sort_now(goes);
		else
			control->_check_minimum_size(goes);
	}
	called = false;
}

} // namespace godot::layout
