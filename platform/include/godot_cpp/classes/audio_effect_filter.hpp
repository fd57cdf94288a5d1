#pragma once

#include <godot_cpp/classes/audio_effect.hpp>

namespace godot {

class AudioEffectFilter : public AudioEffect {
	ENGINE_CLASS(AudioEffectFilter, AudioEffect)

protected:
	static void _bind_methods();

public:
	// Each step is one more stage of the filter.
	enum FilterDB {
		FILTER_6DB,
		FILTER_12DB,
		FILTER_18DB,
		FILTER_24DB,
	};

	void set_cutoff(float hz);
	float get_cutoff() const { return cutoff_hz; }
	void set_db(FilterDB amount);
	FilterDB get_db() const { return steepness; }

private:
	float cutoff_hz = 2000;
	FilterDB steepness = FILTER_6DB;
};

} // namespace godot
