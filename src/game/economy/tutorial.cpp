#include "game/economy/tutorial.h"

#include "game/economy/farm_tips.h"
#include "game/hud/hud.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/lasting.h"

#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

// clang-format off
constexpr struct { const char *kind, *text; } kStepTable[] = {
	{ "move",    "DRAG ANYWHERE TO WALK" },
	{ "pick",    "WALK THROUGH THE CHICKEN FEED FIELD\nTO HARVEST IT" },
	{ "give",    "CARRY THE FEED TO THE FEED STALL" },
	{ "cash",    "CUSTOMERS PAY ON THE GREY TILE:\nWALK OVER IT TO GRAB THE CASH" },
	{ "upgrade", "STAND ON A PRICE TILE TO BUY A COOP" },
	{ "wait",    "HENS ONLY LAY WHEN THEY EAT:\nKEEP FEED IN THE TROUGH BY THE COOP" },
	{ "wait",    "THE BLUE ARROW ALWAYS SHOWS\nWHAT TO DO NEXT" },
	{ "wait",    "YOU CARRY GOODS ON YOUR BACK,\nYOUR MONEY IN ITS OWN COLUMN" },
};
// clang-format on

constexpr char kOtherGoods[] = "CARRY YOUR GOODS\nTO WHERE THE ARROW POINTS"; // replayed with something else on his back

constexpr float kFirstWalk = 2; // metres
constexpr double kHint_s = 5;

} // namespace

void Tutorial::_bind_methods() {
	ClassDB::bind_method(D_METHOD("note", "what"), &Tutorial::note);
	ClassDB::bind_method(D_METHOD("finish"), &Tutorial::finish);
	ClassDB::bind_method(D_METHOD("_skip"), &Tutorial::_skip);
}

void Tutorial::_ready() {
	set_process_mode(PROCESS_MODE_ALWAYS);
	for (const auto &[kind, text] : kStepTable)
		steps.push_back({ text, kind });
	const Array tips = tour ? FarmTips::tips().values() : Array();
	for (int i = 0; i < tips.size(); i++)
		steps.push_back({ tips[i], "wait" });
	start_at = world->player->get_position();
	show_step();
}

void Tutorial::show_step() {
	const auto &[words, kind] = steps[step];
	const StackCore *load = world->player->stack;
	const String text = kind == "give" && load->count() > 0 && !load->has_kind("corn") ? String(kOtherGoods) : words;
	const int count = int(steps.size());
	UtilityFunctions::print("KESTOVA tutorial step ", step + 1, "/", count, " ", kind);
	world->hud->set_drag_hint(false);
	world->hud->tutorial(text, step, count, Callable(this, "_skip"));
	world->hud->pulse_buttons(text.begins_with("TAP MENU"));
}

String Tutorial::step_id() const {
	return ended() ? String() : steps[step].kind;
}

void Tutorial::note(const String &what) {
	noted[what] = true;
}

void Tutorial::_process(double delta) {
	if (get_tree()->is_paused() || ended())
		return;
	step_s += delta;
	if (!step_is_done())
		return;
	step++;
	step_s = 0;
	Sfx::instance->play("jingle_tut", 0, 0, 0);
	if (ended())
		finish();
	else
		show_step();
}

bool Tutorial::step_is_done() const {
	const String &kind = steps[step].kind;
	if (kind == WORD("move"))
		return world->player->get_position().distance_to(start_at) > kFirstWalk;
	if (kind == WORD("pick"))
		return world->player->stack->count() > 0 || noted.has(KEY("give"));
	if (kind == WORD("upgrade"))
		return world->level_of(WORD("coop_a")) > 0; // the first of all coops
	if (kind == WORD("wait"))
		return step_s >= kHint_s;
	return noted.has(kind) || (world->player->stack->count() > 0 && !world->tutorial_target(kind).is_finite()); // nobody takes what he carries
}

void Tutorial::_skip() {
	UtilityFunctions::print("KESTOVA tutorial skipped at step ", step + 1);
	finish();
}

void Tutorial::finish() {
	if (is_queued_for_deletion())
		return;
	UtilityFunctions::print("KESTOVA tutorial finished");
	step = int(steps.size());
	world->hud->tutorial(String());
	world->hud->pulse_buttons(false);
	world->hud->toast("YOU'RE READY! GROW YOUR FARM!", Hud::GOOD);
	world->tutorial_done();
	queue_free();
}

} // namespace godot
