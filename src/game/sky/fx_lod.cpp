#include "game/sky/fx_lod.h"

#include "cores/quorvel.h"
#include "game/models/models.h"
#include "support/lasting.h"

#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

namespace {

constexpr double kLookEvery_s = 0.25;
constexpr float kViewMargin = 6;

} // namespace

void FxLod::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_late", "id"), &FxLod::_late);
}

void FxLod::_ready() {
	Quorvel::slow_add_cb(this, _slow_cb);
	get_tree()->connect("node_added", callable_mp(this, &FxLod::_on_node));
	const TypedArray<Node> standing = get_tree()->get_root()->find_children("*", "GeometryInstance3D", true, false);
	for (int i = 0; i < standing.size(); i++)
		_on_node(Object::cast_to<Node>(standing[i]));
}

void FxLod::_slow_cb(Node *self, double elapsed_s) {
	static_cast<FxLod *>(self)->_process(elapsed_s);
}

void FxLod::_on_node(Node *node) {
	const uint64_t id = node->get_instance_id();
	if (const CPUParticles3D *emitter = Object::cast_to<CPUParticles3D>(node)) {
		tracked.try_emplace(id);
		Models::reduce_segments(emitter->get_mesh());
	} else if (const MeshInstance3D *part = Object::cast_to<MeshInstance3D>(node)) {
		Models::reduce_segments(part->get_mesh());
		call_deferred(INTERNED("_late"), id); // its builder may set the mesh only now
	} else if (Object::cast_to<MultiMeshInstance3D>(node)) {
		call_deferred(INTERNED("_late"), id);
	}
}

void FxLod::_late(uint64_t id) {
	if (const MeshInstance3D *part = live<MeshInstance3D>(id))
		Models::reduce_segments(part->get_mesh());
	else if (const MultiMeshInstance3D *crowd = live<MultiMeshInstance3D>(id); crowd && crowd->get_multimesh().is_valid())
		Models::reduce_segments(crowd->get_multimesh()->get_mesh());
}

// One that the game has hidden stays so.
void FxLod::_follow_view(CPUParticles3D *node, Emitter &emitter, double elapsed_s) {
	const bool in_view = Quorvel::in_view(node->get_global_position(), kViewMargin);
	const ProcessMode mode = in_view ? PROCESS_MODE_INHERIT : PROCESS_MODE_DISABLED;
	if (node->get_process_mode() != mode)
		node->set_process_mode(mode);
	emitter.idle_s = node->is_emitting() ? 0 : emitter.idle_s + elapsed_s;
	const bool shows = in_view && emitter.idle_s <= node->get_lifetime() + elapsed_s;
	if (shows ? !emitter.hidden_here : !node->is_visible())
		return;
	emitter.hidden_here = !shows;
	node->set_visible(shows);
}

void FxLod::_process(double delta) {
	timer -= delta;
	if (timer > 0)
		return;
	const double elapsed_s = kLookEvery_s - timer;
	timer = kLookEvery_s;
	std::erase_if(tracked, [](const auto &entry) { return !live(entry.first); });
	for (auto &[id, emitter] : tracked)
		if (CPUParticles3D *node = live<CPUParticles3D>(id); node->is_inside_tree())
			_follow_view(node, emitter, elapsed_s);
}

} // namespace godot
