#pragma once

// Ears for the tests: what the mix holds, and which players make it.

#include "sound/mixer.h"
#include "sound/sound.h"
#include "support/fixture.h"

#include <godot_cpp/classes/audio_stream_player.hpp>
#include <godot_cpp/classes/audio_stream_player3d.hpp>

#include <algorithm>
#include <complex>
#include <optional>

namespace godot {

struct Tape {
	enum Side { LEFT, RIGHT };
	std::vector<Vector2> frames;

	// Records all that sounds while `play` runs
	template <class Play>
	explicit Tape(Play play) {
		record_mix(&frames);
		play();
		record_mix(nullptr);
	}

	static double db_of(double amplitude) { return 20 * std::log10(std::max(amplitude, 1e-10)); }

	// 0 dB is a tone at full level in all of these.
	double db(Side side = LEFT) const {
		return db_of(std::sqrt(2 * mean([&](size_t i) { return double(frames[i][side]) * frames[i][side]; })));
	}
	double db_at(double hz, Side side = LEFT) const { // through a window, so that other tones stay out
		return db_of(4 * std::abs(mean([&](size_t i) {
			return frames[i][side] * std::pow(std::sin(Math_PI * double(i) / double(frames.size())), 2) * std::polar(1.0, Math_TAU * hz * double(i) / kMixRate);
		})));
	}
	double treble_db() const { // the higher a tone, the more it counts
		return db_of(std::sqrt(2 * mean([&](size_t i) { return i < 2 ? 0 : std::pow(frames[i].x - 2 * frames[i - 1].x + frames[i - 2].x, 2); })));
	}
	double quietest_db(double moment_s, Side side = LEFT) const { // the quietest moment against the whole
		const size_t moment = size_t(moment_s * kMixRate);
		double least = Math_INF;
		for (size_t at = 0; at + moment <= frames.size(); at += moment) {
			double power = 0;
			for (size_t i = at; i < at + moment; i++)
				power += double(frames[i][side]) * frames[i][side];
			least = std::min(least, power / double(moment));
		}
		return db_of(std::sqrt(2 * least)) - db(side);
	}
	bool is_silent() const { return peak() < 1e-6f; }
	float peak() const {
		float most = 0;
		for (const Vector2 &frame : frames)
			most = std::max({ most, std::abs(frame.x), std::abs(frame.y) });
		return most;
	}
	float largest_step() const { // a click is one
		float most = 0;
		for (size_t i = 1; i < frames.size(); i++)
			most = std::max(most, std::abs(frames[i].x - frames[i - 1].x));
		return most;
	}

private:
	template <class Value>
	auto mean(Value value) const -> decltype(value(0)) {
		decltype(value(0)) sum = 0;
		for (size_t i = 0; i < frames.size(); i++)
			sum += value(i);
		return sum / double(frames.size());
	}
};

struct Sounding {
	std::string file; // without folder and ending
	const StreamPlayer *player;
	std::optional<Vector3> at;
};

// The playing players among the children of `parent` whose file's name begins so.
inline std::vector<Sounding> sounding_under(const Node *parent, const std::string &begins = "") {
	std::vector<Sounding> all;
	for (Node *child : parent->_get_children()) {
		const AudioStreamPlayer3D *placed = Object::cast_to<AudioStreamPlayer3D>(child);
		const StreamPlayer *player = placed ? static_cast<const StreamPlayer *>(placed) : Object::cast_to<AudioStreamPlayer>(child);
		if (!player || !player->is_playing())
			continue;
		const std::string file = text(player->get_stream()->get_path().get_file().get_basename());
		if (file.starts_with(begins))
			all.push_back({ file, player, placed ? std::optional(placed->get_global_position()) : std::nullopt });
	}
	return all;
}

} // namespace godot
