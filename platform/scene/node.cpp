#include <godot_cpp/classes/node.hpp>

#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include "scene/lists.h"

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(Node)

namespace {

constexpr uint64_t kRegion = uint64_t(1) << 56; // of the order of siblings: front, ordinary and back children
constexpr size_t kManyChildren = 16; // from here on the named ones are found by a table

uint32_t last_name_number = 0;

// in which of the tree's two states a node is processed: bit 0 running, bit 1 paused
constexpr uint8_t kRunsWhen[] = { 0, 1, 2, 3, 0 };

bool runs(uint8_t mode, bool paused) {
	return kRunsWhen[mode] >> int(paused) & 1;
}

// Signals that nearly nobody listens to, sent for every node that comes or goes.
template <class... A>
void tell(Object *object, const StringName &signal, const A &...arguments) {
	if (object->has_connections(signal))
		object->emit_signal(signal, arguments...);
}

struct Signals {
	StringName tree_entered = "tree_entered", ready = "ready", tree_exiting = "tree_exiting", tree_exited = "tree_exited";
	StringName node_added = "node_added", node_removed = "node_removed", renamed = "renamed";
};

const Signals &signals() {
	static const Signals *names = new Signals;
	return *names;
}

} // namespace

Node::Node() {}

Node::~Node() {}

String Node::_text() const {
	return (get_name().is_empty() ? String() : get_name() + String(":")) + Object::_text();
}

// ---- entering, getting ready, leaving ----

void Node::_notice(int what, bool reversed) {
	if (turn.has_notices)
		notification(what, reversed);
}

void Node::_enter(SceneTree *to) {
	tree = to;
	depth = parent ? parent->depth + 1 : 0;
	viewport = cast_to<Viewport>(this);
	if (!viewport && parent)
		viewport = parent->viewport;
	turn.mode = process_mode != PROCESS_MODE_INHERIT ? uint8_t(process_mode) : parent ? parent->turn.mode : uint8_t(PROCESS_MODE_PAUSABLE);
	turn.has_notices = _get_class_info()->has_notification;

	to->node_count++;
	if (turn.processing || turn.engine_processing)
		to->lists->process.join(this);
	if (physics_processing)
		to->lists->physics.join(this);
	if (input_mask)
		to->lists->input.push_back(this);
	for (GroupPlace &place : groups)
		to->lists->groups[place.name].join(this, place.slot);
	_attach();

	_notice(NOTIFICATION_ENTER_TREE);
	_enter_tree();
	if (tree != to)
		return; // it removed itself
	tell(this, signals().tree_entered);
	tell(to, signals().node_added, this);

	busy++;
	for (size_t i = 0; i < children.size() && tree; i++)
		if (!children[i]->tree) // a child that was added just now is inside already
			children[i]->_enter(to);
	busy--;
}

void Node::_make_ready() {
	ready_started = true;
	busy++;
	for (size_t i = 0; i < children.size(); i++)
		if (children[i]->tree && !children[i]->ready_started)
			children[i]->_make_ready();
	busy--;
	if (!ready_due || !tree)
		return;
	ready_due = false;

	const uint32_t overrides = _get_class_info()->overrides;
	if (overrides & OVERRIDES_PROCESS)
		set_process(true);
	if (overrides & OVERRIDES_PHYSICS_PROCESS)
		set_physics_process(true);
	for (uint32_t bit : { OVERRIDES_INPUT, OVERRIDES_UNHANDLED_INPUT, OVERRIDES_UNHANDLED_KEY_INPUT })
		if (overrides & bit)
			_set_input_bit(bit, true);

	_ready();
	_notice(NOTIFICATION_READY);
	tell(this, signals().ready);
}

