#pragma once
// Any node that shows in a 3D world: meshes, particles, labels, and lights.

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/variant/aabb.hpp>
#include <godot_cpp/variant/rid.hpp>

#include <cstdint>

namespace godot {

struct DrawInstance;
class DrawWorld;

class VisualInstance3D : public Node3D {
	ENGINE_CLASS(VisualInstance3D, Node3D)

public:
	VisualInstance3D() = default;
	~VisualInstance3D();

	virtual AABB get_aabb() const { return AABB(); } // in the node's own space; size 0 when nothing is drawn
	RID get_instance() const;
	void set_layer_mask(uint32_t p_mask);
	uint32_t get_layer_mask() const { return layer_mask; }

	// For the runtime (render/instance.h).
	virtual bool _is_drawn_kind() const { return false; } // whether it takes an entry in the world at all: lights don't
	virtual void _describe(DrawInstance &r_instance) const {} // fills in mesh, material, shadow, …; place and box are done by the world
	virtual float _get_range_end() const { return 0; }
	virtual float _get_cull_margin() const { return 0; }
	virtual Transform3D _get_draw_place() const { return _global(); }
	virtual AABB _get_cull_box() const { return get_aabb(); } // relative to the draw place
	void _touch_instance(); // it has moved, or shows something else
	void _set_drawn(bool p_on); // RenderingServer::instance_set_visible; the next change of visibility overrules it
	bool _is_drawn() const { return drawn; }
	void _change_world(); // the viewport above has another world now
	DrawWorld *_get_world() const { return world; }
	uint32_t _slot = 0; // in its world
	bool _waiting = false; // in the list that its world works through before it is drawn

	void _attach() override;
	void _detach() override;
	void _transform_changed() override;
	void _visibility_changed() override;

protected:
	static void _bind_methods();

private:
	bool drawn = true;
	uint32_t layer_mask = 1;
	DrawWorld *world = nullptr; // null outside the tree
};

} // namespace godot
