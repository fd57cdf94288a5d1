#include "game/sky/fx_lod.h"

#include "cores/quorvel.h"
#include "game/models/models.h"
#include "support/lasting.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

namespace {

constexpr double kLookEvery_s = 0.25;
constexpr float kViewMargin = 6;

// An emitter is touched only when it crosses the edge of the view, or when its station stops or starts: the puffs of a broken
// one would hang in the air. One that the game has hidden stays so.
void follow_view(CPUParticles3D *emitter, bool &hidden_here) {
	const bool seen = Quorvel::in_view(emitter->get_global_position(), kViewMargin) && emitter->get_parent()->can_process();
	const Node::ProcessMode mode = seen ? Node::PROCESS_MODE_INHERIT : Node::PROCESS_MODE_DISABLED;
	if (emitter->get_process_mode() == mode)
		return;
	emitter->set_process_mode(mode);
	if (hidden_here || !seen) {
		hidden_here = !seen && emitter->is_visible();
		emitter->set_visible(seen);
	}
}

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
		tracked.try_emplace(id, false);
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

void FxLod::_process(double delta) {
	timer -= delta;
	if (timer > 0)
		return;
	timer = kLookEvery_s;
	std::erase_if(tracked, [](const auto &entry) { return !live(entry.first); });
	for (auto &[id, hidden_here] : tracked)
		if (CPUParticles3D *emitter = live<CPUParticles3D>(id); emitter->is_inside_tree())
			follow_view(emitter, hidden_here);
}

} // namespace godot