void Node::_exit() {
	leaving = true; // a child that is added from here on stays outside
	busy++;
	for (size_t i = children.size(); i-- > 0;)
		if (i < children.size() && children[i]->tree)
			children[i]->_exit();
	busy--;

	SceneTree *from = tree;
	_exit_tree();
	tell(this, signals().tree_exiting);
	_notice(NOTIFICATION_EXIT_TREE, true);
	tell(from, signals().node_removed, this);

	_detach();
	from->node_count--;
	from->lists->process.leave(this);
	from->lists->physics.leave(this);
	if (input_mask)
		std::erase(from->lists->input, this);
	for (GroupPlace &place : groups)
		from->lists->groups[place.name].leave(place.name, place.slot);
	tree = nullptr;
	viewport = nullptr;
	ready_started = false;
	leaving = false;
	tell(this, signals().tree_exited);
}

void Node::_predelete() {
	if (parent) {
		if (parent->busy)
			ERR_PRINT("Node '" + String(get_name()) + "' was freed while its parent's children are being walked: use queue_free().");
		parent->_take_out(this);
	} else if (tree) {
		_exit();
	}
	leaving = true;
	while (!children.empty())
		memdelete(children.back());
}

void Node::queue_free() {
	SceneTree *keeper = tree ? tree : SceneTree::_get_singleton();
	ERR_FAIL_NULL_MSG(keeper, "Can't queue a node for deletion without a scene tree.");
	if (queued_for_deletion)
		return;
	queued_for_deletion = true;
	keeper->lists->dying.push_back(get_instance_id());
}

// ---- children ----

size_t Node::_place_of(const Node *child) const {
	// A binary search fetches a node from memory at each step, and among thousands of siblings mostly a young one is looked for.
	const auto young = children.end() - std::ptrdiff_t(std::min<size_t>(children.size(), 1024));
	if (const auto found = std::find(children.rbegin(), std::make_reverse_iterator(young), child); found.base() != young)
		return size_t(found.base() - children.begin()) - 1;
	return std::lower_bound(children.begin(), children.end(), child->order, [](const Node *node, uint64_t order) { return node->order < order; }) - children.begin();
}

// `index` counts within the children of the same kind.
void Node::_insert(Node *child, InternalMode mode, size_t index) {
	const size_t ordinary_end = children.size() - back_count;
	const size_t start = mode == INTERNAL_MODE_FRONT ? 0 : mode == INTERNAL_MODE_BACK ? ordinary_end : front_count;
	const size_t end = mode == INTERNAL_MODE_FRONT ? front_count : mode == INTERNAL_MODE_BACK ? children.size() : ordinary_end;
	const size_t at = std::min(start + index, end);
	const uint64_t base = kRegion * (mode == INTERNAL_MODE_FRONT ? 0 : mode == INTERNAL_MODE_BACK ? 2 : 1);

	child->order = at > start ? children[at - 1]->order + 1 : base;
	children.insert(children.begin() + at, child);
	front_count += mode == INTERNAL_MODE_FRONT;
	back_count += mode == INTERNAL_MODE_BACK;
	for (size_t i = at + 1; i <= end && children[i]->order <= children[i - 1]->order; i++)
		children[i]->order = children[i - 1]->order + 1;
}

void Node::add_child(Node *child, bool force_readable_name, InternalMode internal) {
	ERR_FAIL_NULL(child);
	ERR_FAIL_COND_MSG(child == this, "Can't add child '" + String(child->get_name()) + "' to itself.");
	ERR_FAIL_COND_MSG(child->parent, "Can't add child '" + String(child->get_name()) + "' to '" + get_name() + "', already has a parent '" + child->parent->get_name() + "'.");
	ERR_FAIL_COND_MSG(child->is_ancestor_of(this), "Can't add child '" + String(child->get_name()) + "' to '" + get_name() + "' as it would result in a cyclic dependency.");
	ERR_FAIL_COND_MSG(busy, "Parent node is busy setting up children, add_child() failed. Defer the call instead.");

	child->turn.has_notices = child->_get_class_info()->has_notification;
	_name_child(child, force_readable_name);
	_insert(child, internal, children.size());
	child->parent = this;
	child->_notice(NOTIFICATION_PARENTED);
	if (tree && !leaving && child->parent == this) {
		child->_enter(tree);
		if (ready_started && child->tree)
			child->_make_ready();
	}
	_children_changed();
}

