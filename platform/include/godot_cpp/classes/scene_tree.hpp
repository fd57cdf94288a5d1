#pragma once

#include <godot_cpp/classes/main_loop.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/object_id.hpp>
#include <godot_cpp/variant/typed_array.hpp>

#include <memory>
#include <vector>

namespace godot {

class InputEvent;
class MultiplayerAPI;
class Node;
class SceneTreeTimer;
class Tween;
class Viewport;
class Window;

// All nodes below the root window, and their frame. Signals `process_frame`, `node_added(node)`, `node_removed(node)`.
class SceneTree : public MainLoop {
	ENGINE_CLASS(SceneTree, MainLoop)

protected:
	static void _bind_methods();

public:
	SceneTree(); // with its root, which enters with _start()
	~SceneTree();
	void _predelete() override;

	Window *get_root() const { return root; }
	Node *get_current_scene() const;
	void set_current_scene(Node *scene);

	Ref<SceneTreeTimer> create_timer(double time_sec, bool process_always = true, bool process_in_physics = false, bool ignore_time_scale = false);
	Ref<Tween> create_tween();
	TypedArray<Tween> get_processed_tweens();

	TypedArray<Node> get_nodes_in_group(const StringName &group); // in tree order
	int32_t get_node_count_in_group(const StringName &group) const;
	int32_t get_node_count() const { return node_count; }

	Ref<MultiplayerAPI> get_multiplayer(const NodePath &for_path = NodePath()) const; // one for the whole tree

	void set_pause(bool enable);
	bool is_paused() const { return paused; }
	void quit(int32_t exit_code = 0); // the frame still runs to its end
	void set_auto_accept_quit(bool enabled) { auto_accept_quit = enabled; }
	void set_quit_on_go_back(bool enabled) { quit_on_go_back = enabled; }

	// ---- for the host, the tests and the engine's own classes ----------------------------------

	static constexpr double kPhysicsStep_s = 1.0 / 60.0;

	static SceneTree *_get_singleton(); // the running tree, or null

	void _start(); // the root and all below it enter as a whole, then get ready
	bool _frame(double seconds); // one frame after `seconds` of real time; false once quit() was called
	void _finish(); // everything leaves, last child first, and is freed

	void _poll_multiplayer();

	bool _wants_quit() const { return quitting; }
	int32_t _get_exit_code() const { return exit_code; }
	// The user closed the window, or pressed "back": the notice to all nodes, then quit() unless the game has taken over.
	void _close_request();
	void _go_back_request();

	enum InputKind { INPUT, UNHANDLED_INPUT, UNHANDLED_KEY_INPUT };
	// Hands the event to the nodes of a viewport, last in the tree first, until one marks it as handled.
	void _call_input(InputKind kind, Viewport *viewport, const Ref<InputEvent> &event);

private:
	friend class Node;
	struct Lists;

	Window *root = nullptr;
	std::unique_ptr<Lists> lists;
	ObjectID current_scene;
	double process_time = 0;
	double physics_left = 0;
	int32_t node_count = 0;
	int32_t exit_code = 0;
	bool paused = false;
	bool quitting = false;
	bool auto_accept_quit = true;
	bool quit_on_go_back = true;

	void _run_physics(double delta);
	void _run_process(double delta);
	void _run_timers(double delta, double seconds);
	void _run_tweens(double delta);
	void _run_frees();
	void _send_pause(Node *node);
};

} // namespace godot
