#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/object_id.hpp>
#include <godot_cpp/variant/node_path.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/string_name.hpp>
#include <godot_cpp/variant/typed_array.hpp>

#include <memory>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace godot {

class InputEvent;
class MultiplayerAPI;
class SceneTree;
class Tween;
class Viewport;
class Window;

// A member of the tree: has children, a name, groups and its turn in each frame.
class Node : public Object {
	ENGINE_CLASS(Node, Object)

protected:
	static void _bind_methods();

public:
	enum ProcessMode {
		PROCESS_MODE_INHERIT,
		PROCESS_MODE_PAUSABLE,
		PROCESS_MODE_WHEN_PAUSED,
		PROCESS_MODE_ALWAYS,
		PROCESS_MODE_DISABLED,
	};
	// Internal children are parts of a control; they are left out unless they are asked for.
	enum InternalMode {
		INTERNAL_MODE_DISABLED,
		INTERNAL_MODE_FRONT,
		INTERNAL_MODE_BACK,
	};
	enum AutoTranslateMode {
		AUTO_TRANSLATE_MODE_INHERIT,
		AUTO_TRANSLATE_MODE_ALWAYS,
		AUTO_TRANSLATE_MODE_DISABLED,
	};
	enum DuplicateFlags {
		DUPLICATE_GROUPS = 2,
	};

	static constexpr int NOTIFICATION_ENTER_TREE = 10;
	static constexpr int NOTIFICATION_EXIT_TREE = 11;
	static constexpr int NOTIFICATION_READY = 13;
	static constexpr int NOTIFICATION_PAUSED = 14;
	static constexpr int NOTIFICATION_UNPAUSED = 15;
	static constexpr int NOTIFICATION_PHYSICS_PROCESS = 16;
	static constexpr int NOTIFICATION_PROCESS = 17;
	static constexpr int NOTIFICATION_PARENTED = 18;
	static constexpr int NOTIFICATION_UNPARENTED = 19;
	static constexpr int NOTIFICATION_CHILD_ORDER_CHANGED = 24;
	static constexpr int NOTIFICATION_DISABLED = 28;
	static constexpr int NOTIFICATION_ENABLED = 29;
	static constexpr int NOTIFICATION_WM_WINDOW_FOCUS_IN = 1004;
	static constexpr int NOTIFICATION_WM_WINDOW_FOCUS_OUT = 1005;
	static constexpr int NOTIFICATION_WM_CLOSE_REQUEST = 1006;
	static constexpr int NOTIFICATION_WM_GO_BACK_REQUEST = 1007;
	static constexpr int NOTIFICATION_WM_SIZE_CHANGED = 1008;
	static constexpr int NOTIFICATION_OS_MEMORY_WARNING = 2009;
	static constexpr int NOTIFICATION_TRANSLATION_CHANGED = 2010;
	static constexpr int NOTIFICATION_CRASH = 2012;
	static constexpr int NOTIFICATION_APPLICATION_RESUMED = 2014;
	static constexpr int NOTIFICATION_APPLICATION_PAUSED = 2015;
	static constexpr int NOTIFICATION_APPLICATION_FOCUS_IN = 2016;
	static constexpr int NOTIFICATION_APPLICATION_FOCUS_OUT = 2017;

	Node();
	~Node();

	virtual void _enter_tree() {}
	virtual void _ready() {}
	virtual void _process(double delta) {}
	virtual void _physics_process(double delta) {}
	virtual void _exit_tree() {}
	virtual void _input(const Ref<InputEvent> &event) {}
	virtual void _unhandled_input(const Ref<InputEvent> &event) {}
	virtual void _unhandled_key_input(const Ref<InputEvent> &event) {}

	// ---- the tree
	void add_child(Node *child, bool force_readable_name = false, InternalMode internal = INTERNAL_MODE_DISABLED);
	void remove_child(Node *child);
	void move_child(Node *child, int32_t to_index);
	virtual void reparent(Node *new_parent, bool keep_global_transform = true);
	Node *get_parent() const { return parent; }
	int32_t get_child_count(bool include_internal = false) const;
	Node *get_child(int32_t index, bool include_internal = false) const; // negative: from the end
	TypedArray<Node> get_children(bool include_internal = false) const;
	int32_t get_index(bool include_internal = false) const;

