#include "sound/mixer.h"

#include <godot_cpp/core/stream_player.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace godot {

namespace {

constexpr int kKept = 4; // frames that the curve between two of them needs

// Adds `from` to `to`, at a gain that moves evenly through the block.
void add_faded(const float *__restrict from, float *__restrict to, float first, float last) {
	const float rise = (last - first) / kBlock;
	for (int i = 0; i < kBlock; i++)
		to[i] += from[i] * (first + rise * float(i));
}

// A smooth curve through the frames: straight lines would add a metallic edge to recordings with a low sample rate.
void resample(const float *frames, double from, double speed, float *out) {
	constexpr double kOne = 0x1p32;
	uint64_t at = uint64_t(from * kOne);
	const uint64_t stride = uint64_t(speed * kOne);
	for (int i = 0; i < kBlock; i++, at += stride) {
		const float *p = frames + (at >> 32);
		const float t = float(uint32_t(at)) * float(1 / kOne);
		out[i] = p[1] + 0.5f * t * (p[2] - p[0] + t * (2 * p[0] - 5 * p[1] + 4 * p[2] - p[3] + t * (3 * (p[1] - p[2]) + p[3] - p[0])));
	}
}

void dull(float *frames, float treble, float from_hz, float &bass) {
	const float follow = 1 - std::exp(float(-Math_TAU) * from_hz / kMixRate);
	float low = bass;
	for (int i = 0; i < kBlock; i++) {
		low += (frames[i] - low) * follow;
		frames[i] = low + (frames[i] - low) * treble;
	}
	bass = std::abs(low) < 1e-12f ? 0 : low; // denormal numbers are very slow
}

} // namespace

float gain_of(float db) {
	return db > -80 ? std::exp(db * 0.11512925f) : 0;
}

Mixer &mixer() {
	static Mixer *one = new Mixer;
	return *one;
}

void Mixer::forget_buses() {
	buses.assign(1, Bus());
	buses[0].name = "Master";
	for (const std::unique_ptr<Voice> &voice : voices)
		voice->bus = 0;
}

int Mixer::bus_index(const StringName &name) const {
	for (size_t i = 0; i < buses.size(); i++)
		if (buses[i].name == name)
			return int(i);
	return -1;
}

void Mixer::route() {
	for (int i = 0; i < int(buses.size()); i++) {
		Bus &bus = buses[i];
		const int named = bus_index(bus.send);
		bus.target = named >= 0 && named < i ? named : 0;
		bus.gain = bus.is_muted ? 0 : gain_of(bus.volume_db);
	}
}

void Mixer::direct_voices() {
	for (const std::unique_ptr<Voice> &voice : voices)
		if (voice->player && voice->has_ended)
			voice->player->_let_go();
	std::vector<std::unique_ptr<Voice>> ended; // destroyed after the lock is free again: closing a microphone takes 10 ms
	const std::lock_guard held(lock);
	for (std::unique_ptr<Voice> &voice : voices)
		if (!voice->player && voice->has_ended)
			ended.push_back(std::move(voice));
	std::erase(voices, nullptr);
	for (const std::unique_ptr<Voice> &voice : voices)
		if (voice->player)
			voice->player->_direct();
}

void Mixer::mix_block(Vector2 *out) {
	const std::lock_guard held(lock);
	mark_heard(out);
	for (const std::unique_ptr<Voice> &voice : voices)
		if (!voice->has_ended)
			advance(*voice);

	float master[2][kBlock];
	for (int side = 0; side < 2 && out; side++)
		std::fill_n(master[side], kBlock, 0.0f);
	for (int i = int(buses.size()) - 1; i >= 0; i--) {
		Bus &bus = buses[i];
		if (bus.is_heard)
			apply_effects(bus);
		for (int side = 0; side < 2 && bus.is_passed_on; side++)
			add_faded(bus.sum[side], i == 0 ? master[side] : buses[bus.target].sum[side], bus.gain_now, bus.gain);
		bus.gain_now = bus.gain;
	}
	for (int i = 0; out && i < kBlock; i++)
		out[i] = Vector2(master[0][i], master[1][i]);
}

void Mixer::mark_heard(bool has_listener) {
	for (size_t i = 0; i < buses.size(); i++) {
		Bus &bus = buses[i];
		bus.is_passed_on = (bus.gain > 0 || bus.gain_now > 0) && (i == 0 ? has_listener : buses[bus.target].is_heard);
		bus.is_heard = bus.is_passed_on || std::any_of(bus.effects.begin(), bus.effects.end(), [](const Bus::Effect &slot) { return slot.is_enabled && slot.effect->_listens(); });
		for (int side = 0; side < 2 && bus.is_heard; side++)
			std::fill_n(bus.sum[side], kBlock, 0.0f);
	}
}

// A voice that is paused or released fades out over one more block.
void Mixer::advance(Voice &voice) {
	const bool fades = voice.is_held || !voice.player;
	const float gains[2] = { fades ? 0 : voice.gain[0], fades ? 0 : voice.gain[1] };
	if (!fades && std::exchange(voice.is_at_start, false))
		std::copy_n(gains, 2, voice.gain_now);
	const bool is_silent = gains[0] + gains[1] + voice.gain_now[0] + voice.gain_now[1] == 0;
	if (fades && is_silent) {
		voice.has_ended = !voice.player;
		return;
	}

	const double reach = voice.between + voice.speed * kBlock;
	const int wanted = int(reach);
	int got = 0;
	if (is_silent || !buses[voice.bus].is_heard) {
		got = voice.source->_skip(wanted);
	} else {
		got = voice.source->_read(read[0] + kKept, read[1] + kKept, wanted);
		for (int channel = 0; channel < (voice.source->_is_stereo ? 2 : 1); channel++) {
			std::copy_n(voice.last[channel], kKept, read[channel]);
			std::fill_n(read[channel] + kKept + got, wanted - got, 0.0f);
			add_channel(voice, channel, gains);
			std::copy_n(read[channel] + wanted, kKept, voice.last[channel]);
		}
	}
	voice.between = reach - wanted;
	std::copy_n(gains, 2, voice.gain_now);
	if (got < wanted)
		voice.has_ended = true;
}

void Mixer::add_channel(Voice &voice, int channel, const float *gains) {
	float frames[kBlock];
	resample(read[channel], voice.between, voice.speed, frames);
	if (voice.treble < 1)
		dull(frames, voice.treble, voice.treble_from_hz, voice.bass[channel]);
	for (int side = 0; side < 2; side++)
		if (side == channel || !voice.source->_is_stereo)
			add_faded(frames, buses[voice.bus].sum[side], voice.gain_now[side], gains[side]);
}

// In the block in which an effect is switched on or off, the sounds with and without it are cross-faded.
void Mixer::apply_effects(Bus &bus) {
	for (Bus::Effect &slot : bus.effects) {
		const float share = slot.is_enabled, before = std::exchange(slot.share_now, share);
		if (share == before) {
			if (slot.is_enabled)
				slot.effect->_apply(bus.sum[0], bus.sum[1], kBlock);
			continue;
		}
		float change[2][kBlock];
		for (int side = 0; side < 2; side++)
			std::copy_n(bus.sum[side], kBlock, change[side]);
		slot.effect->_apply(change[0], change[1], kBlock);
		for (int side = 0; side < 2; side++) {
			std::transform(change[side], change[side] + kBlock, bus.sum[side], change[side], std::minus());
			add_faded(change[side], bus.sum[side], before, share);
		}
	}
}

} // namespace godot