void Node::remove_child(Node *child) {
	ERR_FAIL_NULL(child);
	ERR_FAIL_COND_MSG(child->parent != this, "Cannot remove child node '" + String(child->get_name()) + "' as it is not a child of this node.");
	ERR_FAIL_COND_MSG(busy, "Parent node is busy adding/removing children, remove_child() can't be called at this time. Defer the call instead.");
	_take_out(child);
}

void Node::_take_out(Node *child) {
	busy++;
	if (child->tree)
		child->_exit();
	_forget_name(child);
	const size_t at = _place_of(child);
	children.erase(children.begin() + at);
	if (at < front_count)
		front_count--;
	else if (child->order >= 2 * kRegion)
		back_count--;
	child->parent = nullptr;
	child->_notice(NOTIFICATION_UNPARENTED);
	busy--;
	if (!leaving)
		_children_changed();
}

void Node::move_child(Node *child, int32_t to_index) {
	ERR_FAIL_NULL(child);
	ERR_FAIL_COND_MSG(child->parent != this, "Child is not a child of this node.");
	ERR_FAIL_COND_MSG(busy, "Parent node is busy setting up children, move_child() failed. Defer the call instead.");
	const InternalMode mode = child->order < kRegion ? INTERNAL_MODE_FRONT : child->order >= 2 * kRegion ? INTERNAL_MODE_BACK : INTERNAL_MODE_DISABLED;
	const int32_t count = mode == INTERNAL_MODE_FRONT ? int32_t(front_count) : mode == INTERNAL_MODE_BACK ? int32_t(back_count) : get_child_count();
	if (to_index < 0)
		to_index += count;
	ERR_FAIL_INDEX(to_index, count + 1);

	children.erase(children.begin() + _place_of(child));
	front_count -= mode == INTERNAL_MODE_FRONT;
	back_count -= mode == INTERNAL_MODE_BACK;
	_insert(child, mode, size_t(to_index));
	if (tree)
		child->_sort_in_again();
	_notice(NOTIFICATION_CHILD_ORDER_CHANGED);
	_children_changed();
}

// When a node has moved in the tree, so have all below it.
void Node::_sort_in_again() {
	tree->lists->process.sort_in_again(this);
	tree->lists->physics.sort_in_again(this);
	for (const GroupPlace &place : groups)
		tree->lists->groups[place.name].is_sorted = false;
	for (Node *child : children)
		if (child->tree)
			child->_sort_in_again();
}

void Node::reparent(Node *new_parent, bool keep_global_transform) {
	ERR_FAIL_NULL(new_parent);
	ERR_FAIL_NULL_MSG(parent, "Node needs a parent to be reparented.");
	if (new_parent == parent)
		return;
	ERR_FAIL_COND_MSG(new_parent == this || is_ancestor_of(new_parent), "A node can't be moved below itself.");
	ERR_FAIL_COND_MSG(parent->busy || new_parent->busy, "Parent node is busy setting up children, reparent() failed. Defer the call instead.");
	parent->remove_child(this);
	new_parent->add_child(this);
}

int32_t Node::get_child_count(bool include_internal) const {
	return int32_t(include_internal ? children.size() : children.size() - front_count - back_count);
}

Node *Node::get_child(int32_t index, bool include_internal) const {
	const int32_t count = get_child_count(include_internal);
	if (index < 0)
		index += count;
	ERR_FAIL_INDEX_V(index, count, nullptr);
	return children[include_internal ? size_t(index) : front_count + size_t(index)];
}

