#include "game/sound/one_shots.h"

#include "game/profile/save.h"
#include "game/sound/music.h"
#include "support/lasting.h"
#include "support/random.h"

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr double kUsualReach = 18;
constexpr double kAtReach_db = -14;
constexpr double kLeastGap_s = 0.03, kAlertGap_s = 4;
constexpr double kStreakGap_s = 0.4;
constexpr int kQuietestStreak_db = 6;
constexpr size_t kLowCap = 8, kUsualCap = 12; // plays per second
constexpr int kImportant = 2; // a priority
constexpr double kCutIn_s = 0.3; // for this long a jingle may be cut off by one of a higher tier
constexpr double kJingleGap_s = 0.4;

} // namespace

void OneShots::play(const String &id, const Request &request) {
	const Sound *sound = find_sound(id);
	if (!sound && id == WORD("thunder"))
		sound = find_sound(thunder_n++ % 3 == 0 ? "thunder_near" : "thunder_far");
	if (sound)
		play_core(*sound, request);
	else
		desk.count_drop(id, "missing");
}

void OneShots::play_at(const String &id, const Vector3 &pos, uint64_t src) {
	const Sound *sound = find_sound(id);
	if (!sound)
		return desk.count_drop(id, "missing");
	if (!desk.listener_pos.is_finite())
		return play_core(*sound, { .src = src });

	const double distance = ground_distance(pos, desk.listener_pos), reach = sound->maxd.value_or(kUsualReach);
	if (distance <= sound->near || (sound->far_db && sound->maxd && distance <= 1.5 * sound->near))
		play_core(*sound, { .src = src, .pos = pos });
	else if (sound->far_db)
		play_core(*sound, { .min_gap = sound->far_cd, .vol_db = *sound->far_db, .far = true });
	else if (distance < reach)
		play_core(*sound, { .src = src, .pos = pos, .dist_db = (distance - sound->near) * kAtReach_db / MAX(reach - sound->near, 0.1) });
	else
		desk.count_drop(sound->id, "far");
}

void OneShots::play_waiting_jingle() {
	if (!queued || desk.clock < jingle.end + kJingleGap_s)
		return;
	const Sound &sound = *std::exchange(queued, nullptr);
	histories[sound.index()].played = SoundDesk::kLongAgo;
	play_core(sound, {});
}

void OneShots::play_core(const Sound &sound, const Request &request) {
	if (!Save::instance->sound_on)
		return;
	if (const char *reason = refusal(sound, request))
		return desk.count_drop(sound.id, reason);
	if (sound.tier > 0 && jingle.end > desk.clock && !makes_way(sound)) {
		histories[sound.index()].last_play(request) = desk.clock; // so that the next request falls under the cooldown
		return;
	}
	stamp(sound, request);
	sound_off(sound, request);
	desk.count_play(sound.id);
}

// The order matters: a voice is taken from another sound only when nothing else stands in the way.
const char *OneShots::refusal(const Sound &sound, const Request &request) {
	if (desk.streams_of(sound).empty())
		return "missing";
	if (is_cooling_down(sound, request))
		return "cd";
	if (sound.alert && desk.clock - last_alert < kAlertGap_s)
		return "alert";
	if (is_capped(sound, request))
		return "cap";
	const bool may_steal = sound.prio >= kImportant && !request.far;
	if (desk.voices_busy() >= SoundDesk::kMostVoices && !(may_steal && desk.steal_voice()))
		return "voices";
	return nullptr;
}

bool OneShots::is_cooling_down(const Sound &sound, const Request &request) {
	History &history = histories[sound.index()];
	if (MAX(request.min_gap >= 0 ? request.min_gap : sound.cd, kLeastGap_s) > desk.clock - history.last_play(request))
		return true;
	std::erase_if(history.sources, [&](const History::Source &source) { return desk.clock - source.played >= sound.src_cd; });
	return std::any_of(history.sources.begin(), history.sources.end(), [&](const History::Source &source) { return source.id == request.src; });
}

bool OneShots::is_capped(const Sound &sound, const Request &request) {
	if (!level_of(sound.bus).is_busy)
		return false;
	std::erase_if(recent, [this](double played) { return desk.clock - played > 1; });
	if (request.far || sound.prio == 0)
		return recent.size() >= kLowCap;
	return sound.prio < kImportant && recent.size() >= kUsualCap;
}

bool OneShots::makes_way(const Sound &sound) {
	if (sound.tier > jingle.tier && desk.clock - jingle.start < kCutIn_s) {
		if (jingle.player)
			jingle.player->stop();
		return true;
	}
	const Sound *loser = queued && sound.tier <= queued->tier ? &sound : std::exchange(queued, &sound);
	if (loser)
		desk.count_drop(loser->id, "queue");
	return false;
}

void OneShots::stamp(const Sound &sound, const Request &request) {
	const double now = desk.clock;
	History &history = histories[sound.index()];
	history.last_play(request) = now;
	if (request.src && sound.src_cd > 0)
		history.sources.push_back({ request.src, now });
	if (sound.alert)
		last_alert = now;
	if (level_of(sound.bus).is_busy)
		recent.push_back(now);
	history.streak = now - history.streak_at < kStreakGap_s ? history.streak + 1 : 0;
	history.streak_at = now;
}

void OneShots::sound_off(const Sound &sound, const Request &request) {
	double pitch = sound.pitch, db = request.vol_db + sound.db;
	if (!sound.streak.empty()) {
		const int replays = histories[sound.index()].streak;
		pitch *= sound.streak[MIN(size_t(replays), sound.streak.size() - 1)];
		db -= MIN(replays, kQuietestStreak_db);
	}
	if (const float jitter = float(request.pitch_jitter >= 0 ? request.pitch_jitter : sound.rand); jitter > 0)
		pitch *= 1 + random_between(-jitter, jitter);
	const std::vector<Ref<AudioStream>> &streams = desk.streams_of(sound);
	const Ref<AudioStream> &stream = streams[random_index(streams.size())];
	const auto start = [&](auto *player, double level_db) {
		player->set_stream(stream);
		player->set_pitch_scale(float(pitch));
		player->set_volume_db(float(level_db));
		player->play(0);
	};

	AudioStreamPlayer *flat = nullptr;
	if (AudioStreamPlayer3D *placed = request.pos.is_finite() ? desk.take_voice_3d(sound) : nullptr) {
		SoundDesk::aim(placed, sound, kUsualReach);
		placed->set_max_db(float(CLAMP(db, -24.0, 3.0)));
		placed->set_global_position(request.pos);
		start(placed, db);
	} else {
		flat = desk.take_voice(sound, jingle.player);
		start(flat, db + request.dist_db);
	}

	const double lasts_s = stream->get_length() / pitch;
	if (sound.tier > 0)
		jingle = { sound.tier, desk.clock, desk.clock + lasts_s, flat };
	if (sound.duck < 0)
		music.duck(sound.duck, lasts_s);
}

} // namespace godot
