#include "game/people/worker.h"

#include "cores/farm_fields.h"
#include "game/models/models.h"
#include "game/models/particles.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/stations/pile.h"
#include "support/records.h"

namespace godot {

void Worker::_bind_methods() {
	ClassDB::bind_method(D_METHOD("new_item"), &Worker::new_item);
}

void Worker::_ready() {
	build(dictionary_of({ { "skin", "e0ac69"_c }, { "shirt", "ffffff"_c }, { "pants", "1565c0"_c }, { "overalls", "1976d2"_c },
			{ "hair", "4e342e"_c }, { "style", "cap" }, { "cap", "ff7043"_c }, { "beard", true } }));
	make_staff(3.1f, 4);
	ERR_FAIL_COND_MSG(!field || !pallet, "A worker needs a field and a pallet.");

	const Particles dust = {
		.amount = 10, .lifetime_s = 0.5f, .explosiveness = 0.2f, .spread = 70, .speed = { 1.5f, 2.5f }, .scale = { 0.6f, 1 },
		.gravity = { 0, -4, 0 }, .mesh = Particles::ball(0.06f, 6), .material = Models::material(Color(1, 1, 1, 0.9f), 1, false)
	};
	mind->setup(field, pallet, drop_point, cells_per_pick, dust.emitter({ 0, 0.3f, -0.5f }, model), Sfx::instance);
	set_brain(mind);
	mind->enter_field();
}

Item *Worker::new_item() {
	return Item::spawn(product, get_global_position() + Vector3(0, 0.3f, 0));
}

bool Worker::quiet() {
	return can_break() && carried_count() == 0 && (!field || field->alive_ratio() < 0.25f);
}

} // namespace godot