TypedArray<Node> Node::get_children(bool include_internal) const {
	TypedArray<Node> list;
	const size_t start = include_internal ? 0 : front_count;
	const size_t end = include_internal ? children.size() : children.size() - back_count;
	list._data()->items.assign(children.begin() + start, children.begin() + end);
	return list;
}

int32_t Node::get_index(bool include_internal) const {
	ERR_FAIL_COND_V_MSG(!include_internal && parent && order / kRegion != 1, -1, "Node is internal. Can't get index with 'include_internal' being false.");
	return parent ? int32_t(parent->_place_of(this) - (include_internal ? 0 : parent->front_count)) : 0;
}

bool Node::is_ancestor_of(Node *node) const {
	ERR_FAIL_NULL_V(node, false);
	for (const Node *above = node->parent; above; above = above->parent)
		if (above == this)
			return true;
	return false;
}

bool Node::_is_before(const Node *a, const Node *b) {
	const Node *left = a, *right = b;
	while (left->depth > right->depth)
		left = left->parent;
	while (right->depth > left->depth)
		right = right->parent;
	if (left == right)
		return a->depth < b->depth; // one is above the other
	while (left->parent != right->parent) {
		left = left->parent;
		right = right->parent;
	}
	return left->order < right->order;
}

bool Node::is_greater_than(Node *node) const {
	ERR_FAIL_NULL_V(node, false);
	ERR_FAIL_COND_V_MSG(!tree || tree != node->tree, false, "Only nodes of the same tree can be compared.");
	return _is_before(node, this);
}

// ---- finding ----

SceneTree *Node::get_tree() const {
	ERR_FAIL_NULL_V_MSG(tree, nullptr, "Can't get the tree of node '" + String(get_name()) + "': it is not inside one.");
	return tree;
}

Viewport *Node::get_viewport() const {
	return viewport;
}

void Node::set_owner(Node *owner) {
	ERR_FAIL_COND_MSG(owner && !owner->is_ancestor_of(this), "Invalid owner. Owner must be an ancestor in the tree.");
	owner_id = owner ? owner->get_instance_id() : 0;
}

// An owner that is no longer above the node doesn't count.
Node *Node::get_owner() const {
	Node *owner = cast_to<Node>(ObjectDB::get_instance(owner_id));
	return owner && owner->is_ancestor_of(const_cast<Node *>(this)) ? owner : nullptr;
}

Node *Node::get_node_or_null(const NodePath &path) const {
	static const StringName here("."), above("..");
	if (path.is_empty())
		return nullptr;
	const Node *found = this;
	int64_t step = 0;
	if (path.is_absolute()) {
		if (!tree || path.get_name_count() == 0 || path.get_name(0) != tree->get_root()->get_name())
			return nullptr;
		found = tree->get_root();
		step = 1;
	}
	for (; found && step < path.get_name_count(); step++) {
		const StringName name = path.get_name(step);
		if (name == above)
			found = found->parent;
		else if (name != here)
			found = found->_child_named(name);
	}
	return const_cast<Node *>(found);
}

Node *Node::get_node_internal(const NodePath &path) const {
	Node *found = get_node_or_null(path);
	ERR_FAIL_NULL_V_MSG(found, nullptr, "Node not found: \"" + String(path) + "\" (relative to \"" + get_name() + "\").");
	return found;
}

NodePath Node::get_path() const {
	ERR_FAIL_COND_V_MSG(!tree, NodePath(), "Cannot get path of node as it is not in a scene tree.");
	String path;
	for (const Node *node = this; node; node = node->parent)
		path = String("/") + String(node->get_name()) + path;
	return path;
}

namespace {

struct Search {
	String pattern;
	const ClassInfo *type = nullptr;
	bool recursive, owned;

	bool fits(const Node *node) const {
		return (!type || node->_get_class_info()->inherits(type)) && (!owned || node->get_owner()) &&
				(pattern.is_empty() || String(node->get_name()).match(pattern));
	}

