#include "game/sky/shadow_cull.h"

#include "game/stations/item.h"
#include "game/stations/item_batch.h"
#include "support/lasting.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

namespace {

constexpr float kWidest = 40; // the ground and its like are always in view
constexpr float kSlack = 3;

} // namespace

void ShadowCull::_ready() {
	set_process_priority(1); // after a cinematic has placed the camera
	get_tree()->connect("node_added", callable_mp(this, &ShadowCull::_on_node));
	const TypedArray<Node> standing = scene_root->find_children("*", "GeometryInstance3D", true, false);
	for (int i = 0; i < standing.size(); i++)
		pending.push_back(Object::cast_to<Node>(standing[i])->get_instance_id());
}

void ShadowCull::_on_node(Node *node) {
	if (Object::cast_to<GeometryInstance3D>(node) && !Object::cast_to<Label3D>(node) && !Object::cast_to<CPUParticles3D>(node))
		pending.push_back(node->get_instance_id());
}

void ShadowCull::_process(double delta) {
	for (const uint64_t id : pending)
		if (GeometryInstance3D *g = live<GeometryInstance3D>(id))
			register_caster(g);
	pending.clear();
	const Camera3D *camera = get_viewport()->get_camera_3d();
	tick(delta, camera ? camera->get_global_position() : Vector3(), camera);
}

void ShadowCull::register_caster(GeometryInstance3D *g) {
	if (!g->is_inside_tree() || !scene_root->is_ancestor_of(g) || g->is_in_group(INTERNED("never_culled")))
		return;
	if (Object::cast_to<Item>(g->get_parent()) || Object::cast_to<ItemBatch>(g->get_parent())) // goods do this themselves
		return;
	const AABB box = g->get_global_transform().xform(g->get_aabb());
	const float width = MAX(box.size.x, box.size.z);
	if (width > kWidest)
		return;
	const float half = width / 2 + kSlack;
	const bool casts = g->get_cast_shadows_setting() != GeometryInstance3D::SHADOW_CASTING_SETTING_OFF;
	add_caster(g, box.get_end().y + half, box.get_center() - g->get_global_position(), half, casts);
}

} // namespace godot
