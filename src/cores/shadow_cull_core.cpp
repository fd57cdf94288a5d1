#include "cores/core_util.h"
#include "cores/quorvel.h"

#include "support/bind.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/rendering_server.hpp>

namespace godot {

namespace {

constexpr int kLeastVisits = 64; // per frame
constexpr float kViewJump = 6; // metres in one frame after which all casters are checked

// Strictly inside the view grown by `margin`, on the ground.
bool within(const Rect2 &view, const Vector3 &p, float margin) {
	return p.x > view.position.x - margin && p.x < view.position.x + view.size.x + margin &&
			p.z > view.position.y - margin && p.z < view.position.y + view.size.y + margin;
}

} // namespace

void ShadowCullCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("add_caster", "g", "reach", "mid", "half", "casts"), &ShadowCullCore::add_caster);
	ClassDB::bind_method(D_METHOD("tick", "dt", "cam", "has_cam"), &ShadowCullCore::tick);
	BIND_PROPERTY(FLOAT, max_dist);
}

void ShadowCullCore::add_caster(GeometryInstance3D *g, float reach, const Vector3 &mid, float half, bool casts) {
	ERR_FAIL_NULL(g);
	const Caster fresh = { .id = g->get_instance_id(), .node = g, .reach = reach, .half = half, .mid = mid, .casts = casts };
	const auto [entry, is_new] = _places.try_emplace(fresh.id, uint32_t(_casters.size()));
	if (is_new) {
		_casters.push_back(fresh);
		return;
	}
	// Entering the tree made it visible to the renderer again, but a shadow that we switched off is still ours to restore.
	Caster &known = _casters[entry->second];
	const bool owed_shadow = known.shadow_off && !casts;
	known = fresh;
	if (owed_shadow)
		known.casts = known.shadow_off = true;
}

// The last one takes its place.
void ShadowCullCore::_drop(uint32_t place) {
	_places[_casters.back().id] = place;
	_places.erase(_casters[place].id);
	_casters[place] = _casters.back();
	_casters.pop_back();
}

void ShadowCullCore::tick(double dt, const Vector3 &cam, bool has_cam) {
	const Rect2 view = Quorvel::view;
	const int n = int(_casters.size());
	if (n == 0)
		return;
	int visits = std::min(n, std::max(kLeastVisits, int(2 * dt * n))); // the whole list in half a second
	const Vector2 moved = (view.position - _last_view.position).abs();
	if (moved.x + moved.y + std::abs(view.size.x - _last_view.size.x) > kViewJump)
		visits = n;
	_last_view = view;

	for (; visits > 0 && !_casters.empty(); visits--) {
		if (_cursor >= _casters.size())
			_cursor = 0;
		fetch_early(_casters[(_cursor + 4) % _casters.size()].node);
		Caster &caster = _casters[_cursor];
		if (!live(caster.id)) {
			_drop(_cursor);
			continue;
		}
		if (caster.node->is_inside_tree()) {
			_cull(caster, view);
			if (caster.casts)
				_shade(caster, view, cam, has_cam);
		}
		_cursor++;
	}
}

// Hides the node from the renderer alone: its own visibility belongs to the game.
void ShadowCullCore::_cull(Caster &c, const Rect2 &view) const {
	const bool out = !within(view, c.node->get_global_position() + c.mid, c.half);
	if (out == c.hidden)
		return;
	c.hidden = out;
	if (out || c.node->is_visible_in_tree())
		RenderingServer::get_singleton()->instance_set_visible(c.node->get_instance(), !out);
}

void ShadowCullCore::_shade(Caster &c, const Rect2 &view, const Vector3 &cam, bool has_cam) const {
	const Vector3 at = c.node->get_global_position();
	const bool near_view = within(view, at, c.reach) && (!has_cam || at.distance_to(cam) < c.reach + max_dist);
	if (near_view == !c.shadow_off)
		return;
	if (near_view) {
		c.node->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_ON);
		c.shadow_off = false;
	} else if (c.node->get_cast_shadows_setting() == GeometryInstance3D::SHADOW_CASTING_SETTING_OFF) {
		c.casts = false; // the game wants none: leave it alone from now on
	} else {
		c.node->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
		c.shadow_off = true;
	}
}

} // namespace godot