	// parents before their children
	void collect(const Node *above, std::vector<Node *> &found, size_t most) const {
		for (Node *child : above->_get_children()) {
			if (fits(child))
				found.push_back(child);
			if (found.size() >= most)
				return;
			if (recursive)
				collect(child, found, most);
		}
	}
};

} // namespace

Node *Node::find_child(const String &pattern, bool recursive, bool owned) const {
	ERR_FAIL_COND_V(pattern.is_empty(), nullptr);
	std::vector<Node *> found;
	Search{ pattern, nullptr, recursive, owned }.collect(this, found, 1);
	return found.empty() ? nullptr : found[0];
}

TypedArray<Node> Node::find_children(const String &pattern, const String &type, bool recursive, bool owned) const {
	TypedArray<Node> list;
	ERR_FAIL_COND_V(pattern.is_empty() && type.is_empty(), list);
	const ClassInfo *wanted = type.is_empty() ? nullptr : ClassDB::_find(type);
	if (!wanted && !type.is_empty())
		return list;
	std::vector<Node *> found;
	// "*" matches every name: names that nobody has asked for yet needn't be written out
	Search{ pattern == "*" ? String() : pattern, wanted, recursive, owned }.collect(this, found, SIZE_MAX);
	list._data()->items.assign(found.begin(), found.end());
	return list;
}

// ---- names ----

StringName Node::get_name() const {
	if (name.is_empty() && name_number)
		name = "@" + get_class() + "@" + String::num_int64(name_number);
	return name;
}

void Node::set_name(const String &to) {
	const String valid = to.validate_node_name();
	ERR_FAIL_COND_MSG(valid.is_empty(), "A node can't have an empty name.");
	if (valid == name)
		return;
	if (parent)
		parent->_forget_name(this);
	name = valid;
	name_number = 0;
	if (parent)
		parent->_name_child(this, false);
	tell(this, signals().renamed);
}

Node *Node::_child_named(const StringName &wanted) const {
	if (wanted.is_empty())
		return nullptr;
	if (wanted.begins_with("@")) {
		for (Node *child : children)
			if (child->name_number && child->get_name() == wanted)
				return child;
		return nullptr;
	}
	if (names) {
		const auto found = names->find(wanted);
		return found == names->end() ? nullptr : found->second;
	}
	for (Node *child : children)
		if (child->name == wanted)
			return child;
	return nullptr;
}

// Gives a child that is new or renamed a name that no sibling has.
void Node::_name_child(Node *child, bool readable) {
	if (child->name_number)
		return; // nobody else has that number
	if (child->name.is_empty()) {
		if (!readable) {
			child->name_number = ++last_name_number;
			return;
		}
		child->name = child->get_class();
	}
	const Node *holder = _child_named(child->name);
	if (holder && holder != child) {
		if (!readable) {
			child->name_number = ++last_name_number;
			child->name = "@" + child->name + "@" + String::num_int64(child->name_number);
			return;
		}
		const String plain = child->name;
		for (int64_t number = 2; (holder = _child_named(child->name)) && holder != child; number++)
			child->name = plain + String::num_int64(number);
	}
	if (!names && children.size() >= kManyChildren) {
		names = std::make_unique<NameIndex>();
		for (Node *other : children)
			if (!other->name_number)
				names->emplace(other->name, other);
	}
	if (names)
		names->insert_or_assign(child->name, child);
}

void Node::_forget_name(Node *child) {
	if (names && !child->name_number)
		names->erase(child->name);
}

// ---- groups ----

void Node::add_to_group(const StringName &group, bool persistent) {
	ERR_FAIL_COND(group.is_empty());
	if (is_in_group(group))
		return;
	groups.push_back({ group, 0 });
	if (tree)
		tree->lists->groups[group].join(this, groups.back().slot);
}

