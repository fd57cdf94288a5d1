#include <godot_cpp/classes/audio_server.hpp>

#include "sound/mixer.h"

#include <godot_cpp/core/error_macros.hpp>

namespace godot {

ENGINE_CLASS_IMPL(AudioServer)

namespace {

std::vector<Bus> &buses() {
	return mixer().buses;
}

template <class Change>
void change_bus(int32_t bus, Change change) {
	ERR_FAIL_INDEX(bus, int(buses().size()));
	const std::lock_guard held(mixer().lock);
	change(buses()[bus]);
	mixer().route();
}

template <class T>
T read_bus(int32_t bus, T Bus::*field) {
	ERR_FAIL_INDEX_V(bus, int(buses().size()), T());
	return buses()[bus].*field;
}

Bus::Effect *effect_of(int32_t bus, int32_t effect) {
	ERR_FAIL_INDEX_V(bus, int(buses().size()), nullptr);
	ERR_FAIL_INDEX_V(effect, int(buses()[bus].effects.size()), nullptr);
	return &buses()[bus].effects[effect];
}

// -1 means the end, and so does anything beyond it.
template <class T>
auto place_in(std::vector<T> &list, int32_t position) {
	return position < 0 || position > int(list.size()) ? list.end() : list.begin() + position;
}

} // namespace

AudioServer *AudioServer::get_singleton() {
	static AudioServer *one = memnew(AudioServer);
	return one;
}

int32_t AudioServer::get_bus_count() const {
	return int32_t(buses().size());
}

int32_t AudioServer::get_bus_index(const StringName &name) const {
	return mixer().bus_index(name);
}

void AudioServer::add_bus(int32_t at_position) {
	Bus bus;
	bus.name = "New Bus " + String::num_int64(get_bus_count());
	bus.send = "Master";
	change_bus(0, [&](Bus &) { buses().insert(place_in(buses(), at_position == 0 ? 1 : at_position), bus); });
}

void AudioServer::set_bus_name(int32_t bus, const String &name) {
	ERR_FAIL_COND_MSG(bus == 0 && name != "Master", "The master bus keeps its name.");
	change_bus(bus, [&](Bus &it) { it.name = name; });
}

String AudioServer::get_bus_name(int32_t bus) const {
	return read_bus(bus, &Bus::name);
}

void AudioServer::set_bus_send(int32_t bus, const StringName &send) {
	change_bus(bus, [&](Bus &it) { it.send = send; });
}

void AudioServer::set_bus_volume_db(int32_t bus, float db) {
	change_bus(bus, [&](Bus &it) { it.volume_db = db; });
}

float AudioServer::get_bus_volume_db(int32_t bus) const {
	return read_bus(bus, &Bus::volume_db);
}

void AudioServer::set_bus_mute(int32_t bus, bool on) {
	change_bus(bus, [&](Bus &it) { it.is_muted = on; });
}

bool AudioServer::is_bus_mute(int32_t bus) const {
	return read_bus(bus, &Bus::is_muted);
}

int32_t AudioServer::get_bus_effect_count(int32_t bus) {
	ERR_FAIL_INDEX_V(bus, get_bus_count(), 0);
	return int32_t(buses()[bus].effects.size());
}

Ref<AudioEffect> AudioServer::get_bus_effect(int32_t bus, int32_t effect) {
	const Bus::Effect *slot = effect_of(bus, effect);
	return slot ? slot->effect : Ref<AudioEffect>();
}

void AudioServer::add_bus_effect(int32_t bus, const Ref<AudioEffect> &effect, int32_t at_position) {
	ERR_FAIL_COND(effect.is_null());
	change_bus(bus, [&](Bus &it) {
		effect->_join();
		it.effects.insert(place_in(it.effects, at_position), { effect });
	});
}

bool AudioServer::is_bus_effect_enabled(int32_t bus, int32_t effect) const {
	const Bus::Effect *slot = effect_of(bus, effect);
	return slot && slot->is_enabled;
}

void AudioServer::set_bus_effect_enabled(int32_t bus, int32_t effect, bool on) {
	if (Bus::Effect *slot = effect_of(bus, effect))
		change_bus(bus, [&](Bus &) { slot->is_enabled = on; });
}

float AudioServer::get_mix_rate() const {
	return kMixRate;
}

} // namespace godot