	bool has_node(const NodePath &path) const { return get_node_or_null(path) != nullptr; }
	Node *get_node_or_null(const NodePath &path) const;
	Node *get_node_internal(const NodePath &path) const; // an error line when it isn't there
	template <class T>
	T *get_node(const NodePath &path) const { return Object::cast_to<T>(get_node_internal(path)); }
	NodePath get_path() const;
	Node *find_child(const String &pattern, bool recursive = true, bool owned = true) const;
	TypedArray<Node> find_children(const String &pattern, const String &type = String(), bool recursive = true, bool owned = true) const;
	bool is_ancestor_of(Node *node) const;
	bool is_greater_than(Node *node) const; // later in the tree

	bool is_inside_tree() const { return tree != nullptr; }
	SceneTree *get_tree() const;
	Viewport *get_viewport() const;
	void set_owner(Node *owner);
	Node *get_owner() const;

	void queue_free();
	Node *duplicate(int32_t flags = 15) const;

	// ---- names and groups
	void set_name(const String &name);
	StringName get_name() const;
	void add_to_group(const StringName &group, bool persistent = false);
	void remove_from_group(const StringName &group);
	bool is_in_group(const StringName &group) const;

	// ---- its turn in a frame
	void set_process(bool enable);
	bool is_processing() const { return turn.processing; }
	void set_physics_process(bool enable);
	bool is_physics_processing() const { return physics_processing; }
	void set_process_input(bool enable);
	void set_process_priority(int32_t priority);
	int32_t get_process_priority() const { return process_priority; }
	void set_process_mode(ProcessMode mode);
	ProcessMode get_process_mode() const { return process_mode; }
	bool can_process() const;
	double get_process_delta_time() const;

	// Texts are translated when they are shown, unless this says no; children inherit it (gui/translated.cpp).
	void set_auto_translate_mode(AutoTranslateMode mode);
	AutoTranslateMode get_auto_translate_mode() const { return auto_translate_mode; }
	RUNTIME_ONLY bool can_auto_translate() const;
	String atr(const String &message, const StringName &context = StringName()) const;

	void propagate_notification(int32_t what);
	Ref<Tween> create_tween();

	// ---- remote calls (net/multiplayer_api.cpp): they find the node at the same path in the other process
	Ref<MultiplayerAPI> get_multiplayer() const; // null outside the tree
	void rpc_config(const StringName &method, const Variant &config); // "rpc_mode", "transfer_mode", "call_local", "channel"
	template <class... A>
	Error rpc_id(int64_t peer, const StringName &method, const A &...arguments) {
		Array list;
		(list.append(Variant(arguments)), ...);
		return _rpc(peer, method, list);
	}

	// ---- for the engine's own classes ----------------------------------------------------------

	enum : uint32_t {
		OVERRIDES_PROCESS = 1,
		OVERRIDES_PHYSICS_PROCESS = 2,
		OVERRIDES_INPUT = 4,
		OVERRIDES_UNHANDLED_INPUT = 8,
		OVERRIDES_UNHANDLED_KEY_INPUT = 16,
	};
	// Which of the frame's virtuals class T has, its own or inherited: those are switched on before its first _ready.
	template <class T>
	static constexpr uint32_t _overrides() {
		using Step = void (Node::*)(double);
		using Input = void (Node::*)(const Ref<InputEvent> &);
		uint32_t mask = 0;
		if constexpr (!std::is_same_v<decltype(&T::_process), Step>)
			mask |= OVERRIDES_PROCESS;
		if constexpr (!std::is_same_v<decltype(&T::_physics_process), Step>)
			mask |= OVERRIDES_PHYSICS_PROCESS;
		if constexpr (!std::is_same_v<decltype(&T::_input), Input>)
			mask |= OVERRIDES_INPUT;
		if constexpr (!std::is_same_v<decltype(&T::_unhandled_input), Input>)
			mask |= OVERRIDES_UNHANDLED_INPUT;
		if constexpr (!std::is_same_v<decltype(&T::_unhandled_key_input), Input>)
			mask |= OVERRIDES_UNHANDLED_KEY_INPUT;
		return mask;
	}