void Node::remove_from_group(const StringName &group) {
	for (size_t i = 0; i < groups.size(); i++) {
		if (groups[i].name != group)
			continue;
		if (tree)
			tree->lists->groups[group].leave(group, groups[i].slot);
		groups.erase(groups.begin() + i);
		return;
	}
}

bool Node::is_in_group(const StringName &group) const {
	return std::any_of(groups.begin(), groups.end(), [&](const GroupPlace &place) { return place.name == group; });
}

// ---- its turn in a frame ----

void Node::_set_processing(bool &flag, bool enable) {
	if (flag == enable)
		return;
	flag = enable;
	const bool is_physics = &flag == &physics_processing;
	const bool has_other_reason = !is_physics && (&flag == &turn.processing ? turn.engine_processing : turn.processing);
	if (!tree || has_other_reason)
		return;
	FrameList &list = is_physics ? tree->lists->physics : tree->lists->process;
	if (enable)
		list.join(this);
	else
		list.has_stopped(this);
}

void Node::set_process(bool enable) {
	_set_processing(turn.processing, enable);
}

void Node::set_physics_process(bool enable) {
	_set_processing(physics_processing, enable);
}

void Node::_set_engine_process(bool enable) {
	_set_processing(turn.engine_processing, enable);
}

void Node::_set_input_bit(uint32_t bit, bool enable) {
	const uint8_t mask = uint8_t(enable ? input_mask | bit : input_mask & ~bit);
	if (tree && !input_mask && mask)
		tree->lists->input.push_back(this);
	else if (tree && input_mask && !mask)
		std::erase(tree->lists->input, this);
	input_mask = mask;
}

void Node::set_process_input(bool enable) {
	_set_input_bit(OVERRIDES_INPUT, enable);
}

void Node::set_process_priority(int32_t priority) {
	if (process_priority == priority)
		return;
	process_priority = priority;
	if (tree)
		tree->lists->process.sort_in_again(this);
	if (tree)
		tree->lists->physics.sort_in_again(this);
}

void Node::set_process_mode(ProcessMode mode) {
	ERR_FAIL_INDEX(mode, PROCESS_MODE_DISABLED + 1);
	process_mode = mode;
	if (tree)
		_update_mode();
}

void Node::_update_mode() {
	const uint8_t old = turn.mode;
	turn.mode = process_mode != PROCESS_MODE_INHERIT ? uint8_t(process_mode) : parent ? parent->turn.mode : uint8_t(PROCESS_MODE_PAUSABLE);
	if (turn.mode == old)
		return;
	const bool ran = runs(old, tree->paused), will_run = runs(turn.mode, tree->paused);
	if (ran != will_run)
		_notice(will_run ? NOTIFICATION_UNPAUSED : NOTIFICATION_PAUSED);
	if (old == PROCESS_MODE_DISABLED)
		_notice(NOTIFICATION_ENABLED);
	if (turn.mode == PROCESS_MODE_DISABLED)
		_notice(NOTIFICATION_DISABLED);
	busy++;
	for (size_t i = 0; i < children.size(); i++)
		if (children[i]->tree && children[i]->process_mode == PROCESS_MODE_INHERIT)
			children[i]->_update_mode();
	busy--;
}

bool Node::_can_process_when(bool paused) const {
	return runs(turn.mode, paused);
}

bool Node::can_process() const {
	ERR_FAIL_COND_V_MSG(!tree, false, "can_process() needs a node inside the tree.");
	return runs(turn.mode, tree->paused);
}

double Node::get_process_delta_time() const {
	return tree ? tree->process_time : 0;
}

void Node::propagate_notification(int32_t what) {
	busy++;
	notification(what);
	for (size_t i = 0; i < children.size(); i++)
		children[i]->propagate_notification(what);
	busy--;
}

