#include "cores/farm_fields.h"
#include "cores/farm_shop.h"

namespace godot {

namespace {

constexpr float kDrop_s = 0.09f; // between two goods put down

} // namespace

void WorkerBrain::_bind_methods() {
	ClassDB::bind_method(D_METHOD("setup", "field", "pallet", "spot", "cells", "puff", "sfx"), &WorkerBrain::setup);
	ClassDB::bind_method(D_METHOD("can_break"), &WorkerBrain::can_break);
	BIND_PROPERTY(INT, state);
}

void WorkerBrain::setup(Object *p_field, Object *p_pallet, const Vector3 &p_spot, int32_t p_cells, Object *p_puff, Object *p_sfx) {
	field = Object::cast_to<FieldCore>(p_field);
	pallet = Object::cast_to<PileCore>(p_pallet);
	spot = p_spot;
	cells = std::max(p_cells, 1);
	puff = Object::cast_to<CPUParticles3D>(p_puff);
	sfx = p_sfx;
	ERR_FAIL_COND_MSG(!field || !pallet, "A field worker needs a field and a pallet.");
}

void WorkerBrain::think(float dt) {
	const float step = walker->lod(dt);
	if (step == 0 || !field || !pallet || !walker->stack_core)
		return;
	if (walker->rest_step(step)) {
		emit_while(puff, false);
		return;
	}
	if (can_break() && _front != field->front) { // a tractor has come: he leaves its part
		_front = field->front;
		enter_field();
	}
	if (state == TO_CROP && walker->arrived())
		state = HARVEST; // begins in the next frame
	else if (state == HARVEST)
		_harvest();
	else if (state == TO_PALLET && walker->arrived())
		state = UNLOAD;
	else if (state == UNLOAD)
		_unload(step);
	emit_while(puff, state == HARVEST);
	if (walker->core_step(step))
		walker->core_animate(step, false);
}

void WorkerBrain::_harvest() {
	StackCore *stack = walker->stack_core;
	Vector3 ahead = walker->get_position();
	if (walker->model)
		ahead -= walker->model->get_global_transform().basis.get_column(2) * 0.4f;
	_picked += field->collect_at(ahead, 0.55f, 3);
	while (_picked >= cells && !stack->is_full()) {
		_picked -= cells;
		if (ItemCore *it = Object::cast_to<ItemCore>(walker->call(INTERNED("new_item"))))
			stack->add(it);
	}
	if (stack->is_full()) {
		state = TO_PALLET;
		walker->walk_by({ _before_field(), spot });
	} else if (walker->arrived()) {
		walker->walk_by({ field->random_alive(walker->get_position(), 2.5f) });
	}
}

void WorkerBrain::_unload(float step) {
	StackCore *stack = walker->stack_core;
	_drop_t += step;
	while (_drop_t > kDrop_s) {
		_drop_t -= kDrop_s;
		if (pallet->is_full() && stack->count() > 0) {
			_drop_t = 0; // waits for room
			return;
		}
		ItemCore *it = stack->take();
		if (!it) {
			state = TO_CROP;
			enter_field();
			return;
		}
		pallet->add(it, 0.3f);
		walker->call(INTERNED("work_done"));
		play_at(sfx, INTERNED("worker_drop"), walker->get_global_position(), walker);
	}
}

void WorkerBrain::enter_field() {
	const Vector3 crop = field->random_alive();
	walker->walk_by({ Vector3(crop.x, 0, _before_field().z), crop });
}

// Straight ahead of the worker, just out of the crops: nobody tramples them on the way.
Vector3 WorkerBrain::_before_field() const {
	return Vector3(walker->get_position().x, 0, field->rect.position.y + field->rect.size.y + 0.6f);
}

} // namespace godot
