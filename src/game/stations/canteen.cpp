#include "game/stations/canteen.h"

#include "cores/farm_shop.h"
#include "game/models/canteen_models.h"
#include "game/models/fittings.h"
#include "game/models/particles.h"
#include "game/people/player.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/joints.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int kLastModel = 6;
constexpr float kViewMargin = 8;
constexpr float kArmsOnTable = 0.6f; // radians

// Both in the canteen's frame
Vector3 seat_place(int i) {
	return CanteenModels::seat_pos(i / CanteenModels::kSeatsPerTable, i % CanteenModels::kSeatsPerTable);
}
float table_z(int seat) {
	return CanteenModels::table_spots()[seat / CanteenModels::kSeatsPerTable].y;
}

} // namespace

void Canteen::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_level", "l"), &Canteen::set_level);
	ClassDB::bind_method(D_METHOD("meal_time"), &Canteen::meal_time);
	ClassDB::bind_method(D_METHOD("bonus"), &Canteen::bonus);
	ClassDB::bind_method(D_METHOD("door"), &Canteen::door);
	ClassDB::bind_method(D_METHOD("seat_pos", "i"), &Canteen::seat_pos);
	ClassDB::bind_method(D_METHOD("free_seats"), &Canteen::free_seats);
	ClassDB::bind_method(D_METHOD("claim_seat", "w"), &Canteen::claim_seat);
	ClassDB::bind_method(D_METHOD("sit", "w", "i"), &Canteen::sit);
	ClassDB::bind_method(D_METHOD("leave_seat", "i"), &Canteen::leave_seat);
	ClassDB::bind_method(D_METHOD("guests"), &Canteen::guests);
}

// --- Building

void Canteen::_ready() {
	Quorvel::slow_add(this);
	set_position(site);
	set_scale({ site_scale, site_scale, site_scale });
	add_name_sign(String::utf8("مطعم العمال"), "1d4f59"_c, { -0.5f, 3, -2.55f }, this);
	_count_label = Models::label("", 52, "fff59d"_c, { -2.5f, 2.2f, 2.7f }, this, true, 12);
	_count_label->hide();
	_add_cook();
	_add_steam();
	if (world && world->player)
		world->player->blockers.push_back(rect_around(site, Vector2(7, 5.4f) * site_scale).grow_individual(0, 0.75f, 0, 0)); // with what its back wall hides
	set_level(level);
}

void Canteen::_add_cook() {
	Node3D *cook = Models::person_crowd(CanteenModels::cook_look());
	cook->set_position(CanteenModels::cook_pos());
	Models::set_yaw_deg(cook, 180);
	add_child(cook);
	_cook_arm = cook->get_node<Node3D>("Body/ArmR");

	Node3D *ladle = Models::pivot(_cook_arm, { 0, -0.45f, -0.05f }, {});
	Models::box({ 0.025f, 0.025f, 0.4f }, "90a4ae"_c, { 0, 0, -0.18f }, ladle, false);
	Models::sphere(0.06f, "90a4ae"_c, { 0, -0.03f, -0.38f }, ladle, { 1, 0.6f, 1 }, 8);
}

void Canteen::_add_steam() {
	const Particles steam = {
		.amount = 8,
		.lifetime_s = 1.8f,
		.spread = 15,
		.speed = { 0.3f, 0.5f },
		.scale = { 0.8f, 1.8f },
		.gravity = { 0.05f, 0.2f, 0 },
		.mesh = Particles::ball(0.07f, 6),
		.material = Models::material(Color(0.96f, 0.97f, 0.98f, 0.5f), 0.85f, true),
	};
	for (const Vector3 &pot : CanteenModels::pot_spots())
		_steam.push_back(steam.emitter(pot + Vector3(0, 0.35f, 0), this));
}

void Canteen::set_level(int p_level) {
	level = p_level;
	if (_building)
		_building->queue_free();
	const int shown = std::min(level, kLastModel);
	_building = Models::baked_mesh(vformat("canteen_%d", shown), Models::builder([shown] { return CanteenModels::building(shown); }), true, false);
	add_child(_building);
	while (int(seats.size()) < CanteenModels::tables(level) * CanteenModels::kSeatsPerTable)
		_add_seat();
}

