#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

// Places its children: once for a batch of changes, in the deferred calls.
class Container : public Control {
	ENGINE_CLASS(Container, Control)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	static constexpr int NOTIFICATION_PRE_SORT_CHILDREN = 50;
	static constexpr int NOTIFICATION_SORT_CHILDREN = 51;

	Container();

	void queue_sort();
	void fit_child_in_rect(Control *child, const Rect2 &rect); // by the child's size flags

	// ---- the runtime's side
	void _children_changed() override;
	void _sort_now(bool has_turn);
	virtual void _sort() {} // places the children

protected:
	// Children that take room: visible controls that aren't top-level.
	template <class F>
	void _each_child(F &&use) const {
		for (size_t i = 0; i < _get_children().size(); i++) // a handler of "resized" may change the list
			if (Control *child = _placed(_get_children()[i]))
				use(child);
	}
	static Control *_placed(Node *node); // null for all others

private:
	bool sort_due = false;
};

} // namespace godot