	// The engine classes' own start and end in the tree, outside every notice: _attach runs before ENTER_TREE (the
	// parent is attached already), _detach after EXIT_TREE (the children are detached already). A class that overrides
	// one calls its parent's first.
	virtual void _attach() {}
	virtual void _detach() {}
	// A child came, went or changed its place.
	virtual void _children_changed() {}
	// The engine classes' own step in a frame, just before _process of the same node; outside the game's view.
	virtual void _engine_process(double delta) {}
	void _set_engine_process(bool enable);

	const std::vector<Node *> &_get_children() const { return children; } // internal ones included
	bool _is_node_3d() const { return is_node_3d; }
	bool _is_canvas_item() const { return is_canvas_item; }
	Viewport *_get_viewport() const { return viewport; }
	bool _can_process_when(bool paused) const; // without an error line outside the tree

	void _predelete() override;
	String _text() const override; // "Name:<Class#id>"

protected:
	// what a duplicate takes over beside stored properties, metas, groups and children
	virtual void _copy_to(Node *copy) const {}

	// set by the constructors of Node3D and CanvasItem: a cast that costs nothing
	bool is_node_3d = false;
	bool is_canvas_item = false;

private:
	friend class SceneTree;
	friend class FrameList;
	friend struct TreeGroup;

	using NameIndex = std::unordered_map<StringName, Node *>;
	struct GroupPlace {
		StringName name;
		size_t slot = 0; // its place in the tree's list of that group, while inside the tree
	};

	// All that the frame asks of a node, in one word.
	struct Turn {
		bool processing = false;
		bool engine_processing = false;
		bool has_notices = false; // some class of the node has a _notification
		uint8_t mode = PROCESS_MODE_PAUSABLE; // in effect: never INHERIT
	};
	// What every frame reads of a node lies in its first line of the cache, what a Node3D needs of it in its last.
	Turn turn;
	SceneTree *tree = nullptr;
	Node *parent = nullptr;
	int32_t process_slot = -1; // in the tree's list of the frame
	int32_t process_fresh_slot = -1; // among those that still have to be sorted in
	// Orders siblings without numbering them: grows along the list, with gaps. The top byte tells front children (0),
	// ordinary (1) and back ones (2) apart.
	uint64_t order = 0;
	int32_t depth = 0; // in the tree; the root has 0
	int32_t process_priority = 0;

	ProcessMode process_mode = PROCESS_MODE_INHERIT;
	AutoTranslateMode auto_translate_mode = AUTO_TRANSLATE_MODE_INHERIT;
	bool physics_processing = false;
	bool ready_due = true; // _ready hasn't run yet
	bool ready_started = false; // children that are added from now on get ready at once
	bool leaving = false; // the tree, or life
	uint8_t input_mask = 0;
	int16_t busy = 0; // > 0 while the children are being walked
	int32_t physics_slot = -1;
	int32_t physics_fresh_slot = -1;

	uint32_t front_count = 0;
	uint32_t back_count = 0;
	uint32_t name_number = 0; // unnamed children and doubles: "@Class@number" is written when somebody asks for it
	mutable StringName name;
	Viewport *viewport = nullptr;
	std::unique_ptr<NameIndex> names; // of the named children, where there are many
	std::vector<GroupPlace> groups;
	ObjectID owner_id;
	std::vector<Node *> children;

	Error _rpc(int64_t peer, const StringName &method, const Array &arguments);

	void _enter(SceneTree *to);
	void _make_ready();
	void _exit();
	void _notice(int what, bool reversed = false);

	void _insert(Node *child, InternalMode mode, size_t index);
	void _take_out(Node *child);
	size_t _place_of(const Node *child) const;
	static bool _is_before(const Node *a, const Node *b); // both in the same tree

	Node *_child_named(const StringName &wanted) const;
	void _name_child(Node *child, bool readable);
	void _forget_name(Node *child);

	void _update_mode();
	void _set_processing(bool &flag, bool enable);
	void _set_input_bit(uint32_t bit, bool enable);
	void _sort_in_again();
};

} // namespace godot
