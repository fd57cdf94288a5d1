#include <godot_cpp/classes/scene_tree.hpp>

#include <godot_cpp/classes/window.hpp>

#include "core/message_queue.h"
#include "scene/lists.h"

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(MainLoop)
ENGINE_CLASS_IMPL(SceneTree)
ENGINE_CLASS_IMPL(SceneTreeTimer)

namespace {

SceneTree *running = nullptr;

} // namespace

SceneTree *SceneTree::_get_singleton() {
	return running;
}

SceneTree::SceneTree() : lists(std::make_unique<Lists>()) {
	root = memnew(Window);
	root->set_name("root");
	if (!running)
		running = this;
}

SceneTree::~SceneTree() {}

void SceneTree::_predelete() {
	_finish();
	if (running == this)
		running = nullptr;
}

// ---- start and exit ----

void SceneTree::_start() {
	ERR_FAIL_COND_MSG(root->is_inside_tree(), "The tree has started already.");
	root->_enter(this);
	root->_make_ready();
}

void SceneTree::_finish() {
	if (!root)
		return;
	if (root->is_inside_tree())
		root->_exit(); // the whole tree leaves before anything is freed
	memdelete(root);
	root = nullptr;
	_run_frees();
	clear_deferred();
	lists->timers.clear();
	for (const Ref<Tween> &tween : std::vector(lists->tweens))
		tween->end();
	lists->tweens.clear();
}

void SceneTree::quit(int32_t code) {
	exit_code = code;
	quitting = true;
}

void SceneTree::_close_request() {
	root->_send_window_notice(Node::NOTIFICATION_WM_CLOSE_REQUEST);
	if (auto_accept_quit)
		quit(exit_code);
}

void SceneTree::_go_back_request() {
	root->_send_window_notice(Node::NOTIFICATION_WM_GO_BACK_REQUEST);
	if (quit_on_go_back)
		quit(exit_code);
}

Node *SceneTree::get_current_scene() const {
	return Object::cast_to<Node>(ObjectDB::get_instance(current_scene));
}

void SceneTree::set_current_scene(Node *scene) {
	current_scene = scene ? scene->get_instance_id() : 0;
}

// ---- pause ----

void SceneTree::set_pause(bool enable) {
	if (paused == enable)
		return;
	paused = enable;
	if (root->is_inside_tree())
		_send_pause(root);
}

void SceneTree::_send_pause(Node *node) {
	const bool runs = node->_can_process_when(paused), ran = node->_can_process_when(!paused);
	if (runs != ran)
		node->_notice(runs ? Node::NOTIFICATION_UNPAUSED : Node::NOTIFICATION_PAUSED);
	node->busy++;
	for (size_t i = 0; i < node->children.size(); i++)
		if (node->children[i]->tree)
			_send_pause(node->children[i]);
	node->busy--;
}

// ---- timers, tweens, groups ----

Ref<SceneTreeTimer> SceneTree::create_timer(double time_sec, bool process_always, bool process_in_physics, bool ignore_time_scale) {
	Ref<SceneTreeTimer> timer;
	timer.instantiate();
	timer->time_left = time_sec;
	timer->process_always = process_always;
	timer->ignore_time_scale = ignore_time_scale;
	lists->timers.push_back(timer);
	return timer;
}

Ref<Tween> SceneTree::create_tween() {
	Ref<Tween> tween;
	tween.instantiate();
	tween->valid = true;
	lists->tweens.push_back(tween);
	return tween;
}

TypedArray<Tween> SceneTree::get_processed_tweens() {
	TypedArray<Tween> list;
	for (const Ref<Tween> &tween : lists->tweens)
		if (tween.is_valid())
			list.append(tween);
	return list;
}

TypedArray<Node> SceneTree::get_nodes_in_group(const StringName &group) {
	TypedArray<Node> list;
	const auto found = lists->groups.find(group);
	if (found == lists->groups.end())
		return list;
	found->second.sort(group);
	list._data()->items.assign(found->second.nodes.begin(), found->second.nodes.end());
	return list;
}

int32_t SceneTree::get_node_count_in_group(const StringName &group) const {
	const auto found = lists->groups.find(group);
	return found == lists->groups.end() ? 0 : int32_t(found->second.nodes.size());
}

// ---- input ----

void SceneTree::_call_input(InputKind kind, Viewport *viewport, const Ref<InputEvent> &event) {
	constexpr uint32_t kBits[] = { Node::OVERRIDES_INPUT, Node::OVERRIDES_UNHANDLED_INPUT, Node::OVERRIDES_UNHANDLED_KEY_INPUT };
	const std::vector<Node *> &live = lists->input;
	std::vector<Node *> receivers;
	for (Node *node : live)
		if (node->input_mask & kBits[kind] && node->viewport == viewport)
			receivers.push_back(node);
	std::sort(receivers.begin(), receivers.end(), [](const Node *a, const Node *b) { return Node::_is_before(b, a); });

	const uint64_t viewport_id = viewport->get_instance_id();
	for (Node *node : receivers) {
		// an earlier receiver may have freed this one, switched it off, or taken the event
		if (!ObjectDB::get_instance(viewport_id) || viewport->is_input_handled())
			return;
		if (std::find(live.begin(), live.end(), node) == live.end() || !(node->input_mask & kBits[kind]) || !node->_can_process_when(paused))
			continue;
		switch (kind) {
			case INPUT: node->_input(event); break;
			case UNHANDLED_INPUT: node->_unhandled_input(event); break;
			case UNHANDLED_KEY_INPUT: node->_unhandled_key_input(event); break;
		}
	}
}

// ---- by name ----

void MainLoop::_bind_methods() {
	ADD_SIGNAL(MethodInfo("on_request_permissions_result", PropertyInfo(Variant::STRING, "permission"), PropertyInfo(Variant::BOOL, "granted")));
}

void SceneTree::_bind_methods() {
	ClassDB::bind_method(D_METHOD("quit", "exit_code"), &SceneTree::quit, DEFVAL(0));
	ClassDB::bind_method(D_METHOD("set_pause", "enable"), &SceneTree::set_pause);
	ClassDB::bind_method(D_METHOD("is_paused"), &SceneTree::is_paused);
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "paused"), "set_pause", "is_paused");
	ADD_SIGNAL(MethodInfo("process_frame"));
	ADD_SIGNAL(MethodInfo("node_added", PropertyInfo(Variant::OBJECT, "node")));
	ADD_SIGNAL(MethodInfo("node_removed", PropertyInfo(Variant::OBJECT, "node")));
}

void SceneTreeTimer::_bind_methods() {
	ADD_SIGNAL(MethodInfo("timeout"));
}

} // namespace godot