Ref<Tween> Node::create_tween() {
	SceneTree *runner = tree ? tree : SceneTree::_get_singleton();
	ERR_FAIL_NULL_V_MSG(runner, Ref<Tween>(), "A tween needs a scene tree.");
	Ref<Tween> tween = runner->create_tween();
	tween->bind_node(this);
	return tween;
}

// ---- copies ----

Node *Node::duplicate(int32_t flags) const {
	const ClassInfo *info = _get_class_info();
	Node *copy = cast_to<Node>(ClassDB::_instantiate(info->name));
	ERR_FAIL_NULL_V(copy, nullptr);

	for (; info; info = info->parent)
		for (const StringName &property : info->property_order) {
			const ClassProperty &known = info->properties.at(property);
			if (!(known.info.usage & PROPERTY_USAGE_STORAGE) || !known.setter || !known.getter)
				continue;
			Variant value;
			_get(property, value);
			if (value.get_type() == Variant::ARRAY)
				value = value.operator Array().duplicate(true);
			else if (value.get_type() == Variant::DICTIONARY)
				value = value.operator Dictionary().duplicate(true);
			copy->_set(property, value);
		}
	const TypedArray<StringName> metas = get_meta_list();
	for (const Variant &meta : metas)
		copy->set_meta(StringName(meta), get_meta(StringName(meta)));
	_copy_to(copy);
	if (flags & DUPLICATE_GROUPS)
		for (const GroupPlace &place : groups)
			copy->add_to_group(place.name);
	if (!name_number)
		copy->name = name;

	for (size_t i = front_count; i < children.size() - back_count; i++) {
		Node *child = children[i]->duplicate(flags);
		if (!child) {
			memdelete(copy);
			return nullptr;
		}
		copy->add_child(child);
	}
	return copy;
}

void Node::_bind_methods() {
	ClassDB::bind_method(D_METHOD("add_child", "node", "force_readable_name", "internal"), &Node::add_child, DEFVAL(false), DEFVAL(0));
	ClassDB::bind_method(D_METHOD("remove_child", "node"), &Node::remove_child);
	ClassDB::bind_method(D_METHOD("reparent", "new_parent", "keep_global_transform"), &Node::reparent, DEFVAL(true));
	ClassDB::bind_method(D_METHOD("get_parent"), &Node::get_parent);
	ClassDB::bind_method(D_METHOD("queue_free"), &Node::queue_free);
	ClassDB::bind_method(D_METHOD("set_name", "name"), &Node::set_name);
	ClassDB::bind_method(D_METHOD("get_name"), &Node::get_name);
	ClassDB::bind_method(D_METHOD("set_process", "enable"), &Node::set_process);
	ClassDB::bind_method(D_METHOD("set_physics_process", "enable"), &Node::set_physics_process);
	ClassDB::bind_method(D_METHOD("set_process_mode", "mode"), &Node::set_process_mode);
	ClassDB::bind_method(D_METHOD("get_process_mode"), &Node::get_process_mode);
	ClassDB::bind_method(D_METHOD("set_process_priority", "priority"), &Node::set_process_priority);
	ClassDB::bind_method(D_METHOD("get_process_priority"), &Node::get_process_priority);

	ADD_PROPERTY(PropertyInfo(Variant::STRING_NAME, "name", PROPERTY_HINT_NONE, "", PROPERTY_USAGE_NONE), "set_name", "get_name");
	ADD_PROPERTY(PropertyInfo(Variant::INT, "process_mode"), "set_process_mode", "get_process_mode");
	ADD_PROPERTY(PropertyInfo(Variant::INT, "process_priority"), "set_process_priority", "get_process_priority");

	ADD_SIGNAL(MethodInfo("ready"));
	ADD_SIGNAL(MethodInfo("renamed"));
	ADD_SIGNAL(MethodInfo("tree_entered"));
	ADD_SIGNAL(MethodInfo("tree_exiting"));
	ADD_SIGNAL(MethodInfo("tree_exited"));
}

} // namespace godot
