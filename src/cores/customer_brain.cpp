#include "cores/farm_shop.h"

#include <algorithm>

namespace godot {

void CustomerBrain::_bind_methods() {
	ClassDB::bind_method(D_METHOD("reset"), &CustomerBrain::reset);
	ClassDB::bind_method(D_METHOD("show_bubble", "on"), &CustomerBrain::show_bubble);
	ClassDB::bind_method(D_METHOD("mood_mult"), &CustomerBrain::mood_mult);
	ClassDB::bind_method(D_METHOD("set_bubble", "b"), &CustomerBrain::set_bubble);
	ClassDB::bind_static_method("CustomerBrain", D_METHOD("set_patience", "v"), &CustomerBrain::set_patience);
	ClassDB::bind_static_method("CustomerBrain", D_METHOD("get_patience"), &CustomerBrain::get_patience);

	BIND_PROPERTY(INT, want);
	BIND_PROPERTY(INT, got);
	BIND_PROPERTY(BOOL, leaving);
	BIND_PROPERTY(BOOL, vip);
	BIND_PROPERTY(FLOAT, wait);
	BIND_PROPERTY(STRING, kind);
}

float CustomerBrain::mood_for(float wait_s) {
	if (wait_s <= 30 * patience)
		return 1.0f;
	return wait_s <= 60 * patience ? 0.7f : 0.4f;
}

void CustomerBrain::reset() {
	got = 0;
	leaving = false;
	wait = 0;
	_last_mood = -1;
	_last_bubble = false;
}

void CustomerBrain::show_bubble(bool on) {
	if (bubble)
		bubble->set_visible(on && !leaving);
}

// Over the last metre, with what he carries: he vanishes at the end of his way, which may be in view on the shared map.
void CustomerBrain::_shrink(float metres_left) {
	if (metres_left >= 1)
		return;
	const Vector3 size = Vector3(1, 1, 1) * std::max(metres_left, 0.05f);
	walker->set_scale(size);
	for (int i = 0; i < walker->carried_count(); i++)
		good_at(walker->stack_core->items, i)->set_scale(size);
}

void CustomerBrain::think(float dt) {
	const float step = walker->lod(dt);
	if (step == 0)
		return;
	walker->cover_speed = CounterCore::serving; // or a quick counter would have to wait for them
	if (!leaving) {
		wait += step;
		const float mood = mood_for(wait);
		if (mood != _last_mood) {
			_last_mood = mood;
			walker->call(INTERNED("mood_changed"), mood);
		}
		const bool bubble_up = bubble && bubble->is_visible();
		if (bubble_up != _last_bubble) {
			_last_bubble = bubble_up;
			walker->call(INTERNED("lift_face"), bubble_up);
		}
	}
	if (walker->core_step(step))
		walker->core_animate(step, walker->stack_core && walker->stack_core->has_goods());
	if (leaving && walker->path.size() == 1)
		_shrink(ground_distance(walker->get_position(), walker->path[0]));
	if (leaving && walker->arrived())
		walker->call(INTERNED("gone"));
}

} // namespace godot