void Canteen::_add_seat() {
	const int i = int(seats.size());
	const Vector3 seat = seat_place(i);
	Node3D *tray = Models::baked_mesh("canteen_meal", Models::fn_node(CanteenModels::meal_tray), false, false);
	tray->set_position({ seat.x, 0.72f, Math::lerp(table_z(i), seat.z, 0.42f) });
	Models::set_yaw_deg(tray, seat.z >= table_z(i) ? 180 : 0);
	tray->hide();
	add_child(tray);
	seats.push_back({ {}, false, tray });
}

// --- For the schedule

float Canteen::meal_time() const {
	return std::max(5, 10 - (level - 1));
}

float Canteen::bonus() const {
	return 0.2f + 0.04f * (level - 1);
}

Vector3 Canteen::doorstep() const {
	return site + Vector3(-2.5f, 0, 3) * site_scale;
}

Vector3 Canteen::door() const {
	return site + Vector3(-2.5f, 0, 2.2f) * site_scale;
}

Vector3 Canteen::seat_pos(int i) const {
	ERR_FAIL_INDEX_V(i, int(seats.size()), door());
	return site + seat_place(i) * site_scale;
}

int Canteen::free_seats() const {
	return int(std::count_if(seats.begin(), seats.end(), [](const Seat &seat) { return !seat.w.id(); }));
}

int Canteen::guests() const {
	return int(std::count_if(seats.begin(), seats.end(), [](const Seat &seat) { return seat.seated; }));
}

int Canteen::claim_seat(Walker *w) {
	for (size_t i = 0; i < seats.size(); i++) {
		if (seats[i].w.id())
			continue;
		seats[i].w = w;
		return int(i);
	}
	return -1;
}

void Canteen::sit(Walker *w, int i) {
	ERR_FAIL_NULL(w);
	ERR_FAIL_INDEX(i, int(seats.size()));
	seats[i].seated = true;
	seats[i].tray->show();
	w->sit_down(seat_pos(i), { 0, 0, table_z(i) - seat_place(i).z }, kArmsOnTable);
}

void Canteen::leave_seat(int i) {
	if (i < 0 || i >= int(seats.size()))
		return;
	Seat &seat = seats[i];
	if (Walker *w = seat.w.get())
		w->get_up();
	seat.w = {};
	seat.seated = false;
	seat.tray->hide();
}

// --- Lunch

void Canteen::_process(double delta) {
	const float dt = World::view_dt(this, delta, kViewMargin, 0.25f);
	if (dt == 0)
		return;
	const bool seen = World::in_view(site, kViewMargin);
	_tend_seats(seen);
	const bool busy = inside > 0 || guests() > 0;
	if (seen)
		bend(_cook_arm, Vector3::AXIS_X, 0.9f + 0.35f * wave(clock_s() * (busy ? 4 : 1.6)));
	_refresh_s -= dt;
	if (_refresh_s <= 0)
		_refresh(seen, busy);
}

void Canteen::_tend_seats(bool seen) {
	const double now = clock_s();
	for (int i = 0; i < int(seats.size()); i++) {
		Walker *w = seats[i].w.get();
		if (!w && seats[i].w.id()) {
			leave_seat(i);
		} else if (w && seats[i].seated && seen) {
			w->pitch_limb(Walker::ARM_R, kArmsOnTable + 0.9f * std::max(0.0f, wave(1.3 * i + 2.2 * now))); // the spoon
		}
	}
}

void Canteen::_refresh(bool seen, bool busy) {
	_refresh_s = 0.5f;
	for (CPUParticles3D *steam : _steam)
		emit_while(steam, busy && seen);
	_count_label->set_visible(seen && inside > 0);
	if (_count_label->is_visible())
		_count_label->set_text(vformat("+%d", inside));
}

} // namespace godot
