#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/classes/ref.hpp>

namespace godot {

class AudioEffect;

// The buses. Bus 0 is "Master" and always there; each other one sends to a bus before it.
class AudioServer : public Object {
	ENGINE_CLASS(AudioServer, Object)

protected:
	static void _bind_methods() {}

public:
	static AudioServer *get_singleton();

	int32_t get_bus_count() const;
	int32_t get_bus_index(const StringName &name) const; // -1 when there is none
	void add_bus(int32_t at_position = -1);
	void set_bus_name(int32_t bus, const String &name);
	String get_bus_name(int32_t bus) const;
	void set_bus_send(int32_t bus, const StringName &send);
	void set_bus_volume_db(int32_t bus, float db);
	float get_bus_volume_db(int32_t bus) const;
	void set_bus_mute(int32_t bus, bool on); // its effects still run
	bool is_bus_mute(int32_t bus) const;

	int32_t get_bus_effect_count(int32_t bus);
	Ref<AudioEffect> get_bus_effect(int32_t bus, int32_t effect);
	void add_bus_effect(int32_t bus, const Ref<AudioEffect> &effect, int32_t at_position = -1);
	bool is_bus_effect_enabled(int32_t bus, int32_t effect) const;
	void set_bus_effect_enabled(int32_t bus, int32_t effect, bool on);

	float get_mix_rate() const;
};

} // namespace godot
