#include "farm_shop.h"

namespace godot {

void CustomerBrain::_bind_methods() {
	ClassDB::bind_method(D_METHOD("reset"), &CustomerBrain::reset);
	ClassDB::bind_method(D_METHOD("show_bubble", "on"), &CustomerBrain::show_bubble);
	ClassDB::bind_method(D_METHOD("mood_mult"), &CustomerBrain::mood_mult);
	ClassDB::bind_method(D_METHOD("set_bubble", "b"), &CustomerBrain::set_bubble);
	ClassDB::bind_static_method("CustomerBrain", D_METHOD("set_patience", "v"), &CustomerBrain::set_patience);
	ClassDB::bind_static_method("CustomerBrain", D_METHOD("get_patience"), &CustomerBrain::get_patience);

	ClassDB::bind_method(D_METHOD("set_want", "v"), &CustomerBrain::set_want);
	ClassDB::bind_method(D_METHOD("get_want"), &CustomerBrain::get_want);
	ClassDB::bind_method(D_METHOD("set_got", "v"), &CustomerBrain::set_got);
	ClassDB::bind_method(D_METHOD("get_got"), &CustomerBrain::get_got);
	ClassDB::bind_method(D_METHOD("set_leaving", "v"), &CustomerBrain::set_leaving);
	ClassDB::bind_method(D_METHOD("get_leaving"), &CustomerBrain::get_leaving);
	ClassDB::bind_method(D_METHOD("set_vip", "v"), &CustomerBrain::set_vip);
	ClassDB::bind_method(D_METHOD("get_vip"), &CustomerBrain::get_vip);
	ClassDB::bind_method(D_METHOD("set_wait", "v"), &CustomerBrain::set_wait);
	ClassDB::bind_method(D_METHOD("get_wait"), &CustomerBrain::get_wait);
	ClassDB::bind_method(D_METHOD("set_kind", "v"), &CustomerBrain::set_kind);
	ClassDB::bind_method(D_METHOD("get_kind"), &CustomerBrain::get_kind);

	ADD_PROPERTY(PropertyInfo(Variant::INT, "want"), "set_want", "get_want");
	ADD_PROPERTY(PropertyInfo(Variant::INT, "got"), "set_got", "get_got");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "leaving"), "set_leaving", "get_leaving");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "vip"), "set_vip", "get_vip");
	ADD_PROPERTY(PropertyInfo(Variant::FLOAT, "wait"), "set_wait", "get_wait");
	ADD_PROPERTY(PropertyInfo(Variant::STRING, "kind"), "set_kind", "get_kind");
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

void CustomerBrain::think(float dt) {
	const float step = walker->lod(dt);
	if (step == 0)
		return;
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
	if (leaving && walker->arrived())
		walker->call(INTERNED("gone"));
}

} // namespace godot
