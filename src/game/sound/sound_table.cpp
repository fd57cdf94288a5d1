#include "game/sound/sound_table.h"

#include "support/lasting.h"
#include "support/text_hash.h"

#include <unordered_map>

namespace godot {

namespace {

using enum SoundBus;

// 0, 2, 5, 7 and 12 semitones
constexpr double streak_up[] = { 1.0, 1.1225, 1.3348, 1.4983, 2.0 };
constexpr double streak_down[] = { 1.0, 0.8909, 0.7492, 0.6674 };
constexpr std::span<const double> kCoinStreak(streak_up, 4);
constexpr const char *kOwls[] = { "owl", "owl_2" };

// clang-format off
constexpr Sound kSounds[] = {
	{ .id = "item_pick",       .bus = FEEDBACK, .n = 3, .cd = 0.09, .voices = 2, .rand = 0.01, .streak = streak_up },
	{ .id = "item_drop",       .bus = FEEDBACK, .n = 3, .cd = 0.09, .voices = 2, .rand = 0.02, .streak = streak_down },
	{ .id = "stack_full",      .bus = FEEDBACK, .cd = 1 },
	{ .id = "coin_pick",       .bus = FEEDBACK, .n = 3, .cd = 0.12, .voices = 2, .rand = 0.01, .streak = kCoinStreak },
	{ .id = "coin_all",        .bus = FEEDBACK, .cd = 1 },
	{ .id = "item_give",       .bus = FEEDBACK, .cd = 0.08, .src_cd = 0.25, .voices = 2, .prio = 0, .rand = 0.04, .near = 7, .maxd = 12 },
	{ .id = "worker_pick",     .bus = FEEDBACK, .n = 3, .src = "item_pick", .cd = 0.15, .src_cd = 0.5, .voices = 2, .prio = 0, .rand = 0.04, .db = -6, .near = 4, .maxd = 9 },
	{ .id = "worker_drop",     .bus = FEEDBACK, .n = 3, .src = "item_drop", .cd = 0.15, .src_cd = 0.5, .voices = 2, .prio = 0, .rand = 0.04, .db = -6, .near = 4, .maxd = 9 },
	{ .id = "sale",            .bus = FEEDBACK, .cd = 0.15, .src_cd = 0.35, .voices = 2, .rand = 0.02, .near = 9, .far_db = -15, .far_cd = 1.25 },
	{ .id = "money_in",        .bus = FEEDBACK, .cd = 0.5, .prio = 2 },
	{ .id = "money_out",       .bus = FEEDBACK, .cd = 0.5, .prio = 2 },
	{ .id = "build_trickle",   .bus = FEEDBACK, .loop = true },
	{ .id = "fox_steal",       .bus = FEEDBACK, .cd = 0.5, .rand = 0.06 },
	{ .id = "sit",             .bus = FEEDBACK, .n = 3, .src = "item_drop", .cd = 0.5, .pitch = 0.8 },
	{ .id = "staff_level",     .bus = FEEDBACK, .src = "upgrade_done", .cd = 1, .prio = 0, .db = -8, .near = 8, .maxd = 16 },
	{ .id = "lay_milk",        .bus = FEEDBACK, .n = 2, .src = "milk_pail", .cd = 1, .src_cd = 3, .prio = 0, .rand = 0.05, .db = -9, .near = 3, .maxd = 12 },
	{ .id = "fish_splash",     .bus = FEEDBACK, .n = 2, .cd = 1.2, .src_cd = 3, .prio = 0, .rand = 0.08, .db = -10, .near = 3, .maxd = 12 },
	{ .id = "grain_pour",      .bus = FEEDBACK, .cd = 4, .src_cd = 15, .prio = 0, .rand = 0.05, .db = -12, .near = 3, .maxd = 10 },
	{ .id = "scissors_snip",   .bus = FEEDBACK, .n = 2, .cd = 1.2, .src_cd = 2.5, .prio = 0, .rand = 0.06, .db = -12, .near = 3, .maxd = 9 },
	{ .id = "chop",            .bus = FEEDBACK, .n = 3, .cd = 0.4, .src_cd = 0.8, .prio = 0, .rand = 0.06, .db = -10, .near = 3, .maxd = 10 },
	{ .id = "crate_thud",      .bus = FEEDBACK, .n = 3, .cd = 0.2, .src_cd = 0.25, .voices = 2, .prio = 0, .rand = 0.06, .db = -10, .near = 3, .maxd = 14 },
	{ .id = "truck_arrive",    .bus = FEEDBACK, .cd = 1, .src_cd = 6, .prio = 0, .db = -11, .near = 5, .maxd = 25 },
	{ .id = "truck_air_brake", .bus = FEEDBACK, .cd = 1, .src_cd = 6, .prio = 0, .rand = 0.04, .db = -13, .near = 5, .maxd = 25 },
	{ .id = "truck_leave",     .bus = FEEDBACK, .cd = 1, .src_cd = 6, .prio = 0, .db = -11, .near = 5, .maxd = 25 },
	{ .id = "truck_idle",      .bus = FEEDBACK, .db = -17, .maxd = 16, .loop = true },

	{ .id = "ui_tap",        .bus = UI, .n = 2, .cd = 0.06, .voices = 2, .prio = 2, .rand = 0.03 },
	{ .id = "ui_open",       .bus = UI, .cd = 0.25, .prio = 2 },
	{ .id = "ui_toggle_on",  .bus = UI, .cd = 0.1, .prio = 2 },
	{ .id = "ui_toggle_off", .bus = UI, .cd = 0.1, .prio = 2 },
	{ .id = "ui_deny",       .bus = UI, .cd = 0.4, .prio = 2 },
	{ .id = "travel",        .bus = UI, .cd = 0.5, .prio = 2 },
	{ .id = "gift_rattle",   .bus = UI, .n = 3, .cd = 0.07, .voices = 2, .prio = 2, .rand = 0.05 },
	{ .id = "lunch_whistle", .bus = UI, .cd = 20, .prio = 2, .db = -3 },

	{ .id = "upgrade_done",     .bus = JINGLES, .cd = 0.6, .tier = 1, .duck = -3 },
	{ .id = "build_done",       .bus = JINGLES, .cd = 0.6, .tier = 2, .duck = -6 },
	{ .id = "jingle_tut",       .bus = JINGLES, .cd = 1, .tier = 1, .duck = -3 },
	{ .id = "jingle_small",     .bus = JINGLES, .cd = 1.5, .tier = 2, .duck = -4 },
	{ .id = "jingle_mission",   .bus = JINGLES, .cd = 1.5, .tier = 2, .duck = -4 },
	{ .id = "gift_arrive",      .bus = JINGLES, .cd = 3, .tier = 2, .duck = -3 },
	{ .id = "rush_start",       .bus = JINGLES, .cd = 2, .tier = 2, .duck = -4 },
	{ .id = "vip_announce",     .bus = JINGLES, .cd = 2, .tier = 2, .duck = -3 },
	{ .id = "welcome_back",     .bus = JINGLES, .cd = 3, .tier = 2, .duck = -4 },
	{ .id = "season_spring",    .bus = JINGLES, .cd = 3, .tier = 2, .duck = -4 },
	{ .id = "season_summer",    .bus = JINGLES, .cd = 3, .tier = 2, .duck = -4 },
	{ .id = "season_autumn",    .bus = JINGLES, .cd = 3, .tier = 2, .duck = -4 },
	{ .id = "season_winter",    .bus = JINGLES, .cd = 3, .tier = 2, .duck = -4 },
	{ .id = "jingle_star",      .bus = JINGLES, .cd = 2, .tier = 3, .duck = -4 },
	{ .id = "land_open",        .bus = JINGLES, .cd = 2, .tier = 4, .duck = -6 },
	{ .id = "jingle_big",       .bus = JINGLES, .cd = 3, .tier = 5, .duck = -6 },
	{ .id = "jingle_victory",   .bus = JINGLES, .cd = 5, .tier = 6, .duck = -60 },
	{ .id = "toot",             .bus = JINGLES, .cd = 2, .prio = 2, .db = -4, .near = 12, .far_db = -10, .far_cd = 30 },
	{ .id = "truck_hurry",      .bus = JINGLES, .cd = 2, .prio = 2 },
	{ .id = "golden_egg_spawn", .bus = JINGLES, .cd = 5, .prio = 2, .near = 10, .far_db = -8, .far_cd = 5 },
	{ .id = "dusk",             .bus = JINGLES, .cd = 30, .prio = 2, .db = -2 },
	{ .id = "alert_soft",       .bus = JINGLES, .cd = 4, .prio = 2, .alert = true },
	{ .id = "alert_loss",       .bus = JINGLES, .cd = 4, .prio = 2, .alert = true },
	{ .id = "stall_losing",     .bus = JINGLES, .cd = 20, .prio = 2, .alert = true },
	{ .id = "fox",              .bus = JINGLES, .cd = 10, .prio = 2, .db = -12 },

	{ .id = "owl",               .bus = AMBIENCE, .files = kOwls, .cd = 20, .prio = 2, .rand = 0.06, .db = -14 },
	{ .id = "thunder_near",      .bus = AMBIENCE, .n = 2, .cd = 2, .voices = 2, .prio = 2, .rand = 0.08, .db = -8, .duck = -4 },
	{ .id = "thunder_far",       .bus = AMBIENCE, .n = 2, .cd = 2, .voices = 2, .prio = 2, .rand = 0.08, .db = -11, .duck = -2 },
	{ .id = "rooster",           .bus = AMBIENCE, .n = 2, .src = "rooster_crow", .cd = 60, .prio = 2, .rand = 0.03, .db = -10 },
	{ .id = "crow_far",          .bus = AMBIENCE, .n = 2, .cd = 25, .prio = 2, .rand = 0.05, .db = -14 },
	{ .id = "wood_creak",        .bus = AMBIENCE, .n = 3, .cd = 6, .prio = 0, .rand = 0.06, .db = -16, .near = 3, .maxd = 10 },
	{ .id = "press_squeak",      .bus = AMBIENCE, .n = 2, .cd = 6, .prio = 0, .rand = 0.05, .db = -16, .near = 3, .maxd = 10 },
	{ .id = "amb_bees",          .bus = AMBIENCE, .db = -14, .maxd = 10, .loop = true },
	{ .id = "amb_pond",          .bus = AMBIENCE, .db = -12, .maxd = 10, .loop = true },
	{ .id = "oven_hum_loop",     .bus = AMBIENCE, .db = -16, .maxd = 12, .loop = true },
	{ .id = "mill_loop",         .bus = AMBIENCE, .db = -14, .maxd = 12, .loop = true },
	{ .id = "loom_loop",         .bus = AMBIENCE, .db = -20, .maxd = 12, .loop = true },
	{ .id = "grill_sizzle_loop", .bus = AMBIENCE, .db = -16, .maxd = 12, .loop = true },
	{ .id = "press_loop",        .bus = AMBIENCE, .db = -14, .maxd = 12, .loop = true },

	{ .id = "chicken_cluck",   .bus = ANIMALS, .n = 3, .cd = 2, .src_cd = 8, .prio = 0, .rand = 0.06, .db = -8, .near = 3, .maxd = 16 },
	{ .id = "hen_brood",       .bus = ANIMALS, .n = 3, .cd = 2, .src_cd = 10, .prio = 0, .rand = 0.06, .db = -8, .near = 3, .maxd = 16 },
	{ .id = "cow_moo",         .bus = ANIMALS, .n = 3, .cd = 4, .src_cd = 15, .prio = 0, .rand = 0.05, .db = -11, .near = 3, .maxd = 18 },
	{ .id = "calf_moo",        .bus = ANIMALS, .n = 2, .cd = 4, .src_cd = 15, .prio = 0, .rand = 0.05, .db = -10, .near = 3, .maxd = 16 },
	{ .id = "sheep_baa",       .bus = ANIMALS, .n = 3, .cd = 3, .src_cd = 12, .prio = 0, .rand = 0.06, .db = -9, .near = 3, .maxd = 16 },
	{ .id = "lay_egg",         .bus = ANIMALS, .n = 3, .src = "chicken_cluck", .cd = 1.5, .src_cd = 5, .prio = 0, .rand = 0.06, .pitch = 1.1, .db = -13, .near = 3, .maxd = 10 },
	{ .id = "dog_bark",        .bus = ANIMALS, .n = 3, .cd = 3, .rand = 0.04, .db = -8, .near = 4, .maxd = 22 },
	{ .id = "dog_woof_soft",   .bus = ANIMALS, .cd = 20, .prio = 0, .rand = 0.04, .db = -10, .near = 3, .maxd = 16 },
	{ .id = "dog_pant",        .bus = ANIMALS, .cd = 20, .prio = 0, .rand = 0.03, .db = -15, .near = 3, .maxd = 10 },
	{ .id = "cat_meow",        .bus = ANIMALS, .n = 3, .cd = 20, .prio = 0, .rand = 0.05, .db = -10, .near = 3, .maxd = 14 },
	{ .id = "pig_oink",        .bus = ANIMALS, .n = 3, .cd = 6, .prio = 0, .rand = 0.06, .db = -8, .near = 3, .maxd = 16 },
	{ .id = "pig_snort",       .bus = ANIMALS, .n = 1, .cd = 6, .prio = 0, .rand = 0.06, .db = -10, .near = 3, .maxd = 12 },
	{ .id = "horse_neigh",     .bus = ANIMALS, .n = 2, .cd = 10, .prio = 0, .rand = 0.03, .db = -9, .near = 3, .maxd = 18 },
	{ .id = "horse_neigh_far", .bus = ANIMALS, .cd = 30, .prio = 0, .rand = 0.03, .db = -13, .near = 3, .maxd = 22 },
	{ .id = "cart_roll",       .bus = ANIMALS, .db = -11, .maxd = 14, .loop = true },
	{ .id = "horse_steps",     .bus = ANIMALS, .db = -11, .maxd = 14, .loop = true },
};
// clang-format on

struct LegacyId {
	const char *old, *now;
};
constexpr LegacyId legacy_ids[] = {
	{ "pop",      "ui_tap" },
	{ "coin",     "coin_pick" },
	{ "drop",     "item_drop" },
	{ "unlock",   "build_done" },
	{ "win",      "jingle_small" },
	{ "pay",      "coin_pick" },
	{ "register", "sale" },
	{ "horn",     "toot" },
	{ "angry",    "alert_soft" },
	{ "star",     "jingle_star" },
	{ "quest",    "jingle_mission" },
};

using SoundsById = std::unordered_map<String, const Sound *, TextHash>;

SoundsById sounds_by_id() {
	SoundsById sounds;
	for (const Sound &sound : kSounds)
		sounds[sound.id] = &sound;
	for (const LegacyId &legacy : legacy_ids)
		sounds[legacy.old] = sounds[legacy.now];
	return sounds;
}

} // namespace

std::span<const Sound> sound_table() {
	return kSounds;
}

const Sound *find_sound(const String &id) {
	static const SoundsById &sounds = lasting(sounds_by_id());
	const auto found = sounds.find(id);
	return found == sounds.end() ? nullptr : found->second;
}

size_t Sound::index() const {
	return size_t(this - kSounds);
}

std::vector<String> Sound::paths() const {
	std::vector<String> names(files.begin(), files.end());
	const String base = src ? src : id;
	if (files.empty() && n == 0)
		names.push_back(base);
	for (int i = 1; files.empty() && i <= n; i++)
		names.push_back(vformat("%s_%d", base, i));
	for (String &name : names)
		name = vformat("res://assets/sfx/%s.wav", name);
	return names;
}

} // namespace godot
