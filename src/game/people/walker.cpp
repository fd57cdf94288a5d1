#include "game/people/walker.h"

#include "game/management/farm_schedule.h"
#include "game/models/fittings.h"
#include "game/models/models.h"
#include "game/people/stack_carrier.h"
#include "game/sound/sfx.h"
#include "game/world/farm_now.h"
#include "support/motion.h"
#include "support/random.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr int64_t kJobsForLevel[] = { 0, 25, 75, 150, 250, 375, 525, 700, 900, 1125 };
constexpr const char *kStaffSkins[] = { "f1c27d", "c68642", "e0ac69" };
constexpr int kLayersShown = 4; // of a staff member's stack
constexpr float kLinesAt = 2.7f; // metres: "x2" and the level
constexpr float kStride = 1.9f; // metres that a detailed person covers in one cycle of the legs

} // namespace

void Walker::_bind_methods() {
	ClassDB::bind_method(D_METHOD("build", "cfg"), &Walker::build);
	ClassDB::bind_method(D_METHOD("_grab_parts", "m"), &Walker::_grab_parts);
	ClassDB::bind_method(D_METHOD("step_path", "dt"), &Walker::step_path);
	ClassDB::bind_method(D_METHOD("rest_tick", "dt"), &Walker::rest_tick);
	ClassDB::bind_method(D_METHOD("rest_due", "t"), &Walker::rest_due);
	ClassDB::bind_method(D_METHOD("can_break"), &Walker::can_break);
	ClassDB::bind_method(D_METHOD("quiet"), &Walker::quiet);
	ClassDB::bind_method(D_METHOD("set_cover", "on"), &Walker::set_cover);
	ClassDB::bind_method(D_METHOD("animate", "dt"), &Walker::animate);
	ClassDB::bind_method(D_METHOD("make_staff", "spd", "cap"), &Walker::make_staff);
	ClassDB::bind_method(D_METHOD("work_done", "n"), &Walker::work_done, DEFVAL(1));
	ClassDB::bind_method(D_METHOD("_staff_apply", "pop"), &Walker::_staff_apply);
}

// --- Body

Color Walker::any_staff_skin() {
	return Color::html(one_of(kStaffSkins));
}

void Walker::build(const Dictionary &cfg) {
	model = Models::person_crowd(cfg);
	add_child(model);
	stack = memnew(StackCarrier);
	model->add_child(stack);
	_grab_parts(model);

	if (!limbs_cast_shadows())
		for (const Part limb : { LEG_L, LEG_R, ARM_L, ARM_R })
			for (int i = 0; i < parts[limb]->get_child_count(); i++)
				if (GeometryInstance3D *shape = Object::cast_to<GeometryInstance3D>(parts[limb]->get_child(i)))
					shape->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);

	if (!carries_in_front()) {
		no_carry_pose = true;
		stack->base = Vector3(0, 0.98f, 0.5f);
	}
}

void Walker::_grab_parts(Node3D *m) {
	ERR_FAIL_NULL(m);
	Node *body = m->get_node_or_null("Body");
	ERR_FAIL_NULL(body);
	const auto joint = [body](const char *path) { return body->get_node_or_null(path); };
	const bool detailed = joint("LegL/Knee");
	limbs = Array::make(body, joint("LegL"), joint("LegR"), joint("ArmL"), joint("ArmR"));
	knees = detailed ? Array::make(joint("LegL/Knee"), joint("LegR/Knee")) : Array();
	elbows = detailed ? Array::make(joint("ArmL/Elbow"), joint("ArmR/Elbow")) : Array();
	if (stack)
		core_bind(m, stack, limbs);
}

void Walker::step_path(float dt) {
	if (core_step(dt))
		animate(dt);
}

void Walker::animate(float dt) {
	const bool carrying = !no_carry_pose && stack->has_goods();
	if (!has_joints()) {
		core_animate(dt, carrying);
		return;
	}
	const float pace = velocity.length();
	const float moving = std::min(1.0f, pace / std::max(0.1f, speed));
	if (moving > 0.05f)
		_phase = std::fmod(_phase + std::max(5.0f, pace / kStride * float(Math_TAU)) * dt, float(Math_TAU)); // kept small, or it would get too coarse for a step
	Models::animate_rig(limbs, knees, elbows, _phase, moving, carrying, dt);
}

// --- The work schedule

bool Walker::rest_due(float t) {
	rest_wait = 1;
	if (staff_id.is_empty() || !FarmSchedule::instance)
		return false;
	const bool taken = FarmSchedule::instance->tick_worker(this, t);
	if (taken)
		rest_wait = 0;
	return taken;
}

Node3D *Walker::lines() {
	if (!stack->lines)
		stack->lines = Models::pivot(this, {}, {});
	return stack->lines;
}

void Walker::set_cover(bool on) {
	if (on == covering)
		return;
	covering = on;
	cover_speed = on ? 1.2f : 1.0f;
	fit_capacity();
	if (!cover_label)
		cover_label = add_line_overhead("x2", 40, "c5f542"_c, 10, kLinesAt, true, lines());
	cover_label->set_visible(on);
}

// --- Staff

int Walker::level_for_jobs(int64_t jobs) {
	return std::max(1, int(std::ranges::upper_bound(kJobsForLevel, jobs) - kJobsForLevel));
}

int64_t Walker::jobs_done() const {
	return staff_id.is_empty() ? 0 : read_int(FarmNow::staff_jobs(), staff_id, 0, 0);
}

void Walker::make_staff(float spd, int cap) {
	base_speed = spd;
	base_capacity = cap;
	level_label = add_line_overhead("", 30, "fff59d"_c, 8, kLinesAt, false, lines());
	_staff_apply(false);
}

void Walker::work_done(int n) {
	if (staff_id.is_empty())
		return;
	const int64_t jobs = jobs_done() + n;
	FarmNow::staff_jobs()[staff_id] = jobs;
	if (level_for_jobs(jobs) == staff_level)
		return;
	_staff_apply(true);
	UtilityFunctions::print("KESTOVA staff ", staff_id, " LV", staff_level, " speed=", Math::snapped(double(speed), 0.01), " cap=", stack->capacity);
}

void Walker::set_cap_bonus(int bonus) {
	cap_bonus = bonus;
	fit_capacity();
}

void Walker::_staff_apply(bool pop) {
	staff_level = level_for_jobs(jobs_done());
	speed = (1 + 0.07f * (staff_level - 1)) * base_speed;
	fit_capacity();
	if (level_label) {
		level_label->set_text("LV" + itos(staff_level));
		level_label->hide(); // the schedule shows it
	}
	if (pop)
		celebrate_level();
}

void Walker::fit_capacity() {
	if (base_capacity <= 0)
		return;
	stack->capacity = (staff_level - 1 + base_capacity + cap_bonus) * (covering ? 2 : 1);
	stack->max_shown = stack->cols() * kLayersShown;
}

void Walker::celebrate_level() {
	Label3D *news = Models::label("LEVEL UP!", 44, "c5f542"_c, { 0, 2.7f, 0 }, this, true, 10);
	free_after(float_away(news, 3.6f, 1.2, 1.2, 0.5), news);
	Sfx::instance->play_at("staff_level", get_global_position(), get_instance_id());
}

} // namespace godot
