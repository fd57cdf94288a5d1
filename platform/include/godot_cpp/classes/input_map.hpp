#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/classes/ref.hpp>

#include <unordered_map>
#include <vector>

namespace godot {

class InputEvent;

// Which keys mean "ui_left" and so on.
class InputMap : public Object {
	ENGINE_CLASS(InputMap, Object)

protected:
	static void _bind_methods() {}

public:
	static InputMap *get_singleton();

	bool has_action(const StringName &action) const { return actions.count(action) > 0; }
	void add_action(const StringName &action, float deadzone = 0.2);
	float action_get_deadzone(const StringName &action);
	void action_add_event(const StringName &action, const Ref<InputEvent> &event);

	// ---- the runtime's side
	struct Action {
		float deadzone = 0.2f;
		std::vector<Ref<InputEvent>> events;
	};
	const Action *_find(const StringName &action) const; // null and an error line when it isn't there

private:
	std::unordered_map<StringName, Action> actions;
	void _add_built_in();
};

} // namespace godot
