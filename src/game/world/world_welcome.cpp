// What greets the player on a farm that has just been built: the earnings of the time away, or the tutorial.

#include "game/world/world_own.h"

#include "game/economy/rewards.h"
#include "game/economy/tutorial.h"
#include "game/hud/hud.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/screens/cinematic.h"
#include "game/sound/sfx.h"
#include "game/world/launch.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace godot {

namespace {

constexpr int64_t kShortestAway_s = 120, kLongestAway_s = 8 * 3600;
constexpr int kLevelsNeeded = 4; // a smaller farm has nobody who could work
constexpr double kOfflineShare = 0.3; // of what it earns with the farmer there
constexpr int64_t kLeastPaid = 10;

int64_t seconds_since_saved(const Dictionary &farm) {
	const double saved_at = read_number(farm, "saved_at");
	return saved_at > 0 ? as_int64(Time::get_singleton()->get_unix_time_from_system() - saved_at) : 0;
}

} // namespace

void World::_offline_check(const Dictionary &farm) {
	if (Save::switches().has("--calm"))
		return;
	const int assumed = std::exchange(launch.away_s, -1);
	const int64_t away = assumed >= 0 ? assumed : seconds_since_saved(farm);
	const int size = level_sum();
	if (away < kShortestAway_s || size < kLevelsNeeded || launch.bot_mode)
		return;
	const int64_t seconds = std::min(away, kLongestAway_s);
	const double rate = earn_rate > 0 ? earn_rate : 0.15 * size + 0.4;
	const int64_t earned = as_int64(double(seconds) * rate * kOfflineShare + 1e-6); // a whole number mustn't end just below itself
	if (earned < kLeastPaid)
		return;

	UtilityFunctions::print("KESTOVA offline away=", away, " rate=", std::round(rate * 100) / 100, " paid=", earned);
	gain(earned, above_farmer(this, 3));
	_save(); // or the same hours would be paid again
	Own::Absence &untold = own->untold_absence;
	const bool card_waits = untold.earned > 0;
	untold.seconds += seconds;
	untold.earned += earned;
	if (card_waits)
		return;
	own->show_in_turn([this] {
		const auto [seconds, earned] = std::exchange(own->untold_absence, {});
		Sfx::instance->play("welcome_back");
		hud->show_offline(seconds, earned, fn(this, [] {
			Sfx::instance->play("money_in");
			Sfx::instance->buzz(100);
		}));
	});
}

void World::Own::show_in_turn(const std::function<void()> &show_card) {
	after(world, 1, [=, this] { world->hud->panel_closed() ? show_card() : show_in_turn(show_card); });
}

void World::_after_cine(float delay, const Callable &then) {
	if (!cinematic->playing) {
		after(this, delay, [then] { then.call(); });
		return;
	}
	// A frame after its end, because one cinematic may lead to the next.
	const Callable ask_again = fn(this, [=, this] { _after_cine(delay, then); });
	cinematic->connect("finished", fn(this, [=, this] { get_tree()->connect("process_frame", ask_again, CONNECT_ONE_SHOT); }), CONNECT_ONE_SHOT);
}

void World::start_tutorial() {
	const bool was_done = own->tut == "done";
	if (tutorial)
		tutorial->finish();
	own->tut = "pending";
	if (!player->at_home() || own->is_apart(house_pos())) // all its steps are on the farm
		travel("eggs");
	tutorial = memnew(Tutorial);
	tutorial->world = this;
	tutorial->tour = was_done;
	add_child(tutorial);
}

void World::tutorial_done() {
	tutorial = nullptr;
	own->tut = "done";
	_save();
}

} // namespace godot
