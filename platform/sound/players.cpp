#include <godot_cpp/classes/audio_listener3d.hpp>
#include <godot_cpp/classes/audio_stream_player.hpp>
#include <godot_cpp/classes/audio_stream_player3d.hpp>

#include "sound/mixer.h"

#include <godot_cpp/classes/audio_stream.hpp>
#include <godot_cpp/classes/audio_stream_playback.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

ENGINE_CLASS_IMPL(AudioStreamPlayer)
ENGINE_CLASS_IMPL(AudioStreamPlayer3D)
ENGINE_CLASS_IMPL(AudioListener3D)

// ---- both players ----

void StreamPlayer::set_stream(const Ref<AudioStream> &to) {
	_let_go();
	stream = to;
}

void StreamPlayer::set_pitch_scale(float scale) {
	ERR_FAIL_COND_MSG(!(scale > 0), "The pitch scale must be above zero.");
	pitch_scale = scale;
}

void StreamPlayer::play(float from_position) {
	if (stream.is_null())
		return;
	ERR_FAIL_COND_MSG(!node->is_inside_tree(), "Playback can only happen when a node is inside the scene tree.");
	_let_go();
	auto fresh = std::make_unique<Voice>();
	fresh->is_at_start = !(from_position > 0);
	fresh->source = stream->_start(fresh->is_at_start ? 0 : from_position);
	fresh->player = this;
	voice = fresh.get();
	const std::lock_guard held(mixer().lock);
	mixer().voices.push_back(std::move(fresh));
}

bool StreamPlayer::is_playing() const {
	return voice && !voice->has_ended && node->can_process();
}

Ref<AudioStreamPlayback> StreamPlayer::get_stream_playback() {
	ERR_FAIL_COND_V_MSG(!voice, {}, "Player is inactive. Call play() before requesting get_stream_playback().");
	return voice->source;
}

void StreamPlayer::_direct() {
	voice->is_held = !node->can_process();
	voice->bus = std::max(mixer().bus_index(bus), 0);
	voice->speed = std::min(pitch_scale * voice->source->_rate / kMixRate, double(kMostSpeed));
	_set_gains(*voice);
}

void StreamPlayer::_let_go() {
	if (!voice)
		return;
	const std::lock_guard held(mixer().lock);
	voice->player = nullptr;
	voice = nullptr;
}

// ---- without a place ----

void AudioStreamPlayer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("stop"), &AudioStreamPlayer::stop);
}

void AudioStreamPlayer::_detach() {
	Node::_detach();
	stop();
}

void AudioStreamPlayer::_set_gains(Voice &of) const {
	of.gain[0] = of.gain[1] = gain_of(get_volume_db());
}

// ---- the listener ----

namespace {

std::vector<AudioListener3D *> &listeners() { // in the tree, the current one last
	static auto *all = new std::vector<AudioListener3D *>;
	return *all;
}

const Node3D *ears_for(const Node *player) {
	if (!listeners().empty())
		return listeners().back();
	return player->get_viewport()->get_camera_3d();
}

} // namespace

void AudioListener3D::make_current() {
	wants_current = true;
	std::erase(listeners(), this);
	if (is_inside_tree())
		listeners().push_back(this);
}

void AudioListener3D::_attach() {
	Node3D::_attach();
	if (wants_current)
		listeners().push_back(this);
}

void AudioListener3D::_detach() {
	Node3D::_detach();
	std::erase(listeners(), this);
}

// ---- with a place ----

void AudioStreamPlayer3D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("stop"), &AudioStreamPlayer3D::stop);
}

void AudioStreamPlayer3D::_detach() {
	Node3D::_detach();
	stop();
}

void AudioStreamPlayer3D::_set_gains(Voice &of) const {
	of.gain[0] = of.gain[1] = 0;
	const Node3D *ears = ears_for(this);
	if (!ears)
		return;
	const Vector3 way = _global().origin - ears->_global().origin;
	const float distance = std::max(way.length(), 1e-4f);
	const float db_a_decade = model == ATTENUATION_INVERSE_SQUARE_DISTANCE ? 40 : 20;
	float gain = gain_of(std::min(get_volume_db() - db_a_decade * std::log10(distance / unit_size), max_db));
	if (max_distance > 0)
		gain *= 1 - distance / max_distance;
	if (!(gain > 0)) // out of reach, or nowhere
		return;

	const float rightward = std::clamp(panning_strength * way.dot(ears->_global().basis.get_column(0).normalized()) / distance, -1.0f, 1.0f);
	of.gain[0] = gain * std::sqrt(1 - rightward);
	of.gain[1] = gain * std::sqrt(1 + rightward);
	of.treble = gain_of(filter_db * (1 - std::min(gain, 1.0f)));
	of.treble_from_hz = filter_cutoff_hz;
}

} // namespace godot
