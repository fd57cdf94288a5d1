#include "game/stations/worker_homes.h"

#include "game/models/fittings.h"
#include "game/models/home_models.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/joints.h"
#include "support/lasting.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kWidth = 7.4f, kDepth = 5;
constexpr int kLastModel = 8;
constexpr int kRoomyLevel = 4; // from here on a level brings beds and comfort, not bunks
constexpr float kZzzHeight = 3.6f;

} // namespace

void WorkerHomes::_bind_methods() {
	ClassDB::bind_method(D_METHOD("svc_trades"), &WorkerHomes::svc_trades);
	ClassDB::bind_method(D_METHOD("set_broken", "trade", "on"), &WorkerHomes::set_broken);
	ClassDB::bind_method(D_METHOD("svc_anchor"), &WorkerHomes::svc_anchor);
	ClassDB::bind_method(D_METHOD("svc_spot"), &WorkerHomes::svc_spot);
	ClassDB::bind_method(D_METHOD("svc_damage_pos", "trade"), &WorkerHomes::svc_damage_pos);
}

void WorkerHomes::_ready() {
	set_position(site);
	set_scale({ site_scale, site_scale, site_scale });
	_add_signs();
	_add_lamp_and_screen();
	if (world && world->player)
		world->player->blockers.push_back(rect_around(site, Vector2(kWidth, kDepth) * site_scale).grow_individual(0, 0.75f, 0, 0)); // with what its back wall hides
	set_level(level);
}

void WorkerHomes::_add_signs() {
	_zzz = Models::label("Zzz", 56, "e3f2fd"_c, { 0, kZzzHeight, 0.5f }, this, true, 14);
	_zzz->set_outline_modulate("283593"_c);
	_zzz->hide();
	add_name_sign(String::utf8("سكن العمال"), "4e342e"_c, { -0.6f, 3, -2.35f }, this);
}

void WorkerHomes::_add_lamp_and_screen() {
	_dark = Models::material("37474f"_c, 0.85f, false);
	_picture = Models::material("64b5f6"_c, 0.5f, true)->duplicate(); // a copy: it flickers, and the kit's materials are shared
	_bulb = Models::sphere(0.08f, Color(1, 1, 1), HomeModels::lamp_pos(), this, { 1, 1, 1 }, 8);
	_bulb->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	Node3D *television = Models::pivot(this, HomeModels::tv_pos(), { 0, HomeModels::tv_yaw(), 0 });
	_screen = Models::box({ 0.68f, 0.38f, 0.01f }, Color(1, 1, 1), { 0, 0.37f, 0.045f }, television, false);
}

void WorkerHomes::set_level(int p_level) {
	level = p_level;
	if (_building)
		_building->queue_free();
	const int shown = std::min(level, kLastModel);
	_building = Models::baked_mesh(vformat("worker_homes_%d", shown), Models::builder([shown] { return HomeModels::house(shown); }), true, false);
	add_child(_building);

	for (Node3D *figure : _figures)
		figure->queue_free();
	_figures.clear();
	for (int column = 0; column < HomeModels::bunk_count(level); column++) {
		for (int bunk : { 0, 1 }) {
			Node3D *figure = Models::baked_mesh("home_sleeper", Models::fn_node(HomeModels::sleeper), true, false);
			figure->set_position(HomeModels::bed_pos(column, bunk));
			figure->hide();
			add_child(figure);
			_figures.push_back(figure);
		}
	}
	_refresh_s = 0;
}

// --- For the schedule

int WorkerHomes::beds() const {
	return HomeModels::bunk_count(level) * std::max(kRoomyLevel, level) * 2;
}

float WorkerHomes::rest_quality() const {
	const float room = std::clamp(float(beds()) / std::max(1, sleepers), 0.4f, 1.0f);
	const float comfort = 1 + 0.05f * std::max(0, level - kRoomyLevel);
	return room * comfort * (issues.has(KEY("plumber")) ? 0.5f : 1) * (issues.has(KEY("appliance")) ? 0.7f : 1);
}

Vector3 WorkerHomes::entry_point() const {
	return site + Vector3(0, 0, site_scale * kDepth / 2 + 0.7f);
}

// --- For the repair services

Array WorkerHomes::svc_trades() const {
	return HomeModels::service_trades();
}

void WorkerHomes::set_broken(const String &trade, bool on) {
	if (on)
		issues[trade] = true;
	else
		issues.erase(trade);
	_refresh_s = 0;
}

Vector3 WorkerHomes::svc_anchor() const {
	return site + Vector3(0, 4.2f * site_scale, 0);
}

Vector3 WorkerHomes::svc_spot() const {
	return site + Vector3(2.3f * site_scale, 0, site_scale * kDepth / 2 + 0.8f);
}

Vector3 WorkerHomes::svc_damage_pos(const String &trade) const {
	return trade == "plumber" ? Vector3(2.8f, 0, -1.25f) : Vector3(2.75f, 0.3f, -0.2f);
}

// --- Who is in

void WorkerHomes::_process(double delta) {
	_refresh_s -= delta;
	if (_refresh_s > 0)
		return;
	_refresh_s = 0.4f;
	if (!World::in_view(site, 8))
		return;
	_show_sleepers();
	_light_lamp();
	_run_television();
}

void WorkerHomes::_show_sleepers() {
	for (size_t i = 0; i < _figures.size(); i++)
		_figures[i]->set_visible(int(i) < sleepers);
	_zzz->set_visible(sleepers > 0);
	lift(_zzz, kZzzHeight + 0.12f * wave(clock_s() / 0.5));
}

void WorkerHomes::_light_lamp() {
	const FarmSky *sky = world ? world->sky : nullptr;
	const bool lit = sky && sky->lamp_glow.is_valid() && sleepers == 0 && (at_home > 0 || sky->night_amount > 0.35f);
	_bulb->set_material_override(lit ? sky->lamp_glow : _dark);
}

void WorkerHomes::_run_television() {
	const bool watched = sleepers < at_home && !issues.has(KEY("appliance"));
	if (watched)
		_picture->set_albedo(("64b5f6"_c).lerp("fff59d"_c, 0.5f + 0.5f * wave(clock_s() / 0.23)));
	_screen->set_material_override(watched ? _picture : _dark);
}

} // namespace godot
